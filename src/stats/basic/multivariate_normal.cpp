#include "stats/basic/multivariate_normal.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <numeric>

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
bool factorise(const MvnProblem& problem, const Integer order[], const Span limits[], Xel_MvnBlock& block)
{
    const Integer n = problem.n;
    const auto c = matrix_of(block);
    for (Integer j = 0; j < n; ++j) {
        c(j, j) = 1.0;
        for (Integer i = j + 1; i < n; ++i) {
            const auto [first, second] = std::minmax(order[i], order[j]);
            c(i, j) = problem.sig(second, first) / std::sqrt(problem.sig(first, first)) /
                      std::sqrt(problem.sig(second, second));
        }
    }
    if (factorise_cholesky(n, c) != 0) return false;

    block.kind = problem.tail == Xel_LowerTail ? 1 : problem.tail == Xel_UpperTail ? -1 : 0;
    const Span a = limits[order[n - 2]], b = limits[order[n - 1]];
    block.lo_a = a.from, block.hi_a = a.to;
    block.lo_b = b.from, block.hi_b = b.to;
    block.s_a = c(n - 2, n - 2);
    block.s_b = std::hypot(c(n - 1, n - 2), c(n - 1, n - 1));
    block.rho = c(n - 1, n - 2) / block.s_b;
    block.logc = 0.5 * (n - 2) * std::log(2.0 * pi);
    for (Integer i = 0; i < n - 2; ++i) block.logc += std::log(c(i, i));
    return true;
}

// The probability of the last two variables, whose means given the others are these.
double probability_of_last_two(double mean_a, double mean_b, const Xel_MvnBlock& block)
{
    const auto a = [&](double limit) { return (limit - mean_a) / block.s_a; };
    const auto b = [&](double limit) { return (limit - mean_b) / block.s_b; };
    if (block.kind > 0) return bivariate_normal(a(block.hi_a), b(block.hi_b), block.rho);
    if (block.kind < 0) return bivariate_normal(-a(block.lo_a), -b(block.lo_b), block.rho);
    return bivariate_normal({a(block.lo_a), a(block.hi_a)}, {b(block.lo_b), b(block.hi_b)}, block.rho);
}

// The point that divides the probability p of an interval into the given share and the rest.
double point_at_share(const Span& x, double p, double share)
{
    const double below = normal_tail(-x.from) + share * p, above = normal_tail(x.to) + (1.0 - share) * p;
    return below < above ? normal_deviate(std::max(below, smallest)) : -normal_deviate(std::max(above, smallest));
}

// The variables in an order of their own, for an integral over shares.
struct OrderedBox {
    Xel_MvnBlock block;
    Span limits[most_variables];
};

// A share, and its derivative by the coordinate t that stands for it. In two dimensions the integrand is made to run
// out smoothly at the ends, where the variable may be infinite; in more of them that costs more points than it saves.
struct Share {
    double value, slope;

    Share(double t, Integer dimensions)
        : value(dimensions == 2 ? t * t * (3.0 - 2.0 * t) : t), slope(dimensions == 2 ? 6.0 * t * (1.0 - t) : 1.0)
    {
    }
};

// The integrand over the unit cube: each variable but the last two stands at a share of the interval that is open to it
// given those before, and the result is the product of the probabilities of all these intervals. Unlike the density it
// has no peak or ridge that an integration could miss.
double probability_at_shares(Integer dimensions, const double t[], Xel_Comm* comm)
{
    const auto& box = *static_cast<const OrderedBox*>(comm->user_data);
    const auto c = matrix_of(box.block);
    double z[most_variables], product = 1.0, mean_a = 0.0, mean_b = 0.0;
    for (Integer i = 0; i < dimensions; ++i) {
        double mean = 0.0;
        for (Integer j = 0; j < i; ++j) mean += c(i, j) * z[j];
        const Span open{(box.limits[i].from - mean) / c(i, i), (box.limits[i].to - mean) / c(i, i)};
        const double p = probability(open);
        const Share share(t[i], dimensions);
        product *= p * share.slope;
        if (product < smallest) return 0.0;
        z[i] = std::clamp(point_at_share(open, p, share.value), open.from, open.to);
        mean_a += c(dimensions, i) * z[i];
        mean_b += c(dimensions + 1, i) * z[i];
    }
    return product * probability_of_last_two(mean_a, mean_b, box.block);
}

MvnResult integrate_density(const MvnProblem& problem, const Span& range, Xel_MvnBlock& block)
{
    Xel_Comm comm{};
    comm.user_data = &block;
    const quadrature::SubintervalMemory memory(std::min(problem.budget, 1000) / 4);
    if (!memory) return {0.0, MvnOutcome::no_memory};
    quadrature::Subintervals list(memory.arrays(), memory.limit);
    quadrature::Integrand f(g01hbz_c, &comm);
    const auto result = quadrature::integrate_singular(f, range.from, range.to, {0.0, problem.tolerance}, list);
    const auto outcome = result.ending == quadrature::Ending::success         ? MvnOutcome::found
                       : result.ending == quadrature::Ending::rounding_errors ? MvnOutcome::rounding_errors
                                                                              : MvnOutcome::inaccurate;
    return {result.integral, outcome, result.error};
}

// From so many variables on the cube has too many corners to be divided.
constexpr Integer many_variables = 8;

// The integrand at point k of those that fill the cube evenly: multiples of the roots of primes (R. D. Richtmyer, The
// evaluation of definite integrals, 1951), folded, since it isn't periodic.
double probability_at_even_point(Integer dimensions, Integer k, Xel_Comm* comm)
{
    constexpr double primes[most_variables - 2] = {2, 3, 5, 7, 11, 13, 17, 19};
    double t[most_variables];
    for (Integer i = 0; i < dimensions; ++i) t[i] = std::fabs(2.0 * std::fmod(k * std::sqrt(primes[i]), 1.0) - 1.0);
    return probability_at_shares(dimensions, t, comm);
}

// The mean over such points, which are doubled until their eighths, each of them as even, agree.
MvnResult average_over_cube(Integer dimensions, double most_points, double tolerance, Xel_Comm* comm)
{
    constexpr Integer parts = 8;
    double sums[parts];
    Integer k = 0, known = 0;
    for (Integer length = 32;; length *= 2) {
        for (Integer part = known; part < parts; ++part) {
            sums[part] = 0.0;
            while (k < (part + 1) * length) sums[part] += probability_at_even_point(dimensions, ++k, comm);
        }
        // The range of eight means is about eight standard errors of the mean of all; three of these are allowed for.
        const auto [least, most] = std::minmax_element(sums, sums + parts);
        const double sum = std::accumulate(sums, sums + parts, 0.0), error = 3.0 * (*most - *least);
        if (error <= tolerance * sum) return {sum / k};
        if (2.0 * k > most_points) return {sum / k, MvnOutcome::inaccurate, error / sum};
        known = parts / 2;
        for (Integer part = 0; part < known; ++part) sums[part] = sums[2 * part] + sums[2 * part + 1];
    }
}

MvnResult integrate_over_shares(const MvnProblem& problem, OrderedBox& box)
{
    constexpr double zeros[most_variables] = {};
    double ones[most_variables];
    std::fill_n(ones, most_variables, 1.0);
    Xel_Comm comm{};
    comm.user_data = &box;

    const Integer m = problem.n - 2;
    const double points_of_rule = (1 << m) + 2 * m * m + 2 * m + 1;
    const double most_points =
        std::min<double>(points_of_rule * (static_cast<double>(problem.budget) / problem.n - 1.0), INT32_MAX);
    if (problem.n >= many_variables) return average_over_cube(m, most_points, problem.tolerance, &comm);

    // One application of the rule alone may seem accurate by chance.
    Integer points = static_cast<Integer>(std::min(most_points, 10.0 * points_of_rule));
    MvnResult result{0.0};
    SilentError fail;
    quadrature::integrate_over_box({{"g01hbc", &fail},
                                    m,
                                    zeros,
                                    ones,
                                    &points,
                                    static_cast<Integer>(most_points),
                                    problem.tolerance,
                                    &result.probability,
                                    &result.error},
                                   {probability_at_shares, &comm});
    result.probability = std::clamp(result.probability, 0.0, 1.0);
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

    return density * probability_of_last_two(mean_a, mean_b, block);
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
    Integer order[most_variables];
    std::iota(order, order + n, 0);
    if (!factorise(problem, order, limits, block)) return {0.0, MvnOutcome::not_definite};

    double alone[most_variables];
    for (Integer i = 0; i < n; ++i) {
        alone[i] = probability(limits[i]);
        if (!(alone[i] > 0.0)) return {alone[i]};
    }
    if (n > 3) {
        // What little is left to the later variables matters less when the narrowest intervals come first.
        std::stable_sort(order, order + n, [&](Integer i, Integer j) { return alone[i] < alone[j]; });
        OrderedBox box;
        if (!factorise(problem, order, limits, box.block)) return {0.0, MvnOutcome::not_definite};
        for (Integer i = 0; i < n; ++i) box.limits[i] = limits[order[i]];
        return integrate_over_shares(problem, box);
    }

    // The integration ends where all that lies outside is a small part of the tolerance: first of the smallest
    // probability of one variable alone, then, if the result is much smaller, of the result.
    double size = *std::min_element(alone, alone + n);
    const double share = std::min(problem.tolerance, 1.0) / (10.0 * n);
    for (;;) {
        const double outside = std::max(share * size, smallest), end = -normal_deviate(outside);
        const Span range{std::max(limits[0].from, -end), std::min(limits[0].to, end)};
        MvnResult result = integrate_density(problem, range, block);
        result.probability = std::clamp(result.probability, 0.0, 1.0);
        const bool has_digits = !(result.probability < 0.2 * size) || outside == smallest;
        if (has_digits || result.outcome == MvnOutcome::no_memory) return result;
        size = result.probability;
    }
}

}  // namespace xel::stats
