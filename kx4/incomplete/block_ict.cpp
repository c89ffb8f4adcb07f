/*
 * Builds incomplete block Cholesky factors one block row at a time, letting new blocks arise
 * outside the pattern of the matrix and dropping small ones. For each block row both
 * factorizations gather the contributions of the earlier rows, remove candidates and store what is
 * left, in that order. One limits the number of blocks by size of magnitude; the other adds to the
 * two diagonal blocks concerned for what it drops, and so keeps a running copy of the diagonal.
 * The remaining routines set defaults and print.
 */
#include "kx4/incomplete/block_ict.h"

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/common/session.h"
#include "kx4/common/vectors.h"
#include "kx4/incomplete/ic_prints.h"
#include "kx4/incomplete/ic_rows.h"
#include "kx4/incomplete/upper_blocks.h"
#include "kx4/platform/blas.h"
#include "kx4/sparse/dense_blocks.h"

namespace torvenix {

namespace {

int length(creals block) { return static_cast<int>(block.size()); }
double largest_magnitude(creals block) { return dmaxa(length(block), block); }

/// Lengthens a pool by a block of zeros; returns its position.
std::int64_t append_zeros(Array<double>& pool, std::int64_t count) {
    const std::int64_t first = pool.size() + 1;
    // Positions are stored as int, so the pool may not outgrow that range. The exception takes the
    // same way out as a failed allocation.
    if (first + count > std::numeric_limits<int>::max()) throw std::bad_alloc();
    pool.resize(pool.size() + count);
    std::ranges::fill(pool.from(first), 0);
    return first;
}

/// Writes the factor, block row by block row; its arrays grow with them.
class BlockRows {
public:
    BlockRows(const UpperBlocks& matrix, Array<int>& pointer, Array<int>& column, Array<int>& position,
              Array<double>& value)
        : m_(matrix),
          pointer_(pointer),
          column_(column),
          position_(position),
          value_(value),
          rows_(matrix.nb, pointer, column),
          place_(matrix.nb, 0),
          candidate_(matrix.nb),
          magnitude_(matrix.nb) {
        // The arrays of the caller start empty and lose what they held. `position_` is one longer
        // than the list of blocks: its last element tells where the next block will begin.
        pointer_.resize(m_.nb + 1);
        pointer_(1) = 1;
        column_.resize(0);
        position_ = {1};
        value_.resize(0);
    }

    /// Begins block row i: the pivot block and the candidates are those of the matrix, with `diagonal` for its
    /// diagonal block, minus what earlier block rows contribute.
    void gather(int i, creals diagonal) {
        row_ = i;
        count_ = 0;
        work_.resize(0);
        reached_.resize(0);
        // The pivot block must be the first in the pool, as pivot() looks for it at position 1;
        // candidates follow as they turn up.
        append_zeros(work_, diagonal.size());
        // `entry` is the block that earlier block row k has in column i. Its product with itself
        // goes to the pivot block; products with the blocks after it go to later columns, and may
        // create candidates the matrix does not have. This needs the columns of each stored row in
        // ascending order.
        rows_.serve(i, [&](int k, int entry) {
            subtract_product(k, entry, entry, pivot());
            for (int e = entry + 1; e < pointer_(k + 1); ++e) subtract_product(k, entry, e, block(column_(e)));
        });
        // The matrix may be added after the products, since pivot block and candidates start from
        // zero.
        daxpy(length(diagonal), 1, diagonal, pivot());
        for (int k = m_.ia(i) + 1; k < m_.ia(i + 1); ++k)
            daxpy(length(m_.block(i, k)), 1, m_.block(i, k), block(m_.ja(k)));
    }
    reals pivot() { return work_.part(1, order() * order()); }
    int size() const { return count_; }

    /// Takes out the candidates that `leaves(block column, largest magnitude)`, in the order of their appearance.
    template <class Leaves>
    void remove_if(Leaves leaves) {
        // Closes the gaps in place: if the second and fourth of five leave, the first, third and
        // fifth take places 1 to 3. `leaves` is called once per candidate and may change the pivot
        // block. The blocks that leave stay in `work_`, merely unlisted.
        const int before = std::exchange(count_, 0);
        for (int k = 1; k <= before; ++k) {
            const int j = candidate_(k);
            const double magnitude = largest_magnitude(block(j));
            if (leaves(j, magnitude)) continue;
            candidate_(++count_) = j;
            magnitude_(count_) = magnitude;
        }
    }
    /// Of those that have stayed.
    void keep_largest(std::int64_t most) {
        if (most >= count_) return;
        // Needs the magnitudes that remove_if has written. Afterwards the chosen candidates are no
        // longer in order of appearance; `store` sorts them.
        absplit(magnitude_, candidate_, count_, static_cast<int>(most));
        count_ = static_cast<int>(most);
    }

    /// Appends R, the factor of the pivot block, and R^-T times each candidate. Returns 1 when it replaced R.
    int store(double tolerance) {
        // Must come before the candidates are divided, as these are solved with the factor R and
        // not with the pivot block.
        const int replaced = factor_pivot_block(order(), pivot(), tolerance);
        append(row_, pivot());
        // Ascending columns are what `gather` relies on when it takes the blocks after `entry`.
        ishsrt(count_, candidate_);
        for (const int j : candidate_.part(1, count_)) {
            const reals kept = block(j);
            // Only the half with R^T is solved. The stored blocks thus already contain the pivot,
            // and later rows can subtract their products without another solve.
            for (int c = 0; c < m_.bs(j); ++c)
                dposlj(pivot(), order(), order(), kept.from(1 + c * order()), first_half);
            append(j, kept);
        }
        pointer_(row_ + 1) = static_cast<int>(column_.size()) + 1;
        // From its first block after the pivot on, this row contributes to later ones.
        rows_.wait(row_, pointer_(row_) + 1);
        // Covers dropped candidates as well: a place left behind would make a later row take a
        // stale position for its own block.
        for (const int j : reached_) place_(j) = 0;
        return replaced;
    }

private:
    int order() const { return m_.bs(row_); }

    /// The candidate in block column j; a new one is zero. The view holds until the next new one.
    reals block(int j) {
        // The product is taken in 64 bits, so that append_zeros can judge its true size.
        const std::int64_t count = std::int64_t{order()} * m_.bs(j);
        if (place_(j) == 0) {
            place_(j) = static_cast<int>(append_zeros(work_, count));
            // A block column enters at most once per row, so nb places are enough.
            candidate_(++count_) = j;
            reached_.append(j);
        }
        return work_.part(place_(j), count);
    }
    /// target -= (block `left`)^T (block `right`), both of block row k of the factor.
    void subtract_product(int k, int left, int right, reals target) const {
        // With k of width 2, the row in hand of width 3 and the right column of width 4, a 3 x 2
        // times a 2 x 4 block is subtracted from a 3 x 4 one.
        dgemm('T', 'N', order(), m_.bs(column_(right)), m_.bs(k), -1, value_.from(position_(left)), m_.bs(k),
              value_.from(position_(right)), m_.bs(k), 1, target, order());
    }
    void append(int j, creals values) {
        // `values` must not be a view of `value_`, which may move as it grows; both callers pass
        // parts of `work_`.
        const std::int64_t first = append_zeros(value_, values.size());
        dcopy1(length(values), values, value_.from(first));
        column_.append(j);
        // The start of the next block: after 6 values in an empty factor this is 7.
        position_.append(static_cast<int>(value_.size()) + 1);
    }

    UpperBlocks m_;
    Array<int>&pointer_, &column_, &position_;
    Array<double>& value_;
    WaitingRows rows_;
    int row_ = 0, count_ = 0;
    Array<double> work_;    // the pivot block, then the candidates
    Array<int> place_;      // where they begin, by block column
    Array<int> reached_;    // the block columns of all candidates
    Array<int> candidate_;  // of those that are still in the row
    // Runs parallel to `candidate_`, and is valid only after remove_if.
    Array<double> magnitude_;
};

double relative_threshold(const UpperBlocks& matrix, int i, double drop_tolerance) {
    double sum = 0;
    for (int k = matrix.ia(i) + 1; k < matrix.ia(i + 1); ++k) sum += largest_magnitude(matrix.block(i, k));
    const double count = matrix.ia(i + 1) - matrix.ia(i);
    // The mean of the largest magnitudes, divided by the number of blocks once more. Magnitudes 4,
    // 1 and 1 with drop tolerance 0.3 give 0.3 * 6 / 9 = 0.2. They are those of the matrix, not of
    // the reduced row.
    return drop_tolerance * (largest_magnitude(matrix.block(i, matrix.ia(i))) + sum) / (count * count);
}

/// The diagonal blocks of the block rows to come, as the compensations raise them.
class RunningDiagonal {
public:
    // Copies the diagonal blocks, so that raising them leaves the matrix as it was.
    explicit RunningDiagonal(const UpperBlocks& matrix) : bs_(matrix.bs), position_(matrix.nb) {
        for (int i = 1; i <= matrix.nb; ++i) {
            const creals given = matrix.block(i, matrix.ia(i));
            // The position has to be entered before block(i) can be used as the target of the
            // copy.
            position_(i) = static_cast<int>(append_zeros(value_, given.size()));
            dcopy1(length(given), given, block(i));
        }
    }
    reals block(int i) { return value_.part(position_(i), bs_(i) * bs_(i)); }

    /// Makes up for a dropped block of the given magnitude between the pivot block of row i and diagonal block j.
    void compensate(int i, reals pivot, int j, double magnitude) {
        constexpr double negligible = 1.1e-16;
        if (magnitude < negligible) return;
        const double own = largest_magnitude(pivot), other = largest_magnitude(block(j));
        // Shares the addition by the sizes of the two blocks. With own = 4, other = 1 and
        // magnitude 0.5 the ratio is 2: the pivot diagonal gains 1 and the other 0.25, and their
        // product is the square of the magnitude. If either block is zero, both gain the same.
        const double ratio = own == 0 || other == 0 ? 1 : std::sqrt(own / other);
        dgdadd(bs_(i), bs_(i), ratio * magnitude, pivot);
        dgdadd(bs_(j), bs_(j), magnitude / ratio, block(j));
    }

private:
    cints bs_;
    Array<int> position_;
    Array<double> value_;
};

}  // namespace

void ICTVC(int nb, cints ia, cints ja, cints bpos, cints bs, creals a, Array<int>& pcptr, Array<int>& pcind,
           Array<int>& pcpos, Array<double>& pcval, double tolerance, int& modifications, double drop_tolerance,
           int lsize, int selection, int dropping, int& blocks, int& values) try {
    if (selection != 0) fail_traced("ICTVC", 2001);
    const bool relative = session().mode("ICTVC").follow(dropping);
    const UpperBlocks matrix{nb, ia, ja, bpos, bs, a};
    BlockRows rows(matrix, pcptr, pcind, pcpos, pcval);
    for (int i = 1; i <= nb; ++i) {
        rows.gather(i, matrix.block(i, ia(i)));
        const double threshold = relative ? relative_threshold(matrix, i, drop_tolerance) : drop_tolerance;
        // A magnitude equal to the threshold stays, so a threshold of 0 drops nothing.
        rows.remove_if([=](int, double magnitude) { return magnitude < threshold; });
        // The allowance is `lsize` beyond the off-diagonal blocks of the matrix row: 4 stored
        // blocks and lsize = 2 let 5 candidates stay. A negative lsize counts as 0.
        rows.keep_largest(std::int64_t{std::max(lsize, 0)} + ia(i + 1) - ia(i) - 1);
        // Added to the value that comes in, so the caller has to set the starting count.
        modifications += rows.store(tolerance);
    }
    blocks = static_cast<int>(pcind.size());
    values = static_cast<int>(pcval.size());
} catch (const std::bad_alloc&) { fail_to_allocate("ICTVC"); }

void ICAJVC(int nb, cints ia, cints ja, cints bpos, cints bs, creals a, Array<int>& pcptr, Array<int>& pcind,
            Array<int>& pcpos, Array<double>& pcval, double tolerance, int& modifications, double drop_tolerance,
            int index_capacity, int value_capacity, int selection, int& blocks, int& values) try {
    if (selection != 0) fail_traced("ICAJVC", 2001);
    const UpperBlocks matrix{nb, ia, ja, bpos, bs, a};
    // The capacities are limits to be tested; the arrays themselves grow as needed.
    if (std::min(index_capacity, value_capacity) <= matrix.blocks()) fail_for_capacity("ICAJVC");
    // Held in 64 bits, which carries over to the estimate of the values below.
    const std::int64_t widest = imaxv(nb, bs);
    RunningDiagonal diagonal(matrix);
    BlockRows rows(matrix, pcptr, pcind, pcpos, pcval);
    for (int i = 1; i <= nb; ++i) {
        // Takes the raised diagonal block. Compensations go to columns j > i, whose rows are
        // gathered later, so none comes too late.
        rows.gather(i, diagonal.block(i));
        if (index_capacity <= std::int64_t{pcptr(i)} + 1 + nb) fail_for_capacity("ICAJVC");
        // Fixed before the first candidate is judged, although the compensations then raise the
        // pivot block. Drop tolerance 0.1 and a largest pivot entry of 4 give 0.04, so blocks
        // below 0.2 leave.
        const double bound = drop_tolerance * drop_tolerance * largest_magnitude(rows.pivot());
        rows.remove_if([&](int j, double magnitude) {
            // Written as a negation, so that a magnitude that is not a number keeps its block.
            if (!(magnitude * magnitude < bound)) return false;
            // Changes the pivot block while it is still unfactored; `store` factors it afterwards.
            diagonal.compensate(i, rows.pivot(), j, magnitude);
            return true;
        });
        // An upper estimate that gives every remaining candidate the widest block: 3 candidates
        // and width 4 count 48. It can end the run although the actual blocks would fit.
        if (value_capacity <= rows.size() * widest * widest + pcpos(pcptr(i)) + bs(i) * bs(i))
            fail_for_capacity("ICAJVC");
        modifications += rows.store(tolerance);
    }
    blocks = static_cast<int>(pcind.size());
    values = static_cast<int>(pcval.size());
} catch (const std::bad_alloc&) { fail_to_allocate("ICAJVC"); }

void pinictvc(int level, int unit, double drop_tolerance, int lsize, double& tolerance, int& diagonal_status,
              int& dropping, double default_tolerance, int diagonal_format) {
    // All three are set whatever the level, and before the print, which shows the new tolerance.
    dropping = drop_absolute;
    diagonal_status = pivots_on_diagonal;
    tolerance = default_tolerance;
    print_ic_input(level, unit, " ** Block ICT input parameters **",
                   {drop_tolerance_line(drop_tolerance), lsize_line(lsize), diagonal_format_line(diagonal_format)},
                   {.tolerance = tolerance, .shows_diagonal_status = true});
}

void pinicajvc(int level, int unit, double drop_tolerance, int index_capacity, int value_capacity,
               double& tolerance, int& diagonal_status, int& dropping, double default_tolerance,
               int diagonal_format) {
    dropping = drop_absolute;
    diagonal_status = pivots_on_diagonal;
    tolerance = default_tolerance;
    // No lsize line here, since ICAJVC limits its rows by magnitude alone.
    print_ic_input(level, unit, " ** Ajiz-Jennings input parameters **",
                   {drop_tolerance_line(drop_tolerance), diagonal_format_line(diagonal_format)},
                   {.tolerance = tolerance, .shows_diagonal_status = true});
    print_lines(level, unit,
                {
                    {" Initial size of preconditioner data structures (integers):", index_capacity},
                    {" Initial size of preconditioner data structures (reals):", value_capacity},
                });
}

void poutictvc(int level, int unit, int& format, int& pcclass, int indices, int entries, int reference,
               int modifications, int info) {
    print_block_output(level, unit, " **  Block ICT output parameters **", format, pcclass,
                       {block_ict_factor, indices, entries, reference, modifications, info});
}

void pouticajvc(int level, int unit, int& format, int& pcclass, int index_capacity, int value_capacity, int indices,
                int entries, int reference, int modifications, int reallocations, int info) {
    // The same factor code as for ICTVC, as both store their rows through BlockRows.
    print_block_output(level, unit, " ** Ajiz-Jennings output parameters **", format, pcclass,
                       {block_ict_factor, indices, entries, reference, modifications, info},
                       {
                           {" Final size of preconditioner data structures (integers):", index_capacity},
                           {" Final size of preconditioner data structures (reals):   ", value_capacity},
                       });
    print_lines(level, unit, {reallocations_line(reallocations)});
}

}  // namespace torvenix
