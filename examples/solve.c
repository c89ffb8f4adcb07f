/* Solves two problems on a square grid with one preconditioner after another, each where it is at home. */
#include <math.h>
#include <stdio.h>

#include "kx4.h"

/* A five-point matrix on a square grid is solved with one preconditioner after another, and a line
   is printed for each solve. compare fills the shared arrays through make_matrix, then calls
   kx4_solve for the entries of a table and has residual measure x against the untouched matrix.
   main does this twice: with wind, where the matrix is not symmetric, and without, where it is
   symmetric and positive definite. */
enum { side = 100, n = side * side };

/* A row has at most five entries; the 400 neighbours missing at the edges leave 49,600 of the
   50,000 places in use. */
static int ia[n + 1], ja[5 * n], nnz;
static double a[5 * n], b[n], x[n];

/* The type cannot mark the end of a list, as 0 is itself a choice. */
struct choice {
    int type;
    const char* name; /* none closes a list */
    double rpar;
    int ipar;
};

static const struct choice for_any_matrix[] = {
    {0, "none", 0, 0},
    {60, "Jacobi", 0, 0},
    {10, "SSOR", 0, 0},
    {12, "SSOR steps", 0, 0},
    {30, "ILU(0)", 0, 0},
    {31, "ILU(0), pivoting", 0, 0},
    {36, "block ILU(0)", 0, 0},
    {50, "ILU(1)", 0, 0},
    {62, "ILU by levels", 0, 0},
    {40, "ILUT", 0.01, 5},
    {41, "ILUT, pivoting", 0.01, 5},
    {20, "AINV", 0.01, 0},
    {22, "AINV, left-looking", 0.01, 0},
    {23, "same, short columns", 0.01, 5},
    {220, "AINV, stabilized", 0.01, 0},
    {25, "AINV, pattern of A", 0, 0},
    {26, "AINV of the blocks", 0.01, 0},
    {111, "FSAI", 0, 0},
    {75, "least squares", 0, 0},
    {80, "SPAI", 0, 0},
    {81, "minimal residuals", 0.01, 5},
    {82, "same, short columns", 0.01, 5},
    {85, "Gauss-Jordan", 0.01, 50},
    {721, "inner GMRES", 0, 0},
    {380, "sparse LU", 0, 0},
    {0, NULL, 0, 0},
};

static const struct choice for_positive_definite[] = {
    {0, "none", 0, 0},
    {711, "inner CG", 0, 0}, /* 712 and 713 are the same */
    {740, "inner CG with ICT", 0.01, 5},
    {0, NULL, 0, 0},
};

/* The column counts from 1 but its place from 0; nnz moves on only after both arrays are written. */
static void entry(int column, double value) { ja[nnz] = column, a[nnz++] = value; }

/* Five points, with wind from the left; indices count from 1. */
static void make_matrix(double wind) {
    nnz = 0;
    for (int row = 1; row <= n; ++row) {
        /* Row 1 starts at 1 and has three entries, so row 2 starts at 4. */
        ia[row - 1] = nnz + 1;
        if (row > side) entry(row - side, -1);
        /* The remainder is 1 at the left edge and 0 at the right: row 101 has no left neighbour,
           although row 100 exists. */
        if (row % side != 1) entry(row - 1, -1 - wind);
        entry(row, 4);
        if (row % side != 0) entry(row + 1, -1 + wind);
        if (row <= n - side) entry(row + side, -1);
    }
    ia[n] = nnz + 1;
}

/* What is really left of b - A x, for b = 1. */
static double residual(void) {
    double sum = 0;
    for (int i = 0; i < n; ++i) {
        /* Starts from the known 1 because the solve has overwritten b. */
        double rest = 1;
        for (int p = ia[i] - 1; p < ia[i + 1] - 1; ++p) rest -= a[p] * x[ja[p] - 1];
        sum += rest * rest;
    }
    return sqrt(sum);
}

/* Returns the number of solves that failed. */
static int compare(const char* title, double wind, int method, const struct choice* choices) {
    const int order = n, restart = 30, maxit = 1000, no_order = 0, silent = 0;
    const double rtol = 1e-8, atol = 0;
    int failures = 0;

    make_matrix(wind);
    printf("%4s  %-20s %10s %10s %7s\n", "type", title, "iterations", "residual", "status");
    for (const struct choice* c = choices; c->name; ++c) {
        /* Reset for each solve, since kx4_solve may write to it. */
        int nordcod = 0, iterations, status;
        double norm;
        for (int i = 0; i < n; ++i) b[i] = 1;
        kx4_solve(&order, ia, ja, a, b, x, &method, &restart, &maxit, &no_order, &nordcod, &c->type, &c->rpar,
                  &c->ipar, &rtol, &atol, &silent, &silent, &iterations, &norm, &status);
        printf("%4d  %-20s %10d %10.1e %7d\n", c->type, c->name, iterations, residual(), status);
        /* Adds 1 for a failure, whatever its code. */
        failures += status != 0;
    }
    printf("\n");
    return failures;
}

int main(void) {
    enum { bicgstab = 35, flexible_gmres = 26 }; /* the second suits a preconditioner that iterates */
    /* Kept in a variable so that this table is printed first: C does not fix the order in which
       the operands of a sum are evaluated. */
    const int failures = compare("convection, BiCGStab", 0.5, bicgstab, for_any_matrix);
    return failures + compare("diffusion, FGMRES", 0, flexible_gmres, for_positive_definite);
}
