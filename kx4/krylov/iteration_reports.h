// Names of the Krylov methods, and the lines that a run leaves on the screen and in the run report.
#pragma once

#include "kx4/common/text.h"
#include "kx4/krylov/state.h"

namespace torvenix {

/// The name of a method; blank when the code has none.
void itmdesc(int code, Text& text);

/// Before a run: the method, the preconditioner of type `ptype`, the number of right-hand sides.
void itmhead(int unit, int method, int ptype, int nrhs);

/// Heading of the residual history: 1 changes of the iterate, 2 updated residuals, 3 updated and true residuals.
void reshead(int unit, int code);

/// One line for an iteration, where the print level is above 1.
void resprt(const kryist& ist, const kryrst& rst, int scrlev, int filelev, int unit);

/// The line of resprt for any iteration, behind the text `lead`.
void iteration_line(std::string_view lead, const kryrst& rst, int scrlev, int filelev, int unit, int method,
                    int iters, int step, int trueflag, int crit);

/// The older report of an iteration, on channel `ist.irepch` by the selector `ist.irepsel`.
void itrprt(const kryist& ist, const kryrst& rst);

/// One iteration line: mode 1 the residual, 2 the true one too; relative_change turns any mode into 1.
void itline0(int unit, int& mode, const kryist& ist, const kryrst& rst);

}  // namespace torvenix
