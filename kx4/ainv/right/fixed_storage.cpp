/*
 * Builds two inverse factors in turn with one set of dynamic lists and one step record. Each pass
 * starts from the unit matrix; step k finds the products of row k with the unfinished columns,
 * turns them into multipliers and updates those columns. A finished factor has to be copied out
 * before the lists are filled again. Status, sizes and counts travel through the shared summary.
 */
#include "kx4/ainv/right/fixed_storage.h"

#include "kx4/ainv/right/nonsymmetric.h"
#include "kx4/ainv/right/prints.h"
#include "kx4/ainv/right/steps.h"
#include "kx4/common/errors.h"
#include "kx4/preconditioner/forms.h"

namespace torvenix {

namespace {

/// What the two factors share.
struct FixedStorage {
    RightLooking build;
    precsum& summary;
    const prcreal& tolerances;
    reals pivots;

    /// Makes the unit matrix in the pools the first or the second factor, of a matrix given by rows.
    ainvfill factor(bool first, cints ia, cints ja, creals a) {
        if (summary.sinfo != 0) report_numbered(no_space_for_structures, summary);
        // True for exactly one of the two passes, so the second never overwrites pivots that the
        // first has stored.
        const bool keeps_pivots = first == (summary.sdiagus == pivots_of_z),
                   scaled = first && summary.sdiagst == pivots_in_columns;
        build.drop = first ? tolerances.rdrop : tolerances.rdrop2;
        build.count_from(keeps_pivots ? build.n : 0);
        if (build.level >= 1) write_line(screen, "   symmetric approximate inverse preconditioner");

        bool interrupted = false;
        // An `sskip` of 3 starts at step 4; one of n or more runs no step, and a negative one
        // counts as 0.
        for (int k = std::clamp(summary.sskip, 0, build.n) + 1; k <= build.n; ++k) {
            if (!aidyrow(ia, ja, a, build.z, k, build.step)) report_numbered(structurally_singular, summary);
            summary.spivrow = summary.spivcol = k;
            aipvrow(build.z.columns, k, build.step, tolerances.rdiagtol, build.fill.modifications, scaled);
            // Has to follow aipvrow, which leaves the inverse here: a pivot of 4 is stored as
            // 0.25.
            if (keeps_pivots) pivots(k) = build.step.pivot;
            // Step n needs its pivot but has no later column to update.
            if (k == build.n) break;

            // Once set, the flag stays set, so later steps report again even if their own update
            // finds room.
            interrupted |= eliminate(k, first) != room_found;
            if (interrupted)
                report_numbered(summary.sspace < 1 ? update_interrupted : no_space_for_columns, summary);
        }
        return build.counts();
    }

    /// The first factor counts the compactions of one step, the second goes on from the last of them.
    poolstatus eliminate(int k, bool first) {
        dsfactor& z = build.z;
        if (build.level >= 1) write_line(screen, " nit =", k, first ? " if2 = " : " if3 = ", z.entries);
        if (first) z.columns.compactions = z.rows.compactions = 0;
        const poolstatus status = aidyupd(z, build.update(k, k));
        if (!first) {
            summary.sncgc = z.columns.compactions;
            summary.snrgc = z.rows.compactions;
        }
        build.count_fill(k, z.columns.len(k));
        return status;
    }
};

void file_factors(const ainvfill& z, const ainvfill& w, precsum& summary) {
    summary.sfill = z.size;
    summary.smxfil = z.most;
    summary.smxstp = z.step;
    summary.sdmod += z.modifications;
    summary.sfillt = w.size;
    summary.smxfilt = w.most;
    summary.smxstpt = w.step;
    summary.sdmodw += w.modifications;
    summary.ssztot = z.size + w.size;
}

}  // namespace

void SMSS7(int n, cints ia, cints ja, creals a, reals pivots, Array<int>& zptr, Array<int>& zind,
           Array<double>& zval, Array<int>& ib, Array<int>& jb, Array<double>& b, precsum& summary,
           const prcreal& tolerances, int level) try {
    FixedStorage storage{{n, level, screen, 0, summary.sdrops}, summary, tolerances, pivots};
    dsfactor& lists = storage.build.z;
    n = storage.build.n;
    lists.columns.size = summary.scolcap;
    lists.rows.size = summary.srowcap;
    lists.spare = 1;

    if (aidyset(n, ia, ja, lists, room_by_pattern, room_by_pattern, 0) != room_found)
        fail("SMSS7", "Space for dynamic data structures is not sufficient", 1102, "TORVENIX");
    const ainvfill z = storage.factor(true, ia, ja, a);
    // Must precede aidyini, which puts the unit matrix for W into the same lists.
    copy_columns(n, lists.columns, summary.sdiagst, pivots, zptr, zind, zval);

    // Pools that were too full to leave a spare place behind each list start packed.
    aidyini(n, ib, jb, lists, room_by_pattern, lists.spare == 0 ? room_for_one : room_by_pattern, 0);
    const ainvfill w = storage.factor(false, ib, jb, b);
    // The rows of B are overwritten here, which is possible only because the factor no longer
    // reads them.
    copy_columns(n, lists.columns, summary.sdiagst, pivots, ib, jb, b);
    file_factors(z, w, summary);
} catch (const std::bad_alloc&) { fail("SMSS7", " allocation error", 8, "TORVENIX"); }

}  // namespace torvenix
