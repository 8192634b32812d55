/* Matrix operations: inverses and factorisations.

   When a function refuses an argument, no array has changed. */
#ifndef XEL_F01_H
#define XEL_F01_H

#include "xel/frame.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Inverses ---- */

/* The inverse of a general matrix of order n >= 1 in x; a is destroyed. XE_SINGULAR; XE_ALLOC_FAIL. */
XEL_API void f01aac(double a[], Integer tda, Integer n, double x[], Integer tdx, XelError* fail);

/* The inverse of a symmetric positive-definite matrix of order n >= 1, given by its upper triangle. a has room for one
   row more: the lower triangle of the inverse comes to stand beneath the matrix, its row i in row i + 1.
   XE_NOT_POS_DEF, of f01adc also for matrices that are singular up to rounding errors. f01acc refines it, in iter
   steps, until it is right to working accuracy. b, n by n, receives I - A X and z, n long, the correction of the last
   row of X in the last of them. XE_ITER_FAIL_CONV: the matrix is too ill-conditioned. */
XEL_API void f01adc(Integer n, double a[], Integer tda, XelError* fail);
XEL_API void f01acc(Integer n, double a[], Integer tda, double b[], Integer tdb, double z[], Integer* iter,
                    XelError* fail);

/* ---- Symmetric factorisations (Cholesky, L D L'); rounding errors may let a singular matrix pass ---- */

/* Factorises a Hermitian positive-definite matrix of order n >= 1, A = U' U, given by its lower triangle. The strict
   upper triangle of a receives that of U, and p the reciprocals of its diagonal; the rest of a is kept. f04awc solves
   with it. XE_NOT_POS_DEF; XE_DIAG_IMAG_NON_ZERO: an element of the diagonal isn't real; set the imaginary parts of
   computed ones to 0. The rows before the one with the fault are complete. */
XEL_API void f01bnc(Integer n, Complex a[], Integer tda, double p[], XelError* fail);

/* Factorises G + E = L D L' for a symmetric G of order n >= 1, with a diagonal E that makes the sum safely
   positive-definite. l holds what is beneath the diagonal of G, row by row, and d its diagonal; they become L and D.
   eps, a small multiple of the machine precision, bounds the elements of D in relation to those of G, and becomes that
   bound: set it before each call. XE_MATRIX_NOT_ZERO: E isn't zero, and k is the row, from 0 on, that had the lowest
   pivot; the factors are complete. */
XEL_API void f01bqc(Integer n, double* eps, double l[], double d[], Integer* k, XelError* fail);

/* Factorises a symmetric positive-definite matrix of order n >= 1 as L D L'. Of row i of its lower triangle only the
   last row[i] elements, up to the diagonal, may be other than zero; a holds them, row by row. al receives L in the same
   form, with its diagonal of ones, and d the diagonal of D; lal is the length of a and al. f04mcc solves with them.
   XE_NOT_POS_DEF_FACT: D has negative elements; XE_NOT_POS_DEF: an element is zero or not a number, and the rows from
   there on are missing. */
XEL_API void f01mcc(Integer n, const double a[], Integer lal, const Integer row[], double al[], double d[],
                    XelError* fail);

/* ---- Storage ---- */

/* Turns an m by n matrix that is stored column by column into one stored row by row, in the same array; both sizes are
   at least 1. XE_ALLOC_FAIL. After a success fail.code is XE_NOERROR, as always, but a handler isn't called. */
XEL_API void f01crc(double a[], Integer m, Integer n, XelError* fail);

/* ---- Orthogonal factorisations (QR, RQ) by Householder reflections ----

   The orthogonal (for complex matrices unitary) factor is kept as reflections. Their vectors stay in the part of a that
   the triangle R leaves free; each has a scalar besides, in zeta or theta. The functions that use the factor take the
   scalars from there (wheret = Xel_ElementsSeparate) or from the diagonal of a, where the caller has put them
   (Xel_ElementsIn; zeta or theta is not read then). The diagonal of a complex R is real.

   Functions that need scratch memory may end in XE_ALLOC_FAIL. */

/* A = Q (R; 0) for an m by n matrix with m >= n >= 0. R replaces the upper triangle of a; zeta and theta have n
   elements. */
XEL_API void f01qcc(Integer m, Integer n, double a[], Integer tda, double zeta[], XelError* fail);
XEL_API void f01rcc(Integer m, Integer n, Complex a[], Integer tda, Complex theta[], XelError* fail);

/* B := Q B (trans = NoTranspose) or Q' B (ConjugateTranspose, for a real B also Transpose), where B has m rows and
   ncolb columns, and m, n, a and the scalars come from the factorisation. */
XEL_API void f01qdc(TransposeOption trans, Xel_ReflectorScalars wheret, Integer m, Integer n, const double a[],
                    Integer tda, const double zeta[], Integer ncolb, double b[], Integer tdb, XelError* fail);
XEL_API void f01rdc(TransposeOption trans, Xel_ReflectorScalars wheret, Integer m, Integer n, const Complex a[],
                    Integer tda, const Complex theta[], Integer ncolb, Complex b[], Integer tdb, XelError* fail);

/* Replaces the factorisation in a by the first ncolq <= m columns of Q; tda is at least ncolq. */
XEL_API void f01qec(Xel_ReflectorScalars wheret, Integer m, Integer n, Integer ncolq, double a[], Integer tda,
                    const double zeta[], XelError* fail);
XEL_API void f01rec(Xel_ReflectorScalars wheret, Integer m, Integer n, Integer ncolq, Complex a[], Integer tda,
                    const Complex theta[], XelError* fail);

/* A = (R 0) P' for an m by n matrix with 0 <= m <= n. R replaces the upper triangle of the first m columns of a; zeta
   and theta have m elements. */
XEL_API void f01qjc(Integer m, Integer n, double a[], Integer tda, double zeta[], XelError* fail);
XEL_API void f01rjc(Integer m, Integer n, Complex a[], Integer tda, Complex theta[], XelError* fail);

/* Replaces that factorisation by the first rows of P': nrowp <= n of them, but m at least, for which a must have
   room. */
XEL_API void f01qkc(Xel_ReflectorScalars wheret, Integer m, Integer n, Integer nrowp, double a[], Integer tda,
                    const double zeta[], XelError* fail);
XEL_API void f01rkc(Xel_ReflectorScalars wheret, Integer m, Integer n, Integer nrowp, Complex a[], Integer tda,
                    const Complex theta[], XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
