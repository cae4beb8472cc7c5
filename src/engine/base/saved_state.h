// What the program keeps from one start to the next. Its parts stand in files of their own, and still they agree,
// however the program ends: all that has changed is written together (docs/saved-state.md).
//
//   SavedState::Part _saving{2, [this](SavedState::Contents& files) { files["quests.sav"] = ToText(_quests); }};
//   _saving.Touch();   // they have changed; 2 seconds without another change later they are written, or sooner
//
// Main thread only. The device (engine/device) saves when it is time, when the game is paused and when it ends. Never
// call Save half-way through a step of the game: what was paid and not yet received would be kept so.
#pragma once

#include <functional>
#include <map>
#include <string>

namespace engine {

class SavedState {
 public:
  using Contents = std::map<std::string, std::string>;  // by the name of the file in the data folder

  class Part {
   public:
    // `write` adds the files of this part as they shall be now.
    Part(double quietSeconds, std::function<void(Contents&)> write);
    ~Part();  // saves what has changed
    Part(const Part&) = delete;

    void Touch();
    void Forget() { _hasChanged = false; }  // what has changed is not to be saved
    bool HasChanged() const { return _hasChanged; }

   private:
    friend class SavedState;
    double _quietSeconds;
    std::function<void(Contents&)> _write;
    bool _hasChanged = false;
    double _dueAt = 0;
  };

  // Writes what has changed. False, and all files are the old ones, when that failed: it is tried again later.
  static bool Save();
  static void SaveWhatIsDue();
  static void WriteInBackground(bool isOn);  // what is due: a slow disk must not hold the picture
  static bool IsFailing();                   // the last time nothing could be written

  // Hands the content of a file to `read`. When that throws, or the file is empty, the one before takes its place; the
  // damaged one is set aside before anything is saved over it. False when there is none that can be read.
  static bool Load(const std::string& name, const std::function<void(const std::string& content)>& read);
  static void Delete(const std::string& name);

 private:
  static void Collect(Part& part, Contents& files);
  static void Begin(bool isAwaited);
  static bool Finish();
};

}  // namespace engine
