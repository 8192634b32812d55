// f01sag: solves systems with the factors of f01say.
#include "optim/sparse_qp/doors/lu_parameters.hpp"
#include "optim/sparse_qp/lu_solve.hpp"
#include "xel/internal/f01.h"

using namespace xel::optim::sparse;

// With A = L U, mode 5 solves with A by taking L first and then falling through to U. Mode 6
// solves with the transpose, so the order is reversed: U transposed, then L transposed. A mode
// without a case of its own solves with L alone.
void f01sag(Integer mode, Integer m, Integer n, double v[], double w[], Integer la, Integer iparm[], double rparm[],
            const double val[], const Integer rowidx[], const Integer colidx[], const Integer rowperm[],
            const Integer colperm[], const Integer colcount[], const Integer rowcount[], const Integer colstart[],
            const Integer rowstart[], Integer* info)
{
    const LuParameters parameters(iparm, rparm);
    LuFactors f = factors_in(m, n, la, val, rowidx, colidx, rowperm, colperm, colcount, rowcount, colstart, rowstart);
    parameters.restore(f);
    const double drop = rparm[2];
    const Numbered<double> left(v), right(w);
    // Solves with L alone leave this at 0, so their outcome is 0. Only those with U can find a
    // system that has no exact solution and return 1.
    double residual = 0.0;
    switch (mode) {
        case 2:
            solve_l_transposed(f, drop, left);
            break;
        case 5:
            solve_l(f, drop, left);
            [[fallthrough]];
        case 3:
            residual = solve_u(f, drop, left, right);
            break;
        case 4:
            residual = solve_u_transposed(f, drop, left, right);
            break;
        case 6:
            residual = solve_u_transposed(f, drop, left, right);
            solve_l_transposed(f, drop, left);
            break;
        default:
            solve_l(f, drop, left);
    }
    parameters.residual() = residual;
    *info = parameters.outcome() = residual == 0.0 ? 0 : 1;
}
