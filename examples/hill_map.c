/* A map from heights that were measured here and there: the smooth surface through 30 scattered points is drawn with a
   digit for every 10 m, once through all measurements, and once so near to them as their errors of 2 m make
   sensible. */
#include <math.h>
#include <stdio.h>
#include <xel.h>

enum { points = 30, columns = 60, rows = 20 };

/* In hundreds of metres; the heights in metres. */
static const double east[points] = {0.0, 6.0, 0.0, 6.0, 1.1, 2.0, 3.2, 4.1, 5.2, 0.4, 1.5, 2.6, 3.5, 4.6, 5.6,
                                    0.9, 1.9, 2.9, 3.9, 5.0, 0.3, 1.3, 2.3, 3.4, 4.4, 5.5, 3.0, 0.0, 6.0, 3.1};
static const double north[points] = {0.0, 0.0, 4.0, 4.0, 0.3, 0.5, 0.2, 0.6, 0.4, 1.0, 1.2, 0.9, 1.3, 1.1, 1.4,
                                     2.0, 1.9, 2.1, 1.8, 2.2, 2.8, 2.7, 3.0, 2.9, 2.6, 3.1, 4.0, 2.1, 1.9, 0.0};
static const double height[points] = {12, 21, 14, 11, 20, 31, 36, 34, 27, 21, 38, 50, 53, 47, 33,
                                      34, 56, 68, 62, 37, 24, 42, 55, 51, 43, 22, 29, 20, 24, 32};

static void draw(const double map[])
{
    for (int i = 0; i < rows; ++i) {
        for (int j = 0; j < columns; ++j) {
            const double tens = fmin(fmax(map[j * rows + rows - 1 - i] / 10.0, 0.0), 9.0);
            putchar('0' + (int)tens);
        }
        putchar('\n');
    }
}

int main(void)
{
    XelError fail = XEL_ERROR_INIT;
    double x[columns], y[rows], all_x[columns * rows], all_y[columns * rows], map[columns * rows];
    for (int j = 0; j < columns; ++j) x[j] = 6.0 * j / (columns - 1);
    for (int i = 0; i < rows; ++i) y[i] = 4.0 * i / (rows - 1);
    for (int k = 0; k < columns * rows; ++k) {
        all_x[k] = x[k / rows];
        all_y[k] = y[k % rows];
    }

    Xel_E01_Comm surface;
    e01sac(Xel_RC, points, east, north, height, &surface, NULL, &fail);
    if (fail.code == XE_NOERROR) e01sbc(&surface, columns * rows, all_x, all_y, map, &fail);
    e01szc(&surface);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }
    puts("Through all measurements:");
    draw(map);

    /* With weights of 1 / error, the squares of the residuals add up to about the number of points. */
    Xel_2dSpline spline;
    double weights[points], sum, warm;
    Integer rank;
    for (int i = 0; i < points; ++i) weights[i] = 1.0 / 2.0;
    e02ddc(Xel_Cold, points, east, north, height, weights, points, 12, 12, &sum, &rank, &warm, &spline, &fail);
    if (fail.code == XE_NOERROR) e02dfc(columns, rows, x, y, map, &spline, &fail);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }
    printf("\nNear them, with squares that add up to %.1f:\n", sum);
    draw(map);
    x04bdc((void**)&spline.lamda);
    x04bdc((void**)&spline.mu);
    x04bdc((void**)&spline.c);
    return 0;
}
