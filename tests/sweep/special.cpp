/*
 * Offers the sweep sound calls of the special functions, from elementary ones to Bessel functions
 * and elliptic integrals. One block covers all their headers, since most lines need no more than a
 * number inside the function's domain.
 */
#include "sweep/sweep.hpp"
#include "xel.h"

SWEEP("s01", "s07", "s10", "s11", "s13", "s14", "s15", "s17", "s18", "s19", "s20", "s21", "s22")
{
    CALL(s01bac, 0.3);
    CALL(s07aac, 0.3);
    CALL(s10aac, 0.3);
    CALL(s10abc, 0.3);
    CALL(s10acc, 0.3);
    CALL(s11aac, 0.3);
    CALL(s11abc, 0.3);
    // The inverse hyperbolic cosine is real only from 1 upwards, hence 1.3 and not 0.3.
    CALL(s11acc, 1.3);
    CALL(s13aac, 0.3);
    CALL(s13acc, 0.3);
    CALL(s13adc, 0.3);

    CALL(s14aac, 3.3);
    CALL(s14abc, 3.3);
    CALL(s14aec, 3.3, 2);
    CALL(s14afc, Complex{1.3, 0.7}, 2);
    CALL(s14bac, 2.3, 1.7, 1e-10, out(), out());
    CALL(s15abc, 0.3);
    CALL(s15acc, 0.3);
    CALL(s15adc, 0.3);
    CALL(s15aec, 0.3);

    CALL(s17acc, 1.3);
    CALL(s17adc, 1.3);
    CALL(s17aec, 1.3);
    CALL(s17afc, 1.3);
    CALL(s17agc, 1.3);
    CALL(s17ahc, 1.3);
    CALL(s17ajc, 1.3);
    CALL(s17akc, 1.3);
    CALL(s17alc, 1.5, extent(4), 1, 1e-8, out(4));
    CALL(s18acc, 1.3);
    CALL(s18adc, 1.3);
    CALL(s18aec, 1.3);
    CALL(s18afc, 1.3);
    CALL(s18ccc, 1.3);
    CALL(s18cdc, 1.3);
    CALL(s18cec, 1.3);
    CALL(s18cfc, 1.3);
    CALL(s18ecc, 1.3, 3);
    CALL(s18edc, 1.3, 3);
    CALL(s18eec, 1.3, 3);
    CALL(s18efc, 1.3, 3);
    // The orders start at 1/3 and go up by 1 four times, which gives 4 + 1 = 5 results.
    CALL(s18egc, 1.3, 1, 3, 4, out(5));
    CALL(s18ehc, 1.3, 1, 3, 4, out(5));
    CALL(s18ejc, 1.3, 0.5, 4, out(5));
    CALL(s18ekc, 1.3, 0.5, 4, out(5));
    CALL(s19aac, 1.3);
    CALL(s19abc, 1.3);
    CALL(s19acc, 1.3);
    CALL(s19adc, 1.3);
    CALL(s20acc, 1.3);
    CALL(s20adc, 1.3);

    CALL(s21bac, 1.3, 0.7);
    CALL(s21bbc, 1.3, 0.7, 2.1);
    CALL(s21bcc, 1.3, 0.7, 2.1);
    CALL(s21bdc, 1.3, 0.7, 2.1, 0.4);
    CALL(s21cbc, Complex{0.3, 0.7}, 0.4, out(), out(), out());
    CALL(s21ccc, 3, 0.3, 0.4);
    CALL(s21dac, Complex{1.3, 0.7}, 0.4, 1.2, 0.6);
    // Degrees 0 to 5 make six results.
    CALL(s22aac, 1, 0.3, 2, 5, out(6));
}
