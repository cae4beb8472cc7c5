#include "net/samples/server/bundle_file.h"

#include "engine/base/text.h"

namespace net {

std::string PackFiles(const std::map<std::string, std::string>& files) {
  std::string bundle;
  for (const auto& [name, file] : files) bundle += name + " " + std::to_string(file.size()) + "\n" + file;
  return bundle;
}

std::optional<std::map<std::string, std::string>> UnpackFiles(std::string_view bundle) {
  std::map<std::string, std::string> files;
  while (!bundle.empty()) {
    const std::string_view line = bundle.substr(0, bundle.find('\n'));
    const std::size_t blank = line.rfind(' ');
    std::int64_t length = 0;
    if (line.size() == bundle.size() || blank == line.npos || !engine::TryParse(line.substr(blank + 1), length)) {
      return std::nullopt;
    }
    bundle.remove_prefix(line.size() + 1);
    if (length < 0 || length > std::ssize(bundle)) return std::nullopt;
    const std::string_view file = bundle.substr(0, static_cast<std::size_t>(length));
    files.emplace(line.substr(0, blank), file);
    bundle.remove_prefix(file.size());
  }
  return files;
}

}  // namespace net
