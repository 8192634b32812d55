/* A golf ball leaves the club at 70 m/s, 11 degrees upwards, with backspin. How high does it rise, how far does it
   carry, and where does it come to rest? The flight is integrated with two events: the ball stops rising, and it meets
   the ground; there it bounces, and the integration starts again. */
#include <math.h>
#include <stdio.h>
#include <xel.h>

static const double gravity = 9.81;
static const double air = 0.5 * 1.225 * 0.00143 / 0.0459; /* density, cross section and mass */

/* y: distance, height, and their speeds. The spin bends the path upwards, and dies away within some twenty seconds. */
static void fly(Integer n, double t, const double y[], double yp[], Xel_Comm* comm)
{
    const double speed = hypot(y[2], y[3]), drag = 0.24 * air * speed, lift = 0.17 * exp(-t / 20.0) * air * speed;
    (void)n, (void)comm;
    yp[0] = y[2];
    yp[1] = y[3];
    yp[2] = -drag * y[2] - lift * y[3];
    yp[3] = -drag * y[3] + lift * y[2] - gravity;
}

enum { top = 1, ground = 2 };
static double event(Integer n, double t, const double y[], const double yp[], Integer k, Xel_Comm* comm)
{
    (void)n, (void)t, (void)yp, (void)comm;
    return k == top ? y[3] : y[1];
}

int main(void)
{
    XelError fail = XEL_ERROR_INIT;
    Xel_Adams_State flight;
    Xel_ODE_State state = Xel_NewStart;
    Boolean new_events = FALSE;
    const double tolerance = 1e-8, angle = 11.0 * acos(-1.0) / 180.0;
    double t = 0.0, height = 1.0, y[4] = {0.0, 0.0, 70.0 * cos(angle), 70.0 * sin(angle)};

    puts("A golf ball, struck at 70 m/s and 11 degrees");
    while (height > 0.05) {
        /* At first, and after each bounce. */
        d02qwc(&state, 4, FALSE, &tolerance, &tolerance, FALSE, FALSE, 0.0, 0.0, 0, 2, &new_events, FALSE, &flight,
               &fail);
        do {
            d02qfc(4, fly, &t, y, 60.0, event, NULL, &flight, &fail);
            if (fail.code != XE_NOERROR) {
                fputs(fail.message, stderr);
                return 1;
            }
            if (flight.root_index == top) height = y[1];
        } while (flight.root_index != ground || t == 0.0);
        printf("  after %5.2f s it has been %6.2f m high and lands at %6.2f m\n", t, height, y[0]);
        y[1] = 0.0;
        y[2] *= 0.65;
        y[3] *= -0.4;
        state = Xel_ReStart;
    }
    printf("  and rolls to a stop there, after %ld steps of the integration\n", (long)flight.nsucc);
    d02qyc(&flight);
    return 0;
}
