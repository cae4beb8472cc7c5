// Linked into every test program: isolates tests from the user's saved games, the machine's language, chance, and one
// another.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "engine/base/preferences.h"
#include "engine/base/random.h"

namespace {

class Surroundings : public testing::Environment {
 public:
  Surroundings() {
    if (!mkdtemp(_folder.data())) std::perror(_folder.c_str());
    setenv("XDG_DATA_HOME", _folder.c_str(), 1);
    setenv("TEST_TMPDIR", _folder.c_str(), 1);  // for testing::TempDir
    setenv("LC_ALL", "C", 1);
  }
  ~Surroundings() override {
    std::error_code ignored;
    std::filesystem::remove_all(_folder, ignored);
  }

 private:
  std::string _folder = (std::filesystem::temp_directory_path() / "cellarlight-test-XXXXXX").string();
};

class FreshStart : public testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo&) override {
    engine::Random::Seed(1);
    engine::Preferences::Reload();
  }
};

[[maybe_unused]] const bool areSet = [] {
  testing::AddGlobalTestEnvironment(new Surroundings);
  testing::UnitTest::GetInstance()->listeners().Append(new FreshStart);
  return true;
}();

}  // namespace
