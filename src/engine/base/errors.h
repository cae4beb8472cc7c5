// The kinds of failure that code distinguishes. Every error has a message that names the object and what was expected
// and, if another failure caused it, the inner error.
//
//   throw KeyMissingError(fmt::format("prefab \"{}\": no component \"{}\"", prefab, name));
#pragma once

#include <exception>
#include <stdexcept>
#include <string>

namespace engine {

class Error : public std::runtime_error {
 public:
  explicit Error(const std::string& message, std::exception_ptr inner = nullptr)
      : std::runtime_error(message), _inner(std::move(inner)) {}

  const std::exception_ptr& Inner() const { return _inner; }

 private:
  std::exception_ptr _inner;
};

#define ENGINE_ERROR(Name, Base) \
  class Name : public Base {     \
   public:                       \
    using Base::Base;            \
  }

ENGINE_ERROR(MissingReferenceError, Error);  // a Ref to no living object was used
ENGINE_ERROR(InvalidOperationError, Error);
ENGINE_ERROR(ObjectDisposedError, InvalidOperationError);
ENGINE_ERROR(ArgumentError, Error);
ENGINE_ERROR(ArgumentAbsentError, ArgumentError);
ENGINE_ERROR(OutOfRangeError, ArgumentError);
ENGINE_ERROR(KeyMissingError, Error);  // also: no such element
ENGINE_ERROR(CastError, Error);
ENGINE_ERROR(FormatError, Error);
ENGINE_ERROR(NotImplementedError, Error);
ENGINE_ERROR(NotSupportedError, Error);
ENGINE_ERROR(IoError, Error);
ENGINE_ERROR(TimeoutError, Error);
ENGINE_ERROR(CancelledError, Error);  // the work ended with its owner; never logged

#undef ENGINE_ERROR

class SocketError : public IoError {
 public:
  SocketError(const std::string& message, int code) : IoError(message), _code(code) {}

  int Code() const { return _code; }  // errno, such as ECONNREFUSED

 private:
  int _code;
};

// The messages of `error` and its causes, outermost first: "a: b: c".
std::string Describe(const std::exception_ptr& error);

}  // namespace engine
