// The order of the subintervals by decreasing error, kept from bisection to bisection.
#pragma once

#include "xel/types.h"

namespace xel::quadrature {

// How far the order is kept when count of at most limit subintervals are in use: never further than the remaining
// bisections can reach.
inline Integer ordered_length(Integer limit, Integer count)
{
    return count <= limit / 2 + 2 ? count : limit - count + 3;
}

// Puts the two halves of a bisection in their places, and chooses the next subinterval to bisect. Subintervals are
// numbered from first. worst was bisected; it kept its number for one half and has the place rank, from 0, in the
// order; the other half is the last of the count subintervals.
template <Integer first>
void reorder(Integer limit, Integer count, const double error[], Integer order[], Integer& worst, Integer& rank)
{
    const auto error_of = [=](Integer number) { return error[number - first]; };
    const Integer newest = count - 1 + first;
    if (count <= 2) {
        order[0] = first;
        order[1] = first + 1;
    } else {
        // A difficult integrand: the bisection has not lowered the error.
        const double larger = error_of(worst), smaller = error_of(newest);
        for (; rank > 0 && larger > error_of(order[rank - 1]); --rank) order[rank] = order[rank - 1];

        const Integer last = ordered_length(limit, count) - 1;
        Integer i = rank + 1;
        for (; i < last && larger < error_of(order[i]); ++i) order[i - 1] = order[i];
        if (i < last) {
            order[i - 1] = worst;
            Integer k = last - 1;
            for (; k >= i && smaller >= error_of(order[k]); --k) order[k + 1] = order[k];
            order[k + 1] = newest;
        } else {
            order[last - 1] = worst;
            order[last] = newest;
        }
    }
    worst = order[rank];
}

}  // namespace xel::quadrature
