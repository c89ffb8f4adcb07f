// BLAS and LAPACK, double precision, on views: element (i, j) of a dense matrix of leading dimension ld is
// a(i + (j - 1) * ld). Counts and strides as in the reference; the info of a LAPACK routine is its result.
#pragma once

#include "kx4/platform/array.h"

extern "C" {
// Fortran takes each argument by address, so the wrappers below pass pointers to their own
// by-value parameters. An int here must be as wide as the library's INTEGER.
void dcopy_(const int*, const double*, const int*, double*, const int*);
double ddot_(const int*, const double*, const int*, const double*, const int*);
void dscal_(const int*, const double*, double*, const int*);
void daxpy_(const int*, const double*, const double*, const int*, double*, const int*);
double dnrm2_(const int*, const double*, const int*);
void dgemm_(const char*, const char*, const int*, const int*, const int*, const double*, const double*, const int*,
            const double*, const int*, const double*, double*, const int*);
void dtrsm_(const char*, const char*, const char*, const char*, const int*, const int*, const double*,
            const double*, const int*, double*, const int*);
void dgeqrf_(const int*, const int*, double*, const int*, double*, double*, const int*, int*);
void dormqr_(const char*, const char*, const int*, const int*, const int*, const double*, const int*, const double*,
             double*, const int*, double*, const int*, int*);
void dgetrf_(const int*, const int*, double*, const int*, int*, int*);
void dgetrs_(const char*, const int*, const int*, const double*, const int*, const int*, double*, const int*, int*);
void dpotrf_(const char*, const int*, double*, const int*, int*);
void dpotrs_(const char*, const int*, const int*, const double*, const int*, double*, const int*, int*);
void dsytrf_(const char*, const int*, double*, const int*, int*, double*, const int*, int*);
void dsytrs_(const char*, const int*, const int*, const double*, const int*, const int*, double*, const int*, int*);
void dgttrf_(const int*, double*, double*, double*, double*, int*, int*);
void dgttrs_(const char*, const int*, const int*, const double*, const double*, const double*, const double*,
             const int*, double*, const int*, int*);
void dtptrs_(const char*, const char*, const char*, const int*, const int*, const double*, double*, const int*,
             int*);
}

namespace torvenix {

// The library gets only the start of each view, so the caller must see to it that both hold n
// elements.
inline void dcopy(int n, creals x, reals y) {
    const int one = 1;
    dcopy_(&n, x.data(), &one, y.data(), &one);
}
// A stride of ld walks along a matrix row: n = 3 with incx = 4 reads x(1), x(5) and x(9).
inline void dcopy(int n, creals x, int incx, reals y, int incy) { dcopy_(&n, x.data(), &incx, y.data(), &incy); }
inline double ddot(int n, creals x, creals y) {
    const int one = 1;
    return ddot_(&n, x.data(), &one, y.data(), &one);
}
inline void dscal(int n, double factor, reals x) {
    const int one = 1;
    dscal_(&n, &factor, x.data(), &one);
}
inline void daxpy(int n, double factor, creals x, reals y) {
    const int one = 1;
    daxpy_(&n, &factor, x.data(), &one, y.data(), &one);
}
inline double dnrm2(int n, creals x) {
    const int one = 1;
    return dnrm2_(&n, x.data(), &one);
}
/// c := alpha op(a) op(b) + beta c
inline void dgemm(char transa, char transb, int m, int n, int k, double alpha, creals a, int lda, creals b, int ldb,
                  double beta, reals c, int ldc) {
    // With beta = 0 the old c is not read, so it may hold unset values, as a fresh Array does.
    dgemm_(&transa, &transb, &m, &n, &k, &alpha, a.data(), &lda, b.data(), &ldb, &beta, c.data(), &ldc);
}
// Solves op(a) x = alpha b for side 'L' and x op(a) = alpha b for side 'R', and leaves x in b.
// Only the triangle that uplo names is read.
inline void dtrsm(char side, char uplo, char trans, char diag, int m, int n, double alpha, creals a, int lda,
                  reals b, int ldb) {
    dtrsm_(&side, &uplo, &trans, &diag, &m, &n, &alpha, a.data(), &lda, b.data(), &ldb);
}

/// The first two take their workspace, so that a caller with many small matrices need not allocate it each time.
inline int dgeqrf(int m, int n, reals a, int lda, reals tau, reals work) {
    // LAPACK counts its workspace in an int, so a longer view is declared shorter instead of
    // wrapping to a negative length. At least n values are needed.
    const int length = saturated(work.size());
    int info;
    dgeqrf_(&m, &n, a.data(), &lda, tau.data(), work.data(), &length, &info);
    return info;
}
inline int dormqr(char side, char trans, int m, int n, int k, creals a, int lda, creals tau, reals c, int ldc,
                  reals work) {
    // Here the least is n values for side 'L' and m for side 'R'.
    const int length = saturated(work.size());
    int info;
    dormqr_(&side, &trans, &m, &n, &k, a.data(), &lda, tau.data(), c.data(), &ldc, work.data(), &length, &info);
    return info;
}
// The pivots are row numbers from 1, min(m, n) of them. A result i > 0 means that U(i, i) is
// exactly zero: the factors are complete, but a solve would divide by zero.
inline int dgetrf(int m, int n, reals a, int lda, ints pivots) {
    int info;
    dgetrf_(&m, &n, a.data(), &lda, pivots.data(), &info);
    return info;
}
inline int dgetrs(char trans, int n, int nrhs, creals a, int lda, cints pivots, reals b, int ldb) {
    int info;
    dgetrs_(&trans, &n, &nrhs, a.data(), &lda, pivots.data(), b.data(), &ldb, &info);
    return info;
}
// A result i > 0 means that the leading minor of order i is not positive, and the factorization
// stopped there.
inline int dpotrf(char uplo, int n, reals a, int lda) {
    int info;
    dpotrf_(&uplo, &n, a.data(), &lda, &info);
    return info;
}
inline int dpotrs(char uplo, int n, int nrhs, creals a, int lda, reals b, int ldb) {
    int info;
    dpotrs_(&uplo, &n, &nrhs, a.data(), &lda, b.data(), &ldb, &info);
    return info;
}
inline int dsytrf(char uplo, int n, reals a, int lda, ints pivots) {
    double best;
    int info, query = -1;
    // A length of -1 only asks: nothing is factored, and the best workspace length comes back as a
    // double. A best of 640.0 gives the second call 640 values.
    dsytrf_(&uplo, &n, a.data(), &lda, pivots.data(), &best, &query, &info);
    if (info != 0) return info;
    Array<double> work(static_cast<std::int64_t>(best));
    int length = static_cast<int>(work.size());
    dsytrf_(&uplo, &n, a.data(), &lda, pivots.data(), work.data(), &length, &info);
    return info;
}
inline int dsytrs(char uplo, int n, int nrhs, creals a, int lda, cints pivots, reals b, int ldb) {
    int info;
    dsytrs_(&uplo, &n, &nrhs, a.data(), &lda, pivots.data(), b.data(), &ldb, &info);
    return info;
}
// lower and upper hold n - 1 values. Row exchanges fill a second superdiagonal, which goes to the
// n - 2 values of upper2.
inline int dgttrf(int n, reals lower, reals diagonal, reals upper, reals upper2, ints pivots) {
    int info;
    dgttrf_(&n, lower.data(), diagonal.data(), upper.data(), upper2.data(), pivots.data(), &info);
    return info;
}
inline int dgttrs(char trans, int n, int nrhs, creals lower, creals diagonal, creals upper, creals upper2,
                  cints pivots, reals b, int ldb) {
    int info;
    dgttrs_(&trans, &n, &nrhs, lower.data(), diagonal.data(), upper.data(), upper2.data(), pivots.data(), b.data(),
            &ldb, &info);
    return info;
}
// One triangle, column after column: with uplo 'U' element (i, j) is packed(i + j (j - 1) / 2), so
// (2, 3) is packed(5). With diag 'N' a zero diagonal element i gives the result i, and b is left
// unsolved.
inline int dtptrs(char uplo, char trans, char diag, int n, int nrhs, creals packed, reals b, int ldb) {
    int info;
    dtptrs_(&uplo, &trans, &diag, &n, &nrhs, packed.data(), b.data(), &ldb, &info);
    return info;
}

}  // namespace torvenix
