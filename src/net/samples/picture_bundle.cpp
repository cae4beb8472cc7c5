#include "net/samples/picture_bundle.h"

#include "engine/base/text.h"

namespace net {

std::unique_ptr<PictureBundle> PictureBundle::Load(ByteView file) {
  auto bundle = std::make_unique<PictureBundle>();
  while (!file.empty()) {
    const std::string_view text = AsText(file);
    const std::size_t lineEnd = text.find('\n');
    if (lineEnd == text.npos) return nullptr;
    const std::size_t blank = text.substr(0, lineEnd).rfind(' ');
    std::int64_t length = 0;
    if (blank == text.npos || !engine::TryParse(text.substr(blank, lineEnd - blank), length)) return nullptr;
    file = file.subspan(lineEnd + 1);
    if (length < 0 || length > std::ssize(file)) return nullptr;
    const ByteView picture = file.first(static_cast<std::size_t>(length));
    bundle->_files.emplace(text.substr(0, blank), Bytes(picture.begin(), picture.end()));
    file = file.subspan(picture.size());
  }
  return bundle;
}

std::string PictureBundle::Pack(const std::map<std::string, std::string>& files) {
  std::string bundle;
  for (const auto& [name, file] : files) bundle += name + " " + std::to_string(file.size()) + "\n" + file;
  return bundle;
}

engine::Ref<engine::Texture> PictureBundle::Find(const std::string& name) {
  const auto file = _files.find(name);
  if (file == _files.end()) return nullptr;
  auto& picture = _pictures[name];
  if (!picture) {
    auto decoded = std::make_unique<engine::Texture>(1, 1);
    if (!decoded->Decode(file->second)) return nullptr;
    decoded->SetName(name);
    picture = std::move(decoded);
  }
  return picture.get();
}

}  // namespace net
