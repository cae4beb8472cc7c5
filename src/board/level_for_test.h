// The game's ground with objects made for the tests: the game's own objects depend on more than a board.
#pragma once

#include <filesystem>

#include "app/content/tile_content_library.h"
#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/base/files.h"
#include "engine/objects/stage.h"

namespace board {

// Gives tests a content folder that holds links to the game's files next to a few small objects of
// its own. While an instance lives, the engine reads from that folder; its end sets an empty path
// again. Create it before anything that looks up content, then let LoadLook step a stage until the
// tile library is ready.
class LevelContentForTest {
 public:
  LevelContentForTest() {
    // Built before SetFolder is called, because its constructor has to find the game's own files.
    static const Folder folder;  // one for all tests
    engine::Content::SetFolder(folder.Path());
  }
  ~LevelContentForTest() { engine::Content::SetFolder({}); }

  static app::TileContentLibrary& LoadLook(engine::Stage& stage) {
    auto& look = *engine::Assets::Find<app::TileContentLibrary>("look");
    const engine::Task<> load = look.LoadAsync();
    for (int i = 0; i < 100 && !load.IsDone(); ++i) stage.Step();
    return look;
  }

 private:
  struct Folder : engine::TemporaryFolder {
    Folder() {
      namespace fs = std::filesystem;
      // Two parents up from level_parts/view.json is the content root. It is absolute, since a
      // relative link target would be read from the link's own directory.
      const fs::path game =
          fs::absolute(engine::Content::Find("level_parts/view", ".json")).parent_path().parent_path();
      // A directory is visited before what it holds, so it exists when the links inside it are
      // made.
      for (const auto& entry : fs::recursive_directory_iterator(game)) {
        const fs::path link = Path() / fs::relative(entry.path(), game);
        if (entry.is_directory()) {
          fs::create_directory(link);
        } else {
          fs::create_symlink(entry.path(), link);
        }
      }
      Write("thing", R"({"name": "thing", "WorldEntity": {}})");
      // Category 1 and kind 120 must match PaysReward and SpecialKind in
      // object_state_registry.cpp. The star, the barrel and the crate have no reward.
      for (const std::string key : {"coin", "gem", "star", "barrel", "crate"}) {
        // The gem is the special object of a level.
        const std::string reward = key == "coin"  ? R"("category": 1, "reward": {"kind": 1, "amount": 5}, )"
                                   : key == "gem" ? R"("category": 1, "reward": {"kind": 120, "amount": 1}, )"
                                                  : "";
        Write("own_" + key,
              R"({"type": "WorldObjectDefinition", )" + reward + R"("prefab": "thing", "key": ")" + key + R"("})");
      }
      Write("wall", R"({"name": "wall", "prefab": "level_parts/block"})");
      Write("walled_view", R"({"prefab": "level_parts/view", "TileWorldView": {"borderBlock": "wall"}})");
      Write("look", R"({
        "type": "TileContentLibrary", "backdrops": ["pictures/backdrops/far"],
        "blocks": [{"kind": "earth", "key": "level_parts/blocks/earth"}, {"kind": "stone", "key": "level_parts/blocks/stone"}],
        "collectables": ["own_coin", "own_gem", "own_star"],
        "decoration": ["own_barrel"], "places": ["own_crate"]})");
    }
    void Write(const std::string& address, const std::string& json) const {
      engine::Files::Write(Path() + "/" + address + ".json", json);
    }
  };
};

}  // namespace board
