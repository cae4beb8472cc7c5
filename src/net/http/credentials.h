// Who we are, for servers and proxies that ask.
//
//   request->Credentials = std::make_shared<Credentials>("ada", password);
//
// A password goes out when a server asks for it, in the form that it asks for, once, and to that server alone. Where it
// was good, the next request says it unasked.
#pragma once

#include <string>

namespace net {

enum class AuthenticationType { Unspecified, Basic, Digest };

class Credentials {
 public:
  // Basic sends the password at once, without waiting for a question; the others answer whatever the server asks.
  Credentials(AuthenticationType type, std::string userName, std::string password);
  Credentials(std::string userName, std::string password)
      : Credentials(AuthenticationType::Unspecified, std::move(userName), std::move(password)) {}

  bool operator==(const Credentials&) const = default;

  const AuthenticationType Type;
  const std::string UserName;
  const std::string Password;
};

}  // namespace net
