// The weights of observations, 1 / sigma where that is the standard deviation. Without an array, all are 1.
#pragma once

#include <cstddef>

namespace xel::fitting {

struct Weights {
    const double* given;

    double operator[](std::ptrdiff_t i) const { return given == nullptr ? 1.0 : given[i]; }
};

}  // namespace xel::fitting
