// What a boost does once the character uses it: a thrown bomb, a rocket, a flight, a second helmet. Each works from
// Start to Stop; most stop by themselves. ChargeSpawner creates them.
//
//   class LanternLogic final : public SpawnedLogicOf<LanternDefinition> {
//     void OnStarted() override { Timer(Config().Seconds).Subscribe(WhileStarted(), [this] { Stop(); }); }
//   };
#pragma once

#include <memory>

#include "app/saved/recharge_definition.h"
#include "engine/base/type_name.h"
#include "gameplay/character_context.h"

namespace gameplay {

enum class SpawnState { Created, Started, Stopped };

class SpawnedObjectLogic : public engine::Owner {
 public:
  virtual ~SpawnedObjectLogic() { End(); }

  const engine::ReadOnlyProperty<SpawnState>& State() const { return _state; }
  void Start();  // both take effect only once
  void Stop();

 protected:
  SpawnedObjectLogic(CharacterContext& owner, int levelIndex) : _owner(owner), _levelIndex(levelIndex) {}

  virtual void OnStarted() = 0;
  virtual void OnStopped() {}

  CharacterContext& Character() const { return _owner; }
  int LevelIndex() const { return _levelIndex; }
  engine::Scope& WhileStarted() { return _disposables; }

 private:
  CharacterContext& _owner;
  int _levelIndex;
  engine::Property<SpawnState> _state;
  engine::Scope _disposables{*this};
};

template <class Definition>
class SpawnedLogicOf : public SpawnedObjectLogic {
 public:
  SpawnedLogicOf(const app::RechargeDefinition& config, int levelIndex, CharacterContext& owner)
      : SpawnedObjectLogic(owner, levelIndex), _config(dynamic_cast<const Definition*>(&config)) {
    if (!_config)
      throw engine::CastError("boost \"" + config.Key + "\" is not a " + engine::TypeName(typeid(Definition)));
  }

 protected:
  const Definition& Config() const { return *_config; }

 private:
  const Definition* _config;
};

// --- Flying

class FlightDefinition final : public app::RechargeDefinition {
 public:
  static auto Fields() {
    return engine::FieldList(RechargeDefinition::Fields(), engine::Field("flight", &FlightDefinition::Flight));
  }

  IFlightControl::Settings Flight;
};

// Lets the character fly, for as many seconds as the boost's level allows.
class SpawnedStreamLogic final : public SpawnedLogicOf<FlightDefinition>,
                                 public IFlightControl,
                                 public std::enable_shared_from_this<SpawnedStreamLogic> {
 public:
  using SpawnedLogicOf::SpawnedLogicOf;

  const engine::ReadOnlyProperty<bool>& IsActive() const override { return _isActive; }
  const engine::ReadOnlyProperty<float>& Remaining() const override { return _amount; }
  bool Consume(float seconds) override;
  const Settings& GetSettings() const override { return Config().Flight; }
  void Drain();  // uses up the rest

 private:
  void OnStarted() override;
  void OnStopped() override { Drain(); }

  engine::Property<float> _amount;
  engine::Held<bool> _isActive{*this, _amount.Select([](float amount) { return amount > 0; })};
};

// --- A second helmet: lets the character survive one more hit, and is lost with it.
class SpawnedCommandLogic final : public SpawnedLogicOf<app::RechargeDefinition> {
 public:
  using SpawnedLogicOf::SpawnedLogicOf;

 private:
  void OnStarted() override;
};

}  // namespace gameplay
