// How each preconditioner type is built. To add a type: write its sequence here and give it a line in the table of
// preconditioner_build.cpp.
#pragma once

#include "kx4/common/session.h"
#include "kx4/platform/array.h"
#include "kx4/preconditioner/pivots.h"
#include "kx4/preconditioner/preconditioner.h"
#include "kx4/preconditioner/summary.h"
#include "kx4/sparse/matrix.h"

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
    /// Level at which the left-looking builders tell the screen how far they are: a host that wants it silent has
    /// it silent.
    int progress() const { return session().levels.scrlev >= 1 ? 2 : 0; }

    /// Notes what was built, for the accelerator and for the reports.
    void built(int application, int pcclass, int modifications, int size) {
        preconditioner.precapp = summary.soutfmt = application;
        preconditioner.pcclass = summary.sclass = pcclass;
        preconditioner.pcndmod = summary.sdmod = modifications;
        preconditioner.pcsize = summary.ssztot = size;
    }
    /// The same for a pair of factors Z, W.
    void built_pair(int application, int modifications_z, int modifications_w) {
        summary.sszz = preconditioner.pcptr(n + 1) - 1;
        summary.sszw = preconditioner.pcptrw(n + 1) - 1;
        summary.sdmodw = modifications_w;
        built(application, by_products, modifications_z, summary.sszz + summary.sszw);
    }
};

/// The share of the largest entry of a row that a pivot must reach where columns are exchanged.
constexpr double pivoting_threshold = 0.1;

/// Room that the builders of factored inverses announce; they take what they need. Only for type 220 it is a
/// limit: a matrix or a factor that needs more ends the run.
constexpr int announced_room = 10090000;

/// The same matrix by columns, sorted.
struct Columns {
    Array<int> ptr, ind;
    Array<double> val;
};
Columns sorted_columns(int n, cints ia, cints ja, creals a);

/// What SPAI works with: the residual norm that a column must reach, the places it may add in one step, its steps.
/// Where the caller leaves them open they have values that work.
struct SpaiLimits {
    double precision;
    int growth, steps;

    explicit SpaiLimits(const precpar& asked)
        : precision(asked.pcoltol > 0 ? asked.pcoltol : 0.3),
          growth(asked.pmaxinc > 0 ? asked.pmaxinc : 5),
          steps(asked.pmaxstp > 0 ? asked.pmaxstp : 5) {}
};

/// Brings the matrix into block lower triangular form, leaves the order in `psymperm` and the blocks in `pcdblkb`,
/// and extracts the diagonal blocks.
void order_blocks(Build& build);

void build_nothing(Build& build);              // 0, and 711 to 713, which iterate on the matrix itself
void build_ssor(Build& build);                 // 10
void build_ssor_steps(Build& build);           // 12
void build_jacobi(Build& build);               // 60
void build_inner_gmres(Build& build);          // 721
void build_ilu0(Build& build);                 // 30
void build_ilu0_pivoting(Build& build);        // 31
void build_block_ilu0(Build& build);           // 36
void build_ilut(Build& build);                 // 40
void build_ilut_pivoting(Build& build);        // 41, 93
void build_ilu1(Build& build);                 // 50
void build_ilu_levels(Build& build);           // 62
void build_sparse_lu(Build& build);            // 380
void build_ict(Build& build);                  // 740
void build_ainv_right(Build& build);           // 20
void build_ainv_blocks(Build& build);          // 26
void build_ainv_to_files(Build& build);        // 820
void build_ainv_left(Build& build);            // 22
void build_ainv_left_limited(Build& build);    // 23
void build_ainv_stabilized(Build& build);      // 220
void build_ainv_static(Build& build);          // 25
void read_factors(Build& build);               // 821
void read_matrix_and_factors(Build& build);    // 840
void build_least_squares(Build& build);        // 75
void build_spai(Build& build);                 // 80
void build_minimal_residual(Build& build);     // 81
void build_self_preconditioned(Build& build);  // 82
void build_gauss_jordan(Build& build);         // 85
void build_fsai(Build& build);                 // 111

}  // namespace torvenix
