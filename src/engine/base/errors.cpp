/*
 * Gives the text of a captured exception by rethrowing it and catching it by type.
 */
#include "engine/base/errors.h"

namespace engine {

std::string Describe(const std::exception_ptr& error) {
  if (!error) return "no error";
  try {
    std::rethrow_exception(error);
  } catch (const Error& e) {
    // Error is caught before its base std::exception, or the inner errors would be lost.
    return e.Inner() ? std::string(e.what()) + ": " + Describe(e.Inner()) : e.what();
  } catch (const std::exception& e) {
    return e.what();
  } catch (...) {
    return "unknown error";
  }
}

}  // namespace engine
