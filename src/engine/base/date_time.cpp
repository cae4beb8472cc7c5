/*
 * Turns tick counts into calendar fields, other zones and ISO text, and back. DateTime arithmetic
 * saturates and then passes through Clamped, so its results stay within years 1 to 9999. Zone
 * changes ask the C library for the offset at a given UTC instant. Parsing eats the text from the
 * front with ReadNumber and Skip, then leaves the range checks to the calendar constructor.
 */
#include "engine/base/date_time.h"

#include <fmt/format.h>

#include <chrono>
#include <cmath>
#include <ctime>

#include "engine/base/errors.h"

namespace engine {
namespace {

constexpr std::int64_t TicksPerDay = 86400 * TimeSpan::TicksPerSecond;
// From 1 January of year 1 to 1 January 1970 in the Gregorian calendar.
constexpr std::int64_t DaysToUnixEpoch = 719'162;
constexpr std::int64_t UnixEpochTicks = DaysToUnixEpoch * TicksPerDay;

std::int64_t ToTicks(double ticks) {
  // NaN and values out of range go first, because llrint has no defined result for them. The bound
  // is 2^63, as INT64_MAX has no exact double.
  if (std::isnan(ticks)) return 0;
  if (ticks >= 9.2233720368547758e18) return INT64_MAX;
  if (ticks <= -9.2233720368547758e18) return INT64_MIN;
  return std::llrint(ticks);
}

std::int64_t Add(std::int64_t a, std::int64_t b) {
  std::int64_t sum;
  if (!__builtin_add_overflow(a, b, &sum)) return sum;
  // A sum overflows only if both terms have the same sign, so the sign of b tells which end was
  // passed.
  return b > 0 ? INT64_MAX : INT64_MIN;
}

std::chrono::year_month_day CalendarDay(std::int64_t ticks) {
  return std::chrono::sys_days(std::chrono::days(ticks / TicksPerDay - DaysToUnixEpoch));
}

DateTime Clamped(std::int64_t ticks, DateKind kind) {
  return DateTime(ticks < 0 ? 0 : ticks > DateTime::Max().Ticks() ? DateTime::Max().Ticks() : ticks, kind);
}

std::int64_t OffsetSecondsOfUtc(std::int64_t utcTicks) {
  const std::time_t seconds = (utcTicks - UnixEpochTicks) / TimeSpan::TicksPerSecond;
  std::tm local;
  // Seconds east of UTC, daylight saving included. A time that localtime_r cannot convert is
  // treated as UTC.
  return localtime_r(&seconds, &local) ? local.tm_gmtoff : 0;
}

// Reads up to `maxDigits` digits; false if there are none.
bool ReadNumber(std::string_view& text, std::size_t maxDigits, int& number) {
  std::size_t n = 0;
  number = 0;
  while (n < text.size() && n < maxDigits && text[n] >= '0' && text[n] <= '9') number = number * 10 + (text[n++] - '0');
  text.remove_prefix(n);
  return n > 0;
}

bool Skip(std::string_view& text, char c) {
  if (text.empty() || text.front() != c) return false;
  text.remove_prefix(1);
  return true;
}

}  // namespace

TimeSpan TimeSpan::FromSeconds(double seconds) { return TimeSpan(ToTicks(seconds * TicksPerSecond)); }

TimeSpan TimeSpan::operator+(TimeSpan other) const {
  // Checked before adding, or Max plus a negative span would become an ordinary span.
  if (*this == Max() || other == Max()) return Max();
  return TimeSpan(Add(_ticks, other._ticks));
}

TimeSpan TimeSpan::operator-(TimeSpan other) const {
  if (*this == Max()) return Max();
  std::int64_t difference;
  if (!__builtin_sub_overflow(_ticks, other._ticks, &difference)) return TimeSpan(difference);
  // Subtracting a negative span can only overflow upwards: zero minus Min gives Max.
  return other._ticks < 0 ? Max() : Min();
}

TimeSpan TimeSpan::operator*(double factor) const { return TimeSpan(ToTicks(static_cast<double>(_ticks) * factor)); }

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second, DateKind kind) : _kind(kind) {
  const std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
  // The year needs its own check, since chrono also accepts the years 0 and 10000; ok() rejects
  // days such as 30 February.
  if (year < 1 || year > 9999 || !date.ok() || hour < 0 || hour > 23 || minute < 0 || minute > 59 || second < 0 ||
      second > 59) {
    throw OutOfRangeError(fmt::format("no such date: {}-{}-{} {}:{}:{}", year, month, day, hour, minute, second));
  }
  const auto days = std::chrono::sys_days(date).time_since_epoch().count() + DaysToUnixEpoch;
  _ticks = days * TicksPerDay + ((hour * 60 + minute) * 60 + second) * TimeSpan::TicksPerSecond;
}

DateTime DateTime::FromUnixSeconds(double seconds) {
  return Clamped(Add(UnixEpochTicks, TimeSpan::FromSeconds(seconds).Ticks()), DateKind::Utc);
}

double DateTime::UnixSeconds() const { return TimeSpan(_ticks - UnixEpochTicks).TotalSeconds(); }

int DateTime::Year() const { return static_cast<int>(CalendarDay(_ticks).year()); }
int DateTime::Month() const { return static_cast<int>(static_cast<unsigned>(CalendarDay(_ticks).month())); }
int DateTime::Day() const { return static_cast<int>(static_cast<unsigned>(CalendarDay(_ticks).day())); }
DateTime DateTime::Date() const { return DateTime(_ticks - _ticks % TicksPerDay, _kind); }

DateTime DateTime::ToUtc() const {
  if (_kind == DateKind::Utc) return *this;
  // The zone's offset can only be looked up for a UTC time: guess one, then look up the offset there.
  const auto guess = _ticks - OffsetSecondsOfUtc(_ticks) * TimeSpan::TicksPerSecond;
  // Take a zone that goes from +1 to +2 hours at 01:00 UTC. Local 01:30, looked up as if it were
  // UTC, gives +2 and a guess of 23:30 the day before. The offset there is +1, so the result is
  // 00:30 UTC.
  return Clamped(_ticks - OffsetSecondsOfUtc(guess) * TimeSpan::TicksPerSecond, DateKind::Utc);
}

DateTime DateTime::ToLocal() const {
  if (_kind == DateKind::Local) return *this;
  return Clamped(_ticks + OffsetSecondsOfUtc(_ticks) * TimeSpan::TicksPerSecond, DateKind::Local);
}

DateTime DateTime::AddSeconds(double seconds) const {
  return *this + TimeSpan::FromMilliseconds(std::nearbyint(seconds * 1000));
}

DateTime DateTime::operator+(TimeSpan span) const { return Clamped(Add(_ticks, span.Ticks()), _kind); }
DateTime DateTime::operator-(TimeSpan span) const { return Clamped((TimeSpan(_ticks) - span).Ticks(), _kind); }

std::string DateTime::ToIso() const {
  auto text = fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}", Year(), Month(), Day(), Hour(), Minute(), Second());
  if (const auto fraction = _ticks % TimeSpan::TicksPerSecond) {
    text += fmt::format(".{:07}", fraction);
    // 5'000'000 ticks become ".5". The fraction is not zero, so the search stops at one of its
    // digits.
    text.erase(text.find_last_not_of('0') + 1);
  }
  if (_kind == DateKind::Utc) text += 'Z';
  if (_kind == DateKind::Local) {
    const auto minutes = (_ticks - ToUtc()._ticks) / (60 * TimeSpan::TicksPerSecond);
    text += fmt::format("{}{:02}:{:02}", minutes < 0 ? '-' : '+', std::abs(minutes) / 60, std::abs(minutes) % 60);
  }
  return text;
}

DateTime DateTime::Parse(std::string_view text) {
  DateTime result;
  // TryParse shortens its own copy of the view, so the message still shows the whole text.
  if (!TryParse(text, result))
    throw FormatError(fmt::format("\"{}\" is not a date such as 2026-12-31T14:49:06Z", text));
  return result;
}

bool DateTime::TryParse(std::string_view text, DateTime& result) {
  int year, month, day, hour = 0, minute = 0, second = 0;
  std::int64_t fraction = 0;
  if (!ReadNumber(text, 4, year) || !Skip(text, '-') || !ReadNumber(text, 2, month) || !Skip(text, '-') ||
      !ReadNumber(text, 2, day)) {
    return false;
  }
  if (Skip(text, 'T') || Skip(text, ' ')) {
    if (!ReadNumber(text, 2, hour) || !Skip(text, ':') || !ReadNumber(text, 2, minute)) return false;
    if (Skip(text, ':') && !ReadNumber(text, 2, second)) return false;
    if (Skip(text, '.')) {
      const auto before = text.size();
      int digits;
      if (!ReadNumber(text, 7, digits)) return false;
      fraction = digits;
      // Scales to ticks by the count of digits read, leading zeros included: ".05" gives 5 from
      // two digits, then 500'000.
      for (auto n = before - text.size(); n < 7; ++n) fraction *= 10;
      // Drops digits finer than a tick, nine at a time so that the int cannot overflow.
      for (int rest; ReadNumber(text, 9, rest);) {
      }
    }
  }
  try {
    // From here on `result` is changed, even if a bad zone then makes the call return false.
    result = DateTime(year, month, day, hour, minute, second) + TimeSpan(fraction);
  } catch (const OutOfRangeError&) {
    return false;
  }
  if (text.empty()) return true;
  if (text == "Z") {
    result._kind = DateKind::Utc;
    return true;
  }
  const bool isWest = text.front() == '-';
  int hours, minutes = 0;
  if (!Skip(text, '+') && !Skip(text, '-')) return false;
  if (!ReadNumber(text, 2, hours)) return false;
  Skip(text, ':');
  // Colon and minutes are optional: "+02", "+0200" and "+02:00" mean the same.
  ReadNumber(text, 2, minutes);
  if (!text.empty()) return false;
  const auto offset = TimeSpan((isWest ? -1 : 1) * (hours * 60 + minutes) * 60 * TimeSpan::TicksPerSecond);
  // 14:00+02:00 is 12:00 UTC, which then becomes this machine's local time; the offset in the text
  // is not kept.
  result = DateTime((result - offset).Ticks(), DateKind::Utc).ToLocal();
  return true;
}

}  // namespace engine
