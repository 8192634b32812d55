/* The resistance between opposite corners of a cube whose twelve edges are resistors of one ohm. One ampere flows in at
   corner 0 and out at corner 7, which is held at 0 volts; Kirchhoff's rule for the others gives their voltages. */
#include <stdio.h>
#include <xel.h>

enum { UNKNOWN = 7 };

int main(void)
{
    /* Corners are numbered by their coordinates as binary digits, so that neighbours differ in one of them. */
    double a[UNKNOWN][UNKNOWN] = {{0.0}}, current[UNKNOWN] = {1.0}, voltage[UNKNOWN];
    for (int corner = 0; corner < UNKNOWN; ++corner) {
        a[corner][corner] = 3.0;
        for (int axis = 1; axis <= 4; axis *= 2) {
            const int neighbour = corner ^ axis;
            if (neighbour < UNKNOWN) a[corner][neighbour] = -1.0;
        }
    }

    XelError fail = XEL_ERROR_INIT;
    f04arc(UNKNOWN, a[0], UNKNOWN, current, voltage, &fail);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }
    puts("A cube of resistors of one ohm");
    printf("  from corner to opposite corner: %.15f ohm (5/6)\n", voltage[0]);
    return 0;
}
