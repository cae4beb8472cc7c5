// The saved progress on every map, one file each, kept separately for each source of maps ("profile").
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "app/saved/progress_records.h"
#include "app/time/network_clock.h"

namespace app {

class ProgressDataStore {
 public:
  ProgressDataStore();
  ~ProgressDataStore();

  using Records = std::map<std::string, ProgressData>;  // by the key of the map

  const ProgressData& Get(const std::string& profileKey, const std::string& levelKey);
  // For every map of the game; loaded once.
  const Records& GetAll(const std::string& profileKey);
  void Put(const std::string& profileKey, ProgressData record);  // written with the next save
  void DeleteAll(const std::string& profileKey);
  void CopyAll(const std::string& fromProfile, const std::string& toProfile);
  static bool HasFiles(const std::string& profileKey);  // whether any progress was ever saved there

 private:
  struct File;
  File& FileOf(const std::string& profileKey, const std::string& levelKey);

  std::map<std::string, Records> _records;   // by profile
  std::vector<TimeCorrection> _corrections;  // of this run, for records that are loaded later
  engine::Owner _life;
  std::map<std::string, std::unique_ptr<File>> _files;
};

}  // namespace app
