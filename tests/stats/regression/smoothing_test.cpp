// Smoothing splines, kernel densities and running medians.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "support/error_record.hpp"
#include "xel/internal/g10.h"

using namespace xel::test;

namespace {

using Vector = std::vector<double>;

// Twelve strictly increasing places with uneven gaps and unequal weights, so that an error in
// handling either shows up. They span 12 over 11 gaps, which is where the factor 12/11 in the
// tests below comes from.
const Vector places = {0, 1, 2.5, 3, 4.2, 5, 6.1, 7.7, 8, 9.5, 10, 12};
const Vector heights = {0, 5, 9, 8, 10, 6, 2, -6, -7, -10, -8, -9};
const Vector weights = {1, 2, 1, 1, 3, 1, 1, 2, 1, 1, 1, 1};

// Owns the arrays for one fit to 12 points, so a copy is an independent problem that can be
// altered and fitted again. The sizes are fixed for n = 12: c holds 3 * 11 coefficients and work 9
// * 12 + 13 numbers. A test with another n must resize them itself and call the library directly,
// because both methods pass 12.
struct Spline {
    Vector x = places, y = heights, wt = weights;
    Vector yhat = Vector(12), c = Vector(33), res = yhat, h = yhat, work = Vector(9 * 12 + 13);
    double rss = 0.0, df = 0.0, rho = 0.0, crit = 0.0;
    ErrorRecord fail;

    // An empty wt is passed as a null pointer, which stands for unit weights. On success c holds
    // three columns of 11, the linear, quadratic and cubic coefficients of each piece, and work
    // carries what a later quick fit may reuse.
    Integer fit(Xel_SmoothFitMode mode, double at)
    {
        g10abc(mode, 12, x.data(), y.data(), wt.empty() ? nullptr : wt.data(), at, yhat.data(), c.data(), &rss, &df,
               res.data(), h.data(), work.data(), &fail);
        return fail.code;
    }
    // Here crit goes both ways: for Xel_Smooth_Param_DF it is the wanted degrees of freedom and
    // must be set beforehand, while for the other methods it receives the value of the criterion.
    // The argument u is the upper limit of the search for rho.
    Integer choose(Xel_SmoothParamMethod method, double u, Integer maxcal = 100, double tol = 1e-9)
    {
        g10acc(method, 12, x.data(), y.data(), wt.empty() ? nullptr : wt.data(), yhat.data(), c.data(), &rss, &df,
               res.data(), h.data(), &crit, &rho, u, tol, maxcal, &fail);
        return fail.code;
    }
};

struct Medians {
    Vector smooth, rough;
    ErrorRecord fail;

    // The constructor runs the smoother at once, so a test can build a temporary and read one
    // member. The members are declared before fail and sized from y, so they are ready when the
    // body uses them.
    Medians(Xel_SmootherKind kind, const Vector& y) : smooth(y.size()), rough(y.size())
    {
        g10cac(kind, Integer(y.size()), y.data(), smooth.data(), rough.data(), &fail);
    }
};

}  // namespace

TEST(SmoothingSpline, IsTheMinimumOfItsDefinition)
{
    for (const bool weighted : {true, false}) {
        Spline s;
        if (!weighted) s.wt.clear();
        const double rho = 3.0;
        ASSERT_EQ(s.fit(Xel_SmoothFitFull, rho), XE_NOERROR) << s.fail.message;

        double inverse_weights = 0.0;
        for (int i = 0; i < 12; ++i) inverse_weights += weighted ? 1.0 / weights[i] : 1.0;
        // Turns the scale-free rho into the multiplier of the curvature integral: the cube of the
        // mean gap, divided by twice the mean inverse weight. With weights the inverses add up to
        // 10.333, so rho = 3 gives 3 * 1.2983 * 12 / 20.667 = 2.2615; without them it gives
        // 1.9474.
        const double lambda = rho * std::pow(12.0 / 11.0, 3) * 12.0 / (2.0 * inverse_weights);
        // Each column is 11 long because 12 points bound 11 pieces, so the quadratic column begins
        // right behind the linear one. Here b[11] would already be c[0].
        const double *const b = s.c.data(), *const c = b + 11, *const d = c + 11;
        double rss = 0.0, leverages = 0.0;
        for (int i = 0; i < 12; ++i) {
            const double w = weighted ? weights[i] : 1.0, residual = heights[i] - s.yhat[i];
            // The third derivative jumps by w (y - g) / lambda.
            const double jump = 6.0 * ((i < 11 ? d[i] : 0.0) - (i > 0 ? d[i - 1] : 0.0));
            // This is the condition for a minimum of the weighted squares plus lambda times the
            // integral of the squared second derivative. Outside the data the spline is straight,
            // so the cubic coefficient counts as 0 before the first point and after the last.
            EXPECT_NEAR(lambda * jump, w * residual, 1e-12) << i;
            EXPECT_NEAR(s.res[i], std::sqrt(w) * residual, 1e-13) << i;
            rss += w * residual * residual;
            leverages += s.h[i];
            // Joints exist only at inner points: the first has no piece before it and the last no
            // coefficients of its own.
            if (i == 0 || i == 11) continue;
            const double t = places[i] - places[i - 1];
            // Piece i - 1, taken at its right end, must give the value, slope and half second
            // derivative with which piece i starts. The quadratic coefficient is half the second
            // derivative, hence 3 * t * d and not 6 * t * d.
            EXPECT_NEAR(s.yhat[i - 1] + t * (b[i - 1] + t * (c[i - 1] + t * d[i - 1])), s.yhat[i], 1e-12) << i;
            EXPECT_NEAR(b[i - 1] + t * (2.0 * c[i - 1] + 3.0 * t * d[i - 1]), b[i], 1e-12) << i;
            EXPECT_NEAR(c[i - 1] + 3.0 * t * d[i - 1], c[i], 1e-12) << i;
        }
        EXPECT_NEAR(c[0], 0.0, 1e-15);
        EXPECT_NEAR(s.rss, rss, 1e-11);
        // df counts what is left for the residuals, the number of points less the sum of the
        // leverages. It is 0 for interpolation and 10 for a straight line through 12 points.
        EXPECT_NEAR(s.df, 12.0 - leverages, 1e-12);

        // Leverages say how far a fitted value follows its observation.
        for (const int i : {0, 1, 5, 11}) {
            // The fitted values are linear in y for a fixed rho, so raising one observation by
            // exactly 1 moves its own fitted value by its leverage, with no need for a small step.
            Spline moved = s;
            moved.y[i] += 1.0;
            moved.fit(Xel_SmoothFitPartial, rho);
            EXPECT_NEAR(moved.yhat[i] - s.yhat[i], s.h[i], 1e-12) << i;
        }
    }
}

TEST(SmoothingSpline, EndsOfItsRangeAndFurtherFits)
{
    Spline s;
    // With rho = 0 roughness costs nothing and the spline passes through the points. The
    // comparisons are exact, so this case must not pick up rounding errors.
    s.fit(Xel_SmoothFitFull, 0.0);
    EXPECT_EQ(s.yhat, heights);
    EXPECT_EQ(s.df, 0.0);
    Spline fresh;
    fresh.fit(Xel_SmoothFitPartial, 7.0);
    // The work array still holds what the fit with rho = 0 left. Reusing it with another rho must
    // give the same bits as a partial fit on fresh arrays.
    s.fit(Xel_SmoothFitQuick, 7.0);  // also after a full fit
    EXPECT_EQ(s.yhat, fresh.yhat);
    EXPECT_EQ(s.h, fresh.h);
    EXPECT_EQ(s.rss, fresh.rss);
    Spline wider, again;
    for (double& place : wider.x) place *= 3.0;
    wider.fit(Xel_SmoothFitPartial, 7.0);
    again.x = wider.x;
    // The work array is still all zeros here, and the places differ from the default ones. A quick
    // fit must notice that nothing was prepared and do the preparation itself.
    again.fit(Xel_SmoothFitQuick, 7.0);  // without any before
    EXPECT_EQ(again.yhat, wider.yhat);

    // So large a rho forces the weighted least squares line, which uses up 2 of the 12 degrees of
    // freedom. All slopes then agree, and the weighted residuals are orthogonal to the constant
    // and to x.
    ASSERT_EQ(s.fit(Xel_SmoothFitFull, 1e20), XE_NOERROR);
    EXPECT_NEAR(s.df, 10.0, 1e-9);
    double sum = 0.0, moment = 0.0;
    for (int i = 0; i < 12; ++i) {
        // res already contains one factor of the root of the weight, so a second one makes it
        // weight times residual, the quantity that adds up to 0.
        sum += std::sqrt(weights[i]) * s.res[i];
        moment += std::sqrt(weights[i]) * s.res[i] * places[i];
        if (i < 11) {
            EXPECT_NEAR(s.c[i], s.c[0], 1e-9);
        }
    }
    EXPECT_NEAR(sum, 0.0, 1e-9);
    EXPECT_NEAR(moment, 0.0, 1e-8);

    s.x[4] = s.x[3];
    EXPECT_EQ(s.fit(Xel_SmoothFitFull, 1.0), XE_NOT_STRICTLY_INCREASING);
}

TEST(SmoothingSpline, ManyPointsAndNearTies)
{
    // So many points are nearly a continuum, where the smooth parts are the vibrations of a free beam.
    const Integer n = 10000;
    Vector x(n), y(n), yhat(n), c(3 * n), res(n), h(n), work(9 * n + 13);
    for (Integer i = 0; i < n; ++i) y[i] = std::sin(x[i] = i / 1000.0);
    // The sum starts at 2 because a straight line has no curvature: its two degrees of freedom are
    // never shrunk, whatever rho is.
    double rss, df, freedom = 2.0;
    ErrorRecord fail;
    const double rho = 1e14;
    g10abc(Xel_SmoothFitFull, n, x.data(), y.data(), nullptr, rho, yhat.data(), c.data(), &rss, &df, res.data(),
           h.data(), work.data(), &fail);
    ASSERT_EQ(fail.code, XE_NOERROR);
    const double pi = std::acos(-1.0);
    // Each vibration with root b keeps 1 / (1 + rho * (b / n)^4 / 2) of itself; the spacing of x
    // cancels out. Here rho / n^4 is 0.01, so the first one keeps about 1 / (1 + 2.50) = 0.29. It
    // needs its own root, as 1.5 pi = 4.712 is too rough, while for later ones (k + 0.5) pi is
    // close enough. Terms from k = 100 on add less than 1e-6, far below the tolerance.
    freedom += 1.0 / (1.0 + rho * std::pow(4.730040744862704 / n, 4) / 2.0);
    for (int k = 2; k < 100; ++k) freedom += 1.0 / (1.0 + rho * std::pow((k + 0.5) * pi / n, 4) / 2.0);
    EXPECT_NEAR(n - df, freedom, 1e-4);

    // Two points that nearly coincide count as one of twice the weight.
    Spline merged, apart;
    merged.wt.assign(12, 1.0);
    merged.wt[5] = 2.0;
    apart.x.insert(apart.x.begin() + 6, apart.x[5] + 1e-12);
    // The twin observation is 3 higher, so the pair averages 1.5 above the original, which is what
    // the merged point gets below.
    apart.y.insert(apart.y.begin() + 6, apart.y[5] + 3.0);
    merged.y[5] += 1.5;
    for (Vector* const array : {&apart.yhat, &apart.res, &apart.h}) array->resize(13);
    apart.c.resize(36);
    apart.work.resize(9 * 13 + 13);
    merged.fit(Xel_SmoothFitFull, 3.0);
    // For 13 points the mean gap is 1 and the weights are all 1, so lambda is rho / 2. The merged
    // data have 11 gaps and inverse weights adding up to 11.5. Equating the two gives rho = 4.064
    // in place of 3.
    const double same = 3.0 * (12.0 / 11.5) * std::pow(12.0 / 11.0, 3);  // the same lambda
    g10abc(Xel_SmoothFitFull, 13, apart.x.data(), apart.y.data(), nullptr, same, apart.yhat.data(), apart.c.data(),
           &apart.rss, &apart.df, apart.res.data(), apart.h.data(), apart.work.data(), &apart.fail);
    // The index skips the twin at 6: point 5 is compared with 5, point 6 with 7.
    for (int i = 0; i < 12; ++i) EXPECT_NEAR(apart.yhat[i + (i > 5)], merged.yhat[i], 1e-10) << i;
    EXPECT_NEAR(apart.h[5] + apart.h[6], merged.h[5], 1e-10);
    // Piece 4 lies before the pair, so its slope has the same index in both arrays. Later pieces
    // are shifted by one.
    EXPECT_NEAR(apart.c[4], merged.c[4], 1e-10);
}

TEST(SmoothingSpline, ParameterChosenByTheData)
{
    const struct {
        Xel_SmoothParamMethod method;
        double rho, crit;
    } cases[] = {{Xel_SmoothParamGCV, 0.670653240438098, 2.09609615174914},
                 {Xel_SmoothParamCV, 0.479708162797773, 2.53912561143542},
                 {Xel_Smooth_Param_DF, 2.31986780262357, 5.0}};
    for (const auto& each : cases) {
        Spline s;
        // This is the target for the last case only; the first two overwrite it with their
        // minimum, as the check of crit shows.
        s.crit = 5.0;
        ASSERT_EQ(s.choose(each.method, 50.0), XE_NOERROR) << s.fail.message;
        EXPECT_NEAR(s.rho, each.rho, 1e-7) << each.method;
        EXPECT_NEAR(s.crit, each.crit, 1e-12) << each.method;
        Spline given;
        // The results must be those of an ordinary fit at the chosen rho, bit for bit, and not
        // those of the last trial of the search.
        given.fit(Xel_SmoothFitFull, s.rho);
        EXPECT_EQ(s.c, given.c);
        EXPECT_EQ(s.df, given.df);
    }

    Spline wave;  // whose criterion has another minimum near the straight line
    for (int i = 0; i < 12; ++i) wave.y[i] = std::sin(1.2 * i);
    EXPECT_EQ(wave.choose(Xel_SmoothParamGCV, 1728.0), XE_NOERROR);
    // A straight line would leave about 10 degrees of freedom for the errors, so this range shows
    // that the search found the curved solution.
    EXPECT_GT(wave.df, 3.0);
    EXPECT_LT(wave.df, 5.0);

    Spline line;  // whose criteria have another minimum where next to nothing is left for the errors
    for (int i = 0; i < 12; ++i) line.x[i] = i;
    line.y = {0.9, 1.3, 2.5, 4.3, 5.1, 5.2, 7.0, 7.4, 8.0, 10.4, 11.5, 11.8};
    line.wt.clear();
    for (const Xel_SmoothParamMethod method : {Xel_SmoothParamCV, Xel_SmoothParamGCV})
        EXPECT_EQ(line.choose(method, 1728.0, 100, 1e-3), XE_G10AC_CG_RHO);

    Spline s;
    // Four evaluations are too few to reach the tolerance. In the next call the limit 0.3 lies
    // below the minimum near 0.67, so the search ends at its limit and says so.
    EXPECT_EQ(s.choose(Xel_SmoothParamGCV, 50.0, 4), XE_G10AC_ACC);
    EXPECT_EQ(s.choose(Xel_SmoothParamGCV, 0.3), XE_G10AC_CG_RHO);
    // The target counts the degrees of freedom of the fit, 12 less df. Thus 12 means
    // interpolation, while 2 is a straight line, reached only as rho grows without bound and
    // therefore refused. For 2.01 a rho exists, but beyond the limit of 5.
    s.crit = 12.0;
    EXPECT_EQ(s.choose(Xel_Smooth_Param_DF, 50.0), XE_NOERROR);
    EXPECT_EQ(s.yhat, heights);
    s.crit = 2.01;
    EXPECT_EQ(s.choose(Xel_Smooth_Param_DF, 5.0), XE_G10AC_DF_RHO);
    s.crit = 2.0;
    EXPECT_EQ(s.choose(Xel_Smooth_Param_DF, 5.0), XE_REAL);
    s.crit = 5.0;
    EXPECT_EQ(s.choose(Xel_Smooth_Param_DF, HUGE_VAL), XE_REAL);
}

TEST(SmoothingSpline, CriteriaAreNotMisledNearInterpolation)
{
    // Noise for which they are lowest where next to nothing is left for the errors. The other valley is shallow in the
    // second case, and that of a straight line in the last two.
    struct Case {
        Xel_SmoothParamMethod method;
        double noise, height;
    };
    for (const Case& c : {Case{Xel_SmoothParamGCV, 0.05, 1.0},
                          {Xel_SmoothParamGCV, 0.5, 1.0},
                          {Xel_SmoothParamCV, 0.05, 1.0},
                          {Xel_SmoothParamGCV, 0.039, 0.0},
                          {Xel_SmoothParamCV, 0.222, 0.0}}) {
        constexpr Integer n = 25;
        double x[n], y[n], curve[n], yhat[n], cubics[3 * n], res[n], h[n], rss, df, crit, rho, distance = 0.0;
        for (Integer i = 0; i < n; ++i) {
            x[i] = i;
            // The noise is repeatable: fmod gives fractions in [0, 1), so each of the three terms
            // lies within 0.15 of 0. With height 0 the true curve is the zero line.
            y[i] = curve[i] = c.height * std::sin(6.0 * i / n);
            for (int k = 1; k <= 3; ++k)
                y[i] += 0.3 * (std::fmod((0.618034 * k + c.noise) * (i + 1) * (i + 5), 1.0) - 0.5);
        }
        ErrorRecord fail;
        g10acc(c.method, n, x, y, nullptr, yhat, cubics, &rss, &df, res, h, &crit, &rho, n * n * n, 1e-3, 100, &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        // Near interpolation df would be close to 0, so this bound tells the valleys apart. The
        // distance below is measured to the curve without noise, not to the observations.
        EXPECT_GT(df, 15.0);
        for (Integer i = 0; i < n; ++i) distance += (yhat[i] - curve[i]) * (yhat[i] - curve[i]) / n;
        EXPECT_LT(std::sqrt(distance), 0.1);
    }
}

TEST(SmoothingSpline, WaveAtFewPointsIsNoStraightLine)
{
    constexpr Integer n = 15;
    double x[n], y[n], yhat[n], cubics[3 * n], res[n], h[n], rss, df, crit, rho;
    for (Integer i = 0; i < n; ++i) {
        x[i] = i;
        y[i] = std::sin(0.4 * std::acos(-1.0) * i + 0.5) + 0.4 * (std::fmod(0.628034 * (i + 1) * (i + 5), 1.0) - 0.5);
    }
    ErrorRecord fail;
    g10acc(Xel_SmoothParamCV, n, x, y, nullptr, yhat, cubics, &rss, &df, res, h, &crit, &rho, n * n * n, 1e-3, 100,
           &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    // The sine has a period of 5 points and a mean square near 0.5, which a straight line would
    // leave almost entirely in the residuals. The noise alone has a mean square of about 0.4 * 0.4
    // / 12 = 0.013.
    EXPECT_LT(rss / n, 0.04);
}

TEST(SmoothingSpline, CurveOverSizesThatGrowByFactors)
{
    constexpr Integer n = 20;
    double x[n], y[n], yhat[n], cubics[3 * n], res[n], h[n], rss, df, crit, rho;
    for (Integer i = 0; i < n; ++i) {
        // The gaps grow from 0.3 to about 34, while y is a sine of the index. One rho must suit
        // both the dense and the sparse end; the noise stays within 0.02.
        x[i] = std::pow(1.3, i);
        y[i] = std::sin(0.4 * i) + 0.04 * (std::fmod(0.618034 * (i + 1) * (i + 5), 1.0) - 0.5);
    }
    ErrorRecord fail;
    g10acc(Xel_SmoothParamGCV, n, x, y, nullptr, yhat, cubics, &rss, &df, res, h, &crit, &rho, n * n * n, 1e-3, 100,
           &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    for (Integer i = 0; i < n; ++i) EXPECT_NEAR(yhat[i], std::sin(0.4 * i), 0.03) << i;
}

TEST(SmoothingSpline, WorkersGiveTheSameResults)
{
    Spline s, worker;
    ASSERT_EQ(s.choose(Xel_SmoothParamGCV, 50.0), XE_NOERROR);
    // Three columns of 14, though only 11 rows are used, to test a leading dimension larger than
    // needed.
    Vector c(42);
    Integer ifail = 1;
    Integer maxcal = 100;
    g10acf_f("g", "W", 12, places.data(), heights.data(), weights.data(), worker.yhat.data(), c.data(), 14, &worker.rss,
             &worker.df, worker.res.data(), worker.h.data(), &worker.crit, &worker.rho, 50.0, 1e-9, &maxcal, nullptr,
             &ifail, 1, 1);
    ASSERT_EQ(ifail, 0);
    // maxcal is the limit on entry and the number of evaluations used on return.
    EXPECT_GT(maxcal, 3);
    EXPECT_LT(maxcal, 100);
    EXPECT_EQ(worker.crit, s.crit);
    // Row 10 of the third column: 2 * 14 + 10 here, 2 * 11 + 10 = 32 in the packed array.
    EXPECT_EQ(c[2 * 14 + 10], s.c[32]);
    ifail = 1;
    g10abf_f("F", "w", 12, places.data(), heights.data(), weights.data(), s.rho, worker.yhat.data(), c.data(), 11,
             &worker.rss, &worker.df, worker.res.data(), worker.h.data(), worker.work.data(), &ifail, 1, 1);
    ASSERT_EQ(ifail, 0);
    EXPECT_EQ(worker.yhat, s.yhat);
    EXPECT_EQ(Vector(c.begin(), c.begin() + 33), s.c);

    const Vector ties = {2, 1, 2}, y = {1, 5, 3}, none(3);
    Integer nu, order[3];
    g10zaf_f("U", 3, ties.data(), y.data(), nullptr, &nu, c.data(), c.data() + 3, c.data() + 6, &s.rss, order, &ifail,
             1);
    EXPECT_EQ(nu, 2);
    // The output starts at c + 3 for the means, so c[4] is the mean of the second distinct x, (1 +
    // 3) / 2 = 2.
    EXPECT_EQ(c[4], 2.0);
    ifail = 1;
    g10zaf_f("W", 3, ties.data(), y.data(), none.data(), &nu, c.data(), c.data(), c.data(), &s.rss, order, &ifail, 1);
    EXPECT_EQ(ifail, 2);
}

TEST(SmoothingSpline, TiesMerged)
{
    const Vector x = {3, 1, 2, 3, 1, 3}, y = {1, 5, 9, 4, 6, 10}, w = {1, 2, 1, 2, 0, 3};
    Vector xu(6), yu(6), wu(6);
    Integer nu;
    double rss;
    ErrorRecord fail;
    g10zac(6, x.data(), y.data(), nullptr, &nu, xu.data(), yu.data(), wu.data(), &rss, &fail);
    ASSERT_EQ(nu, 3);
    // The results are sorted by x: 5 and 6 average 5.5 at x = 1, 9 stands alone at 2, and 1, 4 and
    // 10 average 5 at 3. The squares about these means are 0.5 and 16 + 1 + 25 = 42.
    EXPECT_EQ(Vector(yu.begin(), yu.begin() + 3), (Vector{5.5, 9.0, 5.0}));
    EXPECT_EQ(Vector(wu.begin(), wu.begin() + 3), (Vector{2.0, 1.0, 3.0}));
    EXPECT_NEAR(rss, 0.5 + 42.0, 1e-13);
    Vector high = y;
    for (double& value : high) value += 0x1p52;  // where all numbers are whole
    // The mean of the first group now ends in .5, which no double of this size can hold. The sum
    // of squares must therefore not be formed from the rounded mean.
    g10zac(6, x.data(), high.data(), nullptr, &nu, xu.data(), yu.data(), wu.data(), &rss, &fail);
    EXPECT_NEAR(rss, 0.5 + 42.0, 1e-13);
    g10zac(6, x.data(), y.data(), w.data(), &nu, xu.data(), yu.data(), wu.data(), &rss, &fail);
    ASSERT_EQ(nu, 3);
    EXPECT_EQ(yu[0], 5.0);
    // (1 * 1 + 2 * 4 + 3 * 10) / 6 = 6.5. At x = 1 the weight 0 drops the 6, so the mean there is
    // 5 and adds nothing to the squares.
    EXPECT_NEAR(yu[2], 6.5, 1e-14);
    EXPECT_EQ(wu[2], 6.0);
    EXPECT_NEAR(rss, 5.5 * 5.5 + 2.0 * 2.5 * 2.5 + 3.0 * 3.5 * 3.5, 1e-12);
    // What only rounding errors tell apart is one x; small distances beside a far x are none of these.
    const double sums[] = {1, 0.8 - 0.5, 0.3, 0, 1 - 0.9 - 0.1, 0.6}, apart[] = {1, 1 + 1e-9, 1 + 2e-9, 2, 3, 1e6};
    g10zac(6, sums, y.data(), nullptr, &nu, xu.data(), yu.data(), wu.data(), &rss, &fail);
    ASSERT_EQ(nu, 4);
    // Each group keeps its smallest x: the first sum falls just below 0, and 0.8 - 0.5 just above
    // 0.3.
    EXPECT_EQ(Vector(xu.begin(), xu.begin() + 4), (Vector{1 - 0.9 - 0.1, 0.3, 0.6, 1}));
    EXPECT_EQ(Vector(yu.begin(), yu.begin() + 4), (Vector{5, 7, 10, 1}));
    g10zac(6, apart, y.data(), nullptr, &nu, xu.data(), yu.data(), wu.data(), &rss, &fail);
    EXPECT_EQ(nu, 6);
    const Vector none(6);
    g10zac(6, x.data(), y.data(), none.data(), &nu, xu.data(), yu.data(), wu.data(), &rss, &fail);
    EXPECT_EQ(fail.code, XE_ARRAY_CONS);
}

TEST(KernelDensity, IsASumOfNormalCurves)
{
    const Vector x = {-1.0, 0.25, 0.5, 3.0};
    const double window = 0.8, pi = std::acos(-1.0);
    for (const Integer ns : {512, 405}) {
        Vector smooth(ns), t(ns);
        ErrorRecord fail;
        // The interval of 16 is cut into ns bins and t holds their midpoints, so the first is 8 /
        // ns from the lower end. The window is not the standard deviation but the root of 2 times
        // it, as the expected curve shows.
        g10bac(4, x.data(), window, -7.0, 9.0, ns, smooth.data(), t.data(), &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        double total = 0.0;
        for (Integer k = 0; k < ns; ++k) {
            double expected = 0.0;
            for (const double each : x)
                expected += std::exp(-std::pow((t[k] - each) / window, 2)) / (window * std::sqrt(pi) * 4.0);
            EXPECT_NEAR(smooth[k], expected, 3e-4) << t[k];  // for the sharing among bins
            total += smooth[k] * 16.0 / ns;
        }
        EXPECT_NEAR(total, 1.0, 1e-12);
        EXPECT_NEAR(t[0], -7.0 + 8.0 / ns, 1e-14);
    }
    Vector smooth(46), t(46);
    ErrorRecord fail;
    // The smallest observation sits on the lower limit. An observation inside the interval but
    // nearer than three windows to an end is reported.
    g10bac(4, x.data(), window, -1.0, 9.0, 45, smooth.data(), t.data(), &fail);
    EXPECT_EQ(fail.code, XE_G10BA_INTERVAL);
    g10bac(4, x.data(), 1e-12, -7.0, 9.0, 45, smooth.data(), t.data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    const double from_0[] = {0, 0.2, 0.7};  // 3 * 0.1 is more than 0.3
    g10bac(3, from_0, 0.1, -0.3, 1.0, 45, smooth.data(), t.data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    // 46 = 2 * 23 has too large a prime factor for the transform, whereas 45, 405 and 512 have
    // none above 5.
    g10bac(4, x.data(), window, -7.0, 9.0, 46, smooth.data(), t.data(), &fail);
    EXPECT_EQ(fail.code, XE_C06_FACTORS);
    g10bac(4, x.data(), window, -7.0, HUGE_VAL, 45, smooth.data(), t.data(), &fail);
    EXPECT_EQ(fail.code, XE_REAL);

    // Whatever lies outside is left out.
    Vector finite(45);
    const double far[] = {0.5, 1.0, 1e9, -1e9}, farther[] = {0.5, 1.0, HUGE_VAL, -HUGE_VAL}, none[] = {0.5, NAN};
    g10bac(4, far, window, -7.0, 9.0, 45, finite.data(), t.data(), &fail);
    smooth.resize(45);
    g10bac(4, farther, window, -7.0, 9.0, 45, smooth.data(), t.data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_EQ(smooth, finite);
    // NaN lies neither inside nor outside, so it is refused, unlike the infinite values above.
    g10bac(2, none, window, -7.0, 9.0, 45, smooth.data(), t.data(), &fail);
    EXPECT_EQ(fail.code, XE_REAL_ARRAY_CONS);
}

TEST(KernelDensity, EndsBelongToTheInterval)
{
    const double dry = 0.3 - 0.1 - 0.2;  // 0 but for rounding errors
    // The second sample is the first in another order with two zeros replaced by dry, which is
    // slightly negative and must still count as lying on the end. The third is the first mirrored,
    // 20 - x.
    const Vector samples[] = {{0, 0, 0, 0, 0, 5, 8, 10, 12, 15},
                              {12, 0, 8, dry, 15, dry, 0, 5, 0, 10},
                              {20, 20, 20, 20, 20, 15, 12, 10, 8, 5}};
    Vector smooth(400), t(400);
    ErrorRecord fail;
    for (const Vector& x : samples) {
        g10bac(10, x.data(), 1.0, 0.0, 20.0, 400, smooth.data(), t.data(), &fail);
        EXPECT_EQ(fail.code, XE_G10BA_INTERVAL);
        // Half of the ten observations lie on one end, so the density there is 5 / 10 divided by
        // the root of pi, about 0.282. The curve wraps around, which is why the last bin has the
        // same height.
        EXPECT_NEAR(smooth[0], 0.5 / std::sqrt(std::acos(-1.0)), 1e-3);
        EXPECT_NEAR(smooth[399], smooth[0], 1e-12);
    }
    const double outside_first[] = {-1, 10};  // and so not too near to an end
    g10bac(2, outside_first, 1.0, 0.0, 20.0, 400, smooth.data(), t.data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
}

TEST(KernelDensity, OtherWindowsForATransformedSample)
{
    const Vector x = {-1.0, 0.25, 0.5, 3.0};
    Vector expected(64), smooth(64), t(64), work(64);
    ErrorRecord fail;
    Integer ifail = 1;
    g10baf_f(4, x.data(), 0.8, -7.0, 9.0, 64, smooth.data(), t.data(), FALSE, work.data(), &ifail);
    ASSERT_EQ(ifail, 0);
    ifail = 1;
    // TRUE reuses the transformed sample that the first call left in work, so only the window may
    // differ. The changed upper limit further down no longer fits it and is refused.
    g10baf_f(4, x.data(), 1.2, -7.0, 9.0, 64, smooth.data(), t.data(), TRUE, work.data(), &ifail);
    ASSERT_EQ(ifail, 0);
    g10bac(4, x.data(), 1.2, -7.0, 9.0, 64, expected.data(), t.data(), &fail);
    EXPECT_EQ(smooth, expected);
    ifail = 1;
    g10baf_f(4, x.data(), 1.2, -7.0, 9.5, 64, smooth.data(), t.data(), TRUE, work.data(), &ifail);
    EXPECT_EQ(ifail, 2);
}

TEST(RunningMedians, RemoveSpikesAndKeepWhatIsSmooth)
{
    for (const Xel_SmootherKind kind : {Xel_4253H, Xel_3RSSH}) {
        // Spikes on the two values at either end are left out, since there the end rule takes
        // part.
        for (int at = 2; at < 8; ++at) {
            Vector spike(10, 2.0);
            spike[at] = 1e6;
            const Medians without(kind, spike);
            EXPECT_EQ(without.smooth, Vector(10, 2.0)) << kind << ' ' << at;
            EXPECT_EQ(without.rough[at], 1e6 - 2.0) << kind << ' ' << at;
        }
        Vector line;
        for (int i = 0; i < 10; ++i) line.push_back(3.0 * i);
        const Medians same(kind, line);
        EXPECT_EQ(same.smooth, line);
        EXPECT_EQ(same.rough, Vector(10, 0.0));
        line[8] = NAN;
        EXPECT_EQ(Medians(kind, line).fail.code, XE_REAL_ARRAY_CONS) << kind;
    }
    EXPECT_EQ(Medians(Xel_4253H, Vector(6)).fail.code, XE_INT_ARG_LE);
    // Plateaus of what the first round leaves, up to rounding errors.
    for (const double smooth : Medians(Xel_4253H, {0.3, 0.3, 0.1, 0.1, 0.2, 0.3, 0.2}).smooth)
        EXPECT_NEAR(smooth, 0.2, 1e-14);
}

namespace {

// For 3, 5 and 4: the smaller of the first two is 3, the larger is 5, cut down to 4 by the third,
// and the larger of 3 and 4 is 4.
double median(double a, double b, double c) { return std::max(std::min(a, b), std::min(std::max(a, b), c)); }

// One round of medians of 3 until nothing changes, plateaus split, and weighted means, word for word.
Vector smooth_slowly(Vector y)
{
    const int n = int(y.size());
    const auto settle = [&] {
        // The empty start differs from y, so at least one pass is made. Every pass reads only the
        // previous one; updating in place would give another root.
        for (Vector before; before != y;) {
            before = y;
            for (int i = 1; i < n - 1; ++i) y[i] = median(before[i - 1], before[i], before[i + 1]);
        }
        // The end is compared with the line through its two settled neighbours, extended two steps
        // beyond the nearer one. With y[1] = 4 and y[2] = 6 that is 0, so an end of 9 becomes 4.
        // This must follow the loop, which leaves the ends alone.
        y[0] = median(3.0 * y[1] - 2.0 * y[2], y[0], y[1]);
        y[n - 1] = median(3.0 * y[n - 2] - 2.0 * y[n - 3], y[n - 1], y[n - 2]);
    };
    const auto split = [&] {
        const Vector old = y;
        for (int i = 0; i < n - 1; ++i) {
            // At either end the missing neighbour is replaced by the one on the other side, so a
            // pair there counts as a peak or valley whenever the third value differs.
            const double left = i > 0 ? old[i - 1] : old[2], right = i < n - 2 ? old[i + 2] : old[n - 3];
            if (old[i] != old[i + 1] || (old[i] - left) * (right - old[i]) >= 0.0) continue;
            // Each half of the pair is treated as the end of its side, which needs two values
            // beyond it. For 1 2 5 5 2 1 both fives become the median of 4, 5 and 2, which is 4.
            // Reading from old keeps one split from affecting the next.
            if (i > 1) y[i] = median(3.0 * old[i - 1] - 2.0 * old[i - 2], old[i], old[i - 1]);
            if (i < n - 3) y[i + 1] = median(3.0 * old[i + 2] - 2.0 * old[i + 3], old[i], old[i + 2]);
        }
        return y != old;
    };
    settle();
    // At most two splits are made, and the second only if the first changed something. There is no
    // third even if the second did.
    if (split()) {
        settle();
        if (split()) settle();
    }
    const Vector old = y;
    for (int i = 1; i < n - 1; ++i) y[i] = (old[i - 1] + 2.0 * old[i] + old[i + 1]) / 4.0;
    return y;
}

}  // namespace

TEST(RunningMedians, RootIsThatOfRepeatedPasses)
{
    // Whole numbers, so that plateaus occur and sums are exact; the last ones alternate for long.
    for (int trial = 0; trial < 400; ++trial) {
        const int n = 7 + trial % 40;
        Vector y;
        for (int i = 0; i < n; ++i) {
            const double noise = std::floor(50.0 * (1.0 + std::sin(trial + 1.7 * i * i)) / (1 + trial % 7));
            // The factor 4096 lets both rounds divide by 4 and stay whole. Dividing the noise by
            // up to 7 before rounding down narrows its range and makes equal neighbours more
            // frequent.
            y.push_back(4096.0 * (trial < 200 ? noise : (i % 2 == 0 ? 100.0 : -100.0) + noise));
        }
        Vector smooth = smooth_slowly(y), rough = y;
        for (int i = 0; i < n; ++i) rough[i] -= smooth[i];
        // The second round smooths what the first left over and adds it back. Xel_4253H is held to
        // this procedure, and Xel_3RSSH in the next test to medians of 4, 2, 5 and 3.
        const Vector again = smooth_slowly(rough);
        for (int i = 0; i < n; ++i) smooth[i] += again[i];
        ASSERT_EQ(Medians(Xel_4253H, y).smooth, smooth) << trial;
    }
    // Plain passes settle one value from each end at a time, so this would take about 150000
    // passes over 300000 values. It therefore goes to the library alone and not to smooth_slowly.
    Vector long_one(300000);
    for (std::size_t i = 0; i < long_one.size(); ++i) long_one[i] = i % 2 == 0 ? 1.0 : -1.0;
    const Medians halves(Xel_4253H, long_one);  // each half goes with its end
    EXPECT_EQ(halves.smooth[1000], 1.0);
    EXPECT_EQ(halves.smooth[299000], -1.0);
}

TEST(RunningMedians, StepsMakeUpTheSmoothers)
{
    Vector y;
    for (int i = 0; i < 40; ++i) y.push_back(std::floor(9.0 * std::sin(1.7 * i * i)));
    const auto n = Integer(y.size());
    // Takes the values by copy and applies the steps from left to right, so y stays untouched for
    // the other side of a comparison.
    const auto after = [&](Vector values, auto... steps) {
        (steps(values.data()), ...);
        return values;
    };
    Boolean changed = FALSE;
    const auto settle = [&](double v[]) { g10cas(v, n); };
    const auto split = [&](double v[]) { g10caq(v, n, &changed); };
    // Depends on the flag that split has left in changed, so it must directly follow split. The
    // flag is cleared before the second split so that it speaks for that one alone.
    const auto settle_again = [&](double v[]) {
        if (!changed) return;
        settle(v);
        changed = FALSE;
        split(v);
        if (changed) settle(v);
    };
    const auto weigh = [&](double v[]) { g10cat(v, n); };
    const auto ends = [&](double v[]) { g10car(v, n); };
    EXPECT_EQ(after(y, settle, split, settle_again, weigh), after(y, [&](double v[]) { g10cay(v, n); }));

    const auto until_nothing_changes = [&](double v[]) {
        do {
            changed = FALSE;
            g10caw(v, n, &changed);
        } while (changed);
    };
    EXPECT_EQ(after(y, until_nothing_changes, ends), after(y, settle));

    double last;
    // The medians of 4 hand over the last value through last, and the medians of 2 need it to
    // restore the length. So by_four must run before by_two.
    const auto by_four = [&](double v[]) { g10cav(v, n, &last, nullptr); };
    const auto by_two = [&](double v[]) { g10cax(v, n, last); };
    const auto by_five = [&](double v[]) { g10cau(v, n, nullptr); };
    const auto by_three = [&](double v[]) { g10caw(v, n, &changed); };
    const Vector smooth = after(y, by_four, by_two, by_five, by_three, ends, weigh);
    EXPECT_EQ(last, y.back());
    Vector rough = y;
    for (int i = 0; i < n; ++i) rough[i] -= smooth[i];
    // g10caz does in one call the round that was put together from single steps above.
    const Vector again = after(rough, [&](double v[]) { g10caz(v, n); });
    const Medians whole(Xel_3RSSH, y);
    for (int i = 0; i < n; ++i) EXPECT_EQ(smooth[i] + again[i], whole.smooth[i]) << i;

    for (const int span : {2, 3, 4, 5}) {
        const Vector found = after(y, [&](double v[]) { g10cao(v, n, span, nullptr, nullptr); });
        Vector expected = y;
        for (int i = 0; i + span <= n; ++i) {
            Vector window(y.begin() + i, y.begin() + i + span);
            std::sort(window.begin(), window.end());
            // For an odd span both indices name the middle value; for 4 they are 1 and 2, whose
            // mean is taken. Places without a full window keep their old value, for span 4 the
            // first two and the last.
            expected[i + span / 2] = 0.5 * (window[(span - 1) / 2] + window[span / 2]);
        }
        EXPECT_EQ(found, expected) << span;
    }

    double middle;
    changed = FALSE;
    // The flag tells whether the median differs from the second argument: 3 is already the median
    // of 3, 3 and 1, while 5 gives way to 4 in the next call.
    g10cap(3.0, 3.0, 1.0, &middle, &changed);
    EXPECT_FALSE(changed);
    g10cap(3.0, 5.0, 4.0, &middle, &changed);
    EXPECT_TRUE(changed);
    EXPECT_EQ(middle, 4.0);
}
