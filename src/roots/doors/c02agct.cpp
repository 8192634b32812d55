// c02agc: finds all zeros of a polynomial with real coefficients.
#include "frame/report.hpp"
#include "roots/polynomial_zeros.hpp"
#include "xel/c02.h"

using namespace xel::roots;

void c02agc(Integer n, const double a[], Boolean scale, double zero[], XelError* fail)
{
    const xel::Report report("c02agc", fail);
    if (!report.at_least("n", n, 1)) return;
    if (a[0] == 0.0) return report.error<XE_REAL_ARG_EQ>("a[0]", "0.0", "a[0]", a[0]);

    report_zeros(report, n, a, scale, reinterpret_cast<Complex*>(zero));
}
