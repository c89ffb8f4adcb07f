#include "kx4/sparse/jagged_forms.h"

#include <algorithm>
#include <utility>

#include "kx4/common/errors.h"
#include "kx4/sparse/jagged_rows.h"

namespace torvenix {

namespace {

/// Both forms from compressed rows.
template <bool diagonal_first>
void build(int n, cints ia, cints ja, creals a, int& njd, ints jdptr, ints jao, reals ao, ints perm) {
    const auto length = [=](int i) { return ia(i + 1) - ia(i); };
    njd = 0;
    for (int i = 1; i <= n; ++i) njd = std::max(njd, length(i));

    // place(l + 1): sorted position of the next row with l entries; at first the number of such rows. Most rows are
    // as long as the one before.
    Array<int> place(njd + 1, 0);
    const auto each_run = [&, ia](auto visit) {
        for (int i = 1, end; i <= n; i = end) {
            for (end = i + 1; end <= n && length(end) == length(i);) ++end;
            visit(i, end, place(length(i) + 1));
        }
    };
    each_run([](int begin, int end, int& rows) { rows += end - begin; });
    int taken = 0;
    for (int l = njd; l >= 0; --l) taken += std::exchange(place(l + 1), taken + 1);
    jdptr(1) = 1;
    for (int j = 1; j <= njd; ++j) jdptr(j + 1) = jdptr(j) + place(j) - 1;  // place(j) - 1 rows have j entries
    each_run([=](int begin, int end, int& next) {
        for (int i = begin; i < end; ++i) perm(next + i - begin) = i;
        next += end - begin;
    });

    // Some rows of one length at a time: they stay in the cache while each jagged diagonal takes its entries.
    constexpr int strip = 64;
    int first[strip], diagonal[strip];
    for (int k = 1, count; k <= n; k += count) {
        const int entries = length(perm(k));
        for (count = 0; count < strip && k + count <= n; ++count) {
            const int i = perm(k + count);
            if (length(i) != entries) break;
            first[count] = ia(i) - 1;
            if constexpr (diagonal_first) {
                int& j = diagonal[count] = 1;
                while (ja(ia(i) + j - 1) != i) ++j;
            }
        }
        for (int j = 1; j <= entries; ++j) {
            const int to = jdptr(j) + k - 1;
            for (int r = 0; r < count; ++r) {
                int from = j;
                if constexpr (diagonal_first) from = j == 1 ? diagonal[r] : j - (j <= diagonal[r]);
                jao(to + r) = diagonal_first && j == 1 ? entries : ja(first[r] + from);
                ao(to + r) = a(first[r] + from);
            }
        }
    }
}

template <bool diagonal_first>
void product(int n, int njd, cints jdptr, cints ind, creals val, cints perm, creals x, reals y) {
    sum_jagged_rows<diagonal_first>(n, njd, jdptr, ind, val, perm, x, [=](int k, double sum) { y(perm(k)) = sum; });
}

}  // namespace

void jadbld(int n, cints ia, cints ja, creals a, int& njd, ints jdptr, ints jao, reals ao, ints perm) {
    build<false>(n, ia, ja, a, njd, jdptr, jao, ao, perm);
}

void mjabld(int n, cints ia, cints ja, creals a, int& njd, ints jdptr, ints jao, reals ao, ints perm) {
    build<true>(n, ia, ja, a, njd, jdptr, jao, ao, perm);
}

void mja2pmj(int n, int njd, cints jdptr, cints jao, creals ao, int& nb, ints bp, ints rb, ints ijp, ints ja,
             reals a, int capacity, int fewest, int most) {
    if (n < 1) {
        nb = 0;
        bp(1) = rb(1) = ijp(1) = 1;
        return;
    }
    const auto length = [&](int k) { return jao(k); };  // of sorted row k: the index slots of the first diagonal

    // A block closes when it is long enough, and before or after the row that takes it beyond its share of the
    // entries, whichever comes closer.
    const int share = std::max(1, (jdptr(njd + 1) - 1) / nb);
    int blocks = 1, last = 1, rows = 1, entries = length(1), pointers = 1 + length(1);
    rb(1) = 1;
    while (last < n) {
        int next = 0;  // first row of the next block, when this one closes
        if (rows >= fewest && blocks < nb) {
            if (rows >= most) next = last + 1;
            else if (entries >= share)
                next = rows < 2 || entries - share <= length(last) + share - entries ? last + 1 : last;
        }
        if (next) {
            rb(++blocks) = last = next;
            rows = 1;
            entries = length(last);
            pointers += length(last);
        } else {
            ++last;
            ++rows;
            entries += length(last);
        }
    }
    rb(blocks + 1) = n + 1;
    nb = blocks;
    if (pointers + 1 >= capacity) fail_for_length("mja2pmj", "ijp", pointers + 1 - capacity);

    bp(1) = 1;
    int to = 1;
    for (int b = 1; b <= nb; ++b) {
        const int first = rb(b), diagonals = length(first);
        bp(b + 1) = bp(b) + diagonals;
        for (int j = 1; j <= diagonals; ++j) {
            ijp(bp(b) + j - 1) = to;
            const int end =
                std::min(rb(b + 1), jdptr(j + 1) - jdptr(j) + 1);  // behind the rows that reach diagonal j
            const int from = jdptr(j) + first - 1, count = end - first;
            std::copy_n(&jao(from), count, &ja(to));
            std::copy_n(&ao(from), count, &a(to));
            to += count;
        }
    }
    ijp(bp(nb + 1)) = to;
}

void jagged_product(int n, int njd, cints jdptr, cints ind, creals val, cints perm, creals x, reals y) {
    product<false>(n, njd, jdptr, ind, val, perm, x, y);
}

void modified_jagged_product(int n, int njd, cints jdptr, cints ind, creals val, cints perm, creals x, reals y) {
    product<true>(n, njd, jdptr, ind, val, perm, x, y);
}

void partitioned_jagged_product(int nb, cints bp, cints rb, cints ijp, cints ind, creals val, cints perm, creals x,
                                reals y) {
    for (int b = 1; b <= nb; ++b)
        product<true>(rb(b + 1) - rb(b), bp(b + 1) - bp(b), ijp.from(bp(b)), ind, val, perm.from(rb(b)), x, y);
}

}  // namespace torvenix
