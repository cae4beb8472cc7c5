/*
 * Wraps nettle's Base64 coder and the utf8 library's checks for whole texts held in memory.
 */
#include "engine/base/encoding.h"

#include <nettle/base64.h>
#include <utf8.h>

#include "engine/base/errors.h"

namespace engine {

std::string ToBase64(std::span<const std::uint8_t> bytes) {
  std::string text(BASE64_ENCODE_RAW_LENGTH(bytes.size()), '\0');
  base64_encode_raw(text.data(), bytes.size(), bytes.data());
  return text;
}

std::vector<std::uint8_t> FromBase64(std::string_view text) {
  base64_decode_ctx context;
  base64_decode_init(&context);
  // An upper bound, since padding and white space yield no bytes; `length` receives the real
  // count, to which the buffer is cut below.
  std::vector<std::uint8_t> bytes(BASE64_DECODE_LENGTH(text.size()));
  std::size_t length = bytes.size();
  // The update step rejects foreign characters, the final step a text that ends too early, such as
  // "Zg".
  if (!base64_decode_update(&context, &length, bytes.data(), text.size(), text.data()) ||
      !base64_decode_final(&context)) {
    throw FormatError("not a Base64 text");
  }
  bytes.resize(length);
  return bytes;
}

bool IsUtf8(std::string_view text) { return utf8::is_valid(text.begin(), text.end()); }

std::string RepairUtf8(std::string_view text) {
  if (IsUtf8(text)) return std::string(text);
  std::string repaired;
  utf8::replace_invalid(text.begin(), text.end(), std::back_inserter(repaired));
  return repaired;
}

}  // namespace engine
