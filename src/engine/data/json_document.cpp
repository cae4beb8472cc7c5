/*
 * Turns JSON text into a tree and words the errors about places in it. ParseJson checks the size,
 * then the library's event parser drives TreeBuilder, which hangs each value in the innermost open
 * container. For messages, a JsonPlace is followed outwards to the document, and the keys are
 * added on the way back.
 */
#include "engine/data/json_document.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

namespace engine {

namespace {

// This is 33,554,432 bytes; shifting back by 20 gives the 32 of the message.
constexpr std::size_t MaxBytes = 32 << 20;
constexpr std::size_t MaxLevels = 100;

// Builds the tree. The library's own builder compares each new key with all earlier ones of its object, which takes
// hours for a large one. Here repeated keys stay in the list, and readers let the last one win.
class TreeBuilder final : public nlohmann::json_sax<Json> {
 public:
  Json root;

  bool null() override { return Add(nullptr); }
  bool boolean(bool value) override { return Add(value); }
  bool number_integer(number_integer_t value) override { return Add(value); }
  bool number_unsigned(number_unsigned_t value) override { return Add(value); }
  bool number_float(number_float_t value, const string_t&) override { return Add(value); }
  bool string(string_t& value) override { return Add(std::move(value)); }
  bool binary(binary_t&) override { return false; }  // does not occur in text

  bool start_object(std::size_t) override { return Open(Json::object()); }
  bool end_object() override { return Close(); }
  bool start_array(std::size_t) override { return Open(Json::array()); }
  bool end_array() override { return Close(); }
  bool key(string_t& value) override {
    _key = std::move(value);
    return true;
  }

  bool parse_error(std::size_t, const std::string&, const nlohmann::detail::exception& error) override {
    // "[json.exception.parse_error.101] parse error at line 1, column 2: syntax error while ..."
    std::string_view text = error.what();
    if (const auto start = text.find(" at "); start != text.npos) text.remove_prefix(start + 4);
    throw FormatError(std::string(text));
  }

 private:
  // Returns the value in its final position, because Open keeps a pointer to it. Inside an object
  // it uses up the key that the parser reported just before.
  template <class V>
  Json& Put(V&& value) {
    if (_open.empty()) return root = std::forward<V>(value);
    Json& outer = *_open.back();
    if (outer.is_array()) return outer.emplace_back(std::forward<V>(value));
    auto& members = outer.get_ref<Json::object_t&>();
    // Appends to the underlying vector directly, which skips the search for an equal key.
    members.push_back({std::move(_key), std::forward<V>(value)});
    return members.back().second;
  }
  template <class V>
  bool Add(V&& value) {
    Put(std::forward<V>(value));
    return true;
  }
  bool Open(Json empty) {
    // Checked before the container is added, so 100 nested levels pass and the 101st throws.
    if (_open.size() == MaxLevels) throw FormatError(fmt::format("more than {} levels", MaxLevels));
    _open.push_back(&Put(std::move(empty)));
    return true;
  }
  bool Close() {
    _open.pop_back();
    return true;
  }

  std::vector<Json*> _open;  // innermost last; outer ones get no members in the meantime, so they do not move
  std::string _key;
};

std::string Kind(const Json& json) {
  switch (json.type()) {
    case Json::value_t::null:
      return "null";
    case Json::value_t::object:
      return "an object";
    case Json::value_t::array:
      return "a list";
    default:
      break;
  }
  // Non-ASCII characters are escaped, so the cut below cannot split one, and invalid UTF-8 is
  // replaced instead of throwing a second error.
  std::string text = json.dump(-1, ' ', true, Json::error_handler_t::replace);
  if (text.size() > 40) text = text.substr(0, 37) + "...";
  return text;
}

}  // namespace

Json ParseJson(std::string_view text) {
  if (text.size() > MaxBytes) throw FormatError(fmt::format("longer than {} MB", MaxBytes >> 20));
  TreeBuilder builder;
  // The last two flags refuse text after the document and allow comments. The result can be
  // ignored, since parse_error throws.
  Json::sax_parse(text, &builder, nlohmann::detail::input_format_t::json, true, true);
  return std::move(builder.root);
}

static const References none;
// constinit sets the pointer before any global constructor runs, so early users find a valid one.
constinit const References* References::Default = &none;

void References::Point(const ReferenceType&, void*, const std::string& name) const {
  throw NotSupportedError(fmt::format("there is no \"{}\" here", name));
}

std::string JsonPlace::Text() const {
  if (!outer) return std::string(key);
  std::string text = outer->Text();
  if (index >= 0) return text + fmt::format("[{}]", index);
  // After "things/door.json:" comes a space, after "Door" a dot, and after an empty document name
  // nothing.
  if (!text.empty()) text += text.ends_with(':') ? ' ' : '.';
  return text.append(key);
}

std::string JsonPlace::Message(std::string_view problem) const {
  const std::string text = Text();
  return fmt::format("{}{} {}", text, text.ends_with(':') ? "" : ":", problem);
}

void ThrowUnexpected(const JsonPlace& place, std::string_view expected, const Json& found) {
  throw JsonError(place, fmt::format("expected {}, found {}", expected, Kind(found)));
}

}  // namespace engine
