// Records to JSON and back: our mapper compared with nlohmann-json on the same records.
#include <benchmark/benchmark.h>

#include <map>
#include <nlohmann/json.hpp>

#include "net/json/json_mapper.h"

namespace net {

// Turns 200 made-up players into JSON text and back with JsonMapper and with nlohmann-json. Write
// and Read hold the shared loops and take the conversion as a function, so both libraries get the
// same records. Position and Player are described twice, through Fields for our mapper and through
// a macro for the other, and both lists must name the same members. Equality is there for Read,
// which checks the result.
struct Position {
  double x = 0;
  double y = 0;

  static auto Fields() { return FieldList(Field("x", &Position::x), Field("y", &Position::y)); }
  bool operator==(const Position&) const = default;
};
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Position, x, y)

struct Player {
  std::string name;
  std::string motto;
  std::int64_t id = 0;
  int score = 0;
  bool isOnline = false;
  Position position;
  std::vector<int> levels;
  std::map<std::string, int> items;

  static auto Fields() {
    return FieldList(Field("name", &Player::name), Field("motto", &Player::motto), Field("id", &Player::id),
                     Field("score", &Player::score), Field("isOnline", &Player::isOnline),
                     Field("position", &Player::position), Field("levels", &Player::levels),
                     Field("items", &Player::items));
  }
  bool operator==(const Player&) const = default;
};
// Defines the conversion functions beside the type, because nlohmann-json finds them through the
// type's namespace.
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Player, name, motto, id, score, isOnline, position, levels, items)

namespace {

std::vector<Player> MakePlayers() {
  std::vector<Player> players;
  for (int i = 0; i < 200; ++i) {
    // Values follow the order of the fields. The quotes in the motto need escaping, and the id
    // does not fit in 32 bits. For i = 3 the id is 10,000,002,931, the score 93 and isOnline true.
    players.push_back({"player " + std::to_string(i),
                       "Dig deeper, \"always\", until the lamp goes out",
                       10'000'000'000 + i * 977,
                       i * 31,
                       i % 3 == 0,
                       {i * 0.37, 1.0 / (i + 1)},
                       {i, i + 1, i + 2, 1000 * i},
                       {{"lamp", i}, {"rope", 2}, {"gold", i * i}}});
  }
  return players;
}

void Write(benchmark::State& state, auto toJson) {
  const std::vector<Player> players = MakePlayers();
  std::size_t size = 0;
  // Adding up the sizes uses each result and counts the bytes this library really wrote, as the
  // two may format differently.
  for (auto _ : state) size += toJson(players).size();
  state.SetBytesProcessed(static_cast<std::int64_t>(size));
}

void Read(benchmark::State& state, auto toPlayers) {
  const std::string text = nlohmann::json(MakePlayers()).dump();
  // Both readers get the text nlohmann-json wrote, and the fractions must come back exactly equal.
  // The check runs once, outside the timing.
  if (toPlayers(text) != MakePlayers()) state.SkipWithError("the records changed");
  for (auto _ : state) benchmark::DoNotOptimize(toPlayers(text));
  state.SetBytesProcessed(static_cast<std::int64_t>(text.size() * state.iterations()));
}

void WriteOurs(benchmark::State& state) {
  Write(state, [](const auto& players) { return JsonMapper::ToJson(players); });
}
void WriteNlohmann(benchmark::State& state) {
  Write(state, [](const auto& players) { return nlohmann::json(players).dump(); });
}
void ReadOurs(benchmark::State& state) {
  Read(state, [](const std::string& text) { return JsonMapper::ToObject<std::vector<Player>>(text); });
}
void ReadNlohmann(benchmark::State& state) {
  Read(state, [](const std::string& text) { return nlohmann::json::parse(text).get<std::vector<Player>>(); });
}

BENCHMARK(WriteOurs);
BENCHMARK(WriteNlohmann);
BENCHMARK(ReadOurs);
BENCHMARK(ReadNlohmann);

}  // namespace
}  // namespace net
