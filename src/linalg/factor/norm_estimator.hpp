// A lower bound for the 1-norm of a matrix that is only known by its products with vectors (Higham's method).
#pragma once

#include <cmath>

#include "linalg/kernels/vectors.hpp"
#include "xel/types.h"

namespace xel {

// What the caller shall put in the place of x before the next step.
enum class Product : Integer { none = 0, plain = 1, transposed = 2 };

// Where the estimation goes on with the next product.
enum class EstimateStage : Integer { sign_sums = 1, first_unit = 2, unit_column = 3, next_unit = 4, last_check = 5 };

struct EstimateState {
    Integer units;  // how many unit vectors there were so far, and 1
    EstimateStage stage;
    Integer index;  // the index of the last unit vector, counted from 1
};

// One estimation for a matrix of order n. The arrays and the estimate belong to the caller and last from step to step.
struct NormEstimator {
    Integer n;
    double *x, *v, *estimate;
    Integer* sign;

    Product start(EstimateState& state) const
    {
        fill(n, 1.0 / n, x);
        state.stage = EstimateStage::sign_sums;
        return Product::plain;
    }

    Product step(EstimateState& state) const
    {
        switch (state.stage) {
            case EstimateStage::first_unit:
                state.units = 2;
                return take_unit(state, index_of_largest(n, x));
            case EstimateStage::unit_column: {
                copy(n, x, v);
                const double before = *estimate;
                *estimate = absolute_sum(n, v);
                if (has_same_signs() || *estimate <= before) return take_last(state);
                return take_signs(state, EstimateStage::next_unit);
            }
            case EstimateStage::next_unit: {
                const std::ptrdiff_t largest = index_of_largest(n, x);
                if (std::fabs(x[state.index - 1]) == std::fabs(x[largest]) || state.units > 4) {
                    state.index = static_cast<Integer>(largest) + 1;
                    return take_last(state);
                }
                ++state.units;
                return take_unit(state, largest);
            }
            case EstimateStage::last_check:
                if (const double bound = 2.0 * absolute_sum(n, x) / (3.0 * n); bound > *estimate) {
                    copy(n, x, v);
                    *estimate = bound;
                }
                return Product::none;
            case EstimateStage::sign_sums:
                break;
        }
        if (n == 1) {
            v[0] = x[0];
            *estimate = std::fabs(x[0]);
            return Product::none;
        }
        *estimate = absolute_sum(n, x);
        return take_signs(state, EstimateStage::first_unit);
    }

private:
    static double sign_of(double x) { return x > 0.0 ? 1.0 : -1.0; }

    bool has_same_signs() const
    {
        for (Integer i = 0; i < n; ++i)
            if (sign_of(x[i]) != sign[i]) return false;
        return true;
    }
    Product take_signs(EstimateState& state, EstimateStage next) const
    {
        for (Integer i = 0; i < n; ++i) {
            x[i] = sign_of(x[i]);
            sign[i] = static_cast<Integer>(x[i]);
        }
        state.stage = next;
        return Product::transposed;
    }
    Product take_unit(EstimateState& state, std::ptrdiff_t index) const
    {
        fill(n, 0.0, x);
        x[index] = 1.0;
        state.index = static_cast<Integer>(index) + 1;
        state.stage = EstimateStage::unit_column;
        return Product::plain;
    }
    // The last product is that of a vector of alternating signs, against matrices whose norm the other vectors miss.
    Product take_last(EstimateState& state) const
    {
        for (Integer i = 0; i < n; ++i) x[i] = (i % 2 == 0 ? 1.0 : -1.0) * (1.0 + double(i) / (n - 1));
        state.stage = EstimateStage::last_check;
        return Product::plain;
    }
};

}  // namespace xel
