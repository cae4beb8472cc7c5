// Calendar time and spans, in ticks of 100 nanoseconds.
//
// A DateTime counts from the start of year 1; its kind says how to read it but takes no part in comparisons. The
// minimum, which is also the default, means "not set". A TimeSpan saturates instead of overflowing: the largest one
// means "never", and adding to it changes nothing.
#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

class TimeSpan {
 public:
  static constexpr std::int64_t TicksPerSecond = 10'000'000;

  constexpr TimeSpan() = default;
  constexpr explicit TimeSpan(std::int64_t ticks) : _ticks(ticks) {}
  static constexpr TimeSpan Max() { return TimeSpan(INT64_MAX); }
  static constexpr TimeSpan Min() { return TimeSpan(INT64_MIN); }

  // Rounded to the tick. Values out of range saturate, and NaN gives zero.
  static TimeSpan FromSeconds(double seconds);
  static TimeSpan FromMilliseconds(double milliseconds) { return FromSeconds(milliseconds / 1000); }
  static TimeSpan FromMinutes(double minutes) { return FromSeconds(minutes * 60); }
  static TimeSpan FromHours(double hours) { return FromSeconds(hours * 3600); }
  static TimeSpan FromDays(double days) { return FromSeconds(days * 86400); }

  constexpr std::int64_t Ticks() const { return _ticks; }
  constexpr double TotalSeconds() const { return static_cast<double>(_ticks) / TicksPerSecond; }
  constexpr double TotalMilliseconds() const { return static_cast<double>(_ticks) / (TicksPerSecond / 1000); }
  constexpr double TotalHours() const { return TotalSeconds() / 3600; }

  // The seconds of days:hours:minutes:seconds, with the span's sign.
  constexpr int Seconds() const { return static_cast<int>(_ticks / TicksPerSecond % 60); }

  TimeSpan operator+(TimeSpan other) const;
  TimeSpan operator-(TimeSpan other) const;
  TimeSpan operator-() const { return TimeSpan() - *this; }
  TimeSpan operator*(double factor) const;
  constexpr auto operator<=>(const TimeSpan&) const = default;

 private:
  std::int64_t _ticks = 0;
};

enum class DateKind { Unspecified, Utc, Local };

class DateTime {
 public:
  constexpr DateTime() = default;
  constexpr explicit DateTime(std::int64_t ticks, DateKind kind = DateKind::Unspecified) : _ticks(ticks), _kind(kind) {}
  DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0,
           DateKind kind = DateKind::Unspecified);  // throws OutOfRangeError for a date that does not exist
  static constexpr DateTime Min() { return DateTime(0); }
  static constexpr DateTime Max() { return DateTime(3'155'378'975'999'999'999); }  // the end of year 9999

  static DateTime FromUnixSeconds(double seconds);  // UTC
  double UnixSeconds() const;                       // local and unspecified times are not converted

  constexpr std::int64_t Ticks() const { return _ticks; }
  constexpr DateKind Kind() const { return _kind; }
  constexpr bool IsSet() const { return _ticks != 0; }

  int Year() const;
  int Month() const;
  int Day() const;
  int Hour() const { return static_cast<int>(_ticks / (3600 * TimeSpan::TicksPerSecond) % 24); }
  int Minute() const { return static_cast<int>(_ticks / (60 * TimeSpan::TicksPerSecond) % 60); }
  int Second() const { return static_cast<int>(_ticks / TimeSpan::TicksPerSecond % 60); }
  DateTime Date() const;  // midnight of that day

  DateTime ToUtc() const;    // an unspecified time is taken as local
  DateTime ToLocal() const;  // an unspecified time is taken as UTC

  DateTime AddSeconds(double seconds) const;  // rounds `seconds` to the millisecond

  DateTime operator+(TimeSpan span) const;  // saturates at Min and Max
  DateTime operator-(TimeSpan span) const;
  TimeSpan operator-(DateTime other) const { return TimeSpan(_ticks) - TimeSpan(other._ticks); }
  constexpr std::strong_ordering operator<=>(const DateTime& other) const { return _ticks <=> other._ticks; }
  constexpr bool operator==(const DateTime& other) const { return _ticks == other._ticks; }

  // "2026-12-31T14:49:06.1234567Z": parses back to the same ticks and kind. Parse also accepts an offset ("+02:00",
  // which gives local time), a missing time or fraction, and a space in place of the T. Throws FormatError.
  std::string ToIso() const;
  static DateTime Parse(std::string_view text);
  static bool TryParse(std::string_view text, DateTime& result);

 private:
  std::int64_t _ticks = 0;
  DateKind _kind = DateKind::Unspecified;
};

}  // namespace engine
