// Vaidya's preconditioner: the factor of a sparse support matrix B, made of a spanning forest of A that is cut into
// parts, the largest entry between each two parts, and a diagonal that gives B the row sums of A.
#pragma once

#include "kx4/platform/array.h"
#include "kx4/preconditioner/summary.h"

namespace torvenix {

/// How the support matrix is ordered before it is factored.
enum BasisReordering : int { basis_as_given = 0, basis_by_minimum_degree = 1, basis_by_cuthill_mckee = 2 };

/// Meant for diagonally dominant matrices whose off-diagonal entries are <= 0. Nothing reports other input, whose
/// factor may be of no use.
///
/// A is symmetric, in storage 11, 12 or 111; one triangle comes back expanded, with `format` 11. `parts` is raised
/// to 1. Its square is the length of three tables; yet on a grid the gain begins only at about n / 10 parts.
///
/// The factor has the form of ict.h and belongs to the order `perm`, perm(new) = old: gather a vector by it, apply
/// `icsapp`, scatter the result. `reordered` tells whether that is not the given order; an unknown `reordering`
/// leaves both the order and `reordered` alone. One part in minimum degree order has no fill and goes to `ic0r`;
/// all else goes to `icvl` with the absolute `drop_tolerance`. `tolerance` and `data_size` are theirs, though a
/// `data_size` that may be too small is raised; `modifications` counts from 0.
void vaidya(int n, ints ia, Array<int>& ja, Array<double>& a, Array<int>& pcptr, Array<int>& pcind,
            Array<double>& pcval, int& data_size, int& parts, Array<int>& perm, int& format, int& reordered,
            double drop_tolerance, int reordering, double tolerance, int& modifications, int& size, int& info);

/// Input print; sets the tolerance to the default and the dropping to absolute, whether it prints or not. An
/// unknown reordering goes by the name of the last known one.
void pinvaidya(int level, int unit, double drop_tolerance, double& tolerance, int& dropping,
               double default_tolerance, int reordering, int parts);
/// Output print; sets format 312 and class 1 and puts them and the size into the summary, whether it prints or not.
void poutvaidya(int level, int unit, int& format, int& pcclass, int size, precsum& summary);

}  // namespace torvenix
