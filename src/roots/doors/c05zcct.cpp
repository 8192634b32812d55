// c05zcc: c05zbc for a function that takes the caller's record.
#include "roots/check_jacobian.hpp"

using namespace xel::roots;

void c05zcc(Integer n, const double x[], double fvec[], double fjac[], Integer tdfjac,
            Xel_EquationsJacobianWithComm fcn, Xel_Comm* comm, XelError* fail)
{
    check_jacobian({"c05zcc", fail}, {fcn, comm}, n, x, fvec, fjac, tdfjac);
}
