// One saved model in one encrypted file of the data folder (docs/saved-state.md).
//
//   EncryptedJsonStore<OfferModel> store("offers.sav", SaveSettings::Instance()->OffersPassPhrase);
//   std::unique_ptr<OfferModel> offers = store.Load();  // a new one when there is none
//   store.Save(*offers);
//
// The file is always the old one or the new one, whenever the program ends. One that cannot be read is set aside under
// another name, never overwritten. Failures are logged, not thrown.
//
// Whoever calls Load or Save includes engine/data/json.h, too, in a .cpp file.
#pragma once

#include <functional>
#include <memory>
#include <string>

namespace engine {
struct ValueType;
template <class T>
struct Description;
}  // namespace engine

namespace app {

class EncryptedFile {
 public:
  EncryptedFile(std::string name, std::string passPhrase);

  std::string GetFilePath() const;
  std::string GetTempFilePath() const;  // stands beside it while it is written

 protected:
  // False when there is no file, or nothing in it.
  bool Read(const engine::ValueType& type, void* model) const;
  bool Write(const engine::ValueType& type, const void* model);
  void ReportAndSetAside(const std::exception_ptr& error);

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
      auto model = std::make_unique<T>();
      if (Read(engine::Description<T>::type, model.get())) {
        if (_afterLoad) _afterLoad(*model);
        return model;
      }
    } catch (...) {
      ReportAndSetAside(std::current_exception());
    }
    return _makeDefault();
  }
  // False when that failed; the file is the old one then.
  bool Save(const T& model) { return Write(engine::Description<T>::type, &model); }

 private:
  std::function<std::unique_ptr<T>()> _makeDefault;
  std::function<void(T&)> _afterLoad;
};

}  // namespace app
