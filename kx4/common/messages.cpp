/*
 * Turns an error number into a report, with one binary search over two tables. errtext, errtrace
 * and fail_traced use the first table: errtrace writes to a channel and the screen, adds the
 * routine names held by the session when the severity is exactly fatal, and ends the process from
 * that severity on. errnmsg uses the second table, takes its details from an errword filled by the
 * caller, and decides by the number whether the process ends. One number can therefore act
 * differently on the two paths: 202 returns from errnmsg but ends the process in fail_traced.
 */
#include "kx4/common/messages.h"

#include <algorithm>
#include <string>

#include "kx4/common/errors.h"
#include "kx4/common/session.h"
#include "kx4/platform/channels.h"
#include "kx4/platform/process.h"

namespace torvenix {

namespace {

// One row of a table. The texts are literals, so the views stay valid for the whole run.
struct Message {
    int number;
    std::string_view text;
    // The rows that set it are in the older table, with numbers below 200, so the process ends
    // after the count is printed.
    bool tells_missing = false;  ///< a line with the count of missing positions follows
};

// Sorted by number, which find relies on: a new row belongs in its numerical place, or the search
// may miss it or its neighbours. Gaps are allowed and mean that a number has no message. Numbers
// above 1000 have their text here alone, since errnmsg does not take them. The texts carry no
// leading blank, unlike those of the older table; errtrace writes its own dashes before them.
constexpr Message messages[] = {
    {1, "dimension nmax too small"},
    {2, "dimension mmax too small"},
    {3, "matrix is not rectangular"},
    {4, "error opening input file"},
    {5, "error opening output file"},
    {6, "error reading input file"},
    {7, "error writing output file"},
    {8, "allocation error"},
    {9, "deallocation error"},
    {10, "error closing file"},
    {11, "error reading matrix input type"},
    {12, "no space for the diagonal elements in the coox scheme"},
    {13, "error reading preconditioning type"},
    {14, "error opening matrix definition file torvmatr.df"},
    {15, "error reading matrix definition file torvmatr.df"},
    {16, "matrix has all elements equal to zero"},
    {17, "matrix is not ordered"},
    {18, "missing diagonal elements"},
    {20, "error while reading data"},
    {21, "real working space not sufficient"},
    {22, "no space for dynamic data structures"},
    {23, "matrix format not supported"},
    {24, "matrix is structurally singular"},
    {25, "no space for basis columns"},
    {26, "matrix used in the linpack is not positive definite"},
    {27, "null matrix"},
    {28, "unknown norm type"},
    {29, "unknown preconditioner type"},
    {30, "dimension submax too small"},
    {31, "dimension lnzmax too small"},
    {32, "not a matrix from mixed-hybrid fem problem"},
    {33, "dimension npmax too small"},
    {34, "unknown matrix format type"},
    {35, "this diag_one is not supported"},
    {36, "bad computer setting"},
    {37, "bad expl_lev level of expliciteness"},
    {38, "min(pmax,mmax) is too small"},
    {39, "matrix a is not partially ordered"},
    {40, "number of processors greater than anticipated"},
    {41, "number of blocks/processes greater than the workspace"},
    {42, "unknown element type"},
    {43, "unknown boundary condition"},
    {44, "corrupted input tg files"},
    {45, "modification type not supported"},
    {46, "incompatible input data"},
    {47, "dimension pmax too small"},
    {48, "strange input matrix"},
    {49, "this idgtype is not supported"},
    {50, "this preconditioner option is not supported"},
    {51, "maximum length of an array of variable size exceeded"},
    {52, "maximum length of an array of variable size exceeded"},
    {53, "shr_prec not supported"},
    {54, "nonzero ini_app is not supported in this case"},
    {55, "zero row in a matrix"},
    {56, "dimension mmax is too small"},
    {57, "dimension nzc is too small"},
    {58, "the symmetric matrix is not symmetrized"},
    {61, "bad input matrix dimension n"},
    {62, "bad input number of matrix nonzeros nja (mmax)"},
    {63, "small dimension nmax1 for column indices and nonzeros"},
    {64, "small dimension for row indices and nonzeros mmax2"},
    {65, "small dimension for short vectors nmax1"},
    {66, "bad pv_pass"},
    {67, "empty column in the initial matrix"},
    {68, "empty row in the initial matrix"},
    {69, "repeated matrix indices"},
    {201, "interrupted basis update"},
    {202, "not enough space for the preconditioner"},
    {203, "lu factorization error"},
    {601, "factorial overflow"},
    {602, "binomial coefficients overflow"},
    {801, "lapack dpotrf error"},
    {802, "lapack dpotrf error"},
    {803, "lapack dormqr error no."},
    {804, "lapack dgeqrf error no."},
    {805, "lapack dtptrs error no."},
    {806, "lapack dgetrf error no."},
    {807, "lapack dgetrs error no."},
    {1001, "matrix incorrect -- large indices found"},
    {1002, "not a matrix from mixed-hybrid fem problem"},
    {1031, "matrix format not supported"},
    {1032, "diagonal elements assumed"},
    {1033, "matrix is not ordered"},
    {1041, "matrix is structurally singular"},
    {1045, "matrix is singular and it was modified"},
    {1046, "problems with positive definiteness"},
    {1051, "matrix format error"},
    {1052, "invalid matrix file format"},
    {1061, "internal error of dynamic data structures"},
    {1101, "allocated space is not sufficient"},
    {1102, "space for dynamic data structures is not sufficient"},
    {1201, "graph structure is not connected"},
    {1202, "number of partitions is not a power of 2"},
    {1203, "vertex partitioner is incorrect"},
    {1301, "invalid vector norm type"},
    {1401, "symbolic factorization failed"},
    {1501, "this preconditioning option is not supported"},
    {1502, "error reading preconditioner type"},
    {1511, "incorrect preconditioner pattern specification"},
    {1601, "missing space to store givens rotations"},
    {1602, "missing space to store null space basis"},
    {1603, "missing space to store the preconditioner"},
    {1604, "missing space to store elementary matrices"},
    {1605, "allocation failure"},
    {1653, "interrupted update of the preconditioner"},
    {1851, "missing diagonal entries"},
    {2001, "arguments missing or invalid"},
    {2010, "syntax error"},
    {2101, "error opening input file"},
    {2102, "error opening output file"},
    {2103, "error opening file"},
    {2104, "error reading matrix name"},
    {2105, "error opening matrix file"},
    {2106, "error reading a parameter"},
    {2107, "error reading preconditioner type"},
    {2108, "error reading right-hand side file"},
    {2109, "error reading null-space basis type"},
    {2110, "error reading smoother type"},
    {2111, "error reading iterative method type"},
    {2201, "unit does not correspond to an opened file"},
    {2501, "sti syntax error"},
    {2651, "symbol table full -- increase its dimension"},
    {2652, "symbol not found in the table"},
    {3201, "incorrect static block size"},
    {8001, "linpack dpofa error"},
    {8002, "linpack dpodi error"},
    {8101, "lapack dpotrf error"},
    {8102, "lapack dpotrs error"},
    {9900, "sorry, this combination of inputs not yet implemented"},
};

/// The older routines have messages of their own under the same numbers.
constexpr Message older_messages[] = {
    {1, " Dimension NMAX too small", true},
    {2, " Dimension MMAX too small", true},
    {3, " Matrix is not rectangular"},
    {4, " Error opening input file"},
    {5, " Error opening output file"},
    {6, " Error reading input file"},
    {7, " Error writing output file"},
    {8, " Allocation error"},
    {9, " Deallocation error"},
    {10, " Error closing file"},
    {11, " Error reading matrix input type"},
    {12, " No space for the diagonal elements in the COOx scheme", true},
    {13, " Error reading preconditioning type"},
    {14, " Error opening matrix definition file TORVMATR.DF"},
    {15, " Error reading matrix definition file TORVMATR.DF"},
    {16, " Matrix has all elements equal to zero"},
    {17, " Matrix is not ordered"},
    {18, " Missing diagonal elements"},
    {20, " Error while reading data"},
    {21, " Real working space not sufficient", true},
    {22, " No space for dynamic data structures"},
    {23, " Matrix format not supported"},
    {24, " Matrix is structurally singular"},
    {25, " No space for basis columns"},
    {26, " Matrix used in the Linpack subroutine not positive definite"},
    {27, " Null matrix"},
    {28, " Unknown norm type"},
    {29, " Unknown preconditioner type"},
    {30, " Dimension SUBMAX too small", true},
    {31, " Dimension LNZMAX too small"},
    {32, " Not a matrix from mixed-hybrid FEM problem"},
    {33, " Dimension NPMAX too small", true},
    {34, " Unknown matrix format type"},
    {35, " This DIAG_ONE is not supported"},
    {36, " bad COMPUTER setting"},
    {37, " bad EXPL_LEV level of expliciteness"},
    {38, " MIN(PMAX,MMAX) is too small"},
    {39, " Matrix A is not partially ordered"},
    {40, " Number of processors greater than anticipated workspace"},
    {41, " Number of blocks/processes greater than the workspace"},
    {42, " Unknown element type"},
    {43, " Unknown boundary condition"},
    {44, " Corrupted input TG files"},
    {45, " Modification type not supported"},
    {46, " Incompatible input data"},
    {47, " Dimension PMAX too small", true},
    {48, " Strange input matrix"},
    {49, " This IDGTYPE is not supported"},
    {50, " This preconditioner option is not supported"},
    {51, " Maximum length of an array of variable size exceeded"},
    {52, " Maximum length of an array of variable size exceeded", true},
    {53, " SHR_PREC not supported"},
    {54, " Nonzero INI_APP is not supported in this case"},
    {55, " Zero row in a matrix"},
    {56, " Dimension MMAX is too small"},
    {57, " Dimension NZC is too small"},
    {58, " The symmetric matrix is not symmetrized"},
    {61, " Bad input matrix dimension N"},
    {62, " Bad input number of matrix nonzeros NJA (MMAX)"},
    {63, " Small dimension for column indices and matrix values MMAX1"},
    {64, " Small dimension for row indices and matrix values MMAX2"},
    {65, " Small dimension for short vectors NMAX1"},
    {66, " Bad PV_PASS"},
    {67, " Empty column in the initial matrix"},
    {68, " Empty row in the initial matrix"},
    {69, " Repeated matrix indices"},
    {201, " Interrupted basis update"},
    {202, " Not enough space for the preconditioner"},
    {203, " LU factorization error"},
    {601, " Factorial overflow"},
    {602, " Binomial coefficients overflow"},
    {801, " LAPACK DPOTRF error"},
    {802, " LAPACK DPOTRF error"},
    {803, " LAPACK DORMQR error No."},
    {804, " LAPACK DGEQRF error No."},
    {805, " LAPACK DTPTRS error No."},
};

// Gives the row of a number, or null when the table has none. The array length is a template
// parameter, so one search serves both tables, and the pointer stays valid because the tables live
// as long as the program.
template <size_t count>
const Message* find(const Message (&table)[count], int number) {
    // Finds the first row whose number is not smaller: 19 lands on the row of 20, 9901 on the end
    // of either table.
    const Message* place = std::ranges::lower_bound(table, number, {}, &Message::number);
    // The end has to be ruled out first, for there is no row there to read; the comparison then
    // rejects a neighbour, such as 20 found for 19.
    return place != std::end(table) && place->number == number ? place : nullptr;
}

}  // namespace

Text errtext(int number) {
    const Message* message = find(messages, number);
    // An unknown number is no failure here: errtrace then prints an empty message, but still the
    // number and the routine.
    return message ? Text(message->text) : Text();
}

// Builds the report as a lambda and runs it per channel. Severity 1 reports and returns, 2 also
// lists the session's names before the process ends, and 3 or more ends it without that list.
void errtrace(int channel, int number, std::string_view routine, int severity) {
    const Text message = errtext(number);
    const auto report = [&](int unit) {
        write_line(unit);
        write_line(unit, " error no. ", fixed(number, 7));
        write_line(unit, " -- ", message.trimmed());
        // Drops the blanks that pad a name: in "ilut  " the last other character is at 3, so 4 are
        // kept. A name of blanks alone gives npos, and npos + 1 wraps to 0, which leaves an empty
        // text.
        write_line(unit, "found in routine  ", routine.substr(0, routine.find_last_not_of(' ') + 1));
        write_line(unit, "called within the package -- torvenix --");
    };
    // The screen gets its copy below in either case, so this test keeps it from getting two.
    if (channel != screen) report(channel);
    report(screen);
    // The road goes to the screen alone, after the report, from the last name in the session to
    // the first.
    if (severity == fatal) {
        const auto& names = session().routine_names;
        for (auto name = names.rbegin(); name != names.rend(); ++name)
            write_line(screen, "-- called from  ", first_word(*name));
    }
    if (severity >= fatal) end_process();
}

// For callers that know just a number: the channel of the run report is read from the session at
// the time of the failure.
void fail_traced(std::string_view routine, int number) {
    errtrace(session().levels.outunit, number, routine, fatal);
    // errtrace has already ended the process at this severity, but it is not declared noreturn,
    // and this function is.
    end_process();
}

// The caller fills unit, needed and lapack before the call; number is set here and stays behind in
// error when the function returns.
void errnmsg(int number, errword& error) {
    // Out of range, nothing is printed and error stays as it was: 1101 leaves no trace in it.
    if (number < 1 || number > 1000) return;
    error.number = number;
    const Message* message = find(older_messages, number);
    // A number in range but without a row, such as 806, is still reported, with a blank text.
    std::string line(message ? message->text : "");
    // Pads the text so that the info of a LAPACK routine starts at the 61st character. The longest
    // text, that of 26, has exactly 60 characters; a longer one would lose its end.
    line.resize(60, ' ');
    if (error.lapack != 0) line += std::to_string(error.lapack);
    std::string missing(" positions needed");
    missing.resize(44, ' ');

    for (const int unit : {screen, error.unit}) {
        write_line(unit, " Info: ", number);
        write_text(unit, line);
        if (message && message->tells_missing) write_text(unit, " Extra  ", fixed(error.needed, 8), missing);
    }
    // Tested after both units have the report. 801 ends the process like 1 to 200, while 201 to
    // 203, 601, 602 and 802 to 805 return, so their caller has to handle the failure.
    if (number <= 200 || number == 801) end_process();
}

}  // namespace torvenix
