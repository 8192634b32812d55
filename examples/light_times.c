/* In 1882 Newcomb timed light over 7.4 kilometres, 66 times. Two readings are far off: what is the time in spite of
   them? Mean, trimmed mean and a robust estimate are compared with today's value, and a test tells how normal the
   readings are with and without the two. */
#include <stdio.h>
#include <xel.h>

enum { count = 66, outliers = 2 };

/* Billionths of a second above 24,800. */
static const double readings[count] = {28, 26, 33, 24, 34, -44, 27, 16, 40, -2, 29, 22, 24, 21, 25, 30, 23,
                                       29, 31, 19, 24, 20, 36,  32, 36, 28, 25, 21, 28, 29, 37, 25, 28, 26,
                                       30, 32, 36, 26, 30, 22,  36, 23, 27, 27, 28, 27, 31, 27, 26, 33, 26,
                                       32, 32, 24, 39, 28, 24,  25, 32, 25, 29, 27, 28, 29, 16, 23};

int main(void)
{
    XelError fail = XEL_ERROR_INIT;
    const double today = 33.0;

    Integer valid, trimmed_away, steps;
    double mean, deviation, skewness, kurtosis, least, largest, weight;
    g01aac(count, readings, NULL, &valid, &mean, &deviation, &skewness, &kurtosis, &least, &largest, &weight, &fail);

    double trimmed, winsorized, variance, winsorized_variance, sorted[count];
    if (fail.code == XE_NOERROR)
        g07ddc(count, readings, 0.1, &trimmed, &winsorized, &variance, &winsorized_variance, &trimmed_away, sorted,
               &fail);

    double location = 0.0, scale = 0.0, residuals[count];
    if (fail.code == XE_NOERROR)
        g07dbc(Xel_SigmaSimul, count, readings, Xel_HuberFun, 1.5, 0.0, 0.0, 0.0, 1.5, &location, &scale, 100, 1e-6,
               residuals, &steps, sorted, &fail);

    /* The two outliers are the smallest readings. */
    double coefficients[count], w, p_all = 0.0, p_most = 0.0;
    if (fail.code == XE_NOERROR) g01ddc(count, sorted, TRUE, coefficients, &w, &p_all, &fail);
    if (fail.code == XE_NOERROR) g01ddc(count - outliers, sorted + outliers, TRUE, coefficients, &w, &p_most, &fail);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }
    printf("mean             %5.2f, standard deviation %5.2f\n", mean, deviation);
    printf("trimmed mean     %5.2f\n", trimmed);
    printf("robust estimate  %5.2f, standard deviation %5.2f\n", location, scale);
    printf("today's value    %5.2f\n", today);
    printf("Normal readings would look as odd with probability %.4f, without the two outliers %.4f.\n", p_all, p_most);
    return 0;
}
