// Data as the statistical functions receive them: a row for each observation, a column for each variable.
#pragma once

#include <cstddef>

#include "frame/machine.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel::stats {

// An observation of weight 0 takes no part in anything, whatever it holds.
struct Observations {
    Integer n, m;  // observations, variables
    MatrixView<const double> x;
    const double* weights = nullptr;    // null: all are 1
    const Integer* selected = nullptr;  // those variables take part for which this is positive; null: all

    bool takes_part(std::ptrdiff_t i) const { return weights == nullptr || weights[i] > 0.0; }
    double weight(std::ptrdiff_t i) const { return weights == nullptr ? 1.0 : weights[i]; }
    bool has_variable(std::ptrdiff_t j) const { return selected == nullptr || selected[j] > 0; }

    // How many observations, and how many variables, take part.
    Integer effective_n() const
    {
        Integer count = 0;
        for (Integer i = 0; i < n; ++i) count += takes_part(i);
        return count;
    }
    Integer variables() const
    {
        Integer count = 0;
        for (Integer j = 0; j < m; ++j) count += has_variable(j);
        return count;
    }
};

// How far the sum of n weights exceeds what an estimate takes of it, such as 1 for a mean: the degrees of freedom that
// are left, or 0. Decimal weights that add up to 1 may seem to add up to more, by rounding errors.
inline double freedom_left(double sum_of_weights, double taken, Integer n)
{
    const double left = sum_of_weights - taken;
    return left > n * precision * taken ? left : 0.0;
}

}  // namespace xel::stats
