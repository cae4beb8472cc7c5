// The library's side of a request: what its update and its workers do with one, and what they have to remember. A
// request has one of these for life; each sending begins it anew.
//
// Only one worker at a time has a request, and meanwhile nobody else touches what is here, but for the atomic members.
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
  static constexpr int UploadChunkSize = 1 << 16;  // smaller ones take longer

  explicit RequestWork(HttpRequest& request) : _request(request) {}

  // A new sending: the outcome of the last one goes at once, the rest when no worker can have the request any more.
  void ForgetOutcome();
  void Begin();

  void SetState(RequestState state) { _request._state = state; }
  ResponseReaderPtr Response() const;
  void SetResponse(ResponseReaderPtr response);
  void RedirectTo(Uri target);
  void FinishStreaming();
  void Dispose();  // lets go of what the response was read from

  // What the caller wanted to be asked or told.
  void CallCallback();
  void CallOnUpgraded();
  bool CallOnBeforeRedirection(HttpResponse& response, const Uri& target);
  bool CallCertificateValidation(const CertificateChain& chain, bool isTrustedBySystem);

  // Its time runs from the first open connection on, over redirects and repetitions.
  void StartClock();
  engine::TimeSpan ProcessingTime() const;  // negative until then
  bool IsOverdue();

  // Its way to the server.
  std::string_view MethodName() const;
  void SendOutTo(Stream& stream);
  void EnumerateHeaders(const HeaderEnumerationCallback& callback, bool callBeforeSend);
  FormBase* GetForm();
  const Bytes* GetEntityBody();

  // Takes in whether we are known there. True when the answer asks who we are and the request, sent again, says so.
  bool CanAnswerChallenge(const HttpResponse& response);
  Login ProxyLogin = Login(Login::With::Proxy);

  SupportedProtocol Protocol() const;  // who reads the answer
  bool WaitsForNews() const;           // perhaps for hours

  bool MayUseCache() const;
  // A stored answer serves only those who would get the same one from the server: it may depend on the login, and on
  // the headers that it names (Vary). This is what it depends on, in one text; nothing when no request can share it.
  std::optional<std::string> AskerOf(const HttpResponse& response) const;
  bool HasOwnOrigin() const { return _request.GetUri().Origin() == _request.Uri.Origin(); }  // no redirect elsewhere
  bool IsReadByProxy() const;  // which only passes on what goes through a tunnel or TLS

  std::atomic<bool> HasWorker = false;
  std::atomic<bool> DownloadProgressChanged = false;
  std::atomic<bool> UploadProgressChanged = false;

 private:
  void AdaptToRedirect();
  std::string CookieHeader() const;

  HttpRequest& _request;
  std::shared_ptr<FormBase> _form;  // built from the collected fields when they are first written
  std::string _referer;
  Login _serverLogin = Login(Login::With::Server);
  std::atomic<double> _startTime = std::numeric_limits<double>::infinity();  // steady seconds
  std::int64_t _seenDownload = 0;
};

}  // namespace net
