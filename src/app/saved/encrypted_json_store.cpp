#include "app/saved/encrypted_json_store.h"

#include "app/saved/save_settings.h"
#include "app/saved/string_cipher.h"
#include "engine/assets/asset_type.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"

namespace app {

using engine::Files;

REGISTER_ASSET(SaveSettings);

namespace {
constexpr unsigned Iterations = 1;  // part of the form of the files
}

std::string EncryptedFile::GetFilePath() const { return Files::DataFolder() + "/" + _name; }
std::string EncryptedFile::GetTempFilePath() const { return GetFilePath() + ".new"; }

std::string EncryptedFile::Read() const {
  const std::string path = GetFilePath();
  if (!Files::Exists(path)) return {};
  const std::string secret = Files::Read(path);
  if (secret.empty()) return {};
  std::string text = StringCipher::Decrypt(secret, _passPhrase, Iterations);
  if (text.empty()) throw engine::FormatError("no model in it");
  return text;
}

void EncryptedFile::Write(const std::string& text) {
  if (_isDamaged) SetAside();
  Files::Write(GetFilePath(), StringCipher::Encrypt(text, _passPhrase, Iterations), GetTempFilePath());
}

void EncryptedFile::ReportDamage(const std::exception_ptr& error) {
  engine::Log::Exception(error, "loading " + _name);
  engine::Log::Error("cannot load {}: {}", GetFilePath(), engine::Describe(error));
  _isDamaged = true;
  try {
    SetAside();
  } catch (const engine::IoError& failure) {
    engine::Log::Error("cannot set it aside, so nothing will be saved there: {}", failure.what());
  }
}

void EncryptedFile::ReportUnsaved(const std::exception_ptr& error) const {
  engine::Log::Error("cannot save {}: {}", GetFilePath(), engine::Describe(error));
}

// It may be the player's only copy, and somebody may be able to mend it.
void EncryptedFile::SetAside() {
  const std::string path = GetFilePath();
  std::string aside = path + ".damaged";
  for (int number = 2; Files::Exists(aside); ++number) aside = path + ".damaged" + std::to_string(number);
  Files::Move(path, aside);
  _isDamaged = false;
}

}  // namespace app
