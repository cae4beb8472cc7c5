// Support for fields that are properties: files hold the bare value; reading and copying set it and notify subscribers.
#pragma once

#include "engine/data/value_type.h"
#include "engine/streams/property.h"

namespace engine {

template <class T>
struct Description<Property<T>> {
  static void Show(const void* property, const ShowElement& show) {
    show(&static_cast<const Property<T>*>(property)->Value());
  }
  static void Fill(void* property, std::size_t, const FillElement& fill) {
    auto& target = *static_cast<Property<T>*>(property);
    T value = target.Value();
    fill(&value);
    target.Set(std::move(value));
  }
  static constexpr HolderType type{
      {ValueShape::Holder, &typeid(Property<T>)}, &Description<T>::type, nullptr, &Show, &Fill};
};

}  // namespace engine
