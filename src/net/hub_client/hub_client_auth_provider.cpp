/*
 * Passes on the access token from the latest negotiation by adding it to addresses as a query
 * parameter. PrepareRequest does this through PrepareUri, and as long as there is no negotiation
 * result or its token is empty, addresses stay unchanged.
 */
#include "net/hub_client/hub_client_auth_provider.h"

#include "net/http/http_request.h"
#include "net/http/protocol_factory.h"
#include "net/hub_client/hub_client.h"

namespace net {

void DefaultHubClientAuthProvider::PrepareRequest(const HubClient& client, HttpRequest& request) {
  const bool isHttp = ProtocolFactory::GetProtocolFromUri(request.Uri) == SupportedProtocol::Http;
  if (isHttp) request.Uri = PrepareUri(client, request.Uri);  // a web socket's URI is already prepared
}

Uri DefaultHubClientAuthProvider::PrepareUri(const HubClient& client, const Uri& address) {
  const NegotiationResponse* negotiation = client.NegotiationResult();
  if (!negotiation || negotiation->AccessToken.empty()) return address;
  return AddParameter(address, "access_token", negotiation->AccessToken);
}

}  // namespace net
