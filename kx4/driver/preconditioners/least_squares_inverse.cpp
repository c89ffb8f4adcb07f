// Approximate inverse by least squares on a given pattern.
#include "kx4/catalogue/reports.h"
#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/inverse/adaptive_pattern.h"
#include "kx4/inverse/factorized_rows.h"
#include "kx4/inverse/least_squares.h"
#include "kx4/sparse/algebra.h"
#include "kx4/sparse/dropping.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

/// The pattern that was chosen instead of that of the matrix, by columns like the matrix itself.
void choose_pattern(Build& build, Array<int>& ptr, Array<int>& ind) {
    const matrec& m = build.matrix;
    const precpar& asked = build.parameters;
    const int n = build.n;
    if (asked.pfsaiset.pattern == pattern_of_square) {
        ptr = Array<int>(n + 1);
        // The square is handled in two passes: prdcnt counts its entries so that the index array
        // gets its exact size, then prdpat fills in the pattern.
        ind = Array<int>(prdcnt(n, n, m.mrowp, m.mcoli, m.mrowp, m.mcoli));
        prdpat(n, n, m.mrowp, m.mcoli, m.mrowp, m.mcoli, ptr, ind);
    } else if (asked.pfsaiset.pattern == pattern_of_spai) {
        const SpaiLimits limits(asked);
        const Columns rows = sorted_columns(n, m.mrowp, m.mcoli, m.mvals);
        Array<int> mp, mi;
        Array<double> mv;
        // Only the pattern of this inverse is used; its values mv are discarded. trnrecp then
        // transposes the pattern, since the caller expects it by columns.
        spai(0, n, m.mrowp, m.mcoli, m.mvals, rows.ptr, rows.ind, mp, mi, mv, limits.precision, limits.growth,
             limits.steps);
        ptr = Array<int>(n + 1);
        ind = Array<int>(mp(n + 1) - 1);
        trnrecp(n, n, mp, mi, ptr, ind);
    } else {
        int entries;
        ptr = m.mrowp;
        ind = m.mcoli;
        Array<double> values(m.mvals);
        // Dropping works on ptr, ind and the local values, so the matrix to be inverted keeps its
        // small entries. The values are needed only to decide what goes.
        dropab(n, ptr, ind, values, entries, asked.pfsaiset.filter);
    }
}

}  // namespace

void build_least_squares(Build& build) {
    matrec& m = build.matrix;
    precpar& asked = build.parameters;
    prcobj& p = build.preconditioner;
    // From here on mrowp holds column pointers and mcoli row indices. choose_pattern counts on
    // this, so the conversion has to come first.
    if (m.mstfmt == by_rows) trancs2(build.n, m.mrowp, m.mcoli, m.mvals, m.mstfmt);  // and so it stays

    int selector = asked.pfsaiset.pattern;
    // Any unknown selector falls back to the pattern of the matrix. choose_pattern is then
    // skipped, and lsai gets plspat1, plspat2 and pdensz as the caller left them.
    if (selector != pattern_of_square && selector != sparsified_pattern && selector != pattern_of_spai)
        selector = pattern_of_matrix;
    if (selector != pattern_of_matrix) {
        choose_pattern(build, asked.plspat1, asked.plspat2);
        // lsaiws measures the chosen pattern, so it must follow choose_pattern. Both results are
        // written into the caller's parameters.
        asked.pdensz = lsaiws(build.n, m.mrowp, m.mcoli, asked.plspat1, asked.plspat2);
    }
    lsai(build.n, m.mrowp, m.mcoli, m.mvals, asked.plspat1, asked.plspat2, p.pcptr, p.pcind, p.pcval, p.pcdssz,
         asked.pdensz, selector, asked.pdrop, build.info);
    build.built(apply_columns, by_products, 0, p.pcptr(build.n + 1) - 1);
    prcoutp(asked, p);
}

}  // namespace torvenix
