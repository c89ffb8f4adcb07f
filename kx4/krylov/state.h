// The records through which a Krylov method and its caller talk.
//
// A method never touches the matrix or the preconditioner. It returns with a request, the caller serves it and
// calls the method again with the same arguments, until the request is `ask_end`:
//
//     ist.iresum = 0;
//     do {
//         bicgsrc(n, b, w, ist, rst, rep);
//         serve(ist.ireq);
//     } while (ist.ireq != ask_end);
//
// Every vector lies in the work vector w of the run. Its position is the number of entries before it, so the
// operand at position p is w(p + 1) .. w(p + n); the iterate is at position 0.
#pragma once

#include <coroutine>
#include <cstddef>
#include <cstdint>
#include <utility>

#include "kx4/krylov/parameters.h"

namespace torvenix {

/// What a method asks of its caller. Any other code asks for nothing: call again.
enum kryreq : int {
    ask_nothing = 0,
    ask_product = 1,          ///< y := A x, from `isrc` to `itgt`
    ask_symmetric_solve = 3,  ///< z := M^-1 r of conjugate gradients, Richardson and SYMMLQ
    ask_solve = 5,            ///< z := M^-1 r, from `isrc` to `itgt`
    ask_stopping_test = 9,    ///< `itstop` on the two records
    ask_iterate = 10,         ///< the caller's iterate into w(1) .. w(n)
    ask_end = 11,             ///< the run is over: w(1) .. w(n) back into the caller's iterate
    ask_dot = 12,             ///< `rresult` := the product of the vectors at `isrc` and `itgt`
    ask_norm = 13,            ///< `rresult` := the Euclidean norm of the vector at `isrc`
    ask_report = 14,          ///< an iteration has ended and may be reported
    ask_copy = 16,            ///< from `isrc` to `itgt`
};

/// Why a run has stopped.
enum stopinfo : int {
    stop_none = 0,
    stop_converged = 1,   ///< by the residual as the method updates it; compute b - A x when A may be singular
    stop_products = 2,    ///< more products than `imaxmv`
    stop_iterations = 3,  ///< more iterations than `imaxit`
    stop_cycles = 4,      ///< more than 10,000 GMRES steps and restarts
    stop_breakdown = 10,  ///< 10 to 13: which quantity vanished, the method's own header says
    stop_second_breakdown = 11,
};

/// Where a run continues. It owns the suspended run: 0 abandons it and makes the next call begin a new one.
class ResumePoint {
public:
    ResumePoint() = default;
    ResumePoint(ResumePoint&& other) noexcept { swap(other); }
    ResumePoint& operator=(ResumePoint other) noexcept {
        swap(other);
        return *this;
    }
    ResumePoint& operator=(std::nullptr_t) noexcept { return *this = ResumePoint(); }
    ~ResumePoint() {
        if (run_) run_.destroy();
    }

private:
    friend class Run;
    void swap(ResumePoint& other) noexcept {
        std::swap(run_, other.run_);
        std::swap(method_, other.method_);
    }

    std::coroutine_handle<> run_;
    void (*method_)() = nullptr;
};

/// Integers of a run. Before a run the caller sets the control fields and clears `istinfo`, `iiter`, `inmv`,
/// `istep`, `icount` and `iresum`.
struct kryist {
    int ireq = 0;  ///< the request, and the positions of its operands
    std::int64_t isrc = 0;
    std::int64_t itgt = 0;
    ResumePoint iresum;

    int iside = 0;    ///< preconditioning: 0 none, 2 right
    int ivary = 0;    ///< 1: the preconditioner iterates, so it is not linear; GMRES then needs m + 1 more vectors
    int istcrit = 0;  ///< stopping criterion: a `stopcrit`
    int irestrt = 0;  ///< restart length of the GMRES methods
    int imaxit = 0;   ///< limits of iterations and of products
    std::int64_t imaxmv = 0;  ///< `cgrc` and `richrc` ignore it
    int itrures = 0;          ///< 1: also compute the norm of b - A x after each iteration
    int iguess = 0;  ///< 0: start from zero, otherwise from the caller's iterate. With a preconditioner, TFQMR
                     ///< takes that for M x, and so does GMRES unless `ivary` is 1
    int imeth = 0;   ///< a `krymeth`

    int istinfo = 0;  ///< why the run stopped, 0 while it runs
    int iiter = 0;    ///< iterations done, products counted
    std::int64_t inmv = 0;
    int istep = 0;   ///< step within the restart cycle
    int icount = 0;  ///< GMRES steps and restarts together
    int iorth = 0;   ///< basis vector against which Gram-Schmidt is orthogonalizing

    int irepch = 0;  ///< channel and print selector of `itrprt`
    int irepsel = 0;
    int imlist[4] = {};  ///< methods to run one after another, closed by 0
};

/// Reals of a run.
struct kryrst {
    double rresult = 0;  ///< what the caller answers to a dot product or a norm

    double ratol = 0;  ///< absolute and relative tolerance
    double rrtol = 0;

    double rnorm0 = 0;  ///< residual norm at the start, before the last update, now
    double rnormp = 0;
    double rnorm = 0;
    double rnormt = 0;  ///< norm of b - A x when `itrures` is 1, otherwise that of the last restart

    double rnorm22 = 0;  ///< change and norm of the iterate, from the Richardson iteration
    double rnorm25 = 0;

    double rnorm21 = 0;  ///< further norms of the stopping criteria, for callers who know them
    double rnorm23 = 0;
    double rnorm30 = 0;
    double rnorm60 = 0;
    double rnorm61 = 0;
};

/// The combined record: all of a SYMMLQ run. The other methods take it as their sixth argument, and BiCGStab keeps
/// `krstop` equal to its stop reason.
struct kryrep {
    int krstop = 0;  ///< why the run stopped

    int krreq = 0;  ///< request, positions of its operands
    std::int64_t krsrc = 0;
    std::int64_t krtgt = 0;
    ResumePoint krresum;

    int itnlim = 0;  ///< iteration limit
    /// Of `symstop`. `relative_residual`: with a preconditioner in the norm of M^-1, so look at `rnorm` too.
    /// `symmlq_estimates`: the tests of the method, which ask for a residual below `rtol` ||A|| ||x||; soft
    /// structures meet that long before they are solved.
    int criterion = 0;
    int preconditioned = 0;  ///< 3: with a positive definite preconditioner
    double atol = 0;
    double rtol = 0;

    int itn = 0;           ///< iterations done
    double beta1 = 0;      ///< norm of the preconditioned right-hand side
    double reference = 0;  ///< of the relative residual
    double qrnorm = 0;     ///< estimated residual norm
    double second = 0;     ///< a second residual for the iteration lines
    double epsx = 0;       ///< residual norms that rounding, and the tolerance, allow
    double epsr = 0;
    double anorm = 0;  ///< estimates of the norm and the condition of A
    double acond = 0;
    double rnorm = 0;  ///< at the end: norms of b - A x and of x
    double ynorm = 0;

    int line_mode = 0;    ///< iteration lines: 1 or 2
    int line_second = 0;  ///< 1: print the second residual too
    int line_number = 0;  ///< a further number in the lines of `symline2`
};

}  // namespace torvenix
