// Least-squares cubic splines with given knots.
#include "fitting/least_squares_spline.hpp"

#include <algorithm>

#include "fitting/argument_checks.hpp"
#include "fitting/band_factor.hpp"
#include "fitting/cubic_spline.hpp"
#include "frame/workspace.hpp"

namespace xel::fitting {

// Each B-spline needs a point of its own inside its support (I. J. Schoenberg and A. Whitney). The first and the last
// one aren't zero at the ends.
bool points_determine_spline(std::ptrdiff_t m, const double* x, std::ptrdiff_t n, const double* t)
{
    std::ptrdiff_t i = 0;
    for (std::ptrdiff_t j = 1; j < n - 4; ++j) {
        const double begin = std::max(x[i], t[j]), none = no_distance * (t[j + 4] - t[j]);
        while (i < m && !(x[i] - begin > none)) ++i;
        if (i == m || !(t[j + 4] - x[i] > none || j == n - 5)) return false;
    }
    return true;
}

Integer fit_spline(std::ptrdiff_t m, const double* x, const double* y, Weights weights, std::ptrdiff_t n,
                   const double* t, double* c, double& squares)
{
    BandFactor factor = {n - 4, 4, 1, nullptr, c, nullptr};
    const WorkArrays memory(array(factor.r, factor.n, factor.width), array(factor.row, factor.n));
    if (!memory) return XE_ALLOC_FAIL;

    factor.clear();
    squares = 0.0;
    std::ptrdiff_t k = 0;
    for (std::ptrdiff_t i = 0; i < m; ++i) {
        while (k < n - 8 && x[i] >= t[k + 4]) ++k;
        const auto basis = cubic_basis(t + k, x[i]);
        for (int q = 0; q < 4; ++q) factor.row[k + q] = weights[i] * basis[q];
        double rest = weights[i] * y[i];
        factor.add_row(k, k + 4, &rest);
        squares += rest * rest;
    }
    return factor.solve() ? XE_NOERROR : XE_SW_COND_FAIL;
}

}  // namespace xel::fitting
