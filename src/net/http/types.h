// Types shared by requests, responses and connections, so that their headers need not include each other.
#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "net/io/bytes.h"

namespace net {

class CacheEntry;
class CertificateVerifier;
class ClientCredentialsProvider;
class Cookie;
class Credentials;
class FormBase;
class HttpConnectionBase;
class HttpRequest;
class HttpResponse;
class Proxy;
class ResponseReader;
class Stream;
class Uri;

using HttpRequestPtr = std::shared_ptr<HttpRequest>;
using HttpResponsePtr = std::shared_ptr<HttpResponse>;
using ResponseReaderPtr = std::shared_ptr<ResponseReader>;  // the library's view of the response

enum class HttpMethod : std::uint8_t { Get, Head, Post, Put, Delete, Patch, Options, Trace };

// From Finished on, a state is final.
enum class RequestState { Initial, Queued, Processing, Finished, Error, Aborted, ConnectionTimedOut, TimedOut };

// The encoding of collected form fields. Automatic uses Multipart for long or binary values, otherwise UrlEncoded.
enum class FormUsage { Automatic, UrlEncoded, Multipart, Json };

// The protocol of the response. Unknown derives it from the scheme of the URI.
enum class SupportedProtocol { Unknown, Http, WebSocket, ServerSentEvents };

// The response is null if the request failed.
using HttpCallbackA = std::function<void(HttpRequest&, const HttpResponsePtr&)>;
using DownloadProgressCallback = std::function<void(HttpRequest&, std::int64_t downloaded, std::int64_t length)>;
using UploadProgressCallback = std::function<void(HttpRequest&, std::int64_t uploaded, std::int64_t length)>;
using BeforeRedirectionCallback = std::function<bool(HttpRequest&, HttpResponse&, const Uri& target)>;
using HeaderEnumerationCallback = std::function<void(const std::string& name, const std::vector<std::string>& values)>;
using BeforeHeaderSendCallback = std::function<void(HttpRequest&)>;
using CertificateChain = std::vector<Bytes>;  // as sent by the server, in DER, the server's own certificate first
using CertificateValidationCallback = std::function<bool(HttpRequest&, const CertificateChain&)>;
using FutureCallback = std::function<void(const std::exception_ptr&)>;

// A response that has taken over its connection, such as an event stream or a web socket. The library's update calls
// HandleEvents until IsClosed returns true; only then does the connection end.
class UpgradedProtocol {
 public:
  virtual ~UpgradedProtocol() = default;
  virtual void HandleEvents() = 0;
  virtual bool IsClosed() const = 0;
};

}  // namespace net
