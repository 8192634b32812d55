// g02hku, g02hkx, g02hkz, g02hkw, g02hky, g02hkv: Huber's weights for robust covariances.
#include "stats/regression/robust_covariance.hpp"

using namespace xel::stats;

// Offers the pieces behind g02hkc's weights one at a time, each forwarded to a shared function.
void g02hku(double t, double c[], double* u, double* ud, double* w, double* wd)
{
    huber_weights(t, c, *u, *ud, *w, *wd);
}
void g02hkx(double eps, double* c2) { *c2 = location_bound(eps); }
void g02hkz(double eps, Integer m, double* c0, double* c1)
{
    // c2 is found too but not handed back; g02hkx gives it from eps alone.
    const HuberBounds bounds = find_huber_bounds(eps, m);
    *c0 = bounds.c0;
    *c1 = bounds.c1;
}
// c2 isn't among the arguments, so 0 fills its place.
void g02hkw(double c0, double c1, Integer m, double* s) { *s = consistency_factor({c0, c1, 0.0}, m); }
double g02hky(double d, Integer m, double tol) { return contamination_excess(d, m, tol); }
double g02hkv(double s, double k, double a, double b) { return mean_of_cut_chi_square(s, k, a, b); }
