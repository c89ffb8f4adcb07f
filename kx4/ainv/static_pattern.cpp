/*
 * Builds two triangular factors in storage that is laid out once and does not grow. Each begins as
 * a unit matrix on its pattern; `run` then takes the columns in order, with aidotst forming the
 * products, aipvrow settling the pivot and aiupdst correcting the candidate columns. Z comes from
 * A by rows and W from A by columns. Both runs use the same `factor` and `step`, so Z must be
 * taken out before W is loaded.
 */
#include "kx4/ainv/static_pattern.h"

#include <algorithm>

#include "kx4/ainv/factor_storage.h"
#include "kx4/ainv/right/steps.h"
#include "kx4/common/errors.h"
#include "kx4/platform/channels.h"
#include "kx4/preconditioner/forms.h"
#include "kx4/preconditioner/pivots.h"

namespace torvenix {

namespace {

/// The unit matrix on the upper triangle of a pattern.
void load(int n, cints ia, cints ja, dsfactor& z) {
    dspool &columns = z.columns, &rows = z.rows;
    columns.start = Array<int>(n + 1);
    rows.start = Array<int>(n + 1);
    csr2dsc3(n, ia, ja, columns.start, columns.ind, columns.val, columns.size, rows.start, rows.ind, rows.size);
    // Both lists hold the same entries, so they share the end mark, which the loop below needs for
    // the length of the last row.
    rows.start(n + 1) = columns.start(n + 1);
    for (dspool* lists : {&columns, &rows}) {
        lists->len = Array<int>(n);
        for (int i = 1; i <= n; ++i) lists->len(i) = lists->start(i + 1) - lists->start(i);
    }
}

/// The same on the diagonal and h rows above it.
void load_band(int n, std::int64_t needed, int space, int h, dsfactor& z) {
    // The space must exceed the need by at least one: a full triangle with n = 4 has 10 entries,
    // so 10 is refused and 11 is enough.
    if (space <= needed) fail_for_space("aiinifu");
    Array<int> ia(n + 1), ja;
    ia(1) = 1;
    for (int i = 1; i <= n; ++i) {
        // With n = 4 and h = 2 the rows hold columns 1-3, 2-4, 3-4 and 4, each in increasing
        // order.
        for (int j = i; j <= std::min(n, i + h); ++j) ja.append(j);
        ia(i + 1) = static_cast<int>(ja.size()) + 1;
    }
    load(n, ia, ja, z);
}

/// One factor of a matrix given by rows; returns how many of its pivots were replaced.
int run(int screen_level, int n, cints ia, cints ja, creals a, bool scaled, reals inverse_pivots, dsfactor& z,
        aistep& step) {
    int modifications = 0;
    for (int i = 1; i <= n; ++i) {
        if (!aidotst(ia, ja, a, z, i, step)) fail_singular("ainvnls1");
        aipvrow(z.columns, i, step, smallest_pivot, modifications, scaled);
        // An empty view means that the caller does not want the pivots, as in the run for W.
        if (!inverse_pivots.empty()) inverse_pivots(i) = step.pivot;
        // After the last column there is nothing left to update.
        if (i == n) break;
        if (screen_level >= 1) write_line(screen, " nit =", i);
        aiupdst(z.columns, step);
    }
    return modifications;
}

}  // namespace

// The count is made in 64 bits because it passes the range of a 32-bit int from n = 65536 on.
void aiinifu(int n, int space, dsfactor& z) { load_band(n, std::int64_t{n} * (n + 1) / 2, space, n - 1, z); }

void aiiniba(int n, int space, int& width, dsfactor& z) {
    // Width 4 or 5 gives h = 2 and comes back as 5; for n = 2 it is cut to h = 1 and width 3. A
    // negative width leaves the diagonal alone.
    const int h = std::max(std::min(width / 2, n - 1), 0);
    width = 2 * h + 1;
    // Full diagonals would take width * n places, of which h * (h + 1) fall outside the corners: n
    // = 4, h = 1 gives 12 - 2 = 10.
    load_band(n, std::int64_t{width} * n - std::int64_t{h} * (h + 1), space, h, z);
}

bool aidotst(cints ia, cints ja, creals a, dsfactor& z, int i, aistep& step) {
    // Drops finished columns from the heads of the row lists that row i of A touches: 1, 3, 5
    // becomes 3, 5 at i = 3. The trimming is permanent, so i must increase from call to call;
    // untouched lists wait until they are needed.
    for (int p = ia(i); p < ia(i + 1); ++p) {
        int &first = z.rows.start(ja(p)), &length = z.rows.len(ja(p));
        for (; length > 0 && z.rows.ind(first) < i; --length) ++first;
    }
    return ainvdots(ia, ja, a, z, i, step);
}

void aiupdst(dspool& columns, aistep& step) {
    const reals w = step.w;
    for (int k = 1; k <= step.nj; ++k) {
        const double multiple = step.mult(k);
        if (multiple == 0) continue;
        const int c = step.jlist(k);
        // The scaled pivot column is spread over w, which is zero elsewhere. Entries of column c
        // that the pivot column lacks thus gain 0, and pivot entries outside the pattern of c are
        // lost. w must be cleared again before the next candidate uses it.
        for (int e = 1; e <= step.pn; ++e) w(step.pind(e)) = -multiple * step.pval(e);
        for (int p = columns.start(c), end = p + columns.len(c); p < end; ++p) columns.val(p) += w(columns.ind(p));
        for (int e = 1; e <= step.pn; ++e) w(step.pind(e)) = 0;
    }
}

void ainvnls1(int screen_level, int n, cints ia, cints ja, creals a, cints ic, cints jc, creals ac, int space,
              Array<int>& zptr, Array<int>& zind, Array<double>& zval, Array<int>& wptr, Array<int>& wind,
              Array<double>& wval, int pattern, int diagonal_storage, int& modifications_z,
              int& modifications_w) try {
    aistep step(n);
    dsfactor factor;
    const auto begin = [&](cints ptr, cints ind) {
        // Set anew for each factor, since aiiniba writes the width it used back into it.
        int width = 5;
        if (pattern == band_pattern) aiiniba(n, space, width, factor);
        else if (pattern == full_pattern) aiinifu(n, space, factor);
        else load(n, ptr, ind, factor);
    };
    const bool scaled = diagonal_storage == pivots_in_columns, sorted = diagonal_storage == pivots_on_diagonal;
    Array<double> d(n);

    begin(ia, ja);
    if (screen_level >= 2) write_line(screen, " nonsymmetric approximate inverse preconditioner");
    modifications_z = run(screen_level, n, ia, ja, a, scaled, d, factor, step);
    take_columns(n, factor.columns, sorted, zptr, zind, zval);
    begin(ic, jc);
    // W is neither scaled nor asked for its pivots: in the scaled form Z alone carries them, and
    // dividing both factors would apply them twice.
    modifications_w = run(screen_level, n, ic, jc, ac, false, {}, factor, step);
    take_columns(n, factor.columns, sorted, wptr, wind, wval);
    // Sorting has put the diagonal last in each column, and both factors receive the inverse
    // pivots of the Z run there.
    if (sorted)
        for (int j = 1; j <= n; ++j) zval(zptr(j + 1) - 1) = wval(wptr(j + 1) - 1) = d(j);
} catch (const std::bad_alloc&) { fail_to_allocate("ainvnls1"); }

}  // namespace torvenix
