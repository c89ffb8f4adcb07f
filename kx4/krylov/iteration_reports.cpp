/*
 * Turns the state of a Krylov run into text: a header before the run, a heading for the residual
 * history, then a line for each iteration. The iteration routines pass their norms through Shown,
 * which puts them on the scale of the stopping criterion, and add the inner step for GMRES codes.
 * resprt hands its work to iteration_line, while itrprt and itline0 pick their columns by a
 * selector and a mode. The run's state is only read.
 */
#include "kx4/krylov/iteration_reports.h"

#include "kx4/catalogue/types.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

// A code without an entry, such as method_cycle (100), gets a blank name from itmdesc.
constexpr struct {
    int code;
    const char* name;
} methods[] = {
    {1, "richardson method"},
    {10, "conjugate gradient method"},
    {11, "conjugate residual method"},
    {20, "gmres/householder"},
    {21, "gmres/mgs"},
    {22, "gmres/cgs"},
    {23, "gmres/cgsr"},
    {25, "fgmres"},
    {26, "fgmres (toolkit)"},
    {35, "bicgstab"},
    {41, "symmetric qmr from bcg"},
    {45, "tfqmr"},
    {55, "tfqmr (toolkit)"},
    {71, "cgls method"},
    {72, "lsqr method (code by Quistor; unpreconditioned)"},
};

// Decides whether a line carries the inner step beside the iteration count; the flexible variants
// 25 and 26 fall in the range too.
bool is_gmres(int method) { return method >= 20 && method <= 29; }

/// What a line shows: the residual norms, relative where the criterion is, or the change of the iterate.
struct Shown {
    double updated, truth;
    Shown(int criterion, const kryrst& rst, double true_norm) : updated(rst.rnorm), truth(true_norm) {
        // With rnorm = 0.02 and rnorm0 = 4 the line shows 0.005.
        if (criterion == relative_residual || criterion == relative_norm23) {
            updated /= rst.rnorm0;
            truth /= rst.rnorm0;
        }
        // Only the first number becomes the change of the iterate; truth stays the absolute norm
        // passed in.
        if (criterion == relative_change) updated = rst.rnorm22;
    }
};

}  // namespace

void itmdesc(int code, Text& text) {
    text = "";
    for (const auto& method : methods)
        if (method.code == code) text = method.name;
}

void itmhead(int unit, int method, int ptype, int nrhs) {
    Text method_name, preconditioner;
    itmdesc(method, method_name);
    dprstyp(ptype, preconditioner);
    write_line(unit);
    write_line(unit, " ********** iterative method **********");
    write_line(unit, " iterative method description:  ", method_name.trimmed());
    write_line(unit, " iterative method type:         ", method);
    write_line(unit, " preconditioner description:    ", preconditioner.trimmed());
    write_line(unit, " preconditioner type:           ", ptype);
    write_line(unit, " number of right-hand sides     ", nrhs);
}

void reshead(int unit, int code) {
    const char* heading;
    switch (code) {
        case 1:
            heading = unit == screen ? " **********  error change estimates **********"
                                     : " ********  error change estimates ********";
            break;
        case 2: heading = " **********  updated residuals **********"; break;
        case 3: heading = " ******  updated and true residuals ******"; break;
        // An unknown code leaves before the blank line, so nothing at all is written.
        default: return;
    }
    write_line(unit);
    write_line(unit, heading);
}

void iteration_line(std::string_view lead, const kryrst& rst, int scrlev, int filelev, int unit, int method,
                    int iters, int step, int trueflag, int crit) {
    const Shown norms(crit, rst, trueflag == 1 ? rst.rnormt : rst.rnorm);
    // Screen and unit are silenced independently, each by its own print level. A trueflag other
    // than 0 or 1 writes nothing on either.
    for (const int channel : {scrlev > 1 ? screen : silence, filelev > 1 ? unit : silence}) {
        if (trueflag == 0 && is_gmres(method))
            write_line(channel, lead, fixed(iters, 5), " ", fixed(step, 4), exponent(norms.updated, 18, 8));
        else if (trueflag == 0) write_line(channel, lead, iters, norms.updated);
        else if (trueflag == 1 && is_gmres(method))
            write_line(channel, lead, iters, step, norms.updated, norms.truth);
        else if (trueflag == 1) write_line(channel, lead, iters, norms.updated, norms.truth);
    }
}

void resprt(const kryist& ist, const kryrst& rst, int scrlev, int filelev, int unit) {
    iteration_line("", rst, scrlev, filelev, unit, ist.imeth, ist.iiter, ist.istep, ist.itrures, ist.istcrit);
}

void itrprt(const kryist& ist, const kryrst& rst) {
    const int selector = ist.irepsel;
    if (selector < 1 || selector > 6) return;
    // Even selectors add the true residual. Selectors 1 and 2 write to both channels, 3 and 4 to
    // irepch only, 5 and 6 to the screen only; so 4 puts both norms on irepch.
    const bool with_truth = selector % 2 == 0;
    const Shown norms(ist.istcrit, rst, rst.rnormt);
    Text name;
    itmdesc(ist.imeth, name);
    for (const int channel :
         {selector == 3 || selector == 4 ? silence : screen, selector >= 5 ? silence : ist.irepch}) {
        if (ist.iiter == 1) write_line(channel, "  ******   iterative method   ******", " ", name.trimmed());
        Record line(channel);
        line.number(std::int64_t{ist.iiter});
        if (is_gmres(ist.imeth)) line.number(std::int64_t{ist.istep});
        line.number(norms.updated);
        if (with_truth) line.number(rst.rnormt);
    }
}

void itline0(int unit, int& mode, const kryist& ist, const kryrst& rst) {
    const Shown norms(ist.istcrit, rst, rst.rnormt);
    // mode is the caller's variable, so the 1 set here lasts into later calls.
    if (ist.istcrit == relative_change) mode = 1;
    if (mode == 1) write_line(unit, ist.iiter, norms.updated);
    if (mode == 2) write_line(unit, ist.iiter, norms.updated, norms.truth);
}

}  // namespace torvenix
