// The frame of the right-looking factorizations of a symmetric matrix: what remains of the matrix lives in dynamic
// storage, and every step takes a pivot column from it, appends that to the factor and updates the rest. The
// members of the family differ in their pivots, in what they keep and in their update.
#pragma once

#include <cmath>
#include <string_view>

#include "kx4/incomplete/entry_list.h"
#include "kx4/incomplete/ic_rules.h"
#include "kx4/sparse/dynamic_update.h"

namespace torvenix {

/// Lengths to start from, 0 will do; they come back as they have grown.
struct icspace {
    int data_size = 0;  ///< of the factor; a number only, its memory follows the entries
    int column_pool = 0;
    int row_pool = 0;
};

/// What a factorization has counted.
struct icfill {
    int modifications = 0;  ///< pivots that were too small
    int size = 0;           ///< entries of the factor, its diagonal included
    int most = 0;  ///< largest of n + the fill so far - the finished columns; the first step that reached it
    int step = 0;
    int row_compactions = 0;  ///< of the dynamic storage; each is announced on the screen
    int column_compactions = 0;
    int reallocations = 0;  ///< growths of the factor, of the row pool, of the column pool
    int row_reallocations = 0;
    int column_reallocations = 0;
};

/// The matrix of a factorization, in storage 11 or 111; any other code is error 1051.
class SymmetricInput {
public:
    enum Triangles { as_stored, both };  ///< for `both`, storage 111 is expanded into a copy

    SymmetricInput(std::string_view routine, int n, cints ia, cints ja, creals a, int format, Triangles triangles);
    SymmetricInput(const SymmetricInput&) = delete;

    std::string_view routine;
    int n;
    cints ia, ja;
    creals a;
    int format;

private:
    Array<int> own_ia_, own_ja_;
    Array<double> own_a_;
};

/// A list of the remaining matrix; it holds until the next update. Finished rows stay in it.
struct ColumnView {
    cints row;
    creals value;

    ColumnView(const dspool& columns, int j) {
        if (columns.len(j) == 0) return;
        row = columns.ind.part(columns.start(j), columns.len(j));
        value = columns.val.part(columns.start(j), columns.len(j));
    }
    int size() const { return static_cast<int>(row.size()); }
    /// Where row i stands in the list; 0 when it does not.
    int place(int i) const {
        for (int e = 1; e <= size(); ++e)
            if (row(e) == i) return e;
        return 0;
    }
    double entry(int i) const {
        const int e = place(i);
        return e != 0 ? value(e) : 0;
    }
};

class EliminationFrame {
public:
    /// Loads the matrix, empties the factor and resets `fill`. The routine of the matrix remembers `dropping`.
    EliminationFrame(const SymmetricInput& matrix, int dropping, Array<int>& pointer, Array<int>& index,
                     Array<double>& value, icspace& space, icfill& fill);

    const dsfactor& remaining() const { return remaining_; }
    ColumnView column(int j) const { return {remaining_.columns, j}; }

    /// Below this an entry of pivot column j is not kept: the tolerance as it stands, or relative: times the sum of
    /// the magnitudes in the rows that are `below` the pivot, over the square of the length of the list.
    template <class Below>
    double threshold(int j, double tolerance, Below below) const {
        if (!relative_) return tolerance;
        const ColumnView list = column(j);
        double sum = 0;
        for (int e = 1; e <= list.size(); ++e)
            if (below(list.row(e))) sum += std::abs(list.value(e));
        const double length = list.size();
        return length > 0 ? tolerance * sum / (length * length) : 0;
    }
    /// The pivot of a Cholesky factorization: one below 1.1e-16 in magnitude is replaced and counted.
    double floored(double pivot) { return PivotFloor{default_pivot_tolerance, fill_.modifications}(pivot); }

    /// Before step k appends up to `entries` to the factor: that grows unless it has more than `tested` free
    /// places.
    void make_room(int k, std::int64_t tested, std::int64_t entries);
    /// Appends a row to the factor: its leading entry, then a list.
    void store(int index, double value, const EntryList& rest = {});

    /// Step k, which finishes column j: the listed `columns` lose their multiples of `vector`.
    dsstep step(int k, int j, const EntryList& vector, const EntryList& columns, double tolerance);
    /// Runs change(remaining matrix) at step k and measures the fill; the finished columns hold `finished` entries.
    template <class Change>
    void update(int k, int finished, Change change) {
        const int before = remaining_.entries;
        change(remaining_);
        measure(k, remaining_.entries - before - finished);
    }

    /// Hands out the lengths and the counts. Rows that were not stored are empty.
    void finish();

private:
    void measure(int k, int change);

    std::string_view routine_;
    int n_, rows_ = 0;
    bool relative_;
    Array<int>&pointer_, &index_;
    Array<double>& value_;
    icspace& space_;
    icfill& fill_;
    FactorRoom room_;
    dsfactor remaining_;
    Array<double> accumulator_;
    std::int64_t active_;  // the measure of the fill
};

}  // namespace torvenix
