/* How many patients a trial needs: two groups of n are compared by a t test at the 5 % level, and a treatment that
   moves the mean by so many standard deviations is to be recognised in nine trials of ten. */
#include <math.h>
#include <stdio.h>
#include <stdlib.h>
#include <xel.h>

static void check(const XelError* fail)
{
    if (fail->code == XE_NOERROR) return;
    fprintf(stderr, "%s\n", fail->message);
    exit(1);
}

/* The probability that the test notices the effect. */
static double power(int n, double effect)
{
    XelError fail = XEL_ERROR_INIT;
    const double df = 2.0 * n - 2.0, delta = effect * sqrt(0.5 * n);
    const double critical = g01fbc(Xel_TwoTailSignif, 0.05, df, &fail);
    check(&fail);
    const double not_above = g01gbc(critical, df, delta, 1e-10, 1000, &fail);
    check(&fail);
    return 1.0 - not_above;
}

int main(void)
{
    puts("Effect (standard deviations)   patients per group   power");
    for (double effect = 1.0; effect > 0.15; effect *= 0.7071) {
        int n = 2;
        while (power(n, effect) < 0.9) ++n;
        printf("%17.2f %23d %13.4f\n", effect, n, power(n, effect));
    }
    return 0;
}
