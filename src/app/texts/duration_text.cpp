/*
 * Splits whole seconds into units, picks a pattern by the largest unit that is not 0, and fills it
 * in. The formats share this path in Write and differ in their pattern table and in the function
 * that fills a pattern; for the localized one the table holds text keys instead.
 */
#include "app/texts/duration_text.h"

#include <cmath>

#include "app/texts/localization.h"
#include "engine/base/maths.h"
#include "engine/base/text.h"

namespace app {
namespace {

// By the largest unit in the span, from days down.
using Patterns = const char* const[4];
constexpr Patterns Clock{"{0}d {1}h {2}m", "{0}:{1:02}:{2:02}", "{0}:{1:02}", "0:{0:02}"};
constexpr Patterns Words{"{0}d {1}h {2}m", "{0}h {1}m {2}s", "{0}m {1}s", "{0}s"};
constexpr Patterns Keys{"duration.days", "duration.hours", "duration.minutes", "duration.seconds"};

// 11220 seconds are 3 hours, 7 minutes and 0 seconds, so Clock gives "3:07:00". From one day on
// the seconds are left out: 93900 and 93959 both give "1d 2h 5m".
template <class F>
std::string Write(int seconds, const Patterns& patterns, F format) {
  const int days = seconds / 86400, hours = seconds / 3600 % 24, minutes = seconds / 60 % 60;
  if (days >= 1) return format(patterns[0], days, hours, minutes);
  if (hours >= 1) return format(patterns[1], hours, minutes, seconds % 60);
  if (minutes >= 1) return format(patterns[2], minutes, seconds % 60);
  return format(patterns[3], seconds % 60);
}

// An object rather than a function template, so that it can be passed to Write without naming its
// argument types.
constexpr auto Fill = [](const char* pattern, auto... numbers) { return engine::Format(pattern, numbers...); };

}  // namespace

std::string DurationText::Format(int seconds) { return Write(seconds, Clock, Fill); }
std::string DurationText::FormatAlternate(int seconds) { return Write(seconds, Words, Fill); }
std::string DurationText::FormatLocalized(int seconds) {
  return Write(seconds, Keys, [](const char* key, auto... numbers) { return Localization::Format(key, numbers...); });
}
// Minutes are not wrapped at 60, so 11220 seconds give "187:00".
std::string DurationText::FormatMinutesSeconds(int seconds) { return Fill(Clock[2], seconds / 60, seconds % 60); }

// Floor also rounds negative spans down: 59.9 becomes 59, and -0.5 becomes -1.
int TimeUtil::ToWholeSeconds(engine::TimeSpan span) { return engine::ToInteger(std::floor(span.TotalSeconds())); }

}  // namespace app
