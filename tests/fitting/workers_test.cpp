// The exported steps under the interpolants and fits.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "xel/internal/e01.h"
#include "xel/internal/e02.h"

namespace {

const double t[] = {0, 0, 0, 0, 0, 0, 0.5, 0.8, 2, 3, 3.5, 4, 4, 4, 4, 4, 4};  // for degree 5

TEST(KnotSearch, FindsTheSameIntervalFromEveryStart)
{
    const double knots[] = {-1, 0, 0.5, 2, 2, 3, 7, 8, 9, 11, 12, 13};
    constexpr Integer n = 12;
    for (const double x : {-2.0, -1.0, 0.2, 2.0, 2.5, 8.0, 12.9, 13.0, 14.0}) {
        const Integer expected = static_cast<Integer>(std::upper_bound(knots, knots + n, x) - knots);
        for (Integer start = 0; start <= n; ++start) {
            Integer l = start;
            e01dan(n, knots, x, &l);
            EXPECT_EQ(l, expected) << x << " from " << start;
            if (start == 0 || expected == 0 || expected == n) continue;
            e01dap(n, knots, x, &(l = start));
            EXPECT_EQ(l, expected) << x << " from " << start;
        }
    }
}

// Sums of (t(i+1) + ... + t(i+k)) / k times the B-splines are x itself, and the B-splines add up to 1.
TEST(BSplines, ReproduceLinesInEveryDegree)
{
    for (Integer k = 1; k <= 5; ++k) {
        const double* const knots = t + 5 - k;
        for (const double x : {0.0, 0.3, 0.5, 1.9, 3.2, 3.9}) {
            Integer l = 0;
            e01dan(12 + k - 5 + k, knots, x, &l);
            double h[6], b[6], sum = 0.0, line = 0.0;
            e02bev(knots, k, x, l, h);
            e01dav(k + 1, knots + l - k - 1, x, b);
            for (Integer i = 0; i <= k; ++i) {
                double mean = 0.0;
                for (Integer j = 1; j <= k; ++j) mean += knots[l - k - 1 + i + j] / k;
                EXPECT_NEAR(h[i], b[i], 1e-15);
                sum += h[i];
                line += mean * h[i];
            }
            EXPECT_NEAR(sum, 1.0, 1e-15);
            EXPECT_NEAR(line, x, 1e-14);
        }
    }
}

// A polynomial has no jump: the coefficients of 1 and of x give none.
TEST(BSplines, HaveJumpsThatCancelForPolynomials)
{
    for (Integer k = 1; k <= 5; ++k) {
        const double* const knots = t + 5 - k;
        const Integer n = 7 + 2 * k;
        std::vector<double> b(5 * (k + 2), NAN);
        e02bew(knots, n, k + 2, b.data());
        for (Integer row = 0; row < 5; ++row) {
            double constant = 0.0, line = 0.0;
            for (Integer j = 0; j < k + 2; ++j) {
                double mean = 0.0;
                for (Integer i = 1; i <= k; ++i) mean += knots[row + j + i] / k;
                constant += b[row * (k + 2) + j];
                line += mean * b[row * (k + 2) + j];
            }
            const double size = std::fabs(b[row * (k + 2)]);
            EXPECT_GT(size, 0.0);
            EXPECT_NEAR(constant, 0.0, 1e-12 * size);
            if (k > 1) {
                EXPECT_NEAR(line, 0.0, 1e-11 * size);
            }
        }
    }
}

TEST(SmoothingSteps, FindTheZeroOfARationalFunction)
{
    const auto f = [](double p) { return (6 - 2 * p) / (p + 5); };
    double p1 = 1, f1 = f(1), p3 = 8, f3 = f(8);
    EXPECT_NEAR(e02bex(&p1, &f1, 4, f(4), &p3, &f3), 3.0, 1e-14);
    EXPECT_EQ(p3, 4.0);
    p3 = -1, f3 = -2;  // the value at infinity
    EXPECT_NEAR(e02bex(&p1, &f1, 2, f(2), &p3, &f3), 3.0, 1e-14);
    EXPECT_EQ(p1, 2.0);
}

TEST(SmoothingSteps, PutAKnotWhereTheSquaresAreLargest)
{
    const double x[] = {0, 3, 4, 5, 6, 7, 8};
    double knots[14] = {0, 0, 0, 0, 3, 8, 8, 8, 8}, squares[6] = {9, 8};
    Integer n = 9, inner[6] = {0, 4}, intervals = 2;
    e02bey(x, knots, &n, squares, inner, &intervals);  // no point inside the first one
    EXPECT_EQ(n, 10);
    EXPECT_EQ(intervals, 3);
    EXPECT_EQ(knots[5], 6.0);
    EXPECT_EQ(inner[1] + inner[2], 3);
    EXPECT_EQ(squares[1] + squares[2], 6.0);
    std::fill_n(inner, 3, 0);
    e02bey(x, knots, &n, squares, inner, &intervals);
    EXPECT_EQ(n, 10);
}

TEST(KnotPlacement, SpreadsThemOverTheDifferentAbscissae)
{
    const double x[] = {0, 1, 1, 2, 9, 3, 4, 5}, w[] = {1, 1, 1, 1, 0, 1, 1, 1}, unit = 1;
    Integer first, count, different, ifail;
    e01dax(0, 5, 8, x, w, 1, &first, &count, &different, &ifail);
    EXPECT_EQ(ifail, 0);
    EXPECT_EQ(count, 7);
    EXPECT_EQ(different, 6);
    double knots[2];
    e01day(4, 2, 8, x, w, 1, first, different, knots);
    EXPECT_EQ(knots[0], 2.0);
    EXPECT_EQ(knots[1], 3.0);
    e01day(4, 1, 8, x, w, 1, first, different, knots);
    EXPECT_EQ(knots[0], 2.5);
    e01dax(0, 5, 8, x, &unit, 0, &first, &count, &different, &ifail);
    EXPECT_EQ(ifail, 1);
    e01dax(0, 9, 8, x, &unit, 0, &first, &count, &different, &ifail);
    EXPECT_EQ(ifail, 2);
}

TEST(KnotSearch, TellsWhatIsWrongWithKnots)
{
    const struct {
        std::vector<double> knots;
        Integer room, expected;
    } cases[] = {{{0, 0, 0, 0, 1, 2, 2, 2, 2}, 9, 0},  {{0, 0, 0, 0, 1, 2, 2, 2, 2}, 8, 1},
                 {{0, 0, 0, 0, 0, 2, 2, 2, 2}, 9, -1}, {{0, 0, 0, 0, 2, 2, 2, 2, 2}, 9, -2},
                 {{0, 0, 0, 0, 1, 2, 2, 1, 2}, 9, 7},  {{2, 2, 2, 2, 1, 1, 1, 1}, 9, 1}};
    for (const auto& [knots, room, expected] : cases) {
        Integer fault;
        const Integer n = static_cast<Integer>(knots.size());
        e02dfw(n, knots[3], knots[n - 4], knots.data(), room, &fault);
        EXPECT_EQ(fault, expected);
    }
    const double interior[] = {1, 2, 4, 4};  // of a range up to 4
    for (const auto& [x, expected] : {std::pair{0.5, 0}, {1.0, 1}, {3.0, 2}, {4.0, 2}}) {
        Integer l;
        e02dfv(4, interior, 4, x, &l);
        EXPECT_EQ(l, expected) << x;
    }
}

TEST(CurvePieces, AddUpToTheWholeIntegral)
{
    const double x[] = {0, 1, 3, 4}, f[] = {1, 2, 0, 5}, d[] = {0, 1, -1, 2};
    double sum = 0.0;
    for (Integer i = 0; i < 3; ++i) sum += e01bhx(x[i], x[i + 1], f[i], f[i + 1], d[i], d[i + 1], x[i], x[i + 1]);
    EXPECT_NEAR(e01bhy(4, x, f, d, 1, 4), sum, 1e-14);
    EXPECT_NEAR(e01bhy(4, x, f, d, 4, 1), -sum, 1e-14);
    Integer outside;
    EXPECT_NEAR(e01bhz(4, x, f, d, 0, 4, &outside), sum, 1e-14);
    EXPECT_EQ(outside, 0);
    e01bhz(4, x, f, d, 0, 4.1, &outside);
    EXPECT_EQ(outside, 1);
    const double px[] = {-1, 2, 5};
    double pf[3];
    EXPECT_EQ(e01bfz(4, x, f, d, 3, px, pf), 2);
    EXPECT_EQ(e01bey(1e-200, -1e-200), -1.0);
}

}  // namespace
