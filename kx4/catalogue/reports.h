// Reports around a preconditioner build. Channel 0 is the screen, a negative one is silence.
#pragma once

#include "kx4/preconditioner/preconditioner.h"

namespace torvenix {

/// Type and description, before the build.
void prchead(int channel, const precpar& parameters);
/// Format, class and counters after it, in the run report when its print level is at least 1.
void prcoutp(const precpar& parameters, const prcobj& preconditioner);

void prcinfo(int channel, int type, int lsize, int indices, int entries, double drop, double shift, int n);
void prcfilt1(int channel, int size_before, int size_after, double tolerance);
void prcfilt2(int channel, int indices_before, int indices_after, int entries_before, int entries_after,
              double tolerance);
/// As prchead, with the description of a symmetric type.
void prcheads(int channel, int type);

}  // namespace torvenix
