// All zeros of a polynomial at once, each by Newton's method but kept from the others: O. Aberth, Iteration methods for
// finding all zeros of a polynomial simultaneously, 1973.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <type_traits>
#include <utility>

#include "roots/polynomial_value.hpp"
#include "roots/polynomial_zeros.hpp"
#include "roots/quadratic.hpp"

namespace xel::roots {

// Where |p| is this part of the bound on its error, no step makes it smaller. The bound itself is rarely reached.
inline constexpr double settled = 1.0 / 64.0;

// A polynomial at points of any size, whatever the range of its coefficients: z is counted in a power of two that
// leaves all terms that matter in range.
template <class T>
class PolynomialAnywhere {
public:
    struct Residual {
        Complex pull;  // z p'(z) / p(z), the reciprocal of Newton's correction relative to z
        double size;   // |p| relative to the bound on its error
    };

    // work: 3 (n + 1) elements.
    PolynomialAnywhere(Integer n, const T a[], T work[])
        : n_(n), a_(a), scaled_(work), reversed_(scaled_ + n + 1), quotient_(reversed_ + n + 1)
    {
        count_in(0);
    }
    Residual at(Complex z);

private:
    void count_in(int unit);
    bool is_in_sight(int exponent) const;

    const Integer n_;
    const T* const a_;
    T *const scaled_, *const reversed_, *const quotient_;
    int unit_;  // the exponent of the power of two
};

template <class T>
void PolynomialAnywhere<T>::count_in(int unit)
{
    unit_ = unit;
    std::int64_t largest = std::numeric_limits<std::int64_t>::min();
    for (std::ptrdiff_t k = 0; k <= n_; ++k)
        if (!is_zero(a_[k]))
            largest = std::max(largest, exponent_of(largest_part(a_[k])) + std::int64_t{unit} * (n_ - k));

    // High up in the range, yet with room for the sums.
    constexpr std::int64_t top = 900, underflow = -3000;
    for (std::ptrdiff_t k = 0; k <= n_; ++k) {
        const std::int64_t shift = std::int64_t{unit} * (n_ - k) + top - largest;
        scaled_[k] = reversed_[n_ - k] = times_power_of_two(a_[k], static_cast<int>(std::max(shift, underflow)));
    }
}

// Whether the present unit does for points with this exponent. Inside the unit circle the constant term keeps the sum
// in range, outside of it the leading one.
template <class T>
bool PolynomialAnywhere<T>::is_in_sight(int exponent) const
{
    const T nearest_term = exponent <= unit_ ? scaled_[n_] : scaled_[0];
    return largest_part(nearest_term) > 0x1p-800 && std::abs(exponent - unit_) < 1000;
}

template <class T>
typename PolynomialAnywhere<T>::Residual PolynomialAnywhere<T>::at(Complex z)
{
    const int exponent = exponent_of(modulus(z));
    if (exponent != unit_ && !is_in_sight(exponent)) count_in(exponent);
    z = times_power_of_two(z, -unit_);

    // Powers can't overflow inside the unit circle. For a point outside, z^n p(1/z) has the reciprocal zeros.
    const bool inside = modulus(z) <= 1.0;
    const Complex t = inside ? z : Complex{1.0, 0.0} / z;
    const auto measure = [&](const auto& value) -> Residual {
        // Where even the bound is out of range, nothing is known.
        const Complex p = as_complex(value.p);
        const double size = value.error > smallest ? modulus(p) / value.error : std::numeric_limits<double>::infinity();
        if (size <= settled) return {{}, size};
        const Complex pull = t * as_complex(value.slope) / p;
        return {inside ? pull : Complex{static_cast<double>(n_), 0.0} - pull, size};
    };
    const T* const a = inside ? scaled_ : reversed_;
    if constexpr (std::is_same_v<T, double>)
        if (t.im == 0.0) return measure(evaluate(t.re, n_, a, quotient_));
    return measure(evaluate(t, n_, a, quotient_));
}

template <class T>
class ZerosTogether {
public:
    using Residual = typename PolynomialAnywhere<T>::Residual;

    // a: coefficients with a_0 and a_n nonzero; work: 3 (n + 1) elements, residuals: n, logarithms: n + 1.
    ZerosTogether(Integer n, const T a[], T work[], Residual residuals[], double logarithms[], Complex zeros[])
        : n_(n), a_(a), p_(n, a, work), residuals_(residuals), logarithms_(logarithms), zeros_(zeros)
    {
    }

    // Finds all zeros, with no start values from outside.
    Integer find();
    // Improves the zeros in the array; those of a real polynomial stay in conjugate pairs. False if one of them is
    // lost.
    bool improve()
    {
        if (!iterate(std::is_same_v<T, double>)) return false;
        centre_clusters();
        return true;
    }

private:
    void place();
    void pair_up();
    bool iterate(bool in_pairs);
    bool improve_each(bool in_pairs);
    bool improve_one(Integer i, bool in_pairs);
    Complex repulsion(Complex z) const;
    struct Cluster {
        Complex centre;
        double radius, free_radius;  // there is no other zero up to free_radius from the centre
        Integer count;

        bool holds(Complex z) const { return modulus(z - centre) < free_radius; }
    };
    void centre_clusters();
    bool centre_cluster(Integer first);
    Complex error_of_mean(const Cluster& cluster);
    // The rounding of z itself changes p by up to n roundings of its terms.
    bool is_good(Integer i) const { return residuals_[i].size <= n_ + 10.0; }
    void drop_lost();

    const Integer n_;
    const T* const a_;
    PolynomialAnywhere<T> p_;
    Residual* const residuals_;
    double* const logarithms_;
    Complex* const zeros_;
    Integer first_ = 0;  // the zeros before this one are out of range
};

template <class T>
Integer ZerosTogether<T>::find()
{
    place();
    bool found = iterate(false);
    if (found && std::is_same_v<T, double>) {
        pair_up();
        found = improve();
    }
    return first_ > 0 ? XE_POLY_OVFLOW : found ? XE_NOERROR : XE_POLY_NOT_CONV;
}

// Puts the start values on the circles where two terms of the polynomial balance and outweigh all others: D. A. Bini,
// Numerical computation of polynomial zeros by means of Aberth's method, 1996.
template <class T>
void ZerosTogether<T>::place()
{
    for (std::ptrdiff_t k = 0; k <= n_; ++k) logarithms_[k] = std::log2(modulus(a_[k]));
    for (Integer upper = n_, lower; upper > 0; upper = lower) {
        double steepest = -std::numeric_limits<double>::infinity();
        lower = 0;
        for (Integer k = 0; k < upper; ++k) {
            const double slope = (logarithms_[k] - logarithms_[upper]) / (upper - k);
            if (slope < steepest) continue;
            steepest = slope;
            lower = k;
        }
        const double radius = std::exp2(-steepest);
        if (radius >= out_of_range) {
            first_ = upper;
            std::fill_n(zeros_, upper, missing_zero);
            return;
        }
        for (Integer i = lower; i < upper; ++i) {
            // An angle without symmetry about the real axis, which the iteration could not leave.
            const double angle =
                2.0 * pi * (static_cast<double>(i - lower) / (upper - lower) + upper / (n_ + 1.0)) + 0.7;
            zeros_[i] = radius > smallest ? Complex{std::cos(angle), std::sin(angle)} * radius : Complex{0.0, 0.0};
        }
    }
}

// The zeros of a real polynomial are real or come in pairs, but for their errors.
template <class T>
void ZerosTogether<T>::pair_up()
{
    for (Integer i = n_ - 1; i >= first_; --i) {
        Integer partner = i;
        double nearest = 2.0 * std::fabs(zeros_[i].im);
        for (Integer j = first_; j < i; ++j) {
            const double distance = modulus(zeros_[j] - conjugate(zeros_[i]));
            if (distance >= nearest) continue;
            nearest = distance;
            partner = j;
        }
        if (partner == i) {
            zeros_[i].im = 0.0;
        } else {
            std::swap(zeros_[partner], zeros_[i - 1]);
            zeros_[i - 1] = conjugate(zeros_[i]);
            --i;
        }
    }
}

template <class T>
bool ZerosTogether<T>::iterate(bool in_pairs)
{
    // A zero at the origin is exact, or too small for a number.
    for (Integer i = first_; i < n_; ++i) residuals_[i] = is_zero(zeros_[i]) ? Residual{{}, 0.0} : p_.at(zeros_[i]);
    // Ten passes are usual. Multiple zeros take more, as do those to which the start was far.
    for (int pass = 0; pass < 200 && improve_each(in_pairs); ++pass) continue;
    for (Integer i = first_; i < n_; ++i) {
        if (is_good(i)) continue;
        drop_lost();
        return false;
    }
    return true;
}

// Takes one step with each zero. Returns whether any of them has moved.
template <class T>
bool ZerosTogether<T>::improve_each(bool in_pairs)
{
    bool any_moved = false;
    for (Integer i = n_ - 1; i >= first_; --i) {
        const bool has_conjugate = in_pairs && zeros_[i].im != 0.0;
        if (residuals_[i].size > settled && improve_one(i, in_pairs)) any_moved = true;
        if (!has_conjugate) continue;
        zeros_[i - 1] = conjugate(zeros_[i]);
        residuals_[i - 1] = {conjugate(residuals_[i].pull), residuals_[i].size};
        --i;
    }
    return any_moved;
}

template <class T>
bool ZerosTogether<T>::improve_one(Integer i, bool in_pairs)
{
    Complex next = zeros_[i] - zeros_[i] / (residuals_[i].pull - repulsion(zeros_[i]));
    if (in_pairs && zeros_[i].im == 0.0) next.im = 0.0;
    if (is_zero(next) || !std::isfinite(largest_part(next))) return false;
    // Below the bound on the error of p, only the last digits can gain. The zeros of a cluster would lose more.
    if (residuals_[i].size <= 1.0 && modulus(next - zeros_[i]) > 0x1p-40 * modulus(zeros_[i])) return false;
    const Residual there = p_.at(next);
    // A good zero only changes for a much better one, a lost one for any other.
    if (is_good(i) && !(there.size < 0.5 * residuals_[i].size)) return false;
    zeros_[i] = next;
    residuals_[i] = there;
    return true;
}

// The sum of z / (z - z_j), which keeps two zeros from ending in the same one.
template <class T>
Complex ZerosTogether<T>::repulsion(Complex z) const
{
    const double unit = times_power_of_two(1.0, -exponent_of(modulus(z)));
    Complex sum{0.0, 0.0};
    for (Integer j = first_; j < n_; ++j) {
        const double x = (z.re - zeros_[j].re) * unit, y = (z.im - zeros_[j].im) * unit;
        const double square = x * x + y * y;
        // The zero itself doesn't count, nor does one whose squared distance is out of range.
        const bool counts = square > 0.0 && square <= largest_double;
        const double weight = counts ? 1.0 / square : 0.0;
        sum.re += counts ? x * weight : 0.0;
        sum.im -= counts ? y * weight : 0.0;
    }
    return sum * (z * unit);
}

// A multiple zero comes out as a cluster. Its members are uncertain, but their mean is as good as a single zero; unless
// they were found one by one, with the errors of others that have become right since.
template <class T>
void ZerosTogether<T>::centre_clusters()
{
    // The mean of a cluster depends a little on those of the others.
    for (int pass = 0; pass < 10; ++pass) {
        bool any_moved = false;
        for (Integer i = first_; i < n_; ++i) any_moved |= !is_zero(zeros_[i]) && centre_cluster(i);
        if (!any_moved) return;
    }
}

// The cluster of which this is the first member, if it is one.
template <class T>
bool ZerosTogether<T>::centre_cluster(Integer first)
{
    constexpr bool mirrored = std::is_same_v<T, double>;  // each zero has its conjugate
    const Complex z = zeros_[first];
    if (mirrored && z.im < 0.0) return false;

    const double size = modulus(z);
    Cluster cluster{z, 0.0, 0.5 * size, 0};
    Complex offsets{0.0, 0.0};
    for (Integer j = first_; j < n_; ++j) {
        const Complex offset = zeros_[j] - z;
        const double distance = modulus(offset);
        if (distance > size / 16.0) {
            cluster.free_radius = std::min(cluster.free_radius, 0.5 * distance);
            continue;
        }
        if (j < first && !(mirrored && zeros_[j].im < 0.0)) return false;
        offsets += offset;
        cluster.radius = std::max(cluster.radius, distance);
        ++cluster.count;
    }
    if (cluster.count < 2 || cluster.free_radius < 4.0 * cluster.radius) return false;
    cluster.centre += offsets * (1.0 / cluster.count);

    Complex error = error_of_mean(cluster);
    if (mirrored && cluster.holds(conjugate(z))) error.im = 0.0;
    if (!(modulus(error) > 2.0 * precision * size && modulus(error) < cluster.free_radius)) return false;
    for (Integer j = first_; j < n_; ++j) {
        if (cluster.holds(zeros_[j])) zeros_[j] += error;
        else if (mirrored && cluster.holds(conjugate(zeros_[j]))) zeros_[j] += conjugate(error);
    }
    return true;
}

// How far the mean of a cluster is from where p has it. At some distance p is well known, and p'/p is the sum of
// 1 / (z - z_j) over its zeros. The uncertainty within the cluster cancels between opposite points.
template <class T>
Complex ZerosTogether<T>::error_of_mean(const Cluster& cluster)
{
    Complex sum{0.0, 0.0};
    for (const double r : {cluster.free_radius, -cluster.free_radius}) {
        const Complex z = cluster.centre + Complex{r, 0.0};
        sum += (p_.at(z).pull - repulsion(z)) * (r / cluster.count) / z * r;
    }
    return sum * 0.5;
}

// Leaves only the zeros that were found, at the end.
template <class T>
void ZerosTogether<T>::drop_lost()
{
    Integer kept = n_;
    for (Integer i = n_ - 1; i >= first_; --i)
        if (is_good(i)) zeros_[--kept] = zeros_[i];
    std::fill_n(zeros_, kept, missing_zero);
}

}  // namespace xel::roots
