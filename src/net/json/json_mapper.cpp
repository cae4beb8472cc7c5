/*
 * Holds the parts of the mapper that do not depend on the mapped type: skipping values, reading
 * dynamic ones, converting dates and raising errors. Conversion errors are thrown without a place,
 * deep in the recursion; ToObject catches them and lets ThrowWithPlace add the path.
 */
#include "net/json/json_mapper.h"

#include <fmt/format.h>

#include <cstdio>
#include <utility>

namespace net {
namespace {

bool IsIn(JsonReaderToken token, JsonReaderToken a, JsonReaderToken b) { return token == a || token == b; }

}  // namespace

void JsonMapper::SkipValue(JsonReader& reader) {
  int depth = 0;
  // Starts on the token before the value, such as a property name. A plain value ends after one
  // round; for [1,{}] the depth runs 1, 1, 2, 1, 0.
  do {
    reader.Read();
    const JsonReaderToken token = reader.Token();
    if (IsIn(token, JsonReaderToken::ObjectStart, JsonReaderToken::ArrayStart)) ++depth;
    if (IsIn(token, JsonReaderToken::ObjectEnd, JsonReaderToken::ArrayEnd)) --depth;
  } while (depth > 0);
}

void JsonMapper::ReadAny(JsonReader& reader, Value& target) {
  switch (reader.Token()) {
    case JsonReaderToken::ArrayStart:
      // Stores an empty list first and fills it in place; its elements come back here through
      // ReadValue.
      return ReadValue(reader, (target = ValueList()).As<ValueList>());
    case JsonReaderToken::ObjectStart:
      return ReadValue(reader, (target = ValueMap()).As<ValueMap>());
    default:
      target = reader.Value();
  }
}

// These dates have no time zone.
std::string JsonMapper::DateText(engine::DateTime time) {
  return fmt::format("{:02}/{:02}/{:04} {:02}:{:02}:{:02}", time.Month(), time.Day(), time.Year(), time.Hour(),
                     time.Minute(), time.Second());
}

// Tries our own format first, including shortened forms such as "1/2/2027 3:04 PM". A text with a time zone is
// converted to UTC.
engine::DateTime JsonMapper::ParseDate(const std::string& text) {
  if (text.empty()) return engine::DateTime::Min();
  const char* rest = text.c_str();
  int month, day, year, hour = 0, minute = 0, second = 0, length = 0;
  const auto take = [&](const char* form, auto*... parts) {
    // The "%n" at the end of each form stores the length matched and is not counted in the result.
    // A failed match never gets that far, so rest stays put for the next attempt.
    if (std::sscanf(rest, form, parts..., &length) != static_cast<int>(sizeof...(parts))) return false;
    rest += std::exchange(length, 0);
    return true;
  };
  if (take("%2d/%2d/%4d%n", &month, &day, &year)) {
    if (take(" %2d:%2d%n", &hour, &minute)) take(":%2d%n", &second);
    char half[2];
    if (take(" %1[AaPp]%n", half)) {
      if (hour < 1 || hour > 12 || (*rest != 'M' && *rest != 'm')) throw engine::FormatError(text + " is not a date");
      // The remainder turns 12 into 0 before the afternoon adds 12: 12 AM gives 0, 12 PM gives 12
      // and 3 PM gives 15.
      hour = hour % 12 + (half[0] == 'P' || half[0] == 'p' ? 12 : 0);
      ++rest;
    }
    // Anything left over, such as a time zone, sends the whole text to the general parser.
    if (*rest == '\0') return engine::DateTime(year, month, day, hour, minute, second);
  }
  const engine::DateTime time = engine::DateTime::Parse(text);
  return time.Kind() == engine::DateKind::Unspecified ? time : time.ToUtc();
}

void JsonMapper::ThrowCannotAssign(const JsonReader& reader, const std::type_info& type) {
  const auto describe = [&]() -> std::string {
    switch (reader.Token()) {
      case JsonReaderToken::ArrayStart:
        return "an array";
      case JsonReaderToken::ObjectStart:
        return "an object";
      case JsonReaderToken::Null:
        return "null";
      case JsonReaderToken::String:
        return fmt::format("the text \"{}\"", reader.Text());
      default:
        return reader.Value().ToText();
    }
  };
  throw JsonError(fmt::format("{} in JSON cannot be converted to {}", describe(), engine::TypeName(type)));
}

void JsonMapper::ThrowOutOfRange(const Value& number, const std::type_info& type) {
  throw engine::OutOfRangeError(
      fmt::format("{} in JSON does not fit into {}", number.ToText(), engine::TypeName(type)));
}

void JsonMapper::ThrowWithPlace(const JsonReader& reader, int depth) {
  const std::string path = reader.Path(depth);
  const auto placed = [&](const engine::Error& error) -> std::string {
    return (path.empty() ? "" : path + ": ") + error.what();
  };
  try {
    // Works only while an exception is being handled, as in the catch block of ToObject. Each
    // clause throws its own class again, so callers can still tell the errors apart; an error that
    // matches none passes through unchanged.
    throw;
  } catch (const JsonError& error) {
    throw JsonError(placed(error));
  } catch (const engine::OutOfRangeError& error) {
    throw engine::OutOfRangeError(placed(error));
  } catch (const engine::FormatError& error) {
    throw engine::FormatError(placed(error));
  }
}

// ReadMap calls this when adding a key did not make the map larger.
void JsonMapper::ThrowRepeated(std::string_view key) {
  throw JsonError(fmt::format("the JSON object has two properties \"{}\"", key));
}

}  // namespace net
