/*
 * Negotiates permessage-deflate for a web socket, then compresses outgoing messages and inflates
 * incoming ones. AddOffer writes the settings into the upgrade request and AcceptReply overwrites
 * them with the server's answer. Both codecs are created from these settings when first needed, so
 * the reply has to be handled before the first message. A codec lives on between messages to keep
 * its window, unless the context takeover setting of its direction makes it start afresh.
 */
#include "net/hub/deflate_extension.h"

#include <fmt/format.h>

#include <algorithm>

#include "net/http/http_request.h"
#include "net/http/http_response.h"
#include "net/io/header_parser.h"
#include "net/io/http_extensions.h"
#include "net/io/settings.h"

namespace net {
namespace {

constexpr std::string_view Token = "permessage-deflate";
constexpr const char* Header = "Sec-WebSocket-Extensions";
constexpr int MaxWindowBits = 15;
constexpr int FewestToCompress = 9;  // window bits; the compressor has no smaller window
constexpr std::size_t Block = 1024;

// Ends every message, and is therefore omitted.
constexpr std::uint8_t Trailer[] = {0x00, 0x00, 0xFF, 0xFF};

// Makes room for more of the codec's output. `size` is the number of bytes already in use.
void Grow(Bytes& result, std::size_t size, DeflateCodec& codec) {
  // At least doubles the space: 0 bytes in use give 1024, 1024 give 2048. Resizing may move the
  // bytes, so Output has to be pointed at the free tail again.
  result.resize(size + std::max(size, Block));
  codec.Output = ByteSpan(result).subspan(size);
}

bool TakeWindowBits(const HeaderValue& reply, std::string_view name, int& bits) {
  const HeaderValue* option = reply.TryGetOption(name);
  if (!option || !option->HasValue()) return true;
  // The clamp comes before the narrowing cast: 4294967311 becomes 99 and is refused, while the
  // cast alone would turn it into 15.
  bits = static_cast<int>(std::clamp<std::int64_t>(HttpExtensions::ToInt64(option->Value, 0), 0, 99));
  return bits >= 8 && bits <= MaxWindowBits;
}

}  // namespace

void DeflateExtension::AddOffer(HttpRequest& request) {
  std::string offer(Token);
  if (_settings.ServerNoContextTakeover) offer += "; server_no_context_takeover";
  if (_settings.ClientNoContextTakeover) offer += "; client_no_context_takeover";
  if (_settings.ServerMaxWindowBits != MaxWindowBits) {
    offer += fmt::format("; server_max_window_bits={}", _settings.ServerMaxWindowBits);
  }
  // Offered even without a value, since a server may limit our window only if the offer contains
  // this parameter.
  offer += "; client_max_window_bits";
  if (_settings.ClientMaxWindowBits != MaxWindowBits) offer += fmt::format("={}", _settings.ClientMaxWindowBits);
  request.AddHeader(Header, std::move(offer));
}

bool DeflateExtension::AcceptReply(const HttpResponse& response) {
  const auto* const values = response.GetHeaderValues(Header);
  if (!values) return false;
  for (const std::string& value : *values) {
    for (const HeaderValue& reply : HeaderParser(value).Values) {
      if (!HttpExtensions::EqualsIgnoreCase(reply.Key, Token)) continue;
      HttpSettings::GetLogger()->Information("DeflateExtension", "the server agreed to " + value);
      if (reply.TryGetOption("client_no_context_takeover")) _settings.ClientNoContextTakeover = true;
      if (reply.TryGetOption("server_no_context_takeover")) _settings.ServerNoContextTakeover = true;
      return TakeWindowBits(reply, "client_max_window_bits", _settings.ClientMaxWindowBits) &&
             TakeWindowBits(reply, "server_max_window_bits", _settings.ServerMaxWindowBits);
    }
  }
  return false;
}

void DeflateExtension::EncodePayload(OutgoingFrame& message) {
  if (message.Payload.empty() || message.Payload.size() < _settings.MinCompressLength) return;
  // A server that insists on 8 bits gets uncompressed messages, because a window of 9 bits could
  // refer further back than it remembers.
  if (_settings.ClientMaxWindowBits < FewestToCompress) return;
  message.Payload = Compress(message.Payload);
  message.HeaderByte |= CompressedBit;
}

Bytes DeflateExtension::Compress(ByteView plain) {
  if (!_compressor) {
    _compressor.emplace().StartDeflate(_settings.CompressionLevel, _settings.ClientMaxWindowBits, false);
  }
  DeflateCodec& codec = *_compressor;
  Bytes result;
  codec.Input = plain;
  do {
    Grow(result, result.size(), codec);
    // A sync flush writes out all input and keeps the window for the next message. If it fills the
    // output completely, more may be waiting, so the loop goes on until some room is left.
    codec.Deflate(CodecFlush::SyncFlush);
  } while (codec.Output.empty());
  // Cuts off the unused room and the trailer: of 2048 bytes with 1000 unused, 1048 were written
  // and 1044 are sent.
  result.resize(result.size() - codec.Output.size() - sizeof Trailer);
  if (_settings.ClientNoContextTakeover) _compressor.reset();
  return result;
}

void DeflateExtension::DecodePayload(IncomingFrame& message) {
  if (!(message.HeaderByte & CompressedBit)) return;
  Bytes plain;
  Decompress(message.Payload, plain);
  // The sender has left these four bytes out; without them the inflater might hold back the end of
  // the message.
  Decompress(Trailer, plain);
  message.Payload = std::move(plain);
  if (_settings.ServerNoContextTakeover) _decompressor.reset();
}

void DeflateExtension::Decompress(ByteView data, Bytes& plain) {
  while (!data.empty()) {
    if (!_decompressor) _decompressor.emplace().StartInflate(_settings.ServerMaxWindowBits, false);
    DeflateCodec& codec = *_decompressor;
    codec.Input = data;
    CodecResult result;
    do {
      Grow(plain, plain.size(), codec);
      result = codec.Inflate();
      plain.resize(plain.size() - codec.Output.size());
      // Checked after each step, so that a short message that inflates enormously is stopped
      // before it fills the memory.
      if (plain.size() > MaxMessage) ThrowMessageTooLong();
    } while (codec.Output.empty() && result != CodecResult::StreamEnd);
    // Input now holds what the codec has not read. After the end of a stream, the next round gives
    // this rest to a new codec.
    data = codec.Input;
    if (result == CodecResult::StreamEnd) _decompressor.reset();  // the server starts afresh after this block
  }
}

}  // namespace net
