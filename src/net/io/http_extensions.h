// Small helpers that all of the client library shares: text for HTTP heads, whole reads, scanning of header values,
// and conversions that give a default where the text is unfit.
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
  static engine::IoError ServerClosedStream();  // before the expected bytes had come
};

class HttpExtensions {
 public:
  // Texts go out byte by byte as they are, also in heads: nobody says there which encoding they have.
  static void WriteString(Stream& stream, std::string_view text) { stream.Write(AsBytes(text)); }
  static void SendLineAsASCII(Stream& stream, std::string_view text) { WriteLine(stream, text); }
  static void WriteLine(Stream& stream, std::string_view text = {});  // and CR LF

  static void ReadBuffer(Stream& stream, ByteSpan target);  // all of it, or throws ServerClosedStream

  static std::string CalculateMD5Hash(ByteView bytes);  // 32 lower-case hexadecimal digits
  static std::string CalculateMD5Hash(std::string_view text) { return CalculateMD5Hash(AsBytes(text)); }

  // Scanning moves `position` on and never fails on malformed text: what is not closed ends with the text. ReadUntil
  // skips leading blanks, reads while the predicate holds and steps over the character that ended it.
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
  // A quoted value, leaving the position after the next comma; or all up to a comma or semicolon. Throws
  // OutOfRangeError at the end of the text.
  static std::string_view ReadPossibleQuotedText(std::string_view text, std::size_t& position);
  static std::optional<char> PeekChar(std::string_view text, std::size_t position);
  static std::string Normalize(std::string_view text);  // lower case, without blanks and control characters
  // The first part between commas that contains the key, split at its equals signs.
  static std::optional<std::vector<std::string>> GetKeyValue(std::string_view text, std::string_view key);

  static bool IsWhiteSpace(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
  static bool IsControl(char c) { return static_cast<unsigned char>(c) < 0x20 || c == 0x7f; }
  static std::string_view Trim(std::string_view text);
  static std::string ToLower(std::string_view text);  // ASCII letters alone
  static bool EqualsIgnoreCase(std::string_view a, std::string_view b);

  static std::int64_t ToInt64(std::string_view text, std::int64_t otherwise);
  static std::int64_t ToLength(std::string_view text);  // of a body; throws FormatError for what is none
  // The three forms of HTTP dates, the looser ones of cookies, and ISO 8601; gives UTC.
  static engine::DateTime ToDateTime(std::string_view text, engine::DateTime otherwise);

  // The value of a header as a log may show it: "***" for passwords and cookies.
  static std::string_view Loggable(std::string_view header, std::string_view value);

  static std::string GetPathAndQuery(const Uri& uri) { return uri.PathAndQuery(); }
  static bool IsHostIPAddress(const Uri& uri);
  static bool IsIPv4Address(std::string_view text);
  static bool IsIPv6Address(std::string_view text);  // with or without brackets
};

}  // namespace net
