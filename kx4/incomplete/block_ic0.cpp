/*
 * Factors a symmetric block matrix on its own block pattern, working forward: each block row has
 * its pivot block factored, its other blocks divided by that pivot, and its products subtracted
 * from the later block rows. The pattern is copied once, while every pass starts again from the
 * values of the matrix, so the same object can be run repeatedly with a growing shift. The
 * remaining routines set default parameters and print.
 */
#include "kx4/incomplete/block_ic0.h"

#include <optional>

#include "kx4/common/errors.h"
#include "kx4/common/vectors.h"
#include "kx4/incomplete/ic_prints.h"
#include "kx4/incomplete/ic_rules.h"
#include "kx4/incomplete/upper_blocks.h"
#include "kx4/platform/channels.h"
#include "kx4/preconditioner/parameters.h"
#include "kx4/sparse/dense_blocks.h"

namespace torvenix {

namespace {

class BlockIc0 {
public:
    // The factor takes over the pattern unchanged, so later passes rewrite values only. `pcval`
    // and `operations` are kept as references and must outlive the object.
    BlockIc0(const UpperBlocks& matrix, Array<int>& pcptr, Array<int>& pcind, Array<double>& pcval,
             double tolerance, double& operations)
        : m_(matrix), value_(pcval), tolerance_(tolerance), operations_(operations), place_(matrix.nb, 0) {
        pcptr = Array<int>(m_.ia.part(1, m_.nb + 1));
        pcind = Array<int>(m_.ja.part(1, m_.blocks()));
        pcval.resize(m_.values());
    }

    /// One pass; it is given up at the first replaced pivot block beyond `most`. Returns how many there were.
    int factor(std::optional<double> shift = {}, int most = std::numeric_limits<int>::max()) {
        // Wipes out what an abandoned pass has left, including its shift; shifts therefore do not
        // pile up from pass to pass.
        dcopy1(m_.values(), m_.a, value_);
        int modifications = 0;
        for (int i = 1; i <= m_.nb; ++i) {
            modifications += factor_pivot(i, shift);
            // The returned count is then most + 1, which tells the caller that the factor is
            // incomplete.
            if (modifications > most) break;
            divide_row(i);
            eliminate(i);
        }
        return modifications;
    }

private:
    // Relies on the diagonal block being the first one of its block row; the loops that start at
    // ia(i) + 1 do so too.
    reals pivot(int i) { return value_.from(m_.bpos(m_.ia(i))); }

    int factor_pivot(int i, std::optional<double> shift) {
        const int order = m_.bs(i);
        if (shift) {
            // Adding the shift only now equals adding it to A at the start, since the earlier
            // block rows have merely subtracted from this block.
            dgdadd(order, order, *shift, pivot(i));
            operations_ += order;
        }
        // Order 3 counts 18 + 6 = 24. The leading 2.0 keeps the product out of integer arithmetic.
        operations_ += std::floor(2.0 * order * order * order / 3) + 6;
        return factor_pivot_block(order, pivot(i), tolerance_);
    }
    /// T_ij := P_i^-1 U_ij; the blocks U_ij are set aside, one after another.
    void divide_row(int i) {
        const int order = m_.bs(i);
        undivided_.resize(0);
        for (int k = m_.ia(i) + 1; k < m_.ia(i + 1); ++k) {
            const int width = m_.bs(m_.ja(k));
            const reals block = value_.part(m_.bpos(k), order * width);
            // `eliminate` needs U_ij next to T_ij, and the solve below overwrites U_ij in place.
            for (const double entry : block) undivided_.append(entry);
            // One column at a time: with order 3 the columns of the block begin at 1, 4 and 7.
            for (int c = 0; c < width; ++c) dposl(pivot(i), order, order, block.from(1 + c * order));
            operations_ += 2.0 * order * width * (order + 1) + 3;
        }
    }
    /// Block (j, l) -= U_ij^T T_il, where the pattern has one.
    void eliminate(int i) {
        const int order = m_.bs(i);
        // Positions count from 1, so 0 is free to mean that block row i has no block in that
        // column.
        for (int k = m_.ia(i); k < m_.ia(i + 1); ++k) place_(m_.ja(k)) = m_.bpos(k);
        for (int k = m_.ia(i) + 1, aside = 1; k < m_.ia(i + 1); ++k) {
            const int j = m_.ja(k);
            // Only blocks that block row j already stores are visited; a product that falls
            // outside the pattern is lost.
            for (int e = m_.ia(j); e < m_.ia(j + 1); ++e) {
                const int l = m_.ja(e);
                if (place_(l) == 0) continue;
                bkmtns(m_.bs(j), m_.bs(l), order, undivided_, value_, value_, aside, place_(l), m_.bpos(e));
                operations_ += 2.0 * m_.bs(j) * m_.bs(l) * (order + 1) + 6;
            }
            // Follows the order in which divide_row set the blocks aside. With order 2 and widths
            // 2 and 3 they begin at 1 and 5.
            aside += order * m_.bs(j);
        }
        // Clears just the columns of this block row, so the cost does not depend on nb.
        for (int k = m_.ia(i); k < m_.ia(i + 1); ++k) place_(m_.ja(k)) = 0;
    }

    UpperBlocks m_;
    Array<double>& value_;
    double tolerance_;
    double& operations_;
    Array<int> place_;  // where the block of the row in hand begins, by block column
    Array<double> undivided_;
};

}  // namespace

void IC0RVC(int nb, cints ia, cints ja, cints bpos, cints bs, creals a, Array<int>& pcptr, Array<int>& pcind,
            Array<double>& pcval, double tolerance, int& modifications, int& blocks, int& values,
            double& operations) try {
    const UpperBlocks matrix{nb, ia, ja, bpos, bs, a};
    modifications = BlockIc0(matrix, pcptr, pcind, pcval, tolerance, operations).factor();
    blocks = matrix.blocks();
    values = matrix.values();
} catch (const std::bad_alloc&) { fail_to_allocate("IC0RVC"); }

void IC0RVC2(int nb, cints ia, cints ja, cints bpos, cints bs, creals a, Array<int>& pcptr, Array<int>& pcind,
             Array<double>& pcval, double tolerance, int& modifications, int& blocks, int& values, int strategy,
             double& shift, int most_modifications, double& operations) try {
    const UpperBlocks matrix{nb, ia, ja, bpos, bs, a};
    blocks = matrix.blocks();
    values = matrix.values();
    BlockIc0 ic0(matrix, pcptr, pcind, pcval, tolerance, operations);
    const bool may_restart =
        strategy == growing_shift && std::isfinite(tolerance) && std::isfinite(dmaxa(values, a));
    // A negative limit counts as 0: the first replaced block then causes a new start.
    const int most = std::max(most_modifications, 0);
    // The step stays fixed, so growth is linear: 0.5, 1, 1.5. A negative shift climbs through
    // zero: -0.5, 0, 0.5.
    const double step = std::abs(shift);
    // A shift of 0 has step 0 and never enters the loop; a step lost in rounding ends it.
    while (may_restart && shift + step != shift && std::isfinite(shift + step)) {
        modifications = ic0.factor(shift, most);
        if (modifications <= most) return;
        shift += step;
        write_line(screen, " New shift is", shift);
    }
    // The last resort, and the only pass without growing_shift. It has no limit, so it always runs
    // through all block rows, and `modifications` may exceed the limit given.
    modifications = ic0.factor(shift);
} catch (const std::bad_alloc&) { fail_to_allocate("IC0RVC2"); }

void pinic0rvc(int level, int unit, double& tolerance, int& diagonal_status, double default_tolerance,
               int diagonal_format) {
    // Set before the call, because the print shows the new tolerance.
    diagonal_status = pivots_on_diagonal;
    tolerance = default_tolerance;
    print_ic_input(level, unit, " ** Block IC0 input parameters **", {diagonal_format_line(diagonal_format)},
                   {.tolerance = tolerance, .shows_diagonal_status = true, .shows_dropping = false});
}

void pinic0rvc2(int level, int unit, double& tolerance, int& diagonal_status, double default_tolerance,
                int diagonal_format, int strategy, double shift, int most_modifications) {
    pinic0rvc(level, unit, tolerance, diagonal_status, default_tolerance, diagonal_format);
    print_lines(level, unit,
                {
                    {" Shift strategy: ", strategy},
                    {" Shift value:    ", shift},
                    {" Shift modifier: ", most_modifications},
                });
}

void poutic0rvc(int level, int unit, int& format, int& pcclass, int indices, int entries, int reference,
                int modifications, int info) {
    // The two labels differ in the blank at their end, which only the screen gets.
    print_block_output(level, unit, " **  Block IC0 output parameters **", format, pcclass,
                       {block_ic0_factor, indices, entries, reference, modifications, info}, {},
                       unit == screen ? " Info status of the preconditioner computation: "
                                      : " Info status of the preconditioner computation:");
}

}  // namespace torvenix
