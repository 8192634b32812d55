#include "stats/basic/deviates.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "special/gamma.hpp"
#include "special/incomplete_gamma.hpp"
#include "stats/basic/incomplete_beta.hpp"
#include "stats/basic/normal.hpp"

namespace xel::stats {
namespace {

// A tail probability as a function of u, the logarithm of the point or of its odds. The density of u is log-concave for
// every gamma and beta distribution, and so are the tails: Newton's iteration on the logarithm of one comes from any
// start to the side from which it can't overshoot any more.
struct TailAt {
    double tail;
    double density;        // the derivative of the tail by u, with its sign
    double density_slope;  // of ln |density|
};

// Looks for the point with the tail probability p from x on. inside: any point where the tail doesn't underflow.
template <class TailOf>
Deviate search(double x, double inside, double p, TailOf&& tail_of)
{
    for (int evaluations = 0; evaluations < most_evaluations; ++evaluations) {
        if (x < smallest || x > largest_double) {
            // A step from where the tail is flat goes much too far. Only from the end of the range it tells something.
            const double end = x < smallest ? smallest : largest_double;
            if (inside == end) return {x < smallest ? 0.0 : HUGE_VAL, Deviate::out_of_range};
            x = end;
        }
        const TailAt here = tail_of(x);
        if (here.tail == 0.0) {
            x = std::sqrt(x) * std::sqrt(inside);
            continue;
        }
        inside = x;
        // The quotient is infinite where the tail has hardly a digit left.
        const double growth = here.density / here.tail, quotient = p / here.tail;
        const double distance = quotient > largest_double ? std::log(p) - std::log(here.tail) : std::log(quotient);
        double step = distance / growth;
        // Halley's correction, as long as it is small enough to be one.
        if (std::fabs(distance) < 1.0) step /= 1.0 + 0.5 * step * (here.density_slope - growth);
        x *= std::exp(step);
        // The error of this step is the cube of the distance.
        if (std::fabs(distance) < 1e-5 || std::fabs(step) < 2.0 * precision) return {x};
        if (std::isnan(x)) break;
    }
    return {x, Deviate::not_converged};
}

// With a parameter of that size or above the whole distribution lies within the last digit of its mean.
constexpr double one_point_from = 1e33;

// Odds near the ones that leave the lower tail p <= 1/2.
double beta_start(double a, double b, double p)
{
    if (a > 1.0 && b > 1.0) {
        // Carter's approximation to Fisher's z.
        const double z = normal_deviate(p), s = 1.0 / (2.0 * a - 1.0), t = 1.0 / (2.0 * b - 1.0);
        const double h = 2.0 / (s + t), r = (z * z - 3.0) / 6.0;
        const double log_f = 2.0 * (z * std::sqrt(h + r) / h + (t - s) * (r + 5.0 / 6.0 - 2.0 / (3.0 * h)));
        return a / b * std::exp(log_f);
    }
    const double x = std::exp(beta_log_x(a, b, p));
    return x < 1.0 ? x / (1.0 - x) : a / b;
}

}  // namespace

Deviate gamma_deviate(double a, const Tails& at)
{
    if (a > one_point_from) return {a};
    const double log_gamma = special::log_gamma(a);
    // Wilson and Hilferty's cube, or the power of x with which the distribution begins if that is larger; far out, what
    // the exponential decay leaves.
    const bool is_lower = at.lower <= at.upper;
    const double z = is_lower ? normal_deviate(at.lower) : -normal_deviate(at.upper);
    const double spread = 1.0 / (9.0 * a);
    const double cube = std::max(0.0, 1.0 - spread + z * std::sqrt(spread));
    double x = std::max(a * cube * cube * cube, std::exp((std::log(at.lower * a) + log_gamma) / a));
    if (x > 2.2 * a + 3.0) x = -std::log(at.upper) + (a - 1.0) * std::log(x) - log_gamma;

    return search(x, a, is_lower ? at.lower : at.upper, [&](double point) -> TailAt {
        const special::GammaRatios ratios = special::incomplete_gamma(a, point);
        const double density = a * special::leading_factor(a, point);
        return {is_lower ? ratios.p : ratios.q, is_lower ? density : -density, a - point};
    });
}

Deviate beta_deviate_odds(double a, double b, const Tails& at)
{
    if (std::min(a, b) > one_point_from) return {a / b};
    if (at.lower > at.upper) {
        const Deviate mirrored = beta_deviate_odds(b, a, at.swapped());
        return {1.0 / mirrored.value, mirrored.outcome};
    }
    return search(beta_start(a, b, at.lower), a / b, at.lower, [&](double odds) -> TailAt {
        const BetaPoint point = beta_point_of_odds(a, b, odds);
        const BetaTails tails = beta_tails(a, b, point);
        return {tails.lower, tails.height, -point.excess};
    });
}

}  // namespace xel::stats
