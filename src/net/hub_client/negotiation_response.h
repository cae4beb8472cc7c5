// The server's response to the negotiation: the connection id and supported transports, or a redirect to another
// server.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "net/io/uri.h"

namespace net {

struct SupportedTransport {
  std::string Name;
  std::vector<std::string> TransferFormats;
};

struct NegotiationResponse {
  static NegotiationResponse Parse(std::string_view text, const Uri& client);  // throws if malformed

  bool Supports(std::string_view transport) const;  // also true if the server lists none

  std::string ConnectionId;
  std::optional<std::vector<SupportedTransport>> SupportedTransports = {};
  std::optional<Uri> Url = {};  // where to negotiate instead
  std::string AccessToken;      // for all later requests
};

Uri AddParameter(const Uri& address, std::string_view name, std::string_view value);

}  // namespace net
