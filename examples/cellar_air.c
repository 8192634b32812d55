/* How much radon is in the air of a cellar? A flask of it counts alpha particles: one from each radon nucleus that
   decays, and two more from what that turns into, one after the other. Some of these nuclei live for half an hour,
   others for a ten-thousandth of a second, which makes the equations stiff. From when on are there three particles for
   each decay? */
#include <math.h>
#include <stdio.h>
#include <xel.h>

enum { radon, polonium_218, lead, bismuth, polonium_214, NUCLEI };
static const double half_life[NUCLEI] = {3.8235 * 1440.0, 3.10, 26.8, 19.9, 164.3e-6 / 60.0}; /* in minutes */

/* y: how many nuclei of each kind decay in a minute, for each of radon at the start. */
static void decay(Integer n, double t, const double y[], double yp[], Xel_Comm* comm)
{
    (void)t, (void)comm;
    for (int k = 0; k < n; ++k) yp[k] = log(2.0) / half_life[k] * ((k > 0 ? y[k - 1] : 0.0) - y[k]);
}

static double particles(const double y[]) { return (y[radon] + y[polonium_218] + y[polonium_214]) / y[radon]; }

static void print(Integer n, double* t, const double y[], Xel_Comm* comm)
{
    (void)n, (void)comm;
    printf("  after %3.0f minutes  %.2f\n", *t, particles(y));
    *t += 30.0;
}

static double missing(Integer n, double t, const double y[], Xel_Comm* comm)
{
    (void)n, (void)t, (void)comm;
    return 3.0 - particles(y);
}

int main(void)
{
    XelError fail = XEL_ERROR_INIT;
    double t = 0.0, y[NUCLEI] = {1.0};

    puts("Alpha particles for each radon nucleus that decays: divide the count by this");
    d02ejc(NUCLEI, decay, NULL, &t, y, 1440.0, 1e-7, Xel_Relative, print, missing, NULL, &fail);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }
    printf("  after %3.0f minutes  3, and hardly more later on\n", t);
    return 0;
}
