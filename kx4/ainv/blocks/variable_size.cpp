/*
 * Entry points that turn the flat argument lists of three block factorizations into a
 * BlockedMatrix view and a builder with its options, run the builder and pass its counts back to
 * the caller. The arrays of Z go in by reference, so the builder grows them in place, while the
 * block counts are written only after the run has returned. Each body is a function try block, so
 * running out of memory anywhere in it, the construction of matrix and builder included, is
 * reported under the routine's own name.
 */
#include "kx4/ainv/blocks/variable_size.h"

#include "kx4/ainv/blocks/pivots_apart.h"
#include "kx4/ainv/blocks/pivots_within.h"
#include "kx4/common/errors.h"
#include "kx4/preconditioner/pivots.h"

namespace torvenix {

namespace {

constexpr std::string_view apart = "AINVVCE", within = "AINVVCL", within_too = "AINVVCM";

}  // namespace

void AINVVCE(int nb, cints ia, cints ja, creals a, cints bsize, cints bpos, Array<int>& zptr, Array<int>& zind,
             Array<int>& zpos, Array<double>& zval, reals d, double& diagtol, double droptol, int& nzint,
             int& nzreal, int iprint, int iunit, int& ndmod, int dformat, int idrop, int& nzblk, int& info) try {
    // Comes before the builder, whose options take their tolerance from this variable.
    diagtol = smallest_pivot;
    const BlockedMatrix blocks(nb, ia, ja, a, bsize, bpos);
    PivotsApart builder(blocks, apart, {iprint, iunit, droptol, idrop}, {zptr, zind, zpos, zval, nzint, nzreal},
                        {.d = d, .format = dformat, .inverted = false, .tolerance = diagtol});
    announce_conjugation(iprint);
    const BlockCounts counts = builder.run();
    // Added to what the caller had, whereas nzblk is overwritten.
    ndmod += counts.modifications;
    nzblk = counts.blocks;
    info = 0;
} catch (const std::bad_alloc&) { fail_to_allocate(apart); }

void AINVVCL(int nb, cints ia, cints ja, creals a, cints bsize, cints bpos, Array<int>& zptr, Array<int>& zind,
             Array<int>& zpos, Array<double>& zval, int iprint, int iunit, double, double droptol, int& nzint,
             int& nzreal, int& ndmod, int idrop, int& nzsofar, int& nzblk, int& nzent, double& nflop,
             int& nrealloc) try {
    const BlockedMatrix blocks(nb, ia, ja, a, bsize, bpos);
    PivotsWithin builder(blocks, within, {iprint, iunit, droptol, idrop}, {zptr, zind, zpos, zval, nzint, nzreal},
                         nflop);
    builder.run().hand_over(nzblk, nzent, nrealloc, ndmod);
    // nzblk has its value from hand_over, so this copy must come after it.
    nzsofar = nzblk;
} catch (const std::bad_alloc&) { fail_to_allocate(within); }

void AINVVCM(int nb, cints ia, cints ja, creals a, cints bsize, cints bpos, Array<int>& zptr, Array<int>& zind,
             Array<int>& zpos, Array<double>& zval, int iprint, int iunit, double, double droptol, int& nzint,
             int& nzreal, int& ndmod, int idrop, int& nzsofar, int& nzblk, int& nzent, double& nflop,
             int& nrealloc) try {
    const BlockedMatrix blocks(nb, ia, ja, a, bsize, bpos);
    PivotsWithin builder(blocks, within_too, {iprint, iunit, droptol, idrop},
                         {zptr, zind, zpos, zval, nzint, nzreal}, nflop);
    builder.run().hand_over(nzblk, nzent, nrealloc, ndmod);
    nzsofar = nzblk;
} catch (const std::bad_alloc&) { fail_to_allocate(within_too); }

}  // namespace torvenix
