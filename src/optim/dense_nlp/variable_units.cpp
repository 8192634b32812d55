#include "optim/dense_nlp/variable_units.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"

namespace xel::optim {

void choose_units(const SmoothProgram& program, Units& units)
{
    constexpr double widest_range = 1e6;  // that a solver copes with well
    const Integer n = program.n();
    const double* const x = program.x;
    const Objective& objective = program.objective;
    const double f = objective.residuals() > 0 ? std::sqrt(2.0 * program.f) : program.f;  // the length of its functions
    for (std::ptrdiff_t j = 0; j < n; ++j) units[j] = norm(objective.rows, column(objective.jacobian, 0, j));
    const double around = size_of_function(n, f, &units[0], x);
    for (std::ptrdiff_t j = 0; j < n; ++j)
        units[j] = x[j] == 0.0 ? out_of_range : std::max(own_size(x[j], around, units[j]), 1.0);
    for (const FunctionGroup* const group : {static_cast<const FunctionGroup*>(&program.objective),
                                             static_cast<const FunctionGroup*>(&program.constraints)})
        for (std::ptrdiff_t i = 0; i < group->rows; ++i) {
            const double* const slopes = &group->jacobian(i, 0);
            const double value = group->values[i];
            recognise_small(n, value, slopes, x, &units[0]);
            // A variable that is 0 may go to where the first function would change by its value.
            for (std::ptrdiff_t j = 0; j < n; ++j)
                if (x[j] == 0.0 && slopes[j] != 0.0 && value != 0.0)
                    units[j] = std::min(units[j], std::fabs(value / slopes[j]));
        }

    double least = 1.0, largest = 1.0;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        const double width = program.linear.bu[j] - program.linear.bl[j], room = width > 0.0 ? width : out_of_range;
        const bool has_slope = units[j] < out_of_range;
        if (x[j] == 0.0) {
            if (has_slope && units[j] <= room) continue;  // that alone doesn't show that sizes differ
            units[j] = std::min(has_slope ? units[j] : 1.0, room);
        }
        least = std::min(least, units[j]);
        largest = std::max(largest, units[j]);
    }
    const bool differ = largest >= widest_range * least;
    // Differences go by small parts of a variable's size, which the digits of the caller's x have to show.
    const double least_part = objective.unset + program.constraints.unset > 0 ? 1e-5 : 0.0;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        const double size = units[j], distance = std::fabs(x[j]);
        units[j] = differ ? Units::of_size(size) : 1.0;
        if (size < distance && size > least_part * distance) units.count_from(j, x[j], size);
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
