/*
 * Generates three families of banded test matrices as unsorted coordinate entries. Each generator
 * first checks its arguments and returns with a nonzero ierr before any entry is written. After
 * that it appends entries through an EntryList, which relies on the count checked beforehand.
 */
#include "kx4/testgen/coordinate_matrices.h"

#include <algorithm>
#include <cstdint>
#include <initializer_list>

namespace torvenix {

namespace {

constexpr int corner = 10;  // side of the triangles

// Views of the caller's arrays, filled from position 1. add does not test for room, so the entry
// count must be compared with nn first.
struct EntryList {
    ints row, col;
    reals a;
    int count = 0;

    void add(int i, int j, double value) {
        row(++count) = i;
        col(count) = j;
        a(count) = value;
    }
    /// `length` equal entries down a diagonal from (i, j).
    void add_diagonal(int i, int j, int length, double value) {
        for (int k = 0; k < length; ++k) add(i + k, j + k, value);
    }
};

/// The number of the first condition that fails; 0 when all hold.
int first_violated(std::initializer_list<bool> conditions) {
    // Conditions true, false, false give 2, so their order in the list fixes the error codes.
    const auto failed = std::ranges::find(conditions, false);
    return failed == conditions.end() ? 0 : static_cast<int>(failed - conditions.begin()) + 1;
}

/// The status of a square generator; nz is set once the order and the distance are sound.
int check_square(bool sound_order, bool sound_distance, std::int64_t entries, int nn, int& nz) {
    // nz is also set when only the room is too small, which tells the caller how much is needed.
    if (sound_order && sound_distance) nz = saturated(entries);
    return first_violated({sound_order, sound_distance, entries <= nn});
}

}  // namespace

void zlrect(int m, int n, int q, int index, double alpha, int nn, int& nz, reals a, ints col, ints row, int& ierr) {
    constexpr int most = 9000000;
    // All conditions are evaluated even if the first fails, so these are computed in 64 bits. The
    // count is index entries in each row plus two triangles of 55.
    const std::int64_t beyond_q = std::int64_t{n} - q, entries = std::int64_t{m} * index + corner * (corner + 1);
    ierr = first_violated({22 <= n && n <= most, n <= m && m <= most, q >= 11 && beyond_q >= 11,
                           index >= 1 && beyond_q - index >= 9, entries <= nn && nn <= most, alpha > 0});
    if (ierr != 0) return;

    EntryList list{row, col, a};
    // The rows top + 1..top + rows: band l holds (-1)^l l scale times weight(i).
    const auto add_bands = [&](int top, int rows, double diagonal, double scale, auto weight) {
        for (int i = 1; i <= rows; ++i) list.add(top + i, i, diagonal);
        // Columns wrap around after n: with n = 22, q = 11 and l = 1, row 1 has column 12 and row
        // 12 has column 1.
        for (int l = 1; l < index; ++l)
            for (int i = 1; i <= rows; ++i)
                list.add(top + i, (q + l + i - 2) % n + 1, scale * (l % 2 == 1 ? -l : l) * weight(i));
    };
    add_bands(0, n, 1, 1, [](int i) { return i; });
    // In row i the triangle starts at column n - 10 + i and the last band is at q + index + i - 2;
    // the fourth condition keeps them apart.
    for (int i = 1; i <= corner; ++i)
        for (int j = 1; j <= corner + 1 - i; ++j) list.add(i, n - corner + i + j - 1, alpha * j);

    const double reciprocal = 1 / alpha;
    double scale = reciprocal;
    // The scale alternates between 1 / alpha and alpha. For alpha = 2 the diagonal is 0.5 * 2 = 1
    // in block 2 and 2 * 3 = 6 in block 3. The last block may be shorter than n.
    for (int top = n, block = 2; top < m; top += n, ++block, scale = 1 / scale)
        add_bands(top, std::min(m - top, n), scale * block, scale, [block](int i) { return i * block + 1; });
    for (int i = 1; i <= corner; ++i)
        for (int j = 1; j <= i; ++j) list.add(n - corner + i, j, reciprocal * (i - j + 1));
    nz = list.count;
}

void zlcycd(reals a, ints row, ints col, int n, int& nz, int q, int nn, int& ierr) {
    const std::int64_t order = n;
    // Four entries in each row plus a triangle of 55. The bound n - 13 keeps the third band, at
    // distance q + 2, clear of the triangle, which starts at distance n - 10.
    ierr = check_square(n >= 14, 1 <= q && q <= order - 13, 4 * order + corner * (corner + 1) / 2, nn, nz);
    if (ierr != 0) return;

    EntryList list{row, col, a};
    const auto value = [](int band, int i) { return band == 0 ? i + 1 : band == 1 ? -i : 16; };
    list.add_diagonal(1, 1, n, 1);
    for (int band = 0; band < 3; ++band)
        for (int i = 1; i <= n - q - band; ++i) list.add(i, i + q + band, value(band, i));
    for (int d = 1; d <= corner; ++d) list.add_diagonal(1, n - corner + d, corner + 1 - d, 100 * d);
    for (int band = 0; band < 3; ++band)  // they go on from the left edge
        for (int i = n - q - band + 1; i <= n; ++i) list.add(i, i + q + band - n, value(band, i));
}

void zlband5(int n, int q, int& nz, ints row, ints col, reals a, int nn, int& ierr) {
    // The diagonal has n entries and the pairs 2 (n - 1) and 2 (n - q): for n = 5 and q = 2, 5 + 8
    // + 6 = 19. From q = 2 on the pairs do not coincide.
    ierr = check_square(n >= 3, 2 <= q && q < n, 5 * std::int64_t{n} - 2 * std::int64_t{q} - 2, nn, nz);
    if (ierr != 0) return;

    EntryList list{row, col, a};
    list.add_diagonal(1, 1, n, 4);
    for (const int distance : {1, q}) {
        list.add_diagonal(1 + distance, 1, n - distance, -1);
        list.add_diagonal(1, 1 + distance, n - distance, -1);
    }
}

}  // namespace torvenix
