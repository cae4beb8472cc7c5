// A chat room, with a mole that always answers.
#pragma once

#include "net/samples/server/event_service.h"

namespace net {

class ChatRoom final : public EventService {
 private:
  void OnEvent(Client& client, const std::string& event, const ValueList& arguments) override;
  void OnGone(Client& client) override;
  Value About(const std::string& user) const;
};

}  // namespace net
