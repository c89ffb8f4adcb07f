/*
 * Fills the values of B group by group. construct forms one product y for a group of rows, spreads
 * it over their entries and hands the first marked one to a callback. For patterns without marks
 * the callback is empty; mfconstr3 gathers the amounts and adds them to the diagonal at the end.
 */
#include "kx4/matching/grouped_products.h"

#include "kx4/common/errors.h"
#include "kx4/sparse/buckets.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {

namespace {

/// Writes the unmarked entries of B, and calls lump(j, y(j)) for the first marked entry of each group.
template <class Lump>
void construct(int n, cints ia, cints ja, creals a, cints ib, cints jb, reals b, int ngroup, cints group,
               Lump lump) {
    Array<int> start(ngroup + 1), members(n);
    list_by_key(n, ngroup, group, start, members);
    Array<double> ones(n, 1.0), y(n, 0.0);

    for (int g = 1; g <= ngroup; ++g) {
        const int count = start(g + 1) - start(g);
        const cints rows = members.part(start(g), count);
        atxlist(ia, ja, a, count, rows, ones, y);
        bool lumped = false;
        for (const int i : rows)
            for (int k = ib(i); k < ib(i + 1); ++k) {
                if (jb(k) > 0) b(k) = y(jb(k));
                else if (!std::exchange(lumped, true)) lump(-jb(k), y(-jb(k)));
            }
        // y serves every group, so the columns touched by this one go back to 0; clearing the
        // whole of y would cost n steps a group.
        for (const int i : rows)
            for (int k = ia(i); k < ia(i + 1); ++k) y(ja(k)) = 0;
    }
}

/// Where each row holds its last unmarked diagonal entry.
Array<int> diagonal_places(int n, cints ib, cints jb) {
    Array<int> place(n, 0);
    for (int i = 1; i <= n; ++i) {
        for (int k = ib(i); k < ib(i + 1); ++k)
            if (jb(k) == i) place(i) = k;
        if (!place(i)) fail("mfconstr3", " diagonal elements assumed", 1032);
    }
    return place;
}

}  // namespace

void mf1_s(int n, cints ia, cints ja, creals a, ints ib, ints jb, reals b, int ngroup, cints group) {
    ib(1) = 1;
    patcpy(n, ia, ja, 1, ib, jb, 1);
    mf1p_s(n, ia, ja, a, ib, jb, b, ngroup, group);
}

void mf1p_s(int n, cints ia, cints ja, creals a, cints ib, cints jb, reals b, int ngroup, cints group) try {
    construct(n, ia, ja, a, ib, jb, b, ngroup, group, [](int, double) {});
} catch (const std::bad_alloc&) { fail_to_allocate("mf1_s"); }

void mfconstr3(int n, cints ia, cints ja, creals a, cints ib, cints jb, reals b, int ngroup, cints group) try {
    // Done before any value is written, so a missing diagonal entry is reported with b still as it
    // came.
    const Array<int> diagonal = diagonal_places(n, ib, jb);
    // A copy, since ja and jb may be the same array and construct still needs the marks in jb.
    Array<int> columns(ja.part(1, ia(n + 1) - 1));
    negunmk(n, ia, columns);
    // Kept apart from b, where a later group could overwrite a diagonal entry and lose what had
    // been added.
    Array<double> correction(n, 0.0);
    construct(n, ia, columns, a, ib, jb, b, ngroup, group, [&](int j, double value) { correction(j) += value; });
    for (int i = 1; i <= n; ++i) b(diagonal(i)) += correction(i);
} catch (const std::bad_alloc&) { fail_to_allocate("mfconstr3"); }

}  // namespace torvenix
