/*
 * Sets and prints the parameters of the right-looking builders, and prints and files their
 * results. The input functions first reset the options through reset_conjugation and then print,
 * so the lines show the values that the builder will get. The output functions settle format and
 * class, copy them with the counters into the summary where they are given one, and then print.
 * prcbaisy later reads its figures from that summary, so the counters have to be filed before it
 * is called.
 */
#include "kx4/ainv/right/prints.h"

#include "kx4/ainv/symmetric_prints.h"
#include "kx4/common/messages.h"
#include "kx4/common/prints.h"
#include "kx4/platform/channels.h"
#include "kx4/preconditioner/forms.h"

namespace torvenix {

namespace {

// The input functions hand this value to the caller without printing it; pinaisr3 has no such
// argument.
constexpr double auxiliary_tolerance = 0.1;

/// An output print, with lines of its own before the size of the preconditioner.
void print_output(int level, int unit, std::string_view heading, int format, int pcclass, int size,
                  const ainvfill& fill, int info, std::initializer_list<PrintLine> own_lines = {}) {
    // The calls follow the order of the lines on the page. Here size is that of the data
    // structures, while fill.size further down is the count of entries in the factor, so the two
    // must not be exchanged.
    begin_symmetric_output(level, unit, heading, format, pcclass, fill.modifications, size);
    print_lines(level, unit,
                {
                    {" Maximum size of fill-in:         ", fill.most},
                    {"         reached in step          ", fill.step},
                    {" No. of col garbage collections:  ", fill.column_compactions},
                    {" No. of row garbage collections:  ", fill.row_compactions},
                });
    // Lines that only one builder has go between the fill counters and the final size; for the
    // others the list is empty.
    print_lines(level, unit, own_lines);
    // The label is padded on the screen and short on other channels, so the text of this line
    // depends on the channel.
    print_lines(
        level, unit,
        {
            {unit == screen ? " Size of the preconditioner:      " : " Size of the preconditioner:", fill.size},
            {" Info status of the preconditioner computation:", info},
        });
}

// Keeps the two sizes apart: slim2 receives the size of the data structures, and file_counts puts
// the entries of the factor in sszz. The info status is printed but not filed.
void file_output(int format, int pcclass, int size, const ainvfill& fill, precsum& summary) {
    summary.soutfmt = format;
    summary.sclass = pcclass;
    summary.slim2 = size;
    file_counts(fill, summary);
}

}  // namespace

void pinaisr1(int level, int unit, double drop, int size, int& diagonal_status, double& tolerance, int& dropping,
              double default_tolerance, double& auxiliary) {
    // The reset has to come first, since diagonal_status and tolerance are printed below and the
    // incoming values are overwritten. No status is passed, so the default of reset_conjugation
    // applies.
    reset_conjugation(diagonal_status, tolerance, dropping, default_tolerance);
    auxiliary = auxiliary_tolerance;
    print_block(level, unit, " ** right-looking ainv input parameters **",
                {
                    {" drop tolerance:", drop},
                    {" preconditioner diagonal status:", diagonal_status},
                    {" tolerance for diagonal modifications:", tolerance},
                    {" initial size of preconditioner data structures:", size},
                });
}

// Resets like pinaisr1, but leaves the layout to the print shared by the symmetric builders, so a
// change of those lines shows in the other callers too.
void pinaisr2(int level, int unit, double drop, int size, int& diagonal_status, double& tolerance, int& dropping,
              double default_tolerance, double& auxiliary) {
    reset_conjugation(diagonal_status, tolerance, dropping, default_tolerance);
    auxiliary = auxiliary_tolerance;
    print_symmetric_input(level, unit, " ** Right-looking SAINV input parameters **", drop, diagonal_status,
                          tolerance, size);
}

void pinaisp2(int level, int unit, double drop, int size, int& diagonal_status, double& tolerance, int& dropping,
              double default_tolerance, double& auxiliary) {
    reset_conjugation(diagonal_status, tolerance, dropping, default_tolerance);
    auxiliary = auxiliary_tolerance;
    // The screen and the other channels have headings of their own; a change to one does not reach
    // the other.
    print_symmetric_input(level, unit,
                          unit == screen
                              ? " ** Right-looking AINV with Markwitz/threshold pivoting input parameters **"
                              : " ** Right-looking AINV with Markowitz/threshold pivoting input parameters **",
                          drop, diagonal_status, tolerance, size);
}

void pinainq1(int level, int unit, double drop, int size, int& diagonal_status, double& tolerance, int& dropping,
              double default_tolerance, double& auxiliary) {
    // The status is passed explicitly here because this builder does not use the default that the
    // three functions above rely on.
    reset_conjugation(diagonal_status, tolerance, dropping, default_tolerance, pivots_on_diagonal);
    auxiliary = auxiliary_tolerance;
    print_symmetric_input(level, unit, " ** Right-looking AI for NR input parameters **", drop, diagonal_status,
                          tolerance, size);
}

void pinaisr3(int level, int unit, double drop, int size, int& diagonal_status, double& tolerance, int& dropping,
              double default_tolerance) {
    // With this status ainvsr3 keeps its 1 x 1 pivots in d, as it discards them only for
    // pivots_in_columns. ainvsr3 changes the variable on return, so this reset is needed before
    // each further run that should keep them.
    reset_conjugation(diagonal_status, tolerance, dropping, default_tolerance, pivots_on_diagonal);
    print_symmetric_input(level, unit, " ** Right-looking AINV with column permutation input parameters **", drop,
                          diagonal_status, tolerance, size);
}

void poutaisr1(int level, int unit, int format, int pcclass, int size, const ainvfill& fill, int info,
               precsum& summary) {
    // Format and class come in by value and are filed as given, so the caller must have set both;
    // the variants below set them for the caller.
    file_output(format, pcclass, size, fill, summary);
    print_output(level, unit, " ** Right-looking AINV output parameters **", format, pcclass, size, fill, info);
}

void poutaisr2(int level, int unit, int& format, int& pcclass, int size, const ainvfill& fill, int info,
               precsum& summary) {
    // Both are set before filing and printing, which use them, and they go back to the caller to
    // describe how the factor is to be applied.
    format = apply_zdz;
    pcclass = by_products;
    file_output(format, pcclass, size, fill, summary);
    print_output(level, unit, " ** Right-looking SAINV output parameters **", format, pcclass, size, fill, info);
}

void poutaisp2(int level, int unit, int& format, int& pcclass, int size, const ainvfill& fill, int info,
               precsum& summary) {
    format = apply_zdz;
    pcclass = by_products;
    file_output(format, pcclass, size, fill, summary);
    print_output(level, unit, " ** Right-looking AINV with Markowitz/threshold pivoting output parameters **",
                 format, pcclass, size, fill, info);
}

void poutainq1(int level, int unit, int& format, int& pcclass, int size, const ainvfill& fill, int info) {
    // There is no summary among the arguments, so the counters of this builder are printed only,
    // and a later report cannot take them from here.
    format = inverse_of_normal_equations;
    pcclass = by_products;
    print_output(level, unit, " ** Right-looking AI for NR output parameters **", format, pcclass, size, fill,
                 info);
}

void poutaisr3(int level, int unit, int& format, int& pcclass, int size, const ainvfill& fill, int info,
               int singles, int pairs, precsum& summary) {
    // A format of its own tells the user of the factor that d holds blocks, to be read together
    // with piv.
    format = inverse_with_2x2_pivots;
    pcclass = by_products;
    file_output(format, pcclass, size, fill, summary);
    print_output(level, unit, " ** Right-looking AINV with column permutation output parameters **", format,
                 pcclass, size, fill, info, {{" No. of 1x1 pivots:  ", singles}, {" No. of 2x2 pivots:  ", pairs}});
}

void prcbaisy(int unit, int type, const precsum& summary, const prcreal& tolerances) {
    // The last item of a line is its condition. Type 20 shows the fill maximum, its step and both
    // collection counts; type 23 shows LSIZE instead. Type 25 leaves out drop tolerance and fill
    // size for the preconditioner size, and adds the number of diagonals only if sdiagsw is 2.
    // Another code, such as 22, gets just the lines common to types 20 and 23.
    const bool dynamic = type == 20 || type == 21, limited = type == 23 || type == 24, on_pattern = type == 25;
    // The level is fixed at 1, so only a negative channel silences this report.
    print_block(1, unit, " ******  Preconditioner computation ******",
                {
                    {" Preconditioner class              ", "AINV-SYM"},
                    {" Preconditioner type               ", type},
                    {" Drop tolerance:                   ", tolerances.rdrop, !on_pattern},
                    {" Additional row/column size LSIZE  ", summary.slsize, limited},
                    {" Maximum size of fill-in:          ", summary.smxfil, dynamic},
                    {"         reached in step           ", summary.smxstp, dynamic},
                    {" Size of fill-in:                  ", summary.sszz, !on_pattern},
                    {" Preconditioner size:              ", summary.ssztot, on_pattern},
                    {" Number of diagonals:              ", summary.sndiag, on_pattern && summary.sdiagsw == 2},
                    {" Reordering:                       ", summary.sreord},
                    {" Number of diagonal modifications: ", summary.sdmod},
                    {" No. of col garbage collections:   ", summary.sncgc, dynamic},
                    {" No. of row garbage collections:   ", summary.snrgc, dynamic},
                });
}

// Replaces the counters of an earlier factor instead of adding to them, so a summary describes the
// last factor filed.
void file_counts(const ainvfill& fill, precsum& summary) {
    summary.sdmod = fill.modifications;
    summary.sszz = fill.size;
    summary.smxfil = fill.most;
    summary.smxstp = fill.step;
    summary.sncgc = fill.column_compactions;
    summary.snrgc = fill.row_compactions;
}

void report_numbered(rightreport number, precsum& summary) {
    errword error{.unit = summary.sunit};
    // The number is stored before the report, because for most numbers errnmsg does not return and
    // the summary would otherwise lack it.
    summary.sinfo = number;
    errnmsg(number, error);
}

}  // namespace torvenix
