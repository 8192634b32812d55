/* From what angle must a pendulum of one metre be released to take 2.2 seconds for a full swing? The period comes from
   an elliptic integral, the angle from a search for the zero, and an integration along the swing proves it. */
#include <math.h>
#include <stdio.h>
#include <xel.h>

static const double gravity = 9.80665, length = 1.0, wanted = 2.2;

static double period(double angle)
{
    const double half_chord = sin(angle / 2.0);
    return 4.0 * sqrt(length / gravity) * s21bbc(0.0, 1.0 - half_chord * half_chord, 1.0, NULL);
}

static double excess(double angle) { return period(angle) - wanted; }

/* Seconds per radian at the distance x from the turning point, where the pendulum is slow and this is infinite. */
static double release;
static double slowness(double x)
{
    const double drop = 2.0 * sin(release - x / 2.0) * sin(x / 2.0); /* cos(release - x) - cos(release) */
    return 1.0 / sqrt(2.0 * gravity / length * drop);
}

int main(void)
{
    XelError fail = XEL_ERROR_INIT;

    c05adc(0.01, 3.0, &release, excess, 1e-12, 0.0, &fail);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }

    double quarter, error;
    Xel_Quad_Progress progress;
    /* The accuracy is relative alone, since the integral can't be 0. */
    d01ajc(slowness, 0.0, release, 0.0, 1e-10, 200, &quarter, &error, &progress, &fail);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }
    x04bdc((void**)&progress.sub_int_beg_pts);
    x04bdc((void**)&progress.sub_int_end_pts);
    x04bdc((void**)&progress.sub_int_result);
    x04bdc((void**)&progress.sub_int_error);

    puts("A pendulum of one metre that takes 2.2 seconds for a full swing");
    printf("  release it at        %.6f degrees\n", release * 180.0 / acos(-1.0));
    printf("  period, integrated   %.10f s, within %.0e, from %ld evaluations\n", 4.0 * quarter, 4.0 * error,
           (long)progress.fun_count);
    return 0;
}
