// Anything that can fade: sprites, texts, groups of controls. Tweens and motions treat them alike.
#pragma once

namespace engine {

class Fadable {
 public:
  virtual ~Fadable() = default;
  virtual float Alpha() const = 0;
  virtual void SetAlpha(float alpha) = 0;
};

}  // namespace engine
