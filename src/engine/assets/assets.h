// Everything that is loaded from files under content/: prefabs, settings, tables, pictures, sounds.
//
//   const OfferConfig* offers = Assets::Single<OfferConfig>();                         // there is one of its type
//   for (auto table : Assets::FindAll<LocalizationTable>("texts")) ...                 // all in a folder
//
// These load at once and stay loaded. Large or rarely needed assets are loaded with a handle, and freed when the last
// handle is released or its owner ends:
//
//   Ref<Texture> picture = co_await Assets::Load<Texture>(*this, "pictures/cave");
//   auto barrel = Assets::Instantiate(*this, "things/barrel", &GetTransform());        // destroyed with this object
//
// Such loads take at least one frame. Labels, defined in content/labels.json, stand for lists of addresses.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/assets/ref_type.h"
#include "engine/base/errors.h"
#include "engine/objects/scenes.h"
#include "engine/streams/subject.h"
#include "engine/streams/task.h"

namespace engine {

enum class AssetStatus { Loading, Succeeded, Failed };

// The loading of one or more assets, shared by all handles to it.
struct AssetLoad : OutcomeOf<void> {
  void Complete();
  void Release();

  std::vector<Ref<Object>> results;
  SingleValue<Unit> completed;
  float percent = 0;
  Life* hook = nullptr;                         // ends the load with its owner
  std::vector<std::function<void()>> giveBack;  // called on release, to undo the load
  bool isReleased = false;
};

// An untyped handle, for lists of handles.
class AnyAssetHandle {
 public:
  AnyAssetHandle() = default;
  explicit AnyAssetHandle(std::shared_ptr<AssetLoad> load) : _load(std::move(load)) {}

  AssetStatus Status() const;
  bool IsCompleted() const { return Status() != AssetStatus::Loading; }
  float Percent() const { return Load().percent; }  // 0 to 1
  std::exception_ptr Error() const;
  const Stream<Unit>& Completed() const { return Load().completed; }  // also on failure; late subscribers get it too

  // Releases what was loaded, and destroys an instance. Safe to call more than once.
  void Release() const {
    if (_load) _load->Release();
  }

 protected:
  AssetLoad& Load() const;  // throws for an empty handle
  void Check() const;       // throws the error of a failed load, each time

  std::shared_ptr<AssetLoad> _load;
};

template <class T>
class AssetHandle : public AnyAssetHandle {
 public:
  using AnyAssetHandle::AnyAssetHandle;

  Ref<T> GetResult() const {  // absent while loading
    Check();
    return _load->results.empty() ? nullptr : dynamic_cast<T*>(_load->results.front().Get());
  }
  auto operator co_await() const { return Waiting<AssetHandle>(_load, *this); }

 protected:
  template <class Handle>
  struct Waiting : TaskWait<void> {
    Waiting(std::shared_ptr<AssetLoad> load, Handle h) : TaskWait<void>(std::move(load)), handle(std::move(h)) {}
    auto await_resume() { return handle.GetResult(); }
    Handle handle;
  };
};

template <class T>
class AssetListHandle : public AssetHandle<T> {
 public:
  using AssetHandle<T>::AssetHandle;

  std::vector<Ref<T>> GetResult() const {
    this->Check();
    std::vector<Ref<T>> all;
    for (const auto& result : this->_load->results) all.push_back(dynamic_cast<T*>(result.Get()));
    return all;
  }
  auto operator co_await() const {
    return typename AssetHandle<T>::template Waiting<AssetListHandle>(this->_load, *this);
  }
};

// T is an asset type, GameObject for a prefab, or a component on the prefab's root object.
class Assets {
 public:
  // Null if there is none. A broken file is logged once and counts as missing.
  template <class T>
  static T* Find(const std::string& address) {
    return dynamic_cast<T*>(Find(address, Description<Ref<T>>::type));
  }
  template <class T>
  static std::vector<T*> FindAll(std::string_view folder) {  // with subfolders, sorted by address
    std::vector<T*> all;
    for (Object* found : FindAll(folder, Description<Ref<T>>::type)) all.push_back(dynamic_cast<T*>(found));
    return all;
  }
  // The oldest living asset of exactly this type, or else the one in content/config/ named after the type. If that is
  // missing or broken, logs this and returns an asset with default values.
  template <std::derived_from<Asset> T>
  static T* Single() {
    static Ref<T> known;
    if (!known) known = static_cast<T*>(FindSingle(typeid(T)));
    return known.Get();
  }

  template <class T>
  static AssetHandle<T> Load(Owner& owner, std::string address) {
    return AssetHandle<T>(Load(owner, {std::move(address)}, Description<Ref<T>>::type, nullptr));
  }
  // Loads everything at the addresses and labels, each asset once. `loaded` gets each one before the load completes.
  template <class T>
  static AssetListHandle<T> LoadAll(Owner& owner, std::vector<std::string> keys,
                                    std::function<void(T&)> loaded = nullptr) {
    std::function<void(Object&)> each;
    if (loaded) each = [loaded](Object& object) { loaded(dynamic_cast<T&>(object)); };
    return AssetListHandle<T>(Load(owner, std::move(keys), Description<Ref<T>>::type, std::move(each)));
  }
  // Fetches the content for these keys without loading it. Since all content is local, this only reports progress.
  static AnyAssetHandle Download(Owner& owner, std::vector<std::string> keys);

  static AssetHandle<GameObject> Instantiate(Owner& owner, std::string address, Transform* parent = nullptr);

  // For tests: how many frames loads by handle take, at least one, and which addresses fail.
  static void SetDelay(int frames);
  static void SetFailing(const std::string& address, bool isFailing = true);

  // The source for Scenes::SetSource: content/scenes/NAME.json, or the file at another address. A broken scene is
  // reported before the old one is unloaded. Wrap this to do more when a scene is built.
  static Scenes::Source SceneFiles();

  // For references in files: points `reference` at the asset with this address, or throws.
  static void Point(const ReferenceType& type, void* reference, const std::string& address);
  // Logs a missing or broken asset once, however many files refer to it.
  static void ReportMissing(const std::string& address, const Error& error);

 private:
  static Object* Find(const std::string& address, const ReferenceType& type);
  static std::vector<Object*> FindAll(std::string_view folder, const ReferenceType& type);
  static Asset* FindSingle(const std::type_info& type);
  static std::shared_ptr<AssetLoad> Load(Owner& owner, std::vector<std::string> keys, const ReferenceType& type,
                                         std::function<void(Object&)> each);
};

}  // namespace engine
