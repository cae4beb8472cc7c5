// Shows on a cell of the map how many things are there and where the first one leads, for map authors. Must be on a
// canvas in the world.
#pragma once

#include <vector>

#include "app/pools/pooled_object.h"
#include "app/saved/cell_area.h"
#include "board/tile_model.h"
#include "engine/ui/graphic.h"

namespace ui {

class CellGroupLabel final : public app::PooledObject {
 public:
  static auto Fields() {
    return engine::FieldList(engine::Field("group", &CellGroupLabel::_groupText),
                             engine::Field("link", &CellGroupLabel::_linkText));
  }

  // To be called once each time the label is spawned. `levels` must live as long as this use.
  void Bind(const std::shared_ptr<board::TileModel>& tile, const std::vector<app::AreaRecord>& levels);

 private:
  void RefreshLink(const board::TileModel& tile, const std::vector<app::AreaRecord>& levels) const;
  void ShowLink(const std::string& text, bool isSound) const;

  engine::Ref<engine::Label> _groupText, _linkText;
};

}  // namespace ui
