// The sounds of the game: soft, warm, short. Wood and felt rather than metal, and a small room around everything.
#include <initializer_list>
#include <string_view>

#include "sound.h"

namespace sounds {
namespace {

// Notes of one scale without semitones, so that sounds never clash. Twice the pitch is an octave higher.
constexpr float C4 = 261.6f, D4 = 293.7f, E4 = 329.6f, G4 = 392, A4 = 440, C5 = 523.3f, D5 = 587.3f, E5 = 659.3f,
                G5 = 784, A5 = 880, C6 = 1046.5f, D6 = 1174.7f, E6 = 1318.5f, G6 = 1568;

// Wood and warmth are fixed here, so the melodies of coins, rewards and announcements sound like
// one instrument.
void Bar(Synth& s, float at, float pitch, float volume = 1, float seconds = 0.6f) {  // of a marimba
  s.Play(Tone{.at = at, .pitch = pitch, .seconds = seconds, .volume = volume, .wood = 0.35f, .warmth = 0.08f});
}

// --- Windows

const Sound button("button", 0.2f, -24, [](Synth& s) {
  // The pitch falls from A4 to E4 within 0.11 seconds, and a noise of 0.03 seconds gives the click
  // at its start.
  s.Play(Tone{.pitch = A4, .end = E4, .seconds = 0.11f, .attack = 0.006f, .wood = 0.12f});
  s.Play(Noise{.low = 300, .high = 1400, .seconds = 0.03f, .volume = 0.25f});
  s.Room(0.15f);
});

// Opening rises from G4 to C5, and closing plays the same two notes the other way round, a little
// softer. Whoever changes one should change the other.
const Sound windowOpen("window_open", 0.6f, -23, [](Synth& s) {
  s.Play(Noise{.low = 200, .high = 900, .seconds = 0.3f, .volume = 0.35f, .attack = 0.12f});
  Bar(s, 0.02f, G4, 0.6f, 0.4f);
  Bar(s, 0.1f, C5, 0.8f, 0.45f);
  s.Room(0.35f);
});
const Sound windowClose("window_close", 0.5f, -24, [](Synth& s) {
  s.Play(Noise{.low = 150, .high = 700, .seconds = 0.25f, .volume = 0.35f, .attack = 0.05f});
  Bar(s, 0, C5, 0.7f, 0.3f);
  Bar(s, 0.08f, G4, 0.6f, 0.35f);
  s.Room(0.3f);
});

// --- Things

template <int Which>
void Thud(Synth& s) {
  // A higher Which is a deeper crate: 124, 111 and 98.
  constexpr float Low = 124 - 13 * Which;
  s.Play(Tone{.pitch = Low, .end = Low * 0.55f, .seconds = 0.2f, .volume = 0.5f, .attack = 0.002f, .warmth = 0.3f});
  // The factors are no whole multiples, so the boards sound like wood and not like a note. Higher
  // ones are shorter and softer: 2.7 lasts 0.15 seconds at volume 0.89, 6.9 lasts 0.06 seconds at
  // 0.35.
  for (const float board : {2.7f, 4.3f, 6.9f}) {  // the boards
    s.Play(Tone{.pitch = Low * board, .end = Low * board * 0.95f, .seconds = 0.4f / board, .volume = 2.4f / board});
  }
  s.Play(Noise{.low = 300, .high = 1900, .seconds = 0.07f, .volume = 1.3f});
  s.Play(Noise{.at = 0.05f, .low = 500, .high = 1500, .seconds = 0.22f, .volume = 0.14f, .attack = 0.03f});  // dust
  s.Room(0.3f);
}
// Variants are template arguments because a Sound keeps a plain function pointer, which cannot
// carry a captured number.
const Sound crate1("crate_1", 0.6f, -17, Thud<0>);
const Sound crate2("crate_2", 0.6f, -17, Thud<1>);
const Sound crate3("crate_3", 0.6f, -17, Thud<2>);

template <int Which>
void Lamp(Synth& s) {
  // Which must stay below 3, the number of notes. They belong to the common scale, so lamps lit
  // one after another fit together.
  constexpr float Note[] = {E5, G5, D5};
  // A short click comes first. The noise begins at 0.05, just as the click ends, and the note
  // swells 0.01 later.
  s.Play(Tone{.pitch = 520, .end = 440, .seconds = 0.05f, .volume = 0.6f, .wood = 0.2f});
  s.Play(Noise{.at = 0.05f, .low = 150, .high = 800, .seconds = 0.28f, .volume = 0.9f, .attack = 0.05f});  // it lights
  s.Play(Tone{.at = 0.06f, .pitch = Note[Which], .seconds = 0.4f, .volume = 0.4f, .attack = 0.05f});
  s.Room(0.3f);
}
const Sound lamp1("lamp_1", 0.6f, -20, Lamp<0>);
const Sound lamp2("lamp_2", 0.6f, -20, Lamp<1>);
const Sound lamp3("lamp_3", 0.6f, -20, Lamp<2>);

const Sound lever("lever", 0.4f, -18, [](Synth& s) {  // wood in iron: gives way, then strikes
  s.Play(Tone{.pitch = 230, .end = 290, .seconds = 0.09f, .volume = 0.5f, .attack = 0.01f, .warmth = 0.5f});
  s.Play(Noise{.low = 400, .high = 1500, .seconds = 0.1f, .volume = 0.4f, .attack = 0.02f});
  // The first tone rises for 0.09 seconds while the lever gives way. The strike at 0.1 falls
  // instead, starts five times as fast, and brings a short bright noise.
  s.Play(Tone{.at = 0.1f, .pitch = 370, .end = 330, .seconds = 0.12f, .attack = 0.002f, .wood = 0.4f, .warmth = 0.3f});
  s.Play(Noise{.at = 0.1f, .low = 500, .high = 2500, .seconds = 0.03f, .volume = 0.9f});
  s.Room(0.25f);
});

// Tone and noise start together at the given time, so that a plate can first slide and then
// strike.
void Stone(Synth& s, float at, float pitch) {  // on stone
  s.Play(Tone{.at = at, .pitch = pitch, .end = pitch * 0.8f, .seconds = 0.08f, .attack = 0.002f, .warmth = 0.4f});
  s.Play(Noise{.at = at, .low = 400, .high = 2000, .seconds = 0.04f, .volume = 1.1f});
}
const Sound plateDown("plate_down", 0.45f, -19, [](Synth& s) {
  // The sliding lasts until 0.14 and the strike comes at 0.12, so there is no hole between them.
  s.Play(Noise{.low = 250, .high = 1000, .seconds = 0.14f, .volume = 0.7f, .attack = 0.02f, .isSteady = true});
  Stone(s, 0.12f, 240);
  s.Room(0.3f);
});
const Sound plateUp("plate_up", 0.4f, -22, [](Synth& s) {
  s.Play(Noise{.low = 350, .high = 1200, .seconds = 0.1f, .volume = 0.6f, .attack = 0.02f, .isSteady = true});
  // Released, the plate strikes at 340 and not at 240, and sooner, which tells it from a plate
  // that sinks.
  Stone(s, 0.08f, 340);
  s.Room(0.3f);
});

template <int Which>
void Tile(Synth& s) {  // a cell of the map opens: stone gives way to light
  // The same three notes as for the lamps. Which must stay below 3.
  constexpr float Note[] = {E5, G5, D5};
  s.Play(Noise{.low = 200, .high = 800, .seconds = 0.16f, .volume = 0.8f, .attack = 0.01f});
  Bar(s, 0.05f, Note[Which], 0.7f, 0.45f);
  s.Room(0.3f);
}
const Sound tile1("tile_1", 0.6f, -19, Tile<0>);
const Sound tile2("tile_2", 0.6f, -19, Tile<1>);
const Sound tile3("tile_3", 0.6f, -19, Tile<2>);

template <int Step>
void Coin(Synth& s) {  // coins in a row climb this scale
  // The second note is three places further on. Step 0 plays G4 and D5; step 7 plays C6 and G6,
  // the last entry. A ninth coin would need another note here.
  constexpr float Notes[] = {G4, A4, C5, D5, E5, G5, A5, C6, D6, E6, G6};
  Bar(s, 0, Notes[Step], 0.7f, 0.25f);
  Bar(s, 0.07f, Notes[Step + 3], 0.8f, 0.5f);
  s.Room(0.25f);
}
// Softer, because there are many, and high notes carry further.
const Sound coin1("coin_1", 0.7f, -17, Coin<0>);
// Each step takes off another 0.3, so coin_8 is 2.1 decibels below coin_1.
const Sound coin2("coin_2", 0.7f, -17.3f, Coin<1>);
const Sound coin3("coin_3", 0.7f, -17.6f, Coin<2>);
const Sound coin4("coin_4", 0.7f, -17.9f, Coin<3>);
const Sound coin5("coin_5", 0.7f, -18.2f, Coin<4>);
const Sound coin6("coin_6", 0.7f, -18.5f, Coin<5>);
const Sound coin7("coin_7", 0.7f, -18.8f, Coin<6>);
const Sound coin8("coin_8", 0.7f, -19.1f, Coin<7>);
const Sound star("star", 1.1f, -14, [](Synth& s) {  // rarer than a coin
  // A chord of C climbs to its octave. Every bar begins while the one before still sounds, and the
  // last waits slightly longer, 0.12 instead of 0.08, and rings longest.
  Bar(s, 0, C5, 0.6f, 0.4f);
  Bar(s, 0.08f, E5, 0.7f, 0.5f);
  Bar(s, 0.16f, G5, 0.7f, 0.6f);
  Bar(s, 0.28f, C6, 0.6f, 0.8f);
  s.Room(0.45f, 1.3f);
});

const Sound reward("reward", 1.3f, -14, [](Synth& s) {  // a lid, and the treasure under it
  // The lid creaks upwards for 0.09 seconds, and the first note follows at 0.1.
  s.Play(Tone{.pitch = 150, .end = 210, .seconds = 0.09f, .volume = 0.7f, .wood = 0.2f});
  const float notes[] = {G5, C6, E5, G5, C6};
  // The notes start 0.07 apart, the last at 0.38. It rings for 0.9 and ends at 1.28, just within
  // the sound's 1.3 seconds.
  for (int i = 0; i < 5; ++i) Bar(s, 0.1f + 0.07f * static_cast<float>(i), notes[i], 0.5f, i < 4 ? 0.4f : 0.9f);
  s.Room(0.45f, 1.3f);
});

const Sound shutterMove("shutter_move", 1.2f, -25, [](Synth& s) {
  // The rumble lasts 1.1 seconds and carries the teeth, the last of which comes at 0.98.
  s.Play(Noise{.low = 90, .high = 320, .seconds = 1.1f, .volume = 2, .attack = 0.15f, .isSteady = true});
  for (int i = 0; i < 9; ++i) {  // the wheel's teeth
    const float at = 0.06f + 0.115f * static_cast<float>(i);
    // A pitch drawn anew for each tooth keeps the row from sounding like a machine gun of equal
    // clicks.
    s.Play(Tone{.at = at, .pitch = s.Chance(190, 230), .end = 150, .seconds = 0.07f, .volume = 0.5f, .wood = 0.15f});
    s.Play(Noise{.at = at, .low = 300, .high = 1000, .seconds = 0.03f, .volume = 0.3f});
  }
  s.Room(0.3f, 1.3f);
});
const Sound shutterClose("shutter_close", 1.4f, -22, [](Synth& s) {
  s.Play(Tone{.pitch = 98, .end = 55, .seconds = 0.5f, .attack = 0.003f, .warmth = 0.4f});
  // 196, 293.7 and 440: each is a fifth above the one before, which sounds open and hollow.
  for (const float pitch : {G4 / 2, D4, A4}) {  // iron, far down
    s.Play(Tone{.pitch = pitch, .seconds = 0.8f, .volume = 0.3f, .attack = 0.006f});
  }
  s.Play(Noise{.low = 120, .high = 700, .seconds = 0.16f, .volume = 0.8f});
  s.Room(0.5f, 1.6f);
});

// --- Things that fall, roll and shoot

const Sound shot("shot", 0.5f, -21, [](Synth& s) {
  // The drop from 260 to 110 is the blow; the noise at 0.04 swells slowly and outlasts it.
  s.Play(Tone{.pitch = 260, .end = 110, .seconds = 0.14f, .attack = 0.003f, .warmth = 0.4f});
  s.Play(Noise{.low = 400, .high = 2200, .seconds = 0.09f, .volume = 1.3f});
  s.Play(Noise{.at = 0.04f, .low = 300, .high = 1100, .seconds = 0.22f, .volume = 0.2f, .attack = 0.04f});  // in flight
  s.Room(0.3f);
});
const Sound explosion("explosion", 1.1f, -12, [](Synth& s) {  // over in a second, like the explosion itself
  s.Play(Tone{.pitch = 130, .end = 45, .seconds = 0.5f, .volume = 0.7f, .attack = 0.002f, .warmth = 0.5f});
  // Two noises start together: a bright one for the crack, gone after 0.18 seconds, and a darker
  // one that rolls on until 0.8.
  s.Play(Noise{.low = 400, .high = 2600, .seconds = 0.18f, .volume = 2.2f});
  s.Play(Noise{.low = 200, .high = 1100, .seconds = 0.8f, .volume = 2.2f, .attack = 0.01f});
  for (int i = 0; i < 7; ++i) {  // falling stones
    // Stones land between 0.28 and 0.7, while the dark noise still sounds, so none of them falls
    // into silence.
    const float at = 0.28f + s.Chance(0, 0.42f);
    s.Play(Tone{.at = at, .pitch = s.Chance(190, 330), .end = 150, .seconds = 0.07f, .volume = 0.2f, .wood = 0.2f});
    s.Play(Noise{.at = at, .low = 200, .high = 1200, .seconds = 0.05f, .volume = 0.2f});
  }
  s.Room(0.4f, 1.5f);
});
const Sound shaking("shaking", 0.7f, -24, [](Synth& s) {
  // Eight knocks, 0.055 apart and 0.05 long, nearly touch and become one rattle. It is over at
  // about 0.44, which leaves the rest of the 0.7 seconds to the room.
  for (int i = 0; i < 8; ++i) {
    const float at = 0.055f * static_cast<float>(i);
    s.Play(
        Noise{.at = at, .low = 180, .high = s.Chance(600, 1000), .seconds = 0.05f, .volume = 0.9f, .attack = 0.008f});
    s.Play(Tone{.at = at, .pitch = s.Chance(150, 220), .end = 120, .seconds = 0.05f, .volume = 0.4f});
  }
  s.Room(0.25f);
});
const Sound rolling(
    "rolling", 2, -31,
    [](Synth& s) {
      // Each noise swells for half of its second, and the next begins at that moment, so one rises
      // while the other fades. The last runs from 1.5 to 2.5, half a second past the loop's end,
      // to meet the first.
      for (int i = 0; i < 4; ++i) {
        s.Play(Noise{.at = 0.5f * static_cast<float>(i),
                     .low = 110,
                     .high = 380,
                     .seconds = 1,
                     .volume = 2,
                     .attack = 0.5f,
                     .isSteady = true});
      }
      for (int i = 0; i < 6; ++i) {  // at every joint
        // Six joints in 2 seconds are a third of a second apart. A seventh would fall on 2, where
        // the loop starts again, so the beat goes on evenly.
        s.Play(Tone{.at = static_cast<float>(i) / 3, .pitch = 210, .end = 160, .seconds = 0.06f, .volume = 0.25f});
      }
    },
    Loops);
const Sound lift(
    "lift", 2, -32,
    [](Synth& s) {
      // Eight strokes fill the 2 seconds, alternating between 262 and 220. Their number must stay
      // even, or two equal ones would meet at the loop's end.
      for (int i = 0; i < 8; ++i) {  // a rope over a wooden wheel
        const float at = static_cast<float>(i) / 4, pitch = i % 2 == 0 ? 262 : 220;
        s.Play(Tone{.at = at, .pitch = pitch, .end = pitch * 0.9f, .seconds = 0.12f, .attack = 0.006f, .wood = 0.15f});
        s.Play(Noise{.at = at, .low = 300, .high = 1200, .seconds = 0.25f, .volume = 0.5f, .attack = 0.08f});
      }
      s.Room(0.3f);
    },
    Loops);
const Sound beetle(
    "beetle", 1, -31,
    [](Synth& s) {
      for (int i = 0; i < 12; ++i) {  // six feet
        // Chance delays a foot by up to 0.02. Even the last one, at 0.94 at the latest, ends
        // before the second is over.
        const float at = static_cast<float>(i) / 12 + s.Chance(0, 0.02f);
        s.Play(
            Tone{.at = at, .pitch = s.Chance(420, 560), .end = 380, .seconds = 0.03f, .attack = 0.002f, .wood = 0.2f});
        s.Play(Noise{.at = at, .low = 600, .high = 2600, .seconds = 0.025f, .volume = 0.8f});
      }
    },
    Loops);
const Sound alert("alert", 0.5f, -19, [](Synth& s) {
  // Up a fifth and quickly, while the sound for calm falls from E4 to C4, slower and 5 decibels
  // softer.
  Bar(s, 0, C5, 0.6f, 0.2f);
  Bar(s, 0.09f, G5, 0.8f, 0.3f);
  s.Room(0.25f);
});
const Sound calm("calm", 0.6f, -24, [](Synth& s) {
  Bar(s, 0, E4, 0.6f, 0.25f);
  Bar(s, 0.12f, C4, 0.5f, 0.3f);
  s.Room(0.25f);
});

// --- Announcements of the game

const Sound won("won", 2.6f, -13, [](Synth& s) {
  const float notes[] = {C5, E5, G5, C6};
  // The four notes start at 0, 0.13, 0.26 and 0.39, and the chord an octave lower enters right
  // after them, at 0.42.
  for (int i = 0; i < 4; ++i) Bar(s, 0.13f * static_cast<float>(i), notes[i], 0.8f, 0.9f);
  for (const float pitch : {C4, E4, G4}) {
    s.Play(Tone{.at = 0.42f, .pitch = pitch, .seconds = 1.7f, .volume = 0.3f, .attack = 0.08f});
  }
  // The last two notes come once more, softer, like an echo over the held chord.
  Bar(s, 0.66f, G5, 0.35f, 0.7f);
  Bar(s, 0.79f, C6, 0.5f, 1.1f);
  s.Room(0.5f, 1.4f);
});
const Sound lost("lost", 2, -16, [](Synth& s) {
  // The melody falls from A4 over G4 to E4. The last note also sinks by 3%, about half a semitone,
  // over a deep C4.
  Bar(s, 0, A4, 0.8f, 0.6f);
  Bar(s, 0.2f, G4, 0.8f, 0.6f);
  s.Play(Tone{.at = 0.42f, .pitch = E4, .end = E4 * 0.97f, .seconds = 1, .attack = 0.02f, .wood = 0.2f});
  s.Play(Tone{.at = 0.42f, .pitch = C4, .seconds = 1, .volume = 0.5f, .attack = 0.05f});
  s.Room(0.5f, 1.4f);
});

// --- The character

template <int Which>
void Step(Synth& s) {
  // Firm runs through -1, 0 and 1, Bright through 0 and 1. Periods of 3 and 2 repeat together
  // after six, so the five steps all differ: Step<0> has -1 and 0, Step<3> has -1 and 1. A seventh
  // step would equal the first.
  constexpr float Firm = Which % 3 - 1, Bright = Which % 2;
  // The upper limit moves with both values, from 810 for Step<0> to 990 for Step<2>.
  s.Play(Noise{.low = 250, .high = 900 + 90 * Firm + 80 * Bright, .seconds = 0.08f, .attack = 0.008f});
  s.Play(Tone{.pitch = 150 + 9 * Firm, .end = 95, .seconds = 0.07f, .volume = 0.3f, .attack = 0.006f});
  s.Play(Noise{.at = 0.025f + 0.01f * Bright, .low = 500, .high = 1300, .seconds = 0.06f, .volume = 0.1f});  // grit
  s.Room(0.15f);
}
const Sound step1("step_1", 0.25f, -30, Step<0>);
const Sound step2("step_2", 0.25f, -30, Step<1>);
const Sound step3("step_3", 0.25f, -30, Step<2>);
const Sound step4("step_4", 0.25f, -30, Step<3>);
const Sound step5("step_5", 0.25f, -30, Step<4>);

template <int Which>
void Landing(Synth& s) {  // on both feet, with bent knees
  // The second landing is slightly deeper, 154 instead of 170. Both fall to 80.
  s.Play(Tone{.pitch = 170 - 16 * Which, .end = 80, .seconds = 0.12f, .volume = 0.6f, .warmth = 0.5f});
  s.Play(Noise{.low = 250, .high = 1100, .seconds = 0.1f, .attack = 0.005f});
  s.Play(Noise{.at = 0.04f, .low = 400, .high = 1200, .seconds = 0.1f, .volume = 0.15f, .attack = 0.02f});
  s.Room(0.2f);
}
const Sound land1("land_1", 0.35f, -25, Landing<0>);
const Sound land2("land_2", 0.35f, -25, Landing<1>);

const Sound jump("jump", 0.28f, -27, [](Synth& s) {
  // The pitch rises from 290 to 520, against the fall of a landing.
  s.Play(Tone{.pitch = 290, .end = 520, .seconds = 0.11f, .volume = 0.7f, .attack = 0.01f, .warmth = 0.3f});
  s.Play(Noise{.low = 300, .high = 1500, .seconds = 0.12f, .volume = 0.5f, .attack = 0.02f});
  s.Room(0.2f);
});
const Sound throwing("throw", 0.3f, -24, [](Synth& s) {
  // No tone, just air: the noise swells for 0.07 of its 0.18 seconds, which makes it a swish and
  // not a blow.
  s.Play(Noise{.low = 300, .high = 900, .seconds = 0.18f, .volume = 0.8f, .attack = 0.07f});
  s.Room(0.2f);
});
const Sound flight(
    "flight", 1, -27,
    [](Synth& s) {
      // Eight puffs a second, each 0.25 long, so two overlap at a time. The last one runs from
      // 0.875 to 1.125 and reaches past the loop's end into the first.
      for (int i = 0; i < 8; ++i) {
        const float at = static_cast<float>(i) / 8;
        s.Play(Noise{.at = at, .low = 250, .high = 1500, .seconds = 0.25f, .attack = 0.12f, .isSteady = true});
        s.Play(Tone{
            .at = at, .pitch = 196, .end = 165, .seconds = 0.12f, .volume = 0.3f, .attack = 0.02f});  // it sputters
      }
    },
    Loops);

template <int Which>
void Pick(Synth& s) {  // into earth
  // The four strokes start at 190, 208, 226 and 244, so that digging on does not repeat one sound.
  constexpr float Low = 190 + 18 * Which;
  s.Play(Tone{.pitch = Low, .end = Low * 0.6f, .seconds = 0.1f, .volume = 0.7f, .warmth = 0.4f});
  s.Play(Noise{.low = 400, .high = 2000, .seconds = 0.06f, .volume = 1.2f});
  s.Play(Noise{.at = 0.05f, .low = 500, .high = 1800, .seconds = 0.14f, .volume = 0.35f, .attack = 0.03f});  // crumbs
  s.Room(0.2f);
}
const Sound dig1("dig_1", 0.35f, -25, Pick<0>);
const Sound dig2("dig_2", 0.35f, -25, Pick<1>);
const Sound dig3("dig_3", 0.35f, -25, Pick<2>);
const Sound dig4("dig_4", 0.35f, -25, Pick<3>);

const Sound hello("hello", 0.5f, -18, [](Synth& s) {  // hummed, not spoken
  s.Play(Tone{.pitch = G4, .end = A4, .seconds = 0.15f, .attack = 0.03f, .warmth = 0.5f});
  // The second syllable starts at 0.13, before the first ends at 0.15, which ties them together.
  // Both glide upwards, like a question.
  s.Play(Tone{.at = 0.13f, .pitch = D5, .end = E5, .seconds = 0.24f, .attack = 0.03f, .warmth = 0.4f});
  s.Room(0.25f);
});
const Sound bonk("bonk", 0.5f, -15, [](Synth& s) {  // on the helmet
  // The tone sags by 6%. C6 rings above it, soft and half as long, as the metal in the blow.
  s.Play(Tone{.pitch = G4, .end = G4 * 0.94f, .seconds = 0.28f, .attack = 0.003f, .wood = 0.3f, .warmth = 0.3f});
  s.Play(Tone{.pitch = C6, .seconds = 0.14f, .volume = 0.12f});
  s.Play(Noise{.low = 200, .high = 1100, .seconds = 0.03f, .volume = 0.6f});
  s.Room(0.25f);
});

// --- Ambience

const Sound cave(
    "cave", 16, -39,
    [](Synth& s) {
      // Air, in two breaths that cross-fade over the loop's end.
      for (int i = 0; i < 4; ++i) {
        // A breath swells for 4 seconds and fades for 4, and the next starts at its height. The
        // last lasts from 12 to 20, so its fading half overlaps the first breath of the next
        // round.
        s.Play(Noise{.at = 4.f * static_cast<float>(i),
                     .low = 50,
                     .high = 260,
                     .seconds = 8,
                     .volume = 2.2f,
                     .attack = 4,
                     .isSteady = true});
      }
      // The times are uneven, with two drops close together at 4.9 and 5.15, so that no beat
      // arises. The first entry names its type, which the bare braces after it need.
      for (const auto& [at, pitch] :
           {std::pair(1.7f, 690.f), {4.9f, 560.f}, {5.15f, 830.f}, {9.2f, 620.f}, {13.1f, 740.f}}) {
        s.Play(Tone{.at = at,
                    .pitch = pitch,
                    .end = pitch * 1.5f,
                    .seconds = 0.06f,
                    .volume = 0.2f,
                    .attack = 0.006f});  // drops
      }
      // Two deep tones a fifth apart take turns. The first sounds from 2 to 11, the second from 10
      // to 18, which is 2 in the next round, where the first returns.
      s.Play(Tone{.at = 2, .pitch = 65.4f, .seconds = 9, .volume = 0.16f, .attack = 3});
      s.Play(Tone{.at = 10, .pitch = 98, .seconds = 8, .volume = 0.1f, .attack = 3});
      s.Room(1.1f, 2.4f);
    },
    Loops);

// --- Music: four calm pieces that may follow each other in any order. Each begins and ends in silence.

// Low notes that swell and fade, slightly detuned.
void Breath(Synth& s, int bar, std::initializer_list<float> pitches) {
  // A bar lasts 3.68 seconds, eight steps of 0.46 in Melody. Change both together, or chords and
  // melody drift apart.
  const float at = 3.68f * static_cast<float>(bar);
  for (const float pitch : pitches) {
    // 11 seconds are almost three bars. Chords two bars apart therefore overlap by 3.64 seconds.
    s.Play(Tone{.at = at, .pitch = pitch, .seconds = 11, .volume = 1.5f, .attack = 2.6f, .warmth = 0.3f});
    // The second tone is 0.2% higher and beats slowly against the first: at 110 the difference is
    // 0.22, one swell in about 4.5 seconds.
    s.Play(Tone{.at = at, .pitch = pitch * 1.002f, .seconds = 11, .volume = 0.5f, .attack = 3.6f});
  }
}
// A letter is a note, a capital the note an octave above, a dot a rest; eight make a bar.
void Melody(Synth& s, std::string_view notes) {
  // The letter is the index, so b and f, which the scale lacks, hold their places with 0 and must
  // not appear in a melody. A small a is 440 and thus higher than g at 392.
  constexpr float Pitches[] = {A4, 0, C4, D4, E4, 0, G4};  // from a to g
  // The chord gets 1.2 seconds to swell before the first step.
  float at = 1.2f;
  for (const char note : notes) {
    // Spaces between bars are for the reader and take no time.
    if (note == ' ') continue;
    if (note != '.') {
      // Capitals come before small letters in ASCII. The dot would count as high too, but has been
      // sorted out above.
      const bool isHigh = note < 'a';
      // The delay is added to this note alone and not to the running time, so small shifts do not
      // add up.
      s.Play(Tone{.at = at + s.Chance(0, 0.03f),  // no musician plays exactly on the beat
                  .pitch = isHigh ? 2 * Pitches[note - 'A'] : Pitches[note - 'a'],
                  .seconds = 3.2f,
                  .volume = s.Chance(0.4f, 0.55f),
                  .attack = 0.03f,
                  .wood = 0.08f,
                  .warmth = 0.06f});
    }
    // Rests advance the time as notes do. The third letter of the second bar, for example, is step
    // 10 and sounds at 1.2 + 10 * 0.46 = 5.8.
    at += 0.46f;
  }
  s.Room(0.6f, 2.54f);  // with other sizes some notes vanish and others ring
}

// Melody calls Room, so it comes after the chords. The seven bars end at about 27 seconds, and the
// last note starts at 23.3 and ends at 26.5, before the 30 seconds are over.
const Sound deep1("deep_1", 30, -28, [](Synth& s) {
  Breath(s, 0, {A4 / 4, E4 / 2, C4});
  Breath(s, 2, {C4 / 2, G4 / 2, E4});
  Breath(s, 4, {G4 / 4, D4 / 2, G4 / 2});
  Breath(s, 6, {A4 / 4, E4 / 2, A4 / 2});
  Melody(s, "a...e.g. ........ C...D.E. ........ G..E..D. ..C..... a.......");
});
// This piece begins and ends on C with G, where the first one begins and ends on A with E.
const Sound deep2("deep_2", 30, -28, [](Synth& s) {
  Breath(s, 0, {C4 / 2, G4 / 2, E4});
  Breath(s, 2, {A4 / 4, E4 / 2, C4});
  Breath(s, 4, {D4 / 2, A4 / 2, E4});
  Breath(s, 6, {C4 / 2, G4 / 2, C4});
  Melody(s, "e.g.a... ....g... e....... ..d.e.g. a....... ..C.a... g.......");
});
// The melody starts high and sinks. Its last note comes latest of the four pieces, at 25.1, and
// still ends at 28.3.
const Sound deep3("deep_3", 30, -28, [](Synth& s) {
  Breath(s, 0, {A4 / 4, E4 / 2, A4 / 2});
  Breath(s, 2, {G4 / 4, D4 / 2, A4 / 2});
  Breath(s, 4, {C4 / 2, G4 / 2, D4});
  Breath(s, 6, {A4 / 4, E4 / 2, C4});
  Melody(s, "E....... D.....C. a....... ........ C...a.g. e....... ..d.c...");
});
// Here the chords are three bars apart, 11.04 seconds, so each has faded when the next begins. The
// melody waits for a whole bar and enters at 4.9.
const Sound deep4("deep_4", 30, -28, [](Synth& s) {
  Breath(s, 0, {D4 / 2, A4 / 2, D4});
  Breath(s, 3, {A4 / 4, E4 / 2, C4});
  Breath(s, 6, {C4 / 2, G4 / 2, E4});
  Melody(s, "........ a.....g. ..e..... ........ G.....E. ....D... C.......");
});

}  // namespace
}  // namespace sounds
