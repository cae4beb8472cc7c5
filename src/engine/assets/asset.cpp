/*
 * Keeps a ring of the living assets, in the order they were made, and a list of the registered
 * asset types, and finds entries in both.
 */
#include "engine/assets/asset.h"

#include <fmt/format.h>

#include <deque>

#include "engine/assets/asset_type.h"
#include "engine/base/errors.h"

namespace engine {

namespace {

// Made on first use and never destroyed, so that static objects elsewhere can use it while
// starting or ending.
Link& Living() {
  static Link& ring = *new Link;
  return ring;
}

// A deque keeps the pointers from Find valid as more types are added.
std::deque<AssetType>& Types() {
  static auto& all = *new std::deque<AssetType>;
  return all;
}

}  // namespace

Asset::Asset() { JoinBefore(Living()); }

Asset* Asset::FindFirst(const std::type_info& type) {
  for (Link* link = Living().Next(); link != &Living(); link = link->Next()) {
    auto& asset = static_cast<Asset&>(*link);
    if (typeid(asset) == type) return &asset;
  }
  return nullptr;
}

bool AssetType::Add(const AssetType& type) {
  if (Find(type.name)) throw InvalidOperationError(fmt::format("two kinds of assets are called \"{}\"", type.name));
  Types().push_back(type);
  return true;
}

const AssetType* AssetType::Find(std::string_view name) {
  for (const AssetType& type : Types()) {
    if (type.name == name) return &type;
  }
  return nullptr;
}

const AssetType* AssetType::Find(const std::type_info& wanted) {
  for (const AssetType& type : Types()) {
    if (*type.type == wanted) return &type;
  }
  return nullptr;
}

}  // namespace engine
