/*
 * Runs the stabilized builder on a matrix with variable block orders and hands its counts to the
 * caller. The unnamed argument, a tolerance, is not read.
 */
#include "kx4/ainv/blocks/stabilized.h"

#include "kx4/ainv/blocks/pivots_within.h"
#include "kx4/common/errors.h"

namespace torvenix {

namespace {

constexpr std::string_view stabilized = "AINVSV3S";

}  // namespace

void AINVSV3S(int nb, cints ia, cints ja, creals a, cints bsize, cints bpos, Array<int>& zptr, Array<int>& zind,
              Array<int>& zpos, Array<double>& zval, int iprint, int iunit, double, double droptol, int& nzint,
              int& nzreal, int& ndmod, int idrop, int& nzsofar, int& nzblk, int& nzent, double& nflop,
              int& nrealloc) try {
    const BlockedMatrix blocks(nb, ia, ja, a, bsize, bpos);
    StabilizedBlocks builder(blocks, stabilized, {iprint, iunit, droptol, idrop},
                             {zptr, zind, zpos, zval, nzint, nzreal}, nflop);
    // ndmod is assigned here, not added to as in AINVBS1, whereas nflop grows from the value it
    // had on entry.
    builder.run().hand_over(nzblk, nzent, nrealloc, ndmod);
    nzsofar = nzblk;
} catch (const std::bad_alloc&) { fail_to_allocate(stabilized); }

}  // namespace torvenix
