/*
 * Checks textures and sprites through real files: pictures are written to the temporary directory,
 * loaded again and compared pixel by pixel. Broken input is made by changing bytes of a picture
 * that was just saved, so no sample files are needed. Missing or undecodable pictures must give a
 * placeholder instead of an exception.
 */
#include "engine/graphics/texture.h"

#include <gmock/gmock.h>

#include <fstream>
#include <iterator>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/graphics/sprite.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr Pixel Red{255, 0, 0, 255}, Green{0, 255, 0, 128}, Blue{0, 0, 255, 255}, Clear{};

std::filesystem::path TestFile(const char* name) { return std::filesystem::path(testing::TempDir()) / name; }

std::vector<std::uint8_t> ReadAll(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

TEST(Texture, KeepsItsRowsBottomUpThroughAFile) {
  Texture texture(2, 2);
  texture.SetPixels(std::vector{Red, Green, Blue, Clear});
  texture.SavePng(TestFile("rows.png"));
  const auto loaded = Texture::Load(TestFile("rows.png"));
  EXPECT_THAT(loaded->Pixels(), ElementsAre(Red, Green, Blue, Clear));
  EXPECT_EQ(loaded->Name(), "rows");
  EXPECT_EQ(loaded->Get(0, 1), Blue.ToColor());
  // The four centres lie at 0.25 and 0.75, so y = 0.25 hits the bottom row exactly and x = 0.5 is
  // halfway between Red and Green.
  EXPECT_EQ(loaded->Sample({0.5f, 0.25f}), Lerp(Red.ToColor(), Green.ToColor(), 0.5f));
}

TEST(Texture, ClampsWrittenColors) {
  Texture texture(1, 1);
  // Below 0 gives 0, above 1 gives 255, NaN gives 0, and 0.5 * 255 = 127.5 is rounded up to 128.
  texture.Set(0, 0, Color(-0.2f, 3, std::nanf(""), 0.5f));
  EXPECT_EQ(texture.Pixels()[0], (Pixel{0, 255, 0, 128}));
}

TEST(Texture, CannotBeReadUnlessItIsReadable) {
  Texture texture(1, 1);
  texture.SetReadable(false);
  EXPECT_THROW(texture.Get(0, 0), InvalidOperationError);
  EXPECT_THROW(texture.Colors(), InvalidOperationError);
  EXPECT_NO_THROW(texture.Set(0, 0, Color()));
}

TEST(Texture, ShowsAPlaceholderForAMissingFileAndReportsItOnce) {
  LogCapture log;
  const auto first = Texture::Load("no/such/lamp.png");
  const auto second = Texture::Load("no/such/lamp.png");
  EXPECT_THAT(log.Texts(), ElementsAre(HasSubstr("no/such/lamp.png")));
  EXPECT_THAT(first->Colors(), testing::Contains(testing::Ne(first->Get(0, 0)))) << "a conspicuous pattern";
  EXPECT_EQ(second->Size(), first->Size());
}

TEST(Texture, RejectsBrokenAndOversizedPicturesBeforeDecodingThem) {
  Texture(3, 2, Red).SavePng(TestFile("sound.png"));
  const auto sound = ReadAll(TestFile("sound.png"));
  auto huge = sound;
  // A PNG stores its width big-endian in bytes 16 to 19, so this adds 65,536 to the 3.
  huge[17] = 1;  // 65,539 pixels wide
  auto cut = sound;
  // Ends right after the width, before the height.
  cut.resize(20);
  // A frame header of 60,000 x 60,000 after a comment.
  const std::vector<std::uint8_t> hugeJpeg{0xff, 0xd8, 0xff, 0xfe, 0,    4,    1, 2, 0xff, 0xc0, 0,
                                           11,   8,    0xea, 0x60, 0xea, 0x60, 1, 1, 0x11, 0};
  Texture texture(1, 1);
  EXPECT_TRUE(texture.Decode(sound));
  EXPECT_EQ(texture.Size(), Vec2(3, 2));
  for (const auto& broken : {huge, cut, hugeJpeg, {}}) {
    EXPECT_FALSE(texture.Decode(broken));
    EXPECT_EQ(texture.Width(), 32) << "the placeholder";
  }
}

TEST(Sprite, ReadsItsCutFromTheFileBesideThePicture) {
  Texture(48, 96, Red).SavePng(TestFile("post.png"));
  std::ofstream(TestFile("post.cut")) << R"({"pivot": {"x": 0.5, "y": 0}, "borders": {"left": 4}})";
  const auto sprite = Sprite::Load(TestFile("post.png"));
  // 96 pixels make one unit, so 48 x 96 becomes 0.5 x 1; the pivot at half the width moves the
  // left edge to -0.25.
  EXPECT_EQ(sprite->Bounds(), Rect(-0.25f, 0, 0.5f, 1));
  EXPECT_EQ(sprite->GetBorders().left, 4);
  // 40 + 10 exceeds the width of 48.
  EXPECT_THROW(Sprite(sprite->SharedTexture(), {.area = {40, 0, 10, 10}}), ArgumentError);
}

}  // namespace
}  // namespace engine
