// Type names as in source code, for messages: "net::Person".
#pragma once

#include <string>
#include <typeinfo>

namespace engine {

std::string TypeName(const std::type_info& type);

template <class T>
std::string TypeName() {
  return TypeName(typeid(T));
}

}  // namespace engine
