/*
 * Copies selected parts of a sparse matrix into dense blocks, a given pattern or new rows, and
 * adds entries to existing rows. The routines are independent, and they locate entries by a
 * position map, by walking sorted rows side by side, or by comparing columns with block bounds.
 * maddco is the one that enlarges its arrays; the others write into storage sized by the caller.
 */
#include "kx4/sparse/submatrices.h"

#include <algorithm>

#include "kx4/common/errors.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

void symex1(cints ia, cints ja, creals a, reals g, int lg, cints jset, int m, ints pos) {
    // The square is formed in 64 bits because m * m can exceed an int, and the length is checked
    // before anything is written.
    const std::int64_t size = std::int64_t{m} * m;
    if (lg < size) fail_for_length("symex1", "ab", static_cast<int>(size - lg));
    for (int k = 1; k <= m; ++k) pos(jset(k)) = k;
    for (std::int64_t p = 1; p <= size; ++p) g(p) = 0;
    for (int k = 1; k <= m; ++k) {
        const reals row = g.from(std::int64_t{k - 1} * m + 1);
        for (int p = ia(jset(k)); p < ia(jset(k) + 1); ++p)
            if (const int column = pos(ja(p)); column != 0) row(column) = a(p);
    }
    for (int k = 1; k <= m; ++k) pos(jset(k)) = 0;
}

void patfill(int n, cints ia, cints ja, creals a, cints ib, cints jb, reals b) {
    for (int i = 1; i <= n; ++i) {
        // p moves forward only, so one pass serves both sorted rows. With columns 2, 5 in A and 2,
        // 3, 5 in the pattern, b gets the first value, 0 and the second value.
        int p = ia(i);
        for (int q = ib(i); q < ib(i + 1); ++q) {
            while (p < ia(i + 1) && ja(p) < jb(q)) ++p;
            b(q) = p < ia(i + 1) && ja(p) == jb(q) ? a(p) : 0;
        }
    }
}

void maddco(int n, int m, ints ia, Array<int>& ja, Array<double>& a, cints t1, cints t2, creals v) {
    // Visits the pairs that add an entry, row by row of the tables.
    const auto for_each_coupling = [&](const auto& add) {
        for (int i = 1; i < m; ++i)
            for (int j = i + 1; j <= m; ++j) {
                const std::int64_t at = std::int64_t{j - 1} * m + i;
                if (t1(at) != 0 && t2(at) != 0) add(std::min(t1(at), t2(at)), std::max(t1(at), t2(at)), v(at));
            }
    };
    Array<int> place = allocated<int>("maddco", n + 1, 0);
    int added = 0;
    for_each_coupling([&](int row, int, double) {
        ++place(row);
        ++added;
    });

    // Rows move to the end to leave room for their new entries in front.
    ja.resize(ia(n + 1) - 1 + added);
    a.resize(ia(n + 1) - 1 + added);
    // Going from the last entry to the first keeps unread entries from being overwritten. On entry
    // to row i, shift counts the additions to rows 1..i, which is how far its old entries move.
    for (int i = n, shift = added; i >= 1; --i) {
        const int first = ia(i), end = ia(i + 1);
        ia(i + 1) = end + shift;
        for (int p = end - 1; p >= first; --p) {
            ja(p + shift) = ja(p);
            a(p + shift) = a(p);
        }
        shift -= place(i);
        // Turns the count into the last place of the gap, which the second pass fills downwards.
        // With pointers 1, 3, 4 and one addition per row, row 2 gets place 1 + 3 + 1 - 1 = 4 and
        // its old entry moves to 5.
        place(i) += first + shift - 1;
    }
    for_each_coupling([&](int row, int column, double value) {
        ja(place(row)) = column;
        a(place(row)--) = value;
    });

    srtcsr(n, ia, ja, a);
    merge_repeated(n, ia, ja, a, Repeated::first);
}

// When ja and jb share an array, the copy also needs s(i) <= ib(i), so that writes stay at or
// behind the places still to be read.
void etreorg(int n, ints ia, ints ja, cints s, cints jb, cints ib) {
    for (int i = n; i >= 1; --i)  // from the back: ja may be the array of jb
        for (int k = ib(i + 1) - ib(i) - 1; k >= 0; --k) ja(ib(i) + k) = jb(s(i) + k);
    for (int i = 1; i <= n + 1; ++i) ia(i) = ib(i);
}

void dblkext(int n, int nb, cints bsz, int& nout, cints ia, cints ja, creals a, reals blk) {
    int inside = 0;
    std::int64_t offset = 0;
    for (int b = 1, before = 0; b <= nb; before += bsz(b++)) {
        const int size = bsz(b);
        // offset runs on across blocks. For sizes 2 and 3 the second block starts after 4 places,
        // and entry (4, 5) lands at 4 + 3 + 3 = 10.
        for (int row = 1; row <= size; ++row, offset += size)
            for (int p = ia(before + row); p < ia(before + row + 1); ++p)
                if (const int column = ja(p) - before; 1 <= column && column <= size) {
                    blk(offset + column) = a(p);
                    ++inside;
                }
    }
    nout = ia(n + 1) - 1 - inside;
}

void blkupr(int nb, cints bsz, cints ia, cints ja, creals a, ints ic, ints jc, reals c) {
    int to = 1;
    ic(1) = 1;
    for (int b = 1, first = 1; b <= nb; first += bsz(b++)) {
        const int last = first + bsz(b) - 1;
        for (int i = first; i <= last; ++i) {
            for (int p = ia(i); p < ia(i + 1); ++p)
                if (ja(p) > last) {
                    jc(to) = ja(p);
                    c(to++) = a(p);
                }
            // The pointer is set for rows without such entries too, which makes them empty;
            // columns keep their numbers in the whole matrix.
            ic(i + 1) = to;
        }
    }
}

}  // namespace torvenix
