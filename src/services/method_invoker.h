// Calls a method by name, for consoles and messages from outside. Only methods that the class lists can be called,
// including private ones; a derived class continues with the list of its base.
//
//   class Door : public Thing {
//     static auto Methods() { return MethodList(Method("open", &Door::Open), Thing::Methods()); }
//   };
//   MethodInvoker::Invoke(&door, "open", 0.5f);
#pragma once

#include <any>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/base/errors.h"
#include "engine/base/type_name.h"

namespace services {

template <class M>
constexpr auto Method(std::string_view name, M method) {
  return [=](auto& visit) { visit(name, method); };
}
template <class... M>
constexpr auto MethodList(M... methods) {
  return [=](auto& visit) { (methods(visit), ...); };
}

class MethodInvoker {
 public:
  // Calls the first method that has this name and takes these arguments. Returns its result; nothing if it is void.
  template <class T, class... A>
  static std::any Invoke(T* object, std::string_view name, const A&... arguments) {
    if (!object) throw engine::ArgumentAbsentError("invoking a method: no object");
    std::any result;
    bool isFound = false;
    auto call = [&](std::string_view known, auto method) {
      if constexpr (std::is_invocable_v<decltype(method), T&, const A&...>) {
        if (isFound || known != name) return;
        isFound = true;
        if constexpr (std::is_void_v<std::invoke_result_t<decltype(method), T&, const A&...>>) {
          (object->*method)(arguments...);
        } else {
          result = (object->*method)(arguments...);
        }
      }
    };
    T::Methods()(call);
    if (!isFound) {
      throw engine::KeyMissingError(engine::TypeName<T>() + " has no method \"" + std::string(name) +
                                    "\" for these arguments");
    }
    return result;
  }
};

}  // namespace services
