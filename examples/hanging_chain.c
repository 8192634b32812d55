/* How does a chain hang between two hooks, and how strongly does it pull at them? Twenty links of 10 cm and 50 g find
   the position of least energy; the multipliers of "this link is 10 cm long" are the forces in the links. */
#include <math.h>
#include <stdio.h>
#include <xel.h>

enum { LINKS = 20, JOINTS = LINKS - 1, N = 2 * JOINTS };

static const double length = 0.1, weight = 0.05 * 9.80665, hooks[2][2] = {{0.0, 0.0}, {1.2, -0.3}};

/* Coordinate c of joint k; the hooks are the joints 0 and LINKS. x holds the pairs of the others. */
static double at(const double x[], int k, int c)
{
    return k == 0 ? hooks[0][c] : k == LINKS ? hooks[1][c] : x[2 * (k - 1) + c];
}

/* Half of each link's weight hangs at either end. */
static void energy(Integer n, const double x[], double* e, double g[], Xel_Comm* comm)
{
    *e = 0.0;
    for (int k = 1; k < LINKS; ++k) *e += weight * at(x, k, 1);
    for (int j = 0; comm->flag == 2 && j < n; ++j) g[j] = j % 2 == 1 ? weight : 0.0;
}

static void squared_lengths(Integer n, Integer links, const Integer wanted[], const double x[], double square[],
                            double jacobian[], Xel_Comm* comm)
{
    for (int k = 0; k < links; ++k) {
        if (!wanted[k]) continue;
        square[k] = 0.0;
        for (int c = 0; c < 2; ++c) {
            const double d = at(x, k + 1, c) - at(x, k, c);
            square[k] += d * d;
            if (comm->flag != 2) continue;
            if (k > 0) jacobian[k * n + 2 * (k - 1) + c] = -2.0 * d;
            if (k < JOINTS) jacobian[k * n + 2 * k + c] = 2.0 * d;
        }
    }
}

int main(void)
{
    double x[N], lower[N + LINKS], upper[N + LINKS], g[N], e;
    for (int j = 0; j < N; ++j) {
        lower[j] = -1e20;
        upper[j] = 1e20;
    }
    for (int k = 0; k < LINKS; ++k) lower[N + k] = upper[N + k] = length * length;
    /* A slack half circle to start from. */
    for (int k = 1; k < LINKS; ++k) {
        const double angle = acos(-1.0) * k / LINKS;
        x[2 * (k - 1)] = 0.6 * (1.0 - cos(angle));
        x[2 * (k - 1) + 1] = -0.6 * sin(angle);
    }

    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    options.print_deriv = Xel_D_NoPrint;
    XelError fail = XEL_ERROR_INIT;
    e04ucc(N, 0, LINKS, NULL, N, lower, upper, energy, squared_lengths, x, &e, g, &options, NULL, &fail);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }

    int lowest = 0;
    for (int k = 1; k < LINKS; ++k)
        if (at(x, k, 1) < at(x, lowest, 1)) lowest = k;
    const double* const force = options.lambda + N; /* by the squares of the lengths */
    printf("A chain of %d links, after %ld iterations\n", LINKS, (long)options.iter);
    printf("  it hangs down to     %.4f m at %.4f m\n", at(x, lowest, 1), at(x, lowest, 0));
    printf("  pull at the hooks    %.4f N and %.4f N\n", 2.0 * length * fabs(force[0]),
           2.0 * length * fabs(force[LINKS - 1]));
    printf("  sideways             %.6f N and %.6f N: the same\n", 2.0 * fabs(force[0] * at(x, 1, 0)),
           2.0 * fabs(force[LINKS - 1] * (hooks[1][0] - at(x, JOINTS, 0))));
    e04xzc(&options, "", NULL);
    return 0;
}
