// A web socket: whole messages in both directions over one connection, until either side closes it.
//
//   _socket = std::make_shared<WebSocket>(Uri("wss://server.test/chat"));
//   _socket->OnOpen = [](WebSocket& socket) { socket.Send("hello"); };
//   _socket->OnMessage = [this](WebSocket&, const std::string& text) { Show(text); };
//   _socket->Open();
//
// It answers the server's pings by itself; AutoPing sends some of its own.
//
// All of it belongs to the thread that pumps the library's updates, and handlers run there. They may close or drop
// their own socket, or replace themselves. Once the last reference to a socket has gone it says goodbye to the server
// and no handler runs any more, so whoever keeps the socket as a member may capture `this`.
#pragma once

#include <string_view>

#include "engine/base/date_time.h"
#include "net/hub/types.h"
#include "net/io/uri.h"

namespace net {

struct IncomingFrame;

enum class WebSocketState : std::uint8_t {
  Connecting,  // also before Open
  Open,
  Closing,  // we have said goodbye, and the server has not answered yet
  Closed    // by either side, or through an error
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

  void Open();  // once

  // False: the socket is not open, and the message is lost.
  bool Send(std::string_view text);
  bool Send(ByteView bytes);

  // What was sent before still arrives. OnClosed follows.
  void Close();
  void CloseWithCode(std::uint16_t code, std::string_view message);

  WebSocketState State() const { return _state; }
  bool IsOpen() const;              // can send
  int RoundTripAverage() const;     // of the latest pings, in milliseconds
  std::size_t QueuedBytes() const;  // not sent yet

  // A socket that ends with OnError and OnErrorText does not also end with OnClosed.
  WebSocketOpenHandler OnOpen;
  WebSocketTextHandler OnMessage;
  WebSocketBinaryHandler OnBinary;
  WebSocketClosedHandler OnClosed;  // 0 when the server gave no code, 1005 when the socket had not been open yet
  WebSocketErrorHandler OnError;    // the error may be absent
  WebSocketErrorTextHandler OnErrorText;
  // Set before Open: gets the pieces of split messages as they come. Nothing is compressed then.
  WebSocketFragmentHandler OnFragment;

  // Options for Open.
  bool AutoPing = false;      // notices when the server falls silent
  int PingIntervalMs = 1000;  // 100 at least
  engine::TimeSpan SilenceLimit = engine::TimeSpan::FromSeconds(10);
  std::uint16_t FragmentLimit = 32767;  // bytes; longer messages are sent in pieces
  const HttpRequestPtr UpgradeRequest;  // for own headers and the like

 private:
  void KeepExtensions(const std::function<bool(SocketExtension&)>& isWanted);
  void OnUpgraded(const HttpResponsePtr& response);
  void OnUpgradeFinished(const HttpResponsePtr& response);
  void Fail(const std::string& reason);

  WebSocketState _state = WebSocketState::Connecting;
  bool _isOpenCalled = false;
  ExtensionList _extensions;
  std::shared_ptr<WebSocketResponse> _response;  // from the upgrade on
};

}  // namespace net
