// The forms in which builders leave a preconditioner. The codes are printed and stored.
#pragma once

#include "kx4/sparse/formats.h"

namespace torvenix {

/// Applied by triangular solves, or by products; or a factor of dense blocks that its user applies.
enum pcclass : int { no_class = 0, by_solves = 1, by_products = 2, of_dense_blocks = 4 };

/// The form of a built preconditioner, which tells how it is applied; other codes apply the identity.
enum precapp : int {
    apply_none = 0,
    apply_rows = by_rows,  ///< an approximate inverse, stored as any matrix is
    apply_columns = by_columns,
    apply_jagged = jagged_rows,
    apply_modified_jagged = modified_jagged,
    apply_partitioned_jagged = partitioned_jagged,
    apply_jacobi = 86,
    apply_ssor = 87,
    apply_ssor_steps = 88,
    apply_sparse_lu = 205,  ///< direct solve, no iterations
    apply_ilu = 211,
    apply_wz = 221,           ///< factored inverse Z W^T
    apply_wz_diagonal = 225,  ///< with the inverse pivots on the diagonal of Z
    apply_wz_diagonal_in_w = 226,
    apply_wz_jagged = 255,
    apply_wz_modified_jagged = 256,
    apply_wz_partitioned_jagged = 257,
    apply_block_ilu = 281,
    apply_block_wz = 291,
    apply_block_wz_jagged = 296,
    apply_ict = factored_symmetric,  ///< incomplete Cholesky as built; the solve applies it by inner CG
    apply_zdz = 321,                 ///< symmetric factored inverse
    apply_inner_cg = 711,            ///< three codes for the same iteration
    apply_inner_cg2 = 712,
    apply_inner_cg3 = 713,
    apply_inner_gmres = 721,
    apply_inner_ict = 740,
    apply_rank_one = 1211,
};

/// The forms of the builders that no solve calls. Their headers say which kernel applies them.
enum factorform : int {
    robust_factor_by_rows = 310,     ///< each row ends with its reciprocal pivot
    robust_factor_by_columns = 311,  ///< each column begins with it
    lower_cholesky_factor = 315,
    inverse_of_normal_equations = 322,
    inverse_with_2x2_pivots = 326,
    fixed_block_inverse = 362,
    selected_fixed_block_inverse = 363,
    robust_block_factor = 370,
    selected_variable_block_inverse = 373,
    variable_block_inverse = 374,
    block_ic0_factor = 383,
    block_ict_factor = 384,
};

/// Where a factor keeps its pivots.
enum pivotplace : int {
    pivots_on_diagonal = 0,  ///< of Z or W, whose own diagonal is 1
    pivots_in_columns = 1,   ///< the columns are scaled by them
};

/// Whose pivots a pair of factors keeps; any other value means those of W.
enum pivotsource : int { pivots_of_z = 0, pivots_of_w = 1 };

/// How `smwapp` makes an incomplete LU serve a matrix that has changed a little. The change is an `smwrec`; s is
/// its val1(1), t its val2(1).
enum smwkind : int {
    smw_rank_one = 1,                       ///< val1 val2^T, by the formula of Sherman and Morrison
    smw_rank_one_between_factors = 2,       ///< the same with the vectors solved beforehand
    smw_diagonal_entry = 3,                 ///< s is added to one pivot
    smw_other_entry = 4,                    ///< one entry off the diagonal
    smw_sparse_rank_one = 10,               ///< two vectors given by their terms
    smw_shift = 11,                         ///< s is added to a copy of all pivots
    smw_entries = 12,                       ///< a list of entries off the diagonal
    smw_entries_and_opposite_shift = 13,    ///< besides, s is taken from all pivots
    smw_entries_and_shift = 14,             ///< besides, t is added to all pivots
    smw_second_triangle = 16,               ///< an upper triangle whose diagonal is added to the pivots
    smw_second_triangle_and_diagonal = 17,  ///< the same with that diagonal in an array of its own
};

/// Inner conjugate gradients, on the matrix or on its factor. Their application codes are their type codes too.
constexpr bool is_inner_cg(int code) {
    return code == apply_inner_cg || code == apply_inner_cg2 || code == apply_inner_cg3 || code == apply_inner_ict;
}

}  // namespace torvenix
