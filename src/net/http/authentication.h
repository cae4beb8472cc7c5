// How the library answers servers and proxies that ask who we are: Basic and Digest authentication.
//
// Many requests ask and answer side by side. So each keeps to the question that it was asked itself (Login), and a
// question never changes (DigestAuth). What they share is the knowledge of where a password was good (DigestStore).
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

// One question, and how often it was answered. Any thread may call.
class DigestAuth {
 public:
  // "Digest realm="a", nonce="b"". Null when we have no answer to such a question; throws FormatError when "stale" is
  // neither true nor false.
  static std::shared_ptr<DigestAuth> ParseChallenge(std::string_view challenge);

  // The value for the Authorization header. The target is the path and query, or host and port for CONNECT.
  std::string GenerateResponseHeader(const Credentials& credentials, std::string_view method, std::string_view target,
                                     ByteView body);

  bool IsBasic() const { return _type == AuthenticationType::Basic; }
  bool IsStale() const { return _isStale; }  // the last answer came too late, the password may be right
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
  std::string _clientNonce;  // the same for all answers, as the key of a session wants it
  std::atomic<std::uint32_t> _nonceCount = 0;
};

// What one request says to one server, or to one proxy.
class Login {
 public:
  enum class With { Server, Proxy };
  explicit Login(With with) : _with(with) {}

  // The value of the Authorization or Proxy-Authorization header; empty when there is none to send yet.
  std::string MakeAuthorization(const Uri& address, const Credentials& credentials, std::string_view method,
                                std::string_view target, ByteView body);

  // For an answer that asks who we are, in these headers. True when sending the request once more answers it: there are
  // credentials, and they were not refused just now.
  bool AcceptChallenge(const std::vector<std::string>* challenges, const Credentials* credentials);

  void Confirm();  // for any other answer: we are in

 private:
  With _with;
  Uri _address;
  std::string _visitor;                   // who said it where, as the store knows it
  std::shared_ptr<DigestAuth> _question;  // the one to answer
  bool _wasAsked = false;                 // in this request, which has not got in with it yet
  bool _hasAnswered = false;
  int _challenges = 0;
};

// Where on a server which password was good, and for which question.
class DigestStore {
 public:
  // The first Digest challenge that we can answer, else Basic; null for others. A header may hold several.
  static std::shared_ptr<DigestAuth> FindBest(const std::vector<std::string>& headers);

  // Server and credentials are one text, the visitor.
  static std::shared_ptr<DigestAuth> Get(const std::string& visitor, const Uri& address);
  static void Add(const std::string& visitor, const Uri& address, const std::shared_ptr<DigestAuth>& question);
  static void Remove(const std::string& visitor, const std::shared_ptr<DigestAuth>& question);
  static void Reset();  // for tests
};

}  // namespace net
