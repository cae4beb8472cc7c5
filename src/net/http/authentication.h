// Basic and Digest authentication with servers and proxies.
//
// Requests authenticate concurrently, so each keeps the challenge it received (Login), and a challenge is immutable
// (DigestAuth). They share only the record of which passwords were accepted where (DigestStore).
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "net/http/credentials.h"
#include "net/io/bytes.h"
#include "net/io/uri.h"

namespace net {

// A challenge, and the number of times it was answered. Thread-safe.
class DigestAuth {
 public:
  // "Digest realm="a", nonce="b"". Null for a challenge that we cannot answer; throws FormatError if "stale" is neither
  // true nor false.
  static std::shared_ptr<DigestAuth> ParseChallenge(std::string_view challenge);

  // Returns the value of the Authorization header. The target is the path and query, or host and port for CONNECT.
  std::string GenerateResponseHeader(const Credentials& credentials, std::string_view method, std::string_view target,
                                     ByteView body);

  bool IsBasic() const { return _type == AuthenticationType::Basic; }
  bool IsStale() const { return _isStale; }  // only the nonce had expired; the password may be right
  const std::string& Realm() const { return _realm; }
  const std::vector<std::string>& ProtectedUris() const { return _protectedUris; }  // empty: the whole server

 private:
  DigestAuth() = default;

  AuthenticationType _type = AuthenticationType::Unspecified;
  std::string _realm;
  std::string _nonce;
  std::string _opaque;
  std::string _algorithm = "md5";
  std::string _protection;  // none, "auth" or "auth-int"
  std::vector<std::string> _protectedUris;
  bool _isStale = false;
  std::string _clientNonce;  // constant, because md5-sess keys depend on it
  std::atomic<std::uint32_t> _nonceCount = 0;
};

// The authentication of one request with one server or proxy.
class Login {
 public:
  enum class With { Server, Proxy };
  explicit Login(With with) : _with(with) {}

  // Returns the value of the Authorization or Proxy-Authorization header, or an empty string if there is none to send
  // yet.
  std::string MakeAuthorization(const Uri& address, const Credentials& credentials, std::string_view method,
                                std::string_view target, ByteView body);

  // Handles a response that demands authentication. True if sending the request again will answer it: there are
  // credentials, and they were not just rejected.
  bool AcceptChallenge(const std::vector<std::string>* challenges, const Credentials* credentials);

  void Confirm();  // for any other response: the credentials were accepted

 private:
  With _with;
  Uri _address;
  std::string _visitor;                   // server and credentials, as a key for the store
  std::shared_ptr<DigestAuth> _question;  // the one being answered
  bool _wasAsked = false;                 // challenged during this request, and not accepted since
  bool _hasAnswered = false;
  int _challenges = 0;
};

// Remembers which credentials each server accepted, for which paths and which challenge.
class DigestStore {
 public:
  // Returns the first Digest challenge that we can answer, or else Basic, or else null. A header may contain several.
  static std::shared_ptr<DigestAuth> FindBest(const std::vector<std::string>& headers);

  // A visitor is a string that identifies the server and the credentials.
  static std::shared_ptr<DigestAuth> Get(const std::string& visitor, const Uri& address);
  static void Add(const std::string& visitor, const Uri& address, const std::shared_ptr<DigestAuth>& question);
  static void Remove(const std::string& visitor, const std::shared_ptr<DigestAuth>& question);
  static void Reset();  // for tests
};

}  // namespace net
