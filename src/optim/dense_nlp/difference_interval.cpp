/*
 * Searches for a good difference interval, one trial for each call of take(). The two new values
 * become slopes, a curvature and the share of noise in them, and the first trial settles for good
 * whether h grows or shrinks and by what factor. Each later trial is then accepted, dropped for
 * the one before it, or followed by another. All state lives in the structure between calls, so
 * the caller has to evaluate at the new h until done is set.
 */
#include "optim/dense_nlp/difference_interval.hpp"

#include <algorithm>

#include "frame/text.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"
#include "xel/internal/frame.h"

namespace xel::optim {
namespace {

// How much of a difference may be noise. A second difference with hardly any leaves room for a shorter interval.
constexpr double most_noise = 0.1, hardly_any = 0.001;

}  // namespace

void DifferenceInterval::take(double f1, double f2)
{
    ++rounds;
    const Estimate previous{h, slope, central_slope, curvature};
    const Noise noise = measure(f1, f2);
    const bool is_first = rounds == 1;
    if (is_first) choose_change(noise.of_curvature);
    if (!is_first && goes_too_far(noise.of_curvature)) {
        // The step from too little noise to too much has jumped over the wanted range, so the
        // longer interval and its estimates come back.
        h = previous_h;
        central_slope = previous.central_slope;
        curvature = previous.curvature;
        done = true;
    } else {
        // A value that is no number must show in the result: it is no noise.
        if ((is_first || is_noisy || change == Change::shortens) && !(noise.of_slope > most_noise)) {
            // Once false it stays so. While h shrinks the latest trial with a clear slope is kept,
            // while it grows the first one, which is the shortest. give_up() falls back on it.
            is_noisy = false;
            kept = {h, slope, central_slope, curvature};
        }
        done = shows_curvature(noise.of_curvature);
    }
    if (done) {
        conclude();
    } else if (rounds >= most_rounds) {
        give_up();
    } else {
        // h changes only when another trial follows, so that conclude() sees the interval that its
        // estimates belong to.
        previous_h = h;
        if (change == Change::shortens) h /= factor;
        if (change == Change::lengthens) h *= factor;
    }
    if (traces) trace_verdict();
}

// For f = x^2 at x = 1 with h = 0.1 the values 1, 1.21 and 1.44 give the slopes 2.1 and 2.2, but a
// central_slope of (4.84 - 3 - 1.44) / 0.2 = 2 and a curvature of 0.02 / 0.01 = 2, both exact for
// a quadratic.
DifferenceInterval::Noise DifferenceInterval::measure(double f1, double f2)
{
    slope = bounded_quotient(f1 - f, h);
    const double wide_slope = bounded_quotient(f2 - f, 2.0 * h);
    central_slope = bounded_quotient(4.0 * f1 - 3.0 * f - f2, 2.0 * h);
    curvature = bounded_quotient(bounded_quotient(f - 2.0 * f1 + f2, h), h);
    // A first difference holds up to two errors and a second one up to four, hence the factors 0.5
    // and 0.25. The smaller slope counts, as it has more noise.
    const Noise noise{bounded_quotient(error, 0.5 * std::fabs(h) * std::min(std::fabs(slope), std::fabs(wide_slope))),
                      bounded_quotient(error, 0.25 * std::fabs(curvature) * h * h)};
    if (traces) trace_values(f1, f2, wide_slope, noise);
    return noise;
}

// With f_prec = 1e-12 the factor is about 21 for longer intervals and 208 for shorter ones. Were
// the noise no number, both comparisons would fail and h would stay the same until the rounds are
// used up.
void DifferenceInterval::choose_change(double noise)
{
    change = noise < hardly_any ? Change::shortens : noise > most_noise ? Change::lengthens : Change::none;
    factor = 0.25 * std::pow(f_prec, -0.16) * (change == Change::shortens ? 10.0 : 1.0);
}

bool DifferenceInterval::goes_too_far(double noise) const { return change == Change::shortens && noise > most_noise; }

bool DifferenceInterval::shows_curvature(double noise) const
{
    // While h grows, a trial with hardly any noise is good enough too; going back would gain
    // nothing.
    return noise <= most_noise && (change == Change::lengthens || noise >= hardly_any);
}

void DifferenceInterval::conclude()
{
    central = std::fabs(h);
    // This balances curvature, h|c|/2, against noise, 2 error/h. With error = 1e-12 and a
    // curvature of 4, best is 1e-6 and each part 2e-6, together the 4e-6 of best * |c|.
    best = 2.0 * std::sqrt(error) / std::sqrt(std::fabs(curvature));
    error_bound = std::max(std::fabs(slope - central_slope), best * std::fabs(curvature));
    // Tested first, as a comparison with something that is no number would be false and pass for
    // usual.
    course = !std::isfinite(central_slope + curvature) ? Course::too_curved
           : 0.5 * std::fabs(slope) < error_bound      ? Course::small_slope
                                                       : Course::usual;
}

void DifferenceInterval::give_up()
{
    done = true;
    if (is_noisy) {
        course = Course::constant;
        // Nothing was learnt about the function, so the first guess serves for both kinds of
        // differences.
        central = best;
        slope = central_slope = curvature = error_bound = 0.0;
        return;
    }
    course = change == Change::lengthens ? Course::linear_or_odd : Course::too_curved;
    best = central = std::fabs(kept.h);
    slope = kept.slope;
    central_slope = kept.central_slope;
    curvature = course == Course::too_curved ? kept.curvature : 0.0;
    // Noise and curvature again, but at the kept interval, where they needn't balance. best has to
    // be set by now.
    error_bound = 2.0 * error / best + 0.5 * best * std::fabs(curvature);
}

// ---- Traces ----

void DifferenceInterval::trace_values(double f1, double f2, double wide_slope, const Noise& noise) const
{
    x04aaz(Text("\n\ne04xaz: *iter = %1ld  fx = %12.6e  *h = %12.6e\n", rounds, f, h));
    x04aaz(Text("e04xaz: f1 = %12.6e  *fdest = %12.6e\n", f1, slope));
    x04aaz(Text("e04xaz: f2 = %12.6e  fdest2 = %12.6e\n", f2, wide_slope));
    x04aaz(Text("e04xaz: *cdest = %12.6e  *sdest = %12.6e\n", central_slope, curvature));
    x04aaz(Text("e04xaz: fdcerr = %12.6e  sdcerr = %12.6e\n", noise.of_slope, noise.of_curvature));
}

void DifferenceInterval::trace_verdict() const
{
    const auto tell = [](const char* name, bool holds) {
        x04aaz(Text("e04xaz: st->%s = ", name));
        x04aaz(holds ? "TRUE\n" : "FALSE\n");
    };
    // These are the names of the fields in which e04xaz() carries the same state.
    tell("ce1big", is_noisy);
    tell("ce2big", change == Change::lengthens);
    tell("te2big", change == Change::shortens);
    if (done)
        x04aaz(Text("\ne04xaz: *inform = %1ld  *hopt = %-14.6e *errbnd = %-14.6e\n", static_cast<Integer>(course), best,
                    error_bound));
}

}  // namespace xel::optim
