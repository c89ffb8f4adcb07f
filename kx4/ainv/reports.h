// Prints around the approximate inverses by biconjugation: level 0 and a negative channel are silent. What a print
// sets, it sets in any case.
#pragma once

#include "kx4/ainv/right/nonsymmetric.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// Whether column i has a progress line: every 100th at level 2, each from level 3 on.
inline bool progress_due(int level, int i) { return level >= 3 || (level == 2 && i % 100 == 0); }

/// Right-looking: sets the diagonal storage to pivots_in_columns and the dropping to absolute.
void pinainr(int level, int unit, double drop_z, double drop_w, int size_z, int size_w, int& diagonal_storage,
             double tolerance, int diagonal_source, int& dropping);
void poutainr(int level, int unit, int format, int pcclass, int pool_z, int pool_w, const ainvfill& z,
              const ainvfill& w, int info);

/// Left-looking: sets the tolerance to the default and the dropping to absolute.
void pinainl(int level, int unit, double drop_z, double drop_w, int size_z, int size_w, double& tolerance,
             int& dropping, double default_tolerance);
/// Sets format 221 and class 2, and fills the summary.
void poutainl(int level, int unit, int& format, int& pcclass, int size_z, int size_w, int modifications_z,
              int modifications_w, int entries_z, int entries_w, int info, precsum& summary);

/// A change of the form in which a preconditioner is stored.
void pfmttr(int unit, int input_format, int output_format, int type, int jagged_diagonals);

}  // namespace torvenix
