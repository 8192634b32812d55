/* The dose of a poison that kills half of the insects, and nine tenths of them: eight groups of beetles were exposed to
   gas of different strength (Bliss, 1935). A logistic curve is fitted to the shares that died, and each dose gets
   limits that hold it with a probability of 95 %. */
#include <math.h>
#include <stdio.h>
#include <xel.h>

enum { groups = 8 };
static const double log_dose[groups] = {1.6907, 1.7242, 1.7552, 1.7842, 1.8113, 1.8369, 1.8610, 1.8839};
static const double exposed[groups] = {59, 60, 62, 56, 63, 59, 62, 60};
static const double killed[groups] = {6, 13, 18, 28, 52, 53, 61, 60};

int main(void)
{
    XelError fail = XEL_ERROR_INIT;
    const Integer selected[] = {1};
    double deviance, df, b[2], se[2], cov[3], v[groups * 8];
    Integer rank;
    g02gbc(Xel_Logistic, Xel_MeanInclude, groups, log_dose, 1, 1, selected, 2, killed, exposed, NULL, NULL, &deviance,
           &df, b, &rank, se, cov, v, 8, 1e-10, 50, 0, NULL, 1e-10, &fail);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }

    puts("mg/l   exposed   killed   expected");
    for (int i = 0; i < groups; ++i)
        printf("%4.1f %9.0f %8.0f %10.1f\n", pow(10.0, log_dose[i]), exposed[i], killed[i], v[8 * i + 1]);
    printf("Deviance %.2f with %.0f degrees of freedom: chance exceeds it with a probability of %.2f\n\n", deviance, df,
           g01ecc(Xel_UpperTail, deviance, df, NULL));

    for (int share = 50; share <= 90; share += 40) {
        /* Where the curve b[0] + b[1] x reaches the share, and how the errors of both carry over to that x. */
        const double x = (log(share / (100.0 - share)) - b[0]) / b[1];
        const double error = sqrt(cov[0] + 2.0 * x * cov[1] + x * x * cov[2]) / fabs(b[1]);
        const double reach = g01fac(Xel_TwoTailConfid, 0.95, NULL) * error;
        printf("%d %% die at %.1f mg/l (%.1f to %.1f)\n", share, pow(10.0, x), pow(10.0, x - reach),
               pow(10.0, x + reach));
    }
    return 0;
}
