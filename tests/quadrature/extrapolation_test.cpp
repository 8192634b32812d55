// The extrapolating integration, and what one problem does differently from the next.
#include "quadrature/extrapolation.hpp"

#include <gtest/gtest.h>

#include <vector>

#include "xel/internal/d01.h"

using namespace xel::quadrature;

namespace {

// The integral of 1 / (2 sqrt x), by a rule that is exact except at 0: there it misses a tenth. The totals approach 1
// geometrically, so that three of them give the limit exactly; its error is known after four extrapolations.
struct RootProblem : ExtrapolationProblem {
    Estimate operator()(double a, double b, Integer)
    {
        if (a == 0.0) return {0.9 * std::sqrt(b), 0.2 * std::sqrt(b), std::sqrt(b), 1.0};
        return {std::sqrt(b) - std::sqrt(a), 0.0, std::sqrt(b) - std::sqrt(a), 1.0};
    }
};
struct LateProblem : RootProblem {
    static bool suits_extrapolation(double length) { return length <= 1.0 / 16; }
};

// The totals are 1 + b with an error of the same size, where b is the end of the first subinterval.
struct UncertainProblem : ExtrapolationProblem {
    Estimate operator()(double a, double b, Integer)
    {
        return a == 0.0 ? Estimate{1.0 + b, 1.0 + b, 3.0, 9.0} : Estimate{0.0, 0.0, 0.0, 9.0};
    }
};
struct SuspiciousProblem : UncertainProblem {
    static constexpr bool equal_error_diverges = true;
};

// Its first estimate is accurate enough, with an error as large as the variation of the integrand.
struct SaturatedProblem : ExtrapolationProblem {
    Estimate operator()(double a, double b, Integer) { return {b - a, 1e-9 * (b - a), b - a, 1e-9 * (b - a)}; }
};
struct TrustingProblem : SaturatedProblem {
    static constexpr bool trusts_saturated_estimate = true;
};

struct Run {
    explicit Run(Integer limit) : columns(4, std::vector<double>(limit)), order(limit), level(limit) {}
    Subintervals subintervals()
    {
        return {
            {columns[0].data(), columns[1].data(), columns[2].data(), columns[3].data(), order.data(), level.data()},
            static_cast<Integer>(order.size())};
    }
    std::vector<std::vector<double>> columns;
    std::vector<Integer> order, level;
};

template <class Problem>
std::pair<Outcome, Integer> integrate(double epsrel)
{
    Run run(100);
    Subintervals list = run.subintervals();
    Problem problem;
    const Outcome outcome = extrapolate_from_whole(problem, 0.0, 1.0, {0.0, epsrel}, list);
    return {outcome, list.count()};
}

}  // namespace

TEST(Extrapolation, SumsAGeometricApproach)
{
    const auto [outcome, count] = integrate<RootProblem>(1e-12);
    EXPECT_EQ(outcome.ending, Ending::success);
    EXPECT_NEAR(outcome.integral, 1.0, 1e-15);
    EXPECT_EQ(count, 6);  // two to begin with, then one for each extrapolation
}

TEST(Extrapolation, WaitsForSubintervalsThatSuitIt)
{
    const auto [outcome, count] = integrate<LateProblem>(1e-12);
    EXPECT_EQ(outcome.ending, Ending::success);
    EXPECT_NEAR(outcome.integral, 1.0, 1e-14);
    EXPECT_GT(count, 6 + 3);  // the first three halves are too long
}

TEST(Extrapolation, MayDistrustAnErrorAsLargeAsTheIntegral)
{
    EXPECT_EQ(integrate<UncertainProblem>(1e-12).first.ending, Ending::success);
    EXPECT_EQ(integrate<SuspiciousProblem>(1e-12).first.ending, Ending::no_convergence);
}

TEST(Extrapolation, MayDistrustASaturatedEstimate)
{
    EXPECT_EQ(integrate<SaturatedProblem>(1e-6).second, 2);
    EXPECT_EQ(integrate<TrustingProblem>(1e-6).second, 1);
}

// What is small goes by length, or by the number of bisections: the short piece beside the singularity is then as large
// as the other one, and both are halved before the first extrapolation counts.
TEST(Extrapolation, MeasuresPiecesByLevel)
{
    SmallByLength by_length(1.0);
    SmallByLevel by_level(1.0);
    EXPECT_FALSE(by_length.is_large(0.01, 0));
    EXPECT_TRUE(by_level.is_large(0.01, 0));
    EXPECT_FALSE(by_level.is_large(0.99, 1));
    by_level.shrink();
    EXPECT_TRUE(by_level.is_large(0.01, 1));
}

TEST(EpsilonAlgorithm, FindsLimits)
{
    const struct {
        const char* what;
        double limit, accuracy;
        double (*term)(int);
    } cases[] = {
        {"ln 2", 0.69314718055994531, 1e-13, [](int k) { return (k % 2 == 0 ? 1.0 : -1.0) / (k + 1); }},
        {"alternating", 3.5, 1e-14, [](int k) { return k == 0     ? 4.0
                                                     : k % 2 == 0 ? 1.0
                                                                  : -1.0; }},
        {"soon constant", 1.75, 1e-15, [](int k) { return k < 3 ? std::pow(0.5, k) : 0.0; }},
        {"slow", 1.6449340668482264, 1e-2, [](int k) { return 1.0 / ((k + 1.0) * (k + 1.0)); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        // Longer than the table.
        double table[52], recent[3], best = 0, least_error = 0x1p1022, sum = 0;
        Integer n = 0, calls = 0;
        for (int k = 0; k < 70; ++k) {
            sum += c.term(k);
            table[n++] = sum;
            if (k == 0) continue;
            double result, error;
            d01ajy(&n, table, &result, &error, recent, &calls);
            if (error < least_error) best = result, least_error = error;
            ASSERT_LE(n, 49);
            // The newest element is where the next one will look for it.
            EXPECT_EQ(table[n - 1], sum);
        }
        EXPECT_NEAR(best, c.limit, c.accuracy);
    }
}

// Errors that fall and rise from bisection to bisection, against sorting them.
TEST(ErrorOrder, TurnsToTheLargestError)
{
    constexpr Integer limit = 40;
    std::vector<double> error{1.0};
    std::vector<Integer> order(limit);
    Integer worst = 1, rank = 1;
    std::uint32_t random = 1;
    for (Integer last = 2; last <= limit; ++last) {
        const auto next = [&] { return (random = random * 1664525u + 1013904223u) >> 8; };
        const double old = error[worst - 1], larger = old * (next() % 1200) / 1000.0;
        error[worst - 1] = larger;
        error.push_back(larger * (next() % 1000) / 1000.0);

        double largest;
        d01ajx(limit, last, &worst, &largest, error.data(), order.data(), &rank);
        EXPECT_EQ(largest, error[worst - 1]);
        EXPECT_EQ(largest, *std::max_element(error.begin(), error.end())) << last;
        EXPECT_EQ(rank, 1);
    }
}

// The same choice among few and among very many, with some passed over, against a list that is sorted.
TEST(ErrorOrder, ChoosesTheWorstThatIsWanted)
{
    const auto is_wanted = [](Integer number) { return number % 7 != 3; };
    for (const Integer count : {3, 1500}) {
        const Integer limit = 4 * count + 100;
        std::vector<double> error;
        std::vector<Integer> order(limit), sorted;
        std::uint32_t random = 1;
        const auto next_error = [&] { return ((random = random * 1664525u + 1013904223u) >> 8) + 1.0; };
        error.reserve(limit);
        for (Integer i = 0; i < count; ++i) error.push_back(next_error()), sorted.push_back(i);
        const auto by_error = [&](Integer i, Integer j) { return error[i] > error[j]; };
        std::sort(sorted.begin(), sorted.end(), by_error);

        NextSubinterval next(error.data(), order.data(), limit);
        for (Integer i = 0; i < count; ++i) next.append();
        next.sort();
        std::ptrdiff_t rank = 0;
        for (Integer step = 0; step < count + 40; ++step) {
            if (step % 40 == 20) next.pass_over_worst(), rank = 1;
            if (step % 40 >= 20) {
                while (!is_wanted(sorted[rank])) ++rank;
                EXPECT_TRUE(next.seek([&] { return is_wanted(next()); }));
            } else if (step % 40 == 0) {
                next.turn_to_worst(), rank = 0;
            }
            const Integer old = next(), newest = static_cast<Integer>(error.size());
            ASSERT_EQ(old, sorted[rank]) << step;
            error[old] *= next_error() / 0x1p24 * (step % 10 == 0 ? 3.0 : 0.9);
            error.push_back(error[old] * 0.7);
            next.put_halves();
            while (rank > 0 && error[old] > error[sorted[rank - 1]]) --rank;
            sorted.push_back(newest);
            std::sort(sorted.begin(), sorted.end(), by_error);
        }
    }
}
