#include "optim/sparse_nlp/linear_start.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"

namespace xel::optim::sparse {
namespace {

// activity := the linear rows at x, which follow the nonlinear ones. Tells how far they are from their bounds.
LinearStart look_at_rows(const NonlinearProgram& p, double feasibility, const double x[], double activity[])
{
    LinearStart found{{Ending::optimal}};
    std::fill_n(activity, p.m - p.ncnln, 0.0);
    for (Integer j = 0; j < p.n; ++j)
        for (Integer k = p.ka[j]; k < p.ka[j + 1]; ++k)
            if (p.ha[k] > p.ncnln) activity[p.ha[k] - p.ncnln - 1] += p.a[k] * x[j];
    for (Integer i = p.ncnln; i < p.m; ++i) {
        const double value = activity[i - p.ncnln], beyond = p.beyond(std::ptrdiff_t{p.n} + i, value);
        if (beyond <= feasibility * (1.0 + std::fabs(value))) continue;
        ++found.infeasible;
        found.infeasibility += beyond;
    }
    if (found.infeasible > 0) found.ending = Ending::infeasible;
    return found;
}

// Half the square of the distance that the nonlinear variables move.
class Distance final : public Quadratic {
public:
    explicit Distance(Integer n) : n_(n) {}
    Integer columns() const override { return n_; }
    void multiply(const double v[], double hv[]) override { std::copy_n(v, n_, hv); }

private:
    const Integer n_;
};

// By columns, with rows from 1.
void copy_linear_rows(const NonlinearProgram& p, double value[], Integer row[], Integer start[])
{
    Integer end = 0;
    for (Integer j = 0; j < p.n; ++j) {
        start[j] = end;
        for (Integer k = p.ka[j]; k < p.ka[j + 1]; ++k) {
            if (p.ha[k] <= p.ncnln) continue;
            value[end] = p.a[k];
            row[end++] = p.ha[k] - p.ncnln;
        }
    }
    start[p.n] = end;
}

}  // namespace

LinearStart approach_linear_rows(const NonlinearProgram& p, const SolverRules& rules, double x[], Monitor& monitor,
                                 Integer states[], double multipliers[])
{
    const Integer rows = p.m - p.ncnln;
    const std::ptrdiff_t all = std::ptrdiff_t{p.n} + rows;
    double *value, *lower, *upper, *change, *multiplier, *activity;
    Integer *row, *start, *state;
    const WorkArrays memory(array(value, p.ka[p.n]), array(row, p.ka[p.n]), array(start, std::ptrdiff_t{p.n} + 1),
                            array(lower, all), array(upper, all), array(change, all), array(multiplier, all),
                            array(state, all), array(activity, rows));
    if (!memory) return {{Ending::no_memory}};

    for (Integer j = 0; j < p.n; ++j) {
        if (!(std::fabs(x[j]) < 0.1 * p.infinity)) x[j] = 0.0;
        x[j] = std::min(std::max(x[j], p.bl[j]), p.bu[j]);
    }
    const double feasibility = rules.iterations.feasibility;
    if (const LinearStart there = look_at_rows(p, feasibility, x, activity); there.infeasible == 0) return there;

    copy_linear_rows(p, value, row, start);
    for (std::ptrdiff_t j = 0; j < all; ++j) {
        const std::ptrdiff_t from = j < p.n ? j : j + p.ncnln;
        const double now = j < p.n ? x[j] : activity[j - p.n];
        lower[j] = p.has_lower(from) ? p.bl[from] - now : -rules.infinity;
        upper[j] = p.has_upper(from) ? p.bu[from] - now : rules.infinity;
        state[j] = j < p.n ? 0 : 3;
    }
    std::fill_n(change, all, 0.0);

    SolverRules warm = rules;
    warm.warm = warm.renews_basis = true;
    Distance distance(p.nonlinear_variables());
    const SolverResult result =
        solve({p.n, rows, value, row, start, lower, upper, 0, &distance}, warm, change, state, multiplier, monitor);
    if (result.ending == Ending::no_memory) return {result};
    for (Integer j = 0; j < p.n; ++j) x[j] = std::min(std::max(x[j] + change[j], p.bl[j]), p.bu[j]);
    LinearStart reached = look_at_rows(p, 10.0 * feasibility, x, activity);
    // A point on the rows will do, be it the nearest or not; and so will one that is on them in the units of the solver.
    const bool arrived = result.ending == Ending::optimal || result.ending == Ending::weak;
    if (arrived) reached = {{Ending::optimal}};
    reached.ending = reached.infeasible == 0 ? Ending::optimal : result.ending;
    reached.iterations = result.iterations;
    for (Integer j = 0; j < p.nonlinear_variables(); ++j) reached.moved += std::fabs(change[j]);
    for (std::ptrdiff_t j = 0; reached.infeasible > 0 && states != nullptr && j < all; ++j) {
        const std::ptrdiff_t to = j < p.n ? j : j + p.ncnln;
        states[to] = state[j];
        multipliers[to] = multiplier[j];
    }
    return reached;
}

}  // namespace xel::optim::sparse
