/* Is a large turtle a small one enlarged? Length, width and height of the shells of 24 male painted turtles (Jolicoeur
   and Mosimann, 1960) vary together. The first principal component of their logarithms tells how much of that is size,
   and by how much each grows with the others. */
#include <math.h>
#include <stdio.h>
#include <xel.h>

enum { TURTLES = 24, SIDES = 3 };

static const double millimetres[TURTLES][SIDES] = {
    {93, 74, 37},  {94, 78, 35},  {96, 80, 35},  {101, 84, 39}, {102, 85, 38}, {103, 81, 37},
    {104, 83, 39}, {106, 83, 39}, {107, 82, 38}, {112, 89, 40}, {113, 88, 40}, {114, 86, 40},
    {116, 90, 43}, {117, 90, 41}, {117, 91, 41}, {119, 93, 41}, {120, 89, 40}, {120, 93, 44},
    {121, 95, 42}, {125, 93, 45}, {127, 96, 45}, {128, 95, 45}, {131, 95, 46}, {135, 106, 47}};

int main(void)
{
    XelError fail = XEL_ERROR_INIT;
    const Integer selected[SIDES] = {1, 1, 1};
    double x[TURTLES][SIDES], s[SIDES], e[SIDES][6], p[SIDES][SIDES], v[TURTLES][SIDES];
    for (int i = 0; i < TURTLES; ++i)
        for (int j = 0; j < SIDES; ++j) x[i][j] = log(millimetres[i][j]);
    g03aac(Xel_MatVarCovar, Xel_ScoresEigenval, TURTLES, SIDES, &x[0][0], SIDES, selected, s, NULL, SIDES, &e[0][0], 6,
           &p[0][0], SIDES, &v[0][0], SIDES, &fail);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }
    printf("Size makes up %.0f %% of how these turtles differ.\n", 100.0 * e[0][1]);
    printf("But one that is twice as long is only %.2f times as wide and %.2f times as high.\n",
           pow(2.0, p[1][0] / p[0][0]), pow(2.0, p[2][0] / p[0][0]));
    return 0;
}
