#include "stats/regression/smoothing_spline.hpp"

#include <algorithm>
#include <cmath>

namespace xel::stats {

// Inner points are 1 to n - 2. Every array has one more element than there are points, since the recurrences look two
// ahead.
SmoothingSpline::SmoothingSpline(const SplineData& data, double work[])
    : data_(data), n_(data.n), scales_(work), errors_(work + 2)
{
    double* next = errors_ + n_ + 1;
    const auto take = [&] {
        double* const array = next;
        next += n_ + 1;
        return array;
    };
    differences_ = take();
    for (double*& band : products_) band = take();
    for (double*& band : inverse_) band = take();
    curvature_ = take();
}

void SmoothingSpline::prepare()
{
    const auto& [n, x, y, weights] = data_;
    scales_[0] = (x[n - 1] - x[0]) / (n - 1.0);
    scales_[1] = 1.0;
    std::fill_n(errors_, n_, 1.0);
    if (weights != nullptr) {
        double sum = 0.0;
        for (std::ptrdiff_t i = 0; i < n_; ++i) sum += 1.0 / weights[i];
        scales_[1] = std::sqrt(sum / n);
        for (std::ptrdiff_t i = 0; i < n_; ++i) errors_[i] = 1.0 / (std::sqrt(weights[i]) * scales_[1]);
    }

    // A row of Q' D: second differences, each observation multiplied by its error.
    struct Row {
        double before, at, after;
    };
    const auto row = [&](std::ptrdiff_t i) -> Row {
        if (i > n_ - 2) return {0.0, 0.0, 0.0};
        const double left = 1.0 / distance(i - 1), right = 1.0 / distance(i);
        return {errors_[i - 1] * left, -errors_[i] * (left + right), errors_[i + 1] * right};
    };
    Row here = row(1), next = row(2);
    for (std::ptrdiff_t i = 1; i < n_ - 1; ++i) {
        const Row last = row(i + 2);
        products_[0][i] = here.before * here.before + here.at * here.at + here.after * here.after;
        products_[1][i] = here.at * next.before + here.after * next.at;
        products_[2][i] = here.after * last.before;
        differences_[i] = (y[i + 1] - y[i]) / distance(i) - (y[i] - y[i - 1]) / distance(i - 1);
        here = next;
        next = last;
    }
}

void SmoothingSpline::solve(double rho)
{
    share_ = rho / (1.0 + rho);
    stiffness_ = 1.0 / (1.0 + rho);
    if (1.0 + rho == rho) {
        share_ = 1.0;
        stiffness_ = 0.0;
    }
    auto& [diagonal, first, second] = inverse_;  // 1 / d, and the columns of L below it
    double* const u = curvature_;

    // L D L' u = Q' y
    double pivot1 = 0.0, pivot2 = 0.0;  // of the rows before
    double l1 = 0.0, l2 = 0.0, l2_next = 0.0;
    double u1 = 0.0, u2 = 0.0;
    for (std::ptrdiff_t i = 1; i < n_ - 1; ++i) {
        const double h = distance(i), both = distance(i - 1) + h;
        // l1 = L(i, i-1), l2 = L(i, i-2), l2_next = L(i+1, i-1)
        const double pivot =
            share_ * products_[0][i] + stiffness_ * (2.0 / 3.0) * both - l1 * l1 * pivot1 - l2 * l2 * pivot2;
        diagonal[i] = 1.0 / pivot;
        first[i] = (share_ * products_[1][i] + stiffness_ * h / 3.0 - l2_next * l1 * pivot1) * diagonal[i];
        second[i] = share_ * products_[2][i] * diagonal[i];
        u[i] = differences_[i] - l1 * u1 - l2 * u2;
        u2 = u1;
        u1 = u[i];
        pivot2 = pivot1;
        pivot1 = pivot;
        l1 = first[i];
        l2 = l2_next;
        l2_next = second[i];
    }
    u[0] = u[n_ - 1] = u[n_] = 0.0;
    for (double* const band : inverse_) band[0] = band[n_ - 1] = band[n_] = 0.0;
    for (std::ptrdiff_t i = n_ - 2; i > 0; --i) {
        const double below1 = first[i], below2 = second[i];
        u[i] = u[i] * diagonal[i] - below1 * u[i + 1] - below2 * u[i + 2];
        first[i] = -below1 * diagonal[i + 1] - below2 * first[i + 1];
        second[i] = -below1 * first[i + 1] - below2 * diagonal[i + 2];
        diagonal[i] -= below1 * first[i] + below2 * second[i];
    }
}

double SmoothingSpline::residual(std::ptrdiff_t i) const
{
    const double before = i == 0 ? 0.0 : (curvature_[i] - curvature_[i - 1]) / distance(i - 1);
    const double after = i == n_ - 1 ? 0.0 : (curvature_[i + 1] - curvature_[i]) / distance(i);
    return errors_[i] * (after - before);
}

double SmoothingSpline::influence(std::ptrdiff_t i) const
{
    const auto& [diagonal, first, second] = inverse_;
    const double left = i == 0 ? 0.0 : 1.0 / distance(i - 1), right = i == n_ - 1 ? 0.0 : 1.0 / distance(i);
    const double at = -(left + right);
    double sum = at * at * diagonal[i];
    if (i > 0) sum += left * (left * diagonal[i - 1] + 2.0 * (at * first[i - 1] + right * second[i - 1]));
    if (i < n_ - 1) sum += right * (right * diagonal[i + 1] + 2.0 * at * first[i]);
    return errors_[i] * errors_[i] * sum;
}

double SmoothingSpline::trace() const
{
    double on = 0.0, beside = 0.0;
    for (std::ptrdiff_t i = 1; i < n_ - 1; ++i) {
        on += inverse_[0][i] * products_[0][i];
        beside += inverse_[1][i] * products_[1][i] + inverse_[2][i] * products_[2][i];
    }
    return on + 2.0 * beside;
}

double SmoothingSpline::criterion(SplineCriterion which, double rho)
{
    solve(rho);
    const double n = data_.n;
    if (which == SplineCriterion::degrees_of_freedom) return n - share_ * trace();

    const double influence_of_all = trace() / n;
    double sum = 0.0, weight = data_.weights == nullptr ? n : 0.0;
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        const double left_out =
            residual(i) / (which == SplineCriterion::cross_validation ? influence(i) : influence_of_all);
        sum += left_out * left_out;
        if (data_.weights != nullptr) weight += data_.weights[i];
    }
    return sum / (scales_[1] * scales_[1]) / weight;
}

void SmoothingSpline::fit(double rho, bool with_coefficients, const SplineResults& results)
{
    solve(rho);
    *results.rss = 0.0;
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        const double scaled = share_ * residual(i);
        results.yhat[i] = data_.y[i] - errors_[i] * scaled;
        results.residuals[i] = scaled / scales_[1];
        *results.rss += results.residuals[i] * results.residuals[i];
        results.leverages[i] = 1.0 - share_ * influence(i);
    }
    *results.df = share_ * trace();
    if (with_coefficients) find_coefficients(results);
}

void SmoothingSpline::find_coefficients(const SplineResults& results) const
{
    const double scale = stiffness_ / (scales_[0] * scales_[0]);
    for (std::ptrdiff_t i = 0; i < n_ - 1; ++i) {
        const double length = data_.x[i + 1] - data_.x[i], square = scale * curvature_[i];
        const double cube = (scale * curvature_[i + 1] - square) / (3.0 * length);
        results.c(i, 0) = (results.yhat[i + 1] - results.yhat[i]) / length - length * (square + cube * length);
        results.c(i, 1) = square;
        results.c(i, 2) = cube;
    }
}

}  // namespace xel::stats
