/*
 * Chooses the size of the first step by probing how fast f changes. begin() asks for f at a
 * slightly displaced t, which gives the rate of change in t; up to three perturbed solutions then
 * give a rate in y. go_on() takes each answer and either asks for the next perturbation or
 * finishes with the step. The state stays in s_ between the questions, and the work vectors are
 * reused, so the order of the assignments matters.
 */
#include "ode/adams_start.hpp"

namespace xel::ode {
namespace {

// The shape of the next perturbation: along a given direction, or of a given size in each component.
enum Kind : Integer { along_slopes = 1, along_weights = 2, by_changes = 3, by_weights = 4 };
// For these kinds perturb() scales the direction. For the other two the direction already has the
// wanted size and the scale is just 1 or -1.
bool has_direction(Integer kind) { return kind == along_slopes || kind == by_changes; }

// size with the sign of another number, where 0 counts as negative.
double with_sign_of(double size, double sign) { return sign > 0.0 ? std::fabs(size) : -std::fabs(size); }

}  // namespace

AdamsRequest AdamsStart::begin(double& t, double b)
{
    s_.start = t;
    s_.range = b - t;
    s_.longest = std::fabs(s_.range);
    s_.power = 2.0 / (order_ + 1);
    s_.relative = std::pow(tiniest_, 0.375);  // a difference over it keeps most digits of a derivative
    s_.size_of_y = norm(at_.y);
    const double size = std::fabs(t);
    // t is displaced by at least 100 of its rounding errors. At t = 0 the range gives the measure.
    s_.dt = with_sign_of(std::max(std::min(s_.relative * size, s_.longest), 100.0 * tiniest_ * size), s_.range);
    // At t = 0 both bounds above are 0, and a displacement of 0 would leave nothing to divide by.
    if (s_.dt == 0.0) s_.dt = s_.relative * s_.range;
    t = s_.start + s_.dt;
    return AdamsRequest::start_slopes;
}

AdamsRequest AdamsStart::go_on(AdamsRequest answered, double& t, double& h)
{
    if (answered == AdamsRequest::start_slopes) take_slopes_ahead();
    else if (take_perturbed_slopes(answered)) {
        h = step();
        return AdamsRequest::none;
    }
    return perturb(t);
}

// Divides the slopes by the weights and compares them at the two values of t. The vector spread
// serves as scratch space first; afterwards it keeps the plain slopes, whose signs steer the later
// perturbations.
void AdamsStart::take_slopes_ahead()
{
    double *const ahead = at_.spread, *const here = at_.slopes, *const difference = at_.perturbed;
    for (std::ptrdiff_t j = 0; j < n_; ++j) {
        ahead[j] = at_.slopes_ahead[j] / weight(j);
        here[j] = at_.yp[j] / weight(j);
        difference[j] = ahead[j] - here[j];
    }
    const double change = norm(difference);
    // The test comes before the division so that a tiny dt gives big_ and no overflow.
    s_.rate_in_t = change < big_ * std::fabs(s_.dt) ? change / std::fabs(s_.dt) : big_;
    s_.size_of_direction = norm(here);
    s_.largest_slope = std::max(s_.size_of_direction, norm(ahead));

    // Vanishing slopes offer no direction, so the weights take their place.
    s_.kind = s_.size_of_direction == 0.0 ? along_weights : along_slopes;
    std::copy_n(at_.yp, n_, at_.spread);
    std::copy_n(s_.size_of_direction == 0.0 ? at_.weights : at_.yp, n_, at_.slopes);
    s_.rate_in_y = 0.0;
    // One equation gets 2 looks, two or more get 3.
    s_.most_looks = static_cast<Integer>(std::min<std::ptrdiff_t>(n_ + 1, 3));
    s_.looks = 0;
}

AdamsRequest AdamsStart::perturb(double& t)
{
    ++s_.looks;
    const double* const direction = at_.slopes;
    s_.size_of_direction = norm(direction);
    s_.scale = with_sign_of(1.0, s_.range);
    if (has_direction(s_.kind)) {
        double size = s_.longest;
        const double least = s_.relative * s_.size_of_y;
        if (size * s_.size_of_direction < least)
            size = least < big_ * s_.size_of_direction ? least / s_.size_of_direction : big_;
        // Shrinks size until no component moves by more than its weight. With directions 4 and 1,
        // weights 2 and 3 and size 10, the first component reduces size to 0.5 and the second
        // leaves it there.
        for (std::ptrdiff_t j = 0; j < n_; ++j)
            if (std::fabs(size * direction[j]) > at_.weights[j]) size = std::fabs(at_.weights[j] / direction[j]);
        s_.scale = with_sign_of(size, s_.range);
    }
    for (std::ptrdiff_t j = 0; j < n_; ++j) at_.perturbed[j] = at_.y[j] + s_.scale * direction[j];
    // The second look is taken at the displaced t, for which slopes_ahead is already known.
    t = s_.looks == 2 ? s_.start + s_.dt : s_.start;
    return s_.looks == 2 ? AdamsRequest::start_moved : AdamsRequest::start_perturbed;
}

// Learns from the slopes at the perturbed point how fast f changes with y. True when it has looked often enough.
bool AdamsStart::take_perturbed_slopes(AdamsRequest answered)
{
    // The slopes compared must belong to the same t, so that the difference comes from the change
    // in y alone.
    const double* const before = answered == AdamsRequest::start_moved ? at_.slopes_ahead : at_.yp;
    for (std::ptrdiff_t j = 0; j < n_; ++j) {
        at_.perturbed[j] = at_.slopes[j] - before[j];
        at_.slopes[j] /= weight(j);
    }
    s_.largest_slope = std::max(s_.largest_slope, norm(at_.slopes));
    const double change = norm(at_.perturbed);
    if (change != 0.0) {
        const double distance = std::fabs(s_.scale) * s_.size_of_direction;
        // Written as a negation, this also catches a distance of 0 and a NaN. The rate is then
        // taken as big_ and further looks are pointless.
        if (!(change < big_ * distance)) {
            s_.rate_in_y = big_;
            return true;
        }
        s_.rate_in_y = std::max(s_.rate_in_y, change / distance);
    }
    if (s_.looks == s_.most_looks) return true;
    choose_direction(change);
    return false;
}

void AdamsStart::choose_direction(double change)
{
    // The last look moves the components by their weights, the ones before it by the changes just
    // seen.
    s_.kind = s_.looks == s_.most_looks - 1 ? by_weights : by_changes;
    double* const direction = at_.slopes;
    for (std::ptrdiff_t j = 0; j < n_; ++j) {
        double dy = std::fabs(at_.perturbed[j]);
        if (s_.kind == by_weights) dy = std::max(s_.relative * std::fabs(at_.y[j]), at_.weights[j]);
        else if (dy == 0.0) dy = std::max(change, at_.weights[j]);
        // A component without a sign so far takes that of its latest slope. It must be read here,
        // before the next line overwrites it.
        if (at_.spread[j] == 0.0) at_.spread[j] = direction[j];
        direction[j] = at_.spread[j] < 0.0 ? -dy : dy;
    }
}

// Starts from the whole range and shortens it by the rates found, then keeps it above the rounding
// errors of t.
double AdamsStart::step() const
{
    double h = s_.longest;
    const double change = s_.rate_in_t + s_.rate_in_y * s_.largest_slope;  // bounds the second derivative
    // Keeps h * h * change / 2 at 1 or less, in units of the weights: a change of 200 gives a rate
    // of 10 and h of at most 0.1. Without any change the slope itself sets the limit.
    const double rate = change == 0.0 ? s_.largest_slope : std::sqrt(0.5 * change);
    if (rate * h > 1.0) h = 1.0 / rate;
    if (h * s_.rate_in_y > 1.0) h = 1.0 / s_.rate_in_y;
    h = std::max(h, 100.0 * tiniest_ * std::fabs(s_.start));
    if (h == 0.0) h = tiniest_ * std::fabs(s_.start + s_.range);
    return with_sign_of(h, s_.range);
}

}  // namespace xel::ode
