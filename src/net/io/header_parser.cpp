/*
 * Splits header text into items in one pass, with a shared position that each read moves forward.
 * HeaderParser collects items and their options and logs a mistake; AuthenticateHeaderParser reads
 * a scheme and its parameters and lets the exception through.
 */
#include "net/io/header_parser.h"

#include <algorithm>

#include "net/io/http_extensions.h"
#include "net/io/settings.h"

namespace net {
namespace {

// Parses an item at `position` with its options. Options have no options of their own.
HeaderValue ParseItem(std::string_view text, std::size_t& position, bool mayHaveOptions) {
  HeaderValue item;
  item.Key = HttpExtensions::ReadUntil(text, position, [](char c) { return c != ';' && c != '=' && c != ','; });
  // The character before `position` is the separator that ended the last read. In "a=1; b=2, c",
  // '=' leads to a value, ';' to an option, and ',' ends the item.
  while (const auto mark = HttpExtensions::PeekChar(text, position - 1)) {
    if (mark == '=') {
      item.Value = HttpExtensions::ReadPossibleQuotedText(text, position);
    } else if (mark == ';' && mayHaveOptions && position < text.size()) {
      item.Options.push_back(ParseItem(text, position, false));
    } else {
      break;
    }
    // An option ends after its value; the loop of the enclosing item then looks at the separator
    // that follows.
    if (!mayHaveOptions) break;
  }
  return item;
}

}  // namespace

const HeaderValue* HeaderValue::TryGetOption(std::string_view key) const {
  const auto isWanted = [&](const HeaderValue& option) { return HttpExtensions::EqualsIgnoreCase(option.Key, key); };
  const auto found = std::ranges::find_if(Options, isWanted);
  return found == Options.end() ? nullptr : &*found;
}

const HeaderValue* HeaderValueList::TryGet(std::string_view key) const {
  const auto found = std::ranges::find(Values, key, &HeaderValue::Key);
  return found == Values.end() ? nullptr : &*found;
}

HeaderParser::HeaderParser(std::string_view text) {
  try {
    // An item is added only once it is complete, so "a=1, b=" keeps a and drops b.
    for (std::size_t position = 0; position < text.size();) Values.push_back(ParseItem(text, position, true));
  } catch (const engine::Error&) {
    HttpSettings::GetLogger()->Exception("HeaderParser", text, std::current_exception());
  }
}

AuthenticateHeaderParser::AuthenticateHeaderParser(std::string_view text) {
  if (text.empty()) return;
  std::size_t position = 0;
  const auto scheme = HttpExtensions::ReadUntil(
      text, position, [](char c) { return !HttpExtensions::IsWhiteSpace(c) && !HttpExtensions::IsControl(c); });
  // The scheme becomes the first entry, a key without a value.
  Values.push_back({.Key = HttpExtensions::Normalize(scheme)});
  while (position < text.size()) {
    auto key = HttpExtensions::Normalize(HttpExtensions::ReadUntilChar(text, position, '='));
    // The quote must be at `position` to be recognized, as in nonce= "x".
    HttpExtensions::SkipWhiteSpace(text, position);
    Values.push_back({std::move(key), std::string(HttpExtensions::ReadPossibleQuotedText(text, position))});
  }
}

}  // namespace net
