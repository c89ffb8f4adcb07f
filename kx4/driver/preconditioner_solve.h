// The preconditioner at work: one call for every step of the iteration, whatever was built.
#pragma once

#include <optional>

#include "kx4/platform/array.h"
#include "kx4/preconditioner/preconditioner.h"
#include "kx4/sparse/level_order.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

class PreconditionerSolve {
public:
    /// Takes what the application needs of the matrix, which is still in compressed rows. Both records may change
    /// their form afterwards. Where level order pays, an incomplete LU or SSOR leaves its arrays to this object:
    /// the record then serves no second one.
    PreconditionerSolve(int n, const matrec& matrix, const precpar& parameters, prcobj& preconditioner,
                        const LevelLimits& limits = {});

    /// z := M^-1 r; r itself for types 380, 711 to 713 and 740 as `precn1` leaves them.
    void operator()(creals r, reals z);
    /// It is an iteration itself: not linear in r.
    bool varies() const;

private:
    reals scratch();
    void inner_cg(cints ia, cints ja, creals a, int format, creals r, reals z) const;
    void inner_gmres(creals r, reals z) const;

    int n_;
    const precpar& parameters_;
    const prcobj& preconditioner_;
    Array<int> ia_, ja_;  // A by rows, for the preconditioners that walk through it
    Array<double> a_;
    std::optional<LevelOrder> levels_;  // in place of these, or of the incomplete LU
    Array<double> scratch_;
};

}  // namespace torvenix
