// The units that a solver counts in. Its tests and first steps are made for numbers near 1, so that problems with tiny or
// huge ones are brought to ordinary units at the door: a solver works on arrays of its own, and what its caller gives, sees
// and gets back keeps his units. All of them are powers of two, so that nothing is rounded on the way.
//
//     Units units(n);
//     if (!units) return report.out_of_memory();
//     units[j] = Units::of_size(size);          1 where its numbers are ordinary
//     units.function = Units::at_most_1(size);  that of f, or of all residuals
//     units.take_variables(x, own_x);           his number = unit * own number
//     units.return_slopes(own_g, g);            his slope = unit of f / unit of x * own slope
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
    explicit Units(std::ptrdiff_t n) : n_(n), memory_(array(variables_, n), array(callers_, n))
    {
        if (memory_) std::fill_n(variables_, n, 1.0);
    }
    explicit operator bool() const { return static_cast<bool>(memory_); }

    double function = 1.0;
    double operator[](std::ptrdiff_t j) const { return variables_[j]; }
    double& operator[](std::ptrdiff_t j) { return variables_[j]; }
    bool are_callers() const
    {
        return function == 1.0 && std::all_of(variables_, variables_ + n_, [](double unit) { return unit == 1.0; });
    }

    // ---- How large a unit is ----

    // Numbers of ordinary size are counted as they are.
    static bool is_ordinary(double size)
    {
        constexpr double least = 0.01, most = 1000.0;
        return size >= least && size <= most;
    }
    static double of_size(double size) { return is_ordinary(size) ? 1.0 : power_near(size); }
    // Sets the unit of variable j, which has this size for the caller. Returns whether it has changed.
    bool choose(std::ptrdiff_t j, double size)
    {
        const double before = std::exchange(variables_[j], of_size(size));
        return variables_[j] != before;
    }
    // Whether the solver's numbers are ordinary, or zero.
    bool suit(const double own[]) const
    {
        return std::all_of(own, own + n_, [](double x) { return x == 0.0 || is_ordinary(std::fabs(x)); });
    }
    static double at_most_1(double size) { return std::min(1.0, power_near(size)); }

    // ---- From the caller's units and back; either array may be the other one ----

    void take_variables(const double callers[], double own[]) const
    {
        for (std::ptrdiff_t j = 0; j < n_; ++j) own[j] = callers[j] / variables_[j];
    }
    void return_variables(const double own[], double callers[]) const
    {
        for (std::ptrdiff_t j = 0; j < n_; ++j) callers[j] = own[j] * variables_[j];
    }
    // The caller's numbers in place, until the next call.
    const double* callers(const double own[]) const
    {
        return_variables(own, callers_);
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
    double *variables_ = nullptr, *callers_ = nullptr;
    const WorkArrays memory_;
};

}  // namespace xel::optim
