#include "optim/dense_qp/dense_program.hpp"

#include <algorithm>
#include <cmath>
#include <optional>

#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/multipliers.hpp"
#include "optim/dense_qp/program_log.hpp"
#include "optim/dense_qp/quadratic_program.hpp"
#include "optim/dense_qp/start_from_outside.hpp"
#include "optim/dense_qp/starting_set.hpp"
#include "optim/dense_qp/violations.hpp"

namespace xel::optim {
namespace {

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

// Where there are so many constraints, a start that violates one had better come from outside.
bool comes_from_outside(QuadraticProgram& program, const HessianProduct* hessian, const Xel_Optim_Options& options)
{
    const LinearConstraints& constraints = program.constraints;
    const Integer n = constraints.n;
    if (hessian == nullptr || hessian->function != nullptr || hessian->stored.form != StoredHessian::symmetric ||
        hessian->stored.rows < n || options.start == Xel_Warm || constraints.nclin < 10 * std::ptrdiff_t{n})
        return false;
    std::fill_n(options.state, constraints.count(), state::free);
    constraints.multiply(program.x, program.ax);
    if (find_worst_error(constraints, options.state, program.x, program.ax).tolerable) return false;
    program.iterations = start_from_outside(constraints, hessian->stored, program.c, options.rank_tol,
                                            options.fmax_iter, options.state, program.x, program.ax);
    return program.iterations > 0;
}

// The working set to start with. False: no memory.
bool choose_set(QuadraticProgram& program, const Xel_Optim_Options& options, bool warm, Integer chosen[])
{
    const LinearConstraints& constraints = program.constraints;
    const Crash crash{.warm = warm,
                      .vertex = !program.is("QP") && constraints.nclin < constraints.n,
                      .crash_tol = options.crash_tol,
                      .slack = 0.5 * options.ftol};
    const ChosenConstraints start =
        choose_constraints(crash, constraints, options.state, chosen, program.x, program.ax, program.p, program.work);
    sort_variables(program.set);
    const double condition_limit = 1.0 / std::sqrt(precision);
    return add_chosen_constraints(program.set, chosen, start.nactiv, condition_limit, crash.vertex);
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
    if (problem.hessian != nullptr) hessian.emplace(*problem.hessian, set, options.max_df, options.rank_tol);
    if (hessian && !*hessian) return {Xel_EndStateNotSet};

    std::fill_n(arrays.featol, count, 0.5 * options.ftol);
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
    const bool warm = options.start == Xel_Warm || comes_from_outside(program, problem.hessian, options);
    if (!choose_set(program, options, warm, arrays.chosen)) return {Xel_EndStateNotSet};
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
    return {endstate, program.value, program.iterations};
}

}  // namespace xel::optim
