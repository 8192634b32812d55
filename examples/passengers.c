/* How many passengers will fly next year? Twelve years of monthly totals (thousands, 1949 to 1960) grow, and more in
   summer than in winter: the seasonal model is fitted to the first eleven years, checked, and asked for the last. */
#include <math.h>
#include <stdio.h>
#include <stdlib.h>
#include <xel.h>

enum { MONTHS = 144, SEASON = 12, KNOWN = MONTHS - SEASON, LAGS = 24 };

static const int passengers[MONTHS] = {
    112, 118, 132, 129, 121, 135, 148, 148, 136, 119, 104, 118, 115, 126, 141, 135, 125, 149, 170, 170, 158,
    133, 114, 140, 145, 150, 178, 163, 172, 178, 199, 199, 184, 162, 146, 166, 171, 180, 193, 181, 183, 218,
    230, 242, 209, 191, 172, 194, 196, 196, 236, 235, 229, 243, 264, 272, 237, 211, 180, 201, 204, 188, 235,
    227, 234, 264, 302, 293, 259, 229, 203, 229, 242, 233, 267, 269, 270, 315, 364, 347, 312, 274, 237, 278,
    284, 277, 317, 313, 318, 374, 413, 405, 355, 306, 271, 306, 315, 301, 356, 348, 355, 422, 465, 467, 404,
    347, 305, 336, 340, 318, 362, 348, 363, 435, 491, 505, 404, 359, 310, 337, 360, 342, 406, 396, 420, 472,
    548, 559, 463, 407, 362, 405, 417, 391, 419, 461, 472, 535, 622, 606, 508, 461, 390, 432};

static void stop_on_failure(const XelError* fail)
{
    if (fail->code == XE_NOERROR) return;
    fprintf(stderr, "%s\n", fail->message);
    exit(1);
}

int main(void)
{
    /* Percentages, not numbers, repeat themselves. */
    double series[MONTHS];
    for (int t = 0; t < MONTHS; ++t) series[t] = log(passengers[t]);

    /* One difference from month to month and one from year to year, each with a moving average; no constant. */
    const Xel_ArimaOrders model = {.d = 1, .q = 1, .bigd = 1, .bigq = 1, .s = SEASON};
    Xel_G13_Opt options;
    g13bxc(&options);
    options.cfixed = TRUE;
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    XelError fail = XEL_ERROR_INIT;
    double parameters[3] = {0.1, 0.1, 0.0}, deviations[3], squares, objective, freedom;
    g13bec(&model, 1, NULL, parameters, 3, KNOWN, series, 1, deviations, &squares, &objective, &freedom, &options,
           &fail);
    stop_on_failure(&fail);
    printf("theta %.2f (+- %.2f), seasonal %.2f (+- %.2f)\n", parameters[0], deviations[0], parameters[1],
           deviations[1]);

    double r[LAGS], errors[LAGS * LAGS], statistic, level;
    Integer degrees;
    g13asc(&model, options.lenres, options.res, LAGS, parameters, 2, r, errors, LAGS, &statistic, &degrees, &level,
           &fail);
    stop_on_failure(&fail);
    printf("The residuals look %s (p = %.2f).\n\n", level > 0.05 ? "independent" : "dependent", level);

    double expected[SEASON], spread[SEASON], variance;
    g13bjc(&model, 1, NULL, parameters, 3, KNOWN, SEASON, series, 1, &variance, NULL, 0, NULL, 0, 0, expected, spread,
           &options, &fail);
    stop_on_failure(&fail);
    printf("month  expected  (95 %% limits)  observed\n");
    for (int t = 0; t < SEASON; ++t)
        printf("%5d %9.0f   %4.0f to %4.0f %10d\n", t + 1, exp(expected[t]), exp(expected[t] - 1.96 * spread[t]),
               exp(expected[t] + 1.96 * spread[t]), passengers[KNOWN + t]);
    g13xzc(&options);
    return 0;
}
