// What a multistep method knows of the solution: column j, from 0 on, of its history is h^j / j! times the derivative
// of order j.
#pragma once

#include <cstddef>

#include "xel/types.h"

namespace xel::ode {

class MultistepHistory {
public:
    MultistepHistory(double* first, std::ptrdiff_t stride, std::ptrdiff_t n) : first_(first), stride_(stride), n_(n) {}

    double* column(Integer j) const { return first_ + j * stride_; }

    // Moves on by one step along the polynomial of the given order, or back again.
    void advance(Integer order) const { shift(1.0, order); }
    void retreat(Integer order) const { shift(-1.0, order); }

    // Scales the history for a step that is ratio times as long.
    void rescale(double ratio, Integer order) const
    {
        double factor = 1.0;
        for (Integer j = 1; j <= order; ++j) {
            factor *= ratio;
            double* const y = column(j);
            for (std::ptrdiff_t k = 0; k < n_; ++k) y[k] *= factor;
        }
    }

    // Adds weights[j] times the change of the solution to each column j.
    void correct(const double weights[], Integer order, const double change[]) const
    {
        for (Integer j = 0; j <= order; ++j) add(weights[j] / weights[0], change, column(j));
    }

private:
    void shift(double direction, Integer order) const
    {
        for (Integer first = order; first > 0; --first)
            for (Integer j = first; j <= order; ++j) add(direction, column(j), column(j - 1));
    }

    void add(double factor, const double* x, double* y) const
    {
#pragma GCC ivdep
        for (std::ptrdiff_t k = 0; k < n_; ++k) y[k] += factor * x[k];
    }

    double* first_;
    std::ptrdiff_t stride_, n_;
};

}  // namespace xel::ode
