#include "game/character_preview.h"

#include "app/tile_content_library.h"
#include "engine/assets/component_type.h"
#include "engine/base/random.h"

namespace game {

using foundation::BlockKind;

REGISTER_COMPONENT(CharacterPreview);

void CharacterPreview::Construct(board::TileWorldView& view, gameplay::CharacterContext& character) {
  _view = &view;
  view.Signals().Built.Subscribe(*this, [this, &character] { character.PlaceCommand.Execute(_start); });
}

engine::Task<> CharacterPreview::ShowAsync() {
  const auto area = MakeArea();
  co_await _look->LoadAsync();
  _view->Signals().Load.Execute({area});
}

std::shared_ptr<app::CellArea> CharacterPreview::MakeArea() {
  const engine::Vec2Int size{static_cast<int>(_rows.at(0).size()), static_cast<int>(_rows.size())};
  auto area = std::make_shared<app::CellArea>();
  area->Record = app::AreaRecord("character", size, _look);
  for (int y = 0; y < size.y; ++y) {
    const std::string& row = _rows[static_cast<std::size_t>(size.y - 1 - y)];
    for (int x = 0; x < size.x; ++x) {
      const char sign = row.at(static_cast<std::size_t>(x));
      if (sign == '@') _start = engine::Vec2(engine::Vec2Int{x, y});
      const BlockKind kind = sign == '#'   ? BlockKind::Stone
                             : sign == '.' ? BlockKind::Earth
                             : sign == 'o' ? BlockKind::Ore
                                           : BlockKind::None;
      area->Cells->Seeds.push_back(
          {.Kind = static_cast<int>(kind), .Variant = static_cast<std::uint8_t>(engine::Random::Range(0, 256))});
    }
  }
  return area;
}

}  // namespace game
