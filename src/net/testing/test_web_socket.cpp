/*
 * Plays the server's half of a web socket over a TestConnection. Constructing the socket answers
 * the upgrade request, after which frames can go both ways: Read takes one apart and removes its
 * mask, Send puts one together from the fields as given. The two functions at the end build pieces
 * of an event stream response for scripts that write to the connection directly.
 */
#include "net/testing/test_web_socket.h"

#include <gnutls/crypto.h>
#include <gnutls/gnutls.h>

namespace net {
namespace {

// The WebSocket handshake: the client's key and a fixed text are hashed with SHA-1, and the 20
// bytes become 28 Base64 characters.
std::string AnswerToKey(const std::string& key) {
  const std::string text = key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
  unsigned char digest[20];
  gnutls_hash_fast(GNUTLS_DIG_SHA1, text.data(), text.size(), digest);
  const gnutls_datum_t input = {digest, sizeof digest};
  gnutls_datum_t encoded;
  gnutls_base64_encode2(&input, &encoded);
  std::string result(reinterpret_cast<char*>(encoded.data), encoded.size);
  // GnuTLS allocated this buffer; the result already holds a copy.
  gnutls_free(encoded.data);
  return result;
}

}  // namespace

std::string TestFrame::Head(std::uint64_t length) const {
  // Lengths up to 125 fit into the second byte; 126 to 65535 take two more bytes, larger ones
  // eight.
  const int lengthBytes = length < 126 ? 0 : length < 65536 ? 2 : 8;
  const int marker = lengthBytes == 0 ? static_cast<int>(length) : lengthBytes == 2 ? 126 : 127;
  std::string head;
  head += static_cast<char>((IsFinal ? 0x80 : 0) | ExtensionBits << 4 | Opcode);
  head += static_cast<char>((IsMasked ? 0x80 : 0) | marker);
  // Highest byte first: 300 is sent as 1, 44.
  for (int i = lengthBytes - 1; i >= 0; --i) head += static_cast<char>(length >> (8 * i));
  if (IsMasked) head += std::string(4, '\0');  // a key that changes nothing
  return head;
}

TestWebSocket::TestWebSocket(TestConnection& client, const TestHeaders& headers)
    : TestWebSocket(client, client.ReadRequest().value_or(TestRequest()), headers) {}

TestWebSocket::TestWebSocket(TestConnection& client, TestRequest request, const TestHeaders& headers)
    : Request(std::move(request)), _client(client) {
  std::string answer = "HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n";
  answer += "Sec-WebSocket-Accept: " + AnswerToKey(Request.Header("Sec-WebSocket-Key")) + "\r\n";
  for (const std::string& header : headers) answer += header + "\r\n";
  _client.Send(answer + "\r\n");
}

std::optional<TestFrame> TestWebSocket::Read() {
  std::string bytes;
  const auto number = [&] {
    std::uint64_t value = 0;
    for (const unsigned char byte : bytes) value = value << 8 | byte;
    return value;
  };
  if (!_client.Read(bytes, 2)) return std::nullopt;
  const int first = static_cast<unsigned char>(bytes[0]);
  const int second = static_cast<unsigned char>(bytes[1]);
  // IsMasked tells how the frame arrived; the payload itself is unmasked below.
  TestFrame frame{first & 15, {}, (first & 0x80) != 0, (first >> 4) & 7, (second & 0x80) != 0};
  std::uint64_t length = second & 0x7F;
  if (length >= 126) {
    if (!_client.Read(bytes, length == 126 ? 2 : 8)) return std::nullopt;
    length = number();
  }
  // Zeros leave the payload of an unmasked frame as it is.
  std::string key(4, '\0');
  if (frame.IsMasked && !_client.Read(key, 4)) return std::nullopt;
  if (!_client.Read(frame.Payload, length)) return std::nullopt;
  for (std::size_t i = 0; i < frame.Payload.size(); ++i) frame.Payload[i] ^= key[i % 4];
  return frame;
}

bool TestWebSocket::Send(const TestFrame& frame) {
  return _client.Send(frame.Head(frame.Payload.size()) + frame.Payload);
}

bool TestWebSocket::SendClose(int code, const std::string& reason) {
  // The code comes first, high byte first: 1000 becomes 3, 232.
  return Send({TestFrame::Close, std::string{static_cast<char>(code >> 8), static_cast<char>(code)} + reason});
}

void TestWebSocket::Echo() {
  while (auto frame = Read()) {
    // Clients mask their frames, but a server must not.
    frame->IsMasked = false;
    if (frame->Opcode == TestFrame::Ping) frame->Opcode = TestFrame::Pong;
    Send(*frame);
    if (frame->Opcode == TestFrame::Close) return;
  }
}

// No length or transfer coding is included; a script that sends chunks adds that header itself.
std::string EventStreamHead(const TestHeaders& headers) {
  std::string head = "HTTP/1.1 200 OK\r\nContent-Type: text/event-stream\r\n";
  for (const std::string& header : headers) head += header + "\r\n";
  return head + "\r\n";
}

std::string Chunk(std::string_view data) {
  const std::string whole = Chunked({std::string(data)});
  // Cuts off the final chunk, which would end the body.
  return whole.substr(0, whole.size() - std::string_view("0\r\n\r\n").size());
}

}  // namespace net
