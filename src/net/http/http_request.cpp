/*
 * Holds the options of a request, checks changes to them, and passes the request to the library to
 * be sent or aborted. The constructors fill the options from the defaults in HttpLibraryManager,
 * and the progress of the request lives in its RequestWork, which supplies the response and
 * receives the state on an abort. Setters of options that matter during processing refuse to act
 * in that state. DescribeFailure turns the final state into text for people.
 */
#include "net/http/http_request.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/errors.h"
#include "net/http/forms.h"
#include "net/http/http_connection_base.h"
#include "net/http/http_library_manager.h"
#include "net/http/request_work.h"
#include "net/http/response_reader.h"
#include "net/io/http_extensions.h"

namespace net {
namespace {

// An empty value is allowed, but not sent.
void CheckHeader(std::string_view name, std::string_view value) {
  constexpr std::string_view Separators = "()<>@,;:\\\"/[]?={} ";
  // The name must consist of token characters, so "X Y" fails because of its space. Values are
  // checked less strictly, since only a line break or a null character could end the header early.
  const auto isUnfit = [&](char c) { return HttpExtensions::IsControl(c) || Separators.find(c) != Separators.npos; };
  if (name.empty() || std::ranges::any_of(name, isUnfit)) {
    throw engine::ArgumentError(fmt::format("\"{}\" is not a valid header name", name));
  }
  // The explicit length 3 keeps the null character in the set; a view made from the bare literal
  // would stop before it.
  if (value.find_first_of(std::string_view("\r\n\0", 3)) != value.npos) {
    throw engine::ArgumentError(fmt::format("the value of the header \"{}\" contains a line break", name));
  }
}

}  // namespace

HttpRequest::HttpRequest(net::Uri uri, HttpCallbackA callback)
    : HttpRequest(std::move(uri), HttpMethod::Get, std::move(callback)) {}

// Any method but GET disables the cache, even where the library's default allows it.
HttpRequest::HttpRequest(net::Uri uri, HttpMethod method, HttpCallbackA callback)
    : HttpRequest(std::move(uri), method, HttpLibraryManager::KeepAliveByDefault,
                  HttpLibraryManager::CachingDisabledByDefault || method != HttpMethod::Get, std::move(callback)) {}

// Defaults are read once, here, so assigning a new one later does not change existing requests.
// Retries start out disabled for anything but GET, as repeating such a request could repeat its
// effect. RequestWork receives the request before the body below has run, so its constructor
// cannot count on Callback or CertificateValidation.
HttpRequest::HttpRequest(net::Uri uri, HttpMethod method, bool isKeepAlive, bool disableCache, HttpCallbackA callback)
    : Uri(std::move(uri)),
      MethodType(method),
      DisableRetry(method != HttpMethod::Get),
      CookiesEnabled(HttpLibraryManager::CookiesEnabled),
      MinimizeTcpLatency(HttpLibraryManager::MinimizeTcpLatencyByDefault),
      ConnectTimeout(HttpLibraryManager::ConnectTimeout),
      Timeout(HttpLibraryManager::RequestTimeout),
      Proxy(HttpLibraryManager::DefaultProxy()),
      UseTlsLibrary(HttpLibraryManager::UseTlsLibraryByDefault),
      CertificateVerifier(HttpLibraryManager::DefaultRequestCertificateVerifier()),
      ClientCredentialsProvider(HttpLibraryManager::DefaultClientCredentialsProvider()),
      _isKeepAlive(isKeepAlive),
      _disableCache(disableCache),
      _work(std::make_unique<RequestWork>(*this)) {
  Callback = std::move(callback);
  CertificateValidation = HttpLibraryManager::DefaultCertificateValidator();
}

// Defined here because std::unique_ptr needs the complete RequestWork type to delete it.
HttpRequest::~HttpRequest() = default;

HttpRequestPtr HttpRequest::Send() {
  // For a request that no shared_ptr owns, lock() gives null, which allows a clearer error than
  // std::bad_weak_ptr.
  const HttpRequestPtr self = weak_from_this().lock();
  if (!self) throw engine::ArgumentError("a request must be created with std::make_shared");
  HttpLibraryManager::SendRequest(self);
  return self;
}

void HttpRequest::Abort() {
  // Keeps the request alive until the end, even if the queue or a connection drops its reference
  // meanwhile.
  const HttpRequestPtr self = shared_from_this();
  // Waits at most 100 ms. On a timeout the exception leaves the request as it was, so the caller
  // can try again.
  std::unique_lock guard(HttpLibraryManager::Locker(), std::chrono::milliseconds(100));
  if (!guard) throw engine::TimeoutError("the request was not aborted: the library is busy");

  const auto logger = HttpLibraryManager::GetLogger();
  // Depends on the order of RequestState: the values after Processing must be the ones in which a
  // request has ended.
  if (State() > RequestState::Processing) {
    logger->Warning("HttpRequest", fmt::format("{}: nothing to abort, the request has ended", GetUri().Loggable()));
    return;
  }
  // A request resent by its own callback is in the queue, although its last connection still refers to it.
  const bool wasQueued = HttpLibraryManager::RemoveFromQueue(*this);
  const auto connection = wasQueued ? nullptr : HttpLibraryManager::FindConnectionForRequest(*this);
  // The connection takes over the abort from here, so the state and callback below are left alone.
  if (connection) return connection->Abort(ConnectionState::AbortRequested);
  if (!wasQueued) {
    logger->Warning("HttpRequest",
                    fmt::format("{}: aborted, although no connection was processing it", GetUri().Loggable()));
  }
  // The state comes first so that the callback finds the request already aborted.
  _work->SetState(RequestState::Aborted);
  _work->CallCallback();
}

void HttpRequest::SetHeader(std::string_view name, std::string value) {
  // Throws before the headers are touched, so a rejected value leaves the earlier one in place.
  CheckHeader(name, value);
  _headers.Set(name, std::move(value));
}

void HttpRequest::AddHeader(std::string_view name, std::string value) {
  CheckHeader(name, value);
  _headers.Add(name, std::move(value));
}

// A start of 500 gives "bytes=500-", which asks for everything from that offset to the end. A
// Range header set earlier is replaced.
void HttpRequest::SetRangeHeader(std::int64_t start) { SetHeader("Range", fmt::format("bytes={}-", start)); }

void HttpRequest::AddField(std::string name, std::string value, std::string_view encoding) {
  // Created with the first field; a collector that is already present is kept and extended.
  if (!FieldCollector) FieldCollector = std::make_shared<FormBase>();
  FieldCollector->AddField(std::move(name), std::move(value), encoding);
}

void HttpRequest::CheckIsNotProcessing() const {
  if (State() == RequestState::Processing) {
    throw engine::InvalidOperationError("this option of a request cannot change while it is being processed");
  }
}

void HttpRequest::SetKeepAlive(bool isKeepAlive) {
  CheckIsNotProcessing();
  _isKeepAlive = isKeepAlive;
}

void HttpRequest::SetDisableCache(bool disableCache) {
  CheckIsNotProcessing();
  _disableCache = disableCache;
}

void HttpRequest::SetUseStreaming(bool useStreaming) {
  CheckIsNotProcessing();
  _useStreaming = useStreaming;
}

void HttpRequest::SetStreamFragmentSize(int bytes) {
  CheckIsNotProcessing();
  // Zero is refused along with negative sizes, and the old size then remains.
  if (bytes <= 0) throw engine::OutOfRangeError(fmt::format("fragments cannot have {} bytes", bytes));
  _streamFragmentSize = bytes;
}

HttpResponsePtr HttpRequest::Response() const { return _work->Response(); }

// The response may be null except in the Finished state, where it is dereferenced. An empty result
// means success.
std::string DescribeFailure(const HttpRequest& request, const HttpResponsePtr& response) {
  switch (request.State()) {
    case RequestState::Finished:
      return response->IsSuccess() ? "" : response->Describe();
    case RequestState::Error:
      return request.Exception ? engine::Describe(request.Exception) : "for an unknown reason";
    case RequestState::ConnectionTimedOut:
      return "the server could not be reached in time" +
             (request.Exception ? ": " + engine::Describe(request.Exception) : "");
    case RequestState::TimedOut:
      // Checked before the redirects: with 300 of 1000 bytes uploaded, the upload is blamed even
      // after a redirect. Without a payload, equal counts skip this case.
      if (request.Uploaded < request.UploadLength) return "the request could not be sent in time";
      if (request.RedirectCount > 0)
        return fmt::format("no response in time after {} redirects", request.RedirectCount.load());
      return "the server did not respond in time";
    // Every state not named above ends up here, even Processing, so the text is only meaningful
    // once the request has ended.
    default:
      return "the request was aborted";
  }
}

}  // namespace net
