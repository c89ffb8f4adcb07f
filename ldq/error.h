// The one way in which a run fails.
#pragma once

#include <stdexcept>
#include <string>

namespace ldq {

/// Caught in main, which prints it and ends the program with status 1.
struct LdqError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// `line` is a fixed number by which users know the error.
[[noreturn]] inline void ThrowError(const std::string& message, int line, const std::string& function) {
    throw LdqError("!!!ERROR!!!\nLine: " + std::to_string(line) + ", Function: " + function + "\n" + message +
                   "\n");
}

}  // namespace ldq
