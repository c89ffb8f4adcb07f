/*
 * Lets the user pick a model problem and its parameters, and turns the answers into the order of
 * the matrix. The igentyp dialogs set a type code and its name; igenpar then takes that code, and
 * ask_order sends it to the dialog for its family. Those dialogs write their answers into
 * session().problem, which they share, so an answer outlasts the call that asked for it. igenpar
 * copies the whole set into the caller's record at the end, and point_count guards the orders that
 * are products of grid sides.
 */
#include "kx4/testgen/catalogue.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>

#include "kx4/common/messages.h"
#include "kx4/common/prompts.h"
#include "kx4/common/session.h"
#include "kx4/platform/channels.h"

namespace torvenix {

namespace {

// The table serves both gentypnm and the menu lines. The marwick types and nonlinear_convection_2d
// are in none of the menus below, but their codes can still be typed in and get their names from
// here.
constexpr std::pair<problem_type, std::string_view> names[] = {
    {square_dirichlet, "2d-poisson-sq-dirichlet"},
    {square_neumann, "2d-poisson-sq-neumann"},
    {square_anisotropic_x, "2d-poisson-sq-aniso-x"},
    {square_anisotropic_y, "2d-poisson-sq-aniso-y"},
    {box_dirichlet, "3d-poisson-rect-dirichlet"},
    {box_neumann, "3d-poisson-rect-neumann"},
    {oxo_diagonal, "oxo_diagonal"},
    {oxo_banded, "oxo_diagonal_+_1_additional_diagonal_of_ones"},
    {convection_diffusion_2d, "2D_CD:_-[u_xx+u_yy+Re(p(x,y)u_x+q(x,y)u_y)]=f(x,y)"},
    {general_elliptic_3d, "3D_general_elliptic"},
    {toeplitz_tridiagonal, "toeplitz-tridiag-(2;5.1;3)"},
    {toeplitz_shifted_skew, "toeplitz-tridiag-(-1;a;1)"},
    {toeplitz_pentadiagonal, "toeplitz-pentadiag-(1...-2;5;-3...1)"},
    {marwick_t1, "marwick_t1"},
    {marwick_t3, "marwick_t3"},
    {marwick_t4, "marwick_t4"},
    {marwick_t5, "marwick_t5"},
    {nonlinear_convection_2d, "2D_nonlinear_CD"},
};

constexpr std::string_view type_prompt = " enter type of the generated matrix >";

/// A menu of the Poisson problems and some more.
void choose_type(std::string_view routine, std::initializer_list<int> more, int level, int& gentype, Text& name,
                 int answers) {
    // These six come first in the menu, and the caller's own types follow in the order given.
    std::vector<int> codes{square_dirichlet,     square_neumann, square_anisotropic_x,
                           square_anisotropic_y, box_dirichlet,  box_neumann};
    for (const int code : more) codes.push_back(code);
    const Menu menu{type_prompt, menu_lines(codes, gentypnm), " type of the generated matrix",
                    Refusal{routine, " error reading preconditioner type"}};
    choose(level, menu, gentype, answers);
    // This runs whether or not a question was asked, so the name fits the code even below level 1;
    // an unlisted code gives a blank name.
    gentypnm(gentype, name);
}

// The dialogs of igenpar. Each leaves its answers in the session and returns the order.

constexpr std::string_view side_prompt = " enter number of grid points in one direction >";

// One side is asked for and stored as both nx and ny, so 30 gives the order 900. The coefficient
// of anisotropy is asked for only with the two anisotropic types; otherwise the session keeps its
// earlier value.
int ask_square(int gentype, int answers) {
    auto& saved = session().problem;
    ask(answers, {{side_prompt, &saved.nx,
                   gentype == square_dirichlet ? " number of grid points nx" : " number grid points nx"}});
    if (gentype == square_anisotropic_x || gentype == square_anisotropic_y)
        ask(answers, {{gentype == square_anisotropic_x ? " enter coefficient of anisotropy in x >"
                                                       : " enter coefficient of anisotropy in y >",
                       &saved.anisotropy, " coefficient of anisotropy"}});
    saved.ny = saved.nx;
    return point_count("igenpar", {saved.nx, saved.ny});
}

int ask_box(int answers) {
    auto& saved = session().problem;
    ask(answers, {{" enter number of grid points in direction x >", &saved.nx, " number grid points nx"},
                  {" enter number of grid points in direction y >", &saved.ny, " number grid points ny"},
                  {" enter number of grid points in direction z >", &saved.nz, " number grid points nz"}});
    return point_count("igenpar", {saved.nx, saved.ny, saved.nz});
}

// Each block has two rows, so 5 blocks give the order 10. A count below 1 gives the order 2, while
// the session keeps the number as it was entered.
int ask_oxo(int answers) {
    int& blocks = session().problem.oxo_blocks;
    ask(answers, {{" enter number of oxo diagonal blocks >", &blocks, " number of oxo blocks"}});
    return point_count("igenpar", {2, std::max(blocks, 1)});
}

// Only nx is asked for and the order is its square, at least 1. The session's ny is not touched
// here, unlike in ask_square.
int ask_convection_diffusion(int answers) {
    auto& saved = session().problem;
    ask(answers, {{" enter type of the CD discretization >",
                   &saved.scheme,
                   " finite differences type",
                   {"     0: central differences", "     1: upwind differences"}},
                  {side_prompt, &saved.nx, " number of grid points nx"},
                  {" enter functions p,q",
                   &saved.function,
                   " boundary functions type",
                   {"     1: 2D Laplace with Dirichlet BC", "     2: 2D CD Meurant example No. 6",
                    "     3: 2D CD Meurant example No. 7", "     4: p=sin(x)*cos(pi*y);q=-cos(pi*x)*sin(y)",
                    "     5: exponential functions", "     6: power functions"}}});
    return std::max(point_count("igenpar", {saved.nx, saved.nx}), 1);
}

int ask_elliptic(int answers) {
    auto& saved = session().problem;
    ask(answers, {{" enter number of grid points in x direction >", &saved.nx, " number of grid points nx"},
                  {" enter number of grid points in y direction >", &saved.ny, " number of grid points ny"},
                  {" enter number of grid points in z direction >", &saved.nz, " number of grid points nz"},
                  {" enter problem and boundary functions",
                   &saved.function,
                   " boundary functions type",
                   {"     1: 3D with Dirichlet BC", "     2: 3D Meurant ex No. 2 (jumps,isotropic)",
                    "     3: 3D Meurant ex No. 3 (jumps,anisotropic)", "     4: 3D Meurant ex No. 4 (anisotropic)",
                    "     5: 3D Eisenstat checkerboard (jumps,anisotropic)"}}});
    // A side of 0 or a negative product would give no valid order, so the order is raised to 1;
    // the sides stay as entered for the later check of their ranges.
    return std::max(point_count("igenpar", {saved.nx, saved.ny, saved.nz}), 1);
}

// Rounds up to a square: 9 stays 9, and 10 has the side 4 and becomes 16. A negative n counts as
// 0, which keeps the root defined.
int next_square(int n) {
    const int side = static_cast<int>(std::ceil(std::sqrt(std::max(n, 0))));
    return point_count("igenpar", {side, side});
}

// Returns the new order for a type. The n passed in matters only to the types that ask for a
// dimension, where it is the variable the question is bound to, and to the default case, which
// asks nothing and hands it back.
int ask_order(int n, int gentype, int answers) {
    const auto dimension = [&](std::string_view prompt) {
        ask(answers, {{prompt, &n, " matrix dimension"}});
        return n;
    };
    switch (gentype) {
        case square_dirichlet:
        case square_neumann:
        case square_anisotropic_x:
        case square_anisotropic_y: return ask_square(gentype, answers);
        case box_dirichlet:
        case box_neumann: return ask_box(answers);
        case oxo_diagonal:
        case oxo_banded: return ask_oxo(answers);
        case convection_diffusion_2d: return ask_convection_diffusion(answers);
        case general_elliptic_3d: return ask_elliptic(answers);
        case toeplitz_tridiagonal: return dimension(" enter matrix dimension >");
        case toeplitz_shifted_skew:
            dimension(" enter matrix dimension >");
            ask(answers, {{" enter parameter alpha >", &session().problem.alpha, " alpha parameter"}});
            return n;
        case toeplitz_pentadiagonal: return next_square(dimension(" enter matrix dimension (to be rounded up)>"));
        case marwick_t1:
        case marwick_t3:
        case marwick_t4:
        // The order is 3 less than the answer and at least 1: 10 gives 7, and 4 or less gives 1.
        case marwick_t5: return std::max(dimension(" enter matrix dimension (might be changed)>"), 4) - 3;
        default: return n;
    }
}

}  // namespace

void gentypnm(int gentype, Text& name) {
    // Blanked first, so that a code without an entry does not keep the previous name.
    name = Text();
    for (const auto& [type, text] : names)
        if (type == gentype) name = text;
}

void igentypn(int level, int& gentype, Text& name, int answers) {
    choose_type("igentypn",
                {convection_diffusion_2d, general_elliptic_3d, toeplitz_tridiagonal, toeplitz_shifted_skew,
                 toeplitz_pentadiagonal},
                level, gentype, name, answers);
}

void igentyps(int level, int& gentype, Text& name, int answers) {
    choose_type("igentyps", {oxo_diagonal, oxo_banded}, level, gentype, name, answers);
}

void igentypf(int level, int& gentype, Text& name) {
    const Menu menu{
        type_prompt,
        {"  =    1: 2d poisson, square, dirichlet bc", "  =    2: 2d poisson, square, neumann bc",
         "  =    3: 2d poisson, square, anisotropic in x", "  =    4: 2d poisson, square, anisotropic in y",
         "  =    5: 3d poisson, rectangular, dirichlet bc", "  =    6: 3d poisson, rectangular, neumann bc"}};
    // Unlike choose_type, this menu has its own wording and no refusal message, and the answer is
    // not echoed.
    choose(level, menu, gentype, silence);
    if (is_poisson(gentype)) gentypnm(gentype, name);
}

void igenpar(int level, int& n, int gentype, ordpar& problem, const matrec&, int answers) {
    // Below level 1 the caller's n is kept and goes into the record with whatever the session
    // holds.
    if (level >= 1) {
        write_line(screen);
        n = ask_order(n, gentype, answers);
    }
    // Read after the dialogs, so that the record gets the answers just given.
    const auto& saved = session().problem;
    problem.gentype = gentype;
    problem.n = n;
    problem.nx = saved.nx;
    problem.ny = saved.ny;
    problem.nz = saved.nz;
    problem.scheme = saved.scheme;
    problem.function = saved.function;
    problem.oxo_blocks = saved.oxo_blocks;
    problem.anisotropy = saved.anisotropy;
    problem.alpha = saved.alpha;
}

int point_count(std::string_view routine, std::initializer_list<int> sides) {
    std::int64_t points = 1;
    // The check follows each factor, so an accepted product fits an int and the next
    // multiplication stays within 64 bits. Sides 50000 and 50000 pass at 50000 and fail at
    // 2500000000. The sign is ignored in the check but kept in the result: -3 and 4 give -12.
    for (const int side : sides) entry_count(routine, std::abs(points *= side));
    return static_cast<int>(points);
}

}  // namespace torvenix
