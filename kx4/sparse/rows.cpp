/*
 * Reorders, thins out and merges the entries of compressed rows, mostly in place. csrsperm moves
 * whole rows from a saved copy and then sorts them through srtcsr, which first asks rows_ascend
 * whether there is work to do. The dropping functions and their counters build their test with
 * large_entries, so a count made with the same tolerance tells how much space the copy needs.
 * merge_repeated sizes its column map with column_range, because it is not told the number of
 * columns.
 */
#include "kx4/sparse/rows.h"

#include <algorithm>
#include <cmath>

#include "kx4/common/sorts.h"
#include "kx4/common/vectors.h"
#include "kx4/sparse/row_filter.h"

namespace torvenix {

namespace {

void sort_row(int begin, int end, ints ja, reals a) {
    const ints columns = ja.part(begin, end - begin);
    // The check spares rows that are already in order; equal neighbours count as ordered.
    if (!std::is_sorted(columns.begin(), columns.end())) isrtrc(end - begin, columns, a.from(begin));
}

/// Row i := old row perm(i). With `iperm` its columns are renumbered.
void move_rows(int n, ints ia, ints ja, reals a, cints perm, cints iperm) {
    if (n < 1) return;
    const int entries = ia(n + 1) - 1;
    // A row may move forward or backward, so writing in place could destroy rows still to be read;
    // hence the full copy.
    const Array<int> old_ia(ia.part(1, n + 1)), old_ja(ja.part(1, entries));
    const Array<double> old_a(a.part(1, entries));
    int next = 1;
    for (int i = 1; i <= n; ++i) {
        const int row = perm(i);
        for (int k = old_ia(row), end = old_ia(row + 1); k < end; ++k, ++next) {
            ja(next) = iperm.empty() ? old_ja(k) : iperm(old_ja(k));
            a(next) = old_a(k);
        }
        ia(i + 1) = next;
    }
}

}  // namespace

void csrsperm(int n, ints ia, ints ja, reals a, cints perm, cints iperm) {
    move_rows(n, ia, ja, a, perm, iperm);
    srtcsr(n, ia, ja, a);  // sorted one by one as they come, rows would wait for memory twice as long
}
void csrrperm(int n, ints ia, ints ja, reals a, cints perm) { move_rows(n, ia, ja, a, perm, {}); }

bool rows_ascend(int n, cints ia, cints ja) {
    // Wherever a column is not larger than the one before it, a row must begin.
    const int entries = ia(n + 1) - 1;
    // Counts all falls first, then takes away those allowed at row starts. For ia = 1, 3, 5 and ja
    // = 2, 4, 1, 3 the fall at position 3 is counted, then removed for row 2, which leaves 0.
    int falls = 0;
    for (int k = 2; k <= entries; ++k) falls += ja(k) <= ja(k - 1);
    for (int i = 2; i <= n; ++i) {
        const int first = ia(i);
        // An empty row shares its start with the next one; skipping it keeps the same fall from
        // being subtracted twice. Position 1 has no predecessor.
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
    // A row with nothing off the diagonal yields 0. NaN entries are passed over, since std::max
    // keeps its first argument when the comparison fails.
    double largest = 0;
    for (int k = ia(i); k < ia(i + 1); ++k)
        if (ja(k) != i) largest = std::max(largest, std::abs(a(k)));
    return largest;
}

/// What stays of row i: its diagonal entry and what is not below least(i).
template <class Least>
auto large_entries(cints ja, creals a, Least least) {
    // The bound is computed once per row. The negated comparison keeps NaN entries, which a plain
    // >= would drop.
    return [=](int i) { return [=, bound = least(i)](int k) { return !(std::abs(a(k)) < bound) || ja(k) == i; }; };
}

template <class Least>
void copy_large(int n, cints ia, cints ja, creals a, ints iao, ints jao, reals ao, Least least) {
    filter_rows(n, ia, ja, a, iao, jao, ao, any_number, large_entries(ja, a, least));
}

template <class Least>
int count_large(int n, cints ia, cints ja, creals a, Least least) {
    int kept = 0;
    for (int i = 1; i <= n; ++i) {
        const auto stays = large_entries(ja, a, least)(i);
        for (int k = ia(i); k < ia(i + 1); ++k) kept += stays(k);
    }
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
    // filter_rows asks for the bound of row i before it writes iao(i), so the row is still intact
    // when the output is the input. With tol = 0.1 and off-diagonals 5, -0.4 and 2 the bound is
    // 0.5, and -0.4 goes.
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
    // Keys 2, 3, 2 with kmin = 2 give counts 2 and 1, then places 3 and 1, and finally perm = 2,
    // 1, 3.
    Array<int> last(keys, 0);  // place of the last item left with a key: how many have this or a larger one
    for (int i = 1; i <= n; ++i) ++last(key(i) - kmin + 1);
    for (int t = keys - 1; t >= 1; --t) last(t) += last(t + 1);
    // Places are handed out from the back of each group, so going through the items backwards
    // keeps equal keys in order.
    for (int i = n; i >= 1; --i) perm(last(key(i) - kmin + 1)--) = i;
}

int column_range(int n, cints ia, cints ja, std::int64_t most) {
    if (n < 1) return 0;
    const int last = imaxv(ia(n + 1) - ia(1), ja.from(ia(1)));
    // A column beyond n widens the range: n = 5 and last = 8 give 8, or 6 when most is 6.
    return static_cast<int>(std::min<std::int64_t>(std::max(n, last), most));
}

// Columns 3, 5, 3 with values 1, 2, 4 become 3, 5 with values 5, 2 for add, 4, 2 for last and 1, 2
// for first, which needs no branch of its own. Rows before first_row keep their entries and
// pointers.
int merge_repeated(int n, ints ia, ints ja, reals a, Repeated values, int first_row) {
    // Of a column in the output; a place before the start of the running row is out of date.
    Array<int> place(column_range(n, ia, ja), 0);
    int next = ia(first_row), begin = next;
    for (int i = first_row; i <= n; ++i) {
        // ia(i + 1) is overwritten below with the new end, so the old one is saved here and
        // becomes the start of the next row through begin.
        const int end = ia(i + 1), start = next;
        for (int k = begin; k < end; ++k) {
            const int j = ja(k), seen = place(j);
            if (seen < start) {
                place(j) = next;
                ja(next) = j;
                if (!a.empty()) a(next) = a(k);
                ++next;
            } else if (a.empty()) continue;
            else if (values == Repeated::add) a(seen) += a(k);
            else if (values == Repeated::last) a(seen) = a(k);
        }
        ia(i + 1) = next;
        begin = end;
    }
    return next - 1;
}

}  // namespace torvenix
