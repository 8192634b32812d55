/* A cup of tea cools. How warm is the room, and how fast does the cup lose its heat? Fits Newton's law of cooling to
   thermometer readings, with the uncertainty of each answer. */
#include <math.h>
#include <stdio.h>
#include <xel.h>

enum { READINGS = 10, PARAMETERS = 3 };

static const double minutes[READINGS] = {0, 3, 6, 10, 15, 20, 30, 40, 60, 90};
static const double degrees[READINGS] = {86.2, 78.1, 71.0, 62.9, 54.8, 48.5, 38.9, 33.1, 26.3, 22.6};

/* The room, the warmth of the tea above it at the start, and the rate per minute. */
static void misfit(Integer m, Integer n, const double x[], double f[], double fjac[], Integer tdfjac, Xel_Comm* comm)
{
    (void)n;
    for (Integer i = 0; i < m; ++i) {
        const double left = exp(-x[2] * minutes[i]);
        if (comm->flag != 1) f[i] = x[0] + x[1] * left - degrees[i];
        if (comm->flag == 0) continue;
        fjac[i * tdfjac] = 1.0;
        fjac[i * tdfjac + 1] = left;
        fjac[i * tdfjac + 2] = -minutes[i] * x[1] * left;
    }
}

int main(void)
{
    double x[PARAMETERS] = {15.0, 60.0, 0.1}, variance[PARAMETERS], sum, f[READINGS], fjac[READINGS * PARAMETERS];
    Xel_Optim_Options options;
    XelError fail = XEL_ERROR_INIT;

    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    e04gbc(READINGS, PARAMETERS, misfit, x, &sum, f, fjac, PARAMETERS, &options, NULL, &fail);
    if (fail.code == XE_NOERROR) e04ycc(0, READINGS, PARAMETERS, sum, variance, &options, &fail);
    e04xzc(&options, "all", NULL);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }
    printf("The room has %.1f +- %.1f degrees.\n", x[0], sqrt(variance[0]));
    printf("Half of the warmth above that is gone after %.1f +- %.1f minutes.\n", log(2.0) / x[2],
           log(2.0) / (x[2] * x[2]) * sqrt(variance[2]));
    return 0;
}
