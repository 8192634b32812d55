/* A C99 program as a user writes it. */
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
    puts("C: ok");
    return 0;
}
