// Game data other than objects: settings, tables, catalogs, each a file under content/ (docs/content.md).
//
//   class OfferConfig : public Asset {
//    public:
//     static auto Fields() { return FieldList(Field("refreshSeconds", &OfferConfig::refreshSeconds)); }
//     int refreshSeconds = 86400;
//   };
//   REGISTER_ASSET(OfferConfig);  // in its .cpp file, which includes asset_type.h
//
// Pictures, sounds and the like need not derive from this: any Object can have a file format of its own.
#pragma once

#include <string>

#include "engine/data/fields.h"
#include "engine/objects/object.h"
#include "engine/streams/owner.h"

namespace engine {

class Asset : public Object, private Link {
 public:
  Asset();

  const std::string& Name() const { return _name; }  // the file's, without folders and extension
  void SetName(std::string name) { _name = std::move(name); }

  // The oldest living asset of exactly this type, or null.
  static Asset* FindFirst(const std::type_info& type);

 private:
  std::string _name;
};

}  // namespace engine
