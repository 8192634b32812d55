/* The workers under the Fourier transforms. They check nothing. Nothing here multiplies a result by 1 / sqrt n, except
   the kernels c06frx, c06fpx and c06fqx. */
#ifndef XEL_INTERNAL_C06_H
#define XEL_INTERNAL_C06_H

#include "xel/c06.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- One sequence in place, without further memory ---- */

/* Splits n >= 2 into prime factors, at most maxprime (19) and at most 20 of them, and writes three lists of up to 20
   factors and an ending 0. pass_factors: the radices of the passes, with runs of 2 merged up to maxradix (8) and a 1
   for each place so freed. perm_factors, *square_root_part and free_factors: for the reordering. Stores 0,
   XE_C06_FACTOR_GT or XE_C06_TOO_MANY_FACTORS in fail->code; reports nothing. */
XEL_API void c06eaz(Integer n, Integer maxprime, Integer maxradix, Integer pass_factors[21], Integer perm_factors[21],
                    Integer* square_root_part, Integer free_factors[21], XelError* fail);

/* Reorder x (c06eay), or x and y alike (c06ecy), between the natural order and the one that the passes use. c06eax and
   c06ecx are the first phase: the reversal of the digits to the bases perm_factors. */
XEL_API void c06eay(double x[], Integer n, const Integer perm_factors[], Integer square_root_part,
                    const Integer free_factors[]);
XEL_API void c06ecy(double x[], double y[], Integer n, const Integer perm_factors[], Integer square_root_part,
                    const Integer free_factors[]);
XEL_API void c06eax(double x[], Integer n, const Integer perm_factors[]);
XEL_API void c06ecx(double x[], double y[], Integer n, const Integer perm_factors[]);

/* All passes: complex, before the reordering; real, after it; Hermitian, before it. */
XEL_API void c06ecw(double x[], double y[], Integer n, const Integer pass_factors[]);
XEL_API void c06eaw(double x[], Integer n, const Integer pass_factors[]);
XEL_API void c06ebw(double x[], Integer n, const Integer pass_factors[]);

/* One pass with span m, on blocks of radix times m elements: of radix f, an odd prime up to 19 (last letter q), and of
   radix 2, 3, 4, 5 and 8 (v, u, t, s, r). These take for each further slot q of a block a view that starts at element
   q m, and its length; both follow from the first and are not read. */
XEL_API void c06ecq(double x[], double y[], Integer n, Integer m, Integer f);
XEL_API void c06ecv(double x[], double y[], Integer n, double x1[], double y1[], Integer n1, Integer m);
XEL_API void c06ecu(double x[], double y[], Integer n, double x1[], double y1[], Integer n1, double x2[], double y2[],
                    Integer n2, Integer m);
XEL_API void c06ect(double x[], double y[], Integer n, double x1[], double y1[], Integer n1, double x2[], double y2[],
                    Integer n2, double x3[], double y3[], Integer n3, Integer m);
XEL_API void c06ecs(double x[], double y[], Integer n, double x1[], double y1[], Integer n1, double x2[], double y2[],
                    Integer n2, double x3[], double y3[], Integer n3, double x4[], double y4[], Integer n4, Integer m);
XEL_API void c06ecr(double x[], double y[], Integer n, double x1[], double y1[], Integer n1, double x2[], double y2[],
                    Integer n2, double x3[], double y3[], Integer n3, double x4[], double y4[], Integer n4, double x5[],
                    double y5[], Integer n5, double x6[], double y6[], Integer n6, double x7[], double y7[], Integer n7,
                    Integer m);

XEL_API void c06eaq(double x[], Integer n, Integer m, Integer f);
XEL_API void c06eav(double x[], Integer n, double x1[], Integer n1, Integer m);
XEL_API void c06eau(double x[], Integer n, double x1[], Integer n1, double x2[], Integer n2, Integer m);
XEL_API void c06eat(double x[], Integer n, double x1[], Integer n1, double x2[], Integer n2, double x3[], Integer n3,
                    Integer m);
XEL_API void c06eas(double x[], Integer n, double x1[], Integer n1, double x2[], Integer n2, double x3[], Integer n3,
                    double x4[], Integer n4, Integer m);
XEL_API void c06ear(double x[], Integer n, double x1[], Integer n1, double x2[], Integer n2, double x3[], Integer n3,
                    double x4[], Integer n4, double x5[], Integer n5, double x6[], Integer n6, double x7[], Integer n7,
                    Integer m);

XEL_API void c06ebq(double x[], Integer n, Integer m, Integer f);
XEL_API void c06ebv(double x[], Integer n, double x1[], Integer n1, Integer m);
XEL_API void c06ebu(double x[], Integer n, double x1[], Integer n1, double x2[], Integer n2, Integer m);
XEL_API void c06ebt(double x[], Integer n, double x1[], Integer n1, double x2[], Integer n2, double x3[], Integer n3,
                    Integer m);
XEL_API void c06ebs(double x[], Integer n, double x1[], Integer n1, double x2[], Integer n2, double x3[], Integer n3,
                    double x4[], Integer n4, Integer m);
XEL_API void c06ebr(double x[], Integer n, double x1[], Integer n1, double x2[], Integer n2, double x3[], Integer n3,
                    double x4[], Integer n4, double x5[], Integer n5, double x6[], Integer n6, double x7[], Integer n7,
                    Integer m);

/* ---- Many sequences with a trigonometric table ---- */

/* The radices of the table for n >= 1: 6, 4, 2, then odd primes in increasing order; for n = 1 a single 1. */
XEL_API void c06fpz(Integer n, Integer* nf, Integer fac[30]);

/* Transform the m rows of length n as c06frc, c06fpc and c06fqc do. fac, nf and trig belong to n. *failword becomes 73
   (XE_ALLOC_FAIL), and the data stay, when there is no memory; otherwise it is left alone. */
XEL_API void c06frx(double x[], double y[], Integer m, Integer n, const Integer fac[], Integer nf, const double trig[],
                    Integer* failword);
XEL_API void c06fpx(double x[], Integer m, Integer n, const Integer fac[], Integer nf, const double trig[],
                    Integer* failword);
XEL_API void c06fqx(double x[], Integer m, Integer n, const Integer fac[], Integer nf, const double trig[],
                    Integer* failword);

/* Halves the element 0 of each row and, for an even n, the element n/2: the form in which the Hermitian passes take and
   leave their sequences. */
XEL_API void c06fqq(double x[], Integer m, Integer n);

/* One pass of radix 2, 3, 4, 5, 6 (last letter w, v, u, t, s) or p, a prime above 6 (r), from one array to another,
   which must not overlap. Slot s is the `lanes` neighbours from position s * lanes on. l is the number of twiddle
   factors, wr and wi the block of the pass in the two halves of the table. Complex: slots q l + i, q = 0 .. p-1, are
   transformed and multiplied by their twiddle factors to slots i p + j. */
XEL_API void c06frw(const double xr[], const double xi[], double yr[], double yi[], Integer lanes, Integer l,
                    const double wr[], const double wi[]);
XEL_API void c06frv(const double xr[], const double xi[], double yr[], double yi[], Integer lanes, Integer l,
                    const double wr[], const double wi[]);
XEL_API void c06fru(const double xr[], const double xi[], double yr[], double yi[], Integer lanes, Integer l,
                    const double wr[], const double wi[]);
XEL_API void c06frt(const double xr[], const double xi[], double yr[], double yi[], Integer lanes, Integer l,
                    const double wr[], const double wi[]);
XEL_API void c06frs(const double xr[], const double xi[], double yr[], double yi[], Integer lanes, Integer l,
                    const double wr[], const double wi[]);
XEL_API void c06frr(const double xr[], const double xi[], double yr[], double yi[], Integer lanes, Integer p, Integer l,
                    const double wr[], const double wi[]);

/* Real: p transforms of length l in half-complex storage, the j-th in slots i p + j, become one of length p l. */
XEL_API void c06fpw(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[]);
XEL_API void c06fpv(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[]);
XEL_API void c06fpu(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[]);
XEL_API void c06fpt(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[]);
XEL_API void c06fps(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[]);
XEL_API void c06fpr(const double x[], double y[], Integer lanes, Integer p, Integer l, const double wr[],
                    const double wi[]);

/* Hermitian: one sequence of length p l becomes p of length l, the j-th in slots i p + j; all in half-complex storage
   with the halves of c06fqq. */
XEL_API void c06fqw(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[]);
XEL_API void c06fqv(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[]);
XEL_API void c06fqu(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[]);
XEL_API void c06fqt(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[]);
XEL_API void c06fqs(const double x[], double y[], Integer lanes, Integer l, const double wr[], const double wi[]);
XEL_API void c06fqr(const double x[], double y[], Integer lanes, Integer p, Integer l, const double wr[],
                    const double wi[]);

/* Copies the m by n array (ar, ai), transposed, to the n by m array (br, bi). */
XEL_API void c06fuz(const double ar[], const double ai[], double br[], double bi[], Integer m, Integer n);

#ifdef __cplusplus
}
#endif

#endif
