// A hub connection as a plain channel: logs its states, messages and errors.
#pragma once

#include "net/hub/hub_connection.h"
#include "net/samples/gui_helper.h"
#include "net/samples/log_list.h"

namespace net {

class HubConnectionLogSample final : public SampleScreen {
 public:
  void Start() override;
  void OnDestroy() override { _connection.reset(); }  // disconnects

 private:
  void DrawContent() override;

  const Uri _serverUri{GuiHelper::BaseUrl + "/news"};
  std::unique_ptr<HubConnection> _connection;
  LogList _log;
};

}  // namespace net
