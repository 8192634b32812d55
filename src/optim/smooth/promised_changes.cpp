#include "optim/smooth/promised_changes.hpp"

namespace xel::optim {
namespace {

// What errors in the derivatives make a change miss grows with the step. What errors of the values do stays about the
// same: up to a hundred times as much by chance, as a first miss may be small.
constexpr double hardly_grows = 0.1, about_the_same = 100.0;
// Errors of the values may hide as much of the terms.
constexpr double most_noise = 1e-2;

}  // namespace

void test_directions(Integer n, double a[], double b[])
{
    // A sequence that stays between 0.1 and 1 and does not repeat itself: squares, lifted when they fall below that.
    constexpr double least = 0.1, lift = 0.88;  // together below 1
    double u = 0.5726, squares = 0.0, products = 0.0;
    for (Integer k = 0; k < n; ++k) {
        b[k] = u;
        a[k] = (1.0 - u) * (1.0 - u);
        squares += u * u;
        products += u * a[k];
        u *= u;
        if (u < least) u += lift;
    }
    const double ratio = squares / products;
    for (Integer k = 0; k < n; ++k) a[k] = (b[k] - ratio * a[k]) / (1.0 + ratio);
    if (n == 1) a[0] = 0.0;
}

bool KeptPromise::is_noise(double missed, double terms, const StepLength& length) const
{
    if (first_part == 0.0 || length.part < first_part) return false;
    return missed <= hardly_grows * first_missed * (length.part / first_part) &&
           missed <= std::max(most_noise * terms, about_the_same * first_missed);
}

void KeptPromise::judge(double change, const Promise& here, const Promise& there, double noise, double margin,
                        const StepLength& length)
{
    if (!std::isfinite(change) || !std::isfinite(here.terms) || !std::isfinite(there.terms)) return;
    const double low = std::min(here.change, there.change), high = std::max(here.change, there.change);
    const double terms = std::max(here.terms, there.terms);
    const double distance =
        has_told ? std::fabs(change - 0.5 * (low + high)) : std::max({change - high, low - change, 0.0});
    const double missed = std::max(distance - noise, 0.0);
    const bool is_constant = terms == 0.0;
    const bool tells =
        length.is_tiniest ? noise <= margin * terms : terms > noise || is_constant || !length.is_shortest;
    agrees = tells && (missed <= margin * terms || is_noise(missed, terms, length));
    has_told = has_told || tells;
    if (first_part > 0.0) return;
    first_missed = missed;
    first_part = length.part;
}

PromisedChanges::PromisedChanges(const TestedPoint& at, Integer functions)
    : at_(at),
      memory_(array(sizes_, at.n), array(point_, at.n), array(step_, at.n), array(first_, at.n), array(second_, at.n),
              array(here_, functions), array(there_, functions), array(kept_, functions))
{
}

// Whether this is 0, or what rounding errors may have left of it beside numbers up to the largest one, as of 8 cos 90°.
// For that, Boltzmann's constant is too small beside 300 K. Beside a date, which lies far from the origin, any number
// may be a size.
bool PromisedChanges::may_be_zero(double x, double largest)
{
    constexpr double least_error = 1e-4 * precision, largest_error = 4.0 * precision;
    const double size = std::fabs(x);
    return size == 0.0 ||
           (largest <= largest_ordinary && size >= least_error * largest && size <= largest_error * largest);
}

// Bounds shorten a step, or turn it round if the other side has more room.
double PromisedChanges::within_bounds(std::ptrdiff_t j, double step) const
{
    if (at_.bl == nullptr) return step;
    const double below = at_.x[j] - at_.bl[j], above = at_.bu[j] - at_.x[j], length = std::fabs(step);
    const double ahead = step > 0.0 ? above : below, behind = step > 0.0 ? below : above;
    if (ahead >= length) return step;
    return std::copysign(std::min(length, std::max(ahead, behind)), behind > ahead ? -step : step);
}

// The longest step doesn't rely on the size of functions, which may be zero but for rounding errors. Returns false
// where nothing moves.
bool PromisedChanges::take_step(const double v[], const StepLength& length)
{
    bool moves = false;
    for (std::ptrdiff_t j = 0; j < at_.n; ++j) {
        const double size = length.is_longest && at_.x[j] == 0.0 && sizes_[j] > 0.0 ? 1.0 : sizes_[j];
        double step = length.part * v[j] * size;
        if (at_.x[j] * (at_.x[j] + step) < 0.0) step = -step;  // beyond 0 a function may have no values
        point_[j] = at_.x[j] + within_bounds(j, step);
        step_[j] = point_[j] - at_.x[j];
        moves = moves || step_[j] != 0.0;
    }
    return moves;
}

}  // namespace xel::optim
