/*
 * Works on arrays numbered from 1, with row i of a matrix at positions ia(i)..ia(i+1)-1. The
 * functions are largely independent and keep no state between calls. Two helpers are shared:
 * dominance rates the diagonals for both directions of ddomst, and drop_from_list compacts a list
 * for the dsdrop variants, which differ only in the callback that receives a dropped entry.
 * patlow1 and rmdiag2 hand their test to filter_columns, which may write over its own input.
 */
#include "kx4/sparse/row_kernels.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "kx4/common/errors.h"
#include "kx4/common/sorts.h"
#include "kx4/sparse/row_filter.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

void ixaxpy(int nz, double alpha, creals x, cints ind, reals y) {
    // With alpha 0 neither x nor ind is read, so a NaN in x does not reach y.
    if (alpha == 0) return;
    for (int i = 1; i <= nz; ++i) y(ind(i)) += alpha * x(i);
}

double ixdot(int nz, creals x, cints ind, creals y) {
    double sum = 0;
    for (int i = 1; i <= nz; ++i) sum += x(i) * y(ind(i));
    return sum;
}

void ixgat(int nz, creals y, reals x, cints ind) {
    for (int i = 1; i <= nz; ++i) x(i) = y(ind(i));
}

void ixgatz(int nz, reals y, reals x, cints ind) {
    for (int i = 1; i <= nz; ++i) {
        // Indices must be distinct: a repeated one would read the 0 written on its first visit.
        x(i) = y(ind(i));
        y(ind(i)) = 0;
    }
}

void ixrot(int nz, reals x, cints ind, reals y, double c, double s) {
    if (c == 1 && s == 0) return;
    for (int i = 1; i <= nz; ++i) {
        // Both old values are needed for both results, so they are saved before either is
        // overwritten.
        const double t = x(i), u = y(ind(i));
        x(i) = c * t + s * u;
        y(ind(i)) = c * u - s * t;
    }
}

void ixsct(int nz, creals x, cints ind, reals y) {
    for (int i = 1; i <= nz; ++i) y(ind(i)) = x(i);
}

void csrlen(int n, cints ia, ints len) {
    for (int i = 1; i <= n; ++i) len(i) = ia(i + 1) - ia(i);
}

// For ia = 1, 3, 4 the result is ir = 1, 1, 2.
void entry_rows(int n, cints ia, ints ir) {
    for (int i = n, k = ia(n + 1) - 1; i >= 1; --i)  // from the end: row i never reaches the pointers before ia(i)
        for (const int first = ia(i); k >= first; --k) ir(k) = i;
}

void patlow1(int n, ints ia, ints ja) {
    // The empty value arrays are never read, since filter_rows touches a only when there is an
    // output for it.
    filter_columns(n, ia, ja, {}, ia, ja, {}, [](int i, int j) { return j <= i; });
}

void patlow2(int n, cints ia, cints ja, ints iao, ints jao) {
    int next = 1;
    iao(1) = 1;
    for (int i = 1; i <= n; ++i) {
        // Stops at the first column right of the diagonal; in an unsorted row, later entries that
        // belong to the lower part would be lost.
        for (int k = ia(i); k < ia(i + 1) && ja(k) <= i; ++k) jao(next++) = ja(k);
        iao(i + 1) = next;
    }
}

void rmdiag1(int n, ints ia, ints ja) { rmdiag3(n, ia, ja, ia, ja); }

void rmdiag2(int n, cints ia, cints ja, creals a, ints iao, ints jao, reals ao) {
    // For n < 1 the output stays untouched, iao(1) included.
    if (n >= 1) filter_columns(n, ia, ja, a, iao, jao, ao, [](int i, int j) { return j != i; });
}

void negmark(int n, cints ia, ints ja, creals a) {
    // One test covers both reasons, so a negative diagonal entry is flipped once and not back
    // again. Columns must come in unmarked.
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (a(k) < 0 || ja(k) == i) ja(k) = -ja(k);
}

void negunmk(int n, cints ia, ints ja) {
    for (int k = 1; k < ia(n + 1); ++k) ja(k) = std::abs(ja(k));
}

void atxlist(cints ia, cints ja, creals a, int m, cints list, creals x, reals y) {
    for (int t = 1; t <= m; ++t)
        for (int k = ia(list(t)); k < ia(list(t) + 1); ++k) y(ja(k)) += x(t) * a(k);
}

// Entries after idiag(i) must be those to scale; the diagonal itself is unchanged, and a row that
// ends with it is left alone.
void udmul(int n, cints idiag, cints ia, reals a) {
    for (int i = 1; i <= n; ++i)
        for (int k = idiag(i) + 1; k < ia(i + 1); ++k) a(k) *= a(idiag(i));
}

void cdivd(int n, cints st, cints en, cints ja, reals a, creals d) {
    for (int i = 1; i <= n; ++i)
        for (int k = st(i); k < en(i); ++k) a(k) /= d(ja(k));
}

void csdcr(int n, cints ia, cints ja, creals a, ints iao, ints jao, reals ao, int& cnt, double& fnorm) {
    int next = 1;
    double squares = 0;
    iao(1) = 1;
    cnt = 0;
    for (int i = 1; i <= n; ++i) {
        int diagonal = 0;
        double dropped = 0;
        for (int k = ia(i); k < ia(i + 1); ++k) {
            if (ja(k) != i && a(k) >= 0) {
                // Stored zeros off the diagonal vanish too, but are not counted.
                if (a(k) == 0) continue;
                dropped += a(k);
                squares += a(k) * a(k);
                ++cnt;
                continue;
            }
            if (ja(k) == i) diagonal = next;
            jao(next) = ja(k);
            ao(next++) = a(k);
        }
        // Output places begin at 1, so 0 means that the row stored no diagonal and has nowhere to
        // put the dropped sum.
        if (!diagonal) fail("csdcr", " diagonal elements assumed", 1032);
        ao(diagonal) += dropped;
        // The next pass still reads ia(i + 1) as its start, so iao must not be the same array as
        // ia.
        iao(i + 1) = next;
    }
    fnorm = std::sqrt(squares);
}

void jacrot2(double a11, double a12, double a22, double& d1, double& d2, double& c, double& s) {
    const double theta = (a22 - a11) / (2 * a12);  // infinite for a diagonal block, which then stays as it is
    double t = 1 / (std::abs(theta) + std::sqrt(theta * theta + 1));
    // t is the tangent of the angle, and its magnitude is at most 1, which picks the smaller of
    // the two possible rotations. For a11 = a22 = 2 and a12 = 1, theta is 0 and t is -1, so d1 = 1
    // and d2 = 3.
    if (theta >= 0) t = -t;
    c = 1 / std::sqrt(t * t + 1);
    s = t * c;
    d1 = a11 + t * a12;
    d2 = a22 - t * a12;
}

/// Compares diagonals with the sums of the magnitudes beside them.
static void dominance(int n, creals diagonal, creals rest, int& dominant, int& equal, double& ratio,
                      double& other_ratio) {
    double rest1 = 0, diagonal1 = 0, rest2 = 0, diagonal2 = 0;
    dominant = equal = 0;
    for (int i = 1; i <= n; ++i) {
        if (rest(i) < diagonal(i)) {
            ++dominant;
            rest1 += rest(i);
            diagonal1 += diagonal(i);
        } else {
            equal += rest(i) == diagonal(i);
            rest2 += rest(i);
            diagonal2 += diagonal(i);
        }
    }
    // Without any rest the sum of the diagonals itself is returned, which avoids a division by 0.
    // Diagonals 3 and 4 with rests 1 and 1 give 7 / 2 = 3.5.
    ratio = rest1 == 0 ? diagonal1 : diagonal1 / rest1;
    other_ratio = rest2 == 0 ? diagonal2 : diagonal2 / rest2;
}

void ddomst(int n, cints ia, cints ja, creals a, int& ncd, int& nce, double& rcd, double& rcn, int& nrd, int& nre,
            double& rrd, double& rrn) {
    auto column_rest = allocated("ddomst", n, 0.0);
    auto row_rest = allocated("ddomst", n, 0.0);
    auto diagonal = allocated("ddomst", n, 0.0);
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) {
            // One pass over the rows serves both directions: each off-diagonal magnitude goes to
            // the sum of its row and to that of its column.
            const double size = std::abs(a(k));
            if (ja(k) == i) diagonal(i) = size;
            else {
                row_rest(i) += size;
                column_rest(ja(k)) += size;
            }
        }
    dominance(n, diagonal, column_rest, ncd, nce, rcd, rcn);
    dominance(n, diagonal, row_rest, nrd, nre, rrd, rrn);
}

/// The dropping of dsdrop; tells on_drop(index, value).
template <class Drop>
static void drop_from_list(int i, cints start, ints len, ints ind, reals val, double tol, Drop on_drop) {
    // next never overtakes k, so entries can slide forward in place, and on_drop gets an entry
    // before its slot is reused.
    const int first = start(i), end = first + len(i);
    int next = first;
    for (int k = first; k < end; ++k) {
        if (ind(k) != i && std::abs(val(k)) < tol) {
            on_drop(ind(k), val(k));
            continue;
        }
        ind(next) = ind(k);
        val(next++) = val(k);
    }
    // The list keeps its start and only gets shorter. The freed slots get index 0, while their
    // values stay as they were.
    len(i) = next - first;
    while (next < end) ind(next++) = 0;
}

void dsdrop(int, int i, cints start, ints len, ints ind, reals val, double tol) {
    drop_from_list(i, start, len, ind, val, tol, [](int, double) {});
}

void dsdrops(int, int i, cints start, ints len, ints ind, reals val, double tol, reals w) {
    drop_from_list(i, start, len, ind, val, tol, [=](int j, double v) { w(j) += v * v; });
}

void dsdropn(int, int i, cints start, ints len, ints ind, reals val, double tol, cints dpos) {
    drop_from_list(i, start, len, ind, val, tol, [=](int j, double v) {
        // A diagonal of 3 and a dropped 4 give 5; the sign of the old diagonal is lost. j is never
        // i, so the entry changed here is the diagonal of another list.
        double& diagonal = val(dpos(j));
        diagonal = std::sqrt(diagonal * diagonal + v * v);
    });
}

void dsdropc(int, int i, cints start, ints len, ints ind, reals val, cints cstart, ints clen, ints cind,
             double tol) {
    drop_from_list(i, start, len, ind, val, tol, [=](int j, double) {
        const int last = cstart(j) + clen(j) - 1;
        for (int k = cstart(j); k <= last; ++k) {
            if (cind(k) != i) continue;
            // The last entry fills the gap, so list j loses its order. The search must end here
            // because last no longer matches clen(j).
            cind(k) = cind(last);
            --clen(j);
            break;
        }
    });
}

void grpnbcnt(int n, int ngrp, cints gst, cints gmem, cints ia, cints ja, ints cnt) {
    Array<int> counted_for(std::max(n, ngrp), 0);  // the last group that a column was counted for
    for (int g = 1; g <= ngrp; ++g) {
        cnt(g) = 0;
        for (int t = gst(g); t < gst(g + 1); ++t) {
            const int row = std::abs(gmem(t));
            for (int k = ia(row); k < ia(row + 1); ++k) {
                const int j = std::abs(ja(k));
                // Storing the group number instead of a flag spares clearing the array between
                // groups; 0 matches no group.
                if (j == g || counted_for(j) == g) continue;
                counted_for(j) = g;
                ++cnt(g);
            }
        }
    }
}

void edgadj(int ne, cints epos, cints ends, int nv, ints vst, ints adj) {
    // One edge joining vertices 1 and 2 gives lengths 2 and 2, vst = 1, 3, 5 and adj = 2, 1, 1, 2.
    Array<int> next(nv, 1);  // list lengths, the vertex itself included; then the next free place
    for (int t = 1; t <= ne; ++t) {
        ++next(ends(epos(t)));
        ++next(ends(epos(t) + 1));
    }
    vst(1) = 1;
    for (int v = 1; v <= nv; ++v) {
        vst(v + 1) = vst(v) + next(v);
        next(v) = vst(v);
    }
    for (int t = 1; t <= ne; ++t) {
        const int u = ends(epos(t)), v = ends(epos(t) + 1);
        adj(next(u)++) = v;
        adj(next(v)++) = u;
    }
    // After the edges, next(v) stands at the last place of list v, the one reserved by the initial
    // 1.
    for (int v = 1; v <= nv; ++v) adj(next(v)) = v;
}

void lucnt(int n, cints ia, cints ja, int& nl, int& nu) {
    nl = nu = 0;
    for (int i = 1; i <= n; ++i)
        for (int p = ia(i); p < ia(i + 1); ++p) {
            nl += ja(p) < i;
            nu += ja(p) > i;
        }
}

void rowlsrt(int n, cints ia, ints perm, ints len) {
    for (int i = 1; i <= n; ++i) {
        perm(i) = i;
        len(i) = ia(i + 1) - ia(i);
    }
    isrtlg2(n, len, perm);
}

}  // namespace torvenix
