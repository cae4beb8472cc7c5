// Settings that are always there, and content that is loaded when a scene needs it and released as a whole. What is
// missing or broken has its line in the log, and the rest is there without it.
//
//   co_await look->LoadAsync();  // done at once when it is there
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
  // Whoever asks while it loads waits for the same load. After a failure the next one begins anew.
  engine::Task<> LoadAsync();
  void Clear();  // also stops a load

 protected:
  // `content` keeps what is loaded.
  virtual engine::Task<> LoadParts(engine::Owner& content) = 0;
  virtual void ForgetParts() = 0;

  // Absent when it cannot be loaded.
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
