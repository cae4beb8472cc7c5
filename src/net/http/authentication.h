// Who we are, for servers and proxies that ask: Basic and Digest authentication.
//
//   request->Credentials = std::make_shared<Credentials>("ada", password);
//
// The last challenge of each host is remembered, so that later requests answer it before they are asked.
#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "net/http/types.h"
#include "net/io/bytes.h"
#include "net/io/uri.h"

namespace net {

enum class AuthenticationType { Unspecified, Basic, Digest };

class Credentials {
 public:
  // Basic sends the password at once, without waiting for a challenge; the others answer whatever the server asks.
  Credentials(AuthenticationType type, std::string userName, std::string password);
  Credentials(std::string userName, std::string password)
      : Credentials(AuthenticationType::Unspecified, std::move(userName), std::move(password)) {}

  const AuthenticationType Type;
  const std::string UserName;
  const std::string Password;
};

// The last challenge of one host, and what answering it needs between requests. Any thread may call.
class DigestAuth {
 public:
  explicit DigestAuth(std::string host) : _host(std::move(host)) {}

  // True when it asks something else than the last one: by another scheme, or for another realm. Throws FormatError
  // when "stale" is neither true nor false.
  bool ParseChallenge(std::string_view challenge);

  // The value for the Authorization header; empty when there is no answer. The target is the path and query, or
  // host and port for CONNECT.
  std::string GenerateResponseHeader(const Credentials& credentials, std::string_view method, std::string_view target,
                                     ByteView body);

  bool IsUriProtected(const Uri& uri) const;
  bool IsStale() const;  // the nonce had run out, the password may be right

 private:
  std::string AnswerDigest(const Credentials& credentials, std::string_view method, std::string_view target,
                           ByteView body);

  const std::string _host;
  mutable std::mutex _lock;
  AuthenticationType _type = AuthenticationType::Unspecified;
  std::string _realm;
  std::string _nonce;
  std::string _opaque;
  std::string _algorithm = "md5";
  std::string _qualityOfProtections;
  std::vector<std::string> _protectedUris;  // empty: the whole host
  bool _isStale = false;
  std::uint32_t _nonceCount = 0;
  std::string _ha1Sess;  // computed once for each challenge
};

class DigestStore {
 public:
  static std::shared_ptr<DigestAuth> Get(const Uri& uri);  // null unless a challenge protects the address
  static std::shared_ptr<DigestAuth> GetOrCreate(const Uri& uri);
  static std::string FindBest(const std::vector<std::string>& challenges);  // Digest before Basic; empty for others
  static void Reset();                                                      // for tests
};

// The value of the Authorization or Proxy-Authorization header that `server` gets; empty when there is none to send
// yet.
std::string MakeAuthorization(HttpRequest& request, const Uri& server, const Credentials& credentials,
                              bool isConnectTunnel);

// A server that finds every answer stale, or asks by turns for two realms, would ask for ever.
constexpr int MostChallenges = 5;

// Remembers what `server` asks in its challenge headers, if any. True when sending the request once more answers it:
// there are credentials, and they were not refused just now.
bool AcceptChallenge(const std::vector<std::string>* challenges, const Uri& server, const Credentials* credentials,
                     bool hasAuthorized);

}  // namespace net
