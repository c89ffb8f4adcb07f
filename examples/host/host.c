/* The smallest host of the installed library. */
#include <kx4.h>
#include <math.h>
#include <stdio.h>

int main(void) { /* 4 x + y = 1,  x + 3 y = 2 */
    int n = 2, ia[] = {1, 3, 5}, ja[] = {1, 2, 1, 2};
    double a[] = {4, 1, 1, 3}, b[] = {1, 2}, x[2];
    for (int i = 0; i < n; ++i) { /* divide each row and its b by the row's largest entry */
        double largest = 0;
        for (int k = ia[i] - 1; k < ia[i + 1] - 1; ++k) largest = fabs(a[k]) > largest ? fabs(a[k]) : largest;
        for (int k = ia[i] - 1; k < ia[i + 1] - 1; ++k) a[k] /= largest;
        b[i] /= largest;
    }
    int method = 21, restart = 50, maxit = 1000, symmetric = 1, nonsymmetric = 35, type = 40, ipar = 200;
    double rpar = 1e-6, rtol = 1e-12, atol = 0, norm;
    int screen = 0, file = 0, iterations, status;
    kx4_solve(&n, ia, ja, a, b, x, &method, &restart, &maxit, &symmetric, &nonsymmetric, &type, &rpar, &ipar, &rtol,
              &atol, &screen, &file, &iterations, &norm, &status);
    printf("x = %g, y = %g after %d iterations, status %d\n", x[0], x[1], iterations, status);
    return status;
}
