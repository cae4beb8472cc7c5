// Settings that are always there, and content that is loaded when a scene needs it and released as a whole. Missing or
// broken parts are logged, and the rest is loaded without them.
//
//   co_await look->LoadAsync();  // returns at once if it is loaded already
//   look->Clear();
#pragma once

#include <optional>

#include "engine/assets/assets.h"
#include "engine/streams/task.h"
#include "foundation/catalogs/keyed_catalog.h"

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

 private:
  engine::Task<> Load(engine::Owner& content);

  engine::Owner _content;
  std::optional<engine::Task<>> _load;
  bool _isLoaded = false;
};

}  // namespace app
