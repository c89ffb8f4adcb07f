/*
 * Factors a symmetric matrix from the left column to the right, updating the whole remaining
 * matrix after each pivot. A step collects row k from the columns, floors the pivot, stores the
 * row, and hands it with a copy divided by the pivot to the update, where `gamma` governs the
 * rejection. The diagonal is kept in an array of its own, which the steps share with the update,
 * so a pivot is read from there and not from the column.
 */
#include "kx4/incomplete/ic_weighted.h"

#include "kx4/common/errors.h"
#include "kx4/common/session.h"
#include "kx4/common/sorts.h"
#include "kx4/incomplete/ic_prints.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

/// Row k right of its diagonal. The row lists name the columns only; the values stand in those.
void gather_row(const EliminationFrame& frame, int k, EntryList& row) {
    const dspool& rows = frame.remaining().rows;
    row.clear();
    for (int p = rows.start(k); p < rows.start(k) + rows.len(k); ++p) {
        const int j = rows.ind(p);
        const ColumnView column = frame.column(j);
        const int place = column.place(k);
        // A column named in the list of row k must hold an entry in row k, the diagonal included.
        // Otherwise the row and column lists disagree and there is no value to take.
        if (place == 0) stop_run("internal error");
        if (j != k) row.append(j, column.value(place));
    }
}

}  // namespace

void wmic(int n, cints ia, cints ja, creals a, int format, Array<int>& pcptr, Array<int>& pcind,
          Array<double>& pcval, icspace& space, double& tolerance, double gamma, int dropping, icfill& fill,
          int& info) try {
    info = 0;
    tolerance = default_pivot_tolerance;
    const SymmetricInput matrix("wmic", n, ia, ja, a, format, SymmetricInput::both);
    EliminationFrame frame(matrix, dropping, pcptr, pcind, pcval, space, fill);
    Array<double> diagonal(n);
    for (int i = 1; i <= n; ++i) diagonal(i) = frame.column(i).entry(i);
    // Made once for all steps: each update finds them as the one before left them.
    Array<int> touched(n, 0), held(n, 1);
    EntryList row, scaled;
    for (int k = 1; k <= n; ++k) {
        write_line(screen, "i,n", k, n);
        gather_row(frame, k, row);
        // One place more than the row has entries, for the reciprocal pivot.
        frame.make_room(k, row.size() + 2, row.size() + 1);
        // The floored pivot is written back, so that the update sees the same value as the stored
        // row.
        const double pivot = diagonal(k) = frame.floored(diagonal(k));
        frame.store(k, 1 / std::abs(pivot), row);
        if (k == n) break;
        // Divides by the signed pivot, though the factor stores its magnitude: with a pivot of -4,
        // 0.25 is stored and an entry 2 becomes -0.5. The copy is made before the sort, so it
        // keeps the gathered order while `row` is put in column order.
        scaled.assign(row, [pivot](double value) { return value / pivot; });
        isrtrc(row.size(), row.index, row.value);
        const dsstep step = frame.step(k, k, scaled, row, gamma);
        frame.update(k, frame.column(k).size(),
                     [&](dsfactor& remaining) { dsupd3(remaining, step, diagonal, touched, held); });
    }
    frame.finish();
} catch (const std::bad_alloc&) { fail_to_allocate("wmic"); }

void pinwmic(int level, int unit, double gamma, int& diagonal_status, double& tolerance, int& dropping,
             double default_tolerance) {
    dropping = drop_absolute;
    diagonal_status = pivots_on_diagonal;
    tolerance = default_tolerance;
    const bool on_screen = unit == screen;
    // Off the screen the second value is rounded to single precision, so 0.1 goes out as about
    // 0.1000000015; `gamma` itself stays as it is.
    print_ic_input(
        level, unit, " ** weighted eijkhout's ic input parameters **",
        {{on_screen ? " eikhout's gamma rejection parameter:" : " eijkhout's gamma rejection parameter:", gamma},
         {" second dropping parameter:", on_screen ? gamma : double{static_cast<float>(gamma)}}},
        {.tolerance = tolerance, .shows_diagonal_status = true, .spelling = Spelling::small_letters});
}

void poutwmic(int level, int unit, int& format, int& pcclass, int data_size, int modifications, int size,
              int reallocations, int info, precsum& summary) {
    const IcOutcome outcome{apply_ict, data_size, modifications, size, info};
    outcome.hand_out(format, pcclass, summary);
    print_ic_output(level, unit, " ** Weighted Eijkhout's IC output parameters **", outcome, {},
                    {reallocations_line(reallocations)});
}

}  // namespace torvenix
