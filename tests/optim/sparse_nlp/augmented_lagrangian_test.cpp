// The merit function: its slopes, and the slacks for which it is least.
#include "optim/sparse_nlp/augmented_lagrangian.hpp"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

using xel::optim::sparse::AugmentedLagrangian;

// After a step has given it penalties, on rows with all kinds of multipliers.
struct Merit : AugmentedLagrangian {
    static constexpr Integer rows = 5;
    explicit Merit(double slope = 2.0, double curvature = 0.5) : AugmentedLagrangian(rows)
    {
        for (Integer i = 0; i < rows; ++i) {
            e[i] = 0.3 * (i - 1.5);
            change[i] = -e[i];
        }
        slope_at_start = slope + adapt_penalties(dy, change, slope, curvature);
        std::copy_n(multipliers, rows, y);
    }
    const double dy[rows] = {1, -2, 0.5, 0, 3}, multipliers[rows] = {-4, 1, 0, 0.3, 6};
    double change[rows];
    double slope_at_start;  // of the whole function
};

TEST(AugmentedLagrangian, FallsAlongTheStepForWhichItIsMade)
{
    const Merit merit;
    EXPECT_LE(merit.slope_at_start, -0.25 + 1e-12);   // half of the curvature
    EXPECT_LE(Merit(4.0, 0.0).slope_at_start, -1.8);  // without any, a fall as steep as the rise that is mended
    EXPECT_GT(merit.penalty, 0.0);
    double violation[2][Merit::rows];
    constexpr double at = 0.4, h = 1e-5;
    for (Integer i = 0; i < Merit::rows; ++i)
        for (const Integer side : {0, 1})
            violation[side][i] = merit.e[i] + (at + (side == 0 ? -h : h)) * merit.change[i];
    double middle[Merit::rows];
    for (Integer i = 0; i < Merit::rows; ++i) middle[i] = merit.e[i] + at * merit.change[i];
    const double difference = merit.value(at + h, merit.dy, violation[1]) - merit.value(at - h, merit.dy, violation[0]);
    EXPECT_NEAR(merit.slope(at, merit.dy, middle, merit.change), difference / (2 * h), 1e-8);
}

TEST(AugmentedLagrangian, RoundingErrorsCostNothing)
{
    AugmentedLagrangian merit(1);
    const double bound = 1e6, row = std::nextafter(bound, 2e6), unchanged = 0.0;
    double slack = row;
    merit.choose_slacks(&row, &bound, &bound, 0.0, &slack);
    const double change = -merit.e[0];
    merit.adapt_penalties(&unchanged, &change, 1e-6, 0.0);
    EXPECT_LT(change, 0.0);
    EXPECT_EQ(merit.penalty, 0.0);
}

// No other slack on the same side of the bounds does better, whether or not they can be passed at a price.
TEST(AugmentedLagrangian, ChoosesTheBestSlacks)
{
    constexpr double price = 5.0, lower = -0.5, upper = 0.5;
    constexpr double zeros[Merit::rows] = {};
    for (const bool elastic : {false, true})
        for (const double start : {-0.8, -0.5, 0.1, 0.5, 0.8}) {
            if (!elastic && std::fabs(start) > upper) continue;
            Merit merit;
            double row[Merit::rows], low[Merit::rows], high[Merit::rows], slack[Merit::rows];
            for (Integer i = 0; i < Merit::rows; ++i) {
                row[i] = 0.4 * i - 0.7;
                low[i] = lower;
                high[i] = upper;
                slack[i] = start;
            }
            merit.choose_slacks(row, low, high, elastic ? price : 0.0, slack);
            const auto cost = [&](Integer i, double s) {
                double violation[Merit::rows] = {};
                violation[i] = row[i] - s;
                return merit.value(0.0, zeros, violation) + price * std::max({lower - s, s - upper, 0.0});
            };
            for (Integer i = 0; i < Merit::rows; ++i) {
                EXPECT_EQ(merit.e[i], row[i] - slack[i]);
                const bool stays = !elastic || std::fabs(slack[i]) <= upper;
                for (double s = stays ? lower : slack[i] - 0.1; s <= (stays ? upper : slack[i] + 0.1); s += 0.01)
                    EXPECT_LE(cost(i, slack[i]), cost(i, s) + 1e-12) << start << ' ' << i << ' ' << s;
            }
        }
}

}  // namespace
