// Tukey's compound smoothers of running medians, for more than six values in place.
#pragma once

#include <algorithm>
#include <cstddef>

#include "frame/workspace.hpp"
#include "xel/types.h"

namespace xel::stats {

// Smooths by medians of 3 until nothing changes, plateaus of two split, and weighted means of three. This takes a time
// that is linear in n. Repeated passes would take far longer: each flips an alternating sequence, and settles only its
// ends.
class RootSmoother {
public:
    // data: what is smoothed, or what it is left of, which tells how large its rounding errors are.
    RootSmoother(Integer n, const double data[]);
    explicit operator bool() const { return static_cast<bool>(memory_); }
    void smooth(double y[]) const;
    // Only the medians of 3 until nothing changes, and the ends.
    void settle(double y[]) const;

private:
    void find_root(double y[]) const;

    std::ptrdiff_t n_;
    double blur_;
    double* values_;
    Integer *reach_, *queues_[2];
    WorkArrays memory_;
};

// Smooths by medians of 4, 2, 5 and 3, and weighted means of three.
void smooth_by_spans(std::ptrdiff_t n, double y[]);

// ---- The steps ----

inline double median(double a, double b, double c) { return std::max(std::min(a, b), std::min(std::max(a, b), c)); }

// Replaces y[span / 2] and those after it by the medians of as many values, from span / 2 places before each. 2 <= span
// <= 5.
void take_running_medians(std::ptrdiff_t n, double y[], Integer span);

// take_medians_of_four and take_means_of_two go together, since an even span puts its medians between two places, and
// the means of two put them back. The first one returns the last value, which the second one needs.
double take_medians_of_four(std::ptrdiff_t n, double y[]);
void take_means_of_two(std::ptrdiff_t n, double y[], double last);

void take_medians_of_five(std::ptrdiff_t n, double y[]);
// Replaces each inner value by the median of it and its neighbours. Returns whether anything has changed.
bool take_medians_of_three(std::ptrdiff_t n, double y[]);
void take_weighted_means(std::ptrdiff_t n, double y[]);

// The first and the last value are compared with what the next two lead to expect.
void smooth_ends(std::ptrdiff_t n, double y[]);

// Where a local peak or valley has two equal values, each of them is smoothed as the end of the values on its side.
// Values are equal that differ by no more than blur. Returns whether anything has changed.
bool split_plateaus(std::ptrdiff_t n, double y[], double blur);

}  // namespace xel::stats
