/*
 * Computes products, format changes, levels and scalar measures for sparse matrices with indices
 * from 1. Rows or columns come in slots of fixed stride, with a start and a length, or with
 * pointers; fstcsr leads from the first layout to the last. Nothing is kept between calls, and
 * scratch arrays are local or come from the caller. alpha_aat transposes the pattern to find the
 * rows that meet row i, then multiplies them through spdotx, which relies on a mark array that is
 * zero between calls.
 */
#include "kx4/sparse/small_operators.h"

#include <algorithm>
#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/sparse/buckets.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

// Packing from left to right is possible because `to` cannot overtake the row being read while
// lengths stay within the stride. With stride 3 and lengths 2 and 1, row 2 moves from place 4 to
// place 3 and the pointers become 1, 3, 4.
void fstcsr(int n, int stride, ints lenptr, ints ja, reals a) {
    int to = 1;
    for (int i = 1; i <= n; ++i) {
        const int first = (i - 1) * stride + 1, end = first + lenptr(i);
        lenptr(i) = to;
        for (int p = first; p < end; ++p, ++to) {
            ja(to) = ja(p);
            a(to) = a(p);
        }
    }
    lenptr(n + 1) = to;
}

void fstmv(int stride, int n, creals x, reals y, creals a, cints ja, cints len) {
    for (int i = 1, first = 1; i <= n; ++i, first += stride) {
        double sum = 0;
        for (int p = first; p < first + len(i); ++p) sum += a(p) * x(ja(p));
        y(i) = sum;
    }
}

void fstmtv(int stride, int n, creals x, reals y, creals a, cints ja, cints len) {
    // Rows scatter into y below, so it starts at zero and must not share storage with x.
    for (int i = 1; i <= n; ++i) y(i) = 0;
    for (int i = 1, first = 1; i <= n; ++i, first += stride)
        for (int p = first; p < first + len(i); ++p) y(ja(p)) += x(i) * a(p);
}

double frbres(int n, int stride, creals mval, cints mind, cints mlen, creals av, cints aind, cints aptr) {
    Array<int> mark(n, 0), rows(n);  // mark(i): place of row i in the product column
    Array<double> product(n);
    double squares = 0;
    for (int j = 1, first = 1; j <= n; ++j, first += stride) {
        int stored = 0;
        for (int p = first; p < first + mlen(j); ++p)
            for (int q = aptr(mind(p)); q < aptr(mind(p) + 1); ++q) {
                int& place = mark(aind(q));
                if (place == 0) {
                    place = ++stored;
                    rows(stored) = aind(q);
                    product(stored) = 0;
                }
                product(place) += mval(p) * av(q);
            }
        for (int t = 1; t <= stored; ++t) {
            const double difference = (rows(t) == j ? 1 : 0) - product(t);
            squares += difference * difference;
            // Clearing just the rows touched leaves mark zero for the next column without a pass
            // over all n.
            mark(rows(t)) = 0;
        }
    }
    return std::sqrt(squares);
}

void lduapp(int n, cints ia, cints diag, cints ja, creals a, creals b, reals x) {
    for (int i = 1; i <= n; ++i) {
        double sum = 0;
        for (int p = diag(i) + 1; p < ia(i + 1); ++p) sum += a(p) * b(ja(p));
        x(i) = b(i) / a(diag(i)) + sum;
    }
    // Descending order leaves the x(ja(p)) of the smaller rows at their values from the first
    // pass, as the factor I + L needs.
    for (int i = n; i >= 1; --i) {
        double sum = 0;
        for (int p = ia(i); p < diag(i); ++p) sum += a(p) * x(ja(p));
        x(i) += sum;
    }
}

void dvmulz(int n, int m, creals x, creals y, reals z) {
    for (int i = 1; i <= m; ++i) z(i) = x(i) * y(i);
    for (int i = m + 1; i <= n; ++i) z(i) = 0;
}

void dsmv(int n, int m, cints ist, cints len, cints ind, creals val, creals x, reals y, int mode) {
    if (mode != inverse_diagonal_product && mode != plain_product) return;
    for (int i = 1; i <= n; ++i) {
        int p = ist(i);
        const int end = p + len(i);
        // p++ steps past the leading diagonal entry, so the loop adds just U; a plain product
        // takes the whole row.
        double sum = mode == inverse_diagonal_product ? x(i) / val(p++) : 0;
        for (; p < end; ++p) sum += val(p) * x(ind(p));
        y(i) = sum;
    }
    for (int i = n + 1; i <= m; ++i) y(i) = 0;
}

void dsmtv(int n, cints ist, cints len, cints ind, creals val, creals x, reals y, int mode) {
    if (mode != scaled_product && mode != plain_product) return;
    if (mode == plain_product)
        for (int i = 1; i <= n; ++i) y(i) = 0;
    // The scaled mode does not clear y: going down from row n, y(i) is assigned before the smaller
    // rows add to it.
    for (int i = n; i >= 1; --i) {
        int p = ist(i);
        const int end = p + len(i);
        double factor = x(i);
        if (mode == scaled_product) y(i) = factor /= val(p++);
        for (; p < end; ++p) y(ind(p)) += val(p) * factor;
    }
}

void lvlcss(int n, cints ia, cints ja, int& nlev, ints perm, ints levptr, ints lev) {
    for (int i = 1; i <= n; ++i) lev(i) = 1;
    nlev = 0;
    for (int i = 1; i <= n; ++i) {
        // With columns right of the diagonal, lev(i) depends on smaller rows alone and is final
        // here. If row 1 holds column 3 and row 3 holds column 4, four rows get the levels 1, 1,
        // 2, 3.
        for (int p = ia(i) + 1; p < ia(i + 1); ++p) lev(ja(p)) = std::max(lev(ja(p)), lev(i) + 1);
        nlev = std::max(nlev, lev(i));
    }
    list_by_key(n, nlev, lev, levptr, perm);
}

void trnexp(int n, cints ia, cints ja, creals a, ints iao, ints jao, reals ao, int& sym, int code) {
    if (code > 20) cscopy(n, ia, ja, a, 1, iao, jao, ao, 1);
    else trnsym(n, ia, ja, a, iao, jao, ao, sym);
    sym = 0;
}

void diagwt(int n, cints ia, cints ja, reals w) {
    for (int i = 1; i <= n; ++i)
        for (int p = ia(i); p < ia(i + 1); ++p) w(p) = ja(p) == i ? 10 : 1;
}

double alpha_ident(int n, cints ia, cints ja, creals a) {
    double trace = 0, squares = 0;
    for (int i = 1; i <= n; ++i)
        for (int p = ia(i); p < ia(i + 1); ++p) {
            if (ja(p) == i) trace += a(p);
            squares += a(p) * a(p);
        }
    if (squares == 0) stop_run("alpha_ident: zero matrix");
    // ||I - alpha A||^2 is n - 2 alpha trace + alpha^2 squares, which is smallest at this
    // quotient; for diag(2, 2) it is 4 / 8 = 0.5.
    return trace / squares;
}

double alpha_aat(int n, int m, cints ia, cints ja, creals a) {
    // Rows i and j have a product only when they share a column: the columns of row i lead to those rows.
    Array<int> iat(m + 1), jat(ia(n + 1) - 1), mark(m, 0), seen(n, 0), others(n);
    trnrecp(n, m, ia, ja, iat, jat);
    double trace = 0, squares = 0;
    for (int i = 1; i <= n; ++i) {
        const int length = ia(i + 1) - ia(i);
        int count = 0;
        for (int p = ia(i); p < ia(i + 1); ++p)
            for (int q = iat(ja(p)); q < iat(ja(p) + 1); ++q)
                if (const int j = jat(q); seen(j) != i) {
                    // Stamping with the row number spares clearing seen between rows, since row
                    // numbers differ and none is 0.
                    seen(j) = i;
                    others(++count) = j;
                }
        std::sort(others.begin(), others.begin() + count);
        for (int k = 1; k <= count; ++k) {
            const int j = others(k);
            const double product = spdotx(length, ja.from(ia(i)), a.from(ia(i)), ia(j + 1) - ia(j), ja.from(ia(j)),
                                          a.from(ia(j)), mark);
            if (j == i) trace += product;
            squares += product * product;
        }
    }
    return squares == 0 ? 0 : trace / squares;
}

double spdotx(int nx, cints xi, creals xv, int ny, cints yi, creals yv, ints mark) {
    for (int k = 1; k <= ny; ++k) mark(yi(k)) = k;
    double sum = 0;
    for (int k = 1; k <= nx; ++k)
        if (const int place = mark(xi(k)); place != 0) sum += xv(k) * yv(place);
    // Undoes the marks through yi, so the cost follows ny and alpha_aat can reuse one mark array
    // for its pairs.
    for (int k = 1; k <= ny; ++k) mark(yi(k)) = 0;
    return sum;
}

// Writes 2n - 1 entries and n + 1 pointers; n = 3 gives the pointers 1, 3, 5, 6, the last row
// having no neighbour on its right.
void bidpat(int n, ints ia, ints ja, reals a) {
    int to = 1;
    for (int i = 1; i <= n; ++i) {
        ia(i) = to;
        ja(to) = i;
        a(to++) = 1;
        if (i < n) {
            ja(to) = i + 1;
            a(to++) = 0.1;
        }
    }
    ia(n + 1) = to;
}

}  // namespace torvenix
