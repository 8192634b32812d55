/* How a ten-storey building sways: each floor is a mass held to its neighbours by springs. The squares of the natural
   frequencies are the eigenvalues of the stiffness matrix divided by the mass. */
#include <math.h>
#include <stdio.h>
#include <xel.h>

enum { FLOORS = 10 };

int main(void)
{
    const double pi = acos(-1.0);
    const double mass = 2.5e5;      /* of a floor, kg */
    const double stiffness = 4.5e8; /* of the columns between two floors, N/m */

    /* Only the lower triangle of a symmetric matrix is read. */
    double a[FLOORS][FLOORS] = {{0.0}};
    for (int i = 0; i < FLOORS; ++i) {
        a[i][i] = (i < FLOORS - 1 ? 2.0 : 1.0) * stiffness / mass;
        if (i > 0) a[i][i - 1] = -stiffness / mass;
    }

    double squares[FLOORS], shapes[FLOORS][FLOORS];
    XelError fail = XEL_ERROR_INIT;
    f02abc(FLOORS, a[0], FLOORS, squares, shapes[0], FLOORS, &fail);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }

    puts("The first three ways in which a building of ten floors sways");
    puts("  frequency (Hz)   textbook   sway of floors 1 to 10, top = 1");
    for (int mode = 0; mode < 3; ++mode) {
        const double textbook = sqrt(stiffness / mass) / pi * sin((2 * mode + 1) * pi / (4 * FLOORS + 2));
        printf("  %14.6f %10.6f ", sqrt(squares[mode]) / (2.0 * pi), textbook);
        for (int i = 0; i < FLOORS; ++i) printf(" %5.2f", shapes[i][mode] / shapes[FLOORS - 1][mode]);
        putchar('\n');
    }
    return 0;
}
