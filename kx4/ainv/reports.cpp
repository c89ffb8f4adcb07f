/*
 * Prints the parameter and result blocks of the right- and left-looking AINV builds, and a short
 * report on a change of storage form. The input routines also settle options through their
 * reference arguments, and poutainl settles the output codes and fills the summary, so a caller
 * depends on these calls even when nothing is to be printed. Assignments stand before the print
 * that shows them, so a block holds the new values and not those passed in. No state is kept
 * between calls.
 */
#include "kx4/ainv/reports.h"

#include "kx4/common/prints.h"
#include "kx4/common/session.h"
#include "kx4/platform/channels.h"
#include "kx4/preconditioner/forms.h"

namespace torvenix {

// Whatever diagonal storage and dropping type the caller held is overwritten, so the call has to
// come before either is used. The tolerance comes by value and is only shown, unlike in pinainl.
void pinainr(int level, int unit, double drop_z, double drop_w, int size_z, int size_w, int& diagonal_storage,
             double tolerance, int diagonal_source, int& dropping) {
    diagonal_storage = pivots_in_columns;
    // The block does not read this variable: its last line is fixed text, which is true only
    // because of this assignment.
    dropping = drop_absolute;
    print_block(level, unit, " ** Right-looking AINV input parameters **",
                {
                    {" Drop tolerance for the factor Z:", drop_z},
                    {" Drop tolerance for the factor W:", drop_w},
                    {" Tolerance for diagonal modifications:", tolerance},
                    {" Diagonal storage type:", diagonal_storage},
                    {" Diagonal used for preconditioning:", diagonal_source},
                    {" Initial size of data structures for Z:", size_z},
                    {" Initial size of data structures for W:", size_w},
                    {" Absolute dropping"},
                });
}

// Changes nothing, so format, class and both fill records must be final when it is called.
void poutainr(int level, int unit, int format, int pcclass, int pool_z, int pool_w, const ainvfill& z,
              const ainvfill& w, int info) {
    // The total is summed in 64 bits because two int sizes can leave the int range together:
    // 1500000000 twice gives 3000000000, above 2147483647.
    print_block(level, unit, " ** Right-looking AINV output parameters **",
                {
                    {" Preconditioner format on output:", format},
                    {" Preconditioner class on output:", pcclass},
                    {" Number of diagonal modifications in Z:", z.modifications},
                    {" Number of diagonal modifications in W:", w.modifications},
                    {" Final size of preconditioner data structures for Z:", pool_z},
                    {" Final size of preconditioner data structures for W:", pool_w},
                    {" Maximum size of fill-in in Z:    ", z.most},
                    {"         reached in step          ", z.step},
                    {" Maximum size of fill-in in W:    ", w.most},
                    {"         reached in step          ", w.step},
                    {" No. of col garbage collections in Z:  ", z.column_compactions},
                    {" No. of row garbage collections in Z:  ", z.row_compactions},
                    {" No. of col garbage collections in W:  ", w.column_compactions},
                    {" No. of row garbage collections in W:  ", w.row_compactions},
                    {" Size of Z factor of the preconditioner:", z.size},
                    {" Size of W factor of the preconditioner:", w.size},
                    {" Total size of the preconditioner:", std::int64_t{z.size} + w.size},
                    {" Info status of the preconditioner computation:", info},
                });
}

// Here the tolerance is an output as well, and a value the caller had put there is lost.
void pinainl(int level, int unit, double drop_z, double drop_w, int size_z, int size_w, double& tolerance,
             int& dropping, double default_tolerance) {
    // Precedes the block so that the default is what gets printed: with 0.5 on entry and a default
    // of 1e-8, print and caller both see 1e-8.
    tolerance = default_tolerance;
    dropping = drop_absolute;
    print_block(level, unit, " ** Left-looking nonsymmetric AINV input parameters **",
                {
                    {" Drop tolerance for the factor Z:", drop_z},
                    {" Drop tolerance for the factor W:", drop_w},
                    {" Tolerance for diagonal modifications:", tolerance},
                    {" Initial size of data structures for Z:", size_z},
                    {" Initial size of data structures for W:", size_w},
                    {" Absolute dropping"},
                });
}

// The status `info` is printed but not stored; the summary's own status stays as it was.
void poutainl(int level, int unit, int& format, int& pcclass, int size_z, int size_w, int modifications_z,
              int modifications_w, int entries_z, int entries_w, int info, precsum& summary) {
    format = summary.soutfmt = apply_wz;
    pcclass = summary.sclass = by_products;
    // These counts replace the old ones, whereas SMSS7 adds to them, so a summary used again keeps
    // the later build's counts.
    summary.sdmod = modifications_z;
    summary.sdmodw = modifications_w;
    summary.sszz = entries_z;
    summary.sszw = entries_w;
    summary.ssztot = entries_z + entries_w;
    // The label of the last entry depends on the channel: it has no colon on the screen and one
    // elsewhere.
    print_block(level, unit, " ** Left-looking nonsymmetric AINV output parameters **",
                {
                    {" Preconditioner format on output:", format},
                    {" Preconditioner class on output:", pcclass},
                    {" Number of diagonal modifications for Z:", modifications_z},
                    {" Number of diagonal modifications for W:", modifications_w},
                    {" Final size of preconditioner data structures for Z:", size_z},
                    {" Final size of preconditioner data structures for W:", size_w},
                    {" Size of the factor Z:", entries_z},
                    {" Size of the factor W:", entries_w},
                    {" Size of the preconditioner:", summary.ssztot},
                    {unit == screen ? " Info status of the preconditioner computation"
                                    : " Info status of the preconditioner computation:",
                     info},
                });
}

// Takes no print level, so the caller decides whether the report is wanted.
void pfmttr(int unit, int input_format, int output_format, int type, int jagged_diagonals) {
    constexpr int jagged_zdz = 355;
    write_line(unit);
    write_line(unit, " **  Preconditioner format transformation **");
    write_line(unit, " Preconditioner input format:      ", input_format);
    write_line(unit, " Preconditioner output format:     ", output_format);
    write_line(unit, " Preconditioner type:              ", type);
    // For any other output format the count is ignored, and the caller may pass anything.
    if (output_format == jagged_zdz) write_line(unit, " Number of jagged diagonals        ", jagged_diagonals);
}

}  // namespace torvenix
