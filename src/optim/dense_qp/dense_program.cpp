#include "optim/dense_qp/dense_program.hpp"

#include <algorithm>
#include <numeric>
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
    double *featol{}, *ones{}, *anorm{}, *ap{}, *p{}, *hx{}, *work{}, *rlam{}, *gq{};
    Integer *kx{}, *chosen{};
    const WorkArrays memory;

    Arrays(std::ptrdiff_t n, std::ptrdiff_t nclin)
        : memory(array(featol, n + nclin), array(ones, n + nclin), array(anorm, nclin), array(ap, nclin), array(p, n),
                 array(hx, n), array(work, n), array(rlam, n), array(gq, n), array(kx, n),
                 array(chosen, std::min(n, nclin)))
    {
    }
};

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
    // A function of the caller's would have to be called for each element of the diagonal.
    const bool is_stored = problem.hessian != nullptr && problem.hessian->function == nullptr;
    program.constraints.unit =
        program.constraints.find_unit(is_stored ? problem.hessian->stored.size_of_solution(problem.c, problem.x) : 0.0);
    program.constraints.adapts = is_default_tolerance(options.ftol);
    std::iota(set.kx, set.kx + n, 1);
    const Crash crash{.warm = options.start == Xel_Warm,
                      .vertex = problem.hessian == nullptr && nclin < n,
                      .crash_tol = options.crash_tol,
                      .slack = GrowingTolerances::at_start * options.ftol * program.constraints.measure(0)};
    if (!start_set(crash, program.constraints, set, arrays.chosen, program.x, program.ax, program.p, program.work,
                   monitor.trace))
        return {Xel_EndStateNotSet};
    set.vectors[0] = arrays.gq;

    const Xel_EndState endstate = solve(program, options, monitor);
    if (endstate != Xel_EndStateNotSet) {
        spread_multipliers(set, program.rlam, count, options.lambda);
        report_solution(program, endstate, options.lambda, monitor);
    }
    return {endstate, program.stopped, program.value, program.iterations};
}

}  // namespace xel::optim
