// Prints around the left-looking approximate inverses of a symmetric matrix: level 0 and a negative channel are
// silent. Even then an input print resets the options, to pivots_in_columns, absolute dropping and
// `default_tolerance`, and an output print hands back format 321, class 2 and the summary. `size` is the length of
// the arrays of Z, at first or in the end.
#pragma once

#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// For ainvsl1; it also switches the final rescaling off.
void pinsl1(int level, int unit, double drop, int size, int& status, double& tolerance, int& dropping,
            double default_tolerance, int& rescale);
void poutsl1(int level, int unit, int& format, int& pcclass, int size, int modifications, int entries, int info,
             precsum& summary);

/// For AINVSL3.
void pinsl3(int level, int unit, double drop, int size, int& status, double& tolerance, int& dropping,
            double default_tolerance);
void poutsl3(int level, int unit, int& format, int& pcclass, int size, int modifications, int entries, int info,
             precsum& summary);

/// For AINVSL2 and AINVSL4.
void pinsl4(int level, int unit, double drop, int size, int& status, double& tolerance, int& dropping,
            double default_tolerance, int stabilization);
void poutsl4(int level, int unit, int& format, int& pcclass, int size, int modifications, int entries, int info,
             precsum& summary);

/// For AINVSLI1.
void pinsli1(int level, int unit, double drop, int size, int& status, double& tolerance, int& dropping,
             double default_tolerance, int pattern);
void poutsli1(int level, int unit, int& format, int& pcclass, int size, int modifications, int entries, int info,
              precsum& summary);

/// For AINVSLI2.
void pinsli2(int level, int unit, double drop, int size, int& status, double& tolerance, int& dropping,
             double default_tolerance);
void poutsli2(int level, int unit, int& format, int& pcclass, int size, int modifications, int entries, int info,
              precsum& summary);

/// For AINVSLA1.
void pinsla(int level, int unit, double drop, int size, int& status, double& tolerance, int& dropping,
            double default_tolerance);
void poutsla(int level, int unit, int& format, int& pcclass, int size, int modifications, int entries, int info,
             precsum& summary);

/// For AINVSLP1.
void pinslp(int level, int unit, double drop, int size, int& status, double& tolerance, int& dropping,
            double default_tolerance);
void poutslp(int level, int unit, int& format, int& pcclass, int size, int modifications, int entries, int info,
             precsum& summary);

}  // namespace torvenix
