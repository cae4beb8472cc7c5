#include "net/http/request_work.h"

#include <fmt/format.h>

#include "engine/base/clock.h"
#include "engine/base/text.h"
#include "engine/crypto/crypto.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_proxy.h"
#include "net/http/protocol_factory.h"
#include "net/http/response_reader.h"
#include "net/io/http_extensions.h"

namespace net {
namespace {

constexpr double Never = std::numeric_limits<double>::infinity();

// Other servers receive only the origin of the referring page. A server without TLS receives nothing if that page used
// TLS.
std::string RefererFor(const Uri& from, const Uri& to) {
  if (ProtocolFactory::IsSecureScheme(from) && !ProtocolFactory::IsSecureScheme(to)) return "";
  return from.Origin() + (from.Origin() == to.Origin() ? from.PathAndQuery() : "/");
}

void CallGuarded(const Event<HttpCallbackA>& event, HttpRequest& request, const char* failure) {
  if (!event) return;
  const HttpRequestPtr self = request.shared_from_this();
  const HttpResponsePtr response = request.Response();  // a callback may send the request again
  event.ForEach([&](const HttpCallbackA& callback) {
    try {
      callback(request, response);
    } catch (...) {
      HttpLibraryManager::GetLogger()->Exception("HttpRequest", request.GetUri().Loggable() + ": " + failure,
                                                 std::current_exception());
    }
  });
}

}  // namespace

void RequestWork::ForgetOutcome() {
  _request.Exception = nullptr;
  SetResponse(nullptr);
  _request.IsRedirected = false;
  _request.RedirectCount = 0;
  _request.Downloaded = _request.DownloadLength = _request.Uploaded = _request.UploadLength = 0;
}

void RequestWork::Begin() {
  _request.ProxyResponse = nullptr;
  _form = nullptr;
  _referer.clear();
  _serverLogin = Login(Login::With::Server);
  ProxyLogin = Login(Login::With::Proxy);
  _startTime = Never;
}

ResponseReaderPtr RequestWork::Response() const {
  const std::lock_guard guard(_request._responseLock);
  return _request._response;
}

void RequestWork::SetResponse(ResponseReaderPtr response) {
  const std::lock_guard guard(_request._responseLock);
  _request._response.swap(response);
}

void RequestWork::RedirectTo(Uri target) {
  StartClock();  // even if the redirect came from the cache
  _referer = RefererFor(_request.GetUri(), target);
  _serverLogin = Login(Login::With::Server);
  _form = nullptr;  // OnBeforeRedirection may have replaced the fields
  _request.RedirectUri = std::move(target);
  _request.IsRedirected = true;
}

void RequestWork::FinishStreaming() {
  const ResponseReaderPtr response = Response();
  if (response && response->IsStreamed) response->FinishStreaming();
}

void RequestWork::Dispose() {
  const ResponseReaderPtr response = Response();
  if (response && !HasWorker) response->Dispose();
}

void RequestWork::CallCallback() { CallGuarded(_request.Callback, _request, "the callback failed"); }

void RequestWork::CallOnUpgraded() {
  const ResponseReaderPtr response = Response();
  if (!response || !response->IsUpgraded) return;
  CallGuarded(_request.OnUpgraded, _request, "the upgrade callback failed");
}

bool RequestWork::CallOnBeforeRedirection(HttpResponse& response, const Uri& target) {
  bool isAllowed = true;
  _request.OnBeforeRedirection.ForEach(
      [&](const auto& callback) { isAllowed = isAllowed && callback(_request, response, target); });
  return isAllowed;
}

bool RequestWork::CallCertificateValidation(const CertificateChain& chain, bool isTrustedBySystem) {
  bool isValid = isTrustedBySystem;
  _request.CertificateValidation.ForEach([&](const auto& validate) { isValid = validate(_request, chain); });
  return isValid;
}

void RequestWork::StartClock() {
  if (_startTime == Never) _startTime = engine::Clock::SteadySeconds();
}

engine::TimeSpan RequestWork::ProcessingTime() const {
  return engine::TimeSpan::FromSeconds(engine::Clock::SteadySeconds() - _startTime);
}

bool RequestWork::IsOverdue() {
  const ResponseReaderPtr response = Response();
  if (response && response->IsStreamed && !_request.EnableTimeoutForStreaming) {
    const std::int64_t downloaded = _request.Downloaded;
    const bool hasMoved = std::exchange(_seenDownload, downloaded) != downloaded;
    const bool waitsForCaller = response->HasFullFragmentQueue();
    if (hasMoved || waitsForCaller) _startTime = engine::Clock::SteadySeconds();
  }
  return ProcessingTime() > _request.Timeout;
}

bool RequestWork::CanAnswerChallenge(const HttpResponse& response) {
  const bool isFromProxy = IsReadByProxy();
  if (response.StatusCode == 407) {
    return isFromProxy && ProxyLogin.AcceptChallenge(response.GetHeaderValues("proxy-authenticate"),
                                                     _request.Proxy->Credentials.get());
  }
  if (isFromProxy) ProxyLogin.Confirm();
  if (response.StatusCode == 401) {
    return HasOwnOrigin() &&
           _serverLogin.AcceptChallenge(response.GetHeaderValues("www-authenticate"), _request.Credentials.get());
  }
  _serverLogin.Confirm();
  return false;
}

SupportedProtocol RequestWork::Protocol() const {
  return _request.ProtocolHandler != SupportedProtocol::Unknown
             ? _request.ProtocolHandler
             : ProtocolFactory::GetProtocolFromUri(_request.GetUri());
}

bool RequestWork::WaitsForNews() const { return _request.WaitsForNews || Protocol() != SupportedProtocol::Http; }

bool RequestWork::MayUseCache() const {
  return !_request.DisableCache() && _request.MethodType == HttpMethod::Get && !_request.HasHeader("Range") &&
         !_request.GetUri().IsFile();
}

std::optional<std::string> RequestWork::AskerOf(const HttpResponse& response) const {
  const auto own = [&](std::string_view field) {
    std::string said;
    for (const auto& [name, values] : _request.Headers()) {
      if (!HttpExtensions::EqualsIgnoreCase(name, field)) continue;
      for (const std::string& value : values) said += fmt::format("{}: {}\n", field, value);
    }
    return said;
  };
  if (!own("authorization").empty()) return std::nullopt;
  std::string asker = _request.Credentials && HasOwnOrigin() ? _request.Credentials->UserName + "\n" : "";
  // Other requests may not trust the server that this one accepts.
  const bool hasOwnTrust = _request.UseTlsLibrary
                               ? _request.CertificateVerifier != HttpLibraryManager::DefaultRequestCertificateVerifier()
                               : bool(_request.CertificateValidation);
  if (hasOwnTrust) asker += "with its own trust\n";
  const auto* const vary = response.GetHeaderValues("vary");
  const std::string fields = vary ? fmt::format("{}", fmt::join(*vary, ",")) : "";
  for (const std::string_view part : engine::Split(fields, ',')) {
    const std::string field = HttpExtensions::ToLower(HttpExtensions::Trim(part));
    if (field.empty()) continue;
    // The cookies may differ next time, and changes made by OnBeforeHeaderSend are not visible here.
    if (field == "*" || field == "cookie" || _request.OnBeforeHeaderSend) return std::nullopt;
    asker += own(field);
  }
  return asker.empty() ? "" : engine::ToHex(engine::Hash(engine::HashKind::Sha256, asker));
}

bool RequestWork::IsReadByProxy() const {
  const Uri& uri = _request.GetUri();
  return _request.Proxy && !_request.Proxy->HasTunnel(uri) && !ProtocolFactory::IsSecureScheme(uri);
}

}  // namespace net
