#include "stats/basic/multivariate_normal.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

#include "frame/machine.hpp"
#include "linalg/factor/cholesky.hpp"
#include "quadrature/cubature.hpp"
#include "quadrature/finite_range.hpp"
#include "stats/basic/bivariate_normal.hpp"
#include "stats/basic/normal.hpp"

namespace xel::stats {
namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();

// The block's matrix: the correlations, then their Cholesky factor.
template <class Block>
auto matrix_of(Block& block)
{
    return MatrixView{block.c, 1, most_variables};
}

double probability(const Span& x)
{
    // From the side where the probabilities to be subtracted are small.
    return x.from + x.to > 0.0 ? normal_tail(x.from) - normal_tail(x.to) : normal_tail(-x.to) - normal_tail(-x.from);
}

// The limits less the means, in standard deviations. False if a variance isn't positive.
bool standardise(const MvnProblem& problem, Span limits[])
{
    for (Integer i = 0; i < problem.n; ++i) {
        const double variance = problem.sig(i, i);
        if (!(variance > 0.0)) return false;
        const double scale = 1.0 / std::sqrt(variance);
        limits[i] = {problem.tail == Xel_LowerTail ? -infinity : (problem.a[i] - problem.mu[i]) * scale,
                     problem.tail == Xel_UpperTail ? infinity : (problem.b[i] - problem.mu[i]) * scale};
    }
    return true;
}

// The factor of the correlation matrix, and what the integrand needs of the last two variables. False if the matrix
// isn't positive definite.
bool factorise(const MvnProblem& problem, const Span limits[], Xel_MvnBlock& block)
{
    const Integer n = problem.n;
    const auto c = matrix_of(block);
    for (Integer j = 0; j < n; ++j) {
        c(j, j) = 1.0;
        for (Integer i = j + 1; i < n; ++i)
            c(i, j) = problem.sig(i, j) / std::sqrt(problem.sig(j, j)) / std::sqrt(problem.sig(i, i));
    }
    if (factorise_cholesky(n, c) != 0) return false;

    block.kind = problem.tail == Xel_LowerTail ? 1 : problem.tail == Xel_UpperTail ? -1 : 0;
    block.lo_a = limits[n - 2].from, block.hi_a = limits[n - 2].to;
    block.lo_b = limits[n - 1].from, block.hi_b = limits[n - 1].to;
    block.s_a = c(n - 2, n - 2);
    block.s_b = std::hypot(c(n - 1, n - 2), c(n - 1, n - 1));
    block.rho = c(n - 1, n - 2) / block.s_b;
    block.logc = 0.5 * (n - 2) * std::log(2.0 * pi);
    for (Integer i = 0; i < n - 2; ++i) block.logc += std::log(c(i, i));
    return true;
}

MvnResult integrate(const MvnProblem& problem, const double from[], const double to[], Xel_MvnBlock& block)
{
    Xel_Comm comm{};
    comm.user_data = &block;
    if (problem.n == 3) {
        const quadrature::SubintervalMemory memory(std::min(problem.budget, 1000) / 4);
        if (!memory) return {0.0, MvnOutcome::no_memory};
        quadrature::Subintervals list(memory.arrays(), memory.limit);
        quadrature::Integrand f(g01hbz_c, &comm);
        const auto result = quadrature::integrate_singular(f, from[0], to[0], {0.0, problem.tolerance}, list);
        const auto outcome = result.ending == quadrature::Ending::success         ? MvnOutcome::found
                           : result.ending == quadrature::Ending::rounding_errors ? MvnOutcome::rounding_errors
                                                                                  : MvnOutcome::inaccurate;
        return {result.integral, outcome, result.error};
    }

    const Integer m = problem.n - 2;
    const double points_of_rule = (1 << m) + 2 * m * m + 2 * m + 1;
    // The budget is meant for a range that ends where the density is small. One in which a small result has all its
    // digits is wider, and takes more.
    constexpr double allowance = 2.0;
    const double most_points = allowance * points_of_rule * (static_cast<double>(problem.budget) / problem.n - 1.0);
    Integer points = 0;
    MvnResult result{0.0};
    SilentError fail;
    quadrature::integrate_over_box({{"g01hbc", &fail},
                                    m,
                                    from,
                                    to,
                                    &points,
                                    static_cast<Integer>(std::min<double>(most_points, INT32_MAX)),
                                    problem.tolerance,
                                    &result.probability,
                                    &result.error},
                                   {g01hby_c, &comm});
    if (fail.failed()) result.outcome = fail.code == XE_ALLOC_FAIL ? MvnOutcome::no_memory : MvnOutcome::inaccurate;
    return result;
}

}  // namespace

double density_and_rest(Integer dimensions, const double x[], const Xel_MvnBlock& block)
{
    const auto c = matrix_of(block);
    double z[most_variables], square = 0.0, mean_a = 0.0, mean_b = 0.0;
    for (Integer i = 0; i < dimensions; ++i) {
        z[i] = x[i];
        for (Integer j = 0; j < i; ++j) z[i] -= c(i, j) * z[j];
        z[i] /= c(i, i);
        square += z[i] * z[i];
        mean_a += c(dimensions, i) * z[i];
        mean_b += c(dimensions + 1, i) * z[i];
    }
    const double density = std::exp(-0.5 * square - block.logc);
    if (density < smallest) return 0.0;

    const auto a = [&](double limit) { return (limit - mean_a) / block.s_a; };
    const auto b = [&](double limit) { return (limit - mean_b) / block.s_b; };
    if (block.kind > 0) return density * bivariate_normal(a(block.hi_a), b(block.hi_b), block.rho);
    if (block.kind < 0) return density * bivariate_normal(-a(block.lo_a), -b(block.lo_b), block.rho);
    return density * bivariate_normal({a(block.lo_a), a(block.hi_a)}, {b(block.lo_b), b(block.hi_b)}, block.rho);
}

MvnResult multivariate_normal(const MvnProblem& problem, Xel_MvnBlock& block)
{
    const Integer n = problem.n;
    Span limits[most_variables];
    if (!standardise(problem, limits)) return {0.0, MvnOutcome::not_definite};
    if (n == 1) return {probability(limits[0])};
    if (n == 2) {
        const double rho = problem.sig(1, 0) / std::sqrt(problem.sig(0, 0)) / std::sqrt(problem.sig(1, 1));
        if (!(std::fabs(rho) <= 1.0)) return {0.0, MvnOutcome::not_definite};
        return {bivariate_normal(limits[0], limits[1], rho)};
    }
    if (!factorise(problem, limits, block)) return {0.0, MvnOutcome::not_definite};

    // The integration ends where all that lies outside is a small part of the tolerance: first of the smallest
    // probability of one variable alone, then, if the result is much smaller, of the result.
    double size = 1.0;
    for (Integer i = 0; i < n; ++i) {
        const double alone = probability(limits[i]);
        if (!(alone > 0.0)) return {alone};
        size = std::min(size, alone);
    }
    const double share = std::min(problem.tolerance, 1.0) / (10.0 * n);
    for (;;) {
        const double outside = std::max(share * size, smallest), end = -normal_deviate(outside);
        double from[most_variables], to[most_variables];
        for (Integer i = 0; i < n - 2; ++i) {
            from[i] = std::max(limits[i].from, -end);
            to[i] = std::min(limits[i].to, end);
        }
        MvnResult result = integrate(problem, from, to, block);
        result.probability = std::clamp(result.probability, 0.0, 1.0);
        const bool has_digits = !(result.probability < 0.2 * size) || outside == smallest;
        if (has_digits || result.outcome == MvnOutcome::no_memory) return result;
        size = result.probability;
    }
}

}  // namespace xel::stats
