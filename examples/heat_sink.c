/* How hot does a processor get? It heats a copper plate whose fins give the warmth to the air. The plate is cut into
   small squares; what flows into each of them must flow out again, which makes one equation for each. */
#include <stdio.h>
#include <xel.h>

enum { SIDE = 300, SQUARES = SIDE * SIDE, MAP = 10 };

static const double conductance = 400.0 * 0.003;           /* of copper, 3 mm thick, between neighbours: W/K */
static const double cooling = 300.0 * 0.1 * 0.1 / SQUARES; /* by the air, for a plate of 10 cm: W/K */
static const double power = 90.0;                          /* W, from a processor of 2 cm */

static int is_under_processor(int row, int column)
{
    return row >= SIDE / 5 && row < 2 * SIDE / 5 && column >= SIDE / 5 && column < 2 * SIDE / 5;
}

/* The lower triangle of the matrix, row by row. The factorisation puts its results behind it. */
static double* a;
static Integer *row, *column, nnz;

static void add_entry(int i, int j, double value)
{
    a[nnz] = value;
    row[nnz] = i + 1;
    column[nnz++] = j + 1;
}

int main(void)
{
    static double heat[SQUARES], warmth[SQUARES]; /* above the air */
    static Integer order[SQUARES], start[SQUARES + 1];
    Integer la = 6 * SQUARES;
    a = x04bbc(la * sizeof *a);
    row = x04bbc(la * sizeof *row);
    column = x04bbc(la * sizeof *column);
    if (!a || !row || !column) return 1;

    for (int i = 0; i < SQUARES; ++i) {
        const int y = i / SIDE, x = i % SIDE;
        const int neighbours = (y > 0) + (x > 0) + (x + 1 < SIDE) + (y + 1 < SIDE);
        if (y > 0) add_entry(i, i - SIDE, -conductance);
        if (x > 0) add_entry(i, i - 1, -conductance);
        add_entry(i, i, neighbours * conductance + cooling);
        if (is_under_processor(y, x)) heat[i] = power / (SQUARES / 25);
    }

    Integer fill, changed, steps;
    double residual;
    Xel_Sparse_Comm comm;
    XelError fail = XEL_ERROR_INIT;
    f11jac(SQUARES, nnz, &a, &la, &row, &column, 1, 0.0, Xel_SparseSym_ModFact, 0.0001, Xel_SparseSym_NoPiv, order,
           start, &fill, &changed, &comm, &fail);
    if (fail.code == XE_NOERROR)
        f11jcc(Xel_SparseSym_CG, SQUARES, nnz, a, la, row, column, order, start, heat, 1e-12, 1000, warmth, &residual,
               &steps, &comm, &fail);
    if (fail.code != XE_NOERROR) {
        fprintf(stderr, "%s\n", fail.message);
        return 1;
    }

    double leaving = 0.0, hottest = 0.0;
    for (int i = 0; i < SQUARES; ++i) {
        leaving += cooling * warmth[i];
        if (warmth[i] > hottest) hottest = warmth[i];
    }
    printf("%d equations, solved in %d steps. In air of 25 degrees the processor has up to %.1f:\n\n", SQUARES,
           (int)steps, 25.0 + hottest);
    for (int y = 0; y < MAP; ++y, puts(""))
        for (int x = 0; x < MAP; ++x)
            printf("%6.1f", 25.0 + warmth[(2 * y + 1) * SIDE / (2 * MAP) * SIDE + (2 * x + 1) * SIDE / (2 * MAP)]);
    printf("\nOf its %.2f W, %.2f W leave through the fins.\n", power, leaving);

    x04bdc((void**)&a);
    x04bdc((void**)&row);
    x04bdc((void**)&column);
    return 0;
}
