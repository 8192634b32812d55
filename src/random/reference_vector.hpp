// Reference vectors: the cumulative distribution of a discrete variate, and an index into it that lets a draw start its
// search close to the answer.
#pragma once

#include <cmath>
#include <cstddef>
#include <cstdint>
#include <numeric>
#include <utility>

#include "frame/workspace.hpp"

namespace xel::random {

// Memory for a reference vector; a length beyond the address space counts as "no memory".
inline Workspace<double> reference_vector(std::int64_t length)
{
    return Workspace<double>(std::in_range<std::ptrdiff_t>(length) ? static_cast<std::ptrdiff_t>(length) : -1);
}

// Elements, counted from 1:
//   1            m, the number of index entries
//   2            the offset: position q stands for the value q + offset
//   3 .. m + 2   the index: entry j is the first position whose cumulative value exceeds j/m
//   m + 3 ..     the cumulative values, the last one 1
// Integers are stored with a half added away from zero, so that truncation gives them back.
//
// Writes the first three parts and normalises the cumulative values, which stand from position first on.
void finish_reference_vector(std::int64_t offset, std::ptrdiff_t first, double r[], std::ptrdiff_t length);

// The values worth tabulating, of a variate with this mode and standard deviation.
struct Support {
    double low, mode, high;
    double deviation;
};

// The reference vector of the distribution with ratio(k) = P(k) / P(k - 1), or null if there is no memory. The
// probabilities are built outwards from the mode, in units of its own; normalising takes the unit out.
template <class Ratio>
double* tabulate(const Support& support, Ratio ratio)
{
    const auto length = static_cast<std::ptrdiff_t>(std::ceil(20.0 * support.deviation)) + 20;
    const auto values = static_cast<std::ptrdiff_t>(support.high - support.low) + 1;
    Workspace<double> r = reference_vector(length);
    if (!r) return nullptr;

    double* const weight = r + (length - values);
    const auto mode = static_cast<std::ptrdiff_t>(support.mode - support.low);
    weight[mode] = 1.0;
    for (std::ptrdiff_t i = mode; i > 0; --i) weight[i - 1] = weight[i] / ratio(support.low + i);
    for (std::ptrdiff_t i = mode + 1; i < values; ++i) weight[i] = weight[i - 1] * ratio(support.low + i);
    std::partial_sum(weight, weight + values, weight);

    finish_reference_vector(static_cast<std::int64_t>(support.high) - length, length - values + 1, r, length);
    return r.release();
}

}  // namespace xel::random
