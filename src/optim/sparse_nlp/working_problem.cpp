/*
 * Translates a nonlinear program, its points and its function values between the caller's units
 * and those in which the solver works. choose_units comes first and takes values in the caller's
 * units; if any unit differs from 1, it makes p refer to the scaled copy. from_caller then
 * converts the start, the evaluations turn each x back for the caller's functions and convert
 * their answers, and to_caller and multipliers_to_caller return the results. The flag scales_
 * governs these conversions: without it, values pass through unchanged.
 */
#include "optim/sparse_nlp/working_problem.hpp"

#include <algorithm>

namespace xel::optim::sparse {

// Until units are chosen, all are 1. If the arrays can't be had, the units aren't filled in, so
// the object must be tested before it is used.
WorkingProblem::WorkingProblem(const GivenNonlinearProgram& given, NonlinearFunctions& functions)
    : p(given),
      functions(functions),
      given_(given),
      copy_(given, 10.0 * std::max(given.infinity, 1e20)),  // bounds that are smaller in other units stay finite
      memory_(array(scale_, std::ptrdiff_t{given.n} + given.m + 1), array(x_, given.n))
{
    if (memory_) std::fill_n(scale_, count_of_units(), 1.0);
}

std::optional<Evaluation> WorkingProblem::choose_units(const StartingPoint& start, FunctionValues& at, bool scales,
                                                       const ScalingRules& rules, SimplexMonitor& monitor)
{
    // Starts from units of 1 and the caller's program each time, so a second call replaces the
    // first choice instead of scaling on top of it.
    const auto choose = [&] {
        std::fill_n(scale_, count_of_units(), 1.0);
        copy_.return_to_caller_units();
        // Hands out the derivatives one after another from a pointer of its own, so at.jacobian
        // must be in the order in which the copy asks for them.
        copy_.set_jacobian([element = at.jacobian]() mutable { return *element++; });
        if (scales) {
            const std::span gradient(at.g, given_.nonln);
            if (!choose_scales(copy_, given_, rules, gradient, scale_, monitor)) return false;
            copy_.scale_by(scale_);
        }
        return bring_near(copy_, given_, at, start, scale_);
    };
    if (!choose()) return {};
    // Differences whose intervals are far from a variable's size tell little more than that it has another.
    if (functions.follow_sizes(start.x, scale_)) {
        // New derivatives may lead to other scales, so the units are chosen again. The second
        // follow_sizes passes on the final ones; its answer is ignored, which ends this after one
        // round.
        const Evaluation answer = functions.estimate_again(start.x, at);
        if (answer != Evaluation::done) return answer;
        if (!choose()) return {};
        functions.follow_sizes(start.x, scale_);
    }
    scales_ = std::any_of(scale_, scale_ + count_of_units(), [](double unit) { return unit != 1.0; });
    // From here on p reads the arrays of the copy, while given_ keeps the caller's bounds for the
    // way back.
    if (scales_) {
        p.infinity = copy_.program.infinity;
        p.a = copy_.program.a.value;
        p.bl = copy_.program.lower;
        p.bu = copy_.program.upper;
    }
    return Evaluation::done;
}

bool WorkingProblem::has_other_units(const double unit[]) const
{
    // One unit that differs by the factor large_size in either direction is enough.
    return !std::equal(scale_, scale_ + count_of_units(), unit,
                       [](double a, double b) { return a < large_size * b && b < large_size * a; });
}

// ---- Between the units ----

void WorkingProblem::convert(FunctionValues& at, bool derivatives, bool to_caller) const
{
    // factor leads from the caller's units to the solver's, and dividing by it leads back. With
    // units of 10 for a variable and 2 for the objective, a gradient of 3 becomes 3 * 10 / 2 = 15.
    // This works in place, so converting twice the same way would scale twice.
    const auto turned = [&](double value, double factor) { return to_caller ? value / factor : value * factor; };
    at.f = turned(at.f, 1.0 / objective_unit());
    for (Integer i = 0; i < p.ncnln; ++i) at.c[i] = turned(at.c[i], 1.0 / scale_[p.n + i]);
    if (!derivatives) return;
    for (Integer j = 0; j < p.nonln; ++j) at.g[j] = turned(at.g[j], scale_[j] / objective_unit());
    p.each_derivative([&](Integer i, Integer j, Integer element) {
        at.jacobian[element] = turned(at.jacobian[element], scale_[j] / scale_[p.n + i]);
    });
}

void WorkingProblem::from_caller(double x[], FunctionValues& at) const
{
    if (!scales_) return;
    for (Integer j = 0; j < p.n + p.m; ++j) x[j] /= scale_[j];
    convert(at, true, false);
}

// Returns x and the functions to the caller's units, with x on the caller's bounds exactly.
void WorkingProblem::to_caller(double x[], FunctionValues& at) const
{
    if (!scales_) return;
    // A variable at a bound gets the caller's own number, since multiplying by the unit could miss
    // it by a rounding error.
    for (Integer j = 0; j < p.n + p.m; ++j)
        x[j] = x[j] == p.bl[j] ? given_.bl[j] : x[j] == p.bu[j] ? given_.bu[j] : x[j] * scale_[j];
    convert(at, true, true);
}

void WorkingProblem::multipliers_to_caller(double multipliers[], double gradient[]) const
{
    if (!scales_) return;
    // The reverse of what convert does to a gradient: with units of 10 and 2 for variable and
    // objective, 15 becomes 3. Here the gradient covers all n variables, not just the nonlinear
    // ones.
    for (Integer j = 0; j < p.n + p.m; ++j) multipliers[j] *= objective_unit() / scale_[j];
    for (Integer j = 0; j < p.n; ++j) gradient[j] *= objective_unit() / scale_[j];
}

void WorkingProblem::copy(const FunctionValues& from, FunctionValues& to) const
{
    // Copies the elements, not the pointers, so to needs arrays of its own.
    to.f = from.f;
    std::copy_n(from.g, p.nonln, to.g);
    std::copy_n(from.c, p.ncnln, to.c);
    std::copy_n(from.jacobian, p.jacobian_elements(), to.jacobian);
}

// ---- The nonlinear rows ----

void WorkingProblem::find_rows(const double x[], const FunctionValues& at, double row[]) const
{
    // at.c lacks the linear terms of these rows. They are added to what row holds, so the copy
    // must come first.
    std::copy_n(at.c, p.ncnln, row);
    p.add_linear_terms(x, row);
}

void WorkingProblem::add_jacobian_product(const FunctionValues& at, const double v[], double factor, double row[]) const
{
    p.each_derivative([&](Integer i, Integer j, Integer element) { row[i] += factor * at.jacobian[element] * v[j]; });
}

void WorkingProblem::add_transposed_product(const FunctionValues& at, const double row[], double factor,
                                            double v[]) const
{
    // The same elements as in add_jacobian_product with i and j changing places. Both add to their
    // target, so the caller must set it beforehand.
    p.each_derivative([&](Integer i, Integer j, Integer element) { v[j] += factor * at.jacobian[element] * row[i]; });
}

// ---- The functions ----

const double* WorkingProblem::caller_x(const double x[])
{
    // The result is either x itself or x_, which the next call overwrites. Values at a bound are
    // replaced as in to_caller, so the functions get the caller's exact bound.
    if (!scales_) return x;
    for (Integer j = 0; j < p.nonlinear_variables(); ++j)
        x_[j] = x[j] == p.bl[j] ? given_.bl[j] : x[j] == p.bu[j] ? given_.bu[j] : x[j] * scale_[j];
    return x_;
}

Evaluation WorkingProblem::evaluate(const double x[], FunctionValues& at)
{
    const Evaluation answer = functions.evaluate(caller_x(x), at);
    // After a failure at is left unconverted, so its values must not be used as the solver's.
    if (scales_ && answer == Evaluation::done) convert(at, false, false);
    return answer;
}

Evaluation WorkingProblem::evaluate_all(const double x[], FunctionValues& at)
{
    const Evaluation answer = functions.evaluate_all(caller_x(x), at);
    if (scales_ && answer == Evaluation::done) convert(at, true, false);
    return answer;
}

Evaluation WorkingProblem::estimate_again(const double x[], FunctionValues& at)
{
    // Unlike the other evaluations, this one starts from values that are already known, so they go
    // back to the caller's units first. They must return to the solver's even if the estimate
    // fails.
    if (scales_) convert(at, true, true);
    const Evaluation answer = functions.estimate_again(caller_x(x), at);
    if (scales_) convert(at, true, false);
    return answer;
}

}  // namespace xel::optim::sparse
