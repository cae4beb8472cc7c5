// A web socket: sends and receives whole messages over one connection, until either side closes it.
//
//   _socket = std::make_shared<WebSocket>(Uri("wss://server.test/chat"));
//   _socket->OnOpen = [](WebSocket& socket) { socket.Send("hello"); };
//   _socket->OnMessage = [this](WebSocket&, const std::string& text) { Show(text); };
//   _socket->Open();
//
// Pings from the server are answered automatically; AutoPing sends pings of our own.
//
// Use it only on the thread that pumps the library's updates, which also runs the handlers. They may close or release
// their own socket, or replace themselves. Releasing the last reference closes the socket, and no handler runs after
// that, so a class that has the socket as a member may capture `this`.
#pragma once

#include <string_view>

#include "engine/base/date_time.h"
#include "net/http/event.h"
#include "net/hub/types.h"
#include "net/io/uri.h"

namespace net {

struct IncomingFrame;

enum class WebSocketState : std::uint8_t {
  Connecting,  // also before Open
  Open,
  Closing,  // waiting for the server to confirm
  Closed    // by either side, or after an error
};

using WebSocketOpenHandler = std::function<void(WebSocket&)>;
using WebSocketTextHandler = std::function<void(WebSocket&, const std::string&)>;
using WebSocketBinaryHandler = std::function<void(WebSocket&, const Bytes&)>;
using WebSocketClosedHandler = std::function<void(WebSocket&, std::uint16_t code, const std::string& message)>;
using WebSocketErrorHandler = std::function<void(WebSocket&, const std::exception_ptr&)>;
using WebSocketErrorTextHandler = std::function<void(WebSocket&, const std::string& reason)>;
using WebSocketFragmentHandler = std::function<void(WebSocket&, const IncomingFrame&)>;

class WebSocket : public std::enable_shared_from_this<WebSocket> {
 public:
  using ExtensionList = std::vector<std::shared_ptr<SocketExtension>>;

  explicit WebSocket(const Uri& uri);  // ws, wss, http or https; offers compression
  WebSocket(const Uri& uri, const std::string& origin, const std::string& protocol, ExtensionList extensions = {});
  ~WebSocket();
  WebSocket(const WebSocket&) = delete;

  void Open();  // only once

  // False if the socket is not open; the message is then lost.
  bool Send(std::string_view text);
  bool Send(ByteView bytes);

  // Messages already sent still arrive. OnClosed follows.
  void Close();
  void CloseWithCode(std::uint16_t code, std::string_view message);

  WebSocketState State() const { return _state; }
  bool IsOpen() const;              // able to send
  int RoundTripAverage() const;     // of the latest pings, in milliseconds
  std::size_t QueuedBytes() const;  // not sent yet

  // If a socket fails, OnError and OnErrorText are called instead of OnClosed.
  Event<WebSocketOpenHandler> OnOpen;
  Event<WebSocketTextHandler> OnMessage;
  Event<WebSocketBinaryHandler> OnBinary;
  Event<WebSocketClosedHandler> OnClosed;  // code 0 if the server sent none, 1005 if the socket had not opened yet
  Event<WebSocketErrorHandler> OnError;    // the error may be null
  Event<WebSocketErrorTextHandler> OnErrorText;
  // If set before Open, receives the fragments of split messages as they arrive, and disables compression.
  Event<WebSocketFragmentHandler> OnFragment;

  // Options for Open.
  bool AutoPing = false;      // detects a silent server
  int PingIntervalMs = 1000;  // at least 100
  engine::TimeSpan SilenceLimit = engine::TimeSpan::FromSeconds(10);
  std::uint16_t FragmentLimit = 32767;  // bytes; longer messages are split
  const HttpRequestPtr UpgradeRequest;  // to add headers, for example

 private:
  void KeepExtensions(const std::function<bool(SocketExtension&)>& isWanted);
  void OnUpgraded(const HttpResponsePtr& response);
  void OnUpgradeFinished(const HttpResponsePtr& response);
  void Fail(const std::string& reason);

  WebSocketState _state = WebSocketState::Connecting;
  bool _isOpenCalled = false;
  ExtensionList _extensions;
  std::shared_ptr<WebSocketResponse> _response;  // null before the upgrade
};

}  // namespace net
