#include "engine/base/preferences.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"

namespace engine {
namespace {

using nlohmann::json;

struct Store {
  std::string path;
  json values = json::object();
  bool isChanged = false;
  bool isOldFileInTheWay = false;  // it could not be read: move it away before anything replaces it
};
Store store;

// A file that cannot be understood may still hold what somebody can rescue.
void SetAside(const std::string& path) {
  std::string aside;
  for (int i = 1; Files::Exists(aside = fmt::format("{}.broken{}", path, i)); ++i) {
  }
  Files::Move(path, aside);
  Log::Error("the preferences were set aside as \"{}\"", aside);
}

void Load(std::string path) {
  store = {.path = std::move(path)};
  if (!Files::Exists(store.path)) return;
  try {
    auto values = json::parse(Files::Read(store.path));
    if (!values.is_object()) throw FormatError("the preferences are no object");
    store.values = std::move(values);
  } catch (...) {
    Log::Exception(std::current_exception(), fmt::format("reading \"{}\"", store.path));
    store.isOldFileInTheWay = true;
  }
}

json& Values() {
  auto path = Files::DataFolder() + "/preferences.json";
  if (path != store.path) Load(std::move(path));
  return store.values;
}

template <class V>
void Put(std::string_view key, const V& value) {
  auto& place = Values()[std::string(key)];
  if (place == value) return;
  place = value;
  store.isChanged = true;
}

}  // namespace

int Preferences::GetInt(std::string_view key, int otherwise) {
  const auto found = Values().find(key);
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
  if (Values().erase(std::string(key)) > 0) store.isChanged = true;
}

void Preferences::DeleteAll() {
  Values().clear();
  store.isChanged = true;
}

bool Preferences::Save() {
  try {
    Values();
    if (!store.isChanged) return true;
    if (store.isOldFileInTheWay) SetAside(store.path);
    store.isOldFileInTheWay = false;
    Files::Write(store.path, store.values.dump(1, '\t', false, json::error_handler_t::replace));
    store.isChanged = false;
    return true;
  } catch (...) {
    Log::Exception(std::current_exception(), "saving the preferences");
    return false;
  }
}

void Preferences::Reload() { store = {}; }

}  // namespace engine
