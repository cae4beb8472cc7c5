/*
 * Opens content files by address and hands out what they hold, keeping what is open in the Store
 * to be shared. Find and Point open at once and mark the entry to stay; Load and Instantiate queue
 * a job that Store::Step, called by AssetSystem, runs after the set number of frames. Such a job
 * counts itself as a user of what it hands out and notes in giveBack how to undo that. Release, by
 * hand or when the owner ends, runs those notes, and an entry that loses its last user is dropped
 * unless it stays. The Store goes when AssetSystem does.
 */
#include "engine/assets/assets.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>
#include <optional>
#include <set>

#include "engine/assets/asset_type.h"
#include "engine/assets/content.h"
#include "engine/assets/instantiate.h"
#include "engine/assets/object_file.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/type_name.h"
#include "engine/objects/system.h"

namespace engine {

namespace {

constexpr std::string_view RecordEnding = ".json";  // for prefabs, scenes and assets with fields

std::string SimpleName(const std::type_info& type) {
  const std::string name = TypeName(type);
  return name.substr(name.rfind(':') + 1);
}

// Holds either an asset or a prefab. The prefab is a Ref, so Get gives null once it is destroyed,
// and Open then reads the file again.
struct Loaded {
  std::string address;
  const AssetType* fileType;  // null for JSON files
  std::shared_ptr<Object> asset;
  Ref<GameObject> prefab;
  int users = 0;
  bool stays = false;  // referenced without a handle: never unloaded

  Object* Get() const { return asset ? asset.get() : prefab.Get(); }
};

struct DueLoad {
  std::shared_ptr<AssetLoad> load;
  std::function<void(AssetLoad&)> run;
  int frames;  // in total
  int passed = 0;
};

// Everything that is loaded. Destroyed with the stage, since assets may point to its objects.
class Store {
 public:
  static Store& Get() {
    if (!_store) _store = std::make_unique<Store>();
    return *_store;
  }
  static Store* Present() { return _store.get(); }
  // reset clears the pointer before it deletes the store, so a load released meanwhile gets null
  // from Present and leaves the store alone.
  static void Reset() { _store.reset(); }

  // Null for types stored in JSON files.
  static const AssetType* FileTypeOf(const ReferenceType& wanted) {
    const AssetType* const type = AssetType::Find(*wanted.target);
    return type && type->load ? type : nullptr;
  }

  enum class Missing { Throws, IsNull, MayHavePlaceholder };
  // The file type is part of the key, so a picture and a JSON file can share an address. A file
  // that is not there gives null, an exception or, with MayHavePlaceholder and a type with its own
  // loader, a call to that loader with the path the file would have.
  std::shared_ptr<Loaded> Open(const std::string& address, const ReferenceType& wanted, Missing missing) {
    const AssetType* const type = FileTypeOf(wanted);
    for (const auto& loaded : _loaded) {
      if (loaded->address == address && loaded->fileType == type && loaded->Get()) return loaded;
    }
    std::string file = Content::Find(address, type ? type->endings : RecordEnding);
    if (file.empty()) {
      if (missing == Missing::IsNull) return nullptr;
      const bool isInside = address.find("..") == address.npos;  // the loader would open any file
      if (missing == Missing::Throws || !type || !isInside) {
        throw KeyMissingError(fmt::format("there is no {} \"{}\"", SimpleName(*wanted.target), address));
      }
      // The first ending is taken: of ".png .jpg" it is ".png". With a single ending find gives
      // npos, and substr keeps it whole.
      file = fmt::format("{}/{}{}", Content::Folder(), address, type->endings.substr(0, type->endings.find(' ')));
    }
    return type ? Add({address, type, type->load(file), nullptr}) : OpenRecord(address, file);
  }

  // Stands in for settings whose file is missing or broken, with default values.
  Asset& AddUsual(const std::string& address, const AssetType& type) {
    if (Content::Find(address, RecordEnding).empty()) ReportOnce(fmt::format("there is no \"{}\"", address));
    const std::shared_ptr<Asset> usual = type.make();
    usual->SetName(type.name);
    Add({address, nullptr, usual, nullptr});
    return *usual;
  }

  void Drop(const std::shared_ptr<Loaded>& loaded) {
    if (loaded->prefab) loaded->prefab->Destroy();
    std::erase(_loaded, loaded);
    // One of the asset's own handlers may be on the stack.
    struct Last final : Life {
      explicit Last(std::shared_ptr<Object> a) : asset(std::move(a)) {}
      void OnEnd() override {}
      std::shared_ptr<Object> asset;
    };
    const Running running;
    Running::FreeLater(*new Last(std::move(loaded->asset)));
  }

  // The addresses that a key stands for, and whether it is a label.
  std::pair<std::vector<std::string>, bool> Resolve(const std::string& key) {
    // The labels are read at the first call. A key found there wins over an address of the same
    // name; any other key stands for itself.
    if (!_labels) ReadLabels();
    const auto label = _labels->find(key);
    return label == _labels->end() ? std::pair(std::vector{key}, false) : std::pair(label->second, true);
  }

  void ReportOnce(const std::string& problem) {
    if (_reported.insert(problem).second) Log::Error("{}", problem);
  }
  // Once per address, however many files refer to it.
  void ReportMissing(const std::string& address, const Error& error) {
    if (_missing.insert(address).second) ReportOnce(error.what());
  }

  void CheckFailing(const std::string& address) const {
    if (failing.contains(address)) throw IoError(fmt::format("\"{}\" was told to fail", address));
  }

  void Begin(DueLoad due) { _due.push_back(std::move(due)); }

  void Step() {
    // The list is taken out first, since running a load may begin others; those join the new list
    // and wait for the next Step.
    for (auto& due : std::exchange(_due, {})) {
      if (due.load->isReleased) continue;
      // With 3 frames, the first two steps set percent to 1/3 and 2/3 and the third runs the load;
      // with 1, the first step does.
      if (++due.passed < due.frames) {
        due.load->percent = static_cast<float>(due.passed) / static_cast<float>(due.frames);
        _due.push_back(std::move(due));
        continue;
      }
      try {
        due.run(*due.load);
      } catch (...) {
        // Kept for the handle, so that one failed load does not stop the others in the list.
        due.load->error = std::current_exception();
      }
      due.load->Complete();
    }
  }

  int delay = 1;
  std::set<std::string> failing;

 private:
  std::shared_ptr<Loaded> Add(Loaded loaded) {
    return _loaded.emplace_back(std::make_shared<Loaded>(std::move(loaded)));
  }

  std::shared_ptr<Loaded> OpenRecord(const std::string& address, const std::string& file) {
    const std::string name = address + std::string(RecordEnding);
    const std::string start = name + ":";
    const JsonPlace place{nullptr, start};
    Json json;
    try {
      json = ParseJson(Files::Read(file));
    } catch (const FormatError& error) {
      throw JsonError(place, error.what());
    }
    if (!json.is_object()) ThrowUnexpected(place, "an object", json);
    // The keys tell the kinds apart: "objects" makes a scene, no "type" a prefab, and the rest are
    // assets of the named type.
    if (json.contains("objects")) return Add({address, nullptr, nullptr, ReadScene(json, name, &Shelf())});
    if (!json.contains("type")) return Add({address, nullptr, nullptr, ReadObject(json, name, &Shelf())});

    const AssetType* const type = json["type"].is_string() ? AssetType::Find(json["type"].get<std::string>()) : nullptr;
    if (!type || !type->make)
      throw JsonError(place, fmt::format("there is no type of asset called {}", json["type"].dump()));
    const auto asset = type->make();
    asset->SetName(address.substr(address.rfind('/') + 1));
    const auto loaded = Add({address, nullptr, asset, nullptr});  // before its fields, which may refer back to it
    try {
      // The cast gives the start of the most derived object, whose fields the record describes,
      // and not that of its Asset base.
      ReadHandwritten(json, *type->record, dynamic_cast<void*>(asset.get()), place, {"type"});
    } catch (...) {
      // Left in the store, the half-read asset would be returned by the next Open.
      Drop(loaded);
      throw;
    }
    return loaded;
  }

  // Prefabs are kept below an inactive object, so that they never wake.
  Transform& Shelf() {
    if (!_shelf) {
      _shelf = GameObject::Create("prefabs");
      _shelf->SetActive(false);
      Scenes::SetAside(*_shelf);
    }
    return _shelf->GetTransform();
  }

  void ReadLabels() {
    // Set before reading, so that a missing or broken file is not tried again for each key.
    _labels.emplace();
    const std::string file = Content::Find("labels", RecordEnding);
    if (file.empty()) return;
    try {
      ReadValue(ParseJson(Files::Read(file)), Description<Labels>::type, &*_labels, {nullptr, "labels.json:"});
    } catch (const Error& error) {
      ReportOnce(error.what());
    }
  }

  using Labels = std::map<std::string, std::vector<std::string>>;

  static inline std::unique_ptr<Store> _store;
  std::vector<std::shared_ptr<Loaded>> _loaded;
  std::vector<DueLoad> _due;
  std::optional<Labels> _labels;
  std::set<std::string> _reported;
  std::set<std::string> _missing;  // addresses
  Ref<GameObject> _shelf;
};

class AssetSystem final : public System {
 public:
  ~AssetSystem() override { Store::Reset(); }
  void ReadInput() override {
    if (Store::Present()) Store::Get().Step();
  }
};
REGISTER_SYSTEM(AssetSystem, Assets);

class AssetReferences final : public References {
 public:
  void Point(const ReferenceType& type, void* reference, const std::string& name) const override {
    Assets::Point(type, reference, name);
  }
  bool CanMiss(const std::string& name, const JsonError& error) const override {
    Assets::ReportMissing(name, error);
    return true;
  }
};
const AssetReferences references;
const bool isDefault = (References::Default = &references, true);

// Releases a load when its owner ends.
struct Hook final : Life {
  explicit Hook(std::shared_ptr<AssetLoad> l) : load(std::move(l)) {}
  void OnEnd() override {
    Running::FreeLater(*this);
    // Cleared first, since Release would otherwise end this hook again.
    load->hook = nullptr;
    load->Release();
  }
  std::shared_ptr<AssetLoad> load;
};

// Only queues the work: run is called from a later Step, so the caller has the handle before
// anything completes.
std::shared_ptr<AssetLoad> Begin(Owner& owner, std::function<void(AssetLoad& load)> run) {
  Store& store = Store::Get();
  const auto load = std::make_shared<AssetLoad>();
  store.Begin({load, std::move(run), store.delay});
  load->hook = new Hook(load);
  owner.Add(*load->hook);
  return load;
}

// Counts the load as a user of `loaded` until the load is released.
void Use(AssetLoad& load, const std::shared_ptr<Loaded>& loaded) {
  ++loaded->users;
  load.giveBack.push_back([loaded] {
    if (--loaded->users == 0 && !loaded->stays && Store::Present()) Store::Get().Drop(loaded);
  });
}

Object& GetFitting(const Loaded& loaded, const ReferenceType& type) {
  Object* const fitting = FindFitting(type, *loaded.Get());
  if (!fitting) throw CastError(fmt::format("\"{}\" has no {}", loaded.address, SimpleName(*type.target)));
  return *fitting;
}

}  // namespace

// --- Handles

void AssetLoad::Complete() {
  const Running running;
  percent = 1;
  isDone = true;
  // isDone is already set, so handlers see the final status. One that throws is only logged, and
  // Step can go on to its other loads.
  try {
    completed.Publish();
  } catch (...) {
    Log::Exception(std::current_exception(), "completed load");
  }
  Finish();
}

void AssetLoad::Release() {
  // Set before hook->End(), so that a nested Release from Hook::OnEnd returns at once.
  if (std::exchange(isReleased, true)) return;
  if (hook) hook->End();
  if (!isDone) {
    error = std::make_exception_ptr(CancelledError("the load was released"));
    Finish();
  }
  for (auto& give : std::exchange(giveBack, {})) give();
}

AssetLoad& AnyAssetHandle::Load() const {
  if (!_load) throw InvalidOperationError("the asset handle is empty");
  return *_load;
}

AssetStatus AnyAssetHandle::Status() const {
  if (!Load().isDone) return AssetStatus::Loading;
  return Load().error ? AssetStatus::Failed : AssetStatus::Succeeded;
}

std::exception_ptr AnyAssetHandle::Error() const {
  Load().isSeen = true;
  return Load().error;
}

void AnyAssetHandle::Check() const {
  if (const auto error = Error()) std::rethrow_exception(error);
}

// --- Loading

void Assets::Point(const ReferenceType& type, void* reference, const std::string& address) {
  const auto loaded = Store::Get().Open(address, type, Store::Missing::MayHavePlaceholder);
  loaded->stays = true;
  type.point(reference, &GetFitting(*loaded, type));
}

void Assets::ReportMissing(const std::string& address, const Error& error) {
  Store::Get().ReportMissing(address, error);
}

// Returns null for a missing file, for one that fails with an Error, which is logged once, and for
// one that does not fit the type. What it opens stays loaded even if it does not fit.
Object* Assets::Find(const std::string& address, const ReferenceType& type) {
  Store& store = Store::Get();
  try {
    const auto loaded = store.Open(address, type, Store::Missing::IsNull);
    if (!loaded) return nullptr;
    loaded->stays = true;
    return FindFitting(type, *loaded->Get());
  } catch (const Error& error) {
    store.ReportOnce(error.what());
    return nullptr;
  }
}

std::vector<Object*> Assets::FindAll(std::string_view folder, const ReferenceType& type) {
  std::vector<Object*> all;
  const AssetType* const fileType = Store::FileTypeOf(type);
  // Files with fields share one ending, so for such types each JSON file in the folder is opened,
  // and those that do not fit are left out.
  for (const std::string& address : Content::List(folder, fileType ? fileType->endings : RecordEnding)) {
    if (Object* const found = Find(address, type)) all.push_back(found);
  }
  return all;
}

Asset* Assets::FindSingle(const std::type_info& type) {
  // Tries in turn a living asset, the file named after the type under config/, and default values.
  // The last are kept in the store, so the next call finds them living.
  if (Asset* const first = Asset::FindFirst(type)) return first;
  const AssetType* const registered = AssetType::Find(type);
  if (!registered) return nullptr;
  const std::string address = std::string("config/") + registered->name;
  Object* const found = Find(address, Description<Ref<Asset>>::type);
  if (found && typeid(*found) == type) return static_cast<Asset*>(found);
  const bool hasSettings = !Content::List("config", RecordEnding).empty();  // without any, this is not a game's content
  return registered->make && hasSettings ? &Store::Get().AddUsual(address, *registered) : nullptr;
}

std::shared_ptr<AssetLoad> Assets::Load(Owner& owner, std::vector<std::string> keys, const ReferenceType& type,
                                        std::function<void(Object&)> each) {
  // type is kept by reference through the wait and must outlive it; the keys are resolved only
  // when the load runs.
  return Begin(owner, [keys = std::move(keys), &type, each = std::move(each)](AssetLoad& load) {
    Store& store = Store::Get();
    std::set<std::string> done;
    for (const std::string& key : keys) {
      const auto [addresses, isLabel] = store.Resolve(key);
      for (const std::string& address : addresses) {
        if (!done.insert(address).second) continue;
        store.CheckFailing(address);
        // A label may list assets of several types.
        const auto loaded = store.Open(address, type, isLabel ? Store::Missing::IsNull : Store::Missing::Throws);
        if (!loaded || (isLabel && !FindFitting(type, *loaded->Get()))) continue;
        Object& result = GetFitting(*loaded, type);
        // Counted before each is called, so that the entry is given back even if that throws.
        Use(load, loaded);
        load.results.push_back(result);
        if (each) each(result);
      }
    }
  });
}

AnyAssetHandle Assets::Download(Owner& owner, std::vector<std::string> keys) {
  // Opens nothing: the handle completes after the delay and fails only for a key set by
  // SetFailing, which is compared as written and not resolved as a label.
  return AnyAssetHandle(Begin(owner, [keys = std::move(keys)](AssetLoad&) {
    for (const std::string& key : keys) Store::Get().CheckFailing(key);
  }));
}

AssetHandle<GameObject> Assets::Instantiate(Owner& owner, std::string address, Transform* parent) {
  const auto run = [address = std::move(address), parent = Ref<Transform>(parent)](AssetLoad& load) {
    // The parent may be destroyed during the wait. A nonzero Id with a null Ref tells that case
    // from no parent given, which is allowed.
    if (parent.Id() && !parent) throw MissingReferenceError(fmt::format("\"{}\": its parent was destroyed", address));
    Store& store = Store::Get();
    store.CheckFailing(address);
    const ReferenceType& type = Description<Ref<GameObject>>::type;
    const auto prefab = store.Open(address, type, Store::Missing::Throws);
    GameObject& instance = engine::Instantiate(static_cast<GameObject&>(GetFitting(*prefab, type)), parent.Get());
    load.results.push_back(instance);
    // giveBack runs in the order it was filled, so the instance is destroyed before its prefab can
    // be dropped.
    load.giveBack.push_back([instance = Ref<GameObject>(instance)] {
      if (instance) instance->Destroy();
    });
    Use(load, prefab);
  };
  return AssetHandle<GameObject>(Begin(owner, run));
}

Scenes::Source Assets::SceneFiles() {
  const auto open = [](const std::string& name, Store::Missing missing) {
    // "menu" becomes "scenes/menu"; a name with a slash is already an address.
    const std::string address = name.find('/') == name.npos ? "scenes/" + name : name;
    return Store::Get().Open(address, Description<Ref<GameObject>>::type, missing);
  };
  const auto build = [open](Scene& scene) {
    const auto pattern = open(scene.Name(), Store::Missing::Throws);
    // The children of the copy move to the top level, the first one each time, until the container
    // is empty and can be destroyed.
    GameObject& all = engine::Instantiate(*pattern->prefab);
    while (all.ChildCount() > 0) all.Child(0).GetTransform().SetParent(nullptr, false);
    all.SetActive(false);
    all.Destroy();
    // The pattern is not kept after use, so the next build reads the file again.
    Store::Get().Drop(pattern);
  };
  // The check opens the whole scene, and the entry then waits in the store for build.
  return {[open](const std::string& name) { return open(name, Store::Missing::IsNull) != nullptr; }, build};
}

// --- For tests

void Assets::SetDelay(int frames) { Store::Get().delay = std::max(frames, 1); }

// Looked up when a Load, Download or Instantiate runs, so loads already waiting are affected too;
// Find and Point ignore it.
void Assets::SetFailing(const std::string& address, bool isFailing) {
  if (isFailing) {
    Store::Get().failing.insert(address);
  } else {
    Store::Get().failing.erase(address);
  }
}

}  // namespace engine
