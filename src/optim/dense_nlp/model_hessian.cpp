#include "optim/dense_nlp/model_hessian.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::optim {
namespace {

// The limit on the condition of R, whose square is the Hessian's: a step loses as many digits as that has, and is to
// keep two.
double condition_limit(std::ptrdiff_t n) { return std::sqrt(0.01 / (precision * n)); }

// Leaves row k the column with the largest part below the rows before it.
void choose_column(WorkingSet& set, const HessianFactor& r, Integer k)
{
    Integer longest = k;
    double length = 0.0;
    for (Integer j = k; j < set.nz(); ++j) {
        const double candidate = norm(j - k + 1, column(r.r, k, j));
        if (candidate <= length) continue;
        length = candidate;
        longest = j;
    }
    set.exchange_null_columns(k, longest);
}

// The part of their size by which variables beyond 1000 may go in the first step: they may lie far from the origin, as
// years do. It is the same for all, or one peak would leave the spectrum where another one is seen better.
double part_of_large(const SmoothProgram& program)
{
    const double f = size_of_function(program.n(), program.f, program.g, program.x);
    double part = 1.0;
    for (std::ptrdiff_t j = 0; j < program.n(); ++j)
        if (const double size = std::fabs(program.x[j]); size > largest_ordinary)
            part = std::min(part, own_size(size, f, program.g[j]) / size);
    return part;
}

// How far a variable may go in the first step.
double reach(const SmoothProgram& program, std::ptrdiff_t j)
{
    const double size = std::fabs(program.x[j]);
    return std::max(1.0, size > largest_ordinary ? part_of_large(program) * size : size);
}

double guess_curvature(const SmoothProgram& program)
{
    double largest = 0.0, squares = 0.0;  // of F's changes, to first order, when a variable goes so far
    for (std::ptrdiff_t j = 0; j < program.n(); ++j) {
        const double change = std::fabs(program.g[j]) * reach(program, j);
        largest = std::max(largest, change);
        squares += change * change;
    }
    return std::max(program.unit, std::min(largest, 0.5 * squares / program.size_of_f()));
}

}  // namespace

FactorSize measure(const HessianFactor& r)
{
    const std::ptrdiff_t n = r.rows;
    const Extremes sizes = extremes(n, r.diagonal());
    double* const squares = r.spike;  // of the columns' lengths
    std::fill_n(squares, n, 0.0);
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        const double* const row = &r.r(i, 0);
        for (std::ptrdiff_t j = i; j < n; ++j) squares[j] += row[j] * row[j];
    }
    double largest = 0.0;
    for (std::ptrdiff_t j = 0; j < n; ++j) largest = larger(largest, squares[j] / (r.r(j, j) * r.r(j, j)));
    return {sizes.largest, sizes.smallest, std::sqrt(largest), condition_limit(n)};
}

void guess_hessian(const SmoothProgram& program, const WorkingSet& set, HessianFactor& r)
{
    const std::ptrdiff_t n = set.n;
    const double root = std::sqrt(guess_curvature(program));
    fill_region(whole_matrix, n, n, 0.0, 0.0, r.r.first, r.r.down);
    if (set.unitq) {
        for (std::ptrdiff_t k = 0; k < n; ++k) r.r(k, k) = root / reach(program, set.kx[k] - 1);
        return;
    }
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        r.r(j, j) = root / reach(program, j);
        set.enter_frame(Columns::all, &r.r(j, 0));
    }
    factorise_by_reflections<double>(n, n, r.r, r.spike);
    fill_region(below_diagonal, n, n, 0.0, 0.0, r.r.first, r.r.down);
}

FirstHessian start_hessian(const SmoothProgram& program, const WorkingSet& set, HessianFactor& r)
{
    constexpr double ordinary = 100.0;
    const double curvature = guess_curvature(program);
    bool is_near = curvature <= ordinary && curvature * ordinary >= 1.0;
    for (std::ptrdiff_t j = 0; j < set.n; ++j) is_near = is_near && reach(program, j) <= ordinary;
    if (is_near) return FirstHessian::identity;
    guess_hessian(program, set, r);
    return FirstHessian::guess;
}

void restart(HessianFactor& r, WorkingSet& set, bool is_of_squares, bool is_at_start)
{
    const Integer n = set.n, nz = set.nz();
    const double size = r.size() / std::sqrt(n);
    const bool takes_size = is_of_squares && nz == 0 && std::isnormal(size);  // it is 0 where no residual has a slope
    for (Integer k = 0; k + 1 < nz; ++k) choose_column(set, r, k);
    const Integer rank = count_significant(nz, r.diagonal(), 1.0 / condition_limit(n));
    const double first = rank > 0 ? std::fabs(r.r(0, 0)) : 0.0;
    const double beyond = rank > 0   ? 0.5 * std::sqrt(first) * std::sqrt(std::fabs(r.r(rank - 1, rank - 1)))
                        : takes_size ? size
                                     : 1.0;
    const double least = first / condition_limit(n);
    for (std::ptrdiff_t j = rank; j < n; ++j) {
        const double effect = is_of_squares ? norm(j + 1, column(r.r, 0, j)) : 0.0;
        const bool repeats_others = j < nz && effect > least;
        const std::ptrdiff_t kept = repeats_others && !is_at_start ? rank : 0;
        fill(j - kept, 0.0, column(r.r, kept, j));
        r.r(j, j) = rank == 0 || j >= nz ? std::max(beyond, effect) : repeats_others ? first : least;
    }
}

double condition(const HessianFactor& r, std::ptrdiff_t order)
{
    if (order == 0) return 1.0;
    const Extremes sizes = extremes(order, r.diagonal());
    const double ratio = bounded_quotient(sizes.largest, sizes.smallest);
    return ratio < std::sqrt(out_of_range) ? ratio * ratio : out_of_range;
}

}  // namespace xel::optim
