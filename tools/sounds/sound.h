// A sound of the game: its name below content/sounds/, its length in seconds, its loudness in decibels, and how it is
// made. Typical loudness: -15 for heavy things and rewards, -24 for a button, -28 for music, -30 for a footstep, less
// for machines that never stop.
#pragma once

#include <string>
#include <vector>

#include "synth.h"

namespace sounds {

enum Ending { Ends, Loops };

struct Sound {
  using Make = void (*)(Synth& synth);

  Sound(const char* name, float seconds, float loudness, Make make, Ending ending = Ends)
      : name(name), seconds(seconds), loudness(loudness), make(make), ending(ending) {
    All().push_back(this);
  }
  static std::vector<const Sound*>& All() {
    static std::vector<const Sound*> all;
    return all;
  }

  // Long sounds have no high notes and would fill the disk: a quarter of the samples is enough.
  int Rate() const { return seconds > 10 ? 11025 : 44100; }

  std::string name;
  float seconds, loudness;
  Make make;
  Ending ending;
};

}  // namespace sounds
