/* Solves a convection-diffusion problem on a square grid with several preconditioners. */
#include <math.h>
#include <stdio.h>
#include <stdlib.h>

#include "kx4.h"

enum { side = 100, n = side * side };

static int ia[n + 1], ja[5 * n], nnz;
static double a[5 * n], b[n], x[n];

static void entry(int column, double value) { ja[nnz] = column, a[nnz++] = value; }

int main(void) {
    const struct {
        int type, lsize;
        double drop;
        const char* name;
    } choices[] = {{0, 0, 0, "none"},     {60, 0, 0, "Jacobi"}, {10, 0, 0, "SSOR"},      {30, 0, 0, "ILU(0)"},
                   {40, 5, 1e-3, "ILUT"}, {50, 0, 0, "ILU(1)"}, {380, 0, 0, "sparse LU"}};

    for (int row = 1; row <= n; ++row) { /* five points, wind from the left; indices count from 1 */
        ia[row - 1] = nnz + 1;
        if (row > side) entry(row - side, -1);
        if (row % side != 1) entry(row - 1, -1.5);
        entry(row, 4);
        if (row % side != 0) entry(row + 1, -0.5);
        if (row <= n - side) entry(row + side, -1);
    }
    ia[n] = nnz + 1;

    printf("%5s %-10s %10s %12s %7s\n", "type", "", "iterations", "residual", "status");
    for (unsigned k = 0; k < sizeof choices / sizeof *choices; ++k) {
        int method = 35, restart = 0, maxit = 1000, sordcod = 0, nordcod = 0, silent = 0, iter, status;
        double rtol = 1e-8, atol = 0, norm, sum = 0;
        for (int i = 0; i < n; ++i) b[i] = 1;
        kx4_solve(&(int){n}, ia, ja, a, b, x, &method, &restart, &maxit, &sordcod, &nordcod, &choices[k].type,
                  &choices[k].drop, &choices[k].lsize, &rtol, &atol, &silent, &silent, &iter, &norm, &status);
        for (int i = 0; i < n; ++i) { /* what is really left of b - A x */
            double rest = 1;
            for (int p = ia[i] - 1; p < ia[i + 1] - 1; ++p) rest -= a[p] * x[ja[p] - 1];
            sum += rest * rest;
        }
        printf("%5d %-10s %10d %12.2e %7d\n", choices[k].type, choices[k].name, iter, sqrt(sum), status);
    }
    return 0;
}
