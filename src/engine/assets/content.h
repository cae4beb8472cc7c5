// The game's content files. An address is a path below the content folder, without the extension: "things/door" may be
// a prefab, a picture and a sound at once.
//
// The folder is the one that CELLARLIGHT_CONTENT names. Without that variable it is `content` beside the program; files
// missing there come from the `content` folders of the two directories above and of the working directory.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Content {
 public:
  static const std::string& Folder();         // without a trailing separator
  static void SetFolder(std::string folder);  // also rescans the files; empty: the default one

  // The file at an address with one of the endings (".png .jpg"), or empty. Never a file outside the folder.
  static std::string Find(std::string_view address, std::string_view endings);
  // The addresses of all files in a folder and below it, sorted.
  static std::vector<std::string> List(std::string_view folder, std::string_view endings);
};

}  // namespace engine
