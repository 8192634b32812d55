/*
 * Brings a regression to data without units and takes its results back. The constructor copies the
 * series and regressors, centres them if the model has a mean, divides them by their sizes and
 * points model at the copies. The levels and units found there are what all later conversions rest
 * on. standardise and restore undo each other, and restore_results applies the same change to the
 * likelihood, its gradient and the covariances.
 */
#include "stats/timeseries/standard_regression.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"

namespace xel::stats {
namespace {

// Takes the mean off, in two steps so that nothing of it is left by rounding, and gives it back.
double centre(std::ptrdiff_t n, double x[])
{
    double level = 0.0;
    for (int pass = 0; pass < 2; ++pass) {
        double mean = 0.0;
        // Dividing each term rather than the sum keeps large values from overflowing.
        for (std::ptrdiff_t t = 0; t < n; ++t) mean += x[t] / n;
        for (std::ptrdiff_t t = 0; t < n; ++t) x[t] -= mean;
        level += mean;
    }
    return level;
}

// Divides by the mean size, which a few large values change less than the root of the mean square, and gives it back;
// or 1 if there is nothing but rounding or squares are out of range.
double normalise(std::ptrdiff_t n, double level, double x[])
{
    double size = 0.0;
    for (std::ptrdiff_t t = 0; t < n; ++t) size += std::fabs(x[t]) / n;
    if (size <= 4.0 * precision * std::fabs(level)) std::fill_n(x, n, 0.0);
    // A constant series has size 0 and comes back undivided with 1. The negated condition also
    // catches a NaN.
    if (!(size * size >= smallest && size * size <= largest_double)) return 1.0;
    for (std::ptrdiff_t t = 0; t < n; ++t) x[t] /= size;
    return size;
}

}  // namespace

StandardRegression::StandardRegression(const VarianceRegression& given, bool gamma_has_units)
    : model(given),
      memory_(array(y_, given.count), array(x_, given.regressors, given.count), array(units_, given.parameters()),
              array(levels_, given.regressors))
{
    if (!memory_) return;
    const std::ptrdiff_t n = given.count;
    std::copy_n(given.y, n, y_);
    level_ = centre(n, y_);
    unit_ = normalise(n, level_, y_);
    // Without a mean nothing in the model could take up the level, so the values are scaled from
    // the given ones, and centring has served to find the unit alone.
    if (!given.has_mean) {
        for (std::ptrdiff_t t = 0; t < n; ++t) y_[t] = given.y[t] / unit_;
        level_ = 0.0;
    }
    std::fill_n(units_, given.parameters(), 1.0);
    units_[0] = unit_ * unit_;
    if (given.has_gamma && gamma_has_units) units_[mean() - 1] = unit_;
    if (given.has_mean) units_[mean()] = unit_;
    for (std::ptrdiff_t k = 0; k < given.regressors; ++k) {
        double* const x = x_ + k * n;
        for (std::ptrdiff_t t = 0; t < n; ++t) x[t] = given.regressor(t, k);
        levels_[k] = given.has_mean ? centre(n, x) : 0.0;
        // A slope is in units of y per unit of x: sizes 2 and 4 give 0.5.
        units_[first_slope() + k] = unit_ / normalise(n, levels_[k], x);
    }
    model.y = y_;
    model.x = x_;
    model.tdx = 1;
    model.next_regressor = n;
    model.h0 /= unit_of_variance();
}

void StandardRegression::standardise(const double theta[], double standard[]) const
{
    for (std::ptrdiff_t i = 0; i < model.parameters(); ++i) standard[i] = theta[i] / units_[i];
    if (!model.has_mean) return;
    // Centring moves the regressors' levels into the mean. With level_ 10, unit_ 2, mean 4 and a
    // slope of 3 on a regressor of level 4, the standard mean is (4 - 10 + 12) / 2 = 3.
    double at_levels = theta[mean()] - level_;
    for (std::ptrdiff_t k = 0; k < model.regressors; ++k) at_levels += theta[first_slope() + k] * levels_[k];
    standard[mean()] = at_levels / unit_;
}

void StandardRegression::restore(const double standard[], double theta[], std::ptrdiff_t first) const
{
    for (std::ptrdiff_t i = first; i < model.parameters(); ++i) theta[i] = standard[i] * units_[i];
    if (!model.has_mean) return;
    // This shifts the value just written, so with a mean `first` mustn't lie behind mean().
    theta[mean()] += level_;
    for (std::ptrdiff_t k = 0; k < model.regressors; ++k) theta[mean()] -= theta[first_slope() + k] * levels_[k];
}

void StandardRegression::restore_results(LikelihoodResults& results) const
{
    const std::ptrdiff_t n = model.parameters(), regressors = model.has_mean ? model.regressors : 0;
    const MatrixView<double>& c = results.information;
    // Densities shrink by unit_ as the data grow by it, which brings log(unit_) for each value.
    results.value += model.count * std::log(unit_);
    for (std::ptrdiff_t t = 0; t < model.count; ++t) {
        results.residuals[t] *= unit_;
        results.variances[t] *= unit_of_variance();
    }
    for (std::ptrdiff_t i = 0; i < n; ++i) results.gradient[i] /= units_[i];
    // The standard mean depends on the slopes too. Its own derivative must have been divided by
    // its unit before this.
    for (std::ptrdiff_t k = 0; k < regressors; ++k)
        results.gradient[first_slope() + k] += levels_[k] * results.gradient[mean()];

    const auto level = [&](std::ptrdiff_t k) { return levels_[k] * (units_[first_slope() + k] / unit_); };
    // First the rows, then the columns, still on the standard scale: the mean loses level(k) times
    // each slope, and the covariances change on both sides.
    for (std::ptrdiff_t k = 0; k < regressors; ++k)
        for (std::ptrdiff_t j = 0; j < n; ++j) c(mean(), j) -= level(k) * c(first_slope() + k, j);
    for (std::ptrdiff_t k = 0; k < regressors; ++k)
        for (std::ptrdiff_t i = 0; i < n; ++i) c(i, mean()) -= level(k) * c(i, first_slope() + k);
    // Covariances may leave the range in their units, but 0 stays 0.
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t j = 0; j < n; ++j)
            if (c(i, j) != 0.0) c(i, j) *= units_[i] * units_[j];
}

}  // namespace xel::stats
