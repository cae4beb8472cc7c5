// Manages the windows of a scene, on the canvas that holds them: loads them on request, puts the one opened last on
// top, darkens what is below, and closes windows on the back key. The rest of the game uses the WindowModel.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/context/inject.h"
#include "engine/streams/observable_list.h"
#include "engine/streams/task.h"
#include "ui/framework/backdrop.h"
#include "ui/framework/view.h"
#include "ui/framework/window_model.h"

namespace ui {

// Windows that are loaded with the scene, by the names of their classes.
struct PreloadedWindows {
  std::vector<std::string> Views;
};

class WindowManager final : public engine::Component {
 public:
  // The camera with the identifier "UI" shows the windows; without one they cover the screen.
  void Construct(engine::Container& container, WindowModel& model, const PreloadedWindows* preloaded);

  engine::Task<engine::Ref<UiViewBase>> GetOrCreateAsync(std::string view);  // null if that is impossible

  void Update() override;

 private:
  using Request = foundation::ZerrelPairItem<std::string, engine::Ref<UiViewState>>;

  engine::Task<> PreloadAsync(std::vector<std::string> views);
  engine::Task<> AnswerAsync(Request request);
  engine::Task<engine::Ref<UiViewBase>> LoadAsync(std::string view);
  bool Register(UiViewBase& view);
  void OnWindowStateChanged(const std::string& type, UiViewState& state);
  void AssignSortingOrder(UiViewState& state) const;

  engine::Container* _container = nullptr;
  WindowModel* _model = nullptr;
  std::map<std::string, engine::Ref<UiViewBase>> _views;
  std::map<std::string, engine::Task<engine::Ref<UiViewBase>>> _loads;  // in progress
  engine::ObservableList<UiViewState*> _closable;                       // open ones, the last one on top
  Backdrop _backdrop{*this};
  engine::Scope _answering{*this};
};

}  // namespace ui
