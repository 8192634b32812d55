// Points whose distances come in a given order.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>

#include "support/error_record.hpp"
#include "xel/e04.h"
#include "xel/g03.h"

using xel::test::ErrorRecord;

namespace {

using Doubles = std::vector<double>;

// By road between Athens, Barcelona, Brussels, Calais, Cherbourg, Cologne, Copenhagen, Geneva and Gibraltar, in km.
constexpr Integer cities = 9, pairs = 36;
// The triangle below the diagonal, row by row: the pair of cities i > k, counted from 0, is at i *
// (i - 1) / 2 + k. Brussels and Calais are 2 and 3, so their 204 km are at 3 + 2 = 5.
const Doubles roads = {3313, 2963, 1318, 3175, 1326, 204,  3339, 1294, 583,  460,  2762, 1498,
                       206,  409,  785,  3276, 2218, 966,  1136, 1545, 760,  2610, 803,  677,
                       747,  853,  1662, 1418, 4485, 1172, 2256, 2224, 2047, 2436, 3196, 1975};

// What g03fcc leaves behind. x goes in as the start and is overwritten by the points found. fit
// has four parts, each as long as the list of pairs: the distances by pair, the same in the order
// of the data, the ascending numbers fitted to them in that order, and these by pair again.
struct Scaling {
    Doubles x, fit;
    double stress;
    ErrorRecord fail;
};
Scaling improve(Xel_StressKind kind, Integer ndim, const Doubles& d, const Doubles& start, Integer max_iter = 5000)
{
    // A stress of -1 can't be a result, so it shows when nothing was written. The strict tolerance
    // below is what lets the tests compare to 1e-6 and closer; with max_iter at 0 the call only
    // measures the stress of the start.
    Scaling r{start, Doubles(4 * d.size()), -1.0, {}};
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.max_iter = max_iter;
    options.optim_tol = 1e-13;
    g03fcc(kind, static_cast<Integer>(start.size()) / ndim, ndim, d.data(), r.x.data(), ndim, &r.stress, r.fit.data(),
           &options, &r.fail);
    e04xzc(&options, "", nullptr);
    return r;
}

Doubles classical(Integer ndim, const Doubles& d)
{
    // The sizes rest on cities, so d has to be a full list for all nine. The points serve as a
    // start that is already near a good solution.
    Doubles x(cities * ndim), shares(cities);
    g03fac(Xel_LargeEigVals, cities, d.data(), ndim, x.data(), ndim, shares.data(), nullptr);
    return x;
}

TEST(OrdinalScaling, OfRoadsBetweenCities)
{
    const double stress[] = {0.0959200367, 0.0286205459};
    for (const Integer ndim : {1, 2}) {
        const Doubles start = classical(ndim, roads);
        const Scaling found = improve(Xel_Stress, ndim, roads, start);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
        EXPECT_NEAR(found.stress, stress[ndim - 1], 1e-6);

        // Only the order counts, and neither the units nor the place of the points.
        Doubles logarithms = roads, moved = start;
        // The logarithm rises with its argument, so the order of the roads is kept though their
        // ratios are not.
        for (double& d : logarithms) d = std::log(d);
        for (double& x : moved) x = 1e-9 * x + 5e-6;
        EXPECT_NEAR(improve(Xel_Stress, ndim, logarithms, moved).stress, found.stress, 1e-9);
    }
    // As it is usually called: without options.
    Doubles x = classical(2, roads), fit(4 * pairs);
    double rough = 0.0;
    ErrorRecord fail;
    g03fcc(Xel_Stress, cities, 2, roads.data(), x.data(), 2, &rough, fit.data(), nullptr, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    // The default tolerance stops the search earlier, hence the wider margin than above.
    EXPECT_NEAR(rough, stress[1], 1e-3);
}

// What the results are by definition; and that no small change of the points improves them.
void expect_minimum(Xel_StressKind kind, const Doubles& d, const Scaling& found)
{
    std::vector<Integer> order(pairs);
    std::iota(order.begin(), order.end(), 0);
    // Missing distances are negative and so come first. A stable sort keeps ties in the order of
    // the pairs, which the exact comparisons below depend on.
    std::stable_sort(order.begin(), order.end(), [&](Integer i, Integer k) { return d[i] < d[k]; });
    const auto missing = std::count_if(d.begin(), d.end(), [](double value) { return value < 0.0; });
    double misfit = 0.0, length = 0.0;
    for (Integer i = 1, pair = 0; i < cities; ++i)
        for (Integer k = 0; k < i; ++k, ++pair) {
            const double distance =
                std::hypot(found.x[2 * i] - found.x[2 * k], found.x[2 * i + 1] - found.x[2 * k + 1]);
            const double expected = kind == Xel_SStress ? distance * distance : distance;
            EXPECT_NEAR(found.fit[pair], expected, 1e-12 * expected);
        }
    const double *const sorted = &found.fit[pairs], *const ascending = sorted + pairs;
    for (Integer k = 0; k < pairs; ++k) {
        EXPECT_EQ(sorted[k], found.fit[order[k]]);
        EXPECT_EQ(ascending[k], ascending[pairs + order[k]]);
        if (k < missing) {
            EXPECT_EQ(ascending[k], 0.0);
            continue;
        }
        // The closest ascending numbers: the largest of the smallest means around each.
        double largest = 0.0;
        // For the distances 3, 1, 2 the first place has the means 3, 2 and 2, the smallest being
        // 2. The second has 2 from the start and 1 from itself, the larger being 2, and the third
        // gives 2 again. Beginning after the missing pairs keeps them out of the means, and the
        // continue above keeps them out of the stress.
        for (Integer first = static_cast<Integer>(missing); first <= k; ++first) {
            double sum = std::accumulate(sorted + first, sorted + k, 0.0), smallest = HUGE_VAL;
            for (Integer last = k; last < pairs; ++last) {
                sum += sorted[last];
                smallest = std::min(smallest, sum / (last - first + 1));
            }
            largest = std::max(largest, smallest);
        }
        EXPECT_NEAR(ascending[k], largest, 1e-12 * largest) << k;
        misfit += (sorted[k] - largest) * (sorted[k] - largest);
        length += sorted[k] * sorted[k];
    }
    EXPECT_NEAR(found.stress, std::sqrt(misfit / length), 1e-12);

    for (std::size_t i = 0; i < found.x.size(); ++i)
        for (const double step : {-10.0, 10.0}) {
            // The points are in the units of the roads, so each coordinate moves by 10 km. With no
            // iterations allowed, improve returns the stress of the changed points instead of
            // going back to the minimum.
            Doubles changed = found.x;
            changed[i] += step;
            EXPECT_GT(improve(kind, 2, d, changed, 0).stress, found.stress) << i;
        }
}

TEST(OrdinalScaling, FindsAMinimumWithMissingDistancesToo)
{
    Doubles d = roads;
    // These are Athens with Calais, and Brussels with Copenhagen and with Gibraltar. The start is
    // still computed from the complete roads, since classical scaling works from all distances.
    d[3] = d[17] = d[30] = -1.0;
    for (const Xel_StressKind kind : {Xel_Stress, Xel_SStress})
        for (const Doubles& distances : {roads, d}) {
            const Scaling found = improve(kind, 2, distances, classical(2, roads));
            EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
            expect_minimum(kind, distances, found);
        }
}

// The solver may see other units: what it tells in the end are the caller's points. It checks derivatives if it is
// asked to.
TEST(OrdinalScaling, ReportsTheCallersPoints)
{
    // A lambda that becomes a plain function pointer can't capture, so what it records has to be
    // static. Each round resets both, or the points of the first could pass for those of the
    // second.
    static Doubles last;
    static int checks;
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_Soln;
    options.print_fun = [](const Xel_Search_Report* report, Xel_Comm* comm) {
        checks += comm->check_report;
        if (comm->solution_report) last.assign(report->x, report->x + report->n);
    };
    for (const bool verifies : {false, true}) {
        last.clear();
        checks = 0;
        // The setting stays in the options, so the round without a check has to come first.
        if (verifies) options.verify_grad = Xel_SimpleCheck;
        Doubles x = classical(2, roads), fit(4 * pairs);
        double stress = 0.0;
        ErrorRecord fail;
        g03fcc(Xel_Stress, cities, 2, roads.data(), x.data(), 2, &stress, fit.data(), &options, &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_EQ(checks, verifies);
        ASSERT_EQ(last.size(), x.size());
        for (Integer i = 0; i < cities; ++i)
            for (Integer l = 0; l < 2; ++l) EXPECT_EQ(last[l * cities + i], x[2 * i + l]);
    }
    e04xzc(&options, "", nullptr);
}

TEST(OrdinalScaling, TellsWhenThereIsNothingToImprove)
{
    // The distances are 1, 2.5 and 1.5, which already rise in the order of 1, 3, 2.
    const Scaling right = improve(Xel_Stress, 1, {1, 3, 2}, {0.0, 1.0, 2.5});
    EXPECT_EQ(right.fail.code, XE_GRAD_TOO_SMALL);
    EXPECT_EQ(right.stress, 0.0);
    const Scaling coincident = improve(Xel_Stress, 1, {1, 3, 2}, {7.0, 7.0, 7.0});
    EXPECT_EQ(coincident.fail.code, XE_GRAD_TOO_SMALL);
    // All distances are zero here, so the ratio would be 0 / 0; the stress is defined as 1
    // instead.
    EXPECT_EQ(coincident.stress, 1.0);
    // Two points at the same place have no direction to part in, and the others move all the same.
    const Scaling two = improve(Xel_Stress, 1, {2, 3, 1, 5, 4, 6}, {0.0, 0.0, 1.0, -1.0});
    // The comparison also fails for NaN, which a division by the zero distance would give.
    EXPECT_TRUE(two.stress >= 0.0 && two.stress < 1.0) << two.stress;

    // No number here is positive, so no order of distances is left to fit.
    EXPECT_EQ(improve(Xel_Stress, 1, {0, -3, 0}, {0.0, 1.0, 2.5}).fail.code, XE_NEG_OR_ZERO_ARRAY);
    // NaN is neither below nor above zero, so a test of signs alone would let it through.
    EXPECT_EQ(improve(Xel_Stress, 1, {1, 2, std::nan("")}, {0.0, 1.0, 2.5}).fail.code, XE_REALARR);
}

}  // namespace
