// The floating-point environment of the thread.
#pragma once

#include <cfenv>

namespace torvenix {

/// While it lives, nothing traps and results are rounded to nearest. Then the thread has its own traps, rounding
/// and flags again.
class DefaultArithmetic {
public:
    DefaultArithmetic() {
        std::fegetenv(&found_);
        std::fesetenv(FE_DFL_ENV);
    }
    ~DefaultArithmetic() { std::fesetenv(&found_); }
    DefaultArithmetic(const DefaultArithmetic&) = delete;
    DefaultArithmetic& operator=(const DefaultArithmetic&) = delete;

private:
    std::fenv_t found_;
};

}  // namespace torvenix
