/*
 * Sweeps the functions of c05, with x^2 = 2 and a pair of equations in two unknowns as the
 * problems behind the callbacks. The callbacks pass each value they compute through answer(),
 * which lets the sweep replace it by a NaN or an infinity. Those with and without a comm argument
 * share the same formulas.
 */
#include "xel/c05.h"

#include "sweep/sweep.hpp"

namespace {

using xel::sweep::answer;

double f(double x) { return answer(x * x - 2.0); }
double f_with_comm(double x, Xel_Comm*) { return f(x); }

// x^2 + y^2 = 4, x y = 1.
void fill(const double x[], double fvec[])
{
    fvec[0] = answer(x[0] * x[0] + x[1] * x[1] - 4.0);
    fvec[1] = answer(x[0] * x[1] - 1.0);
}
// Stored by rows, tdfjac apart: the second row, the derivatives of x y, is y and then x.
void fill_jacobian(const double x[], double fjac[], Integer tdfjac)
{
    fjac[0] = answer(2.0 * x[0]);
    fjac[1] = answer(2.0 * x[1]);
    fjac[tdfjac] = answer(x[1]);
    fjac[tdfjac + 1] = answer(x[0]);
}
void equations(Integer, const double x[], double fvec[], Integer*) { fill(x, fvec); }
void equations_with_comm(Integer, const double x[], double fvec[], Integer*, Xel_Comm*) { fill(x, fvec); }
void jacobian(Integer, const double x[], double fvec[], double fjac[], Integer tdfjac, Integer* flag)
{
    fill(x, fvec);
    // The residuals are filled in whatever the flag says, the derivatives only for 2.
    if (*flag == 2) fill_jacobian(x, fjac, tdfjac);
}
void jacobian_with_comm(Integer, const double x[], double fvec[], double fjac[], Integer tdfjac, Integer* flag,
                        Xel_Comm*)
{
    if (*flag == 1) fill(x, fvec);
    else fill_jacobian(x, fjac, tdfjac);
}

}  // namespace

SWEEP("c05")
{
    // Near a solution: the equations leave 0.16 and -0.2 here.
    const Values start = list(2, 0.4);
    CALL(c05adc, 0.0, 2.0, out(), f, 1e-9, 0.0);
    CALL(c05sdc, 0.0, 2.0, out(), f_with_comm, 1e-9, 0.0, nullptr);
    CALL(c05azc, 0.0, 2.0, work(), 1e-9, 0, work(17), 1);
    CALL(c05nbc, extent(2), start, work(2), equations, 1e-9);
    CALL(c05tbc, extent(2), start, work(2), equations_with_comm, 1e-9, nullptr);
    CALL(c05pbc, extent(2), start, work(2), work(4), extent(2), jacobian, 1e-9);
    CALL(c05ubc, extent(2), start, work(2), work(4), extent(2), jacobian_with_comm, 1e-9, nullptr);
    CALL(c05zbc, extent(2), start, out(2), out(4), extent(2), jacobian);
    CALL(c05zcc, extent(2), start, out(2), out(4), extent(2), jacobian_with_comm, nullptr);
}
