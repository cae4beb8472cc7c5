// Texts under a pass phrase, as the saved files hold them: Base64 of a salt, a start block and the encrypted text.
//
//   const std::string secret = StringCipher::Encrypt(json, passPhrase, 1);
//   const std::string json = StringCipher::Decrypt(secret, passPhrase, 1);
//
// This keeps players from editing their files by hand; it protects no secrets. Nothing about the form may change, or
// nobody could load what they have.
#pragma once

#include <string>
#include <string_view>

namespace app {

class StringCipher {
 public:
  // Different at each call, since salt and start block are random.
  static std::string Encrypt(std::string_view text, std::string_view passPhrase, unsigned iterations);
  // Throws a FormatError for anything but such a text under the same pass phrase.
  static std::string Decrypt(std::string_view secret, std::string_view passPhrase, unsigned iterations);
};

}  // namespace app
