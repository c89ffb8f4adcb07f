/*
 * Builds a sparse matrix B out of a spanning forest of A and leaves an incomplete Cholesky factor
 * of it. `vaidya` takes one `Support` through all stages in place: forest, parts, joining entries,
 * diagonal, ordering, factorization. B alternates between both triangles, which the walks, row
 * sums and ordering need, and the upper one, for joining and factoring, so the stages cannot
 * change places. The print routines also set parameters for the caller.
 */
#include "kx4/incomplete/support_tree.h"

#include "kx4/common/errors.h"
#include "kx4/common/session.h"
#include "kx4/common/sorts.h"
#include "kx4/common/vectors.h"
#include "kx4/incomplete/ic0.h"
#include "kx4/incomplete/ic_by_value.h"
#include "kx4/incomplete/ic_prints.h"
#include "kx4/incomplete/ic_rules.h"
#include "kx4/incomplete/tree_partition.h"
#include "kx4/ordering/cuthill_mckee.h"
#include "kx4/ordering/minimum_degree.h"
#include "kx4/sparse/coordinates.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/submatrices.h"

namespace torvenix {

namespace {

// The room suffices for the forest: at most n - 1 edges, each stored twice, and n diagonal
// entries. For n = 4 that is 6 + 4 = 10 of 12 places.
struct Support {
    int n;
    Array<int> ia, ja;
    Array<double> a;

    explicit Support(int order) : n(order), ia(n + 1), ja(std::int64_t{3} * n), a(std::int64_t{3} * n) {}

    int entries() const { return ia(n + 1) - 1; }
    void keep_upper_triangle() { getup1(n, ia, ja, a); }
};

/// The parts of the forest, from a walk that takes the larger subtrees first.
Array<int> partition(const Support& forest, int parts) {
    constexpr int root = 1;
    const int n = forest.n;
    Array<int> order(n), size(n), part(n);
    dfssub(n, forest.ia, forest.ja, root, order, size);

    // `icompos` turns the second copy into the subtree sizes of the neighbours, the sort key of
    // each row.
    Array<int> neighbour(forest.ja.part(1, forest.entries())), its_size = neighbour;
    icompos(forest.entries(), its_size, size);
    for (int v = 1; v <= n; ++v)
        isrtdsc(forest.ia(v + 1) - forest.ia(v), its_size.from(forest.ia(v)), neighbour.from(forest.ia(v)));
    // The sizes still hold for the sorted rows, because they depend only on the roots, and both
    // walks start at the same ones.
    trpart(n, forest.ia, neighbour, root, parts, size, part);
    return part;
}

/// Adds the largest entry of A between each two parts.
void join_parts(Support& b, cints part, cints ia, cints ja, creals a) {
    // Counted from the result, since `trpart` may make one part more than was asked for.
    const int parts = imaxv(b.n, part);
    const std::int64_t pairs = std::int64_t{parts} * parts;
    // `prtmaxe` writes indices only where it finds an entry, so a pair without one keeps these
    // zeros.
    Array<int> smaller(pairs, 0), larger(pairs, 0);
    Array<double> value(pairs);
    prtmaxe(b.n, ia, ja, a, part, parts, smaller, larger, value);
    // The new entries have the smaller index as row, so they belong to the upper triangle;
    // `css2csr` mirrors them afterwards.
    b.keep_upper_triangle();
    maddco(b.n, parts, b.ia, b.ja, b.a, smaller, larger, value);
    css2csr(b.n, b.ia, b.ja, b.a);
}

// Both matrices must hold full rows in the same numbering, so this comes after the joining and
// before the reordering. If a row of A is 4, -1, -1, -1 and B keeps one -1, the diagonal becomes 1
// - (-1) = 2.
void match_row_sums(Support& b, cints ia, creals a) {
    const auto row_sum = [](cints pointer, creals value, int i) {
        return dsums(pointer(i + 1) - pointer(i), value.from(pointer(i)), 1);
    };
    Array<int> diagonal(b.n);
    getdgps(b.n, b.ia, b.ja, diagonal);
    for (int i = 1; i <= b.n; ++i) {
        b.a(diagonal(i)) = 0;  // the 1 of the forest may be far larger than the matrix
        b.a(diagonal(i)) = row_sum(ia, a, i) - row_sum(b.ia, b.a, i);
    }
}

// The identity is stored first, so `perm` is a valid order even when no method runs.
void reorder(Support& b, int reordering, Array<int>& perm, int& reordered) {
    constexpr int apply = 1;
    perm.resize(b.n);
    iident(b.n, perm);
    if (reordering == basis_as_given) reordered = 0;
    if (reordering != basis_by_minimum_degree && reordering != basis_by_cuthill_mckee) return;
    (reordering == basis_by_minimum_degree ? mmd : rcm2)(b.n, b.ia, b.ja, b.a, by_rows, perm, apply);
    reordered = 1;
}

}  // namespace

void vaidya(int n, ints ia, Array<int>& ja, Array<double>& a, Array<int>& pcptr, Array<int>& pcind,
            Array<double>& pcval, int& data_size, int& parts, Array<int>& perm, int& format, int& reordered,
            double drop_tolerance, int reordering, double tolerance, int& modifications, int& size, int& info) try {
    parts = std::max(parts, 1);
    Support b(n);
    int edges;
    mstkrus(n, format, ia, ja, a, b.ia, b.ja, b.a, edges);
    join_parts(b, partition(b, parts), ia, ja, a);
    match_row_sums(b, ia, a);
    reorder(b, reordering, perm, reordered);
    // Only now, as a permutation moves entries of one triangle across the diagonal.
    b.keep_upper_triangle();

    // A single part has no pairs to join, so B is still a forest here.
    if (reordering == basis_by_minimum_degree && parts == 1)
        return ic0r(n, b.ia, b.ja, b.a, pcptr, pcind, pcval, data_size, tolerance, without_gill_murray,
                    modifications, size, info);
    // For n = 100 and 5 parts the limit is 325: a `data_size` of 300 becomes at least 600. The
    // 64-bit products keep a large `parts` from overflowing.
    if (data_size <= std::int64_t{parts} * parts + std::int64_t{3} * n)
        data_size = ReportedLength(std::max<std::int64_t>(std::int64_t{6} * n, b.entries() + 1)).reported();
    int reallocations;
    modifications = 0;
    icvl(n, b.ia, b.ja, b.a, pcptr, pcind, pcval, data_size, tolerance, without_gill_murray, modifications,
         drop_tolerance, drop_absolute, size, reallocations, info);
} catch (const std::bad_alloc&) { fail_to_allocate("vaidya"); }

void pinvaidya(int level, int unit, double drop_tolerance, double& tolerance, int& dropping,
               double default_tolerance, int reordering, int parts) {
    tolerance = default_tolerance;
    dropping = drop_absolute;
    // A reference, so the choice stays in the session after the print.
    std::string_view& name = session().basis_reordering;
    if (reordering == basis_as_given) name = "NO ";
    if (reordering == basis_by_minimum_degree) name = "MMD";
    if (reordering == basis_by_cuthill_mckee) name = "RCM";
    print_ic_input(level, unit, " ** VAIDYA input parameters **",
                   {
                       {" Number of spanning tree parts:", parts},
                       {" Drop tolerance:   ", drop_tolerance},
                       {" Basis reordering: ", name},
                   },
                   {.tolerance = tolerance});
}

void poutvaidya(int level, int unit, int& format, int& pcclass, int size, precsum& summary) {
    format = summary.soutfmt = apply_ict;
    pcclass = summary.sclass = by_solves;
    summary.ssztot = size;
    print_block(level, unit, " ** VAIDYA output parameters **",
                {
                    {" Preconditioner format on output:", format},
                    {" Preconditioner class on output:", pcclass},
                    {" Size of the preconditioner:", size},
                });
}

}  // namespace torvenix
