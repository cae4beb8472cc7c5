/*
 * Caches the progress records of each profile, with one encrypted file behind each record. GetAll
 * loads a whole profile at its first use, and Get and Put go through it. Put only marks a file;
 * the save callback made in FileOf later takes the record from the cache and writes it. Time
 * corrections reach loaded records at once and are kept for profiles loaded afterwards.
 */
#include "app/saved/progress_data_store.h"

#include <algorithm>

#include "app/content/content_loader.h"
#include "app/saved/encrypted_json_store.h"
#include "app/saved/save_settings.h"
#include "engine/assets/asset_type.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"

namespace app {

// The store comes first because members are destroyed in reverse order, so saving goes before the
// store that its callback uses.
struct ProgressDataStore::File {
  EncryptedJsonStore<ProgressData> store;
  engine::SavedState::Part saving;
};

ProgressDataStore::ProgressDataStore() {
  NetworkClock::Corrections().Subscribe(_life, [this](const TimeCorrection& correction) {
    _corrections.push_back(correction);
    for (auto& [profileKey, records] : _records) {
      for (auto& [levelKey, record] : records) record.SetRight(correction);
    }
  });
}
ProgressDataStore::~ProgressDataStore() { _life.End(); }

ProgressDataStore::File& ProgressDataStore::FileOf(const std::string& profileKey, const std::string& levelKey) {
  const std::string name = engine::Files::SafeName(profileKey + "." + levelKey) + ".sav";
  auto& file = _files[name];
  if (!file) {
    // The keys are captured by value, as the callback outlives this call; file may be a reference
    // because a std::map does not move its elements.
    const auto save = [this, profileKey, levelKey, &file](engine::SavedState::Contents& files) {
      file->store.Save(_records.at(profileKey).at(levelKey), files);
    };
    file.reset(new File{{name, SaveSettings::Instance()->ProgressPassPhrase}, {2, save}});
  }
  return *file;
}

const ProgressDataStore::Records& ProgressDataStore::GetAll(const std::string& profileKey) {
  Records& records = _records[profileKey];
  if (!records.empty()) return records;
  for (const auto& level : MapCatalog::GetItems()) {
    ProgressData& record = records[level->Key] = std::move(*FileOf(profileKey, level->Key).store.Load());
    record.LevelKey = level->Key;  // a new record has none
    record.ProfileKey = profileKey;
    // Replayed in the order of arrival; a file is marked for saving only if a time has moved.
    for (const TimeCorrection& correction : _corrections) {
      if (record.SetRight(correction)) FileOf(profileKey, level->Key).saving.Touch();
    }
  }
  // IsOpen needs a version above 0, so this opens the first map in a new profile too.
  if (const auto first = MapCatalog::FirstItem()) records[first->Key].FormatVersion = 1;
  return records;
}

const ProgressData& ProgressDataStore::Get(const std::string& profileKey, const std::string& levelKey) {
  const Records& records = GetAll(profileKey);
  const auto found = records.find(levelKey);
  if (found == records.end()) throw engine::KeyMissingError("progress: no map \"" + levelKey + "\" in the catalog");
  return found->second;
}

void ProgressDataStore::Put(const std::string& profileKey, ProgressData record) {
  // Without this, the single new record would make the profile look loaded, and GetAll would not
  // read the others.
  GetAll(profileKey);
  const std::string levelKey = record.LevelKey;
  _records[profileKey][levelKey] = std::move(record);
  FileOf(profileKey, levelKey).saving.Touch();
}

void ProgressDataStore::DeleteAll(const std::string& profileKey) {
  for (const auto& level : MapCatalog::GetItems()) {
    File& file = FileOf(profileKey, level->Key);
    // Comes before the erase below: the save callback finds its record with at(), which throws
    // once the profile is gone.
    file.saving.Forget();
    engine::SavedState::Delete(file.store.GetFileName());
  }
  _records.erase(profileKey);
}

void ProgressDataStore::CopyAll(const std::string& fromProfile, const std::string& toProfile) {
  for (auto [levelKey, record] : Records(GetAll(fromProfile))) {
    record.ProfileKey = toProfile;
    Put(toProfile, std::move(record));
  }
}

bool ProgressDataStore::HasFiles(const std::string& profileKey) {
  const std::string start = engine::Files::SafeName(profileKey + ".");
  try {
    const auto names = engine::Files::FilesIn(engine::Files::DataFolder());
    return std::ranges::any_of(names, [&](const std::string& name) { return name.starts_with(start); });
  } catch (const engine::IoError& e) {
    engine::Log::Error("cannot look for earlier progress: {}", e.what());
    return false;
  }
}

}  // namespace app
