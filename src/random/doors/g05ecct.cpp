// g05ecc: the reference vector of a Poisson distribution.
#include <algorithm>
#include <cmath>

#include "frame/report.hpp"
#include "random/reference_vector.hpp"
#include "xel/g05.h"

using namespace xel::random;

void g05ecc(double t, double** r, XelError* fail)
{
    const xel::Report report("g05ecc", fail);
    *r = nullptr;
    // Beyond this mean the highest value is no Integer.
    if (!report.at_least("t", t, 0.0, "0.0") || !report.at_most("t", t, 2147152327.0, "2147152327")) return;

    const double deviation = std::sqrt(t);
    const Support support{.low = std::max(0.0, std::trunc(t - 7.15 * deviation)),
                          .mode = std::trunc(t),
                          .high = std::trunc(t + 7.15 * deviation + 8.5),
                          .deviation = deviation};
    *r = tabulate(support, [t](double k) { return t / k; });
    if (*r == nullptr) return report.out_of_memory();
    report.success();
}
