/*
 * Runs a series through the factors of a seasonal model and finds the quadratic form, the
 * determinant and the derivatives that an exact Gaussian likelihood is made of. filter comes
 * first, since product and start_group read the forms it leaves. start_group prepares a base that
 * differentiate merely delays for each coefficient. The determinant depends on the autoregression
 * alone: multiply_out joins its two polynomials, and a recursion takes the result apart order by
 * order.
 */
#include "stats/timeseries/seasonal_filter.hpp"

#include <cmath>

#include "linalg/kernels/vectors.hpp"
#include "stats/timeseries/autocorrelations.hpp"

namespace xel::stats {

void Polynomial::multiply(std::ptrdiff_t n, double x[]) const
{
    // Backwards, so that the earlier values it reads are still the old ones.
    for (std::ptrdiff_t t = n; t-- > 0;)
        for (std::ptrdiff_t k = 1; k <= order && k * step <= t; ++k) x[t] -= c[k - 1] * x[t - k * step];
}

void Polynomial::divide(std::ptrdiff_t n, double x[]) const
{
    // Forwards, so that the earlier values are results already: with c_1 = 0.5 and step 1, (1, 0,
    // 0) becomes (1, 0.5, 0.25), and multiply turns it back.
    for (std::ptrdiff_t t = 0; t < n; ++t)
        for (std::ptrdiff_t k = 1; k <= order && k * step <= t; ++k) x[t] += c[k - 1] * x[t - k * step];
}

void Polynomial::multiply_reversed(std::ptrdiff_t n, double x[]) const
{
    if (order == 0) return;
    for (std::ptrdiff_t t = n; t-- > 0;) {
        // Summed apart, because the term of k = order reads x[t] itself. k runs down so that the
        // delay grows from 0 and the loop can stop where the series begins.
        double sum = span() <= t ? x[t - span()] : 0.0;
        for (std::ptrdiff_t k = order; k > 0 && (order - k) * step <= t; --k)
            sum -= c[k - 1] * x[t - (order - k) * step];
        x[t] = sum;
    }
}

// The caller has to set the determinant beforehand. When the result is outside, it may hold a part
// of the product.
Stability find_stability(std::ptrdiff_t order, double margin, double c[], double* determinant)
{
    Stability result = Stability::inside;
    for (std::ptrdiff_t j = order; j > 0; --j) {
        const double a = c[j - 1], size = std::fabs(a);
        if (!(size <= 1.0 + margin)) return Stability::outside;
        const bool inside = size < 1.0 - margin;
        if (!inside) result = Stability::on_boundary;
        const double rest = (1.0 - a) * (1.0 + a);
        if (inside && determinant != nullptr) *determinant *= rest;
        for (std::ptrdiff_t i = 0, l = j - 2; i <= l; ++i, --l) {
            const double front = c[i] + a * c[l], back = c[l] + a * c[i];
            // On the boundary the polynomial is its own reverse, and its derivative tells where the other zeros are.
            if (!inside && !(std::fabs(front) < margin * j && std::fabs(back) < margin * j)) return Stability::outside;
            // On the boundary, c = (1.2, -1) has front = 1.2 - 1.2 = 0, and c[0] becomes 1.2 * 1 /
            // 2 = 0.6. That is inside at the next order, but the result stays on_boundary.
            c[i] = inside ? front / rest : c[i] * (j - 1.0 - i) / j;
            // A middle coefficient is its own partner and would be scaled twice on the boundary.
            if (l != i) c[l] = inside ? back / rest : c[l] * (j - 1.0 - l) / j;
        }
    }
    return result;
}

// The polynomials stand in the order of Group, whose values index them, and point into the
// caller's coefficients.
SeasonalFilter::SeasonalFilter(const Xel_ArimaOrders& o, const double coefficients[], std::ptrdiff_t n)
    : polynomials_{{coefficients, o.p, 1},
                   {coefficients + o.p, o.q, 1},
                   {coefficients + o.p + o.q, o.bigp, o.s},
                   {coefficients + o.p + o.q + o.bigp, o.bigq, o.s}},
      n_(n),
      span_(autoregressive_span(o))
{
}

void SeasonalFilter::filter(const FilteredSeries& x) const
{
    polynomials_[static_cast<int>(Group::seasonal_theta)].divide(n_, x.y);
    polynomials_[static_cast<int>(Group::theta)].divide(n_, x.y);
    std::copy_n(x.y, n_, x.a);
    // f starts from y as a does, so it has to be copied before the loop changes a copy. The series
    // needs at least span_ values.
    std::copy_n(x.y, span_, x.f);
    for (const Group group : {Group::seasonal_phi, Group::phi}) {
        polynomials_[static_cast<int>(group)].multiply(n_, x.a);
        polynomials_[static_cast<int>(group)].multiply_reversed(span_, x.f);
    }
}

// For phi = 0.5 alone and v = (1, 0), a = (1, -0.5) and f = (-0.5), which gives 1.25 - 0.25 = 1.
double SeasonalFilter::product(const FilteredSeries& first, const FilteredSeries& second) const
{
    return dot_in_parts(n_, first.a, second.a) - dot_in_parts(span_, first.f, second.f);
}

void SeasonalFilter::shift(std::ptrdiff_t n, const double x[], std::ptrdiff_t steps, double later[])
{
    // A delay longer than the series leaves zeros alone.
    steps = std::min(steps, n);
    std::fill_n(later, steps, 0.0);
    std::copy_n(x, n - steps, later + steps);
}

// What the derivatives by the coefficients of a group have in common but for a delay.
void SeasonalFilter::start_group(const FilteredSeries& x, Group group, const FilteredSeries& base) const
{
    const Polynomial& own = polynomials_[static_cast<int>(group)];
    // a holds 1 / theta, whose derivative by theta_i is B^i / theta^2, so a divided once more by
    // its own polynomial serves the whole group.
    if (group == Group::theta || group == Group::seasonal_theta) {
        std::copy_n(x.a, n_, base.a);
        std::copy_n(x.f, span_, base.f);
        own.divide(n_, base.a);
        own.divide(span_, base.f);
        return;
    }
    // a is linear in phi_i, so its own polynomial drops out and -B^i times the other one applied
    // to y remains.
    const Polynomial& other = polynomials_[static_cast<int>(group == Group::phi ? Group::seasonal_phi : Group::phi)];
    for (std::ptrdiff_t t = 0; t < n_; ++t) base.a[t] = -x.y[t];
    for (std::ptrdiff_t t = 0; t < span_; ++t) base.f[t] = -x.y[t];
    other.multiply(n_, base.a);
    other.multiply_reversed(span_, base.f);
}

// The coefficients c_1, ..., c_span of the product 1 - c_1 B - ... of the autoregression's polynomials.
void SeasonalFilter::multiply_out(double c[]) const
{
    // Multiplies a single 1 by both polynomials. 0.5 at lag 1 and 0.4 at lag 2 give c_1 = 0.5, c_2
    // = 0.4 and c_3 = -0.2; c[0] stays 1.
    std::fill_n(c, span_ + 1, 0.0);
    c[0] = 1.0;
    polynomials_[static_cast<int>(Group::phi)].multiply(span_ + 1, c);
    polynomials_[static_cast<int>(Group::seasonal_phi)].multiply(span_ + 1, c);
    for (std::ptrdiff_t j = 1; j <= span_; ++j) c[j] = -c[j];
}

double SeasonalFilter::log_determinant(double work[]) const
{
    if (span_ == 0) return 0.0;
    multiply_out(work);
    double sum = 0.0;
    for (std::ptrdiff_t j = span_; j > 0; --j) {
        const double a = work[j];
        // Needs a stable autoregression, or the logarithm has no finite value. A single
        // coefficient 0.5 gives -log(0.75) = 0.288.
        sum -= j * std::log((1.0 - a) * (1.0 + a));
        lower_order(static_cast<Integer>(j - 1), a, work + 1);
    }
    return sum;
}

void SeasonalFilter::find_determinant_slopes(double slopes[], double work[]) const
{
    const Polynomial &phi = polynomials_[static_cast<int>(Group::phi)],
                     &seasonal = polynomials_[static_cast<int>(Group::seasonal_phi)];
    double *const c = work, *const tangent = work + span_ + 1;
    // The recursion of Durbin and Levinson downwards, with the derivative by one coefficient at a time.
    for (std::ptrdiff_t k = 0; k < phi.order + seasonal.order; ++k) {
        // The tangent is a power of B times the other polynomial.
        const bool is_phi = k < phi.order;
        // Built anew for each coefficient, because the recursion below destroys c.
        multiply_out(c);
        std::fill_n(tangent, span_ + 1, 0.0);
        tangent[is_phi ? k + 1 : (k - phi.order + 1) * seasonal.step] = 1.0;
        (is_phi ? seasonal : phi).multiply(span_ + 1, tangent);

        slopes[k] = 0.0;
        for (std::ptrdiff_t j = span_; j > 0; --j) {
            const double a = c[j], slope = tangent[j], rest = (1.0 - a) * (1.0 + a), change = 2.0 * a * slope / rest;
            // The derivative of -j log(1 - a^2). A single coefficient 0.5 gives 2 * 0.5 / 0.75 =
            // 1.333.
            slopes[k] += j * change;
            const auto lowered = [&](double own, double other) { return (own + a * other) / rest; };
            for (std::ptrdiff_t i = 1, l = j - 1; i <= l; ++i, --l) {
                const double front = c[i], back = c[l], front_slope = tangent[i], back_slope = tangent[l];
                c[i] = lowered(front, back);
                c[l] = lowered(back, front);
                // The quotient rule: change stands for the derivative of 1 / rest, and c[i] is the
                // lowered value here, while front and back are the old ones.
                tangent[i] = lowered(front_slope, back_slope) + slope * back / rest + c[i] * change;
                tangent[l] = lowered(back_slope, front_slope) + slope * front / rest + c[l] * change;
            }
        }
    }
}

}  // namespace xel::stats
