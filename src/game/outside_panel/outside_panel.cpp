/*
 * Shows the question at the front of the queue in Outside, with a button for each answer, and
 * passes the index of the chosen one back. Update rebuilds the panel when the number at the front
 * changes, so an answered question disappears once it has left the queue.
 */
#include "game/outside_panel/outside_panel.h"

#include <algorithm>

#include "app/texts/localization.h"
#include "engine/assets/assets.h"
#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/device/outside.h"
#include "engine/objects/scenes.h"

namespace game {

using namespace engine;

REGISTER_COMPONENT(OutsidePanel);

void OutsidePanel::Open() {
  const auto* prefab = Assets::Find<GameObject>("outside/panel");
  if (prefab) Scenes::Keep(Instantiate(*prefab));
}

// Appears without a transition: game time stands still while a video covers the game.
void OutsidePanel::Update() {
  const auto& waiting = Outside::Get().questions.Waiting();
  // 0 means that nothing is shown, so no question may have this number.
  const int number = waiting.empty() ? 0 : waiting.front().number;
  if (number == _shown) return;
  _shown = number;
  for (const auto& answer : _answers) answer->Destroy();
  _answers.clear();
  _window->SetActive(number != 0);
  if (number != 0) Show(waiting.front());
}

// The stand-ins only know English. A question is identified by its first answer.
static std::string Translate(const std::string& key, const std::string& english) {
  // A question whose first answer is "yes" is looked up as "outside.ask.yes"; without such a text,
  // the English one is used.
  return app::Localization::GetOr("outside." + key, english);
}

void OutsidePanel::Show(const Question& question) {
  _text->SetText(Translate("ask." + question.answers.front(), question.text));
  for (int i = 0; i < static_cast<int>(question.answers.size()); ++i) {
    const std::string& answer = question.answers[static_cast<std::size_t>(i)];
    GameObject& object = Instantiate(_pattern->GetObject(), _pattern->GetTransform().Parent());
    object.SetName(answer);
    object.FindInChildren<Label>(true)->SetText(Translate("answer." + answer, answer));
    // Keeps the number and the index, not the question, which may have left the queue before the
    // click.
    object.Get<Button>().Clicked().Subscribe(*this, [this, number = question.number, i] { Answer(number, i); });
    if (i > 0) object.Get<Panel>().SetColor(_otherColor);
    object.SetActive(true);
    _answers.push_back(&object);
  }
}

void OutsidePanel::Answer(int question, int answer) {
  auto& questions = Outside::Get().questions;
  // Searched by number, since its place in the queue may have changed after the buttons were made.
  const auto found = std::ranges::find(questions.Waiting(), question, &Question::number);
  if (found == questions.Waiting().end()) return;  // it is no longer waiting
  questions.Answer(static_cast<std::size_t>(found - questions.Waiting().begin()), answer);
}

}  // namespace game
