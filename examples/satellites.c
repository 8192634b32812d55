/* Where is the ship? Four satellites tell where they are and when their signals set out. Her own clock is wrong, so
   that all four distances are too long by the same length: four equations for a place and that length. */
#include <math.h>
#include <stdio.h>
#include <xel.h>

enum { SATELLITES = 4 };

/* Kilometres from the centre of the earth, towards 0 and 90 degrees east on the equator and to the north pole; and the
   distance by the ship's clock. */
static const double signal[SATELLITES][4] = {{16274.615, -2491.526, 20841.372, 21039.118},
                                             {26349.218, 3306.396, 469.118, 23340.452},
                                             {17013.184, -20301.647, 1956.610, 22386.115},
                                             {-5230.599, -16177.157, 20405.245, 23903.806}};

static void excess(Integer n, const double x[], double f[], Integer* userflag)
{
    (void)userflag;
    for (int i = 0; i < n; ++i) {
        const double* const s = signal[i];
        f[i] = hypot(hypot(x[0] - s[0], x[1] - s[1]), x[2] - s[2]) + x[3] - s[3];
    }
}

int main(void)
{
    XelError fail = XEL_ERROR_INIT;
    double x[SATELLITES] = {0.0, 0.0, 0.0, 0.0}, f[SATELLITES];

    c05nbc(SATELLITES, x, f, excess, 1e-10, &fail);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }

    /* The earth is flattened: the vertical leans away from the line to its centre. */
    const double degree = acos(-1.0) / 180.0, flatter = 1.0 - 0.00669438;
    printf("The ship is at %.4f degrees north, %.4f degrees west.\n", atan2(x[2], flatter * hypot(x[0], x[1])) / degree,
           -atan2(x[1], x[0]) / degree);
    printf("Her clock is %.4f ms fast.\n", x[3] / 299.792458);
    return 0;
}
