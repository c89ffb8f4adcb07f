/*
 * Builds block approximate inverses whose blocks share one order, by treating them as a case of
 * variable orders. EqualBlocks writes out the block sizes and starts, and FixedSize adds messages
 * to PivotsApart, which does the numerical work. The two entry points run the same steps; they
 * differ in what the pivot array gets and in where the tolerance comes from. The wrapped matrix is
 * made before the builder, which keeps a reference to it and must not outlive it.
 */
#include "kx4/ainv/blocks/fixed_size.h"

#include "kx4/ainv/blocks/pivots_apart.h"
#include "kx4/common/errors.h"
#include "kx4/platform/channels.h"
#include "kx4/preconditioner/pivots.h"

namespace torvenix {

namespace {

/// One order for all blocks is a case of variable orders: the sizes and positions are written out.
class EqualBlocks {
public:
    // With nb zero or negative, ia is not read and the start array has the single entry 1.
    EqualBlocks(int nb, int bs, cints ia, cints ja, creals a)
        : sizes_(std::max(nb, 0), bs),
          starts_(starts(nb > 0 ? ia(nb + 1) - 1 : 0, bs)),
          matrix_(nb, ia, ja, a, sizes_, starts_) {}

    const BlockedMatrix& matrix() const { return matrix_; }

private:
    // There is one start more than there are blocks, so that the end of the last block can be read
    // like the others. With bs = 3 the starts are 1, 10, 19 and so on.
    static Array<int> starts(int blocks, int bs) {
        Array<int> start(blocks + 1);
        for (int p = 0; p <= blocks; ++p) start(p + 1) = p * bs * bs + 1;
        return start;
    }

    // matrix_ is built from these two arrays, and members are initialized in the order of
    // declaration, so they must stay ahead of it.
    Array<int> sizes_, starts_;
    BlockedMatrix matrix_;
};

/// Announces itself and every growth.
class FixedSize : public PivotsApart {
public:
    FixedSize(const EqualBlocks& a, std::string_view routine, const Options& options, const BlockArrays& arrays,
              const Pivots& pivots, int screen_level)
        : PivotsApart(a.matrix(), routine, options, arrays, pivots), screen_level_(screen_level) {
        if (options.level >= 2) write_line(screen, " Symmetric left looking approximate inverse biconjugation");
    }

private:
    void tell_growth(std::string_view what, int room) override {
        if (screen_level_ >= 1) write_line(screen, " Reallocating ", what, " to ", room);
        if (options.level >= 1) write_line(options.unit, " Reallocating ", what, " to", room);
    }

    int screen_level_;
};

constexpr std::string_view with_factors = "AINVBS1", with_inverses = "AINVBS2";

}  // namespace

void AINVBS1(int nb, int bs, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind, Array<double>& zval,
             reals d, double& diagtol, double droptol, int& nzint, int& nzreal, int iprint, int iunit, int irmsg,
             int& ndmod, int dformat, int idrop, int& nzsofar, int& nrealloc, int& nzblk, int& nzent) try {
    // This comes before the builder is made, because the same variable is passed to it as the
    // tolerance.
    diagtol = smallest_pivot;
    const EqualBlocks blocks(nb, bs, ia, ja, a);
    // The store wants an array of positions, but the caller gets none: with equal orders, block p
    // of Z begins at (p - 1) bs^2 + 1.
    Array<int> zpos;
    FixedSize builder(blocks, with_factors, {iprint, iunit, droptol, idrop},
                      {zptr, zind, zpos, zval, nzint, nzreal},
                      {.d = d, .format = dformat, .inverted = false, .tolerance = diagtol}, irmsg);
    // hand_over assigns its arguments, while ndmod is a running total, so the count of this run
    // passes through a local.
    int small_pivots;
    builder.run().hand_over(nzblk, nzent, nrealloc, small_pivots);
    nzsofar = nzblk;
    ndmod += small_pivots;
} catch (const std::bad_alloc&) { fail_to_allocate(with_factors); }

void AINVBS2(int, int nb, int bs, cints ia, cints ja, creals a, Array<int>& zptr, Array<int>& zind,
             Array<double>& zval, reals d, double pivtol, double droptol, int& nzint, int& nzreal, int iprint,
             int iunit, int irmsg, int& ndmod, int dformat, int idrop, int& nzsofar, int& nrealloc, int& nzblk,
             int& nzent) try {
    const EqualBlocks blocks(nb, bs, ia, ja, a);
    Array<int> zpos;
    // Unless dformat is 1, d is also working storage: later columns read the inverses of earlier
    // pivot blocks from it during the run.
    FixedSize builder(blocks, with_inverses, {iprint, iunit, droptol, idrop},
                      {zptr, zind, zpos, zval, nzint, nzreal},
                      {.d = d, .format = dformat, .inverted = true, .tolerance = pivtol}, irmsg);
    int small_pivots;
    builder.run().hand_over(nzblk, nzent, nrealloc, small_pivots);
    nzsofar = nzblk;
    ndmod += small_pivots;
} catch (const std::bad_alloc&) { fail_to_allocate(with_inverses); }

}  // namespace torvenix
