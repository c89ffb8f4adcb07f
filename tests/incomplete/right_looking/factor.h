// What the tests of the right-looking factorizations share.
#pragma once

#include "kx4/incomplete/right_looking.h"
#include "kx4/sparse/formats.h"
#include "tests/support/support.h"

namespace torvenix::testing {

/// What they all hand back. The lengths start at 0, so that everything grows.
struct Outcome {
    Array<int> ptr, ind;
    Array<double> val;
    icspace space;
    icfill fill;
    double tolerance = 0;
    int info = -1;

    int order() const { return static_cast<int>(ptr.size()) - 1; }
    Dense stored() const { return dense(order(), order(), ptr, ind, val); }
};

inline Matrix stored_as(const Matrix& m, int format) { return format == one_triangle ? upper_triangle(m) : m; }
inline bool contains(const std::string& text, std::string_view part) {
    return text.find(part) != std::string::npos;
}

/// Keeps the announced compactions off the screen.
struct Quiet : ::testing::Test {
    ScriptedConsole console;
};

}  // namespace torvenix::testing
