// A small place to try the character out: ./play --scene character. Rows of letters, the top one first: # stone,
// . earth, o ore; it begins at @. Scripts can have it do more than a player can:
//
//   gesture 3     # 1 to 4, as things that it takes ask for
//   hint 100      # a picture over its head
//   fly 12        # for so many seconds
//   shelter       # bears one more blow
//   beat
#pragma once

#include <string>
#include <vector>

#include "board/tile_world_view.h"
#include "gameplay/character_context.h"

namespace game {

class CharacterPreview final : public engine::Component {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("rows", &CharacterPreview::_rows),
                             engine::Field("look", &CharacterPreview::_look));
  }

  void Construct(board::TileWorldView& view, gameplay::CharacterContext& character);
  void Start() override { Run(ShowAsync()); }

 private:
  void AddActions(gameplay::CharacterContext& character);
  engine::Task<> ShowAsync();
  std::shared_ptr<app::CellArea> MakeArea();

  std::vector<std::string> _rows;
  engine::Ref<app::TileContentLibrary> _look;
  engine::Vec2 _start;
  board::TileWorldView* _view = nullptr;
};

}  // namespace game
