// Helpers shared by the whole client library: writing HTTP heads, complete reads, scanning header values, and
// conversions that fall back to a default for malformed text.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/date_time.h"
#include "engine/base/errors.h"
#include "net/io/stream.h"
#include "net/io/uri.h"

namespace net {

struct HttpErrors {
  static engine::IoError ServerClosedStream();  // before all expected bytes had arrived
};

class HttpExtensions {
 public:
  // Strings are written byte by byte, unconverted, even in heads: HTTP does not declare their encoding.
  static void WriteString(Stream& stream, std::string_view text) { stream.Write(AsBytes(text)); }
  static void SendLineAsASCII(Stream& stream, std::string_view text) { WriteLine(stream, text); }
  static void WriteLine(Stream& stream, std::string_view text = {});  // appends CR LF

  static void ReadBuffer(Stream& stream, ByteSpan target);  // fills the target or throws ServerClosedStream

  static std::string CalculateMD5Hash(ByteView bytes);  // 32 lower-case hexadecimal digits
  static std::string CalculateMD5Hash(std::string_view text) { return CalculateMD5Hash(AsBytes(text)); }

  // Scanning advances `position` and never fails on malformed text: an unterminated element ends with the text.
  // ReadUntil skips leading blanks, reads while the predicate holds and steps over the character that ended it.
  template <class Predicate>
  static std::string_view ReadUntil(std::string_view text, std::size_t& position, Predicate&& isWanted) {
    if (position >= text.size()) return {};
    SkipWhiteSpace(text, position);
    const std::size_t start = position;
    while (position < text.size() && isWanted(text[position])) ++position;
    return text.substr(start, position++ - start);
  }
  static std::string_view ReadUntilChar(std::string_view text, std::size_t& position, char stop) {
    return ReadUntil(text, position, [stop](char c) { return c != stop; });
  }
  static void SkipWhiteSpace(std::string_view text, std::size_t& position);
  // Reads a quoted value and moves the position past the next comma, or reads up to a comma or semicolon. Throws
  // OutOfRangeError at the end of the text.
  static std::string_view ReadPossibleQuotedText(std::string_view text, std::size_t& position);
  static std::optional<char> PeekChar(std::string_view text, std::size_t position);
  static std::string Normalize(std::string_view text);  // lower case, without blanks and control characters
  // The first comma-separated part that contains the key, split at its equals signs.
  static std::optional<std::vector<std::string>> GetKeyValue(std::string_view text, std::string_view key);

  static bool IsWhiteSpace(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
  static bool IsControl(char c) { return static_cast<unsigned char>(c) < 0x20 || c == 0x7f; }
  static std::string_view Trim(std::string_view text);
  static std::string ToLower(std::string_view text);  // ASCII only
  static bool EqualsIgnoreCase(std::string_view a, std::string_view b);

  static std::int64_t ToInt64(std::string_view text, std::int64_t otherwise);
  static std::int64_t ToLength(std::string_view text);  // of a body; throws FormatError if malformed
  // Accepts the three HTTP date formats, the looser ones used in cookies, and ISO 8601. Returns UTC.
  static engine::DateTime ToDateTime(std::string_view text, engine::DateTime otherwise);

  // A header's value as it may appear in a log: "***" for passwords and cookies.
  static std::string_view Loggable(std::string_view header, std::string_view value);

  static std::string GetPathAndQuery(const Uri& uri) { return uri.PathAndQuery(); }
  static bool IsHostIPAddress(const Uri& uri);
  static bool IsIPv4Address(std::string_view text);
  static bool IsIPv6Address(std::string_view text);  // with or without brackets
};

}  // namespace net
