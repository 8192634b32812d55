// f01sag: solves systems with the factors of f01say.
#include "linalg/sparse/doors/lu_parameters.hpp"
#include "linalg/sparse/lu_solve.hpp"
#include "xel/internal/f01.h"

void f01sag(Integer mode, Integer m, Integer n, double v[], double w[], Integer la, Integer iparm[], double rparm[],
            const double val[], const Integer rowidx[], const Integer colidx[], const Integer rowperm[],
            const Integer colperm[], const Integer colcount[], const Integer rowcount[], const Integer colstart[],
            const Integer rowstart[], Integer* info)
{
    using namespace xel::sparse;
    // The drop tolerance and the state of the factors come from the caller's parameter arrays, so
    // these have to be the ones that go with the factors.
    const LuParameters parameters{iparm, rparm};
    LuFactors f = factors_in(m, n, la, val, rowidx, colidx, rowperm, colperm, colcount, rowcount, colstart, rowstart);
    parameters.restore(f);
    const double drop = parameters.drop_tolerance();
    // Only the solves with U set this; a solve with L alone reports 0.
    double residual = 0.0;
    switch (mode) {
        case 2:
            solve_l_transposed<1>(f, drop, v);
            break;
        case 5:
            // The result of the L step in v is the right-hand side for U.
            solve_l<1>(f, drop, v);
            [[fallthrough]];
        case 3:
            residual = solve_u<1>(f, drop, v, w);
            break;
        case 4:
            residual = solve_u_transposed<1>(f, drop, v, w);
            break;
        case 6:
            // The transposed system takes the factors in the opposite order: U first, then L.
            residual = solve_u_transposed<1>(f, drop, v, w);
            solve_l_transposed<1>(f, drop, v);
            break;
        // Mode 1 comes here, and so does any number without a case.
        default:
            solve_l<1>(f, drop, v);
    }
    // Anything but an exact zero, however small, makes the outcome 1.
    parameters.residual() = residual;
    *info = parameters.outcome() = residual == 0.0 ? 0 : 1;
}
