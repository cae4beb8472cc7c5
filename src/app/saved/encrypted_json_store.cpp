#include "app/saved/encrypted_json_store.h"

#include <fmt/format.h>

#include "app/saved/save_settings.h"
#include "app/saved/string_cipher.h"
#include "engine/assets/asset_type.h"
#include "engine/base/errors.h"
#include "engine/crypto/crypto.h"

namespace app {

REGISTER_ASSET(SaveSettings);

namespace {

constexpr unsigned Iterations = 1;  // part of the file format

// The checksum is the last field of each model's text; older versions ignore it: {"coins":5,"check":"a94a8fe5"}
std::string CheckOf(std::string_view json) {
  const auto hash = engine::Hash(engine::HashKind::Sha1, json);
  return fmt::format(R"(,"check":"{}"}})", engine::ToHex(std::span(hash).first(4)));
}

// Files of older versions have no checksum.
void ExpectSound(std::string_view json) {
  static const std::size_t Length = CheckOf("").size();
  if (json.size() < Length) return;
  const std::string_view checked = json.substr(0, json.size() - Length), check = json.substr(checked.size());
  if (check.starts_with(R"(,"check":")") && check != CheckOf(checked)) {
    throw engine::FormatError("the checksum is wrong");
  }
}

}  // namespace

bool EncryptedFile::Read(const std::function<void(const std::string& json)>& read) const {
  return engine::SavedState::Load(_name, [&](const std::string& secret) {
    const std::string json = StringCipher::Decrypt(secret, _passPhrase, Iterations);
    if (json.empty()) throw engine::FormatError("it is empty");
    ExpectSound(json);
    read(json);
  });
}

void EncryptedFile::Write(const std::string& json, Contents& files) const {
  const std::string_view open(json.data(), json.size() - 1);  // without the last brace
  files[_name] = StringCipher::Encrypt(std::string(open) + CheckOf(open), _passPhrase, Iterations);
}

}  // namespace app
