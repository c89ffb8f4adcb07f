/*
 * Measures the shape and the values of a matrix in compressed rows by walking its rows, without
 * changing the matrix. Some results feed other routines: the diagonal counts are the input of the
 * band and diagonal selections, and the diagonal positions serve the dominance test. Where one
 * triangle stands for a symmetric matrix, each entry off the diagonal has to be counted for its
 * mirror too, and the diagonal only once; the corrections by n, by 1 or by a factor of 2 come from
 * this.
 */
#include "kx4/sparse/toolkit/statistics.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "kx4/sparse/buckets.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/toolkit/row_formats.h"

namespace torvenix {

namespace {

// The remainder of a negative odd number is -1, hence the comparison with 0 and not with 1.
bool odd(int flag) { return flag % 2 != 0; }

}  // namespace

void bndwth(int n, creals, cints ja, cints ia, int& ml, int& mu) {
    // Distances within an n by n matrix are at least 1 - n, so the first entry replaces this
    // start.
    ml = mu = -n;
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) {
            ml = std::max(ml, i - ja(k));
            mu = std::max(mu, ja(k) - i);
        }
}

void bndwid(int n, cints ja, cints ia, int& ml, int& mu, int& maxw, double& avgw) {
    ml = mu = -n;
    maxw = 0;
    double widths = 0;
    for (int i = 1; i <= n; ++i) {
        // Only the ends of the row are read, so it must be sorted. In an empty row these positions
        // would belong to its neighbours. Row 5 with columns 3 to 6 gives the distances 2 and 1
        // and the width 4.
        const int first = ja(ia(i)), last = ja(ia(i + 1) - 1);
        ml = std::max(ml, i - first);
        mu = std::max(mu, last - i);
        maxw = std::max(maxw, last - first + 1);
        widths += last - first + 1;
    }
    avgw = widths / n;
}

void diagcnt(int nrow, int ncol, cints ja, cints ia, ints dcnt) {
    for (int d = 1; d < nrow + ncol; ++d) dcnt(d) = 0;
    // The index is the offset j - i plus nrow. It runs from 1 in the lower left corner to nrow +
    // ncol - 1 in the upper right one; for nrow = 4, entry (3, 5) counts in dcnt(6).
    for (int i = 1; i <= nrow; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) ++dcnt(nrow - i + ja(k));
}

void diacnt(int n, cints ja, cints ia, ints ind, int& idiag) {
    diagcnt(n, n, ja, ia, ind);
    idiag = 0;
    for (int d = 1; d < 2 * n; ++d) idiag += ind(d) != 0;
}

void dgadr(int n, cints ja, cints ia, ints idiag) {
    for (int i = 1; i <= n; ++i) {
        idiag(i) = 0;
        for (int k = ia(i); k < ia(i + 1); ++k)
            if (ja(k) == i) idiag(i) = k;
    }
}

void upfrst(int n, cints ja, cints ia, ints ju) {
    for (int i = 1; i <= n; ++i) {
        // The scan stops at the first stored column that is at least i, which in an unsorted row
        // need not be the smallest such column.
        int k = ia(i);
        while (k < ia(i + 1) && ja(k) < i) ++k;
        ju(i) = k < ia(i + 1) ? k : 0;
    }
}

void lvlsch(int n, cints jal, cints ial, int& nlev, ints lev, ints ilev, ints levnum) {
    for (int i = 1; i <= n; ++i) levnum(i) = 0;
    nlev = 0;
    for (int i = 1; i <= n; ++i) {
        int last = 0;
        // One pass is enough because the rows named come before row i and have their final levels.
        // A stored diagonal entry finds levnum(i) still 0 and does no harm. If row 2 names row 1,
        // and row 3 names both, the levels are 1, 2 and 3.
        for (int k = ial(i); k < ial(i + 1); ++k) last = std::max(last, levnum(jal(k)));
        levnum(i) = last + 1;
        nlev = std::max(nlev, levnum(i));
    }
    list_by_key(n, nlev, levnum, ilev, lev);
}

void lunzcnt(int n, cints ja, cints ia, int& nup, int& nlow, int& ndg) {
    lucnt(n, ia, ja, nlow, nup);
    // The diagonal count is what remains of all entries, which assumes that the row pointers begin
    // at 1.
    ndg = ia(n + 1) - 1 - nlow - nup;
}

void rcnzcnt(int n, int sym, cints ja, cints ia, cints iao, int& cmax, int& cmin, int& rmax, int& rmin, int& cnone,
             int& rnone) {
    const auto count = [](int length, int& most, int& fewest, int& none) {
        most = std::max(most, length);
        fewest = std::min(fewest, length);
        none += length <= 0;
    };
    cmax = rmax = cnone = rnone = 0;
    cmin = rmin = n;
    for (int i = 1; i <= n; ++i) {
        const int row = iao(i + 1) - iao(i);
        int column = ia(i + 1) - ia(i);
        // With one triangle stored, column i of the whole matrix consists of stored column i and
        // the mirror of stored row i. A diagonal entry lies in both and is taken off once: 3 and 2
        // entries that share it make a column of 4.
        if (odd(sym)) column += row - (position(i, i, ia, ja) != 0);
        count(column, cmax, cmin, cnone);
        count(row, rmax, rmin, rnone);
    }
}

void rowavsd(int n, cints, cints ia, double& ravg, double& rsdev) {
    ravg = static_cast<double>(ia(n + 1) - 1) / n;
    double squares = 0;
    for (int i = 1; i <= n; ++i) {
        const double difference = ia(i + 1) - ia(i) - ravg;
        squares += difference * difference;
    }
    rsdev = std::sqrt(squares / n);
}

void nzdist(int n, int nnz, creals, cints ja, cints ia, double& dmean, double& dsdev) {
    double sum = 0, squares = 0;
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) sum += std::abs(ja(k) - i);
    dmean = sum / nnz;
    // The deviations need the finished mean, hence a second pass. Distances 1 and 3 have mean 2
    // and deviation 1.
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) {
            const double difference = dmean - std::abs(ja(k) - i);
            squares += difference * difference;
        }
    dsdev = std::sqrt(squares / nnz);
}

std::int64_t skylcnt(int n, int sym, cints ja, cints ia, cints jao, cints iao) {
    std::int64_t lower = 0, upper = 0;
    for (int i = 1; i <= n; ++i) {
        // A row counts from its first column through the diagonal, so row 5 beginning in column 3
        // adds 3. The first entry is read unconditionally: no row may be empty.
        lower += i - ja(ia(i)) + 1;
        upper += i - jao(iao(i)) + 1;
    }
    // Both sums contain the n diagonal places, which are taken off once when they are joined.
    return odd(sym) ? upper : lower + upper - n;
}

int bandpct(int n, cints, cints ia, cints dcnt, int pct) {
    // Offsets outside the matrix count as empty, so the inner three can be summed even for n = 1.
    const auto diagonal = [=](int offset) { return std::abs(offset) < n ? dcnt(n + offset) : 0; };
    const std::int64_t wanted = std::int64_t{ia(n + 1) - ia(1)} * pct;
    std::int64_t inside = std::int64_t{diagonal(-1)} + diagonal(0) + diagonal(1);
    int band = 0;
    // Equality goes on, since more than pct percent is wanted: of 100 entries with pct 90, 90
    // inside are not enough and 91 are. The second condition keeps the next offset, band + 2,
    // within the matrix.
    while (100 * inside <= wanted && band + 2 < n) {
        ++band;
        inside += diagonal(band + 1) + diagonal(-band - 1);
    }
    return band;
}

void impdiag(int n, int nnz, ints dcnt, int minpct, int& nsel, ints offs, reals cumpct) {
    const int limit = std::min(2 * n - 1, 10);
    std::int64_t total = 0;
    for (nsel = 0; nsel < limit;) {
        int fullest = 1;
        // The comparison lets later diagonals win ties. With n = 3, nnz = 7, minpct = 20 and
        // counts 0 2 3 2 0, the first choice is offset 0 with 42.9 percent, then offset 1 before
        // -1, making 71.4 percent.
        for (int d = 2; d < 2 * n; ++d)
            if (dcnt(d) >= dcnt(fullest)) fullest = d;
        const std::int64_t count = dcnt(fullest);
        if (count <= 0 || 100 * count < std::int64_t{nnz} * minpct) return;
        ++nsel;
        total += count;
        offs(nsel) = fullest - n;
        cumpct(nsel) = 100.0 * static_cast<double>(total) / nnz;
        // A negative count marks the diagonal as taken: it loses against those left, and the count
        // can be recovered by changing the sign.
        dcnt(fullest) = -dcnt(fullest);
    }
}

double fnormcs(int n, int sym, creals a, cints ja, cints ia) {
    double diagonal = 0, others = 0;
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i); k < ia(i + 1); ++k) (ja(k) == i ? diagonal : others) += a(k) * a(k);
    // The mirror of an entry off the diagonal is not stored for odd sym, so its square counts
    // twice.
    return std::sqrt(diagonal + (odd(sym) ? 2 : 1) * others);
}

void ddomfr(int n, int sym, int valued, creals a, cints ja, cints ia, creals ao, cints iao, double& fdom1,
            double& fdom2) {
    fdom1 = fdom2 = 0;
    if (!odd(valued)) return;
    const auto magnitudes = [](creals values, cints pointers, int i) {
        double sum = 0;
        for (int k = pointers(i); k < pointers(i + 1); ++k) sum += std::abs(values(k));
        return sum;
    };
    Array<int> position(n);
    dgadr(n, ja, ia, position);
    int dominant1 = 0, dominant2 = 0;
    for (int i = 1; i <= n; ++i) {
        const double diagonal = position(i) ? std::abs(a(position(i))) : 0;
        const double sum1 = magnitudes(a, ia, i), sum2 = magnitudes(ao, iao, i);  // both with the diagonal
        // Both sums contain the diagonal, which leaves at most one more diagonal for all other
        // entries together. With diagonal 4 and others 1 and 3 the total is 12, which still
        // passes.
        if (odd(sym)) dominant1 += sum1 + sum2 <= 3 * diagonal;
        else {
            // The sum includes the diagonal itself, so twice its magnitude is the bound. Equality
            // counts as dominant, as does a row of zeros.
            dominant1 += sum1 <= 2 * diagonal;
            dominant2 += sum2 <= 2 * diagonal;
        }
    }
    fdom1 = static_cast<double>(dominant1) / n;
    fdom2 = odd(sym) ? fdom1 : static_cast<double>(dominant2) / n;
}

void symmatch(int n, int sym, creals a, cints ja, cints ia, reals ao, ints jao, ints iao, int& nmatch,
              double& ratio, double& nrms, double& nrma) {
    const int nnz = ia(n + 1) - ia(1);
    if (odd(sym)) {
        nrms = fnormcs(n, sym, ao, jao, iao);
        nrma = 0;
        nmatch = nnz;
        ratio = 1;
        return;
    }
    // The transpose has sorted rows, which the merge below needs on both sides.
    csrtcs2(n, n, 1, 1, a, ja, ia, ao, jao, iao);
    double sums = 0, differences = 0, matched = 0;  // squares
    nmatch = 0;
    for (int i = 1; i <= n; ++i)
        for (int k = ia(i), t = iao(i); k < ia(i + 1) && t < iao(i + 1);) {
            const int column = ja(k), mirror = jao(t);
            if (column == mirror) {
                sums += (a(k) + ao(t)) * (a(k) + ao(t));
                differences += (a(k) - ao(t)) * (a(k) - ao(t));
                matched += a(k) * a(k);
                ++nmatch;
            }
            // The side with the smaller column moves on, and both do after a match. A matched pair
            // off the diagonal is met in both of its rows, so both its places enter the sums.
            k += column <= mirror;
            t += mirror <= column;
        }
    // An entry without a mirror gives half its value to both parts, at two places.
    const double norm = fnormcs(n, 0, ao, jao, iao);
    // What is not matched is found by subtraction, and rounding must not make it negative. A lone
    // entry 2 at (1, 2) leaves 4 / 2 = 2: both parts have magnitude 1 at two places and norm
    // sqrt(2).
    const double single = nmatch == nnz ? 0 : std::max((norm * norm - matched) / 2, 0.0);
    nrms = std::sqrt(sums / 4 + single);
    nrma = std::sqrt(differences / 4 + single);
    ratio = static_cast<double>(nmatch) / nnz;
}

}  // namespace torvenix
