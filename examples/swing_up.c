/* How does a motor too weak to lift a pendulum swing it upright with the least effort? Angle and speed at a thousand
   moments are variables, tied together by the equation of motion: angle'' = torque - sin(angle). The torque changes ten
   times. */
#include <math.h>
#include <stdio.h>
#include <xel.h>

enum { STEPS = 1000, MOMENTS = STEPS + 1, TORQUES = 10, N = 2 * MOMENTS + TORQUES, ROWS = 2 * STEPS };

static const double h = 10.0 / STEPS, strongest = 0.5;

/* The angles come first, then the torques, then the speeds. */
static void effort(Integer n, const double x[], double* e, double g[], Xel_Comm* comm)
{
    *e = 0.0;
    for (int j = 0; j < n; ++j) {
        const double torque = j < MOMENTS ? 0.0 : x[j];
        *e += torque * torque * 10.0 / TORQUES;
        if (comm->flag == 2) g[j] = 2.0 * torque * 10.0 / TORQUES;
    }
}

/* What gravity does from each moment to the next. Every angle but the first and the last concerns two rows. */
static void gravity(Integer rows, Integer n, Integer elements, const double angle[], double change[],
                    double derivative[], Xel_Comm* comm)
{
    (void)elements;
    for (int k = 0; k < rows; ++k) change[k] = -0.5 * h * (sin(angle[k]) + sin(angle[k + 1]));
    for (int j = 0, e = 0; comm->flag == 2 && j < n; ++j)
        for (int k = j - 1; k <= j; ++k)
            if (k >= 0 && k < rows) derivative[e++] = -0.5 * h * cos(angle[j]);
}

static double a[8 * MOMENTS + STEPS], lower[N + ROWS], upper[N + ROWS], x[N + ROWS];
static Integer row[8 * MOMENTS + STEPS], start[N + 1];

int main(void)
{
    Integer elements = 0;
    const double pi = acos(-1.0);
    for (int j = 0; j < N; ++j) {
        const int torque = j - MOMENTS, speed = torque - TORQUES;
        start[j] = elements;
        lower[j] = -1e20;
        upper[j] = 1e20;
        if (torque >= 0 && speed < 0) {
            lower[j] = -strongest;
            upper[j] = strongest;
            for (int k = torque * STEPS / TORQUES; k < (torque + 1) * STEPS / TORQUES; ++k)
                a[elements] = h, row[elements++] = k + 1;
            continue;
        }
        /* speed + gravity + torque = next speed, then angle + speed = next angle */
        const int moment = torque < 0 ? j : speed;
        for (int part = 0; part < 2; ++part)
            for (int k = moment - 1; k <= moment; ++k) {
                if (k < 0 || k >= STEPS) continue;
                const double itself = k == moment ? 1.0 : -1.0;
                a[elements] = torque < 0 ? (part == 0 ? 0.0 : itself) : (part == 0 ? itself : 0.5 * h);
                row[elements++] = part * STEPS + k + 1;
            }
        if (moment == 0 || moment == STEPS) lower[j] = upper[j] = torque < 0 && moment > 0 ? pi : 0.0;
    }
    start[N] = elements;

    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    options.print_deriv = Xel_D_NoPrint;
    XelError fail = XEL_ERROR_INIT;
    Integer missed;
    double sum_missed, least;
    e04ugc(gravity, effort, N, ROWS, STEPS, MOMENTS + TORQUES, MOMENTS, 0, elements, a, row, start, lower, upper, x,
           &missed, &sum_missed, &least, NULL, &options, &fail);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }
    printf("Effort %.5f, after %ld steps of the method\n   time   torque    angle at its end\n", least,
           (long)options.major_iter);
    for (int l = 0; l < TORQUES; ++l)
        printf("  %2d-%2d  %7.4f  %7.1f degrees\n", l, l + 1, x[MOMENTS + l],
               180.0 / pi * x[(l + 1) * STEPS / TORQUES]);
    e04xzc(&options, "", NULL);
    return 0;
}
