// Approximate inverses by right-looking biconjugation: of the matrix, and of its diagonal blocks.
#include "kx4/ainv/reports.h"
#include "kx4/ainv/right/nonsymmetric.h"
#include "kx4/catalogue/computation_reports.h"
#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/files/file_checks.h"
#include "kx4/platform/channels.h"
#include "kx4/sparse/dumps.h"

namespace torvenix {

namespace {

/// `shown` is the size of both factors that the report names beforehand.
void biconjugate(Build& build, cints ia, cints ja, creals a, int shown) {
    const precpar& asked = build.parameters;
    const int n = build.n, level = build.level(), unit = build.unit();
    prcobj& p = build.preconditioner;
    int column_pool = announced_room, row_pool = announced_room, storage, dropping;
    ainvfill z, w;

    // storage and dropping get their values here, so this call has to precede ainvnr1 even where
    // nothing is printed.
    pinainr(level, unit, asked.pdrop, asked.pdrop2, shown, shown, storage, default_pivot_tolerance, pivots_of_z,
            dropping);
    const Columns columns = sorted_columns(n, ia, ja, a);
    ainvnr1(n, ia, ja, a, columns.ptr, columns.ind, columns.val, column_pool, row_pool, p.pcptr, p.pcind, p.pcval,
            p.pcptrw, p.pcindw, p.pcvalw, level, unit, asked.pdrop, asked.pdrop2, storage, pivots_of_z, dropping, z,
            w);
    // The way of storing the pivots decides the application: apply_wz where they are kept in the
    // columns, otherwise apply_wz_diagonal, which takes them separately.
    build.built_pair(storage == pivots_in_columns ? apply_wz : apply_wz_diagonal, z.modifications, w.modifications);
    poutainr(level, unit, p.precapp, p.pcclass, column_pool, row_pool, z, w, build.info);
}

}  // namespace

void build_ainv_right(Build& build) {
    biconjugate(build, build.matrix.mrowp, build.matrix.mcoli, build.matrix.mvals, announced_room);
}

void build_ainv_blocks(Build& build) {
    prcobj& p = build.preconditioner;
    // The blocks have to exist first: order_blocks permutes the matrix and fills pcbdptr, pcbdind
    // and pcbdval, which take the place of the matrix in biconjugate.
    order_blocks(build);
    // The size shown is twice the last pointer: pointers that end in 11, for 10 entries, give 22.
    biconjugate(build, p.pcbdptr, p.pcbdind, p.pcbdval, 2 * p.pcbdptr(build.n + 1));
    // biconjugate has just noted an application for a plain pair of factors. It is replaced
    // afterwards because these factors belong to the reordered blocks.
    p.precapp = apply_block_wz;
    prcbainv(build.summary, build.reals);
}

void build_ainv_to_files(Build& build) {
    constexpr int unit = 56;
    const matrec& m = build.matrix;
    const prcobj& p = build.preconditioner;
    const auto create = [](std::string_view file) {
        if (!open_to_write(unit, file)) refuse_file("precn1", 2102, file);
    };
    build_ainv_right(build);
    // The inverse is complete before a file is opened. Z goes first and W second, the order in
    // which read_factors fills its two factors.
    create("pr");
    csrdmp(unit, build.n, p.pcptr, p.pcind, p.pcval);
    csrdmp(unit, build.n, p.pcptrw, p.pcindw, p.pcvalw);
    // Both files use the same unit, so the first must be closed before the second is created.
    close_written("precn1", unit);
    create("ma");
    csrdmp(unit, build.n, m.mrowp, m.mcoli, m.mvals);
    close_written("precn1", unit);
}

}  // namespace torvenix
