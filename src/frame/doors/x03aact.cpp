// x03aac: an inner product with a start value, in plain or in twice the working precision.
#include "frame/inner_product.hpp"
#include "frame/report.hpp"
#include "xel/internal/frame.h"

void x03aac(const double a[], Integer, const double b[], Integer, Integer n, Integer stepa, Integer stepb, double c1,
            double c2, double* d1, double* d2, Boolean sw, XelError* fail)
{
    const xel::Report report("x03aac", fail);
    if (!report.above("stepa", stepa, 0) || !report.above("stepb", stepb, 0)) return;

    if (sw) {
        xel::PairSum sum(c1, c2);
        sum.add_products(n, a, stepa, b, stepb);
        *d1 = sum.value();
        *d2 = sum.remainder();
    } else {
        double sum = c1;
        for (std::ptrdiff_t i = 0; i < n; ++i) sum += a[i * stepa] * b[i * stepb];
        *d1 = sum;
        *d2 = 0.0;
    }
    report.success();
}
