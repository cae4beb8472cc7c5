/*
 * Lets the user open one web socket at a time and logs what happens on it. _socket decides what is
 * drawn: while it is null there is an Open button, and once it is open there are controls to send
 * and close. OpenSocket fills it, and the handlers for closing and errors reset it, which brings
 * the Open button back.
 */
#include "net/samples/web_socket_sample.h"

#include <fmt/format.h>

#include "engine/base/errors.h"
#include "net/http/http_proxy.h"
#include "net/http/http_request.h"
#include "net/http/http_response.h"
#include "net/io/settings.h"

namespace net {

using engine::Gui;

void WebSocketSample::DrawContent() {
  Gui::ScrollView(_scrollPosition, {}, [this] { Gui::Label(_logText); });
  Gui::Space(5);
  Gui::FlexibleSpace();
  Gui::TextField(_address);
  if (!_socket && Gui::Button("Open", {.isMain = true})) OpenSocket();
  // Checked anew, as OpenSocket may just have set it or failed to. While the socket is still
  // connecting, neither Open nor Send is shown.
  if (!_socket || !_socket->IsOpen()) return;
  Gui::Space(10);
  Gui::Row([this] {
    Gui::TextField(_messageToSend);
    if (Gui::Button("Send", {.maxWidth = 70, .isMain = true})) {
      _logText += "sending the message\n";
      _socket->Send(_messageToSend);
    }
    Gui::Space(10);
    // 1000 is the code for a normal closure. The socket is kept until OnClosed reports the end.
    if (Gui::Button("Close")) _socket->CloseWithCode(1000, "Bye!");
  });
}

void WebSocketSample::OpenSocket() {
  const std::optional<Uri> address = Uri::TryParse(_address);
  if (!address) {
    _logText += "this is not an address\n";
    return;
  }
  try {
    // If this throws, _socket stays null and the user can try another address.
    _socket = std::make_shared<WebSocket>(*address);
  } catch (const engine::Error& error) {
    _logText += fmt::format("{}\n", error.what());
    return;
  }
  _socket->AutoPing = true;
  if (const auto proxy = HttpSettings::DefaultProxy()) {
    // A separate object with the same address and credentials, so the default proxy itself is left
    // as it is.
    _socket->UpgradeRequest->Proxy = std::make_shared<HttpProxy>(proxy->Address, proxy->Credentials, false);
  }
  _socket->OnOpen = [this](WebSocket&) { _logText += "open\n"; };
  _socket->OnMessage = [this](WebSocket&, const std::string& text) { _logText += fmt::format("received: {}\n", text); };
  _socket->OnClosed = [this](WebSocket&, std::uint16_t code, const std::string& message) {
    _logText += fmt::format("closed: {} {}\n", code, message);
    _socket.reset();
  };
  _socket->OnError = [this](WebSocket&, const std::exception_ptr& error) { OnSocketError(error); };
  _socket->Open();
  _logText += "opening\n";
}

void WebSocketSample::OnSocketError(const std::exception_ptr& error) {
  // Must be read before the reset below, as it is reached through the socket. It may be null.
  const HttpResponsePtr response = _socket->UpgradeRequest->Response();
  const std::string answer = response ? fmt::format(" {} {}", response->StatusCode, response->Message) : "";
  _logText += fmt::format("failed: {}\n", error ? engine::Describe(error) : "for an unknown reason" + answer);
  _socket.reset();
}

}  // namespace net
