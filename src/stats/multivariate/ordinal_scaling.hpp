// Points whose distances come in the order of given dissimilarities, as far as that can be: J. B. Kruskal, Nonmetric
// multidimensional scaling: a numerical method, Psychometrika 29 (1964), 115-129.
#pragma once

#include <cstddef>

#include "frame/workspace.hpp"
#include "xel/types.h"

namespace xel::stats {

// The ascending numbers that are closest to y. sizes is room for n elements.
void fit_ascending(std::ptrdiff_t n, const double y[], double fitted[], double sizes[]);

// The distances between n points, or their squares, packed row by row. x holds the first coordinate of all points, then
// the second one, and so on.
void find_distances(std::ptrdiff_t n, std::ptrdiff_t dimensions, const double x[], bool squares, double d[]);

// Both in the order of the pairs, and in that of their dissimilarities.
struct FittedDistances {
    double *distances, *sorted, *sorted_fit, *fit;
};

class Stress {
public:
    // A pair whose dissimilarity is negative takes no part; its fitted distance is 0.
    Stress(std::ptrdiff_t n, std::ptrdiff_t dimensions, const double dissimilarities[], bool of_squares,
           const FittedDistances& found);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // How far the distances are from ascending ones, between 0 and 1, and the gradient of that. Coincident points have
    // the stress 1.
    double evaluate(const double x[], double g[]);

private:
    void find_gradient(const double x[], double stress, double length2, double g[]);

    const std::ptrdiff_t n_, dimensions_, pairs_;
    std::ptrdiff_t missing_ = 0;
    const double* const dissimilarities_;
    const bool of_squares_;
    const FittedDistances found_;
    std::ptrdiff_t* order_ = nullptr;  // of the pairs by their dissimilarities
    double* pulls_ = nullptr;          // of the earlier points on one
    const WorkArrays memory_;
};

}  // namespace xel::stats
