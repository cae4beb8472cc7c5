// Writes requests in their wire format.
#include <fmt/format.h>

#include <algorithm>

#include "engine/base/clock.h"
#include "net/http/cookie.h"
#include "net/http/cookie_jar.h"
#include "net/http/forms.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_proxy.h"
#include "net/http/protocol_factory.h"
#include "net/http/request_work.h"
#include "net/http/response_cache.h"
#include "net/io/buffered_streams.h"
#include "net/io/http_extensions.h"

namespace net {
namespace {

constexpr std::int64_t WriteBufferSize = RequestWork::UploadChunkSize;

void SetDefault(HttpRequest& request, std::string_view name, std::string value) {
  if (!request.HasHeader(name)) request.SetHeader(name, std::move(value));
}

std::string HostHeader(const Uri& uri) { return uri.Port() == 80 || uri.Port() == 443 ? uri.Host() : uri.Authority(); }

}  // namespace

std::string_view RequestWork::MethodName() const {
  // Indexed by the enumerator's value, so the order must match HttpMethod, and a new method needs
  // its name here. The views refer to literals and so outlive the call.
  constexpr std::string_view Names[] = {"GET", "HEAD", "POST", "PUT", "DELETE", "PATCH", "OPTIONS", "TRACE"};
  return Names[static_cast<std::size_t>(_request.MethodType)];
}

// Removes or replaces headers that were meant for the redirecting server.
void RequestWork::AdaptToRedirect() {
  // This is the table that SendOutTo restores afterwards, so a redirect back to the first server
  // finds the removed headers again. Host must be gone before EnumerateHeaders fills in its
  // defaults, because SetDefault would keep the old server's name.
  HeaderTable& headers = _request._headers;
  headers.RemoveInAnyCase("host");
  headers.RemoveInAnyCase("referer");
  if (!_referer.empty()) headers.Set("Referer", _referer);
  // Within the same origin, login and cookies still apply. Elsewhere the request's own secrets
  // must not follow; CookieHeader later adds the cookies stored for the new server.
  if (HasOwnOrigin()) return;
  for (const char* secret : {"authorization", "cookie", "x-auth-user", "x-auth-key"}) headers.RemoveInAnyCase(secret);
}

// Cookies of the request replace stored ones with the same name.
std::string RequestWork::CookieHeader() const {
  // Empty if no cookie applies; EnumerateHeaders then sets no Cookie header. Stored cookies a=1
  // and b=2, combined with the request's own b=3 and c=4, give a=1, b=3 and c=4.
  const Uri& uri = _request.GetUri();
  std::vector<std::shared_ptr<Cookie>> cookies;
  if (_request.CookiesEnabled) cookies = CookieJar::Get(uri);
  // The request's own cookies were given for the address first requested, so they are not sent
  // after a redirect elsewhere.
  if (HasOwnOrigin()) {
    for (const auto& own : _request.Cookies) {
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

// Completes the request's header table and then passes it to `callback`, which may be empty. The
// table itself is changed: SendOutTo restores it, a direct call does not. The order matters:
// outdated headers are removed, defaults fill the gaps, credentials and cookies are added, and the
// caller's callbacks run last, so their changes are still sent.
void RequestWork::EnumerateHeaders(const HeaderEnumerationCallback& callback, bool callBeforeSend) {
  HttpRequest& request = _request;
  const Uri& uri = request.GetUri();
  if (request.IsRedirected) AdaptToRedirect();
  const char* const connection = request.IsKeepAlive() ? "keep-alive" : "close";
  SetDefault(request, "Host", HostHeader(uri));
  SetDefault(request, "Accept-Encoding", request.HasHeader("Range") ? "identity" : "gzip, deflate");  // no partial gzip
  if (request.Proxy) SetDefault(request, "Proxy-Connection", connection);
  SetDefault(request, "Connection", connection);
  SetDefault(request, "TE", "identity");
  SetDefault(request, "User-Agent", "Cellarlight");

  // The body is needed before the headers are complete: its size becomes Content-Length, and
  // MakeAuthorization receives it. As in GetEntityBody, raw data takes precedence over a form, so
  // a form that is not sent cannot add headers.
  const ByteView body = GetEntityBody();
  if (FormBase* const form = request.RawData ? nullptr : GetForm()) form->PrepareRequest(request);
  SetDefault(request, "Content-Length", std::to_string(body.size()));

  const auto answer = [&](const char* header, Login& login, const Uri& server, const Credentials& credentials) {
    std::string value = login.MakeAuthorization(server, credentials, MethodName(), uri.PathAndQuery(), body);
    if (!value.empty()) request.SetHeader(header, std::move(value));
  };
  // Through a tunnel or TLS, this header would reach the server instead of the proxy and disclose
  // the proxy's credentials.
  if (!IsReadByProxy()) {
    request._headers.RemoveInAnyCase("Proxy-Authorization");
  } else if (request.Proxy->Credentials) {
    answer("Proxy-Authorization", ProxyLogin, request.Proxy->Address, *request.Proxy->Credentials);
  }
  if (request.Credentials && HasOwnOrigin()) answer("Authorization", _serverLogin, uri, *request.Credentials);
  if (std::string cookies = CookieHeader(); !cookies.empty()) request.SetHeader("Cookie", std::move(cookies));

  if (callBeforeSend) request.OnBeforeHeaderSend.ForEach([&](const auto& callback) { callback(request); });
  if (!callback) return;
  for (const auto& [name, values] : request.Headers()) callback(name, values);
}

// Builds the form once and then returns the same object, so that the headers from PrepareRequest
// and the bytes from GetData belong together. Null if there are no fields. RawData is not
// considered here, so callers check it first.
FormBase* RequestWork::GetForm() {
  const auto& fields = _request.FieldCollector;
  if (!fields) return nullptr;
  if (_form) return _form.get();
  switch (_request.FormUsage) {
    case FormUsage::Automatic:
      if (fields->NeedsMultipart()) {
        _form = std::make_shared<MultipartForm>(fields);
      } else {
        _form = std::make_shared<UrlEncodedForm>(fields);
      }
      break;
    case FormUsage::UrlEncoded:
      _form = std::make_shared<UrlEncodedForm>(fields);
      break;
    case FormUsage::Multipart:
      _form = std::make_shared<MultipartForm>(fields);
      break;
    case FormUsage::Json:
      _form = std::make_shared<JsonForm>(fields);
      break;
    default:
      throw engine::ArgumentError(fmt::format("unknown kind of form {}", static_cast<int>(_request.FormUsage)));
  }
  return _form.get();
}

ByteView RequestWork::GetEntityBody() {
  if (_request.RawData) return *_request.RawData;
  if (!_request.FieldCollector || _request.FieldCollector->IsEmpty()) return {};
  return AsBytes(GetForm()->GetData());
}

void RequestWork::SendOutTo(Stream& stream) {
  HttpRequest& request = _request;
  const Uri& uri = request.GetUri();
  const auto logger = HttpLibraryManager::GetLogger();
  const std::string target = request.Proxy ? request.Proxy->GetRequestPath(uri) : uri.PathAndQuery();
  const std::string requestLine = fmt::format("{} {} HTTP/1.1", MethodName(), target);
  logger->Information("HttpRequest", fmt::format("{} {}", MethodName(), uri.Loggable()));

  BufferedWriteStream buffered(stream, WriteBufferSize);
  HttpExtensions::WriteLine(buffered, requestLine);

  // Headers added below apply only to this attempt: the next may go to another server, with other cookies.
  struct Restore {
    HeaderTable& table;
    HeaderTable own;
    ~Restore() { table = std::move(own); }
  } restore{request._headers, request._headers};
  // Must come after the copy above: SetHeaders removes the caller's own validators, and they
  // return when this attempt ends, even if it fails.
  if (MayUseCache()) ResponseCache::SetHeaders(request);
  EnumerateHeaders(
      [&](const std::string& name, const std::vector<std::string>& values) {
        for (const std::string& value : values) {
          if (value.empty()) {
            logger->Warning("HttpRequest", fmt::format("the header {} has no value and was not sent", name));
            continue;
          }
          HttpExtensions::WriteLine(buffered, name + ": " + value);
          if (logger->IsVerbose()) {
            logger->Verbose("HttpRequest", fmt::format("{}: {}", name, HttpExtensions::Loggable(name, value)));
          }
        }
      },
      true);
  HttpExtensions::WriteLine(buffered, "");

  ByteView rest = GetEntityBody();
  request.Uploaded = 0;
  request.UploadLength = static_cast<std::int64_t>(rest.size());
  // Each piece is flushed before it is counted, so Uploaded does not run ahead of what the stream
  // was given. A body of 150000 bytes goes out as 65536, 65536 and 18928 bytes, with progress
  // reported after each.
  while (!rest.empty()) {
    const ByteView piece = rest.first(std::min<std::size_t>(rest.size(), UploadChunkSize));
    buffered.Write(piece);
    buffered.Flush();
    request.Uploaded += static_cast<std::int64_t>(piece.size());
    UploadProgressChanged = true;
    rest = rest.subspan(piece.size());
  }
  // Needed for a request without a body, whose headers may still be in the buffer.
  buffered.Flush();
}

}  // namespace net
