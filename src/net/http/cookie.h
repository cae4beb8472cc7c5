// A cookie from a Set-Cookie header, from the cookie file, or created by the application.
//
//   CookieJar::Set(std::make_shared<Cookie>("session", "42"), Uri("https://a.test/"));
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "engine/base/date_time.h"
#include "net/io/binary_record.h"
#include "net/io/uri.h"

namespace net {

class Cookie {
 public:
  // Throws ArgumentError for a name or value that could inject other header content.
  Cookie(std::string name, std::string value, std::string path = "/", std::string domain = "");

  // Null for a cookie that `uri` may not set, or that could not be sent back.
  static std::shared_ptr<Cookie> Parse(std::string_view header, const Uri& uri);

  bool IsUnexpired() const;
  bool IsSentTo(const Uri& uri) const;            // by host and path
  bool HasIdentityOf(const Cookie& other) const;  // the same name, domain and path, so one replaces the other
  bool IsCopyOf(const Cookie& other) const;       // with the same value and times
  std::uint32_t EstimateSize() const;             // counted towards the jar's size limit
  std::string ToString() const { return Name + "=" + Value; }

  engine::DateTime LastAccessTime() const { return engine::DateTime(_lastAccess, engine::DateKind::Utc); }
  void SetLastAccessTime(engine::DateTime time) { _lastAccess = time.Ticks(); }  // thread-safe

  void WriteTo(BinaryWriter& writer) const;
  static std::shared_ptr<Cookie> ReadFrom(BinaryReader& reader);

  // Immutable once the cookie is in the jar. All times are UTC.
  std::string Name;
  std::string Value;
  engine::DateTime CreationTime;
  engine::DateTime ExpiryTime;
  std::int64_t MaxAgeSeconds = -1;  // takes precedence over ExpiryTime; -1 if absent
  bool SessionOnly = true;          // never expires by time and is never written to disk
  std::string Domain;
  std::string Path;  // defaults to that of the page that set the cookie
  bool SecureOnly = false;
  bool HttpOnly = false;

 private:
  std::atomic<std::int64_t> _lastAccess;
};

}  // namespace net
