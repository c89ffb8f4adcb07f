#include "kx4/sparse/algebra.h"

#include <algorithm>
#include <limits>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

namespace {

constexpr int any_number = std::numeric_limits<int>::max();

/// Writes the columns of the union, row by row, and calls put(place, ka, kb) with the positions in A and B, 0 where
/// one has no such entry. Returns false, with an unfinished result, when it needs more than `room` entries.
template <class Put>
bool unite(int n, int ncol, cints ia, cints ja, cints ib, cints jb, ints ic, ints jc, int room, Put put) {
    Array<int> in_a(ncol, 0);  // where row i of A holds a column that is not yet in the union
    int next = 1;
    ic(1) = 1;
    for (int i = 1; i <= n; ++i) {
        for (int k = ia(i); k < ia(i + 1); ++k) in_a(ja(k)) = k;
        for (int k = ib(i); k < ib(i + 1); ++k) {
            if (next > room) return false;
            const int j = jb(k);
            jc(next) = j;
            put(next++, in_a(j), k);
            in_a(j) = 0;
        }
        for (int k = ia(i); k < ia(i + 1); ++k) {
            const int j = ja(k);
            if (in_a(j) == 0) continue;
            if (next > room) return false;
            jc(next) = j;
            put(next++, k, 0);
            in_a(j) = 0;
        }
        ic(i + 1) = next;
    }
    return true;
}

double value(creals a, int k) { return k ? a(k) : 0; }

}  // namespace

int unicnt(int n, int ncol, cints ia, cints ja, cints ib, cints jb) {
    Array<int> last_row(ncol, 0);  // of A that holds a column
    std::int64_t entries = 0;
    for (int i = 1; i <= n; ++i) {
        for (int k = ia(i); k < ia(i + 1); ++k) last_row(ja(k)) = i;
        entries += ia(i + 1) - ia(i);
        for (int k = ib(i); k < ib(i + 1); ++k) entries += last_row(jb(k)) != i;
    }
    return entry_count("unicnt", entries);
}

void patuni(int n, int ncol, cints ia, cints ja, cints ib, cints jb, ints ic, ints jc) {
    unite(n, ncol, ia, ja, ib, jb, ic, jc, any_number, [](int, int, int) {});
    srtcsp(n, ic, jc);
}

void patunt(int n, cints ia, cints ja, cints ib, cints jb, ints ic, ints jc, int& nnz) {
    patuni(n, n, ia, ja, ib, jb, ic, jc);
    nnz = ic(n + 1) - 1;
}

/// A + B, or false when it has more than `room` entries.
static bool add(int n, int ncol, cints ia, cints ja, creals a, cints ib, cints jb, creals b, ints ic, ints jc,
                reals c, int room) {
    const bool fits = unite(n, ncol, ia, ja, ib, jb, ic, jc, room,
                            [=](int place, int ka, int kb) { c(place) = value(a, ka) + value(b, kb); });
    if (fits) srtcsr(n, ic, jc, c);
    return fits;
}

void csradd2(int n, int ncol, cints ia, cints ja, creals a, cints ib, cints jb, creals b, ints ic, ints jc,
             reals c) {
    add(n, ncol, ia, ja, a, ib, jb, b, ic, jc, c, any_number);
}

void csradd(int ncol, int n, cints ia, cints ja, creals a, cints ib, cints jb, creals b, int& k, ints ic, ints jc,
            reals c, int nzmax, int& ierr) {
    ierr = !add(n, ncol, ia, ja, a, ib, jb, b, ic, jc, c, nzmax);
    if (!ierr) k = ic(n + 1) - 1;
}

void csrsub2(int n, int ncol, cints ia, cints ja, creals a, cints ib, cints jb, creals b, ints ic, ints jc,
             reals c) {
    unite(n, ncol, ia, ja, ib, jb, ic, jc, any_number,
          [=](int place, int ka, int kb) { c(place) = value(a, ka) - value(b, kb); });
    srtcsr(n, ic, jc, c);
}

void unifill(int n, int ncol, cints ia, cints ja, creals a, ints ib, ints jb, reals b, int nnzu) {
    Array<int> in_a(ncol, 0);
    int place = nnzu + 1;
    const auto put = [&](int j, double v) {
        jb(--place) = j;
        b(place) = v;
        in_a(j) = 0;
    };
    for (int i = n; i >= 1; --i) {  // from the end: what is written never reaches what is still to be read
        const int first = ib(i), last = ib(i + 1) - 1;
        ib(i + 1) = place;
        for (int k = ia(i); k < ia(i + 1); ++k) in_a(ja(k)) = k;
        for (int k = last; k >= first; --k) put(jb(k), value(a, in_a(jb(k))));
        for (int k = ia(i + 1) - 1; k >= ia(i); --k)
            if (in_a(ja(k))) put(ja(k), a(k));
    }
    srtcsr(n, ib, jb, b);
}

void matdif(const matrec& a, const matrec& b, matrec& c) {
    const int n = a.mncol, entries = unicnt(n, n, a.mrowp, a.mcoli, b.mrowp, b.mcoli);
    c.mrowp = allocated<int>("matdif", n + 1);
    c.mcoli = allocated<int>("matdif", entries);
    c.mvals = allocated<double>("matdif", entries);
    csrsub2(n, n, a.mrowp, a.mcoli, a.mvals, b.mrowp, b.mcoli, b.mvals, c.mrowp, c.mcoli, c.mvals);
}

namespace {

/// Calls term(j, ka, kb) for every term a(ka) b(kb) of row i of A B, which falls into column j.
template <class Term>
void for_each_term(int i, cints ia, cints ja, cints ib, cints jb, Term term) {
    for (int ka = ia(i); ka < ia(i + 1); ++ka) {
        const int row = ja(ka);
        for (int kb = ib(row), end = ib(row + 1); kb < end; ++kb) term(jb(kb), ka, kb);
    }
}

/// The columns of A B for which wanted(i, j) holds; add(place, fresh, ka, kb) takes the terms.
template <class Wanted, class Add>
void multiply(int n, int ncol, cints ia, cints ja, cints ib, cints jb, ints ic, ints jc, Wanted wanted, Add add) {
    Array<int> place(ncol, 0);  // of a column; one before the start of the running row is out of date
    int next = 1;
    ic(1) = 1;
    for (int i = 1; i <= n; ++i) {
        const int start = next;
        for_each_term(i, ia, ja, ib, jb, [&](int j, int ka, int kb) {
            if (!wanted(i, j)) return;
            const bool fresh = place(j) < start;
            if (fresh) {
                place(j) = next;
                jc(next++) = j;
            }
            add(place(j), fresh, ka, kb);
        });
        ic(i + 1) = next;
    }
}

/// The terms add up in c.
auto sum_into(reals c, creals a, creals b) {
    return [=](int place, bool fresh, int ka, int kb) {
        const double term = a(ka) * b(kb);
        c(place) = fresh ? term : c(place) + term;
    };
}

}  // namespace

int prdcnt(int n, int ncol, cints ia, cints ja, cints ib, cints jb) {
    Array<int> last_row(ncol, 0);  // of the product that holds a column
    std::int64_t entries = 0;
    for (int i = 1; i <= n; ++i)
        for_each_term(i, ia, ja, ib, jb, [&](int j, int, int) {
            entries += last_row(j) != i;
            last_row(j) = i;
        });
    return entry_count("prdcnt", entries);
}

void prdpat(int n, int ncol, cints ia, cints ja, cints ib, cints jb, ints ic, ints jc) {
    multiply(
        n, ncol, ia, ja, ib, jb, ic, jc, [](int, int) { return true; }, [](int, bool, int, int) {});
}

void prdnum(int n, int ncol, cints ia, cints ja, creals a, cints ib, cints jb, creals b, ints ic, ints jc,
            reals c) {
    multiply(
        n, ncol, ia, ja, ib, jb, ic, jc, [](int, int) { return true; }, sum_into(c, a, b));
}

void prdcnt2(int ncol, int n, int& nnz, cints ia, cints ja, cints ib, cints jb, ints ic, int idg) {
    Array<int> last_row(std::max(ncol, n), 0);
    std::int64_t entries = 0;
    ic(1) = 1;
    for (int i = 1; i <= n; ++i) {
        last_row(i) = i;  // the diagonal counts as there already
        entries += idg == 0;
        for_each_term(i, ia, ja, ib, jb, [&](int j, int, int) {
            entries += last_row(j) != i;
            last_row(j) = i;
        });
        ic(i + 1) = entry_count("prdcnt2", entries) + 1;
    }
    nnz = ic(n + 1) - 1;
}

void prdpat2(int, int n, cints ia, cints ja, cints ib, cints jb, cints ic, ints jc, int idg) {
    Array<int> last_row(n, 0);
    for (int i = 1; i <= n; ++i) {
        int next = ic(i);
        last_row(i) = i;
        if (idg == 0) jc(next++) = i;
        for_each_term(i, ia, ja, ib, jb, [&](int j, int, int) {
            if (last_row(j) == i) return;
            last_row(j) = i;
            jc(next++) = j;
        });
    }
}

void prdupn(int ncol, int n, cints ia, cints ja, creals a, cints ib, cints jb, creals b, ints ic, ints jc,
            reals c) {
    multiply(
        n, ncol, ia, ja, ib, jb, ic, jc, [](int i, int j) { return j >= i; }, sum_into(c, a, b));
}

void prddiag(int, int n, cints ia, cints ja, creals a, cints ib, cints jb, creals b, reals d) {
    for (int i = 1; i <= n; ++i) {
        d(i) = 0;
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (const int match = position(ja(k), i, ib, jb)) d(i) += a(k) * b(match);
    }
}

}  // namespace torvenix
