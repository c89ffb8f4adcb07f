// Right-looking incomplete Cholesky factorizations with a drop tolerance.
//
// Both take a symmetric matrix in storage 11 or 111 (`format`) and leave a factor in the form of ict.h, its rows
// not sorted, which `icsapp` applies. `dropping` is a `droprule`: absolute, or relative to the size of the column;
// any other code keeps that of the previous call. Diagonal entries are never dropped. A pivot below `tolerance`,
// which comes back as 1.1e-16, is replaced and counted; a negative one enters by its magnitude. `info` comes back
// as 0.
#pragma once

#include "kx4/incomplete/right_looking.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// Entries of a pivot column below the drop tolerance are discarded, and so is what an update leaves below it.
void icvr(int n, cints ia, cints ja, creals a, int format, Array<int>& pcptr, Array<int>& pcind,
          Array<double>& pcval, icspace& space, double& tolerance, double drop_tolerance, int dropping,
          icfill& fill, int& info);
/// Its first steps, in a frame of the caller's.
void icvr_steps(EliminationFrame& frame, int n, int steps, double drop_tolerance);

/// Entries below the drop tolerance stay out of the factor but take part in the update, though never two of them
/// in one product. The update drops by the auxiliary tolerance, which becomes a tenth of the drop tolerance unless
/// it is smaller than that tolerance.
void ictir(int n, cints ia, cints ja, creals a, int format, Array<int>& pcptr, Array<int>& pcind,
           Array<double>& pcval, icspace& space, double& tolerance, double drop_tolerance,
           double& auxiliary_tolerance, int dropping, icfill& fill, int& info);

/// Input prints; they set the tolerance to the default and the dropping to absolute, whether they print or not.
void pinicvr(int level, int unit, double drop_tolerance, double& tolerance, int& dropping,
             double default_tolerance);
void pinictir(int level, int unit, double drop_tolerance, double auxiliary_tolerance, double& tolerance,
              int& dropping, double default_tolerance);
/// Output prints; they set format 312 and class 1, and the second fills the summary, whether they print or not.
void pouticvr(int level, int unit, int& format, int& pcclass, const icspace& space, const icfill& fill, int info);
void poutictir(int level, int unit, int& format, int& pcclass, const icspace& space, const icfill& fill, int info,
               precsum& summary);

}  // namespace torvenix
