// Anything that can be more or less transparent: sprites, texts, groups of controls. Tweens and motions fade them all
// alike.
#pragma once

namespace engine {

class Fadable {
 public:
  virtual ~Fadable() = default;
  virtual float Alpha() const = 0;
  virtual void SetAlpha(float alpha) = 0;
};

}  // namespace engine
