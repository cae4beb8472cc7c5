// The library's part of a request: what its update and its workers do with a request, and the state they need. It lives
// as long as the request and is reset each time the request is sent.
//
// A request has at most one worker at a time. While it does, no other thread may touch this object, except its atomic
// members.
#pragma once

#include <atomic>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "net/http/authentication.h"
#include "net/http/http_request.h"

namespace net {

class RequestWork {
 public:
  static constexpr int UploadChunkSize = 1 << 16;  // smaller ones are slower

  explicit RequestWork(HttpRequest& request) : _request(request) {}

  // Prepare for sending: the outcome is reset immediately, the rest only once no worker can still be using the request.
  void ForgetOutcome();
  void Begin();

  void SetState(RequestState state) { _request._state = state; }
  ResponseReaderPtr Response() const;
  void SetResponse(ResponseReaderPtr response);
  void RedirectTo(Uri target);
  void FinishStreaming();
  void Dispose();  // releases the stream that the response was read from

  // Call the caller's callbacks.
  void CallCallback();
  void CallOnUpgraded();
  bool CallOnBeforeRedirection(HttpResponse& response, const Uri& target);
  bool CallCertificateValidation(const CertificateChain& chain, bool isTrustedBySystem);

  // The time-out runs from the first open connection, through all redirects and retries.
  void StartClock();
  engine::TimeSpan ProcessingTime() const;  // negative before that
  bool IsOverdue();

  // Writing the request.
  std::string_view MethodName() const;
  void SendOutTo(Stream& stream);
  void EnumerateHeaders(const HeaderEnumerationCallback& callback, bool callBeforeSend);
  FormBase* GetForm();
  ByteView GetEntityBody();

  // Also records whether the credentials were accepted. True if the response demands authentication and resending the
  // request will provide it.
  bool CanAnswerChallenge(const HttpResponse& response);
  Login ProxyLogin = Login(Login::With::Proxy);

  SupportedProtocol Protocol() const;  // determines which class reads the response
  bool WaitsForNews() const;           // possibly for hours

  bool MayUseCache() const;
  // A stored response may only serve requests that would get the same one from the server. That may depend on the
  // login, on the headers listed in Vary, and on which servers the request trusts. This returns a string that
  // identifies all of those, or nothing if the response cannot be shared.
  std::optional<std::string> AskerOf(const HttpResponse& response) const;
  bool HasOwnOrigin() const { return _request.GetUri().Origin() == _request.Uri.Origin(); }  // not redirected elsewhere
  bool IsReadByProxy() const;  // false if it goes through a tunnel or TLS, which the proxy only forwards

  std::atomic<bool> HasWorker = false;
  std::atomic<bool> DownloadProgressChanged = false;
  std::atomic<bool> UploadProgressChanged = false;

 private:
  void AdaptToRedirect();
  std::string CookieHeader() const;

  HttpRequest& _request;
  std::shared_ptr<FormBase> _form;  // built from the collected fields when first written
  std::string _referer;
  Login _serverLogin = Login(Login::With::Server);
  std::atomic<double> _startTime = std::numeric_limits<double>::infinity();  // steady seconds
  std::int64_t _seenDownload = 0;
};

}  // namespace net
