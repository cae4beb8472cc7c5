// Settings that are always there, and content that is loaded when a scene needs it and released as a whole.
//
//   co_await look->LoadAsync();  // done at once when it is there; throws when something cannot be loaded
//   look->Clear();
#pragma once

#include <optional>

#include "engine/streams/task.h"
#include "foundation/catalogues/keyed_catalog.h"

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

 private:
  engine::Task<> Load(engine::Owner& content);

  engine::Owner _content;
  std::optional<engine::Task<>> _load;
  bool _isLoaded = false;
};

}  // namespace app
