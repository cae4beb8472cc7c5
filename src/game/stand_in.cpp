#include "game/stand_in.h"

#include <fmt/format.h>

#include "app/requests.h"
#include "app/wallet.h"
#include "engine/assets/component_type.h"
#include "engine/assets/instantiate.h"
#include "engine/streams/combine.h"
#include "engine/streams/timer.h"
#include "engine/streams/waits.h"
#include "flow/area_list_view.h"
#include "flow/level_progression.h"
#include "flow/prompt_queue.h"
#include "flow/screen_signals.h"
#include "services/offer_service.h"

namespace game {

using namespace engine;
using app::PromptRequest;
using foundation::AmountKind;
using foundation::AmountPair;
using foundation::SceneId;

REGISTER_COMPONENT(StandIn);

void StandIn::Construct(flow::AreaSetupSignals& map, flow::AreaScreenSignals& level, flow::AreaSelection& editor,
                        flow::AreaListCommands& list, flow::CutsceneSignals& title, flow::LevelProgression& progression,
                        flow::PromptQueue& prompts, services::OfferService& offers, app::ShopRequest& shop,
                        app::Wallet& wallet, Named<app::AreaLoader, "Production"> levels) {
  _map = &map;
  _level = &level;
  _editor = &editor;
  _list = &list;
  _start = &title;
  _prompts = &prompts;
  _offers = &offers;
  _shop = &shop;
  _levels = &*levels;

  const auto& energy = wallet.Get(AmountKind::Energy);
  CombineLatest(energy, wallet.Get(AmountKind::Coins), wallet.Get(AmountKind::Gems))
      .Subscribe(*this, [this](const AmountPair& e, const AmountPair& c, const AmountPair& g) {
        const auto say = [](const AmountPair& a) { return a.Amount ? ToText(a) : "no " + ToText(a.Kind); };
        _walletText->SetText(fmt::format("{}, {}, {}", say(e), say(c), say(g)));
      });

  switch (_scene) {
    case SceneId::Map:
      offers.Changed.Subscribe(*this, [this] { ShowOffers(); });
      ShowMap();
      break;
    case SceneId::MapEditor:
      Show("The map editor", "Here maps will be built.");
      Add("To the title", [this] { _map->Return.Execute(); });
      break;
    case SceneId::Level:
      AnswerAsLevel("A level", [this] { _level->Restart.Execute(); });
      break;
    case SceneId::Tutorial:
      AnswerAsLevel("One of the first levels", [&progression] { progression.Advance(); });
      break;
    case SceneId::LevelEditor:
      ShowEditor();
      break;
    default:
      ShowTitle();
  }
  map.Opened.Subscribe(*this, [this] { _map->Ready.Publish(); });
}

void StandIn::Show(const std::string& title, const std::string& text) {
  _title->SetText(title);
  _text->SetText(text);
  auto& buttons = *_button->Parent();
  for (int i = 0; i < buttons.ChildCount(); ++i) {
    if (&buttons.Child(i) == _button.Get()) continue;
    buttons.Child(i).SetActive(false);
    buttons.Child(i).Destroy();
  }
  _isFirst = true;
}

void StandIn::Add(const std::string& caption, Action action, const std::string& name) {
  auto& button = Instantiate(*_button, &_button->Parent()->GetTransform());
  button.SetName(name);
  auto& label = *button.FindInChildren<Label>(true);
  label.SetText(caption);
  if (std::exchange(_isFirst, false)) {  // the one to press
    button.Get<Panel>().SetColor(Color::FromHex(0xf4a340));
    label.SetColor(Color::FromHex(0x14182b));
  }
  button.Get<Button>().Clicked().Subscribe(*this, std::move(action));
  button.SetActive(true);
}

void StandIn::ShowMap() {
  Show("The map", "From here it goes down into the levels.");
  Add("Play a level", [this] { Run(EnterLevelAsync()); });
  Add("To the trader", [this] { _shop->Open.Execute(); });
  Add("To the title", [this] { Run(LeaveMapAsync()); });
}

Task<> StandIn::EnterLevelAsync() {
  const auto levels = co_await _levels->ListAreas();
  if (!levels.empty()) _map->Enter.Execute(levels.front().Id);
}

Task<> StandIn::LeaveMapAsync() {
  const int answer = co_await _prompts->Enqueue(PromptRequest::CreateTwoChoice("Leave the map?", "Leave", "Stay"));
  if (answer == PromptRequest::Confirmed) _map->Return.Execute();
}

void StandIn::ShowOffers() {
  Show("The trader", "Today there is:");
  for (const auto& offer : _offers->GetModel().Offers) {
    Add(
        fmt::format("{}:  {}", ToText(offer.Reward), offer.Definition->GetPriceText()),
        [this, offer] { _offers->Buy.Execute(offer); }, "pay with " + ToText(offer.Definition->PaidWith));
  }
  Add("Back", [this] { ShowMap(); });
}

void StandIn::ShowEditor() {
  Show("The level editor", "Here levels will be built.");
  Add("Try a level", [this] { _editor->ListTutorialCommand.Execute(); });
  Add("To the title", [this] { _editor->ExitCommand.Execute(); });
  _list->OpenRequests.Subscribe(*this, [this] {
    Show("The level editor", "Which one?");
    for (const auto& area : _list->Areas) {
      Add(area.Name, [this, area] { _list->Actions.Execute({flow::AreaAction::Play, area}); });
    }
  });
}

void StandIn::ShowTitle() {
  Show("Cellarlight", "A game in a world of cells.");
  Add("Play", [this] { _start->SecondLoadRequest.Execute(); });
  Add("Play a map of my own", [this] { _start->LoadRequest.Execute(); });
  Add("Build a map", [this] { _start->ReloadRequest.Execute(); });
  Add("Build levels", [this] { _start->FinishRequest.Execute(); });
}

void StandIn::AnswerAsLevel(const std::string& title, Action done) {
  Show(title, "");
  Add("Done", std::move(done));
  _level->ShowArea.Subscribe(*this, [this](const std::shared_ptr<app::CellArea>& area) {
    _level->IsReady.Set(false);
    _text->SetText(area ? area->Record.Name : "No level was chosen.");
    Timer(0.2f).Subscribe(*this, [this] { _level->IsReady.Set(true); });
  });
}

}  // namespace game
