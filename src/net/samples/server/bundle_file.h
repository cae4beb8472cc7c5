// Several files in one. Each stands behind a line with its name and its number of bytes: "lamp 2048".
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace net {

std::string PackFiles(const std::map<std::string, std::string>& files);
std::optional<std::map<std::string, std::string>> UnpackFiles(std::string_view bundle);  // none when it is malformed

}  // namespace net
