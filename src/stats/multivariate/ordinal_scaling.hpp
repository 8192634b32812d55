// Points whose distances come in the order of given dissimilarities, as far as that can be: J. B. Kruskal, Nonmetric
// multidimensional scaling: a numerical method, Psychometrika 29 (1964), 115-129.
#pragma once

#include <cstddef>

#include "xel/types.h"

namespace xel::stats {

// The ascending numbers that are closest to y. sizes is room for n elements.
void fit_ascending(std::ptrdiff_t n, const double y[], double fitted[], double sizes[]);

// The distances between n points, or their squares, packed row by row. x holds the first coordinate of all points, then
// the second one, and so on.
void find_distances(std::ptrdiff_t n, std::ptrdiff_t dimensions, const double x[], bool squares, double d[]);

// Points to be placed, in arrays that the functions of a search share.
struct OrdinalScaling {
    std::ptrdiff_t n, dimensions, missing;
    bool of_squares;
    const Integer* ranks;  // of the pairs by their dissimilarities, from 1; missing pairs come first
    // The distances and the ascending numbers closest to them, in the order of the pairs and in that of their ranks.
    // The fitted distance of a missing pair is 0.
    double *distances, *sorted, *sorted_fit, *fit;

    // How far the distances are from ascending ones, between 0 and 1, and the gradient of that unless g is null.
    // Coincident points have the stress 1.
    double find_stress(const double x[], double g[]) const;

private:
    void find_gradient(const double x[], double stress, double length2, double g[]) const;
};

// A dissimilarity below 0 is missing. order is room for all pairs.
void rank_dissimilarities(std::ptrdiff_t pairs, const double d[], Integer order[], Integer ranks[]);

}  // namespace xel::stats
