// The zeros of a polynomial by Laguerre's method, one after the other, the smallest first as a rule: each is divided
// out before the next is sought. B. T. Smith, ZERPOL, a zero finding algorithm for polynomials using Laguerre's method,
// 1967.
#pragma once

#include <algorithm>
#include <cmath>
#include <type_traits>

#include "roots/polynomial_value.hpp"
#include "roots/polynomial_zeros.hpp"
#include "roots/quadratic.hpp"

namespace xel::roots {

struct LaguerreStep {
    Complex step;
    Complex root;        // the nearer zero of the parabola through p, p' and p''
    bool is_negligible;  // |p| is negligible beside |p'|
};

template <class V>
LaguerreStep laguerre_step(double n, V p, V slope, V half_curvature)
{
    const auto [ratio, overflow] = safe_quotient(slope, p);
    if (overflow) return {{}, {}, true};
    const Complex root = quadratic_zeros(half_curvature * (2.0 / (n * (n - 1.0))), slope * (2.0 / n), p).smaller;
    return {root / (root * as_complex(ratio * ((n - 2.0) / n)) + Complex{n - 1.0, 0.0}), root, false};
}

// The length of a step: the two solvers measure it differently.
template <class T>
double length(Complex z)
{
    return std::is_same_v<T, Complex> ? std::fabs(z.re) + std::fabs(z.im) : modulus(z);
}

// How far the next step may go: no further than the smallest zero can be.
template <class T>
double reach(double n, const LaguerreStep& next)
{
    return std::min(length<T>(next.root), std::sqrt(n) * length<T>(next.step));
}

// Where the search for a zero sets out from the origin.
struct Start {
    Complex step;
    double lower, upper;  // no zero is nearer; the smallest one is hardly farther
};

// The search for one zero. A step that does not reduce |p| is halved until it does. Before the first step, a spiral
// around the origin leads to a point from where one can be made.
template <class T>
class ZeroSearch {
public:
    enum Ending { found, overflow, not_converged };

    // quotient receives the coefficients of p without the zero, and without its conjugate if p is real.
    ZeroSearch(Integer n, const T a[], T quotient[], const Start& start)
        : n_(n),
          a_(a),
          quotient_(quotient),
          start_(start),
          p_(modulus(a[n])),
          next_(start.step),
          limit_(start.upper),
          next_limit_(start.upper)
    {
    }
    Ending run();
    Complex zero() const { return z_; }

private:
    enum class Verdict { is_zero, better, worse, out_of_range };

    void make_step();
    void continue_spiral();
    Verdict evaluate_here();
    template <class V>
    Verdict judge(const PolynomialValue<V>& value);
    double extent() const { return std::fabs(z_.re) + std::fabs(z_.im); }

    const Integer n_;
    const T* const a_;
    T* const quotient_;
    const Start& start_;

    Complex z_{};
    double p_, error_ = 0.0;     // |p(z)| and the bound on its error
    Complex next_;               // the step that z asks for
    double limit_, next_limit_;  // of its length, and of the length of the one after it
    Complex before_{}, last_{};  // where the last step began, and that step
    double p_before_ = 0.0, last_length_ = 0.0;
    bool has_moved_ = false;
};

template <class T>
typename ZeroSearch<T>::Ending ZeroSearch<T>::run()
{
    // A few steps are usual. Only the spiral may turn for very long, between zeros of very different size.
    constexpr int most_evaluations = 1000;
    Verdict verdict = Verdict::better;
    for (int evaluations = 0; evaluations < most_evaluations; ++evaluations, verdict = evaluate_here()) {
        if (verdict == Verdict::is_zero) return found;
        if (verdict == Verdict::out_of_range) return overflow;
        if (verdict == Verdict::better && length<T>(next_) <= 2.0 * limit_) {
            make_step();
        } else if (has_moved_) {
            last_ *= 0.5;
            last_length_ *= 0.5;
            if (extent() + last_length_ == extent())
                return p_ < static_cast<double>(n_) * n_ * error_ ? found : not_converged;
            z_ = before_ + last_;
        } else {
            continue_spiral();
        }
    }
    return not_converged;
}

template <class T>
void ZeroSearch<T>::make_step()
{
    before_ = z_;
    p_before_ = p_;
    last_ = next_;
    last_length_ = length<T>(next_);
    if (last_length_ > limit_) {
        last_ *= limit_ / last_length_;
        last_length_ = limit_;
    }
    limit_ = next_limit_;
    z_ = before_ + last_;
    has_moved_ = true;
}

template <class T>
void ZeroSearch<T>::continue_spiral()
{
    const double n = n_;
    if (is_zero(z_)) {
        z_ = (next_ * (1.0 / length<T>(next_))) * start_.lower;
        last_length_ = start_.lower / (n * n);
    } else {
        z_ *= Complex{-1.25 / n, 1.0};
    }
}

template <class T>
typename ZeroSearch<T>::Verdict ZeroSearch<T>::evaluate_here()
{
    if constexpr (std::is_same_v<T, double>) {
        // Close to the real axis, a real polynomial is tried on it.
        if (!(std::fabs(z_.im) > 0.2 * last_length_)) {
            z_.im = 0.0;
            return judge(evaluate(z_.re, n_, a_, quotient_));
        }
    }
    return judge(evaluate(z_, n_, a_, quotient_));
}

template <class T>
template <class V>
typename ZeroSearch<T>::Verdict ZeroSearch<T>::judge(const PolynomialValue<V>& value)
{
    if (!value.in_range()) return Verdict::out_of_range;
    p_ = modulus(value.p);
    error_ = value.error;
    if (p_ <= error_) return Verdict::is_zero;
    if (has_moved_ && p_ >= p_before_) return Verdict::worse;

    const LaguerreStep laguerre = laguerre_step(n_, value.p, value.slope, value.half_curvature);
    if (laguerre.is_negligible || extent() + length<T>(laguerre.step) == extent()) return Verdict::is_zero;
    next_ = laguerre.step;
    next_limit_ = reach<T>(n_, laguerre);
    return Verdict::better;
}

// Takes the zeros off one by one, until a quadratic is left.
template <class T>
class ZeroFinder {
public:
    // a: the coefficients, which are changed; quotient and moduli: n + 1 elements each.
    ZeroFinder(Integer n, T a[], T quotient[], double moduli[], bool scaling, Complex zeros[])
        : n_(n), a_(a), quotient_(quotient), moduli_(moduli), scaling_(scaling), zeros_(zeros)
    {
    }
    Integer run();

private:
    void scale(int exponent)
    {
        for (Integer i = 0; i <= n_; ++i) a_[i] = times_power_of_two(a_[i], exponent);
    }
    bool constant_is_negligible(Start& start) const;
    double newton_for_bound(double t) const;
    Integer find_next(const Start& start);
    Integer find_last() const;

    Integer n_;
    T *const a_, *const quotient_;
    double* const moduli_;
    const bool scaling_;
    Complex* const zeros_;
};

template <class T>
Integer ZeroFinder<T>::run()
{
    while (n_ > 2) {
        Start start;
        if (is_zero(a_[n_]) || constant_is_negligible(start)) {
            zeros_[--n_] = {0.0, 0.0};
            continue;
        }
        if (const Integer failure = find_next(start); failure != XE_NOERROR) return failure;
    }
    return find_last();
}

template <class T>
bool ZeroFinder<T>::constant_is_negligible(Start& start) const
{
    const double n = n_;
    const LaguerreStep laguerre = laguerre_step(n, a_[n_], a_[n_ - 1], a_[n_ - 2]);
    if (laguerre.is_negligible) return true;

    for (Integer i = 0; i <= n_; ++i) moduli_[i] = modulus(a_[i]);
    // The zeros' geometric mean.
    const double mean = std::exp((std::log(moduli_[n_]) - std::log(moduli_[0])) / n + 0.001);
    const double upper = std::min(1.0001 * reach<T>(n, laguerre), mean);

    // Newton's method falls towards the radius within which the constant outweighs all other terms.
    double lower = upper, next = newton_for_bound(upper);
    while (next < lower) {
        lower = next;
        next = newton_for_bound(lower);
    }
    start = {laguerre.step, 0.99999 * lower, std::min(1.445 * n * next, upper)};
    return false;
}

// A step of Newton's method towards the t with F(t) = |a_0| t^n + ... + |a_(n-1)| t = |a_n|. Between logarithms F is
// nearly a straight line, so that a few steps do from any distance; by t itself they would be as many as n.
template <class T>
double ZeroFinder<T>::newton_for_bound(double t) const
{
    // F = t q, F' = q + t q'. q and q' are scaled down together as they grow.
    constexpr double large = 0x1p300;
    double unit = 1.0, log_unit = 0.0, q = moduli_[0], slope = 0.0;
    const auto scale_down = [&] {
        while (q > large || slope > large) {
            q /= large;
            slope /= large;
            unit /= large;
            log_unit -= std::log(large);
        }
    };
    for (Integer i = 1; i < n_; ++i) {
        scale_down();
        slope = slope * t + q;
        q = q * t + unit * moduli_[i];
    }
    scale_down();
    const double excess = std::log(q) + std::log(t) - log_unit - std::log(moduli_[n_]);
    return t * std::exp(-excess * q / (q + t * slope));
}

template <class T>
Integer ZeroFinder<T>::find_next(const Start& start)
{
    for (;;) {
        ZeroSearch<T> search(n_, a_, quotient_, start);
        switch (search.run()) {
            case ZeroSearch<T>::not_converged:
                return XE_POLY_NOT_CONV;
            case ZeroSearch<T>::overflow:
                if (!scaling_) return XE_POLY_OVFLOW;
                scale(-54);
                // Coefficients that scaling has turned to 0 would move the zeros.
                if (is_zero(a_[0]) || is_zero(a_[n_])) return XE_POLY_OVFLOW;
                continue;
            case ZeroSearch<T>::found:
                break;
        }

        const Complex zero = search.zero();
        zeros_[--n_] = zero;
        if (std::is_same_v<T, double> && zero.im != 0.0) zeros_[--n_] = conjugate(zero);
        std::copy(quotient_ + 1, quotient_ + n_ + 1, a_ + 1);
        return XE_NOERROR;
    }
}

template <class T>
Integer ZeroFinder<T>::find_last() const
{
    if (n_ == 2) {
        const QuadraticZeros last = quadratic_zeros(a_[0], a_[1], a_[2]);
        zeros_[0] = last.larger;
        zeros_[1] = last.smaller;
    } else if (n_ == 1) {
        zeros_[0] = as_complex(-a_[1] / a_[0]);
    }
    for (Integer i = 0; i < n_; ++i) {
        if (std::isfinite(zeros_[i].re) && std::isfinite(zeros_[i].im)) continue;
        zeros_[i] = missing_zero;
        return XE_POLY_OVFLOW;
    }
    return XE_NOERROR;
}

}  // namespace xel::roots
