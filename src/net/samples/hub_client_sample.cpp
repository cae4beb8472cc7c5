/*
 * Connects a HubClient, sends one message and logs the events, with authentication as the part
 * that varies. Start installs the handlers, lets the subclass change the client in Prepare, and
 * only then connects. With TokenAuthProvider, a token is fetched first and PrepareUri adds it to
 * the addresses; RedirectCountingAuthProvider adds a header to the requests instead.
 */
#include "net/samples/hub_client_sample.h"

#include <fmt/format.h>

#include "engine/base/log.h"
#include "net/http/http_request.h"
#include "net/http/http_response.h"
#include "net/samples/server/hub_names.h"

namespace net {

using engine::Gui;

void HubClientSample::Start() {
  _client = std::make_unique<HubClient>(_hubUri);
  _client->OnConnected = [this](HubClient&) { OnConnected(); };
  _client->OnError = [this](HubClient&, const std::string& reason) { Log("failed: " + reason); };
  _client->OnClosed = [this](HubClient&) { Log("closed"); };
  // Must come before StartConnect, or the connection would begin without the subclass's
  // authentication provider.
  Prepare(*_client);
  _client->StartConnect();
  _logText = "connecting\n";
}

void HubClientSample::OnConnected() {
  Log("connected");
  _client->InvokeWithResult<std::string>(HubNames::Send, {"a text from the sample"})
      ->OnSuccess([this](const std::string& answer) { Log("answer: " + answer); });
}

void HubClientSample::DrawContent() {
  Gui::ScrollView(_scrollPosition, {}, [this] { Gui::Label(_logText); });
}

// Ends in exactly one of the two handlers for each finished request. The sample's own handler runs
// first, so its log line precedes whatever the client does next.
void TokenAuthProvider::StartAuthentication(AuthSucceededHandler onSucceeded, AuthFailedHandler onFailed) {
  const auto onEnded = [this, onSucceeded, onFailed](HttpRequest& request, const HttpResponsePtr& response) {
    // An empty reason means success, so the response can be read below.
    if (const std::string reason = DescribeFailure(request, response); !reason.empty()) {
      if (OnFailed) OnFailed(reason);
      return onFailed(reason);
    }
    _token = response->GetDataAsText();
    // Cuts trailing white space, which would otherwise end up in the URI: "abc\r\n" has its last
    // other character at 2, so the text is erased from 3. If there is none, npos + 1 is 0 and the
    // whole text goes.
    _token.erase(_token.find_last_not_of(" \t\r\n") + 1);
    if (OnSucceeded) OnSucceeded();
    onSucceeded();
  };
  const auto request = std::make_shared<HttpRequest>(_authUri);
  request->SetDisableCache(true);  // tokens must not be written to disk
  _request.Send(request, onEnded);
}

// Without a token the address stays as it is, with no empty parameter.
Uri TokenAuthProvider::PrepareUri(const HubClient&, const Uri& address) {
  return _token.empty() ? address : AddParameter(address, "access_token", _token);
}

void HubClientTokenSample::Prepare(HubClient& client) {
  const auto provider = std::make_shared<TokenAuthProvider>(Uri(GuiHelper::BaseUrl + "/token"));
  provider->OnSucceeded = [this] {
    engine::Log::Message("received the token");  // without the token, which is a secret
    Log("received the token");
  };
  provider->OnFailed = [this](const std::string& reason) { Log("no token: " + reason); };
  client.AuthenticationProvider = provider;
}

// Adds the header and then lets the base class do its own preparation, which would be lost without
// that call.
void RedirectCountingAuthProvider::PrepareRequest(const HubClient& client, HttpRequest& request) {
  request.SetHeader(Header, fmt::format("{}", client.RedirectCount()));
  DefaultHubClientAuthProvider::PrepareRequest(client, request);
}

void HubClientRedirectSample::Prepare(HubClient& client) {
  client.AuthenticationProvider = std::make_shared<RedirectCountingAuthProvider>();
  client.OnRedirected = [this](HubClient& redirected, const Uri&, const Uri&) {
    Log("redirected to " + redirected.Uri().Loggable());
  };
}

}  // namespace net
