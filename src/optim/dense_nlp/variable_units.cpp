#include "optim/dense_nlp/variable_units.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "frame/workspace.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::optim {
namespace {

// How far each nonlinear row is from its next bound. A row that stands on one tells nothing: INFINITY.
void find_distances(const SmoothProgram& program, double distances[])
{
    const LinearConstraints& bounds = program.linear;
    for (std::ptrdiff_t i = 0; i < program.ncnlin(); ++i) {
        const std::ptrdiff_t row = bounds.count() + i;
        const double value = program.value(row);
        const double to_lower = bounds.has_lower(row) ? std::fabs(bounds.bl[row] - value) : INFINITY;
        const double to_upper = bounds.has_upper(row) ? std::fabs(bounds.bu[row] - value) : INFINITY;
        const double distance = std::min(to_lower, to_upper);
        const double tolerance = std::max(bounds.tolerance(row), program.last_digits(row));
        distances[i] = distance > tolerance ? distance : INFINITY;
    }
}

// How far a variable at 0 may go, to first order, until a nonlinear row reaches a bound, but at least 1. INFINITY: none
// tells.
double way_to_bounds(const SmoothProgram& program, const double distances[], std::ptrdiff_t j)
{
    constexpr double longest = 1e10;  // a slope that leads further is an error of x or of differences
    double way = INFINITY;
    for (std::ptrdiff_t i = 0; i < program.ncnlin(); ++i) {
        const double slope = std::fabs(program.constraints.jacobian(i, j));
        if (distances[i] <= longest * slope) way = std::min(way, distances[i] / slope);
    }
    return std::max(way, 1.0);
}

// Where F tells no size of a variable at 0, rows do: it may change a linear one as much as the largest known term does.
// If bounds of nonlinear ones are nearer, the truth is taken to lie between: small changes of large amounts are
// ordinary, but sizes that differ much within a row spoil the quadratic programs. Where no linear row tells, these
// bounds do alone. What one row has told may help another one. Returns false without memory.
bool ask_rows(const SmoothProgram& program, Units& sizes)
{
    const Workspace<double> distances(program.ncnlin());
    if (!distances) return false;
    find_distances(program, distances);
    const LinearConstraints& linear = program.linear;
    constexpr double unknown = 0.0;
    for (std::ptrdiff_t j = 0; j < linear.n; ++j) {
        const bool is_zero = std::fabs(program.x[j]) <= zero_by_rounding * program.xnorm;
        if (sizes[j] == 1.0 && is_zero) sizes[j] = unknown;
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
                const double size = largest / of_one;
                sizes[j] = std::sqrt(size * std::min(size, way_to_bounds(program, distances, j)));
                has_found = true;
            }
        }
    for (std::ptrdiff_t j = 0; j < linear.n; ++j) {
        if (sizes[j] != unknown) continue;
        const double way = way_to_bounds(program, distances, j);
        sizes[j] = way < INFINITY ? way : 1.0;
    }
    return true;
}

// Whether a row would notice if the numbers up to zero were 0: a nonlinear one by its tolerance, a linear one by a
// bound that is as small as they are.
bool rows_notice(const SmoothProgram& program, double zero)
{
    const LinearConstraints& linear = program.linear;
    const auto terms = [&](const double row[]) { return sum_of_terms(linear.n, row, program.x, 0.0, zero); };
    for (std::ptrdiff_t i = 0; i < program.ncnlin(); ++i)
        if (terms(&program.constraints.jacobian(i, 0)) > linear.tolerance(linear.count() + i)) return true;
    for (std::ptrdiff_t i = 0; i < linear.nclin; ++i) {
        const double change = terms(&linear.a(i, 0));
        for (const double bound : {linear.bl[linear.n + i], linear.bu[linear.n + i]})
            if (bound != 0.0 && change > least_ordinary * std::fabs(bound)) return true;
    }
    return false;
}

}  // namespace

bool choose_units(const SmoothProgram& program, Units& units)
{
    constexpr double widest_range = 1e4;  // that a solver copes with well
    const Objective& objective = program.objective;
    const bool has_residuals = objective.residuals() > 0;
    const double f = has_residuals ? std::sqrt(2.0 * program.f) : program.f;  // the length of its functions
    for (std::ptrdiff_t j = 0; j < program.n(); ++j) units[j] = norm(objective.rows, column(objective.jacobian, 0, j));
    ToldSizes told;
    if (!has_residuals) told = sizes_told_by(program.n(), f, program.g, program.x, next_to_zero);
    if (has_residuals || (told.zero > 0.0 && rows_notice(program, told.zero)))
        told = {size_of_function(program.n(), f, &units[0], program.x)};
    double least = 1.0, largest = 1.0;
    for (std::ptrdiff_t j = 0; j < program.n(); ++j) {
        const double x = told.number(program.x[j]), room = program.linear.bu[j] - program.linear.bl[j];
        units[j] = own_size(x, told.f, units[j], has_residuals ? zero_by_rounding : zero_by_chance);
        if (std::fabs(x) < units[j]) {
            // It is next to zero. That alone doesn't show that sizes differ, but bounds with less room do.
            if (!(room > 0.0 && room < units[j])) continue;
            units[j] = room;
        }
        least = std::min(least, units[j]);
        largest = std::max(largest, units[j]);
    }
    const bool differ = largest >= widest_range * least;
    if (differ && !ask_rows(program, units)) return false;
    // Differences have to know the last digits of the caller's x.
    const bool has_slopes = objective.unset + program.constraints.unset == 0;
    for (std::ptrdiff_t j = 0; j < program.n(); ++j) {
        const double size = units[j];
        units[j] = differ ? Units::of_size(size) : 1.0;
        if (has_slopes && size < std::fabs(program.x[j])) units.count_from(j, program.x[j], size);
    }
    return true;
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
