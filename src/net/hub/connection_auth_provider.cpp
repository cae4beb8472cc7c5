#include "net/hub/connection_auth_provider.h"

#include "net/http/http_request.h"

namespace net {
namespace {

constexpr const char* FirstHeader = "X-Auth-User";
constexpr const char* SecondHeader = "X-Auth-Key";

}  // namespace

HeaderAuthenticator::HeaderAuthenticator(std::string firstHeaderValue, std::string secondHeaderValue)
    : _firstHeaderValue(std::move(firstHeaderValue)), _secondHeaderValue(std::move(secondHeaderValue)) {}

void HeaderAuthenticator::PrepareRequest(HttpRequest& request, HubRequestKind) {
  request.SetHeader(FirstHeader, _firstHeaderValue);
  request.SetHeader(SecondHeader, _secondHeaderValue);
  request.OnBeforeRedirection = [](HttpRequest& redirected, HttpResponse&, const Uri& target) {
    if (target.Origin() != redirected.Uri.Origin()) {
      redirected.RemoveHeader(FirstHeader);
      redirected.RemoveHeader(SecondHeader);
    }
    return true;
  };
}

}  // namespace net
