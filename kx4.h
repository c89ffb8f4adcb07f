/* kx4: solves A x = b for a large sparse matrix A, given in compressed rows with indices that count from 1. */
#ifndef KX4_H
#define KX4_H

#ifdef __cplusplus
extern "C" {
#endif

/* Every argument is a pointer: to one value, or to the first element of an array.
   ia, ja and a are never written; b is overwritten (scaled and reordered); x receives the solution.
   b and x may be one array. The floating-point traps of the caller are held for the call. */
void kx4_solve(const int* n,       /* order of the system                                        */
               const int* ia,      /* row pointers, n + 1, ia[0] = 1                             */
               const int* ja,      /* column indices                                             */
               const double* a,    /* values                                                     */
               double* b,          /* right-hand side                                            */
               double* x,          /* solution                                                   */
               const int* method,  /* Krylov method                                              */
               const int* restart, /* restart length of the GMRES methods                        */
               const int* maxit,   /* iteration limit                                            */
               const int* sordcod, /* symmetric ordering                                         */
               int* nordcod,       /* nonsymmetric ordering; 2 comes back as 1 where rows moved  */
               const int* prtype,  /* preconditioner                                             */
               const double* rpar, /* its real parameter, a drop tolerance for most types        */
               const int* ipar,    /* its integer parameter, extra entries in a row for most     */
               const double* rtol, /* stop when ||b - A x|| <= rtol * ||b|| + atol               */
               const double* atol, /* the absolute part of that bound                            */
               const int* scrlev,  /* print level of the screen                                  */
               const int* filelev, /* print level of the report kx4.out                          */
               int* iter,          /* iterations done                                            */
               double* resnorm,    /* norm of the final residual                                 */
               int* status);       /* 0 the criterion is met; 2 to 4 a limit was reached, 3 also
                                      without a method; 10 to 13 the method broke down           */

#ifdef __cplusplus
}
#endif
#endif
