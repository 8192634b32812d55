/* A C99 program as a user writes it. */
#include <float.h>
#include <stdio.h>
#include <string.h>
#include <xel.h>

int main(void)
{
    XelError fail = XEL_ERROR_INIT;
    double values[] = {3.0, 1.0, 2.0};

    m01cac(values, 3, Xel_Ascending, &fail);
    if (fail.code != XE_NOERROR || values[0] != 1.0 || values[2] != 3.0) return 1;
    m01cac(values, 3, 0, &fail);
    if (fail.code != XE_BAD_PARAM || strstr(fail.message, "order") == NULL) return 1;

    /* Some functions also have a long name. */
    Integer counters[9];
    double state[4];
    xel_save_random_state(counters, state);
    const double drawn = g05cac();
    g05cgc(counters, state, &fail);
    if (fail.code != XE_NOERROR || g05cac() != drawn) return 1;

    /* A program that loads the library keeps its tiny numbers. */
    volatile double tiny = DBL_MIN;
    tiny /= 2;
    if (tiny == 0.0) return 1;
    puts("C: ok");
    return 0;
}
