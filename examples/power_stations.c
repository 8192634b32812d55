/* Which power stations run when? Each hour needs its power, a station can change its output only so fast, and the cost
   of a megawatt hour grows with the output: a sparse quadratic program for a whole day. The multiplier of an hour's
   demand is the price of one more megawatt hour. */
#include <stdio.h>
#include <xel.h>

enum { HOURS = 24, STATIONS = 3, VARIABLES = STATIONS * HOURS, RAMPS = STATIONS * (HOURS - 1) };
enum { ROWS = HOURS + RAMPS + 1, MOST_ELEMENTS = 4 * VARIABLES }; /* the last row holds the costs */

static const struct {
    const char* name;
    double least, most, ramp;  /* MW, MW per hour */
    double cost, growing_cost; /* euros per MWh, and per MWh and MW */
} station[STATIONS] = {
    {"nuclear", 400, 900, 40, 9, 0.002}, {"coal", 100, 700, 120, 32, 0.02}, {"gas", 0, 500, 400, 55, 0.06}};

static const double demand[HOURS] = {820,  780,  760,  750,  780,  880,  1080, 1320, 1450, 1480, 1490, 1500,
                                     1480, 1450, 1430, 1440, 1520, 1680, 1790, 1740, 1560, 1320, 1080, 920};

static void grow_costs(Integer n, const double output[], double change[], Xel_Comm* comm)
{
    (void)comm;
    for (Integer j = 0; j < n; ++j) change[j] = station[j / HOURS].growing_cost * output[j];
}

int main(void)
{
    double a[MOST_ELEMENTS], lower[VARIABLES + ROWS], upper[VARIABLES + ROWS], x[VARIABLES + ROWS] = {0.0};
    Integer row[MOST_ELEMENTS], start[VARIABLES + 1], elements = 0;
    for (int s = 0; s < STATIONS; ++s)
        for (int t = 0; t < HOURS; ++t) {
            const int j = s * HOURS + t, ramp = HOURS + s * (HOURS - 1) + t; /* from hour t to t + 1, as row from 0 */
            start[j] = elements;
            lower[j] = station[s].least;
            upper[j] = station[s].most;
            a[elements] = 1.0, row[elements++] = t + 1;
            if (t > 0) a[elements] = 1.0, row[elements++] = ramp;
            if (t < HOURS - 1) {
                a[elements] = -1.0, row[elements++] = ramp + 1;
                lower[VARIABLES + ramp] = -station[s].ramp;
                upper[VARIABLES + ramp] = station[s].ramp;
            }
            a[elements] = station[s].cost, row[elements++] = ROWS;
        }
    start[VARIABLES] = elements;
    for (int t = 0; t < HOURS; ++t) lower[VARIABLES + t] = upper[VARIABLES + t] = demand[t];
    lower[VARIABLES + ROWS - 1] = -1e20;
    upper[VARIABLES + ROWS - 1] = 1e20;

    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    XelError fail = XEL_ERROR_INIT;
    Integer unmet;
    double missing, cost;
    e04nkc(VARIABLES, ROWS, elements, ROWS, VARIABLES, grow_costs, a, row, start, lower, upper, x, &unmet, &missing,
           &cost, &options, NULL, &fail);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }
    printf("hour");
    for (int s = 0; s < STATIONS; ++s) printf("%10s", station[s].name);
    puts("     price");
    for (int t = 0; t < HOURS; ++t) {
        printf("%4d", t);
        for (int s = 0; s < STATIONS; ++s) printf("%10.1f", x[s * HOURS + t]);
        printf("%10.2f\n", options.lambda[VARIABLES + t]);
    }
    printf("The day costs %.0f euros.\n", cost);
    e04xzc(&options, "all", NULL);
    return 0;
}
