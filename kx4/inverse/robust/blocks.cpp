/*
 * Computes a block upper triangular factor U as a by-product of the block conjugation that builds
 * Z. StabilizedBlocks drives the work on Z and calls two hooks: half_solved passes each
 * off-diagonal block of the open column, keep_pivot its diagonal block, and RobustBlocks appends
 * both to U. The two print routines set the parameters or the format that go with the
 * factorization and report them.
 */
#include "kx4/inverse/robust/blocks.h"

#include "kx4/ainv/blocks/pivots_within.h"
#include "kx4/common/errors.h"
#include "kx4/common/prints.h"
#include "kx4/common/session.h"
#include "kx4/common/vectors.h"
#include "kx4/preconditioner/forms.h"

namespace torvenix {

namespace {

constexpr std::string_view robust = "rifsvl";

/// Keeps the coefficients and the pivot factor of column i as column i of U.
class RobustBlocks : public StabilizedBlocks {
public:
    RobustBlocks(const BlockedMatrix& a, const Options& options, const BlockArrays& z, double& flops, BlockStore& u,
                 double drop)
        : StabilizedBlocks(a, robust, options, z, flops), u(u), drop(drop) {}

private:
    void half_solved(int j, creals g) override {
        // Only the copy in U depends on `drop`; g is read here and not changed, so the base class
        // continues with the full block. The block is kept or left out as a whole, by its largest
        // entry.
        if (dmaxa(static_cast<int>(g.size()), g) >= drop) append(j, g);
    }
    bool keep_pivot(int i, reals pivot) override {
        // The base class goes first because it may write to the pivot, and U has to receive the
        // block as it is left. Appending it after the off-diagonal blocks puts the diagonal block
        // last in its column, and close() then ends the column, so nothing may be appended to
        // column i afterwards.
        const bool sound = StabilizedBlocks::keep_pivot(i, pivot);
        append(i, pivot);
        u.close(i);
        return sound;
    }
    void append(int j, creals block) {
        constexpr std::int64_t spare_blocks = 6;
        // Room is requested before each append, separately for the one block and for its values.
        // With 10 block columns and a largest block size of 3, the last arguments are 10 + 6 = 16
        // blocks and 10 + 6 * 9 = 64 values.
        u.room_for_blocks(column.own_index(), 1, a.nb + spare_blocks);
        u.room_for_values(column.own_index(), block.size(), a.nb + spare_blocks * a.largest * a.largest);
        u.append(j, block);
    }

    BlockStore& u;
    double drop;
};

}  // namespace

void rifsvl(int nb, cints ia, cints ja, creals a, cints bsize, cints bpos, Array<int>& zptr, Array<int>& zind,
            Array<int>& zpos, Array<double>& zval, Array<int>& uptr, Array<int>& uind, Array<int>& upos,
            Array<double>& uval, int level, int unit, double, double drop, double drop_z, int& z_integers,
            int& z_reals, int& u_integers, int& u_reals, int& modifications, int dropping, int& z_blocks,
            int& z_values, int& u_blocks, int& u_values, double& flops, int& z_growths) try {
    const BlockedMatrix blocks(nb, ia, ja, a, bsize, bpos);
    // U is declared before the builder, which keeps a reference to it and fills it during run().
    // Both stores work on the arrays of the caller.
    BlockStore u(robust, blocks, {uptr, uind, upos, uval, u_integers, u_reals});
    RobustBlocks builder(blocks, {level, unit, drop_z, dropping}, {zptr, zind, zpos, zval, z_integers, z_reals},
                         flops, u, drop);
    builder.run().hand_over(z_blocks, z_values, z_growths, modifications);
    // The counts are final only after run() has closed the last column.
    u_blocks = u.blocks();
    u_values = u.values();
} catch (const std::bad_alloc&) { fail_to_allocate(robust); }

void pinrifb(int level, int unit, double drop, double drop_z, int z_integers, int z_reals, int u_integers,
             int u_reals, double& tolerance, int& dropping, double default_tolerance) {
    // Whatever the caller had in the tolerance and the dropping is overwritten before the report,
    // which therefore shows the values now in force.
    tolerance = default_tolerance;
    dropping = drop_absolute;
    print_block(level, unit, " ** left-looking block rif input parameters **",
                {
                    {" drop tolerance:", drop},
                    {" drop tolerance for the related bsainv: ", drop_z},
                    {" tolerance for diagonal modifications:", tolerance},
                    {" initial size of bsainv data structures (integers):", z_integers},
                    {" initial size of bsainv data structures (reals):", z_reals},
                    {" initial size of preconditioner data structures (integers):", u_integers},
                    {" initial size of preconditioner data structures (reals):", u_reals},
                });
}

void poutrifb(int level, int unit, int& format, int& pcclass, int z_integers, int z_reals, int u_blocks,
              int u_values, int reference, int u_integers, int u_reals, int z_blocks, int z_values,
              int modifications, int info) {
    // Both codes are set ahead of the print, whatever the level. The cast in the density keeps the
    // quotient from being cut to an integer: 150 entries over a reference of 200 give 0.75, not 0.
    format = robust_block_factor;
    pcclass = of_dense_blocks;
    print_block(level, unit, " ** left-looking block rif output parameters **",
                {
                    {" preconditioner format on output: ", format},
                    {" preconditioner class on output:  ", pcclass},
                    {" number of diagonal modifications:", modifications},
                    {" final size of preconditioner data structures (integers):", u_integers},
                    {" final size of preconditioner data structures (reals):   ", u_reals},
                    {" final size of bsainv data structures (integers):", z_integers},
                    {" final size of bsainv data structures (reals):   ", z_reals},
                    {" preconditioner indices            ", u_blocks},
                    {" preconditioner entries:           ", u_values},
                    {" preconditioner density:           ", static_cast<double>(u_values) / reference},
                    {" generating bsainv indices            ", z_blocks},
                    {" generating bsainv entries:           ", z_values},
                    {" info status of the preconditioner computation: ", info},
                });
}

}  // namespace torvenix
