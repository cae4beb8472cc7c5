// Classes declare what they need, and the container provides it: services in their constructor, components in
// Construct, which must be public and not overloaded:
//
//   void Construct(WindowModel& windows, Named<AreaLoader, "Local"> areas, HintSource* hints);
//
// A reference must have a binding; a pointer is null without one. If a type is bound more than once, the identifier is
// part of the parameter's type.
//
// If both a base class and a class derived from it have a Construct, the base class lists itself. Its own then runs
// first:
//
//   using ConstructFirst = Classes<FlowStep>;
#pragma once

#include <algorithm>
#include <concepts>
#include <cstddef>
#include <string_view>
#include <type_traits>
#include <typeinfo>

#include "engine/objects/object.h"

namespace engine {

struct Request {
  const std::type_info& type;
  std::string_view name = {};            // the identifier; empty for a binding without one
  const std::type_info* user = nullptr;  // the requesting class, if any
};

// Looks up bindings: in a container, or in a container with values added by a caller (make.h).
class Resolver {
 public:
  virtual ~Resolver() = default;

  // A pointer to `request.type`, or null if nothing is bound.
  virtual void* Find(const Request& request) = 0;
  void* Get(const Request& request);  // throws KeyMissingError

  template <class T>
  T* Find(std::string_view name = {}) {
    return static_cast<T*>(Find(Request{typeid(T), name}));
  }
  template <class T>
  T& Get(std::string_view name = {}) {
    return *static_cast<T*>(Get(Request{typeid(T), name}));
  }
};

template <std::size_t N>
struct Identifier {
  consteval Identifier(const char (&from)[N]) { std::copy_n(from, N, text); }
  constexpr std::string_view View() const { return {text, N - 1}; }
  char text[N];
};

// The T that is bound with this identifier.
template <class T, Identifier Name>
class Named {
 public:
  explicit Named(T& service) : _service(&service) {}
  operator T&() const { return *_service; }
  T& operator*() const { return *_service; }
  T* operator->() const { return _service; }

 private:
  T* _service;
};

template <class... T>
struct Classes {};

// How a parameter is filled: as a reference to a service, except for the types below.
template <class P>
struct Brought {
  static P& By(Resolver& resolver, const std::type_info* user) {
    return *static_cast<P*>(resolver.Get({typeid(P), {}, user}));
  }
};
template <class T>
struct Brought<T*> {
  static T* By(Resolver& resolver, const std::type_info* user) {
    return static_cast<T*>(resolver.Find({typeid(T), {}, user}));
  }
};
template <class T>
struct Brought<Ref<T>> {
  static Ref<T> By(Resolver& resolver, const std::type_info* user) { return Brought<T>::By(resolver, user); }
};
template <class T, Identifier Name>
struct Brought<Named<T, Name>> {
  static Named<T, Name> By(Resolver& resolver, const std::type_info* user) {
    return Named<T, Name>(*static_cast<T*>(resolver.Get({typeid(T), Name.View(), user})));
  }
};

namespace detail {

template <class T>
concept HasConstruct = requires { &T::Construct; };

// Finds a Construct that is private or overloaded, which would otherwise be ignored silently.
struct NameTwice {
  int Construct;
};
template <class T>
struct Probe : T, NameTwice {};
template <class T>
concept NamesConstruct = !std::is_final_v<T> && !requires { &Probe<T>::Construct; };

template <class T, class C, class... P>
void Call(T& object, void (C::*construct)(P...), Resolver& resolver) {
  (object.*construct)(Brought<std::remove_cvref_t<P>>::By(resolver, &typeid(T))...);
}

template <class T, class C, class... P, class... Base>
void CallAfter(Classes<Base...>, T& object, void (C::*construct)(P...), Resolver& resolver) {
  (Call(static_cast<Base&>(object), &Base::Construct, resolver), ...);
  if constexpr (!(std::same_as<C, Base> || ...)) Call(object, construct, resolver);
}

}  // namespace detail

// Whether components of this type have a Construct.
template <class T>
concept IsConstructed = detail::HasConstruct<T>;

// Calls Construct, base classes first, with parameters from `resolver`. Does nothing for a T without one.
template <class T>
void CallConstruct(T& object, Resolver& resolver) {
  static_assert(detail::HasConstruct<T> || !detail::NamesConstruct<T>, "Construct must be public, with one overload");
  if constexpr (requires { typename T::ConstructFirst; }) {
    detail::CallAfter(typename T::ConstructFirst(), object, &T::Construct, resolver);
  } else if constexpr (detail::HasConstruct<T>) {
    detail::Call(object, &T::Construct, resolver);
  }
}

}  // namespace engine
