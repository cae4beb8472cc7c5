// How the rest of the game reaches its windows, by the names of their classes.
//
//   const auto shop = co_await windows.OpenAsync("ShopWindow");   // loads it if need be
//   shop->OpenCommand.Execute();
//
// Every request is answered, with null if there is no such window.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/streams/task.h"
#include "foundation/models/zerrel_pair_map.h"
#include "ui/framework/view_state.h"

namespace ui {

struct WindowStateChange {
  WindowState State = WindowState::Closed;
  std::string View;
};

class WindowModel : public engine::Owner {
 public:
  WindowModel();
  ~WindowModel() { End(); }

  engine::Task<engine::Ref<UiViewState>> OpenAsync(std::string view);
  // How many of these windows are in one of these states, now and at each change. Windows never loaded count as closed.
  engine::Stream<int> ObserveCount(std::vector<std::string> views, std::set<WindowState> states) const;

  engine::Subject<WindowStateChange> StateChanges;  // of all windows
  engine::Property<int> ClosableCount;              // how many the back key can reach
  engine::Property<bool> IsReady;                   // the scene's windows are loaded

  // --- Between windows and their manager.
  engine::Command<ui::ShadowRequest> ShadowRequest;
  engine::Command<> ReleaseCommand;  // the manager no longer answers
  foundation::ZerrelPairMap<std::string, engine::Ref<UiViewState>> Requests;

 private:
  std::map<std::string, WindowState> _states;
};

}  // namespace ui
