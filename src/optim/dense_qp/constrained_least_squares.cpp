/*
 * Prepares a linear, quadratic or least-squares objective for the active-set method, runs it and
 * hands the results back. The objective becomes a triangular factor with a residual, made in place
 * in the caller's h and b, while kx records how the columns were interchanged. The order of steps
 * matters: the factor comes first, then the vectors enter the frame of the working set, then
 * tolerances are derived from them, and only then is a starting set chosen. From put_into_frame
 * on, the working set holds pointers to the factor and the vectors, so that these follow its
 * changes.
 */
#include "optim/dense_qp/constrained_least_squares.hpp"

#include <algorithm>
#include <limits>
#include <numeric>
#include <utility>

#include "frame/finite.hpp"
#include "linalg/dense/column_interchanges.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/frame_change.hpp"
#include "optim/dense_qp/hessian_product.hpp"
#include "optim/dense_qp/row_folding.hpp"
#include "optim/dense_qp/semidefinite_factor.hpp"
#include "optim/dense_qp/starting_set.hpp"

namespace xel::optim {
namespace {

// The objective as a triangular factor and the residual that belongs to it.
struct Reduction {
    // The leading rows of the factor that count. 0 means that there is no quadratic part.
    Integer nrank = 0;
    double ssq1 = 0.0;  // the length of what the factor doesn't reach
    bool out_of_memory = false;
};

// H P = Q R; b := Q'b.
Reduction reduce_general_matrix(const ConstrainedLeastSquares& problem, double rank_tol)
{
    const Integer n = problem.n, steps = std::min(problem.m, n);
    const MatrixView<double> h{problem.h, problem.tdh};
    double *scalars, *work;
    Integer* interchanges;
    const WorkArrays memory(array(scalars, steps), array(work, 2, n), array(interchanges, steps));
    if (!memory) return {.out_of_memory = true};

    // The interchanges need every column's length at every step, so they had better find few rows.
    const bool has_many_rows = problem.m > 2 * std::ptrdiff_t{n};
    // Rows of h and elements of b are folded together, so that the sum of squares stays the same
    // function of x. With 1000 rows and 10 columns, the factorisation then works on 10 rows.
    if (has_many_rows && !fold_rows(problem.m, n, h, problem.b)) return {.out_of_memory = true};
    const Integer m = has_many_rows ? n : problem.m;
    factorise_with_interchanges(NextColumn::largest, m, n, h, scalars, interchanges, work);
    // Replays the interchanges in the order in which they were made, so that kx[k] names the
    // variable whose column is now the k-th.
    for (Integer k = 0; k < steps; ++k) std::swap(problem.kx[k], problem.kx[interchanges[k]]);
    if (!multiply_by_reflections<double>(Transpose, {m, steps, h, scalars}, 1, {problem.b, 1}))
        return {.out_of_memory = true};

    Reduction reduction;
    const HessianFactor r{h, steps, n};
    // Reflections leave each column errors of its own size alone.
    reduction.nrank = r.count_independent(steps, rank_tol, 0.0);
    // Counted to problem.m, even after folding: with 1000 rows, 10 columns and rank 8, these are
    // elements 8 to 999 of b. No x can reduce them.
    reduction.ssq1 = norm(problem.m - reduction.nrank, problem.b + reduction.nrank);
    return reduction;
}

// The upper triangle of the leading block of h becomes the factor of the Hessian that it holds.
Reduction reduce_hessian(const ConstrainedLeastSquares& problem, double rank_tol, const Monitor& monitor)
{
    const std::ptrdiff_t m = problem.m;
    const MatrixView<double> h{problem.h, problem.tdh};
    // The Hessian covers the first m variables only, but the factor has n columns. The others must
    // be zero in its rows.
    for (std::ptrdiff_t i = 0; i < m; ++i) std::fill(&h(i, m), &h(i, 0) + problem.n, 0.0);

    const Strided<const double> diagonal{problem.h, h.down + 1};
    // Taken now, since the factorisation overwrites the diagonal.
    const double largest = diagonal[index_of_largest(m, diagonal)];
    // What is left of an element, beside itself: a variable in a small unit has a small one.
    const auto threshold = [&](std::ptrdiff_t k, std::ptrdiff_t l) {
        // Adding back what the k rows above have taken away gives the original diagonal element.
        // If 2.75 is left and the rows hold 2 and 1.5, it was 2.75 + 4 + 2.25 = 9, and the
        // threshold is 9 rank_tol.
        double own = h(l, l);
        for (std::ptrdiff_t i = 0; i < k; ++i) own += h(i, l) * h(i, l);
        return rank_tol * own;
    };
    // kx takes part in each interchange, or the factor's columns would belong to the wrong
    // variables.
    const std::ptrdiff_t rank = factorise_semidefinite(
        h, m, threshold, [&](std::ptrdiff_t k, std::ptrdiff_t l) { std::swap(problem.kx[k], problem.kx[l]); });

    double beside = 0.0;
    // A semidefinite matrix can't have anything beside a zero on its diagonal: with 0, 0 on the
    // diagonal and 1 beside them, the eigenvalues are 1 and -1. So what is left there after the
    // last step shows an indefinite Hessian. That only leads to a message; the run goes on with
    // the part that was factorised.
    for (std::ptrdiff_t i = rank; i + 1 < m; ++i) beside = std::max(beside, extremes(m - i - 1, &h(i, i) + 1).largest);
    if (beside > rank_tol * largest && monitor.prints_iterations())
        monitor.print<XM_HESSIAN_INDEF>(diagonal[rank + index_of_largest(m - rank, diagonal + rank)], beside);
    return {static_cast<Integer>(rank)};
}

Reduction reduce_objective(const ConstrainedLeastSquares& problem, const ObjectiveKind& kind, double rank_tol,
                           const Monitor& monitor)
{
    // Variables count from 1 in kx. A factor that the caller supplies comes with its own order,
    // which must be left alone.
    if (!kind.is_factored) std::iota(problem.kx, problem.kx + problem.n, 1);
    // Without rows there is no matrix to look at, but kx has been filled all the same, as the
    // working set needs it.
    if (problem.m == 0) return {};
    // A given factor is taken to have full rank in its m rows; rank_tol isn't applied to it here.
    const Reduction reduction = kind.is_factored        ? Reduction{problem.m}
                              : kind.is_least_squares() ? reduce_general_matrix(problem, rank_tol)
                                                        : reduce_hessian(problem, rank_tol, monitor);
    if (monitor.print_fun == nullptr && monitor.prints_iterations() && reduction.nrank < problem.n)
        monitor.print<XM_RANK_OBFUN_MATRIX>(reduction.nrank);
    return reduction;
}

// Whether an objective can be had from what the reduction has left; what is no number stays one there.
bool is_finite(const ConstrainedLeastSquares& problem, const ObjectiveKind& kind)
{
    // Row i from its diagonal on. Below that, the reductions leave numbers that aren't part of the
    // factor.
    for (std::ptrdiff_t i = 0; i < std::min(problem.m, problem.n); ++i)
        if (!all_finite(problem.n - i, problem.h + i * problem.tdh + i)) return false;
    return (!kind.has_linear_term || all_finite(problem.n, problem.cvec)) &&
           (!kind.is_least_squares() || all_finite(problem.m, problem.b));
}

// The working space of a run, with the names that it has in LeastSquaresProgram.
struct Arrays {
    double *featol{}, *wtinf{}, *anorm{}, *ap{}, *p{}, *hz{}, *rlam{}, *work{}, *factor_diag{};
    double *gq{}, *cq{}, *res{}, *res0{}, *spike{}, *below{};
    Integer* chosen{};
    // Last, because the pointers' own initialisers would otherwise undo what it has set.
    const WorkArrays memory;

    Arrays(std::ptrdiff_t n, std::ptrdiff_t nclin)
        : memory(array(featol, n + nclin), array(wtinf, n + nclin), array(anorm, nclin), array(ap, nclin), array(p, n),
                 array(hz, n), array(rlam, n), array(work, n), array(factor_diag, n), array(gq, n), array(cq, n),
                 array(res, n), array(res0, n), array(spike, n), array(below, n), array(chosen, std::min(n, nclin)))
    {
    }
};

// How large a solution is as far as the objective tells, which has been put into its frame. 0: it doesn't.
double size_of_solution(const ConstrainedLeastSquares& problem, const Arrays& arrays, const HessianFactor& r)
{
    if (r.rows == 0) return 0.0;  // h may be NULL
    double* const slopes = arrays.work;
    std::copy_n(arrays.cq, problem.n, slopes);
    // slopes becomes c - R'res0, the gradient of c'x + |res0 - R x|^2 / 2 at x = 0. All of it is
    // in the frame, so cq and res0 must have been put there before.
    general_product<double>(Transpose, r.leading_rows(r.rows), -1.0, arrays.res0, 1.0, slopes);
    const StoredHessian hessian{problem.n, static_cast<Integer>(r.rows), true, problem.h, problem.tdh};
    return hessian.size_of_solution(slopes, problem.x);
}

LinearConstraints constraints_of(const ConstrainedLeastSquares& problem, const Xel_Optim_Options& options,
                                 const Arrays& arrays, const HessianFactor& r)
{
    const MatrixView<const double> a{problem.a, problem.tda};
    const std::ptrdiff_t count = std::ptrdiff_t{problem.n} + problem.nclin;
    std::fill_n(arrays.wtinf, count, 1.0);
    for (std::ptrdiff_t i = 0; i < problem.nclin; ++i) arrays.anorm[i] = norm(problem.n, &a(i, 0));
    LinearConstraints constraints{problem.n,         problem.nclin, a,           problem.bl, problem.bu,
                                  options.inf_bound, arrays.featol, arrays.anorm};
    // The unit goes in before the tolerances are set. It rests on cq and res0, which is why
    // put_into_frame has to come earlier.
    constraints.unit = constraints.find_unit(size_of_solution(problem, arrays, r));
    // Only the default tolerance may adapt; one that the caller has chosen is kept.
    constraints.adapts = is_default_tolerance(options.ftol);
    constraints.set_tolerances(options.ftol, arrays.featol);
    return constraints;
}

// From now on the objective follows the working set.
void put_into_frame(const ConstrainedLeastSquares& problem, const ObjectiveKind& kind, const Arrays& arrays,
                    HessianFactor& r, WorkingSet& set)
{
    // Cleared over all n elements, as fewer may be filled below: with rank 3 of 5, the last two of
    // res0 stay zero. What b has there is already counted in ssq1.
    for (double* const followed : {arrays.gq, arrays.cq, arrays.res, arrays.res0})
        std::fill_n(followed, problem.n, 0.0);
    if (kind.is_least_squares()) std::copy_n(problem.b, r.rows, arrays.res0);
    set.hessian = &r;
    set.vectors[0] = arrays.gq;
    if (!kind.has_linear_term) return;
    std::copy_n(problem.cvec, problem.n, arrays.cq);
    // cq is brought into the frame before it is registered. Once it is in vectors, it changes
    // along with the working set and must agree with it.
    set.enter_frame(Columns::all, arrays.cq);
    set.vectors[1] = arrays.cq;
}

}  // namespace

LeastSquaresOutcome solve(const ConstrainedLeastSquares& problem, const Xel_Optim_Options& options,
                          const Monitor& monitor)
{
    const ObjectiveKind kind = kind_of(options.prob);
    const Arrays arrays(problem.n, problem.nclin);
    WorkingSet set(problem.n, problem.nclin, {problem.a, problem.tda}, options.state, problem.kx);
    // Tested before the reduction, so that h and b are still the caller's if memory is short.
    if (!arrays.memory || !set) return {Ending::out_of_memory};
    // Points into arrays, so it can be read while this call runs.
    monitor.comm->factor_diag = arrays.factor_diag;

    const Reduction reduction = reduce_objective(problem, kind, options.rank_tol, monitor);
    if (reduction.out_of_memory) return {Ending::out_of_memory};
    // Numbers that aren't finite end the run before its first iteration, with an objective that is
    // no number.
    if (!is_finite(problem, kind)) return {Ending::unbounded, 0, 0, std::numeric_limits<double>::quiet_NaN()};
    HessianFactor r{{problem.h, problem.tdh},  reduction.nrank, problem.n,
                    {arrays.res, arrays.res0}, arrays.spike,    arrays.below};
    put_into_frame(problem, kind, arrays, r, set);

    LeastSquaresProgram program{.name = kind.name,
                                .constraints = constraints_of(problem, options, arrays, r),
                                .set = set,
                                .ssq1 = reduction.ssq1,
                                .wtinf = arrays.wtinf,
                                .x = problem.x,
                                .ax = options.ax,
                                .lambda = options.lambda,
                                .rlam = arrays.rlam,
                                .p = arrays.p,
                                .ap = arrays.ap,
                                .hz = arrays.hz,
                                .work = arrays.work};
    set.asize = extremes(problem.nclin, arrays.anorm).largest;
    // A search for a feasible point counts as linear only with fewer constraints than variables: 3
    // for 5 variables do, 5 for 5 don't.
    const bool is_linear = options.prob == Xel_LP || (options.prob == Xel_FP && problem.nclin < problem.n);
    const Crash crash{options.start == Xel_Warm, is_linear && problem.nclin > 0, options.crash_tol};
    // Choosing the set also changes the factor and the vectors, which have been registered with it
    // by now.
    if (!start_set(crash, program.constraints, set, arrays.chosen, program.x, program.ax, program.p, program.work))
        return {Ending::out_of_memory};
    place(program);
    const Ending ending =
        solve(program, {options.fmax_iter, options.max_iter, options.inf_step, options.rank_tol}, monitor);
    // Any other ending, also one at a limit, still hands back its point, residual and objective.
    if (ending == Ending::out_of_memory) return {ending};

    // Only the elements that the factor reaches are replaced. The rest of b keeps what the
    // reduction left there, the part that x doesn't influence.
    if (kind.is_least_squares()) std::copy_n(arrays.res, reduction.nrank, problem.b);
    // Until now the factor is in the order of the working set's frame. It is brought back to that
    // of kx only if the caller has asked for it, and this may need memory.
    if (options.hessian && !leave_frame(set.frame(), r, FactorOrder::kx)) return {Ending::out_of_memory};
    return {ending, program.iterations, program.numinf, program.value()};
}

}  // namespace xel::optim
