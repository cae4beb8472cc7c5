// The registry of asset types and their loaders. One line in the type's .cpp file:
//
//   REGISTER_ASSET(OfferConfig);                                  // an Asset with Fields, in JSON files
//   REGISTER_ASSET_FILE(Texture, ".png .jpg", &Texture::Load);    // anything else, in files with these endings
//
// The function takes a path and returns a std::shared_ptr<Texture>; if it throws, the load fails. It is also called for
// missing files that a scene refers to, so that it can return a placeholder.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>

#include "engine/assets/asset.h"
#include "engine/assets/ref_type.h"

namespace engine {

struct AssetType {
  const char* name;
  const std::type_info* type;
  std::shared_ptr<Asset> (*make)();  // for types in JSON files
  const RecordType* record;
  std::string_view endings;  // for types with a file format of their own
  std::shared_ptr<Object> (*load)(const std::string& file);

  static bool Add(const AssetType& type);
  static const AssetType* Find(std::string_view name);
  static const AssetType* Find(const std::type_info& type);
};

#define REGISTER_ASSET(Type)                                                                                   \
  static const bool isAsset##Type =                                                                            \
      ::engine::AssetType::Add({#Type,                                                                         \
                                &typeid(Type),                                                                 \
                                []() -> std::shared_ptr<::engine::Asset> { return std::make_shared<Type>(); }, \
                                &::engine::Description<Type>::type,                                            \
                                {},                                                                            \
                                nullptr})

#define REGISTER_ASSET_FILE(Type, endings, ...)               \
  static const bool isAsset##Type = ::engine::AssetType::Add( \
      {#Type, &typeid(Type), nullptr, nullptr, endings,       \
       [](const std::string& file) -> std::shared_ptr<::engine::Object> { return (__VA_ARGS__)(file); }})

}  // namespace engine
