// How each preconditioner type is built. To add a type: write its sequence here and give it a line in the table of
// preconditioner_build.cpp.
#pragma once

#include "kx4/common/records.h"
#include "kx4/common/session.h"

namespace torvenix {

/// What a build sequence works with: the matrix in compressed rows, sorted, with its whole diagonal; the caller's
/// parameters; the object to fill, which is empty; and the summary for the reports.
struct Build {
    int n;
    matrec& matrix;
    precpar& parameters;
    prcobj& preconditioner;
    precsum& summary;
    prcreal& reals;
    int& info;  ///< not 0 when the preconditioner cannot be applied

    /// Print level and channel of the methods.
    int level() const { return session().levels.mprlev; }
    int unit() const { return session().levels.mprunit; }

    /// Notes what was built, for the accelerator and for the reports.
    void built(int application, int pcclass, int modifications, int size) {
        preconditioner.precapp = summary.soutfmt = application;
        preconditioner.pcclass = summary.sclass = pcclass;
        preconditioner.pcndmod = summary.sdmod = modifications;
        preconditioner.pcsize = summary.ssztot = size;
    }
};

/// Classes of preconditioners: applied by triangular solves, or by products.
enum pcclass : int { no_class = 0, by_solves = 1, by_products = 2 };

/// The smallest pivot that the builders leave alone, and the share of the largest entry of a row that a pivot must
/// reach where columns are exchanged.
constexpr double smallest_pivot = 1.1e-16;
constexpr double pivoting_threshold = 0.1;

/// Brings the matrix into block lower triangular form, leaves the order in `psymperm` and the blocks in `pcdblkb`,
/// and extracts the diagonal blocks.
void order_blocks(Build& build);

void build_nothing(Build& build);        // 0, and 711 to 713, which iterate on the matrix itself
void build_ssor(Build& build);           // 10
void build_ssor_steps(Build& build);     // 12
void build_jacobi(Build& build);         // 60
void build_inner_gmres(Build& build);    // 721
void build_ilu0(Build& build);           // 30
void build_ilu0_pivoting(Build& build);  // 31
void build_block_ilu0(Build& build);     // 36
void build_ilut(Build& build);           // 40
void build_ilut_pivoting(Build& build);  // 41, 93
void build_ilu1(Build& build);           // 50
void build_ilu_levels(Build& build);     // 62
void build_sparse_lu(Build& build);      // 380
void build_ict(Build& build);            // 740

}  // namespace torvenix
