/*
 * Builds a corrected matrix M from A by one of many types, chosen by `order.cortype`. `mptsf`
 * lends the arrays of A to a `Correction`, whose `build` either handles the type in its switch or
 * looks it up among the types that change an entry or a line. Depending on the type, it also
 * leaves an update matrix and a code telling which update goes with M. Row pointers and indices
 * count from 1, and a negative column index is a marked entry, whose meaning depends on the step
 * at hand. Steps may change the storage of A itself, so its format is passed back as well.
 */
#include "kx4/files/corrections.h"

#include <algorithm>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/sorts.h"
#include "kx4/common/vectors.h"
#include "kx4/files/formats.h"
#include "kx4/files/matrix_reader.h"
#include "kx4/files/transformations.h"
#include "kx4/matching/column_groups.h"
#include "kx4/matching/grouped_products.h"
#include "kx4/ordering/elimination_tree.h"
#include "kx4/ordering/graph.h"
#include "kx4/ordering/minimum_degree.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/algebra.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/dropping.h"
#include "kx4/sparse/marks.h"
#include "kx4/sparse/norms.h"
#include "kx4/sparse/row_filter.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/sparse/rows.h"
#include "kx4/sparse/submatrices.h"
#include "kx4/sparse/toolkit/row_formats.h"
#include "kx4/sparse/transpose.h"
#include "kx4/sparse/triangles.h"
#include "kx4/testgen/patterns.h"

namespace torvenix {

namespace {

constexpr std::string_view routine = "mptsf";

/// The types that transform a copy of A, and their update code when i = j and otherwise.
struct LineType {
    // The update codes apply to the cases `i == j` and `i != j` in that order, and a row that
    // leaves them out means that no update goes with the type.
    int type;
    trkind change;
    int update_on_diagonal = no_update, update_off_diagonal = no_update;
};
// Only types without a case of their own in `build` are looked up here. Type 341, for example,
// selects `smw_diagonal_entry` when `i` equals `j` and `smw_other_entry` otherwise.
constexpr LineType line_types[] = {
    {330, shifted_entry, smw_rank_one, smw_rank_one},
    {331, filled_line},
    {341, shifted_entry, smw_diagonal_entry, smw_other_entry},
    {342, filled_line, smw_shift, smw_entries},
    {343, shifted_line, smw_shift, smw_entries},
    {344, line_against_diagonal, no_update, smw_entries_and_opposite_shift},
    {cor_difference_of_shifts, line_and_diagonal, smw_shift, smw_entries_and_shift},
    {346, line_and_diagonal, smw_second_triangle, smw_second_triangle},
    {347, line_against_diagonal, smw_second_triangle, smw_second_triangle},
    {350, filled_line},
    {353, shifted_line},
    {354, line_against_diagonal},
    {355, line_and_diagonal},
};

// Whole matrices

int entries(const matrec& m) { return m.mrowp(m.mncol + 1) - 1; }

// `count` is only room; the true length is known once the row pointers are filled, and `trim` then
// cuts the arrays to it. With pointers 1, 3, 4, 6 for three rows, `entries` gives 5.
matrec with_room(int n, int count) {
    matrec m;
    m.mncol = n;
    m.mrowp.resize(n + 1);
    m.mcoli.resize(count);
    m.mvals.resize(count);
    return m;
}

void trim(matrec& m) {
    m.mcoli.resize(entries(m));
    m.mvals.resize(entries(m));
}

// Swaps the arrays without copying them, so a second call with the same arguments undoes the
// first.
void exchange(matrec& m, Array<int>& ia, Array<int>& ja, Array<double>& a) {
    m.mrowp.swap(ia);
    m.mcoli.swap(ja);
    m.mvals.swap(a);
}

/// What kernel(ia, ja, a, iao, jao, ao) makes of a matrix, which is no larger.
template <class Kernel>
matrec derived(const matrec& from, Kernel kernel) {
    // The result gets as much room as the source has entries, so a kernel that adds entries would
    // write past the arrays.
    matrec m = with_room(from.mncol, entries(from));
    kernel(from.mrowp, from.mcoli, from.mvals, m.mrowp, m.mcoli, m.mvals);
    trim(m);
    return m;
}

/// By `trnmk`, which keeps marks, or by `trnunm`, which drops the marked entries.
matrec transposed(const matrec& m, decltype(trnmk) kernel = trnmk) {
    return derived(m, [&](auto&... arrays) { kernel(m.mncol, m.mncol, arrays...); });
}

/// The values of `source` on a pattern that is chosen beforehand, or among its own entries.
matrec on_pattern(patcode code, double tolerance, const matrec& source) {
    const int n = source.mncol;
    const cints ia = source.mrowp, ja = source.mcoli;
    const creals a = source.mvals;
    int count = 0;
    // Two passes with the same code and tolerance: `patsize` finds how much room is needed and
    // `genpatt` writes the pattern into it. Values come last, because `patfill` needs the finished
    // pattern.
    patsize(n, code, tolerance, ia, ja, a, count, ia, ja, a);
    matrec m = with_room(n, count);
    genpatt(n, code, tolerance, ia, ja, a, m.mrowp, m.mcoli, ia, ja, a);
    trim(m);
    patfill(n, ia, ja, a, m.mrowp, m.mcoli, m.mvals);
    return m;
}

// Brings a matrix that was just read to the wanted storage, with storage by rows as the halfway
// house between the others. A matrix given as one triangle and wanted by columns therefore passes
// through both conversions below.
void bring_to_storage(matrec& m, int storage) {
    const int n = m.mncol;
    if (m.mstfmt == dense_by_rows) {  // read by columns it is the transpose
        matrec sparse = with_room(n, m.mnnz);
        int no_room;
        den2cnr(n, n, m.mnnz, m.mvals, n, sparse.mvals, sparse.mcoli, sparse.mrowp, no_room);
        exchange(m, sparse.mrowp, sparse.mcoli, sparse.mvals);
        // The arrays now hold the transpose by rows, which is the same as the matrix by columns,
        // so setting the format is enough and no further transposition is needed.
        m.mstfmt = by_columns;
    }
    if (m.mstfmt != storage && m.mstfmt != by_rows) trancs2(n, m.mrowp, m.mcoli, m.mvals, m.mstfmt);
    if (m.mstfmt == by_rows && storage == by_columns) trancs2(n, m.mrowp, m.mcoli, m.mvals, m.mstfmt);
    // A triangle is taken only after the matrix has reached storage by rows. The sort follows the
    // conversions, so it orders the arrays in their final form.
    if (storage == one_triangle) getupi(n, m.mrowp, m.mcoli, m.mvals);
    srtcsr(n, m.mrowp, m.mcoli, m.mvals);
    m.mstfmt = storage;
}

void order_by_minimum_degree(matrec& m) {
    const int n = m.mncol;
    Graph graph = sum_graph(n, m.mrowp, m.mcoli);
    Array<int> perm(n), inverse(n);
    mmd(n, graph.xadj, graph.adjncy, {}, by_rows, perm, 0);
    invert_checked(routine, n, perm, inverse);
    csrsperm(n, m.mrowp, m.mcoli, m.mvals, perm, inverse);
}

/// Chooses, by a mark, the entries of whole groups of orthogonal columns, one group in each round.
class ColourRounds {
public:
    // In `chosen_` a negative index means that the entry belongs to the result. The diagonal or
    // the large entries are marked at the outset, so they are kept even when no round follows.
    ColourRounds(const matrec& a, int type, double tolerance)
        : n_(a.mncol), chosen_(a), columns_(transposed(a)), left_(n_, 0) {
        Array<int> tally(n_, 0);
        double row_maximum;
        if (type == cor_diagonal_and_colours) mkdiag(n_, a.mrowp, chosen_.mcoli, tally);
        else mkbig(n_, a.mrowp, chosen_.mcoli, a.mvals, tolerance, tally, row_maximum);
        // For this type the tally becomes the sort key for `order_`, and the marks that produced
        // it are removed again. The result then starts empty and consists solely of what the
        // rounds choose.
        if (type == cor_colours_by_weight) {  // the large entries only rank the columns
            negunmk(n_, a.mrowp, chosen_.mcoli);
            for (int& large : tally) large = -large;
            order_.resize(n_);
            iident(n_, order_);
            isrtdsc(n_, tally, order_);
        }
        // Counted after the marking, so entries chosen at the outset are not included: a column
        // with three entries, one of them marked, starts at 2.
        for (const int j : chosen_.mcoli.part(1, entries(a)))
            if (j > 0) ++left_(j);
    }

    matrec run(int rounds) {
        for (int done = 0; done < rounds; ++done) {
            // All columns are exhausted, so further rounds could add nothing. `done` is the number
            // of groups taken so far.
            if (std::ranges::count(left_, 0) == n_) {
                write_line(screen, done, " colors are sufficient");
                break;
            }
            choose_group();
        }
        // `cntmk` gives the exact number of marked entries, so this matrix needs no trimming.
        matrec m = with_room(n_, cntmk(n_, chosen_.mrowp, chosen_.mcoli));
        splmk(n_, chosen_.mrowp, chosen_.mcoli, chosen_.mvals, m.mrowp, m.mcoli, m.mvals);
        return m;
    }

private:
    void choose_group() {
        // `state` and `group` are new in each round. A column that was not taken this time can be
        // tried again in the next one, while a taken column has no unmarked entry left.
        Array<int> state(n_), group(n_);
        int size;
        // A column that is used up comes last, where it keeps no other out of the group.
        std::stable_partition(order_.begin(), order_.end(), [&](int j) { return left_(j) != 0; });
        (order_.empty() ? indset : indsetp)(n_, chosen_.mrowp, chosen_.mcoli, columns_.mrowp, columns_.mcoli, state,
                                            size, group, order_.empty() ? left_ : order_);
        for (int& j : chosen_.mcoli.part(1, entries(chosen_)))
            if (j > 0 && state(j) == column_taken) {
                // The count is lowered before the sign changes, because a negative `j` is no valid
                // index.
                --left_(j);
                j = -j;
            }
    }

    int n_;
    // `chosen_` keeps the pointers of A throughout and only the signs of its indices change.
    // `columns_` is the transpose of the unmarked A and is not altered by the rounds.
    matrec chosen_, columns_;
    Array<int> left_;   ///< entries of each column that are not chosen yet
    Array<int> order_;  ///< in which the columns are tried; empty for the natural one
};

/// One call: A, the records of the caller, and the steps that the types are made of.
struct Correction {
    // `mptsf` fills this structure by position, so the order of the members is part of its use.
    // All but `n` are references: a step that writes to `order` or `a` changes what the caller
    // sees.
    int n;
    matrec& a;
    const matrec& record;
    ordpar& order;
    matrec& second;
    updrec& update;
    updsel& selection;

    /// M; without arrays for a type that builds none.
    matrec build() {
        const double tolerance = order.pattern_drop;
        switch (order.cortype) {
            case cor_none: return a;
            case cor_compensated:
                expand();
                // The norm is taken after `expand`, since in one triangle an entry off the
                // diagonal would count once instead of twice. The variant that works on A as
                // stored skips both steps and records the number of entries instead.
                order.matrix_norm = frbcsr(n, a.mrowp, a.mvals);
                return compensate();
            case cor_manteuffel_shift: expand(); return changed(shifted_diagonal, order.alpha);
            case cor_diagonal_block:
                expand();
                return derived(a, [&](auto&... arrays) { lbdiag(n, order.diagonal_block, arrays...); });
            case cor_last_coupling: return changed(shifted_last_coupling, order.sigma);
            case cor_absolute_dropping: return triangle_without_small(dropcp);
            case cor_relative_dropping: return triangle_without_small(dropcpr);
            // This call does not return, so the case does not run on into the next one.
            case cor_skeleton: end_after_elimination_tree();
            case cor_sparsified: return rebuilt_on_own_groups(on_pattern(filtered_a_pattern, tolerance, a));
            case cor_large_and_colours:
            case cor_diagonal_and_colours:
            case cor_colours_by_weight:
                // The rounds decide which entries M has, but the groups come from the whole of A.
                // Sums over a group therefore include entries of A that are not in the pattern.
                return rebuilt(ColourRounds(a, order.cortype, tolerance).run(order.extra_colours), a, groups_of(a));
            case cor_three_diagonals: return on_pattern(tridiagonal_pattern, 0, a);
            case cor_five_diagonals: return counted(on_pattern(pentadiagonal_pattern, 0, a));
            case cor_compensated_as_stored: return counted(compensate());
            case cor_large_entries: return large_entries_of_completed();
            case cor_error_to_diagonal: return lump_small_entries();
            case cor_pattern_of_b:
            case cor_values_of_b:
            case cor_values_of_ordered_b: return rebuilt_on_second();
            // These types leave their result in `second`, and the empty matrix tells `mptsf` to
            // leave the arrays of M alone.
            case cor_b_alone:
            case cor_b_and_low_rank:
            case cor_b_and_triangle: sparsify_second(); return {};
        }
        const LineType* line = std::ranges::find(line_types, order.cortype, &LineType::type);
        return line != std::end(line_types) ? changed_with_update(*line) : matrec{};
    }

    matrec counted(matrec m) {
        order.corrected_entries = entries(m);
        return m;
    }
    // Converts A itself, not a copy, and `trancs2` updates the format with it. `mptsf` reports the
    // new format to the caller afterwards.
    void expand() {
        if (a.mstfmt == one_triangle) trancs2(n, a.mrowp, a.mcoli, a.mvals, a.mstfmt);
    }
    void reduce() {
        // A matrix that is already one triangle, or is stored by columns, passes through
        // unchanged.
        if (a.mstfmt != by_rows) return;
        getup1(n, a.mrowp, a.mcoli, a.mvals);
        trim(a);
        a.mstfmt = one_triangle;
    }

    matrec compensate() {
        matrec m =
            derived(a, [&](auto&... arrays) { csdcr(n, arrays..., order.removed_entries, order.removed_norm); });
        // With 0.5 stored at (2, 5), the loop adds 0.5 to the first entry of row 5. The diagonal
        // must therefore be present and come first in each row of the triangle, and still do so
        // after `csdcr`. The values are read from A, because the entry is no longer in M.
        if (a.mstfmt == one_triangle)  // an entry stands for its mirror image too, which is removed from row j
            for (int i = 1; i <= n; ++i)
                for (int k = a.mrowp(i); k < a.mrowp(i + 1); ++k)
                    if (const int j = a.mcoli(k); j != i && a.mvals(k) > 0) m.mvals(m.mrowp(j)) += a.mvals(k);
        return m;
    }
    matrec triangle_without_small(decltype(dropcp) drop) {
        reduce();
        return derived(a, [&](auto&... arrays) { drop(n, order.correction_drop, arrays...); });
    }
    [[noreturn]] void end_after_elimination_tree() {
        reduce();
        Array<int> parent(n);
        eltree0(n, a.mrowp, a.mcoli, parent);
        stop_run("");
    }
    matrec large_entries_of_completed() {
        int added;
        // The diagonal is completed in A itself, so the number of spared entries below is measured
        // against the completed matrix, not against the one that was passed in.
        adgsrt(n, a.mrowp, a.mcoli, a.mvals, added);
        matrec m = counted(on_pattern(filtered_a_pattern, order.pattern_drop, a));
        write_line(screen, "spared =", entries(a) - entries(m));
        return m;
    }

    // Changed entries and lines

    matrec changed(trkind change, double sigma) const {
        matrec m = a;
        // A record of its own carries the shift, so that `order` keeps its values, whether the
        // shift comes from `alpha` or from `sigma`. `mltsf` reads and writes the same copy of A.
        ordpar shift;
        shift.sigma = sigma;
        mltsf(change, n, m, shift, m);
        return m;
    }
    matrec changed_with_update(const LineType& line) {
        const bool on_diagonal = order.i == order.j,
                   by_difference = line.type == cor_difference_of_shifts && on_diagonal;
        // When the line is the diagonal itself, both values fall on the same entries and are
        // merged into one: `sigma` 2 and `sigma2` 5 become a single change by 3, applied as a
        // filled line. The difference stays in `order.sigma`, so the caller must set `sigma` anew
        // before using the record again.
        if (by_difference) order.sigma = order.sigma2 - order.sigma;
        matrec m = a;
        mltsf(by_difference ? filled_line : line.change, n, m, order, m);
        selection.code = on_diagonal ? line.update_on_diagonal : line.update_off_diagonal;
        // The second triangle is built from the pattern of A, not from that of M. Type 346 passes
        // `sigma2` for the diagonal; type 347 passes the negative of `sigma`, since there the
        // diagonal is changed against the line.
        if (selection.code == smw_second_triangle)
            dlupdm(n, a.mrowp, a.mcoli, update.ptr, update.ind, update.val, order.i, order.j, order.sigma,
                   line.change == line_and_diagonal ? order.sigma2 : -order.sigma);
        return m;
    }

    // Grouped products

    /// The group of each column. Only the best of three colourings reads marks.
    Array<int> groups_of(matrec rows) {
        enum { by_best_colouring, by_greedy_colouring };
        if (record.mcolgrp != by_best_colouring && record.mcolgrp != by_greedy_colouring)
            fail_traced(routine, 2001);
        // Marks must go before the transposition, because `trnmk` would carry them into the
        // columns as well. `rows` is a copy, so a caller that still needs its marks keeps them.
        if (record.mcolgrp == by_greedy_colouring) negunmk(n, rows.mrowp, rows.mcoli);
        const matrec columns = transposed(rows);
        Array<int> group(n);
        int zero;
        // Both branches also set `order.column_groups`, which `rebuilt` reads. The groups must
        // therefore be computed before that method's body runs, as they are when passed as its
        // argument.
        if (record.mcolgrp == by_greedy_colouring)
            cpr(n, rows.mrowp, rows.mcoli, columns.mrowp, columns.mcoli, order.column_groups, group);
        else
            mfcount(n, rows.mrowp, rows.mcoli, rows.mvals, columns.mrowp, columns.mcoli, order.column_groups, group,
                    zero, order.cortype);
        return group;
    }
    /// Entry (r, c) of the pattern := the sum of row r of `source` over the group of c. Marked entries
    /// leave the pattern.
    matrec rebuilt(const matrec& pattern, const matrec& source, cints group, decltype(mf1p_s) construct = mf1p_s) {
        // The kernels work by columns, hence the transpositions. If columns 2 and 5 form a group
        // and row 1 of the source holds 3 and 1 there, an entry (1, 2) of the pattern becomes 4
        // with the default kernel.
        const matrec from = transposed(source);
        matrec to = transposed(pattern);
        construct(n, from.mrowp, from.mcoli, from.mvals, to.mrowp, to.mcoli, to.mvals, order.column_groups, group);
        // `trnunm` restores the rows and drops the marked entries in the same step, so the
        // recorded count covers only what stays.
        return counted(transposed(to, trnunm));
    }
    matrec rebuilt_on_own_groups(const matrec& pattern) { return rebuilt(pattern, a, groups_of(pattern)); }
    matrec lump_small_entries() {
        matrec marked = a;
        double row_maximum;
        int kept;
        mksmall(n, marked.mrowp, marked.mcoli, marked.mvals, order.pattern_drop, row_maximum, kept);
        const Array<int> group = groups_of(marked);
        // A small entry in the group of its diagonal is part of that product, which must not be added to itself.
        const matrec pattern = derived(marked, [&](auto&... arrays) {
            // Entries that are not marked stay. A small one in row 4 and column 7 goes at once if
            // columns 4 and 7 share a group; otherwise it remains, still marked, for `mfconstr3`
            // and disappears in the last transposition of `rebuilt`.
            filter_columns(n, arrays..., [&](int i, int j) { return j > 0 || group(-j) != group(i); });
        });
        return rebuilt(pattern, a, group, mfconstr3);
    }

    // A second matrix

    void read_second() {
        constexpr int channel = 56, incompatible = 46;
        // The channel may still be open from earlier use, so it is closed before the file is
        // opened on it.
        close_channel(channel);
        imopen2(order.auxiliary_name, channel, 0);
        // The file of B is read in the format of A's file, so both must be written alike.
        second.mfilfmt = record.mfilfmt;
        immat3(channel, second);
        close_channel(channel);
        if (second.mncol != n) fail_traced(routine, incompatible);
        // Patterns and differences are formed row against row, so B must have the storage that A
        // has at this point.
        bring_to_storage(second, a.mstfmt);
    }
    matrec rebuilt_on_second() {
        read_second();
        if (order.cortype == cor_values_of_ordered_b) {
            // The ordering below works on B stored by rows, and B has just been given the storage
            // of A, so any other storage ends the run.
            if (a.mstfmt != by_rows) stop_run(" error");
            order_by_minimum_degree(second);
        }
        const matrec pattern = on_pattern(filtered_b_pattern, order.pattern_drop, second);
        // With the pattern of B alone, the values are sums of entries of A. Otherwise B supplies
        // the values too, and the groups come from the whole of B, not from its filtered pattern.
        matrec m = order.cortype == cor_pattern_of_b ? rebuilt_on_own_groups(pattern)
                                                     : rebuilt(pattern, second, groups_of(second));
        release(second.mrowp, second.mcoli, second.mvals);
        return m;
    }
    void sparsify_second() {
        read_second();
        matrec large = counted(on_pattern(filtered_b_pattern, order.pattern_drop, second));
        // From here on `second` holds only the entries of B that passed the tolerance. The
        // difference below must follow this exchange, so that it also contains what was dropped.
        exchange(second, large.mrowp, large.mcoli, large.mvals);
        // The selection stays at `no_update`, as `mptsf` has set it, since B without a correction
        // has no second part.
        if (order.cortype == cor_b_alone) return;

        matrec c;
        matdif(a, second, c);
        const bool low_rank = order.cortype == cor_b_and_low_rank;
        if (low_rank)
            upsel(n, c.mrowp, c.mcoli, c.mvals, update.selected, update.ptr, update.ind, update.val,
                  update.diagonal, 1, 0);
        else upxdrop(n, c.mrowp, c.mcoli, c.mvals, update.ptr, update.ind, update.val, 1, 0);
        selection.code = low_rank ? smw_second_triangle_and_diagonal : smw_second_triangle;
    }
};

}  // namespace

void mptsf(int n, Array<int>& ia, Array<int>& ja, Array<double>& a, Array<int>& im, Array<int>& jm,
           Array<double>& m, int& storage, matrec& record, ordpar& order, matrec& second, updrec& update,
           updsel& selection) try {
    // Reset at the start, because several types do not touch it and a code from an earlier call
    // would otherwise remain in force.
    selection.code = no_update;
    matrec given;  // borrows the arrays of A
    given.mncol = n;
    given.mstfmt = record.mstfmt;
    // During the build the caller's arrays are held by `given`, and the exchange after it hands
    // them back, possibly converted. Nothing in between may refer to `ia`, `ja` or `a`.
    exchange(given, ia, ja, a);
    matrec corrected = Correction{n, given, record, order, second, update, selection}.build();
    exchange(given, ia, ja, a);
    record.mstfmt = given.mstfmt;

    // Without row pointers no M was built, and `im`, `jm`, `m` and `storage` keep what the caller
    // had in them.
    if (corrected.mrowp.empty()) return;
    exchange(corrected, im, jm, m);
    if (order.cortype < cor_b_alone) storage = record.mstfmt;
} catch (const std::bad_alloc&) { fail_to_allocate(routine); }

// Writes, row by row, the diagonal and the parallel line through (i, j) wherever A has an entry,
// with the given values negated. The old contents of the three arrays are discarded.
void dlupdm(int n, cints ia, cints ja, Array<int>& iu, Array<int>& ju, Array<double>& u, int i, int j,
            double line_value, double diagonal_value) try {
    check_line(n, i, j);
    iu = {1};
    release(ju, u);
    const auto put = [&](int column, double value) {
        ju.append(column);
        u.append(value);
    };
    for (int r = 1; r <= n; ++r) {
        // The diagonal comes first and is stored even where A has none, then as a zero, so each
        // row has at least one entry. With i = 2, j = 5, a line value of 0.5 and a diagonal value
        // of 0.2, row 1 gets -0.2 at column 1 and -0.5 at column 4, if A has both entries.
        put(r, !position(r, r, ia, ja) ? 0 : i == j ? -line_value : -diagonal_value);
        if (i != j && position(r, r + (j - i), ia, ja)) put(r + (j - i), -line_value);
        iu.append(entry_count(routine, ju.size()) + 1);
    }
} catch (const std::bad_alloc&) { fail_to_allocate(routine); }

// Inside the leading block of order `k` only the diagonal is kept; outside it the whole pattern
// stays. With `k` = 2, entry (1, 2) goes while (1, 3) and (3, 1) remain.
void lbdiag(int n, int k, cints ia, cints ja, creals a, ints iao, ints jao, reals ao) {
    filter_columns(n, ia, ja, a, iao, jao, ao, [=](int i, int j) { return i == j || i > k || j > k; });
    // In the first `k` rows the diagonal becomes 1 and the entries to the right of the block keep
    // their values from A; in later rows all values become 1.
    for (int i = 1; i <= n; ++i)
        for (int p = iao(i); p < iao(i + 1); ++p)
            if (i > k || jao(p) == i) ao(p) = 1;
}

}  // namespace torvenix
