// The model problems that can be generated: their codes and names, and the dialogs that choose one. Below level 1 a
// dialog asks nothing.
#pragma once

#include <initializer_list>
#include <string_view>

#include "kx4/common/text.h"
#include "kx4/ordering/parameters.h"
#include "kx4/sparse/matrix.h"

namespace torvenix {

/// The values of `ordpar::gentype`.
enum problem_type : int {
    square_dirichlet = 1,  ///< Poisson's equation
    square_neumann = 2,
    square_anisotropic_x = 3,
    square_anisotropic_y = 4,
    box_dirichlet = 5,
    box_neumann = 6,
    oxo_diagonal = 50,  ///< blocks [0 1; 1 0]
    oxo_banded = 51,
    convection_diffusion_2d = 211,
    general_elliptic_3d = 212,
    toeplitz_tridiagonal = 251,
    toeplitz_shifted_skew = 252,
    toeplitz_pentadiagonal = 253,
    marwick_t1 = 254,  ///< of these four only t3 can be built
    marwick_t3 = 255,
    marwick_t4 = 256,
    marwick_t5 = 257,
    nonlinear_convection_2d = 501,
};

inline bool is_poisson(int gentype) { return square_dirichlet <= gentype && gentype <= box_neumann; }

/// Name of a type; blank for a code without one.
void gentypnm(int gentype, Text& name);

/// Asks for the type, which may be any integer and stays at end of input. `name` is set at every level.
void igentypn(int level, int& gentype, Text& name, int answers);
/// The same with a menu of the symmetric types.
void igentyps(int level, int& gentype, Text& name, int answers);
/// A menu of the Poisson problems, without an echo. Another code leaves the name as it is.
void igentypf(int level, int& gentype, Text& name);

/// Asks for the parameters of a type and derives its order n; error 1101 when that is too large. `problem` gets the
/// type, n, and the session's latest answer to every question, asked now or not. imgen3 checks their ranges.
void igenpar(int level, int& n, int gentype, ordpar& problem, const matrec&, int answers);

/// The points of a grid with these sides; error 1101 when they cannot be numbered.
int point_count(std::string_view routine, std::initializer_list<int> sides);

}  // namespace torvenix
