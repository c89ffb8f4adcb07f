/* Solves a convection-diffusion problem on a square grid with one preconditioner after another. */
#include <math.h>
#include <stdio.h>

#include "kx4.h"

enum { side = 100, n = side * side };

static int ia[n + 1], ja[5 * n], nnz;
static double a[5 * n], b[n], x[n];

static void entry(int column, double value) { ja[nnz] = column, a[nnz++] = value; }

int main(void) {
    const struct {
        int type;
        const char* name;
    } choices[] = {{0, "none"},
                   {60, "Jacobi"},
                   {10, "SSOR"},
                   {12, "SSOR steps"},
                   {30, "ILU(0)"},
                   {31, "ILU(0), pivoting"},
                   {36, "block ILU(0)"},
                   {50, "ILU(1)"},
                   {62, "ILU by levels"},
                   {40, "ILUT"},
                   {41, "ILUT, pivoting"},
                   {20, "AINV"},
                   {22, "AINV, left-looking"},
                   {23, "same, short columns"},
                   {220, "AINV, stabilized"},
                   {25, "AINV, pattern of A"},
                   {26, "AINV of the blocks"},
                   {111, "FSAI"},
                   {75, "least squares"},
                   {80, "SPAI"},
                   {81, "minimal residuals"},
                   {82, "same, short columns"},
                   {85, "Gauss-Jordan"},
                   {711, "inner CG"},
                   {712, "same, with Jacobi"},
                   {713, "same, with SSOR"},
                   {740, "same, with ICT"},
                   {721, "inner GMRES"},
                   {380, "sparse LU"}};
    const int bicgstab = 35, restart = 0, maxit = 1000, no_order = 0, lsize = 5, silent = 0;
    const double drop = 0.01, rtol = 1e-8, atol = 0;

    for (int row = 1; row <= n; ++row) { /* five points, wind from the left; indices count from 1 */
        ia[row - 1] = nnz + 1;
        if (row > side) entry(row - side, -1);
        if (row % side != 1) entry(row - 1, -1.5);
        entry(row, 4);
        if (row % side != 0) entry(row + 1, -0.5);
        if (row <= n - side) entry(row + side, -1);
    }
    ia[n] = nnz + 1;

    printf("%4s  %-20s%10s %10s %7s\n", "type", "", "iterations", "residual", "status");
    for (unsigned k = 0; k < sizeof choices / sizeof *choices; ++k) {
        int order = n, nordcod = 0, iterations, status;
        double norm, sum = 0;
        for (int i = 0; i < n; ++i) b[i] = 1;
        kx4_solve(&order, ia, ja, a, b, x, &bicgstab, &restart, &maxit, &no_order, &nordcod, &choices[k].type,
                  &drop, &lsize, &rtol, &atol, &silent, &silent, &iterations, &norm, &status);
        for (int i = 0; i < n; ++i) { /* what is really left of b - A x */
            double rest = 1;
            for (int p = ia[i] - 1; p < ia[i + 1] - 1; ++p) rest -= a[p] * x[ja[p] - 1];
            sum += rest * rest;
        }
        printf("%4d  %-20s%10d %10.1e %7d\n", choices[k].type, choices[k].name, iterations, sqrt(sum), status);
    }
    return 0;
}
