/*
 * Helpers for reading and writing HTTP text: lines, header values, numbers, dates and addresses.
 * The parsing functions take the text and a position that they advance, so callers can chain them
 * over one header without copying. Case conversion covers ASCII letters only and does not depend
 * on the locale. Some conversions return a fallback for malformed input and others throw, so check
 * which one a caller needs.
 */
#include "net/io/http_extensions.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "engine/base/text.h"
#include "engine/crypto/crypto.h"
#include "net/io/tcp_socket_client.h"

namespace net {
namespace {

constexpr std::string_view LineEnd = "\r\n";

bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
char Lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }

// Accepts only text that is a number as a whole: "5x", an empty text and an overflow give nothing.
std::optional<int> ToInt(std::string_view text) {
  int value;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc() || end != text.data() + text.size()) return {};
  return value;
}

std::optional<int> MonthOf(std::string_view token) {
  static constexpr std::string_view Names = "janfebmaraprmayjunjulaugsepoctnovdec";
  if (token.size() < 3) return {};
  const auto at = Names.find(HttpExtensions::ToLower(token.substr(0, 3)));
  // Only matches at multiples of 3 are months: "September" is found as "sep" at 24, which gives 24
  // / 3 + 1 = 9, while "anf" at 1 is rejected.
  return at == std::string_view::npos || at % 3 != 0 ? std::nullopt : std::optional(static_cast<int>(at / 3) + 1);
}

// Accepts day, month, year and time in any order, with any separators, because servers use many formats.
std::optional<engine::DateTime> ParseLooseDate(std::string_view text) {
  // Each token fills the first field it fits. In "Sun, 06 Nov 1994 08:49:37 GMT", 06 is the day,
  // 1994 the year, and the words Sun and GMT match no month and are ignored.
  std::optional<int> day, month, year, hour, minute, second;
  int offsetMinutes = 0;
  for (std::size_t i = 0; i < text.size();) {
    const auto isPart = [](char c) { return IsDigit(c) || IsLetter(c) || c == ':'; };
    if (!isPart(text[i])) {
      ++i;
      continue;
    }
    const std::size_t start = i;
    while (i < text.size() && isPart(text[i])) ++i;
    const auto token = text.substr(start, i - start);

    if (IsLetter(token[0])) {
      if (!month) month = MonthOf(token);
    } else if (const auto colon = token.find(':'); colon != std::string_view::npos) {
      // Without a second colon this is the end of the token, and the seconds become 0.
      const auto secondColon = std::min(token.find(':', colon + 1), token.size());
      hour = ToInt(token.substr(0, colon));
      minute = ToInt(token.substr(colon + 1, secondColon - colon - 1));
      second = secondColon == token.size() ? 0 : ToInt(token.substr(secondColon + 1));
    } else if (const auto number = ToInt(token); number && hour && year && token.size() == 4) {
      // Four digits are an offset only once time and year are known; in "Nov 6 08:49:37 1994" they
      // are still the year. An earlier token exists by then, so start - 1 is valid. "+0130" gives
      // 1 * (60 + 30) = 90 minutes.
      const int sign = text[start - 1] == '+' ? 1 : text[start - 1] == '-' ? -1 : 0;
      offsetMinutes = sign * (*number / 100 * 60 + *number % 100);
    } else if (number && !day && token.size() <= 2) {
      day = number;
    } else if (number && !year && (token.size() == 2 || token.size() == 4)) {
      // Two digits below 70 belong to this century: 69 becomes 2069 and 70 becomes 1970.
      year = token.size() == 4 ? *number : *number + (*number < 70 ? 2000 : 1900);
    }
  }
  if (!day || !month || !year || !hour || !minute || !second) return {};
  const engine::DateTime local(*year, *month, *day, *hour, *minute, *second, engine::DateKind::Utc);
  // The offset is how far local time is ahead of UTC: 08:49 at +0130 is 07:19 UTC.
  return local - engine::TimeSpan::FromMinutes(offsetMinutes);
}

}  // namespace

engine::IoError HttpErrors::ServerClosedStream() {
  return engine::IoError("the server closed the stream before all bytes had arrived");
}

void HttpExtensions::WriteLine(Stream& stream, std::string_view text) {
  if (!text.empty()) stream.Write(AsBytes(text));
  stream.Write(AsBytes(LineEnd));
}

void HttpExtensions::ReadBuffer(Stream& stream, ByteSpan target) {
  while (!target.empty()) {
    // One read may return only part of the data, so the loop continues with the rest. No bytes
    // means that the stream ended too early.
    const auto count = stream.Read(target);
    if (count <= 0) throw HttpErrors::ServerClosedStream();
    target = target.subspan(static_cast<std::size_t>(count));
  }
}

std::string HttpExtensions::CalculateMD5Hash(ByteView bytes) {
  return engine::ToHex(engine::Hash(engine::HashKind::Md5, AsText(bytes)));
}

void HttpExtensions::SkipWhiteSpace(std::string_view text, std::size_t& position) {
  while (position < text.size() && IsWhiteSpace(text[position])) ++position;
}

std::string_view HttpExtensions::ReadPossibleQuotedText(std::string_view text, std::size_t& position) {
  // Reached by "b=", where nothing follows the equals sign.
  if (position >= text.size()) throw engine::OutOfRangeError("a header value ends where a value should begin");
  if (text[position] != '"') {
    return ReadUntil(text, position, [](char c) { return c != ';' && c != ','; });
  }
  ++position;
  const auto value = ReadUntilChar(text, position, '"');
  // Skips everything up to the next comma, so the caller continues with the next item.
  ReadUntilChar(text, position, ',');
  return value;
}

std::optional<char> HttpExtensions::PeekChar(std::string_view text, std::size_t position) {
  // Callers may pass position - 1 even for position 0: it wraps to the largest size_t and gives no
  // character.
  return position < text.size() ? std::optional(text[position]) : std::nullopt;
}

std::string HttpExtensions::Normalize(std::string_view text) {
  std::string normal = ToLower(text);
  std::erase_if(normal, [](char c) { return IsWhiteSpace(c) || IsControl(c); });
  return normal;
}

// Returns the first comma-separated part that contains the key anywhere, split at '='. All of it
// is in lower case and spaces stay: "Timeout=5, Max=100" with "max" gives " max" and "100". A part
// without '=' gives a single element, so check the size before using a value.
std::optional<std::vector<std::string>> HttpExtensions::GetKeyValue(std::string_view text, std::string_view key) {
  const auto split = [](std::string_view all, char separator) {
    std::vector<std::string> parts;
    while (!all.empty()) {
      const auto end = std::min(all.find(separator), all.size());
      if (end > 0) parts.emplace_back(all.substr(0, end));
      // The last part has no separator after it; going one further would pass the end of the view.
      all.remove_prefix(std::min(end + 1, all.size()));
    }
    return parts;
  };
  const std::string wanted = ToLower(key);
  for (const auto& part : split(ToLower(text), ',')) {
    if (part.find(wanted) != std::string::npos) return split(part, '=');
  }
  return {};
}

std::string_view HttpExtensions::Trim(std::string_view text) { return engine::Trim(text); }

std::string HttpExtensions::ToLower(std::string_view text) {
  std::string lower(text);
  std::ranges::transform(lower, lower.begin(), Lower);
  return lower;
}

bool HttpExtensions::EqualsIgnoreCase(std::string_view a, std::string_view b) {
  return std::ranges::equal(a, b, {}, Lower, Lower);
}

std::int64_t HttpExtensions::ToInt64(std::string_view text, std::int64_t otherwise) {
  text = Trim(text);
  // from_chars does not accept a plus sign. It is removed only before a digit, so "+-5" remains
  // invalid.
  if (text.size() > 1 && text[0] == '+' && IsDigit(text[1])) text.remove_prefix(1);
  std::int64_t value;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  return error == std::errc() && end == text.data() + text.size() ? value : otherwise;
}

std::int64_t HttpExtensions::ToLength(std::string_view text) {
  // With -1 as the fallback, one check catches malformed, overflowing and negative lengths.
  const std::int64_t length = ToInt64(text, -1);
  if (length < 0) throw engine::FormatError(fmt::format("\"{}\" is not the length of a body", text));
  return length;
}

engine::DateTime HttpExtensions::ToDateTime(std::string_view text, engine::DateTime otherwise) {
  text = Trim(text);
  engine::DateTime iso;
  if (engine::DateTime::TryParse(text, iso)) {
    // Without a time zone it is UTC, as everywhere in HTTP.
    return iso.Kind() == engine::DateKind::Local ? iso.ToUtc() : engine::DateTime(iso.Ticks(), engine::DateKind::Utc);
  }
  try {
    // Numbers that form no real date end in the exception below and give the fallback too.
    return ParseLooseDate(text).value_or(otherwise);
  } catch (const engine::OutOfRangeError&) {
    return otherwise;
  }
}

std::string_view HttpExtensions::Loggable(std::string_view header, std::string_view value) {
  const std::string name = ToLower(header);
  // Matches parts of names, so "auth" covers both Authorization and Proxy-Authenticate. A harmless
  // header whose name contains one of these words is hidden as well.
  for (const std::string_view secret : {"auth", "cookie", "key", "token", "secret", "password", "referer"}) {
    if (name.find(secret) != name.npos) return "***";
  }
  return value;
}

bool HttpExtensions::IsHostIPAddress(const Uri& uri) { return IsIPv4Address(uri.Host()) || IsIPv6Address(uri.Host()); }

bool HttpExtensions::IsIPv4Address(std::string_view text) {
  const auto address = IpAddress::TryParse(Trim(text));
  return address && !address->isV6;
}

bool HttpExtensions::IsIPv6Address(std::string_view text) {
  const auto address = IpAddress::TryParse(text);
  return address && address->isV6;
}

}  // namespace net
