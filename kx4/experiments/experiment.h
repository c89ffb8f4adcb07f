// One experiment at the console: the program torvenix.
#pragma once

namespace torvenix {

enum exit_status : int {
    experiment_done = 0,    ///< the criterion is met, if only by the scaled system, or no method was chosen
    system_not_solved = 2,  ///< it is missed; or only the scaled system meets it, and x is no better than the guess
};

/// Asks for a matrix, a right-hand side and the way to solve, solves, and returns an `exit_status`. It leaves three
/// files in the working directory: the answers in "input", unless that is the keyboard itself, the run report
/// "kx4.out", and x in "solution". What it refuses is a fatal report, which ends the process with status 1.
int drvmain();

}  // namespace torvenix
