/*
 * Builds a small area from rows of text, has the view load it and places the character once the
 * view reports that it is built. Construct has to subscribe to Built before Start sends Load, or
 * the character could miss its placement. The start cell travels through _start, which MakeArea
 * writes before the area is sent. Script actions, registered in Construct, act directly on the
 * character's body.
 */
#include "game/character_preview.h"

#include "app/content/tile_content_library.h"
#include "engine/assets/component_type.h"
#include "engine/base/random.h"
#include "engine/input/input_script.h"

namespace game {

using engine::InputScript;
using foundation::BlockKind;

namespace {

// A flight limited by time alone. Consume takes seconds off and reports whether any are left: from
// 1 s, using 0.4 leaves 0.6 and returns true, and using 0.6 more ends the flight, which listeners
// of IsActive learn too.
class Flight final : public gameplay::IFlightControl {
 public:
  explicit Flight(float seconds) : _left(seconds) {}

  const engine::ReadOnlyProperty<bool>& IsActive() const override { return _isActive; }
  float Remaining() const override { return _left; }
  bool Consume(float seconds) override {
    _left -= seconds;
    _isActive.Set(_left > 0);
    return _left > 0;
  }
  const Settings& GetSettings() const override { return _settings; }

 private:
  float _left;
  engine::Property<bool> _isActive{true};
  Settings _settings{.SpeedX = engine::Curve::Linear(0, 0, 1, 3), .SpeedY = engine::Curve::Linear(-1, -3, 1, 3)};
};

}  // namespace

REGISTER_COMPONENT(CharacterPreview);

void CharacterPreview::Construct(board::TileWorldView& view, gameplay::CharacterContext& character) {
  _view = &view;
  view.Signals().Built.Subscribe(*this, [this, &character] { character.PlaceCommand.Execute(_start); });
  AddActions(character);
}

void CharacterPreview::AddActions(gameplay::CharacterContext& character) {
  const auto add = [&character](const char* name, auto act) {
    // The body is fetched each time an action runs and not at registration, so the action reaches
    // the current one; the character must have a body by then.
    InputScript::AddAction(name, [&character, act](const std::string& argument) {
      // A missing argument counts as 0, and text that does not begin with a number makes std::stoi
      // throw.
      act(*character.Body.Value(), argument.empty() ? 0 : std::stoi(argument));
      return true;
    });
  };
  using Body = gameplay::CharacterBody;
  add("gesture", [](Body& body, int kind) { body.Events.Publish(gameplay::KindToType(kind).value()); });
  add("hint", [](Body& body, int code) { body.Hints.ShowFor(code); });
  add("fly", [](Body& body, int seconds) { body.FlightControl.Set(std::make_shared<Flight>(seconds)); });
  add("shelter", [](Body& body, int) { body.Status->LifeRequests.Publish(); });
  add("beat", [](Body& body, int) { body.Status->Hits.Execute({world::HitKind::Blast}); });
}

engine::Task<> CharacterPreview::ShowAsync() {
  const auto area = MakeArea();
  // The look is awaited before Load is sent, so the view does not get an area whose tiles are
  // still loading.
  co_await _look->LoadAsync();
  _view->Signals().Load.Execute({area});
}

std::shared_ptr<app::CellArea> CharacterPreview::MakeArea() {
  // The first row sets the width. Without rows, at() throws, as it does below for a row that is
  // shorter; the excess of a longer row is ignored.
  const engine::Vec2Int size{static_cast<int>(_rows.at(0).size()), static_cast<int>(_rows.size())};
  auto area = std::make_shared<app::CellArea>();
  area->Record = app::AreaRecord("character", size, _look);
  for (int y = 0; y < size.y; ++y) {
    // The text begins at the top but y grows upwards, so the rows are read from the end: of three
    // rows, y = 0 takes the one with index 2.
    const std::string& row = _rows[static_cast<std::size_t>(size.y - 1 - y)];
    for (int x = 0; x < size.x; ++x) {
      const char sign = row.at(static_cast<std::size_t>(x));
      // Without this sign the start keeps its earlier value; of several, the topmost counts. The
      // cell itself becomes empty below, like that of any unknown sign.
      if (sign == '@') _start = engine::Vec2(engine::Vec2Int{x, y});
      const BlockKind kind = sign == '#'   ? BlockKind::Stone
                             : sign == '.' ? BlockKind::Earth
                             : sign == 'o' ? BlockKind::Ore
                                           : BlockKind::None;
      // Cells are added from the bottom row up, left to right, so this order must match the size
      // given to the record: at width 10, the cell (3, 2) follows 23 others.
      area->Cells->Seeds.push_back(
          {.Kind = static_cast<int>(kind), .Variant = static_cast<std::uint8_t>(engine::Random::Range(0, 256))});
    }
  }
  return area;
}

}  // namespace game
