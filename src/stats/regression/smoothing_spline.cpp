#include "stats/regression/smoothing_spline.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"
#include "stats/basic/units.hpp"

namespace xel::stats {

// What the observations on one side tell about the curve at a point: most likely it has this level and slope, and
// others are less likely by
//     level_weight (g - level)^2 + slope_weight (s - slope - link (g - level))^2
struct SmoothingSpline::Knowledge {
    double level, slope, level_weight, slope_weight, link;

    void observe(double y, double weight)
    {
        const double total = level_weight + weight, move = weight / total * (y - level);
        level += move;
        slope += link * move;
        level_weight = total;
    }

    // Moves on over a distance in which the slope's changes have the variance h. Half of the way before they come and
    // half of it after them leave a rest of h^3 / 12 to the variance of the level.
    void advance(double h)
    {
        go_straight(0.5 * h);
        slope_weight /= 1.0 + h * slope_weight;
        go_straight(0.5 * h);
        const double variance = h * h * h / 12.0, left = 1.0 / (1.0 + variance * level_weight);
        slope_weight /= 1.0 + slope_weight * link * link * variance * left;
        link *= left;
        level_weight *= left;
    }

private:
    void go_straight(double h)
    {
        const double turn = 1.0 + link * h, total = slope_weight * turn * turn + level_weight * h * h;
        link = (slope_weight * turn * link + level_weight * h) / total;
        level_weight *= slope_weight / total;
        slope_weight = total;
        level += h * slope;
    }
};

SmoothingSpline::SmoothingSpline(const SplineData& data, double work[])
    : data_(data),
      n_(data.n),
      before_(reinterpret_cast<Knowledge*>(work)),
      misses_(work + 5 * n_),
      influence_(misses_ + n_),
      slopes_(influence_ + n_),
      curvatures_(slopes_ + n_),
      unit_(unit_for_squares(largest_size(n_, data.y)))
{
    static_assert(sizeof(Knowledge) == 5 * sizeof(double));
    double sum = 0.0;
    for (std::ptrdiff_t i = 0; i < n_; ++i) sum += 1.0 / weight(i);
    variance_scale_ = sum / data.n;
    distance_scale_ = (data.x[n_ - 1] - data.x[0]) / (data.n - 1.0);
}

double SmoothingSpline::distance(std::ptrdiff_t i) const
{
    constexpr double least = 1e-50;  // its square must not vanish
    return std::max((data_.x[i + 1] - data_.x[i]) / distance_scale_, least);
}

// The line from the first to the last observation is a spline itself; without it there are fewer digits to carry.
double SmoothingSpline::height(std::ptrdiff_t i) const
{
    const auto& [n, x, y, weights] = data_;
    return (y[i] - y[0]) / unit_ - (y[n - 1] - y[0]) / unit_ * ((x[i] - x[0]) / (x[n - 1] - x[0]));
}

void SmoothingSpline::solve(double rho)
{
    // Beyond these limits of the smoothing parameter the curve is the one through all points, and a straight line.
    constexpr double least = 1e-60, most = 1e60;
    share_ = std::min(rho, most);
    const double used = std::max(share_, least);
    const auto information = [&](std::ptrdiff_t i) { return 2.0 / used * (variance_scale_ * weight(i)); };

    Knowledge side{};
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        before_[i] = side;
        if (i == n_ - 1) break;
        side.observe(height(i), information(i));
        side.advance(distance(i));
    }
    side = {};
    for (std::ptrdiff_t i = n_ - 1; i >= 0; --i) {
        const double own = information(i);
        combine(i, before_[i], side, own);
        influence_[i] /= used;
        if (i == 0) break;
        side.observe(height(i), own);
        side.advance(distance(i - 1));
    }
}

// own is what the observation itself adds to the weight of the level. Slopes after the point count backwards.
void SmoothingSpline::combine(std::ptrdiff_t i, const Knowledge& before, const Knowledge& after, double own)
{
    // That both sides must have the same slope tells about the level, too.
    const double slopes = before.slope_weight + after.slope_weight,
                 common = before.slope_weight * (after.slope_weight / slopes), link = before.link + after.link;
    const double from_before = height(i) - before.level, from_after = height(i) - after.level;
    const double difference =
        before.slope + before.link * from_before + after.slope + after.link * from_after;  // at the observation
    const double others = before.level_weight + after.level_weight + common * link * link;
    misses_[i] =
        (before.level_weight * from_before + after.level_weight * from_after + common * link * difference) / others;
    influence_[i] = others / (others + own);

    const double miss = influence_[i] * misses_[i];  // of the curve
    const double slope_before = before.slope + before.link * (from_before - miss),
                 slope_after = -after.slope - after.link * (from_after - miss);
    slopes_[i] = (before.slope_weight * slope_before + after.slope_weight * slope_after) / slopes;
    curvatures_[i] = common * (slope_after - slope_before);
}

double SmoothingSpline::trace() const
{
    double sum = 0.0;
    for (std::ptrdiff_t i = 0; i < n_; ++i) sum += influence_[i];
    return sum;
}

double SmoothingSpline::criterion(SplineCriterion which, double rho)
{
    solve(rho);
    if (which == SplineCriterion::degrees_of_freedom) return data_.n - residual_freedom();

    const double influence_of_all = trace() / data_.n;
    double sum = 0.0, total = 0.0;
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        const double miss =
            which == SplineCriterion::cross_validation ? misses_[i] : influence_[i] / influence_of_all * misses_[i];
        sum += weight(i) * miss * miss;
        total += weight(i);
    }
    return sum / total;
}

void SmoothingSpline::fit(double rho, bool with_coefficients, const SplineResults& results)
{
    solve(rho);
    double squares = 0.0;
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        const double part = share_ * influence_[i], miss = part * misses_[i], residual = std::sqrt(weight(i)) * miss;
        results.yhat[i] = data_.y[i] - miss * unit_;
        results.residuals[i] = residual * unit_;
        squares += residual * residual;
        results.leverages[i] = 1.0 - part;
    }
    *results.rss = squares * unit_ * unit_;
    *results.df = residual_freedom();
    if (with_coefficients) find_coefficients(results);
}

void SmoothingSpline::find_coefficients(const SplineResults& results) const
{
    const auto& [n, x, y, weights] = data_;
    const double line = (y[n - 1] - y[0]) / (x[n - 1] - x[0]);
    const auto square = [&](double curvature) { return 0.5 * curvature / distance_scale_ / distance_scale_ * unit_; };
    for (std::ptrdiff_t i = 0; i < n_ - 1; ++i) {
        results.c(i, 0) = slopes_[i] / distance_scale_ * unit_ + line;
        results.c(i, 1) = square(curvatures_[i]);
        results.c(i, 2) = square(curvatures_[i + 1] - curvatures_[i]) / (3.0 * (x[i + 1] - x[i]));
    }
}

}  // namespace xel::stats
