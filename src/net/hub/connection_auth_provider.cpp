/*
 * Keeps two header values and sets them on each request it is given, whatever its kind, replacing
 * no other part of the request.
 */
#include "net/hub/connection_auth_provider.h"

#include "net/http/http_request.h"

namespace net {

HeaderAuthenticator::HeaderAuthenticator(std::string firstHeaderValue, std::string secondHeaderValue)
    : _firstHeaderValue(std::move(firstHeaderValue)), _secondHeaderValue(std::move(secondHeaderValue)) {}

void HeaderAuthenticator::PrepareRequest(HttpRequest& request, HubRequestKind) {
  request.SetHeader("X-Auth-User", _firstHeaderValue);
  request.SetHeader("X-Auth-Key", _secondHeaderValue);
}

}  // namespace net
