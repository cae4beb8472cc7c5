// Calls a method by its name, as a console or a message from outside gives it. Only those can be called that the class
// lists, private ones too; one that derives from another goes on with that one's list.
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
  // What the first method returns that has this name and takes these arguments; nothing for one without a result.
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
      throw engine::KeyMissingError(engine::TypeName<T>() + " has no method \"" + std::string(name) + "\" for this");
    }
    return result;
  }
};

}  // namespace services
