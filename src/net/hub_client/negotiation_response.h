// The server's answer to the question how to connect: with which id and by which ways, or that another server is the
// right one.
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
  static NegotiationResponse Parse(std::string_view text, const Uri& client);  // throws for what is no answer

  bool Supports(std::string_view transport) const;  // also when the server names none

  std::string ConnectionId;
  std::optional<std::vector<SupportedTransport>> SupportedTransports = {};
  std::optional<Uri> Url = {};  // ask there
  std::string AccessToken;      // to show from now on
};

Uri AddParameter(const Uri& address, std::string_view name, std::string_view value);

}  // namespace net
