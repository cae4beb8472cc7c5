/*
 * Writes a level, a map or a zip of the player's own files below the data folder, then offers the
 * file for sharing and shows its path. All three exports empty the same target folder first and
 * end in Share. ExportAllAsync collects its files in a second folder, so the archive doesn't lie
 * in the folder it packs.
 */
#include "ui/editors/area_exporter.h"

#include <fmt/format.h>

#include "app/texts/localization.h"
#include "engine/base/files.h"
#include "engine/data/json.h"
#include "engine/device/zip.h"
#include "foundation/ticks/time_shortcut.h"

namespace ui {

using namespace engine;
using app::Localization;

AreaExporter::AreaExporter(FileSharing& sharing, app::AreaFileStore& own, app::MessageService& messages)
    : _sharing(sharing), _own(own), _messages(messages) {}

std::string AreaExporter::ResetExportFolder() {
  // The shared file stays after Share, whose message names its path, and goes when the next export
  // begins.
  const std::string folder = Files::DataFolder() + "/shared";
  Files::Delete(folder);
  Files::CreateFolder(folder);
  return folder;
}

void AreaExporter::ExportArea(const app::CellArea& level) {
  const std::string path = ResetExportFolder() + "/" + Files::SafeName(level.GetLabel()) + ".level";
  Files::Write(path, ToJson(level));
  Share(path, level.GetLabel());
}

void AreaExporter::ExportArea(const app::AreaEntry& map) {
  const std::string path = ResetExportFolder() + "/" + Files::SafeName(map.GetDisplayName()) + ".map";
  Files::Write(path, ToJson(map, JsonStyle::Indented));
  Share(path, map.GetDisplayName());
}

Task<> AreaExporter::ExportAllAsync() {
  if (_isCollecting) co_return;  // whoever taps twice gets one archive
  // The destructor clears the flag on every way out of the coroutine, exceptions included, so a
  // failed export doesn't block the next. The flag belongs to the exporter, which must live until
  // the task ends.
  struct Collecting {
    explicit Collecting(bool& flag) : isOn(flag) { isOn = true; }
    ~Collecting() { isOn = false; }
    bool& isOn;
  } const collecting(_isCollecting);

  const std::string folder = Files::DataFolder() + "/sharing";
  Files::Delete(folder);
  Files::CreateFolder(folder);
  co_await _own.ExportAll(folder);
  const DateTime now = foundation::TimeShortcut::Now().ToLocal();
  // The target folder is emptied only here, after the wait, so a single export made meanwhile is
  // removed too. Hyphens stand in for colons, which some file systems refuse: 9:05:07 becomes
  // 09-05-07.
  const std::string archive = fmt::format("{}/levels {:04}-{:02}-{:02} {:02}-{:02}-{:02}.zip", ResetExportFolder(),
                                          now.Year(), now.Month(), now.Day(), now.Hour(), now.Minute(), now.Second());
  ZipFolder(archive, folder);
  Files::Delete(folder);
  Share(archive, Localization::Get("editor.own"));
}

// Where the system shares nothing, the player at least knows where the file is.
void AreaExporter::Share(const std::string& path, const std::string& text) {
  _sharing.Share({path}, Localization::Get("editor.shared"), text);
  _messages.Show.Execute(path);
}

}  // namespace ui
