// An HTTP request: its target, content and options, and, once it has ended, its outcome.
//
//   auto request = std::make_shared<HttpRequest>(Uri("https://a.test/"));
//   request->Callback = [](HttpRequest& ended, const HttpResponsePtr& response) {
//     const std::string failure = DescribeFailure(ended, response);
//     Show(failure.empty() ? response->GetDataAsText() : failure);
//   };
//   request->Send();
//
// The callback runs on the thread that pumps the library's updates, and may send, abort or change any request. Of
// several callbacks, only the last may send its own request again: the others would find the outcome gone. From Send
// until a final state, the request belongs to the library: callers may only read its state and counters, or abort it.
#pragma once

#include <any>
#include <atomic>
#include <mutex>
#include <optional>

#include "engine/base/date_time.h"
#include "net/http/event.h"
#include "net/http/header_table.h"
#include "net/http/types.h"
#include "net/io/bytes.h"
#include "net/io/uri.h"

namespace net {

class RequestWork;

class HttpRequest : public std::enable_shared_from_this<HttpRequest> {
 public:
  explicit HttpRequest(net::Uri uri, HttpCallbackA callback = {});            // a GET
  HttpRequest(net::Uri uri, HttpMethod method, HttpCallbackA callback = {});  // only GET requests are cached
  HttpRequest(net::Uri uri, HttpMethod method, bool isKeepAlive, bool disableCache, HttpCallbackA callback);
  ~HttpRequest();
  HttpRequest(const HttpRequest&) = delete;

  HttpRequestPtr Send();
  void Abort();  // throws if the library is busy for 100 ms; the request then continues
  bool MoveNext() const { return State() < RequestState::Finished; }  // for polling

  // Throws ArgumentError for a name or value that could inject another header. Names are case-sensitive, except in
  // HasHeader. The library adds its own headers only where they are missing.
  void SetHeader(std::string_view name, std::string value);
  void AddHeader(std::string_view name, std::string value);
  bool HasHeader(std::string_view name) const { return _headers.HasInAnyCase(name); }
  bool RemoveHeader(std::string_view name) { return _headers.Remove(name); }
  void SetRangeHeader(std::int64_t start);  // requests the bytes from `start` to the end
  const HeaderTable& Headers() const { return _headers; }

  // Adds a form field; see forms.h for adding files. Supports every encoding known to the system, but only multipart
  // forms use it: the others are always UTF-8.
  void AddField(std::string name, std::string value, std::string_view encoding = "utf-8");
  std::shared_ptr<FormBase> FieldCollector;  // null before the first field

  // These four throw while the request is being processed.
  void SetKeepAlive(bool isKeepAlive);
  void SetDisableCache(bool disableCache);
  void SetUseStreaming(bool useStreaming);  // the body arrives in fragments, see HttpResponse::GetStreamedFragments
  void SetStreamFragmentSize(int bytes);
  bool IsKeepAlive() const { return _isKeepAlive; }
  bool DisableCache() const { return _disableCache; }
  bool UseStreaming() const { return _useStreaming; }
  int StreamFragmentSize() const { return _streamFragmentSize; }

  // Options. Most default to the library's settings.
  net::Uri Uri;
  HttpMethod MethodType;         // when changed, DisableRetry may need to change as well: the constructor derives it
  std::optional<Bytes> RawData;  // sent unchanged, instead of form fields
  net::FormUsage FormUsage = net::FormUsage::Automatic;
  Event<HttpCallbackA> Callback;  // for streamed bodies, also called for each batch
  Event<HttpCallbackA> OnUpgraded;
  Event<DownloadProgressCallback> OnDownloadProgress;
  Event<UploadProgressCallback> OnUploadProgress;
  // These two are called on a worker thread.
  Event<BeforeRedirectionCallback> OnBeforeRedirection;  // if one returns false, the redirecting response is kept
  Event<BeforeHeaderSendCallback> OnBeforeHeaderSend;    // headers set here apply only to this attempt
  int MaxFragmentQueueLength = 10;
  int MaxRedirects = INT32_MAX;
  int Priority = 0;           // lower values are sent first
  bool WaitsForNews = false;  // a long poll: does not count towards the server's connection limit
  bool DisableRetry;          // otherwise it is resent if its connection was lost before the response; false for a GET
  bool CookiesEnabled;
  bool MinimizeTcpLatency;
  bool ReadByteByByte = true;  // a tunnel response without a length ends with the data available
  engine::TimeSpan ConnectTimeout;

  // From the end of connecting to the complete response, including redirects. For a streamed body it instead limits
  // each pause, unless EnableTimeoutForStreaming is set. A queued request also times out if none of the server's
  // connections becomes free for this long, unless it is streamed. TimeSpan::Max() means no limit.
  engine::TimeSpan Timeout;
  bool EnableTimeoutForStreaming = false;

  std::shared_ptr<net::Credentials> Credentials;
  std::shared_ptr<net::Proxy> Proxy;
  std::vector<std::shared_ptr<Cookie>> Cookies;  // sent even without CookiesEnabled; override stored ones by name
  SupportedProtocol ProtocolHandler = SupportedProtocol::Unknown;
  std::any Tag;

  // TLS. With UseTlsLibrary, CertificateVerifier (by default, a DefaultCertificateVerifier) checks the server.
  // Otherwise the CertificateValidation handlers do, and the last one decides; without handlers, the system's trust
  // store is used. A request with handlers opens its own connection, which makes short pages many times slower: prefer
  // a verifier.
  bool UseTlsLibrary;
  std::shared_ptr<net::CertificateVerifier> CertificateVerifier;
  Event<CertificateValidationCallback> CertificateValidation;
  std::shared_ptr<net::ClientCredentialsProvider> ClientCredentialsProvider;
  std::vector<std::string> ServerNames;  // announced instead of the host

  // The outcome. Read-only for callers.
  RequestState State() const { return _state; }
  HttpResponsePtr Response() const;
  HttpResponsePtr ProxyResponse;  // the proxy's response to opening the tunnel
  std::exception_ptr Exception;   // null if the request was aborted or timed out
  std::atomic<bool> IsRedirected = false;
  net::Uri RedirectUri;
  std::atomic<int> RedirectCount = 0;
  const net::Uri& GetUri() const { return IsRedirected ? RedirectUri : Uri; }  // the current target

  std::atomic<std::int64_t> Downloaded = 0;
  std::atomic<std::int64_t> DownloadLength = 0;
  std::atomic<std::int64_t> Uploaded = 0;
  std::atomic<std::int64_t> UploadLength = 0;

  RequestWork& Work() { return *_work; }  // internal to the library

 private:
  friend class RequestWork;

  void CheckIsNotProcessing() const;

  HeaderTable _headers;
  std::atomic<RequestState> _state = RequestState::Initial;
  mutable std::mutex _responseLock;
  ResponseReaderPtr _response;
  bool _isKeepAlive;
  bool _disableCache;
  bool _useStreaming = false;
  int _streamFragmentSize = 4096;
  const std::unique_ptr<RequestWork> _work;
};

// Describes to the user why a request failed; empty if it succeeded. Error pages count as failures.
std::string DescribeFailure(const HttpRequest& request, const HttpResponsePtr& response);

}  // namespace net
