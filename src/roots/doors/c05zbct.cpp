// c05zbc: checks the Jacobian of a system of equations.
#include "roots/check_jacobian.hpp"

using namespace xel::roots;

void c05zbc(Integer n, const double x[], double fvec[], double fjac[], Integer tdfjac, Xel_EquationsJacobian fcn,
            XelError* fail)
{
    check_jacobian({"c05zbc", fail}, fcn, n, x, fvec, fjac, tdfjac);
}
