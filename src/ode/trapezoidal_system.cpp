#include "ode/trapezoidal_system.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "ode/system.hpp"

namespace xel::ode {

double TrapezoidalSystem::evaluate()
{
    const std::ptrdiff_t last = at_.points - 1;
    for (std::ptrdiff_t k = 0; k <= last; ++k) problem_.slopes(at_.x[k], at_.y + k * n_, at_.slopes + k * n_);

    double squares = 0.0;
    for (std::ptrdiff_t k = 0; k < last; ++k) {
        const double half = 0.5 * at_.length(k);
        const double *const y = at_.y + k * n_, *const f = at_.slopes + k * n_;
        double* const r = work_.residual + k * n_;
        for (std::ptrdiff_t i = 0; i < n_; ++i) {
            r[i] = half * (f[n_ + i] + f[i]) - y[n_ + i] + y[i] + at_.correction[k * n_ + i];
            squares += r[i] * r[i];
        }
    }
    double* const r = work_.residual + last * n_;
    problem_.conditions(at_.y, at_.y + last * n_, r);
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        r[i] = -r[i];
        squares += r[i] * r[i];
    }
    return squares;
}

// The derivatives of f(values) by the elements of y, where the values are at_y.
template <class Function>
bool TrapezoidalSystem::differences(double y[], const double at_y[], double jacobian[], Function f)
{
    double *const above = work_.values, *const below = above + n_;
    for (std::ptrdiff_t j = 0; j < n_; ++j)
        if (!work_.increments[j].differentiate(y[j], n_, at_y, above, below, jacobian + j, n_, f)) return false;
    return true;
}

bool TrapezoidalSystem::linearise_slopes()
{
    const std::ptrdiff_t last = at_.points - 1;
    double* const jacobian = work_.jacobian;
    for (std::ptrdiff_t k = 0; k <= last; ++k) {
        const double x = at_.x[k];
        double* const y = at_.y + k * n_;
        const auto f = [&](double values[]) { problem_.slopes(x, y, values); };
        if (!problem_.slope_jacobian(x, y, jacobian) && !differences(y, at_.slopes + k * n_, jacobian, f)) return false;
        // Equation i of an interval is y(k+1) - y(k) - h/2 (f(k) + f(k+1)) = correction.
        const auto add = [&](double half, const MatrixView<double>& part, double sign) {
            for (std::ptrdiff_t i = 0; i < n_; ++i) {
                for (std::ptrdiff_t j = 0; j < n_; ++j) part(i, j) = -half * jacobian[i * n_ + j];
                part(i, i) += sign;
            }
        };
        if (k > 0) add(0.5 * at_.length(k - 1), matrix_.right(k - 1), 1.0);
        if (k < last) add(0.5 * at_.length(k), matrix_.left(k), -1.0);
    }
    return true;
}

// A condition must depend on the end, or the ends, that it is for.
BoundaryOutcome TrapezoidalSystem::linearise_conditions()
{
    double *const ya = at_.y, *const yb = at_.y + (at_.points - 1) * n_;
    const MatrixView<double> ends[] = {matrix_.at_start(), matrix_.at_end()};
    double *const by_start = work_.jacobian, *const by_end = by_start + n_ * n_;
    if (!problem_.condition_jacobians(ya, yb, by_start, by_end)) {
        const auto g = [&](double values[]) { problem_.conditions(ya, yb, values); };
        double* const at_ends = work_.values + 2 * n_;
        g(at_ends);
        if (!differences(ya, at_ends, by_start, g) || !differences(yb, at_ends, by_end, g))
            return BoundaryOutcome::no_differences;
    }
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        std::copy_n(by_start + i * n_, n_, &ends[0](i, 0));
        std::copy_n(by_end + i * n_, n_, &ends[1](i, 0));
        const auto depends = [n = n_](const double row[]) {
            return std::any_of(row, row + n, [](double d) { return d != 0.0; });
        };
        const bool may_be_left = i < problem_.left_conditions + problem_.mixed_conditions;
        const bool may_be_right = i >= problem_.left_conditions;
        if (!(may_be_left && depends(by_start + i * n_)) && !(may_be_right && depends(by_end + i * n_)))
            return BoundaryOutcome::singular_conditions;
    }
    return BoundaryOutcome::solved;
}

BoundaryOutcome TrapezoidalSystem::linearise()
{
    matrix_.clear(at_.points);
    if (const BoundaryOutcome outcome = linearise_conditions(); outcome != BoundaryOutcome::solved) return outcome;
    if (!linearise_slopes()) return BoundaryOutcome::no_differences;
    has_matrix_ = matrix_.factorise();
    return has_matrix_ ? BoundaryOutcome::solved : BoundaryOutcome::no_convergence;
}

// How large each component is, in the solution or in the step from it.
void TrapezoidalSystem::measure_components()
{
    for (std::ptrdiff_t i = 0; i < n_; ++i)
        work_.values[i] = largest_of(at_.points, [=, this](std::ptrdiff_t k) {
            return std::max(std::fabs(work_.kept_y[k * n_ + i]), std::fabs(work_.step[k * n_ + i]));
        });
}

// The sum of the squares of a step in terms of the sizes in work_.values, which is the same in all units.
double TrapezoidalSystem::relative_squares(const double step[]) const
{
    double squares = 0.0;
    for (std::ptrdiff_t k = 0; k < at_.points; ++k)
        for (std::ptrdiff_t i = 0; i < n_; ++i)
            if (work_.values[i] > 0.0) squares += std::pow(step[k * n_ + i] / work_.values[i], 2);
    return squares;
}

// Goes along the step as far as the residual becomes smaller, or else as far as the step that would follow with the
// same matrix becomes shorter (P. Deuflhard's test): where components have very different units, the residual is that
// of one equation. False when neither does; y is then as before.
bool TrapezoidalSystem::improve(double tolerance, double& squares)
{
    const std::ptrdiff_t size = at_.points * n_;
    std::copy_n(at_.y, size, work_.kept_y);
    measure_components();
    const double step_before = relative_squares(work_.step);
    // The equations of a linear problem are met after a full step but for rounding errors.
    const double least = problem_.is_linear ? 1.0 : 1.0 / 256.0;
    for (double part = 1.0; part >= least; part *= 0.5) {
        for (std::ptrdiff_t i = 0; i < size; ++i) at_.y[i] = work_.kept_y[i] + part * work_.step[i];
        const double now = evaluate(), needed = 1.0 - 0.5 * part;
        const auto next_step_is_smaller = [&] {
            if (problem_.is_linear || !std::isfinite(now)) return false;
            std::copy_n(work_.residual, size, work_.next_step);
            matrix_.solve(work_.next_step);
            return relative_squares(work_.next_step) < needed * step_before;
        };
        const double enough = problem_.is_linear ? squares : needed * squares;
        if (now < enough || std::sqrt(now) <= tolerance || next_step_is_smaller()) {
            squares = now;
            return true;
        }
    }
    std::copy_n(work_.kept_y, size, at_.y);
    evaluate();
    return false;
}

void TrapezoidalSystem::apply_influence(double r[]) const
{
    const std::ptrdiff_t inner = (at_.points - 1) * n_, size = inner + n_;
    double* const influence = work_.step;
    std::copy_n(r, inner, influence);
    std::fill_n(influence + inner, n_, 0.0);
    matrix_.solve(influence);
    const auto is_smaller = [](double a, double b) { return std::fabs(a) < std::fabs(b); };
    const std::ptrdiff_t largest = std::max_element(influence, influence + size, is_smaller) - influence;
    // Its row of the inverse matrix
    std::fill_n(influence, size, 0.0);
    influence[largest] = 1.0;
    matrix_.solve_transposed(influence);
    for (std::ptrdiff_t i = 0; i < inner; ++i) r[i] *= influence[i];
}

BoundaryOutcome TrapezoidalSystem::solve(double tolerance)
{
    constexpr int most_steps = 50;
    const auto is_met = [&](double squares) { return std::sqrt(squares) <= tolerance; };
    steps_ = 0;
    double squares = evaluate();
    if (!std::isfinite(squares)) return BoundaryOutcome::no_convergence;
    // With the parameter at 0 or 1 a step is taken in any case, unless nothing is left to improve.
    const bool may_stay = problem_.parameter > 0.0 && problem_.parameter < 1.0;
    if (may_stay && is_met(squares)) return BoundaryOutcome::solved;
    while (steps_ < most_steps) {
        const bool is_old = has_matrix_;
        if (!has_matrix_)
            if (const BoundaryOutcome outcome = linearise(); outcome != BoundaryOutcome::solved) return outcome;
        std::copy_n(work_.residual, at_.points * n_, work_.step);
        matrix_.solve(work_.step);

        const double before = squares;
        const bool improved = squares > 0.0 && improve(tolerance, squares);
        steps_ += !is_old;
        if (is_met(squares)) return BoundaryOutcome::solved;
        if (!improved && !is_old) break;
        // A matrix serves as long as the residual loses a digit with each step.
        has_matrix_ = problem_.is_linear || (problem_.parameter == 1.0 && improved && squares <= 0.01 * before);
        if (!improved && problem_.is_linear) break;
    }
    return std::sqrt(squares) <= 100.0 * tolerance ? BoundaryOutcome::stalled : BoundaryOutcome::no_convergence;
}

}  // namespace xel::ode
