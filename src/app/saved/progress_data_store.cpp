#include "app/saved/progress_data_store.h"

#include "app/content/content_loader.h"
#include "app/saved/encrypted_json_store.h"
#include "app/saved/save_settings.h"
#include "engine/assets/asset_type.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"

namespace app {

ProgressDataStore::ProgressDataStore() = default;
ProgressDataStore::~ProgressDataStore() = default;

// One object for each file: it remembers when the file must not be overwritten.
ProgressDataStore::File& ProgressDataStore::FileOf(const std::string& profileKey, const std::string& levelKey) {
  const std::string name = engine::Files::SafeName(profileKey + "." + levelKey) + ".sav";
  auto& file = _files[name];
  if (!file) {
    file = std::make_unique<File>(name, SaveSettings::Instance()->ProgressPassPhrase);
  }
  return *file;
}

const ProgressDataStore::Records& ProgressDataStore::GetAll(const std::string& profileKey) {
  Records& records = _records[profileKey];
  if (!records.empty()) return records;
  for (const auto& level : MapCatalog::GetItems()) {
    ProgressData& record = records[level->Key] = std::move(*FileOf(profileKey, level->Key).Load());
    record.LevelKey = level->Key;  // of a new one
    record.ProfileKey = profileKey;
  }
  if (const auto first = MapCatalog::FirstItem()) records[first->Key].FormatVersion = 1;
  return records;
}

const ProgressData& ProgressDataStore::Get(const std::string& profileKey, const std::string& levelKey) {
  const Records& records = GetAll(profileKey);
  const auto found = records.find(levelKey);
  if (found == records.end()) throw engine::KeyMissingError("progress: no map \"" + levelKey + "\" in the catalogue");
  return found->second;
}

bool ProgressDataStore::Put(const std::string& profileKey, ProgressData record) {
  GetAll(profileKey);
  ProgressData& stored = _records[profileKey][record.LevelKey];
  stored = std::move(record);
  return FileOf(profileKey, stored.LevelKey).Save(stored);
}

void ProgressDataStore::DeleteAll(const std::string& profileKey) {
  for (const auto& level : MapCatalog::GetItems()) {
    engine::Files::Delete(FileOf(profileKey, level->Key).GetFilePath());
  }
  _records.erase(profileKey);
}

}  // namespace app
