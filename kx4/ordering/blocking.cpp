/*
 * Finds diagonal blocks in a matrix by a selectable method and records their number, sizes and
 * order in the matrec. getbl makes a copy with both triangles, picks the method from a table and
 * passes it a Task; the method fills in the sizes and a permutation perm(new) = old. Methods that
 * change the matrix do so on a copy of their own. Afterwards getbl inverts the order, permutes the
 * caller's matrix if asked to, and reports the weight that the blocks hold.
 */
#include "kx4/ordering/blocking.h"

#include <algorithm>
#include <cmath>

#include "kx4/common/errors.h"
#include "kx4/common/permutations.h"
#include "kx4/common/vectors.h"
#include "kx4/matching/couples.h"
#include "kx4/ordering/block_orderings.h"
#include "kx4/ordering/graph.h"
#include "kx4/ordering/matching_orderings.h"
#include "kx4/ordering/nonsymmetric_ordering.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/buckets.h"
#include "kx4/sparse/coordinates.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/dropping.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/rows.h"
#include "kx4/sparse/transpose.h"

namespace torvenix {
namespace {

/// A matrix by rows that a method may change.
struct Rows {
    int n;
    Array<int> ia, ja;
    Array<double> a;

    void permute(cints perm) {
        Array<int> inverse(n);
        invprm(n, perm, inverse);
        csrsperm(n, ia, ja, a, perm, inverse);
    }
    void keep_upper_triangle() {
        srtcsr(n, ia, ja, a);
        getup1(n, ia, ja, a);
    }
    /// The symmetric matrix of the large entries of the upper triangle.
    void filter(double tolerance) {
        keep_upper_triangle();
        // dropcpr reads the old matrix while it writes the new one into the members, so it needs a
        // copy.
        const Rows all = *this;
        dropcpr(n, tolerance, all.ia, all.ja, all.a, ia, ja, a);
        css2csr(n, ia, ja, a);
    }
    /// Gives every vertex one more to be matched with; their rows are empty.
    void extend() {
        const int entries = ia(n + 1) - 1 + n;
        ja.resize(entries);
        a.resize(entries);
        extdiag(n, ia, ja, a);
        // extdiag has left ia(n + 1) = entries + 1, and the same value for n more rows makes them
        // empty. With n = 3 and 5 entries before, entries is 8, and ia(4) to ia(7) are 9. n
        // doubles last, as the loop needs the old one.
        for (int i = 1; i <= n; ++i) ia.append(entries + 1);
        n *= 2;
    }
};

/// What a method may look at, and where it leaves its result.
struct Task {
    const Rows& matrix;
    const ordpar& order;
    int& blocks;
    const ints sizes, perm;
};

void single_rows(const Task& t) {
    t.blocks = t.matrix.n;
    ifill1(t.blocks, 1, t.sizes);
    iident(t.blocks, t.perm);
}

template <bool approximate>
void compress(const Task& t) {
    constexpr int group_bound = 10;
    const Rows& m = t.matrix;
    Array<int> group(m.n), start(m.n + 1);
    if (approximate && t.order.otau != 0) eqadj2(m.n, m.ia, m.ja, t.blocks, group, t.order.otau, group_bound);
    else eqadj(m.n, m.ia, m.ja, t.blocks, group);
    // Groups 1, 2, 1 give perm 1, 3, 2 and start 1, 3, 4, whose differences 2 and 1 are the sizes.
    list_by_key(m.n, t.blocks, group, start, t.perm);
    csrlen(t.blocks, start, t.sizes);
}

template <auto partition>
void grow_by_thresholds(const Task& t) {
    const Rows& m = t.matrix;
    const ordpar& o = t.order;
    partition(m.n, t.blocks, o.oalpha, o.obeta, o.ogamma, o.ominb, o.omaxb, m.ia, m.ja, m.a, t.sizes, t.perm);
}

void split_cycles(const Task& t) {
    // ordswt64 may change this copy, whose storage then takes the transpose, built from the
    // untouched original.
    Rows m = t.matrix;
    Array<int> row_of(m.n), info(10, 0);
    int scaling = 0;
    ordswt64(0, screen, m.n, m.ia, m.ja, m.a, by_rows, row_of, largest_product_ordering, scaling, {}, {}, 0, info);
    // The transversal names a row for each column, so its entries are looked up in the transpose.
    csrtrn(m.n, m.n, t.matrix.ia, t.matrix.ja, t.matrix.a, m.ia, m.ja, m.a);
    Array<double> matched(m.n, 0.0), diagonal(m.n, 0.0);
    mtchval(m.n, m.ia, m.ja, m.a, row_of, matched, diagonal);
    cycblk(m.n, t.blocks, row_of, t.perm, t.sizes, matched, diagonal);
}

void grow_on_cycles(const Task& t) {
    Rows m = t.matrix;
    Array<int> by_cycles(m.n);
    // Only by_cycles matters from this call; the next method overwrites blocks and sizes.
    split_cycles({t.matrix, t.order, t.blocks, t.sizes, by_cycles});
    m.permute(by_cycles);
    grow_by_thresholds<tpablc>({m, t.order, t.blocks, t.sizes, t.perm});
    // perm refers to the matrix already permuted, so its values are looked up in by_cycles: 3, 1,
    // 2 there and perm 2, 3, 1 give 1, 2, 3.
    icompos(m.n, t.perm, by_cycles);
}

void match_optimally(const Task& t) {
    Rows m = t.matrix;
    m.keep_upper_triangle();
    Array<int> mate(2 * m.n);
    pmatchf(m.n, m.ia, m.ja, m.a, mate);
    cpl2blk(m.n, t.blocks, mate, t.perm, t.sizes);
}

// Bits that can be combined, so 7 asks for all three preparations.
enum Preparation { plain = 0, filtered = 1, extended = 2, logarithmic = 4 };

template <int preparation>
void match_by_paths(const Task& t) {
    Rows m = t.matrix;
    // Comes before the extension, because filtering mirrors the upper triangle and would fill the
    // rows that extend() leaves empty.
    if (preparation & filtered) m.filter(t.order.ofiltr);
    if (preparation & extended) m.extend();
    if (preparation & logarithmic) csrlog(m.n, m.ia, m.a);
    Array<int> mate(m.n);
    wmatcha(m.n, m.ia, m.ja, m.a, mate);
    // Takes the original n: the vertices added by extend() are partners only and get no place in a
    // block.
    cpl2blk(t.matrix.n, t.blocks, mate, t.perm, t.sizes);
}

struct Blocking {
    int type;
    void (*compute)(const Task&);
};
constexpr Blocking blockings[] = {
    {equal_rows, compress<false>},
    {similar_rows, compress<true>},
    {threshold_in_components, grow_by_thresholds<tpablc>},
    {transversal_cycles, split_cycles},
    {optimal_pairs, match_optimally},
    {threshold_on_cycles, grow_on_cycles},
    {heavy_pairs, match_by_paths<plain>},
    {filtered_pairs, match_by_paths<filtered>},
    {extended_pairs, match_by_paths<extended>},
    {filtered_extended_pairs, match_by_paths<filtered | extended>},
    {threshold_in_graph, grow_by_thresholds<tpablf>},
    {logarithmic_pairs, match_by_paths<extended | logarithmic>},
    {filtered_logarithmic_pairs, match_by_paths<filtered | extended | logarithmic>},
};

void make_room(int n, matrec& matrix) try {
    for (Array<int>* array : {&matrix.mblksz, &matrix.mblkord, &matrix.mblkinv}) *array = Array<int>(n, 0);
} catch (const std::bad_alloc&) { stop_run("memory"); }

}  // namespace

void getbl(int n, ints ia, ints ja, reals a, int format, const ordpar& order, matrec& matrix, int apply) try {
    if (order.blktyp == no_blocking) return;
    if (format != by_rows && format != one_triangle) fail("getbl", " matrix format error", 1051);
    const int entries = ia(n + 1) - 1;
    Rows full{n, Array<int>(ia.part(1, n + 1)), Array<int>(ja.part(1, entries)), Array<double>(a.part(1, entries))};
    if (format == one_triangle) css2csr(n, full.ia, full.ja, full.a);

    make_room(n, matrix);
    const auto blocking = std::ranges::find(blockings, order.blktyp, &Blocking::type);
    // A type that the table lacks, or an empty matrix, gets blocks of one row.
    const auto compute = blocking != std::end(blockings) && n > 0 ? blocking->compute : single_rows;
    compute({full, order, matrix.mnblk, matrix.mblksz, matrix.mblkord});
    invprm(n, matrix.mblkord, matrix.mblkinv);
    if (apply == 1) permute_symmetrically(n, ia, ja, a, format, matrix.mblkord, matrix.mblkinv);

    // Done whatever `apply` says, because blkwgt expects the rows of a block to be adjacent.
    full.permute(matrix.mblkord);
    write_line(run_report, " weight is", blkwgt(n, matrix.mnblk, full.ia, full.ja, full.a, by_rows, matrix.mblksz));
} catch (const std::bad_alloc&) { fail_to_allocate("getbl"); }

double blkwgt(int, int nb, cints ia, cints ja, creals a, int format, cints bsize) {
    if (format != by_rows) stop_run(" incorrect format");
    double weight = 0;
    int first = 1;
    for (const int size : bsize.part(1, nb)) {
        const int behind = first + size;
        for (int k = ia(first); k < ia(behind); ++k)
            if (ja(k) >= first && ja(k) < behind) weight += std::abs(a(k));
        first = behind;
    }
    return weight;
}

void extdiag(int n, ints ia, ints ja, reals a) {
    // Runs backwards so that no entry is overwritten before it has moved, and ia(i) is still the
    // old pointer when row i needs it. With ia = 1, 3, 4, row 2 moves from 3 to 4 and gets its new
    // entry at 5, row 1 stays and gets its own at 3, and ia becomes 1, 4, 6. ja and a need n
    // places more than the old entries.
    for (int i = n; i >= 1; --i) {  // row i moves back by the i - 1 new entries before it
        const int diagonal = position(i, i, ia, ja), added = ia(i + 1) + i - 1;
        a(added) = diagonal != 0 ? a(diagonal) : 0;
        ja(added) = n + i;
        for (int k = ia(i + 1) - 1; k >= ia(i); --k) {
            ja(k + i - 1) = ja(k);
            a(k + i - 1) = a(k);
        }
        ia(i + 1) = added + 1;
    }
}

}  // namespace torvenix
