// Asks the player what the stand-ins for outside services need to know: was the video watched, is the purchase paid? It
// lies above everything and survives scene changes. Scripts answer with `click paid`, as with any button.
#pragma once

#include <vector>

#include "engine/device/questions.h"
#include "engine/ui/controls.h"

namespace game {

class OutsidePanel final : public engine::Component {
 public:
  static void Open();  // once, for the whole run

  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("window", &OutsidePanel::_window), Field("text", &OutsidePanel::_text),
                             Field("answer", &OutsidePanel::_pattern), Field("otherColor", &OutsidePanel::_otherColor));
  }

  void Update() override;

 private:
  void Show(const engine::Question& question);
  void Answer(int question, int answer);

  engine::Ref<engine::GameObject> _window;
  engine::Ref<engine::Label> _text;
  engine::Ref<engine::Button> _pattern;  // the template of the answer buttons
  engine::Color _otherColor;             // of all but the first, so that one button stands out
  std::vector<engine::Ref<engine::GameObject>> _answers;
  int _shown = 0;  // the number of the question
};

}  // namespace game
