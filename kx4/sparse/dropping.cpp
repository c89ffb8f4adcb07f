/*
 * Thins and scales matrices held as compressed rows with indices from 1: row i begins at ia(i),
 * and ia(n + 1) - 1 is the last used place. The removing routines shift the surviving entries
 * forward in place or copy them into new arrays that are cut to length afterwards. The scaling
 * ones change values and leave the pattern alone; mhscal works out a vector d and hands it to
 * symscl.
 */
#include "kx4/sparse/dropping.h"

#include <algorithm>
#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/common/prompts.h"
#include "kx4/common/sorts.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/row_filter.h"

namespace torvenix {

void dropab(int n, ints ia, ints ja, reals a, int& nnz, double tol) {
    filter_rows(n, ia, ja, a, ia, ja, a, any_number,
                [=](int i) { return [=](int k) { return ja(k) == i || std::abs(a(k)) > tol; }; });
    nnz = ia(n + 1) - 1;
}

// Packing in place works because `to` never passes the place being read, provided the rows lie in
// ascending order without overlap. Values are not carried along, so an array a that belongs to ja
// would no longer match it.
void rmrc2(int n, ints ia, ints ja, ints iend, int nrm, cints list) {
    Array<char> removed(n, 0);
    for (int k = 1; k <= nrm; ++k) removed(list(k)) = 1;
    int to = 1;
    for (int i = 1; i <= n; ++i) {
        // Both bounds are read before ia(i) and iend(i) are overwritten. A removed row leaves `to`
        // where it is and so ends with iend(i) = ia(i) - 1.
        const int first = ia(i), last = iend(i);
        ia(i) = to;
        if (!removed(i))
            for (int p = first; p <= last; ++p)
                if (!removed(ja(p))) ja(to++) = ja(p);
        iend(i) = to - 1;
    }
    ia(n + 1) = to;
}

void rmrc1(int n, ints ia, ints ja, int nrm, cints list) {
    Array<int> last(n);
    for (int i = 1; i <= n; ++i) last(i) = ia(i + 1) - 1;
    rmrc2(n, ia, ja, last, nrm, list);
}

void upxdrop(int n, cints ia, cints ja, creals a, Array<int>& ib, Array<int>& jb, Array<double>& b, int mode,
             double tol) {
    const int nnz = mode == 1 ? ia(n + 1) - 1 : 0;
    // Starts that are all 1 describe n empty rows, so for a mode other than 1 the arrays jb and b
    // end with length 0.
    ib = allocated<int>("upxdrop", n + 1, 1);
    jb = allocated<int>("upxdrop", nnz);
    b = allocated<double>("upxdrop", nnz);
    if (mode == 1)
        filter_rows(n, ia, ja, a, ib, jb, b, any_number, [=](int i) {
            // A magnitude equal to tol stays here, whereas dropab drops it. The diagonal stays at
            // any size.
            return [=](int k) { return ja(k) == i || (ja(k) > i && (tol <= 0 || std::abs(a(k)) >= tol)); };
        });
    jb.resize(ib(n + 1) - 1);
    b.resize(ib(n + 1) - 1);
}

void upsel(int n, cints ia, cints ja, creals a, int& nsel, Array<int>& ib, Array<int>& jb, Array<double>& b,
           Array<double>& d, int mode, double tol) {
    d = allocated<double>("upsel", n, 0.0);
    ib = allocated<int>("upsel", n + 1);
    Array<int> row, column;
    Array<double> value;
    if (mode == 1)
        for (int i = 1; i <= n; ++i)
            for (int p = ia(i); p < ia(i + 1); ++p) {
                if (ja(p) == i) d(i) = a(p);
                if (ja(p) > i && std::abs(a(p)) > tol) {
                    row.append(i);
                    column.append(ja(p));
                    value.append(a(p));
                }
            }
    const std::int64_t listed = value.size();
    dsrtlgd(static_cast<int>(listed), value, row, column);

    Array<int> choice(n, 0);
    // This relies on the sort having put the largest magnitudes first: the first k met for a row
    // is then its largest entry. The cut at 2n can leave a row without a choice; with n = 2 and
    // six candidates, places 5 and 6 are not looked at.
    for (int k = 1; k <= std::min(listed, std::int64_t{2} * n); ++k)
        if (choice(row(k)) == 0) choice(row(k)) = k;
    jb = allocated<int>("upsel", n);
    b = allocated<double>("upsel", n);
    nsel = 0;
    for (int i = 1; i <= n; ++i) {
        ib(i) = nsel + 1;
        if (const int k = choice(i); k != 0) {
            jb(++nsel) = column(k);
            b(nsel) = value(k);
        }
    }
    ib(n + 1) = nsel + 1;
    jb.resize(nsel);
    b.resize(nsel);
}

void rowscl(int n, cints ia, reals a, creals s) {
    for (int i = 1; i <= n; ++i)
        for (int p = ia(i); p < ia(i + 1); ++p) a(p) *= s(i);
}

void symscl(int n, cints ia, cints ja, reals a, creals d) {
    for (int i = 1; i <= n; ++i)
        for (int p = ia(i); p < ia(i + 1); ++p) a(p) = d(i) * a(p) * d(ja(p));
}

void scalcs1(int n, cints ia, reals a, double& s) {
    s = 0;
    double largest = 0;
    for (int p = 1; p < ia(n + 1); ++p) largest = std::max(largest, std::abs(a(p)));
    // A matrix without entries ends here too, as `largest` is still 0; going on would divide by 0.
    if (largest == 0) fail("scalcs1", " null matrix", 27);
    s = 1 / largest;
    for (int p = 1; p < ia(n + 1); ++p) a(p) *= s;
}

// The scale factors come from the rows of the first group alone. An off-diagonal entry is weighed
// with d(i), which is 0 until the diagonal entry of its row has been met, hence the rule that this
// one comes first.
void mhscal(int n1, int n2, int n3, int n4, int bs, cints ia, cints ja, reals a, reals d, double tol, int& nsmall) {
    const int end2 = n1 + n2, end3 = end2 + n3, n = end3 + n4;
    for (int i = 1; i <= n; ++i) d(i) = 0;
    for (int first = 1, b = 1; first <= n1; first += bs, ++b) {
        double to_group2 = 0;
        for (int i = first; i < first + bs && i <= n1; ++i)
            for (int p = ia(i); p < ia(i + 1); ++p) {
                const int j = ja(p);
                if (j == i) {
                    double pivot = a(p);
                    if (std::abs(pivot) < tol) {
                        pivot = tol;
                        ++nsmall;
                    }
                    d(i) = 1 / std::sqrt(pivot);
                    continue;
                }
                const double scaled = d(i) * a(p), square = scaled * scaled;
                if (j > end3) d(j) = 1 / std::max(square, tol);
                else if (j > end2) d(j) += square;
                else if (j > n1) to_group2 += square;
            }
        // Scaled couplings of 3 and 4 in a block sum to 25 in squares and give 1 / 5 = 0.2. A
        // block without couplings to the second group gets 1.
        d(n1 + b) = to_group2 == 0 ? 1 : 1 / std::sqrt(to_group2);
    }
    // Several blocks may add to the same d(j), so the root is taken after the last block.
    for (int j = end2 + 1; j <= end3; ++j) d(j) = d(j) == 0 ? 1 : 1 / std::sqrt(d(j));
    symscl(n, ia, ja, a, d);
}

void iscltyp(int level, int& itype) {
    if (level < 1) return;
    write_line(screen);
    ask_parameters(level, silence,
                   {{" enter scaling type >", &itype, {}, {"  <=   0: no scaling", "  =    1: global scaling"}}});
}

void csrlog(int n, cints ia, reals a) {
    // Zeros are passed over because their logarithm would be minus infinity. The signs are lost.
    for (int p = ia(1); p < ia(n + 1); ++p)
        if (a(p) != 0) a(p) = std::log(std::abs(a(p)));
}

void tiewgt(int n, cints ia, cints ja, reals a, double h) {
    for (int i = 1; i <= n; ++i)
        for (int p = ia(i); p < ia(i + 1); ++p)
            if (ja(p) != i) a(p) += std::min(i, ja(p)) * h;
}

}  // namespace torvenix
