// d01daf_c, d01daf_f: integrate a function of two variables over the plane between two curves.
#include "quadrature/between_curves.hpp"
#include "xel/internal/d01.h"

using namespace xel::quadrature;

// Two ways into integrate_between_curves: the first wraps its callbacks in closures that add user
// as the last argument, the second passes plain function pointers.
void d01daf_c(double ya, double yb, Xel_CurveWithUser phi1, Xel_CurveWithUser phi2, Xel_PlaneIntegrandWithUser f,
              double absacc, double* ans, Integer* npts, void* user, Integer* ifail)
{
    // The inner closure holds copies of phi and user, so it stays valid after curve has returned.
    const auto curve = [user](Xel_CurveWithUser phi) { return [=](double y) { return phi(y, user); }; };
    integrate_between_curves(
        ya, yb, curve(phi1), curve(phi2), [=](double x, double y) { return f(x, y, user); }, absacc, ans, npts, ifail);
}

void d01daf_f(double ya, double yb, Xel_Curve phi1, Xel_Curve phi2, Xel_PlaneIntegrand f, double absacc, double* ans,
              Integer* npts, Integer* ifail)
{
    integrate_between_curves(ya, yb, phi1, phi2, f, absacc, ans, npts, ifail);
}
