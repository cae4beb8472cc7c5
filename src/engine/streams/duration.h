// How long something waits: in game time unless it says otherwise. Game time stands still while the game is paused.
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

// The moment at which a duration that starts now is over.
struct Deadline {
  explicit Deadline(Duration duration);
  bool IsOver() const;

  double due;
  Duration::Kind kind;
};

}  // namespace engine
