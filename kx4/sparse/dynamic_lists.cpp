#include "kx4/sparse/dynamic_lists.h"

#include <algorithm>
#include <cassert>

#include "kx4/common/errors.h"
#include "kx4/common/growth.h"
#include "kx4/sparse/list_pool.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

namespace {

/// Lengthens the index pool, and the value pool with it, to at least `target` places.
void reach(std::int64_t target, int& size, Array<int>& ind, Array<double>* val) {
    if (size >= target) return;
    const std::int64_t old = size, increment = target - old;
    size = static_cast<int>(realloci(ind, old, increment));
    if (val) reallocr(*val, old, increment);
}

/// All places free. The array is a new one, because fresh zero pages cost nothing until they are used.
void clear(int size, Array<int>& ind) {
    ind.release();
    ind = allocated<int>("cs2ds2", size, 0);
    ind(size) = 1;
}

void load(int n, cints ia, cints ja, creals a, bool by_columns, ints cstart, Array<int>& cind, ints clen,
          Array<double>& cval, int& csize, ints rstart, Array<int>& rind, ints rlen, int& rsize, int& rhwm,
          int& chwm, int gap) {
    const std::int64_t end = ia(n + 1);
    const std::int64_t target = std::max(3 * end - 1, end + std::int64_t{n} * gap);
    reach(target, rsize, rind, nullptr);
    reach(target, csize, cind, &cval);
    clear(rsize, rind);
    clear(csize, cind);

    rstart(1) = 1;
    for (int i = 1; i <= n; ++i) {
        rlen(i) = ia(i + 1) - ia(i);
        for (int k = 0; k < rlen(i); ++k) rind(rstart(i) + k) = ja(ia(i) + k);
        rstart(i + 1) = rstart(i) + rlen(i) + gap - 1;
    }
    rhwm = rstart(n + 1) - 1;

    cstart(1) = 1;
    if (by_columns) {
        for (int j = 1; j <= n; ++j) clen(j) = 0;
        for (int p = 1; p < end; ++p) ++clen(ja(p));
        for (int j = 1; j <= n; ++j) {
            cstart(j + 1) = cstart(j) + clen(j) + gap;
            clen(j) = 0;
        }
        for (int i = 1; i <= n; ++i)
            for (int p = ia(i); p < ia(i + 1); ++p) {
                const int j = ja(p), to = cstart(j) + clen(j)++;
                cind(to) = i;
                cval(to) = a(p);
            }
    } else {
        for (int i = 1; i <= n; ++i) {
            clen(i) = rlen(i);
            for (int k = 0; k < clen(i); ++k) {
                cind(cstart(i) + k) = ja(ia(i) + k);
                cval(cstart(i) + k) = a(ia(i) + k);
            }
            cstart(i + 1) = cstart(i) + clen(i) + gap - 1;
        }
    }
    chwm = cstart(n + 1) - 1;
}

}  // namespace

void cs2ds2(int n, cints ia, cints ja, creals a, ints cstart, Array<int>& cind, ints clen, Array<double>& cval,
            int& csize, ints rstart, Array<int>& rind, ints rlen, int& rsize, int& rhwm, int& chwm, int gap,
            int& stat) {
    load(n, ia, ja, a, true, cstart, cind, clen, cval, csize, rstart, rind, rlen, rsize, rhwm, chwm, gap);
    stat = 0;
}

void cs2ds2s(int n, cints ia, cints ja, creals a, ints cstart, Array<int>& cind, ints clen, Array<double>& cval,
             int& csize, ints rstart, Array<int>& rind, ints rlen, int& rsize, int& rhwm, int& chwm, int gap,
             int& stat) {
    load(n, ia, ja, a, false, cstart, cind, clen, cval, csize, rstart, rind, rlen, rsize, rhwm, chwm, gap);
    stat = 0;
}

void csr2dsc3(int n, cints ia, cints ja, ints cstart, Array<int>& cind, Array<double>& cval, int& csize,
              ints rstart, Array<int>& rind, int& rsize) {
    reach(ia(n + 1), rsize, rind, nullptr);
    reach(ia(n + 1), csize, cind, &cval);
    rsize = csize = ia(n + 1);
    for (int p = 1; p <= csize; ++p) cval(p) = 0;

    Array<int> next = allocated<int>("csr2dsc3", n + 1, 0);
    int to = 1;
    for (int i = 1; i <= n; ++i) {
        rstart(i) = to;
        for (int p = ia(i); p < ia(i + 1); ++p)
            if (ja(p) >= i) {
                rind(to++) = ja(p);
                ++next(ja(p));
            }
    }
    cstart(1) = 1;
    for (int j = 1; j <= n; ++j) {
        cstart(j + 1) = cstart(j) + next(j);
        next(j) = cstart(j) + 1;
        cind(cstart(j)) = j;
        cval(cstart(j)) = 1;
    }
    for (int i = 1; i <= n; ++i)
        for (int p = ia(i); p < ia(i + 1); ++p)
            if (ja(p) > i) cind(next(ja(p))++) = i;
}

void dspcmp(int n, ints start, ints ind, ints len, reals val, int size, int base, int& hwm, int k, int& spare) {
    ListPool<true>{start, len, ind, val, size, hwm}.compact(n, base, n - k, spare);
}

void dspcmpi(int n, ints start, ints ind, ints len, int size, int base, int& hwm, int& spare) {
    ListPool<false>{start, len, ind, {}, size, hwm}.compact(n, base, n, spare);
}

void ds2csr2(int n, cints start, cints len, cints ind, creals val, ints ia, ints ja, reals a) {
    ia(1) = 1;
    for (int i = 1; i <= n; ++i) {
        for (int k = 0; k < len(i); ++k) {
            ja(ia(i) + k) = ind(start(i) + k);
            a(ia(i) + k) = val(start(i) + k);
        }
        ia(i + 1) = ia(i) + len(i);
    }
}

void ds2csr1(int n, cints start, cints len, ints ind, creals val, ints ia, ints ja, reals a) {
    ds2csr2(n, start, len, ind, val, ia, ja, a);
    for (int i = 1; i <= n; ++i)
        for (int k = 0; k < len(i); ++k) ind(start(i) + k) = 0;
}

void ds2csr3(int n, cints start, creals pvt, cints ind, cints len, creals val, ints ia, ints ja, reals a, int flag,
             cints col) {
    ds2csr2(n, start, len, ind, val, ia, ja, a);
    if (flag != 0) return;
    srtcsr(n, ia, ja, a);
    for (int i = 1; i <= n; ++i)
        for (int p = ia(i); p < ia(i + 1); ++p)
            if (ja(p) == col(i)) a(p) = pvt(i);
}

void ainvfc(int n, cints start, creals pvt, cints ind, cints len, creals val, ints ia, ints ja, reals a, int flag) {
    ds2csr2(n, start, len, ind, val, ia, ja, a);
    if (flag != 0) return;
    srtcsr(n, ia, ja, a);
    for (int i = 1; i <= n; ++i) {
        assert(len(i) > 0);  // the entry would be that of the row before
        a(ia(i + 1) - 1) = pvt(i);
    }
}

void dsschur(int n, int k, cints start, cints len, cints ind, creals val, ints ia, ints ja, reals a) {
    int to = 1;
    ia(1) = to;
    for (int i = k + 1; i <= n; ++i) {
        for (int p = start(i); p < start(i) + len(i); ++p)
            if (ind(p) > k) {
                ja(to) = ind(p) - k;
                a(to++) = val(p);
            }
        ia(i - k + 1) = to;
    }
}

void elmrev(int n, cints it, cints is, creals s, reals x) {
    for (int t = n; t >= 1; --t) x(it(t)) += s(t) * x(is(t));
}

}  // namespace torvenix
