/* Discrete Fourier transforms (FFT): of one sequence, of many at once, in two dimensions; convolution and correlation;
   sine, cosine and quarter-wave transforms.

   The transform of z is Z(k) = (1 / sqrt n) sum over j = 0 .. n-1 of z(j) exp(-2 pi i j k / n), k = 0 .. n-1. It is
   inverted by conjugating, transforming and conjugating again. Complex sequences are two arrays, real parts x and
   imaginary parts y. Results replace the data, which every failure leaves as they were.

   Half-complex storage holds a sequence with z(n-k) = conj z(k), the transform of a real one, in n numbers: the real
   part of z(k) at position k, 0 <= k <= n/2, and its imaginary part at position n-k, 0 < k < n/2.

   Lengths whose prime factors are 2, 3 and 5 are the fastest. The functions for one sequence refuse lengths with a
   prime factor above 19; those for many take every length, also with a single row (m = 1). */
#ifndef XEL_C06_H
#define XEL_C06_H

#include "xel/types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- One sequence ---- */

/* The functions below need no more memory than their arguments when no more is to be had. They refuse n <= 1
   (XE_INT_ARG_LE), an n with a prime factor above 19 (XE_C06_FACTOR_GT: c06fpc takes any length) or with more than 20
   prime factors (XE_C06_TOO_MANY_FACTORS). */

/* Transforms a real sequence; its transform is left in half-complex storage. */
XEL_API void c06eac(Integer n, double x[], XelError* fail);
/* Transforms a sequence given in half-complex storage; its transform is real. With c06gbc before it, undoes c06eac. */
XEL_API void c06ebc(Integer n, double x[], XelError* fail);
/* Transforms a complex sequence. */
XEL_API void c06ecc(Integer n, double x[], double y[], XelError* fail);

/* The circular convolution z(j) = sum of x(l) y(j-l) (Xel_Convolution) or correlation z(j) = sum of x(l) y(j+l)
   (Xel_Correlation) of two real sequences, indices taken modulo n. x becomes z, and y the transform of z in
   half-complex storage; they are different arrays. Another job is XE_BAD_PARAM. To convolve sequences that aren't
   periodic, fill both up with zeros, to the sum of their lengths or more. For n, a digit followed by zeros, such as
   2000000, always suits; a power of two does up to 2^20. */
XEL_API void c06ekc(Xel_ConvolutionOperation job, Integer n, double x[], double y[], XelError* fail);

/* ---- Many sequences of one length ---- */

/* The m sequences are the rows of an m by n array. trig is the trigonometric table for n, 2 n numbers, which c06gzc
   makes once for any number of calls. m < 1 and n < 1 are refused (XE_INT_ARG_LT), and so is a table for another length
   (XE_C06_NOT_TRIG). Without memory for the work the code is XE_ALLOC_FAIL. */

/* Makes the table for length n >= 1. */
XEL_API void c06gzc(Integer n, double trig[], XelError* fail);

/* Transform each row as c06eac, c06ebc (c06gqc conjugates) and c06ecc do. */
XEL_API void c06fpc(Integer m, Integer n, double x[], const double trig[], XelError* fail);
XEL_API void c06fqc(Integer m, Integer n, double x[], const double trig[], XelError* fail);
XEL_API void c06frc(Integer m, Integer n, double x[], double y[], const double trig[], XelError* fail);

/* The two-dimensional transform of an m by n array: of every row, then of every column. trigm is the table for m, trign
   that for n. */
XEL_API void c06fuc(Integer m, Integer n, double x[], double y[], const double trigm[], const double trign[],
                    XelError* fail);

/* ---- Sine and cosine transforms of many sequences ---- */

/* Sine transform: rows hold x(1) .. x(n-1), so that they are n - 1 long; the result is
   sqrt(2/n) sum over j = 1 .. n-1 of x(j) sin(pi j k / n), k = 1 .. n-1. It is its own inverse. */
XEL_API void c06hac(Integer m, Integer n, double x[], const double trig[], XelError* fail);

/* Cosine transform: rows hold x(0) .. x(n), so that they are n + 1 long; the result is
   sqrt(2/n) [x(0)/2 + sum over j = 1 .. n-1 of x(j) cos(pi j k / n) + (-1)^k x(n)/2], k = 0 .. n. It is its own
   inverse. */
XEL_API void c06hbc(Integer m, Integer n, double x[], const double trig[], XelError* fail);

/* Quarter-wave sine transform of rows x(1) .. x(n). Xel_ForwardTransform:
   (1/sqrt n) [sum over j = 1 .. n-1 of x(j) sin(pi j (2k-1) / (2n)) + (-1)^(k-1) x(n)/2], k = 1 .. n.
   Xel_BackwardTransform undoes it: (2/sqrt n) sum over j = 1 .. n of x(j) sin(pi (2j-1) k / (2n)), k = 1 .. n.
   Another direct is XE_BAD_PARAM. */
XEL_API void c06hcc(Xel_TransformDirection direct, Integer m, Integer n, double x[], const double trig[],
                    XelError* fail);

/* Quarter-wave cosine transform of rows x(0) .. x(n-1). Xel_ForwardTransform:
   (1/sqrt n) [x(0)/2 + sum over j = 1 .. n-1 of x(j) cos(pi j (2k+1) / (2n))], k = 0 .. n-1.
   Xel_BackwardTransform undoes it: (2/sqrt n) sum over j = 0 .. n-1 of x(j) cos(pi (2j+1) k / (2n)), k = 0 .. n-1. */
XEL_API void c06hdc(Xel_TransformDirection direct, Integer m, Integer n, double x[], const double trig[],
                    XelError* fail);

/* ---- Conjugates ---- */

/* The functions that conjugate refuse m < 1 and n < 1 (XE_INT_ARG_LT). */

/* Conjugates one sequence in half-complex storage (c06gbc), or the m rows of x (c06gqc). */
XEL_API void c06gbc(Integer n, double x[], XelError* fail);
XEL_API void c06gqc(Integer m, Integer n, double x[], XelError* fail);
/* Conjugates a complex sequence with the imaginary parts y. */
XEL_API void c06gcc(Integer n, double y[], XelError* fail);
/* Unpacks the rows of x from half-complex storage to real parts u and imaginary parts v, m by n each. */
XEL_API void c06gsc(Integer m, Integer n, const double x[], double u[], double v[], XelError* fail);

#ifdef __cplusplus
}
#endif

#endif
