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

}  // namespace xel::optim::sparse
