// One cookie: from a Set-Cookie header, from the cookie file, or made by the application.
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
  // Throws ArgumentError for a name or value that would break out of its header.
  Cookie(std::string name, std::string value, std::string path = "/", std::string domain = "");

  // Null for a cookie that `uri` must not set, or that could not be sent back.
  static std::shared_ptr<Cookie> Parse(std::string_view header, const Uri& uri);

  bool IsUnexpired() const;
  bool IsSentTo(const Uri& uri) const;            // by host and path
  bool HasIdentityOf(const Cookie& other) const;  // the same name, domain and path: one replaces the other
  bool IsCopyOf(const Cookie& other) const;       // that one was not set again since
  std::uint32_t EstimateSize() const;             // what it counts in the jar's size limit
  std::string ToString() const { return Name + "=" + Value; }

  engine::DateTime LastAccessTime() const { return engine::DateTime(_lastAccess, engine::DateKind::Utc); }
  void SetLastAccessTime(engine::DateTime time) { _lastAccess = time.Ticks(); }  // from any thread

  void WriteTo(BinaryWriter& writer) const;
  static std::shared_ptr<Cookie> ReadFrom(BinaryReader& reader);

  // Not to be changed once the jar has the cookie. All times are UTC.
  std::string Name;
  std::string Value;
  engine::DateTime CreationTime;
  engine::DateTime ExpiryTime;
  std::int64_t MaxAgeSeconds = -1;  // -1 when not given; else it counts, and not the expiry time
  bool SessionOnly = true;          // never expires by time and never reaches the disk
  std::string Domain;
  std::string Path;  // without one in the header, that of the page which set it
  bool SecureOnly = false;
  bool HttpOnly = false;

 private:
  std::atomic<std::int64_t> _lastAccess;
};

}  // namespace net
