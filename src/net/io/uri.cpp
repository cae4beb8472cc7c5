/*
 * Parses, normalizes and combines absolute addresses. Parse cuts the text into its parts and
 * stores them already escaped, so ToString only has to join them. The methods that derive another
 * address change a copy and leave the original alone. The scheme has to be known before the port,
 * which is stored as -1 if it is the scheme's default, and the authority before the path, because
 * SetPath depends on whether there is one.
 */
#include "net/io/uri.h"

#include <fmt/format.h>
#include <gnutls/gnutls.h>

#include <algorithm>
#include <charconv>

#include "engine/base/errors.h"
#include "net/io/http_extensions.h"
#include "net/io/tcp_socket_client.h"

namespace net {
namespace {

bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
bool IsHex(char c) { return IsDigit(c) || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F'); }
bool IsOneOf(char c, std::string_view set) { return set.find(c) != std::string_view::npos; }
bool IsUnreserved(char c) { return IsLetter(c) || IsDigit(c) || IsOneOf(c, "-._~"); }

// Allowed unescaped in each part, besides the unreserved characters. The percent sign is in none
// of them, so Escape treats it separately.
constexpr std::string_view UserInfoCharacters = "!$&'()*+,;=:";
constexpr std::string_view PathCharacters = "!$&'()*+,;=:@/";
constexpr std::string_view QueryCharacters = "!$&'()*+,;=:@/?[]";
constexpr std::string_view ReservedCharacters = "!$&'()*+,;=:@/?[]#";

void AppendEscaped(std::string& result, char c) {
  static constexpr char Digits[] = "0123456789ABCDEF";
  // Without the cast, a byte above 127 could be negative, and so would the index. 0xC3 becomes
  // "%C3".
  const auto byte = static_cast<unsigned char>(c);
  result += '%';
  result += Digits[byte >> 4];
  result += Digits[byte & 15];
}

bool IsEscape(std::string_view text, std::size_t at) {
  return at + 2 < text.size() && text[at] == '%' && IsHex(text[at + 1]) && IsHex(text[at + 2]);
}

std::string Escape(std::string_view text, std::string_view allowed, bool keepEscapes) {
  std::string result;
  result.reserve(text.size());
  for (std::size_t i = 0; i < text.size(); ++i) {
    // Of a kept escape, only the percent sign needs the last case; its two digits are unreserved
    // anyway. With keepEscapes, "%20%" becomes "%20%25", without it "%2520%25".
    if (IsUnreserved(text[i]) || IsOneOf(text[i], allowed) || (keepEscapes && IsEscape(text, i))) {
      result += text[i];
    } else {
      AppendEscaped(result, text[i]);
    }
  }
  return result;
}

// RFC 3986, section 5.2.4: "/a/./b/../c" is "/a/c".
std::string RemoveDotSegments(std::string_view path) {
  std::string result;
  while (!path.empty()) {
    // Each segment includes its leading slash, so the path has to start with one. For
    // "/a/./b/../c" the result grows from "/a" to "/a/b", shrinks to "/a" at "/.." and ends as
    // "/a/c".
    const auto end = std::min(path.find('/', 1), path.size());
    const auto segment = path.substr(0, end);
    path.remove_prefix(end);
    if (segment == "/..") result.resize(result.rfind('/') == std::string::npos ? 0 : result.rfind('/'));
    if (segment != "/." && segment != "/..") {
      result += segment;
    } else if (path.empty()) {
      // A dot segment at the end stands for a directory and leaves its slash: "/a/b/.." is "/a/".
      result += '/';
    }
  }
  return result;
}

int DefaultPort(std::string_view scheme) {
  if (scheme == "http" || scheme == "ws") return 80;
  if (scheme == "https" || scheme == "wss") return 443;
  if (scheme == "ftp") return 21;
  return -1;
}

// The length of "scheme" in "scheme:...", or 0 if there is none.
std::size_t SchemeLength(std::string_view text) {
  if (text.empty() || !IsLetter(text[0])) return 0;
  const auto isPart = [](char c) { return IsLetter(c) || IsDigit(c) || IsOneOf(c, "+-."); };
  const auto end = static_cast<std::size_t>(std::ranges::find_if_not(text, isPart) - text.begin());
  // The colon has to come directly after the scheme's characters: "a/b:c" has no scheme, but
  // "server:80" has the scheme "server".
  return end < text.size() && text[end] == ':' ? end : 0;
}

// Cuts off and returns the part of `text` that starts at the first `mark`.
std::string_view CutFrom(std::string_view& text, char mark) {
  const auto at = std::min(text.find(mark), text.size());
  const auto rest = text.substr(at);
  text = text.substr(0, at);
  return rest;
}

// For error messages, which may be logged: omits user information and query.
std::string_view Shown(std::string_view text) {
  // Without an @, npos + 1 wraps to 0 and nothing is removed.
  text.remove_prefix(std::min(text.find('@') + 1, text.size()));
  CutFrom(text, '?');
  return text;
}

// Converts to the form used by name servers and certificates, where a name with an umlaut starts with "xn--". Empty if
// the text is not a valid name.
std::string ToAscii(std::string_view host) {
  if (std::ranges::all_of(host, [](char c) { return static_cast<signed char>(c) >= 0; })) return std::string(host);
  gnutls_datum_t ascii{};
  if (gnutls_idna_map(host.data(), static_cast<unsigned>(host.size()), &ascii, 0) < 0) return "";
  const std::string result(reinterpret_cast<const char*>(ascii.data), ascii.size);
  gnutls_free(ascii.data);
  return result;
}

std::string EscapeAfterMark(std::string_view part) {
  // The mark stays outside Escape, which would turn # into %23.
  return part.empty() ? std::string() : part[0] + Escape(part.substr(1), QueryCharacters, true);
}

}  // namespace

Uri::Uri(std::string_view text) {
  if (!Parse(text)) throw engine::FormatError(fmt::format("\"{}\" is not an absolute address", Shown(text)));
}

std::optional<Uri> Uri::TryParse(std::string_view text) {
  Uri uri;
  if (!uri.Parse(text)) return {};
  return uri;
}

bool Uri::Parse(std::string_view text) {
  text = HttpExtensions::Trim(text);
  const auto schemeLength = SchemeLength(text);
  if (schemeLength == 0) return false;
  _scheme = HttpExtensions::ToLower(text.substr(0, schemeLength));
  text.remove_prefix(schemeLength + 1);

  // The fragment goes first, since it may contain a question mark, and both go before the path,
  // since they may contain slashes.
  _fragment = EscapeAfterMark(CutFrom(text, '#'));
  _query = EscapeAfterMark(CutFrom(text, '?'));
  if (text.starts_with("//")) {
    text.remove_prefix(2);
    const auto path = CutFrom(text, '/');
    if (!SetAuthority(text)) return false;
    text = path;
  }
  if (_host.empty() && DefaultPort(_scheme) >= 0) return false;
  SetPath(text);
  return true;
}

bool Uri::SetAuthority(std::string_view authority) {
  _hasAuthority = true;
  // The last @ counts: in "a@b@host" the user information is "a@b", stored as "a%40b".
  if (const auto at = authority.rfind('@'); at != std::string_view::npos) {
    _userInfo = Escape(authority.substr(0, at), UserInfoCharacters, true);
    authority.remove_prefix(at + 1);
  }

  const auto hostEnd = authority.starts_with('[') ? authority.find(']') : authority.find(':');
  std::string_view port;
  if (authority.starts_with('[')) {
    if (hostEnd == std::string_view::npos || !HttpExtensions::IsIPv6Address(authority.substr(0, hostEnd + 1))) {
      return false;
    }
    port = authority.substr(hostEnd + 1);
    _host = HttpExtensions::ToLower(authority.substr(0, hostEnd + 1));
  } else {
    port = CutFrom(authority, ':');
    const std::string name = ToAscii(authority);
    if (!std::ranges::all_of(name, IsUnreserved) || name.empty() != authority.empty()) return false;
    _host = HttpExtensions::ToLower(name);
  }

  if (port.size() <= 1) return port.empty() || port == ":";
  int number;
  const auto [end, error] = std::from_chars(port.data() + 1, port.data() + port.size(), number);
  if (error != std::errc() || end != port.data() + port.size() || number < 0 || number > 65535) return false;
  // Stored like a missing port, so that under https "server:443" and "server" compare equal.
  _port = number == DefaultPort(_scheme) ? -1 : number;
  return true;
}

void Uri::SetPath(std::string_view path) {
  _path = Escape(path, PathCharacters, true);
  if (_hasAuthority && !_path.starts_with('/')) _path.insert(0, "/");
  if (_path.starts_with('/')) _path = RemoveDotSegments(_path);
  // Removing dot segments can cause this: "x:/a/..//b" is left with the path "//b", which becomes
  // "/.//b".
  if (!_hasAuthority && _path.starts_with("//")) _path.insert(0, "/.");  // otherwise the path would read as a host
}

std::string Uri::DnsHost() const { return _host.starts_with('[') ? _host.substr(1, _host.size() - 2) : _host; }

int Uri::Port() const { return _port >= 0 ? _port : DefaultPort(_scheme); }

std::string Uri::Authority() const { return _port >= 0 ? fmt::format("{}:{}", _host, _port) : _host; }

std::string Uri::LocalPath() const {
  const bool isElsewhere = !_host.empty() && _host != "localhost";
  return (isElsewhere ? "//" + _host : "") + Unescape(_path);
}

bool Uri::IsWithin(std::string_view place) const {
  if (!_path.starts_with(place)) return false;
  // The match has to end between two segments. The index is valid because the path is longer than
  // `place` by then.
  return place.ends_with('/') || _path.size() == place.size() || _path[place.size()] == '/';
}

std::string Uri::ToString() const {
  if (IsEmpty()) return {};
  std::string text = _scheme + ":";
  if (_hasAuthority) text += "//" + (_userInfo.empty() ? "" : _userInfo + "@") + Authority();
  return text + _path + _query + _fragment;
}

std::string Uri::Loggable() const {
  Uri shown = *this;
  shown._userInfo.clear();
  if (!_query.empty()) shown._query = "?...";
  return shown.ToString();
}

Uri Uri::Resolve(std::string_view reference) const {
  if (auto uri = TryResolve(reference)) return *std::move(uri);
  throw engine::FormatError(fmt::format("\"{}\" cannot be resolved against {}", Shown(reference), Loggable()));
}

std::optional<Uri> Uri::TryResolve(std::string_view reference) const {
  reference = HttpExtensions::Trim(reference);
  // Comes before the check for an empty base, so that an absolute reference resolves even without
  // one.
  if (SchemeLength(reference) > 0) return TryParse(reference);
  if (IsEmpty()) return {};
  if (reference.starts_with("//")) return TryParse(_scheme + ":" + std::string(reference));

  Uri target = *this;
  target._fragment = EscapeAfterMark(CutFrom(reference, '#'));
  const auto query = CutFrom(reference, '?');
  // Only a reference without path and query keeps the old query: "#x" does, "b" does not.
  if (!reference.empty() || !query.empty()) target._query = EscapeAfterMark(query);
  if (reference.starts_with('/')) {
    target.SetPath(reference);
  } else if (!reference.empty()) {
    // From "/a/b", "../c" gives "/a/../c", which SetPath turns into "/c". If the old path has no
    // slash, npos + 1 is 0 and the reference replaces it entirely.
    target.SetPath(_path.substr(0, _path.rfind('/') + 1) + std::string(reference));
  }
  return target;
}

Uri Uri::WithScheme(std::string_view scheme) const {
  if (SchemeLength(std::string(scheme) + ":") == 0) {
    throw engine::FormatError(fmt::format("\"{}\" is not the scheme of an address", scheme));
  }
  Uri uri = *this;
  uri._scheme = HttpExtensions::ToLower(scheme);
  // Compares the port with the new scheme's default: an explicit 443 under http is stored as -1
  // once the scheme is https.
  return uri.WithPort(_port);
}

Uri Uri::WithPort(int port) const {
  if (port > 65535) throw engine::OutOfRangeError(fmt::format("there is no port {}", port));
  Uri uri = *this;
  uri._port = port < 0 || port == DefaultPort(_scheme) ? -1 : port;
  return uri;
}

Uri Uri::WithPath(std::string_view path) const {
  Uri uri = *this;
  // A question mark or hash in `path` becomes %3F or %23 and starts no query or fragment.
  uri.SetPath(path);
  return uri;
}

Uri Uri::WithQuery(std::string_view query) const {
  if (query.starts_with('?')) query.remove_prefix(1);
  Uri uri = *this;
  // An empty text or a lone question mark removes the query.
  uri._query = query.empty() ? "" : "?" + Escape(query, QueryCharacters, true);
  return uri;
}

std::string Uri::EscapeDataString(std::string_view text) { return Escape(text, "", false); }
std::string Uri::EscapeUriString(std::string_view text) { return Escape(text, ReservedCharacters, false); }

std::string Uri::Unescape(std::string_view text) {
  std::string result;
  result.reserve(text.size());
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (!IsEscape(text, i)) {
      result += text[i];
      continue;
    }
    unsigned byte = 0;
    // IsEscape has checked both digits, so this cannot fail. The result is not unescaped again:
    // "%2541" becomes "%41", not "A".
    std::from_chars(text.data() + i + 1, text.data() + i + 3, byte, 16);
    result += static_cast<char>(byte);
    i += 2;
  }
  return result;
}

}  // namespace net
