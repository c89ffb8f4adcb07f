// What a run prints, where, and which files it leaves behind.
#pragma once

namespace torvenix {

/// Print levels and the channels of a run.
struct iolev {
    int mprunit = 0;  ///< channel and level of the method prints
    int mprlev = 0;
    int ansunit = 81;  ///< answers, right-hand side, matrix, solution
    int rhsunit = 9;
    int matunit = 7;
    int solunit = 3;
    int solflag = 0;
    int outunit = 0;  ///< run report
    int scrlev = 0;   ///< print levels of the screen and of the run report
    int filelev = 0;
};

/// Which files a solve leaves behind.
struct outctl {
    int omatpr = 0;
    int opermat = 0;  ///< 1: the matrix after the orderings
    int oprec = 0;    ///< 1: the preconditioner
    int odiff = 0;
};

}  // namespace torvenix
