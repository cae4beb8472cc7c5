// A hub connection without hubs: sends eight kinds of small records and logs the replies.
#pragma once

#include "net/hub/hub_connection.h"
#include "net/samples/gui_helper.h"
#include "net/samples/log_list.h"

namespace net {

enum class MessageKind { ToMe, ToAll, JoinGroup, ToOne, LeaveGroup, Rename, ToGroup, ToOthers };

class ConnectionApiSample final : public SampleScreen {
 public:
  static constexpr const char* CookieKey = "samples.hub cookie";

  void Start() override;
  void OnDestroy() override { _connection.reset(); }  // disconnects

 private:
  void DrawContent() override;
  void DrawSenders();
  void SendKind(MessageKind kind, const std::string& value);
  void DrawSender(const std::string& caption, MessageKind kind, const std::string& value);

  const Uri _hubUri{GuiHelper::BaseUrl + "/messages"};
  std::unique_ptr<HubConnection> _connection;
  std::string _broadcastInput, _selfInput, _pairInputA, _pairInputB;
  LogList _messages;
};

}  // namespace net
