// The server side of a hub with numbered message types. One of its addresses requires a token, another redirects.
#pragma once

#include "net/json/value.h"
#include "net/testing/test_web_socket.h"

namespace net {

class MessageHub {
 public:
  static constexpr const char* Token = "lamp+oil&wick";

  bool Serve(TestConnection& connection, const TestRequest& request) const;  // false: the connection has ended

 private:
  static std::string Negotiate(const TestRequest& request);
  static std::string Answer(const ValueMap& message);
};

}  // namespace net
