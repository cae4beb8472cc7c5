// State that all components of a game object share without depending on each other.
//
//   class BodyStateModel : public ZerrelCompositeOf<BodyStateModel> {
//    public:
//     Property<Vec2> Velocity;
//     void Initialize() override { Velocity.Subscribe(*this, [this](Vec2 v) { ... }); }
//   };
//   _body = ZerrelExtensions::FromComponent<BodyStateModel>(*this);                  // the same for all on this object
//   if (auto body = ZerrelExtensions::ForwardGameObject<BodyStateModel>(other)) ...  // another object's, if it has one
//
// A holder belongs to one or more objects, its scopes. When the last of them is destroyed, its subscriptions end;
// components that still hold it may go on reading it.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/objects/game_object.h"

namespace foundation {

class ZerrelComposite : public engine::Owner, public std::enable_shared_from_this<ZerrelComposite> {
 public:
  using Scope = engine::Ref<engine::GameObject>;
  static inline const Scope DefaultScope;  // absent: the program itself
  using Key = std::optional<std::string>;  // an absent key is valid, and not the same as an empty one

  virtual ~ZerrelComposite() = default;

  const std::vector<Scope>& Scopes() const { return _scopes; }
  const Key& GetKey() const { return _key; }

  std::vector<engine::Ref<engine::Object>> Extras;  // objects that its users share

  // False if it was there already.
  bool AddScope(const Scope& scope);
  // Removes it from its scopes: the next request there creates a new holder. Clear does this too, and ends the holder's
  // subscriptions.
  void DetachAll();

  // Called once, when the holder has its scopes and is about to be handed out for the first time.
  virtual void Initialize() {}

 protected:
  ZerrelComposite() = default;

  static std::shared_ptr<ZerrelComposite> Find(const std::type_info& type, const Scope& scope, const Key& key);
  static std::shared_ptr<ZerrelComposite> GetOrCreate(const std::type_info& type, const std::vector<Scope>& scopes,
                                                      Key key, ZerrelComposite* (*make)());

 private:
  static void EndScope(engine::ObjectId scope);

  std::vector<Scope> _scopes;
  Key _key;
};

template <class T>
class ZerrelCompositeOf : public ZerrelComposite {
 public:
  // Null if there is none.
  static std::shared_ptr<T> Find(const Scope& scope, const Key& key = {}) {
    return std::static_pointer_cast<T>(ZerrelComposite::Find(typeid(T), scope, key));
  }
  // The first one found in any of the scopes, or a new one; it then belongs to all of them.
  static std::shared_ptr<T> GetOrCreate(const std::vector<Scope>& scopes, Key key = {}) {
    return std::static_pointer_cast<T>(
        ZerrelComposite::GetOrCreate(typeid(T), scopes, std::move(key), []() -> ZerrelComposite* { return new T; }));
  }
  // Another kind of holder for the same objects.
  template <class U>
  std::shared_ptr<U> GetOrCreateSibling(Key key = {}) const {
    return U::GetOrCreate(Scopes(), std::move(key));
  }
};

// The usual ways to ask for a holder.
struct ZerrelExtensions {
  using Key = ZerrelComposite::Key;

  template <class T>
  static std::shared_ptr<T> FromComponent(const engine::Component& component, Key key = {}) {
    return FromSingle<T>(component.GetObject(), std::move(key));
  }
  template <class T>
  static std::shared_ptr<T> FromSingle(engine::GameObject& scope, Key key = {}) {
    return T::GetOrCreate({scope}, std::move(key));
  }
  template <class T>
  static std::shared_ptr<T> ForwardPair(const std::vector<ZerrelComposite::Scope>& scopes, Key key = {}) {
    return T::GetOrCreate(scopes, std::move(key));
  }

  // These create nothing: they return null if there is none.
  template <class T>
  static std::shared_ptr<T> ForComponentGameObject(const engine::Component& component, const Key& key = {}) {
    return T::Find(component.GetObject(), key);
  }
  template <class T>
  static std::shared_ptr<T> ForwardGameObject(engine::GameObject& scope, const Key& key = {}) {
    return T::Find(scope, key);
  }
};

}  // namespace foundation
