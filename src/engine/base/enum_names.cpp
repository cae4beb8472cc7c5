/*
 * Formats and throws the error for an unlisted name, outside the header's templates.
 */
#include "engine/base/enum_names.h"

#include <fmt/format.h>

#include "engine/base/errors.h"

namespace engine::detail {

void ThrowNoSuchName(std::string_view name, const std::string& names) {
  throw FormatError(fmt::format("\"{}\" is not one of {}", name, names));
}

}  // namespace engine::detail
