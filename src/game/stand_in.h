// Stands in a scene whose own screens are still to be built: shows where the player is, with buttons that lead on. It
// talks to the scene's step through the same signals as the real screens will.
#pragma once

#include <functional>
#include <string>

#include "engine/container/resolver.h"
#include "engine/streams/task.h"
#include "engine/ui/controls.h"
#include "foundation/flow_model.h"

namespace app {
class AreaLoader;
class ShopRequest;
class Wallet;
}  // namespace app
namespace flow {
class AreaListCommands;
class AreaScreenSignals;
class AreaSelection;
class AreaSetupSignals;
class CutsceneSignals;
class LevelProgression;
class PromptQueue;
}  // namespace flow
namespace services {
class OfferService;
}

namespace game {

class StandIn final : public engine::Component {
 public:
  static auto Fields() {
    using engine::Field;
    return engine::FieldList(Field("scene", &StandIn::_scene, engine::SavedAs<engine::ByName>),
                             Field("title", &StandIn::_title), Field("text", &StandIn::_text),
                             Field("wallet", &StandIn::_walletText), Field("button", &StandIn::_button));
  }

  void Construct(flow::AreaSetupSignals& map, flow::AreaScreenSignals& level, flow::AreaSelection& editor,
                 flow::AreaListCommands& list, flow::CutsceneSignals& title, flow::LevelProgression& progression,
                 flow::PromptQueue& prompts, services::OfferService& offers, app::ShopRequest& shop,
                 app::Wallet& wallet, engine::Named<app::AreaLoader, "Production"> levels);

 private:
  using Action = std::function<void()>;

  void Show(const std::string& title, const std::string& text);  // without buttons
  void Add(const std::string& caption, Action action, const std::string& name = "button");
  void ShowMap();
  void ShowOffers();
  void ShowEditor();
  void ShowTitle();
  void AnswerAsLevel(const std::string& title, Action done);
  engine::Task<> EnterLevelAsync();
  engine::Task<> LeaveMapAsync();

  foundation::SceneId _scene = foundation::SceneId::Map;
  engine::Ref<engine::Label> _title, _text, _walletText;
  engine::Ref<engine::GameObject> _button;  // the pattern of all
  bool _isFirst = true;

  flow::AreaSetupSignals* _map = nullptr;
  flow::AreaScreenSignals* _level = nullptr;
  flow::AreaSelection* _editor = nullptr;
  flow::AreaListCommands* _list = nullptr;
  flow::CutsceneSignals* _start = nullptr;
  flow::PromptQueue* _prompts = nullptr;
  services::OfferService* _offers = nullptr;
  app::ShopRequest* _shop = nullptr;
  app::AreaLoader* _levels = nullptr;
};

}  // namespace game
