// The constraints of the dense solvers.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "frame/machine.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/tolerances.hpp"
#include "xel/types.h"

namespace xel::optim {

// bl <= (x, A x) <= bu, where A has nclin rows of neighbouring elements. The bounds of the n variables come first, then
// those of the general constraints; all are numbered from 0.
struct LinearConstraints {
    Integer n, nclin;
    MatrixView<const double> a;
    const double *bl, *bu;
    double inf_bound;      // a bound of this size is none
    const double* featol;  // how far each constraint may be violated (tolerance)
    const double* anorm;   // the lengths of the rows of A
    double unit = 1.0;     // of the variables, where it is less (find_unit)
    bool adapts = true;    // whether tolerances are meant in such units: those that a caller sets aren't

    std::ptrdiff_t count() const { return std::ptrdiff_t{n} + nclin; }
    bool has_lower(std::ptrdiff_t j) const { return bl[j] > -inf_bound; }
    bool has_upper(std::ptrdiff_t j) const { return bu[j] < inf_bound; }
    // The bound that a constraint in the working set keeps to.
    double bound(std::ptrdiff_t j, Integer state) const { return state > 1 ? bu[j] : bl[j]; }
    // Rounding errors are no violation of a large bound: those of a value that many steps have added up to.
    double tolerance(std::ptrdiff_t j) const
    {
        constexpr double error_of_value = 64.0 * precision;
        return std::max(featol[j], error_of_value * std::min(std::fabs(bl[j]), std::fabs(bu[j])));
    }
    // Whether an error of a constraint's value at x is none that counts. Where large terms make up a row, their
    // rounding errors may exceed the tolerance, and above all those of x, which comes from solving with the working
    // set. An infinite value satisfies nothing, whichever side of the bound it is on.
    bool tolerates(std::ptrdiff_t j, double error, const double x[]) const
    {
        constexpr double error_of_solution = 256.0 * precision;
        if (j < n) return error <= tolerance(j);
        return std::isfinite(error) && (error <= tolerance(j) || error <= error_of_solution * terms(j - n, x));
    }
    // Whether x satisfies the general constraints.
    bool rows_hold(const double x[]) const
    {
        for (std::ptrdiff_t i = 0, j = n; i < nclin; ++i, ++j) {
            const double value = dot(n, &a(i, 0), x);
            if (!tolerates(j, std::max({0.0, bl[j] - value, value - bu[j]}), x)) return false;
        }
        return true;
    }
    // The size of what row i of A x is the sum of.
    double terms(std::ptrdiff_t i, const double x[]) const
    {
        double sum = 0.0;
        for (std::ptrdiff_t k = 0; k < n; ++k) sum += std::fabs(a(i, k) * x[k]);
        return sum;
    }
    double value(std::ptrdiff_t j, const double x[], const double ax[]) const { return j < n ? x[j] : ax[j - n]; }
    double length(std::ptrdiff_t j) const { return j < n ? 1.0 : anorm[j - n]; }
    // What counts as 1 in a constraint's value. In a large unit a row has small coefficients and bounds, which matter
    // as much as others.
    double one(std::ptrdiff_t j) const
    {
        return unit * unit_for(std::max(length(j), std::min(std::fabs(bl[j]), std::fabs(bu[j])) / unit));
    }
    // What a tolerance is a multiple of.
    double measure(std::ptrdiff_t j) const { return adapts ? one(j) : 1.0; }
    // The size of the variables, if it is far below 1: as far as bounds tell, or else, where all are 0 or none, what the
    // owner knows (0: nothing). Where all variables are small, so are violations that count.
    double find_unit(double otherwise) const
    {
        double largest = 0.0;
        for (std::ptrdiff_t j = 0; j < count(); ++j)
            for (const double bound : {std::fabs(bl[j]), std::fabs(bu[j])})
                if (bound < inf_bound && bound > largest * length(j)) largest = bound / length(j);
        return unit_for(largest > 0.0 ? largest : otherwise);
    }
    void set_tolerances(double ftol, double tolerances[]) const
    {
        for (std::ptrdiff_t j = 0; j < count(); ++j) tolerances[j] = ftol * measure(j);
    }

    // How far variable j is from the nearer one of its bounds.
    double room(std::ptrdiff_t j, const double x[]) const { return std::min(x[j] - bl[j], bu[j] - x[j]); }
    // Brings x back within its bounds, where rounding errors and tolerances have carried it over them: a function may
    // have no value there.
    void keep_within(double x[]) const
    {
        for (std::ptrdiff_t j = 0; j < n; ++j) {
            if (has_lower(j)) x[j] = std::max(x[j], bl[j]);
            if (has_upper(j)) x[j] = std::min(x[j], bu[j]);
        }
    }

    // ax := A x
    void multiply(const double x[], double ax[]) const
    {
        if (nclin > 0) general_product<double>(NoTranspose, {a.first, a.down, nclin, n, nclin, n}, 1.0, x, 0.0, ax);
    }
};

}  // namespace xel::optim
