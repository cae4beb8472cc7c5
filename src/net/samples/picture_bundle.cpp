/*
 * Unpacks the files of a bundle once and keeps them as they are, then decodes a picture when Find
 * first asks for it.
 */
#include "net/samples/picture_bundle.h"

#include "net/samples/server/bundle_file.h"

namespace net {

std::unique_ptr<PictureBundle> PictureBundle::Load(ByteView file) {
  auto files = UnpackFiles(AsText(file));
  if (!files) return nullptr;
  auto bundle = std::make_unique<PictureBundle>();
  bundle->_files = std::move(*files);
  return bundle;
}

engine::Ref<engine::Texture> PictureBundle::Find(const std::string& name) {
  const auto file = _files.find(name);
  if (file == _files.end()) return nullptr;
  // Creates an empty entry for a new name; if decoding fails it stays null, so the next call tries
  // again.
  auto& picture = _pictures[name];
  if (!picture) {
    auto decoded = std::make_unique<engine::Texture>(1, 1);
    if (!decoded->Decode(AsBytes(file->second))) return nullptr;
    decoded->SetName(name);
    picture = std::move(decoded);
  }
  return picture.get();
}

}  // namespace net
