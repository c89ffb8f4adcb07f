// Jacobi and SSOR: nothing is factored, the matrix itself does the work.
#include "kx4/catalogue/computation_reports.h"
#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/sparse/diagonal.h"

namespace torvenix {

namespace {

void invert_diagonal(Build& build, int application) {
    const matrec& m = build.matrix;
    prcobj& p = build.preconditioner;
    // A working copy that starts from the caller's setting; what dinvtl leaves in it is noted as
    // the count of modifications.
    int modifications = build.parameters.pndmod;
    p.pcdval = Array<double>(build.n);
    dinvtl(build.n, m.mrowp, m.mcoli, m.mvals, p.pcdval, default_pivot_tolerance, modifications);
    build.built(application, no_class, modifications, build.n);
    prcbsim(build.summary, build.reals);
}

}  // namespace

// The object stays as it came, with not even precapp set.
void build_nothing(Build&) {}

void build_jacobi(Build& build) { invert_diagonal(build, apply_jacobi); }

void build_ssor(Build& build) {
    prcobj& p = build.preconditioner;
    invert_diagonal(build, apply_ssor);
    p.pcdpos = Array<int>(build.n);
    // SSOR needs the place of each diagonal entry in the rows of the matrix, beyond the inverted
    // diagonal that suffices for Jacobi.
    getdgps(build.n, build.matrix.mrowp, build.matrix.mcoli, p.pcdpos);
    p.pcomega = build.parameters.pomega;
}

void build_ssor_steps(Build& build) {
    build_ssor(build);
    // This must follow build_ssor, which sets precapp to apply_ssor and would overwrite it.
    build.preconditioner.precapp = apply_ssor_steps;
    build.preconditioner.pcnswp = build.parameters.psweep;
}

void build_inner_gmres(Build& build) { build.preconditioner.precapp = apply_inner_gmres; }

}  // namespace torvenix
