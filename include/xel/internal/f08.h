/* Orthogonal factorisations, reductions to condensed form and balancing: the kernels that eigenvalue and least-squares
   solvers stand on.

   A function named without _f takes row-major arrays, where lda is the distance of rows; one that ends in _f takes
   column-major arrays, where lda is the distance of columns, and after its last argument the length of each option
   text, which is not read. Rows, columns and reflectors are counted from 1. Of an option text only the first character
   counts, in either case: "L", "R" for the side, "N", "T" or "C" for transposition, "U", "L" for the triangle.

   info is 0, or -k when argument k was refused: that is reported on standard error, and nothing else is touched. lda
   must be at least 1, at least the number of rows and, for row-major arrays, at least the number of columns. Kernels
   with an argument lwork return in work[0] the length that suits the stored block sizes (f07zaz); any length that they
   accept serves.

   A reflector is H = I - tau v v' with a first nonzero element of 1 in v, which is not stored; v' is the conjugate
   transpose. */
#ifndef XEL_INTERNAL_F08_H
#define XEL_INTERNAL_F08_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Reflectors; none of these functions checks its arguments ---- */

/* Finds the H of order n that takes (alpha, x) to (beta, 0). beta is returned in alpha and the rest of v in x; tau is 0
   for H = I. For Complex vectors it is H' that does so, and beta is real. */
XEL_API void f08aev(Integer n, double* alpha, double x[], Integer incx, double* tau);
XEL_API void f08aev_f(Integer n, double* alpha, double x[], Integer incx, double* tau);
XEL_API void f08asv(Integer n, Complex* alpha, Complex x[], Integer incx, Complex* tau);

/* C := H C for the LeftSide ("L"), C := C H for any other side; C is m by n. v holds its 1 as well. With tau = 0
   nothing is touched. work is not used. */
XEL_API void f08aew(SideOption side, Integer m, Integer n, const double v[], Integer incv, double tau, double c[],
                    Integer ldc, double work[]);
XEL_API void f08aew_f(const char* side, Integer m, Integer n, const double v[], Integer incv, double tau, double c[],
                      Integer ldc, double work[], Integer side_len);
XEL_API void f08asw(const char* side, Integer m, Integer n, const Complex v[], Integer incv, const Complex* tau,
                    Complex c[], Integer ldc, Complex work[]);

/* The triangular factor T, k by k, of the product H = I - V T V' of k reflectors of order n. direct "F": H(1) H(2) ...,
   T is upper triangular and v(i) begins with its 1 in place i; else ... H(2) H(1), T is lower triangular and v(i) ends
   with its 1 in place n - k + i. storev "C": v(i) is column i of the n by k array v; else (the conjugate of) v(i) is
   row i of a k by n array. The ones and what lies beyond them are not read, nor is the other triangle of T written. */
XEL_API void f08aex(const char* direct, const char* storev, Integer n, Integer k, const double v[], Integer ldv,
                    const double tau[], double t[], Integer ldt);
XEL_API void f08aex_f(const char* direct, const char* storev, Integer n, Integer k, const double v[], Integer ldv,
                      const double tau[], double t[], Integer ldt, Integer direct_len, Integer storev_len);
XEL_API void f08asx(const char* direct, const char* storev, Integer n, Integer k, const Complex v[], Integer ldv,
                    const Complex tau[], Complex t[], Integer ldt);

/* C := op(H) C for side "L", C := C op(H) for "R", where H is such a product with k up to m or n; C is m by n. trans
   "N" applies H, anything else H'. An unknown side or storev does nothing. work is not used. */
XEL_API void f08aey(const char* side, const char* trans, const char* direct, const char* storev, Integer m, Integer n,
                    Integer k, const double v[], Integer ldv, const double t[], Integer ldt, double c[], Integer ldc,
                    double work[], Integer ldwork);
XEL_API void f08aey_f(const char* side, const char* trans, const char* direct, const char* storev, Integer m, Integer n,
                      Integer k, const double v[], Integer ldv, const double t[], Integer ldt, double c[], Integer ldc,
                      double work[], Integer ldwork, Integer side_len, Integer trans_len, Integer direct_len,
                      Integer storev_len);
XEL_API void f08asy(const char* side, const char* trans, const char* direct, const char* storev, Integer m, Integer n,
                    Integer k, const Complex v[], Integer ldv, const Complex t[], Integer ldt, Complex c[], Integer ldc,
                    Complex work[], Integer ldwork);

/* The square root of x^2 + y^2 + z^2, which overflows only when the result does. */
XEL_API double f08asu(double x, double y, double z);

/* ---- A = Q R ---- */

/* Factorises the m by n matrix A with Q = H(1) ... H(k), k = min(m, n). R takes the upper triangle of a, v(i) the
   places under the diagonal of column i. lwork: at least 1 and n. */
XEL_API void f08aef(Integer m, Integer n, double a[], Integer lda, double tau[], double work[], Integer lwork,
                    Integer* info);
XEL_API void f08asf(Integer m, Integer n, Complex a[], Integer lda, Complex tau[], Complex work[], Integer lwork,
                    Integer* info);
/* f08aef and f08asf with a work array that is not used. */
XEL_API void f08aez(Integer m, Integer n, double a[], Integer lda, double tau[], double work[], Integer* info);
XEL_API void f08asz(Integer m, Integer n, Complex a[], Integer lda, Complex tau[], Complex work[], Integer* info);

/* Replaces the k vectors in a by the first n columns of Q; k <= n <= m. lwork: at least 1 and n. */
XEL_API void f08aff(Integer m, Integer n, Integer k, double a[], Integer lda, const double tau[], double work[],
                    Integer lwork, Integer* info);
XEL_API void f08aff_f(Integer m, Integer n, Integer k, double a[], Integer lda, const double tau[], double work[],
                      Integer lwork, Integer* info);
XEL_API void f08atf(Integer m, Integer n, Integer k, Complex a[], Integer lda, const Complex tau[], Complex work[],
                    Integer lwork, Integer* info);
XEL_API void f08afz(Integer m, Integer n, Integer k, double a[], Integer lda, const double tau[], double work[],
                    Integer* info);
XEL_API void f08afz_f(Integer m, Integer n, Integer k, double a[], Integer lda, const double tau[], double work[],
                      Integer* info);
XEL_API void f08atz(Integer m, Integer n, Integer k, Complex a[], Integer lda, const Complex tau[], Complex work[],
                    Integer* info);

/* C := op(Q) C for side "L", C := C op(Q) for "R"; C is m by n. trans "N" takes Q, "T" (real) or "C" (Complex) takes
   Q'. a holds k vectors of length m or n. lwork: at least 1 and n for "L", m for "R". */
XEL_API void f08agf(const char* side, const char* trans, Integer m, Integer n, Integer k, const double a[], Integer lda,
                    const double tau[], double c[], Integer ldc, double work[], Integer lwork, Integer* info);
XEL_API void f08auf(const char* side, const char* trans, Integer m, Integer n, Integer k, const Complex a[],
                    Integer lda, const Complex tau[], Complex c[], Integer ldc, Complex work[], Integer lwork,
                    Integer* info);
XEL_API void f08agz(const char* side, const char* trans, Integer m, Integer n, Integer k, const double a[], Integer lda,
                    const double tau[], double c[], Integer ldc, double work[], Integer* info);
XEL_API void f08auz(const char* side, const char* trans, Integer m, Integer n, Integer k, const Complex a[],
                    Integer lda, const Complex tau[], Complex c[], Integer ldc, Complex work[], Integer* info);

/* As f08aff for a factorisation that works upwards from the last column and row: Q = H(k) ... H(1), the 1 of v(i) is in
   row m - k + i, what lies above it in column n - k + i of a, and the last n columns of Q are returned. */
XEL_API void f08cfy(Integer m, Integer n, Integer k, double a[], Integer lda, const double tau[], double work[],
                    Integer lwork, Integer* info);
XEL_API void f08cfy_f(Integer m, Integer n, Integer k, double a[], Integer lda, const double tau[], double work[],
                      Integer lwork, Integer* info);
XEL_API void f08cfz(Integer m, Integer n, Integer k, double a[], Integer lda, const double tau[], double work[],
                    Integer* info);
XEL_API void f08cfz_f(Integer m, Integer n, Integer k, double a[], Integer lda, const double tau[], double work[],
                      Integer* info);

/* ---- A symmetric matrix: T = Q' A Q is tridiagonal ---- */

/* Reduces A, given by its triangle uplo. d receives the n diagonal elements of T, e and tau n - 1 off-diagonal elements
   and scalars. Upper: Q = H(n-1) ... H(1), v(i) has its 1 in place i, and what lies above it is in column i + 1 of a.
   Lower: Q = H(1) ... H(n-1), the 1 is in place i + 1, and what lies beneath it in column i. Large matrices gain by a
   lwork of 32 n. */
XEL_API void f08fef(const char* uplo, Integer n, double a[], Integer lda, double d[], double e[], double tau[],
                    double work[], Integer lwork, Integer* info);
XEL_API void f08fef_f(const char* uplo, Integer n, double a[], Integer lda, double d[], double e[], double tau[],
                      double work[], Integer lwork, Integer* info, Integer uplo_len);
XEL_API void f08fez(const char* uplo, Integer n, double a[], Integer lda, double d[], double e[], double tau[],
                    Integer* info);
XEL_API void f08fez_f(const char* uplo, Integer n, double a[], Integer lda, double d[], double e[], double tau[],
                      Integer* info, Integer uplo_len);

/* One step of f08fef: reduces the last nb rows and columns (upper) or the first ones, leaves the complete vectors,
   ones included, in those columns V of a, and returns an n by nb matrix W; the rest of A becomes A - V W' - W V'. e
   and tau are those of f08fef. Nothing is checked. */
XEL_API void f08fey(const char* uplo, Integer n, Integer nb, double a[], Integer lda, double e[], double tau[],
                    double w[], Integer ldw);
XEL_API void f08fey_f(const char* uplo, Integer n, Integer nb, double a[], Integer lda, double e[], double tau[],
                      double w[], Integer ldw, Integer uplo_len);

/* Replaces the vectors in a by Q, n by n. lwork: at least 1 and n - 1. */
XEL_API void f08fff(const char* uplo, Integer n, double a[], Integer lda, const double tau[], double work[],
                    Integer lwork, Integer* info);
XEL_API void f08fff_f(const char* uplo, Integer n, double a[], Integer lda, const double tau[], double work[],
                      Integer lwork, Integer* info, Integer uplo_len);

/* The reduction of a packed matrix, whose triangle is stored column by column, with the same places for the vectors. */
XEL_API void f08gef(TriangleOption uplo, Integer n, double ap[], double d[], double e[], double tau[], Integer* info);
/* C := op(Q) C for the LeftSide, C := C op(Q) for the RightSide, with the Q of f08gef; C is m by n and row-major. work
   is not used. */
XEL_API void f08ggf(SideOption side, TriangleOption uplo, TransposeOption trans, Integer m, Integer n, double ap[],
                    const double tau[], double c[], Integer ldc, double work[], Integer* info);

/* ---- A general matrix: balancing, and H = Q' A Q is upper Hessenberg ---- */

/* Balances A. job "P" permutes it so that all beneath the diagonal is zero but for the rows and columns ilo to ihi, "S"
   scales these, "B" does both and "N" neither. scale(j) is the factor of row and column j, a power of ten, from ilo to
   ihi; elsewhere it is the number of the row and column that were interchanged with j, first from n down to ihi + 1,
   then from 1 to ilo - 1. */
XEL_API void f08nhf(const char* job, Integer n, double a[], Integer lda, Integer* ilo, Integer* ihi, double scale[],
                    Integer* info);
XEL_API void f08nhf_f(const char* job, Integer n, double a[], Integer lda, Integer* ilo, Integer* ihi, double scale[],
                      Integer* info, Integer job_len);
XEL_API void f08nvf(const char* job, Integer n, Complex a[], Integer lda, Integer* ilo, Integer* ihi, double scale[],
                    Integer* info);

/* Turns m right ("R") or left ("L") eigenvectors of the balanced matrix, the columns of the n by m array v, into those
   of the matrix that was balanced with the same job. */
XEL_API void f08njf(const char* job, const char* side, Integer n, Integer ilo, Integer ihi, const double scale[],
                    Integer m, double v[], Integer ldv, Integer* info);
XEL_API void f08nwf(const char* job, const char* side, Integer n, Integer ilo, Integer ihi, const double scale[],
                    Integer m, Complex v[], Integer ldv, Integer* info);

/* Reduces A, which balancing found to be upper triangular outside of ilo to ihi, with Q = H(ilo) ... H(ihi-1). H takes
   the upper triangle of a and its first subdiagonal; the 1 of v(i) is in place i + 1, and what lies beneath it in
   column i. tau has n - 1 elements. lwork: at least 1 and n; large matrices gain by 33 n. */
XEL_API void f08nef(Integer n, Integer ilo, Integer ihi, double a[], Integer lda, double tau[], double work[],
                    Integer lwork, Integer* info);
XEL_API void f08nsf(Integer n, Integer ilo, Integer ihi, Complex a[], Integer lda, Complex tau[], Complex work[],
                    Integer lwork, Integer* info);
/* f08nef and f08nsf with a work array of n elements. */
XEL_API void f08nez(Integer n, Integer ilo, Integer ihi, double a[], Integer lda, double tau[], double work[],
                    Integer* info);
XEL_API void f08nsz(Integer n, Integer ilo, Integer ihi, Complex a[], Integer lda, Complex tau[], Complex work[],
                    Integer* info);

/* One step of f08nef and f08nsf: reduces the first nb columns of a matrix with n rows whose column j has its
   subdiagonal element in row k + j. Returns the triangular factor T of the reflectors, nb by nb, and Y = A V T, n by
   nb. Nothing is checked. */
XEL_API void f08ney(Integer n, Integer k, Integer nb, double a[], Integer lda, double tau[], double t[], Integer ldt,
                    double y[], Integer ldy);
XEL_API void f08nsy(Integer n, Integer k, Integer nb, Complex a[], Integer lda, Complex tau[], Complex t[], Integer ldt,
                    Complex y[], Integer ldy);

/* C := op(Q) C or C := C op(Q) as f08agf and f08auf, with the Q of this reduction. */
XEL_API void f08ngf(const char* side, const char* trans, Integer m, Integer n, Integer ilo, Integer ihi,
                    const double a[], Integer lda, const double tau[], double c[], Integer ldc, double work[],
                    Integer lwork, Integer* info);
XEL_API void f08nuf(const char* side, const char* trans, Integer m, Integer n, Integer ilo, Integer ihi,
                    const Complex a[], Integer lda, const Complex tau[], Complex c[], Integer ldc, Complex work[],
                    Integer lwork, Integer* info);

/* ---- A Hessenberg matrix: its Schur form T = Z' H Z ---- */

/* Eigenvalues of H, which balancing found to be upper triangular outside of ilo to ihi. job "E" wants no more, "S" also
   T in the place of H. compz "N" wants no Schur vectors; "I" returns them in the n by n matrix z, "V" multiplies what
   is in z by them. The first of the largest elements of each column of z is positive. work has n elements; lwork is not
   read. Real matrices: wr and wi are the parts of the eigenvalues. Those of a conjugate pair follow one another, the
   positive imaginary part first, and have a 2 by 2 block in T, with equal diagonal elements.
   A positive info: the iteration did not converge, and only the eigenvalues after number info, and those outside of ilo
   to ihi, were found. So it ends at once for infinities and NaNs.
   Eigenvalues have the order of the diagonal of T, which is arbitrary. */
XEL_API void f08pef(const char* job, const char* compz, Integer n, Integer ilo, Integer ihi, double h[], Integer ldh,
                    double wr[], double wi[], double z[], Integer ldz, double work[], Integer lwork, Integer* info);
XEL_API void f08pef_f(const char* job, const char* compz, Integer n, Integer ilo, Integer ihi, double h[], Integer ldh,
                      double wr[], double wi[], double z[], Integer ldz, double work[], Integer lwork, Integer* info,
                      Integer job_len, Integer compz_len);
XEL_API void f08psf(const char* job, const char* compz, Integer n, Integer ilo, Integer ihi, Complex h[], Integer ldh,
                    Complex w[], Complex z[], Integer ldz, Complex work[], Integer lwork, Integer* info);

/* The iteration itself, on the rows and columns ilo to ihi of a matrix that is zero beneath its subdiagonal. wantt asks
   for all of T; wantz multiplies the rows iloz to ihiz of z. Nothing is checked, and the vectors keep their signs. */
XEL_API void f08pez(Boolean wantt, Boolean wantz, Integer n, Integer ilo, Integer ihi, double h[], Integer ldh,
                    double wr[], double wi[], Integer iloz, Integer ihiz, double z[], Integer ldz, Integer* info);
XEL_API void f08pez_f(Boolean wantt, Boolean wantz, Integer n, Integer ilo, Integer ihi, double h[], Integer ldh,
                      double wr[], double wi[], Integer iloz, Integer ihiz, double z[], Integer ldz, Integer* info);
XEL_API void f08psz(Boolean wantt, Boolean wantz, Integer n, Integer ilo, Integer ihi, Complex h[], Integer ldh,
                    Complex w[], Integer iloz, Integer ihiz, Complex z[], Integer ldz, Integer* info);

/* Replaces the matrix (a b; c d) by (cs -sn; sn cs)' (a b; c d) (cs -sn; sn cs), a block of T: either c is 0, or a = d
   and b, c have opposite signs. (rt1r, rt1i) and (rt2r, rt2i) are the eigenvalues. */
XEL_API void f08pey(double* a, double* b, double* c, double* d, double* rt1r, double* rt1i, double* rt2r, double* rt2i,
                    double* cs, double* sn);
XEL_API void f08pey_f(double* a, double* b, double* c, double* d, double* rt1r, double* rt1i, double* rt2r,
                      double* rt2i, double* cs, double* sn);

/* f08aew, f08asw with increment 1; any side but "L" is the right one. */
XEL_API void f08pew(const char* side, Integer m, Integer n, const double v[], double tau, double c[], Integer ldc,
                    double work[]);
XEL_API void f08pew_f(const char* side, Integer m, Integer n, const double v[], double tau, double c[], Integer ldc,
                      double work[], Integer side_len);
XEL_API void f08psw(const char* side, Integer m, Integer n, const Complex v[], const Complex* tau, Complex c[],
                    Integer ldc, Complex work[]);

/* Eigenvectors of H by inverse iteration, for the eigenvalues that select marks: "R" right ones, as columns of vr, "L"
   left ones, of vl, "B" both. eigsrc "Q": the eigenvalues are those of f08pef or f08psf, and a zero beneath the
   diagonal divides H; "N": they may come from anywhere. initv "U": the columns hold vectors to begin with; else "N".
   What is beneath the subdiagonal of h is not read. The element of largest modulus of each vector is positive, and the
   largest |re| + |im| is 1. m returns the number of columns, of which there are mm. A real matrix has two for a
   conjugate pair, the real and the imaginary part of the vector for the positive imaginary part; one flag of the two is
   enough, and the first one is set then. Selected eigenvalues that are too close to one another are moved apart. work
   has n (n + 2) elements, or n n Complex ones; rwork is not used. A positive info is the number of columns that did not
   converge: there ifaill and ifailr hold the number of the eigenvalue, elsewhere 0. Without memory info is -1. */
XEL_API void f08pkf(const char* side, const char* eigsrc, const char* initv, Boolean select[], Integer n,
                    const double h[], Integer ldh, double wr[], const double wi[], double vl[], Integer ldvl,
                    double vr[], Integer ldvr, Integer mm, Integer* m, double work[], Integer ifaill[],
                    Integer ifailr[], Integer* info);
XEL_API void f08pxf(const char* side, const char* eigsrc, const char* initv, const Boolean select[], Integer n,
                    const Complex h[], Integer ldh, Complex w[], Complex vl[], Integer ldvl, Complex vr[], Integer ldvr,
                    Integer mm, Integer* m, Complex work[], double rwork[], Integer ifaill[], Integer ifailr[],
                    Integer* info);

/* One eigenvector, right or left, for the eigenvalue wr + i wi or w; noinit says that vr and vi, or v, hold nothing
   to begin with. eps3 replaces a zero pivot; smlnum is the size of those that count as zero. b is (n + 1) by n, or n
   by n for Complex numbers, and rwork has n elements; work and bignum are not used. info 1: the iteration did not
   converge. Nothing is checked. */
XEL_API void f08pkz(Boolean rightv, Boolean noinit, Integer n, const double h[], Integer ldh, double wr, double wi,
                    double vr[], double vi[], double b[], Integer ldb, double work[], double eps3, double smlnum,
                    double bignum, Integer* info);
XEL_API void f08pxz(Boolean rightv, Boolean noinit, Integer n, const Complex h[], Integer ldh, const Complex* w,
                    Complex v[], Complex b[], Integer ldb, double rwork[], double eps3, double smlnum, Integer* info);

/* ---- A real Schur form T, upper triangular but for blocks of order 2 on its diagonal; arrays are column-major ---- */

/* Moves the block that begins in row ifst to row ilst; either may name the second row of a block, and is corrected
   then. ilst returns the row that it has reached: one off where blocks of order 1 and 2 take each other's place. compq
   "V" multiplies the n by n matrix q by the orthogonal matrix of this similarity and makes the first of the largest
   elements of each column positive; "N" leaves it alone. work has n elements. info 1: two blocks are too close to be
   exchanged; T is still similar to what it was. */
XEL_API void f08qff_f(const char* compq, Integer n, double t[], Integer ldt, double q[], Integer ldq, Integer* ifst,
                      Integer* ilst, double work[], Integer* info, Integer compq_len);
/* One step of f08qff_f: exchanges the block of order nb1 that begins in row j1 and the next one, of order nb2. info
   1: they are too close, and nothing is changed. work is not used, nor is anything checked. */
XEL_API void f08qfz_f(Integer wantq, Integer n, double t[], Integer ldt, double q[], Integer ldq, Integer j1,
                      Integer nb1, Integer nb2, double work[], Integer* info);
/* Solves TL X + isgn X TR = scale B for an nb1 by nb2 matrix X, where the orders are at most 2; ltranl and ltranr
   transpose TL and TR. xnorm is the largest sum of absolute values in a row of X. info 1: the equations are nearly
   singular, and have been perturbed. */
XEL_API void f08qhy_f(Boolean ltranl, Boolean ltranr, Integer isgn, Integer nb1, Integer nb2, const double tl[],
                      Integer ldtl, const double tr[], Integer ldtr, const double b[], Integer ldb, double* scale,
                      double x[], Integer ldx, double* xnorm, Integer* info);

/* Eigenvectors of T: side "R" right ones x, with T x = w x, "L" left ones u, with u' T = w u', "B" both. howmny "A":
   all; "O": all, multiplied by the matrices that vr and vl hold; "S": those that select marks, which is changed as by
   f08pkf. m returns the number of columns, of which there are mm; a pair has two, as with f08pkf. The largest |re| +
   |im| of each vector is 1. work has 3 n elements. */
XEL_API void f08qkf_f(const char* side, const char* howmny, Boolean select[], Integer n, const double t[], Integer ldt,
                      double vl[], Integer ldvl, double vr[], Integer ldvr, Integer mm, Integer* m, double work[],
                      Integer* info, Integer side_len, Integer howmny_len);
/* Solves (ca A - (wr + i wi) D) X = scale B, or with A', where A is of order na, 1 or 2, and D the diagonal matrix of
   d1 and d2. nw 1: all is real; nw 2: B and X have a second column for the imaginary parts. xnorm is the largest |re| +
   |im| of X. info 1: the matrix was smaller than smin, and has been perturbed. */
XEL_API void f08qhx_f(Boolean ltrans, Integer na, Integer nw, double smin, double ca, const double a[], Integer lda,
                      double d1, double d2, const double b[], Integer ldb, double wr, double wi, double x[],
                      Integer ldx, double* scale, double* xnorm, Integer* info);

/* Reciprocal condition numbers: s of the eigenvalues ("E"), sep of the right eigenvectors ("V") or both ("B"), for all
   ("A") or for those that select marks ("S", one flag of a pair is enough). m returns their number, at most mm; both of
   a pair have the same ones. s is the cosine between the left and the right eigenvector in vl and vr, as f08qkf_f
   returns them; sep estimates how far the eigenvalue is from the others. For sep, work is an ldwork by n + 6 array with
   ldwork at least n, and iwork has 2 (n - 1) elements. The two functions are the same. */
XEL_API void f08qlf_c(const char* job, const char* howmny, const Boolean select[], Integer n, const double t[],
                      Integer ldt, const double vl[], Integer ldvl, const double vr[], Integer ldvr, double s[],
                      double sep[], Integer mm, Integer* m, double work[], Integer ldwork, Integer iwork[],
                      Integer* info, Integer job_len, Integer howmny_len);
XEL_API void f08qlf_f(const char* job, const char* howmny, const Boolean select[], Integer n, const double t[],
                      Integer ldt, const double vl[], Integer ldvl, const double vr[], Integer ldvr, double s[],
                      double sep[], Integer mm, Integer* m, double work[], Integer ldwork, Integer iwork[],
                      Integer* info, Integer job_len, Integer howmny_len);
/* Solves T x = scale x, or with T' for ltran. With lreal 0 the matrix is T + i B, and T' - i B' its transpose, where B
   is zero but for its first row b and the rest of its diagonal, which is w; then x has 2 n elements, the real parts
   first, and the first row of T must be a block of its own. work has n elements. info is the order of a block that was
   nearly singular and has been perturbed, or 0. */
XEL_API void f08qlz_f(Boolean ltran, Boolean lreal, Integer n, const double t[], Integer ldt, const double b[],
                      double w, double* scale, double x[], double work[], Integer* info);

/* ---- A symmetric tridiagonal matrix T: d holds its diagonal, e the n - 1 elements beside it ---- */

/* The rotation that takes (f, g) to (r, 0): cs f + sn g = r. r has the sign of the larger of f and g. */
XEL_API void f08hew(double f, double g, double* cs, double* sn, double* r);
XEL_API void f08hew_f(double f, double g, double* cs, double* sn, double* r);

/* The eigenvalues of (a b; b c), the one of larger absolute value first. */
XEL_API void f08jex(double a, double b, double c, double* rt1, double* rt2);
XEL_API void f08jex_f(double a, double b, double c, double* rt1, double* rt2);

/* The eigenvalues of T, which take the place of d in ascending order; e is destroyed. compz "N" wants no more; "V"
   turns the columns of the n by n matrix Z into the eigenvectors of Z T Z', and "I" returns those of T. The first of
   the largest elements of each is positive. z is not used by "N", and work never. A positive info is the number of
   elements of e that had not vanished after 30 n sweeps. f08jff is f08jef with "N". */
XEL_API void f08jef(const char* compz, Integer n, double d[], double e[], double z[], Integer ldz, double work[],
                    Integer* info);
XEL_API void f08jef_f(const char* compz, Integer n, double d[], double e[], double z[], Integer ldz, double work[],
                      Integer* info, Integer compz_len);
XEL_API void f08jff(Integer n, double d[], double e[], Integer* info);
XEL_API void f08jff_f(Integer n, double d[], double e[], Integer* info);

/* Finds eigenvalues of T by bisection. range "A": all; "V": those above vl and up to vu; "I": the il-th to the iu-th in
   ascending order. order "B": block by block, where T splits; "E": ascending. abstol is their accuracy; if it isn't
   positive, that of their block. m eigenvalues are returned in w, with the number of their block, from 1 on, in iblock;
   nsplit blocks, with the last row of each in isplit. work has 4 n elements and iwork 2 n. info: 1, some are
   inaccurate, and their blocks negative; 2, some of the il-th to the iu-th were not found; 3, both; 4, T has infinities
   or NaNs. */
XEL_API void f08jjf(const char* range, const char* order, Integer n, double vl, double vu, Integer il, Integer iu,
                    double abstol, const double d[], const double e[], Integer* m, Integer* nsplit, double w[],
                    Integer iblock[], Integer isplit[], double work[], Integer iwork[], Integer* info);
/* The worker of f08jjf, on minp intervals: the ends of interval j are ab[j] and ab[j+mmax], and nab has the numbers
   of eigenvalues up to them. e2 holds the squares of e; pivots below pivmin are replaced. ijob 1 finds nab, and in
   mout how many eigenvalues the intervals hold. 2 divides the intervals until each is narrower than abstol or reltol
   times its ends, and 3 draws them together around the point c[j] with nval[j] eigenvalues below it; mout is the
   number of intervals then, and info that of those not finished after nitmax steps. info: -1, another ijob; mmax + 1,
   too many intervals. nbmin, e, work and iwork are not used. */
XEL_API void f08jjz(Integer ijob, Integer nitmax, Integer n, Integer mmax, Integer minp, Integer nbmin, double abstol,
                    double reltol, double pivmin, const double d[], const double e[], const double e2[], Integer nval[],
                    double ab[], double c[], Integer* mout, Integer nab[], double work[], Integer iwork[],
                    Integer* info);

/* Finds the eigenvectors of m eigenvalues that f08jjf returned with order "B": column j of the n by m array z belongs
   to w[j], has unit length, and the first of its largest elements is positive. The iteration begins with random numbers
   of the thread's generator (g05.h). work has 5 n elements and iwork n. A positive info is the number of vectors that
   did not converge; ifail begins with their columns, from 1 on. */
XEL_API void f08jkf(Integer n, const double d[], const double e[], Integer m, const double w[], const Integer iblock[],
                    const Integer isplit[], double z[], Integer ldz, double work[], Integer iwork[], Integer ifail[],
                    Integer* info);

#ifdef __cplusplus
}
#endif

#endif
