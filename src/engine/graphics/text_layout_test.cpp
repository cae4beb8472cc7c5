/*
 * Checks how TextLayout breaks, balances, shrinks and tags its text, and how Font handles many
 * sizes and missing characters. Most expected widths are measured with the same font through
 * WidthOf, so the cases do not depend on the exact shapes of its letters. The source of sprites is
 * shared state, which the test for tags sets and clears again.
 */
#include "engine/graphics/text_layout.h"

#include <gmock/gmock.h>

#include <filesystem>

#include "engine/base/log.h"

namespace engine {
namespace {

const std::string Sentence = "Lamps light four cells";

// Without an area nothing wraps, so this is the width of the longest line.
float WidthOf(std::string_view text, TextStyle style = {}) { return TextLayout(text, style).Size().x; }

TEST(TextLayout, BreaksLinesBetweenWords) {
  const float width = WidthOf(Sentence);
  // A room of 0 is unlimited. The line feeds give "a", an empty line, "b" and another empty line,
  // four in all.
  const struct {
    const char* what;
    std::string text;
    float room;
    int lines;
  } cases[] = {{"all fits", Sentence, width, 1},
               {"one word less", Sentence, width - 1, 2},
               {"the space hangs over", "Lamps light ", WidthOf("Lamps light"), 1},
               {"open width", Sentence, 0, 1},
               {"line feeds", "a\n\nb\n", 0, 4},
               {"a long word", "Donaudampfschiff", WidthOf("Donaudampfschiff") * 0.6f, 2},
               {"no spaces", "日本語の文章", WidthOf("日本語"), 2},
               {"no full stop at the start", "日本語。", WidthOf("日本語"), 2},
               {"nothing", "", 100, 0}};
  for (const auto& c : cases) {
    const TextLayout layout(c.text, {}, {c.room, 0});
    EXPECT_EQ(layout.LineCount(), c.lines) << c.what;
    if (c.room > 0) EXPECT_LE(layout.Size().x, c.room) << c.what;
  }
  // The room holds only the longer word, so the shorter one moves to a line of its own. A split
  // word would make the widest line narrower than this.
  const float word = WidthOf("나다라");
  EXPECT_EQ(TextLayout("가 나다라", {}, {word, 0}).Size().x, word) << "Korean words are not split";
  // The scale makes the room slightly narrower than the text, which the layout's small allowance
  // has to absorb.
  EXPECT_EQ(TextLayout("3", {}, {WidthOf("3"), 0}, 0.999999f).LineCount(), 1) << "turned, exactly as wide as its text";
}

// Shared levels may contain them. The watchdog ends this test if they take too long.
TEST(TextLayout, BreaksEndlessWordsQuickly) {
  // A row of "m" offers no place to break, and every "<" could begin a tag. The small area and
  // minSize bring in the search for a size as well.
  for (const char letter : {'m', '<'}) {
    EXPECT_GT(TextLayout(std::string(10'000'000, letter), {.minSize = 10}, {200, 60}).LineCount(), 100) << letter;
  }
}

TEST(TextLayout, LeavesNoSingleWordOnTheLastCentredLine) {
  // Just wide enough for the first four words, so plain breaking would leave "more" alone.
  const Vec2 room{WidthOf("some words and one"), 0};
  const TextLayout centred("some words and one more", {.align = TextAlign::Centre}, room);
  EXPECT_EQ(centred.LineCount(), 2);
  EXPECT_EQ(centred.Size().x, WidthOf("and one more")) << "some words / and one more";
  // Text aligned left is not balanced, so its first line still fills the room.
  EXPECT_EQ(TextLayout("some words and one more", {}, room).Size().x, room.x);
}

TEST(TextLayout, KeepsItsSizeInUnitsAtEveryScale) {
  const Vec2 plain = TextLayout(Sentence, {.size = 20}).Size();
  // Laid out at 50 pixels and divided by 2.5 again. Letter widths need not scale exactly, hence
  // the tolerance.
  const Vec2 sharp = TextLayout(Sentence, {.size = 20}, {}, 2.5f).Size();
  EXPECT_NEAR(sharp.x, plain.x, plain.x * 0.03f);
  EXPECT_NEAR(sharp.y, plain.y, 1);
}

TEST(TextLayout, ShrinksToFitButNotBelowItsMinimumSize) {
  const Vec2 room{150, 40};
  const TextLayout fitting(Sentence, {.size = 60, .minSize = 8}, room);
  EXPECT_LE(fitting.Size().x, room.x);
  EXPECT_LE(fitting.Size().y, room.y);
  // Without a minSize the text keeps its size, so one unit more has to overflow the height.
  EXPECT_GT(TextLayout(Sentence, {.size = fitting.FontSize() + 1}, room).Size().y, room.y) << "the largest that fits";
  // Even 50 is too large for this room, but the text stops there.
  EXPECT_EQ(TextLayout(Sentence, {.size = 60, .minSize = 50}, room).FontSize(), 50);
  // Text that already fits is not touched.
  EXPECT_EQ(TextLayout("ok", {.size = 20, .minSize = 8}, room).FontSize(), 20);
}

TEST(TextLayout, ParsesTagsAndKeepsOtherBrackets) {
  // The source below refers to this sprite, so it must be cleared before the sprite goes. Being
  // square, the coin is as wide as the default font size, 32.
  Sprite coin(std::make_shared<Texture>(10, 10));
  TextLayout::SetSpriteSource([&](std::string_view name) { return name == "coin" ? Ref<Sprite>(coin) : nullptr; });
  const float width = WidthOf("Pay 20");
  // A change of color splits the run, and kerning across the split is lost.
  EXPECT_NEAR(WidthOf("Pay <color=#ffd27a>20</color>"), width, 1) << "except for kerning";
  EXPECT_NEAR(WidthOf("Pay <color=#FFD27A80>20"), width, 1) << "left open";
  EXPECT_EQ(WidthOf("Pay 20<sprite=coin>"), width + 32);
  EXPECT_GT(WidthOf("<color=red>"), WidthOf("color")) << "not a known color";
  EXPECT_GT(WidthOf("1 < 2 > 0"), WidthOf("1  0"));

  LogCapture log;
  EXPECT_EQ(WidthOf("Pay 20<sprite=gem>"), width + 32) << "a gap";
  // The same name a second time must not add another warning.
  TextLayout("<sprite=gem>", {});
  EXPECT_EQ(log.Count(LogLevel::Warning), 1);
  TextLayout::SetSpriteSource(nullptr);
}

TEST(TextLayout, HasItsUsualSizeAtScaleZero) {
  // A scale of 0 is treated as 1, so both sizes are exactly equal.
  EXPECT_EQ(TextLayout(Sentence, {}, {}, 0).Size(), TextLayout(Sentence, {}).Size());
}

TEST(Font, KeepsFewFilesOpenForManySizes) {
  const auto openFiles = [] {
    // Lists the open files of this process, as Linux shows them. The listing may itself hold one
    // open, but it does so in both counts.
    const std::filesystem::directory_iterator files("/proc/self/fd");
    return std::distance(begin(files), end(files));
  };
  const Font& font = Font::Default();
  const float width = font.Width("Lamp", 20);
  // Uses many sizes before counting, so that files opened on first use are already included.
  for (int size = 10; size < 40; ++size) font.Width("Lamp", size);
  const auto before = openFiles();
  for (int size = 10; size < 200; ++size) font.Render("Lamp", size, size % 3);
  EXPECT_LE(openFiles(), before);
  // Going through the other sizes must not disturb what is measured at this one.
  EXPECT_EQ(font.Width("Lamp", 20), width);
}

TEST(Font, TakesMissingCharactersFromItsFallback) {
  const Font& font = Font::Default();
  EXPECT_TRUE(font.HasAll("Grüße, Привет, Ελλάδα\n"));
  EXPECT_FALSE(font.HasAll("日本"));
  // Compares addresses: the result must be the shared fallback font itself, not an equal one.
  EXPECT_EQ(&font.For(U'日'), &Font::Asian());
  EXPECT_EQ(&font.For(U'a'), &font);
  // If the fallback lacks the character too, the font answers with itself, so there is always one
  // to draw with.
  EXPECT_EQ(&font.For(U'\U0010FFFF'), &font) << "no font has it";
}

}  // namespace
}  // namespace engine
