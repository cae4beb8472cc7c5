// The requests that keep a hub connection going.
#pragma once

#include <string>
#include <string_view>

#include "net/http/types.h"

namespace net {

enum class HubRequestKind { Negotiate, Connect, Start, Poll, Send, Reconnect, Abort, Ping };

// Why an ended request failed, for people; nothing when it succeeded.
std::string DescribeFailure(const HttpRequest& request, const HttpResponsePtr& response);

// What the server answers to a start or a ping, {"Response":"pong"}; nothing where it answers something else.
std::string ParseResponse(std::string_view body);

// One request at a time that ends with its owner: once it was dropped, its callback never runs.
class OwnedRequest {
 public:
  OwnedRequest() = default;
  OwnedRequest(const OwnedRequest&) = delete;
  ~OwnedRequest() { Drop(); }

  void Send(const HttpRequestPtr& request, HttpCallbackA onEnded);
  void Drop();
  bool IsUnderWay() const { return _request != nullptr; }

 private:
  HttpRequestPtr _request;
};

}  // namespace net
