// Pictures in one file, loaded when they are asked for. They go with the bundle.
//
//   const auto bundle = PictureBundle::Load(response->Data);
//   _picture = bundle->Find("lamp");
//
// Each picture stands behind a line with its name and its number of bytes: "lamp 2048".
#pragma once

#include <map>
#include <memory>
#include <string>

#include "engine/graphics/texture.h"
#include "net/io/bytes.h"

namespace net {

class PictureBundle {
 public:
  static std::unique_ptr<PictureBundle> Load(ByteView file);  // null when it is no bundle
  static std::string Pack(const std::map<std::string, std::string>& files);

  engine::Ref<engine::Texture> Find(const std::string& name);  // absent when there is no such picture

 private:
  std::map<std::string, Bytes> _files;
  std::map<std::string, std::unique_ptr<engine::Texture>> _pictures;
};

}  // namespace net
