/* How much timber is in a tree that still stands? 31 black cherries were measured, felled and measured again (Meyer,
   Forest Mensuration, 1953). A regression of the logarithms tells the volume of another one from its diameter and
   height, with limits that hold it with a probability of 95 %. */
#include <math.h>
#include <stdio.h>
#include <xel.h>

enum { TREES = 31, TERMS = 3 };

static const double inches[TREES] = {8.3,  8.6,  8.8,  10.5, 10.7, 10.8, 11.0, 11.0, 11.1, 11.2, 11.3,
                                     11.4, 11.4, 11.7, 12.0, 12.9, 12.9, 13.3, 13.7, 13.8, 14.0, 14.2,
                                     14.5, 16.0, 16.3, 17.3, 17.5, 17.9, 18.0, 18.0, 20.6};
static const double feet[TREES] = {70, 65, 63, 72, 81, 83, 66, 75, 80, 75, 79, 76, 76, 69, 75, 74,
                                   85, 86, 71, 64, 78, 80, 74, 72, 77, 81, 82, 80, 80, 80, 87};
static const double cubic_feet[TREES] = {10.3, 10.3, 10.2, 16.4, 18.8, 19.7, 15.6, 18.2, 22.6, 19.9, 24.2,
                                         21.0, 21.4, 21.3, 19.1, 22.2, 33.8, 27.4, 25.7, 24.9, 34.5, 31.7,
                                         36.3, 38.3, 42.6, 55.4, 55.7, 58.3, 51.5, 51.0, 77.0};

int main(void)
{
    XelError fail = XEL_ERROR_INIT;
    const Integer selected[] = {1, 1};
    double x[TREES][2], y[TREES], rss, df, b[TERMS], se[TERMS], cov[TERMS * (TERMS + 1) / 2], res[TREES], h[TREES];
    double q[TREES * (TERMS + 1)], p[TERMS * (TERMS + 2)], work[TERMS * TERMS + 5 * (TERMS - 1)];
    Boolean svd;
    Integer rank;
    for (int i = 0; i < TREES; ++i) {
        x[i][0] = log(inches[i]);
        x[i][1] = log(feet[i]);
        y[i] = log(cubic_feet[i]);
    }
    g02dac(Xel_MeanInclude, TREES, &x[0][0], 2, 2, selected, TERMS, y, NULL, &rss, &df, b, se, cov, res, h, q,
           TERMS + 1, &svd, &rank, p, 1e-12, work, &fail);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }
    printf("The volume grows as diameter^%.2f height^%.2f (+- %.2f and %.2f)\n", b[1], b[2], se[1], se[2]);

    puts("inches   feet   cubic feet");
    for (int size = 0; size < 3; ++size) {
        const double diameter = 10.0 + 4.0 * size, height = 70.0 + 5.0 * size;
        const double term[TERMS] = {1.0, log(diameter), log(height)};
        /* The errors of the estimates, and how trees differ. cov holds the upper triangle, column by column. */
        double volume = 0.0, variance = rss / df;
        for (int j = 0; j < TERMS; ++j) {
            volume += b[j] * term[j];
            for (int i = 0; i <= j; ++i) variance += (i < j ? 2.0 : 1.0) * cov[j * (j + 1) / 2 + i] * term[i] * term[j];
        }
        const double reach = g01fbc(Xel_TwoTailConfid, 0.95, df, NULL) * sqrt(variance);
        printf("%6.0f %6.0f %12.1f (%.1f to %.1f)\n", diameter, height, exp(volume), exp(volume - reach),
               exp(volume + reach));
    }
    return 0;
}
