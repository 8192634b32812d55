// The Kaplan-Meier (product-limit) estimate of a survivor function.
#pragma once

#include <cmath>

#include "frame/number_sort.hpp"
#include "stats/basic/units.hpp"
#include "xel/types.h"

namespace xel::stats {

// Sorts indices of the lives by time, then goes once through groups of nearly equal times. A group
// with failures lowers the survivor estimate and adds to Greenwood's sum for its standard error.
struct LifeTimes {
    Integer n;
    const double* t;
    const Integer *censored, *frequencies;  // null: each counts once

    double count(Integer i) const { return frequencies == nullptr ? 1.0 : frequencies[i]; }
};

// Finds the survivor function. Returns the number of times with failures. order needs n elements.
inline Integer estimate_survivors(const LifeTimes& lives, Integer order[], double tf[], double surv[], double se[])
{
    const Integer n = lives.n;
    sort_number_indices(order, n, lives.t);
    double at_risk = 0.0;
    for (Integer i = 0; i < n; ++i) at_risk += lives.count(i);

    const double blur = blur_of(n, lives.t, blur_of_waits);
    double survivors = 1.0, greenwood = 0.0;
    Integer found = 0;
    for (Integer p = 0; p < n;) {
        // Measured from the group's earliest time, so that a chain of close times cannot stretch
        // it.
        const double last = lives.t[order[p]] + blur;
        double time = last, failures = 0.0, leaving = 0.0;
        for (; p < n && lives.t[order[p]] <= last; ++p) {
            const double count = lives.count(order[p]);
            leaving += count;
            if (lives.censored[order[p]] != 0) continue;
            if (failures == 0.0) time = lives.t[order[p]];
            failures += count;
        }
        if (failures > 0.0) {
            const double left = at_risk - failures;
            survivors *= left / at_risk;
            // If all at risk fail, this term would divide by 0; without it the error comes out as
            // 0, not NaN.
            if (left > 0.0) greenwood += failures / (at_risk * left);
            tf[found] = time;
            surv[found] = survivors;
            se[found] = survivors * std::sqrt(greenwood);
            ++found;
        }
        // Subtracted last, so that those censored in the group still count as at risk: with 1
        // failure and 1 censored of 5, the factor is 4/5 and 3 go on.
        at_risk -= leaving;
    }
    return found;
}

}  // namespace xel::stats
