#include "optim/sparse_nlp/lagrangian_curvature.hpp"

#include <algorithm>

#include "frame/machine.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::optim::sparse {
namespace {

constexpr double sufficient = 1e-4;  // share of the model's curvature that the function must have
constexpr double heaviest = 1e5;     // penalty that makes a change convex: more would hide the rest of the curvature
constexpr double flattened = 0.1;    // what is left of the model where the function has none

}  // namespace

LagrangianCurvature::LagrangianCurvature(WorkingProblem& problem, HessianModel& hessian, double sign)
    : problem_(problem),
      p_(problem.p),
      hessian_(hessian),
      sign_(sign),
      n_(hessian.columns()),
      memory_(array(change, n_), array(product, n_), array(nearer_.g, p_.nonln), array(nearer_.c, p_.ncnln),
              array(nearer_.jacobian, p_.jacobian_elements()), array(direction_, n_), array(x_, n_),
              array(row_, p_.ncnln), array(bend_, p_.ncnln))
{
}

double LagrangianCurvature::along(const double direction[])
{
    if (direction != direction_) std::copy_n(direction, n_, direction_);
    hessian_.multiply(direction_, product);
    return curvature_ = std::max(dot(n_, direction_, product), 0.0);
}

// The change of the gradient, with the same multipliers at both ends.
void LagrangianCurvature::compare(const Step& step, const FunctionValues& from)
{
    for (Integer j = 0; j < n_; ++j) change[j] = j < p_.nonln ? sign_ * (step.to.g[j] - from.g[j]) : 0.0;
    problem_.add_transposed_product(step.to, step.y, -1.0, change);
    problem_.add_transposed_product(from, step.y, 1.0, change);
    slope_ = dot(n_, change, direction_);
}

// Begins from a point nearer to where the linearised rows are met: there curvature across the rows counts less.
Evaluation LagrangianCurvature::begin_nearer(const Step& step)
{
    for (Integer j = 0; j < n_; ++j) x_[j] = step.x[j] + step.length * (step.feasible[j] - step.x[j]);
    p_.keep_within_bounds(x_, n_);
    const Evaluation answer = problem_.evaluate_all(x_, nearer_);
    if (answer != Evaluation::done) return answer;
    for (Integer j = 0; j < n_; ++j) direction_[j] -= step.feasible[j] - step.x[j];
    along(direction_);
    return answer;
}

// Adds the curvature that a penalty on the rows would have.
void LagrangianCurvature::make_convex(const Step& step, const FunctionValues& from)
{
    std::fill_n(row_, p_.ncnln, 0.0);
    problem_.add_jacobian_product(from, direction_, 1.0, row_);
    for (Integer i = 0; i < p_.ncnln; ++i) {
        bend_[i] = step.to.c[i] - from.c[i] - step.length * row_[i];
        row_[i] = -row_[i];
    }
    problem_.add_jacobian_product(step.to, direction_, 1.0, row_);
    double largest = 0.0, square = 0.0;
    for (Integer i = 0; i < p_.ncnln; ++i) {
        row_[i] = std::max(row_[i] * bend_[i], 0.0);
        largest = std::max(largest, row_[i]);
        square += row_[i] * row_[i];
    }
    const auto [weight, failed] = safe_quotient(largest * (least_ - slope_), square);
    if (!(largest > 0.0) || failed || !(weight < heaviest)) return;
    for (Integer i = 0; i < p_.ncnln; ++i) bend_[i] *= (least_ - slope_) / square * row_[i];
    problem_.add_transposed_product(step.to, bend_, 1.0, change);
    problem_.add_transposed_product(from, bend_, -1.0, change);
    slope_ = least_;
}

std::optional<char> LagrangianCurvature::teach(const Step& step)
{
    char lesson = ' ';
    least_ = sufficient * curvature_;
    compare(step, step.from);
    if (!is_good() && p_.ncnln > 0) {
        const Evaluation moved = begin_nearer(step);
        if (moved == Evaluation::stopped) return {};
        const FunctionValues& from = moved == Evaluation::done ? nearer_ : step.from;
        compare(step, from);
        least_ = std::max({sufficient * curvature_, least_, precision});
        if (is_good()) {
            lesson = 'M';
        } else {
            if (curvature_ > least_) make_convex(step, from);
            lesson = 'm';
        }
    }
    // Where the function doesn't bend up along a full step the model would stay as it is, and all further steps as
    // short.
    if (!is_good() && step.length == 1.0 && slope_ <= sufficient * curvature_) {
        update = hessian_.multiply_by(flattened);
        return p_.ncnln > 0 ? 'm' : 'n';
    }
    if (!is_good()) lesson = 'n';
    update = hessian_.update({direction_, step.length, product, curvature_, change, slope_, least_}, p_.ncnln > 0);
    return lesson;
}

}  // namespace xel::optim::sparse
