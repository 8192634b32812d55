/* Aids for test programs: reproducible random numbers, matrices with known singular values, eigenvalues and
   structure, and tools for comparing results with them.

   They check no argument, but for those of y90sjc and y90djc. Option letters count in either case. Random numbers
   come from a seed of four Integers between 0 and 4095, the last one odd, which the caller owns and every draw
   advances: the same seed gives the same matrix. Matrices are row-major; the number after an array is the length of
   its rows in memory, and lists of rows and columns count from 1 unless it is said. What a call has no use for may be
   NULL, such as the range when nothing is drawn from it.

   A matrix of order n with singular values from 1 to 1/cond:

       Integer seed[4] = {1, 2, 3, 5}, dete;
       y90rcc(2, 2, n, n, a, n, d, NULL, cond, 1.0, &det, &dete, 1, seed, 'N', 'N', NULL, NULL, NULL, 0, NULL, 0, v,
              NULL, sgn); */
#ifndef XEL_Y90_H
#define XEL_Y90_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Random numbers, letters, parameters ---- */

/* The next number in [0, 1). */
XEL_API double y90tac(Integer seed[]);

/* dist: 1 uniform on [0, 1), 2 uniform on [-1, 1), 3 standard normal. Any other gives the largest number. */
XEL_API double y90tbc(Integer dist, Integer seed[]);

/* dist: 1, 2 each part uniform on [0, 1) or [-1, 1); 3 in the unit disc; 4 each part standard normal; 5 on the unit
   circle. Any other gives this thread's last number again. */
XEL_API Complex y90ebc(Integer dist, Integer seed[]);

/* Whether a and b are the same character, or one letter in either case. */
XEL_API Boolean y90wac(char a, char b);

/* Reports on standard error that argument info of a function was illegal, and ends the process. */
XEL_API void y90wec(const char* srname, Integer info);

/* Looks up a parameter of the test programs by three letters, the first of F, E, M, S, the second of B, D, S: the
   third is A for one that goes to rval, S, I, L, U or R for one that goes to ival. Nothing is stored where there is
   none. */
XEL_API void y90zfc(char c1, char c2, char c3, Integer* ival, double* rval);

/* ---- Full matrices; the first of each pair is real, the second complex ---- */

/* b := a, m by n, or its transpose for 'T'; complex ones also the conjugate transpose for 'C'. */
XEL_API void y90shc(char trans, Integer m, Integer n, const double a[], Integer tda, double b[], Integer tdb);
XEL_API void y90dhc(char op, Integer m, Integer n, const Complex a[], Integer tda, Complex b[], Integer tdb);

/* Make a symmetric or Hermitian: by its upper triangle for 'U', its lower one for 'L', else by the mean of both. */
XEL_API void y90skc(char uplo, double a[], Integer tda, Integer n);
XEL_API void y90dkc(char uplo, Complex a[], Integer tda, Integer n);

/* C := alpha op(A) op(B) + beta C, with 'N', 'T' or 'C' for each op; C is m by n, the sums have k terms. An illegal
   argument ends the process. The complex one compares row lengths with the rows of each matrix, so they must be at
   least as large as both sides. */
XEL_API void y90sjc(char transa, char transb, Integer m, Integer n, Integer k, double alpha, const double a[],
                    Integer tda, const double b[], Integer tdb, double beta, double c[], Integer tdc);
XEL_API void y90djc(char transa, char transb, Integer m, Integer n, Integer k, Complex alpha, const Complex a[],
                    Integer lda, const Complex b[], Integer ldb, Complex beta, Complex c[], Integer ldc);

/* C := beta C + alpha A B for triangles: A is lower for 'L', else upper, and B upper for 'U', else lower. Their order
   is k for an upper A and a lower B, n for two upper ones, m for two lower ones; a lower A has order m with an upper
   B, which is m by n. */
XEL_API void y90snc(char uploa, char uplob, Integer m, Integer n, Integer k, double alpha, const double a[],
                    Integer tda, const double b[], Integer tdb, double beta, double c[], Integer tdc);
XEL_API void y90dnc(char uploa, char uplob, Integer m, Integer n, Integer k, Complex alpha, const Complex a[],
                    Integer tda, const Complex b[], Integer tdb, Complex beta, Complex c[], Integer tdc);

/* A number times 2^e, which products can't take out of range: brings its size between 2^-k and 1. Zero gets e = 0. */
XEL_API void y90smc(double* x, Integer* e, Integer k);
XEL_API void y90dmc(Complex* z, Integer* e, Integer p);

/* Round the elements so that the largest one loses nbits or nlost of its 53 binary digits, and the others all that
   lie below its last one: the largest of each row for 'R', of each column for 'C', else of the whole matrix. */
XEL_API void y90sgc(char scope, Integer nbits, double a[], Integer tda, Integer m, Integer n);
XEL_API void y90dgc(char type, Integer nlost, Complex a[], Integer tda, Integer m, Integer n);

/* ---- Bands ----

   A band matrix has kl diagonals below and ku above the main one. By rows: element (i, j), from 0, is a[i * tda + kl
   + j - i]. By diagonals: a[(ku + i - j) * tda + j]. kind: 'L' and 'U' triangles, 'S' and 'Y' symmetric matrices of
   which the lower or the upper triangle is stored; else a general band. The side that a triangle doesn't have counts
   as 0. */

/* b := a, from storage by diagonals to storage by rows for 'D', else the other way. */
XEL_API void y90sbc(char dir, char kind, Integer m, Integer n, Integer kl, Integer ku, const double a[], Integer tda,
                    double b[], Integer tdb);

/* b := a, from storage by rows to column-major storage, b[j * ldb + ku + i - j]. */
XEL_API void y90sfc(Integer m, Integer n, Integer kl, Integer ku, const double a[], Integer tda, double b[],
                    Integer ldb);

/* c := a b for a band by rows, m by n, and a full b with p columns. */
XEL_API void y90scc(char kind, Integer m, Integer n, Integer p, Integer kl, Integer ku, const double a[], Integer tda,
                    const double b[], Integer tdb, double c[], Integer tdc);

/* c := lo up for triangular bands, all by rows, m by n. spare is not read. */
XEL_API void y90sec(Integer m, Integer spare, Integer n, Integer kl, Integer ku, const double lo[], Integer tdl,
                    const double up[], Integer tdu, double c[], Integer tdc);

/* The largest column sum ('1'), the Frobenius norm ('F') or the largest element of a band by rows. */
XEL_API double y90sdc(char norm, char kind, Integer m, Integer n, Integer kl, Integer ku, const double a[],
                      Integer tda);

/* ---- Envelopes ----

   The lower triangle of a symmetric matrix, each row from its first nonzero element to the diagonal, one after
   another. Row i, from 0, begins at position ip[i], counted from 1; ip has one element more than there are rows. */

/* out := L diag(d) L', in the envelope of L. */
XEL_API void y90sqc(Integer n, const Integer ip[], const double al[], const double d[], double out[]);

/* c := a product with b, m by n. job: 1 L diag(d) L' b; 2 L diag(d) b; 3 diag(d) L' b; 4 L L' b; 5 L b; 6 L' b; 7 A
   b, for the symmetric A of the envelope. w: m by n elements of working space. */
XEL_API void y90spc(Integer job, Integer m, Integer n, const Integer ip[], const double al[], const double d[],
                    const double b[], Integer tdb, double c[], Integer tdc, double w[], Integer tdw);

/* Norms as y90sdc gives them. work: n elements. */
XEL_API double y90src(char norm, Integer n, const Integer ip[], const double al[], double work[]);

/* ---- Matrices with known values ----

   Singular values or eigenvalues d come about by mode: 1 drawn from range; 2 falling from 1 to 1/cond geometrically,
   3 linearly; complex ones with 4 and 5 the same with random phases; else as d has them. All but the drawn ones are
   multiplied by scale. Modes below -1 turn their order round. A number is drawn between range[0] and range[1] for
   dist 1 and 2, and for 3 it is normal with this mean and standard deviation; complex ones draw both parts.
   Determinants are det times 2^dete; both are 0 where there is none. */

/* Find only the values d, and for 'D' their product. */
XEL_API void y90rgc(char detreq, Integer mode, Integer n, double d[], const double range[], double cond, double scale,
                    double* det, Integer* dete, Integer dist, Integer seed[]);
XEL_API void y90cgc(char job, Integer mode, Integer n, Complex d[], const Complex range[], double cond, Complex scale,
                    Complex* det, Integer* detexp, Integer dist, Integer seed[]);

/* a := Q a ('L') or a Q with a random orthogonal or unitary Q; with init 'I', a is the unit matrix at first. v, sgn;
   work, d: as many elements as Q has rows. */
XEL_API void y90rdc(char side, char init, Integer m, Integer n, double a[], Integer tda, double v[], double sgn[],
                    Integer seed[]);
XEL_API void y90cdc(char side, char init, Integer m, Integer n, Complex a[], Integer tda, Complex work[], Complex d[],
                    Integer seed[]);

/* An m by n matrix by type: 1 orthonormal columns (real ones: or rows, if there are more columns), complex ones with
   -1 orthonormal rows; 2 general, with singular values d; 3 symmetric or Hermitian, with eigenvalues d; 0 only the
   values. d has n elements, of which a matrix with fewer rows takes the first m; for mode 0 it is left as it is. For
   'P', from the last row to the first each is exchanged with the one that ipivr names, then so are columns by ipivc;
   complex matrices count them from 0. The two matrices after the lists are working space of the size of a for type 3,
   the vectors have max(m, n) elements; spare is not read. det and dete return the product of d, for types 2 and 3 the
   determinant but for its sign or phase; mode 0 and type 1 leave them alone. */
XEL_API void y90rcc(Integer type, Integer mode, Integer m, Integer n, double a[], Integer tda, double d[],
                    const double range[], double cond, double scale, double* det, Integer* dete, Integer dist,
                    Integer seed[], char pivrow, char pivcol, const Integer ipivr[], const Integer ipivc[], double b[],
                    Integer tdb, double c[], Integer tdc, double v[], double* spare, double sgn[]);
XEL_API void y90ccc(Integer type, Integer mode, Integer m, Integer n, Complex a[], Integer tda, Complex d[],
                    const Complex range[], double cond, Complex scale, Complex* det, Integer* detexp, Integer dist,
                    Integer seed[], char rowpiv, char colpiv, const Integer ipivr[], const Integer ipivc[], Complex x[],
                    Integer tdx, Complex y[], Integer tdy, Complex work[], Complex* spare, Complex dwork[]);

/* A random lower ('L') or upper triangle, with the diagonal from the first range and the rest from the second.
   intflag 1 rounds to integers. type: 1 complex; 2 complex integers; 3 with a real diagonal; 4 real integers on the
   diagonal and complex ones beside it; 5 the same with a zero diagonal. dist 2 spreads complex numbers over twice the
   range. */
XEL_API void y90rfc(Integer intflag, char uplo, Integer m, Integer n, double a[], Integer tda, const double rdiag[],
                    const double roff[], double* det, Integer* dete, Integer dist, Integer seed[]);
XEL_API void y90cfc(Integer type, char uplo, Integer m, Integer n, Complex a[], Integer tda, const Complex drange[],
                    const Complex orange[], Complex* det, Integer* detexp, Integer dist, Integer seed[]);

/* ---- Band and envelope matrices with known values; bands are stored by diagonals ---- */

/* A band matrix by kind: 'L' and 'U' random triangles, with the diagonal from rdiag and the rest from roff, and
   integers for intflag 1; 'S' and 'Y' symmetric matrices with eigenvalues d; else a general one with singular values
   d, all by mode. d has min(m, n) elements. */
XEL_API void y90rac(char kind, Integer mode, Integer intflag, Integer m, Integer n, Integer kl, Integer ku, double a[],
                    Integer tda, double d[], const double rdiag[], const double roff[], double cond, double scale,
                    double* det, Integer* dete, Integer dist, Integer seed[]);

/* A band matrix with singular values |d[i]|, and a symmetric one of k diagonals beside the main one with eigenvalues
   d, of which the upper triangle is stored for 'U', else the lower one. Nothing outside of the band is written. */
XEL_API void y90rbc(Integer m, Integer n, Integer kl, Integer ku, Integer seed[], const double d[], double a[],
                    Integer tda);
XEL_API void y90rec(char uplo, Integer n, Integer k, Integer seed[], const double d[], double a[], Integer tda);

/* A symmetric matrix in an envelope, described by ip and by the lengths nrow of its rows, from the elements al.
   kind: 0 with eigenvalues d by mode, and rows that reach k elements beyond the diagonal but for some longer ones; 1
   random integers; 2 random numbers, with rows of random length up to k + 1. al has up to n (n + 1) / 2 elements.
   det and dete return the product of the diagonal. ab: k + 1 rows of working space; spare is not read. */
XEL_API void y90rhc(Integer mode, Integer kind, Integer n, Integer k, Integer nrow[], double al[], double d[],
                    const double rdiag[], const double roff[], double cond, double scale, double* det, Integer* dete,
                    Integer dist, Integer seed[], Integer ip[], double* spare, double ab[], Integer tdab);

/* ---- Sparse matrices ---- */

/* The lower triangle of a symmetric matrix with eigenvalues d, as a list: the nnz entries a[k] stand in row irow[k]
   and column icol[k], from 1, in ascending order. By mode d is prescribed as above; for 0 it is given, equal ones
   side by side, and the eigenvalues are scale times d. dens: the share of nonzeros wanted, in percent, and what has
   been reached. The lists have room for idima entries: for what is wanted and 2n more. Less is reached when that is
   used up, and nnz = 0 if there is none to begin with. cond returns the largest |d[i]| over the smallest. iw: 3n + 1
   elements, work: 2n. */
XEL_API void y90ruc(Integer mode, Integer n, double* dens, Integer* nnz, double a[], Integer irow[], Integer icol[],
                    Integer idima, double d[], const double range[], double* cond, double scale, Integer dist,
                    Integer seed[], Integer iw[], double work[]);

/* ---- Matrices with given eigenvalues, A = X J inverse(X) ----

   All matrices are n by n. X is random, with singular values from 1 to 1/cond. */

/* Complex, with nb Jordan blocks of the sizes bsize, which add up to n, and the eigenvalues lambda; lambda returns
   each as often as its block is long. x returns X, y the conjugate transpose of its inverse. With job "S" they are
   triangular, and so is a; for vect "V" w then returns the unitary W for which W a W^H is the full matrix that any
   other job gives. d: n elements; z and, in any case, w: working space. */
XEL_API void y90ctc(const char* job, const char* vect, Integer n, Integer nb, const Integer bsize[], Complex lambda[],
                    Complex a[], Integer tda, double cond, Complex x[], Integer tdx, Complex y[], Integer tdy,
                    Complex w[], Integer tdw, Complex d[], Complex z[], Integer tdz, Integer seed[]);

/* Real, by real chains and others of conjugate pairs: blk has their lengths, negative for b pairs, which take 2b
   rows; wr and wi the eigenvalues, of which they return one for each row. ipair returns the first rows of all pairs.
   job, jobv, x, y and w1 are as for y90ctc, but a has a block of two rows for each pair, with equal diagonal elements
   and a positive one beneath them, and the vectors of pairs are divided by sqrt(2) in x and y. sv: n elements, and
   w2: working space. */
XEL_API void y90rtc(const char* job, const char* jobv, Integer n, Integer nblk, const Integer blk[], double wr[],
                    double wi[], double a[], Integer tda, double cond, double x[], Integer tdx, double y[], Integer tdy,
                    double w1[], Integer td1, double sv[], Integer ipair[], double w2[], Integer td2, Integer seed[]);

/* a := x J y' with what y90rtc returns; first multiply the columns of pairs in x and y by sqrt(2). w returns x J. */
XEL_API void y90rtx(Integer n, Integer nblk, const Integer blk[], const double wr[], const double wi[], double a[],
                    Integer tda, const double x[], Integer tdx, const double y[], Integer tdy, double w[], Integer tdw);

/* Real and diagonal but for pairs: J has the diagonal eig, and for each of npairs rows t in ipair e[t-1] beside it
   and -e[t-1] beneath it. X differs from the unit matrix in rows and columns lo to hi, where its singular values sv
   come about by mode; y returns its inverse. p, n by n, and q and w, as large as this block: working space. */
XEL_API void y90rjc(Integer n, Integer lo, Integer hi, Integer mode, double cond, const double range[],
                    const double eig[], const double e[], Integer npairs, const Integer ipair[], double a[],
                    Integer tda, double x[], Integer tdx, double y[], Integer tdy, Integer seed[], double sv[],
                    double p[], Integer tdp, double q[], Integer tdq, double w[], Integer tdw);

/* ---- For the results of eigenvalue problems ---- */

/* Sorts x upwards for 'A', else downwards. */
XEL_API void y90tcc(char order, double x[], Integer n);

/* perm returns the numbers, from 1, of the complex numbers (zr[i], zi[i]) from the largest to the smallest, and rank
   the place of each. */
XEL_API void y90tfc(Integer n, const double zr[], const double zi[], Integer perm[], Integer rank[]);

/* v := the T for which A T = T H, where H is what f01atc and f01akc (xel/internal/f01.h), balancing and elimination,
   made of A. k to l are the rows that balancing left together, d its factors and exchanges, piv the exchanges of the
   reduction, a its multipliers. y90tec forms the inverse; w: n by n elements of working space. */
XEL_API void y90tdc(Integer n, Integer k, Integer l, const double d[], const Integer piv[], const double a[],
                    Integer tda, double v[], Integer tdv);
XEL_API void y90tec(Integer n, Integer k, Integer l, const double d[], const Integer piv[], const double a[],
                    Integer tda, double v[], Integer tdv, double w[], Integer tdw);

/* The largest element ('M'), the largest column sum ('1', 'O') or the Frobenius norm ('F', 'E'); any other letter
   gives the largest number. kind: 'G' all of a, 'U' and 'L' its upper or lower part, 'S', 'H' and 'Y', 'E' a
   symmetric matrix by its upper or lower triangle; any other gives 0. */
XEL_API double y90tgc(char norm, char kind, Integer m, Integer n, const double a[], Integer tda);

/* ---- Reports ----

   outfile: a file that is appended to, or NULL for standard output. One that can't be written ends the process. */

/* A line about routine number testno, or about a joint task of several. mode: 1 passed or failed, and whether there
   were warnings (nowarn is FALSE); 2 passed already, or can't be tested; 3 not tested as it has passed before; 4 and
   5 headings. A task's verdict lists its routines. */
XEL_API void y90hac(const char* outfile, Integer testno, const char* name, Boolean passed, Boolean nowarn,
                    Integer mode);
XEL_API void y90hcc(const char* outfile, Integer testno, const char* name, Boolean passed, Boolean nowarn, Integer mode,
                    const char* const routines[], Integer nroutines);

/* A heading. mode: 0 of the whole report; 1 summary; 2 the program has been tested already; 3 details; 4 single
   routines; 5 joint tasks. spare is not read. */
XEL_API void y90hbc(const char* outfile, const char* name, Integer spare, Integer mode);

/* The outcome of a test, and its title. kind: 'P' for a pathological case, 'F' for one of functionality. */
XEL_API void y90hdc(const char* outfile, Integer testno, char kind, Boolean passed, Boolean nowarn, const char* title);

/* ---- Printed data ---- */

/* A text; labelled a complex number, an integer, a real number, a text, a truth value. */
XEL_API void y90pac(const char* outfile, const char* text);
XEL_API void y90pfc(const char* outfile, const char* label, Complex z);
XEL_API void y90phc(const char* outfile, const char* label, Integer k);
XEL_API void y90pkc(const char* outfile, const char* label, double x);
XEL_API void y90pgc(const char* outfile, const char* label, const char* str);
XEL_API void y90pjc(const char* outfile, const char* label, Boolean b);

/* A vector with the indices of its elements, from 1. */
XEL_API void y90prc(const char* outfile, const char* title, const double x[], Integer n);
XEL_API void y90plc(const char* outfile, const char* title, const Complex x[], Integer n);
XEL_API void y90pnc(const char* outfile, const char* title, const Integer ix[], Integer n);
XEL_API void y90ptc(const char* outfile, const char* title, const Boolean bx[], Integer n);

/* Two vectors side by side. */
XEL_API void y90psc(const char* outfile, const char* title, const char* head1, const char* head2, const double x[],
                    const double y[], Integer n);
XEL_API void y90pmc(const char* outfile, const char* title, const char* head1, const char* head2, const Complex x[],
                    const Complex y[], Integer n);
XEL_API void y90ppc(const char* outfile, const char* title, const char* head1, const char* head2, const Integer ix[],
                    const Integer iy[], Integer n);
XEL_API void y90puc(const char* outfile, const char* title, const char* head1, const char* head2, const Boolean bx[],
                    const Boolean by[], Integer n);

/* A matrix, or two side by side. form: 'L' or 'U' for a triangle, also 'Y' and 'S' for those of real and integer
   symmetric matrices, 'E' and 'H' for Hermitian ones; any other letter for all of it. */
XEL_API void y90pdc(const char* outfile, char form, const char* title, const double a[], Integer tda, Integer m,
                    Integer n);
XEL_API void y90pbc(const char* outfile, char form, const char* title, const Complex a[], Integer tda, Integer m,
                    Integer n);
XEL_API void y90pvc(const char* outfile, char form, const char* title, Integer m, Integer n, const Integer ia[],
                    Integer tda);
XEL_API void y90pec(const char* outfile, char form, const char* title, const char* head1, const char* head2,
                    const double a[], Integer tda, const double b[], Integer tdb, Integer m, Integer n);
XEL_API void y90pcc(const char* outfile, char form, const char* title, const char* head1, const char* head2,
                    const Complex a[], Integer tda, const Complex b[], Integer tdb, Integer m, Integer n);
XEL_API void y90pwc(const char* outfile, char form, const char* title, const char* head1, const char* head2, Integer m,
                    Integer n, const Integer ia[], Integer tda, const Integer ib[], Integer tdb);

/* ---- Hooks ---- */

/* Do nothing. */
XEL_API void y90aac(void);
XEL_API void y90abc(void);

/* Set flag to 1; arg is not used. */
XEL_API void y90adc(const void* arg, Integer* flag);
XEL_API void y90aec(const void* arg, Integer* flag);

#ifdef __cplusplus
}
#endif

#endif
