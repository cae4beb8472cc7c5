// A sound for sources to play. Its length is known even without a sound device.
#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "engine/objects/object.h"

namespace engine {

class AudioClip final : public Object {
 public:
  explicit AudioClip(const std::filesystem::path& file);  // WAV or OGG; throws IoError if it is not a sound
  AudioClip(std::string name, float seconds);             // silence
  ~AudioClip() override;

  const std::string& Name() const { return _name; }
  float Length() const { return _length; }  // in seconds

 private:
  friend class AudioOutput;
  struct Samples;

  std::string _name;
  float _length = 0;
  std::shared_ptr<Samples> _samples;  // null for silence
};

}  // namespace engine
