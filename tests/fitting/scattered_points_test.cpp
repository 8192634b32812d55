// Surfaces through scattered points: the triangulation, and both methods.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "fitting/triangulation.hpp"
#include "support/error_record.hpp"
#include "xel/e01.h"
#include "xel/frame.h"

using xel::fitting::orientation;
using xel::fitting::Point;
using xel::fitting::Triangulated;
using xel::test::ErrorRecord;

namespace {

// Triangulates scattered points and checks the surfaces that the methods Xel_RC and Xel_Shep lay
// through them. Points are gathered in a Points, values() samples a known function there, and an
// Interpolant prepares the surface and evaluates it, so that it can be compared with the function.
// The triangulation is tested directly, on its lists of neighbours. A surface must be prepared
// before it is evaluated, and its record stays with one owner until it is released.
struct Points {
    std::vector<double> x, y;
    void add(double a, double b) { x.push_back(a), y.push_back(b); }
    Integer m() const { return static_cast<Integer>(x.size()); }
};

// Multiples of two fixed fractions, less their whole parts, spread the points evenly but
// irregularly over a square of the given size. No random numbers are involved, so every run sees
// the same points.
Points scattered(int m, double size = 1.0)
{
    Points p;
    for (int i = 1; i <= m; ++i)
        p.add(size * std::fmod(i * 0.7548776662466927, 1.0), size * std::fmod(i * 0.5698402909980532, 1.0));
    return p;
}
// The corners of each square cell lie on one circle, so either diagonal is right and the choice is
// left to rounding.
Points grid(int side, double step)
{
    Points p;
    for (int i = 0; i < side; ++i)
        for (int j = 0; j < side; ++j) p.add(step * i, step * j);
    return p;
}

TEST(Triangulation, CoversTheHullWithEmptyCircles)
{
    // cluster packs 400 points into a square of 1e-9 and adds four others far outside it, so the
    // sizes of its triangles differ enormously.
    Points line, nearly_line, circle, cluster = scattered(400, 1e-9), around_zero;
    cluster.add(1, 0), cluster.add(0.3, 1), cluster.add(-2, -1), cluster.add(1e-9, 0.5);
    // The abscissae close in on zero from both sides, down to about 5e-20, while the ordinates go
    // up to about 200.
    for (int i = 0; i < 200; ++i) around_zero.add(std::pow(-0.8, i), std::pow(-0.7, i % 50) + i);
    // The first five points are on y = 3x, so no triangle exists until (2, 1) arrives. (2, 9) lies
    // on the other side, and (1.5, 4.5) is on the line again, between earlier points.
    for (const double t : {3.0, 1.0, 2.0, -4.0, 0.5}) line.add(t, 3 * t);
    line.add(2, 1), line.add(2, 9), line.add(1.5, 4.5);
    // Many points that miss a line by rounding only.
    for (int i = 0; i < 60; ++i) nearly_line.add(0.1 * (i * 7 % 60), 0.3 * (i * 7 % 60) + (i == 40) * 1e-15);
    // One point clearly off the line, so that proper triangles exist.
    nearly_line.add(3, -5);
    // The squares of i shuffle the angles. All points share one circle but for rounding, so every
    // triangulation of them is almost equally good.
    for (int i = 0; i < 50; ++i) circle.add(std::cos(i * i + 0.1), std::sin(i * i + 0.1));
    for (const Points& p : {scattered(3), scattered(400), scattered(400, 1e200), scattered(400, 1e-200), grid(12, 0.1),
                            line, nearly_line, circle, cluster, around_zero}) {
        const Integer m = p.m();
        // With b points on the border there are 3m - 3 - b edges. Each is listed at both ends and
        // each border point adds a zero, which makes 6m - 6 - b entries, fewer than 6m.
        std::vector<Integer> neighbours(6 * m), ends(m);
        ASSERT_EQ(xel::fitting::triangulate(m, p.x.data(), p.y.data(), neighbours.data(), ends.data()).code,
                  Triangulated::done);
        const xel::fitting::Triangulation all = {m, p.x.data(), p.y.data(), neighbours.data(), ends.data()};
        std::ptrdiff_t corners = 0, border = 0;
        double area = 0.0;
        const double unit = *std::max_element(p.x.begin(), p.x.end());
        // Points are numbered from 1, because 0 in a list of neighbours stands for the outside.
        for (Integer k = 1; k <= m; ++k) {
            for (const Integer* next = all.begin(k); next < all.end(k); ++next) {
                border += *next == 0;
                if (*next == 0) continue;
                const bool is_last = next + 1 == all.end(k);
                // The neighbours form a ring round k, and two successive ones make a triangle with
                // it. The last is therefore paired with the first.
                const Integer after = is_last ? *all.begin(k) : next[1];
                if (after == 0) continue;
                // Each triangle is met once from each of its corners. This is why the count is
                // divided by 3 below, and the area by 6 instead of 2.
                ++corners;
                const Point a = all.at(k), b = all.at(*next), c = all.at(after);
                ASSERT_EQ(orientation(a, b, c), 1);
                // Dividing by the unit before multiplying keeps the products in range for
                // coordinates of 1e200 and 1e-200.
                area += ((b.x - a.x) / unit * ((c.y - a.y) / unit) - (b.y - a.y) / unit * ((c.x - a.x) / unit)) / 6;
                // The opposite angles at each edge add up to two right ones at most.
                const Integer far = all.across(k, *next);
                // An edge of the hull has a triangle on one side only, so there is no opposite
                // angle to compare.
                if (far == 0) continue;
                // The cotangent of the angle under which the edge from a to b is seen. Two angles
                // add up to at most 180 degrees exactly when their cotangents don't add up to less
                // than zero; for two right angles the sum is 0.
                const auto cotangent = [&](Point at) {
                    const double ux = (a.x - at.x) / unit, uy = (a.y - at.y) / unit;
                    const double vx = (b.x - at.x) / unit, vy = (b.y - at.y) / unit;
                    return (ux * vx + uy * vy) / std::fabs(ux * vy - uy * vx);
                };
                const double near = cotangent(c), opposite = cotangent(all.at(far));
                if (std::fabs(near) + std::fabs(opposite) < 1e9) {  // beyond that, they are rounding errors
                    EXPECT_GT(near + opposite, -1e-6 * (1 + std::fabs(near))) << k << ' ' << *next;
                }
            }
        }
        // Three points with three on the border give 2 * 3 - 2 - 3 = 1 triangle; the grid of 12 by
        // 12 gives 288 - 2 - 44 = 242, two for each of its 121 cells.
        EXPECT_EQ(corners / 3, 2 * m - 2 - border);  // Euler
        EXPECT_GT(area, 0.0);
        for (Integer k = 1; k <= m; k += 7) {
            // The search may start at any point, here at one that varies with k between 1 and m.
            // Looking for a data point must end in a triangle that has it as a corner.
            const auto place = locate(all, all.at(k), 1 + k * 5 % m);
            EXPECT_TRUE(place.a == k || place.b == k || place.c == k);
        }
    }
}

// Owns the record and releases it at the end. Copying is forbidden, since two owners would release
// the same arrays.
struct Interpolant {
    // Starts zeroed, so that releasing or evaluating it before any preparation is well defined.
    Xel_E01_Comm comm{};
    ErrorRecord fail;
    Interpolant() = default;
    Interpolant(const Interpolant&) = delete;
    ~Interpolant() { e01szc(&comm); }

    Integer prepare(Integer method, const Points& p, const std::vector<double>& f, Xel_E01_Opt* options = nullptr)
    {
        // Releases what an earlier preparation left, so one object can be prepared again and
        // again.
        e01szc(&comm);
        e01sac(method, p.m(), p.x.data(), p.y.data(), f.data(), &comm, options, &fail);
        return fail.code;
    }
    // The code of the latest call stays in fail. Callers that expect trouble must look at it
    // before the next evaluation.
    double operator()(double x, double y)
    {
        double value;
        e01sbc(&comm, 1, &x, &y, &value, &fail);
        return value;
    }
};

template <class Function>
std::vector<double> values(const Points& p, Function function)
{
    std::vector<double> f;
    for (int i = 0; i < p.m(); ++i) f.push_back(function(p.x[i], p.y[i]));
    return f;
}

TEST(ScatteredPoints, AreMetByBothMethods)
{
    for (const auto& [method, unit] :
         {std::pair{Xel_RC, 1.0}, {Xel_RC, 1e5}, {Xel_Shep, 1.0}, {Xel_Shep, 1e-9}, {Xel_Shep, 1e11}}) {
        // Scales with the unit, so the heights are the same in each case and one tolerance fits
        // all.
        const auto wave = [&](double x, double y) { return std::sin(5 * x / unit) * std::cos(4 * y / unit); };
        const Points p = scattered(500, unit);
        Interpolant surface;
        ASSERT_EQ(surface.prepare(method, p, values(p, wave)), XE_NOERROR) << surface.fail.message;
        for (int i = 0; i < 500; i += 7) EXPECT_NEAR(surface(p.x[i], p.y[i]), wave(p.x[i], p.y[i]), 1e-14);
        double worst = 0.0;
        // Keeps away from the edges of the square, where points lie on one side only and the error
        // would be larger.
        for (double x = 0.1 * unit; x < 0.9 * unit; x += 0.037 * unit)
            for (double y = 0.1 * unit; y < 0.9 * unit; y += 0.041 * unit)
                worst = std::max(worst, std::fabs(surface(x, y) - wave(x, y)));
        EXPECT_LT(worst, 0.01) << method << " " << unit;
    }
}

// Point by point as well as together, and in a copy of the record with arrays of its own that outlives the first one.
TEST(ScatteredPoints, KeepTheirSurfaceInCopies)
{
    const Points p = scattered(500), places = scattered(90, 0.9);
    Interpolant surface, copy;
    surface.prepare(Xel_Shep, p, values(p, [](double x, double y) { return std::sin(5 * x) * y; }));
    std::vector<double> together(90);
    e01sbc(&surface.comm, 90, places.x.data(), places.y.data(), together.data(), &surface.fail);
    for (int i = 0; i < 90; ++i) EXPECT_EQ(surface(places.x[i], places.y[i]), together[i]);

    // This copies only the pointers. Until the loop below has replaced them, both records refer to
    // the same arrays, and releasing both would free them twice.
    copy.comm = surface.comm;
    copy.comm.triang = nullptr;
    for (double** const array : {&copy.comm.x, &copy.comm.y, &copy.comm.f, &copy.comm.shep_coef}) {
        // Each of the 500 points has five coefficients for its quadratic, hence 2500.
        const int length = array == &copy.comm.shep_coef ? 2500 : 500;
        const double* const original = *array;
        *array = static_cast<double*>(x04bbc(length * sizeof(double)));
        std::copy_n(original, length, *array);
    }
    // Releasing the first record before the copy is read shows that the copy doesn't lean on its
    // arrays.
    e01szc(&surface.comm);
    for (int i = 0; i < 90; ++i) EXPECT_EQ(copy(places.x[i], places.y[i]), together[i]);
}

// The surface and its slopes have no jump anywhere, also where triangles meet and where they end.
TEST(ScatteredPoints, GiveASmoothSurface)
{
    const Points p = scattered(40);
    Interpolant surface;
    surface.prepare(Xel_RC, p, values(p, [](double x, double y) { return std::sin(9 * x + 2 * y * y); }));
    constexpr double step = 1e-5;
    double previous = NAN, change = 0.0;
    for (double t = 0.2; t < 0.8; t += step) {
        // The path runs slantwise through the square, so it crosses many triangles. A kink would
        // change this quotient by an amount that doesn't shrink with the step, whereas a smooth
        // slope changes by very little.
        const double slope = (surface(t + step, 1 - 0.9 * t) - surface(t, 1 - 0.9 * t)) / step;
        if (!std::isnan(previous)) change = std::max(change, std::fabs(slope - previous));
        previous = slope;
    }
    EXPECT_LT(change, 0.02);
    double last = surface(0.5, 0.5), jump = 0.0;
    for (double t = 0.5; t < 2; t += step) {  // out over the border
        const double now = surface(t, 0.5 + 0.3 * (t - 0.5));
        jump = std::max(jump, std::fabs(now - last));
        last = now;
    }
    // Allows a slope of 50 at most: 5e-4 for a step of 1e-5. A gap at the border would be far
    // larger.
    EXPECT_LT(jump, 50 * step);
    // The path ends at x = 2, well outside the square, and the warning of the last evaluation is
    // still there.
    EXPECT_EQ(surface.fail.code, XW_VALUE_EXTRAPOLATED);
}

TEST(ScatteredPoints, ReproduceWhatTheirMethodsCan)
{
    const Points p = scattered(200);
    Interpolant plane, quadratic;
    // The gradients of a plane are nearly reached after a few sweeps.
    const auto flat = [](double x, double y) { return 1 + 2 * x - 3 * y; };
    plane.prepare(Xel_RC, p, values(p, flat));
    EXPECT_NEAR(plane(0.52, 0.43), flat(0.52, 0.43), 1e-3);
    // Beyond the border the surface is extrapolated, so errors in the gradients weigh more and the
    // tolerance is wider.
    EXPECT_NEAR(plane(1.5, 1.2), flat(1.5, 1.2), 2e-2);
    // The function is itself a quadratic, so the local quadratics can match it to rounding,
    // whichever points they are fitted to.
    const auto bowl = [](double x, double y) { return 1 + x * (2 - x + 3 * y) - y * y; };
    quadratic.prepare(Xel_Shep, p, values(p, bowl));
    for (double t = 0.05; t < 1; t += 0.03) EXPECT_NEAR(quadratic(t, 1 - t * t), bowl(t, 1 - t * t), 1e-10);
    EXPECT_EQ(quadratic.fail.code, XE_NOERROR);
    // The first two options are the radii. Infinite ones let all 200 points take part everywhere.
    Xel_E01_Opt all_points = {HUGE_VAL, HUGE_VAL, 0, 0, 0};
    Interpolant wide;
    wide.prepare(Xel_Shep, p, values(p, bowl), &all_points);
    EXPECT_NEAR(wide(0.3, 0.8), bowl(0.3, 0.8), 1e-10);
    EXPECT_EQ(quadratic(p.x[3] + 1e-170, p.y[3]), bowl(p.x[3], p.y[3]));
    // No data point reaches this far out, so there is nothing to average: the value is 0 and the
    // code says so.
    EXPECT_EQ(quadratic(9, 9), 0.0);
    EXPECT_EQ(quadratic.fail.code, XE_BAD_INTERPOLANT);
}

TEST(ScatteredPoints, RiseEvenlyOnAGentleSlope)
{
    const Points p = scattered(25, 100);  // metres
    // Climbs only from 300 to 305 over the whole square, so an error in the slope that is small
    // beside the heights would still show.
    const auto slope = [](double, double y) { return 300 + 0.05 * y; };
    Interpolant surface;
    surface.prepare(Xel_RC, p, values(p, slope));
    for (double x = 2; x < 98; x += 3.1)
        for (double y = 2; y < 98; y += 3.7) EXPECT_NEAR(surface(x, y), slope(x, y), 2e-3) << x << " " << y;
}

// A map turned round and in another unit shows the same surface.
TEST(ScatteredPoints, LieOnTheSameQuadraticsWhereverTheAxesPoint)
{
    Points rows, lines;
    // i / 7 is an integer division: seven columns, and fourteen full rows with two points over.
    // Many distances are equal here, and turning the map makes rounding order them differently.
    for (int i = 0; i < 100; ++i) rows.add(i % 7 / 8.0, i / 7 / 8.0);
    // Eight straight columns, with ordinates scattered along them.
    for (int i = 0; i < 160; ++i) lines.add(i % 8 / 7.0, std::fmod(i * 0.7548776662466927, 1.0));
    for (const Points& p : {scattered(100), rows, lines}) {
        const std::vector<double> f = values(p, [](double x, double y) { return std::sin(5 * x) * std::cos(4 * y); });
        Interpolant straight;
        straight.prepare(Xel_Shep, p, f);
        for (const double angle : {0.3, 1.1}) {
            // c and s turn by the angle and enlarge 1500 times at once. The heights stay as they
            // are, so corresponding places must have the same value.
            const double c = 1500 * std::cos(angle), s = 1500 * std::sin(angle);
            Points turned;
            for (int i = 0; i < p.m(); ++i) turned.add(c * p.x[i] - s * p.y[i], s * p.x[i] + c * p.y[i]);
            Interpolant surface;
            surface.prepare(Xel_Shep, turned, f);
            for (double x = 0.03; x < 0.75; x += 0.05)
                for (double y = 0.03; y < 0.95; y += 0.05)
                    EXPECT_NEAR(surface(c * x - s * y, s * x + c * y), straight(x, y), 1e-10) << p.m() << " " << angle;
        }
    }
}

// Triangles as flat as rounding makes them, and units whose squares don't exist.
TEST(ScatteredPoints, AreMetOnAnAlmostStraightLineAndInAnyUnit)
{
    for (const double unit : {1.0, 1e-120, 1e-200, 1e180}) {
        Points line, plane = scattered(60, unit);
        // The factor is 1 or one or two rounding steps above it, so the points leave the diagonal
        // by next to nothing.
        for (int i = 0; i < 60; ++i) line.add(unit * i, unit * i * (1 + i % 3 * 2.3e-16));
        for (const Points& p : {line, plane}) {
            const std::vector<double> f = values(p, [&](double x, double) { return 1 + x / unit; });
            for (const Integer method : {Xel_RC, Xel_Shep}) {
                Interpolant surface;
                surface.prepare(method, p, f);
                for (int i = 0; i < 59; ++i) {
                    EXPECT_NEAR(surface(p.x[i], p.y[i]), f[i], 1e-12) << unit;
                    // f is linear in x, so halfway between two points the right height is their
                    // mean.
                    const double between = surface(p.x[i] / 2 + p.x[i + 1] / 2, p.y[i] / 2 + p.y[i + 1] / 2);
                    EXPECT_NEAR(between, (f[i] + f[i + 1]) / 2, 0.25) << unit;
                }
            }
        }
    }
}

// Soundings along the tracks of a ship tell next to nothing about the slope across them.
TEST(ScatteredPoints, StayWithinTheDataBesideLinesOfPoints)
{
    Points tracks;
    // Points are 0.1 apart along a track, but the tracks are 100 apart. All near neighbours of a
    // point are on its own track, and across it they differ by a thousandth at most.
    for (int track = 0; track < 10; ++track)
        for (int i = 0; i < 300; ++i) tracks.add(0.1 * i, 100 * track + 1e-3 * std::fmod(i * 0.7548776662466927, 1.0));
    const auto depth = [](double x, double y) { return 100 + 50 * std::sin(0.1 * x) * std::cos(0.002 * y); };
    Interpolant surface;
    surface.prepare(Xel_Shep, tracks, values(tracks, depth));
    // From 5 to 20 beside the first track, a distance far beyond the spread of the points that
    // determine its slope. A false slope across would soon exceed the tolerance.
    for (double x = 1; x < 29; x += 1.7)
        for (double y = 5; y < 25; y += 5) EXPECT_NEAR(surface(x, y), depth(x, y), 10) << x << " " << y;
}

// Readings that are good to half a metre make a slope across the tracks look certain where there is none.
TEST(ScatteredPoints, StayWithinRoughReadingsBesideLinesOfPoints)
{
    Points tracks;
    // Sixty points, about 17 apart, on each of eight tracks that are 200 apart and sway by 2 to
    // either side.
    for (int track = 0; track < 8; ++track)
        for (int i = 0; i < 60; ++i) tracks.add(1000.0 * i / 59, 200 * track + 2 * std::sin(1.7 * i + track));
    const auto depth = [](double x, double y) {
        // Rounding to whole metres gives errors of up to a half, which is much for a slope taken
        // over a sway of 2.
        return std::round(100 + 50 * std::sin(0.004 * x + 0.3) * std::cos(0.004 * y));
    };
    Interpolant surface;
    surface.prepare(Xel_Shep, tracks, values(tracks, depth));
    // The tolerance equals the amplitude of the waves. It doesn't ask for accuracy, only that the
    // surface doesn't run away between tracks.
    for (double x = 0; x <= 1000; x += 13)
        for (double y = 0; y <= 1400; y += 22) EXPECT_NEAR(surface(x, y), depth(x, y), 50) << x << " " << y;
}

// About many points there are only two lines, between which a slope looks like a curvature.
TEST(ScatteredPoints, RiseEvenlyFromOneSurveyLineToTheNext)
{
    const auto height = [](double x, double y) { return std::sin(2 * x) * std::cos(y); };
    for (const double unit : {1.0, 1e3}) {
        Points lines;
        // Here the division isn't an integer one, because unit is a double and multiplies first.
        // The eight lines are 1/7 apart, and the points on each are several times closer.
        for (int i = 0; i < 300; ++i) lines.add(unit * (i % 8) / 7, unit * std::fmod(i * 0.7548776662466927, 1.0));
        Interpolant surface;
        surface.prepare(Xel_Shep, lines, values(lines, [&](double x, double y) { return height(x / unit, y / unit); }));
        for (double x = 0.01; x < 1; x += 0.03)
            for (double y = 0.01; y < 1; y += 0.03)
                EXPECT_NEAR(surface(unit * x, unit * y), height(x, y), 0.015) << x << " " << y;
    }
}

TEST(ScatteredPoints, TellWhatIsWrongWithThem)
{
    Points twice = scattered(9), line;
    // Points 9 and 10 repeat points 4 and 2. The two methods find them in different orders, and so
    // name different pairs below.
    twice.add(twice.x[4], twice.y[4]);
    twice.add(twice.x[2], twice.y[2]);
    for (int i = 0; i < 12; ++i) line.add(i, 2 * i);
    Interpolant surface;
    surface(0, 0);
    EXPECT_EQ(surface.fail.code, XE_NO_SETUP);
    EXPECT_EQ(surface.prepare(Xel_RC, twice, twice.x), XE_DATA_NOT_UNIQUE);
    EXPECT_TRUE(surface.fail.says("(x[  2],y[  2])")) << surface.fail.message;
    // After a failed preparation the code differs from that of a record that was never prepared.
    surface(0, 0);
    EXPECT_EQ(surface.fail.code, XE_SETUP_ERROR);
    EXPECT_EQ(surface.prepare(Xel_Shep, twice, twice.x), XE_DATA_NOT_UNIQUE);
    EXPECT_TRUE(surface.fail.says("(x[  4],y[  4])")) << surface.fail.message;
    // Points on one line form no triangle, which Xel_RC needs. Xel_Shep accepts the same points
    // below.
    EXPECT_EQ(surface.prepare(Xel_RC, line, line.x), XE_ALL_DATA_COLLINEAR);

    // Zeros ask for defaults, and the values used are written back into the record.
    Xel_E01_Opt options = {0, 0, 0, 0, 0};
    EXPECT_EQ(surface.prepare(Xel_Shep, line, line.x, &options), XE_NOERROR) << surface.fail.message;
    EXPECT_EQ(options.nw, 9);
    EXPECT_EQ(options.nq, 18);
    // Half the greatest distance, 11 * sqrt(5) / 2, times sqrt(nw / m) with nw = 9 and m = 12:
    // about 10.65.
    EXPECT_NEAR(options.rnw, 11 * std::sqrt(5.0 * 9 / 48), 1e-13);
    EXPECT_NEAR(options.rnq, options.rnw * std::sqrt(2.0), 1e-13);
    EXPECT_NEAR(surface(4.5, 9), 4.5, 1e-12);
    // The radius for the weights may not exceed the one for the quadratics, and the same holds for
    // the two numbers below.
    options = {3, 2, 0, 0, 0};
    EXPECT_EQ(surface.prepare(Xel_Shep, line, line.x, &options), XE_RAD_PARAM_INVALID);
    options = {0, 0, 8, 7, 0};
    EXPECT_EQ(surface.prepare(Xel_Shep, line, line.x, &options), XE_NUM_PARAM_INVALID);
    options = {5, 5, 0, 0, 0};
    EXPECT_EQ(surface.prepare(Xel_Shep, line, line.x, &options), XW_SPARSE_DATA_FIT);
    // Neighbours are sqrt(5) apart, about 2.24, so a radius of 5 takes in two on each side. The
    // points at the ends have only two altogether, too few for a quadratic, but the surface still
    // meets the data.
    EXPECT_EQ(options.nq_min, 2);
    EXPECT_EQ(surface(4, 8), 4.0);
    e01szc(&surface.comm);
    surface(4, 8);
    // A released record is told apart from one that was never prepared, which gave XE_NO_SETUP
    // above.
    EXPECT_EQ(surface.fail.code, XE_STRUCT_CORRUPT);
}

}  // namespace
