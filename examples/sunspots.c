/* How long is the sun's cycle, and what comes next? The spectrum of two centuries of yearly sunspot numbers (Zurich,
   1750 to 1949) tells the first, and the best prediction from the nine years before, made step by step, the second. */
#include <math.h>
#include <stdio.h>
#include <stdlib.h>
#include <xel.h>

/* Estimates a spectrum from the first 200 values and prints the period at its highest point, then
   fits an autoregression to the same values and extends them by six. Both halves share series: the
   zeros behind the data pad the spectrum first and are overwritten by forecasts later, so the
   spectrum has to come first. */
enum { YEARS = 200, ORDER = 9, AHEAD = 6, PADDED = 600 };

static const int spots[YEARS +
                       AHEAD] = {83,  48,  48,  31,  12, 10,  10, 32,  48,  54, 63,  86,  61,  45,  36,  21,  11,  38,
                                 70,  106, 101, 82,  66, 35,  31, 7,   20,  92, 154, 126, 85,  68,  38,  23,  10,  24,
                                 83,  132, 131, 118, 90, 67,  60, 47,  41,  21, 16,  6,   4,   7,   14,  34,  45,  43,
                                 48,  42,  28,  10,  8,  2,   0,  1,   5,   12, 14,  35,  46,  41,  30,  24,  16,  7,
                                 4,   2,   8,   17,  36, 50,  64, 67,  71,  48, 28,  8,   13,  57,  122, 138, 103, 86,
                                 65,  37,  24,  11,  15, 40,  62, 98,  125, 96, 67,  64,  54,  39,  21,  7,   4,   23,
                                 55,  94,  96,  77,  59, 44,  47, 30,  16,  7,  38,  74,  139, 111, 102, 66,  45,  17,
                                 11,  12,  3,   6,   32, 54,  60, 64,  64,  52, 25,  13,  7,   6,   7,   36,  73,  85,
                                 78,  64,  42,  26,  27, 12,  10, 3,   5,   24, 42,  64,  54,  62,  48,  44,  19,  6,
                                 4,   1,   10,  47,  57, 104, 81, 64,  38,  26, 14,  6,   17,  44,  64,  69,  78,  65,
                                 36,  21,  11,  6,   9,  36,  80, 114, 110, 89, 68,  48,  31,  16,  10,  33,  93,  152,
                                 136, 135, 84,  69,  32, 14,  4,  38}; /* 1950 to 1955: to compare with */

static void stop_on_failure(const XelError* fail)
{
    /* Warnings end the program too, since any code but XE_NOERROR does. */
    if (fail->code == XE_NOERROR) return;
    fprintf(stderr, "%s\n", fail->message);
    exit(1);
}

int main(void)
{
    double series[PADDED] = {0.0};
    for (int t = 0; t < YEARS; ++t) series[t] = spots[t];

    XelError fail = XEL_ERROR_INIT;
    double *spectrum, stats[4];
    Integer count;
    g13cbc(YEARS, Xel_Mean, 0.1, 40, 0.5, PADDED, PADDED, Xel_Unlogged, series, &spectrum, &count, stats, &fail);
    stop_on_failure(&fail);
    int peak = 1;
    /* Ordinate k stands for k cycles in 600 years: k = 54 gives 11.1 years, k = 55 gives 10.9. k =
       0 is left out, as it has no period and would make the division below one by zero. */
    for (int k = 1; k < count; ++k)
        if (spectrum[k] > spectrum[peak]) peak = k;
    printf("The strongest cycle takes %.1f years.\n\n", (double)PADDED / peak);
    void* block = spectrum;
    x04bdc(&block);

    double mean, variance, statistic, r[ORDER], partial[ORDER], unexplained[ORDER], weights[ORDER];
    Integer order;
    g13abc(series, YEARS, ORDER, &mean, &variance, r, &statistic, &fail);
    stop_on_failure(&fail);
    g13acc(r, ORDER, ORDER, partial, unexplained, weights, &order, &fail);
    stop_on_failure(&fail);

    /* The last element is the share of the variance left over with all nine terms; twice the root
       of that variance is the margin. It holds for one step only, as later ones build on
       forecasts. */
    printf("year  expected  observed   (one year ahead: within %.0f)\n", 2.0 * sqrt(unexplained[ORDER - 1] * variance));
    for (int t = YEARS; t < YEARS + AHEAD; ++t) {
        series[t] = mean;
        /* For t = 201, k = 1 already reads the forecast in series[200], and k = 2 to 9 read
           observations. */
        for (int k = 1; k <= ORDER; ++k) series[t] += weights[k - 1] * (series[t - k] - mean);
        printf("%d %9.0f %9d\n", 1750 + t, series[t], spots[t]);
    }
    return 0;
}
