// Text encrypted with a pass phrase, as in the saved files: Base64 of a salt, an initialization vector and the
// encrypted text.
//
//   const std::string secret = StringCipher::Encrypt(json, passPhrase, 1);
//   const std::string json = StringCipher::Decrypt(secret, passPhrase, 1);
//
// This keeps players from editing their files by hand; it protects no secrets. The format must never change, or
// existing files could not be loaded.
#pragma once

#include <string>
#include <string_view>

namespace app {

class StringCipher {
 public:
  // Different at each call, since salt and initialization vector are random.
  static std::string Encrypt(std::string_view text, std::string_view passPhrase, unsigned iterations);
  // Throws a FormatError unless `secret` is such a text, encrypted with the same pass phrase.
  static std::string Decrypt(std::string_view secret, std::string_view passPhrase, unsigned iterations);
};

}  // namespace app
