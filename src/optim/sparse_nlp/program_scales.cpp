#include "optim/sparse_nlp/program_scales.hpp"

#include <algorithm>
#include <cmath>

#include "optim/sparse_qp/scaling.hpp"

namespace xel::optim::sparse {
namespace {

// What the variables that have a value already, or are farthest from 0 at it, bring into the rows. row: m elements.
void add_fixed_values(const Program& p, double row[])
{
    std::fill_n(row, p.a.m, 0.0);
    for (Integer j = 0; j < p.a.variables(); ++j) {
        const double lower = p.lower[j], upper = p.upper[j];
        const double value = lower == upper || lower > 0.0 ? lower : std::min(upper, 0.0);
        if (value != 0.0) p.a.each(j, [&](Integer i, double element) { row[i] += element * value; });
    }
}

}  // namespace

bool choose_scales(const ProgramCopy& copy, const NonlinearProgram& program, const ScalingRules& rules, double scale[],
                   Monitor& monitor)
{
    const Program& p = copy.program;
    const Integer n = p.a.n, m = p.a.m;
    double *smallest, *largest;
    const WorkArrays memory(array(smallest, m), array(largest, m));
    if (!memory) return false;
    const ScalingRange linear{program.ncnln, program.nonlinear_variables()}, whole{0, 0, program.njnln, program.ncnln};
    find_scales(p.a, copy.kind, p.lower, p.upper, p.infinity, rules.tolerance, rules.all ? whole : linear, scale,
                smallest, largest, monitor);
    if (!rules.all) return true;

    double* const row = smallest;
    add_fixed_values(p, row);
    double before = 0.0, after = 0.0, most = *std::max_element(scale, scale + n);
    for (Integer i = 0; i < m; ++i) {
        if (copy.kind[i] == RowKind::free) continue;
        before += std::fabs(row[i]);
        after += std::fabs(row[i] / scale[n + i]);
        most = std::max(most, scale[n + i]);
    }
    monitor.fixed_values_measured(before / std::sqrt(1.0 * m), after / std::sqrt(1.0 * m));
    // In larger units than this what is feasible would be far beyond its bounds for the caller.
    const double factor = 0.1 / rules.feasibility / most;
    if (factor < 1.0) {
        std::for_each(scale, scale + n + m, [&](double& s) { s *= factor; });
        monitor.scales_reduced(factor);
    }
    return true;
}

bool bring_near(ProgramCopy& copy, const NonlinearProgram& program, const double gradient[], const double x[],
                double scale[])
{
    constexpr double near = 1000.0;
    const ColumnMatrix& a = copy.program.a;
    double *largest, *unit;  // largest: what one variable brings into each row, and into the objective
    const WorkArrays memory(array(largest, std::ptrdiff_t{a.m} + 1), array(unit, std::ptrdiff_t{a.n} + a.m));
    if (!memory) return false;
    std::fill_n(largest, a.m + 1, 0.0);
    std::fill_n(unit, a.n + a.m, 1.0);
    const auto size_of = [&](Integer j) { return std::fabs(x[j] / scale[j]); };
    const auto each_slope = [&](Integer j, const auto& visit) {
        a.each(j, [&](Integer i, double element) { visit(i, std::fabs(element)); });
        if (j < program.nonln) visit(a.m, std::fabs(gradient[j] * scale[j]));
    };
    double smallest = HUGE_VAL;
    for (Integer j = 0; j < a.n; ++j) {
        const double size = size_of(j);
        if (size > 0.0 && program.bl[j] < program.bu[j]) smallest = std::min(smallest, size);
        each_slope(j, [&](Integer i, double slope) { largest[i] = std::max(largest[i], slope * size); });
    }
    // What begins at 0 may become as large as the smallest of the others, unless that brought more into a row than they do.
    const auto expected = [&](Integer j) {
        double size = smallest < HUGE_VAL ? smallest : 0.0;
        each_slope(j, [&](Integer i, double slope) {
            if (largest[i] > 0.0 && slope * size > largest[i]) size = largest[i] / slope;
        });
        return size;
    };
    for (Integer j = 0; j < program.nonlinear_variables(); ++j) {
        const double size = x[j] != 0.0 ? size_of(j) : expected(j);
        if (size >= 2.0 * near) unit[j] = std::ldexp(1.0, std::ilogb(size / near));
        scale[j] *= unit[j];
    }
    copy.scale_by(unit);
    return true;
}

}  // namespace xel::optim::sparse
