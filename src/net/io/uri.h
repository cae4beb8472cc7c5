// An absolute URI, parsed and normalized: scheme and host in lower case, default port and dot segments removed, and
// characters escaped where necessary. Existing escapes are kept.
//
//   Uri uri("HTTPS://Server.test:443/a b?q=1");   // https://server.test/a%20b?q=1
//   Uri next = uri.Resolve("../c?d=2");           // as a browser follows a link
//   Uri socket = uri.WithScheme("wss").WithPath(uri.Path() + "/connect");
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace net {

class Uri {
 public:
  Uri() = default;                      // empty
  explicit Uri(std::string_view text);  // throws FormatError
  static std::optional<Uri> TryParse(std::string_view text);

  bool IsEmpty() const { return _scheme.empty(); }
  bool IsFile() const { return _scheme == "file"; }

  const std::string& Scheme() const { return _scheme; }
  const std::string& UserInfo() const { return _userInfo; }
  const std::string& Host() const { return _host; }  // an IPv6 address is in brackets
  std::string DnsHost() const;                       // without brackets, for lookups and certificates
  int Port() const;                                  // defaults to the scheme's port; -1 if it has none
  bool IsDefaultPort() const { return _port < 0; }
  std::string Authority() const;  // the host, and the port unless it is the default
  std::string Origin() const { return _scheme + "://" + Authority(); }  // secrets are shared only within one origin
  const std::string& Path() const { return _path; }                     // at least "/" if there is a host
  const std::string& Query() const { return _query; }                   // includes the question mark, or empty
  const std::string& Fragment() const { return _fragment; }             // includes the hash, or empty
  std::string PathAndQuery() const { return _path.empty() ? "/" + _query : _path + _query; }
  std::string LocalPath() const;                // the unescaped path, as a file name
  bool IsWithin(std::string_view place) const;  // on the same server: "/a" contains "/a" and "/a/b", but not "/ab"
  std::string ToString() const;
  std::string Loggable() const;  // without possible secrets: user information and query

  // RFC 3986: the reference may be absolute, start with "//", "/", "?" or "#", or be a path relative to the last slash.
  Uri Resolve(std::string_view reference) const;  // throws FormatError
  std::optional<Uri> TryResolve(std::string_view reference) const;

  // Copies with one part replaced.
  Uri WithScheme(std::string_view scheme) const;  // a default port follows the scheme
  Uri WithPort(int port) const;
  Uri WithPath(std::string_view path) const;
  Uri WithQuery(std::string_view query) const;  // with or without the question mark

  // Both escape percent signs, so never escape twice.
  static std::string EscapeDataString(std::string_view text);  // everything except letters, digits and -._~
  static std::string EscapeUriString(std::string_view text);   // also keeps the URI's delimiters
  static std::string Unescape(std::string_view text);

  bool operator==(const Uri&) const = default;

 private:
  bool Parse(std::string_view text);
  bool SetAuthority(std::string_view authority);
  void SetPath(std::string_view path);

  std::string _scheme;
  std::string _userInfo;
  std::string _host;
  int _port = -1;  // -1 for the default
  bool _hasAuthority = false;
  std::string _path;
  std::string _query;
  std::string _fragment;
};

}  // namespace net
