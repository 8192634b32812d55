// c05nbc: solves a system of equations, with a Jacobian by differences.
#include "roots/solve_equations.hpp"

using namespace xel::roots;

void c05nbc(Integer n, double x[], double fvec[], Xel_Equations fcn, double xtol, XelError* fail)
{
    solve_equations({"c05nbc", fail}, fcn, n, x, fvec, {}, xtol);
}
