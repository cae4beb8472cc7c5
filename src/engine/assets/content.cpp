#include "engine/assets/content.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <optional>

namespace engine {

namespace {

namespace fs = std::filesystem;

struct Files {
  std::string folder;
  std::vector<std::string> names;  // below the folder, sorted
};

std::optional<Files> files;

std::string FindFolder() {
  if (const char* const set = std::getenv("CELLARLIGHT_CONTENT")) return set;
  std::error_code ignored;
  const fs::path besideProgram = fs::read_symlink("/proc/self/exe", ignored).parent_path() / "content";
  return fs::is_directory(besideProgram, ignored) ? besideProgram.string() : "content";
}

Files LookIn(std::string folder) {
  while (folder.size() > 1 && folder.ends_with('/')) folder.pop_back();
  Files found{std::move(folder), {}};
  std::error_code ignored;
  for (auto entry = fs::recursive_directory_iterator(found.folder, ignored);
       entry != fs::recursive_directory_iterator(); entry.increment(ignored)) {
    if (entry->is_regular_file(ignored)) found.names.push_back(entry->path().string().substr(found.folder.size() + 1));
  }
  std::ranges::sort(found.names);
  return found;
}

const Files& GetFiles() {
  if (!files) files = LookIn(FindFolder());
  return *files;
}

// Calls `visit` with each ending of a list until it returns true.
template <class F>
bool AnyEnding(std::string_view endings, F visit) {
  while (!endings.empty()) {
    const auto end = std::min(endings.find(' '), endings.size());
    if (visit(endings.substr(0, end))) return true;
    endings.remove_prefix(std::min(end + 1, endings.size()));
  }
  return false;
}

}  // namespace

const std::string& Content::Folder() { return GetFiles().folder; }

void Content::SetFolder(std::string folder) { files = LookIn(std::move(folder)); }

std::string Content::Find(std::string_view address, std::string_view endings) {
  const auto& [folder, names] = GetFiles();
  std::string found;
  AnyEnding(endings, [&](std::string_view ending) {
    const std::string name = fmt::format("{}{}", address, ending);
    if (!std::ranges::binary_search(names, name)) return false;
    found = folder + "/" + name;
    return true;
  });
  return found;
}

std::vector<std::string> Content::List(std::string_view folder, std::string_view endings) {
  std::string start(folder);
  if (!start.empty() && !start.ends_with('/')) start += '/';
  std::vector<std::string> found;
  for (const std::string& name : GetFiles().names) {
    if (!name.starts_with(start)) continue;
    AnyEnding(endings, [&](std::string_view ending) {
      if (!name.ends_with(ending)) return false;
      found.push_back(name.substr(0, name.size() - ending.size()));
      return true;
    });
  }
  return found;
}

}  // namespace engine
