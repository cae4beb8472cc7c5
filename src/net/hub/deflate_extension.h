// Compresses the messages of a web socket (RFC 7692). The server's response may restrict the settings.
#pragma once

#include <optional>

#include "net/hub/web_socket_frame.h"
#include "net/io/deflate_codec.h"

namespace net {

class DeflateExtension : public SocketExtension {
 public:
  struct Settings {
    int CompressionLevel = 6;
    bool ClientNoContextTakeover = false;  // our messages do not refer to earlier ones
    bool ServerNoContextTakeover = false;
    int ClientMaxWindowBits = 15;  // 8 to 15: limits how far back they may refer
    int ServerMaxWindowBits = 15;
    std::size_t MinCompressLength = 256;  // shorter messages are sent uncompressed
  };

  DeflateExtension() = default;
  explicit DeflateExtension(const Settings& settings) : _settings(settings) {}

  void AddOffer(HttpRequest& request) override;
  bool AcceptReply(const HttpResponse& response) override;
  void EncodePayload(OutgoingFrame& message) override;
  void DecodePayload(IncomingFrame& message) override;

 private:
  Bytes Compress(ByteView plain);
  void Decompress(ByteView data, Bytes& plain);

  Settings _settings;
  std::optional<DeflateCodec> _compressor;    // used only by the sending thread
  std::optional<DeflateCodec> _decompressor;  // used only by the reading thread
};

}  // namespace net
