#include "roots/polynomial_zeros.hpp"

#include <algorithm>
#include <cmath>
#include <type_traits>

#include "frame/workspace.hpp"
#include "roots/polynomial_value.hpp"
#include "roots/quadratic.hpp"

namespace xel {
namespace {

struct LaguerreStep {
    Complex step;
    Complex root;        // of the parabola through p, p' and p'' that is nearer
    bool is_negligible;  // p is, beside p'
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
    for (Verdict verdict = Verdict::better;; verdict = evaluate_here()) {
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

// t - f(t) / f'(t) for f(t) = |a_0| t^n + ... + |a_(n-1)| t - |a_n|.
template <class T>
double ZeroFinder<T>::newton_for_bound(double t) const
{
    // f = t q - |a_n|, f' = q + t q'. Only their quotient matters, so all of it is scaled down as it grows.
    constexpr double large = 0x1p300;
    double unit = 1.0, q = moduli_[0], slope = 0.0;
    const auto scale_down = [&] {
        while (q > large || slope > large) {
            q /= large;
            slope /= large;
            unit /= large;
        }
    };
    for (Integer i = 1; i < n_; ++i) {
        scale_down();
        slope = slope * t + q;
        q = q * t + unit * moduli_[i];
    }
    scale_down();
    return t - (t * q - unit * moduli_[n_]) / (q + t * slope);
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
                // Zeros would move with what is lost.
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
    for (Integer i = 0; i < n_; ++i)
        if (!std::isfinite(zeros_[i].re) || !std::isfinite(zeros_[i].im)) return XE_POLY_OVFLOW;
    return XE_NOERROR;
}

// Corrects the zeros by the polynomial as it was given: each was found from what earlier ones had left of it, and has
// their errors.
template <class T>
class ZeroCorrection {
public:
    // a: the coefficients scaled to the range; reversed and quotient: n + 1 elements each.
    ZeroCorrection(Integer n, const T a[], T reversed[], T quotient[], Complex zeros[])
        : n_(n), a_(a), reversed_(reversed), quotient_(quotient), zeros_(zeros)
    {
        std::reverse_copy(a, a + n + 1, reversed);
    }
    // False when a zero isn't one.
    bool run() const;

private:
    struct Residual {
        Complex newton;  // the correction by Newton's method
        double size;     // |p| relative to the bound on its error
    };
    Residual residual(Complex z) const;
    Complex correction(Integer i, Complex newton) const;
    bool correct_each() const;

    const Integer n_;
    const T *const a_, *const reversed_;
    T* const quotient_;
    Complex* const zeros_;
};

template <class T>
typename ZeroCorrection<T>::Residual ZeroCorrection<T>::residual(Complex z) const
{
    // Powers of z can't overflow inside the unit circle; outside, z^n p(1/z) has the reciprocal zeros.
    const bool inside = modulus(z) <= 1.0;
    const Complex t = inside ? z : Complex{1.0, 0.0} / z;
    const auto measure = [&](const auto& value) -> Residual {
        const Complex p = as_complex(value.p), slope = as_complex(value.slope);
        const double size = is_zero(p) ? 0.0 : modulus(p) / value.error;
        return {inside ? p / slope : p / (t * (p * static_cast<double>(n_) - t * slope)), size};
    };
    const T* const a = inside ? a_ : reversed_;
    if constexpr (std::is_same_v<T, double>)
        if (t.im == 0.0) return measure(evaluate(t.re, n_, a, quotient_));
    return measure(evaluate(t, n_, a, quotient_));
}

// Newton's correction, kept from the other zeros as in the method of Ehrlich and Aberth.
template <class T>
Complex ZeroCorrection<T>::correction(Integer i, Complex newton) const
{
    Complex repulsion{0.0, 0.0};
    for (Integer j = 0; j < n_; ++j) {
        const Complex distance = zeros_[i] - zeros_[j];
        if (!is_zero(distance)) repulsion += Complex{1.0, 0.0} / distance;
    }
    return newton / (Complex{1.0, 0.0} - newton * repulsion);
}

template <class T>
bool ZeroCorrection<T>::run() const
{
    // One pass settles all, unless the polynomial is so sensitive that divisions have led some of them astray.
    for (int pass = 0; pass < 50; ++pass)
        if (correct_each()) return true;
    return false;
}

template <class T>
bool ZeroCorrection<T>::correct_each() const
{
    const double settled = static_cast<double>(n_) * n_;
    bool all_settled = true;
    for (Integer i = n_ - 1; i >= 0; --i) {
        // A zero at the origin is exact, or too small for a number.
        if (is_zero(zeros_[i])) continue;
        const bool has_conjugate = std::is_same_v<T, double> && zeros_[i].im != 0.0;
        Residual here = residual(zeros_[i]);
        for (int step = 0; step < 4 && here.size > 1.0; ++step) {
            Complex next = zeros_[i] - correction(i, here.newton);
            if (std::is_same_v<T, double> && !has_conjugate) next.im = 0.0;
            const Residual there = residual(next);
            // A good zero only changes for a better one, a lost one for any other.
            if (!(there.size < (here.size <= settled ? here.size : largest))) break;
            zeros_[i] = next;
            if (has_conjugate) zeros_[i - 1] = conjugate(next);
            here = there;
        }
        all_settled = all_settled && here.size <= settled;
        i -= has_conjugate;
    }
    return all_settled;
}

}  // namespace

template <class T>
Integer find_zeros(Integer n, const T a[], bool scaling, Complex zeros[])
{
    double largest = 0.0;
    for (std::ptrdiff_t i = 0; i <= n; ++i) {
        if (!std::isfinite(largest_part(a[i]))) return XE_POLY_NOT_CONV;
        largest = std::max(largest, largest_part(a[i]));
    }

    const std::ptrdiff_t size = std::ptrdiff_t{n} + 1;
    const Workspace<T> coefficients(size, 2), rest(size), quotient(size);
    const Workspace<double> moduli(size);
    if (!coefficients || !rest || !quotient || !moduli) return XE_ALLOC_FAIL;

    // Large coefficients keep the products of the small ones above the range's lower end. What overflows then is
    // noticed and repeated on a lower scale.
    const int exponent = 969 - exponent_of(largest);
    for (std::ptrdiff_t i = 0; i < size; ++i) {
        coefficients[i] = times_power_of_two(a[i], exponent);
        rest[i] = scaling && n > 2 ? coefficients[i] : a[i];
    }
    const Integer failure = ZeroFinder<T>(n, rest, quotient, moduli, scaling, zeros).run();
    if (failure != XE_NOERROR || n <= 2) return failure;
    const ZeroCorrection<T> correction(n, coefficients, coefficients + size, quotient, zeros);
    return correction.run() ? XE_NOERROR : XE_POLY_NOT_CONV;
}

template Integer find_zeros(Integer, const double[], bool, Complex[]);
template Integer find_zeros(Integer, const Complex[], bool, Complex[]);

}  // namespace xel
