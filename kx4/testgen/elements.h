// The matrix and the load of one linear triangle for -div(K grad u) + b u_x + c u_y = g, and sample coefficients.
#pragma once

#include "kx4/testgen/coefficients.h"
#include "kx4/testgen/triangle.h"

namespace torvenix {

using ElementMatrix = SmallMatrix<3, 3>;
using Gradients = SmallMatrix<3, 2>;  ///< row i: the gradient of the basis function of corner i
using MaterialTensor = SmallMatrix<2, 2>;
using Material = void (*)(MaterialTensor& k, double x, double y);

/// The gradients on a triangle whose doubled area is det. Up to 1e-17 that is ierr 3, and a line on the screen.
void femgrad(int element, const CornerValues& xe, const CornerValues& ye, Gradients& grad, double det, int& ierr);
/// The diffusion matrix for a constant tensor; zero after an error of femgrad. fe is left alone.
void estif3(int element, ElementMatrix& ske, const CornerValues& fe, double det, const CornerValues& xe,
            const CornerValues& ye, const MaterialTensor& k, int& ierr);
/// Matrix and load of the whole equation by a rule of nine points, whose weights are good to about 1e-6.
void femelq(ElementMatrix& ske, CornerValues& fe, const CornerValues& xe, const CornerValues& ye, Material mat,
            PlaneFunction bfun, PlaneFunction cfun, PlaneFunction gfun);
/// The basis function of corner i on the triangle (-1, -1), (1, -1), (-1, 1).
double femphi(int i, double xi, double eta);

// A problem on the unit square, with u = 0 on its boundary.
void femmatk(MaterialTensor& k, double x, double y);  ///< K = exp(x + y) I
double femcnvx(double x, double y);                   ///< b = 2 x
double femcnvy(double x, double y);                   ///< c = -5 y
double femsrcg(double x, double y);                   ///< g
double femexct(double x, double y);                   ///< u = exp(x + y) x (1 - x) y (1 - y)

}  // namespace torvenix
