// Gives levels and maps to other people: as files, through whatever the system has for sharing them. The last ones stay
// in a folder of their own until the next are shared.
#pragma once

#include "app/requests.h"
#include "app/saved/area_file_store.h"
#include "engine/device/services.h"

namespace ui {

class AreaExporter : public engine::Owner {
 public:
  AreaExporter(engine::FileSharing& sharing, app::AreaFileStore& own, app::MessageService& messages);
  ~AreaExporter() { End(); }

  void ExportArea(std::shared_ptr<const app::CellArea> level);
  engine::Task<> ExportMapAsync(std::shared_ptr<app::AreaEntry> map,
                                app::AreaLoader* levels);  // with those it leads to
  engine::Task<> ExportAllAsync();                         // all levels of the player's own, in one archive

 private:
  engine::Task<> CollectAsync();
  void Share(const std::vector<std::string>& paths, const std::string& text);
  void SayFailed();

  engine::FileSharing& _sharing;
  app::AreaFileStore& _own;
  app::MessageService& _messages;
  bool _isCollecting = false;
};

}  // namespace ui
