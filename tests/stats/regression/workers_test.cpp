// The workers that only translate arguments, beside functions that do the same.
#include <gtest/gtest.h>

#include "support/twins.hpp"
#include "xel/internal/g02.h"

using namespace xel::test;

namespace {

using Vector = std::vector<double>;
using Integers = std::vector<Integer>;

// Compares what pairs of routines leave in their output arguments when they do the same work
// through different argument lists, and checks some of them against numbers worked out by hand.
// left_by runs a routine and gathers its results for the comparison. The constants here fill the
// places of output arguments in several tests, and flag stands where a routine takes its error
// indicator.
const Out one(1), three(3), six(6);
const Out<Integer> flag(Integers{1});

}  // namespace

TEST(RegressionWorkers, HandlePackedTriangles)
{
    const Vector a = {2.0, 1.0, 4.0, 3.0, 7.0, 5.0};
    for (const Integer k : {0, 1}) {
        const TriangleOption triangle = k == 0 ? UpperTriangle : LowerTriangle;
        const DiagonalOption diagonal = k == 0 ? NotUnitTriangular : UnitTriangular;
        // The pointer goes to one letter inside the literal, so the length 1 at the end must tell
        // where the option stops.
        EXPECT_EQ(left_by(g02aax_f, &"Ul"[k], 3, a, six, 1), left_by(g02aax, triangle, 3, a, six));
        EXPECT_EQ(left_by(g02aaz_f, &"Ul"[k], &"nU"[k], 3, Out(a), 1, 1),
                  left_by(g02aaz, triangle, diagonal, 3, Out(a)));
    }
    // A packed triangle with the diagonal 4, 16, 64 is scaled to correlations: 6 / (2 * 4) = 0.75,
    // 4 / (2 * 8) = 0.25 and -24 / (4 * 8) = -0.75. The final 0 expected is that of flag.
    const Out squares(Vector{4.0, 6.0, 16.0, 4.0, -24.0, 64.0});
    EXPECT_EQ(left_by(g02bwf_f, Integers{3}, squares, flag), numbers({1.0, 0.75, 1.0, 0.25, -0.75, 1.0, 0.0}));
}

TEST(RegressionWorkers, TakeARowOutOfATriangle)
{
    // R stands beside Q' y, which is 0.
    Vector q = {0.0, 4.0, 1.0, 2.0, 0.0, 0.0, 5.0, 3.0, 0.0, 0.0, 0.0, 6.0}, r = q, c(3), s(3);
    // doubled is the same row twice as large with gaps between its elements; the factor 0.5 and
    // the step 2 passed to g02dcz undo both.
    const double x[] = {1.0, -2.0, 3.0}, doubled[] = {2.0, 0.0, -4.0, 0.0, 6.0};
    double rss = 10.0, rho = 0.0;
    ErrorRecord fail;
    g02dcc(Xel_ObservDel, Xel_MeanZero, 3, Integers{1, 1, 1}.data(), q.data(), 4, 3, x, 1, 3, 1, 0.0, nullptr, &rss,
           &fail);
    // R begins one column to the right of Q' y, hence &r[1] with the same row length of 4.
    g02dcz(3, 0.5, doubled, 2, &r[1], 4, c.data(), s.data(), &rho);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_EQ(r, q);
    EXPECT_NEAR(c[0] * c[1] * c[2], rho, 1e-15);
}

TEST(RegressionWorkers, GoOnFromAModelShortOfRank)
{
    // A constant and both of two groups.
    const Vector x = {1, 0, 1, 0, 1, 0, 0, 1, 0, 1, 0, 1, 0, 1}, y = {3, 5, 4, 9, 7, 8, 6}, c = {0, 1, 2},
                 f = {1, 1, 0};
    Vector b(3), se(3), cov(6), res(7), h(7), q(7 * 4), p(15), work(24);
    Integer rank;
    Boolean svd;
    double rss, df;
    ErrorRecord fail;
    g02dac(Xel_MeanInclude, 7, x.data(), 2, 2, Integers{1, 1}.data(), 3, y.data(), nullptr, &rss, &df, b.data(),
           se.data(), cov.data(), res.data(), h.data(), q.data(), 4, &svd, &rank, p.data(), 1e-9, work.data(), &fail);
    // The two groups add up to the constant, so three parameters have rank 2, which the calls
    // below need.
    ASSERT_EQ(rank, 2);
    // One routine takes the scale 3 itself, the other the pair 12 and 4 with that quotient.
    EXPECT_EQ(left_by(g02dkz, 3, 1, p, 0, c, 1, Out(b), 3.0, three, six, flag),
              left_by(g02dkc, 3, 1, p, c, 1, Out(b), 12.0, 4.0, three, six, ErrorRecord()));
    // Leaves out the first 2 * 3 elements of p, as g02dnz takes the remaining 3 by 3 block alone
    // and g02dnc all of p.
    const Vector vectors(p.begin() + 6, p.end());
    const Out<Boolean> estimable(1);
    EXPECT_EQ(left_by(g02dnz, 3, 2, b, cov, vectors, 3, f, estimable, one, one, one, 1e-9, flag),
              left_by(g02dnc, 3, 2, b, cov, p, f, estimable, one, one, one, 1e-9, ErrorRecord()));
}

TEST(RegressionWorkers, ServeGeneralisedLinearModels)
{
    // The same triangle by rows and by columns; x and x_columns below are paired likewise, so
    // their row lengths in the calls differ.
    const Vector q = {4, 1, 2, 0, 5, 3, 0, 0, 6}, q_columns = {4, 0, 0, 1, 5, 0, 2, 3, 6};
    const Vector x = {1, 7, 2, 5, 4, 8, 3, 6}, x_columns = {1, 2, 4, 3, 7, 5, 8, 6}, dmu = {0.5, 2.0, 1.0, 3.0}, wk(20);
    const Integers both = {1, 1};
    for (const Boolean svd : {FALSE, TRUE}) {
        EXPECT_EQ(left_by(g02gbs_f, 3, 2, svd, q_columns, 3, six, wk), left_by(g02gbs, 3, 2, svd, q, 3, six, wk));
        EXPECT_EQ(left_by(g02gbt_f, "m", 4, 2, x_columns, 4, both, 3, q_columns, 3, svd, 2, dmu, Out(4), wk),
                  left_by(g02gbt, Xel_MeanInclude, 4, 2, x, 2, both, 3, q, 3, svd, 2, dmu, Out(4), wk));
    }

    const Vector means = {5, 20, 2}, trials = {25, 100, 4};
    // The results are 1 / sqrt(m (t - m) / t): 5 * 20 / 25 = 4 gives 0.5. In the next check they
    // are 1 / m, whatever the trials.
    EXPECT_EQ(left_by(g02gbw, 3, means, trials, three, nullptr, 3), numbers({0.5, 0.25, 1.0}));
    EXPECT_EQ(left_by(g02gdw, 3, means, trials, three, nullptr, 3), numbers({0.2, 0.05, 0.5}));

    // The start for 3 of 7, 0 of 3 and 7 of 15 successes, and back from its predictors.
    const Vector y = {3, 0, 7};
    Vector t = {7, 3, 15}, start(3), eta(3), again(3);
    Integer ok = 0;
    g02gbu(3, 'G', y.data(), t.data(), start.data(), eta.data(), nullptr, 3, &ok);
    EXPECT_EQ(ok, 1);
    // Each start is t (y + 0.5) / (t + 1), as in 7 * 3.5 / 8 = 3.0625, which keeps 0 of 3 away
    // from the end of the range.
    EXPECT_EQ(start, (Vector{3.0625, 0.375, 7.03125}));
    g02gby(3, 'G', eta.data(), again.data(), t.data(), nullptr, nullptr, 3, &ok);
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(again[i], start[i], 1e-14);
}

TEST(RegressionWorkers, KnowTheSlopesOfPsi)
{
    // With ipsi 1 the slope is 1 up to 1.5 and 0 beyond. With ipsi 2 it is 1 up to 1, 0 up to 2,
    // -1 / (6 - 2) = -0.25 up to 6 and 0 after that, on either side of 0.
    const struct {
        double t;
        Integer ipsi;
        double slope;
    } cases[] = {{9.0, 0, 1.0}, {-1.4, 1, 1.0},   {1.6, 1, 0.0}, {0.5, 2, 1.0},
                 {1.5, 2, 0.0}, {-4.0, 2, -0.25}, {7.0, 2, 0.0}};
    for (const auto& [t, ipsi, slope] : cases)
        EXPECT_EQ(g02hau(t, ipsi, 1.5, 1.0, 2.0, 6.0), slope) << ipsi << ' ' << t;
}
