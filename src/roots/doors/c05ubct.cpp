// c05ubc: c05pbc for a function that takes the caller's record.
#include "roots/solve_equations.hpp"

using namespace xel::roots;

void c05ubc(Integer n, double x[], double fvec[], double fjac[], Integer tdfjac, Xel_EquationsJacobianWithComm fcn,
            double xtol, Xel_Comm* comm, XelError* fail)
{
    solve_equations({"c05ubc", fail}, {fcn, comm}, n, x, fvec, {fjac, tdfjac}, xtol);
}
