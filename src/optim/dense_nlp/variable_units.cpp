#include "optim/dense_nlp/variable_units.hpp"

#include <algorithm>
#include <cmath>

namespace xel::optim {
namespace {

// What the functions tell about a variable.
struct Influence {
    double part = 0.0;    // the largest one that it has in the terms of a function, as sum_of_terms() adds them up
    double excess = 0.0;  // the most by which it outweighs the function's value and all other terms
    double size = out_of_range;  // of a variable that is 0: where the first function would change by its value

    void add(double x, double slope, double value, double terms)
    {
        const double term = std::fabs(x * slope);
        if (term > 0.0) {
            part = std::max(part, term / terms);
            excess = std::max(excess, bounded_quotient(term, std::fabs(value) + (terms - term)));
        } else if (x == 0.0 && slope != 0.0 && value != 0.0) {
            size = std::min(size, std::fabs(value / slope));
        }
    }
};

// The size that a variable shows, or 0: small ones that don't matter may just happen to be near 0. Large ones that outweigh
// everything else are only far from the origin, as seconds since 1970.
double known_size(double x, const Influence& influence)
{
    constexpr double matters = 1e-3, outweighs = 1e4;
    const double size = std::fabs(x);
    if (size == 0.0) return influence.size < out_of_range ? influence.size : 0.0;
    if (size < 1.0) return influence.part > matters ? size : 0.0;
    return influence.excess > outweighs ? 1.0 : size;
}

}  // namespace

bool choose_units(const SmoothProgram& program, Units& units)
{
    constexpr double widest_range = 1e6;  // that a solver copes with well
    const Integer n = program.n();
    const Workspace<Influence> influences(n);
    if (!influences) return false;
    std::fill_n(influences.data(), n, Influence{});
    for (const FunctionGroup* const group : {static_cast<const FunctionGroup*>(&program.objective),
                                             static_cast<const FunctionGroup*>(&program.constraints)})
        for (std::ptrdiff_t i = 0; i < group->rows; ++i) {
            const double* const slopes = &group->jacobian(i, 0);
            const double terms = sum_of_terms(n, slopes, program.x);
            for (std::ptrdiff_t j = 0; j < n; ++j) influences[j].add(program.x[j], slopes[j], group->values[i], terms);
        }

    const auto known = [&](std::ptrdiff_t j) { return known_size(program.x[j], influences[j]); };
    double largest_known = 0.0;
    for (std::ptrdiff_t j = 0; j < n; ++j) largest_known = std::max(largest_known, known(j));
    // Where a variable tells nothing, the others do, and the room that it has.
    const double usual = largest_known > 0.0 ? std::min(1.0, largest_known) : 1.0;
    const auto size = [&](std::ptrdiff_t j) {
        const double size = known(j) > 0.0 ? known(j) : usual, room = program.linear.bu[j] - program.linear.bl[j];
        return program.x[j] == 0.0 && room > 0.0 ? std::min(size, room) : size;
    };

    double least = 1.0, largest = 1.0;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        if (program.x[j] == 0.0 && size(j) == known(j)) continue;  // only a slope tells
        least = std::min(least, size(j));
        largest = std::max(largest, size(j));
    }
    if (!(largest >= widest_range * least)) return true;
    for (std::ptrdiff_t j = 0; j < n; ++j) units[j] = Units::of_size(size(j));
    return true;
}

RescaledProgram::RescaledProgram(const SmoothProgram& program, const Units& units, const MatrixView<double>& h)
    : callers{units, program.linear, program.x},
      h_(h),
      objective_(program.objective),
      constraints_(program.constraints),
      memory_(array(x, program.n()), array(a, program.nclin(), program.n()), array(bl, program.count()),
              array(bu, program.count()), array(slopes_, objective_.rows, program.n()),
              array(jacobian_, constraints_.rows, program.n()), array(point_, program.n()))
{
    if (!memory_) return;
    const LinearConstraints& linear = program.linear;
    const std::ptrdiff_t n = linear.n;
    units.take_variables(program.x, x);
    for (std::ptrdiff_t i = 0; i < linear.nclin; ++i) units.take_slopes(&linear.a(i, 0), a + i * n);
    const auto take_bounds = [&](const double given[], double own[]) {
        std::copy_n(given, program.count(), own);
        for (std::ptrdiff_t j = 0; j < n; ++j)
            if (std::fabs(given[j]) < linear.inf_bound) own[j] = given[j] / units[j];
    };
    take_bounds(linear.bl, bl);
    take_bounds(linear.bu, bu);
    units.take_jacobian(n, h_, h_);
    objective_.enter_units(units, slopes_, point_);
    constraints_.enter_units(units, jacobian_, point_);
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
    differences.source = Differences::Source::own;
    for (std::ptrdiff_t j = 0; j < callers.linear.n; ++j) {
        const double size = size_from_one(callers.x[j]) / callers.units[j] / size_from_one(x[j]);
        differences.each_forward[j] = differences.forward * size;
        differences.each_central[j] = differences.central * size;
    }
}

}  // namespace xel::optim
