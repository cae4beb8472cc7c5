// Content for a single test, which replaces the game's while it exists.
#pragma once

#include "engine/assets/content.h"
#include "engine/base/files.h"

namespace world {

class ContentForTest {
 public:
  ~ContentForTest() { engine::Content::SetFolder("content"); }

  void Write(const std::string& address, const std::string& json) {
    engine::Files::Write(_folder.Path() + "/" + address + ".json", json);
    engine::Content::SetFolder(_folder.Path());
  }

 private:
  engine::TemporaryFolder _folder;
};

}  // namespace world
