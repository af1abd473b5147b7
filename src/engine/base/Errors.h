// The kinds of failure that callers tell apart. Everything thrown by our code is one of these.
#pragma once

#include <stdexcept>
#include <string>

namespace engine {

struct Error : std::runtime_error {
    using std::runtime_error::runtime_error;
};
struct NotSupportedError : Error {
    using Error::Error;
};
struct NotImplementedError : Error {
    using Error::Error;
};
struct InvalidOperationError : Error {
    using Error::Error;
};
struct IoError : Error {
    using Error::Error;
};
struct FormatError : Error {
    using Error::Error;
};

// An argument that can't be used; `name` is the argument's.
struct ArgumentError : Error {
    explicit ArgumentError(const std::string& message, std::string argument = {})
        : Error(message), name(std::move(argument)) {}
    std::string name;
};
struct ArgumentNullError : ArgumentError {
    explicit ArgumentNullError(const std::string& argument)
        : ArgumentError("Value cannot be null. Parameter name: " + argument, argument) {}
};
struct OutOfRangeError : ArgumentError {
    using ArgumentError::ArgumentError;
};

}  // namespace engine
