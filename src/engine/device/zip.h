// Packs a folder and its subfolders into an archive. An existing archive is replaced once the new one is complete.
#pragma once

#include <string>

namespace engine {

void ZipFolder(const std::string& archive, const std::string& folder);  // throws IoError

}  // namespace engine
