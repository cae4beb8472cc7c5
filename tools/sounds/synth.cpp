/*
 * Mixes tones and filtered noise into one sample buffer, adds reverb to it, then filters and
 * scales it to a target loudness. Both kinds of sound are rendered separately and summed into the
 * buffer, wrapping round in a loop. The reverb reads what the buffer holds at that moment, so
 * sounds played afterwards stay dry. Finishing rewrites the buffer and belongs last, once.
 */
#include "synth.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace sounds {
namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;

// A gentle low-pass filter.
class LowPass {
 public:
  // The share is how far the value moves towards each sample: about 0.025 for 180 hertz at a rate
  // of 44100.
  LowPass(float hertz, int rate) : _share(1 - std::exp(-Turn * hertz / static_cast<float>(rate))) {}
  float operator()(float sample) { return _value += (sample - _value) * _share; }

 private:
  float _share, _value = 0;
};

// Root mean square of the loudest window, with the deep part taken out first so that bass counts
// for little. A sound shorter than the window is still divided by the whole window, and so
// measures quieter.
float Loudest(const std::vector<float>& samples, int rate) {
  const int window = rate / 20;
  LowPass deep(180, rate);
  std::vector<float> heard;
  double energy = 0, most = 0;
  for (const float sample : samples) {
    heard.push_back(sample - deep(sample));
    energy += heard.back() * heard.back();
    // Drops the sample that just left the window, so the sum needs no second loop.
    if (const auto count = static_cast<int>(heard.size()); count > window) {
      energy -= heard[count - 1 - window] * heard[count - 1 - window];
    }
    most = std::max(most, energy);
  }
  return static_cast<float>(std::sqrt(most / window));
}

// Rises, fades, and is exactly silent at the end.
float Shape(float t, float seconds, float attack, bool isSteady) {
  const float rise = std::min(t / attack, 1.f);
  const float fall = std::min((seconds - t) / (isSteady ? attack : seconds * 0.2f), 1.f);
  return rise * fall * (isSteady ? 1 : std::exp(-4.5f * t / seconds));
}

}  // namespace

// Count reads _rate, so _rate must stay declared before _samples.
Synth::Synth(float seconds, bool isLoop, int rate, std::uint32_t seed)
    : _isLoop(isLoop), _rate(rate), _seed(seed), _samples(Count(seconds)) {}

// Every call advances the seed, so the order of calls, including those made by noises, decides the
// result. The upper 24 bits fit a float exactly.
float Synth::Chance(float from, float to) {
  _seed = _seed * 1664525u + 1013904223u;
  return from + (to - from) * static_cast<float>(_seed >> 8) / static_cast<float>(1 << 24);
}

void Synth::Add(float at, const std::vector<float>& samples) {
  // In a loop of 1000 samples, 300 samples placed at 900 fill 900 to 999, then 0 to 199.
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
    const float t = static_cast<float>(i) / static_cast<float>(_rate);
    // Phase counts cycles and is summed step by step, because the pitch changes on the way. The
    // glide is by ratio: from 110 to 55 hertz, halfway is about 78.
    phase += tone.pitch * std::pow(end / tone.pitch, t / tone.seconds) / static_cast<float>(_rate);
    const float knock = tone.wood * std::exp(-t * 60) * std::sin(phase * 3.9f * Turn);
    const float wave = std::sin(phase * Turn) + tone.warmth * std::sin(phase * 2 * Turn) + knock;
    samples[i] = tone.volume * wave * Shape(t, tone.seconds, tone.attack, false);
  }
  Add(tone.at, samples);
}

void Synth::Play(const Noise& noise) {
  std::vector<float> samples(Count(noise.seconds));
  LowPass high(noise.high, _rate), higher(noise.high, _rate), low(noise.low, _rate);
  for (std::size_t i = 0; i < samples.size(); ++i) {
    const float t = static_cast<float>(i) / static_cast<float>(_rate);
    const float soft = higher(high(Chance(-1, 1)));
    samples[i] = 2 * noise.volume * (soft - low(soft)) * Shape(t, noise.seconds, noise.attack, noise.isSteady);
  }
  Add(noise.at, samples);
}

void Synth::Room(float share, float size) {
  constexpr float Delays[] = {0.0297f, 0.0371f, 0.0411f, 0.0437f, 0.0533f, 0.0617f};
  constexpr float Scatterings[] = {0.0051f, 0.0077f, 0.0023f};  // so many echoes that none stands out
  const std::size_t count = _samples.size();
  // A loop runs twice: the second time it begins with the echo of its own end.
  std::vector<float> room(_isLoop ? 2 * count : count);
  // These echoes run side by side, each fed by the dry sound. Every trip returns at most 0.74 of
  // the last, so they die away.
  for (const float delay : Delays) {
    std::vector<float> line(Count(delay * size));
    LowPass stone(2200, _rate), deep(120, _rate);
    for (std::size_t i = 0; i < room.size(); ++i) {
      // Holds what was written one delay ago; it must be read before it is overwritten.
      float& place = line[i % line.size()];
      const float heard = stone(place), sample = _samples[i % count];
      place = sample - deep(sample) + heard * 0.74f;
      room[i] += heard;
    }
  }
  // These run one after another, each reworking the room in place.
  for (const float delay : Scatterings) {
    std::vector<float> line(Count(delay * size));
    for (std::size_t i = 0; i < room.size(); ++i) {
      float& place = line[i % line.size()];
      const float heard = place - 0.6f * room[i];
      place = room[i] + 0.6f * heard;
      room[i] = heard;
    }
  }
  for (std::size_t i = 0; i < count; ++i) {
    _samples[i] += room[room.size() - count + i] * share / std::size(Delays) * 2;
  }
}

std::vector<float> Synth::Finish(float loudness) {
  LowPass soft(5200, _rate), deep(45, _rate);
  // In a loop, round 0 only settles the filters, so that the beginning follows smoothly from the
  // end.
  for (int round = _isLoop ? 0 : 1; round < 2; ++round) {
    for (float& sample : _samples) {
      const float heard = soft(sample);
      const float cut = heard - deep(heard);
      if (round == 1) sample = cut;
    }
  }
  if (!_isLoop) {
    const std::size_t fade = _samples.size() / 8;
    for (std::size_t i = 0; i < fade; ++i) {
      const float share = static_cast<float>(i) / static_cast<float>(fade);
      _samples[_samples.size() - 1 - i] *= share * share;
    }
  }
  // Decibels become a factor: -20 gives 0.1. Measured after the fade, which can change the loudest
  // part.
  const float scale = std::pow(10.f, loudness / 20) / Loudest(_samples, _rate);
  // Quiet samples pass almost unchanged, while none can exceed 1 / 1.2, about 0.83.
  for (float& sample : _samples) sample = std::tanh(sample * scale * 1.2f) / 1.2f;  // soft clipping
  return _samples;
}

Levels Measure(const std::vector<float>& samples, int rate) {
  LowPass first(4000, rate), second(4000, rate);
  float peak = 0;
  double energy = 0, sharp = 0;
  for (const float sample : samples) {
    peak = std::max(peak, std::abs(sample));
    // Taking the low part away twice separates the shrill part more steeply.
    const float high = sample - first(sample), above = high - second(high);
    energy += sample * sample;
    sharp += above * above;
  }
  return {peak, 20 * std::log10(Loudest(samples, rate)), static_cast<float>(sharp / energy)};
}

}  // namespace sounds
