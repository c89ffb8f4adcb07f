// What the reports tell of a build.
#pragma once

namespace torvenix {

/// Where a report block goes: to the channel of the report, to the screen, or to both.
enum printmode : int { print_nowhere = 0, print_everywhere = 1, print_to_report = 2, print_to_screen = 3 };

/// Summary of one preconditioner build, for the reports.
struct precsum {
    int slim1 = 0, slim2 = 0, slim3 = 0, slim4 = 0, slim5 = 0,
        slim6 = 0;  ///< limits; slim2: final size of the data
    int siapp = 0;  ///< initial approximation of the solve
    int sflag1 = 0;
    int sinfmt = 0;  ///< storage format of the matrix
    int sdmod = 0;   ///< diagonal modifications of the only factor, or of Z; of W
    int sdmodw = 0;
    int sszw = 0;  ///< sizes of W, of Z or the whole factor, and in total
    int sszz = 0;
    int ssztot = 0;
    int soutfmt = 0;  ///< format and class of the preconditioner
    int sclass = 0;
    int stlab = 0;    ///< type code that labels a report block
    int sunit = 0;    ///< channel of the report blocks
    int sprmode = 0;  ///< where they go, a `printmode`
    int sinner = 0;   ///< inner and outer iterations of the minimal-residual inverses
    int souter = 0;
    int sinit = 0, sdrops = 0, smaxcol = 0, sroom = 0;  ///< their start, dropping, longest column, room for entries
    int sresflag = 0;  ///< at least 1: the residual norm, the error norm was measured
    int serrflag = 0;
    int sszl = 0, sszu = 0;  ///< sizes of L and U, of their inverses
    int sszli = 0, sszui = 0;
    int sfill = 0, sfillt = 0;  ///< fill-in of the factor of A, of A^T: size, largest size, step that reached it
    int smxfil = 0, smxfilt = 0;
    int smxstp = 0, smxstpt = 0;
    int sncgc = 0, snrgc = 0;  ///< column and row garbage collections
    int slsize = 0;            ///< extra room per row or column
    int sreord = 0;            ///< ordering code; that of the inverse by bordering
    int sreordb = 0;
    int spattern = 0;  ///< pattern code of the preconditioner
    int snlev = 0;     ///< levels of the inversion
    int stxmode = 0;   ///< where text lines go, a `printmode`
    int sdbgunit = 0;  ///< channel and level of the vector prints
    int sdbglev = 0;

    // Of the approximate inverses that take their options from here; sdrops is their dropping type.
    int sinfo = 0;    ///< number of the last error that was reported
    int sdiagst = 0;  ///< diagonal status, or storage type of the diagonal
    int sdiagus = 0;  ///< whose pivots are kept: 0 those of the first factor, otherwise those of the second
    int supdate = 0;  ///< how the left-looking biconjugation applies an update
    int sbanner = 0;  ///< positive: the builder announces itself on the screen
    int spivrow = 0, spivcol = 0;  ///< pivot of the current step
    int srowcap = 0, scolcap = 0;  ///< fixed sizes of the row pool and of the column pool
    int sspace = 0;                ///< at least 1: an update that finds no room ends the run
    int sskip = 0;                 ///< leading steps that are not run
    int sdiagsw = 0, sndiag = 0;   ///< 2: the report gives the number of diagonals; that number
};

/// Real parameters that the computation reports print.
struct prcreal {
    double rdrop = 0;  ///< drop tolerance, second drop tolerance, tolerance of a column
    double rdrop2 = 0;
    double rcoltol = 0;
    double rdiagtol = 0;  ///< diagonal tolerance of the stabilized two-factor inverse
    double rresnorm = 0;  ///< sizes of the residual and error norm
    double rerrnorm = 0;
    double rdropinv = 0;  ///< drop tolerance of the inversion
};

}  // namespace torvenix
