// c05pbc: solves a system of equations with the caller's Jacobian.
#include "roots/solve_equations.hpp"

using namespace xel::roots;

void c05pbc(Integer n, double x[], double fvec[], double fjac[], Integer tdfjac, Xel_EquationsJacobian fcn, double xtol,
            XelError* fail)
{
    solve_equations({"c05pbc", fail}, fcn, n, x, fvec, {fjac, tdfjac}, xtol);
}
