// How long to wait: in game time by default, which stops while the game is paused.
//
//   taps.Throttle(0.3f);                  // game time
//   changes.Throttle(RealSeconds(2));     // a paused game must save, too
//   co_await Frames(4);
#pragma once

#include <cstdint>

namespace engine {

struct Duration {
  enum class Kind : std::uint8_t { Game, Real, Frames };

  constexpr Duration(float gameSeconds) : amount(gameSeconds) {}
  constexpr Duration(Kind kind, double amount) : amount(amount), kind(kind) {}

  double amount;
  Kind kind = Kind::Game;
};

constexpr Duration Seconds(float seconds) { return seconds; }
constexpr Duration RealSeconds(float seconds) { return {Duration::Kind::Real, seconds}; }
constexpr Duration Frames(int frames) { return {Duration::Kind::Frames, static_cast<double>(frames)}; }

// The moment at which a duration is over: never in the timer step in which it began, so that no timer fires at once.
class Deadline {
 public:
  explicit Deadline(Duration duration);

  bool IsOver() const;
  bool IsBefore(const Deadline& other) const { return _due < other._due; }
  Duration::Kind Kind() const { return _kind; }
  // The next one of a regular series; if that has passed too, the series starts anew.
  Deadline Next(Duration period) const;

  static void BeginTimerStep();

 private:
  double _due;
  std::uint32_t _step;
  Duration::Kind _kind;
};

}  // namespace engine
