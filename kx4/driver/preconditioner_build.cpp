/*
 * Turns a type code into a built preconditioner. precn1 resets the records, checks and sorts the
 * matrix, corrects the parameters and passes references to everything in one Build record to the
 * builder found in the table. prcbuild wraps this for callers with plain arrays and returns just
 * the application code.
 */
#include "kx4/driver/preconditioner_build.h"

#include <algorithm>
#include <new>

#include "kx4/common/messages.h"
#include "kx4/driver/preconditioners/sequences.h"
#include "kx4/sparse/diagonal.h"
#include "kx4/sparse/rows.h"

namespace torvenix {

namespace {

constexpr const char* name = "precn1";

struct Type {
    int code;
    void (*build)(Build&);
};
// Codes may share a builder: 41 and 93 both lead to ILUT with pivoting, and 0 and 711 to 713 build
// nothing.
constexpr Type types[] = {
    {0, build_nothing},
    {10, build_ssor},
    {12, build_ssor_steps},
    {20, build_ainv_right},
    {22, build_ainv_left},
    {23, build_ainv_left_limited},
    {25, build_ainv_static},
    {26, build_ainv_blocks},
    {30, build_ilu0},
    {31, build_ilu0_pivoting},
    {36, build_block_ilu0},
    {40, build_ilut},
    {41, build_ilut_pivoting},
    {50, build_ilu1},
    {60, build_jacobi},
    {62, build_ilu_levels},
    {75, build_least_squares},
    {80, build_spai},
    {81, build_minimal_residual},
    {82, build_self_preconditioned},
    {85, build_gauss_jordan},
    {93, build_ilut_pivoting},
    {111, build_fsai},
    {220, build_ainv_stabilized},
    {380, build_sparse_lu},
    {711, build_nothing},
    {712, build_nothing},
    {713, build_nothing},
    {721, build_inner_gmres},
    {740, build_ict},
    {820, build_ainv_to_files},
    {821, read_factors},
    {840, read_matrix_and_factors},
};

}  // namespace

// The try block spans the whole body, so memory that runs out in a builder also ends as fatal
// error 8.
void precn1(precsum& summary, prcreal& real_summary, int n, int& info, matrec& matrix, prcobj& preconditioner,
            precpar& parameters) try {
    prcfree(parameters, preconditioner);
    // Stands until a builder chooses its own form.
    preconditioner.precapp = apply_none;
    info = 0;
    summary.stlab = parameters.ptype;
    summary.sunit = session().levels.outunit;
    summary.sinner = 20;
    summary.souter = 6;

    const auto type =
        std::find_if(std::begin(types), std::end(types), [&](const Type& t) { return t.code == parameters.ptype; });
    // Comes before the matrix is touched, so an unknown type leaves its rows unsorted.
    if (type == std::end(types)) fail_traced(name, 29);
    // A caller that sets mcomplete vouches for both a full diagonal and sorted rows, since both
    // steps are then skipped.
    if (!matrix.mcomplete) {
        if (cntmisd(n, matrix.mrowp, matrix.mcoli) != 0) fail_traced(name, 9999);
        srtcsr(n, matrix.mrowp, matrix.mcoli, matrix.mvals);
    }

    // Written with a negation so that NaN, which fails every comparison, becomes 0 like a negative
    // tolerance.
    for (double* tolerance : {&parameters.pdrop, &parameters.pdrop2})
        if (!(*tolerance >= 0)) *tolerance = 0;
    parameters.plsize = std::max(parameters.plsize, 0);

    Build build{n, matrix, parameters, preconditioner, summary, real_summary, info};
    type->build(build);
    // Just the complete factorization hands a nonzero info back to the caller; for other forms it
    // is fatal.
    if (info != 0 && preconditioner.precapp != apply_sparse_lu) fail_traced(name, 202);
} catch (const std::bad_alloc&) { fail_traced(name, 8); }

int prcbuild(int n, Array<int>& ia, Array<int>& ja, Array<double>& a, int type, double pdrop, double pdrop2) {
    matrec matrix;
    matrix.mstfmt = by_rows;
    // The arrays are lent by swapping and return the same way below, with whatever order the build
    // gave them.
    matrix.mrowp.swap(ia);
    matrix.mcoli.swap(ja);
    matrix.mvals.swap(a);
    precpar parameters;
    parameters.ptype = type;
    parameters.pdrop = pdrop;
    parameters.pdrop2 = pdrop2;
    precsum summary;
    prcreal real_summary;
    prcobj preconditioner;
    int info;
    precn1(summary, real_summary, n, info, matrix, preconditioner, parameters);
    matrix.mrowp.swap(ia);
    matrix.mcoli.swap(ja);
    matrix.mvals.swap(a);
    return preconditioner.precapp;
}

}  // namespace torvenix
