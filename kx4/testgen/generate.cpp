/*
 * Generates test matrices by kind. generate looks gentype up in the generators table; the size
 * function of the entry checks the parameters and gives the order and the room needed, then the
 * arrays are allocated, the build function fills them, and they are cut to what was used. The
 * builders here do no checks of their own, so a new kind needs a size function that covers what
 * its builder relies on. imgen3 takes a filled ordpar, while imgen and imgenn put one together
 * from their arguments and move the arrays out to the caller.
 */
#include "kx4/testgen/generate.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <utility>

#include "kx4/common/errors.h"
#include "kx4/common/messages.h"
#include "kx4/sparse/row_kernels.h"
#include "kx4/testgen/bands.h"
#include "kx4/testgen/catalogue.h"
#include "kx4/testgen/convection_diffusion.h"
#include "kx4/testgen/elliptic.h"
#include "kx4/testgen/poisson.h"

namespace torvenix {

namespace {

// The built-in coefficients

using std::numbers::pi;

/// -u_xx - u_yy + p u_x + q u_y
constexpr struct {
    // p.function counts from 1 into this list, so 2 means 100 in both directions, and moving an
    // entry changes what a number stands for. convection_size takes its limit from the length.
    PlaneFunction p, q;
} winds[] = {
    {constant<0>, constant<0>},
    {constant<100>, constant<100>},
    {[](double x, double y) { return std::exp(2 * (x * x + y * y)); }, constant<0>},
    {[](double x, double y) { return std::sin(x) * std::cos(pi * y); },
     [](double x, double y) { return -std::cos(pi * x) * std::sin(y); }},
    {[](double x, double y) { return std::exp(x * y - 1); }, [](double x, double y) { return -std::exp(-x * y); }},
    {[](double x, double y) { return -x * (x - 1) * (1 - 2 * y); },
     [](double x, double y) { return (1 - 2 * x) * y * (y - 1); }},
};

bool in_middle(double s) { return 0.25 <= s && s <= 0.75; }
double inner_cube(double x, double y, double z) {
    return in_middle(x) && in_middle(y) && in_middle(z) ? -1000 : -1;
}
double inner_slab(double x, double, double) { return in_middle(x) ? -100 : -1; }
// The point 0.5 belongs to the left side. halfway in elliptic.cpp gives the two rows at a face the
// same place, so they read the same value even there.
double jump_in_x(double x, double, double) { return x <= 0.5 ? -1 : -100; }
double jump_in_y(double, double y, double) { return y <= 0.5 ? -1 : -100; }

/// (a u_x)_x + (b u_y)_y + (c u_z)_z + g u
constexpr struct {
    // Negative diffusion makes the diagonal positive, since elsten3 takes the centre as minus the
    // sum of the diffusion values: the first medium gives -7 on six arms and 42 in the centre.
    SpaceFunction a, b, c, g;
} media[] = {
    {constant<-7>, constant<-7>, constant<-7>, constant<0>},
    {inner_cube, inner_cube, inner_cube, constant<0>},
    {inner_slab, constant<-1>, constant<-1>, constant<0>},
    {constant<-100>, constant<-1>, constant<-1>, constant<0>},
    {jump_in_x, jump_in_y, jump_in_y, [](double, double, double) { return 0.05; }},
};

// The size of each kind of problem, and what it refuses

struct Size {
    // In 64 bits, so that a count beyond int reaches entry_count unwrapped. entries may be more
    // than the builder writes.
    std::int64_t n, entries;
};

void require(std::string_view routine, bool condition, std::string_view complaint) {
    if (!condition) fail(routine, complaint, 2001);
}

// Seven entries per point, less one for each arm that leaves the grid. A 3 x 3 x 1 grid has 63 - 2
// * (3 + 3 + 9) = 33; the 9 takes away both arms in z. The extents are divisors, so callers test
// them first.
Size grid_size(std::string_view routine, int nx, int ny, int nz) {
    const std::int64_t n = point_count(routine, {nx, ny, nz});
    return {n, 7 * n - 2 * (n / nx + n / ny + n / nz)};
}

constexpr std::string_view too_few_points = " at least 2 grid points are needed in each direction";

Size square_size(std::string_view routine, const ordpar& p) {
    require(routine, p.nx >= 2, too_few_points);
    return grid_size(routine, p.nx, p.nx, 1);
}

Size box_size(std::string_view routine, const ordpar& p) {
    require(routine, std::min({p.nx, p.ny, p.nz}) >= 2, too_few_points);
    return grid_size(routine, p.nx, p.ny, p.nz);
}

Size convection_size(std::string_view routine, const ordpar& p) {
    require(routine, p.scheme == central_differences || p.scheme == upwind_differences,
            " unknown type of the CD discretization");
    require(routine, 1 <= p.function && p.function <= std::ssize(winds), " unknown choice of the functions p,q");
    return square_size(routine, p);
}

Size elliptic_size(std::string_view routine, const ordpar& p) {
    // The builder makes all faces Dirichlet. With 2 points in a direction both would lie on a
    // face, and nothing would be left inside.
    require(routine, p.nx >= 3 && (p.ny == 1 || p.ny >= 3) && (p.nz == 1 || p.nz >= 3),
            " at least 3 grid points are needed in each direction, or 1 in y or z");
    require(routine, 1 <= p.function && p.function <= std::ssize(media), " unknown choice of the problem");
    return grid_size(routine, p.nx, p.ny, p.nz);
}

template <int per_row>
Size oxo_size(std::string_view routine, const ordpar& p) {
    // oxo_blocks and oxo_triangle pair the rows, so an odd order would leave the last row pointing
    // to column n + 1.
    require(routine, p.n >= 2 && p.n % 2 == 0, " the matrix dimension must be even and positive");
    return {p.n, per_row * std::int64_t{p.n}};
}

constexpr std::string_view too_small = " the matrix dimension is too small for this type";

template <int least_order>
Size tridiagonal_size(std::string_view routine, const ordpar& p) {
    require(routine, p.n >= least_order, too_small);
    return {p.n, 3 * std::int64_t{p.n} - 2};
}

Size pentadiagonal_size(std::string_view routine, const ordpar& p) {
    require(routine, p.n >= 4, too_small);
    // With d = outer_distance(n), the diagonals have n, twice n - 1 and twice n - d entries.
    return {p.n, 5 * std::int64_t{p.n} - 2 * outer_distance(p.n) - 2};
}

// The builders: they find the order set and the arrays allocated

void dirichlet_2d(const ordpar& p, matrec& m) {
    lap2pat(p.nx, m.mncol, m.mrowp, m.mcoli);
    lap2val(m.mncol, m.mrowp, m.mcoli, m.mvals, p.nx, p.ny, p.nz, 4, -1, 4, 4, isotropic, 1);
}

template <anisotropy_kind kind>
void neumann_2d(const ordpar& p, matrec& m) {
    lap2pat(p.nx, m.mncol, m.mrowp, m.mcoli);
    lap2val(m.mncol, m.mrowp, m.mcoli, m.mvals, p.nx, p.ny, p.nz, 4, -1, 2, 3, kind, p.anisotropy);
}

// The diagonal at corners, edges and faces. A corner of the box has 3 neighbours, an edge point 4
// and a face point 5, so <3, 4, 5> with -1 per neighbour gives rows that add up to zero; <6, 6, 6>
// keeps the inner value.
template <int corner, int edge, int face>
void poisson_3d(const ordpar& p, matrec& m) {
    lap3pat(p.nx, p.ny, p.nz, m.mncol, m.mrowp, m.mcoli);
    lap3val(m.mncol, m.mrowp, m.mcoli, m.mvals, p.nx, p.ny, p.nz, 6, -1, corner, edge, face, isotropic, 1);
}

void oxo_blocks(const ordpar& p, matrec& m) {
    m.mrowp(1) = 1;
    for (int i = 1, k = 1; i <= p.n; ++i) {
        // Rows 3 and 4 both get first = 3. The value is the comparison itself, 0 on the diagonal,
        // which is stored, and 1 beside it, so row 4 holds 1 and 0.
        const int first = i % 2 == 1 ? i : i - 1;
        for (const int j : {first, first + 1}) {
            m.mcoli(k) = j;
            m.mvals(k++) = j != i;
        }
        m.mrowp(i + 1) = k;
    }
}

void oxo_triangle(const ordpar& p, matrec& m) {
    int k = m.mrowp(1) = 1;
    const auto append = [&](int j, double value) {
        m.mcoli(k) = j;
        m.mvals(k++) = value;
    };
    // The upper triangle, with a stored zero diagonal in front of each row. For n = 4 the rows
    // have the columns 1 2 4, then 2, then 3 4, then 4: 7 entries of the 16 allocated.
    for (int i = 1; i <= p.n; ++i) {
        append(i, 0);
        if (i % 2 == 1) append(i + 1, 1);
        if (i + 3 <= p.n) append(i + 3, 1);
        m.mrowp(i + 1) = k;
    }
}

void convection(const ordpar& p, matrec& m) {
    const auto& wind = winds[p.function - 1];
    gencd2(m.mncol, m.mrowp, m.mcoli, m.mvals, p.nx, p.nx, p.scheme, constant<-1>, constant<-1>, wind.p, wind.q);
}

void elliptic(const ordpar& p, matrec& m) {
    const auto& [a, b, c, g] = media[p.function - 1];
    // bcoef = 0 makes every face a Dirichlet face, so m.mncol comes back as the number of inner
    // points, 27 for 5 x 5 x 5. The 2 goes into rows that ellcmp3 removes and does not show in the
    // matrix.
    genell3(p.nx, p.ny, p.nz, m.mncol, m.mrowp, m.mcoli, m.mvals, a, b, c, constant<0>, constant<0>, constant<0>, g,
            constant<0>, constant<2>);
}

void tridiagonal(const ordpar& p, matrec& m) { gentri(p.n, 2, 5.1, 3, m.mrowp, m.mcoli, m.mvals); }
void shifted_skew(const ordpar& p, matrec& m) { gentri(p.n, -1, p.alpha, 1, m.mrowp, m.mcoli, m.mvals); }
/// With +3 above the diagonal, whatever the name of the type says.
void pentadiagonal(const ordpar& p, matrec& m) { genpent(p.n, 1, -2, 5, 3, 1, m.mrowp, m.mcoli, m.mvals); }
void marwick(const ordpar& p, matrec& m) { gent3(p.n, m.mrowp, m.mcoli, m.mvals); }

struct Generator {
    problem_type type;
    Size (*size)(std::string_view routine, const ordpar&);
    void (*build)(const ordpar&, matrec&);
    bool symmetric = false;  ///< then the record gets its symmetrized counts too
    stfcode storage = by_rows;
};
constexpr Generator generators[] = {
    {square_dirichlet, square_size, dirichlet_2d, true},
    {square_neumann, square_size, neumann_2d<isotropic>, true},
    {square_anisotropic_x, square_size, neumann_2d<scaled_in_x>, true},
    {square_anisotropic_y, square_size, neumann_2d<scaled_in_y>, true},
    {box_dirichlet, box_size, poisson_3d<6, 6, 6>, true},
    {box_neumann, box_size, poisson_3d<3, 4, 5>, true},
    {oxo_diagonal, oxo_size<2>, oxo_blocks, true},
    {oxo_banded, oxo_size<4>, oxo_triangle, true, one_triangle},
    {convection_diffusion_2d, convection_size, convection},
    {general_elliptic_3d, elliptic_size, elliptic},
    {toeplitz_tridiagonal, tridiagonal_size<2>, tridiagonal},
    {toeplitz_shifted_skew, tridiagonal_size<2>, shifted_skew},
    {toeplitz_pentadiagonal, pentadiagonal_size, pentadiagonal},
    {marwick_t3, tridiagonal_size<3>, marwick},
    {nonlinear_convection_2d, square_size, dirichlet_2d, true},
};

constexpr std::string_view no_generator = " this type of matrix cannot be generated";

void generate(std::string_view routine, const ordpar& problem, matrec& m) {
    const auto generator = std::ranges::find(generators, problem.gentype, &Generator::type);
    require(routine, generator != std::end(generators), no_generator);
    const Size size = generator->size(routine, problem);
    m.mnnz = entry_count(routine, size.entries);
    m.mncol = static_cast<int>(size.n);
    m.mrowp = allocated<int>(routine, size.n + 1);
    m.mcoli = allocated<int>(routine, size.entries);
    m.mvals = allocated<double>(routine, size.entries);

    generator->build(problem, m);

    const int n = m.mnrow = m.mncol;  // lower than before when boundary nodes have left
    // The order of the cuts matters: the last entry of the shortened mrowp tells how many entries
    // are in use.
    m.mrowp.resize(n + 1);
    m.mcoli.resize(m.mrowp(n + 1) - 1);
    m.mvals.resize(m.mcoli.size());
    m.mstfmt = generator->storage;
    if (generator->symmetric) m.mnnzs = m.mnnzsv = m.mnnz;
    if (m.mstfmt == by_rows) lucnt(n, m.mrowp, m.mcoli, m.mnnzl, m.mnnzu);
}

/// The same into arrays of the caller; the record that comes back has the counts.
matrec generate(std::string_view routine, const ordpar& problem, Array<int>& ia, Array<int>& ja, Array<double>& a) {
    matrec m;
    generate(routine, problem, m);
    ia = std::move(m.mrowp);
    ja = std::move(m.mcoli);
    a = std::move(m.mvals);
    return m;
}

}  // namespace

void imgen3(const ordpar& problem, matrec& matrix) { generate("imgen3", problem, matrix); }

void imgen(int gentype, int nx, int ny, int nz, int& n, Array<int>& ia, Array<int>& ja, Array<double>& a, int& nnz,
           int& nnzs, int& nnzsv, int& storage) {
    require("imgen", is_poisson(gentype), no_generator);
    ordpar problem;
    problem.gentype = gentype;
    problem.nx = nx;
    problem.ny = ny;
    problem.nz = nz;
    problem.anisotropy = 100;
    n = generate("imgen", problem, ia, ja, a).mncol;
    // nnz counts whole stencils, as if no arm left the grid: 45 for a 3 x 3 grid, where grid_size
    // gives 33.
    const std::int64_t per_row = gentype == box_dirichlet || gentype == box_neumann ? 7 : 5;
    nnz = nnzs = nnzsv = entry_count("imgen", per_row * n);
    storage = by_rows;
}

void imgenn(int code, int n, Array<int>& ia, Array<int>& ja, Array<double>& a, int& nnz, int& storage,
            double alpha) {
    // The position in this list is the code. For 4 and for codes outside 1..5 the routine returns
    // with its outputs as they were. alpha matters for code 2 alone.
    constexpr problem_type types[] = {toeplitz_tridiagonal, toeplitz_shifted_skew, toeplitz_pentadiagonal,
                                      marwick_t1, marwick_t3};
    if (code < 1 || code > std::ssize(types) || types[code - 1] == marwick_t1) return;
    ordpar problem;
    problem.gentype = types[code - 1];
    problem.n = n;
    problem.alpha = alpha;
    nnz = generate("imgenn", problem, ia, ja, a).mnnz;
    storage = by_rows;
}

}  // namespace torvenix
