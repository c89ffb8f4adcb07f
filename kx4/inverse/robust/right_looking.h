// Right-looking robust incomplete factorization: the multipliers of a stabilized approximate inverse are a Cholesky
// factor, and no dropping can make a pivot of a positive definite matrix vanish. Only the unfinished columns of the
// inverse factor Z are ever stored.
#pragma once

#include "kx4/ainv/right/fill.h"
#include "kx4/platform/array.h"

namespace torvenix {

/// `size` counts the entries of L, and `most` those of L and Z together.
struct riffill : ainvfill {
    int inverse_size = 0;  ///< the share of Z in `most`
};

/// Builds L by columns for a symmetric A with both triangles; a column begins with the reciprocal of its diagonal,
/// the rest is not sorted. With the `diagonal_status` pivots_in_columns A ~ L L^T, applied by icuuapp. Otherwise
/// A ~ L D L^T with a unit L, the columns begin with 1/d_j, and ldl2app applies it, given the d_j.
///
/// Entries of L below `drop` are not stored, but still correct Z. Z drops by `inverse_drop`, which comes back
/// larger by 1e-60; `dropping` is a `droprule`. Products below a tenth of `inverse_drop` are left out in either
/// case: bring the diagonal to 1 first, or L may be no more than a diagonal. `tolerance` comes back as 2.2e-16: a
/// pivot below it becomes max(|p|, 2.2e-16) and is counted. The sizes of the pools of Z and `size`, the room for L,
/// come back as they have grown. A column that does not meet its own row is error 1041; info is 0.
/// Level 1 has an opening line and the compactions, 2 a progress line on `unit` every 100 steps, 3 one in every
/// step.
void rifsr(int level, int unit, int n, cints ia, cints ja, creals a, int& column_pool, int& row_pool,
           Array<int>& lptr, Array<int>& lind, Array<double>& lval, int& size, double& tolerance, double drop,
           double& inverse_drop, int diagonal_status, int dropping, riffill& fill, int& info);

/// The same for A^T A, which is not formed: A has m rows and n columns, and comes both ways (its values by rows are
/// not read). Here it is the columns of A that should have norm 1 first.
void rifsrnr(int level, int unit, int m, int n, cints ia, cints ja, creals a, cints ic, cints jc, creals ac,
             int& column_pool, int& row_pool, Array<int>& lptr, Array<int>& lind, Array<double>& lval, int& size,
             double& tolerance, double drop, double& inverse_drop, int diagonal_status, int dropping, riffill& fill,
             int& info);

/// Input prints of rifsr and rifsrnr. At any level they set the status to pivots_in_columns, the tolerance to its
/// default, the dropping to absolute and an auxiliary tolerance to 0.1.
void pinrifr(int level, int unit, double drop, double inverse_drop, int size, int& diagonal_status,
             double& tolerance, int& dropping, double default_tolerance, double& auxiliary);
void pinrifn(int level, int unit, double drop, double inverse_drop, int size, int& diagonal_status,
             double& tolerance, int& dropping, double default_tolerance, double& auxiliary);
/// Their output prints, with the final sizes of the storage of Z and of L. They set format 311 and class 2.
void poutrifr(int level, int unit, int& format, int& pcclass, int pool, int size, const riffill& fill, int info);
void poutrifn(int level, int unit, int& format, int& pcclass, int pool, int size, const riffill& fill, int info);

}  // namespace torvenix
