#include "kx4/sparse/dynamic_update.h"

#include <cmath>

#include "kx4/common/growth.h"
#include "kx4/common/session.h"
#include "kx4/common/sorts.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/list_pool.h"

namespace torvenix {

namespace {

/// One of the two structures, its arrays wherever the caller keeps them.
template <bool with_values>
struct Structure : ListPool<with_values> {
    int lists;  ///< all of them, finished or not
    Array<int>& indices;
    Array<double>& values;
    int& compactions;
    int& reallocations;

    Structure(int lists, ints start, ints len, Array<int>& ind, Array<double>& val, int& size, int& hwm,
              int& compactions, int& reallocations)
        : ListPool<with_values>{start, len, ind, val, size, hwm},
          lists(lists),
          indices(ind),
          values(val),
          compactions(compactions),
          reallocations(reallocations) {}
    Structure(int lists, dspool& pool)
        : Structure(lists, pool.start, pool.len, pool.ind, pool.val, pool.size, pool.hwm, pool.compactions,
                    pool.reallocations) {}

    /// Adds an entry to a list, and makes room for it when there is none.
    void store(int list, int index, double value, const dsstep& step, int& spare) {
        if (this->prepend(list, index, value)) return;
        for (bool compacted = false; !this->append(list, index, value); compacted = true) {
            // The places in use after the last step, when the steps to come fill as many as those before.
            const double expected = static_cast<double>(this->hwm) / step.m * step.n;
            if (compacted || this->size < expected) grow(step.n, step.m);
            ++compactions;
            if (step.prt >= 1)
                write_line(0, with_values ? " column garbage collection no." : " row garbage collection no.",
                           compactions);
            this->compact(lists, 1, with_values ? lists - step.m : lists, spare);
        }
    }

private:
    void grow(std::int64_t n, std::int64_t m) {
        const int old = this->size;
        const std::int64_t increment = std::min<std::int64_t>(old, (n * n - m * (m - 1) / 2) / 2);
        this->size = static_cast<int>(realloci(indices, old, increment));
        if constexpr (with_values) reallocr(values, old, increment);
        this->ind = indices;
        this->val = values;
        for (int p = old; p < this->size; ++p) this->ind(p) = 0;
        this->ind(this->size) = 1;
        ++reallocations;
    }
};

/// A factor during one step.
struct Elimination {
    Structure<true> columns;
    Structure<false> rows;
    int& entries;
    int& spare;
    const dsstep& step;

    /// The finished column k leaves the row lists.
    void unlink(int k) {
        for (int p = columns.start(k), end = p + columns.len(k); p < end; ++p) rows.remove(columns.ind(p), k);
    }

    /// A new entry in row i of column j.
    void fill(int i, int j, double value) {
        columns.store(j, i, value, step, spare);
        rows.store(i, j, 0, step, spare);
        ++entries;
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
                --entries;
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
        for (int t = 1; t <= step.nj; ++t) {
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
            entries -= dropped;

            for (int e = 1; e <= step.pn; ++e) {
                const int i = step.pind(e);
                const double value = w(i);
                w(i) = 0;
                if (!(std::abs(value) <= small)) fill(i, j, value);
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

Elimination begin(dsfactor& f, const dsstep& step) {
    return {{step.n, f.columns}, {step.n, f.rows}, f.entries, f.spare, step};
}

void step1(Elimination factor) {
    const int k = factor.step.k;
    factor.unlink(k);
    factor.update(session().dsupd1, false, [&](int t) { factor.scatter(t, [=](int i) { return i >= k; }); });
}

void step2(Elimination factor, cints flag) {
    const int k = factor.step.k;
    factor.unlink(k);
    factor.columns.empty(k);
    factor.update(session().dsupd2, false, [&](int t) {
        const bool flagged = flag(factor.step.jlist(t)) != 0;
        factor.scatter(t, [=](int i) { return i >= k && (flagged || flag(i) != 0); });
    });
}

void step3(Elimination factor, reals d, ints mark1, ints mark2) {
    factor.unlink(factor.step.k);
    factor.compensate(d, mark1, mark2);
}

void step4(Elimination factor) {
    const int k = factor.step.k;
    factor.unlink(k);
    factor.update(session().dsupd4, false, factor.whole_vector());
    factor.entries -= factor.columns.len(k);
    factor.columns.empty(k);
}

void step5(Elimination factor) {
    factor.unlink(factor.step.k);
    factor.update(session().dsupd5, true, factor.whole_vector(), factor.step.m);
}

void step6(Elimination factor, int k2) {
    const dsstep& s = factor.step;
    factor.unlink(s.k);
    factor.unlink(k2);
    factor.update(session().dsupd6, true, [&](int t) {
        const double q1 = s.mult(2 * t - 1), q2 = s.mult(2 * t);
        for (int e = 1; e <= s.pn; ++e) s.w(s.pind(e)) = -(q1 * s.pval(2 * e - 1) + q2 * s.pval(2 * e));
    });
}

void step7(Elimination factor) {
    factor.unlink(factor.step.k);
    factor.update(session().dsupd7, true, factor.whole_vector());
}

}  // namespace

void dsupd1(dsfactor& factor, const dsstep& step) { step1(begin(factor, step)); }
void dsupd2(dsfactor& factor, const dsstep& step, cints flag) { step2(begin(factor, step), flag); }
void dsupd3(dsfactor& factor, const dsstep& step, reals d, ints mark1, ints mark2) {
    step3(begin(factor, step), d, mark1, mark2);
}
void dsupd4(dsfactor& factor, const dsstep& step) { step4(begin(factor, step)); }
void dsupd5(dsfactor& factor, const dsstep& step) { step5(begin(factor, step)); }
void dsupd6(dsfactor& factor, const dsstep& step, int k2) { step6(begin(factor, step), k2); }
void dsupd7(dsfactor& factor, const dsstep& step) { step7(begin(factor, step)); }

void dsupd7(int prt, int n, int nr, ints rstart, Array<int>& rind, ints rlen, int& rsize, ints cstart,
            Array<int>& cind, ints clen, Array<double>& cval, int& csize, int k, reals w, cints pind, creals pval,
            int pn, cints jlist, creals mult, int nj, int& rhwm, int& chwm, double tol, int m, int& ccount,
            int& spare, int& ccoll, int& rcoll, int mode, int& rrealloc, int& crealloc) {
    Array<double> none;
    step7({{n, cstart, clen, cind, cval, csize, chwm, ccoll, crealloc},
           {nr, rstart, rlen, rind, none, rsize, rhwm, rcoll, rrealloc},
           ccount,
           spare,
           {prt, n, m, k, pind, pval, pn, jlist, mult, nj, tol, mode, w}});
}

void dsupd1(int n, int nr, ints rstart, Array<int>& rind, ints rlen, int& rsize, ints cstart, Array<int>& cind,
            ints clen, Array<double>& cval, int& csize, int k, reals w, cints pind, creals pval, int pn,
            cints jlist, creals mult, int nj, int& rhwm, int& chwm, double tol, int m, int& ccount, int& spare,
            int& ccoll, int& rcoll, int mode, int& rrealloc, int& crealloc) {
    Array<double> none;
    step1({{n, cstart, clen, cind, cval, csize, chwm, ccoll, crealloc},
           {nr, rstart, rlen, rind, none, rsize, rhwm, rcoll, rrealloc},
           ccount,
           spare,
           {1, n, m, k, pind, pval, pn, jlist, mult, nj, tol, mode, w}});
}

void dsupd2(int n, int nr, ints rstart, Array<int>& rind, ints rlen, int& rsize, ints cstart, Array<int>& cind,
            ints clen, Array<double>& cval, int& csize, int k, reals w, cints pind, creals pval, int pn,
            cints jlist, creals mult, int nj, cints flag, int& rhwm, int& chwm, double tol, int m, int& ccount,
            int& spare, int& ccoll, int& rcoll, int mode, int& rrealloc, int& crealloc) {
    Array<double> none;
    step2({{n, cstart, clen, cind, cval, csize, chwm, ccoll, crealloc},
           {nr, rstart, rlen, rind, none, rsize, rhwm, rcoll, rrealloc},
           ccount,
           spare,
           {1, n, m, k, pind, pval, pn, jlist, mult, nj, tol, mode, w}},
          flag);
}

void dsupd3(int n, int nr, ints rstart, Array<int>& rind, ints rlen, int& rsize, ints cstart, Array<int>& cind,
            ints clen, Array<double>& cval, int& csize, int k, reals w, ints pind, reals pval, int pn, cints jlist,
            creals mult, int nj, reals d, int& rhwm, int& chwm, double tol, int m, int& ccount, int& spare,
            int& ccoll, int& rcoll, int mode, int& rrealloc, int& crealloc, ints mark1, ints mark2) {
    if (nj > 0) dsrtlga(pn, pval, pind);
    Array<double> none;
    step3({{n, cstart, clen, cind, cval, csize, chwm, ccoll, crealloc},
           {nr, rstart, rlen, rind, none, rsize, rhwm, rcoll, rrealloc},
           ccount,
           spare,
           {1, n, m, k, pind, pval, pn, jlist, mult, nj, tol, mode, w}},
          d, mark1, mark2);
}

void dsupd4(int prt, int n, int nr, ints rstart, Array<int>& rind, ints rlen, int& rsize, ints cstart,
            Array<int>& cind, ints clen, Array<double>& cval, int& csize, int k, reals w, cints pind, creals pval,
            int pn, cints jlist, creals mult, int nj, int& rhwm, int& chwm, double tol, int m, int& ccount,
            int& spare, int& ccoll, int& rcoll, int mode, int& rrealloc, int& crealloc) {
    Array<double> none;
    step4({{n, cstart, clen, cind, cval, csize, chwm, ccoll, crealloc},
           {nr, rstart, rlen, rind, none, rsize, rhwm, rcoll, rrealloc},
           ccount,
           spare,
           {prt, n, m, k, pind, pval, pn, jlist, mult, nj, tol, mode, w}});
}

void dsupd5(int n, int nr, ints rstart, Array<int>& rind, ints rlen, int& rsize, ints cstart, Array<int>& cind,
            ints clen, Array<double>& cval, int& csize, int k, reals w, cints pind, creals pval, int pn,
            cints jlist, creals mult, int nj, int& rhwm, int& chwm, double tol, int m, int& ccount, int& spare,
            int& ccoll, int& rcoll, int mode, int& rrealloc, int& crealloc) {
    Array<double> none;
    step5({{n, cstart, clen, cind, cval, csize, chwm, ccoll, crealloc},
           {nr, rstart, rlen, rind, none, rsize, rhwm, rcoll, rrealloc},
           ccount,
           spare,
           {1, n, m, k, pind, pval, pn, jlist, mult, nj, tol, mode, w}});
}

void dsupd6(int n, int nr, ints rstart, Array<int>& rind, ints rlen, int& rsize, ints cstart, Array<int>& cind,
            ints clen, Array<double>& cval, int& csize, int k, int k2, reals w, cints pind, creals pval, int pn,
            cints jlist, creals mult, int nj, int& rhwm, int& chwm, double tol, int m, int& ccount, int& spare,
            int& ccoll, int& rcoll, int mode, int& rrealloc, int& crealloc) {
    Array<double> none;
    step6({{n, cstart, clen, cind, cval, csize, chwm, ccoll, crealloc},
           {nr, rstart, rlen, rind, none, rsize, rhwm, rcoll, rrealloc},
           ccount,
           spare,
           {1, n, m, k, pind, pval, pn, jlist, mult, nj, tol, mode, w}},
          k2);
}

}  // namespace torvenix
