// The workers: letters for options, and numbers for outcomes.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "stats/multivariate/iris.hpp"
#include "support/twins.hpp"
#include "xel/internal/g03.h"

using xel::test::ErrorRecord;
using xel::test::left_by;
using xel::test::Out;

namespace {

using Doubles = std::vector<double>;
using Integers = std::vector<Integer>;

TEST(Workers, TakeLettersAndReturnNumbers)
{
    const Doubles x = {1, 2, 4, 6, 9, 12};
    const Integer both[] = {1, 1}, none[] = {0, 0};
    Doubles s(2), d(3);
    Integer result = -1;
    // Each letter is passed as a pointer into one string, so the worker must read a single
    // character and not rely on a terminator after it.
    const auto measure = [&](const char* letters, const Integer isx[]) {
        g03eaf(letters, letters + 1, letters + 2, 3, 2, x.data(), 2, isx, s.data(), d.data(), &result);
        return result;
    };
    EXPECT_EQ(measure("ISU", both), 0);
    // Squared distances between the rows (1, 2), (4, 6) and (9, 12): 9 + 16, 64 + 100 and 25 + 36.
    EXPECT_EQ(d, (Doubles{25, 164, 61}));
    EXPECT_EQ(measure("uau", both), 0);
    // The letter u in front adds to what d holds: the absolute differences 7, 18 and 11 on top of
    // 25, 164 and 61. Small letters have to work like capitals.
    EXPECT_EQ(d, (Doubles{32, 182, 72}));
    EXPECT_EQ(measure("isx", both), 1);
    EXPECT_EQ(measure("isu", none), 2);

    Integers low(2), high(2), order(3), cluster(3);
    Doubles merged(2), height(3);
    // The two refused calls must have left d alone, since the tree grows from 32, 182 and 72. Rows
    // 1 and 2 join at 32, and the third joins at the smaller of 182 and 72.
    g03ecf(1, 3, d.data(), low.data(), high.data(), merged.data(), order.data(), height.data(), nullptr, &result);
    EXPECT_EQ(result, 0);
    EXPECT_EQ(merged, (Doubles{32, 72}));
    Integer k = 1;
    double level = 50;
    g03ejf(3, merged.data(), order.data(), height.data(), &k, &level, cluster.data(), &result);
    // Asking for k = 1 gives this outcome even though the level of 50 lies between the two merges.
    EXPECT_EQ(result, 3);
    // Centroids: (1 * 5 + 2 * 8) / 3 = 7, less 1 * 2 * 4 / 3^2 = 8 / 9.
    EXPECT_EQ(g03ecw(4, 5, 8, 4, 1, 2, 1), 7 - 8.0 / 9);
    // An unknown method gives the largest double, which can't be mistaken for a distance in use.
    EXPECT_EQ(g03ecw(7, 5, 8, 4, 1, 2, 1), 1.7976931348623157e308);
}

TEST(Workers, TellRanksAndSingularGroups)
{
    // Sepal length twice, and both petal measures.
    Doubles z = xel::test::iris_data();
    for (Integer i = 0; i < xel::test::irises; ++i) z[4 * i + 1] = z[4 * i];
    // 1 puts a variable in the first set and -1 in the second. Both counts go in as 2 and come
    // back as ranks: the repeated column leaves the first set with one direction.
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
    // The two calls differ in their first letter and in where they write: the same isz yields the
    // columns marked 1, then those marked -1.
    g03aaz("U", "U", n, z.data(), 4, 4, isz, 2, nullptr, n, sepals.data(), 2, nullptr, mean.data(), nullptr);
    g03aaz("n", "U", n, z.data(), 4, 4, isz, 2, nullptr, n, petals.data(), 2, nullptr, mean.data(), nullptr);
    g03adz(n, 2, 2, a.data(), 2, b.data(), 2, sepals.data(), petals.data(), std::sqrt(n - 1.0), 0.0, &nx, &ny, &ncv,
           correlations.data(), nullptr, &result);
    EXPECT_EQ(result, 0);
    EXPECT_EQ(nx, 1);
    EXPECT_EQ(ncv, 1);
    EXPECT_NEAR(correlations[0], e[0], 1e-15);
    // A canonical variate may come out with either sign, so only sizes are compared. The factor
    // sqrt(n - 1) in the call brings the coefficients to the scale of cvy.
    EXPECT_NEAR(std::fabs(b[0]), std::fabs(cvy[0]), 1e-13);
    // Columns of zeros have no direction at all, which is an outcome of its own and not a rank of
    // zero to go on with.
    g03adz(n, 2, 2, a.data(), 2, b.data(), 2, sepals.data(), Doubles(2 * n).data(), 1.0, 0.0, &nx, &ny, &ncv,
           correlations.data(), nullptr, &result);
    EXPECT_EQ(result, 3);

    z = xel::test::iris_data();
    // Only the second species gets two equal columns. The pooled matrix still has full rank thanks
    // to the others, so the fault has to be found group by group.
    for (Integer i = 50; i < 100; ++i) z[4 * i + 1] = z[4 * i];
    const Integers species = xel::test::iris_species();
    Integers size(3);
    // r has room for four triangles of ten numbers: one for the pooled matrix and one for each of
    // three groups.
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
    // The letter S stands for covariances here: the uniqueness 0.2402 times the variance 0.6857 of
    // the first variable is about 0.1647.
    EXPECT_NEAR(psi[0], 0.24022841 * 0.68569351, 1e-6);  // of the variance
    EXPECT_EQ(analyse("dW", negative.data()), 2);
    EXPECT_EQ(analyse("xu", nullptr), 1);

    const Doubles d = {1, 3, 2}, xv = {0, 3, 1};
    // The search overwrites its points, so it gets a copy and xv stays as it is for the distances.
    Doubles fit(12), distances(3), ascending(3), room(3), points = xv;
    double stress;
    g03fcx_(3, 1, xv.data(), distances.data(), FALSE);
    // The points 0, 3 and 1 are 3, 1 and 2 apart, pair by pair. FALSE leaves the squares, TRUE
    // takes the roots.
    EXPECT_EQ(distances, (Doubles{9, 1, 4}));
    g03fcx_(3, 1, xv.data(), distances.data(), TRUE);
    EXPECT_EQ(distances, (Doubles{3, 1, 2}));
    g03fcy_(3, distances.data(), ascending.data(), 0.0, room.data());
    // 3 stands before 1, so the two are pooled to their mean of 2, and the last number, also 2,
    // fits behind them.
    EXPECT_EQ(ascending, (Doubles{2, 2, 2}));
    options.max_iter = 0;
    g03fcf("t", 3, 1, d.data(), points.data(), 1, &stress, fit.data(), nullptr, nullptr, &options, &err, &result);
    // The number only tells that the solver had something to report; what it was is in err.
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
        // The error of a central difference falls with the square of the step, about 1e-10 here,
        // while rounding grows as the step shrinks. A tolerance of 1e-6 leaves room for both.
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
    // The triangle R takes the first 16 places of block, and the other 24 are room for the
    // functions to work in.
    Doubles v(4 * n), ss(4), mean(4), block(10 * 4), last(4);
    g03caw("u", n, x.data(), 4, 4, all, 4, nullptr, n, v.data(), 4, ss.data(), mean.data());
    // R'R = V'V, row by row.
    for (int i = 0; i < 4; ++i)
        for (int j = i; j < 4; ++j) {
            // A Cholesky factorisation: each entry is the product of two columns of V less what
            // the rows above already account for. j starts at i, so the diagonal is there before
            // the rest of the row is divided by it.
            double sum = 0;
            for (int k = 0; k < n; ++k) sum += v[4 * k + i] * v[4 * k + j];
            for (int k = 0; k < i; ++k) sum -= block[4 * k + i] * block[4 * k + j];
            block[4 * i + j] = i == j ? std::sqrt(sum) : sum / block[4 * i + i];
        }
    Integer factors = 2;
    Xel_FactorSearch search{last.data(), ""};
    Xel_Comm comm{};
    // The functions get everything but psi through these pointers, so factors, block and search
    // have to live as long as they are called.
    comm.int_data = &factors;
    comm.real_data = block.data();
    comm.user_data = &search;
    const Doubles psi = {0.3, 0.5, 0.1, 0.2};
    double f;
    Doubles g(4), lower(6), diagonal(4);
    // The second derivatives are asked for before the function has been evaluated at psi, so they
    // can't lean on an earlier call at that point.
    g03cay(4, psi.data(), lower.data(), diagonal.data(), &comm);
    g03cax(4, psi.data(), &f, g.data(), &comm);
    const auto misfit = [&](const Doubles& at) {
        Doubles unused(4);
        g03cax(4, at.data(), &f, unused.data(), &comm);
        return f;
    };
    expect_slopes(misfit, psi, g);
    for (int i = 0; i < 4; ++i) {
        // Row i of the symmetric matrix, put together from the diagonal and the packed triangle
        // below it. Row 1 and column 3 are at 3 * 2 / 2 + 1 = 4.
        Doubles row(4);
        for (int j = 0; j < 4; ++j)
            row[j] = i == j ? diagonal[i] : lower[std::max(i, j) * (std::max(i, j) - 1) / 2 + std::min(i, j)];
        // The gradient is differentiated in turn: the slopes of its component i must be row i of
        // the second derivatives.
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
            // With 0 only the value is wanted, so there need be no place for slopes; with 2,
            // below, both are written.
            g03fcz_(0, 8, at.data(), &s, nullptr, 0, data, fit.data(), nullptr);
            return s;
        };
        g03fcz_(2, 8, points.data(), &f, slopes.data(), 0, data, fit.data(), nullptr);
        // Near a perfect fit the slopes would all be close to zero, and comparing them would show
        // little.
        EXPECT_GT(f, 0.1);
        expect_slopes(stress, points, slopes);
    }
}

TEST(Workers, MergeTriangles)
{
    // Three groups with three, two and two rows.
    Doubles a = {3, 1, 0, 2, 9, 9, 4, 2, 0, 5, 1, 1, 0, 1};
    // The last row of each group, counted from 1. The triangles start at rows 1, 4 and 6, and the
    // third row, 9 and 9, belongs to none of them.
    const Integer last[] = {3, 5, 7};
    g03daz(3, last, 2, a.data(), 2);
    // Merging keeps the sums of squares and products, here 26, 12 and 36. The signs of the rows
    // are free, so the entries themselves are not compared.
    EXPECT_NEAR(a[0] * a[0], 9 + 16 + 1, 1e-14);
    EXPECT_NEAR(a[0] * a[1], 3 + 8 + 1, 1e-14);
    EXPECT_NEAR(a[1] * a[1] + a[3] * a[3], 1 + 4 + 4 + 25 + 1 + 1, 1e-14);
    // The row between the triangles must not be touched.
    EXPECT_EQ(a[4], 9);
}

TEST(Workers, GrowATreeStepByStep)
{
    const Doubles distances = {3, 7, 3, 5, 9, 4};
    // Both ways of growing the tree work in their own copy, since the distances are updated as
    // clusters join.
    Doubles d = distances, whole = distances;
    Integers label = {1, 2, 3, 4}, size = {1, 1, 1, 1}, low(3), high(3), order(4);
    Doubles merged(3), height(4);
    Integer result = -1;
    g03ecf(3, 4, whole.data(), low.data(), high.data(), merged.data(), order.data(), height.data(), nullptr, &result);
    for (int step = 0; step < 3; ++step) {
        Integer i = 0, j = 0;
        double distance = 0;
        // Finding the closest pair comes first, as the update needs i, j and their distance. Two
        // pairs start at a distance of 3, so both ways have to settle the tie alike.
        g03ecx(4, d.data(), label.data(), &i, &j, &distance);
        EXPECT_EQ(i, high[step]);
        EXPECT_EQ(j, low[step]);
        EXPECT_EQ(distance, merged[step]);
        g03ecy(3, g03ecw, 4, d.data(), label.data(), size.data(), i, j, distance);
    }
    // A joined cluster keeps the lower place with the size of both, and the other place drops to
    // zero, which takes it out of later steps.
    EXPECT_EQ(size, (Integers{4, 0, 0, 0}));
}

TEST(Workers, CentreSymmetricMatrices)
{
    Doubles a = {1, 2, 5, 3, 7, 3}, means(3);  // 1 2 3, 2 5 7, 3 7 3
    double mean = 0;
    g03faz(3, a.data(), means.data(), &mean);
    EXPECT_DOUBLE_EQ(mean, 33.0 / 9);
    EXPECT_DOUBLE_EQ(means[2], 13.0 / 3);
    // From each entry go the means of its row and column, and the mean of all comes back, so a
    // whole row sums to zero. The last one is complete in the packed triangle.
    EXPECT_NEAR(a[3] + a[4] + a[5], 0, 1e-15);
    // The first row has the mean 2, taken off once as a row and once as a column.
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
    // The vector of the eigenvalue 3 is (1, 1) / sqrt(2) with either sign, and the product is a
    // half in both cases.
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
    // The columns are (1, 3) and (5, 7). Less 1 and divided by 2 and 4 they give 0, 1 and 1, 1.5;
    // read by rows, the result would differ.
    EXPECT_EQ(z, (Doubles{0, 1, 1, 1.5}));
    const Doubles flat = {2, 0};
    // The first call left 0 here, so the flag is set anew before the next.
    ifail = 1;
    g03zaf_f(&n, &n, x.data(), &n, &n, both, flat.data(), location.data(), z.data(), &n, &ifail);
    EXPECT_EQ(ifail, 3);
}

// ---- Beside the public functions, with one letter after the other ----

const Out one(1);
// These are shared by the pairs of calls below, in which a worker with letters and a result must
// leave the same as the public function with enumerators and an error record.
const Out<Integer> count(1), result(Integers{1});

// Three of the four variables of irises that don't all count the same.
constexpr Integer n = xel::test::irises;
const Doubles x = xel::test::iris_data();
const Integers isx = {1, 0, 1, 1}, species = xel::test::iris_species();
// The weights run 1, 2, 3 and start again. Filling them inside a lambda lets wt be constant.
const Doubles wt = [] {
    Doubles weights(n);
    for (Integer i = 0; i < n; ++i) weights[i] = 1 + i % 3;
    return weights;
}();

TEST(Workers, ReduceVariables)
{
    const Out s(Doubles{1.5, 1.0, 2.0, 0.5}), e(18), p(9), v(3 * n);
    // &"CSUV"[k] points at letter k, and adding k to an enumerator gives the constant for the same
    // choice. This relies on the order of the enumerators; those for the scores are passed
    // counting down.
    for (const Integer k : {0, 1, 2, 3})
        EXPECT_EQ(
            left_by(g03aaf, &"CSUV"[k], &"ezUS"[k], "W", n, 4, x, 4, isx, s, wt, 3, e, 6, p, 3, v, 3, nullptr, result),
            left_by(g03aac, Xel_MatCorrelation + k, Xel_ScoresEigenval - k, n, 4, x, 4, isx, s, wt, 3, e, 6, p, 3, v, 3,
                    ErrorRecord()))
            << k;

    const Out<Integer> nig(3);
    const Out cvm(9), cvx(6), eigenvalues(12);
    // These constants are listed one by one, in the order of the letters u, w and V, and not
    // reached by counting.
    constexpr Xel_WeightMode modes[] = {Xel_NoWeights, Xel_Weightsfreq, Xel_Weightsvar};
    for (const Integer k : {0, 1, 2})
        EXPECT_EQ(left_by(g03acf, &"uwV"[k], n, 4, x, 4, isx, 3, species, 3, wt, nig, cvm, 3, eigenvalues, 6, count,
                          cvx, 2, 1e-6, count, nullptr, 0, result),
                  left_by(g03acc, modes[k], n, 4, x, 4, isx, 3, species, 3, wt, nig, cvm, 3, eigenvalues, 6, count, cvx,
                          2, 1e-6, count, ErrorRecord()))
            << k;

    Doubles whole(12), means(9), loadings(6);
    Integer sizes[3], variates, rank, flag = -1;
    ErrorRecord fail;
    g03acc(Xel_NoWeights, n, 4, x.data(), 4, isx.data(), 3, species.data(), 3, nullptr, sizes, means.data(), 3,
           whole.data(), 6, &variates, loadings.data(), 2, 1e-6, &rank, &fail);
    // Of each row of six only the first number, the eigenvalue, is kept. g03acz has to work out
    // the other five from it, and to the last bit as g03acc does.
    Doubles filled_in = {whole[0], 0, 0, 0, 0, 0, whole[6], 0, 0, 0, 0, 0};
    g03acz(filled_in.data(), 6, n, 2, 3, 2, &flag);
    EXPECT_EQ(flag, 0);
    EXPECT_EQ(filled_in, whole);
}

TEST(Workers, RotateAndStandardise)
{
    // The loadings and psi fit together as correlations: 0.8^2 + 0.3^2 + 0.27 = 1, and likewise in
    // the other rows. turn is a true rotation, since 0.8^2 + 0.6^2 = 1.
    const Doubles fl = {0.8, 0.3, 0.7, -0.2, 0.4, 0.6, 0.1, 0.9}, psi = {0.27, 0.47, 0.48, 0.18}, e = {5.0, 3.0},
                  turn = {0.8, -0.6, 0.6, 0.8}, s = {1.5, 1.0, 2.0, 0.5}, location = {5.0, 3.0, 4.0, 1.0};
    const Out points(fl), others(Doubles{1, 2, 4, 3, 7, 5, 2, 8}), eight(8), four(4);
    for (const Integer k : {0, 1}) {
        EXPECT_EQ(
            left_by(g03baf, &"Su"[k], 0.5, 4, 2, fl, 2, eight, four, 2, 1e-9, 40, count, nullptr, result),
            left_by(g03bac, Xel_RoLoadStand + k, 0.5, 4, 2, fl, 2, eight, four, 2, 1e-9, 40, count, ErrorRecord()));
        EXPECT_EQ(left_by(g03ccf, &"rB"[k], &"Ru"[k], 4, 2, fl, 2, psi, e, turn, 2, eight, 2, nullptr, result),
                  left_by(g03ccc, Xel_FacScoreRegsn + k, Xel_FacRotate + k, 4, 2, fl, 2, psi, e, turn, 2, eight, 2,
                          ErrorRecord()));
    }
    // Six letters for the transformation go with two for scaling, which alternate with k % 2 and
    // come in both cases.
    for (const Integer k : {0, 1, 2, 3, 4, 5})
        EXPECT_EQ(left_by(g03bcf, &"nzCusm"[k], &"susUSU"[k], 4, 2, points, 2, others, 2, eight, four, 2, one, one,
                          four, nullptr, result),
                  left_by(g03bcc, Xel_NoTransNorm + k, Xel_LsqScale + k % 2, 4, 2, points, 2, others, 2, eight, four, 2,
                          one, one, four, ErrorRecord()))
            << k;
    EXPECT_EQ(left_by(g03zaf, n, 4, x, 4, 3, isx, s, location, Out(3 * n), 3, result),
              left_by(g03zac, n, 4, x, 4, 3, isx, s, location, Out(3 * n), 3, ErrorRecord()));
}

TEST(Workers, TellGroupsApart)
{
    Doubles means(9), logdet(3), r(24);
    Integers sizes(3);
    double chisq, dof, prob;
    ErrorRecord fail;
    // The groups are measured once, and both sides of the comparisons below start from these means
    // and triangles. r holds four triangles of six numbers for three variables.
    g03dac(n, 4, x.data(), 4, isx.data(), 3, species.data(), 3, wt.data(), sizes.data(), means.data(), 3, logdet.data(),
           r.data(), &chisq, &dof, &prob, &fail);
    const Out each(3 * n), prior(Doubles{0.5, 0.2, 0.3});
    const Out<Integer> group(n);
    for (const Integer k : {0, 1, 2}) {
        // k = 0, 1, 2 gives own = 0, 1, 0 and of_means = 0, 0, 1, so both values of either choice
        // occur, but not both ones together.
        const Integer own = k % 2, of_means = k / 2;
        EXPECT_EQ(
            left_by(g03dbf, &"Eu"[own], &"sM"[of_means], 3, 3, means, 3, r, n, 4, isx, x, 4, each, 3, nullptr, result),
            left_by(g03dbc, Xel_EqualCovar + own, Xel_SamplePoints + of_means, 3, 3, means, 3, r, n, 4, isx, x, 4, each,
                    3, ErrorRecord()));
        EXPECT_EQ(left_by(g03dcf, &"pE"[own], &"Eu"[own], &"epI"[k], 3, 3, sizes, means, 3, r, logdet, n, 4, isx, x, 4,
                          prior, each, 3, group, 1, each, nullptr, result),
                  left_by(g03dcc, Xel_DiscrimPredict - own, Xel_EqualCovar + own, Xel_EqualPrior + k, 3, 3, sizes,
                          means, 3, r, logdet, n, 4, isx, x, 4, prior, each, 3, group, TRUE, each, ErrorRecord()));
    }
}

TEST(Workers, FindClustersAndPoints)
{
    // A starting centre for each of three clusters, in the three variables that isx selects: the
    // second variable has no number here.
    const Out centre(Doubles{5, 1, 0, 6, 4, 1, 7, 6, 2}), three(3);
    const Out<Integer> cluster(n), size(3);
    EXPECT_EQ(left_by(g03eff, "w", n, 4, x, 4, isx, 3, 3, centre, 3, wt, cluster, size, three, three, 20, nullptr,
                      nullptr, result),
              left_by(g03efc, n, 4, x, 4, isx, 3, 3, centre, 3, wt, cluster, size, three, three, 20, ErrorRecord()));

    const Doubles distances = {3, 7, 5, 6, 9, 4};
    for (const Integer k : {0, 1})
        EXPECT_EQ(left_by(g03faf, &"aL"[k], 4, distances, 2, Out(12), 3, Out(4), nullptr, nullptr, result),
                  left_by(g03fac, Xel_AllEigVals + k, 4, distances, 2, Out(12), 3, Out(4), ErrorRecord()));

    Doubles d = distances, merged(3), height(4), again(4);
    Integers low(3), high(3), order(4), order_again(4);
    Integer flag = -1;
    ErrorRecord fail;
    g03ecc(Xel_CompleteLink, 4, d.data(), low.data(), high.data(), merged.data(), order.data(), height.data(), &fail);
    // The order and the heights follow from the merges alone, so g03ecz is given no distances and
    // must still arrive at what g03ecc returned.
    g03ecz(4, low.data(), high.data(), merged.data(), order_again.data(), again.data(), nullptr, &flag);
    EXPECT_EQ(flag, 0);
    EXPECT_EQ(order_again, order);
    EXPECT_EQ(again, height);

    for (const Integer k : {0, 1, 2, 3}) {
        // Each call allocates its own drawing, so both have to be freed in every round.
        char **drawn = nullptr, **right = nullptr;
        g03ehf(&"NseW"[k], 4, height.data(), 1.0, 2.0, 5, &drawn, &flag);
        g03ehc(Xel_DendNorth + k, 4, height.data(), 1.0, 2.0, 5, &right, &fail);
        EXPECT_EQ(flag, 0);
        // Upright trees have the five rows asked for, those lying on their side one row for each
        // of the four objects. Reading five rows of the latter would run past the end.
        for (int row = 0; row < (k < 2 ? 5 : 4); ++row) EXPECT_STREQ(drawn[row], right[row]) << k;
        g03xzc(&drawn);
        g03xzc(&right);
    }
}

}  // namespace
