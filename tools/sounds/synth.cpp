#include "synth.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace sounds {
namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;

int Count(float seconds) { return static_cast<int>(seconds * Synth::Rate); }

// Takes away what lies above a pitch, gently.
class LowPass {
 public:
  explicit LowPass(float hertz) : _share(1 - std::exp(-Turn * hertz / Synth::Rate)) {}
  float operator()(float sample) { return _value += (sample - _value) * _share; }

 private:
  float _share, _value = 0;
};

float Loudest(const std::vector<float>& samples) {
  const int window = Count(0.1f);
  double energy = 0, most = 0;
  for (int i = 0; i < static_cast<int>(samples.size()); ++i) {
    energy += samples[i] * samples[i];
    if (i >= window) energy -= samples[i - window] * samples[i - window];
    most = std::max(most, energy);
  }
  return static_cast<float>(std::sqrt(most / window));
}

// Rises, fades away, and is exactly silent at the end.
float Shape(float t, float seconds, float attack, bool isSteady) {
  const float rise = std::min(t / attack, 1.f);
  const float fall = std::min((seconds - t) / (isSteady ? attack : seconds * 0.2f), 1.f);
  return rise * fall * (isSteady ? 1 : std::exp(-4.5f * t / seconds));
}

}  // namespace

Synth::Synth(float seconds, bool isLoop, std::uint32_t seed) : _isLoop(isLoop), _seed(seed), _samples(Count(seconds)) {}

float Synth::Chance(float from, float to) {
  _seed = _seed * 1664525u + 1013904223u;
  return from + (to - from) * static_cast<float>(_seed >> 8) / static_cast<float>(1 << 24);
}

void Synth::Add(float at, const std::vector<float>& samples) {
  std::size_t place = Count(at);
  for (const float sample : samples) {
    if (place >= _samples.size()) {
      if (!_isLoop) return;
      place %= _samples.size();
    }
    _samples[place++] += sample;
  }
}

void Synth::Play(const Tone& tone) {
  std::vector<float> samples(Count(tone.seconds));
  const float end = tone.end > 0 ? tone.end : tone.pitch;
  float phase = 0;
  for (std::size_t i = 0; i < samples.size(); ++i) {
    const float t = static_cast<float>(i) / Rate;
    phase += tone.pitch * std::pow(end / tone.pitch, t / tone.seconds) / Rate;
    const float knock = tone.wood * std::exp(-t * 60) * std::sin(phase * 3.9f * Turn);
    const float wave = std::sin(phase * Turn) + tone.warmth * std::sin(phase * 2 * Turn) + knock;
    samples[i] = tone.volume * wave * Shape(t, tone.seconds, tone.attack, false);
  }
  Add(tone.at, samples);
}

void Synth::Play(const Noise& noise) {
  std::vector<float> samples(Count(noise.seconds));
  LowPass high(noise.high), higher(noise.high), low(noise.low);
  for (std::size_t i = 0; i < samples.size(); ++i) {
    const float t = static_cast<float>(i) / Rate;
    const float soft = higher(high(Chance(-1, 1)));
    samples[i] = 2 * noise.volume * (soft - low(soft)) * Shape(t, noise.seconds, noise.attack, noise.isSteady);
  }
  Add(noise.at, samples);
}

void Synth::Room(float share, float size) {
  constexpr float Delays[] = {0.0297f, 0.0371f, 0.0411f, 0.0437f, 0.0533f, 0.0617f};
  const std::vector<float> dry = _samples;
  for (const float delay : Delays) {
    std::vector<float> line(Count(delay * size));
    LowPass stone(2200);
    std::size_t place = 0;
    // A loop goes round twice: the second time it begins with the echo of its own end.
    for (int round = _isLoop ? 0 : 1; round < 2; ++round) {
      for (std::size_t i = 0; i < dry.size(); ++i) {
        const float heard = stone(line[place]);
        line[place] = dry[i] + heard * 0.74f;
        place = (place + 1) % line.size();
        if (round == 1) _samples[i] += heard * share / std::size(Delays) * 2;
      }
    }
  }
}

std::vector<float> Synth::Finish(float loudness) {
  LowPass soft(5200);
  if (_isLoop) {
    for (const float sample : _samples) soft(sample);
  }
  for (float& sample : _samples) sample = soft(sample);
  if (!_isLoop) {
    const int fade = Count(0.01f);
    for (int i = 0; i < fade; ++i)
      _samples[_samples.size() - 1 - i] *= static_cast<float>(i) / static_cast<float>(fade);
  }
  const float scale = std::pow(10.f, loudness / 20) / Loudest(_samples);
  for (float& sample : _samples) sample = std::tanh(sample * scale * 1.05f) / 1.05f;  // rounds off what is too high
  return _samples;
}

Levels Measure(const std::vector<float>& samples) {
  LowPass first(4000), second(4000);
  float peak = 0;
  double energy = 0, sharp = 0;
  for (const float sample : samples) {
    peak = std::max(peak, std::abs(sample));
    const float high = sample - first(sample), above = high - second(high);
    energy += sample * sample;
    sharp += above * above;
  }
  return {peak, 20 * std::log10(Loudest(samples)), static_cast<float>(sharp / energy)};
}

}  // namespace sounds
