// g13ecc: a step of the square-root information filter.
#include "stats/timeseries/kalman_filters.hpp"
#include "xel/g13.h"

// Packs the arguments into the step that g13edc also uses and runs it with the Hessenberg flag
// off.
void g13ecc(Integer n, Integer m, Integer p, Xel_KalmanInputForm inp_ab, double t[], Integer tdt, const double a_inv[],
            Integer tda, const double b[], Integer tdb, const double r_inv[], Integer tdr, const double c[],
            Integer tdc, const double q_inv[], Integer tdq, double x[], const double r_inv_y[], const double z[],
            double tol, XelError* fail)
{
    const xel::Report report("g13ecc", fail);
    // This must come before the comparison below, which would take any unknown value for separate
    // matrices.
    if (!report.one_of("inp_ab", inp_ab, {Xel_ab_prod, Xel_ab_sep})) return;
    // The name "tdb" travels along because the shared step serves g13edc too, where the same place
    // is called "tdai".
    const xel::stats::InformationStep step{
        n,     m,   p, t,   tdt,   a_inv, tda, b,       tdb, "tdb", inp_ab == Xel_ab_prod,
        r_inv, tdr, c, tdc, q_inv, tdq,   x,   r_inv_y, z,   tol};
    step.run(report, false);
}
