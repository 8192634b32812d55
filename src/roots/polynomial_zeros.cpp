#include "roots/polynomial_zeros.hpp"

#include <algorithm>
#include <cmath>

#include "frame/workspace.hpp"
#include "roots/zeros_one_by_one.hpp"
#include "roots/zeros_together.hpp"

namespace xel::roots {
namespace {

template <class T>
class PolynomialSolver {
public:
    // a: coefficients with a_0 and a_n nonzero.
    PolynomialSolver(Integer n, const T a[], Complex zeros[])
        : n_(n), a_(a), zeros_(zeros), coefficients_(size(), 5), moduli_(size()), residuals_(n)
    {
    }
    bool has_memory() const { return coefficients_ && moduli_ && residuals_; }

    // Divides by each zero as it is found. Without scaling, what overflows is not tried again.
    Integer find_one_by_one(bool scaling);
    Integer find_together() { return ZerosTogether<T>(n_, a_, work(), residuals_, moduli_, zeros_).find(); }

private:
    std::ptrdiff_t size() const { return std::ptrdiff_t{n_} + 1; }
    T* work() const { return coefficients_ + 2 * size(); }

    const Integer n_;
    const T* const a_;
    Complex* const zeros_;
    const Workspace<T> coefficients_;
    const Workspace<double> moduli_;
    const Workspace<typename ZerosTogether<T>::Residual> residuals_;
};

template <class T>
Integer PolynomialSolver<T>::find_one_by_one(bool scaling)
{
    std::fill_n(zeros_, n_, missing_zero);
    // Large coefficients keep the products of the small ones above the range's lower end. What overflows then is
    // noticed and repeated on a lower scale.
    double largest = 0.0;
    for (std::ptrdiff_t i = 0; i <= n_; ++i) largest = std::max(largest, largest_part(a_[i]));
    const int shift = scaling && n_ > 2 ? 969 - exponent_of(largest) : 0;
    std::transform(a_, a_ + size(), coefficients_.data(), [=](T c) { return times_power_of_two(c, shift); });

    T* const quotient = coefficients_ + size();
    const Integer failure = ZeroFinder<T>(n_, coefficients_, quotient, moduli_, scaling, zeros_).run();
    if (failure != XE_NOERROR || n_ <= 2) return failure;
    // The constant term isn't zero: it was lost by scaling, unless the zero is too small for a number.
    if (scaling && std::any_of(zeros_, zeros_ + n_, [](Complex z) { return is_zero(z); })) return XE_POLY_NOT_CONV;
    // Each zero was found from what earlier ones had left of the polynomial, and has the errors of those.
    return ZerosTogether<T>(n_, a_, work(), residuals_, moduli_, zeros_).improve() ? XE_NOERROR : XE_POLY_NOT_CONV;
}

}  // namespace

template <class T>
Integer find_zeros(Integer n, const T a[], bool scaling, Complex zeros[])
{
    std::fill_n(zeros, n, missing_zero);
    if (!std::all_of(a, a + n + 1, [](T c) { return std::isfinite(largest_part(c)); })) return XE_POLY_NOT_CONV;
    while (n > 0 && is_zero(a[n])) zeros[--n] = {0.0, 0.0};
    if (n == 0) return XE_NOERROR;

    PolynomialSolver<T> solver(n, a, zeros);
    if (!solver.has_memory()) return XE_ALLOC_FAIL;
    if (n <= 2) return solver.find_one_by_one(scaling);
    // Where one way doesn't converge, the other one may do.
    const Integer failure = solver.find_one_by_one(scaling);
    const bool is_final = failure == XE_NOERROR || (failure == XE_POLY_OVFLOW && !scaling);
    return is_final ? failure : solver.find_together();
}

template Integer find_zeros(Integer, const double[], bool, Complex[]);
template Integer find_zeros(Integer, const Complex[], bool, Complex[]);

}  // namespace xel::roots
