#include "net/http/cookie.h"

#ifdef CELLARLIGHT_HAS_PSL
#include <libpsl.h>
#endif

#include <algorithm>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/unicode.h"
#include "net/io/http_extensions.h"
#include "net/io/settings.h"

namespace net {
namespace {

using engine::Clock;
using engine::DateTime;

constexpr std::int64_t ManyYears = 10'000'000'000;  // in seconds

bool HasLineEnd(std::string_view text) { return text.find_first_of(std::string_view("\r\n\0", 3)) != text.npos; }

// Hosts below "co.uk" are unrelated, and so are IP addresses with the same ending.
bool IsForAnybody(std::string_view domain) {
  if (domain.find_first_not_of("0123456789", domain.rfind('.') + 1) == domain.npos) return true;
#ifdef CELLARLIGHT_HAS_PSL
  const std::string name = HttpExtensions::ToLower(domain);
  return psl_is_public_suffix2(psl_builtin(), name.c_str(), PSL_TYPE_ANY | PSL_TYPE_NO_STAR_RULE);
#else
  return false;
#endif
}

// The domain itself, or a subdomain.
bool Matches(std::string_view host, std::string_view domain) {
  if (HttpExtensions::EqualsIgnoreCase(host, domain)) return true;
  return host.size() > domain.size() && host[host.size() - domain.size() - 1] == '.' &&
         HttpExtensions::EqualsIgnoreCase(host.substr(host.size() - domain.size()), domain) && !IsForAnybody(domain);
}

}  // namespace

Cookie::Cookie(std::string name, std::string value, std::string path, std::string domain)
    : Name(std::move(name)),
      Value(std::move(value)),
      CreationTime(Clock::UtcNow()),
      Domain(std::move(domain)),
      Path(std::move(path)),
      _lastAccess(CreationTime.Ticks()) {
  if (HasLineEnd(Name) || HasLineEnd(Value)) throw engine::ArgumentError("a cookie cannot contain line breaks");
}

std::shared_ptr<Cookie> Cookie::Parse(std::string_view header, const Uri& uri) {
  auto cookie = std::make_shared<Cookie>("", "", "");
  bool hasName = false;
  for (std::size_t position = 0; position < header.size();) {
    const std::string_view name =
        HttpExtensions::Trim(HttpExtensions::ReadUntil(header, position, [](char c) { return c != ';' && c != '='; }));
    std::string value;
    if (HttpExtensions::PeekChar(header, position - 1) == '=')
      value = HttpExtensions::ReadUntilChar(header, position, ';');

    const std::string attribute = HttpExtensions::ToLower(name);
    if (attribute == "path") {
      cookie->Path = value.starts_with('/') ? value : "/";
    } else if (attribute == "domain") {
      if (value.starts_with('.')) value.erase(0, 1);
      if (value.empty() || !Matches(uri.Host(), value)) return nullptr;
      cookie->Domain = value;
    } else if (attribute == "expires") {
      cookie->ExpiryTime = HttpExtensions::ToDateTime(value, DateTime::Min());
      cookie->SessionOnly = false;
    } else if (attribute == "max-age") {
      const std::int64_t seconds = HttpExtensions::ToInt64(value, INT64_MIN);
      cookie->MaxAgeSeconds = seconds == INT64_MIN ? -1 : std::clamp<std::int64_t>(seconds, 0, ManyYears);
      cookie->SessionOnly = false;
    } else if (attribute == "secure") {
      cookie->SecureOnly = true;
    } else if (attribute == "httponly") {
      cookie->HttpOnly = true;
    } else if (!hasName) {
      cookie->Name = name;
      cookie->Value = value;
      hasName = true;
    }
  }
  if (HasLineEnd(cookie->Name) || HasLineEnd(cookie->Value)) return nullptr;

  if (HttpSettings::PrivateBrowsing) cookie->SessionOnly = true;
  if (cookie->Domain.empty()) cookie->Domain = uri.Host();
  if (cookie->Path.empty()) cookie->Path = uri.Path();
  return cookie;
}

bool Cookie::IsUnexpired() const {
  if (SessionOnly) return true;
  const DateTime now = Clock::UtcNow();
  if (MaxAgeSeconds < 0) return ExpiryTime > now;
  return std::max((now - CreationTime).TotalSeconds(), 0.0) < static_cast<double>(MaxAgeSeconds);
}

bool Cookie::IsSentTo(const Uri& uri) const { return Matches(uri.Host(), Domain) && uri.Path().starts_with(Path); }

bool Cookie::HasIdentityOf(const Cookie& other) const {
  return Name == other.Name && Domain == other.Domain && Path == other.Path;
}

bool Cookie::IsCopyOf(const Cookie& other) const {
  return HasIdentityOf(other) && Value == other.Value && CreationTime == other.CreationTime &&
         ExpiryTime == other.ExpiryTime && MaxAgeSeconds == other.MaxAgeSeconds;
}

std::uint32_t Cookie::EstimateSize() const {
  constexpr std::size_t numbersAndFlags = 4 * 8 + 3;
  std::size_t characters = 0;
  for (const std::string* text : {&Name, &Value, &Domain, &Path}) characters += engine::Utf16Length(*text);
  return static_cast<std::uint32_t>(characters * 2 + numbersAndFlags);
}

void Cookie::WriteTo(BinaryWriter& writer) const {
  writer.WriteInt32(1);  // record version
  writer.WriteText(Name);
  writer.WriteText(Value);
  writer.WriteDateTime(CreationTime);
  writer.WriteDateTime(LastAccessTime());
  writer.WriteDateTime(ExpiryTime);
  writer.WriteInt64(MaxAgeSeconds);
  writer.WriteBool(SessionOnly);
  writer.WriteText(Domain);
  writer.WriteText(Path);
  writer.WriteBool(SecureOnly);
  writer.WriteBool(HttpOnly);
}

std::shared_ptr<Cookie> Cookie::ReadFrom(BinaryReader& reader) {
  reader.ReadInt32();
  std::string name = reader.ReadText();
  auto cookie = std::make_shared<Cookie>(std::move(name), reader.ReadText());
  cookie->CreationTime = reader.ReadDateTime();
  cookie->SetLastAccessTime(reader.ReadDateTime());
  cookie->ExpiryTime = reader.ReadDateTime();
  cookie->MaxAgeSeconds = reader.ReadInt64();
  cookie->SessionOnly = reader.ReadBool();
  cookie->Domain = reader.ReadText();
  cookie->Path = reader.ReadText();
  cookie->SecureOnly = reader.ReadBool();
  cookie->HttpOnly = reader.ReadBool();
  return cookie;
}

}  // namespace net
