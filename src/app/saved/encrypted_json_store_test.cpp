#include "app/saved/encrypted_json_store.h"

#include <gmock/gmock.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <random>
#include <thread>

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
  std::vector<int> Numbers{7};
  static auto Fields() { return engine::FieldList(engine::Field("numbers", &Model::Numbers)); }
};
using Store = EncryptedJsonStore<Model>;

struct EncryptedJsonStoreTest : testing::Test {
  engine::TemporaryFolder folder;
  engine::LogCapture log;
  Store store{"model.sav", "phrase"};
};

TEST(SaveSettings, HaveAPassPhraseForEachKindOfFile) {
  const SaveSettings& settings = *SaveSettings::Instance();
  EXPECT_THAT((std::vector{settings.WalletPassPhrase, settings.ProgressPassPhrase, settings.OffersPassPhrase}),
              Each(testing::SizeIs(testing::Gt(30u))));
}

TEST_F(EncryptedJsonStoreTest, LoadsWhatWasSaved) {
  EXPECT_THAT(store.Load()->Numbers, ElementsAre(7));
  EXPECT_TRUE(store.Save({{1, 2}}));
  EXPECT_THAT(store.Load()->Numbers, ElementsAre(1, 2));
  EXPECT_EQ(StringCipher::Decrypt(Files::Read(store.GetFilePath()), "phrase", 1), R"({"numbers":[1,2]})");

  Files::Write(store.GetFilePath(), "");
  EXPECT_THAT(store.Load()->Numbers, ElementsAre(7));
  EXPECT_THAT(log.Texts(), IsEmpty());
}

TEST_F(EncryptedJsonStoreTest, SetsDamagedFilesAside) {
  const std::vector<std::string> damaged{
      "no Base64!", StringCipher::Encrypt("{}", "another phrase", 1), StringCipher::Encrypt("", "phrase", 1),
      StringCipher::Encrypt("null", "phrase", 1), StringCipher::Encrypt(R"({"numbers":"many"})", "phrase", 1)};
  for (const std::string& content : damaged) {
    log.Clear();
    Files::Write(store.GetFilePath(), content);
    EXPECT_THAT(store.Load()->Numbers, ElementsAre(7));
    EXPECT_EQ(log.Count(LogLevel::Exception), 1);
    EXPECT_EQ(log.Count(LogLevel::Error), 1);
    EXPECT_THAT(log.Texts(), Each(Not(HasSubstr("phrase\""))));
  }
  EXPECT_TRUE(store.Save({}));
  EXPECT_THAT(Files::FilesIn(folder.Path()),
              ElementsAre("model.sav", "model.sav.damaged", "model.sav.damaged2", "model.sav.damaged3",
                          "model.sav.damaged4", "model.sav.damaged5"));
  EXPECT_EQ(Files::Read(store.GetFilePath() + ".damaged"), damaged[0]);
}

TEST_F(EncryptedJsonStoreTest, AFailureAfterLoadingCountsAsDamage) {
  store.Save({{1}});
  Store strict(
      "model.sav", "phrase", [] { return std::make_unique<Model>(Model{{0}}); },
      [](Model&) { throw engine::FormatError("too old"); });
  EXPECT_THAT(strict.Load()->Numbers, ElementsAre(0));
  EXPECT_TRUE(Files::Exists(store.GetFilePath() + ".damaged"));
}

TEST_F(EncryptedJsonStoreTest, NeverOverwritesADamagedFile) {
  Files::Write(store.GetFilePath(), "damaged");
  {
    const FileFault fault("rename", ".damaged");
    store.Load();
    EXPECT_FALSE(store.Save({{2}}));
    EXPECT_EQ(Files::Read(store.GetFilePath()), "damaged");
  }
  EXPECT_TRUE(store.Save({{2}}));
  EXPECT_EQ(Files::Read(store.GetFilePath() + ".damaged"), "damaged");
}

TEST_F(EncryptedJsonStoreTest, AFailedSaveLeavesTheOldFile) {
  store.Save({{1}});
  for (const char* step : {"write", "rename"}) {
    log.Clear();
    const FileFault fault(step);
    EXPECT_FALSE(store.Save({{2}}));
    EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("cannot save " + store.GetFilePath())));
  }
  EXPECT_THAT(store.Load()->Numbers, ElementsAre(1));
}

// Another process saves without end and is killed at random moments.
TEST_F(EncryptedJsonStoreTest, AKilledProgramLeavesTheOldStateOrTheNewOne) {
  auto* const saved = static_cast<std::atomic<int>*>(
      ::mmap(nullptr, sizeof(std::atomic<int>), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
  ASSERT_NE(saved, MAP_FAILED);
  *saved = 0;
  store.Save({std::vector(3000, 0)});
  std::minstd_rand dice(1);
  for (int round = 0; round < 60; ++round) {
    const int before = *saved;
    const pid_t child = ::fork();
    if (child == 0) {
      for (int number = before + 1;; ++number) {
        if (!store.Save({std::vector(3000, number)})) ::_exit(1);
        *saved = number;
      }
    }
    while (*saved == before) std::this_thread::yield();
    std::this_thread::sleep_for(std::chrono::microseconds(dice() % 3000));
    ::kill(child, SIGKILL);
    int status = 0;
    ::waitpid(child, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status));

    const std::vector<int> numbers = store.Load()->Numbers;
    ASSERT_EQ(numbers.size(), 3000u);
    EXPECT_THAT(numbers.front(), testing::AnyOf(saved->load(), *saved + 1));
    EXPECT_TRUE(std::ranges::all_of(numbers, [&](int n) { return n == numbers.front(); }));
    *saved = numbers.front();
  }
  ::munmap(saved, sizeof(*saved));
  EXPECT_THAT(log.Texts(), IsEmpty());
}

}  // namespace
}  // namespace app
