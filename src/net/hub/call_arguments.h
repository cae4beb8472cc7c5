// The arguments of a call or an event: any mixture of numbers, bools, characters, strings, lists, maps and records.
//
//   client.Invoke("Save", {7, 0.5f, true, "text", person, std::vector<int>{1, 2}});
//   client.Invoke("Save", {list});   // one argument, which is a list
//   client.Invoke("Save", list);     // a ValueList of all the arguments
#pragma once

#include <initializer_list>
#include <utility>

#include "net/json/json_mapper.h"

namespace net {

struct CallArgument {
  template <class T>
  CallArgument(T argument) : value(JsonMapper::ToValue(std::move(argument))) {}

  Value value;
};

class CallArguments : public ValueList {
 public:
  CallArguments() = default;
  CallArguments(ValueList all) : ValueList(std::move(all)) {}
  CallArguments(std::initializer_list<CallArgument> each) {
    reserve(each.size());
    for (const CallArgument& argument : each) push_back(argument.value);
  }
};

}  // namespace net
