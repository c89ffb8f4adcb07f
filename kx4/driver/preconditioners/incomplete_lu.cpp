// The ILU family. All of them leave a factor that triangular solves apply.
#include "kx4/common/session.h"
#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/incomplete/ilu0.h"
#include "kx4/incomplete/ilu0_pivoting.h"
#include "kx4/incomplete/ilu1.h"
#include "kx4/incomplete/ilut.h"
#include "kx4/incomplete/ilut_pivoting.h"
#include "kx4/platform/channels.h"

namespace torvenix {

void build_ilu0(Build& build) {
    const matrec& m = build.matrix;
    prcobj& p = build.preconditioner;
    int modifications, size, size_l;
    // pinilu also returns the tolerance that ilu0 takes, so it has to run first even where nothing
    // is to be printed.
    const double tolerance = pinilu(build.level(), build.unit(), default_pivot_tolerance);
    ilu0(build.n, m.mrowp, m.mcoli, m.mvals, p.pcptr, p.pcdpos, p.pcind, p.pcval, tolerance, modifications, size,
         size_l);
    // This must come before the report, because poutilu is handed precapp and pcclass, which are
    // set here.
    build.built(apply_ilu, by_solves, modifications, size);
    poutilu(build.level(), build.unit(), p.precapp, p.pcclass, modifications, size, size_l, build.info);
}

void build_ilu0_pivoting(Build& build) {
    // The reference is not const, unlike in build_ilu0: ilup0 receives the matrix in a form it may
    // alter, and gives the column order in pcolperm.
    matrec& m = build.matrix;
    prcobj& p = build.preconditioner;
    int modifications, size, size_l;
    double tolerance, threshold;
    pinilup0(build.level(), build.unit(), tolerance, threshold, default_pivot_tolerance);
    ilup0(build.n, m.mrowp, m.mcoli, m.mvals, p.pcptr, p.pcdpos, p.pcind, p.pcval, tolerance, modifications, size,
          size_l, p.pcolperm);
    build.built(apply_ilu, by_solves, modifications, size);
    poutilup0(build.level(), build.unit(), p.precapp, p.pcclass, modifications, size, size_l, build.info);
}

void build_ilut(Build& build) {
    const matrec& m = build.matrix;
    const precpar& asked = build.parameters;
    prcobj& p = build.preconditioner;
    struct iolev& levels = session().levels;
    // levels refers to the session itself, so build.level() and build.unit() below already return
    // the new values, and the setting outlasts this build.
    levels.mprlev = 2;  // from here on the methods print to the run report
    levels.mprunit = run_report;

    // lsize is a working copy that both pinilut and ilut1 receive, so a change they make to it
    // does not reach the caller's parameters.
    int lsize = asked.plsize, dropping, modifications, size, size_l, size_u;
    double tolerance;
    pinilut(build.level(), build.unit(), asked.pdrop, lsize, tolerance, dropping, default_pivot_tolerance);
    ilut1(build.n, m.mrowp, m.mcoli, m.mvals, p.pcptr, p.pcdpos, p.pcind, p.pcval, p.pcdssz, tolerance,
          modifications, asked.pdrop, lsize, dropping, size, size_l, size_u, build.info);
    build.built(apply_ilu, by_solves, modifications, size);
    poutilut(build.level(), build.unit(), p.precapp, p.pcclass, modifications, size, size_l, size_u, build.info);
}

void build_ilut_pivoting(Build& build) {
    matrec& m = build.matrix;
    const precpar& asked = build.parameters;
    prcobj& p = build.preconditioner;
    int lsize = asked.plsize;
    double tolerance;
    // With pivoting_threshold at 0.1, a pivot of 0.05 in a row whose largest entry is 1 falls
    // short, while one of 0.2 is enough.
    ilutp1(build.n, m.mrowp, m.mcoli, m.mvals, p.pcptr, p.pcdpos, p.pcind, p.pcval, p.pcolperm, p.pcdssz,
           pivoting_threshold, asked.pdrop, lsize, tolerance, asked.pdtype);
    // This routine hands back neither a size nor a count of modified pivots. The size therefore
    // comes from the row pointers, and the count is noted as 0.
    build.built(apply_ilu, by_solves, 0, p.pcptr(build.n + 1) - 1);
}

void build_ilu1(Build& build) {
    const matrec& m = build.matrix;
    prcobj& p = build.preconditioner;
    int modifications, size, size_l;
    // The room for the factor is set to the number of entries of the matrix before ilu1 is called:
    // row pointers that end in 501 give 500.
    p.pcdssz = m.mrowp(build.n + 1) - 1;
    const double tolerance = pinilu(build.level(), build.unit(), default_pivot_tolerance);
    ilu1(session().levels.scrlev, build.level(), build.unit(), build.n, m.mrowp, m.mcoli, m.mvals, p.pcptr,
         p.pcdpos, p.pcind, p.pcval, p.pcdssz, tolerance, modifications, size, size_l);
    build.built(apply_ilu, by_solves, modifications, size);
    poutilu(build.level(), build.unit(), p.precapp, p.pcclass, modifications, size, size_l, build.info);
}

}  // namespace torvenix
