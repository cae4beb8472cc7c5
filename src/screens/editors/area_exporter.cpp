/*
 * Writes levels and maps as files into the shared folder and hands their paths to the system's
 * file sharing. An export empties that folder before it writes there and ends in Share, which also
 * shows the player where the files are. A level whose loader cannot save goes out under a new id,
 * and a map's links and versions are then adjusted to the ids that were really written. An IoError
 * on the way is logged and answered with a message instead of reaching the caller.
 */
#include "screens/editors/area_exporter.h"

#include <fmt/format.h>

#include <cstdlib>
#include <cstring>
#include <utility>

#include "app/texts/localization.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/data/json.h"
#include "engine/device/zip.h"
#include "foundation/ticks/time_shortcut.h"

namespace ui {

using namespace engine;
using app::Localization;

AreaExporter::AreaExporter(FileSharing& sharing, app::AreaFileStore& own, app::MessageService& messages)
    : _sharing(sharing), _own(own), _messages(messages) {}

// Paths handed out by an earlier export stop working here, so call this once per export, before
// the first file is written.
static std::string ResetExportFolder() {
  const std::string folder = Files::DataFolder() + "/shared";
  Files::Delete(folder);
  Files::CreateFolder(folder);
  return folder;
}

static std::string WriteLevel(const app::CellArea& level, const std::string& folder) {
  std::string path = folder + "/" + Files::SafeName(level.GetLabel()) + ".level";
  Files::Write(path, ToJson(level));
  return path;
}

// Copies of the game's levels get a new id; otherwise, objects collected in the copy would be missing in the original.
static std::shared_ptr<const app::CellArea> AsOwn(std::shared_ptr<const app::CellArea> level) {
  const app::AreaLoader* const from = level->GetState();
  return from && !from->CanSave() ? level->Create(app::IdOfOwnCopy(level->GetId()), level->Record.GetName()) : level;
}

void AreaExporter::ExportArea(std::shared_ptr<const app::CellArea> level) {
  try {
    Share({WriteLevel(*AsOwn(level), ResetExportFolder())}, level->GetLabel());
  } catch (const IoError&) {
    SayFailed();
  }
}

// Changes the given map itself (id, links and versions), so the caller must not go on using it as
// the unexported one.
Task<> AreaExporter::ExportMapAsync(std::shared_ptr<app::AreaEntry> map, app::AreaLoader* levels) {
  try {
    const std::string folder = ResetExportFolder();
    // Otherwise, all players' versions of the map would share their progress.
    if (!levels->CanSave()) map->Record.Id = app::IdOfOwnCopy(map->GetId());
    // The first place belongs to the map's own file, which is written last: its links and versions
    // are complete only after the loop.
    std::vector<std::string> paths{folder + "/" + Files::SafeName(map->GetDisplayName()) + ".map"};
    for (const app::AreaRecord& level : co_await levels->ListAreas()) {
      if (!map->LeadsTo(level.Id)) continue;
      const auto area = co_await levels->LoadArea(level.Id, true);
      if (!area) continue;
      const auto own = AsOwn(area);
      // Links must name the id in the exported file; if AsOwn kept the level, both ids are the
      // same and the link stays.
      map->Redirect({{level.Id, own->GetId()}});
      map->Record.Versions[own->GetId()] = app::DeriveId(own->GetId(), ToJson(*own->Cells));
      paths.push_back(WriteLevel(*own, folder));
    }
    Files::Write(paths[0], ToJson(*map, JsonStyle::Indented));
    Share(paths, map->GetDisplayName());
  } catch (const IoError&) {
    SayFailed();
  }
}

Task<> AreaExporter::ExportAllAsync() {
  // exchange returns the old value: the first call gets false and goes on, a second one during the
  // export gets true and leaves.
  if (std::exchange(_isCollecting, true)) co_return;  // a double tap makes only one archive
  try {
    co_await CollectAsync();
  } catch (const IoError&) {
    SayFailed();
  }
  // Also reached when CollectAsync stops early for lack of levels, since its co_return ends only
  // the inner coroutine.
  _isCollecting = false;
}

Task<> AreaExporter::CollectAsync() {
  if ((co_await _own.ListAreas()).empty()) {
    _messages.Show.Execute(Localization::Get("editor.noLevels"));
    co_return;
  }
  const std::string folder = Files::DataFolder() + "/sharing";
  // Files left by an export that failed halfway would otherwise end up in the new archive.
  Files::Delete(folder);
  Files::CreateFolder(folder);
  co_await _own.ExportAll(folder);
  const DateTime now = foundation::TimeShortcut::Now().ToLocal();
  // The shared folder is emptied only here, after the levels were collected, so a failure before
  // this keeps the previous files. Numbers are padded, month 3 becoming 03, so that names sort by
  // time.
  const std::string archive = fmt::format("{}/levels {:04}-{:02}-{:02} {:02}-{:02}-{:02}.zip", ResetExportFolder(),
                                          now.Year(), now.Month(), now.Day(), now.Hour(), now.Minute(), now.Second());
  ZipFolder(archive, folder);
  Files::Delete(folder);
  Share({archive}, Localization::Get("editor.own"));
}

// If the system cannot share files, the player at least learns where they are.
void AreaExporter::Share(const std::vector<std::string>& paths, const std::string& text) {
  _sharing.Share(paths, Localization::Get("editor.shared"), text);
  std::string folder = Files::DataFolder() + "/shared";
  const char* const home = std::getenv("HOME");
  // With HOME as /home/me, /home/me/data/shared is shown as ~/data/shared. The added slash keeps
  // /home/me2 from matching.
  if (home && *home && folder.starts_with(std::string(home) + "/")) folder.replace(0, std::strlen(home), "~");
  _messages.Show.Execute(folder);
}

// Call it only inside a catch block; elsewhere std::current_exception has nothing to log.
void AreaExporter::SayFailed() {
  Log::Exception(std::current_exception(), "sharing");
  _messages.Show.Execute(Localization::Get("editor.notSaved"));
}

}  // namespace ui
