/*
 * Answers lookups of content files from an index that maps each path below a content folder to the
 * path on disk. The index is built by the first lookup, or at once when SetFolder gets a folder,
 * and then shared by all calls. A file created afterwards stays unknown until SetFolder discards
 * the index.
 */
#include "engine/assets/content.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <optional>

namespace engine {

namespace {

namespace fs = std::filesystem;

struct Files {
  std::string folder;
  std::map<std::string, std::string> paths;  // by path below the folder
};

std::optional<Files> files;

void Add(std::string folder, Files& all) {
  while (folder.size() > 1 && folder.ends_with('/')) folder.pop_back();
  // The first folder added is the one that Folder reports, whether or not it exists.
  if (all.folder.empty()) all.folder = folder;
  std::error_code ignored;
  for (auto entry = fs::recursive_directory_iterator(folder, ignored); entry != fs::recursive_directory_iterator();
       entry.increment(ignored)) {
    if (!entry->is_regular_file(ignored)) continue;
    const std::string path = entry->path().string();
    // An existing entry stays, so folders added earlier win. In "content", the file
    // "content/things/door.png" gets the key "things/door.png".
    all.paths.emplace(path.substr(folder.size() + 1), path);
  }
}

const Files& GetFiles() {
  if (files) return *files;
  files.emplace();
  if (const char* const set = std::getenv("CELLARLIGHT_CONTENT")) {
    Add(set, *files);
  } else {
    // During development the first folder holds build output, and one further up the files made by hand.
    std::error_code ignored;
    fs::path folder = fs::read_symlink("/proc/self/exe", ignored).parent_path();
    for (int i = 0; i < 3; ++i, folder = folder.parent_path()) Add(folder / "content", *files);
    Add("content", *files);
  }
  return *files;
}

// Calls `visit` with each ending of a list until it returns true.
template <class F>
bool AnyEnding(std::string_view endings, F visit) {
  while (!endings.empty()) {
    // The last ending has no space after it: find then gives npos, and the size takes its place.
    const auto end = std::min(endings.find(' '), endings.size());
    if (visit(endings.substr(0, end))) return true;
    endings.remove_prefix(std::min(end + 1, endings.size()));
  }
  return false;
}

}  // namespace

const std::string& Content::Folder() { return GetFiles().folder; }

void Content::SetFolder(std::string folder) {
  files.reset();
  if (folder.empty()) return;
  files.emplace();
  Add(std::move(folder), *files);
}

std::string Content::Find(std::string_view address, std::string_view endings) {
  const auto& paths = GetFiles().paths;
  std::string found;
  AnyEnding(endings, [&](std::string_view ending) {
    const auto path = paths.find(fmt::format("{}{}", address, ending));
    if (path != paths.end()) found = path->second;
    return path != paths.end();
  });
  return found;
}

std::vector<std::string> Content::List(std::string_view folder, std::string_view endings) {
  std::string start(folder);
  // With the slash, "things" does not match "things2/door.png".
  if (!start.empty() && !start.ends_with('/')) start += '/';
  std::vector<std::string> found;
  for (const auto& [name, path] : GetFiles().paths) {
    if (!name.starts_with(start)) continue;
    // A file counts once, for the first ending that fits, but "door.png" and "door.jpg" both add
    // "door".
    AnyEnding(endings, [&](std::string_view ending) {
      if (!name.ends_with(ending)) return false;
      found.push_back(name.substr(0, name.size() - ending.size()));
      return true;
    });
  }
  return found;
}

}  // namespace engine
