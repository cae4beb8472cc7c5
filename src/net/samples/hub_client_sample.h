// HubClient with three kinds of authentication: none, a token fetched beforehand, and a token that comes with a
// redirect. Each screen connects, sends a message and logs what happens.
#pragma once

#include "net/http/owned_request.h"
#include "net/hub_client/hub_client.h"
#include "net/samples/gui_helper.h"

namespace net {

class HubClientSample : public SampleScreen {
 public:
  explicit HubClientSample(const std::string& path = "/hub") : _hubUri(GuiHelper::BaseUrl + path) {}

  void Start() override;
  void OnDestroy() override { _client.reset(); }  // disconnects

 protected:
  virtual void Prepare(HubClient&) {}  // before it connects
  void Log(const std::string& line) { _logText += line + "\n"; }

 private:
  void DrawContent() override;
  void OnConnected();

  const Uri _hubUri;
  std::unique_ptr<HubClient> _client;
  engine::Vec2 _scrollPosition;
  std::string _logText;
};

// Fetches a token before the client connects, and adds it to every URI from then on.
class TokenAuthProvider final : public DefaultHubClientAuthProvider {
 public:
  explicit TokenAuthProvider(Uri authUri) : _authUri(std::move(authUri)) {}

  bool IsPreAuthRequired() const override { return true; }
  void StartAuthentication(AuthSucceededHandler onSucceeded, AuthFailedHandler onFailed) override;
  Uri PrepareUri(const HubClient& client, const Uri& address) override;

  // Additional handlers, called before the client continues.
  AuthSucceededHandler OnSucceeded;
  AuthFailedHandler OnFailed;

 private:
  const Uri _authUri;
  std::string _token;
  OwnedRequest _request;
};

class HubClientTokenSample final : public HubClientSample {
 public:
  HubClientTokenSample() : HubClientSample("/guarded-hub") {}

 private:
  void Prepare(HubClient& client) override;
};

// Sends the number of redirects in a header. The token comes from the negotiation.
class RedirectCountingAuthProvider final : public DefaultHubClientAuthProvider {
 public:
  static constexpr const char* Header = "X-Redirect-Count";

  void PrepareRequest(const HubClient& client, HttpRequest& request) override;
};

class HubClientRedirectSample final : public HubClientSample {
 public:
  HubClientRedirectSample() : HubClientSample("/moved-hub") {}

 private:
  void Prepare(HubClient& client) override;
};

}  // namespace net
