// Encodes the values in a hub client's messages. To replace it, keep the protocol and pass it another encoder:
//
//   HubClient client(uri, {}, std::make_shared<HubJsonProtocol>(std::make_shared<OwnEncoder>()));
#pragma once

#include <string>
#include <string_view>

#include "net/json/value.h"

namespace net {

class HubEncoder {
 public:
  virtual ~HubEncoder() = default;

  virtual std::string Name() const = 0;  // sent to the server in the handshake
  virtual std::string Encode(const Value& value) const = 0;
  virtual Value Decode(std::string_view text) const = 0;  // throws if malformed
};

class HubJsonEncoder : public HubEncoder {
 public:
  std::string Name() const override { return "json"; }
  std::string Encode(const Value& value) const override;
  Value Decode(std::string_view text) const override;
};

}  // namespace net
