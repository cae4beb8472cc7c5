/*
 * Queues message texts and releases at most one every 0.2 real seconds, each on a pooled label.
 * Construct connects the queue to the service and ShowNext drains it. Play moves and fades the
 * label, and despawns it at the end.
 */
#include "ui/framework/message_feed.h"

#include "app/pools/pool_runner.h"
#include "engine/assets/component_type.h"
#include "engine/streams/timer.h"
#include "engine/ui/canvas.h"
#include "engine/ui/ui_tweens.h"

namespace ui {

using namespace engine;

REGISTER_COMPONENT(MessageFeedView);
REGISTER_COMPONENT(FloatingMessageLabel);

void MessageFeedView::Construct(app::MessageService& messages) {
  Interval(RealSeconds(0.2f)).Subscribe(*this, [this] { ShowNext(); });
  messages.Show.Subscribe(*this, [this](const std::string& text) { _pending.push(text); });
}

void MessageFeedView::ShowNext() {
  if (_pending.empty()) return;
  const std::string text = std::move(_pending.front());
  _pending.pop();
  auto& label = _pools->GetRunner().GetPool<FloatingMessageLabel>().SpawnUnder(GetTransform());
  // A reused label still stands where its last flight ended. Play takes its x from here and resets
  // the alpha itself.
  label.Get<RectTransform>().SetPosition({0, 0});
  label.Play(text);
}

void FloatingMessageLabel::Play(const std::string& text) {
  auto& group = Get<CanvasGroup>();
  auto& rect = Get<RectTransform>();
  _label->SetText(text);
  group.SetAlpha(1);
  // Half the parent's height: under a parent 720 units high, the label rises to y = 360.
  const Vec2 goal{rect.Position().x, rect.Parent()->FullSize().y / 2};
  auto& sequence = NewSequence(WhileSpawned());
  sequence.SetRealTime();  // the trader is open in a pause, too
  sequence.Insert(0, MoveTo(rect, goal, 3).SetEase(Ease::OutSine));
  // The fade waits 1 second and takes 2, so it ends together with the 3 seconds of the move.
  sequence.Insert(0, FadeTo(group, 0, 2).SetEase(Ease::OutSine).SetDelay(1));
  sequence.OnComplete([this] { Despawn(); });
}

void FloatingMessageLabel::OnDisable() {
  // Returns a label that was disabled in flight to its pool. Despawning disables it, too, and needs nothing more.
  if (State() == app::PooledObjectState::Spawned) Despawn();
}

}  // namespace ui
