// Shares levels and maps with other people, as files, through whatever the system offers for that. The files stay in a
// folder of their own until the next ones are shared.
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
  // With the levels it leads to.
  engine::Task<> ExportMapAsync(std::shared_ptr<app::AreaEntry> map, app::AreaLoader* levels);
  engine::Task<> ExportAllAsync();  // all levels of the player's own, in one archive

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
