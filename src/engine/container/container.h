// Holds the services of the program or of a scene, and injects them where they are asked for (resolver.h).
//
//   container.Bind<Wallet>().NonLazy();                        // made at the start, by its constructor
//   container.Bind<AudioMixerRouter>().As<IAudioOutput>();     // a component: on a new object of its own
//   container.Bind<Camera>().Named("World").From(worldCamera);  // an existing object
//   container.Bind<TouchInputEvents>().From([](TouchInput& t) -> TouchInputEvents& { return t.Events(); });
//   container.Start();
//
// Every user of a binding gets the same object. The container owns what it makes: when destroyed, it ends all services,
// then deletes them in reverse order of creation. Components belong to the scene; those of the outermost container are
// kept when scenes change.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/container/make.h"
#include "engine/objects/component.h"
#include "engine/objects/scenes.h"

namespace engine {

// For services with work to do once all services created by Start exist. Called once, by the container.
class Initializable {
 public:
  virtual ~Initializable() = default;
  virtual void Initialize() = 0;
};

class Container;

namespace detail {

struct Source {
  virtual ~Source() = default;
  virtual void* Make(Container& container) = 0;
};

struct Contract {
  const std::type_info* type;
  void* (*cast)(void* service);
};

struct Entry {
  const std::type_info* type;
  std::vector<Contract> contracts = {};
  std::string name = {};
  const std::type_info* onlyFor = nullptr;
  void* (*make)(Container& container) = nullptr;  // uses the constructor of the class
  std::unique_ptr<Source> source = {};            // used instead, if set
  bool isNonLazy = false;
  void* service = nullptr;                    // once created
  ObjectId id = 0;                            // if it may be destroyed before the container
  ObjectId (*idOf)(void* service) = nullptr;  // for such classes
};

}  // namespace detail

// Options of a binding.
template <class T>
class Binding {
 public:
  explicit Binding(detail::Entry& entry) : _entry(entry) {}

  // Users may ask for these base classes too.
  template <class... Base>
  Binding& As() {
    (_entry.contracts.push_back(
         {&typeid(Base), [](void* s) -> void* { return static_cast<Base*>(static_cast<T*>(s)); }}),
     ...);
    return *this;
  }
  // The same, but T itself cannot be asked for.
  template <class... Base>
  Binding& OnlyAs() {
    _entry.contracts.clear();
    return As<Base...>();
  }
  // Users ask for it with this identifier.
  Binding& Named(std::string_view name) {
    _entry.name = name;
    return *this;
  }
  // Only this class can see it.
  template <class User>
  Binding& OnlyFor() {
    _entry.onlyFor = &typeid(User);
    return *this;
  }

  // An existing object, which the container does not own.
  Binding& From(T& service) {
    _entry.service = &service;
    if (_entry.idOf) _entry.id = _entry.idOf(&service);
    return *this;
  }
  // A function whose parameters are injected. It returns a unique_ptr or, for an object that has another owner, a T&.
  template <class F>
    requires(!std::convertible_to<F&, T&>)
  Binding& From(F make);

  Binding& NonLazy() {  // created by Start
    _entry.isNonLazy = true;
    return *this;
  }

 private:
  detail::Entry& _entry;
};

class Container final : public Resolver {
 public:
  explicit Container(Container* outer = nullptr);  // asked for whatever is not bound here
  ~Container() override;
  Container(const Container&) = delete;

  template <class T>
  Binding<T> Bind();

  // After all installers: creates the non-lazy services in the order of their bindings, then initializes all services.
  void Start();

  using Resolver::Find;
  void* Find(const Request& request) override;

  // Creates an object for the caller. It gets `given` by type and everything else from this container.
  template <class T, class... G>
  Made<T> Make(G&&... given) {
    Given<std::remove_reference_t<G>...> resolver(*this, given...);
    return Made<T>(New<T>(resolver));
  }

  // Takes ownership of a new service.
  template <class T>
  T& Keep(T* service);

  // A component on a new object of its own.
  template <class T>
  T& MakeComponent();

  // For components created elsewhere, such as from a prefab: initializes them with the services and, if this is the
  // outermost container, keeps them when scenes change.
  template <class T>
  T& Adopt(T& component) {
    if (!_outer) Scenes::Keep(component.GetObject());
    NoteNew(component);
    return component;
  }

 private:
  struct Kept {
    void* service;
    void (*end)(void*);
    void (*destroy)(void*);
  };
  struct Place {
    detail::Entry* entry = nullptr;
    void* (*cast)(void* service) = nullptr;
  };

  static GameObject& CreateObject(const std::type_info& type);
  template <class T>
  void NoteNew(T& service) {
    if constexpr (std::derived_from<T, Initializable>) _uninitialized.push_back(&service);
  }
  void InitializeNew();
  void Index();
  Place Choose(const Request& request);
  void* ServiceOf(detail::Entry& entry);

  Container* _outer;
  std::vector<std::unique_ptr<detail::Entry>> _entries;
  std::unordered_multimap<std::type_index, Place> _places;  // by requested type
  std::vector<detail::Entry*> _making;                      // being created, innermost last
  std::vector<Kept> _kept;
  std::vector<Initializable*> _uninitialized;
  bool _isStarted = false;
};

// --- How services are made

namespace detail {

template <class T>
void* MakeService(Container& container) {
  if constexpr (std::derived_from<T, Component>) {
    return &container.MakeComponent<T>();
  } else {
    return &container.Keep(New<T>(container));
  }
}

template <class T, class F>
struct FunctionSource final : Source {
  explicit FunctionSource(F f) : function(std::move(f)) {}

  void* Make(Container& container) override { return Call(container, &F::operator()); }

  template <class R, class... P>
  T* Call(Container& container, R (F::*)(P...) const) {
    const auto call = [&]() -> R { return function(Brought<std::remove_cvref_t<P>>::By(container, &typeid(T))...); };
    if constexpr (std::is_reference_v<R>) {
      return &call();
    } else {
      return &container.Keep(call().release());  // of a unique_ptr
    }
  }

  F function;
};

}  // namespace detail

template <class T>
template <class F>
  requires(!std::convertible_to<F&, T&>)
Binding<T>& Binding<T>::From(F make) {
  _entry.source.reset(new detail::FunctionSource<T, F>(std::move(make)));
  return *this;
}

template <class T>
Binding<T> Container::Bind() {
  auto& entry = *_entries.emplace_back(new detail::Entry{.type = &typeid(T)});
  if constexpr (IsMakeable<T>) entry.make = &detail::MakeService<T>;
  if constexpr (std::derived_from<T, Object>) entry.idOf = [](void* s) { return static_cast<T*>(s)->Id(); };
  _places.clear();
  return Binding<T>(entry).template As<T>();
}

template <class T>
T& Container::Keep(T* service) {
  void (*end)(void*) = nullptr;
  if constexpr (std::derived_from<T, Owner>) end = [](void* s) { static_cast<T*>(s)->End(); };
  _kept.push_back({service, end, [](void* s) { delete static_cast<T*>(s); }});
  NoteNew(*service);
  return *service;
}

template <class T>
T& Container::MakeComponent() {
  const HoldWaking hold;
  T& component = CreateObject(typeid(T)).template Add<T>();
  if (component.MarkConstructed()) CallConstruct(component, *this);
  return Adopt(component);
}

}  // namespace engine
