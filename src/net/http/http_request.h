// One request: where it goes, what it carries, how it may be answered, and, once it has ended, its outcome.
//
//   auto request = std::make_shared<HttpRequest>(Uri("https://a.test/"));
//   request->Callback = [](HttpRequest& ended, const HttpResponsePtr& response) {
//     const std::string failure = DescribeFailure(ended, response);
//     Show(failure.empty() ? response->GetDataAsText() : failure);
//   };
//   request->Send();
//
// The callback runs on the thread that pumps the library's updates, and may send, abort or change anything. From Send
// until a final state the request belongs to the library: callers only read its state and counters, and may abort it.
#pragma once

#include <any>
#include <atomic>
#include <mutex>
#include <optional>

#include "engine/base/date_time.h"
#include "net/http/header_table.h"
#include "net/http/types.h"
#include "net/io/bytes.h"
#include "net/io/uri.h"

namespace net {

class RequestWork;

class HttpRequest : public std::enable_shared_from_this<HttpRequest> {
 public:
  explicit HttpRequest(net::Uri uri, HttpCallbackA callback = {});            // a GET
  HttpRequest(net::Uri uri, HttpMethod method, HttpCallbackA callback = {});  // only a GET may be cached
  HttpRequest(net::Uri uri, HttpMethod method, bool isKeepAlive, bool disableCache, HttpCallbackA callback);
  ~HttpRequest();
  HttpRequest(const HttpRequest&) = delete;

  HttpRequestPtr Send();
  void Abort();  // throws when the library is busy for 100 ms; the request then goes on
  bool MoveNext() const { return State() < RequestState::Finished; }  // for tasks that wait by polling

  // A name or value that would break out of its line throws an ArgumentError. Names are compared exactly.
  void SetHeader(std::string_view name, std::string value);
  void AddHeader(std::string_view name, std::string value);
  bool HasHeader(std::string_view name) const { return _headers.Find(name); }
  bool RemoveHeader(std::string_view name) { return _headers.Remove(name); }
  void SetRangeHeader(std::int64_t start);  // asks for the bytes from there to the end
  const HeaderTable& Headers() const { return _headers; }

  // A field of a form; forms.h tells how files go with them. Any encoding that the system knows by name will do. It
  // shows in multipart forms alone, for the others are UTF-8.
  void AddField(std::string name, std::string value, std::string_view encoding = "utf-8");
  std::shared_ptr<FormBase> FieldCollector;  // none before the first field

  // These four refuse a change while the request is being processed.
  void SetKeepAlive(bool isKeepAlive);
  void SetDisableCache(bool disableCache);
  void SetUseStreaming(bool useStreaming);  // the body comes in fragments, see HttpResponse::GetStreamedFragments
  void SetStreamFragmentSize(int bytes);
  bool IsKeepAlive() const { return _isKeepAlive; }
  bool DisableCache() const { return _disableCache; }
  bool UseStreaming() const { return _useStreaming; }
  int StreamFragmentSize() const { return _streamFragmentSize; }

  // Options. New requests take most of them from the library's settings.
  net::Uri Uri;
  HttpMethod MethodType;         // the constructor sets DisableRetry by it: who changes one sets the other
  std::optional<Bytes> RawData;  // sent as it is, in place of form fields
  net::FormUsage FormUsage = net::FormUsage::Automatic;
  HttpCallbackA Callback;  // also called for each batch of a streamed body
  HttpCallbackA OnUpgraded;
  DownloadProgressCallback OnDownloadProgress;
  UploadProgressCallback OnUploadProgress;
  BeforeRedirectionCallback OnBeforeRedirection;  // on a worker thread; false keeps the redirecting response
  BeforeHeaderSendCallback OnBeforeHeaderSend;    // on a worker thread; headers that it sets go out this once
  int MaxFragmentQueueLength = 10;
  int MaxRedirects = INT32_MAX;
  int Priority = 0;           // of waiting requests the lowest goes first
  bool WaitsForNews = false;  // the server may answer late: others need not wait for this one, nor it for them
  bool DisableRetry;          // else it is sent again when its connection was lost before the answer, as a GET is
  bool CookiesEnabled;
  bool MinimizeTcpLatency;
  bool ReadByteByByte = true;  // a tunnel's answer without a length ends with the data that waits
  engine::TimeSpan ConnectTimeout;

  // From the end of connecting to the complete response, with all redirects. A streamed body may take longer, as long
  // as it does not pause for so long, unless EnableTimeoutForStreaming. What waits in the queue ends as well when none
  // of the server's connections comes free for so long; a streamed one is patient. TimeSpan::Max() is no limit.
  engine::TimeSpan Timeout;
  bool EnableTimeoutForStreaming = false;

  std::shared_ptr<net::Credentials> Credentials;
  std::shared_ptr<net::Proxy> Proxy;
  std::vector<std::shared_ptr<Cookie>> Cookies;  // sent in any case; they replace stored ones of the same name
  SupportedProtocol ProtocolHandler = SupportedProtocol::Unknown;
  std::any Tag;

  // TLS. With UseTlsLibrary the verifier judges a server, or a DefaultCertificateVerifier. Without it the handlers do,
  // the last one deciding, and where there is none the system's trust.
  bool UseTlsLibrary;
  std::shared_ptr<net::CertificateVerifier> CertificateVerifier;
  std::vector<CertificateValidationCallback> CertificateValidation;
  std::shared_ptr<net::ClientCredentialsProvider> ClientCredentialsProvider;
  std::vector<std::string> ServerNames;  // announced in place of the host

  // The outcome, for callers to read.
  RequestState State() const { return _state; }
  HttpResponsePtr Response() const;
  HttpResponsePtr ProxyResponse;  // what the proxy said to the tunnel
  std::exception_ptr Exception;   // none for one that was aborted or took too long
  std::atomic<bool> IsRedirected = false;
  net::Uri RedirectUri;
  std::atomic<int> RedirectCount = 0;
  const net::Uri& GetUri() const { return IsRedirected ? RedirectUri : Uri; }  // the current target

  std::atomic<std::int64_t> Downloaded = 0;
  std::atomic<std::int64_t> DownloadLength = 0;
  std::atomic<std::int64_t> Uploaded = 0;
  std::atomic<std::int64_t> UploadLength = 0;

  RequestWork& Work() { return *_work; }  // the library's side of it, no concern of callers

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

// Why an ended request failed, for people; nothing when it succeeded. A page that is missing or refused is a failure.
std::string DescribeFailure(const HttpRequest& request, const HttpResponsePtr& response);

}  // namespace net
