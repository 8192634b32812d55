/* How fast does the carbon dioxide in the air rise? Each year's mean at Mauna Loa (Keeling and Whorf, 1959 to 1997)
   strays from the trend by some 0.3 parts in a million: a spline that passes as near as that has the slope of the
   trend. */
#include <stdio.h>
#include <xel.h>

enum { YEARS = 39, FIRST = 1959 };

static const double ppm[YEARS] = {315.8, 316.7, 317.5, 318.3, 318.8, 319.5, 319.9, 321.2, 322.0, 322.9,
                                  324.5, 325.5, 326.2, 327.3, 329.5, 330.1, 331.0, 332.0, 333.7, 335.3,
                                  336.7, 338.5, 339.8, 341.0, 342.6, 344.2, 345.7, 347.0, 348.8, 351.3,
                                  352.8, 354.0, 355.5, 356.3, 357.0, 358.9, 360.9, 362.7, 363.8};

int main(void)
{
    XelError fail = XEL_ERROR_INIT;
    Xel_Spline trend;
    Xel_Comm warm;
    double year[YEARS], weight[YEARS], misfit;
    for (int i = 0; i < YEARS; ++i) {
        year[i] = FIRST + i;
        weight[i] = 1.0 / 0.3;
    }
    e02bec(Xel_Cold, YEARS, year, ppm, weight, YEARS, YEARS + 4, &misfit, &warm, &trend, &fail);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }

    puts("Carbon dioxide in the air, in parts per million");
    for (int y = 1960; y <= 1995; y += 5) {
        double s[4]; /* the value and its derivatives */
        e02bcc(Xel_RightDerivs, y, s, &trend, NULL);
        printf("  %d  %.1f, rising by %.1f a year\n", y, s[0], s[1]);
    }
    x04bdc((void**)&trend.lamda);
    x04bdc((void**)&trend.c);
    x04bdc((void**)&warm.work_real);
    x04bdc((void**)&warm.work_int);
    return 0;
}
