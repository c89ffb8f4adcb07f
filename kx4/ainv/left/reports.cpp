/*
 * Surrounds each left-looking factorization of a symmetric matrix with two reports: one before it
 * that also sets the options, one after it that also hands back codes and a summary. The input
 * routines call reset_conjugation first and print afterwards, so the status and tolerance shown
 * are the reset ones, not those the caller passed in. The output routines differ only in their
 * heading and leave the rest to output. The options, format and class are assigned whatever the
 * level, so these calls matter even in a silent run.
 */
#include "kx4/ainv/left/reports.h"

#include "kx4/ainv/symmetric_prints.h"
#include "kx4/common/prints.h"
#include "kx4/platform/channels.h"
#include "kx4/preconditioner/forms.h"

namespace torvenix {

namespace {

// format and pcclass are pure results: whatever the caller had in them is overwritten.
void output(std::string_view heading, int level, int unit, int& format, int& pcclass, int size, int modifications,
            int entries, int info, precsum& summary) {
    // Both codes are set before the calls below, because summarize_factor takes the format and the
    // opening block takes both; set later, these would get the caller's old values.
    format = apply_zdz;
    pcclass = by_products;
    summarize_factor(format, size, modifications, entries, summary);
    begin_symmetric_output(level, unit, heading, format, pcclass, modifications, size);
    // entries is the used part of size: with size 1000 and entries 640, the arrays of Z are 360
    // longer than their contents.
    print_lines(
        level, unit,
        {{" Size of the preconditioner:", entries}, {" Info status of the preconditioner computation:", info}});
}

}  // namespace

// Besides the common reset this one clears rescale, so a 1 set before the call is lost. A caller
// who wants ainvsl1 to rescale its columns has to set it afterwards.
void pinsl1(int level, int unit, double drop, int size, int& status, double& tolerance, int& dropping,
            double default_tolerance, int& rescale) {
    reset_conjugation(status, tolerance, dropping, default_tolerance);
    rescale = 0;
    // drop and size come by value and are shown as given. dropping has been reset as well, but is
    // not passed on to the print.
    print_symmetric_input(level, unit, " ** Left-looking AINV input parameters **", drop, status, tolerance, size);
}

void poutsl1(int level, int unit, int& format, int& pcclass, int size, int modifications, int entries, int info,
             precsum& summary) {
    output(" ** Left-looking AINV output parameters **", level, unit, format, pcclass, size, modifications, entries,
           info, summary);
}

void pinsl3(int level, int unit, double drop, int size, int& status, double& tolerance, int& dropping,
            double default_tolerance) {
    // The reset must come before the print, as it overwrites status and tolerance through
    // references. With a tolerance of 0.1 from the caller and a different default, the block would
    // otherwise show 0.1 although the default is what remains.
    reset_conjugation(status, tolerance, dropping, default_tolerance);
    print_symmetric_input(level, unit, " ** Left-looking SAINV input parameters **", drop, status, tolerance, size);
}

void poutsl3(int level, int unit, int& format, int& pcclass, int size, int modifications, int entries, int info,
             precsum& summary) {
    output(" ** Left-looking SAINV output parameters **", level, unit, format, pcclass, size, modifications,
           entries, info, summary);
}

// stabilization is printed but not reset: it comes by value, so the caller's own code stays as it
// was.
void pinsl4(int level, int unit, double drop, int size, int& status, double& tolerance, int& dropping,
            double default_tolerance, int stabilization) {
    reset_conjugation(status, tolerance, dropping, default_tolerance);
    // The block is spelled out here instead of using print_symmetric_input, because the
    // stabilization type stands between the tolerance and the size.
    print_block(level, unit, " ** Left-looking optionally stabilized AINV input parameters **",
                {
                    {" Drop tolerance:", drop},
                    {" Preconditioner diagonal status:", status},
                    {" Tolerance for diagonal modifications:", tolerance},
                    {" Stabilization type:", stabilization},
                    {" Initial size of preconditioner data structures:", size},
                });
}

void poutsl4(int level, int unit, int& format, int& pcclass, int size, int modifications, int entries, int info,
             precsum& summary) {
    output(" ** Left-looking optionally stabilized AINV output parameters **", level, unit, format, pcclass, size,
           modifications, entries, info, summary);
}

void pinsli1(int level, int unit, double drop, int size, int& status, double& tolerance, int& dropping,
             double default_tolerance, int pattern) {
    reset_conjugation(status, tolerance, dropping, default_tolerance);
    print_symmetric_input(level, unit, " ** Left-looking AINV with given initial pattern input parameters **", drop,
                          status, tolerance, size);
    // The pattern code follows the common block as a line of its own, since print_symmetric_input
    // has no argument for it.
    print_lines(level, unit, {{" Initial preconditioner pattern:", pattern}});
}

// The initial pattern does not appear in this report; pinsli1 is where it is shown.
void poutsli1(int level, int unit, int& format, int& pcclass, int size, int modifications, int entries, int info,
              precsum& summary) {
    output(" ** Left-looking AINV with given initial pattern output parameters **", level, unit, format, pcclass,
           size, modifications, entries, info, summary);
}

void pinsli2(int level, int unit, double drop, int size, int& status, double& tolerance, int& dropping,
             double default_tolerance) {
    reset_conjugation(status, tolerance, dropping, default_tolerance);
    print_symmetric_input(level, unit,
                          " ** Left-looking SAINV with dynamic pattern modifications input parameters **", drop,
                          status, tolerance, size);
}

void poutsli2(int level, int unit, int& format, int& pcclass, int size, int modifications, int entries, int info,
              precsum& summary) {
    output(" ** Left-looking SAINV with dynamic pattern modifications output parameters **", level, unit, format,
           pcclass, size, modifications, entries, info, summary);
}

void pinsla(int level, int unit, double drop, int size, int& status, double& tolerance, int& dropping,
            double default_tolerance) {
    reset_conjugation(status, tolerance, dropping, default_tolerance);
    print_symmetric_input(level, unit,
                          unit == screen ? " ** Left-looking SAINV with look-ahead type 2"
                                         : " ** Left-looking SAINV with look-ahead type 2 **",
                          drop, status, tolerance, size);
}

void poutsla(int level, int unit, int& format, int& pcclass, int size, int modifications, int entries, int info,
             precsum& summary) {
    output(unit == screen ? " ** Left-looking SAINV with look-ahead type 1"
                          : " ** Left-looking SAINV with look-ahead type 2 **",
           level, unit, format, pcclass, size, modifications, entries, info, summary);
}

void pinslp(int level, int unit, double drop, int size, int& status, double& tolerance, int& dropping,
            double default_tolerance) {
    // Options that are to differ from the defaults have to be set after this call, since status,
    // tolerance and dropping are overwritten here.
    reset_conjugation(status, tolerance, dropping, default_tolerance);
    print_symmetric_input(level, unit, " ** Left-looking AINV with dynamic pivoting input parameters", drop, status,
                          tolerance, size);
}

// format and pcclass come back with the same codes as from the other output routines, so they do
// not tell a factor built with pivoting from one built without.
void poutslp(int level, int unit, int& format, int& pcclass, int size, int modifications, int entries, int info,
             precsum& summary) {
    output(unit == screen ? " ** Left-looking AINV with dynamic pivoting output parameters **"
                          : " ** Left-looking SAINV with dynamic pivoting output parameters **",
           level, unit, format, pcclass, size, modifications, entries, info, summary);
}

}  // namespace torvenix
