#include "net/http/cache_entry.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "engine/base/clock.h"
#include "net/http/http_request.h"
#include "net/http/http_response.h"
#include "net/io/http_extensions.h"

namespace net {
namespace {

std::string ToText(const std::string* header) { return header ? *header : ""; }

// Whole seconds; "1.9" and " 60" also occur. Nothing if it is not a number.
std::optional<std::int64_t> ToSeconds(std::string_view text) {
  text = HttpExtensions::Trim(text);
  double seconds;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), seconds);
  if (error == std::errc::result_out_of_range) return INT32_MAX;
  if (error != std::errc() || end != text.data() + text.size() || !(seconds == seconds)) return std::nullopt;
  return static_cast<std::int64_t>(std::clamp<double>(seconds, INT32_MIN, INT32_MAX));
}

std::int64_t SecondsBetween(engine::DateTime from, engine::DateTime to) {
  return (to - from).Ticks() / engine::TimeSpan::TicksPerSecond;
}

}  // namespace

CacheEntry::CacheEntry(net::Uri uri, std::uint64_t fileIndex)
    : Uri(std::move(uri)), FileIndex(fileIndex), LastAccess(engine::Clock::UtcNow()) {}

std::shared_ptr<CacheEntry> CacheEntry::ReadFrom(net::Uri uri, BinaryReader& reader) {
  auto entry = std::make_shared<CacheEntry>(std::move(uri), 0);
  entry->LastAccess = reader.ReadDateTime();
  entry->BodyLength = reader.ReadInt32();
  entry->FileIndex = reader.ReadUInt64();
  entry->ETag = reader.ReadText();
  entry->LastModified = reader.ReadText();
  entry->Expires = reader.ReadDateTime();
  entry->Age = reader.ReadInt64();
  entry->MaxAge = reader.ReadInt64();
  entry->Date = reader.ReadDateTime();
  entry->MustRevalidate = reader.ReadBool();
  entry->Received = reader.ReadDateTime();
  return entry;
}

void CacheEntry::SaveTo(BinaryWriter& writer) const {
  writer.WriteDateTime(LastAccess);
  writer.WriteInt32(BodyLength);
  writer.WriteUInt64(FileIndex);
  writer.WriteText(ETag);
  writer.WriteText(LastModified);
  writer.WriteDateTime(Expires);
  writer.WriteInt64(Age);
  writer.WriteInt64(MaxAge);
  writer.WriteDateTime(Date);
  writer.WriteBool(MustRevalidate);
  writer.WriteDateTime(Received);
}

void CacheEntry::SetUpCachingValues(const HttpResponse& response) {
  ETag = ToText(response.GetFirstHeaderValue("etag"));
  LastModified = ToText(response.GetFirstHeaderValue("last-modified"));
  Expires = HttpExtensions::ToDateTime(ToText(response.GetFirstHeaderValue("expires")), {});
  Age = HttpExtensions::ToInt64(ToText(response.GetFirstHeaderValue("age")), 0);
  Date = HttpExtensions::ToDateTime(ToText(response.GetFirstHeaderValue("date")), {});
  MaxAge = -1;
  MustRevalidate = false;
  if (const std::string* control = response.GetFirstHeaderValue("cache-control")) SetCacheControl(*control);
  Received = engine::Clock::UtcNow();
}

void CacheEntry::Refresh(const HttpResponse& notModified) {
  const auto header = [&](const char* name) { return notModified.GetFirstHeaderValue(name); };
  if (header("etag")) ETag = *header("etag");
  if (header("last-modified")) LastModified = *header("last-modified");
  if (header("expires")) Expires = HttpExtensions::ToDateTime(*header("expires"), {});
  if (header("cache-control")) {
    MaxAge = -1;
    SetCacheControl(*header("cache-control"));
  }
  Age = HttpExtensions::ToInt64(ToText(header("age")), 0);
  Date = HttpExtensions::ToDateTime(ToText(header("date")), {});
  Received = engine::Clock::UtcNow();
}

void CacheEntry::SetCacheControl(const std::string& value) {
  const auto maxAge = HttpExtensions::GetKeyValue(value, "max-age");
  if (maxAge && maxAge->size() > 1) MaxAge = ToSeconds((*maxAge)[1]).value_or(MaxAge);
  MustRevalidate = HttpExtensions::ToLower(value).find("must-revalidate") != std::string::npos;
}

// RFC 7234, 4.2, without the time that the response was in transit.
bool CacheEntry::WillExpireInTheFuture() const {
  if (MustRevalidate) return false;
  const engine::DateTime now = engine::Clock::UtcNow();
  if (now < Received) return false;  // the clock was changed, so the age is unknown
  if (MaxAge == -1) return Expires > now;
  const std::int64_t apparentAge = Date.IsSet() ? std::max<std::int64_t>(0, SecondsBetween(Date, Received)) : 0;
  return std::max(apparentAge, Age) + SecondsBetween(Received, now) < MaxAge;
}

bool CacheEntry::CanBeUsedAgain() const { return !ETag.empty() || !LastModified.empty() || WillExpireInTheFuture(); }

void CacheEntry::SetUpRevalidationHeaders(HttpRequest& request) const {
  if (!ETag.empty()) request.SetHeader("If-None-Match", ETag);
  if (!LastModified.empty()) request.SetHeader("If-Modified-Since", LastModified);
}

}  // namespace net
