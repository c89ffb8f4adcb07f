// The step loop of the right-looking builders. Z starts as the unit matrix; step k finishes one column and takes a
// multiple of it from every unfinished column that it meets. A builder says how the pivot is found.
#pragma once

#include "kx4/ainv/factor_storage.h"
#include "kx4/ainv/reports.h"
#include "kx4/ainv/right/fill.h"
#include "kx4/ainv/right/kernels.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/dynamic_update.h"

namespace torvenix {

/// Added to a drop tolerance, so that even 0 drops the entries that cancel.
constexpr double least_drop_tolerance = 1e-60;
/// Places that a list has at the start beyond those that the pattern of the matrix suggests.
constexpr int extra_list_room = 5;

/// Z while it is built, with the counters of its fill.
struct RightLooking {
    /// An order below 1 is 0. `rows` are those of a rectangular matrix.
    RightLooking(int order, int level, int unit, double drop, int dropping, int rows = 0)
        : n(std::max(order, 0)),
          level(level),
          unit(unit),
          drop(drop),
          dropping(dropping),
          step(std::max(n, rows)) {}

    int n;
    int level, unit;  ///< of the progress lines
    double drop;
    int dropping;
    aistep step;
    dsfactor z;
    ainvfill fill;
    int finished = 0;  ///< entries of the finished columns

    /// Z := I in pools of the given sizes, or longer ones; with `perm`, column j has its 1 in row perm(j).
    void start(cints ia, cints ja, int column_pool, int row_pool, cints perm = {});
    /// Begins the counts of a factor.
    void count_from(int entries);

    /// All steps. pivot(k) prepares `step` and returns the pivot column, which eliminate(k, column) then applies.
    template <class Pivot, class Eliminate>
    void run(Pivot pivot, Eliminate eliminate) {
        for (int k = 1; k <= n; ++k)
            if (const int column = pivot(k); k < n) eliminate(k, column);
    }
    template <class Pivot>
    void run(Pivot pivot) {
        run(pivot, [this](int k, int column) { eliminate(k, column); });
    }

    /// The usual second half of step k: progress line, dsupd7, counters.
    void eliminate(int k, int column);

    void show_progress(int k, const auto&... items) const {
        if (progress_due(level, k)) write_line(unit, " nit =", k, items...);
    }
    /// What step k brings to the factor.
    dsstep update(int k, int column);
    /// After the update of step k, whose finished columns have `length` entries.
    void count_fill(int k, int length);
    /// Tells whether a size is the largest so far.
    bool note_size(int k, int size);

    /// The counters as they stand.
    ainvfill counts() const;
    /// The same with the sizes that the pools have reached.
    ainvfill counts(int& column_pool, int& row_pool) const;
};

/// Raises both pool sizes to three times the entries of a matrix with m rows.
void raise_pools(int m, cints ia, int& column_pool, int& row_pool);
/// The pointers of the first n rows of a matrix with m rows; rows that it lacks are empty.
Array<int> leading_rows(int m, int n, cints ia);
/// Error 1041: a column is not among its own candidates.
[[noreturn]] void fail_singular(std::string_view routine);

}  // namespace torvenix
