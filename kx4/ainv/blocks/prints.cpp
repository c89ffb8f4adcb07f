/*
 * Prints the settings before a block approximate inverse is built and its outcome afterwards. The
 * public functions come in pairs, one pair for each kind of builder. They choose headings and
 * format codes, then pass the common lines to print_input and print_output. The input functions
 * also set defaults, and the output functions return the format and class through their
 * references, so a call matters even when nothing is printed.
 */
#include "kx4/ainv/blocks/prints.h"

#include "kx4/common/prints.h"
#include "kx4/incomplete/upper_blocks.h"
#include "kx4/preconditioner/forms.h"

namespace torvenix {

namespace {

// Any other selector gives the first format, without an error.
constexpr int selects_second_format = 4;

// Says whether the line on the diagonal status belongs in the input print; only the stabilized
// builder leaves it untold.
enum class Status { untold, told };

// The status line carries a condition as its third entry, so one list serves both cases.
void print_input(int level, int unit, double droptol, double diagtol, Status status, int nzint, int nzreal) {
    print_lines(level, unit,
                {
                    {" Drop tolerance:", droptol},
                    {" Tolerance for diagonal modifications:", diagtol},
                    {" Preconditioner diagonal status:", 0, status == Status::told},
                    {" Initial size of preconditioner data structures (integers):", nzint},
                    {" Initial size of preconditioner data structures (reals):", nzreal},
                });
}

// The kind is filled in here for all callers, which therefore give only the other members of the
// outcome. The outcome is passed by value, so the change stays local.
void print_output(int level, int unit, std::string_view heading, int& format, int& pcclass, int nzint, int nzreal,
                  BlockOutcome outcome) {
    outcome.kind = of_dense_blocks;
    print_block_output(level, unit, heading, format, pcclass, outcome,
                       {
                           {" Final size of preconditioner data structures (integers):", nzint},
                           {" Final size of preconditioner data structures (reals):   ", nzreal},
                       });
}

}  // namespace

void pinainbs(int iprint, int iunit, double droptol, int nzint, int nzreal, double& diagtol, int& option,
              int& second_option, double default_diagtol, int bs, int dformat) {
    // The default must be in place before print_input, which prints diagtol; otherwise the
    // caller's old value would appear.
    diagtol = default_diagtol;
    option = second_option = 0;
    // The heading and the lines special to this builder go out first, the common lines after them.
    print_block(iprint, iunit, " ** Left-looking static block AINV input parameters **",
                {{" Block size:", bs}, diagonal_format_line(dformat)});
    print_input(iprint, iunit, droptol, diagtol, Status::told, nzint, nzreal);
}

void poutainbs(int iprint, int iunit, int& format, int& pcclass, int selector, int nzint, int nzreal, int indices,
               int entries, int matrix_entries, int ndmod, int info) {
    // Selector 4 gives the selected form; 0 or 3, for example, gives the plain one.
    const factorform form = selector == selects_second_format ? selected_fixed_block_inverse : fixed_block_inverse;
    print_output(iprint, iunit, " ** Left-looking static block AINV output parameters **", format, pcclass, nzint,
                 nzreal, {form, indices, entries, matrix_entries, ndmod, info});
}

// The two unnamed arguments give this function the same parameter types as pinainbs, which reads a
// block size and a diagonal format there.
void pinainvc(int iprint, int iunit, double droptol, int nzint, int nzreal, double& diagtol, int& option,
              int& second_option, double default_diagtol, int, int) {
    diagtol = default_diagtol;
    option = second_option = 0;
    print_block(iprint, iunit, " ** Left-looking block AINV input parameters **", {});
    print_input(iprint, iunit, droptol, diagtol, Status::told, nzint, nzreal);
}

void poutainvc(int iprint, int iunit, int& format, int& pcclass, int selector, int nzint, int nzreal, int indices,
               int entries, int matrix_entries, int ndmod, int info) {
    // Same choice as in poutainbs, but among the forms with variable block orders.
    const factorform form =
        selector == selects_second_format ? selected_variable_block_inverse : variable_block_inverse;
    // The outcome is filled by position: form, indices, entries, matrix entries, modifications,
    // info. Most are plain integers, so a swap would compile unnoticed.
    print_output(iprint, iunit, " ** Left-looking block AINV output parameters **", format, pcclass, nzint, nzreal,
                 {form, indices, entries, matrix_entries, ndmod, info});
}

// There is one option here instead of two.
void pinsainb(int iprint, int iunit, double droptol, int nzint, int nzreal, double& diagtol, int& option,
              double default_diagtol) {
    diagtol = default_diagtol;
    option = 0;
    print_block(iprint, iunit, " ** Left-looking block SAINV input parameters **", {});
    print_input(iprint, iunit, droptol, diagtol, Status::untold, nzint, nzreal);
}

// No selector is taken, since this builder has a single form; it shares its format with the plain
// variable form of poutainvc.
void poutsainb(int iprint, int iunit, int& format, int& pcclass, int nzint, int nzreal, int indices, int entries,
               int matrix_entries, int ndmod, int info) {
    print_output(iprint, iunit, " ** Left-looking block SAINV output parameters **", format, pcclass, nzint, nzreal,
                 {variable_block_inverse, indices, entries, matrix_entries, ndmod, info});
}

}  // namespace torvenix
