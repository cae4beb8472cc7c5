// The names that requests, responses and connections share, so that their headers need not include each other.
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
using ResponseReaderPtr = std::shared_ptr<ResponseReader>;  // the same, as the library sees it

enum class HttpMethod : std::uint8_t { Get, Head, Post, Put, Delete, Patch, Options, Trace };

// From Finished on, a state is final.
enum class RequestState { Initial, Queued, Processing, Finished, Error, Aborted, ConnectionTimedOut, TimedOut };

// How collected form fields are encoded. Automatic takes Multipart for long or binary values, else UrlEncoded.
enum class FormUsage { Automatic, UrlEncoded, Multipart, Json };

// Who reads the answer. Unknown takes it from the scheme of the address.
enum class SupportedProtocol { Unknown, Http, WebSocket, ServerSentEvents };

// The response is absent when the request failed.
using HttpCallbackA = std::function<void(HttpRequest&, const HttpResponsePtr&)>;
using DownloadProgressCallback = std::function<void(HttpRequest&, std::int64_t downloaded, std::int64_t length)>;
using UploadProgressCallback = std::function<void(HttpRequest&, std::int64_t uploaded, std::int64_t length)>;
using BeforeRedirectionCallback = std::function<bool(HttpRequest&, HttpResponse&, const Uri& target)>;
using HeaderEnumerationCallback = std::function<void(const std::string& name, const std::vector<std::string>& values)>;
using BeforeHeaderSendCallback = std::function<void(HttpRequest&)>;
using CertificateChain = std::vector<Bytes>;  // as the server sent it, in DER, its own certificate first
using CertificateValidationCallback = std::function<bool(HttpRequest&, const CertificateChain&)>;
using FutureCallback = std::function<void(const std::exception_ptr&)>;

// A response that took its connection over, such as an event stream or a web socket. The library's update calls
// HandleEvents until IsClosed answers true; only then does the connection end.
class UpgradedProtocol {
 public:
  virtual ~UpgradedProtocol() = default;
  virtual void HandleEvents() = 0;
  virtual bool IsClosed() const = 0;
};

}  // namespace net
