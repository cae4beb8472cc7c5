/*
 * Opens a connection without any hubs and logs its state changes, plain messages and errors. The
 * handlers are set before Open, so the first change of state is logged too.
 */
#include "net/samples/hub_connection_log_sample.h"

#include <fmt/format.h>

#include "engine/graphics/screen.h"

namespace net {

void HubConnectionLogSample::Start() {
  _connection = std::make_unique<HubConnection>(_serverUri);
  _connection->OnStateChanged = [this](HubConnection&, HubConnectionState from, HubConnectionState to) {
    _log.Add(fmt::format("{} -> {}", engine::ToText(from), engine::ToText(to)));
  };
  _connection->OnNonHubMessage = [this](HubConnection&, const Value& message) {
    _log.Add("received: " + message.ToText());
  };
  _connection->OnError = [this](HubConnection&, const std::string& reason) { _log.Add("failed: " + reason); };
  _connection->Open();
}

void HubConnectionLogSample::DrawContent() {
  engine::Gui::Label("What the connection reports");
  // The width leaves out the 20 units that DrawIndented puts in front of the log.
  GuiHelper::DrawIndented([this] { _log.Draw(static_cast<float>(engine::Screen::Size().x - 20), 0); });
}

}  // namespace net
