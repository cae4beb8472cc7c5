// Lists may mix records of several types, as pointers to a common base. Files name the type of each:
//
//   [{"type": "CoinOffer", "price": 20}, {"type": "VideoOffer"}]
//
//   struct OfferConfig {
//     std::vector<std::unique_ptr<Offer>> offers;
//     static auto Fields() { ... }
//   };
//   REGISTER_RECORD(Offer, CoinOffer);  // in a .cpp file
//   REGISTER_RECORD(Offer, VideoOffer);
#pragma once

#include <string_view>

#include "engine/data/value_type.h"

namespace engine {

struct RecordKind {
  const char* name;
  const std::type_info* base;
  const RecordType* record;
  void* (*make)();  // returns a pointer to the base

  static bool Add(const RecordKind& kind);
  static const RecordKind* Find(const std::type_info& base, std::string_view name);
  static const RecordKind& Of(const std::type_info& base, const std::type_info& type);  // throws KeyMissingError
};

#define REGISTER_RECORD(Base, Type)                                                        \
  static const bool isRecord##Type##Of##Base =                                             \
      ::engine::RecordKind::Add({#Type, &typeid(Base), &::engine::Description<Type>::type, \
                                 []() -> void* { return static_cast<Base*>(new Type); }})

}  // namespace engine
