// The right-looking builders of one symmetric factor behind one face.
#pragma once

#include "kx4/ainv/right/pivots_2x2.h"
#include "kx4/ainv/right/symmetric.h"
#include "kx4/ainv/right/threshold_pivoting.h"
#include "kx4/inverse/robust/right_looking.h"
#include "kx4/preconditioner/application.h"
#include "kx4/preconditioner/symmetric_application.h"
#include "tests/support/support.h"

namespace torvenix::testing {

/// A matrix of any shape by rows, without its zeros.
inline Matrix sparse_rows(const Dense& d) {
    // Only the number of rows is kept, in n; the number of columns is lost, which is why the
    // callers for rectangular matrices also build the transpose. Indices and pointers count from
    // 1.
    Matrix m{static_cast<int>(d.size()), {1}, {}, {}};
    for (const auto& row : d) {
        for (size_t j = 0; j < row.size(); ++j)
            if (row[j] != 0) {
                m.ja.append(static_cast<int>(j) + 1);
                m.a.append(row[j]);
            }
        // Runs after each row, even one of zeros, so ia ends with n + 1 pointers and an empty row
        // has two equal ones. The row {0, 5} alone gives ia = {1, 2}, ja = {2}.
        m.ia.append(static_cast<int>(m.ja.size()) + 1);
    }
    return m;
}

inline bool has(const std::string& text, std::string_view part) { return text.find(part) != std::string::npos; }

/// Options and results of one build. The pools start as small as they can.
struct Build {
    double drop = 0;
    // The form of the pivots, which the builders may change. It later picks the kernel: in
    // inverse(), 0 reads them from the diagonal of the factor, 1 needs no separate pivots, and
    // other values use inverse_pivots.
    int status = 1, dropping = 0, level = 0, unit = 0;
    int initial_order = 1, width = 3;  ///< of ainvsrp2
    int strategy = bunch_kaufman;      ///< of ainvsr3
    double threshold = 0.1;
    double factor_drop = 0;  ///< of the robust factorizations
    int room = 0;

    // The results start at -1, which is no possible count, so a builder that does not set them is
    // noticed.
    int n = 0, column_pool = 0, row_pool = 0, info = -1, singles = -1, pairs = -1;
    double tolerance = -1;
    Array<int> ptr = {}, ind = {}, order = {}, piv = {};
    Array<double> val = {}, d = {};
    Array<double> inverse_pivots = {};  ///< by columns, where the builder tells them
    riffill fill = {};
    precsum summary = {};

    /// Row j is column j of the factor.
    Dense columns() const { return dense(n, n, ptr, ind, val); }

    // Like the other builders it returns a copy of the object, so a chain that starts from a
    // temporary leaves nothing dangling. The argument n = m.n also sets the member that the
    // operators use later.
    Build plain(const Matrix& m) {
        ainvsr1(level, unit, n = m.n, m.ia, m.ja, m.a, ptr, ind, val, column_pool, row_pool, d, tolerance, drop,
                status, dropping, fill, info);
        inverse_pivots = d;
        return *this;
    }
    Build stabilized(const Matrix& m) {
        ainvsr2(level, unit, n = m.n, m.ia, m.ja, m.a, ptr, ind, val, column_pool, row_pool, tolerance, drop,
                status, dropping, fill, info);
        return *this;
    }
    Build normal(const Dense& a) {
        // c holds the columns of a as rows, so c.n is the order of the factor, while r.n may be
        // larger or smaller.
        const Matrix r = sparse_rows(a), c = sparse_rows(transposed(a));
        ainrq1(level, unit, r.n, n = c.n, r.ia, r.ja, r.a, c.ia, c.ja, c.a, ptr, ind, val, column_pool, row_pool, d,
               tolerance, drop, status, dropping, fill, info);
        // Here d holds the pivots themselves, not reciprocals as after plain(). The values are
        // appended, so inverse_pivots must be empty before the call.
        for (const double pivot : d) inverse_pivots.append(1 / pivot);
        return *this;
    }
    Build windowed(const Matrix& m) {
        n = m.n;
        // This builder reads its options from summary. The members are set to -1 as they are moved
        // there, so what they hold afterwards comes from the builder, and inverse() relies on that
        // status.
        summary.sdiagst = std::exchange(status, -1);
        summary.sdrops = std::exchange(dropping, -1);
        order = Array<int>(n);
        ainvsrp2(level, unit, n, m.ia, m.ja, m.a, ptr, ind, val, column_pool, row_pool, d, order, summary,
                 tolerance, drop, status, dropping, fill, initial_order, width, info);
        inverse_pivots = d;
        // d follows the order of elimination, inverse_pivots that of the columns. With order = {2,
        // 1}, d(1) goes to position 2. The copy above only gives the array its size.
        for (int k = 1; k <= n; ++k) inverse_pivots(order(k)) = d(k);
        return *this;
    }
    Build indefinite(const Matrix& m, int flag = 0) {
        status = flag;
        ainvsr3(level, unit, level, unit, n = m.n, m.ia, m.ja, m.a, ptr, ind, val, order, d, piv, column_pool,
                row_pool, tolerance, drop, threshold, status, dropping, strategy, fill, singles, pairs, info);
        return *this;
    }
    Build robust(const Matrix& m) {
        rifsr(level, unit, n = m.n, m.ia, m.ja, m.a, column_pool, row_pool, ptr, ind, val, room, tolerance,
              factor_drop, drop, status, dropping, fill, info);
        return *this;
    }
    Build robust_normal(const Dense& a) {
        const Matrix r = sparse_rows(a), c = sparse_rows(transposed(a));
        rifsrnr(level, unit, r.n, n = c.n, r.ia, r.ja, r.a, c.ia, c.ja, c.a, column_pool, row_pool, ptr, ind, val,
                room, tolerance, factor_drop, drop, status, dropping, fill, info);
        return *this;
    }

    /// M, by the kernel for its form.
    Operator inverse() const {
        // Captures the whole object by value, so the operator stays usable after a temporary Build
        // is gone.
        return [*this](creals r, reals z) {
            Array<double> t(n), ones(n, 1.0);
            // piv is filled by indefinite() alone and marks a d made of blocks, so it is tested
            // before status. Note that zdzapp takes the result z ahead of r, unlike the other
            // kernels.
            if (!piv.empty()) zdz2app(n, ptr, ind, val, d, piv, r, z, t, 0);
            else if (status == 0) wzapp(n, ptr, ind, val, ptr, ind, val, r, z, t, apply_wz_diagonal);
            else zdzapp(n, z, ptr, ind, val, t, r, status == 1 ? ones : inverse_pivots);
        };
    }
    /// M of a robust factorization.
    Operator solve() const {
        return [*this](creals r, reals z) {
            if (status == 1) return icuuapp(n, ptr, ind, val, r, z, 0);
            Array<double> pivots(n);
            // Relies on the pivot being the first entry stored for i, and on its not being zero.
            for (int i = 1; i <= n; ++i) pivots(i) = 1 / val(ptr(i));
            ldl2app(n, ptr, ind, val, pivots, Array<int>(n, 1), r, z, 0);
        };
    }
};

/// How far M A is from the unit matrix.
inline double defect(const Operator& m, const Dense& a) {
    const int n = static_cast<int>(a.size());
    return largest_difference(product(dense(n, m), a), identity(n));
}

}  // namespace torvenix::testing
