// Constructor injection: creates objects by filling in the parameters of their constructor, which are found at compile
// time. A class needs exactly one constructor, without default arguments.
#pragma once

#include <memory>
#include <tuple>
#include <utility>

#include "engine/container/resolver.h"
#include "engine/streams/owner.h"

namespace engine {

// Ends an owner before its members are destroyed: callbacks and waiting tasks use them.
struct EndFirst {
  template <class T>
  void operator()(T* object) const {
    if constexpr (std::derived_from<T, Owner>) object->End();
    delete object;
  }
};
template <class T>
using Made = std::unique_ptr<T, EndFirst>;

namespace detail {

template <class P>
concept BroughtByReference =
    std::is_reference_v<decltype(Brought<std::remove_const_t<P>>::By(std::declval<Resolver&>(), nullptr))>;

// A placeholder argument: converts to any parameter except the class itself, which would match its copy constructor.
template <class Self>
struct Asked {
  template <class P>
    requires(BroughtByReference<P> && !std::same_as<std::remove_const_t<P>, Self>)
  operator P&() const {
    return Brought<std::remove_const_t<P>>::By(resolver, &typeid(Self));
  }
  template <class P>
    requires(!BroughtByReference<P>)
  operator P() const {
    return Brought<P>::By(resolver, &typeid(Self));
  }
  Resolver& resolver;
};

// The number of arguments that T's constructor takes; -1 if none up to 16 fits.
template <class T, class... A>
constexpr int CountAsked() {
  if constexpr (std::is_constructible_v<T, A...>) {
    return sizeof...(A);
  } else if constexpr (sizeof...(A) < 16) {
    return CountAsked<T, A..., Asked<T>>();
  } else {
    return -1;
  }
}

}  // namespace detail

template <class T>
concept IsMakeable = !std::is_abstract_v<T> && detail::CountAsked<T>() >= 0;

// The caller owns the result.
template <class T>
T* New(Resolver& resolver) {
  static_assert(IsMakeable<T>, "no public constructor that the container can call");
  return [&]<std::size_t... I>(std::index_sequence<I...>) {
    return new T((static_cast<void>(I), detail::Asked<T>{resolver})...);
  }(std::make_index_sequence<detail::CountAsked<T>()>());
}

// Adds the caller's values to a resolver. They match by exact type and take precedence.
template <class... G>
class Given final : public Resolver {
 public:
  Given(Resolver& rest, G&... values) : _rest(rest), _values(&values...) {}

  void* Find(const Request& request) override {
    void* found = nullptr;
    if (request.name.empty()) {
      std::apply([&](auto*... value) { (void)((found = Match(value, request)) || ...); }, _values);
    }
    return found ? found : _rest.Find(request);
  }

 private:
  template <class V>
  static void* Match(V* value, const Request& request) {
    if constexpr (std::is_pointer_v<V>) {
      return Match(*value, request);
    } else {
      return value && typeid(V) == request.type ? const_cast<std::remove_const_t<V>*>(value) : nullptr;
    }
  }

  Resolver& _rest;
  std::tuple<G*...> _values;
};

}  // namespace engine
