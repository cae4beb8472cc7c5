// The sounds of the game: soft, warm, short. Wood and felt rather than metal, and a small room around everything.
#include "sound.h"

namespace sounds {
namespace {

// Notes of one scale, so that sounds that meet never quarrel.
constexpr float C4 = 261.6f, E4 = 329.6f, G4 = 392, A4 = 440, C5 = 523.3f, D5 = 587.3f, E5 = 659.3f, G5 = 784,
                C6 = 1046.5f;

void Bar(Synth& s, float at, float pitch, float volume = 1, float seconds = 0.6f) {  // of a marimba
  s.Play(Tone{.at = at, .pitch = pitch, .seconds = seconds, .volume = volume, .wood = 0.35f, .warmth = 0.08f});
}

// --- Windows

const Sound button("button", 0.16f, -20, [](Synth& s) {
  s.Play(Tone{.pitch = 430, .end = 330, .seconds = 0.09f, .wood = 0.3f});
  s.Play(Noise{.low = 300, .high = 1800, .seconds = 0.03f, .volume = 0.5f});
  s.Room(0.15f);
});

const Sound windowOpen("window_open", 0.6f, -22, [](Synth& s) {
  s.Play(Noise{.low = 200, .high = 900, .seconds = 0.3f, .volume = 0.35f, .attack = 0.12f});
  Bar(s, 0.02f, G4, 0.6f, 0.4f);
  Bar(s, 0.1f, C5, 0.8f, 0.45f);
  s.Room(0.35f);
});
const Sound windowClose("window_close", 0.5f, -23, [](Synth& s) {
  s.Play(Noise{.low = 150, .high = 700, .seconds = 0.25f, .volume = 0.35f, .attack = 0.05f});
  Bar(s, 0, C5, 0.7f, 0.3f);
  Bar(s, 0.08f, G4, 0.6f, 0.35f);
  s.Room(0.3f);
});

// --- Things

template <int Which>
void Thud(Synth& s) {
  constexpr float Low = 118 - 14 * Which;
  s.Play(Tone{.pitch = Low, .end = Low * 0.55f, .seconds = 0.24f, .attack = 0.002f, .warmth = 0.3f});
  s.Play(
      Tone{.pitch = Low * 2.3f, .end = Low * 2, .seconds = 0.09f, .volume = 0.5f, .wood = 0.4f});  // the hollow inside
  s.Play(Noise{.low = 120, .high = 1100, .seconds = 0.1f, .volume = 0.9f});
  s.Play(Noise{.at = 0.05f, .low = 500, .high = 1800, .seconds = 0.22f, .volume = 0.14f, .attack = 0.03f});  // dust
  s.Room(0.3f);
}
const Sound crate1("crate_1", 0.6f, -15, Thud<0>);
const Sound crate2("crate_2", 0.6f, -15, Thud<1>);
const Sound crate3("crate_3", 0.6f, -15, Thud<2>);

const Sound lampOn("lamp_on", 0.6f, -22, [](Synth& s) {
  s.Play(Tone{.pitch = 700, .end = 520, .seconds = 0.04f, .wood = 0.6f});
  s.Play(Noise{.at = 0.05f, .low = 150, .high = 800, .seconds = 0.28f, .volume = 0.9f, .attack = 0.05f});  // it catches
  s.Play(Tone{.at = 0.06f, .pitch = E5, .seconds = 0.4f, .volume = 0.22f, .attack = 0.05f});
  s.Room(0.3f);
});
const Sound lampOff("lamp_off", 0.4f, -23, [](Synth& s) {
  s.Play(Tone{.pitch = 520, .end = 390, .seconds = 0.05f, .wood = 0.5f});
  s.Play(Noise{.at = 0.02f, .low = 200, .high = 1100, .seconds = 0.16f, .volume = 0.8f, .attack = 0.01f});  // a breath
  s.Room(0.25f);
});

const Sound coin("coin", 0.7f, -20, [](Synth& s) {
  Bar(s, 0, E5, 0.7f, 0.25f);
  Bar(s, 0.07f, C6, 0.8f, 0.5f);
  s.Room(0.25f);
});

const Sound shutterMove("shutter_move", 1.2f, -20, [](Synth& s) {
  s.Play(Noise{.low = 40, .high = 190, .seconds = 1.1f, .volume = 3.2f, .attack = 0.15f, .isSteady = true});
  for (int i = 0; i < 9; ++i) {  // the wheel's teeth
    const float at = 0.06f + 0.115f * static_cast<float>(i);
    s.Play(Tone{.at = at, .pitch = s.Chance(150, 185), .end = 120, .seconds = 0.07f, .volume = 0.5f, .wood = 0.3f});
    s.Play(Noise{.at = at, .low = 300, .high = 1200, .seconds = 0.03f, .volume = 0.4f});
  }
  s.Room(0.3f, 1.3f);
});
const Sound shutterClose("shutter_close", 1.4f, -14, [](Synth& s) {
  s.Play(Tone{.pitch = 82, .end = 41, .seconds = 0.5f, .attack = 0.002f, .warmth = 0.4f});
  for (const float pitch : {147.f, 211.f, 318.f}) {  // iron, far down
    s.Play(Tone{.pitch = pitch, .seconds = 0.8f, .volume = 0.16f});
  }
  s.Play(Noise{.low = 60, .high = 700, .seconds = 0.16f, .volume = 1});
  s.Room(0.5f, 1.6f);
});

// --- What falls, rolls and shoots

const Sound shot("shot", 0.5f, -21, [](Synth& s) {
  s.Play(Tone{.pitch = 190, .end = 85, .seconds = 0.13f, .attack = 0.002f, .wood = 0.3f});
  s.Play(Noise{.low = 200, .high = 1500, .seconds = 0.09f, .volume = 0.8f});
  s.Play(Noise{.at = 0.04f, .low = 300, .high = 1100, .seconds = 0.22f, .volume = 0.2f, .attack = 0.04f});  // it flies
  s.Room(0.3f);
});
const Sound explosion("explosion", 1.6f, -13, [](Synth& s) {
  s.Play(Tone{.pitch = 96, .end = 32, .seconds = 0.7f, .attack = 0.002f, .warmth = 0.5f});
  s.Play(Noise{.low = 40, .high = 900, .seconds = 0.5f, .volume = 1.4f, .attack = 0.003f});
  for (int i = 0; i < 7; ++i) {  // stones come down
    const float at = 0.35f + s.Chance(0, 0.7f);
    s.Play(Tone{.at = at, .pitch = s.Chance(110, 210), .end = 90, .seconds = 0.07f, .volume = 0.2f, .wood = 0.3f});
    s.Play(Noise{.at = at, .low = 200, .high = 1200, .seconds = 0.05f, .volume = 0.2f});
  }
  s.Room(0.5f, 1.8f);
});
const Sound shaking("shaking", 0.7f, -22, [](Synth& s) {
  for (int i = 0; i < 8; ++i) {
    const float at = 0.055f * static_cast<float>(i);
    s.Play(Noise{.at = at, .low = 90, .high = s.Chance(500, 1000), .seconds = 0.05f, .volume = 0.8f, .attack = 0.008f});
    s.Play(Tone{.at = at, .pitch = s.Chance(80, 110), .end = 70, .seconds = 0.05f, .volume = 0.5f});
  }
  s.Room(0.25f);
});
const Sound rolling(
    "rolling", 2, -27,
    [](Synth& s) {
      for (int i = 0; i < 4; ++i) {
        s.Play(Noise{.at = 0.5f * static_cast<float>(i),
                     .low = 50,
                     .high = 260,
                     .seconds = 1,
                     .volume = 2,
                     .attack = 0.5f,
                     .isSteady = true});
      }
      for (int i = 0; i < 6; ++i) {  // over every joint
        s.Play(Tone{.at = static_cast<float>(i) / 3, .pitch = 140, .end = 100, .seconds = 0.06f, .volume = 0.3f});
      }
    },
    Loops);
const Sound alert("alert", 0.5f, -23, [](Synth& s) {
  Bar(s, 0, C5, 0.6f, 0.2f);
  Bar(s, 0.09f, G5, 0.8f, 0.3f);
  s.Room(0.25f);
});
const Sound calm("calm", 0.5f, -27, [](Synth& s) {
  Bar(s, 0, E4, 0.6f, 0.25f);
  Bar(s, 0.12f, C4, 0.5f, 0.3f);
  s.Room(0.25f);
});

// --- The game's own news

const Sound won("won", 2.4f, -18, [](Synth& s) {
  const float notes[] = {C5, E5, G5, C6};
  for (int i = 0; i < 4; ++i) Bar(s, 0.13f * static_cast<float>(i), notes[i], 0.8f, 0.9f);
  for (const float pitch : {C4, E4, G4}) {
    s.Play(Tone{.at = 0.42f, .pitch = pitch, .seconds = 1.7f, .volume = 0.3f, .attack = 0.08f});
  }
  Bar(s, 0.66f, G5, 0.35f, 0.7f);
  Bar(s, 0.79f, C6, 0.5f, 1.1f);
  s.Room(0.5f, 1.4f);
});
const Sound lost("lost", 1.8f, -20, [](Synth& s) {
  Bar(s, 0, A4, 0.8f, 0.6f);
  Bar(s, 0.2f, G4, 0.8f, 0.6f);
  s.Play(Tone{.at = 0.42f, .pitch = E4, .end = E4 * 0.97f, .seconds = 1, .attack = 0.02f, .wood = 0.2f});
  s.Play(Tone{.at = 0.42f, .pitch = C4, .seconds = 1, .volume = 0.5f, .attack = 0.05f});
  s.Room(0.5f, 1.4f);
});

// --- The character

template <int Which>
void Step(Synth& s) {
  s.Play(Noise{.low = 90, .high = 480 + 90 * Which, .seconds = 0.07f, .volume = 1, .attack = 0.006f});
  s.Play(Tone{.pitch = 120 - 9 * Which, .end = 70, .seconds = 0.07f, .volume = 0.5f});
  s.Play(Noise{.at = 0.03f, .low = 600, .high = 1700, .seconds = 0.06f, .volume = 0.12f, .attack = 0.02f});  // grit
  s.Room(0.15f);
}
const Sound step1("step_1", 0.2f, -29, Step<0>);
const Sound step2("step_2", 0.2f, -29, Step<1>);
const Sound step3("step_3", 0.2f, -29, Step<2>);

const Sound jump("jump", 0.24f, -27, [](Synth& s) {
  s.Play(Tone{.pitch = 210, .end = 380, .seconds = 0.11f, .volume = 0.7f, .attack = 0.01f, .warmth = 0.3f});
  s.Play(Noise{.low = 300, .high = 1500, .seconds = 0.12f, .volume = 0.5f, .attack = 0.02f});
  s.Room(0.2f);
});
const Sound throwing("throw", 0.3f, -26, [](Synth& s) {
  s.Play(Noise{.low = 500, .high = 1900, .seconds = 0.16f, .volume = 0.8f, .attack = 0.07f});
  s.Room(0.2f);
});
const Sound flight("flight", 1, -29, [](Synth& s) {  // begins anew while it lasts
  s.Play(Noise{.low = 120, .high = 700, .seconds = 1, .attack = 0.15f});
  s.Play(Tone{.pitch = 96, .end = 104, .seconds = 0.9f, .volume = 0.4f, .attack = 0.2f, .warmth = 0.4f});
});

template <int Which>
void Pick(Synth& s) {  // into earth
  constexpr float Low = 150 + 22 * Which;
  s.Play(Tone{.pitch = Low, .end = Low * 0.6f, .seconds = 0.1f, .warmth = 0.3f});
  s.Play(Noise{.low = 250, .high = 1500, .seconds = 0.06f, .volume = 0.8f});
  s.Play(Noise{.at = 0.05f, .low = 600, .high = 1900, .seconds = 0.14f, .volume = 0.25f, .attack = 0.03f});  // crumbs
  s.Room(0.2f);
}
const Sound dig1("dig_1", 0.35f, -22, Pick<0>);
const Sound dig2("dig_2", 0.35f, -22, Pick<1>);
const Sound dig3("dig_3", 0.35f, -22, Pick<2>);

const Sound hello("hello", 0.5f, -21, [](Synth& s) {  // hummed, not spoken
  s.Play(Tone{.pitch = G4, .end = A4, .seconds = 0.15f, .attack = 0.03f, .warmth = 0.5f});
  s.Play(Tone{.at = 0.13f, .pitch = D5, .end = E5, .seconds = 0.24f, .attack = 0.03f, .warmth = 0.4f});
  s.Room(0.25f);
});
const Sound bonk("bonk", 0.5f, -19, [](Synth& s) {  // on the helmet
  s.Play(Tone{.pitch = 396, .end = 372, .seconds = 0.26f, .attack = 0.002f, .wood = 0.7f, .warmth = 0.3f});
  s.Play(Tone{.pitch = 1043, .seconds = 0.14f, .volume = 0.16f});
  s.Play(Noise{.low = 200, .high = 1300, .seconds = 0.03f, .volume = 0.7f});
  s.Room(0.25f);
});

// --- All around

const Sound cave(
    "cave", 16, -34,
    [](Synth& s) {
      // Air, in two breaths that fade into each other over the loop's end.
      for (int i = 0; i < 4; ++i) {
        s.Play(Noise{.at = 4.f * static_cast<float>(i),
                     .low = 50,
                     .high = 260,
                     .seconds = 8,
                     .volume = 2.2f,
                     .attack = 4,
                     .isSteady = true});
      }
      for (const auto& [at, pitch] :
           {std::pair(1.7f, 690.f), {4.9f, 560.f}, {5.15f, 830.f}, {9.2f, 620.f}, {13.1f, 740.f}}) {
        s.Play(Tone{.at = at,
                    .pitch = pitch,
                    .end = pitch * 1.5f,
                    .seconds = 0.06f,
                    .volume = 0.2f,
                    .attack = 0.006f});  // drops
      }
      s.Play(Tone{.at = 2, .pitch = 65.4f, .seconds = 9, .volume = 0.16f, .attack = 3});
      s.Play(Tone{.at = 10, .pitch = 98, .seconds = 8, .volume = 0.1f, .attack = 3});
      s.Room(1.1f, 2.4f);
    },
    Loops);

}  // namespace
}  // namespace sounds
