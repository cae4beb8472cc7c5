/*
 * Connects the editor's menu, level list and size window to the shared AreaSelection. Buttons
 * mostly execute commands or set values there, and the windows react to the resulting changes. The
 * menu and the size window open and close with the mode alone, while the list opens on a request,
 * after its rows were rebuilt, and closes when the mode becomes another one. The chosen size lives
 * in the selection's NewSize, which label and preview follow.
 */
#include "screens/editors/area_windows.h"

#include <algorithm>

#include "app/content/tile_content_library.h"
#include "engine/assets/component_type.h"
#include "engine/crypto/crypto.h"
#include "engine/streams/combine.h"
#include "flow/requests/area_list_view.h"

namespace ui {

using namespace engine;
using app::AreaRecord;
using flow::AreaAction;
using flow::EditorMode;

REGISTER_COMPONENT(AreaMenuWindow);
REGISTER_COMPONENT(AreaListWindow);
REGISTER_COMPONENT(NewAreaWindow);

// Any mode but the window's own executes its close command, so switching modes is enough to
// replace one window by another.
static void OpenInMode(UiViewBase& window, flow::AreaSelection& menu, EditorMode mode) {
  menu.Mode.Subscribe(window, [&window, mode](EditorMode now) {
    now == mode ? window.State().OpenCommand.Execute() : window.State().CloseCommand.Execute();
  });
}

// While a window closes, its buttons do nothing.
static auto IsIn(flow::AreaSelection& menu, EditorMode mode) {
  return [&menu, mode] { return menu.Mode.Value() == mode; };
}

// --- The menu

void AreaMenuWindow::Construct(flow::AreaSelection& menu, AreaExporter& exporter) {
  // The command is captured by reference too, so it has to be a member of the menu and not a
  // temporary.
  const auto lead = [this, &menu](Button& button, Command<>& command) {
    button.Clicked().Where(IsIn(menu, EditorMode::Menu)).Subscribe(*this, [&command] { command.Execute(); });
  };
  lead(*_newButton, menu.NewCommand);
  lead(*_ownButton, menu.ListLocalCommand);
  lead(*_tutorialButton, menu.ListTutorialCommand);
  lead(*_productionButton, menu.ListProductionCommand);
  // Listeners of ExitCommand run before the mode changes to None.
  Merge(_leaveButton->Clicked(), State().BackCommand).Subscribe(*this, [&menu] {
    menu.ExitCommand.Execute();
    menu.Mode.Set(EditorMode::None);
  });
  // Repeated clicks need no filter here, since ExportAllAsync ignores calls while one is running.
  _shareButton->Clicked().Subscribe(*this, [&exporter] { Run(exporter.ExportAllAsync()); });
  OpenInMode(*this, menu, EditorMode::Menu);
}

// --- The list

void AreaListWindow::Construct(Container& container, flow::AreaSelection& menu, flow::AreaListCommands& list) {
  _list = &list;
  _entries.Bind(container, _entryTemplate);
  // Only removals are followed while the list is shown; added levels appear with the next Rebuild.
  list.Areas.Removed().Subscribe(*this, [this](int, const AreaRecord& area) { RemoveEntry(area.Id); });
  // The rows have to be made before the window opens, or it would show those of the last visit.
  list.OpenRequests.Subscribe(*this, [this] {
    Rebuild();
    State().OpenCommand.Execute();
  });
  Merge(_backButton->Clicked(), State().BackCommand).Subscribe(*this, [&list] {
    list.Actions.Execute({AreaAction::New, {}});
  });
  menu.Mode.Where([](EditorMode mode) { return mode != EditorMode::List; }).Subscribe(*this, [this] {
    State().CloseCommand.Execute();
  });
}

void AreaListWindow::Rebuild() {
  _entries.Clear();
  for (const AreaRecord& area : _list->Areas) {
    AreaListEntry& entry = _entries.Add();
    entry.Setup(area);
    // Fixes the action for a button; the record arrives with the click, from the row itself.
    const auto act = [this](AreaAction action) {
      return [this, action](const AreaRecord& record) { _list->Actions.Execute({action, record}); };
    };
    entry.FirstAction.Subscribe(*this, act(AreaAction::Edit));
    entry.SecondAction.Subscribe(*this, act(AreaAction::Play));
    // The row stays for now. It goes only when Areas reports the removal, so a level that is not
    // deleted keeps its row.
    entry.ThirdAction.Subscribe(*this, [this](const AreaRecord& record) { _list->ThirdActionCommand.Execute(record); });
  }
  _empty->SetActive(_entries.Values().empty());
  _scroll->SetShare(0);
}

void AreaListWindow::RemoveEntry(const std::string& id) {
  const auto& entries = _entries.Values();
  const auto found = std::ranges::find_if(entries, [&](const auto& entry) { return entry->GetId() == id; });
  // A removal may concern a level that has no row, as the rows date from the last Rebuild.
  if (found == entries.end()) return;
  // The row leaves the collection at once but destroys itself only after its animation, so it can
  // still be seen shrinking.
  _entries.Take(static_cast<std::size_t>(found - entries.begin()))->PlayRemove();
  _empty->SetActive(entries.empty());
}

// --- A new level

void NewAreaWindow::Construct(flow::AreaSelection& menu) {
  _menu = &menu;
  _createButton->Clicked().Where(IsIn(menu, EditorMode::New)).Subscribe(*this, [this] { CreateArea(); });
  // The one place that shows the size: ChangeSize and TakeNextSize merely set NewSize. A level of
  // 10 by 20 cells gets a preview of 250 by 500 units.
  menu.NewSize.Subscribe(*this, [this](Vec2Int size) {
    constexpr float UnitsPerCell = 25;
    _sizeText->SetText(FormatSize(size));
    _preview->SetSize(Vec2(size) * UnitsPerCell);
  });
  const auto change = [this](Button& button, Vec2Int step) {
    button.Clicked().Subscribe(*this, [this, step] { ChangeSize(step); });
  };
  change(*_taller, {0, 1});
  change(*_shorter, {0, -1});
  change(*_wider, {1, 0});
  change(*_narrower, {-1, 0});
  _nextButton->Clicked().Subscribe(*this, [this] { TakeNextSize(); });
  Merge(_backButton->Clicked(), State().BackCommand).Where(IsIn(menu, EditorMode::New)).Subscribe(*this, [&menu] {
    menu.Mode.Set(EditorMode::Menu);
  });
  OpenInMode(*this, menu, EditorMode::New);
}

void NewAreaWindow::ChangeSize(Vec2Int change) {
  const Vec2Int size = _menu->NewSize.Value() + change;
  // Each side is limited on its own, so at 40 by 12 a wider step changes nothing, while a taller
  // one gives 40 by 13.
  _menu->NewSize.Set({Clamp(size.x, MinSide, MaxSide), Clamp(size.y, MinSide, MaxSide)});
}

// Halves are rounded to the even step.
int NewAreaWindow::SizeToStep(int size) {
  // The cast keeps the fraction for rounding: 19 gives 14 / 5 = 2.8 and so step 3, where whole
  // numbers would give 2.
  return RoundToInt(static_cast<float>(Clamp(size, MinSide, MaxSide) - MinSide) / CellsPerStep);
}

// The next square size; the smallest one follows the largest.
void NewAreaWindow::TakeNextSize() {
  const auto [width, height] = _menu->NewSize.Value();
  // The longer side counts: 12 by 20 is step 3, and step 4 makes 25 by 25. The largest side, 40,
  // is step 7, and (7 + 1) % 8 leads back to step 0, a side of 5.
  const int step = SizeToStep(Max(width, height)), side = StepToSize((step + 1) % (SizeToStep(MaxSide) + 1));
  _menu->NewSize.Set({side, side});
}

void NewAreaWindow::CreateArea() {
  AreaRecord record(NewGuid(), _menu->NewSize.Value(), app::LevelLookCatalog::FirstItem());
  record.EditorMark = 1;
  // The window does not close itself here; it closes when the mode changes.
  _menu->CreateCommand.Execute(record);
}

}  // namespace ui
