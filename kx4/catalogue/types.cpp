/*
 * Translates numeric type codes into text with four constant tables: long descriptions and short
 * names, each for symmetric and for nonsymmetric preconditioners. The four public functions choose
 * a table and pass it to one linear search, which writes into the caller's text. The long forms
 * clear that text first and the short forms do not, so the two pairs treat an unknown code
 * differently. A code has a meaning only together with its table, and the caller has to know which
 * one applies.
 */
#include "kx4/catalogue/types.h"

namespace torvenix {

namespace {

// One row of a table. The text is a view of a string literal, which lives as long as the program,
// so the tables own nothing and can be constants.
struct Entry {
    int code;
    std::string_view text;
};

// Descriptions for dprstyp. The rows ascend by code to make them easy to find, but the search does
// not depend on it. Codes have gaps, such as 30 and 61, and these give a blank description. The
// texts of 226 and 227 refer to code 225 by number, so a change of that code must reach them too.
// Some codes are also compared as plain numbers in the reports, for example 38, 39 and 332 to 349,
// and must agree with the rows here.
constexpr Entry symmetric_types[] = {
    {0, "no preconditioning"},
    {2, "Gauss-Seidel (nonsymmetric) preconditioning"},
    {3, "Gauss-Seidel (symmetric) preconditioning"},
    {7, "SOR preconditioning"},
    {10, "SSOR preconditioning"},
    {11, "SSOR preconditioning + CG steps"},
    {19, "aism"},
    {20, "ainv - right-looking version"},
    {21, "ainv - moved right-looking version"},
    {22, "ainv - left-looking version"},
    {23, "ainv - ict-like left-looking version"},
    {24, "ainv - right-looking version with column permutations"},
    {25, "ainv - sds right-looking version"},
    {26, "ainv - block right-looking version"},
    {27, "ainv parametrized by density, using distr of a"},
    {28, "ainv parametrized by density, using distr of l^{-1}"},
    {29, "ainv variable block left-looking"},
    {31, "left-looking ic by value"},
    {32, "ic tismenetsky/ajiz-jennings left-looking"},
    {33, "right-looking ic by value"},
    {34, "ic tismenetsky/kaporin (ric2s)"},
    {35, "ic tismenetsky right-looking"},
    {36, "ic tismenetsky/kaporin left-looking"},
    {37, "ic ajiz-jennings left-looking"},
    {38, "ic(0) variable block right-looking with diagonal shifts"},
    {39, "ic(0) variable block right-looking"},
    {40, "ict (symmetric ilut)"},
    {41, "ictp (symmetric ilutp)"},
    {42, "ic by bordering (icb)"},
    {43, "ic by bordering (icb) with stabilized diagonal entries"},
    {44, "stabilized ic by bordering (icb)"},
    {45, "ic by mask"},
    {48, "weighted left-looking modified ic by value (eijkhout)"},
    {52, "ic parametrized by density, using nonzero distr of a"},
    {53, "ic parametrized by density, using nonzero distr of l"},
    {54, "matrix-free left-looking ic preconditioner"},
    {55, "matrix-free right-looking ic preconditioner"},
    {60, "Jacobi preconditioning"},
    {62, "ic by levels (based on Hysom-Pothen preprocessing)"},
    {86, "basic vaidya's preconditioner"},
    {110, "symmetric fsai precconditioner"},
    {200, "sainv - right-looking version"},
    {203, "ainv - right-looking with diagonal compensation"},
    {204, "sainv - right-looking with diagonal compensation"},
    {205, "ainv - right-looking version with full pivoting"},
    {206, "ainv - right-looking version with limited pivoting"},
    {220, "sainv - left-looking version"},
    {221, "ainv - left-looking, a priori changed pattern"},
    {222, "ainv - left-looking, dynamically changed pattern"},
    {223, "ainv - left-looking with diagonal compensation"},
    {224, "sainv - left-looking with diagonal compensation"},
    {225, "ainv - left-looking with dynamic row pivoting"},
    {226, "ainv - 225 + rows/columns have ascending lengths"},
    {227, "ainv - 225 + rows/columns have descending lengths"},
    {228, "ainv - left-looking, look-ahead type 2"},
    {229, "ainv - left-looking, mixed standard/stabilized"},
    {237, "variable block ic ajiz-jennings left-looking"},
    {238, "ic(0) variable block right-looking with diagonal shifts"},
    {239, "ic(0) variable block right-looking"},
    {249, "ict variable block left-looking"},
    {254, "variable block matrix-free left-looking ic"},
    {290, "ainv variable block stabilized left-looking"},
    {291, "ainv variable block stabilized left-looking for cobrett"},
    {320, "incomplete sainv bunch-kaufmann decomposition (bk pivoting)"},
    {321, "incomplete sainv indefinite decomposition (partial pivoting)"},
    {322, "incomplete sainv indefinite decomposition (threshold pivots)"},
    {323, "incomplete sainv indefinite decomposition (no pivoting)"},
    {324, "incomplete sainv indefinite decomposition (tridiag pivoting)"},
    {332, "incomplete ldl^t decomposition in two blocks"},
    {333, "incomplete indefinite (bunch-kaufmann pivoting) decomposition"},
    {334, "incomplete ldl^t (symmetric diagonal pivoting) decomposition"},
    {335, "incomplete ldl^t (safeguarded by bk pivoting) decomposition"},
    {336, "incomplete ldl^t constraint decomposition"},
    {337, "incomplete lbl^t decomposition + changing blocks to spd"},
    {338, "bounded incomplete indefinite (bbk pivoting) decomposition"},
    {339, "bounded sparse indefinite (bsbk pivoting) decomposition"},
    {340, "incomplete ldl^t constraint decomposition for an SPD submatrix"},
    {341, "incomplete ldl^t constraint decomposition for a submatrix"},
    {342, "ILU with partial pivoting + U^TD^{-1}DD^{-1}U, D=sign(diag(U))"},
    {343, "symmetrized ILU"},
    {344, "Gauss-Seidel (block symmetric) preconditioner"},
    {345, "Parlett-Reid preconditioning"},
    {346, "incomplete indefinite decomposition with tridiagonal pivoting"},
    {347, "Jacobi (block symmetric) preconditioner"},
    {348, "Parlett-Reid preconditioning with restricted pivoting"},
    {349, "incomplete indefinite decomposition with pentadiagonal pivoting"},
    {350, "Anderson model solver"},
    {351, "Anderson model solver based on augmented system formulation"},
    {361, "direct left-looking supernodal solver (hallorn, ves)"},
    {540, "constraint preconditioning / ilut"},
    {545, "constraint preconditioning / ilu(0)"},
    {546, "split preconditioning with upper ilut"},
    {547, "split preconditioning with upper ilu(0)"},
    {548, "split preconditioning with lower ilut"},
    {549, "split preconditioning with lower ilu(0)"},
    {560, "jacobi scaling by diag(diag(a),i)"},
    {562, "null-space with block diagonal inverse"},
    {575, "constraint preconditioning / qr"},
    {601, "Cholesky multifrontal"},
    {671, "bunch-parlett decomposition (variant 1)"},
    {672, "bunch-parlett decomposition (variant 2)"},
    {673, "bunch-parlett decomposition (variant 3)"},
    {931, "multilevel symmetric ainv format"},
};

// Descriptions for dprntyp. Many codes also occur in the symmetric table with another method
// behind them: 31 is "ilup(0) preconditioner" here and "left-looking ic by value" there. The
// values of the prectype enumeration, 62, 75, 380, 821 and 840, all have a row here, so a code
// changed on one side must be changed on the other. Of these, 62 is the only one with a symmetric
// row as well.
constexpr Entry nonsymmetric_types[] = {
    {0, "no preconditioning"},
    {2, "Gauss-Seidel preconditioning"},
    {7, "sor preconditioning"},
    {10, "ssor preconditioning"},
    {11, "ssor preconditioning + CG steps"},
    {12, "a few steps of ssor"},
    {20, "ainv - right-looking version"},
    {21, "ainv - moved right-looking version"},
    {22, "ainv - quick left-looking version"},
    {23, "ainv - ilut-like left-looking version"},
    {25, "ainv - sds right-looking version"},
    {26, "ainv - block right-looking version"},
    {29, "ainv variable block left-looking"},
    {30, "ilu(0) preconditioner"},
    {31, "ilup(0) preconditioner"},
    {36, "block ilu(0) preconditioner"},
    {40, "nonsymmetric ilut"},
    {41, "ilutp preconditioner"},
    {50, "ilu(1) preconditioner"},
    {60, "jacobi preconditioning"},
    {61, "no fill ilu into a sparsified pattern"},
    {62, "ilu(k)"},
    {75, "Approximate inverse LS preconditioner"},
    {80, "Grote-Huckle inverse preconditioner"},
    {81, "cs inverse preconditioner"},
    {82, "cs self-prec inverse preconditioner (uses code by Ferrat)"},
    {85, "incomplete gauss-jordan inverse preconditioner"},
    {111, "nonsymmetric fsai preconditioner"},
    {220, "ainv - stabilized left-looking version"},
    {290, "ainv variable block stabilized left-looking"},
    {380, "Gilbert-Peierls ILU with partial pivoting"},
    {420, "ainv for normal equations (sne)"},
    {421, "ainv (slower, implicit) for normal equations (sne)"},
    {430, "incomplete cholesky by value for normal equations for sne"},
    {431, "ic (slower, implicit) by value for normal equations (sne)"},
    {432, "normal equations (sne) preconditioned by lu of a"},
    {433, "normal eqs (sne) preconditioned by lusol from quistor"},
    {455, "rif for normal equations (sne)"},
    {456, "rif (old) for normal equations (sne)"},
    {461, "incomplete qr based on gram-schmidt for sne"},
    {462, "incomplete qr based on householder for sne"},
    {463, "incomplete (by value) qr based on column givens rots for sne"},
    {464, "incomplete (by value) qr based on row givens rots for sne (fast)"},
    {465, "incomplete (by value) qr based on row givens rots for sne (safe)"},
    {466, "incomplete (by value) qr based on row givens rots for sne (a-j)"},
    {467, "incomplete qr based on row givens rots for sne (a-j ii)"},
    {471, "incomplete inverse qr based on gram-schmidt for sne"},
    {472, "incomplete inverse qr based on householder for sne"},
    {481, "incomplete qr (givens), cigo code by Ilmar"},
    {620, "matrix-free ainv - right-looking version"},
    {630, "matrix-free ilu(0) preconditioner"},
    {640, "matrix-free nonsymmetric ilut"},
    {641, "partial matrix-free nonsymmetric preconditioner"},
    {711, "iterative CG preconditioner"},
    {712, "iterative CG preconditioner + Jacobi"},
    {713, "iterative CG preconditioner + SSOR"},
    {721, "iterative GMRES preconditioner"},
    {740, "symmetric ilut via CG solves"},
    {820, "AINV (matrix + preconditioner also to files ma and pr)"},
    {821, "AINV from file"},
    {840, "AINV+rank-1 based on given matrix and preconditioner"},
    {931, "multilevel symmetric ainv format"},
};

// Names for nprntyp, none longer than ten characters. Their codes do not follow the description
// tables: 70 and 125 have a name here but no description in either table, while 61 and 62 are
// described as nonsymmetric types and have no name. A new row in one table therefore calls for
// none in the other.
constexpr Entry nonsymmetric_names[] = {
    {20, "AINV-DYN"},   {21, "AINV-MOV"},   {22, "AINV-LEFT"}, {23, "AINV-ILUT"},  {25, "AINV-STAT"},
    {26, "AINV-BLOLD"}, {28, "AINV-BLOCK"}, {30, "ILU(0)"},    {31, "ILUP(0)"},    {36, "BL-ILU(0)"},
    {40, "ILUT"},       {41, "ILUTP"},      {42, "RILU-MASK"}, {43, "DMILU-MS"},   {44, "DRILU-MS"},
    {50, "ILU(1)"},     {60, "JACOBI"},     {65, "CS"},        {66, "CS-SELFP"},   {70, "SOR-EX"},
    {80, "SPAI"},       {85, "IGJ"},        {92, "ILUT-EX"},   {94, "ILU(0)-EX"},  {110, "KOL-YER"},
    {125, "ILT-INV-V"}, {126, "ILT-INV-L"}, {130, "IC-BORD"},  {135, "ILUT-BORD"},
};

// Names for nprstyp, within the same ten characters. Some codes agree with the nonsymmetric names,
// such as 20 to 28, 60 and 80, and others do not: 30 is "IC-VAL-SN" here and "ILU(0)" there, 50 is
// "IC-LEVEL" here and "ILU(1)" there. A caller that mixes up the two functions can thus get a
// plausible but wrong name.
constexpr Entry symmetric_names[] = {
    {20, "AINV-DYN"},   {21, "AINV-MOV"},   {22, "AINV-LEFT"},  {23, "AINV-ILUT"},  {25, "AINV-STAT"},
    {26, "AINV-BLOLD"}, {28, "AINV-BLOCK"}, {30, "IC-VAL-SN"},  {31, "IC-VAL-1P"},  {40, "SYM-ILUT"},
    {45, "IC-MASK"},    {46, "MIC-MASK"},   {47, "RIC-MASK"},   {48, "DMIC-MASK"},  {49, "DRIC-MASK"},
    {50, "IC-LEVEL"},   {60, "JACOBI"},     {70, "SSOR-2JAD"},  {71, "SSOR-1JAD"},  {80, "SPAI"},
    {90, "IC-EX-SN"},   {91, "IC-VAL-EX"},  {94, "IC-MSK-EX"},  {100, "POLY-JAC"},  {110, "KOL-YER"},
    {120, "IC-INV-1P"}, {121, "IC-INV-SN"}, {122, "IC-INV-VV"}, {123, "IC-INV-LV"}, {124, "IC-INV-LL"},
    {125, "ILT-INV-V"}, {126, "ILT-INV-L"}, {127, "IC-INV-VL"}, {130, "IC-BORD"},   {135, "ILUT-BORD"},
};

/// Writes the text of a code over `field`; an unknown one changes nothing.
template <std::size_t count>
void look_up(const Entry (&table)[count], int code, Text& field) {
    // The scan does not stop at a match, so if a code stood in two rows the later one would win;
    // codes are therefore kept unique within a table. The length is deduced from the array, and a
    // new row needs no other change. The few dozen rows make a plain scan quick enough for
    // printing.
    for (const Entry& entry : table)
        if (entry.code == code) field = entry.text;
}

}  // namespace

// Clearing comes before the search because look_up leaves the field untouched when no row matches.
// Without it, a reused text would still show the description of the previous code. Code 60 gives
// "Jacobi preconditioning", 61 gives blanks.
void dprstyp(int code, Text& text) {
    text = Text();
    look_up(symmetric_types, code, text);
}

// Clears first for the same reason as dprstyp, then searches the other table: here 61 gives "no
// fill ilu into a sparsified pattern".
void dprntyp(int code, Text& text) {
    text = Text();
    look_up(nonsymmetric_types, code, text);
}

// Has no clearing step, so the caller must fill the name beforehand, and what it put there serves
// as the default. Code 36 overwrites it with "BL-ILU(0)"; code 61 keeps it.
void nprntyp(int code, Text& name) { look_up(nonsymmetric_names, code, name); }

// Needs a filled name just as nprntyp does. Code 47 writes "RIC-MASK", while 29 keeps the caller's
// text although dprstyp has a description for it.
void nprstyp(int code, Text& name) { look_up(symmetric_names, code, name); }

}  // namespace torvenix
