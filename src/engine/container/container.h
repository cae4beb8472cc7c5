// Holds the services of the program or of one scene, and brings them to whoever asks (resolver.h).
//
//   container.Bind<Wallet>().NonLazy();                        // made at the start, by its constructor
//   container.Bind<AudioMixerRouter>().As<IAudioOutput>();     // a component: on a new object of its own
//   container.Bind<Camera>().Named("World").From(worldCamera);  // this very one
//   container.Bind<TouchInputEvents>().From([](TouchInput& t) -> TouchInputEvents& { return t.Events(); });
//   container.Start();
//
// A binding gives everybody the same object, unless it is transient. The container owns what it makes: at its end it
// ends all services, then destroys them, last made first. Components belong to the scene; those of the outermost
// container are kept when scenes change.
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

// A service that has something to do once all services of the start stand. The container calls it once.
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
  void* (*make)(Container& container) = nullptr;  // by the constructor of the class
  std::unique_ptr<Source> source = {};            // in its place
  bool isTransient = false;
  bool isNonLazy = false;
  void* service = nullptr;                    // once it stands
  ObjectId id = 0;                            // of a service that may go before the container
  ObjectId (*idOf)(void* service) = nullptr;  // for such classes
};

}  // namespace detail

// Says more about what was bound.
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
  // The same, but not for T itself.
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
  // Nobody but this class sees it.
  template <class User>
  Binding& OnlyFor() {
    _entry.onlyFor = &typeid(User);
    return *this;
  }

  // An object that stands already and stays its owner's.
  Binding& From(T& service) {
    _entry.service = &service;
    if (_entry.idOf) _entry.id = _entry.idOf(&service);
    return *this;
  }
  // A function with whatever parameters it needs. It returns a T&, which stays its owner's, or a unique_ptr.
  template <class F>
    requires(!std::convertible_to<F&, T&>)
  Binding& From(F make);

  Binding& NonLazy() {  // made at the start
    _entry.isNonLazy = true;
    return *this;
  }
  Binding& Transient() {  // a new one for each request
    _entry.isTransient = true;
    return *this;
  }

 private:
  detail::Entry& _entry;
};

class Container final : public Resolver {
 public:
  explicit Container(Container* outer = nullptr);  // which is asked for what is not bound here
  ~Container() override;
  Container(const Container&) = delete;

  template <class T>
  Binding<T> Bind();

  // After all installers: makes the non-lazy services in the order of their bindings, then initializes what stands.
  void Start();

  using Resolver::Find;
  void* Find(const Request& request) override;

  // An object of the caller's own. It gets `given` by type and everything else from here.
  template <class T, class... G>
  Made<T> Make(G&&... given) {
    Given<std::remove_reference_t<G>...> resolver(*this, given...);
    return Made<T>(New<T>(resolver));
  }

  // Takes over a new service until the container ends.
  template <class T>
  T& Keep(T* service);

  // A component on a new object of its own.
  template <class T>
  T& MakeComponent();

  // For whoever makes a component for this container, such as from a prefab: it is initialized with the services, and
  // kept when scenes change if it belongs to the outermost container.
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
  std::unordered_multimap<std::type_index, Place> _places;  // by what users ask for
  std::vector<detail::Entry*> _making;                      // the one in hand last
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
