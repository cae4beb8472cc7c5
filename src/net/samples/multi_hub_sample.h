// Seven hubs over one connection, each with a log of the server's calls, and a login form.
#pragma once

#include "net/hub/hub_connection.h"
#include "net/samples/gui_helper.h"
#include "net/samples/log_list.h"

namespace net {

class ListedHub final : public HubProxy {
 public:
  ListedHub(std::string name, std::string title);

  void CallServerMethod();
  void Draw();

 private:
  const std::string _title;
  LogList _messages;
};

class MultiHubSample final : public SampleScreen {
 public:
  void Start() override { Connect(); }
  void OnDestroy() override { _connection.reset(); }  // disconnects

 private:
  void DrawContent() override;
  void DrawLogin();
  void Connect();

  const Uri _hubUri{GuiHelper::BaseUrl + "/hubs"};
  std::unique_ptr<HubConnection> _connection;
  std::string _userName, _password;
  engine::Vec2 _scrollPosition;
};

}  // namespace net
