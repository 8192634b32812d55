/* Direct factorisations and solvers at kernel level, and the block sizes that the kernels of chapters f07 and f08 ask
   for.

   Most functions that end in _f, and those whose comment says so, take column-major arrays, where lda is the distance
   of columns; the others take row-major ones. lda is at least 1 and the length of a row or column. Rows and columns are
   counted from 1. Of an option text only the first character counts, in either case: "U", "L" for the triangle; "N",
   "T" or "C" for transposition; "U" for a unit diagonal, which isn't read, "N" for another one. The lengths of the
   texts follow the last argument and are not read. info is 0, or -k when argument k was refused: nothing else has
   changed then, and the refusal is reported on standard error. */
#ifndef XEL_INTERNAL_F07_H
#define XEL_INTERNAL_F07_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Block sizes ---- */

/* Gets a value of the routine name ("F08AEF") or, if set is not 0, changes it for the whole process. ispec 1: the block
   size; 2: the smallest one worth using; 3: the order below which blocks don't pay; 4: the number of shifts in a sweep;
   8: the order below which a single shift serves. value becomes -1 for an ispec outside of 1 to 8, and -2 for an
   unknown routine. f07zaz serves the row-major kernels and f07zaz_f the column-major ones, whose values never change;
   f07za1 has a table of its own for chapter f07, with ispec 1 to 3. */
XEL_API void f07zaz(Integer ispec, const char* name, Integer* value, Integer set);
XEL_API void f07zaz_f(Integer ispec, const char* name, Integer* value, Integer set, Integer name_len);
XEL_API void f07za1(Integer ispec, const char* name, Integer* value, Integer set);
/* The position at which f07zaz and the others keep the values of a routine, from 1 on; 0 for a name that can't have
   any. */
XEL_API Integer f07zay(const char* name);
XEL_API Integer f07zay_f(const char* name, Integer name_len);
XEL_API Integer f07za0(const char* name);

/* ---- P A = L U for an m by n matrix, where L has the pivots on its diagonal and U has ones, which are not stored ----

   Pivots are chosen in relation to the Euclidean norm that their row had at the start. ipiv, with m elements, tells
   which row was exchanged with row j in step j; a double holds the number. A positive info: row info is zero, or no row
   has a pivot for step info beyond rounding errors. */

/* f07ad0 and its relatives are column-major. f07adg, f07adh and f07aeg report nothing. */
XEL_API void f07ad0(Integer m, Integer n, double a[], Integer lda, double ipiv[], Integer* info);
XEL_API void f07adg(Integer m, Integer n, double a[], Integer lda, double ipiv[], Integer* info);
/* f07ad0 and f07adg for an ipiv that begins with the reciprocal norms of the rows. */
XEL_API void f07ad1(Integer m, Integer n, double a[], Integer lda, double ipiv[], Integer* info);
XEL_API void f07adh(Integer m, Integer n, double a[], Integer lda, double ipiv[], Integer* info);

/* Exchange row i with row ipiv(ix), in a matrix with n columns, for i = k1, ..., k2; ix begins with k1 and grows by
   incx. If that is negative, for i = k2, ..., k1, and ix begins with 1 + (1 - k2) incx. Nothing is checked. */
XEL_API void f07ad2(Integer n, double a[], Integer lda, Integer k1, Integer k2, const double ipiv[], Integer incx);
XEL_API void f07adj(Integer n, double a[], Integer lda, Integer k1, Integer k2, const double ipiv[], Integer incx);

/* Solve A X = B or A' X = B with the factors of f07ad0 and f07adg; X takes the place of B, n by nrhs. */
XEL_API void f07ae0(const char* trans, Integer n, Integer nrhs, const double a[], Integer lda, const double ipiv[],
                    double b[], Integer ldb, Integer* info);
XEL_API void f07aeg(TransposeOption trans, Integer n, Integer nrhs, const double a[], Integer lda, const double ipiv[],
                    double b[], Integer ldb, Integer* info);

/* ---- A symmetric positive-definite matrix, A = U' U or A = L L'. Only the triangle uplo is read and written ---- */

/* f07fdc (xel/f07.h) and its relatives. A positive info is the order of the first leading minor that is not
   positive. */
XEL_API void f07fdz(TriangleOption uplo, Integer n, double a[], Integer lda, Integer* info);
XEL_API void f07fdf_f(const char* uplo, Integer n, double a[], Integer lda, Integer* info, Integer uplo_len);
XEL_API void f07fdz_f(const char* uplo, Integer n, double a[], Integer lda, Integer* info, Integer uplo_len);
/* The factor becomes the same triangle of the inverse of A. A positive info is the first zero on its diagonal; nothing
   has changed then. */
XEL_API void f07fjf_f(const char* uplo, Integer n, double a[], Integer lda, Integer* info, Integer uplo_len);
/* U becomes U U', or L becomes L' L. */
XEL_API void f07fjz_f(const char* uplo, Integer n, double a[], Integer lda, Integer* info, Integer uplo_len);
XEL_API void f07fjy_f(const char* uplo, Integer n, double a[], Integer lda, Integer* info, Integer uplo_len);

/* The Cholesky functions for a triangle that is packed column by column in ap, with n (n + 1) / 2 elements:
   factorisation, solution of A X = B with the factor, and inverse from it. The column-major n by nrhs array b
   becomes X. */
XEL_API void f07gdf_f(const char* uplo, Integer n, double ap[], Integer* info, Integer uplo_len);
XEL_API void f07gef_f(const char* uplo, Integer n, Integer nrhs, const double ap[], double b[], Integer ldb,
                      Integer* info, Integer uplo_len);
XEL_API void f07gjf_f(const char* uplo, Integer n, double ap[], Integer* info, Integer uplo_len);

/* ---- A triangular matrix. A positive info is the first zero on its diagonal; nothing else has changed then ---- */

/* The inverse, in place. */
XEL_API void f07tjf_f(const char* uplo, const char* diag, Integer n, double a[], Integer lda, Integer* info,
                      Integer uplo_len, Integer diag_len);
XEL_API void f07tjz_f(const char* uplo, const char* diag, Integer n, double a[], Integer lda, Integer* info,
                      Integer uplo_len, Integer diag_len);
/* The inverse of a packed one, and the solution of A X = B or A' X = B with it. */
XEL_API void f07ujf_f(const char* uplo, const char* diag, Integer n, double ap[], Integer* info, Integer uplo_len,
                      Integer diag_len);
XEL_API void f07uef_f(const char* uplo, const char* trans, const char* diag, Integer n, Integer nrhs, const double ap[],
                      double b[], Integer ldb, Integer* info, Integer uplo_len, Integer trans_len, Integer diag_len);

/* Solve op(A) x = scale b (trans "N", "T" or "C") into x, which holds b, for a row-major matrix. scale, up to 1, keeps
   every value in range. A zero on the diagonal makes it 0, and x a nonzero solution of op(A) x = 0. cnorm holds the
   sums of the absolute values (of a complex number: of its parts) in each column, without the diagonal; normin "N"
   finds them, "Y" uses those of an earlier call. */
XEL_API void f07tgz(const char* uplo, const char* trans, const char* diag, const char* normin, Integer n,
                    const double a[], Integer lda, double x[], double* scale, double cnorm[], Integer* info);
XEL_API void f07tuz(const char* uplo, const char* trans, const char* diag, const char* normin, Integer n,
                    const Complex a[], Integer lda, Complex x[], double* scale, double cnorm[], Integer* info);

/* ---- Vectors ---- */

/* x := conj(x); a negative increment walks the same elements from the far end. */
XEL_API void f07fry(Integer n, Complex x[], Integer incx);

/* ---- A symmetric 2 by 2 matrix ---- */

/* The eigenvalues of (a b; b c), the one of larger absolute value first; (cs1, sn1) is its unit eigenvector. */
XEL_API void f07mdx(double a, double b, double c, double* rt1, double* rt2, double* cs1, double* sn1);
XEL_API void f07mdx_f(double a, double b, double c, double* rt1, double* rt2, double* cs1, double* sn1);

#ifdef __cplusplus
}
#endif

#endif
