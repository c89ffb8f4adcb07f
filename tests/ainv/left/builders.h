// The left-looking inverses of a symmetric matrix behind one face.
#pragma once

#include "kx4/ainv/left/dynamic_pivoting.h"
#include "kx4/ainv/left/given_pattern.h"
#include "kx4/ainv/left/look_ahead.h"
#include "kx4/ainv/left/symmetric.h"
#include "kx4/preconditioner/symmetric_application.h"
#include "tests/support/support.h"

namespace torvenix::testing {

// What the wrappers below pass on to the routines. A field for which a routine has no parameter is
// ignored, as tolerance is in limited.
struct Choice {
    double drop = 0, tolerance = 1e-12;
    int status = 1, dropping = 0;
    int size = 0;
    int special = 0;  ///< column limit, rescaling, stabilization or initial pattern
    int level = 0, unit = 0, screen_level = 0;
};

struct Built {
    Built(const Matrix& m, const Choice& c) : n(m.n), scaled(c.status == 1), size(c.size) {}

    int n;
    bool scaled;
    // The counts start at -1, so that one which a routine leaves unset shows up in a test.
    int size, modifications = -1, entries = -1, info = -1;
    Array<int> ptr, ind, lists;
    Array<double> val, dinv;

    // The arrays hold Z by columns, which dense takes for rows.
    Dense z() const { return transposed(dense(n, n, ptr, ind, val)); }
    Array<int> column(int j) const { return Array<int>(ind.part(ptr(j), ptr(j + 1) - ptr(j))); }
    // Applies Z D^-1 Z^T, with ones for D^-1 when scaling has put the pivots into Z. The operator
    // keeps a pointer to this object and must not outlive it.
    Operator inverse() const {
        return [this](creals r, reals y) {
            Array<double> room(n);
            zdzapp(n, y, ptr, ind, val, room, r, scaled ? Array<double>(n, 1.0) : dinv);
        };
    }
};

template <auto routine>
Built limited(const Matrix& m, const Choice& c) {
    Built f(m, c);
    // The routine has to overwrite this 7. It takes no status, and its factor is treated as scaled
    // whatever the choice says.
    double floor = 7;
    routine(c.level, c.unit, c.screen_level, m.n, m.ia, m.ja, m.a, f.ptr, f.ind, f.val, f.size, c.dropping, floor,
            c.drop, c.special, f.modifications, f.entries, f.info);
    EXPECT_EQ(floor, 2.2e-16);
    f.scaled = true;
    return f;
}

/// An unscaled factor is rescaled, for it comes without its pivots.
inline Built rescaled(const Matrix& m, const Choice& c) {
    Built f(m, c);
    int status = 0;
    ainvsl1(c.level, c.unit, m.n, m.ia, m.ja, m.a, f.ptr, f.ind, f.val, f.size, c.tolerance, c.drop,
            f.modifications, c.status, status, c.dropping, f.entries, c.special || !f.scaled, f.info);
    EXPECT_EQ(status, 1);
    f.scaled = true;
    return f;
}

/// Without a size there is room for everything.
inline Built fixed_room(const Matrix& m, const Choice& c) {
    Built f(m, c);
    if (!f.size) f.size = m.n * m.n;
    // The arrays are allocated here, with one place beyond the size that is passed on.
    f.ptr.resize(m.n + 1), f.ind.resize(f.size + 1), f.val.resize(f.size + 1), f.dinv.resize(m.n);
    AINVSL2(m.n, m.ia, m.ja, m.a, f.ptr, f.ind, f.val, f.size, f.dinv, c.level, c.unit, c.tolerance, c.drop,
            f.modifications, c.status, c.dropping, f.entries);
    // AINVSL2 has no info argument, so success is entered by hand.
    f.info = 0;
    return f;
}

// The pack special holds arguments that some routines take before info, such as the stabilization
// type; for the others it is empty.
template <auto routine, int... special>
Built growing(const Matrix& m, const Choice& c) {
    Built f(m, c);
    routine(c.level, c.unit, m.n, m.ia, m.ja, m.a, f.ptr, f.ind, f.val, f.size, f.dinv, c.tolerance, c.drop,
            f.modifications, c.status, c.dropping, f.entries, special..., f.info);
    return f;
}

inline Built look_ahead(const Matrix& m, const Choice& c) {
    // Room for a full square and one place more, since a factor that does not fit can end in a
    // fatal report.
    Choice roomy = c;
    if (!c.size) roomy.size = m.n * m.n + 1;
    return growing<AINVSLA1>(m, roomy);
}

inline Built pivoting(const Matrix& m, const Choice& c) {
    Built f(m, c);
    f.lists = m.ja;
    // The routine reorders these lists, so it gets a copy of the indices. Order 0 has no ia(2),
    // hence the condition.
    std::reverse(f.lists.begin(), f.lists.begin() + (m.n ? m.ia(2) - 1 : 0));  // any order will do
    AINVSLP1(c.level, c.unit, m.n, m.ia, m.ja, m.a, f.ptr, f.ind, f.val, f.size, f.dinv, m.ia, f.lists, c.tolerance,
             c.drop, f.modifications, c.status, c.dropping, f.entries, f.info);
    return f;
}

/// How far M A is from the unit matrix.
inline double inverse_error(const Matrix& m, const Operator& inverse) {
    return largest_difference(product(dense(m.n, inverse), dense(m)), identity(m.n));
}

}  // namespace torvenix::testing
