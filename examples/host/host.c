/* The smallest host of the installed library: 4 x + y = 1, x + 3 y = 2. */
#include <kx4.h>
#include <stdio.h>

int main(void) {
    int n = 2, ia[] = {1, 3, 5}, ja[] = {1, 2, 1, 2};
    double a[] = {4, 1, 1, 3}, b[] = {1, 2}, x[2];
    int method = 21, restart = 30, maxit = 500, symmetric = 0, nonsymmetric = 0, type = 40, lsize = 10;
    double drop = 1e-3, rtol = 1e-8, atol = 0, norm;
    int screen = 0, file = 0, iterations, status;
    kx4_solve(&n, ia, ja, a, b, x, &method, &restart, &maxit, &symmetric, &nonsymmetric, &type, &drop, &lsize,
              &rtol, &atol, &screen, &file, &iterations, &norm, &status);
    printf("x = %g, y = %g after %d iterations, status %d\n", x[0], x[1], iterations, status);
    return status;
}
