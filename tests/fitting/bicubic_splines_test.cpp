// Bicubic splines on grids, and what can be asked of them.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "fitting/spline.hpp"
#include "xel/e01.h"

using xel::test::ErrorRecord;
using xel::test::Surface;
using xel::test::Warm;

namespace {

// The product of a cubic in x and a cubic in y, which a bicubic spline can represent exactly; what
// differs is rounding.
double bicubic(double x, double y) { return (1 + x * (2 - 0.5 * x * x)) * (0.3 - y * (1 + y * (0.2 + 0.1 * y))); }

struct Grid {
    std::vector<double> x, y, f;
    Grid(int mx, int my, double (*function)(double, double))
    {
        // The sine makes the spacing uneven but shifts a point by at most 0.05. Neighbours stay at
        // least 0.1 apart in x and 0.2 in y, so the coordinates increase strictly.
        for (int i = 0; i < mx; ++i) x.push_back(-1 + 0.2 * i + 0.05 * std::sin(5.0 * i));
        for (int j = 0; j < my; ++j) y.push_back(2 + 0.3 * j + 0.05 * std::sin(7.0 * j));
        // y runs fastest, so the value at x[i], y[j] is f[i * my + j]; squares relies on this.
        for (const double a : x)
            for (const double b : y) f.push_back(function(a, b));
    }
    Integer mx() const { return static_cast<Integer>(x.size()); }
    Integer my() const { return static_cast<Integer>(y.size()); }
    double squares(const Surface& spline) const
    {
        double sum = 0.0;
        for (int i = 0; i < mx(); ++i)
            for (int j = 0; j < my(); ++j) sum += std::pow(f[i * my() + j] - spline(x[i], y[j]), 2);
        return sum;
    }
};

TEST(BicubicSplines, InterpolateAndReproduceBicubicPolynomials)
{
    ErrorRecord fail;
    // Four points are the fewest that determine a cubic, so the sizes include this limit in both
    // directions at once and in y alone.
    for (const auto& [mx, my] : {std::pair{4, 4}, {5, 11}, {12, 4}}) {
        const Grid grid(mx, my, bicubic);
        Surface spline;
        e01dac(mx, my, grid.x.data(), grid.y.data(), grid.f.data(), &spline, &fail);
        ASSERT_EQ(fail.code, XE_NOERROR);
        // The steps don't match the grid's spacing, so the comparison also covers places between
        // the data points.
        for (double x = grid.x[0]; x <= grid.x.back(); x += 0.11)
            for (double y = grid.y[0]; y <= grid.y.back(); y += 0.13) EXPECT_NEAR(spline(x, y), bicubic(x, y), 1e-11);
    }
    // This function varies too fast to be reproduced between the points, so only the values at the
    // points are compared.
    const Grid rough(9, 7, [](double x, double y) { return std::sin(40 * x + 90 * y); });
    Surface spline;
    e01dac(9, 7, rough.x.data(), rough.y.data(), rough.f.data(), &spline, &fail);
    EXPECT_LT(rough.squares(spline), 1e-25);
}

TEST(BicubicSplines, HaveTheSameValuesInEveryOrder)
{
    const Grid grid(9, 7, [](double x, double y) { return std::sin(4 * x + 9 * y); });
    Surface spline;
    ErrorRecord fail;
    e01dac(9, 7, grid.x.data(), grid.y.data(), grid.f.data(), &spline, &fail);
    // The corners, knots and points between them.
    const std::vector<double> x = {grid.x[0], -0.5, grid.x[3], 0.1, grid.x[8]},
                              y = {grid.y[0], grid.y[2], 3, grid.y[6]};
    std::vector<double> on_grid(20), px, py, by_panel(20);
    e02dfc(5, 4, x.data(), y.data(), on_grid.data(), &spline, &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    // x outside and y inside is the order of the results on the grid, so index i means the same
    // point in both arrays.
    for (const double a : x)
        for (const double b : y) px.push_back(a), py.push_back(b);
    // The first 20 elements belong to the points, the rest to the panels, one each. Cubic splines
    // have seven knots more than panels in a direction: 13 and 11 knots would give 6 * 4 = 24
    // panels.
    std::vector<Integer> tail((spline.nx - 7) * (spline.ny - 7)), point(20 + tail.size());
    e02zac(spline.nx, spline.ny, spline.lamda, spline.mu, 20, px.data(), py.data(), point.data(), tail.data(), &fail);
    ASSERT_EQ(fail.code, XE_NOERROR);
    EXPECT_EQ(point.back(), 20);  // the upper right corner belongs to the last panel
    e02dbc(20, px.data(), py.data(), by_panel.data(), point.data(), &spline, &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    for (int i = 0; i < 20; ++i) {
        EXPECT_NEAR(on_grid[i], spline(px[i], py[i]), 1e-14);
        EXPECT_NEAR(by_panel[i], on_grid[i], 1e-14);
    }
    // Exchanging the entries of the first and the last panel assigns points to panels in which
    // they don't lie.
    std::swap(point[20], point.back());
    e02dbc(20, px.data(), py.data(), by_panel.data(), point.data(), &spline, &fail);
    EXPECT_EQ(fail.code, XE_PANEL_ORDER);

    // The next double after the right edge is the smallest possible step outside. The message must
    // name the index of just this point.
    px[3] = std::nextafter(x.back(), 9.0);
    e02dec(20, px.data(), py.data(), by_panel.data(), &spline, &fail);
    EXPECT_EQ(fail.code, XE_POINT_OUTSIDE_RECT);
    EXPECT_TRUE(fail.says("x[3]")) << fail.message;
    // The first four elements of px still include the point outside, now as a coordinate of a
    // grid, for which the error has another code.
    e02dfc(4, 4, px.data(), y.data(), by_panel.data(), &spline, &fail);
    EXPECT_EQ(fail.code, XE_KNOTS_COORD_CONS) << fail.message;
    // The spline's range begins at lamda[3], so this takes away the width of the first panel. It
    // spoils the spline and therefore comes last.
    spline.lamda[4] = spline.lamda[3];
    e02dec(1, x.data(), y.data(), by_panel.data(), &spline, &fail);
    EXPECT_EQ(fail.code, XE_END_KNOTS_CONS);
}

TEST(BicubicSplines, HaveNoValuesAfterAFailedFit)
{
    double knots[] = {0, 0, 0, 0, 1, 1, 1, 1};
    const double x = 0.5;
    double value;
    const Integer point[] = {0, 1};
    ErrorRecord fail;
    // The coefficients are missing both times, the knots only the second time, so the evaluators
    // must notice either before they read an array. Eight knots in each direction make one panel,
    // which is why two elements of point suffice.
    for (double* const known : {knots, static_cast<double*>(nullptr)}) {
        const Xel_2dSpline spline = {8, known, 8, known, nullptr, 0, 0};
        e02dbc(1, &x, &x, &value, point, &spline, &fail);
        EXPECT_EQ(fail.code, XE_NULL_ARRAY);
        e02dec(1, &x, &x, &value, &spline, &fail);
        EXPECT_EQ(fail.code, XE_NULL_ARRAY);
        e02dfc(1, 1, &x, &x, &value, &spline, &fail);
        EXPECT_EQ(fail.code, XE_NULL_ARRAY);
    }
}

TEST(BicubicSplines, SmoothAGridToAGivenCondition)
{
    const Grid grid(40, 30, [](double x, double y) {
        return std::sin(x * y) + 1 / (1 + 9 * x * x) + 0.05 * std::sin(1000 * x + 700 * y);
    });
    Surface spline;
    Warm warm;
    ErrorRecord fail;
    double fp;
    // The calls share the spline and the warm start, so each continues from what the one before
    // has left. The default room, 40 + 4 and 30 + 4 knots, is just enough for interpolation.
    const auto fit = [&](Integer start, double s, Integer nxest = 44, Integer nyest = 34) {
        e02dcc(start, 40, grid.x.data(), 30, grid.y.data(), grid.f.data(), s, nxest, nyest, &fp, &warm, &spline, &fail);
        return fail.code;
    };
    // There is no earlier fit yet from which a warm start could continue.
    EXPECT_EQ(fit(Xel_Warm, 1.0), XE_ENUMTYPE_WARM);
    // Interpolation needs 34 knots in y, and one fewer must be refused.
    EXPECT_EQ(fit(Xel_Cold, 0.0, 44, 33), XE_SF_D_K_CONS);
    Integer start = Xel_Cold;
    // The bound on the sum of squares gets tighter, so knots are added from fit to fit. Only the
    // first start is cold.
    for (const double s : {200.0, 20.0, 2.0, 0.1}) {
        ASSERT_EQ(fit(start, s), XE_NOERROR) << fail.message;
        EXPECT_NEAR(fp, s, 0.001 * s);
        // The reported sum must be that of the returned spline, not just a number near s.
        EXPECT_NEAR(grid.squares(spline), fp, 1e-9 * fp);
        start = Xel_Warm;
    }
    // The knots from the last fit no longer go into this room. The call after it shows that the
    // refusal leaves the warm start usable.
    EXPECT_EQ(fit(Xel_Warm, 0.1, 10, 9), XE_NUM_KNOTS_2D_GT_RECT);
    ASSERT_EQ(fit(Xel_Warm, 0.1), XE_NOERROR) << fail.message;  // with more room again
    EXPECT_NEAR(grid.squares(spline), 0.1, 1e-4);
    ASSERT_EQ(fit(Xel_Warm, 1e9), XE_NOERROR);
    // With so loose a bound no inner knots remain: eight in each direction describe a single
    // bicubic polynomial.
    EXPECT_EQ(spline.nx + spline.ny, 16);
    // At zero the fit has to interpolate, which takes all the knots there is room for.
    ASSERT_EQ(fit(Xel_Warm, 0.0), XE_NOERROR);
    EXPECT_EQ(spline.nx, 44);
    EXPECT_EQ(spline.ny, 34);
    EXPECT_LT(grid.squares(spline), 1e-22);
}

TEST(BicubicSplines, TellWhatKeepsThemFromTheirCondition)
{
    Grid grid(12, 9, [](double x, double y) { return std::sin(5 * x * y); });
    Surface spline;
    Warm warm;
    ErrorRecord fail;
    double fp;
    // Room for eight knots in each direction allows no inner ones, so the small bound is out of
    // reach. The spline is returned nevertheless, and fp must describe it.
    e02dcc(Xel_Cold, 12, grid.x.data(), 9, grid.y.data(), grid.f.data(), 1e-3, 8, 8, &fp, &warm, &spline, &fail);
    EXPECT_EQ(fail.code, XE_NUM_KNOTS_2D_GT_RECT);
    EXPECT_NEAR(grid.squares(spline), fp, 1e-12);  // of the best polynomial

    // The coordinates still increase, so the input passes as a grid and the failure comes from the
    // computation. A spline and a warm start of their own keep the first fit out of it.
    grid.x.back() = 1e200;  // the coefficients are out of range
    Surface far;
    Warm other;
    e02dcc(Xel_Cold, 12, grid.x.data(), 9, grid.y.data(), grid.f.data(), 0, 16, 13, &fp, &other, &far, &fail);
    EXPECT_EQ(fail.code, XE_SPLINE_COEFF_CONV);
}

}  // namespace
