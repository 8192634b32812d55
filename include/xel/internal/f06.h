/* The kernels in the forms that the library's own workers call: column-major arrays, option letters, and the reporters.

   Option letters are given by address; only the first character counts, in either case: "N", "T", "C" for
   transposition, "U", "L" for the triangle, "U", "N" for a unit diagonal, "L", "R" for the side. The kernels that end
   in _f take the length of each option text after their last argument; it is not read. */
#ifndef XEL_INTERNAL_F06_H
#define XEL_INTERNAL_F06_H

#include "xel/f06.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Reports on standard error that argument k of a kernel had an illegal value, and returns. */
XEL_API void f06aaz(const char* name, Integer k);

/* Reports illegal arguments for the workers with a failure indicator. srname: 13 characters, "F06PAF/DGEMV ". The
   process ends for the kernels, whose names begin with F06; for the factorisations it goes on. */
XEL_API Integer f06aaz_f(const char* srname, Integer k, Integer srname_len);

/* ---- Vectors, rotations and reflections ---- */

/* f06eac and f06edc for the workers with a failure indicator. */
XEL_API double f06eaf_f(Integer n, const double x[], Integer incx, const double y[], Integer incy);
XEL_API void f06edf_f(Integer n, double alpha, double x[], Integer incx);

/* The dot product of x and y, without conjugation. */
XEL_API Complex f06gaf(Integer n, const Complex x[], Integer incx, const Complex y[], Integer incy);
/* x_k := x_k / d_k; with incd = 0 by one reciprocal. */
XEL_API void f06fcz(Integer n, const double d[], Integer incd, double x[], Integer incx);

/* ---- Matrix and vector ---- */

/* The operations of the functions with the same first five letters, on column-major arrays; packed triangles hold their
   columns one after another. Sums and zero tests are those of the standard column-major definitions, so the last bits
   may differ from those of the row-major functions. */
XEL_API void f06paf_f(const char* trans, Integer m, Integer n, double alpha, const double a[], Integer lda,
                      const double x[], Integer incx, double beta, double y[], Integer incy, Integer trans_len);
XEL_API void f06pcf_f(const char* uplo, Integer n, double alpha, const double a[], Integer lda, const double x[],
                      Integer incx, double beta, double y[], Integer incy, Integer uplo_len);
XEL_API void f06pef(TriangleOption uplo, Integer n, double alpha, const double ap[], const double x[], Integer incx,
                    double beta, double y[], Integer incy);
XEL_API void f06pff_f(const char* uplo, const char* trans, const char* diag, Integer n, const double a[], Integer lda,
                      double x[], Integer incx, Integer uplo_len, Integer trans_len, Integer diag_len);
XEL_API void f06phf_f(const char* uplo, const char* trans, const char* diag, Integer n, const double ap[], double x[],
                      Integer incx, Integer uplo_len, Integer trans_len, Integer diag_len);
XEL_API void f06phf(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, const double ap[],
                    double x[], Integer incx);
XEL_API void f06pjf_f(const char* uplo, const char* trans, const char* diag, Integer n, const double a[], Integer lda,
                      double x[], Integer incx, Integer uplo_len, Integer trans_len, Integer diag_len);
XEL_API void f06plf_f(const char* uplo, const char* trans, const char* diag, Integer n, const double ap[], double x[],
                      Integer incx, Integer uplo_len, Integer trans_len, Integer diag_len);
XEL_API void f06plf(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, const double ap[],
                    double x[], Integer incx);
XEL_API void f06pmf_f(Integer m, Integer n, double alpha, const double x[], Integer incx, const double y[],
                      Integer incy, double a[], Integer lda);
XEL_API void f06pqf_f(const char* uplo, Integer n, double alpha, const double x[], Integer incx, double ap[],
                      Integer uplo_len);
XEL_API void f06pqf(TriangleOption uplo, Integer n, double alpha, const double x[], Integer incx, double ap[]);
XEL_API void f06prf_f(const char* uplo, Integer n, double alpha, const double x[], Integer incx, const double y[],
                      Integer incy, double a[], Integer lda, Integer uplo_len);
XEL_API void f06psf(TriangleOption uplo, Integer n, double alpha, const double x[], Integer incx, const double y[],
                    Integer incy, double ap[]);

/* Row-major, worked on column by column. */
XEL_API void f06pcf(const char* uplo, Integer n, double alpha, const double a[], Integer tda, const double x[],
                    Integer incx, double beta, double y[], Integer incy);
XEL_API void f06prf(const char* uplo, Integer n, double alpha, const double x[], Integer incx, const double y[],
                    Integer incy, double a[], Integer tda);

/* Solves op(A) z = x for a triangular band held by diagonals: row r of the array is a diagonal, the highest one first,
   and column j holds what column j of the matrix has on it. tda must be at least n and k + 1. */
XEL_API void f06pkf(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, Integer k,
                    const double a[], Integer tda, double x[], Integer incx);

/* ---- Matrix and matrix ---- */

/* The operations of the functions with the same first five letters, on column-major arrays. */
XEL_API void f06yaf(const char* transa, const char* transb, Integer m, Integer n, Integer k, double alpha,
                    const double a[], Integer lda, const double b[], Integer ldb, double beta, double c[], Integer ldc);
XEL_API void f06yaf_f(const char* transa, const char* transb, Integer m, Integer n, Integer k, double alpha,
                      const double a[], Integer lda, const double b[], Integer ldb, double beta, double c[],
                      Integer ldc, Integer transa_len, Integer transb_len);
XEL_API void f06yff_f(const char* side, const char* uplo, const char* transa, const char* diag, Integer m, Integer n,
                      double alpha, const double a[], Integer lda, double b[], Integer ldb, Integer side_len,
                      Integer uplo_len, Integer transa_len, Integer diag_len);
XEL_API void f06yjf(const char* side, const char* uplo, const char* transa, const char* diag, Integer m, Integer n,
                    double alpha, const double a[], Integer lda, double b[], Integer ldb);
XEL_API void f06yjf_f(const char* side, const char* uplo, const char* transa, const char* diag, Integer m, Integer n,
                      double alpha, const double a[], Integer lda, double b[], Integer ldb, Integer side_len,
                      Integer uplo_len, Integer transa_len, Integer diag_len);
XEL_API void f06ypf_f(const char* uplo, const char* trans, Integer n, Integer k, double alpha, const double a[],
                      Integer lda, double beta, double c[], Integer ldc, Integer uplo_len, Integer trans_len);
XEL_API void f06yrf_f(const char* uplo, const char* trans, Integer n, Integer k, double alpha, const double a[],
                      Integer lda, const double b[], Integer ldb, double beta, double c[], Integer ldc,
                      Integer uplo_len, Integer trans_len);

/* ---- Copies, permutations, norms, rotation sequences and QR updates ---- */

/* Further letters: "G", "U", "L" for the whole matrix, its upper or its lower part; "M", "O" or "1", "I", "F" or "E"
   for the norm (largest absolute value, column sum, row sum, Frobenius); "V", "T", "B" for the pivot and "F", "B" for
   the order of a sequence of rotations. Unknown ones make a function do nothing. */

/* As f06qfc, f06qhc and f06qkc, column-major. */
XEL_API void f06qff_f(const char* matrix, Integer m, Integer n, const double a[], Integer lda, double b[], Integer ldb,
                      Integer matrix_len);
XEL_API void f06qhf_f(const char* matrix, Integer m, Integer n, double fill, double diag, double a[], Integer lda,
                      Integer matrix_len);
XEL_API void f06qkf(SideOption side, TransposeOption trans, Integer n, const double perm[], Integer k, double b[],
                    Integer ldb);
XEL_API void f06qkf_f(const char* side, const char* trans, Integer n, const double perm[], Integer k, double b[],
                      Integer ldb, Integer side_len, Integer trans_len);

/* Norms as f06rac computes them: of a general matrix, of a symmetric one (the triangle uplo is read) and of an upper
   Hessenberg one. Those without _f are row-major. An unknown norm gives the largest number, but 0 from f06rcf. work is
   not used. */
XEL_API double f06raf_f(const char* norm, Integer m, Integer n, const double a[], Integer lda, double work[],
                        Integer norm_len);
XEL_API double f06uaf(const char* norm, Integer m, Integer n, const Complex a[], Integer tda, double work[]);
XEL_API double f06rcf(const char* norm, const char* uplo, Integer n, const double a[], Integer tda, double work[]);
XEL_API double f06rcf_f(const char* norm, const char* uplo, Integer n, const double a[], Integer lda, double work[],
                        Integer norm_len, Integer uplo_len);
XEL_API double f06rmf(const char* norm, Integer n, const double a[], Integer tda, double work[]);
XEL_API double f06rmf_f(const char* norm, Integer n, const double a[], Integer lda, double work[], Integer norm_len);
XEL_API double f06umf(const char* norm, Integer n, const Complex a[], Integer tda, double work[]);

/* As f06qxc and f06qtc, column-major. */
XEL_API void f06qxf(SideOption side, PivotOption pivot, SequenceOption direct, Integer m, Integer n, Integer k1,
                    Integer k2, const double c[], const double s[], double a[], Integer lda);
XEL_API void f06qxf_f(const char* side, const char* pivot, const char* direct, Integer m, Integer n, Integer k1,
                      Integer k2, const double c[], const double s[], double a[], Integer lda, Integer side_len,
                      Integer pivot_len, Integer direct_len);
XEL_API void f06qtf_f(const char* side, Integer n, Integer k1, Integer k2, double c[], double s[], double a[],
                      Integer lda, Integer side_len);

/* As f06qnc, with a letter for the side. */
XEL_API void f06qnz(const char* side, Integer n, Integer k1, Integer k2, double s[], double a[], Integer tda);
/* For a reverse triangular A, whose row i begins in column n-i+1. job "C" applies the rotations k1, ..., k2-1 to its
   columns (VariablePivot, ForwardSequence); s[k-1] receives the new element in row n-k, column k. job "R" takes these
   elements away; c and s receive its rotations (VariablePivot, BackwardSequence). */
XEL_API void f06qzz(const char* job, Integer n, Integer k1, Integer k2, double c[], double s[], double a[],
                    Integer tda);

#ifdef __cplusplus
}
#endif

#endif
