#include "optim/dense_qp/dense_program.hpp"

#include <algorithm>
#include <cmath>
#include <optional>

#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/growing_tolerances.hpp"
#include "optim/dense_qp/multipliers.hpp"
#include "optim/dense_qp/program_log.hpp"
#include "optim/dense_qp/quadratic_program.hpp"
#include "optim/dense_qp/starting_set.hpp"

namespace xel::optim {
namespace {

// The working space of a run, with the names that it has in QuadraticProgram.
struct Arrays {
    double *featol{}, *ones{}, *anorm{}, *ap{}, *p{}, *hx{}, *work{}, *rlam{}, *gq{}, *cq{};
    Integer *kx{}, *chosen{};
    const WorkArrays memory;

    Arrays(std::ptrdiff_t n, std::ptrdiff_t nclin)
        : memory(array(featol, n + nclin), array(ones, n + nclin), array(anorm, nclin), array(ap, nclin), array(p, n),
                 array(hx, n), array(work, n), array(rlam, n), array(gq, n), array(cq, n), array(kx, n),
                 array(chosen, std::min(n, nclin)))
    {
    }
};

// The free variables first, both groups in their natural order.
void sort_variables(WorkingSet& set)
{
    Integer* next = set.kx;
    for (const bool fixed : {false, true}) {
        for (Integer j = 0; j < set.n; ++j)
            if ((set.state[j] > state::free) == fixed) *next++ = j + 1;
        if (!fixed) set.nfree = static_cast<Integer>(next - set.kx);
    }
}

// The working set to start with. False: no memory.
bool choose_set(QuadraticProgram& program, const Xel_Optim_Options& options, Integer chosen[], const Trace& trace)
{
    const LinearConstraints& constraints = program.constraints;
    const Integer n = constraints.n;
    const Crash crash{.warm = options.start == Xel_Warm,
                      .vertex = !program.is("QP") && constraints.nclin < n,
                      .crash_tol = options.crash_tol,
                      .slack = GrowingTolerances::at_start * options.ftol * constraints.measure(0)};
    trace.line(1, "\n e04mft:\nstart = %s  nclin = %1ld nctotl = %1ld\n", crash.warm ? "Warm" : "Cold",
               constraints.nclin, constraints.count());
    trace.vector(2, "e04mft", "variables before crash", n, program.x);
    const ChosenConstraints start =
        choose_constraints(crash, constraints, options.state, chosen, program.x, program.ax, program.p, program.work);
    trace.line(1, "\n e04mft:\n   Working set selected ...\nnfixed = %1ld  *nactiv = %1ld *nartif = %1ld\n",
               n - start.nfree, start.nactiv, std::count(options.state, options.state + n, state::temporary));
    trace.vector(2, "e04mft", "variables after  crash", n, program.x);
    sort_variables(program.set);
    return add_chosen_constraints(program.set, chosen, start.nactiv, usual_condition_limit(), crash.vertex, trace);
}

}  // namespace

ProgramOutcome solve(const DenseProgram& problem, const Xel_Optim_Options& options, const Monitor& monitor)
{
    const Integer n = problem.n, nclin = problem.nclin;
    const std::ptrdiff_t count = std::ptrdiff_t{n} + nclin;
    const MatrixView<const double> a{problem.a, problem.tda};
    const Arrays arrays(n, nclin);
    WorkingSet set(n, nclin, a, options.state, arrays.kx);
    if (!arrays.memory || !set) return {Xel_EndStateNotSet};
    std::optional<ReducedHessian> hessian;
    if (problem.hessian != nullptr)
        hessian.emplace(*problem.hessian, set, options.max_df, options.rank_tol, monitor.trace);
    if (hessian && !*hessian) return {Xel_EndStateNotSet};

    std::fill_n(arrays.ones, count, 1.0);
    for (std::ptrdiff_t i = 0; i < nclin; ++i) arrays.anorm[i] = norm(n, &a(i, 0));
    set.asize = extremes(nclin, arrays.anorm).largest;
    QuadraticProgram program{
        .name = problem.name,
        .constraints = {n, nclin, a, problem.bl, problem.bu, options.inf_bound, arrays.featol, arrays.anorm},
        .tolerances = arrays.featol,
        .c = problem.c,
        .hessian = hessian ? &*hessian : nullptr,
        .set = set,
        .x = problem.x,
        .ax = options.ax,
        .rlam = arrays.rlam,
        .p = arrays.p,
        .ap = arrays.ap,
        .hx = arrays.hx,
        .work = arrays.work,
        .ones = arrays.ones};
    program.constraints.unit = program.constraints.find_unit();
    program.constraints.adapts = is_default_tolerance(options.ftol);
    if (!choose_set(program, options, arrays.chosen, monitor.trace)) return {Xel_EndStateNotSet};
    set.vectors[0] = arrays.gq;
    if (problem.c != nullptr) {
        std::copy_n(problem.c, n, arrays.cq);
        set.enter_frame(Columns::all, arrays.cq);
        set.vectors[1] = arrays.cq;
    }

    const Xel_EndState endstate = solve(program, options, monitor);
    if (endstate != Xel_EndStateNotSet) {
        spread_multipliers(set, program.rlam, count, options.lambda);
        report_solution(program, endstate, options.lambda, monitor);
    }
    return {endstate, program.stopped, program.value, program.iterations};
}

}  // namespace xel::optim
