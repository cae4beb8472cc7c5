// One saved model in one encrypted file of the data folder (docs/saved-state.md).
//
//   EncryptedJsonStore<OfferModel> store("offers.sav", SaveSettings::Instance()->OffersPassPhrase);
//   std::unique_ptr<OfferModel> offers = store.Load();  // a new one when there is none
//   store.Save(*offers);
//
// The file is always the old one or the new one, whenever the program ends. One that cannot be read is set aside under
// another name, never overwritten. Failures are logged, not thrown.
//
// Include this in .cpp files only; headers declare the class and hold a pointer.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/data/json.h"

namespace app {

class EncryptedFile {
 public:
  EncryptedFile(std::string name, std::string passPhrase)
      : _name(std::move(name)), _passPhrase(std::move(passPhrase)) {}

  std::string GetFilePath() const;
  std::string GetTempFilePath() const;  // stands beside it while it is written

 protected:
  std::string Read() const;  // empty when there is no file, or nothing in it
  void Write(const std::string& text);
  void ReportDamage(const std::exception_ptr& error);
  void ReportUnsaved(const std::exception_ptr& error) const;

 private:
  void SetAside();

  std::string _name;
  std::string _passPhrase;
  bool _isDamaged = false;  // and still in its place: it must go aside before anything is written
};

template <class T>
class EncryptedJsonStore : public EncryptedFile {
 public:
  // `makeDefault` gives the model of a new player. `afterLoad` completes one that was read; what it throws counts as
  // damage.
  EncryptedJsonStore(
      std::string name, std::string passPhrase,
      std::function<std::unique_ptr<T>()> makeDefault = [] { return std::make_unique<T>(); },
      std::function<void(T&)> afterLoad = {})
      : EncryptedFile(std::move(name), std::move(passPhrase)),
        _makeDefault(std::move(makeDefault)),
        _afterLoad(std::move(afterLoad)) {}

  std::unique_ptr<T> Load() {
    try {
      if (const std::string text = Read(); !text.empty()) {
        auto model = std::make_unique<T>();
        engine::FromJson(text, *model);
        if (_afterLoad) _afterLoad(*model);
        return model;
      }
    } catch (...) {
      ReportDamage(std::current_exception());
    }
    return _makeDefault();
  }

  // False when that failed; the file is the old one then.
  bool Save(const T& model) {
    try {
      Write(engine::ToJson(model));
      return true;
    } catch (...) {
      ReportUnsaved(std::current_exception());
      return false;
    }
  }

 private:
  std::function<std::unique_ptr<T>()> _makeDefault;
  std::function<void(T&)> _afterLoad;
};

}  // namespace app
