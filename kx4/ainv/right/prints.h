// Prints around the right-looking inverses of symmetric matrices: level 0 and a negative channel are silent. What a
// print sets, it sets in any case.
#pragma once

#include "kx4/ainv/right/fill.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

// An input print sets the diagonal status, the tolerance to its default, the dropping to absolute, and an auxiliary
// tolerance to 0.1.

/// Of ainvsr1, ainvsr2 and ainvsrp2: pivots_in_columns.
void pinaisr1(int level, int unit, double drop, int size, int& diagonal_status, double& tolerance, int& dropping,
              double default_tolerance, double& auxiliary);
void pinaisr2(int level, int unit, double drop, int size, int& diagonal_status, double& tolerance, int& dropping,
              double default_tolerance, double& auxiliary);
void pinaisp2(int level, int unit, double drop, int size, int& diagonal_status, double& tolerance, int& dropping,
              double default_tolerance, double& auxiliary);
/// Of ainrq1 and ainvsr3: pivots_on_diagonal.
void pinainq1(int level, int unit, double drop, int size, int& diagonal_status, double& tolerance, int& dropping,
              double default_tolerance, double& auxiliary);
void pinaisr3(int level, int unit, double drop, int size, int& diagonal_status, double& tolerance, int& dropping,
              double default_tolerance);

// An output print files what it prints in the summary; `size` is the final size of the data structures.

/// Of ainvsr1: give it format 321 and class 2.
void poutaisr1(int level, int unit, int format, int pcclass, int size, const ainvfill& fill, int info,
               precsum& summary);
/// Of ainvsr2 and ainvsrp2: they set format 321 and class 2.
void poutaisr2(int level, int unit, int& format, int& pcclass, int size, const ainvfill& fill, int info,
               precsum& summary);
void poutaisp2(int level, int unit, int& format, int& pcclass, int size, const ainvfill& fill, int info,
               precsum& summary);
/// Of ainrq1: format 322, class 2.
void poutainq1(int level, int unit, int& format, int& pcclass, int size, const ainvfill& fill, int info);
/// Of ainvsr3: format 326, class 2.
void poutaisr3(int level, int unit, int& format, int& pcclass, int size, const ainvfill& fill, int info,
               int singles, int pairs, precsum& summary);

/// The report block "AINV-SYM" from the summary; the type code chooses its lines.
void prcbaisy(int unit, int type, const precsum& summary, const prcreal& tolerances);

/// The counters of a single factor, into the summary.
void file_counts(const ainvfill& fill, precsum& summary);

/// The numbered reports of the builders that work from a summary. Only the last one returns.
enum rightreport : int {
    no_space_for_structures = 22,
    structurally_singular = 24,
    no_space_for_columns = 25,
    update_interrupted = 201,
};
/// errnmsg on the channel of the summary, which keeps the number.
void report_numbered(rightreport number, precsum& summary);

}  // namespace torvenix
