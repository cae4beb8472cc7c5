/*
 * Turns a null result of Find into an exception that names the requesting class, if known, the
 * type and the identifier, as in Shop: Wallet is not bound.
 */
#include "engine/container/resolver.h"

#include <fmt/format.h>

#include "engine/base/errors.h"
#include "engine/base/type_name.h"

namespace engine {

void* Resolver::Get(const Request& request) {
  if (void* service = Find(request)) return service;
  throw KeyMissingError(fmt::format("{}{}{} is not bound", request.user ? TypeName(*request.user) + ": " : "",
                                    TypeName(request.type),
                                    request.name.empty() ? "" : fmt::format(" \"{}\"", request.name)));
}

}  // namespace engine
