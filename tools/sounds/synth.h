// Makes one sound out of tones, noise and the room around them. Times are seconds, pitches hertz, volumes shares of 1;
// the loudness of the whole is set at the end, so only the proportions matter here. Telephones give nothing below 200
// hertz: what is heavy needs a body above that, too.
//
//   synth.Tone({.pitch = 110, .end = 55, .seconds = 0.2f});   // a thud
//   synth.Noise({.low = 200, .high = 900, .seconds = 0.08f}); // and what it stirs up
//   synth.Room(0.3f);
#pragma once

#include <cstdint>
#include <vector>

namespace sounds {

struct Tone {
  float at = 0;  // when it begins
  float pitch = 440;
  float end = 0;         // where the pitch glides to; 0: it stays
  float seconds = 0.3f;  // until it has nearly faded
  float volume = 1;
  float attack = 0.004f;  // longer is softer
  float wood = 0;         // the short knock of a struck bar above the tone
  float warmth = 0.15f;   // how much of the octave above sounds with it
};

struct Noise {
  float at = 0;
  float low = 100, high = 1000;  // what is left of it
  float seconds = 0.2f;
  float volume = 1;
  float attack = 0.003f;
  bool isSteady = false;  // does not fade
};

class Synth {
 public:
  // In a loop what sounds beyond the end goes on at the beginning. The rate is in samples a second.
  Synth(float seconds, bool isLoop, int rate, std::uint32_t seed);

  void Play(const Tone& tone);
  void Play(const Noise& noise);
  void Room(float share, float size = 1);  // the echo of a cellar; of a cave with a greater size
  float Chance(float from, float to);

  // Nothing shrill, nothing too deep to be heard, and as loud as asked for.
  std::vector<float> Finish(float loudness);

 private:
  int Count(float seconds) const { return static_cast<int>(seconds * static_cast<float>(_rate)); }
  void Add(float at, const std::vector<float>& samples);

  bool _isLoop;
  int _rate;
  std::uint32_t _seed;
  std::vector<float> _samples;
};

struct Levels {
  float peak;      // share of full
  float loudness;  // decibels below full, of the loudest twentieth of a second, as a small loudspeaker gives it
  float sharp;     // share of the energy above 4000 hertz
};
Levels Measure(const std::vector<float>& samples, int rate);

}  // namespace sounds
