// Makes one sound from tones, noise and reverb. Times are in seconds, pitches in hertz. Only relative volumes
// matter, because the total loudness is set at the end. Phones play nothing below 200 hertz, so heavy sounds need some
// energy above that, too.
//
//   synth.Play(Tone{.pitch = 110, .end = 55, .seconds = 0.2f});      // a thud
//   synth.Play(Noise{.low = 200, .high = 900, .seconds = 0.08f});    // and the dust it raises
//   synth.Room(0.3f);
#pragma once

#include <cstdint>
#include <vector>

namespace sounds {

struct Tone {
  float at = 0;  // when it starts
  float pitch = 440;
  float end = 0;         // the pitch glides there; 0: stays
  float seconds = 0.3f;  // until it has nearly faded
  float volume = 1;
  float attack = 0.004f;  // longer is softer
  float wood = 0;         // the short knock of a struck bar above the tone
  float warmth = 0.15f;   // share of the octave above
};

struct Noise {
  float at = 0;
  float low = 100, high = 1000;  // the band that remains
  float seconds = 0.2f;
  float volume = 1;
  float attack = 0.003f;
  bool isSteady = false;  // does not fade
};

class Synth {
 public:
  // In a loop, sound beyond the end continues at the beginning. The rate is in samples per second.
  Synth(float seconds, bool isLoop, int rate, std::uint32_t seed);

  void Play(const Tone& tone);
  void Play(const Noise& noise);
  void Room(float share, float size = 1);  // the reverb of a cellar; with a greater size, of a cave
  float Chance(float from, float to);

  // Removes shrill and inaudibly deep parts, and sets the loudness.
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
  float peak;      // share of full scale
  float loudness;  // decibels relative to full scale, of the loudest twentieth of a second, on a small loudspeaker
  float sharp;     // share of the energy above 4000 hertz
};
Levels Measure(const std::vector<float>& samples, int rate);

}  // namespace sounds
