// Everything that is loaded from files under content/: prefabs, settings, tables, pictures, sounds.
//
//   const OfferConfig* offers = Assets::Single<OfferConfig>();                         // there is one of its type
//   for (auto table : Assets::FindAll<LocalizationTable>("texts")) ...                 // all in a folder
//
// These are there at once and stay. What is large or rarely needed is loaded with a handle, and goes when the last
// handle to it is released or its owner ends:
//
//   Ref<Texture> picture = co_await Assets::Load<Texture>(*this, "pictures/cave");
//   auto barrel = Assets::Instantiate(*this, "things/barrel", &GetTransform());        // goes with this object
//
// Such loads take at least one frame. Labels, in content/labels.json, stand for lists of addresses.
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

// Work on one or more assets; the same for all handles to it.
struct AssetLoad : OutcomeOf<void> {
  void Complete();
  void Release();

  std::vector<Ref<Object>> results;
  SingleValue<Unit> completed;
  float percent = 0;
  Life* hook = nullptr;                         // in its owner
  std::vector<std::function<void()>> giveBack;  // undo what was loaded
  bool isReleased = false;
};

// A handle whose type does not matter, for lists of handles.
class AnyAssetHandle {
 public:
  AnyAssetHandle() = default;
  explicit AnyAssetHandle(std::shared_ptr<AssetLoad> load) : _load(std::move(load)) {}

  AssetStatus Status() const;
  bool IsCompleted() const { return Status() != AssetStatus::Loading; }
  float Percent() const { return Load().percent; }  // 0 to 1
  std::exception_ptr Error() const;
  const Stream<Unit>& Completed() const { return Load().completed; }  // also when it failed; late subscribers hear it

  // Lets go of what was loaded, and destroys an instance. More than once does no harm.
  void Release() const {
    if (_load) _load->Release();
  }

 protected:
  AssetLoad& Load() const;  // throws for a handle to nothing
  void Check() const;       // throws the error of a failed load, each time

  std::shared_ptr<AssetLoad> _load;
};

template <class T>
class AssetHandle : public AnyAssetHandle {
 public:
  using AnyAssetHandle::AnyAssetHandle;

  Ref<T> GetResult() const {  // absent while it loads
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

// T is the type of an asset, GameObject for a prefab, or a component on its outermost object.
class Assets {
 public:
  // Null where there is none. A broken file is logged once and counts as none.
  template <class T>
  static T* Find(const std::string& address) {
    return dynamic_cast<T*>(Find(address, Description<Ref<T>>::type));
  }
  template <class T>
  static std::vector<T*> FindAll(std::string_view folder) {  // and below it, sorted by address
    std::vector<T*> all;
    for (Object* found : FindAll(folder, Description<Ref<T>>::type)) all.push_back(dynamic_cast<T*>(found));
    return all;
  }
  // The oldest living asset of exactly this type, else the one in content/config/ that is named after the type. When
  // that is missing or broken, which the log tells, one with the usual values.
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
  // All at the addresses and under the labels, each once. `loaded` is called with each before the load completes.
  template <class T>
  static AssetListHandle<T> LoadAll(Owner& owner, std::vector<std::string> keys,
                                    std::function<void(T&)> loaded = nullptr) {
    std::function<void(Object&)> each;
    if (loaded) each = [loaded](Object& object) { loaded(dynamic_cast<T&>(object)); };
    return AssetListHandle<T>(Load(owner, std::move(keys), Description<Ref<T>>::type, std::move(each)));
  }
  // Brings what these need near, without loading it. With local content there is only progress to see.
  static AnyAssetHandle Download(Owner& owner, std::vector<std::string> keys);

  static AssetHandle<GameObject> Instantiate(Owner& owner, std::string address, Transform* parent = nullptr);

  // Where an asset comes from; empty for those made in code.
  static std::string AddressOf(ObjectId asset);

  // For tests: loads by handle take so many frames, at least one; or they fail.
  static void SetDelay(int frames);
  static void SetFailing(const std::string& address, bool isFailing = true);

  // Where scenes come from, for Scenes::SetSource: content/scenes/NAME.json, or the file at another address. A broken
  // one is reported before the old scene goes. Whoever has more to do when a scene is built wraps this.
  static Scenes::Source SceneFiles();

  // For references in files: points `reference` to what is at an address, or throws.
  static void Point(const ReferenceType& type, void* reference, const std::string& address);
  // One line for what is missing or broken, however many files name it.
  static void ReportMissing(const std::string& address, const Error& error);

 private:
  static Object* Find(const std::string& address, const ReferenceType& type);
  static std::vector<Object*> FindAll(std::string_view folder, const ReferenceType& type);
  static Asset* FindSingle(const std::type_info& type);
  static std::shared_ptr<AssetLoad> Load(Owner& owner, std::vector<std::string> keys, const ReferenceType& type,
                                         std::function<void(Object&)> each);
};

}  // namespace engine
