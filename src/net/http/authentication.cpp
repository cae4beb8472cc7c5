/*
 * Answers Basic and Digest challenges and remembers which of them were answered successfully, and
 * where. For each attempt, Login::MakeAuthorization takes the current challenge, or else one from
 * the store, and computes the header. If the server refuses, AcceptChallenge picks a new challenge
 * and decides whether another attempt makes sense; otherwise Confirm stores the challenge for
 * later requests. MakeAuthorization must come first, because it sets the visitor and address that
 * the other two use. The store is shared by the whole process under one lock.
 */
#include "net/http/authentication.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <mutex>

#include "engine/base/encoding.h"
#include "engine/base/errors.h"
#include "engine/base/text.h"
#include "engine/crypto/crypto.h"
#include "net/io/header_parser.h"
#include "net/io/http_extensions.h"
#include "net/io/settings.h"

namespace net {
namespace {

// A server that considers every response stale, or alternates between two realms, would otherwise ask forever.
constexpr int MaxChallenges = 5;

std::string Hash(std::string_view text) { return HttpExtensions::CalculateMD5Hash(AsBytes(text)); }

bool Has(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

// A quote in a user name would otherwise end the quoted string in the header early: a"b becomes
// a\"b.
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

// Commas separate the challenges in a header, but also their parameters: "Negotiate, Basic realm="a", charset="b"".
std::vector<std::string> SplitChallenges(const std::vector<std::string>& headers) {
  std::vector<std::string> challenges;
  const auto add = [&](std::string_view part) {
    if (part.empty()) return;
    // A parameter has an equals sign after its first word, perhaps with spaces between, as in
    // charset = "UTF-8". In Basic realm="a", the first word is followed by another word, so a new
    // challenge starts. Parts arrive trimmed, so something always follows a space and the index
    // stays in range.
    const std::size_t end = part.find_first_of(" =");
    const bool isParameter = end != part.npos && part[part.find_first_not_of(' ', end)] == '=';
    if (isParameter && !challenges.empty()) {
      challenges.back().append(", ").append(part);
    } else {
      challenges.emplace_back(part);
    }
  };
  for (const std::string_view header : headers) {
    std::size_t start = 0;
    bool isQuoted = false;
    for (std::size_t i = 0; i < header.size(); ++i) {
      // Commas inside quotes do not separate anything, and a quote after a backslash does not end
      // the string.
      if (header[i] == '"' && (i == 0 || header[i - 1] != '\\')) isQuoted = !isQuoted;
      if (header[i] != ',' || isQuoted) continue;
      add(HttpExtensions::Trim(header.substr(start, i - start)));
      start = i + 1;
    }
    add(HttpExtensions::Trim(header.substr(start)));
  }
  return challenges;
}

// Pages in the same folder usually require the same login, except at the root, whose subfolders may differ.
std::string FolderOf(const std::string& path) {
  const std::size_t slash = path.rfind('/');
  // "/files/one" becomes "/files/", but "/basic" stays as it is, because its folder would be the
  // root.
  return slash == 0 || slash == path.npos ? path : path.substr(0, slash + 1);
}

using Places = std::map<std::string, std::shared_ptr<DigestAuth>>;  // by path prefix

// Never destroyed: connection threads outlive main.
struct Store {
  std::mutex lock;
  // The outer key is the visitor string made by Login::MakeAuthorization, so a challenge is found
  // only for the same server and the same credentials.
  std::map<std::string, Places> visitors;
};
Store& TheStore() {
  static Store& store = *new Store;
  return store;
}

}  // namespace

Credentials::Credentials(AuthenticationType type, std::string userName, std::string password)
    : Type(type), UserName(std::move(userName)), Password(std::move(password)) {
  // The user name is written into the Digest header as text, where a line break would start
  // another header. The password needs no such check, as it is only sent hashed or in Base64.
  if (std::ranges::any_of(UserName, HttpExtensions::IsControl)) {
    throw engine::ArgumentError("a user name cannot contain control characters");
  }
}

std::shared_ptr<DigestAuth> DigestAuth::ParseChallenge(std::string_view challenge) {
  std::string text(challenge);
  std::ranges::replace_if(text, HttpExtensions::IsControl, ' ');  // the values are copied into our headers
  if (text.ends_with('=')) text += "\"\"";                        // some servers omit the realm: "Basic realm="
  const AuthenticateHeaderParser items(text);

  const std::shared_ptr<DigestAuth> question(new DigestAuth);
  std::string protections;
  for (const auto& [key, value, options] : items.Values) {
    // The scheme is parsed as an item like the parameters. Keys are compared in lower case, so
    // "DIGEST" works too.
    if (key == "basic") question->_type = AuthenticationType::Basic;
    if (key == "digest") question->_type = AuthenticationType::Digest;
    if (key == "realm") question->_realm = value;
    if (key == "nonce") question->_nonce = value;
    if (key == "opaque") question->_opaque = value;
    if (key == "algorithm") question->_algorithm = HttpExtensions::Normalize(value);
    if (key == "qop") protections = HttpExtensions::Normalize(value);
    if (key == "stale" && !engine::TryParse(value, question->_isStale)) {
      throw engine::FormatError(fmt::format("stale=\"{}\" in a challenge is neither true nor false", value));
    }
    if (key == "domain") {
      for (const std::string_view uri : engine::Split(value, ' ')) {
        if (!uri.empty()) question->_protectedUris.emplace_back(uri);
      }
    }
  }
  if (question->IsBasic()) return question;

  // "auth-int" contains "auth", so it must be looked for first. It is preferred because it also
  // covers the body.
  question->_protection = Has(protections, "auth-int") ? "auth-int" : Has(protections, "auth") ? "auth" : "";
  question->_clientNonce = engine::ToHex(engine::StrongRandom(4));
  const bool isKnown = question->_algorithm == "md5" || question->_algorithm == "md5-sess";
  // A challenge without qop is fine and gets the shorter hash below, but one that offers only
  // unknown kinds cannot be answered.
  const bool hasProtection = protections.empty() || !question->_protection.empty();
  return question->_type == AuthenticationType::Digest && isKnown && hasProtection ? question : nullptr;
}

std::string DigestAuth::GenerateResponseHeader(const Credentials& credentials, std::string_view method,
                                               std::string_view target, ByteView body) {
  if (IsBasic()) return BasicHeader(credentials);
  // The counter is atomic, so requests that share this challenge get different counts. The first
  // is 00000001. The same text must go into the hash and the header, since the server computes the
  // hash again from the header.
  const std::string count = fmt::format("{:08x}", ++_nonceCount);
  std::string ha1 = Hash(credentials.UserName + ":" + _realm + ":" + credentials.Password);
  if (_algorithm == "md5-sess") ha1 = Hash(ha1 + ":" + _nonce + ":" + _clientNonce);
  std::string ha2 = fmt::format("{}:{}", method, target);
  if (_protection == "auth-int") ha2 += ":" + HttpExtensions::CalculateMD5Hash(body);
  // Without qop, the count and the client nonce are not part of the hash.
  const std::string response =
      _protection.empty()
          ? Hash(ha1 + ":" + _nonce + ":" + Hash(ha2))
          : Hash(fmt::format("{}:{}:{}:{}:{}:{}", ha1, _nonce, count, _clientNonce, _protection, Hash(ha2)));

  std::string header =
      fmt::format(R"(Digest username="{}", realm="{}", nonce="{}", uri="{}", cnonce="{}", response="{}")",
                  Escaped(credentials.UserName), _realm, _nonce, target, _clientNonce, response);
  if (!_protection.empty()) header += fmt::format(", qop={}, nc={}", _protection, count);
  if (!_opaque.empty()) header += fmt::format(R"(, opaque="{}")", _opaque);
  return header;
}

std::string Login::MakeAuthorization(const Uri& address, const Credentials& credentials, std::string_view method,
                                     std::string_view target, ByteView body) {
  _address = address;
  // The prefix keeps a proxy apart from a server with the same origin. The null character keeps
  // user "a" with password "bc" apart from user "ab" with password "c". Hashing keeps the password
  // itself out of the key.
  _visitor = fmt::format(
      "{}{} {}", _with == With::Proxy ? "proxy " : "", address.Origin(),
      engine::ToHex(engine::Hash(engine::HashKind::Sha256, credentials.UserName + '\0' + credentials.Password)));
  // This returns before _hasAnswered is set, so Confirm stores nothing for credentials that are
  // sent without a challenge.
  if (credentials.Type == AuthenticationType::Basic) return BasicHeader(credentials);
  // A challenge received during this request takes precedence over a remembered one.
  if (!_question) _question = DigestStore::Get(_visitor, address);
  if (!_question) return {};
  _hasAnswered = true;
  return _question->GenerateResponseHeader(credentials, method, target, body);
}

bool Login::AcceptChallenge(const std::vector<std::string>* challenges, const Credentials* credentials) {
  // With Basic, the credentials were already sent without a challenge.
  if (!challenges || !credentials || credentials->Type == AuthenticationType::Basic) return false;
  const auto question = DigestStore::FindBest(*challenges);
  if (!question || ++_challenges > MaxChallenges) return false;

  // Only a repeated demand for the same scheme can be a rejection. If the server now wants Digest
  // instead of Basic, or the reverse, the new challenge is simply answered. _question cannot be
  // null here, because _hasAnswered is set only after it was used.
  if (_hasAnswered && question->IsBasic() == _question->IsBasic()) {
    const bool isSameArea = question->Realm() == _question->Realm();
    // The answer was based on a remembered challenge that no longer works, so other requests
    // should stop using it.
    if (isSameArea && !_wasAsked) DigestStore::Remove(_visitor, _question);
    // A Digest response that was accepted before may merely be stale, which not every server reports.
    if (question->IsBasic() || (isSameArea && _wasAsked && !question->IsStale())) return false;
  }
  _question = question;
  _wasAsked = true;
  return true;
}

void Login::Confirm() {
  // A challenge that came from the store is already there, so only one received during this
  // request is added.
  if (!_hasAnswered || !_wasAsked) return;
  DigestStore::Add(_visitor, _address, _question);
  _wasAsked = false;  // from now on, other requests use it as well
}

std::shared_ptr<DigestAuth> DigestStore::FindBest(const std::vector<std::string>& headers) {
  const std::vector<std::string> challenges = SplitChallenges(headers);
  // Basic is considered only after all Digest challenges in all headers have turned out to be
  // unusable.
  for (const std::string_view scheme : {"digest", "basic"}) {
    for (const std::string& challenge : challenges) {
      if (!HttpExtensions::ToLower(challenge).starts_with(scheme)) continue;
      try {
        if (auto question = DigestAuth::ParseChallenge(challenge)) return question;
      } catch (const engine::Error& error) {
        HttpSettings::GetLogger()->Warning("DigestStore", error.what());  // another challenge may work
      }
    }
  }
  return nullptr;
}

std::shared_ptr<DigestAuth> DigestStore::Get(const std::string& visitor, const Uri& address) {
  Store& store = TheStore();
  const std::lock_guard guard(store.lock);
  std::shared_ptr<DigestAuth> best;
  // Looking up an unknown visitor adds an empty entry, so this changes the map and needs the lock.
  for (const auto& [place, question] : store.visitors[visitor]) {
    if (address.IsWithin(place)) best = question;  // places are sorted, so the closest comes last
  }
  return best;
}

void DigestStore::Add(const std::string& visitor, const Uri& address, const std::shared_ptr<DigestAuth>& question) {
  Store& store = TheStore();
  const std::lock_guard guard(store.lock);
  Places& places = store.visitors[visitor];
  // The page was reached with this challenge, so its folder is recorded whatever else the server
  // declares. An older challenge for the same place is replaced.
  places[FolderOf(address.Path())] = question;
  if (question->IsBasic()) return;
  // A Digest challenge without a domain covers the whole server, so the root is recorded too.
  if (question->ProtectedUris().empty()) places["/"] = question;
  for (const std::string& protectedUri : question->ProtectedUris()) {
    const auto uri = address.TryResolve(protectedUri);
    // Addresses on other servers are skipped, since a visitor stands for a single origin.
    if (uri && uri->Origin() == address.Origin()) places[uri->Path()] = question;
  }
}

void DigestStore::Remove(const std::string& visitor, const std::shared_ptr<DigestAuth>& question) {
  Store& store = TheStore();
  const std::lock_guard guard(store.lock);
  // Entries are compared by pointer, so a newer challenge that another request has stored in the
  // meantime stays.
  std::erase_if(store.visitors[visitor], [&](const auto& place) { return place.second == question; });
}

void DigestStore::Reset() {
  Store& store = TheStore();
  const std::lock_guard guard(store.lock);
  store.visitors.clear();
}

}  // namespace net
