// A single hub, found by its name, with a log of everything that its connection reports.
#pragma once

#include "net/hub/hub_connection.h"
#include "net/samples/gui_helper.h"
#include "net/samples/log_list.h"

namespace net {

class SingleHubSample final : public SampleScreen {
 public:
  void Start() override;
  void OnDestroy() override { _connection.reset(); }  // disconnects

 private:
  void DrawContent() override;
  void OnMethodCall(const HubProxy& hub, const std::string& method, const ValueList& arguments);

  const Uri _hubUri{GuiHelper::BaseUrl + "/hubs"};
  std::unique_ptr<HubConnection> _connection;
  LogList _messages;
};

}  // namespace net
