// Settings that are always there, and content that is loaded when a scene needs it and released as a whole. Missing or
// broken parts are logged, and the rest is loaded without them.
//
//   co_await look->LoadAsync();  // returns at once if it is loaded already
//   look->Clear();
#pragma once

#include <optional>

#include "app/content/world_object_definition.h"
#include "engine/assets/assets.h"
#include "engine/streams/task.h"

namespace app {

class LoadableContent : public foundation::KeyedAsset {
 public:
  bool IsLoaded() const { return _isLoaded; }  // all of it
  // Callers that ask during a load wait for the same one. After a failure, the next call starts again.
  engine::Task<> LoadAsync();
  void Clear();  // also stops a load

 protected:
  // `content` owns what is loaded.
  virtual engine::Task<> LoadParts(engine::Owner& content) = 0;
  virtual void ForgetParts() = 0;

  // Absent if it cannot be loaded.
  template <class T>
  static engine::Task<engine::Ref<T>> LoadPart(engine::Owner& content, std::string address) {
    const auto handle = engine::Assets::Load<T>(content, address);
    try {
      co_return co_await handle;
    } catch (const engine::CancelledError&) {
      throw;
    } catch (const engine::Error& error) {
      engine::Assets::ReportMissing(address, error);
    }
    co_return nullptr;
  }
  // Passes on each asset at these addresses and labels, except those that cannot be loaded.
  template <class T>
  static engine::Task<> LoadEach(engine::Owner& content, std::vector<std::string> keys, std::function<void(T&)> add) {
    std::vector<engine::AssetListHandle<T>> loads;  // all at once: each takes a frame
    for (const std::string& key : keys) loads.push_back(engine::Assets::LoadAll<T>(content, {key}, add));
    for (std::size_t i = 0; i < keys.size(); ++i) {
      try {
        co_await loads[i];
      } catch (const engine::CancelledError&) {
        throw;
      } catch (const engine::Error& error) {
        engine::Assets::ReportMissing(keys[i], error);
      }
    }
  }
  static engine::Task<> LoadInto(engine::Owner& content, std::vector<std::string> keys, ObjectRegistry& registry);

 private:
  engine::Task<> Load(engine::Owner& content);

  engine::Owner _content;
  std::optional<engine::Task<>> _load;
  bool _isLoaded = false;
};

}  // namespace app
