/*
 * Turns an HTTP upgrade request into a web socket and forwards what arrives to the user's
 * handlers. Open offers the extensions and sends the request; OnUpgraded then checks the response,
 * keeps the extensions that the server accepted, connects the callbacks and starts the reader.
 * _state decides which reports are still due: once it is Closed, a late upgrade or request failure
 * is ignored. Callbacks hold weak references, so a shared pointer must own the socket when Open is
 * called.
 */
#include "net/hub/web_socket.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/encoding.h"
#include "engine/base/errors.h"
#include "engine/crypto/crypto.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_proxy.h"
#include "net/http/http_request.h"
#include "net/http/protocol_factory.h"
#include "net/hub/deflate_extension.h"
#include "net/hub/raise.h"
#include "net/hub/web_socket_response.h"

namespace net {
namespace {

constexpr const char* Division = "WebSocket";
constexpr std::uint16_t NormalClosure = 1000;
constexpr std::uint16_t NeverOpened = 1005;

HttpRequestPtr MakeUpgradeRequest(const Uri& uri, const std::string& origin, const std::string& protocol) {
  const Uri address = uri.WithScheme(ProtocolFactory::IsSecureScheme(uri) ? "wss" : "ws");
  auto request = std::make_shared<HttpRequest>(address, HttpMethod::Get, true, true, nullptr);
  request->SetHeader("Host", address.Authority());
  request->SetHeader("Upgrade", "websocket");
  request->SetHeader("Connection", "Upgrade");
  request->SetHeader("Sec-WebSocket-Key", engine::ToBase64(engine::StrongRandom(16)));
  if (!origin.empty()) request->SetHeader("Origin", origin);
  request->SetHeader("Sec-WebSocket-Version", "13");
  if (!protocol.empty()) request->SetHeader("Sec-WebSocket-Protocol", protocol);
  request->SetHeader("Cache-Control", "no-cache");
  request->SetHeader("Pragma", "no-cache");
  request->ProtocolHandler = SupportedProtocol::WebSocket;  // even if a redirect leads to an http URI
  request->DisableRetry = true;
  request->MinimizeTcpLatency = true;
  if (const auto proxy = std::dynamic_pointer_cast<HttpProxy>(request->Proxy)) {  // which must open a tunnel
    // Replaced rather than modified, so that a proxy object also held elsewhere keeps its
    // settings.
    request->Proxy =
        std::make_shared<HttpProxy>(proxy->Address, proxy->Credentials, false, false, proxy->NonTransparentForHttps);
  }
  return request;
}

// Why an upgrade request ended, or nothing if it succeeded.
std::string DescribeFailure(const HttpRequest& request, const HttpResponse* response) {
  // Only Finished dereferences the response, so it may be null in the other states.
  switch (request.State()) {
    case RequestState::Finished:
      return "the server did not open a web socket: " + response->Describe();
    case RequestState::Error:
      return "the web socket failed: " +
             (request.Exception ? engine::Describe(request.Exception) : std::string("for an unknown reason"));
    case RequestState::Aborted:
      return "the web socket was aborted";
    case RequestState::ConnectionTimedOut:
      return "the server of the web socket could not be reached in time";
    case RequestState::TimedOut:
      return "the server of the web socket did not respond in time";
    default:
      return "";
  }
}

}  // namespace

WebSocket::WebSocket(const Uri& uri) : WebSocket(uri, "", "", {std::make_shared<DeflateExtension>()}) {}

WebSocket::WebSocket(const Uri& uri, const std::string& origin, const std::string& protocol, ExtensionList extensions)
    : UpgradeRequest(MakeUpgradeRequest(uri, origin, protocol)), _extensions(std::move(extensions)) {
  // KeepExtensions dereferences every entry.
  std::erase(_extensions, nullptr);
  // Makes the library create the response type that OnUpgraded casts to.
  ProtocolFactory::SetCreator(SupportedProtocol::WebSocket, [](auto&&... arguments) {
    return std::make_shared<WebSocketResponse>(std::forward<decltype(arguments)>(arguments)...);
  });
}

WebSocket::~WebSocket() {
  // Cleared first, because Close raises OnClosed on a socket that is still connecting, and a
  // handler would then receive an object that is being destroyed.
  OnClosed.Clear();
  try {
    Close();
  } catch (const std::exception& error) {
    HttpLibraryManager::GetLogger()->Warning(Division, error.what());
  }
}

void WebSocket::Open() {
  if (_isOpenCalled) throw engine::InvalidOperationError("a web socket can be opened only once");
  _isOpenCalled = true;
  if (OnFragment) _extensions.clear();  // they transform whole messages
  // Stays false once AddOffer throws. With extensions A, B and C, if B throws, A is kept, B is
  // removed by the catch in KeepExtensions, and C is removed without being asked.
  bool isOffering = true;
  KeepExtensions([&](SocketExtension& extension) {
    if (!std::exchange(isOffering, false)) return false;
    extension.AddOffer(*UpgradeRequest);  // if this throws, no further ones are offered
    return isOffering = true;
  });
  // The socket owns the request, so capturing a shared pointer here would form a cycle and the
  // destructor would never run.
  UpgradeRequest->OnUpgraded = [weak = weak_from_this()](HttpRequest&, const HttpResponsePtr& response) {
    if (const auto self = weak.lock()) self->OnUpgraded(response);
  };
  UpgradeRequest->Callback = [weak = weak_from_this()](HttpRequest&, const HttpResponsePtr& response) {
    if (const auto self = weak.lock()) self->OnUpgradeFinished(response);
  };
  UpgradeRequest->Send();
}

// An extension that throws is removed, and the socket continues without it.
void WebSocket::KeepExtensions(const std::function<bool(SocketExtension&)>& isWanted) {
  std::erase_if(_extensions, [&](const auto& extension) {
    try {
      return !isWanted(*extension);
    } catch (...) {
      HttpLibraryManager::GetLogger()->Exception(Division, "an extension failed", std::current_exception());
      return true;
    }
  });
}

void WebSocket::OnUpgraded(const HttpResponsePtr& response) {
  // Close may have been called while the request was on its way; a late upgrade must not reopen
  // the socket.
  if (_state == WebSocketState::Closed) return;
  _response = std::dynamic_pointer_cast<WebSocketResponse>(response);
  // StartReader is not called on this path, so an upgraded response aborts its request at the next
  // HandleEvents. OnUpgradeFinished then finds the socket Closed and does not report a second
  // failure.
  if (!_response) return Fail("the response is not a web socket");
  KeepExtensions([&](SocketExtension& extension) { return extension.AcceptReply(*response); });
  // Extensions, limit and callbacks must be in place before StartReader, since the reader thread
  // may need them from its first frame.
  _response->Extensions = _extensions;
  _response->FragmentLimit = std::max<std::size_t>(FragmentLimit, 1);
  _state = WebSocketState::Open;
  HttpLibraryManager::GetLogger()->Information(Division, UpgradeRequest->GetUri().Loggable() + ": open");
  Raise(Division, OnOpen, *this);

  // Holds a pointer to the event member, not a copy of the handler, so handlers assigned after
  // opening take effect too. The locked pointer keeps the socket alive while its handler runs.
  const auto bridge = [this](auto event) {
    return [weak = weak_from_this(), event](const auto&... arguments) {
      if (const auto self = weak.lock()) Raise(Division, (*self).*event, *self, arguments...);
    };
  };
  _response->TextCallback = bridge(&WebSocket::OnMessage);
  _response->BinaryCallback = bridge(&WebSocket::OnBinary);
  if (OnFragment && _extensions.empty()) _response->FragmentCallback = bridge(&WebSocket::OnFragment);
  _response->ClosedCallback = [weak = weak_from_this()](std::uint16_t code, const std::string& message) {
    const auto self = weak.lock();
    if (!self) return;
    self->_state = WebSocketState::Closed;
    HttpLibraryManager::GetLogger()->Information(
        Division, fmt::format("{}: closed, {} {}", self->UpgradeRequest->GetUri().Loggable(), code, message));
    Raise(Division, self->OnClosed, *self, code, message);
  };
  if (AutoPing) {
    _response->StartHeartbeat(engine::TimeSpan::FromMilliseconds(std::max(PingIntervalMs, 100)), SilenceLimit);
  }
  // Also reached if an OnOpen handler has called Close: the reader is still needed to receive the
  // server's confirmation.
  _response->StartReader();
}

void WebSocket::OnUpgradeFinished(const HttpResponsePtr& response) {
  const std::string reason = DescribeFailure(*UpgradeRequest, response.get());
  // The state is already Closed after Close on a connecting socket, after ClosedCallback and after
  // Fail, so the end is reported once.
  if (!reason.empty() && _state != WebSocketState::Closed) Fail(reason);
}

void WebSocket::Fail(const std::string& reason) {
  // Set before the handlers run, so that a Close call inside them does nothing.
  _state = WebSocketState::Closed;
  if (!OnError && !OnErrorText) HttpLibraryManager::GetLogger()->Error(Division, reason);
  Raise(Division, OnError, *this, UpgradeRequest->Exception);
  Raise(Division, OnErrorText, *this, reason);
}

// The null test covers Connecting; while Closing, CanSend decides.
bool WebSocket::IsOpen() const { return _state != WebSocketState::Closed && _response && _response->CanSend(); }
bool WebSocket::Send(std::string_view text) { return IsOpen() && _response->Send(FrameOpcode::Text, AsBytes(text)); }
bool WebSocket::Send(ByteView bytes) { return IsOpen() && _response->Send(FrameOpcode::Binary, bytes); }
int WebSocket::RoundTripAverage() const { return _response ? _response->RoundTripAverage() : 0; }
std::size_t WebSocket::QueuedBytes() const { return _response ? _response->QueuedBytes() : 0; }

void WebSocket::Close() {
  // A handler raised below may release the last other reference; this one keeps the object alive
  // until the method returns.
  const auto self = weak_from_this().lock();  // null in the destructor
  if (_state == WebSocketState::Open) {
    _state = WebSocketState::Closing;
    _response->Close(NormalClosure, "the client is done");
  } else if (_state == WebSocketState::Connecting) {
    // Set before Abort, so that OnUpgradeFinished does not report the abort as an error.
    _state = WebSocketState::Closed;
    if (_isOpenCalled) UpgradeRequest->Abort();
    Raise(Division, OnClosed, *this, NeverOpened, std::string());
  }
}

// Leaves _state alone until ClosedCallback sets it. Before the socket has opened this does
// nothing, whereas Close aborts the request.
void WebSocket::CloseWithCode(std::uint16_t code, std::string_view message) {
  if (IsOpen()) _response->Close(code, message);
}

}  // namespace net
