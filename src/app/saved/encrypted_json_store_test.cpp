/*
 * Saves and loads a small model through real files in a temporary folder. Some tests write the
 * file themselves, to imitate older versions or damage, and then expect Load to return either the
 * stored numbers or a default model. The captured log shows whether a file was reported as damaged
 * or loaded quietly.
 */
#include "app/saved/encrypted_json_store.h"

#include <gmock/gmock.h>

#include <fstream>

#include "app/saved/save_settings.h"
#include "app/saved/string_cipher.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"

namespace app {
namespace {

using engine::FileFault;
using engine::Files;
using engine::LogLevel;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct Model {
  // A loaded model with 7 is the default one, as no test stores a lone 7.
  std::vector<int> Numbers{7};
  static auto Fields() { return engine::FieldList(engine::Field("numbers", &Model::Numbers)); }
};
using Store = EncryptedJsonStore<Model>;

struct EncryptedJsonStoreTest : testing::Test {
  void Save(const Model& model) {
    engine::SavedState::Contents files;
    // This adds the encrypted text to the map; the file appears with WriteTogether.
    store.Save(model, files);
    Files::WriteTogether(files);
  }
  // The last argument must equal the store's own number of iterations.
  std::string Text() const { return StringCipher::Decrypt(Files::Read(path), "phrase", 1); }

  engine::TemporaryFolder folder;
  engine::LogCapture log;
  Store store{"model.sav", "phrase"};
  std::string path = folder.Path() + "/model.sav";
};

TEST(SaveSettings, HaveAPassPhraseForEachKindOfFile) {
  const SaveSettings& settings = *SaveSettings::Instance();
  EXPECT_THAT((std::vector{settings.WalletPassPhrase, settings.ProgressPassPhrase, settings.OffersPassPhrase}),
              Each(testing::SizeIs(testing::Gt(30u))));
}

TEST_F(EncryptedJsonStoreTest, LoadsFilesOfThisAndOlderVersions) {
  // There is no file yet, which is not damage: the log must still be empty at the end.
  EXPECT_THAT(store.Load()->Numbers, ElementsAre(7));
  Save({{1, 2}});
  EXPECT_THAT(store.Load()->Numbers, ElementsAre(1, 2));
  // Pins the file format. The checksum covers the text without its last brace and is 4 bytes of
  // SHA-1, written as 8 hex digits.
  EXPECT_EQ(Text(), R"({"numbers":[1,2],"check":"9ca37603"})");
  // This text has 15 characters, fewer than the 20 of a checksum field, so it is accepted without
  // one.
  Files::Write(path, StringCipher::Encrypt(R"({"numbers":[3]})", "phrase", 1));
  EXPECT_THAT(store.Load()->Numbers, ElementsAre(3));
  EXPECT_THAT(log.Texts(), IsEmpty());
}

TEST_F(EncryptedJsonStoreTest, TreatsUnreadableFilesAsDamaged) {
  for (const std::string& content :
       {std::string(), std::string("no Base64!"), StringCipher::Encrypt("{}", "another phrase", 1),
        StringCipher::Encrypt("", "phrase", 1), StringCipher::Encrypt("null", "phrase", 1),
        StringCipher::Encrypt(R"({"numbers":"many"})", "phrase", 1)}) {
    // The counts below are for one content at a time.
    log.Clear();
    Files::Write(path, content);
    EXPECT_THAT(store.Load()->Numbers, ElementsAre(7));
    EXPECT_EQ(log.Count(LogLevel::Exception), 1);
    EXPECT_EQ(log.Count(LogLevel::Error), 1);
    EXPECT_THAT(log.Texts(), Each(Not(HasSubstr("phrase\""))));
  }
  // Its default of 0 differs from the stored 1 and from the usual 7, so 0 proves that the
  // exception led to makeDefault.
  Store strict(
      "model.sav", "phrase", [] { return std::make_unique<Model>(Model{{0}}); },
      [](Model&) { throw engine::FormatError("too old"); });
  Save({{1}});
  Files::Delete(path + ".before");
  EXPECT_THAT(strict.Load()->Numbers, ElementsAre(0));
}

TEST_F(EncryptedJsonStoreTest, DetectsEachFlippedBit) {
  Save({{1, 22, 333, 4444, 55555, 666666, 7777777}});
  const std::string sound = Files::Read(path);
  const auto numbers = store.Load()->Numbers;
  // Steps of 7 reach all eight positions within a byte: bit 0 of byte 0, then bit 7, then bit 6 of
  // byte 1.
  for (std::size_t i = 0; i < sound.size() * 8; i += 7) {
    std::string flipped = sound;
    flipped[i / 8] = static_cast<char>(flipped[i / 8] ^ (1 << i % 8));
    // The temporary stream closes the file at the end of the statement, before Load opens it.
    std::ofstream(path) << flipped;  // without waiting for the disk
    // A flip may be noticed or make no difference, but it must never yield other numbers.
    EXPECT_THAT(store.Load()->Numbers, testing::AnyOf(numbers, ElementsAre(7))) << "bit " << i;
  }
}

}  // namespace
}  // namespace app
