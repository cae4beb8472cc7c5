// Every kind of call that HubClient supports, with a log of the results.
#pragma once

#include "net/hub_client/hub_client.h"
#include "net/samples/gui_helper.h"

namespace net {

class HubClientTestSample final : public SampleScreen {
 public:
  void Start() override;
  void OnDestroy() override { _hub.reset(); }  // disconnects

 private:
  void DrawContent() override;
  void OnHubConnected();
  void Log(const std::string& line) { _logText += line + "\n"; }
  FutureCallback LogError(const std::string& call);

  const Uri _serverUri{GuiHelper::BaseUrl + "/hub"};
  std::unique_ptr<HubClient> _hub;
  engine::Vec2 _scrollPosition;
  std::string _logText;
};

}  // namespace net
