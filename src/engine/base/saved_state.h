// State that outlives the program. Its parts have files of their own, but stay consistent however the program ends,
// because all changes are written together (docs/saved-state.md).
//
//   SavedState::Part _saving{2, [this](SavedState::Contents& files) { files["quests.sav"] = ToText(_quests); }};
//   _saving.Touch();   // they have changed: saved after 2 seconds without another change, or sooner
//
// Main thread only. The device (engine/device) saves when changes are due, when the game is paused and when it quits.
// Never call Save in the middle of a step of the game: it might store a payment without the goods.
#pragma once

#include <functional>
#include <map>
#include <string>

namespace engine {

class SavedState {
 public:
  using Contents = std::map<std::string, std::string>;  // by file name in the data folder

  class Part {
   public:
    // `write` adds the files of this part with their current content.
    Part(double quietSeconds, std::function<void(Contents&)> write);
    ~Part();  // saves pending changes
    Part(const Part&) = delete;

    void Touch();
    void Forget() { _hasChanged = false; }  // drops pending changes
    bool HasChanged() const { return _hasChanged; }

   private:
    friend class SavedState;
    double _quietSeconds;
    std::function<void(Contents&)> _write;
    bool _hasChanged = false;
    double _dueAt = 0;
  };

  // Writes all changes. If that fails, returns false, leaves all files as they were and tries again later.
  static bool Save();
  static void SaveWhatIsDue();
  static void WriteInBackground(bool isOn);  // for changes that are due: a slow disk must not stall a frame
  static bool IsFailing();                   // the last save failed

  // Passes the content of a file to `read`. If that throws or the file is empty, tries the previous version; the
  // damaged file is set aside before it is replaced. False if neither can be read.
  static bool Load(const std::string& name, const std::function<void(const std::string& content)>& read);
  static void Delete(const std::string& name);

 private:
  static void Collect(Part& part, Contents& files);
  static void Begin(bool isAwaited);
  static bool Finish();
};

}  // namespace engine
