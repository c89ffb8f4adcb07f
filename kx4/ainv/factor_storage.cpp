#include "kx4/ainv/factor_storage.h"

#include "kx4/common/errors.h"
#include "kx4/platform/channels.h"
#include "kx4/platform/process.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

namespace {

/// A pool of the asked size. Pages that nobody has touched are free places already, and cost nothing.
void renew(dspool& pool, std::int64_t size, bool with_values) {
    if (size >= std::numeric_limits<int>::max()) throw std::bad_alloc();
    pool.size = static_cast<int>(size);
    pool.ind.release();
    pool.ind = Array<int>(size, 0);
    if (!with_values || pool.val.size() == size) return;
    pool.val.release();
    pool.val = Array<double>(size);
}

/// Lays the lists out and puts index i into list i. By pattern, a list has room for the entries of row i up to the
/// diagonal or from there on.
void load(int n, cints ia, cints ja, dspool& pool, listroom kind, int extra, bool up_to_diagonal) {
    const int share = std::max(pool.size / 3 / std::max(n, 1), 1);
    const auto room = [&](int i) {
        if (kind == room_for_one) return 1;
        if (kind == room_in_shares) return share;
        const int first = ia(i), end = ia(i + 1);
        int diagonal = first;
        while (diagonal < end && ja(diagonal) != i) ++diagonal;
        if (diagonal == end) return end - first + extra;
        return (up_to_diagonal ? diagonal - first + 1 : end - diagonal) + extra;
    };

    pool.start.resize(n);
    pool.len.resize(n);
    pool.hwm = 0;
    std::int64_t next = 1;
    for (int i = 1; i <= n; ++i) {
        if (next >= pool.size - 1) {
            write_line(0, "internal error");
            end_process();
        }
        pool.start(i) = pool.hwm = static_cast<int>(next);
        next += room(i);
    }
    pool.ind(pool.size) = 1;
    for (int i = 1; i <= n; ++i) {
        pool.len(i) = 1;
        pool.ind(pool.start(i)) = i;
    }
}

void start_factor(int n, cints ia, cints ja, dsfactor& factor, listroom rows, listroom columns, int extra,
                  bool clean) {
    const std::int64_t entries = ia(n + 1) - 1, extras = std::int64_t{extra} * n;
    const auto provide = [&](dspool& pool, listroom room, bool with_values) {
        const bool too_short = room == room_by_pattern && extras + entries >= pool.size - 1;
        if (too_short || !clean) renew(pool, too_short ? extras + 2 * entries : pool.size, with_values);
    };
    provide(factor.columns, columns, true);
    provide(factor.rows, rows, false);
    load(n, ia, ja, factor.columns, columns, extra, true);
    load(n, ia, ja, factor.rows, rows, extra, false);
    for (int i = 1; i <= n; ++i) factor.columns.val(factor.columns.start(i)) = 1;
}

}  // namespace

void ainvini1(int n, cints ia, cints ja, dsfactor& factor, listroom rows, listroom columns, int extra) try {
    start_factor(n, ia, ja, factor, rows, columns, extra, false);
} catch (const std::bad_alloc&) { fail("ainvini1", " missing space to store the preconditioner", 1603); }

void ainvini2(int n, cints ia, cints ja, dsfactor& factor, listroom rows, listroom columns, int extra) try {
    start_factor(n, ia, ja, factor, rows, columns, extra, true);
} catch (const std::bad_alloc&) {
    fail("ainvini1", " missing space to store the preconditioner", 1603, "TORVENIX");
}

void take_columns(int n, dspool& columns, bool sorted, Array<int>& ptr, Array<int>& ind, Array<double>& val) {
    int entries = 0;
    for (int j = 1; j <= n; ++j) entries += columns.len(j);
    ptr = Array<int>(n + 1);
    ind = Array<int>(entries);
    val = Array<double>(entries);
    ds2csr1(n, columns.start, columns.len, columns.ind, columns.val, ptr, ind, val);
    if (sorted) srtcsr(n, ptr, ind, val);
}

}  // namespace torvenix
