#include "net/http/authentication.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

#include "engine/base/encoding.h"
#include "engine/base/errors.h"
#include "engine/base/text.h"
#include "engine/crypto/crypto.h"
#include "net/http/http_request.h"
#include "net/io/header_parser.h"
#include "net/io/http_extensions.h"

namespace net {
namespace {

std::string Hash(std::string_view text) { return HttpExtensions::CalculateMD5Hash(text); }

bool Has(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

std::string Escaped(std::string_view text) {
  std::string escaped;
  for (const char c : text) {
    if (c == '"' || c == '\\') escaped += '\\';
    escaped += c;
  }
  return escaped;
}

std::string BasicHeader(const Credentials& credentials) {
  return "Basic " + engine::ToBase64(AsBytes(credentials.UserName + ":" + credentials.Password));
}

// Threads of connections outlive main, so this is never destroyed.
struct Store {
  std::mutex lock;
  std::map<std::string, std::shared_ptr<DigestAuth>> digests;  // by host
};
Store& TheStore() {
  static Store& store = *new Store;
  return store;
}

}  // namespace

Credentials::Credentials(AuthenticationType type, std::string userName, std::string password)
    : Type(type), UserName(std::move(userName)), Password(std::move(password)) {
  if (std::ranges::any_of(UserName, HttpExtensions::IsControl)) {
    throw engine::ArgumentError("a user name cannot have control characters");
  }
}

bool DigestAuth::ParseChallenge(std::string_view challenge) {
  std::string text(challenge);
  std::ranges::replace_if(text, HttpExtensions::IsControl, ' ');  // what comes from here goes into our headers
  const AuthenticateHeaderParser items(text);

  const std::lock_guard guard(_lock);
  const auto last = std::pair(_type, _realm);
  _type = AuthenticationType::Unspecified;
  _isStale = false;
  _opaque.clear();
  _ha1Sess.clear();
  _nonceCount = 0;
  _qualityOfProtections.clear();
  _protectedUris.clear();
  for (const auto& [key, value, options] : items.Values) {
    if (key == "basic") _type = AuthenticationType::Basic;
    if (key == "digest") _type = AuthenticationType::Digest;
    if (key == "realm") _realm = value;
    if (key == "nonce") _nonce = value;
    if (key == "opaque") _opaque = value;
    if (key == "algorithm") _algorithm = value;
    if (key == "qop") _qualityOfProtections = value;
    if (key == "stale" && !engine::TryParse(value, _isStale)) {
      throw engine::FormatError(fmt::format("stale=\"{}\" in a challenge is neither true nor false", value));
    }
    if (key == "domain") {
      for (const std::string_view uri : engine::Split(value, ' ')) {
        if (!uri.empty()) _protectedUris.emplace_back(uri);
      }
    }
  }
  return last != std::pair(_type, _realm);
}

std::string DigestAuth::GenerateResponseHeader(const Credentials& credentials, std::string_view method,
                                               std::string_view target, ByteView body) {
  const std::lock_guard guard(_lock);
  switch (_type) {
    case AuthenticationType::Basic:
      return BasicHeader(credentials);
    case AuthenticationType::Digest:
      return AnswerDigest(credentials, method, target, body);
    default:
      return {};
  }
}

std::string DigestAuth::AnswerDigest(const Credentials& credentials, std::string_view method, std::string_view target,
                                     ByteView body) {
  const std::string count = fmt::format("{:08x}", ++_nonceCount);
  const std::string clientNonce = engine::ToHex(engine::StrongRandom(4));

  std::string ha1 = Hash(credentials.UserName + ":" + _realm + ":" + credentials.Password);
  const std::string algorithm = HttpExtensions::Normalize(_algorithm);
  if (algorithm == "md5-sess") {
    if (_ha1Sess.empty()) _ha1Sess = Hash(ha1 + ":" + _nonce + ":" + clientNonce);
    ha1 = _ha1Sess;
  } else if (algorithm != "md5") {
    return {};
  }

  const std::string offered = HttpExtensions::Normalize(_qualityOfProtections);
  const std::string protection = Has(offered, "auth-int") ? "auth-int" : Has(offered, "auth") ? "auth" : "";
  if (protection.empty() && !offered.empty()) return {};

  std::string ha2 = fmt::format("{}:{}", method, target);
  if (protection == "auth-int") ha2 += ":" + HttpExtensions::CalculateMD5Hash(body);
  const std::string response =
      protection.empty()
          ? Hash(ha1 + ":" + _nonce + ":" + Hash(ha2))
          : Hash(fmt::format("{}:{}:{}:{}:{}:{}", ha1, _nonce, count, clientNonce, protection, Hash(ha2)));

  std::string header =
      fmt::format(R"(Digest username="{}", realm="{}", nonce="{}", uri="{}", cnonce="{}", response="{}")",
                  Escaped(credentials.UserName), _realm, _nonce, target, clientNonce, response);
  if (!protection.empty()) header += fmt::format(", qop={}, nc={}", protection, count);
  if (!_opaque.empty()) header += fmt::format(R"(, opaque="{}")", _opaque);
  return header;
}

bool DigestAuth::IsUriProtected(const Uri& uri) const {
  if (uri.Host() != _host) return false;
  const std::lock_guard guard(_lock);
  const std::string text = uri.ToString();
  return _protectedUris.empty() ||
         std::ranges::any_of(_protectedUris, [&](const std::string& part) { return Has(text, part); });
}

bool DigestAuth::IsStale() const {
  const std::lock_guard guard(_lock);
  return _isStale;
}

std::shared_ptr<DigestAuth> DigestStore::Get(const Uri& uri) {
  Store& store = TheStore();
  const std::lock_guard guard(store.lock);
  const auto digest = store.digests.find(uri.Host());
  return digest != store.digests.end() && digest->second->IsUriProtected(uri) ? digest->second : nullptr;
}

std::shared_ptr<DigestAuth> DigestStore::GetOrCreate(const Uri& uri) {
  Store& store = TheStore();
  const std::lock_guard guard(store.lock);
  std::shared_ptr<DigestAuth>& digest = store.digests[uri.Host()];
  if (!digest) digest = std::make_shared<DigestAuth>(uri.Host());
  return digest;
}

std::string DigestStore::FindBest(const std::vector<std::string>& challenges) {
  for (const std::string_view scheme : {"digest", "basic"}) {
    for (const std::string& challenge : challenges) {
      if (HttpExtensions::ToLower(challenge).starts_with(scheme)) return challenge;
    }
  }
  return {};
}

void DigestStore::Reset() {
  Store& store = TheStore();
  const std::lock_guard guard(store.lock);
  store.digests.clear();
}

std::string MakeAuthorization(HttpRequest& request, const Uri& server, const Credentials& credentials,
                              bool isConnectTunnel) {
  if (credentials.Type == AuthenticationType::Basic) return BasicHeader(credentials);
  const auto digest = DigestStore::Get(server);
  if (!digest) return {};
  const Uri& uri = request.GetUri();
  if (isConnectTunnel) {
    return digest->GenerateResponseHeader(credentials, "CONNECT", fmt::format("{}:{}", uri.Host(), uri.Port()), {});
  }
  const Bytes* const body = request.GetEntityBody();
  return digest->GenerateResponseHeader(credentials, request.MethodName(), uri.PathAndQuery(),
                                        body ? ByteView(*body) : ByteView());
}

bool AcceptChallenge(const std::vector<std::string>* challenges, const Uri& server, const Credentials* credentials,
                     bool hasAuthorized) {
  const std::string challenge = challenges ? DigestStore::FindBest(*challenges) : "";
  if (challenge.empty()) return false;
  const auto digest = DigestStore::GetOrCreate(server);
  const bool isAnotherQuestion = digest->ParseChallenge(challenge);
  return credentials && digest->IsUriProtected(server) && (!hasAuthorized || isAnotherQuestion || digest->IsStale());
}

}  // namespace net
