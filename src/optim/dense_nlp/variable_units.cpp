#include "optim/dense_nlp/variable_units.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "linalg/kernels/vectors.hpp"

namespace xel::optim {
namespace {

// Where no function tells a size, linear rows do: such a variable may change a row as much as the largest known term does.
// What one row has told may help another one.
void ask_rows(const SmoothProgram& program, Units& sizes)
{
    const LinearConstraints& linear = program.linear;
    const NonlinearConstraints& curved = program.constraints;
    constexpr double unknown = 0.0;
    for (std::ptrdiff_t j = 0; j < linear.n; ++j) {
        const bool is_zero = std::fabs(program.x[j]) <= zero_by_rounding * program.xnorm;
        if (sizes[j] == 1.0 && is_zero && norm(curved.rows, column(curved.jacobian, 0, j)) == 0.0) sizes[j] = unknown;
    }
    for (bool has_found = true; std::exchange(has_found, false);)
        for (std::ptrdiff_t i = 0; i < linear.nclin; ++i) {
            const auto term = [&](std::ptrdiff_t j, double size) {
                const double coefficient = std::fabs(linear.a(i, j)), rounding_error = eps_08 * linear.anorm[i];
                return coefficient > rounding_error ? coefficient * size : 0.0;
            };
            double largest = 0.0;
            for (std::ptrdiff_t j = 0; j < linear.n; ++j) largest = std::max(largest, term(j, sizes[j]));
            for (std::ptrdiff_t j = 0; j < linear.n; ++j) {
                const double of_one = term(j, 1.0);
                if (sizes[j] != unknown || of_one == 0.0 || of_one > largest) continue;
                sizes[j] = largest / of_one;
                has_found = true;
            }
        }
    for (std::ptrdiff_t j = 0; j < linear.n; ++j)
        if (sizes[j] == unknown) sizes[j] = 1.0;
}

}  // namespace

void choose_units(const SmoothProgram& program, Units& units)
{
    constexpr double widest_range = 1e4;  // that a solver copes with well
    const Objective& objective = program.objective;
    const double f = objective.residuals() > 0 ? std::sqrt(2.0 * program.f) : program.f;  // the length of its functions
    for (std::ptrdiff_t j = 0; j < program.n(); ++j) units[j] = norm(objective.rows, column(objective.jacobian, 0, j));
    const double f_size = size_of_function(program.n(), f, &units[0], program.x);
    double least = 1.0, largest = 1.0;
    for (std::ptrdiff_t j = 0; j < program.n(); ++j) {
        const double x = program.x[j], room = program.linear.bu[j] - program.linear.bl[j];
        units[j] = own_size(x, f_size, units[j], objective.residuals() > 0 ? zero_by_rounding : zero_by_chance);
        if (std::fabs(x) < units[j]) {
            // It is next to zero. That alone doesn't show that sizes differ, but bounds with less room do.
            if (!(room > 0.0 && room < units[j])) continue;
            units[j] = room;
        }
        least = std::min(least, units[j]);
        largest = std::max(largest, units[j]);
    }
    const bool differ = largest >= widest_range * least;
    if (differ) ask_rows(program, units);
    // Differences have to know the last digits of the caller's x.
    const bool has_slopes = objective.unset + program.constraints.unset == 0;
    for (std::ptrdiff_t j = 0; j < program.n(); ++j) {
        const double size = units[j];
        units[j] = differ ? Units::of_size(size) : 1.0;
        if (has_slopes && size < std::fabs(program.x[j])) units.count_from(j, program.x[j], size);
    }
}

RescaledProgram::RescaledProgram(const SmoothProgram& program, const Units& units, const MatrixView<double>& h)
    : callers{units, program.linear, program.x, program.ax},
      h_(h),
      objective_(program.objective),
      constraints_(program.constraints),
      memory_(array(x, program.n()), array(a, program.nclin(), program.n()), array(bl, program.count()),
              array(bu, program.count()), array(point_, program.n()))
{
    if (!memory_) return;
    const LinearConstraints& linear = program.linear;
    const std::ptrdiff_t n = linear.n;
    units.take_variables(program.x, x);
    for (std::ptrdiff_t i = 0; i < linear.nclin; ++i) units.take_slopes(&linear.a(i, 0), a + i * n);
    const auto take_bounds = [&](const double given[], double own[], double inside) {
        std::copy_n(given, program.count(), own);
        for (std::ptrdiff_t j = 0; j < linear.count(); ++j)
            if (std::fabs(given[j]) < linear.inf_bound)
                own[j] = j < n ? units.own_bound(j, given[j], inside)
                               : given[j] - dot(n, &linear.a(j - n, 0), units.origins());
    };
    take_bounds(linear.bl, bl, largest_double);
    take_bounds(linear.bu, bu, -largest_double);
    units.take_jacobian(n, h_, h_);
    objective_.enter_units(units, point_);
    constraints_.enter_units(units, point_);
}

RescaledProgram::~RescaledProgram()
{
    if (!memory_) return;
    objective_.leave_units();
    constraints_.leave_units();
    callers.units.return_variables(x, callers.x);
    callers.units.return_jacobian(callers.linear.n, h_, h_);
}

void RescaledProgram::take_intervals(Differences& differences) const
{
    for (std::ptrdiff_t j = 0; j < callers.linear.n; ++j) {
        const double size = size_from_one(callers.x[j]) / callers.units[j] / size_from_one(x[j]);
        differences.forward[j] *= size;
        differences.central[j] *= size;
    }
}

}  // namespace xel::optim
