#include "kx4/ordering/nonsymmetric_ordering.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/matching/scaling_factors.h"
#include "kx4/matching/weighted_transversal.h"
#include "kx4/ordering/symmetric_ordering.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

namespace {

bool diagonal_has_zero(int n, cints ia, cints ja, creals a) {
    Array<int> positions(n);
    int zero_found;
    dgchk(n, ia, ja, a, positions, zero_found);
    return zero_found != 0;
}

/// A matrix without its stored zeros: they would count as entries that can stand on the diagonal.
struct Nonzeros {
    Array<int> ia, ja;
    Array<double> a;

    Nonzeros(int n, cints full_ia, cints full_ja, creals full_a)
        : ia(n + 1), ja(full_ia(n + 1) - 1), a(full_ia(n + 1) - 1) {
        int next = 1;
        for (int i = 1; i <= n; ++i) {
            ia(i) = next;
            for (int k = full_ia(i); k < full_ia(i + 1); ++k) {
                if (full_a(k) == 0) continue;
                ja(next) = full_ja(k);
                a(next++) = full_a(k);
            }
        }
        ia(n + 1) = next;
    }
    int count() const { return ia(ia.size()) - 1; }
};

/// Whether the factors with these logarithms are numbers, neither 0 nor infinite.
bool can_scale(creals logarithms) {
    const double limit = std::log(std::numeric_limits<double>::max());
    return std::all_of(logarithms.begin(), logarithms.end(), [=](double s) { return std::abs(s) < limit; });
}

}  // namespace

void ordwt64(int level, int unit, int n, ints ia, ints ja, reals a, int format, ints perm, int code, int scaling,
             reals column_logarithms, reals row_logarithms, int apply, ints info) try {
    if (format != by_rows) fail("ordwt64", " matrix format error", 1051);
    const int job = code % 30;

    Array<int> icntl(10);
    wt64dflt(icntl);
    icntl(1) = icntl(2) = level > 2 ? unit : -1;

    // Its columns are our rows: it places rows, and its column factors are ours of the rows.
    const Nonzeros m(n, ia, ja, a);
    Array<double> dw(job == 5 ? 2 * std::int64_t{n} : 0);
    int matched = 0;
    WT64AD(job, n, m.count(), m.ia, m.ja, m.a, matched, perm, dw, icntl, info);
    if (info(1) < 0) iident(n, perm);
    if (info(1) == 2) write_line(0, "warning: scaling factors are large and may cause overflow");

    if (scaling > 0) {
        if (matched == n && job == 5 && can_scale(dw)) {
            dcopy1(n, dw, column_logarithms);
            dcopy1(n, dw.from(n + 1), row_logarithms);
            mcexpsc(n, ia, ja, a, row_logarithms, column_logarithms, scaling);
        } else {
            dfill1(n, 0, column_logarithms);
            dfill1(n, 0, row_logarithms);
        }
    }
    if (apply == 1) csrrperm(n, ia, ja, a, perm);
} catch (const std::bad_alloc&) { fail("ordwt64", " allocation error", 8); }

void ordn1(int level, int unit, int nrow, int ncol, ints ia, ints ja, reals a, int fmt, ints p, int& code,
           int scalopt, reals column_logarithms, reals row_logarithms, int apply) try {
    if (fmt != by_rows) fail("ordn1", " matrix format error", 1051);
    if (code == 2 && diagonal_has_zero(nrow, ia, ja, a)) code = 1;
    iident(nrow, p);
    if (code == 1) {
        const Nonzeros m(nrow, ia, ja, a);
        int matched;
        mxtrans(ncol, m.ia, m.ja, p, matched);
    } else if (code >= 31 && code <= 35) {
        Array<int> info(10, 0);
        ordwt64(level, unit, nrow, ia, ja, a, fmt, p, code, scalopt, column_logarithms, row_logarithms, 0, info);
    } else return;
    if (apply == 1) csrrperm(nrow, ia, ja, a, p);
} catch (const std::bad_alloc&) { fail("kx4_s", " allocation error", 8); }

void prnord(int unit, int code, int pattern) {
    Text name;
    nordnam(code, name);
    write_line(unit);
    write_line(unit, " ********  nonsymmetric reordering  ********");
    write_line(unit, unit == 0 ? " input nonsymmetric ordering:     " : " input nonsymmetric ordering:  ", name);
    if (pattern == 4) write_line(unit, "   based on pattern of        ", " a^t+a");
    if (pattern == 5) write_line(unit, "   based on pattern of        ", " a^t*a");
}

}  // namespace torvenix
