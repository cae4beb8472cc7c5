/*
 * Records the latest state of each window by name, and passes requests on to whoever subscribes to
 * Requests. ObserveCount recounts from _states at each change, so it relies on the constructor
 * having subscribed before it.
 */
#include "ui/framework/window_model.h"

#include <algorithm>

#include "engine/streams/combine.h"
#include "engine/streams/waits.h"

namespace ui {

using namespace engine;

WindowModel::WindowModel() {
  StateChanges.Subscribe(*this, [this](const WindowStateChange& change) { _states[change.View] = change.State; });
}

Task<Ref<UiViewState>> WindowModel::OpenAsync(std::string view) {
  // Until then, there may be no manager to answer.
  co_await IsReady.Where([](bool isReady) { return isReady; }).Take(1);
  // With no subscriber nobody would answer the request, and the await below would not end.
  if (!Requests.HasSubscribers()) co_return nullptr;
  const auto request = Requests.Add(std::move(view));
  const Ref<UiViewState> state = co_await request;
  co_return state;
}

Stream<int> WindowModel::ObserveCount(std::vector<std::string> views, std::set<WindowState> states) const {
  const auto isCounted = [this, states = std::move(states)](const std::string& view) {
    const auto state = _states.find(view);
    return states.contains(state == _states.end() ? WindowState::Closed : state->second);
  };
  // The single Unit gives a first count on subscribing, before anything has changed.
  return Merge(Return(Unit()), StateChanges.AsUnit())
      .Select(
          [views = std::move(views), isCounted] { return static_cast<int>(std::ranges::count_if(views, isCounted)); })
      .DistinctUntilChanged();
}

}  // namespace ui
