// What checks of callers' derivatives share.
#pragma once

#include <algorithm>
#include <cstddef>

#include "optim/dense_nlp/promised_changes.hpp"
#include "xel/frame.h"

namespace xel::optim {

// g := 2 J' f, the gradient of f' f. Every element of J counts: one that is not a number shows in g.
inline void gradient_of_squares(Integer m, Integer n, const double f[], const double jacobian[], Integer stride,
                                double g[])
{
    if (n <= 0) return;
    std::fill_n(g, n, 0.0);
    for (std::ptrdiff_t i = 0; i < m; ++i)
        for (std::ptrdiff_t j = 0; j < n; ++j) g[j] += f[i] * jacobian[i * stride + j];
    for (Integer j = 0; j < n; ++j) g[j] *= 2.0;
}

inline Integer code_of(PromisedChanges::Outcome outcome)
{
    switch (outcome) {
        case PromisedChanges::Outcome::agree:
            return XE_NOERROR;
        case PromisedChanges::Outcome::stopped:
            return XE_USER_STOP;
        case PromisedChanges::Outcome::disagree:
            break;
    }
    return XE_DERIV_ERRORS;
}

}  // namespace xel::optim
