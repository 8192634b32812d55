// The units that a solver counts in. Its tests and first steps are made for numbers near 1, so that problems with tiny
// or huge ones are brought to ordinary units at the door: a solver works on arrays of its own, and what its caller
// gives, sees and gets back keeps its units. All of them are powers of two, so that nothing is rounded on the way. A
// variable that is large only because it lies far from the origin is counted from where it is.
//
//     Units units(n);
//     if (!units) return report.out_of_memory();
//     units[j] = Units::of_size(size);          1 where its numbers are ordinary
//     units.function = Units::at_most_1(size);  that of f, or of all residuals
//     units.count_from(j, x[j], size);          for one far from the origin; that of the others is 0
//     units.take_variables(x, own_x);           caller's number = origin + unit * own number
//     units.return_slopes(own_g, g);            caller's slope = unit of f / unit of x * own slope
//     units.take_jacobian(m, jacobian, own);    the same for m functions that share a unit
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <utility>

#include "frame/workspace.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "optim/smooth/sizes.hpp"

namespace xel::optim {

class Units {
public:
    explicit Units(std::ptrdiff_t n) : n_(n), memory_(array(variables_, n), array(origins_, n), array(callers_, n))
    {
        if (!memory_) return;
        std::fill_n(variables_, n, 1.0);
        std::fill_n(origins_, n, 0.0);
    }
    explicit operator bool() const { return static_cast<bool>(memory_); }

    double function = 1.0;
    double operator[](std::ptrdiff_t j) const { return variables_[j]; }
    double& operator[](std::ptrdiff_t j) { return variables_[j]; }
    const double* origins() const { return origins_; }
    // What the last digit of the caller's number is in its own unit, where that lies far from the origin; else 0.
    double last_digit(std::ptrdiff_t j) const { return precision * std::fabs(origins_[j] / variables_[j]); }
    bool are_callers() const
    {
        return function == 1.0 && std::all_of(variables_, variables_ + n_, [](double unit) { return unit == 1.0; }) &&
               std::all_of(origins_, origins_ + n_, [](double origin) { return origin == 0.0; });
    }

    // ---- How large a unit is ----

    // Numbers of ordinary size are counted as they are.
    static bool is_ordinary(double size) { return size >= least_ordinary && size <= largest_ordinary; }
    static double of_size(double size) { return is_ordinary(size) ? 1.0 : power_near(size); }
    // Sets the unit of variable j, which has this size for the caller. Beside odd ones an ordinary size has its unit,
    // too. Returns whether it has changed.
    bool choose(std::ptrdiff_t j, double size, bool are_all_ordinary = true)
    {
        const double before = std::exchange(variables_[j], are_all_ordinary ? of_size(size) : power_near(size));
        origins_[j] = 0.0;
        return variables_[j] != before;
    }
    void count_from(std::ptrdiff_t j, double x, double size)
    {
        origins_[j] = x;
        variables_[j] = power_near(size);
    }
    // Whether all numbers are ordinary, or zero.
    bool suit(const double x[]) const
    {
        return std::all_of(x, x + n_, [](double x_j) { return x_j == 0.0 || is_ordinary(std::fabs(x_j)); });
    }
    static double at_most_1(double size) { return std::min(1.0, power_near(size)); }

    // ---- From the caller's units and back; either array may be the other one ----

    void take_variables(const double callers[], double own[]) const
    {
        for (std::ptrdiff_t j = 0; j < n_; ++j) own[j] = (callers[j] - origins_[j]) / variables_[j];
    }
    // A bound of variable j, moved towards inside, if need be, so far that it isn't beyond the caller's.
    double own_bound(std::ptrdiff_t j, double bound, double inside) const
    {
        const double own = (bound - origins_[j]) / variables_[j], back = origins_[j] + own * variables_[j];
        return (inside > 0.0 ? back < bound : back > bound) ? std::nextafter(own, inside) : own;
    }
    void return_variables(const double own[], double callers[]) const
    {
        for (std::ptrdiff_t j = 0; j < n_; ++j) callers[j] = origins_[j] + own[j] * variables_[j];
    }
    // The caller's numbers in place, until the next call.
    const double* callers(const double own[]) const
    {
        return_variables(own, callers_);
        return callers_;
    }
    const double* callers_step(const double own[]) const
    {
        for (std::ptrdiff_t j = 0; j < n_; ++j) callers_[j] = own[j] * variables_[j];
        return callers_;
    }
    void take_slopes(const double callers[], double own[]) const
    {
        const double share = 1.0 / function;
        for (std::ptrdiff_t j = 0; j < n_; ++j) own[j] = callers[j] * share * variables_[j];
    }
    void return_slopes(const double own[], double callers[]) const
    {
        for (std::ptrdiff_t j = 0; j < n_; ++j) callers[j] = own[j] / variables_[j] * function;
    }
    void take_values(std::ptrdiff_t m, const double callers[], double own[]) const
    {
        const double share = 1.0 / function;
        for (std::ptrdiff_t i = 0; i < m; ++i) own[i] = callers[i] * share;
    }
    void return_values(std::ptrdiff_t m, const double own[], double callers[]) const
    {
        for (std::ptrdiff_t i = 0; i < m; ++i) callers[i] = own[i] * function;
    }
    void take_jacobian(std::ptrdiff_t m, const MatrixView<double>& callers, const MatrixView<double>& own) const
    {
        for (std::ptrdiff_t i = 0; i < m; ++i) take_slopes(&callers(i, 0), &own(i, 0));
    }
    void return_jacobian(std::ptrdiff_t m, const MatrixView<double>& own, const MatrixView<double>& callers) const
    {
        for (std::ptrdiff_t i = 0; i < m; ++i) return_slopes(&own(i, 0), &callers(i, 0));
    }

private:
    // 2^k <= size < 2^(k+1), as far as squares of such units are numbers; 1 where the size is none.
    static double power_near(double size)
    {
        constexpr int farthest = 400;
        if (!(size > 0.0) || !std::isfinite(size)) return 1.0;
        return std::ldexp(1.0, std::clamp(std::ilogb(size), -farthest, farthest));
    }

    const std::ptrdiff_t n_;
    double *variables_ = nullptr, *origins_ = nullptr, *callers_ = nullptr;
    const WorkArrays memory_;
};

}  // namespace xel::optim
