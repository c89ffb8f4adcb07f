#include "kx4/ainv/factor_storage.h"

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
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

bool is_known(listroom kind) { return kind >= room_for_one && kind <= room_in_shares; }

/// One of the two structures of a factor, and how its lists are to lie.
struct Layout {
    int n;
    cints ia, ja;
    dspool& pool;
    listroom kind;
    int extra;
    bool of_columns;

    /// The places that the pattern may ask for.
    std::int64_t demand() const { return std::int64_t{extra} * n + ia(n + 1) - 1; }
    bool too_short() const { return kind == room_by_pattern && demand() >= pool.size - 1; }

    /// By pattern, a column has room for the entries of row i up to the diagonal, a row for those from there on.
    int room(int i) const {
        if (kind == room_for_one) return 1;
        if (kind == room_in_shares) return std::max(pool.size / 3 / n, 1);
        const int first = ia(i), end = ia(i + 1);
        int diagonal = first;
        while (diagonal < end && ja(diagonal) != i) ++diagonal;
        if (diagonal == end) return std::max(end - first + extra, 1);
        return (of_columns ? diagonal - first + 1 : end - diagonal) + extra;
    }

    /// Gives every list its start; false when they do not fit.
    bool place_lists() const {
        if (!is_known(kind)) return pool.hwm < pool.size - 1;
        pool.start.resize(n);
        pool.len.resize(n);
        pool.hwm = 0;
        std::int64_t next = 1;
        for (int i = 1; i <= n; ++i) {
            if (next >= pool.size - 1) return false;
            pool.start(i) = pool.hwm = static_cast<int>(next);
            next += room(i);
        }
        return true;
    }

    /// Puts the single entry index(i), or i when there are no indices, into list i of a free pool.
    void load(cints index = {}) const {
        pool.ind(pool.size) = 1;
        if (!is_known(kind)) return;
        for (int i = 1; i <= n; ++i) {
            pool.len(i) = 1;
            pool.ind(pool.start(i)) = index.empty() ? i : index(i);
            if (of_columns) pool.val(pool.start(i)) = 1;
        }
    }

    /// The whole set-up in a pool that may be lengthened.
    void start_growing(bool clean, cints index) const {
        if (too_short()) renew(pool, demand() + ia(n + 1) - 1, of_columns);
        else if (!clean) renew(pool, pool.size, of_columns);
        if (!place_lists()) stop_run("internal error");
        load(index);
    }

    /// The whole set-up in a pool that keeps its size; false when that is too small.
    bool start_fixed() const {
        if (pool.size < 1 || !place_lists()) return false;
        renew(pool, pool.size, of_columns);
        load();
        return true;
    }
};

void start_factor(int n, cints ia, cints ja, dsfactor& factor, listroom rows, listroom columns, int extra,
                  bool clean, cints perm = {}, cints invp = {}) {
    if (n < 1) return;
    Layout{n, ia, ja, factor.columns, columns, extra, true}.start_growing(clean, perm);
    Layout{n, ia, ja, factor.rows, rows, extra, false}.start_growing(clean, invp);
}

/// With `wary`, a pool that could not hold the whole pattern is refused.
poolstatus start_fixed_factor(int n, cints ia, cints ja, dsfactor& factor, listroom rows, listroom columns,
                              int extra, bool wary) {
    if (n < 1) return room_found;
    const auto start = [&](dspool& pool, listroom kind, bool of_columns) {
        const Layout layout{n, ia, ja, pool, is_known(kind) ? kind : room_by_pattern, extra, of_columns};
        return !(wary && layout.too_short()) && layout.start_fixed();
    };
    if (!start(factor.columns, columns, true)) return column_pool_full;
    return start(factor.rows, rows, false) ? room_found : row_pool_full;
}

/// Arrays of exactly the size of the columns.
void provide_for(int n, const dspool& columns, Array<int>& ptr, Array<int>& ind, Array<double>& val) {
    int entries = 0;
    for (int j = 1; j <= n; ++j) entries += columns.len(j);
    ptr = Array<int>(n + 1);
    ind = Array<int>(entries);
    val = Array<double>(entries);
}

}  // namespace

void ainvini1(int n, cints ia, cints ja, dsfactor& factor, listroom rows, listroom columns, int extra) try {
    start_factor(n, ia, ja, factor, rows, columns, extra, false);
} catch (const std::bad_alloc&) { fail_for_space("ainvini1"); }

void ainvini2(int n, cints ia, cints ja, dsfactor& factor, listroom rows, listroom columns, int extra) try {
    start_factor(n, ia, ja, factor, rows, columns, extra, true);
} catch (const std::bad_alloc&) {
    fail("ainvini1", " missing space to store the preconditioner", 1603, "TORVENIX");
}

void ainvini3(int n, cints ia, cints ja, dsfactor& factor, listroom rows, listroom columns, int extra,
              cints perm) try {
    Array<int> invp = allocated<int>("ainvini3", std::max(n, 0));
    invprm(n, perm, invp);
    start_factor(n, ia, ja, factor, rows, columns, extra, false, perm, invp);
} catch (const std::bad_alloc&) { fail_for_space("ainvini3"); }

poolstatus aidyset(int n, cints ia, cints ja, dsfactor& factor, listroom rows, listroom columns, int extra) {
    return start_fixed_factor(n, ia, ja, factor, rows, columns, extra, true);
}

void aidyini(int n, cints ia, cints ja, dsfactor& factor, listroom rows, listroom columns, int extra) {
    if (start_fixed_factor(n, ia, ja, factor, rows, columns, extra, false) != room_found)
        stop_run("internal ERROR");
}

void take_columns(int n, dspool& columns, bool sorted, Array<int>& ptr, Array<int>& ind, Array<double>& val) {
    provide_for(n, columns, ptr, ind, val);
    ds2csr1(n, columns.start, columns.len, columns.ind, columns.val, ptr, ind, val);
    if (sorted) srtcsr(n, ptr, ind, val);
}

void copy_columns(int n, const dspool& columns, int diagonal_status, creals diagonal, Array<int>& ptr,
                  Array<int>& ind, Array<double>& val) {
    provide_for(n, columns, ptr, ind, val);
    Array<int> own_row(n);
    iseqs(n, 0, own_row);
    ds2csr3(n, columns.start, diagonal, columns.ind, columns.len, columns.val, ptr, ind, val, diagonal_status,
            own_row);
}

}  // namespace torvenix
