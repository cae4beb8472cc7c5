#include "game/level_preview.h"

#include "app/tile_content_library.h"
#include "engine/assets/component_type.h"
#include "engine/streams/waits.h"

namespace game {

REGISTER_COMPONENT(LevelPreview);

engine::Task<> LevelPreview::ShowAsync() {
  const auto levels = co_await _loader->ListAreas();
  const auto area = co_await _loader->LoadArea(levels.at(static_cast<std::size_t>(_level)).Id, true);
  co_await area->GetConfig()->LoadAsync();
  _signals->Load.Execute({area});
}

}  // namespace game
