/*
 * Ties HttpUpdateDelegator to a component, which passes on updates, changes of the pause state
 * and, when disabled, the end of the program.
 */
#include "net/frames/http_updates.h"

#include "engine/objects/component.h"
#include "engine/objects/scenes.h"
#include "net/http/http_update_delegator.h"

namespace net {
namespace {

class HttpUpdates final : public engine::Component {
 public:
  void Update() override { HttpUpdateDelegator::Update(); }
  void OnDisable() override { HttpUpdateDelegator::OnApplicationQuit(); }
};

}  // namespace

void RunInFrames(const engine::Stream<bool>& isPaused) {
  // The maker runs later than this call, so it captures a copy of the stream instead of a
  // reference to the argument.
  HttpUpdateDelegator::SetInstanceMaker([isPaused] {
    auto& updates = engine::GameObject::Create("HTTP").Add<HttpUpdates>();
    engine::Scenes::Keep(updates.GetObject());
    isPaused.Subscribe(updates, [](bool paused) { HttpUpdateDelegator::OnApplicationPause(paused); });
  });
}

}  // namespace net
