/*
 * Decides whether a request passes through the proxy in a tunnel or is forwarded plainly, and
 * opens the tunnel with a CONNECT exchange. Connect and GetRequestPath both rely on HasTunnel, so
 * the request line fits the way the connection was prepared. After a 407 response, Connect hands
 * the challenge to the login kept in the request's RequestWork and returns false; the next call,
 * on a new stream, asks that login for the authorization.
 */
#include "net/http/http_proxy.h"

#include <fmt/format.h>

#include "engine/base/errors.h"
#include "net/http/http_library_manager.h"
#include "net/http/protocol_factory.h"
#include "net/http/request_work.h"
#include "net/http/response_reader.h"
#include "net/io/buffered_streams.h"
#include "net/io/http_extensions.h"

namespace net {

Proxy::Proxy(Uri address, std::shared_ptr<net::Credentials> credentials)
    : Address(std::move(address)), Credentials(std::move(credentials)) {}

HttpProxy::HttpProxy(Uri address, std::shared_ptr<net::Credentials> credentials, bool isTransparent, bool sendWholeUri,
                     bool nonTransparentForHttps)
    : Proxy(std::move(address), std::move(credentials)),
      IsTransparent(isTransparent),
      SendWholeUri(sendWholeUri),
      NonTransparentForHttps(nonTransparentForHttps) {}

bool HttpProxy::HasTunnel(const Uri& target) const {
  // If IsTransparent is false, every target gets a tunnel and the other flag is irrelevant. If
  // both flags are true, an https target gets one and a plain http target does not.
  return !IsTransparent || (NonTransparentForHttps && ProtocolFactory::IsSecureScheme(target));
}

// A tunnel leads to the server itself, which expects the short form.
std::string HttpProxy::GetRequestPath(const Uri& target) const {
  // The scheme still matters without a tunnel: with IsTransparent true and NonTransparentForHttps
  // false, a secure target has none, yet keeps the short form.
  const bool isWhole = SendWholeUri && !HasTunnel(target) && !ProtocolFactory::IsSecureScheme(target);
  return isWhole ? target.Origin() + target.PathAndQuery() : target.PathAndQuery();
}

bool HttpProxy::Connect(const std::shared_ptr<Stream>& stream, const HttpRequestPtr& request) {
  if (Address.Scheme() != "http" && Address.Scheme() != "https") {
    throw engine::ArgumentError(
        fmt::format("the address of the proxy, {}, begins with neither http:// nor https://", Address.Loggable()));
  }
  if (!HasTunnel(request->GetUri())) return true;

  Login& login = request->Work().ProxyLogin;
  SendConnect(*stream, *request);
  // Unbuffered, because anything after the head of a successful response belongs to the tunnel.
  const auto response = std::make_shared<ResponseReader>(request, stream, false, false);
  if (!response->Receive(-1, false)) throw engine::IoError("the proxy closed the connection without a response");
  // Stored before the status is examined, so the proxy's response stays available on the request
  // after a refusal too.
  request->ProxyResponse = response;
  if (response->IsSuccess()) {
    login.Confirm();
    return true;
  }

  response->ReadPayload();
  response->Dispose();
  const std::string answer = "the proxy responded with " + response->Describe();
  // Only 407 can lead to another attempt; a 502, for example, ends here with an exception.
  if (response->StatusCode != 407) throw engine::IoError(answer);
  if (!login.AcceptChallenge(response->GetHeaderValues("proxy-authenticate"), Credentials.get())) {
    throw engine::IoError("the proxy denied access: " + answer);
  }
  return false;
}

void HttpProxy::SendConnect(Stream& stream, HttpRequest& request) const {
  const Uri& uri = request.GetUri();
  const std::string target = fmt::format("{}:{}", uri.Host(), uri.Port());
  // Computed for CONNECT and host:port, because that is the request the proxy sees, not the one
  // inside the tunnel.
  const std::string authorization =
      Credentials ? request.Work().ProxyLogin.MakeAuthorization(Address, *Credentials, "CONNECT", target, {}) : "";
  HttpLibraryManager::GetLogger()->Information("HttpProxy", "CONNECT " + target);

  BufferedWriteStream buffered(stream, RequestWork::UploadChunkSize);
  HttpExtensions::WriteLine(buffered, fmt::format("CONNECT {} HTTP/1.1", target));
  HttpExtensions::WriteLine(buffered, "Proxy-Connection: keep-alive");
  HttpExtensions::WriteLine(buffered, "Connection: keep-alive");
  HttpExtensions::WriteLine(buffered, "Host: " + target);
  if (!authorization.empty()) HttpExtensions::WriteLine(buffered, "Proxy-Authorization: " + authorization);
  HttpExtensions::WriteLine(buffered, "");
  // Without this, the head could remain in the buffer while Connect waits for a response.
  buffered.Flush();
}

}  // namespace net
