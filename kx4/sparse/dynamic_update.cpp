#include "kx4/sparse/dynamic_update.h"

#include <cmath>
#include <string_view>

#include "kx4/common/session.h"
#include "kx4/common/sorts.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

/// A factor during one step.
struct Elimination {
    dsfactor& factor;
    const dsstep& step;
    bool announce = true;  ///< every compaction, on the screen
    bool fixed = false;    ///< the pools never grow
    poolstatus status = room_found;
    dspool& columns = factor.columns;
    dspool& rows = factor.rows;

    /// The finished column k leaves the row lists.
    void unlink(int k) {
        for (int p = columns.start(k), end = p + columns.len(k); p < end; ++p) rows.remove(columns.ind(p), k);
    }

    /// A new entry in row i of column j.
    void fill(int i, int j, double value) {
        if (!columns.prepend(j, i, value))
            for (bool compacted = false; !columns.append(j, i, value); compacted = true)
                make_room(columns, compacted, " column garbage collection no.", step.n - step.m);
        if (!rows.prepend(i, j))
            for (bool compacted = false; !rows.append(i, j); compacted = true)
                make_room(rows, compacted, " row garbage collection no.", step.n);
        ++factor.entries;
    }

    /// The same in fixed pools, where it may fail: the entry is in neither structure then, and no other follows.
    void fill_fixed(int i, int j, double value) {
        if (status != room_found) return;
        if (!columns.prepend(j, i, value) && !columns.append(j, i, value)) {
            write_line(screen, " Column garbage collection no.", ++columns.compactions);
            columns.compact(step.n, step.n - step.m, factor.spare);
            if (!columns.append(j, i, value)) {
                status = column_pool_full;
                return;
            }
        }
        if (!rows.prepend(i, j) && !rows.append(i, j)) {
            ++rows.compactions;
            rows.compact(step.n, step.n, factor.spare);
            if (!rows.append(i, j)) {
                columns.remove(j, i);
                status = row_pool_full;
                return;
            }
        }
        ++factor.entries;
    }

    /// Compacts a pool, and makes it longer when that was not enough or will not be.
    void make_room(dspool& pool, bool compacted, std::string_view announcement, int growing) {
        const std::int64_t n = step.n, m = step.m;
        // The places in use after the last step, when the steps to come fill as many as those before.
        const double expected = static_cast<double>(pool.hwm) / m * n;
        if (compacted || pool.size < expected)
            pool.grow(std::min<std::int64_t>(pool.size, (n * n - m * (m - 1) / 2) / 2));
        ++pool.compactions;
        if (announce) write_line(screen, announcement, pool.compactions);
        pool.compact(step.n, growing, factor.spare);
    }

    double threshold(int j, bool relative) const {
        if (!relative) return step.tol;
        const int length = columns.len(j);
        if (length == 0) return 0;
        double sum = 0;
        for (int p = columns.start(j), end = p + length; p < end; ++p) sum += std::abs(columns.val(p));
        return step.tol * sum / length;
    }

    /// The entry at a place of column j has become small: takes it out, unless the pivot vector does not meet it or
    /// it is the own index of a column that keeps it.
    [[gnu::noinline]] bool drop(int place, int j, double change, bool own_index_stays) {
        const int i = columns.ind(place);
        if (change == 0 || own_index_stays && i == j) return false;
        columns.ind(place) = 0;
        rows.remove(i, j);
        return true;
    }

    /// Row i leaves column j, changed or not yet there.
    void leave(int i, int j) {
        step.w(i) = 0;
        for (int p = columns.start(j), end = p + columns.len(j); p < end; ++p)
            if (columns.ind(p) == i) {
                columns.ind(p) = 0;
                columns.squeeze(j, 1);
                rows.remove(i, j);
                --factor.entries;
                return;
            }
    }

    /// What column jlist(t) receives, into w: the multiple of the pivot vector in the rows for which meets(i)
    /// holds.
    template <class Meets>
    void scatter(int t, const Meets& meets) const {
        const double factor = -step.mult(t);
        for (int e = 1; e <= step.pn; ++e)
            if (const int i = step.pind(e); meets(i)) step.w(i) = factor * step.pval(e);
    }
    auto whole_vector() const {
        return [this](int t) { scatter(t, [](int) { return true; }); };
    }

    /// Updates the listed columns with what scatter(t) leaves in w for column jlist(t). Where row `pivot_row` would
    /// change it leaves the column (0: there is none).
    template <class Scatter>
    void update(dropmode& mode, bool own_index_stays, const Scatter& scatter, int pivot_row = 0) {
        const bool relative = mode.follow(step.mode);
        const reals w = step.w;
        for (int t = 1; t <= step.nj && status == room_found; ++t) {
            const int j = step.jlist(t);
            scatter(t);
            const double small = threshold(j, relative);
            if (pivot_row != 0 && w(pivot_row) != 0) leave(pivot_row, j);

            const ints ind = columns.ind;
            const reals val = columns.val;
            int dropped = 0;
            for (int p = columns.start(j), end = p + columns.len(j); p < end; ++p) {
                const int i = ind(p);
                const double change = w(i), value = val(p) + change;
                w(i) = 0;
                val(p) = value;
                // One rare branch: half of the entries change, so a test for that would cost more than the update.
                if (std::abs(value) < small) [[unlikely]]
                    dropped += drop(p, j, change, own_index_stays);
            }
            if (dropped != 0) columns.squeeze(j, dropped);
            factor.entries -= dropped;

            const int needed = step.keeps_diagonal ? j : 0;  // whatever its size
            for (int e = 1; e <= step.pn; ++e) {
                const int i = step.pind(e);
                const double value = w(i);
                w(i) = 0;
                const double least = i == needed ? 0 : small;
                // An entry that the column holds has left 0, which no threshold may let through.
                if (value == 0 || std::abs(value) < least) continue;
                if (fixed) fill_fixed(i, j, value);
                else if (std::abs(value) != least) fill(i, j, value);
            }
        }
    }

    /// The same with nothing dropped: what is small against the diagonals d goes there.
    void compensate(reals d, ints mark1, ints mark2) {
        const reals w = step.w;
        // Tells whether an update of entry (i, j) is to be stored; if not, the diagonals take it.
        const auto stored = [&](int i, int j, double value) {
            const double size = std::sqrt(d(i) * d(j));
            if (value != 0 && !(std::abs(value) <= step.tol * size)) {
                if (mark1(i) == 1 && mark1(j) == 1) mark2(i) = mark2(j) = 0;
                return true;
            }
            if (value > 0) {
                d(i) += value;
                d(j) += value;
            } else if (value < 0) {
                const double amount = -value < size ? -value : 0.95 * size;
                const double ratio = std::sqrt(d(i) / d(j));
                d(i) += amount * ratio;
                d(j) += amount / ratio;
            }
            mark1(i) = mark1(j) = 1;
            return false;
        };

        for (int t = 1; t <= step.nj; ++t) {
            const int j = step.jlist(t);
            double to_diagonal = 0;
            for (int e = 1; e <= step.pn; ++e) {
                const int i = step.pind(e);
                const double value = step.mult(t) * step.pval(e);
                if (i == j && (value < 0 || mark2(j) == 1)) to_diagonal = value;
                else if (i <= j) w(i) = -value;
            }
            for (int p = columns.start(j), end = p + columns.len(j); p < end; ++p) {
                const int i = columns.ind(p);
                const double value = w(i);
                w(i) = 0;
                if (stored(i, j, value)) columns.val(p) += value;
            }
            for (int e = 1; e <= step.pn; ++e) {
                const int i = step.pind(e);
                const double value = w(i);
                w(i) = 0;
                if (stored(i, j, value)) fill(i, j, value);
            }
            if (to_diagonal < 0) d(j) -= to_diagonal;
        }
    }
};

}  // namespace

void dsupd7(dsfactor& factor, const dsstep& step) {
    Elimination elimination{factor, step, step.prt >= 1};
    elimination.unlink(step.k);
    elimination.update(session().mode("dsupd7"), true, elimination.whole_vector());
}

void dsupd1(dsfactor& factor, const dsstep& step) {
    Elimination elimination{factor, step};
    elimination.unlink(step.k);
    elimination.update(session().mode("dsupd1"), step.keeps_diagonal,
                       [&](int t) { elimination.scatter(t, [k = step.k](int i) { return i >= k; }); });
}

void dsupd2(dsfactor& factor, const dsstep& step, cints flag) {
    Elimination elimination{factor, step};
    elimination.unlink(step.k);
    factor.columns.empty(step.k);
    elimination.update(session().mode("dsupd2"), step.keeps_diagonal, [&](int t) {
        const bool flagged = flag(step.jlist(t)) != 0;
        elimination.scatter(t, [=, k = step.k](int i) { return i >= k && (flagged || flag(i) != 0); });
    });
}

void dsupd3(dsfactor& factor, const dsstep& step, reals d, ints mark1, ints mark2) {
    Array<int> pind(step.pind.part(1, step.pn));
    Array<double> pval(step.pval.part(1, step.pn));
    dsrtlga(step.pn, pval, pind);
    dsstep sorted = step;
    sorted.pind = pind;
    sorted.pval = pval;
    Elimination elimination{factor, sorted};
    elimination.unlink(step.k);
    elimination.compensate(d, mark1, mark2);
}

void dsupd4(dsfactor& factor, const dsstep& step) {
    Elimination elimination{factor, step, step.prt >= 1};
    elimination.unlink(step.k);
    elimination.update(session().mode("dsupd4"), false, elimination.whole_vector());
    factor.entries -= factor.columns.len(step.k);
    factor.columns.empty(step.k);
}

void dsupd5(dsfactor& factor, const dsstep& step) {
    Elimination elimination{factor, step};
    elimination.unlink(step.k);
    elimination.update(session().mode("dsupd5"), true, elimination.whole_vector(), step.m);
}

void dsupd6(dsfactor& factor, const dsstep& step, int k2) {
    Elimination elimination{factor, step};
    elimination.unlink(step.k);
    elimination.unlink(k2);
    elimination.update(session().mode("dsupd6"), true, [&](int t) {
        const double q1 = step.mult(2 * t - 1), q2 = step.mult(2 * t);
        for (int e = 1; e <= step.pn; ++e)
            step.w(step.pind(e)) = -(q1 * step.pval(2 * e - 1) + q2 * step.pval(2 * e));
    });
}

poolstatus aidyupd(dsfactor& factor, const dsstep& step) {
    Elimination elimination{.factor = factor, .step = step, .fixed = true};
    elimination.unlink(step.k);
    elimination.update(session().mode("aidyupd"), false, elimination.whole_vector());
    return elimination.status;
}

}  // namespace torvenix
