/*
 * Eliminates one column after another and updates the remaining matrix at once. In a step the
 * pivot column is gathered from the frame and split by the threshold, its kept part is stored as a
 * row of the factor, and a scaled copy drives the update of what remains. icvr updates with the
 * kept entries alone, ictir with all candidates and a marker array that tells the two kinds apart.
 * The frame holds the state between steps and must be finished after the last one.
 */
#include "kx4/incomplete/ic_right_looking.h"

#include "kx4/common/errors.h"
#include "kx4/common/session.h"
#include "kx4/incomplete/ic_prints.h"

namespace torvenix {

namespace {

/// Column k of the remaining matrix from its diagonal on.
struct PivotColumn {
    EntryList candidates;  // all entries below the diagonal
    EntryList kept;        // those that reach the threshold
    double reciprocal = 0;
    // Dropped entries and the diagonal count too, so this can exceed the candidates by one or
    // more.
    int length = 0;  // of its whole list

    void gather(EliminationFrame& frame, int k, double drop_tolerance) {
        // The predicate confines the threshold to rows below the diagonal, so a large pivot does
        // not raise a relative one.
        const double threshold = frame.threshold(k, drop_tolerance, [k](int i) { return i > k; });
        const ColumnView list = frame.column(k);
        // One object serves all steps, so what the previous column left must go first.
        candidates.clear();
        kept.clear();
        for (int e = 1; e <= list.size(); ++e) {
            if (list.row(e) <= k) continue;
            candidates.append(list.row(e), list.value(e));
            // An entry equal to the threshold stays: at 0.1, the values 0.1 and -0.3 are kept,
            // while 0.05 is only a candidate. The negated test also keeps a NaN instead of hiding
            // it.
            if (!(std::abs(list.value(e)) < threshold)) kept.append(list.row(e), list.value(e));
        }
        // The floor comes before the division, and the magnitude after it: a pivot of -4, if the
        // floor leaves it alone, gives 0.25.
        reciprocal = 1 / std::abs(frame.floored(list.entry(k)));
        length = list.size();
    }
    /// Becomes row k of the factor; the room asked for is that of the `active` entries.
    void store(EliminationFrame& frame, int k, const EntryList& active) const {
        // Must precede the store. The kept entries are the active ones or a part of them, so the
        // request covers at least what is stored.
        frame.make_room(k, active.size() + 2, active.size() + 1);
        frame.store(k, reciprocal, kept);
    }
    /// The update by the `active` entries.
    dsstep step(EliminationFrame& frame, int k, const EntryList& active, double tolerance) {
        // The update multiplies scaled by unscaled entries, which divides by the pivot once. With
        // pivot 4 and entries 2 and 6 the scaled ones are 0.5 and 1.5, and the products 1, 3 and
        // 9.
        scaled_.assign(active, [this](double value) { return value * reciprocal; });
        dsstep step = frame.step(k, k, scaled_, active, tolerance);
        step.keeps_diagonal = true;  // a pivot may be small, and is no less needed
        return step;
    }

private:
    EntryList scaled_;
};

IcOutcome outcome_of(const icspace& space, const icfill& fill, int info) {
    return {apply_ict, space.data_size, fill.modifications, fill.size, info};
}

void print_output(int level, int unit, std::string_view heading, const icspace& space, const icfill& fill, int info,
                  Spelling spelling) {
    print_ic_output(level, unit, heading, outcome_of(space, fill, info),
                    {
                        {" Final size of column workspace", space.column_pool},
                        {" Final size of row workspace", space.row_pool},
                        {" Maximum size of fill-in:         ", fill.most},
                        {"         reached in step          ", fill.step},
                        {" No. of col garbage collections:  ", fill.column_compactions},
                        {" No. of row garbage collections:  ", fill.row_compactions},
                    },
                    {
                        reallocations_line(fill.reallocations),
                        {" Number of column workspace reallocations:", fill.column_reallocations},
                        {" Number of row workspace reallocations:", fill.row_reallocations},
                    },
                    spelling);
}

}  // namespace

// Does not finish the frame; that is left to the caller. With fewer than n steps the last update
// still runs, so the frame then holds the remaining matrix ready for further elimination. After
// column n nothing remains to update.
void icvr_steps(EliminationFrame& frame, int n, int steps, double drop_tolerance) {
    PivotColumn column;
    for (int k = 1; k <= steps; ++k) {
        column.gather(frame, k, drop_tolerance);
        column.store(frame, k, column.kept);
        if (k == n) break;
        const dsstep step = column.step(frame, k, column.kept, drop_tolerance);
        frame.update(k, column.length, [&](dsfactor& remaining) { dsupd1(remaining, step); });
    }
}

void icvr(int n, cints ia, cints ja, creals a, int format, Array<int>& pcptr, Array<int>& pcind,
          Array<double>& pcval, icspace& space, double& tolerance, double drop_tolerance, int dropping,
          icfill& fill, int& info) try {
    info = 0;
    // The value passed in is overwritten, so a caller cannot choose the pivot tolerance here.
    tolerance = default_pivot_tolerance;
    const SymmetricInput matrix("icvr", n, ia, ja, a, format, SymmetricInput::as_stored);
    EliminationFrame frame(matrix, dropping, pcptr, pcind, pcval, space, fill);
    icvr_steps(frame, n, n, drop_tolerance);
    frame.finish();
} catch (const std::bad_alloc&) { fail_to_allocate("icvr"); }

void ictir(int n, cints ia, cints ja, creals a, int format, Array<int>& pcptr, Array<int>& pcind,
           Array<double>& pcval, icspace& space, double& tolerance, double drop_tolerance,
           double& auxiliary_tolerance, int dropping, icfill& fill, int& info) try {
    info = 0;
    tolerance = default_pivot_tolerance;
    // With a drop tolerance of 0.01, an auxiliary one of 0.05 or 0.01 becomes 0.001, while 0.002
    // stays.
    if (drop_tolerance <= auxiliary_tolerance) auxiliary_tolerance = 0.1 * drop_tolerance;
    const SymmetricInput matrix("ictir", n, ia, ja, a, format, SymmetricInput::as_stored);
    EliminationFrame frame(matrix, dropping, pcptr, pcind, pcval, space, fill);
    PivotColumn column;
    Array<int> is_kept(n, 0);
    for (int k = 1; k <= n; ++k) {
        column.gather(frame, k, drop_tolerance);
        // Only the kept entries are stored, but room is asked for all candidates, which also take
        // part in the update below.
        column.store(frame, k, column.candidates);
        if (k == n) break;
        const dsstep step = column.step(frame, k, column.candidates, auxiliary_tolerance);
        // The marks are set for this update and taken back by the same list, which costs the
        // length of the column and not n. They must be cleared before the next gather replaces
        // that list, or old marks would let products of two small entries through.
        for (const int i : column.kept.index) is_kept(i) = 1;
        frame.update(k, column.length, [&](dsfactor& remaining) { dsupd2(remaining, step, is_kept); });
        for (const int i : column.kept.index) is_kept(i) = 0;
    }
    frame.finish();
} catch (const std::bad_alloc&) { fail_to_allocate("ictir"); }

void pinicvr(int level, int unit, double drop_tolerance, double& tolerance, int& dropping,
             double default_tolerance) {
    tolerance = default_tolerance;
    dropping = drop_absolute;
    // Only the tolerance is given, so the status and Gill-Murray lines stay hidden and the
    // dropping type is shown.
    print_ic_input(level, unit, " ** ICVR input parameters **", {drop_tolerance_line(drop_tolerance)}, {tolerance});
}

void pinictir(int level, int unit, double drop_tolerance, double auxiliary_tolerance, double& tolerance,
              int& dropping, double default_tolerance) {
    tolerance = default_tolerance;
    dropping = drop_absolute;
    print_ic_input(level, unit, " ** ICTIR input parameters **",
                   {drop_tolerance_line(drop_tolerance), {" Auxiliary drop tolerance:", auxiliary_tolerance}},
                   {tolerance});
}

void pouticvr(int level, int unit, int& format, int& pcclass, const icspace& space, const icfill& fill, int info) {
    outcome_of(space, fill, info).hand_out(format, pcclass);
    // The small letters apply to the workspace and fill-in lines as well, since these pass through
    // the common output print.
    print_output(level, unit, " ** icvr output parameters **", space, fill, info, Spelling::small_letters);
}

void poutictir(int level, int unit, int& format, int& pcclass, const icspace& space, const icfill& fill, int info,
               precsum& summary) {
    outcome_of(space, fill, info).hand_out(format, pcclass, summary);
    print_output(level, unit, " ** ICTIR output parameters **", space, fill, info, Spelling::capitals);
}

}  // namespace torvenix
