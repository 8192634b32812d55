// The workers: letters for options, and numbers for outcomes.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "stats/multivariate/iris.hpp"
#include "xel/internal/g03.h"

namespace {

using Doubles = std::vector<double>;
using Integers = std::vector<Integer>;

TEST(Workers, TakeLettersAndReturnNumbers)
{
    const Doubles x = {1, 2, 4, 6, 9, 12};
    const Integer both[] = {1, 1}, none[] = {0, 0};
    Doubles s(2), d(3);
    Integer result = -1;
    const auto measure = [&](const char* letters, const Integer isx[]) {
        g03eaf(letters, letters + 1, letters + 2, 3, 2, x.data(), 2, isx, s.data(), d.data(), &result);
        return result;
    };
    EXPECT_EQ(measure("ISU", both), 0);
    EXPECT_EQ(d, (Doubles{25, 164, 61}));
    EXPECT_EQ(measure("uau", both), 0);
    EXPECT_EQ(d, (Doubles{32, 182, 72}));
    EXPECT_EQ(measure("isx", both), 1);
    EXPECT_EQ(measure("isu", none), 2);

    Integers low(2), high(2), order(3), cluster(3);
    Doubles merged(2), height(3);
    g03ecf(1, 3, d.data(), low.data(), high.data(), merged.data(), order.data(), height.data(), nullptr, &result);
    EXPECT_EQ(result, 0);
    EXPECT_EQ(merged, (Doubles{32, 72}));
    Integer k = 1;
    double level = 50;
    g03ejf(3, merged.data(), order.data(), height.data(), &k, &level, cluster.data(), &result);
    EXPECT_EQ(result, 3);
    EXPECT_EQ(g03ecw(4, 5, 8, 4, 1, 2, 1), 7 - 8.0 / 9);
    EXPECT_EQ(g03ecw(7, 5, 8, 4, 1, 2, 1), 1.7976931348623157e308);
}

TEST(Workers, TellRanksAndSingularGroups)
{
    // Sepal length twice, and both petal measures.
    Doubles z = xel::test::iris_data();
    for (Integer i = 0; i < xel::test::irises; ++i) z[4 * i + 1] = z[4 * i];
    const Integer isz[] = {1, 1, -1, -1}, all[] = {1, 1, 1, 1};
    Integer nx = 2, ny = 2, ncv = 0, result = -1, singular[2] = {-1, -1};
    Doubles e(12), cvx(4), cvy(4);
    g03adf("u", xel::test::irises, 4, z.data(), 4, isz, &nx, &ny, nullptr, e.data(), 6, &ncv, cvx.data(), 2, 2,
           cvy.data(), 2, 0.0, nullptr, 0, &result);
    EXPECT_EQ(result, 0);
    EXPECT_EQ(nx, 1);
    EXPECT_EQ(ny, 2);

    // The same in steps.
    constexpr Integer n = xel::test::irises;
    Doubles sepals(2 * n), petals(2 * n), mean(2), correlations(2), a(4), b(4);
    g03aaz("U", "U", n, z.data(), 4, 4, isz, 2, nullptr, n, sepals.data(), 2, nullptr, mean.data(), nullptr);
    g03aaz("n", "U", n, z.data(), 4, 4, isz, 2, nullptr, n, petals.data(), 2, nullptr, mean.data(), nullptr);
    g03adz(n, 2, 2, a.data(), 2, b.data(), 2, sepals.data(), petals.data(), std::sqrt(n - 1.0), 0.0, &nx, &ny, &ncv,
           correlations.data(), nullptr, &result);
    EXPECT_EQ(result, 0);
    EXPECT_EQ(nx, 1);
    EXPECT_EQ(ncv, 1);
    EXPECT_NEAR(correlations[0], e[0], 1e-15);
    EXPECT_NEAR(std::fabs(b[0]), std::fabs(cvy[0]), 1e-13);
    g03adz(n, 2, 2, a.data(), 2, b.data(), 2, sepals.data(), Doubles(2 * n).data(), 1.0, 0.0, &nx, &ny, &ncv,
           correlations.data(), nullptr, &result);
    EXPECT_EQ(result, 3);

    z = xel::test::iris_data();
    for (Integer i = 50; i < 100; ++i) z[4 * i + 1] = z[4 * i];
    const Integers species = xel::test::iris_species();
    Integers size(3);
    Doubles means(12), logdet(3), r(40);
    double chisq, dof, prob;
    g03daf("U", xel::test::irises, 4, z.data(), 4, all, 4, species.data(), 3, nullptr, size.data(), means.data(), 4,
           logdet.data(), r.data(), &chisq, &dof, &prob, nullptr, singular, &result);
    EXPECT_EQ(result, 4);
    EXPECT_EQ(singular[0], 1);
    EXPECT_EQ(singular[1], 2);
}

TEST(Workers, FindFactorsAndPointsWithQuietOptions)
{
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    XelError err = XEL_ERROR_INIT;
    const Doubles x = xel::test::iris_data(), negative(xel::test::irises, -1.0);
    const Integer all[] = {1, 1, 1, 1};
    Doubles e(4), stat(4), com(4), psi(4), res(6), loadings(4);
    Integer result = -1;
    const auto analyse = [&](const char* letters, const double wt[]) {
        g03caf(letters, letters + 1, xel::test::irises, 4, x.data(), 4, 4, all, 1, wt, e.data(), stat.data(),
               com.data(), psi.data(), res.data(), loadings.data(), 1, &options, 0.005, nullptr, nullptr, 0, &err,
               &result);
        return result;
    };
    EXPECT_EQ(analyse("Su", nullptr), 0);
    EXPECT_NEAR(psi[0], 0.24022841 * 0.68569351, 1e-6);  // of the variance
    EXPECT_EQ(analyse("dW", negative.data()), 2);
    EXPECT_EQ(analyse("xu", nullptr), 1);

    const Doubles d = {1, 3, 2}, xv = {0, 3, 1};
    Doubles fit(12), distances(3), ascending(3), room(3), points = xv;
    double stress;
    g03fcx_(3, 1, xv.data(), distances.data(), FALSE);
    EXPECT_EQ(distances, (Doubles{9, 1, 4}));
    g03fcx_(3, 1, xv.data(), distances.data(), TRUE);
    EXPECT_EQ(distances, (Doubles{3, 1, 2}));
    g03fcy_(3, distances.data(), ascending.data(), 0.0, room.data());
    EXPECT_EQ(ascending, (Doubles{2, 2, 2}));
    options.max_iter = 0;
    g03fcf("t", 3, 1, d.data(), points.data(), 1, &stress, fit.data(), nullptr, nullptr, &options, &err, &result);
    EXPECT_EQ(result, 3);
    EXPECT_EQ(err.code, XW_TOO_MANY_ITER);
    // 3, 2, 1 in the order of d, and their mean.
    EXPECT_NEAR(stress, std::sqrt(2.0 / 14.0), 1e-14);
    e04xzc(&options, "", nullptr);
}

// Central differences of what the functions minimise, along each variable.
template <class Function>
void expect_slopes(Function f, const Doubles& x, const Doubles& g)
{
    for (std::size_t i = 0; i < x.size(); ++i) {
        const double step = 1e-5;
        Doubles above = x, below = x;
        above[i] += step;
        below[i] -= step;
        EXPECT_NEAR((f(above) - f(below)) / (2 * step), g[i], 1e-6) << i;
    }
}

TEST(Workers, HaveTheRightDerivatives)
{
    // Four variables with two factors.
    const Doubles x = xel::test::iris_data();
    const Integer all[] = {1, 1, 1, 1};
    constexpr Integer n = xel::test::irises;
    Doubles v(4 * n), ss(4), mean(4), block(10 * 4), last(4);
    g03caw("u", n, x.data(), 4, 4, all, 4, nullptr, n, v.data(), 4, ss.data(), mean.data());
    // R'R = V'V, row by row.
    for (int i = 0; i < 4; ++i)
        for (int j = i; j < 4; ++j) {
            double sum = 0;
            for (int k = 0; k < n; ++k) sum += v[4 * k + i] * v[4 * k + j];
            for (int k = 0; k < i; ++k) sum -= block[4 * k + i] * block[4 * k + j];
            block[4 * i + j] = i == j ? std::sqrt(sum) : sum / block[4 * i + i];
        }
    Integer factors = 2;
    Xel_FactorSearch search{last.data(), ""};
    Xel_Comm comm{};
    comm.int_data = &factors;
    comm.real_data = block.data();
    comm.user_data = &search;
    const Doubles psi = {0.3, 0.5, 0.1, 0.2};
    double f;
    Doubles g(4), lower(6), diagonal(4);
    g03cay(4, psi.data(), lower.data(), diagonal.data(), &comm);
    g03cax(4, psi.data(), &f, g.data(), &comm);
    const auto misfit = [&](const Doubles& at) {
        Doubles unused(4);
        g03cax(4, at.data(), &f, unused.data(), &comm);
        return f;
    };
    expect_slopes(misfit, psi, g);
    for (int i = 0; i < 4; ++i) {
        Doubles row(4);
        for (int j = 0; j < 4; ++j)
            row[j] = i == j ? diagonal[i] : lower[std::max(i, j) * (std::max(i, j) - 1) / 2 + std::min(i, j)];
        const auto slope = [&](const Doubles& at) {
            Doubles there(4);
            g03cax(4, at.data(), &f, there.data(), &comm);
            return there[i];
        };
        expect_slopes(slope, psi, row);
    }

    // Four points in a plane, one pair missing.
    const Integer idata[] = {4, 2, 1, 0, 3, 1, 2, 6, 4, 5}, squares[] = {4, 2, 1, 1, 3, 1, 2, 6, 4, 5};
    const Doubles points = {0, 1, 3, 4, 2, 0, 1, 5};
    Doubles fit(24), slopes(8);
    for (const Integer* const data : {idata, squares}) {
        const auto stress = [&](const Doubles& at) {
            double s;
            g03fcz_(0, 8, at.data(), &s, nullptr, 0, data, fit.data(), nullptr);
            return s;
        };
        g03fcz_(2, 8, points.data(), &f, slopes.data(), 0, data, fit.data(), nullptr);
        EXPECT_GT(f, 0.1);
        expect_slopes(stress, points, slopes);
    }
}

TEST(Workers, MergeTriangles)
{
    // Three groups with three, two and two rows.
    Doubles a = {3, 1, 0, 2, 9, 9, 4, 2, 0, 5, 1, 1, 0, 1};
    const Integer last[] = {3, 5, 7};
    g03daz(3, last, 2, a.data(), 2);
    EXPECT_NEAR(a[0] * a[0], 9 + 16 + 1, 1e-14);
    EXPECT_NEAR(a[0] * a[1], 3 + 8 + 1, 1e-14);
    EXPECT_NEAR(a[1] * a[1] + a[3] * a[3], 1 + 4 + 4 + 25 + 1 + 1, 1e-14);
    EXPECT_EQ(a[4], 9);
}

TEST(Workers, GrowATreeStepByStep)
{
    const Doubles distances = {3, 7, 3, 5, 9, 4};
    Doubles d = distances, whole = distances;
    Integers label = {1, 2, 3, 4}, size = {1, 1, 1, 1}, low(3), high(3), order(4);
    Doubles merged(3), height(4);
    Integer result = -1;
    g03ecf(3, 4, whole.data(), low.data(), high.data(), merged.data(), order.data(), height.data(), nullptr, &result);
    for (int step = 0; step < 3; ++step) {
        Integer i = 0, j = 0;
        double distance = 0;
        g03ecx(4, d.data(), label.data(), &i, &j, &distance);
        EXPECT_EQ(i, high[step]);
        EXPECT_EQ(j, low[step]);
        EXPECT_EQ(distance, merged[step]);
        g03ecy(3, g03ecw, 4, d.data(), label.data(), size.data(), i, j, distance);
    }
    EXPECT_EQ(size, (Integers{4, 0, 0, 0}));
}

TEST(Workers, CentreSymmetricMatrices)
{
    Doubles a = {1, 2, 5, 3, 7, 3}, means(3);  // 1 2 3, 2 5 7, 3 7 3
    double mean = 0;
    g03faz(3, a.data(), means.data(), &mean);
    EXPECT_DOUBLE_EQ(mean, 33.0 / 9);
    EXPECT_DOUBLE_EQ(means[2], 13.0 / 3);
    EXPECT_NEAR(a[3] + a[4] + a[5], 0, 1e-15);
    EXPECT_NEAR(a[0], 1 - 4 + 33.0 / 9, 1e-15);

    // 2 1, 1 2
    const Doubles packed = {2, 1, 2};
    Doubles values(2), vector(2);
    Integer found = 0, flag = -1;
    g03fay("a", packed.data(), 2, 1, values.data(), &found, nullptr, nullptr, nullptr, nullptr, nullptr, vector.data(),
           1, nullptr, nullptr, &flag);
    EXPECT_EQ(flag, 0);
    EXPECT_EQ(found, 2);
    EXPECT_DOUBLE_EQ(values[0], 3);
    EXPECT_DOUBLE_EQ(values[1], 1);
    EXPECT_NEAR(vector[0] * vector[1], 0.5, 1e-15);
}

TEST(Workers, StandardiseColumnMajorMatrices)
{
    const Doubles x = {1, 3, 5, 7}, s = {2, 4}, location = {1, 1};
    const Integer both[] = {1, 1}, n = 2;
    Doubles z(4);
    Integer ifail = 1;
    g03zaf_f(&n, &n, x.data(), &n, &n, both, s.data(), location.data(), z.data(), &n, &ifail);
    EXPECT_EQ(ifail, 0);
    EXPECT_EQ(z, (Doubles{0, 1, 1, 1.5}));
    const Doubles flat = {2, 0};
    ifail = 1;
    g03zaf_f(&n, &n, x.data(), &n, &n, both, flat.data(), location.data(), z.data(), &n, &ifail);
    EXPECT_EQ(ifail, 3);
}

}  // namespace
