// Approximate inverses by left-looking biconjugation.
#include "kx4/ainv/left/nonsymmetric.h"
#include "kx4/ainv/reports.h"
#include "kx4/catalogue/computation_reports.h"
#include "kx4/common/messages.h"
#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

/// The builders differ in the limit of a column, which only one of them has.
void biconjugate(Build& build, bool limited) {
    const matrec& m = build.matrix;
    const precpar& asked = build.parameters;
    const int n = build.n, level = build.level(), unit = build.unit();
    prcobj& p = build.preconditioner;
    const Columns columns = sorted_columns(n, m.mrowp, m.mcoli, m.mvals);
    // Each factor is announced with twice the entries of the matrix: 1000 entries give 2000 for Z
    // and 2000 for W.
    int size_z = saturated(2 * m.mcoli.size());
    int size_w = size_z, dropping, modifications_z, modifications_w;
    double tolerance;
    // This call comes before the builders because it supplies the dropping rule that both of them
    // take.
    pinainl(level, unit, asked.pdrop, asked.pdrop2, size_z, size_w, tolerance, dropping, default_pivot_tolerance);
    if (limited)
        AINVNLT1(n, m.mrowp, m.mcoli, m.mvals, columns.ptr, columns.ind, columns.val, p.pcptr, p.pcind, p.pcval,
                 size_z, p.pcptrw, p.pcindw, p.pcvalw, size_w, build.progress(), screen, build.progress(), dropping,
                 asked.pdrop, asked.pdrop2, asked.plsize, modifications_z, modifications_w);
    else
        ainvnl1(n, m.mrowp, m.mcoli, m.mvals, columns.ptr, columns.ind, columns.val, p.pcptr, p.pcind, p.pcval,
                size_z, p.pcptrw, p.pcindw, p.pcvalw, size_w, level, screen, build.progress(), dropping,
                asked.pdrop, asked.pdrop2, modifications_z, modifications_w);
    // built_pair computes sszz and sszw from the final pointers of the two factors. poutainl reads
    // them from the summary, so the two calls cannot change places.
    build.built_pair(apply_wz, modifications_z, modifications_w);
    poutainl(level, unit, p.precapp, p.pcclass, size_z, size_w, modifications_z, modifications_w,
             build.summary.sszz, build.summary.sszw, build.info, build.summary);
}

}  // namespace

void build_ainv_left(Build& build) { biconjugate(build, false); }
// The path is the same as for build_ainv_left, except that plsize reaches the builder as the limit
// of a column; without the flag plsize is ignored.
void build_ainv_left_limited(Build& build) { biconjugate(build, true); }

void build_ainv_stabilized(Build& build) {
    const matrec& m = build.matrix;
    const precpar& asked = build.parameters;
    const int n = build.n;
    prcobj& p = build.preconditioner;
    // The test runs before any work is done. With n = 100000, a matrix of 5000000 entries gives
    // 9900000 and passes; one of 5100000 gives 10100000, which is more than 10090000, and the run
    // ends.
    if (2 * m.mcoli.size() - n > announced_room) fail_traced("precn1", 22);
    const Columns columns = sorted_columns(n, m.mrowp, m.mcoli, m.mvals);
    int modifications_z, modifications_w;
    // Both factors get the same fixed room, which is not derived from the matrix as it is in
    // biconjugate.
    ainvnl2(n, m.mrowp, m.mcoli, m.mvals, columns.ptr, columns.ind, columns.val, p.pcptr, p.pcind, p.pcval,
            announced_room, p.pcptrw, p.pcindw, p.pcvalw, announced_room, build.progress(), screen, asked.pdtype,
            asked.pdrop, asked.pdrop2, modifications_z, modifications_w);
    build.built_pair(apply_wz, modifications_z, modifications_w);
    prcbainv(build.summary, build.reals);
}

}  // namespace torvenix
