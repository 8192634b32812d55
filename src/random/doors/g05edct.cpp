// g05edc: the reference vector of a binomial distribution.
#include <algorithm>
#include <cmath>

#include "frame/report.hpp"
#include "random/reference_vector.hpp"
#include "xel/g05.h"

using namespace xel::random;

void g05edc(Integer n, double p, double** r, XelError* fail)
{
    const xel::Report report("g05edc", fail);
    *r = nullptr;
    if (!report.at_least("n", n, 0) || !report.at_least("p", p, 0.0, "0.0") || !report.at_most("p", p, 1.0, "1.0"))
        return;

    const double q = 1.0 - p, mean = n * p, deviation = std::sqrt(mean * q), reach = 7.15 * deviation;
    // The longer tail is the one towards the middle of 0 .. n.
    const double below = p > 0.5 ? reach + 7.5 : reach, above = p > 0.5 ? reach + 1.0 : reach + 8.5;
    // For n = 100 and p = 0.5 the deviation is 5 and the reach 35.75, so the table runs from 14 to
    // 94 with its mode at 50. The limits 0 and n cut off values that can't occur. The function
    // passed to tabulate is the probability of k divided by that of k - 1.
    const Support support{.low = std::max(0.0, std::trunc(mean - below)),
                          .mode = std::trunc(mean),
                          .high = std::min<double>(n, std::trunc(mean + above)),
                          .deviation = deviation};
    *r = tabulate(support, [=](double k) { return (n + 1.0 - k) * p / (k * q); });
    if (*r == nullptr) return report.out_of_memory();
    report.success();
}
