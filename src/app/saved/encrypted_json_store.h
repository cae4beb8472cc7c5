// One saved model in one encrypted file of the data folder (docs/saved-state.md).
//
//   EncryptedJsonStore<Quests> _store{"quests.sav", SaveSettings::Instance()->QuestsPassPhrase};
//   std::unique_ptr<Quests> _quests = _store.Load();  // a new one when there is none
//   engine::SavedState::Part _saving{2, [this](auto& files) { _store.Save(*_quests, files); }};
//
// Include this in .cpp files only; headers declare the class and hold a pointer.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/base/saved_state.h"
#include "engine/data/json.h"

namespace app {

class EncryptedFile {
 public:
  EncryptedFile(std::string name, std::string passPhrase)
      : _name(std::move(name)), _passPhrase(std::move(passPhrase)) {}

  const std::string& GetFileName() const { return _name; }

 protected:
  using Contents = engine::SavedState::Contents;

  // Each text ends with a checksum, which detects files that the disk has damaged.
  bool Read(const std::function<void(const std::string& json)>& read) const;
  void Write(const std::string& json, Contents& files) const;

 private:
  std::string _name;
  std::string _passPhrase;
};

template <class T>
class EncryptedJsonStore : public EncryptedFile {
 public:
  // `makeDefault` creates the model of a new player. `afterLoad` completes a loaded one; if it throws, the file counts
  // as damaged.
  EncryptedJsonStore(
      std::string name, std::string passPhrase,
      std::function<std::unique_ptr<T>()> makeDefault = [] { return std::make_unique<T>(); },
      std::function<void(T&)> afterLoad = {})
      : EncryptedFile(std::move(name), std::move(passPhrase)),
        _makeDefault(std::move(makeDefault)),
        _afterLoad(std::move(afterLoad)) {}

  std::unique_ptr<T> Load() {
    std::unique_ptr<T> model;
    const bool isLoaded = Read([&](const std::string& json) {
      model = std::make_unique<T>();
      engine::FromJson(json, *model);
      if (_afterLoad) _afterLoad(*model);
    });
    return isLoaded ? std::move(model) : _makeDefault();
  }

  // Adds the file to those being saved.
  void Save(const T& model, Contents& files) const { Write(engine::ToJson(model), files); }

 private:
  std::function<std::unique_ptr<T>()> _makeDefault;
  std::function<void(T&)> _afterLoad;
};

}  // namespace app
