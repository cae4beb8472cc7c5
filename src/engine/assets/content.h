// The files that the game is made of. An address is a path below the content folder, without the ending:
// "things/door" may be a prefab, a picture and a sound at once.
//
// The folder is the one that CELLARLIGHT_CONTENT names; else `content` beside the program, and what it lacks comes from
// those of the folders above it and of the working directory.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Content {
 public:
  static const std::string& Folder();         // without a separator at its end
  static void SetFolder(std::string folder);  // also looks again which files there are; empty: the usual one

  // The file at an address with one of the endings (".png .jpg"); empty when there is none. Never one outside the
  // folder.
  static std::string Find(std::string_view address, std::string_view endings);
  // The addresses of all files in a folder and below it, sorted.
  static std::vector<std::string> List(std::string_view folder, std::string_view endings);
};

}  // namespace engine
