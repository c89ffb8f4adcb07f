/*
 * Turns a host's plain arrays into the records of a solve, runs it and hands back the iteration
 * count, the norm and the status. Solves run one at a time under a lock, because they share the
 * session and its report channel. The session must be started and the report opened before the
 * matrix is checked, and the check comes before any copy is made. The solve then works on copies
 * of the matrix, so the host's ia, ja and a are only read.
 */
#include "kx4/driver/entry.h"

#include <algorithm>
#include <functional>
#include <mutex>
#include <new>
#include <string_view>

#include "kx4/common/messages.h"
#include "kx4/common/run_report.h"
#include "kx4/common/session.h"
#include "kx4/driver/solve.h"
#include "kx4/platform/channels.h"
#include "kx4/platform/floating_point.h"
#include "kx4/platform/memory.h"
#include "kx4/sparse/validation.h"

namespace torvenix {

namespace {

constexpr std::string_view run_name = "kx4 ";
constexpr std::string_view routine = "kx4_solve";

/// A copy with room for `more` values behind it.
template <class T>
Array<T> copy_with_room(View<const T> values, int more) {
    Array<T> copy;
    copy.reserve(values.size() + more);
    copy.resize(values.size());
    std::copy(values.begin(), values.end(), copy.begin());
    return copy;
}

// For pointers into unrelated arrays std::less gives a total order, which the built-in comparison
// does not promise. Ranges that merely touch, the end of one being the start of the other, do not
// overlap.
bool overlap(creals u, creals v) {
    const std::less<> before;
    return before(u.begin(), v.end()) && before(v.begin(), u.end());
}

}  // namespace

// The try block spans the whole function: a failed allocation leaves the body, which destroys its
// locals and so releases the lock, before the handler reports code 8.
void expsolv(int n, const int* ia, const int* ja, const double* a, double* b, double* x, int method, int restart,
             int maxit, int sordcod, int& nordcod, int prtype, double rpar, int ipar, double rtol, double atol,
             int scrlev, int filelev, int& iter, double& resnorm, int& status) try {
    // Set ahead of the early return, so that an empty system yields zeros without opening a
    // report.
    iter = status = 0;
    resnorm = 0;
    if (n == 0) return;

    static std::mutex one_at_a_time;  // a solve has one report and one session
    const std::lock_guard lock(one_at_a_time);
    const DefaultArithmetic arithmetic;
    rninit(run_name);
    struct iolev& levels = session().levels;
    levels.scrlev = scrlev;
    levels.filelev = filelev;
    if (levels.outunit < 1) levels.outunit = 2;
    logopen(levels.outunit, run_name, ".out");

    // Pointers count from 1, so ia = 1, 3, 4 with n = 2 means 3 entries. A negative n must not
    // serve as an index and goes to the check with 0 entries.
    const std::int64_t entries = n > 0 ? std::int64_t{ia[n]} - 1 : 0;
    const cints pointers(ia, std::int64_t{n} + 1), columns(ja, entries);
    if (const int error = matrix_error(n, pointers, columns); error != 0) fail_traced(routine, error);

    // For the matrix in two forms, a preconditioner of its size, and the vectors of a method without restarts.
    const std::int64_t vector_size = 8 * std::int64_t{n}, matrix_size = 12 * entries + 2 * vector_size;
    // In bytes, 12 per entry being a column index and a value. For n = 1000 and 5000 entries a
    // matrix takes 76000 and a vector 8000, which makes 292000 with a preconditioner and 216000
    // without.
    const Reserve memory((prtype == 0 ? 2 : 3) * matrix_size + 8 * vector_size);
    matrec matrix;
    matrix.mnrow = matrix.mncol = n;
    matrix.mstfmt = by_rows;
    matrix.mrowp = Array<int>(pointers);
    matrix.mcoli = copy_with_room(columns, n);  // rows may lack their diagonal entries
    matrix.mvals = copy_with_room(creals(a, entries), n);
    add_duplicates(n, matrix.mrowp, matrix.mcoli, matrix.mvals);

    krypar krylov;
    krylov.maxit = maxit;
    krylov.icrit = relative_residual;
    krylov.nrest = restart;
    krylov.rtol = rtol;
    krylov.atol = atol;
    precpar preconditioner;
    preconditioner.ptype = prtype;
    preconditioner.pdrop = preconditioner.pdrop2 = rpar;
    preconditioner.plsize = ipar;
    ordpar order;
    order.osym = sordcod;
    outctl output;

    reals rhs(b, n), solution(x, n);
    Array<double> own_rhs;
    // If x shares storage with b, writing the solution would destroy the right-hand side while it
    // is still needed. own_rhs lives to the end of the function and so keeps the copy valid behind
    // the view.
    if (overlap(rhs, solution)) rhs = own_rhs = Array<double>(rhs);

    int nonsymmetric = nordcod;
    kx4_s(n, 1, rhs, solution, nonsymmetric, 0, 0, 0, method, order, matrix, output, preconditioner, krylov);
    if (nonsymmetric != nordcod) nordcod = nonsymmetric;
    iter = krylov.niter;
    resnorm = krylov.resfin;
    status = krylov.kstatus;

    close_channel(levels.outunit);
    rnfree();
} catch (const std::bad_alloc&) { fail_traced(routine, 8); }

}  // namespace torvenix
