// Several files in one, each preceded by a line with its name and size in bytes: "lamp 2048".
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace net {

std::string PackFiles(const std::map<std::string, std::string>& files);
std::optional<std::map<std::string, std::string>> UnpackFiles(std::string_view bundle);  // nullopt if malformed

}  // namespace net
