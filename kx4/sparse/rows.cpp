#include "kx4/sparse/rows.h"

#include <algorithm>
#include <cmath>

#include "kx4/common/sorts.h"

namespace torvenix {

namespace {

void sort_row(int begin, int end, ints ja, reals a) {
    const ints columns = ja.part(begin, end - begin);
    if (!std::is_sorted(columns.begin(), columns.end())) isrtrc(end - begin, columns, a.from(begin));
}

/// Row i := old row perm(i). With `iperm` its columns are renumbered and sorted.
void move_rows(int n, ints ia, ints ja, reals a, cints perm, cints iperm) {
    if (n < 1) return;
    const int entries = ia(n + 1) - 1;
    const Array<int> old_ia(ia.part(1, n + 1)), old_ja(ja.part(1, entries));
    const Array<double> old_a(a.part(1, entries));
    int next = 1;
    for (int i = 1; i <= n; ++i) {
        const int start = next, row = perm(i);
        for (int k = old_ia(row), end = old_ia(row + 1); k < end; ++k, ++next) {
            ja(next) = iperm.empty() ? old_ja(k) : iperm(old_ja(k));
            a(next) = old_a(k);
        }
        ia(i + 1) = next;
        if (!iperm.empty()) sort_row(start, next, ja, a);
    }
}

}  // namespace

void csrsperm(int n, ints ia, ints ja, reals a, cints perm, cints iperm) { move_rows(n, ia, ja, a, perm, iperm); }
void csrrperm(int n, ints ia, ints ja, reals a, cints perm) { move_rows(n, ia, ja, a, perm, {}); }

bool rows_ascend(int n, cints ia, cints ja) {
    // Wherever a column is not larger than the one before it, a row must begin.
    const int entries = ia(n + 1) - 1;
    int falls = 0;
    for (int k = 2; k <= entries; ++k) falls += ja(k) <= ja(k - 1);
    for (int i = 2; i <= n; ++i) {
        const int first = ia(i);
        if (first > 1 && first < ia(i + 1)) falls -= ja(first) <= ja(first - 1);
    }
    return falls == 0;
}

void srtcsr(int n, cints ia, ints ja, reals a) {
    if (rows_ascend(n, ia, ja)) return;
    for (int i = 1; i <= n; ++i) sort_row(ia(i), ia(i + 1), ja, a);
}

void srtcsp(int n, cints ia, ints ja) {
    for (int i = 1; i <= n; ++i) ishsrt3(ia(i + 1) - ia(i), ja.from(ia(i)));
}

void srtcsm(int n, cints ia, ints ja, reals a) {
    for (int i = 1; i <= n; ++i) dsrtabs(ia(i + 1) - ia(i), a.from(ia(i)), ja.from(ia(i)));
}

namespace {

double largest_off_diagonal(int i, cints ia, cints ja, creals a) {
    double largest = 0;
    for (int k = ia(i); k < ia(i + 1); ++k)
        if (ja(k) != i) largest = std::max(largest, std::abs(a(k)));
    return largest;
}

/// Calls keep(k) for the diagonal entry of row i and for every entry whose magnitude is not below `least`.
template <class Keep>
void large_entries(int i, double least, cints ia, cints ja, creals a, Keep keep) {
    for (int k = ia(i); k < ia(i + 1); ++k)
        if (!(std::abs(a(k)) < least) || ja(k) == i) keep(k);
}

/// least(i) is the bound for row i.
template <class Least>
void copy_large(int n, cints ia, cints ja, creals a, ints iao, ints jao, reals ao, Least least) {
    int next = 1;
    iao(1) = 1;
    for (int i = 1; i <= n; ++i) {
        large_entries(i, least(i), ia, ja, a, [&](int k) {
            jao(next) = ja(k);
            ao(next++) = a(k);
        });
        iao(i + 1) = next;
    }
}

template <class Least>
int count_large(int n, cints ia, cints ja, creals a, Least least) {
    int kept = 0;
    for (int i = 1; i <= n; ++i) large_entries(i, least(i), ia, ja, a, [&](int) { ++kept; });
    return kept;
}

}  // namespace

void dropcp(int n, double tol, cints ia, cints ja, creals a, ints iao, ints jao, reals ao) {
    copy_large(n, ia, ja, a, iao, jao, ao, [=](int) { return tol; });
}
int cntdra(int n, double tol, cints ia, cints ja, creals a) {
    return count_large(n, ia, ja, a, [=](int) { return tol; });
}
void dropcpr(int n, double tol, cints ia, cints ja, creals a, ints iao, ints jao, reals ao) {
    copy_large(n, ia, ja, a, iao, jao, ao, [=](int i) { return tol * largest_off_diagonal(i, ia, ja, a); });
}
int cntdrr(int n, double tol, cints ia, cints ja, creals a) {
    return count_large(n, ia, ja, a, [=](int i) { return tol * largest_off_diagonal(i, ia, ja, a); });
}

void icntsd(int n, cints key, ints perm, int kmin, int kmax) {
    if (n < 1) return;
    if (n == 1) {
        perm(1) = 1;
        return;
    }
    const int keys = kmax - kmin + 1;
    Array<int> last(keys,
                    0);  // place of the last item left with a key: the number of items with this or a larger one
    for (int i = 1; i <= n; ++i) ++last(key(i) - kmin + 1);
    for (int t = keys - 1; t >= 1; --t) last(t) += last(t + 1);
    for (int i = n; i >= 1; --i) perm(last(key(i) - kmin + 1)--) = i;
}

}  // namespace torvenix
