/*
 * Computes Z and W in two passes of one Biconjugation, first Z, then W with the rows and columns
 * of A exchanged. A callback puts each finished column into arrays of fixed room. Only after both
 * passes are the reciprocal pivots copied to d and, for pivots_on_diagonal, written over the
 * diagonal of one factor. The summary carries options in and counts out.
 */
#include "kx4/ainv/left/two_pass.h"

#include "kx4/ainv/left/biconjugation.h"
#include "kx4/ainv/right/prints.h"
#include "kx4/common/errors.h"
#include "kx4/common/session.h"
#include "kx4/platform/channels.h"
#include "kx4/preconditioner/forms.h"

namespace torvenix {

namespace {

constexpr std::string_view routine = "aibcnl1";

/// Stores columns as long as they fit; `label` stands before the entries in the progress lines.
Biconjugation::Store into(Factor& factor, const char* label, precsum& summary, int level) {
    // The callback holds references to the factor and the summary, so it must not outlive them.
    return [&factor, &summary, label, level](int i, const WorkColumn& column) {
        // With room for 10 entries and 8 stored, a column of 3 is reported before any of it is
        // written.
        if (column.size() > factor.room() - factor.entries()) report_numbered(no_space_for_columns, summary);
        factor.store(i, column.indices(), column.values());
        if (level >= 1 && i % 100 == 0) write_line(screen, " nit =", i, label, factor.entries());
    };
}

void replace_diagonal(Factor& factor, creals d) {
    for (int j = 1; j <= factor.order(); ++j) {
        // This relies on the diagonal entry standing last in each column, and on no column being
        // empty.
        const reals column = factor.values(j);
        column(column.size()) = d(j);
    }
}

}  // namespace

void aibcnl1(int n, cints ia, cints ja, creals a, ints zptr, ints zind, reals zval, int zsize, reals d,
             precsum& summary, const prcreal& tolerances, cints ic, cints jc, creals ac, ints wptr, ints wind,
             reals wval, int wsize, int level) try {
    const bool folded = summary.sdiagst == pivots_in_columns, in_w = summary.sdiagus != pivots_of_z;
    const Compressed rows{ia, ja, a}, columns{ic, jc, ac};
    Factor z(routine, n, zptr, zind, zval, zsize), w(routine, n, wptr, wind, wval, wsize);
    // The folded form takes the pivots of W whatever sdiagus says.
    Biconjugation passes(n, {.relative = session().mode(routine).follow(summary.sdrops),
                             .update = summary.supdate,
                             .folded = folded,
                             .pivots_of_w = folded || in_w});

    if (level >= 1) write_line(screen, "   nonsymmetric left looking inverse biconjugation");
    // The count is added to what sdmod already holds, so the caller decides where it starts.
    summary.sdmod +=
        passes.run(Biconjugation::of_z, rows, columns, z, tolerances.rdrop, into(z, " if2 = ", summary, level));
    if (level >= 1) write_line(screen, "   2nd part of nonsymm. l.l. inv. biconjugation");
    summary.sdmodw +=
        passes.run(Biconjugation::of_w, columns, rows, w, tolerances.rdrop2, into(w, " if3 = ", summary, level));

    // replace_diagonal reads d, so the copy has to come first.
    std::ranges::copy(passes.inverse_pivots(), d.begin());
    if (summary.sdiagst == pivots_on_diagonal) replace_diagonal(in_w ? w : z, d);
    summary.sszz = z.entries();
    summary.sszw = w.entries();
    summary.sresflag = summary.serrflag = 0;
} catch (const std::bad_alloc&) { fail_to_allocate(routine); }

}  // namespace torvenix
