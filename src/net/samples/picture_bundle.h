// Several pictures in one file, decoded on demand and destroyed with the bundle.
//
//   const auto bundle = PictureBundle::Load(response->Data);
//   _picture = bundle->Find("lamp");
#pragma once

#include <map>
#include <memory>
#include <string>

#include "engine/graphics/texture.h"
#include "net/io/bytes.h"

namespace net {

class PictureBundle {
 public:
  static std::unique_ptr<PictureBundle> Load(ByteView file);  // null if it is not a bundle

  engine::Ref<engine::Texture> Find(const std::string& name);  // absent if there is no such picture

 private:
  std::map<std::string, std::string> _files;
  std::map<std::string, std::unique_ptr<engine::Texture>> _pictures;
};

}  // namespace net
