/*
 * Pins down the exact texts for durations, amounts and styled patterns, mostly at the values where
 * the format changes. The expected strings include the markup for pictures and colors, so a change
 * to that markup shows up here.
 */
#include <gtest/gtest.h>

#include "app/texts/amount_text.h"
#include "app/texts/duration_text.h"
#include "app/texts/indexed_list_model.h"
#include "engine/objects/stage.h"

namespace app {
namespace {

using namespace engine;
using foundation::AmountKind;

TEST(DurationText, ShowsTheLargestUnits) {
  // Days replace the clock format from 86400 seconds on and drop the seconds: 90061 becomes "1d 1h
  // 1m", while 86399 is still "23:59:59".
  const struct {
    int seconds;
    const char *text, *alternate;
  } cases[] = {{90061, "1d 1h 1m", "1d 1h 1m"},
               {86400, "1d 0h 0m", "1d 0h 0m"},
               {86399, "23:59:59", "23h 59m 59s"},
               {3661, "1:01:01", "1h 1m 1s"},
               {61, "1:01", "1m 1s"},
               {59, "0:59", "59s"},
               {0, "0:00", "0s"},
               {-5, "0:-5", "-5s"}};
  for (const auto& c : cases) {
    EXPECT_EQ(DurationText::Format(c.seconds), c.text);
    EXPECT_EQ(DurationText::FormatAlternate(c.seconds), c.alternate);
  }
  // Minutes do not carry into hours: 3725 is 62 * 60 + 5.
  EXPECT_EQ(DurationText::FormatMinutesSeconds(3725), "62:05");
}

TEST(TimeUtil, RoundsDownAndNeverOverflows) {
  EXPECT_EQ(TimeUtil::ToWholeSeconds(TimeSpan::FromSeconds(2.9)), 2);
  EXPECT_EQ(TimeUtil::ToWholeSeconds(TimeSpan::FromSeconds(-0.5)), -1);
  EXPECT_EQ(TimeUtil::ToWholeSeconds(TimeSpan::Max()), INT_MAX);
}

TEST(AmountText, ShowsThePictureThenTheNumber) {
  const Stage stage;
  EXPECT_EQ(AmountText::Format({AmountKind::Coins, 250}), "<sprite=1>250");
  EXPECT_EQ(AmountText::Format({AmountKind::Coins, 250}, true), "<sprite=1><color=#ffd27aff>250</color>");
  EXPECT_EQ(AmountText::Format({AmountKind::None, 5}, true), "5");
  // An amount of 0 leaves just the value, without "0 / ".
  EXPECT_EQ(AmountText::FormatWithValue({AmountKind::Gems, 0}, 7), "<sprite=2>7");
  EXPECT_EQ(AmountText::FormatWithValue({AmountKind::Gems, 3}, 7), "<sprite=2>3 / 7");
}

TEST(TextStyles, WrapTextsAndApplyInPatterns) {
  IndexedListModel styles;
  styles.Entries = {{StyleId::Notice, false, {}, "<", ">"}, {StyleId::Coins, true, {1, 0.5f, 0, 1}, "", "!"}};
  EXPECT_EQ(styles.Get("text", StyleId::Notice), "<text>");
  EXPECT_EQ(styles.Get("text", StyleId::Gems), "text");
  // Style names ignore case, and "03" stays a number format. Gems has no entry, so its 20 is bare;
  // the empty text gets neither color nor "!".
  EXPECT_EQ(styles.Format("{0:COINS} {1:03} {0:gems} {2:coins}", 20, 7, ""), "<color=#ff8000ff>20</color>! 007 20 ");
}

}  // namespace
}  // namespace app
