// c02afc: finds all zeros of a polynomial with complex coefficients.
#include "frame/complex.hpp"
#include "frame/report.hpp"
#include "roots/polynomial_zeros.hpp"
#include "xel/c02.h"

using namespace xel::roots;

void c02afc(Integer n, const Complex a[], Boolean scale, Complex z[], XelError* fail)
{
    const xel::Report report("c02afc", fail);
    if (!report.at_least("n", n, 1)) return;
    if (a[0] == Complex{0.0, 0.0}) return report.error<XE_COMPLEX_ZERO>("a[0]");

    report_zeros(report, n, a, scale, z);
}
