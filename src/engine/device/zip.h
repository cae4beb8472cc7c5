// Packs a folder into one archive, with sub-folders. An archive that exists is replaced once the new one is whole.
#pragma once

#include <string>

namespace engine {

void ZipFolder(const std::string& archive, const std::string& folder);  // throws IoError

}  // namespace engine
