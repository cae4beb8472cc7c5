// Runs the character's behaviours (behaviour_records.h) one after the other: code that registers one need not know what
// else is running. Each scene that can be played binds a dispatcher, and the container provides it.
#pragma once

#include <memory>
#include <vector>

#include "engine/objects/component.h"
#include "engine/streams/property.h"
#include "world/deeds/behaviour_records.h"

namespace world {

enum class RegisterMode {
  Queued = 0,  // starts when nothing that is running has one of its tags
  Immediate = 1,
};

class UpdateDispatcher final : public engine::Component {
 public:
  void Construct(FactoryHolder& factories, BehaviourResets& resets);

  const engine::ReadOnlyProperty<bool>& IsBusy() const { return _isBusy; }

  // Creates the behaviour for `params`, and registers it.
  template <class Params>
  std::shared_ptr<WorldObjectLogic> Run(Params params, RegisterMode mode = RegisterMode::Queued) {
    auto logic = _factories->Create(std::move(params));
    Register(logic, mode);
    return logic;
  }
  void Register(std::shared_ptr<WorldObjectLogic> logic, RegisterMode mode = RegisterMode::Queued);
  void StopAll();  // waiting ones never start

  void Update() override;
  void OnDestroy() override;

 private:
  using Logics = std::vector<std::shared_ptr<WorldObjectLogic>>;

  bool CanStart(const WorldObjectLogic& logic) const;
  void Begin(const std::shared_ptr<WorldObjectLogic>& logic);
  void Remove(const WorldObjectLogic* logic);

  FactoryHolder* _factories = nullptr;
  engine::Property<bool> _isBusy;
  Logics _active;   // in the order in which they started
  Logics _pending;  // in the order in which they were registered
};

}  // namespace world
