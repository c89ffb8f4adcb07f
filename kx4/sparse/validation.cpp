#include "kx4/sparse/validation.h"

#include "kx4/sparse/rows.h"

namespace torvenix {

int matrix_error(int n, cints ia, cints ja) { return matrix_error(n, n, ia, ja); }

int matrix_error(int n, int m, cints ia, cints ja) {
    constexpr int wrong_column = 1001, wrong_rows = 2001;
    if (n < 0 || ia.size() < std::int64_t{n} + 1 || ia(1) != 1) return wrong_rows;
    for (std::int64_t i = 1; i <= n; ++i)
        if (ia(i + 1) < ia(i)) return wrong_rows;
    const int entries = ia(std::int64_t{n} + 1) - 1;
    if (entries > ja.size()) return wrong_rows;
    int wrong = 0;
    for (int k = 1; k <= entries; ++k) wrong |= (ja(k) < 1) | (ja(k) > m);
    return wrong ? wrong_column : 0;
}

namespace {

/// The first row that holds a column twice; n + 1 when there is none.
int first_repeat(int n, cints ia, cints ja) {
    Array<int> last_row;  // that holds a column
    for (int i = 1; i <= n; ++i) {
        const int end = ia(i + 1);
        int k = ia(i) + 1;
        while (k < end && ja(k - 1) < ja(k)) ++k;
        if (k >= end) continue;  // a sorted row shows by itself that it has no repeats

        if (last_row.empty()) last_row = Array<int>(column_range(n, ia, ja), 0);
        for (k = ia(i); k < end; ++k) {
            if (last_row(ja(k)) == i) return i;
            last_row(ja(k)) = i;
        }
    }
    return n + 1;
}

}  // namespace

void add_duplicates(int n, Array<int>& ia, Array<int>& ja, Array<double>& a) {
    if (rows_ascend(n, ia, ja)) return;
    const int first = first_repeat(n, ia, ja);
    if (first > n) return;
    const int entries = merge_repeated(n, ia, ja, a, Repeated::add, first);
    ja.resize(entries);
    a.resize(entries);
}

}  // namespace torvenix
