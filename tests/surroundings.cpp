// Linked into every test program: isolates tests from the user's saved games and the machine's language.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

namespace {

class Surroundings : public testing::Environment {
 public:
  Surroundings() {
    if (!mkdtemp(_folder.data())) std::perror(_folder.c_str());
    setenv("XDG_DATA_HOME", _folder.c_str(), 1);
    setenv("LC_ALL", "C", 1);
  }
  ~Surroundings() override {
    std::error_code ignored;
    std::filesystem::remove_all(_folder, ignored);
  }

 private:
  std::string _folder = (std::filesystem::temp_directory_path() / "cellarlight-test-XXXXXX").string();
};

[[maybe_unused]] const auto* const surroundings = testing::AddGlobalTestEnvironment(new Surroundings);

}  // namespace
