// The user name and password for servers and proxies that require authentication.
//
//   request->Credentials = std::make_shared<Credentials>("ada", password);
//
// The password is sent once, only to the server that asked for it, and by the method it asked for. Once accepted there,
// it is sent with later requests without waiting for a challenge.
#pragma once

#include <string>

namespace net {

enum class AuthenticationType { Unspecified, Basic, Digest };

class Credentials {
 public:
  // Basic sends the password immediately, without waiting for a challenge; the other types answer whatever the server
  // asks for.
  Credentials(AuthenticationType type, std::string userName, std::string password);
  Credentials(std::string userName, std::string password)
      : Credentials(AuthenticationType::Unspecified, std::move(userName), std::move(password)) {}

  bool operator==(const Credentials&) const = default;

  const AuthenticationType Type;
  const std::string UserName;
  const std::string Password;
};

}  // namespace net
