/*
 * Turns coordinate lists and single triangles into compressed rows, mostly within the arrays they
 * came in. Coordinate lists first get their missing diagonal entries at the end, then
 * place_by_rows permutes them into rows, and repeated entries are merged before the rows are
 * sorted. The way from a triangle to the full matrix has two steps: count_mirrors sizes the
 * result, and add_mirrors needs exactly those counts to spread the rows and fill the gaps.
 */
#include "kx4/sparse/coordinates.h"

#include <algorithm>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/vectors.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

void place_by_rows(int n, int nnz, cints row, cints column, ints mark, ints ip, ints out, reals a) {
    ifills(n + 1, 0, ip, 1);
    // Row i is counted in element i + 1, so that the sums below leave in ip(i) the first place of
    // row i. Rows 2, 1, 2 give ip(1) = 1 and ip(2) = 2; ip(n + 1) is not summed, for the shift at
    // the end overwrites it.
    for (int k = 1; k <= nnz; ++k) ++ip(row(k) + 1);
    ip(1) = 1;
    for (int i = 2; i <= n; ++i) ip(i) += ip(i - 1);

    struct Entry {
        int row, column;
        double value;
    };
    const auto lift = [&](int k) {
        // Both indices are read before the zero is written, because mark is one of the two lists.
        // Indices must be positive, or an entry would pass for one already taken.
        const Entry entry{row(k), column(k), a.empty() ? 0 : a(k)};
        mark(k) = 0;
        return entry;
    };
    for (int start = 1; start <= nnz; ++start) {
        if (mark(start) <= 0) continue;
        Entry held = lift(start);
        for (bool taken = true; taken;) {
            // The held entry goes to the next free place of its row, and whoever sits there is
            // lifted first and held next. The cycle closes at the place of its first entry, whose
            // mark is already zero.
            const int place = ip(held.row)++;
            taken = mark(place) > 0;
            const Entry next = taken ? lift(place) : Entry{};
            out(place) = held.column;
            if (!a.empty()) a(place) = held.value;
            held = next;
        }
    }
    // Each ip(i) has advanced to the start of row i + 1, so moving all of them up by one restores
    // the pointers.
    for (int i = n; i >= 1; --i) ip(i + 1) = ip(i);
    ip(1) = 1;
}

namespace {

/// Rows from ir and columns from jc, or the other way round; the pointers go to ir, the columns to jc.
void compress_in_place(int n, int& nnz, ints ir, ints jc, reals a, bool exchange) {
    // The row indices need a copy because ir is overwritten by the pointers while they are still
    // being read.
    Array<int> rows(ir.part(1, nnz));
    if (exchange) place_by_rows(n, nnz, jc, rows, rows, ir, jc, a);
    else {
        place_by_rows(n, nnz, rows, jc, jc, ir, rows, a);
        icopys(nnz, rows, 1, jc, 1);
    }
    nnz = merge_repeated(n, ir, jc, a, Repeated::add);
    srtcsr(n, ir, jc, a);
}

void complete_diagonal(int n, ints ir, ints jc, reals a, int& nnz, int room) {
    int flag = 0;
    insdiag(n, ir, jc, a, nnz, room, coordinate_lists, flag);
    if (flag) write_line(screen, " internal error");
}

}  // namespace

void coicmp(int n, int& nnz, ints cl, ints ip, ints rl, reals a, std::string_view dup, std::string_view orient) {
    if (orient.starts_with("upper")) place_by_rows(n, nnz, rl, cl, cl, ip, rl, a);
    else if (orient.starts_with("lower")) place_by_rows(n, nnz, cl, rl, cl, ip, rl, a);
    else ifills(n + 1, 1, ip, 1);
    // This uses the old nnz, before merging can make it smaller.
    ifills(std::max(n, nnz), 0, cl, 1);
    nnz = merge_repeated(n, ip, rl, a,
                         dup.starts_with("add    ")   ? Repeated::add
                         : dup.starts_with("replace") ? Repeated::last
                                                      : Repeated::first);
}

void con2csr(int n, ints ir, ints jc, reals a, int& nnz, int room) try {
    complete_diagonal(n, ir, jc, a, nnz, room);
    compress_in_place(n, nnz, ir, jc, a, false);
} catch (const std::bad_alloc&) { fail_to_allocate("con2csr"); }

void cos2css(int n, ints ir, ints jc, reals a, int& nnz, int room) try {
    complete_diagonal(n, ir, jc, a, nnz, room);
    bool upper = false;
    // One entry above the diagonal settles that the upper triangle is given. Otherwise rows and
    // columns change roles, which turns a lower triangle into the upper one and does nothing to a
    // purely diagonal matrix.
    for (int k = 1; k <= nnz && !upper; ++k) upper = jc(k) > ir(k);
    compress_in_place(n, nnz, ir, jc, a, !upper);
} catch (const std::bad_alloc&) { fail_to_allocate("cos2css"); }

void con2csrw(int n, int& nnz, ints ir, ints jc, reals a) { compress_in_place(n, nnz, ir, jc, a, false); }

void insdiag(int n, ints ir, ints jc, reals a, int& nnz, int room, int mode, int& flag) {
    if (mode == one_triangle) insert_diagonal(n, ir, jc, a, cntmisd(n, ir, jc));
    if (mode != coordinate_lists) return;

    Array<bool> stored(n, false);
    for (int k = 1; k <= nnz; ++k)
        if (ir(k) == jc(k)) stored(ir(k)) = true;
    for (int i = 1; i <= n; ++i) {
        if (stored(i)) continue;
        if (nnz >= room) {
            flag = 1;
            return;
        }
        ++nnz;
        ir(nnz) = jc(nnz) = i;
        a(nnz) = 0;
    }
}

// The output must not overlap the input: after the first added zero, writing runs ahead of
// reading.
void adgcpy(int n, int m, cints ia, cints ja, creals a, ints iao, ints jao, reals ao) {
    int next = 1;
    iao(1) = 1;
    for (int i = 1; i <= n; ++i) {
        for (int k = ia(i); k < ia(i + 1); ++k) {
            jao(next) = ja(k);
            ao(next++) = a(k);
        }
        if (i <= m && !position(i, i, ia, ja)) {
            jao(next) = i;
            ao(next++) = 0;
        }
        iao(i + 1) = next;
    }
}

std::int64_t count_mirrors(int n, cints ia, cints ja, ints mirrors) {
    for (int i = 1; i <= n; ++i) mirrors(i) = 0;
    // The total is kept in 64 bits, since it can be nearly twice the number of stored entries.
    std::int64_t entries = ia(n + 1) - 1;
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (ja(k) != i) {
                ++mirrors(ja(k));
                ++entries;
            }
    return entries;
}

void add_mirrors(int n, cints ia, cints ja, creals a, ints iao, ints jao, reals ao, cints mirrors, bool in_front) {
    const auto put = [=](int to, int column, creals from, int k) {
        jao(to) = column;
        if (!ao.empty()) ao(to) = from(k);
    };
    Array<int> own(n), next(n);  // first old entry of a row, place of its next mirror
    int end = ia(n + 1);
    for (int i = 1; i <= n; ++i) end += mirrors(i);
    for (int i = n; i >= 1; --i) {  // last row first, for they only move up
        const int first = ia(i), length = ia(i + 1) - first;
        // The old ia(i) is still intact here when iao is ia, as only the pointer behind the row
        // has been replaced. With ia = 1, 3, 4 and one mirror for row 2, end starts at 5, row 2
        // takes places 3 and 4, and its own entry moves from 3 to 4.
        iao(i + 1) = end;
        end -= length + mirrors(i);
        own(i) = in_front ? end + mirrors(i) : end;
        next(i) = in_front ? end : end + length;
        for (int k = length - 1; k >= 0; --k) put(own(i) + k, ja(first + k), a, first + k);
    }
    iao(1) = 1;
    for (int i = 1; i <= n; ++i) {
        const int length = iao(i + 1) - iao(i) - mirrors(i);
        // Values come from ao because the own entries have moved. Rows are passed in ascending
        // order, so the mirrors in each row are ascending too; those of an upper triangle all
        // precede the diagonal and belong in front.
        for (int k = own(i); k < own(i) + length; ++k)
            if (const int j = jao(k); j != i) put(next(j)++, i, ao, k);
    }
}

/// css2csr; `a` is null for a pattern.
static void expand(std::string_view routine, int n, ints ia, Array<int>& ja, Array<double>* a) {
    Array<int> mirrors(n);
    const int entries = entry_count(routine, count_mirrors(n, ia, ja, mirrors));
    ja.resize(entries);
    if (a) a->resize(entries);
    const reals values = a ? reals(*a) : reals();
    add_mirrors(n, ia, ja, values, ia, ja, values, mirrors, true);
}

void css2csr(int n, ints ia, Array<int>& ja, Array<double>& a) { expand("css2csr", n, ia, ja, &a); }
void css2csrp(int n, ints ia, Array<int>& ja) { expand("css2csrp", n, ia, ja, nullptr); }

void bipadj(int n, int m, ints ia, ints ja) {
    const int listed = ia(n + 1) - 1;
    Array<int> next(m, 0);  // length, then next free place of a list
    for (int k = 1; k <= listed; ++k) ++next(ja(k));
    for (int j = n + 1; j <= m; ++j) {
        ia(j + 1) = ia(j) + next(j);
        next(j) = ia(j);
    }
    // The lists must name vertices above n only, since just for these has next turned from a
    // length into a place. With n = 2, m = 3 and both lists naming 3, ia(4) becomes 5 and the new
    // list is 1, 2.
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) ja(next(ja(k))++) = i;
}

}  // namespace torvenix
