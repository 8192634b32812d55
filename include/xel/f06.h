/* Vector and matrix kernels on row-major arrays.

   A vector has an increment (incx), the distance between its elements. A matrix kernel given an illegal argument
   reports its position on standard error and returns without computing. Results are the same bits on every machine. */
#ifndef XEL_F06_H
#define XEL_F06_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Vectors, rotations and reflections ---- */

/* Nothing is refused here, and nothing is touched when n <= 0. With two vectors, a negative increment walks its vector
   from the far end, so x points to the start of the storage; an increment of 0 stands for one element used n times. A
   function of a single vector x starts at x[0] and steps by incx, downwards when that is negative. Sums run in the
   order of the elements. */

/* Integer vectors: x_k := value; y_k := x_k. */
XEL_API void f06dbc(Integer n, Integer value, Integer x[], Integer incx);
XEL_API void f06dfc(Integer n, const Integer x[], Integer incx, Integer y[], Integer incy);

/* The dot product of x and y. */
XEL_API double f06eac(Integer n, const double x[], Integer incx, const double y[], Integer incy);
/* y := alpha x + y; alpha = 0 leaves y alone, whatever x holds. */
XEL_API void f06ecc(Integer n, double alpha, const double x[], Integer incx, double y[], Integer incy);
/* x := alpha x; alpha = 0 clears x, whatever it holds. */
XEL_API void f06edc(Integer n, double alpha, double x[], Integer incx);
/* y := x */
XEL_API void f06efc(Integer n, const double x[], Integer incx, double y[], Integer incy);
/* Exchanges x and y. */
XEL_API void f06egc(Integer n, double x[], Integer incx, double y[], Integer incy);
/* The Euclidean norm of x, with neither overflow nor underflow on the way; a norm above 2^1022 comes out as 2^1022,
   unless x is a single element. */
XEL_API double f06ejc(Integer n, const double x[], Integer incx);
/* The sum of the absolute values of x. */
XEL_API double f06ekc(Integer n, const double x[], Integer incx);
/* The plane rotation (x_k, y_k) := (c x_k + s y_k, c y_k - s x_k). */
XEL_API void f06epc(Integer n, double x[], Integer incx, double y[], Integer incy, double c, double s);
/* x_k := value */
XEL_API void f06fbc(Integer n, double value, double x[], Integer incx);
/* x_k := d_k x_k */
XEL_API void f06fcc(Integer n, const double d[], Integer incd, double x[], Integer incx);
/* y := alpha x; alpha = 0 clears y, whatever x holds. */
XEL_API void f06fdc(Integer n, double alpha, const double x[], Integer incx, double y[], Integer incy);
/* x := -x */
XEL_API void f06fgc(Integer n, double x[], Integer incx);
/* Adds the squares of x to a sum held as scale^2 * sumsq; begin with scale = 0 and sumsq = 1. scale becomes the largest
   absolute value so far. f06bmc turns the pair into a norm. */
XEL_API void f06fjc(Integer n, const double x[], Integer incx, double* scale, double* sumsq);
/* The largest and the smallest absolute value in x, both 0 for n <= 0. */
XEL_API void f06flc(Integer n, const double x[], Integer incx, double* xmax, double* xmin);
/* The symmetric plane rotation (x_k, y_k) := (c x_k + s y_k, s x_k - c y_k); s = 0 changes nothing. */
XEL_API void f06fpc(Integer n, double x[], Integer incx, double y[], Integer incy, double c, double s);
/* The position, from 1, of the first largest absolute value in x; 0 for n <= 0. */
XEL_API Integer f06jlc(Integer n, const double x[], Integer incx);
/* How many elements of x stand before the first that is at most tol times the largest before it, in absolute value.
   A negative tol stands for the machine precision. */
XEL_API Integer f06klc(Integer n, const double x[], Integer incx, double tol);

/* The sum of conj(x_k) y_k. */
XEL_API Complex f06gbc(Integer n, const Complex x[], Integer incx, const Complex y[], Integer incy);
/* y := alpha x + y; alpha = 0 leaves y alone, whatever x holds. */
XEL_API void f06gcc(Integer n, Complex alpha, const Complex x[], Integer incx, Complex y[], Integer incy);
/* x := alpha x, for a complex and for a real alpha; alpha = 0 clears x, whatever it holds. */
XEL_API void f06gdc(Integer n, Complex alpha, Complex x[], Integer incx);
XEL_API void f06jdc(Integer n, double alpha, Complex x[], Integer incx);
/* y := x */
XEL_API void f06gfc(Integer n, const Complex x[], Integer incx, Complex y[], Integer incy);
/* Exchanges x and y. */
XEL_API void f06ggc(Integer n, Complex x[], Integer incx, Complex y[], Integer incy);
/* x_k := value */
XEL_API void f06hbc(Integer n, Complex value, Complex x[], Integer incx);
/* x := -x */
XEL_API void f06hgc(Integer n, Complex x[], Integer incx);
/* The Euclidean norm of x, as f06ejc; the bound holds for a single element too. */
XEL_API double f06jjc(Integer n, const Complex x[], Integer incx);
/* The sum of |re x_k| + |im x_k|. */
XEL_API double f06jkc(Integer n, const Complex x[], Integer incx);
/* The position, from 1, of the first element with the largest |re x_k| + |im x_k|; 0 for n <= 0. */
XEL_API Integer f06jmc(Integer n, const Complex x[], Integer incx);
/* y := x, with imaginary parts of 0. */
XEL_API void f06kfc(Integer n, const double x[], Integer incx, Complex y[], Integer incy);
/* Adds the squares of all parts of x to a scaled sum of squares, as f06fjc. */
XEL_API void f06kjc(Integer n, const Complex x[], Integer incx, double* scale, double* sumsq);

/* a/b, and (ar + i ai)/(br + i bi), without overflow. A quotient out of range comes out as 2^1022 with its sign and
   sets fail, and so does 0/0, as 0; a real one too small to hold is 0. */
XEL_API double f06blc(double a, double b, Boolean* fail);
XEL_API Complex f06clc(double ar, double ai, double br, double bi, Boolean* fail);
/* scale * sqrt(sumsq), at most 2^1022. */
XEL_API double f06bmc(double scale, double sumsq);
/* sqrt(a^2 + b^2), with neither overflow nor underflow on the way. */
XEL_API double f06bnc(double a, double b);

/* These functions generate the rotation that takes (a, b) to (r, 0), r = c a + conj(s) b, and stores r in a. b keeps
   the rotation as one number: its tangent t = s/c, or for f06aac the z of the standard operation (z = 1: c = 0;
   |z| < 1: s = z; |z| > 1: c = 1/z). */
XEL_API void f06aac(double* a, double* b, double* c, double* s);
XEL_API void f06bac(double* a, double* b, double* c, double* s);
XEL_API void f06cac(Complex* a, Complex* b, double* c, Complex* s);
/* The rotation that belongs to a tangent. */
XEL_API void f06bcc(double t, double* c, double* s);
XEL_API void f06ccc(Complex t, double* c, Complex* s);

/* These functions generate the n rotations that reduce (alpha, x_0, ..., x_(n-1)) to (r, 0, ..., 0). alpha receives
   r, x the tangents, c and s the cosines and sines. VariablePivot combines neighbouring elements, FixedPivot alpha
   with each element of x; BackwardSequence begins at the end of x, ForwardSequence at its start. alpha and r stand last
   with VariablePivot and ForwardSequence, and with FixedPivot and BackwardSequence: (x_0, ..., x_(n-1), alpha) becomes
   (0, ..., 0, r). Other options do nothing. */
XEL_API void f06fqc(PivotOption pivot, SequenceOption direct, Integer n, double* alpha, double x[], Integer incx,
                    double c[], double s[]);
XEL_API void f06hqc(PivotOption pivot, SequenceOption direct, Integer n, Complex* alpha, Complex x[], Integer incx,
                    double c[], Complex s[]);
/* The rotation (x_k, y_k) := (c x_k + s y_k, conj(c) y_k - conj(s) x_k). */
XEL_API void f06hpc(Integer n, Complex x[], Integer incx, Complex y[], Integer incy, Complex c, Complex s);

/* The reflection P = I - u u', u = (zeta, z), that takes (alpha, x) to (beta, 0). f06frc stores beta in alpha and z
   in x. zeta = 0 stands for P = I and leaves both alone: when no |x_k| exceeds tol or the rounding error of alpha.
   f06ftc applies P to (delta, y). */
XEL_API void f06frc(Integer n, double* alpha, double x[], Integer incx, double tol, double* zeta);
XEL_API void f06ftc(Integer n, double* delta, double y[], Integer incy, double zeta, const double z[], Integer incz);
/* f06fsc generates and f06fuc applies a reflection of the form P = I - u u'/zeta. tol is relative to delta, and
   counts as 0 unless 0 < tol <= 1. */
XEL_API void f06fsc(Integer n, double* delta, double y[], Integer incy, double tol, double* zeta);
XEL_API void f06fuc(Integer n, const double z[], Integer incz, double zeta, double* delta, double y[], Integer incy);
/* The complex reflection P = I - (1 + i Im theta) u u^H, u = (Re theta, z), that takes (alpha, x) to (beta, 0) with a
   real beta. For a negligible x, which is left alone, Re theta <= 0: P multiplies alpha by theta, or is I when
   theta = 0. */
XEL_API void f06hrc(Integer n, Complex* alpha, Complex x[], Integer incx, double tol, Complex* theta);

/* ---- Matrix and vector ---- */

/* Sizes and increments as above, except that an increment of 0 is refused. For a band, A holds a row of the band in
   each of its rows: element (i, j) is a[i * tda + kl + j - i] of a general band with kl diagonals below and ku above
   the main one, a[i * tda + j - i] of an upper triangle and a[i * tda + k + j - i] of a lower one with k diagonals
   beside the main one. A packed triangle ap holds its rows one after another. Only the triangle uplo (UpperTriangle or
   LowerTriangle) of a symmetric, Hermitian or triangular matrix is read or written. diag is NotUnitTriangular, or
   UnitTriangular for a diagonal that isn't read and counts as ones. No solve looks whether its matrix is singular: a
   zero on the diagonal divides. */

/* y := alpha op(A) x + beta y, where op(A) is A (NoTranspose), its transpose (Transpose) or its conjugate transpose
   (ConjugateTranspose), and A has m rows and n columns. beta = 0 clears y first, whatever it holds; m = 0 or n = 0
   changes nothing. */
XEL_API void f06pac(TransposeOption trans, Integer m, Integer n, double alpha, const double a[], Integer tda,
                    const double x[], Integer incx, double beta, double y[], Integer incy);
XEL_API void f06sac(TransposeOption trans, Integer m, Integer n, Complex alpha, const Complex a[], Integer tda,
                    const Complex x[], Integer incx, Complex beta, Complex y[], Integer incy);
XEL_API void f06pbc(TransposeOption trans, Integer m, Integer n, Integer kl, Integer ku, double alpha, const double a[],
                    Integer tda, const double x[], Integer incx, double beta, double y[], Integer incy);
XEL_API void f06sbc(TransposeOption trans, Integer m, Integer n, Integer kl, Integer ku, Complex alpha,
                    const Complex a[], Integer tda, const Complex x[], Integer incx, Complex beta, Complex y[],
                    Integer incy);
/* y := alpha A x + beta y for a symmetric or a Hermitian matrix of order n: full, band, packed. The imaginary parts of
   a Hermitian diagonal are not read. */
XEL_API void f06pcc(TriangleOption uplo, Integer n, double alpha, const double a[], Integer tda, const double x[],
                    Integer incx, double beta, double y[], Integer incy);
XEL_API void f06pdc(TriangleOption uplo, Integer n, Integer k, double alpha, const double a[], Integer tda,
                    const double x[], Integer incx, double beta, double y[], Integer incy);
XEL_API void f06pec(TriangleOption uplo, Integer n, double alpha, const double ap[], const double x[], Integer incx,
                    double beta, double y[], Integer incy);
XEL_API void f06scc(TriangleOption uplo, Integer n, Complex alpha, const Complex a[], Integer tda, const Complex x[],
                    Integer incx, Complex beta, Complex y[], Integer incy);
XEL_API void f06sdc(TriangleOption uplo, Integer n, Integer k, Complex alpha, const Complex a[], Integer tda,
                    const Complex x[], Integer incx, Complex beta, Complex y[], Integer incy);
XEL_API void f06sec(TriangleOption uplo, Integer n, Complex alpha, const Complex ap[], const Complex x[], Integer incx,
                    Complex beta, Complex y[], Integer incy);
/* x := op(A) x for a triangular matrix of order n: full, band, packed. */
XEL_API void f06pfc(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, const double a[],
                    Integer tda, double x[], Integer incx);
XEL_API void f06pgc(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, Integer k,
                    const double a[], Integer tda, double x[], Integer incx);
XEL_API void f06phc(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, const double ap[],
                    double x[], Integer incx);
XEL_API void f06sfc(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, const Complex a[],
                    Integer tda, Complex x[], Integer incx);
XEL_API void f06sgc(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, Integer k,
                    const Complex a[], Integer tda, Complex x[], Integer incx);
XEL_API void f06shc(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, const Complex ap[],
                    Complex x[], Integer incx);
/* Solves op(A) z = x for a triangular matrix of order n and leaves z in x: full, band, packed. */
XEL_API void f06pjc(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, const double a[],
                    Integer tda, double x[], Integer incx);
XEL_API void f06pkc(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, Integer k,
                    const double a[], Integer tda, double x[], Integer incx);
XEL_API void f06plc(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, const double ap[],
                    double x[], Integer incx);
XEL_API void f06sjc(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, const Complex a[],
                    Integer tda, Complex x[], Integer incx);
XEL_API void f06skc(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, Integer k,
                    const Complex a[], Integer tda, Complex x[], Integer incx);
XEL_API void f06slc(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, const Complex ap[],
                    Complex x[], Integer incx);
/* A := alpha x y' + A for a matrix of m rows and n columns; f06snc takes the conjugate of y. */
XEL_API void f06pmc(Integer m, Integer n, double alpha, const double x[], Integer incx, const double y[], Integer incy,
                    double a[], Integer tda);
XEL_API void f06smc(Integer m, Integer n, Complex alpha, const Complex x[], Integer incx, const Complex y[],
                    Integer incy, Complex a[], Integer tda);
XEL_API void f06snc(Integer m, Integer n, Complex alpha, const Complex x[], Integer incx, const Complex y[],
                    Integer incy, Complex a[], Integer tda);
/* A := alpha x x' + A for a symmetric or, with x' conjugated, a Hermitian matrix of order n: full, packed. alpha = 0
   changes nothing; otherwise the imaginary parts of a Hermitian diagonal are cleared first. */
XEL_API void f06ppc(TriangleOption uplo, Integer n, double alpha, const double x[], Integer incx, double a[],
                    Integer tda);
XEL_API void f06pqc(TriangleOption uplo, Integer n, double alpha, const double x[], Integer incx, double ap[]);
XEL_API void f06spc(TriangleOption uplo, Integer n, double alpha, const Complex x[], Integer incx, Complex a[],
                    Integer tda);
XEL_API void f06sqc(TriangleOption uplo, Integer n, double alpha, const Complex x[], Integer incx, Complex ap[]);
/* A := alpha x y' + alpha y x' + A for a symmetric matrix; A := alpha x y' + conj(alpha) y x' + A, with x' and y'
   conjugated, for a Hermitian one: full, packed. */
XEL_API void f06prc(TriangleOption uplo, Integer n, double alpha, const double x[], Integer incx, const double y[],
                    Integer incy, double a[], Integer tda);
XEL_API void f06psc(TriangleOption uplo, Integer n, double alpha, const double x[], Integer incx, const double y[],
                    Integer incy, double ap[]);
XEL_API void f06src(TriangleOption uplo, Integer n, Complex alpha, const Complex x[], Integer incx, const Complex y[],
                    Integer incy, Complex a[], Integer tda);
XEL_API void f06ssc(TriangleOption uplo, Integer n, Complex alpha, const Complex x[], Integer incx, const Complex y[],
                    Integer incy, Complex ap[]);

/* ---- Matrix and matrix ---- */

/* Options, triangles and unit diagonals as above; op(A) is A, its transpose or its conjugate transpose, and A' is the
   transpose. beta = 0 clears the result first, whatever it holds; with alpha = 0 the factors are not read. The result
   must not overlap a factor. Up to 40 KB of the stack are used. */

/* C := alpha op(A) op(B) + beta C, where C is m by n and the sums have k terms. */
XEL_API void f06yac(TransposeOption transa, TransposeOption transb, Integer m, Integer n, Integer k, double alpha,
                    const double a[], Integer tda, const double b[], Integer tdb, double beta, double c[], Integer tdc);
XEL_API void f06zac(TransposeOption transa, TransposeOption transb, Integer m, Integer n, Integer k, Complex alpha,
                    const Complex a[], Integer tda, const Complex b[], Integer tdb, Complex beta, Complex c[],
                    Integer tdc);

/* C := alpha A B + beta C for the LeftSide, C := alpha B A + beta C for the RightSide, where B and C are m by n and A
   is symmetric (f06zcc: Hermitian). */
XEL_API void f06ycc(SideOption side, TriangleOption uplo, Integer m, Integer n, double alpha, const double a[],
                    Integer tda, const double b[], Integer tdb, double beta, double c[], Integer tdc);
XEL_API void f06zcc(SideOption side, TriangleOption uplo, Integer m, Integer n, Complex alpha, const Complex a[],
                    Integer tda, const Complex b[], Integer tdb, Complex beta, Complex c[], Integer tdc);
XEL_API void f06ztc(SideOption side, TriangleOption uplo, Integer m, Integer n, Complex alpha, const Complex a[],
                    Integer tda, const Complex b[], Integer tdb, Complex beta, Complex c[], Integer tdc);

/* B := alpha op(A) B for the LeftSide, B := alpha B op(A) for the RightSide, where B is m by n and A is triangular. */
XEL_API void f06yfc(SideOption side, TriangleOption uplo, TransposeOption transa, DiagonalOption diag, Integer m,
                    Integer n, double alpha, const double a[], Integer tda, double b[], Integer tdb);
XEL_API void f06zfc(SideOption side, TriangleOption uplo, TransposeOption transa, DiagonalOption diag, Integer m,
                    Integer n, Complex alpha, const Complex a[], Integer tda, Complex b[], Integer tdb);

/* Solve op(A) X = alpha B for the LeftSide, X op(A) = alpha B for the RightSide. X overwrites B, which is m by n. */
XEL_API void f06yjc(SideOption side, TriangleOption uplo, TransposeOption transa, DiagonalOption diag, Integer m,
                    Integer n, double alpha, const double a[], Integer tda, double b[], Integer tdb);
XEL_API void f06zjc(SideOption side, TriangleOption uplo, TransposeOption transa, DiagonalOption diag, Integer m,
                    Integer n, Complex alpha, const Complex a[], Integer tda, Complex b[], Integer tdb);

/* C := alpha A A' + beta C with NoTranspose, where A is n by k, and C := alpha A' A + beta C with Transpose, where A is
   k by n. C is symmetric of order n; for f06zpc it is Hermitian, alpha and beta are real, and the transpose is the
   conjugate one, as is the option. */
XEL_API void f06ypc(TriangleOption uplo, TransposeOption trans, Integer n, Integer k, double alpha, const double a[],
                    Integer tda, double beta, double c[], Integer tdc);
XEL_API void f06zuc(TriangleOption uplo, TransposeOption trans, Integer n, Integer k, Complex alpha, const Complex a[],
                    Integer tda, Complex beta, Complex c[], Integer tdc);
XEL_API void f06zpc(TriangleOption uplo, TransposeOption trans, Integer n, Integer k, double alpha, const Complex a[],
                    Integer tda, double beta, Complex c[], Integer tdc);

/* C := alpha A B' + alpha B A' + beta C with NoTranspose, C := alpha A' B + alpha B' A + beta C with Transpose. For
   f06zrc C is Hermitian, beta is real, the transposes and the option are conjugate ones, and so is the second alpha. */
XEL_API void f06yrc(TriangleOption uplo, TransposeOption trans, Integer n, Integer k, double alpha, const double a[],
                    Integer tda, const double b[], Integer tdb, double beta, double c[], Integer tdc);
XEL_API void f06zwc(TriangleOption uplo, TransposeOption trans, Integer n, Integer k, Complex alpha, const Complex a[],
                    Integer tda, const Complex b[], Integer tdb, Complex beta, Complex c[], Integer tdc);
XEL_API void f06zrc(TriangleOption uplo, TransposeOption trans, Integer n, Integer k, Complex alpha, const Complex a[],
                    Integer tda, const Complex b[], Integer tdb, double beta, Complex c[], Integer tdc);

/* ---- Copies, permutations, norms, rotation sequences and QR updates ---- */

/* Nothing is refused here: an option that a function does not know, or a size below 1, makes it do nothing. Matrices
   are m by n or of order n. */

/* Copies and fills touch the whole matrix (General), its upper part with the diagonal (UpperTriangular) or its lower
   part with the diagonal (LowerTriangular). */

/* B := A; the arrays must not overlap. */
XEL_API void f06qfc(MatrixKind matrix, Integer m, Integer n, const double a[], Integer tda, double b[], Integer tdb);
XEL_API void f06tfc(MatrixKind matrix, Integer m, Integer n, const Complex a[], Integer tda, Complex b[], Integer tdb);
/* A := fill, with diag on the diagonal. */
XEL_API void f06qhc(MatrixKind matrix, Integer m, Integer n, double fill, double diag, double a[], Integer tda);
XEL_API void f06thc(MatrixKind matrix, Integer m, Integer n, Complex fill, Complex diag, Complex a[], Integer tda);

/* Interchanges as a factorisation records them: P_i exchanges line i and line perm[i-1], counted from 1, and
   P = P_1 ... P_n. LeftSide changes the rows of B, of k elements each, to P B (NoTranspose) or P' B (Transpose);
   RightSide its columns, of k elements each, to B P or B P'. A fraction in perm is cut off. */
XEL_API void f06qjc(SideOption side, TransposeOption trans, Integer n, const Integer perm[], Integer k, double b[],
                    Integer tdb);
XEL_API void f06qkc(SideOption side, TransposeOption trans, Integer n, const double perm[], Integer k, double b[],
                    Integer tdb);
XEL_API void f06vkc(SideOption side, TransposeOption trans, Integer n, const double perm[], Integer k, Complex b[],
                    Integer tdb);

/* Norms of a matrix: the largest absolute value (MaxAbsValue), the largest column sum (OneNorm) or row sum
   (InfinityNorm) of absolute values, or the root of the sum of their squares (FrobeniusNorm), which neither overflows
   nor underflows on the way. A NaN that is read comes out. An empty matrix has norm 0, an unknown norm gives the
   largest number. work isn't used. */

/* General, UpperTriangular, LowerTriangular, and of order n SymmetricUpper and SymmetricLower (in f06vgc HermitianUpper
   and HermitianLower), of which one triangle is read. InfinityNorm is unknown here, and another kind has norm 0. */
XEL_API double f06qgc(NormOption norm, MatrixKind matrix, Integer m, Integer n, const double a[], Integer tda);
XEL_API double f06vgc(NormOption norm, MatrixKind matrix, Integer m, Integer n, const Complex a[], Integer tda);
XEL_API double f06rac(NormOption norm, Integer m, Integer n, const double a[], Integer tda, double work[]);
/* The upper (uplo "U") or the lower part. norm: "M", "O" or "1", "I", "F" or "E". diag "U": the diagonal counts as ones
   and is not read. */
XEL_API double f06rjc(const char* norm, const char* uplo, const char* diag, Integer m, Integer n, const double a[],
                      Integer tda, double work[]);

/* Apply the plane rotations k = k1, ..., k2-1 to the rows (LeftSide) or columns (RightSide) of A, first ones first
   (ForwardSequence) or last ones first (BackwardSequence). Rotation k has the cosine c[k-1] and the sine s[k-1] and
   acts on the lines p < q: (k, k+1) for VariablePivot, (k1, k+1) for TopPivot, (k, k2) for BottomPivot. It replaces
   (x_p, x_q) by (c x_p + s x_q, c x_q - s x_p); a complex sine stands conjugated in the first sum on the left side, in
   the second on the right. Nothing happens unless 1 <= k1 < k2 and k2 is a line of A. */
XEL_API void f06qxc(SideOption side, PivotOption pivot, SequenceOption direct, Integer m, Integer n, Integer k1,
                    Integer k2, const double c[], const double s[], double a[], Integer tda);
XEL_API void f06vxc(SideOption side, PivotOption pivot, SequenceOption direct, Integer m, Integer n, Integer k1,
                    Integer k2, const double c[], const double s[], Complex a[], Integer tda);
XEL_API void f06txc(SideOption side, PivotOption pivot, SequenceOption direct, Integer m, Integer n, Integer k1,
                    Integer k2, const double c[], const Complex s[], Complex a[], Integer tda);

/* Updates of an upper triangular factor A of order n, whose part below the diagonal is neither read nor written. They
   change the rows or columns k1, ..., k2; nothing happens unless 1 <= k1 < k2 <= n. Rotations are held and act as
   above, so the function above repeats them on another matrix, with the options given here. What leaves the triangle is
   held in s: the element below the diagonal in column k (Hessenberg), column k of row k2 (row spike) or row k+1 of
   column k1 (column spike) in s[k-1]. */

/* Apply given rotations, whose sines give way to the elements that leave the triangle.
   f06qvc makes A Hessenberg: LeftSide with VariablePivot, BackwardSequence; RightSide with VariablePivot,
   ForwardSequence. f06qwc makes a row spike: LeftSide with BottomPivot, BackwardSequence; or a column spike: RightSide
   with TopPivot, ForwardSequence. */
XEL_API void f06qvc(SideOption side, Integer n, Integer k1, Integer k2, const double c[], double s[], double a[],
                    Integer tda);
XEL_API void f06qwc(SideOption side, Integer n, Integer k1, Integer k2, const double c[], double s[], double a[],
                    Integer tda);
/* Make A triangular again; c and s receive the rotations that do it. They run in the opposite order.
   f06qrc, from Hessenberg: LeftSide with VariablePivot, ForwardSequence; RightSide with VariablePivot,
   BackwardSequence. f06qsc, from a row spike: LeftSide with BottomPivot, ForwardSequence; from a column spike:
   RightSide with TopPivot, BackwardSequence. */
XEL_API void f06qrc(SideOption side, Integer n, Integer k1, Integer k2, double c[], double s[], double a[],
                    Integer tda);
XEL_API void f06qsc(SideOption side, Integer n, Integer k1, Integer k2, double c[], double s[], double a[],
                    Integer tda);
/* Apply given rotations and keep A triangular by rotations from the other side, which replace them in c and s.
   LeftSide: given LeftSide, VariablePivot, ForwardSequence, new RightSide, VariablePivot, ForwardSequence; RightSide:
   given RightSide, VariablePivot, BackwardSequence, new LeftSide, VariablePivot, BackwardSequence. */
XEL_API void f06qtc(SideOption side, Integer n, Integer k1, Integer k2, double c[], double s[], double a[],
                    Integer tda);
XEL_API void f06ttc(SideOption side, Integer n, Integer k1, Integer k2, double c[], Complex s[], Complex a[],
                    Integer tda);
/* Moves row k2 up to row k1 (LeftSide) or column k1 to column k2 (RightSide) and those between by one; A becomes
   Hessenberg. */
XEL_API void f06qnc(SideOption side, Integer n, Integer k1, Integer k2, double s[], double a[], Integer tda);
/* Replaces the triangular R in A by the triangular factor of R with the row alpha x' below it. c and s receive the n
   rotations, of rows k and n+1, and x their tangents. Element k of x is x[k*incx], incx > 0; alpha = 0 does nothing. */
XEL_API void f06qqc(Integer n, double alpha, double x[], Integer incx, double a[], Integer tda, double c[], double s[]);

#ifdef __cplusplus
}
#endif

#endif
