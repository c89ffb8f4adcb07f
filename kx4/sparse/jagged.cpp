/*
 * Turns compressed rows into jagged diagonals: row block by row block, whole without the diagonal,
 * or as the two halves of an incomplete LU. Each path sorts the rows by length, fixes where the
 * diagonals start, and then lets the t-th sorted row fill slot t of every diagonal it reaches. The
 * LU path first moves the halves apart within its input arrays, so ia, ja, a and split no longer
 * describe the matrix afterwards.
 */
#include "kx4/sparse/jagged.h"

#include <algorithm>

#include "kx4/sparse/rows.h"

namespace torvenix {

namespace {

/// perm := the rows by decreasing length; ptr := the first positions of the jagged diagonals, `position` that of
/// the first, and the end of the last. Returns their number.
int order_rows(int n, cints length, int shortest, int position, ints perm, ints ptr) {
    int longest = 0;
    for (int i = 1; i <= n; ++i) {
        shortest = std::min(shortest, length(i));
        longest = std::max(longest, length(i));
    }
    icntsd(n, length, perm, shortest, longest);

    // Sorted lengths only fall, so the rows too short for diagonal d are at the end and the count
    // never grows again. Lengths 3, 2, 1 from position 1 give ptr = 1, 4, 6, 7. Row perm(1)
    // reaches every d up to longest, which stops the inner loop.
    int rows = n;  // as many as reach the diagonal
    ptr(1) = position;
    for (int d = 1; d <= longest; ++d) {
        while (length(perm(rows)) < d) --rows;
        ptr(d + 1) = ptr(d) + rows;
    }
    return longest;
}

/// Moves the parts before and behind the split entries apart: the lower parts to the front, their rows starting at
/// split(1..n+1), the upper parts to the end of the arrays, at iu(1..n+1).
void part_rows(int n, int m, int size, cints ia, ints ja, reals a, ints split, ints iu, errword& error) {
    std::int64_t upper = 0;
    for (int i = 1; i <= n; ++i) upper += ia(i + 1) - split(i) - 1;
    // With this much room the upper parts land wholly behind the old entries, and no unread one is
    // overwritten. For ia(m + 1) = 11, upper = 4 and size = 12, needed is 4.
    if (size <= ia(m + 1) + upper) {
        error.needed = static_cast<int>(ia(m + 1) + upper + 1 - size);
        errnmsg(2, error);
    }

    int to = size;
    iu(n + 1) = size + 1;
    // Backwards over rows and entries, so each row keeps its order; an empty upper part gives
    // iu(i) = iu(i + 1).
    for (int i = n; i >= 1; --i) {
        for (int p = ia(i + 1) - 1; p > split(i); --p, --to) {
            ja(to) = ja(p);
            a(to) = a(p);
        }
        iu(i) = to + 1;
    }
    to = 1;
    for (int i = 1; i <= n; ++i) {
        // The old split position is saved before the new row start replaces it. Moving forward is
        // sound because `to` never passes p.
        const int end = split(i);
        split(i) = to;
        for (int p = ia(i); p < end; ++p, ++to) {
            ja(to) = ja(p);
            a(to) = a(p);
        }
    }
    split(n + 1) = to;
}

/// Lays rows out from `position` on, behind a run of `diagonal` zeros when that is not 0, and returns the next
/// position.
int lay_out(int n, int shortest, int diagonal, cints first, cints ja, creals a, int position, ints perm, int& njd,
            ints ptr, ints jaout, reals aout) {
    Array<int> length(n), start(n + 2);
    for (int i = 1; i <= n; ++i) length(i) = first(i + 1) - first(i);
    njd = order_rows(n, length, shortest, position + diagonal, perm, start);
    for (int t = 1; t <= n; ++t) {
        const int p = first(perm(t));
        for (int d = 1; d <= length(perm(t)); ++d) {
            jaout(start(d) + t - 1) = ja(p + d - 1);
            aout(start(d) + t - 1) = a(p + d - 1);
        }
    }
    const int next = start(njd + 1);
    // The run of zeros takes the first pointer and the jagged diagonals move up by one, so njd
    // counts it too. Its slots in jaout are not written.
    if (diagonal != 0) {
        for (int t = 0; t < diagonal; ++t) aout(position + t) = 0;
        ptr(1) = position;
        ptr = ptr.from(2);
    }
    for (int d = 1; d <= njd + 1; ++d) ptr(d) = start(d);
    njd += diagonal != 0;
    return next;
}

void split_and_lay_out(int n, int m, int size, int diagonal, ints ia, ints ja, reals a, ints perml, ints permu,
                       int& njdl, int& njdu, ints split, ints iu, ints jaout, reals aout, errword& error) {
    part_rows(n, m, size, ia, ja, a, split, iu, error);
    // The order matters: this call reads the lower row starts from split, and the next one
    // overwrites split with the pointers of the upper part.
    const int middle = lay_out(n, m, diagonal, split, ja, a, 1, perml, njdl, ia, jaout, aout);
    lay_out(n, m, diagonal, iu, ja, a, middle, permu, njdu, split, jaout, aout);
}

}  // namespace

void jdgaps(int lenseed, cints ia, cints ja, creals a, ints perm, int& maxdiag, ints jdptr, ints jaout, reals aout,
            int nblk, ints blkjd, cints blkrow) {
    Array<int> length;
    int position = 1;
    maxdiag = 0;
    blkjd(1) = 1;
    for (int b = 1; b <= nblk; ++b) {
        const int before = blkrow(b) - 1;
        const int rows = blkrow(b + 1) - blkrow(b);
        const ints order = perm.part(before + 1, rows);
        const ints start = jdptr.from(blkjd(b));
        length.resize(rows);
        for (int t = 1; t <= rows; ++t) length(t) = ia(before + t + 1) - ia(before + t);
        const int runs = order_rows(rows, length, lenseed, position, order, start);

        for (int t = 1; t <= rows; ++t) {
            const int i = order(t) += before;
            // The diagonal goes to run 1 wherever it stands in the row, the others to runs 2, 3,
            // ... in stored order. Row 5 with columns 2, 5, 7 puts 5 in run 1, 2 in run 2 and 7 in
            // run 3.
            int run = 1;
            for (int p = ia(i); p < ia(i + 1); ++p)
                if (ja(p) == i) {
                    aout(start(1) + t - 1) = a(p);
                } else {
                    ++run;
                    jaout(start(run) + t - 1) = ja(p);
                    aout(start(run) + t - 1) = a(p);
                }
        }
        position = start(runs + 1);
        // Neighbouring blocks share a pointer: the end of this block's last run is the start of
        // the next block's first.
        blkjd(b + 1) = blkjd(b) + runs;
        maxdiag = std::max(maxdiag, runs);
    }
}

void csrjdo(int n, cints ia, cints ja, creals a, ints perm, int& njd, ints jdptr, ints jaout, reals aout) {
    Array<int> length(n);  // without the diagonal
    for (int i = 1; i <= n; ++i) length(i) = ia(i + 1) - ia(i) - 1;
    njd = order_rows(n, length, n, 1, perm, jdptr) + 1;
    // A purely diagonal matrix thus gets njd = 1 and jdptr = 1, 1.
    jdptr(njd + 1) = jdptr(njd);
    for (int t = 1; t <= n; ++t) {
        const int i = perm(t);
        int d = 0;
        for (int p = ia(i); p < ia(i + 1); ++p)
            if (ja(p) != i) {
                ++d;
                jaout(jdptr(d) + t - 1) = ja(p);
                aout(jdptr(d) + t - 1) = a(p);
            }
    }
}

void ilujad(int n, int m, int size, ints ia, ints ja, reals a, ints perml, ints permu, int& njdl, int& njdu,
            ints split, ints iu, ints jaout, reals aout, errword& error) {
    split_and_lay_out(n, m, size, 0, ia, ja, a, perml, permu, njdl, njdu, split, iu, jaout, aout, error);
}

void ilumja(int n, int m, int size, ints ia, ints ja, reals a, ints perml, ints permu, int& njdl, int& njdu,
            ints split, ints iu, ints jaout, reals aout, errword& error) {
    split_and_lay_out(n, m, size, m, ia, ja, a, perml, permu, njdl, njdu, split, iu, jaout, aout, error);
}

}  // namespace torvenix
