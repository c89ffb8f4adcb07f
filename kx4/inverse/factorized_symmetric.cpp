/*
 * Computes one triangular factor G of the inverse of a symmetric matrix, and reports on it. fsais1
 * brings A into full storage, takes the lower triangle of the chosen pattern, and has compute_rows
 * call solve_row for each row, which does a Cholesky solve and scales the result. Around it,
 * pinfsai reads the parameters before the build, poutfsai records and prints its outcome, and
 * prfsais writes a report block.
 */
#include "kx4/inverse/factorized_symmetric.h"

#include <cmath>
#include <string>

#include "kx4/ainv/symmetric_prints.h"
#include "kx4/common/errors.h"
#include "kx4/common/prints.h"
#include "kx4/common/vectors.h"
#include "kx4/inverse/factorized_rows.h"
#include "kx4/platform/blas.h"
#include "kx4/platform/channels.h"
#include "kx4/preconditioner/forms.h"
#include "kx4/sparse/coordinates.h"
#include "kx4/sparse/diagonal.h"

namespace torvenix {

namespace {

using namespace fsai;

/// The status of dpotrf, which in some libraries lets a pivot pass that is not a number.
int factorize(int m, reals block) {
    if (const int info = dpotrf('l', m, block, m)) return info;
    // The pivots lie at (k - 1) * m + k, for m = 3 at 1, 5 and 9. The k returned has the form of
    // dpotrf's own positive status, so solve_row handles both failures alike.
    for (int k = 1; k <= m; ++k)
        if (std::isnan(block((k - 1) * m + k))) return k;
    return 0;
}

/// Solves B g = e_i, and divides g by the root of its entry i.
void solve_row(int i, cints columns, reals block, reals row) {
    const int m = static_cast<int>(columns.size()), diagonal = ifindv(columns, m, i);
    if (diagonal == 0) fail("fsais1", " diagonal elements assumed", 1032);
    row(diagonal) = 1;
    check_lapack("fsais1", " lapack dpotrf error", 8101, factorize(m, block));
    check_lapack("fsais1", " lapack dpotrs error", 8102, dpotrs('l', m, 1, block, m, row, m));
    // Before scaling, g B g^T equals entry i of g, which is positive for a positive definite B;
    // dividing g by its root makes that product 1. For the block (4), g = 0.25 becomes 0.25 / 0.5
    // = 0.5, and 0.5 * 4 * 0.5 = 1.
    dscal1(m, 1 / std::sqrt(row(diagonal)), row, row);
}

void print_pattern(int level, int unit, int pattern, double filter) {
    constexpr int code_with_filter_line = 3;  // not the code that filters
    print_lines(level, unit,
                {{" pattern of the fsai preconditioner: ", pattern},
                 {" drop tolerance for fsai pattern filtration", filter, pattern == code_with_filter_line}});
}

}  // namespace

void fsais1(int n, ints ia, Array<int>& ja, Array<double>& a, int& code, Array<int>& ptr, Array<int>& ind,
            Array<double>& val, int& size, int& ldw, int pattern, double filter, int& entries, int& info) try {
    check_pattern_code("fsais1", pattern);
    n = std::max(n, 0);
    if (pattern == pattern_of_matrix) {
        // Counted before getup1 and css2csr change the matrix. Other patterns leave `entries` as
        // the caller had it.
        entries = ia(n + 1) - 1;
        if (code == by_rows) getup1(n, ia, ja, a);
    }
    if (pattern >= 0) {
        // getup1 leaves `code` at by_rows although only a triangle remains, so the pattern is
        // asked too. A must be full before choose_pattern and compute_rows read it. With a
        // negative pattern nothing is expanded here.
        if (pattern == pattern_of_matrix || code == one_triangle) css2csr(n, ia, ja, a);
        take_lower(n, choose_pattern(n, ia, ja, a, pattern, filter), ptr, ind, val);
    }
    info = 0;
    code = by_rows;
    ldw = compute_rows(n, ia, ja, a, ptr, ind, val, solve_row);
    size = ptr(n + 1) - 1;
} catch (const std::bad_alloc&) { fail_to_allocate("fsais1"); }

// The tolerance does not come from the parameter arrays: it is set to `default_tolerance`,
// whatever it held before.
void pinfsai(int level, int unit, int code, int& size, double& tolerance, double default_tolerance, int& pattern,
             double& filter, cints ipar, creals rpar) {
    size = ipar(element::start_size);
    pattern = ipar(element::fsai_pattern);
    filter = rpar(real_element::fsai_filter);
    tolerance = default_tolerance;
    print_block(level, unit, " ** fsai preconditioner with dense subproblems **",
                {{" input matrix format:", code}, {" initial size of preconditioner data structures:", size}});
    print_pattern(level, unit, pattern, filter);
}

// The dense workspace is given as ldw squared, the number of values in the block that compute_rows
// allocates: a longest row of 50 prints 2500.
void poutfsai(int level, int unit, int& format, int& pclass, int final_size, int ldw, int modifications, int size,
              int info, precsum& summary) {
    format = apply_zdz;
    pclass = by_products;
    summarize_factor(format, final_size, modifications, size, summary);
    print_block(level, unit, " ** fsais1 output parameters **",
                {{" preconditioner format on output:", format},
                 {" preconditioner class on output:", pclass},
                 {" number of diagonal modifications:", modifications},
                 {" final size of preconditioner data structures:", final_size},
                 {" size of the dense workspace", std::int64_t{ldw} * ldw},
                 {" size of the preconditioner:", size},
                 {" info status of the preconditioner computation:", info}});
}

void prfsais(int unit, int type, int pattern, double filter, int size) {
    constexpr int always = 1;
    const auto padded = [&](std::string label) {
        // Makes the values line up in one column. The label " preconditioner class" has 21
        // characters and gets 16 blanks on the screen, 15 elsewhere.
        label.resize(unit == screen ? 37 : 36, ' ');
        return label;
    };
    print_lines(always, unit,
                {{" ******  preconditioner computation ******"},
                 {padded(" preconditioner class"), "fsai-sym"},
                 {padded(" preconditioner type"), type}});
    print_pattern(always, unit, pattern, filter);
    print_lines(always, unit, {{padded(" preconditioner size"), size}});
}

}  // namespace torvenix
