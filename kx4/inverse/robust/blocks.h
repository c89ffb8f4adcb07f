// Robust incomplete factorization by dense blocks, left-looking: the coefficients that arise while the block unit
// columns are made A-conjugate form a block upper triangular U with A ~ U^T U. Its diagonal blocks are the Cholesky
// factors R_i of z_i^T A z_i, which exist for a positive definite A whatever is dropped.
#pragma once

#include "kx4/platform/array.h"

namespace torvenix {

/// A, the inverse factor Z and all that counts for Z are those of AINVSV3S (kx4/ainv/blocks/stabilized.h) with the
/// tolerance `drop_z`; `tolerance` is not read.
///
/// U comes back by sorted block columns, in arrays that are laid out and grow like those of Z: column i holds the
/// blocks R_j^-T z_j^T A z_i whose largest entry reaches `drop`, then R_i, of which only the upper triangle counts.
/// A block that is not stored still corrects z_i. No kernel of the package applies this layout.
void rifsvl(int nb, cints ia, cints ja, creals a, cints bsize, cints bpos, Array<int>& zptr, Array<int>& zind,
            Array<int>& zpos, Array<double>& zval, Array<int>& uptr, Array<int>& uind, Array<int>& upos,
            Array<double>& uval, int level, int unit, double tolerance, double drop, double drop_z, int& z_integers,
            int& z_reals, int& u_integers, int& u_reals, int& modifications, int dropping, int& z_blocks,
            int& z_values, int& u_blocks, int& u_values, double& flops, int& z_growths);

/// Sets the tolerance to the default and the dropping to absolute, in silence too.
void pinrifb(int level, int unit, double drop, double drop_z, int z_integers, int z_reals, int u_integers,
             int u_reals, double& tolerance, int& dropping, double default_tolerance);
/// Sets format 370 and class 4, in silence too. The density is `u_values` over `reference`.
void poutrifb(int level, int unit, int& format, int& pcclass, int z_integers, int z_reals, int u_blocks,
              int u_values, int reference, int u_integers, int u_reals, int z_blocks, int z_values,
              int modifications, int info);

}  // namespace torvenix
