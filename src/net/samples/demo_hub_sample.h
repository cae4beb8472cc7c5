// Calls a hub in every possible way, handles its calls, and shows the results.
#pragma once

#include <array>

#include "net/hub/hub_connection.h"
#include "net/samples/gui_helper.h"
#include "net/samples/log_list.h"

namespace net {

// Numbers its sections from 1, and these numbers link a call, its callback and its title.
// Callbacks fill the sections and Draw shows them.
class DemoHub final : public HubProxy {
 public:
  DemoHub();

  // Call this once the connection is open, as DemoHubSample does from OnConnected.
  void MakeCalls();
  void Draw();

 private:
  static constexpr int SectionCount = 17;  // see their titles

  // Takes 1 to SectionCount, so section 17 is element 16. The index is not checked.
  std::string& Section(int number) { return _sections[static_cast<std::size_t>(number - 1)]; }
  HubResultCallback ShowText(int section, std::string text);      // once the result arrives
  HubResultCallback ShowResult(int section, std::string before);  // the result, preceded by this text
  HubFailureCallback ShowFailure(int section);
  void RegisterMethods();
  void Dig();
  void CallOverload();

  std::array<std::string, SectionCount> _sections;
  // The second line of section 13, filled after the first overload has answered.
  std::string _secondOverload;
  double _progress = 0;  // percent
  std::string _progressText = "not begun";
  LogList _invocations;
};

// Keeps the answer to its own call apart from the text of a call by the server, since either may
// arrive first.
class TypedDemoHub final : public HubProxy {
 public:
  TypedDemoHub();

  void Echo(const std::string& text);
  void Draw();

 private:
  std::string _callAnswer, _clientMethodText;
};

class DemoHubSample final : public SampleScreen {
 public:
  void Start() override;
  void OnDestroy() override { _connection.reset(); }  // disconnects

 private:
  void DrawContent() override;
  void MakeCalls();

  const Uri _hubUri{GuiHelper::BaseUrl + "/hubs"};
  const std::shared_ptr<DemoHub> _demoHub = std::make_shared<DemoHub>();
  const std::shared_ptr<TypedDemoHub> _typedDemoHub = std::make_shared<TypedDemoHub>();
  const std::shared_ptr<HubProxy> _plainHub = std::make_shared<HubProxy>("plain");
  std::string _plainHubResult;
  engine::Vec2 _scrollPosition;
  // Declared last, so it is destroyed before the hubs and the text that its callbacks use.
  std::unique_ptr<HubConnection> _connection;
};

}  // namespace net
