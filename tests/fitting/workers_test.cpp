// The exported steps under the interpolants and fits.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <utility>
#include <vector>

#include "fitting/smoothing_knots.hpp"
#include "fitting/smoothing_parameter.hpp"
#include "xel/internal/e01.h"
#include "xel/internal/e02.h"

namespace {

// Checks the small steps below the interpolants and fits, each against a second way to the same
// result: a standard algorithm, an identity, a difference quotient or a case worked out by hand.
// Most tests stand alone with their own data. The B-spline tests share these knots, six at each
// end and five inside, and get those for a lower degree k by skipping the first 5 - k. Several
// steps update their arguments in place, so a later call in a test often starts from what an
// earlier one left.
const double t[] = {0, 0, 0, 0, 0, 0, 0.5, 0.8, 2, 3, 3.5, 4, 4, 4, 4, 4, 4};  // for degree 5

TEST(KnotSearch, FindsTheSameIntervalFromEveryStart)
{
    const double knots[] = {-1, 0, 0.5, 2, 2, 3, 7, 8, 9, 11, 12, 13};
    constexpr Integer n = 12;
    for (const double x : {-2.0, -1.0, 0.2, 2.0, 2.5, 8.0, 12.9, 13.0, 14.0}) {
        // The result is the number of knots not greater than x. For 2.0, which is there twice, it
        // is 5; before the first knot it is 0 and from the last one on it is n.
        const Integer expected = static_cast<Integer>(std::upper_bound(knots, knots + n, x) - knots);
        for (Integer start = 0; start <= n; ++start) {
            Integer l = start;
            e01dan(n, knots, x, &l);
            EXPECT_EQ(l, expected) << x << " from " << start;
            // e01dap is only tried from a start above zero and for an x between the first and the
            // last knot.
            if (start == 0 || expected == 0 || expected == n) continue;
            // The first search has changed l, so the start is set again.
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
            // With k + 1 knots at each end and five inside there are 7 + 2 * k, from 9 for degree
            // 1 to 17 for degree 5.
            e01dan(12 + k - 5 + k, knots, x, &l);
            double h[6], b[6], sum = 0.0, line = 0.0;
            e02bev(knots, k, x, l, h);
            // This one takes the order k + 1 and a pointer to the first knot involved, where
            // e02bev takes all knots and the interval l.
            e01dav(k + 1, knots + l - k - 1, x, b);
            for (Integer i = 0; i <= k; ++i) {
                double mean = 0.0;
                // For k = 1 and x = 0.3 the means are the knots 0 and 0.5 and the B-splines 0.4
                // and 0.6, which gives 0.5 * 0.6 = 0.3.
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
        // There is one row of k + 2 jumps for each of the five interior knots. An entry left
        // unwritten stays NAN and spoils the sums.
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
            // The size of the jumps depends on the degree and the knots, so the tolerances are
            // relative to the first one.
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
    // The zero is at 3. The value at 4 is negative like the one at 8, so 4 takes the place of 8 as
    // the upper end.
    EXPECT_NEAR(e02bex(&p1, &f1, 4, f(4), &p3, &f3), 3.0, 1e-14);
    EXPECT_EQ(p3, 4.0);
    // A negative p3 stands for infinity, where this function tends to -2.
    p3 = -1, f3 = -2;  // the value at infinity
    EXPECT_NEAR(e02bex(&p1, &f1, 2, f(2), &p3, &f3), 3.0, 1e-14);
    // The value at 2 is positive, so this time the lower end moves up.
    EXPECT_EQ(p1, 2.0);
}

TEST(SmoothingSteps, SearchTheParameter)
{
    const auto search = [](double at_zero, double power) {
        std::vector<std::pair<double, double>> tried;  // parameters and excesses
        EXPECT_TRUE(xel::fitting::find_smoothing_parameter(at_zero, -1, 1, 1e-3, [&](double p) {
            // The excess is at_zero for p = 0 and falls towards -1 for large p. With the power 1
            // it vanishes at p = at_zero.
            tried.emplace_back(p, (at_zero + 1) / std::pow(1 + p, power) - 1);
            return tried.back().second;
        }));
        return tried;
    };
    // Each parameter follows from the last one and those around it.
    for (const double power : {1, 2}) {
        const auto tried = search(1e3, power);
        // The same bracket as the search starts with: zero below and infinity, written as -1,
        // above.
        double p1 = 0, f1 = 1e3, p3 = -1, f3 = -1;
        for (std::size_t k = 0; k + 1 < tried.size(); ++k) {
            const auto [p, excess] = tried[k];
            // e02bex narrows the bracket on each call, so the parameters have to be replayed in
            // the order they were tried.
            EXPECT_NEAR(tried[k + 1].first, e02bex(&p1, &f1, p, excess, &p3, &f3), 1e-12 * tried[k + 1].first);
        }
    }
    // After 20 that came to nothing, the search goes on by halves.
    EXPECT_GT(search(1e20, 8).size(), 20);
    // A value that is not a number can't meet the tolerance, so the search has to give up and say
    // so.
    EXPECT_FALSE(xel::fitting::find_smoothing_parameter(1, -1, 1, 1e-3, [](double) { return NAN; }));
}

TEST(SmoothingSteps, PutAKnotWhereTheSquaresAreLargest)
{
    const double x[] = {0, 3, 4, 5, 6, 7, 8};
    // The interval from 0 to 3 has the larger sum but no point to put a knot on, so the one from 3
    // to 8 with its points 4, 5, 6 and 7 is split.
    double knots[14] = {0, 0, 0, 0, 3, 8, 8, 8, 8}, squares[6] = {9, 8};
    Integer n = 9, inner[6] = {0, 4}, intervals = 2;
    e02bey(x, knots, &n, squares, inner, &intervals);  // no point inside the first one
    EXPECT_EQ(n, 10);
    EXPECT_EQ(intervals, 3);
    EXPECT_EQ(knots[5], 6.0);
    // The knot falls on the point 6, which then lies inside neither half: 4 and 5 remain on one
    // side and 7 on the other.
    EXPECT_EQ(inner[1] + inner[2], 3);
    // The sum 8 is shared out by points inside, and the one under the knot takes its part away: 8
    // * 3 / 4 = 6.
    EXPECT_EQ(squares[1] + squares[2], 6.0);
    std::fill_n(inner, 3, 0);
    e02bey(x, knots, &n, squares, inner, &intervals);
    // Without points inside any interval no knot can be added, and n stays as it is.
    EXPECT_EQ(n, 10);
}

TEST(KnotPlacement, AddsManyAtOnceAsOneByOne)
{
    constexpr Integer m = 300, most = m + 4;
    std::vector<double> x(m);
    for (int i = 0; i < m; ++i) x[i] = i;
    // The last count is more than the room of 304 knots allows, so both ways have to stop at the
    // same limit.
    for (const Integer count : {1, 2, 60, 500}) {
        std::vector<double> knots(most), squares(most), one_by_one;
        std::vector<Integer> inner(most);
        xel::fitting::KnotLine line = {m, x.data(), knots.data(), 11, nullptr, nullptr, squares.data(), inner.data()};
        std::copy_n(&x[40], 3, &knots[4]);  // the second and the third interval have no points inside
        line.set_end_knots();
        line.count_inner();
        // The largest sums belong to the two intervals without points, which must be passed over.
        std::copy_n(std::begin({5.0, 9.0, 9.0, 7.0}), 4, squares.data());

        // The copies are taken once the end knots and the counts are in place, so both ways start
        // from the same state.
        one_by_one = knots;
        std::vector<double> shares = squares;
        std::vector<Integer> left = inner;
        // The loop reads line.n as its starting point, so it has to run before add_knots() changes
        // it.
        std::ptrdiff_t n = line.n;
        while (n < std::min(line.n + count, std::ptrdiff_t{most}) &&
               xel::fitting::insert_knot(x.data(), 3, one_by_one.data(), n, shares.data(), left.data(), n - 7))
            ++n;
        EXPECT_TRUE(line.add_knots(count, most));
        EXPECT_EQ(line.n, n);
        EXPECT_EQ(knots, one_by_one);
        EXPECT_TRUE(std::equal(inner.begin(), inner.begin() + line.intervals(), left.begin()));
    }
}

TEST(KnotPlacement, SpreadsThemOverTheDifferentAbscissae)
{
    // The 9 has no weight and is passed over; otherwise it would lie beyond the range and out of
    // order. That leaves 7 points, and 6 different ones as the 1 is there twice.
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
    // A single knot goes to the middle of the different abscissae 0 to 5.
    EXPECT_EQ(knots[0], 2.5);
    // A step of 0 through the weights gives every point the same one, so the 9 now counts and lies
    // outside the range up to 5.
    e01dax(0, 5, 8, x, &unit, 0, &first, &count, &different, &ifail);
    EXPECT_EQ(ifail, 1);
    // The range now takes in the 9, but the 3 after it breaks the order.
    e01dax(0, 9, 8, x, &unit, 0, &first, &count, &different, &ifail);
    EXPECT_EQ(ifail, 2);
}

TEST(KnotSearch, TellsWhatIsWrongWithKnots)
{
    // The faults expected are 0 for none, 1 for too little room or a reversed range, and -1 or -2
    // for an interior knot on the lower or upper end. The 7 is the index of the knot that breaks
    // the order.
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
    // The upper end 4 belongs to the last interval that isn't empty, from 2 to 4, and not to the
    // empty ones behind it.
    for (const auto& [x, expected] : {std::pair{0.5, 0}, {1.0, 1}, {3.0, 2}, {4.0, 2}}) {
        Integer l;
        e02dfv(4, interior, 4, x, &l);
        EXPECT_EQ(l, expected) << x;
    }
}

TEST(SurfaceSteps, MakeASurfaceWithItsDerivatives)
{
    constexpr Integer m = 60;
    double x[m], y[m], f[m], gradients[2 * m] = {};
    for (int i = 0; i < m; ++i) {
        x[i] = std::fmod(i * 0.7548776662466927, 1.0), y[i] = std::fmod(i * 0.5698402909980532, 1.0);
        f[i] = std::sin(3 * x[i]) * std::cos(2 * y[i]);
    }
    // The start of the search is kept from one evaluation to the next; it may only affect the
    // speed, not the values.
    Integer neighbours[6 * m], ends[m], status, sweeps = 6, i, j, start = 1;
    e01say(m, x, y, neighbours, ends, &status);
    ASSERT_EQ(status, 0);
    e01saz(m, x, y, f, neighbours, ends, 0.01, &sweeps, gradients, &i, &j, &status);
    EXPECT_EQ(status, 0);
    EXPECT_GT(sweeps, 1);
    const auto value = [&](double px, double py, double* slope_x, double* slope_y) {
        double result;
        e01sbz(m, px, py, x, y, f, neighbours, ends, gradients, &start, 1, &result, slope_x, slope_y, &status);
        return result;
    };
    for (const auto& [px, py] : {std::pair{0.51, 0.47}, {0.33, 0.64}, {0.72, 0.25}}) {
        const double h = 1e-5;
        double slope_x, slope_y, unused;
        EXPECT_NEAR(value(px, py, &slope_x, &slope_y), std::sin(3 * px) * std::cos(2 * py), 0.01);
        EXPECT_EQ(status, 0);
        // The slopes are compared with central differences of the surface itself and not with
        // those of the function, which it only approximates.
        const double by_x = value(px + h, py, &unused, &unused) - value(px - h, py, &unused, &unused);
        const double by_y = value(px, py + h, &unused, &unused) - value(px, py - h, &unused, &unused);
        EXPECT_NEAR(slope_x, by_x / (2 * h), 1e-6);
        EXPECT_NEAR(slope_y, by_y / (2 * h), 1e-6);
    }
    // The point lies outside all triangles. The slopes may go into f[0], as f is filled anew
    // before it is read again.
    value(2, 2, &f[0], &f[0]);
    EXPECT_EQ(status, 3);

    // A plane over a triangle in either order, over a line, and over what rounding makes of one.
    for (const auto& [x2, y2, x3, y3] :
         {std::array{1., 0., 0., 1.}, {0., 1., 1., 0.}, {1., 1., 2., 2.}, {1., 1., 2., std::nextafter(2., 3.)}}) {
        double w, wx, wy;
        // The plane is 1 + 2 * x - y, which at (0.25, 0.5) gives 1 + 0.5 - 0.5 = 1.
        e01sby(0.25, 0.5, 0, x2, x3, 0, y2, y3, 1, 1 + 2 * x2 - y2, 1 + 2 * x3 - y3, 2, 2, 2, -1, -1, -1, 1, &w, &wx,
               &wy, &status);
        // The two cases with x3 = 2 have their corners on a line, or nearly so. They must be
        // reported, with zeros for the value and the slopes.
        EXPECT_EQ(status, x3 == 2);
        EXPECT_NEAR(w, status ? 0 : 1, 1e-15);
        EXPECT_NEAR(wx, status ? 0 : 2, 1e-14);
        EXPECT_NEAR(wy, status ? 0 : -1, 1e-14);
    }

    // Rounding puts points of an edge on either side of it.
    const double at_x[] = {0.1, 0.83, 0.37}, at_y[] = {0.2, 0.31, 0.77};
    for (int k = 0; k < 60; ++k) {
        // The three edges take turns while the share grows from 0 to 59 / 60, so the points lie
        // all along them, one on a corner.
        const int from = k % 3, to = (k + 1) % 3;
        const double share = k / 60.0, px = at_x[from] + share * (at_x[to] - at_x[from]),
                     py = at_y[from] + share * (at_y[to] - at_y[from]);
        double w, wx, wy;
        e01sby(px, py, at_x[0], at_x[1], at_x[2], at_y[0], at_y[1], at_y[2], 2 * at_x[0] - at_y[0],
               2 * at_x[1] - at_y[1], 2 * at_x[2] - at_y[2], 2, 2, 2, -1, -1, -1, 1, &w, &wx, &wy, &status);
        EXPECT_EQ(status, 0);
        EXPECT_NEAR(w, 2 * px - py, 1e-15);
        EXPECT_NEAR(wx, 2, 1e-13);
        EXPECT_NEAR(wy, -1, 1e-13);
    }

    const double corner_x[] = {0, 1, 0.5, 0.5}, corner_y[] = {0, 0, 0.1, -0.1};
    // Points count from 1. The first two are 1 apart and the last two only 0.2, and the answer is
    // true where the second pair given is the longer diagonal.
    EXPECT_TRUE(e01sat(3, 4, 1, 2, corner_x, corner_y));
    EXPECT_FALSE(e01sat(1, 2, 3, 4, corner_x, corner_y));

    // Quadratics find themselves again.
    for (int k = 0; k < m; ++k) f[k] = x[k] * x[k] - 2 * x[k] * y[k];
    double c[5 * m];
    Integer fewest = m;
    e01sez(m, x, y, f, 0.5, c, &fewest, nullptr, nullptr);
    // Five derivatives are sought at each point, and more than five neighbours leave something to
    // even out.
    EXPECT_GT(fewest, 5);
    // The function is x * x - 2 * x * y, so its slope along x is 2 * x - 2 * y and its mixed
    // derivative is -2.
    EXPECT_NEAR(c[5 * 7], 2 * x[7] - 2 * y[7], 1e-12);
    EXPECT_NEAR(c[5 * 7 + 3], -2, 1e-12);
}

// They can't write beyond their arrays, which the sanitizers watch.
TEST(SurfaceSteps, RefuseWhatIsNoPoint)
{
    constexpr Integer m = 40;
    // NaN is not greater than zero and so goes into y, the others into x. 1e308 is finite and has
    // to be accepted, although its square overflows.
    for (const double odd : {std::numeric_limits<double>::quiet_NaN(), HUGE_VAL, 1e308}) {
        double x[m], y[m];
        for (int i = 0; i < m; ++i) x[i] = i % 7, y[i] = i * i % 11 + 0.01 * i;
        (odd > 0 ? x : y)[17] = odd;
        std::vector<Integer> neighbours(6 * m), ends(m);
        Integer status;
        e01say(m, x, y, neighbours.data(), ends.data(), &status);
        EXPECT_EQ(status, odd == 1e308 ? 0 : 5);
    }
    Integer fewest = 0;
    // Without points there is nothing to read or write, so null arrays are allowed.
    e01sez(0, nullptr, nullptr, nullptr, 1.0, nullptr, &fewest, nullptr, nullptr);
    EXPECT_EQ(fewest, 0);
}

TEST(CurvePieces, AddUpToTheWholeIntegral)
{
    const double x[] = {0, 1, 3, 4}, f[] = {1, 2, 0, 5}, d[] = {0, 1, -1, 2};
    double sum = 0.0;
    for (Integer i = 0; i < 3; ++i) sum += e01bhx(x[i], x[i + 1], f[i], f[i + 1], d[i], d[i + 1], x[i], x[i + 1]);
    // Here the limits are numbers of points counted from 1, and exchanging them changes the sign;
    // e01bhz takes abscissae instead.
    EXPECT_NEAR(e01bhy(4, x, f, d, 1, 4), sum, 1e-14);
    EXPECT_NEAR(e01bhy(4, x, f, d, 4, 1), -sum, 1e-14);
    Integer outside;
    EXPECT_NEAR(e01bhz(4, x, f, d, 0, 4, &outside), sum, 1e-14);
    EXPECT_EQ(outside, 0);
    // The limit 4.1 lies beyond the last point, which is reported.
    e01bhz(4, x, f, d, 0, 4.1, &outside);
    EXPECT_EQ(outside, 1);
    const double px[] = {-1, 2, 5};
    double pf[3];
    // The result counts the abscissae outside the data, here -1 and 5.
    EXPECT_EQ(e01bfz(4, x, f, d, 3, px, pf), 2);
    double pd[3];
    // Evaluated at the points themselves, the curve has to give back their values and slopes
    // exactly.
    EXPECT_EQ(e01bgz(4, x, f, d, 3, x + 1, pf, pd), 0);
    EXPECT_TRUE(std::equal(pf, pf + 3, f + 1) && std::equal(pd, pd + 3, d + 1));
    // The product of the two would underflow to zero and lose the sign, so they can't simply be
    // multiplied.
    EXPECT_EQ(e01bey(1e-200, -1e-200), -1.0);
}

}  // namespace
