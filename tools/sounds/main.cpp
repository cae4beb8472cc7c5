// Makes the sounds of the game and prints their loudness.
//
//   make_sounds content/sounds
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "engine/base/files.h"
#include "sound.h"

using namespace sounds;

namespace {

// WAV: one channel, 16 bits.
std::string Pack(const std::vector<float>& samples, int rate) {
  std::string file;
  const auto add = [&](std::uint32_t value, int bytes) {
    // Lowest byte first, as WAV wants it: 44100, or AC44 in hexadecimal, becomes 44 AC 00 00. The
    // shift binds tighter than the mask.
    for (int i = 0; i < bytes; ++i) file += static_cast<char>(value >> 8 * i & 255);
  };
  const auto size = static_cast<std::uint32_t>(samples.size() * 2);
  // The first size counts what follows it: 36 bytes of header and the samples.
  file += "RIFF", add(36 + size, 4), file += "WAVEfmt ";
  add(16, 4), add(1, 2), add(1, 2), add(rate, 4), add(rate * 2, 4), add(2, 2), add(16, 2);
  file += "data", add(size, 4);
  // Samples must lie between -1 and 1, or they wrap around. A negative one keeps its two's
  // complement in the lower two bytes: -1 becomes -32767, stored as 01 80.
  for (const float sample : samples) add(static_cast<std::uint32_t>(std::lround(sample * 32767)), 2);
  return file;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) {
    std::fputs("make_sounds FOLDER\n", stderr);
    return 1;
  }
  std::filesystem::create_directories(arguments[1]);
  bool isSound = true;
  fmt::print("{:16}{:>8}{:>8}{:>10}{:>8}\n", "", "seconds", "peak", "loudness", "sharp");
  // The sounds have entered themselves into this list in their constructors, before main began.
  for (const Sound* sound : Sound::All()) {
    std::uint32_t seed = 1;
    // The seed depends on the name alone, so adding or moving other sounds leaves this one's
    // chances as they are.
    for (const char c : sound->name) seed = seed * 31 + static_cast<std::uint8_t>(c);
    Synth synth(sound->seconds, sound->ending == Loops, sound->Rate(), seed);
    sound->make(synth);
    const auto samples = synth.Finish(sound->loudness);
    const Levels levels = Measure(samples, sound->Rate());
    const bool isSoft = levels.peak < 0.9f && levels.sharp < 0.05f;
    // A sound that fails is still written and the others still follow; the failure shows in the
    // exit code.
    isSound = isSound && isSoft;
    fmt::print("{:16}{:8.2f}{:8.2f}{:10.1f}{:7.1f}%{}\n", sound->name, sound->seconds, levels.peak, levels.loudness,
               levels.sharp * 100, isSoft ? "" : "  too sharp or too loud");
    engine::Files::Write(fmt::format("{}/{}.wav", arguments[1], sound->name), Pack(samples, sound->Rate()));
  }
  return isSound ? 0 : 1;
}
