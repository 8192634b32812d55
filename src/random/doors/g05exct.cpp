// g05exc: the reference vector of a distribution given by its probabilities or cumulative probabilities.
#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "random/reference_vector.hpp"
#include "xel/g05.h"

using namespace xel::random;

namespace {

bool increases(const xel::Report& report, const double p[], Integer np)
{
    // Starting from 0 refuses a negative first entry; equal neighbours pass, and the negated test
    // also refuses NaN.
    double previous = 0.0;
    for (Integer i = 0; i < np; ++i) {
        if (!(p[i] >= previous))
            return report.refuse<XE_NOT_INCREASING>("p", "p", std::max(i - 1, 0), previous, "p", i, p[i]);
        previous = p[i];
    }
    return true;
}

bool not_negative(const xel::Report& report, const double p[], Integer np)
{
    for (Integer i = 0; i < np; ++i) {
        if (!(p[i] >= 0.0)) return report.refuse<XE_NEG_PROB>("p", "p", i, p[i]);
    }
    return true;
}

}  // namespace

void g05exc(const double p[], Integer np, Integer ip1, Integer df, double** r, XelError* fail)
{
    const xel::Report report("g05exc", fail);
    if (!report.at_least("np", np, 1) || !report.one_of("df", df, {Xel_PDF, Xel_CDF})) return;
    *r = nullptr;
    // The highest value must be an Integer.
    if (!report.at_most("ip1", ip1, std::numeric_limits<Integer>::max() - np + 1)) return;

    const auto length = static_cast<std::int64_t>(std::ceil(1.4 * np + 0.5)) + 5;
    xel::Workspace<double> vector = reference_vector(length);
    if (!vector) return report.out_of_memory();
    *r = vector.release();
    // The cumulative probabilities are packed against the end; the places before them are left to
    // finish_reference_vector.
    double* const end = *r + length;

    if (!(df == Xel_CDF ? increases(report, p, np) : not_negative(report, p, np))) return;
    const double total = df == Xel_CDF ? p[np - 1] : std::accumulate(p, p + np, 0.0);
    const double no_weight = xel::precision * std::min(total, 1.0);
    // The tolerance grows with np, as the rounding errors of a sum do.
    const bool ends_at_one = std::fabs(total - 1.0) <= xel::precision * (np + 10.0);

    // Values beyond the last one of any weight are left out.
    Integer kept = np;
    if (df == Xel_CDF) {
        // For 0.2, 1.0, 1.0 the search stops at index 1 and two values are kept. If the total is a
        // little below 1 but counts as 1, the search finds nothing and the minimum holds the count
        // to np.
        kept = std::min(np, static_cast<Integer>(std::lower_bound(p, p + np, ends_at_one ? 1.0 : total) - p) + 1);
        std::copy_n(p, kept, end - kept);
    } else {
        while (kept > 1 && p[kept - 1] <= no_weight) --kept;
        std::partial_sum(p, p + kept, end - kept);
    }
    if (end[-1] == 0.0) return report.error<XE_ALL_PROB_ZERO>("p");

    // Values before the first one of any weight are left out as well.
    const double* const first = std::upper_bound(end - kept, end - 1, no_weight);
    // The first argument is a value less its place counted from 1: for np = kept = 3 and ip1 = 0,
    // length is 10 and the offset -8, so place 8 stands for the value 0.
    finish_reference_vector(std::int64_t{ip1} + kept - 1 - length, first - *r + 1, *r, end - *r);

    // Reported only now, so that the caller gets a finished vector even when the total isn't 1.
    if (!ends_at_one) return report.error<XE_PROB_NOT_ONE>(total);
    report.success();
}
