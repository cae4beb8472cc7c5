// How a request looks on the wire.
#include <fmt/format.h>

#include <algorithm>

#include "engine/base/clock.h"
#include "engine/base/encoding.h"
#include "net/http/authentication.h"
#include "net/http/cookie.h"
#include "net/http/cookie_jar.h"
#include "net/http/forms.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_proxy.h"
#include "net/http/http_request.h"
#include "net/http/protocol_factory.h"
#include "net/http/response_cache.h"
#include "net/io/buffered_streams.h"
#include "net/io/http_extensions.h"

namespace net {
namespace {

constexpr std::int64_t WriteBufferSize = HttpRequest::UploadChunkSize * 3 / 2;

void SetDefault(HttpRequest& request, std::string_view name, std::string value) {
  if (!request.HasHeader(name)) request.SetHeader(name, std::move(value));
}

std::string HostHeader(const Uri& uri) { return uri.Port() == 80 || uri.Port() == 443 ? uri.Host() : uri.Authority(); }

// Those of the request take the place of stored ones with the same name.
std::string CookieHeader(HttpRequest& request) {
  const Uri& uri = request.GetUri();
  std::vector<std::shared_ptr<Cookie>> cookies;
  if (request.CookiesEnabled) cookies = CookieJar::Get(uri);
  if (request.HasOwnOrigin()) {
    for (const auto& own : request.Cookies) {
      const auto stored = std::ranges::find_if(cookies, [&](const auto& cookie) { return cookie->Name == own->Name; });
      if (stored == cookies.end()) {
        cookies.push_back(own);
      } else {
        *stored = own;
      }
    }
  }

  std::string text;
  for (const auto& cookie : cookies) {
    if (cookie->SecureOnly && !ProtocolFactory::IsSecureScheme(uri)) continue;
    cookie->SetLastAccessTime(engine::Clock::UtcNow());
    text += (text.empty() ? "" : "; ") + cookie->ToString();
  }
  return text;
}

}  // namespace

std::string_view HttpRequest::MethodName() const {
  constexpr std::string_view Names[] = {"GET", "HEAD", "POST", "PUT", "DELETE", "PATCH", "OPTIONS", "TRACE"};
  return Names[static_cast<std::size_t>(MethodType)];
}

void HttpRequest::EnumerateHeaders(const HeaderEnumerationCallback& callback, bool callBeforeSend) {
  const net::Uri& uri = GetUri();
  const char* const connection = _isKeepAlive ? "keep-alive" : "close";
  SetDefault(*this, "Host", HostHeader(uri));
  SetDefault(*this, "Accept-Encoding", HasHeader("Range") ? "identity" : "gzip, deflate");  // no codec starts midway
  if (Proxy) SetDefault(*this, "Proxy-Connection", connection);
  SetDefault(*this, "Connection", connection);
  SetDefault(*this, "TE", "identity");
  SetDefault(*this, "User-Agent", "Cellarlight");

  const Bytes* const body = GetEntityBody();
  if (FormBase* const form = RawData ? nullptr : GetForm()) form->PrepareRequest(*this);
  SetDefault(*this, "Content-Length", std::to_string(body ? body->size() : 0));

  // Whoever sits behind a tunnel or TLS is not the proxy.
  if (!Proxy || Proxy->HasTunnel(uri) || ProtocolFactory::IsSecureScheme(uri)) {
    Headers.RemoveInAnyCase("Proxy-Authorization");
  } else if (Proxy->Credentials) {
    const std::string value = MakeAuthorization(*this, Proxy->Address, *Proxy->Credentials, false);
    if (!value.empty()) SetHeader("Proxy-Authorization", value);
  }
  if (Credentials && HasOwnOrigin()) {
    const std::string value = MakeAuthorization(*this, uri, *Credentials, false);
    if (!value.empty()) SetHeader("Authorization", value);
  }
  if (std::string cookies = CookieHeader(*this); !cookies.empty()) SetHeader("Cookie", std::move(cookies));

  if (callBeforeSend && OnBeforeHeaderSend) OnBeforeHeaderSend(*this);
  if (!callback) return;
  for (const auto& [name, values] : Headers) callback(name, values);
}

void HttpRequest::SendOutTo(Stream& stream) {
  const auto logger = HttpLibraryManager::GetLogger();
  const std::string target = Proxy ? Proxy->GetRequestPath(GetUri()) : GetUri().PathAndQuery();
  const std::string requestLine = fmt::format("{} {} HTTP/1.1", MethodName(), target);
  logger->Information("HttpRequest", fmt::format("{} {}", MethodName(), GetUri().Loggable()));

  BufferedWriteStream buffered(stream, WriteBufferSize);
  HttpExtensions::SendLineAsASCII(buffered, requestLine);

  // What is added now holds for this one sending: the next may go to another server, with other cookies.
  struct Restore {
    HeaderTable& table;
    HeaderTable own;
    ~Restore() { table = std::move(own); }
  } restore{Headers, Headers};
  if (MayUseCache()) ResponseCache::SetHeaders(*this);
  EnumerateHeaders(
      [&](const std::string& name, const std::vector<std::string>& values) {
        for (const std::string& value : values) {
          if (value.empty()) {
            logger->Warning("HttpRequest", fmt::format("the header {} has no value and is not sent", name));
            continue;
          }
          HttpExtensions::SendLineAsASCII(buffered, name + ": " + value);
          if (logger->IsVerbose()) {
            logger->Verbose("HttpRequest", fmt::format("{}: {}", name, HttpExtensions::Loggable(name, value)));
          }
        }
      },
      true);
  HasSentAuthorization = HasHeader("Authorization");
  HasSentProxyAuthorization = HasHeader("Proxy-Authorization");
  HttpExtensions::SendLineAsASCII(buffered, "");

  const Bytes* const body = GetEntityBody();
  Uploaded = 0;
  UploadLength = body ? static_cast<std::int64_t>(body->size()) : 0;
  for (ByteView rest = body ? ByteView(*body) : ByteView(); !rest.empty();) {
    const ByteView piece = rest.first(std::min<std::size_t>(rest.size(), UploadChunkSize));
    buffered.Write(piece);
    buffered.Flush();
    Uploaded += static_cast<std::int64_t>(piece.size());
    UploadProgressChanged = true;
    rest = rest.subspan(piece.size());
  }
  buffered.Flush();
}

}  // namespace net
