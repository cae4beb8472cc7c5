/*
 * Makes the compiler's type names readable and shortens the long name of std::string.
 */
#include "engine/base/type_name.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>
#include <string_view>

namespace engine {

std::string TypeName(const std::type_info& type) {
  // The demangled text is allocated with malloc, hence free. It is null on failure, and the raw
  // name is used.
  const std::unique_ptr<char, decltype(&std::free)> readable(
      abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), &std::free);
  std::string name = readable ? readable.get() : type.name();

  constexpr std::string_view longString =
      "std::__cxx11::basic_string<char, std::char_traits<char>, std::allocator<char> >";
  for (std::size_t at; (at = name.find(longString)) != name.npos;) name.replace(at, longString.size(), "std::string");
  return name;
}

}  // namespace engine
