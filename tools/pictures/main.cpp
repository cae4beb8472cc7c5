// Draws the pictures of the game.
//
//   draw_pictures content/pictures           # all
//   draw_pictures content/pictures coin      # those with "coin" in their address
//   draw_pictures --sheet sheet.png coin     # in one picture, for review; writes nothing else
#include <fmt/format.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <thread>

#include "engine/base/files.h"
#include "picture.h"

using namespace pictures;
using engine::Pixel;
using engine::Texture;

namespace {

using List = std::vector<const Picture*>;

// The threads share one counter, and each increment hands out a different index, so no picture is
// drawn twice. The threads are declared after the counter and are therefore joined before it goes
// away. On return the files have been written, which SaveSheet relies on when it reads them back.
void SaveAll(const List& chosen, const std::string& folder) {
  std::atomic<std::size_t> next = 0;
  std::vector<std::jthread> hands;
  // The count may be reported as 0, and 1 / 2 is 0 too; with no thread at all nothing would be
  // drawn.
  for (unsigned i = 0; i < std::max(std::thread::hardware_concurrency() / 2, 1u); ++i) {
    hands.emplace_back([&] {
      for (std::size_t which = next++; which < chosen.size(); which = next++) chosen[which]->Save(folder);
    });
  }
}

// Arranged in rows, on the color of a dark room.
void SaveSheet(const List& chosen, const std::string& file) {
  const engine::TemporaryFolder folder;
  SaveAll(chosen, folder.Path());
  constexpr int Width = 1600, Gap = 12;
  std::vector<std::pair<Vec2Int, std::shared_ptr<Texture>>> placed;
  Vec2Int corner{Gap, Gap};
  int height = 0;
  for (const Picture* picture : chosen) {
    for (const std::string& name : picture->Files()) {
      auto texture = Texture::Load(folder.Path() + "/" + name + ".png");
      // A picture that opens a row stays there even if it is too wide, otherwise it would leave an
      // empty row behind. At x = 1400 one of 196 pixels needs 1608, so it moves down.
      if (corner.x > Gap && corner.x + texture->Width() + Gap > Width)
        corner = {Gap, corner.y + height + Gap}, height = 0;
      height = std::max(height, texture->Height());
      placed.emplace_back(corner, texture);
      corner.x += texture->Width() + Gap;
    }
  }
  const int rows = corner.y + height + Gap;
  Texture sheet(Width, rows, Pixel::From(Mix(Night, Deep, 0.5f)));
  for (const auto& [place, texture] : placed) {
    for (int y = 0; y < texture->Height(); ++y) {
      for (int x = 0; x < std::min(texture->Width(), Width - place.x); ++x) {
        const Color color = texture->Get(x, y);
        // Places count down from the top, rows count up: with 100 rows, a picture 50 high at place
        // 12 fills rows 38 to 87.
        const int row = rows - place.y - texture->Height() + y;
        sheet.Set(place.x + x, row, Mix(sheet.Get(place.x + x, row), color.WithAlpha(1), color.a));
      }
    }
  }
  sheet.SavePng(file);
}

}  // namespace

int main(int count, char** arguments) {
  std::vector<std::string> words(arguments + 1, arguments + count);
  const bool isSheet = !words.empty() && words[0] == "--sheet";
  if (isSheet) words.erase(words.begin());
  if (words.empty() || words.size() > 2) {
    std::fputs("draw_pictures [--sheet] WHERE [PART OF AN ADDRESS]\n", stderr);
    return 1;
  }
  List chosen = Picture::All();
  if (words.size() == 2) {
    std::erase_if(chosen, [&](auto* picture) { return picture->Address().find(words[1]) == std::string::npos; });
  }
  // Makes the layout of the sheet independent of the order in which the pictures were listed.
  std::ranges::sort(chosen, {}, &Picture::Address);
  isSheet ? SaveSheet(chosen, words[0]) : SaveAll(chosen, words[0]);
  fmt::print("{} drawn\n", chosen.size());
  // Choosing nothing counts as failure: the exit code is then 1.
  return chosen.empty();
}
