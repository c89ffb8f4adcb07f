/*
 * Builds a sparse approximate inverse M column by column: a column starts as a multiple of a unit
 * vector, or as it stood after the sweep before, and takes a few steps that form the residual,
 * move the column and drop entries. mrai1 moves along the residual itself; mraisp1 moves along M
 * times the residual, with the complete M of the sweep before. One MinimalResidual serves all
 * columns and carries the residual, the last product and the marker between calls, so residual,
 * improve and dropping must follow one another in that order.
 */
#include "kx4/inverse/minimal_residual.h"

#include <cmath>

#include "kx4/catalogue/computation_reports.h"
#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/prints.h"
#include "kx4/common/sorts.h"
#include "kx4/common/vectors.h"
#include "kx4/inverse/minimal_residual_step.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/norms.h"

namespace torvenix {

namespace {

/// The factor of the identity that is nearest to the inverse.
double identity_scale(int n, cints ic, cints jc, creals ac) {
    Array<int> diagonal(n);
    getdgps(n, ic, jc, diagonal);
    double trace = 0;
    for (int j = 1; j <= n; ++j) trace += ac(diagonal(j));
    const double norm = frbcsr(n, ic, ac), scale = trace / norm / norm;
    // A zero trace or a quotient that is not finite gives no usable start, so the plain identity
    // takes over.
    return scale != 0 && std::isfinite(scale) ? scale : 1;
}

/// What a column keeps after a step.
struct Dropping {
    int strategy, longest;
    double drop, drop2;
    Array<double> scores = {};
    Array<int> places = {};

    /// For column j, whose last step was that of `a`.
    void apply(packedvec& m, int j, MinimalResidual& a) {
        const auto large = [&](int k) { return std::abs(m.value(k)) >= drop || m.index(k) == j; };
        if (strategy == keep_large) m.filter(large);
        // The other strategies end here and are spared the cost of the scores, as is a column that
        // is short enough already.
        if (strategy != keep_large_or_important && (strategy != keep_most_important || m.count <= longest)) return;

        // improve() leaves r as it was before the step, but the scores need the residual of the
        // present m. This has to come before entries are removed, since follow() accounts for the
        // step alone.
        a.follow();
        scores.resize(m.count);
        // An entry 0.5 whose column of A has squared norm 4 and product 0.25 with the residual
        // scores 0.5 * (0.5 * 4 + 2 * 0.25) = 1.25.
        a.influence(m, scores);
        if (strategy == keep_large_or_important)
            return m.filter([&](int k) { return large(k) || scores(k) >= drop2; });

        places.resize(m.count);
        for (int k = 1; k <= m.count; ++k) places(k) = k;
        const int kept = std::max(longest, 0);
        // Splits the places so that the best `kept` come first. Index 0, which no entry has
        // because indices count from 1, then marks the others, and the survivors keep their order
        // in m. The diagonal has no privilege here.
        dqsplt(m.count, scores, places, kept);
        for (const int k : places.from(kept + 1)) m.index(k) = 0;
        m.filter([&](int k) { return m.index(k) != 0; });
    }
};

void store(const packedvec& m, Array<int>& mi, Array<double>& mv) {
    const std::int64_t before = mi.size();
    mi.resize(before + m.count);
    mv.resize(before + m.count);
    std::copy_n(m.index.begin(), m.count, mi.begin() + before);
    std::copy_n(m.value.begin(), m.count, mv.begin() + before);
}

}  // namespace

void mrai1(int n, cints ic, cints jc, creals ac, Array<int>& mp, Array<int>& mi, Array<double>& mv, int lsize,
           int start, int steps, int dropping, int longest, double tolerance, double drop, double drop2, int level,
           int unit) try {
    if (start != scaled_identity && start != plain_identity)
        fail("mrai1", " this preconditioning option is not supported", 1501);
    const double scale = identity_scale(n, ic, jc, ac);
    Dropping rule{dropping, longest, drop, drop2};
    MinimalResidual a(n, ic, jc, ac);
    packedvec unit_vector(n), m(n);
    mp = Array<int>(n + 1);
    mi.resize(0);
    mv.resize(0);
    mp(1) = 1;
    for (int j = 1; j <= n; ++j) {
        if (level >= 2) write_line(unit, j, mp(j));
        unit_vector.set(j, 1);
        m.set(j, start == scaled_identity ? scale : 1);
        for (int step = 1; step <= steps; ++step) {
            a.residual(unit_vector, m);
            // The residual is formed anew in each step because dropping may have changed m. When A
            // maps the residual to zero, the step length is 0 / 0, improve() returns false and m
            // stays as it is.
            if (spnorm(a.r) < tolerance || !a.improve(m, a.r)) break;
            rule.apply(m, j, a);
        }
        if (mi.size() + m.count > lsize) fail_for_space("mrai1");
        store(m, mi, mv);
        mp(j + 1) = static_cast<int>(mi.size()) + 1;
    }
} catch (const std::bad_alloc&) { fail_to_allocate("mrai1"); }

void mraidef(int& start, int& dropping) {
    dropping = keep_large;
    start = scaled_identity;
}

void mraisp1(int n, cints ic, cints jc, creals ac, Array<int>& mp, Array<int>& mi, Array<double>& mv,
             precsum& summary, const prcreal& reals) try {
    errword error{.unit = summary.sunit};
    if (summary.sinit != scaled_identity && summary.sinit != plain_identity) errnmsg(50, error);
    // An odd count goes up by one, 3 to 4; with zero sweeps the starting matrix is the result.
    if (summary.souter > 0) summary.souter += summary.souter % 2;
    const double scale = summary.sinit == scaled_identity ? identity_scale(n, ic, jc, ac) : 1;
    mp = Array<int>(n + 1);
    mi = Array<int>(n);
    mv = Array<double>(n, scale);
    // The start is stored as a complete matrix, one entry per column, because the first sweep
    // already multiplies by it.
    for (int j = 1; j <= n; ++j) mp(j) = mi(j) = j;
    mp(n + 1) = n + 1;

    Dropping rule{summary.sdrops, summary.smaxcol, reals.rdrop, reals.rdrop2};
    MinimalResidual a(n, ic, jc, ac);
    packedvec unit_vector(n), m(n), direction(n);
    Array<int> next_ptr(n + 1), next_ind;
    Array<double> next_val;
    for (int sweep = 1; sweep <= summary.souter; ++sweep) {
        next_ind.resize(0);
        next_val.resize(0);
        next_ptr(1) = 1;
        for (int j = 1; j <= n; ++j) {
            write_line(screen, sweep, j, next_ptr(j));
            unit_vector.set(j, 1);
            m.load(mi.from(mp(j)), mv.from(mp(j)), mp(j + 1) - mp(j));
            for (int step = 1; step <= summary.sinner; ++step) {
                a.residual(unit_vector, m);
                if (dmaxa(a.r.count, a.r.value) < reals.rcoltol) break;
                // The columns finished in this sweep are not used yet: they stand in next_ind and
                // next_val, so the result does not depend on the order of the columns.
                spcomb(mp, mi, mv, a.r, direction, a.marker);
                if (!a.improve(m, direction)) break;
                rule.apply(m, j, a);
            }
            if (next_ind.size() + m.count > summary.sroom) errnmsg(51, error);
            store(m, next_ind, next_val);
            next_ptr(j + 1) = static_cast<int>(next_ind.size()) + 1;
        }
        // The new M becomes the current one, and the arrays of the old M are emptied and refilled
        // by the next sweep.
        mp.swap(next_ptr);
        mi.swap(next_ind);
        mv.swap(next_val);
    }
    summary.ssztot = mp(n + 1) - 1;
    prcbmr(summary, reals);
} catch (const std::bad_alloc&) { fail_to_allocate("mraisp1"); }

// The second drop tolerance is read by one strategy only, so its row carries that condition.
void prcbmr(const precsum& s, const prcreal& r) {
    print_by_mode(s.sprmode, s.sunit, [&](int channel) {
        print_block(1, channel, " ******  preconditioner computation ******",
                    {
                        {" preconditioner class              ", "chow-saad"},
                        {" preconditioner type               ", s.stlab},
                        {" number of outer iterations        ", s.souter},
                        {" number of inner iterations        ", s.sinner},
                        {" initialization strategy           ", s.sinit},
                        {" dropping strategy                 ", s.sdrops},
                        {" basic drop tolerance              ", r.rdrop},
                        {" second drop tolerance              ", r.rdrop2, s.sdrops == keep_large_or_important},
                        {" maximum column length             ", s.smaxcol},
                        {" tol on prec. of column            ", r.rcoltol},
                        {" preconditioner size               ", s.ssztot},
                    });
    });
}

}  // namespace torvenix
