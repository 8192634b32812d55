// Summaries of a sample: moments, quartiles and frequencies.
#pragma once

#include "xel/types.h"

namespace xel::stats {

struct Summary {
    double mean, deviation, skewness, kurtosis, least, largest, weight;
};
// Summarises the cases with a weight other than 0, of which there is one at least; weights may be null for 1 each.
Summary summarise(Integer n, const double x[], const double weights[]);

// The median of the sorted values and of either half, to which the middle one belongs if n is odd; with both ends, in
// ascending order. NaNs if one is among the values.
void five_numbers(Integer n, const double sorted[], double result[5]);

struct Range {
    double least, largest;
};
Range range_of(Integer n, const double x[]);  // NaNs if one is among the values

// Limits between classes >= 2 classes: the first and the last one are open, those between have the same width and hold
// all the values, or with two classes the limit lies in the middle.
void place_limits(const Range& range, Integer classes, double limits[]);

// The first value that no class can hold, or -1: a NaN, and an infinite one where the limits are to be computed.
Integer first_without_class(Integer n, const double x[], bool limits_given);

// The first of the limits that isn't above its predecessor, 0 for a NaN in the first place; -1 if they ascend.
Integer first_unordered(Integer classes, const double limits[]);

// Counts the values of each class; one that equals a limit, or misses it by a rounding error, belongs above it.
void count_classes(Integer n, const double x[], Integer classes, const double limits[], Integer frequencies[]);

}  // namespace xel::stats
