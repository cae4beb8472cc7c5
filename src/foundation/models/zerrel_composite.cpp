/*
 * Keeps a registry that leads from a scope's id to the holders of that scope, so that code which
 * knows only an object can find the state shared there. GetOrCreate looks for a holder of the
 * wanted type and key in the given scopes, makes one if there is none, and enters it under the
 * scopes it lacks. The registry's references keep a holder alive without outside users. A holder
 * leaves from its own side through DetachAll, or from the object's side through EndScope.
 */
#include "foundation/models/zerrel_composite.h"

#include <algorithm>
#include <unordered_map>

namespace foundation {

using namespace engine;

namespace {

using Holders = std::vector<std::shared_ptr<ZerrelComposite>>;

// By scope, in order of creation. Never destroyed: holders of the program itself outlive everything.
std::unordered_map<ObjectId, Holders>& Registry() {
  static auto* const registry = new std::unordered_map<ObjectId, Holders>;
  return *registry;
}

}  // namespace

bool ZerrelComposite::AddScope(const Scope& scope) {
  if (std::ranges::find(_scopes, scope.Id(), &Scope::Id) != _scopes.end()) return false;
  // Dereferencing a destroyed object throws, so this comes before either list is changed.
  GameObject* const object = scope.Id() ? &*scope : nullptr;

  _scopes.push_back(scope);
  auto& holders = Registry()[scope.Id()];
  holders.push_back(shared_from_this());
  // One callback serves the holder however many scopes follow.
  if (_scopes.size() == 1) {
    // `self` is released once no callback is running: it may be the last reference to the holder.
    WhenEnded([this, self = std::shared_ptr<ZerrelComposite>()]() mutable {
      self = weak_from_this().lock();
      DetachAll();
    });
  }
  // The first holder registers for the whole list. If the list empties and fills again, the object
  // gets a second callback, which then finds nothing to extract.
  if (object && holders.size() == 1) {
    object->WhenEnded([id = scope.Id()] { EndScope(id); });
  }
  return true;
}

void ZerrelComposite::DetachAll() {
  const auto self = weak_from_this().lock();
  for (const auto& scope : std::exchange(_scopes, {})) {
    const auto found = Registry().find(scope.Id());
    if (found == Registry().end()) continue;
    std::erase(found->second, self);
    if (found->second.empty()) Registry().erase(found);
  }
}

void ZerrelComposite::EndScope(ObjectId scope) {
  // Taken out of the registry first: Clear can run code that uses the registry, and the extracted
  // list keeps the holders alive during the loop.
  const auto ended = Registry().extract(scope);
  if (!ended) return;
  for (const auto& holder : ended.mapped()) {
    std::erase_if(holder->_scopes, [scope](const Scope& s) { return s.Id() == scope; });
    if (holder->_scopes.empty()) holder->Clear();
  }
}

std::shared_ptr<ZerrelComposite> ZerrelComposite::Find(const std::type_info& type, const Scope& scope, const Key& key) {
  const auto found = Registry().find(scope.Id());
  if (found == Registry().end()) return nullptr;
  for (const auto& holder : found->second) {
    const auto& candidate = *holder;
    // The dynamic type must match exactly, which makes the static casts in ZerrelCompositeOf
    // valid.
    if (typeid(candidate) == type && candidate._key == key) return holder;
  }
  return nullptr;
}

// The order of `scopes` decides which existing holder wins. With an empty list nothing is found or
// registered, so the caller gets a new holder that it alone owns.
std::shared_ptr<ZerrelComposite> ZerrelComposite::GetOrCreate(const std::type_info& type,
                                                              const std::vector<Scope>& scopes, Key key,
                                                              ZerrelComposite* (*make)()) {
  std::shared_ptr<ZerrelComposite> holder;
  for (const auto& scope : scopes) {
    if (!holder) holder = Find(type, scope, key);
  }
  const bool isNew = !holder;
  if (isNew) {
    holder.reset(make(), [](ZerrelComposite* old) {
      old->End();  // while its members still exist
      delete old;
    });
    holder->_key = std::move(key);
  }
  for (const auto& scope : scopes) holder->AddScope(scope);
  if (isNew) holder->Initialize();
  return holder;
}

}  // namespace foundation
