// Symmetric matrices with known eigenvalues.
#pragma once

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "support/matrices.hpp"

namespace xel::test {

// The eigenvalues stand in ascending order with repeats kept, so they can be compared by position
// with another ascending list.
struct PublishedMatrix {
    std::string name;
    Matrix<double> a;
    std::vector<double> eigenvalues;
};

// Both functions take indices from 1, while a(i, j) counts from 0. eigenvalue may give its values
// in any order.
template <class Element, class Eigenvalue>
PublishedMatrix published_matrix(const char* name, Integer n, Element element, Eigenvalue eigenvalue)
{
    PublishedMatrix problem{name, Matrix<double>(n, n), {}};
    for (Integer i = 0; i < n; ++i) {
        for (Integer j = 0; j < n; ++j) problem.a(i, j) = element(i + 1, j + 1);
        problem.eigenvalues.push_back(eigenvalue(i + 1));
    }
    // The formulas don't all rise with k: that of min(i, j) gives its largest value at k = 1.
    std::sort(problem.eigenvalues.begin(), problem.eigenvalues.end());
    return problem;
}

inline std::vector<PublishedMatrix> published_matrices()
{
    constexpr Integer n = 60;
    // Eight rows of 8, two on each line, so element (2, 1) is rosser[8], 196.
    const std::vector<double> rosser = {
        611,  196, -192, 407, -8,  -52,  -49, 29,   196, 899,  113, -192, -71,  -43, -8,   -44,  //
        -192, 113, 899,  196, 61,  49,   8,   52,   407, -192, 196, 611,  8,    44,  59,   -23,  //
        -8,   -71, 61,   8,   411, -599, 208, 208,  -52, -43,  49,  44,   -599, 411, 208,  208,  //
        -49,  -8,  8,    59,  208, 208,  99,  -911, 29,  -44,  52,  -23,  208,  208, -911, 99};
    // About 1020.049 and 509.902, which puts the eigenvalue 0.098 beside 0, and 1019.902, 1020 and
    // 1020.049 close together, besides the double 1000.
    const double root = 10.0 * std::sqrt(10405.0), near = 100.0 * std::sqrt(26.0);
    const double rosser_values[] = {-root, 0.0, 510.0 - near, 1000.0, 1000.0, 510.0 + near, 1020.0, root};
    return {
        published_matrix(
            "second differences", n, [](int i, int j) { return i == j               ? 2.0
                                                             : std::abs(i - j) == 1 ? -1.0
                                                                                    : 0.0; },
            [](int k) { return 4.0 * std::pow(std::sin(k * pi / (2 * (n + 1))), 2); }),
        published_matrix(
            "min(i, j)", n, [](int i, int j) { return double(std::min(i, j)); },
            [](int k) { return 0.25 / std::pow(std::sin((2 * k - 1) * pi / (4 * n + 2)), 2); }),
        published_matrix(
            "Clement", n,
            [](int i, int j) {
                // Beside the diagonal stands sqrt(k (n - k)), k being the smaller index: sqrt(59)
                // at (1, 2) and at (2, 1).
                return std::abs(i - j) == 1 ? std::sqrt(double(std::min(i, j)) * (n - std::min(i, j))) : 0.0;
            },
            [](int k) { return double(2 * k - 1 - n); }),
        published_matrix(
            "one large, others equal", n, [](int i, int j) { return i == j ? 2.0 : 1.0; },
            [](int k) { return k == n ? n + 1.0 : 1.0; }),
        published_matrix(
            "Rosser", 8, [&](int i, int j) { return rosser[(i - 1) * 8 + j - 1]; },
            [&](int k) { return rosser_values[k - 1]; }),
    };
}

// The largest difference of two lists of eigenvalues, relative to the largest of b and n times the precision.
inline double distance(const std::vector<double>& a, const std::vector<double>& b)
{
    // Compares by position, so both lists need the same order, and a at least as many elements as
    // b.
    double largest = 0.0, error = 0.0;
    for (std::size_t k = 0; k < b.size(); ++k) {
        largest = std::max(largest, std::fabs(b[k]));
        if (!(std::fabs(a[k] - b[k]) <= error)) error = std::fabs(a[k] - b[k]);
    }
    // Equal lists leave here before the division, which would be 0 / 0 if b is empty or all zeros.
    return error == 0.0 ? 0.0 : error / largest / (b.size() * precision);
}

}  // namespace xel::test
