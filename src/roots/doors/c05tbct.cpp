// c05tbc: c05nbc for a function that takes the caller's record.
#include "roots/solve_equations.hpp"

using namespace xel::roots;

void c05tbc(Integer n, double x[], double fvec[], Xel_EquationsWithComm fcn, double xtol, Xel_Comm* comm,
            XelError* fail)
{
    solve_equations({"c05tbc", fail}, {fcn, comm}, n, x, fvec, {}, xtol);
}
