/* Which way to work is faster? Now and then there is a jam, which a mean doesn't forget; ranks do. */
#include <stdio.h>
#include <xel.h>

/* Compares two samples twice, by a t test on their means and by a rank test on the times
   themselves, and prints the probability from each. */
enum { BRIDGE = 12, TUNNEL = 11 };

int main(void)
{
    /* Minutes. */
    const double bridge[BRIDGE] = {24, 26, 23, 25, 27, 24, 22, 25, 23, 71, 26, 24};
    const double tunnel[TUNNEL] = {28, 27, 29, 31, 28, 26, 30, 27, 29, 28, 32};

    Integer counted;
    double mean[2], deviation[2], skewness, kurtosis, least, largest, weight;
    g01aac(BRIDGE, bridge, NULL, &counted, &mean[0], &deviation[0], &skewness, &kurtosis, &least, &largest, &weight,
           NULL);
    g01aac(TUNNEL, tunnel, NULL, &counted, &mean[1], &deviation[1], &skewness, &kurtosis, &least, &largest, &weight,
           NULL);
    double t, df, p, low, high;
    /* The single 71 lifts the bridge's mean from 24.5 to 28.3, close to the tunnel's 28.6, and
       swells its deviation, so equal variances aren't assumed. */
    g07cac(Xel_TwoTail, Xel_PopVarNotEqual, BRIDGE, TUNNEL, mean[0], mean[1], deviation[0], deviation[1], 0.95, &t, &df,
           &p, &low, &high, NULL);
    printf("By the bridge it takes %.1f minutes, through the tunnel %.1f.\n", mean[0], mean[1]);
    printf("Means as different as that come by chance with a probability of %.2f.\n", p);

    double slower, z;
    /* Ties count half: 71 exceeds all 11 tunnel times, 27 adds 2 and each 26 adds 0.5, which makes
       14 of 132. This overwrites p, so the earlier one is printed first. */
    g08amc(BRIDGE, bridge, TUNNEL, tunnel, Xel_TwoTail, Xel_CompProbExact, &slower, &z, &p, NULL);
    printf("But of %d pairs of days the bridge was slower in only %g, and that has a probability of %.4f.\n",
           BRIDGE * TUNNEL, slower, p);
    return 0;
}
