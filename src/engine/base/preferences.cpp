/*
 * Keeps the preferences as one JSON object in memory and registers a part with the saved state
 * that writes it out. Every access goes through Values, which loads the file on first use and
 * again whenever the data folder has changed. Changes only mark the part as changed; the saved
 * state decides when to write.
 */
#include "engine/base/preferences.h"

#include <nlohmann/json.hpp>

#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/saved_state.h"

namespace engine {
namespace {

using nlohmann::json;

constexpr const char* FileName = "preferences.json";

struct Store {
  // The data folder that the values were loaded from. Empty until the first access and after
  // Reload, which makes the next access load.
  std::string folder;
  json values = json::object();
};
Store store;

void Write(SavedState::Contents& files) {
  if (store.folder != Files::DataFolder()) return;  // from a test that is over
  // Invalid UTF-8 in a text is replaced; by default dump would throw, and nothing would be saved.
  files[FileName] = store.values.dump(1, '\t', false, json::error_handler_t::replace);
}

SavedState::Part& Saving() {
  // Due one second after the last change, so a burst of changes causes one write.
  static auto& saving = *new SavedState::Part(1, &Write);  // needed until the program exits
  return saving;
}

json& Values() {
  auto folder = Files::DataFolder();
  if (folder == store.folder) return store.values;
  // Set before loading: if no file can be read, the preferences stay empty and later calls don't
  // try again.
  store = {.folder = std::move(folder)};
  Saving().Forget();
  SavedState::Load(FileName, [](const std::string& content) {
    // Parsed into a local first, so a damaged file leaves the store untouched. The exception makes
    // Load try the ".before" copy.
    auto values = json::parse(content);
    if (!values.is_object()) throw FormatError("the preferences are not a JSON object");
    store.values = std::move(values);
  });
  return store.values;
}

template <class V>
void Put(std::string_view key, const V& value) {
  // A new key starts as null, which equals no number or text, so it counts as a change. Setting
  // the same value again causes no save.
  auto& place = Values()[std::string(key)];
  if (place == value) return;
  place = value;
  Saving().Touch();
}

}  // namespace

int Preferences::GetInt(std::string_view key, int otherwise) {
  const auto found = Values().find(key);
  // Comparing with the end of store.values is valid because Values returns that same object, after
  // any loading.
  return found != store.values.end() && found->is_number_integer() ? found->get<int>() : otherwise;
}

std::string Preferences::GetText(std::string_view key, std::string_view otherwise) {
  const auto found = Values().find(key);
  return found != store.values.end() && found->is_string() ? found->get<std::string>() : std::string(otherwise);
}

bool Preferences::Has(std::string_view key) { return Values().contains(key); }

void Preferences::Set(std::string_view key, int value) { Put(key, value); }
void Preferences::Set(std::string_view key, std::string_view text) { Put(key, text); }

void Preferences::Delete(std::string_view key) {
  if (Values().erase(std::string(key)) > 0) Saving().Touch();
}

void Preferences::DeleteAll() {
  Values().clear();
  Saving().Touch();
}

bool Preferences::Save() { return SavedState::Save(); }

void Preferences::Reload() {
  // Unsaved changes are dropped here; the file is read at the next access.
  store = {};
  Saving().Forget();
}

}  // namespace engine
