// The factored approximate inverses behind one face.
#pragma once

#include "kx4/ainv/left/nonsymmetric.h"
#include "kx4/ainv/right/nonsymmetric.h"
#include "kx4/ainv/static_pattern.h"
#include "kx4/common/session.h"
#include "kx4/preconditioner/forms.h"
#include "kx4/sparse/transpose.h"
#include "tests/support/support.h"

namespace torvenix::testing {

// Holds both factors with their vectors stored as compressed lists. Read as rows these give the
// transposes, so z() and w() transpose them back and the vectors appear as columns.
struct Inverse {
    explicit Inverse(int n) : n(n) {}

    int n;
    Array<int> zptr, zind, wptr, wind;
    Array<double> zval, wval;
    int modifications_z = 0, modifications_w = 0;

    Dense z() const { return transposed(dense(n, n, zptr, zind, zval)); }
    Dense w() const { return transposed(dense(n, n, wptr, wind, wval)); }
    /// Z W^T
    Dense whole() const { return product(z(), transposed(w())); }
};

// One set of options for all builders. Each takes what its routine knows and ignores the rest, so
// setting the limit, for instance, changes nothing but left_limited.
struct Options {
    double drop = 0;
    int dropping = drop_absolute;
    int limit = 0;                             ///< of a column, for left_limited
    int pattern = full_pattern;                ///< for on_pattern
    int diagonal_storage = pivots_in_columns;  ///< for right and on_pattern
    int diagonal_source = pivots_of_z;         ///< for right
    int level = 0, unit = 0;
    // Places offered for each factor or pool.
    int room = 100000;
};

// The routines want the matrix by rows and by columns, and the transpose supplies the second form.
// It has the same number of entries, so the sizes are taken over.
inline Matrix transposed(const Matrix& m) {
    Matrix t{m.n, Array<int>(m.n + 1), Array<int>(m.ja.size()), Array<double>(m.a.size())};
    trnsym(m.n, m.ia, m.ja, m.a, t.ia, t.ja, t.a, without_mirrors);
    return t;
}

// This form also returns the fill records of both factors, for tests that look at more than the
// modifications. The one drop tolerance serves both factors.
inline Inverse right(const Matrix& m, const Options& o, ainvfill& z, ainvfill& w) {
    const Matrix t = transposed(m);
    Inverse f(m.n);
    // The room is copied into variables because the options are constant.
    int column_pool = o.room, row_pool = o.room;
    ainvnr1(m.n, m.ia, m.ja, m.a, t.ia, t.ja, t.a, column_pool, row_pool, f.zptr, f.zind, f.zval, f.wptr, f.wind,
            f.wval, o.level, o.unit, o.drop, o.drop, o.diagonal_storage, o.diagonal_source, o.dropping, z, w);
    f.modifications_z = z.modifications;
    f.modifications_w = w.modifications;
    return f;
}
// Has the signature that the table of builders needs; the type of the table's function pointer
// selects this overload.
inline Inverse right(const Matrix& m, const Options& o) {
    ainvfill z, w;
    return right(m, o, z, w);
}

inline Inverse left(const Matrix& m, const Options& o) {
    const Matrix t = transposed(m);
    Inverse f(m.n);
    int size_z = o.room, size_w = o.room;
    ainvnl1(m.n, m.ia, m.ja, m.a, t.ia, t.ja, t.a, f.zptr, f.zind, f.zval, size_z, f.wptr, f.wind, f.wval, size_w,
            o.level, o.unit, 0, o.dropping, o.drop, o.drop, f.modifications_z, f.modifications_w);
    return f;
}

// Differs from left only in passing the limit on the entries of a column.
inline Inverse left_limited(const Matrix& m, const Options& o) {
    const Matrix t = transposed(m);
    Inverse f(m.n);
    int size_z = o.room, size_w = o.room;
    AINVNLT1(m.n, m.ia, m.ja, m.a, t.ia, t.ja, t.a, f.zptr, f.zind, f.zval, size_z, f.wptr, f.wind, f.wval, size_w,
             o.level, o.unit, 0, o.dropping, o.drop, o.drop, o.limit, f.modifications_z, f.modifications_w);
    return f;
}

inline Inverse stabilized(const Matrix& m, const Options& o) {
    const Matrix t = transposed(m);
    Inverse f(m.n);
    ainvnl2(m.n, m.ia, m.ja, m.a, t.ia, t.ja, t.a, f.zptr, f.zind, f.zval, o.room, f.wptr, f.wind, f.wval, o.room,
            o.level, o.unit, o.dropping, o.drop, o.drop, f.modifications_z, f.modifications_w);
    return f;
}

// Works on a pattern chosen beforehand, so the tolerance, the kind of dropping and the unit have
// no effect here.
inline Inverse on_pattern(const Matrix& m, const Options& o) {
    const Matrix t = transposed(m);
    Inverse f(m.n);
    ainvnls1(o.level, m.n, m.ia, m.ja, m.a, t.ia, t.ja, t.a, o.room, f.zptr, f.zind, f.zval, f.wptr, f.wind, f.wval,
             o.pattern, o.diagonal_storage, f.modifications_z, f.modifications_w);
    return f;
}

// Lets a test run the same check over all variants and name the one that failed.
struct Builder {
    const char* name;
    Inverse (*build)(const Matrix&, const Options&);
};
inline constexpr Builder builders[] = {
    {"right-looking", right},   {"left-looking", left},       {"left-looking, limited", left_limited},
    {"stabilized", stabilized}, {"on a pattern", on_pattern},
};

}  // namespace torvenix::testing
