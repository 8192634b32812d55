// The same program in many units: e04ugc finds the same solution.
#include <random>

#include "nonlinear_problem.hpp"

namespace {

using xel::test::none;
using xel::test::NonlinearProblem;
using xel::test::Vector;

struct Units {
    double x, row, objective, fixed = 0;  // fixed: what the objective has beside
};

// (X - 1)^2 + (Y - 2 X)^2 where X Y = 3 and X + Y <= 4, for X = x / unit.
struct Hyperbola : NonlinearProblem {
    explicit Hyperbola(const Units& unit) : NonlinearProblem(2, 1, 1)
    {
        for (Integer j = 0; j < 2; ++j) {
            add(0, j);
            add(1, j, unit.row / unit.x);
            x[j] = unit.x;
        }
        bound_row(0, 3 * unit.row, 3 * unit.row);
        bound_row(1, -none, 4 * unit.row);
        objective = [unit](const double v[], double g[]) {
            const double a = v[0] / unit.x - 1, b = v[1] / unit.x - 2 * v[0] / unit.x;
            g[0] = unit.objective * (2 * a - 4 * b) / unit.x;
            g[1] = unit.objective * 2 * b / unit.x;
            return unit.fixed + unit.objective * (a * a + b * b);
        };
        rows = [unit](const double v[], double c[], const Derivative& set) {
            const double factor = unit.row / unit.x / unit.x;
            c[0] = factor * v[0] * v[1];
            set(0, 0, factor * v[1]);
            set(0, 1, factor * v[0]);
        };
    }
};

TEST(SparseNonlinearUnits, SameSolution)
{
    constexpr Units cases[] = {{1, 1, 1},     {1e-9, 1, 1}, {1e6, 1, 1},        {1, 1e-12, 1},       {1, 1e10, 1},
                               {1, 1, 1e-12}, {1, 1, 1e8},  {1e-6, 1e-6, 1e-9}, {1e-12, 1e-12, 1e6}, {1, 1, 1, 1e6}};
    for (const Units& unit : cases)
        for (const bool lacks_derivatives : {false, true}) {
            SCOPED_TRACE(testing::Message() << unit.x << ' ' << unit.row << ' ' << unit.objective << ' ' << unit.fixed
                                            << ' ' << lacks_derivatives);
            Hyperbola p(unit);
            p.options.obj_deriv = p.options.con_deriv = !lacks_derivatives;
            p.leaves_gradient = [&](Integer) { return lacks_derivatives; };
            p.leaves_jacobian = [&](Integer, Integer) { return lacks_derivatives; };
            EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
            // Along the curve Y = 3 / X the objective has no slope.
            const double a = p.x[0] / unit.x, b = p.x[1] / unit.x;
            EXPECT_NEAR(a * b, 3, 1e-6);
            EXPECT_NEAR((a - 1) - 2 * (b - 2 * a), (b - 2 * a) * b / a, 1e-4);
            const Integer again = p.solve();
            EXPECT_TRUE(lacks_derivatives || again == XE_NOERROR) << "from there: " << p.message;
        }
}

// The classical truss of three bars, in which stresses stay below 2 kN / cm^2. In square metres its areas begin and end
// near 1e-4.
TEST(SparseNonlinearUnits, LightestTruss)
{
    constexpr double root = 1.4142135623730951;
    // A square centimetre, and a kilonewton on it: in these, in m^2 and kN / m^2, in m^2 and Pa.
    constexpr struct {
        double area, pressure;
    } units[] = {{1, 1}, {1e-4, 1e4}, {1e-4, 1e7}};
    for (const auto [area, pressure] : units)
        for (const double start : {0.14, 0.5, 4.0})
            for (const bool lacks_derivatives : {false, true}) {
                SCOPED_TRACE(testing::Message() << pressure << ' ' << start << ' ' << lacks_derivatives);
                NonlinearProblem p(2, 3, 0);
                for (Integer j = 0; j < 2; ++j) {
                    for (Integer i = 0; i < 3; ++i) p.add(i, j);
                    p.bound(j, 0, none);
                    p.x[j] = start * area;
                }
                for (Integer i = 0; i < 3; ++i) p.bound_row(i, 0, none);
                p.objective = [](const double v[], double g[]) {
                    g[0] = 2 * root;
                    g[1] = 1;
                    return 2 * root * v[0] + v[1];
                };
                // What the stresses leave of the limit.
                p.rows = [area = area, pressure = pressure](const double v[], double c[], const auto& set) {
                    const double x = v[0] / area, y = v[1] / area, d = root * x * x + 2 * x * y, e = x + root * y;
                    const double load = 2 * pressure, by_x = 2 * (root * x + y) / d, unit = load / area;
                    c[0] = load * (1 - (root * x + y) / d);
                    c[1] = load * (1 - y / d);
                    c[2] = load * (1 - 1 / e);
                    set(0, 0, unit * ((root * x + y) * by_x - root) / d);
                    set(0, 1, unit * ((root * x + y) * 2 * x / d - 1) / d);
                    set(1, 0, unit * y * by_x / d);
                    set(1, 1, unit * (y * 2 * x / d - 1) / d);
                    set(2, 0, unit / e / e);
                    set(2, 1, unit * root / e / e);
                };
                p.options.obj_deriv = p.options.con_deriv = !lacks_derivatives;
                p.leaves_gradient = [&](Integer) { return lacks_derivatives; };
                p.leaves_jacobian = [&](Integer, Integer) { return lacks_derivatives; };
                EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
                EXPECT_NEAR(p.f / area, 2.638958434, 1e-6);
            }
}

// A pendulum is swung up by the least torque. Rows over time are the same in any unit next to 0, so that neither a
// start there nor what the way to the linear rows leaves is the size of angles and speeds.
TEST(SparseNonlinearUnits, CourseFromNearZero)
{
    constexpr Integer points = 12;
    constexpr double h = 3.0 / points;
    constexpr struct {
        double unit, start;
    } cases[] = {{1, 0}, {1, 1e-9}, {1e-3, 1e-6}, {1e-6, 0}};
    for (const auto [unit, start] : cases) {
        SCOPED_TRACE(testing::Message() << unit << ' ' << start);
        NonlinearProblem p(3 * points, points - 1, points - 1);
        std::fill_n(p.x.begin(), p.n, start * unit);
        for (Integer t = 0; t < points; ++t) {
            const Integer angle = t, speed = points + t, torque = 2 * points + t;
            p.bound(torque, -3 * unit, 3 * unit);
            if (t + 1 == points) break;
            for (const Integer j : {angle, speed, speed + 1, torque}) p.add(t, j);
            p.add(points - 1 + t, angle, -1);
            p.add(points - 1 + t, angle + 1, 1);
            p.add(points - 1 + t, speed, -h);
            p.bound_row(t, 0, 0);
            p.bound_row(points - 1 + t, 0, 0);
        }
        for (const Integer end : {0, points, 2 * points - 1}) p.bound(end, 0, 0);
        p.bound(points - 1, 2 * unit, 2 * unit);
        p.objective = [unit = unit](const double x[], double g[]) {
            double sum = 0;
            std::fill_n(g, 2 * points, 0.0);
            for (Integer j = 2 * points; j < 3 * points; ++j) {
                const double torque = x[j] / unit;
                sum += h * torque * torque;
                g[j] = 2 * h * torque / unit;
            }
            return sum;
        };
        p.rows = [unit = unit](const double x[], double c[], const auto& set) {
            for (Integer t = 0; t + 1 < points; ++t) {
                const Integer speed = points + t, torque = 2 * points + t;
                c[t] = x[speed + 1] - x[speed] + h * (4 * unit * std::sin(x[t] / unit) - x[torque]);
                set(t, speed + 1, 1);
                set(t, speed, -1);
                set(t, t, 4 * h * std::cos(x[t] / unit));
                set(t, torque, -h);
            }
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.f, 3.422748, 1e-5);
    }
}

// The rate of a decay is fitted with its course, by the trapezoidal rule. Amounts that begin next to 0 don't tell their
// size there, though a rate near 1 multiplies them.
TEST(SparseNonlinearUnits, RateOfADecay)
{
    constexpr double right = 1.5;
    for (const Integer steps : {4, 5, 6})
        for (const double start : {1e-3, 5e-4, 1e-6}) {
            SCOPED_TRACE(testing::Message() << steps << ' ' << start);
            const double h = 2.0 / steps, factor = (1 - h * right / 2) / (1 + h * right / 2);
            NonlinearProblem p(1 + steps, steps, 0);  // the rate, then the amounts after the first, which is 1
            p.bound(0, 0, none);
            p.x[0] = 2;
            for (Integer t = 0; t < steps; ++t) {
                p.add(t, 0);
                if (t > 0) p.add(t, t);
                p.add(t, t + 1);
                p.bound_row(t, 0, 0);
                p.x[t + 1] = start;
            }
            p.objective = [&](const double x[], double g[]) {
                double sum = 0;
                g[0] = 0;
                for (Integer t = 1; t <= steps; ++t) {
                    const double error = x[t] - std::pow(factor, t);
                    sum += error * error;
                    g[t] = 2 * error;
                }
                return sum;
            };
            p.rows = [&](const double x[], double c[], const auto& set) {
                for (Integer t = 0; t < steps; ++t) {
                    const double before = t > 0 ? x[t] : 1, after = x[t + 1];
                    c[t] = after - before + h * x[0] * (before + after) / 2;
                    set(t, 0, h * (before + after) / 2);
                    if (t > 0) set(t, t, h * x[0] / 2 - 1);
                    set(t, t + 1, h * x[0] / 2 + 1);
                }
            };
            EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
            EXPECT_NEAR(p.x[0], right, 1e-4);
        }
}

// A weak acid falls apart: H A = K HA, where H = A, and A + HA is known. These linear rows tell that all amounts are
// tiny.
TEST(SparseNonlinearUnits, TracesOfAnAcid)
{
    constexpr struct {
        double unit, start;
    } cases[] = {{1, 0}, {1e-5, 0}, {1e-7, 0}, {1e-9, 3}};
    for (const auto [unit, start] : cases) {
        SCOPED_TRACE(testing::Message() << unit << ' ' << start);
        NonlinearProblem p(3, 1, 2);
        p.columns = {{{0, 0}, {2, 1}}, {{0, 0}, {1, 1}, {2, -1}}, {{0, 0}, {1, 1}}};
        for (const Integer j : {0, 1, 2}) {
            p.bound(j, 0, none);
            p.x[j] = start * unit;
        }
        p.bound_row(0, 0, 0);
        p.bound_row(1, 2 * unit, 2 * unit);
        p.bound_row(2, 0, 0);
        p.rows = [unit = unit](const double x[], double c[], const auto& set) {
            c[0] = x[0] * x[1] - unit * x[2];
            set(0, 0, x[1]);
            set(0, 1, x[0]);
            set(0, 2, -unit);
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        for (const Integer j : {0, 1, 2}) EXPECT_NEAR(p.x[j] / unit, 1, 1e-5);
    }
}

// How well ten pieces of soil between two rivers lead water, in m/s, by the heights at which it stands there and the
// rain. Only the outer ones count beside level water, but all are as small.
TEST(SparseNonlinearUnits, WaterInSoil)
{
    constexpr Integer pieces = 10;
    for (const double unit : {1.0, 1e-5}) {
        SCOPED_TRACE(unit);
        NonlinearProblem p(2 * pieces - 1, pieces - 1, 0);
        for (Integer i = 0; i < pieces; ++i) {
            p.bound(i, 0, none);
            p.x[i] = unit;
        }
        for (Integer i = 0; i + 1 < pieces; ++i) {
            for (const Integer j : {i, i + 1}) p.add(i, j);
            for (Integer j = std::max(i - 1, 0); j < std::min(i + 2, pieces - 1); ++j) p.add(i, pieces + j);
            p.bound_row(i, 0.03 * unit, 0.03 * unit);
        }
        const auto height = [](const double x[], Integer i) {
            return i < 0 ? 10.0 : i + 1 == pieces ? 8.0 : x[pieces + i];
        };
        p.objective = [unit = unit](const double x[], double g[]) {
            double sum = 0;
            std::fill_n(g, 2 * pieces - 1, 0.0);
            for (Integer i = 0; i + 1 < pieces; ++i) {
                const double t = (i + 1.0) / pieces,
                             measured = 10 - 2 * t + 1.5 * t * (1 - t) + 0.05 * std::sin(40 * (i + 1));
                const double error = x[pieces + i] - measured, change = 0.1 * (x[i + 1] - x[i]) / unit;
                sum += error * error + change * change;
                g[pieces + i] += 2 * error;
                g[i + 1] += 0.2 * change / unit;
                g[i] -= 0.2 * change / unit;
            }
            return sum;
        };
        p.rows = [height](const double x[], double c[], const auto& set) {
            for (Integer i = 0; i + 1 < pieces; ++i) {
                const double before = height(x, i) - height(x, i - 1), behind = height(x, i + 1) - height(x, i);
                c[i] = x[i] * before - x[i + 1] * behind;
                set(i, i, before);
                set(i, i + 1, -behind);
                set(i, pieces + i, x[i] + x[i + 1]);
                if (i > 0) set(i, pieces + i - 1, -x[i]);
                if (i + 2 < pieces) set(i, pieces + i + 1, -x[i + 1]);
            }
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.f, 0.00696437, 1e-7);
    }
}

// Two bars of 3 m carry their loads at 160 MPa or less, in newtons and square metres, and a weighted sum of their
// stretches has a limit. At the minimum rows are as large as 1e8, though all variables are near 0: that isn't an
// unbounded problem.
TEST(SparseNonlinearUnits, TrussInSquareMetres)
{
    constexpr double density = 7850 * 3, stress = 1.6e8, stretch = 3 / 2.1e11;
    constexpr struct {
        double load[2], share[2], limit, area[2];
    } cases[] = {
        // The limit alone holds: c1 / A1 + c2 / A2 = d at areas that are as the roots of c.
        {{5e4, 5e4}, {1, 0.5}, 0.00274286, {4.4455913e-4, 3.1435078e-4}},
        // And the stress of the second bar.
        {{5e4, 2e5}, {0.1, 0.1}, 0.8e-4 * 32 / 7, {5e-4 / 0.96, 1.25e-3}},
    };
    for (const auto& c : cases)
        for (const double start : {0.01, 0.1, 0.5, 1.0, 2.0})
            for (const double most : {10.0, none}) {
                SCOPED_TRACE(testing::Message() << c.load[1] << ' ' << start << ' ' << most);
                NonlinearProblem p(2, 3, 1);
                p.iobj = 4;
                for (const Integer j : {0, 1}) {
                    for (const Integer i : {j, 2}) p.add(i, j);
                    p.add(3, j, density);
                    p.bound(j, 1e-5, most);
                    p.bound_row(j, -none, stress);
                    p.x[j] = start;
                }
                p.bound_row(2, -none, c.limit);
                p.rows = [&c](const double v[], double f[], const auto& set) {
                    f[2] = 0;
                    for (const Integer j : {0, 1}) {
                        const double factor = c.share[j] * stretch;
                        f[j] = c.load[j] / v[j];
                        f[2] += factor * f[j];
                        set(j, j, -f[j] / v[j]);
                        set(2, j, -factor * f[j] / v[j]);
                    }
                };
                EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
                for (const Integer j : {0, 1}) EXPECT_NEAR(p.x[j] / c.area[j], 1, 1e-4);
            }
}

// Two bars at right angles meet in a loaded joint: their areas, and how far it moves, by which their stresses are
// linear.
TEST(SparseNonlinearUnits, LoadedJoint)
{
    constexpr double root = 0.70710678118654752, stress = 1.6e8, load[] = {5e4, 2e5}, by_stretch = 2.1e11 / 2;
    for (const double start : {1e-3, 2e-3, 5e-3, 1.0}) {
        SCOPED_TRACE(start);
        NonlinearProblem p(4, 2, 3);
        p.iobj = 5;
        for (const Integer j : {0, 1}) {
            for (const Integer k : {0, 1, 2, 3}) p.add(j, k);
            p.add(2, 2 + j, root * by_stretch);
            p.add(3, 2 + j, (j == 0 ? -root : root) * by_stretch);
            p.add(4, j, 7850 * 2);
            p.bound(j, 1e-6, none);
            p.bound_row(j, load[j], load[j]);
            p.bound_row(2 + j, -stress, stress);
            p.x[j] = start;
        }
        p.rows = [&](const double v[], double f[], const auto& set) {
            const double a = root * by_stretch * (v[2] + v[3]), b = root * by_stretch * (v[3] - v[2]);  // the stresses
            for (const Integer i : {0, 1}) {
                const double sign = i == 0 ? -1 : 1;
                f[i] = root * (v[0] * a + sign * v[1] * b);
                set(i, 0, root * a);
                set(i, 1, sign * root * b);
                set(i, 2, 0.5 * by_stretch * (v[0] - sign * v[1]));
                set(i, 3, 0.5 * by_stretch * (v[0] + sign * v[1]));
            }
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        for (const Integer j : {0, 1})
            EXPECT_NEAR(p.x[j] * stress / root / (load[1] + (j == 0 ? load[0] : -load[0])), 1, 1e-5);
    }
}

// Three bars share a limit on their stretches, c1 / A1 + c2 / A2 + c3 / A3 <= d. Slopes are estimated.
TEST(SparseNonlinearUnits, BarsWithoutDerivatives)
{
    const double density = 7850, limit = 2.3e-4, c[] = {2e-7, 1e-7, 1e-8}, length[] = {4.2, 4.5, 2.1};
    for (const double start : {0.003, 0.01, 0.03}) {
        SCOPED_TRACE(start);
        NonlinearProblem p(3, 1, 0);
        double sum = 0;
        for (const Integer j : {0, 1, 2}) {
            p.add(0, j);
            p.bound(j, 1e-5, 0.1);
            p.x[j] = start;
            sum += std::sqrt(c[j] * length[j]);
        }
        p.bound_row(0, -none, limit);
        p.objective = [&](const double v[], double g[]) {
            for (const Integer j : {0, 1, 2}) g[j] = density * length[j];
            return density * (length[0] * v[0] + length[1] * v[1] + length[2] * v[2]);
        };
        p.rows = [&](const double v[], double f[], const auto&) { f[0] = c[0] / v[0] + c[1] / v[1] + c[2] / v[2]; };
        p.options.obj_deriv = p.options.con_deriv = FALSE;
        p.leaves_gradient = [](Integer) { return true; };
        p.leaves_jacobian = [](Integer, Integer) { return true; };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.f / (density * sum * sum / limit), 1, 1e-5);
    }
}

// Values that grow, next to others in squares: two that are nearly equal are told apart in any unit.
TEST(SparseNonlinearUnits, GrowingValues)
{
    constexpr double y[] = {0.5, 0.73, 0.74};
    for (const double unit : {1.0, 1e3, 1e6, 3e6, 1e7}) {
        SCOPED_TRACE(unit);
        NonlinearProblem p(3, 0, 2);
        for (const Integer i : {0, 1}) {
            p.add(i, i, -1);
            p.add(i, i + 1, 1);
            p.bound_row(i, 0, none);
        }
        p.objective = [&](const double v[], double g[]) {
            double sum = 0;
            for (const Integer j : {0, 1, 2}) {
                const double off = v[j] / unit - y[j];
                g[j] = 2 * off / unit;
                sum += off * off;
            }
            return sum;
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        for (const Integer j : {0, 1, 2}) EXPECT_NEAR(p.x[j] / unit, y[j], 1e-5);
    }
}

// A billion among three risks: the variance is beyond the limit for objectives without end, but it doesn't fall.
TEST(SparseNonlinearUnits, LargeBudget)
{
    const double budget = 1e9, risk[] = {1, 2, 3};
    NonlinearProblem p(3, 0, 1);
    for (const Integer j : {0, 1, 2}) {
        p.add(0, j, 1);
        p.bound(j, 0, none);
        p.x[j] = budget / 3;
    }
    p.bound_row(0, budget, budget);
    p.objective = [&](const double v[], double g[]) {
        double sum = 0;
        for (const Integer j : {0, 1, 2}) {
            g[j] = 2 * risk[j] * v[j];
            sum += risk[j] * v[j] * v[j];
        }
        return sum;
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    for (const Integer j : {0, 1, 2}) EXPECT_NEAR(p.x[j] / budget, 6.0 / 11 / risk[j], 1e-6);
}

// Goods go from two stores to two towns, at prices that rise with the amounts. One way is closed by its price, and the
// search begins there.
TEST(SparseNonlinearUnits, ClosedRoute)
{
    const double price[] = {9.05, 17.3, 1e9, 11.1}, rise[] = {8e-5, 8.7e-5, 1.2e-4, 7.5e-6};
    for (const double town : {29712.2, 29720.3, 29731.7}) {
        SCOPED_TRACE(town);
        NonlinearProblem p(4, 0, 5);
        p.iobj = 5;
        for (const Integer j : {0, 1, 2, 3}) {
            p.add(j / 2, j, 1);
            p.add(2 + j % 2, j, 1);
            p.add(4, j, price[j]);
            p.bound(j, 0, none);
        }
        for (const Integer i : {0, 1}) p.bound_row(i, -none, 40200);
        p.bound_row(2, town, town);
        p.bound_row(3, 20500, 20500);
        p.objective = [&](const double v[], double g[]) {
            double sum = 0;
            for (const Integer j : {0, 1, 2, 3}) {
                g[j] = 2 * rise[j] * v[j];
                sum += rise[j] * v[j] * v[j];
            }
            return sum;
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.x[0], town, 1e-3);
        EXPECT_NEAR(p.x[3], 20500, 1e-3);
    }
}

// What costs much stays at 0, and doesn't hide what others gain.
TEST(SparseNonlinearUnits, CostsOfVeryDifferentSizes)
{
    NonlinearProblem p(3, 0, 1);
    p.iobj = 1;
    p.add(0, 0, 4000);
    p.add(0, 2, -0.002);
    p.bound(0, 0, none);
    p.bound(1, 3000, none);
    p.bound(2, -none, 1000);
    p.objective = [](const double[], double g[]) { return g[0] = g[1] = g[2] = 0; };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.f, -2, 1e-8);
}

// Nor does a price that closes one of three ways, wherever it stands among them.
TEST(SparseNonlinearUnits, ClosedWay)
{
    for (const Integer closed : {0, 1, 2})
        for (const bool has_function : {false, true}) {
            SCOPED_TRACE(testing::Message() << closed << ' ' << has_function);
            Vector cost{2, 1};
            cost.insert(cost.begin() + closed, 1e9);
            NonlinearProblem p(3, 0, 2);
            p.iobj = 2;
            for (const Integer j : {0, 1, 2}) {
                p.add(0, j, 1);
                p.add(1, j, has_function ? 0 : cost[j]);
                p.bound(j, 0, none);
            }
            p.bound_row(0, 10, none);
            if (has_function)
                p.objective = [&cost](const double v[], double g[]) {
                    std::copy_n(cost.begin(), 3, g);
                    return cost[0] * v[0] + cost[1] * v[1] + cost[2] * v[2];
                };
            EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
            EXPECT_NEAR(p.f, 10, 1e-6);
        }
}

// An income for two years, of which a part is saved at interest, in any currency. Savings are linear.
TEST(SparseNonlinearUnits, Savings)
{
    for (const double income : {1.0, 1e4, 1e6, 1e8, 1e10}) {
        SCOPED_TRACE(income);
        NonlinearProblem p(3, 0, 2);
        p.objective_columns = 2;
        p.columns = {{{0, 1}}, {{1, 1}}, {{0, 1}, {1, -1.1}}};
        for (const Integer j : {0, 1, 2}) p.bound(j, j < 2 ? 1e-3 * income : 0, none);
        p.bound_row(0, income, income);
        p.bound_row(1, 0, 0);
        p.x = {0.1 * income, 0.1 * income, 0, 0, 0};
        p.objective = [](const double v[], double g[]) {
            for (const Integer j : {0, 1}) g[j] = -1 / v[j];
            return -std::log(v[0]) - std::log(v[1]);
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.x[0] / income, 0.5, 1e-4);
        EXPECT_NEAR(p.x[1] / income, 0.55, 1e-4);
    }
}

// A battery of some MWh buys and sells at the prices of a day, in Wh. Near the best plan steps are rounding errors.
TEST(SparseNonlinearUnits, BatteryInWattHours)
{
    constexpr Integer hours = 24;
    for (int sample = 30; sample < 80; ++sample) {
        SCOPED_TRACE(sample);
        const double room = 1e7 * (1 + sample % 20);
        NonlinearProblem p(3 * hours + 1, 0, hours);
        Vector most(3 * hours + 1, room), price;
        for (Integer t = 0; t < hours; ++t) {
            const Integer out = t, in = hours + t, stored = 2 * hours + t;
            price.push_back((60 + 35 * std::sin(0.2618 * (t - 8)) + 20 * std::sin(7 * t * t + sample)) / 1e6);
            p.add(t, out, 1 / 0.95);
            p.add(t, in, -0.95);
            p.add(t, stored, -1);
            p.add(t, stored + 1, 1);
            p.bound_row(t, 0, 0);
            most[in] = most[out] = room / 4;
        }
        for (Integer j = 0; j < p.n; ++j) {
            p.bound(j, 0, most[j]);
            p.x[j] = sample % 2;
        }
        for (const Integer end : {2 * hours, 3 * hours}) p.bound(end, room / 2, room / 2);
        p.objective = [&](const double v[], double g[]) {
            double f = 0;
            for (Integer t = 0; t < hours; ++t) {
                f += price[t] * (v[hours + t] - v[t]) + 2e-5 / room * v[t] * v[t];
                g[t] = 4e-5 / room * v[t] - price[t];
                g[hours + t] = price[t];
            }
            return f;
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_LT(p.optimality_error(), 1e-3);
    }
}

// Far bounds that only say that there are none tell no sizes where all begins at 0: least 9 x^2 + y^2 where x y >= 1.
TEST(SparseNonlinearUnits, FarBounds)
{
    for (const double most : {1e2, 1e5, 1e8, 1e12, none}) {
        SCOPED_TRACE(most);
        NonlinearProblem p(2, 1, 0);
        for (const Integer j : {0, 1}) p.add(0, j), p.bound(j, j == 0 ? -most : 1, most);
        p.bound_row(0, 1, none);
        p.objective = [](const double v[], double g[]) {
            g[0] = 18 * v[0];
            g[1] = 2 * v[1];
            return 9 * v[0] * v[0] + v[1] * v[1];
        };
        p.rows = [](const double v[], double c[], const auto& set) {
            c[0] = v[0] * v[1];
            set(0, 0, v[1]);
            set(0, 1, v[0]);
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.f, 6, 1e-5);
    }
}

// Nor does a small one that only keeps variables from 0, where they begin: the largest x with x^3 <= y <= x^2, where u
// and v are what is left, and least x^2 + 2 y^2 outside the unit circle.
TEST(SparseNonlinearUnits, StartsNextTo0)
{
    for (const double least : {1e-3, 1e-5, 1e-6}) {
        SCOPED_TRACE(least);
        NonlinearProblem cusp(4, 2, 0);  // x, y, u, v
        for (Integer j = 0; j < 4; ++j) {
            for (const Integer i : {0, 1}) cusp.add(i, j);
            cusp.bound(j, least, 1e3);
            cusp.x[j] = least;
        }
        for (const Integer i : {0, 1}) cusp.bound_row(i, 0, 0);
        cusp.objective = [](const double v[], double g[]) {
            std::fill_n(g, 4, 0.0);
            g[0] = -1;
            return -v[0];
        };
        cusp.rows = [](const double v[], double c[], const auto& set) {
            c[0] = v[0] * v[0] - v[1] - v[2] * v[2];
            c[1] = v[1] - v[0] * v[0] * v[0] - v[3] * v[3];
            const double slope[2][4] = {{2 * v[0], -1, -2 * v[2], 0}, {-3 * v[0] * v[0], 1, 0, -2 * v[3]}};
            for (const Integer i : {0, 1})
                for (Integer j = 0; j < 4; ++j) set(i, j, slope[i][j]);
        };
        EXPECT_EQ(cusp.solve(), XE_NOERROR) << cusp.message;
        EXPECT_NEAR(cusp.x[0], 1, 1e-4);

        NonlinearProblem circle(2, 1, 0);
        for (const Integer j : {0, 1}) circle.add(0, j), circle.bound(j, least, none), circle.x[j] = least;
        circle.bound_row(0, 1, none);
        circle.objective = [](const double v[], double g[]) {
            g[0] = 2 * v[0];
            g[1] = 4 * v[1];
            return v[0] * v[0] + 2 * v[1] * v[1];
        };
        circle.rows = [](const double v[], double c[], const auto& set) {
            c[0] = v[0] * v[0] + v[1] * v[1];
            for (const Integer j : {0, 1}) set(0, j, 2 * v[j]);
        };
        EXPECT_EQ(circle.solve(), XE_NOERROR) << circle.message;
        EXPECT_NEAR(circle.x[0], 1, 1e-4);
    }
}

// The largest rectangle in a quarter of a ring, without derivatives. At the solution nothing is left of the second row,
// but the row is as small as before.
TEST(SparseNonlinearUnits, SmallRectangle)
{
    for (const double unit : {1.0, 1e-2, 1e-4, 1e-6}) {
        SCOPED_TRACE(unit);
        NonlinearProblem p(2, 2, 0);
        for (const Integer j : {0, 1}) {
            for (const Integer i : {0, 1}) p.add(i, j);
            p.bound(j, 0, none);
            p.bound_row(j, 0, none);
            p.x[j] = (j == 0 ? 0.8 : 0.05) * unit;
        }
        p.objective = [unit](const double v[], double[]) { return -v[0] / unit * v[1] / unit; };
        p.rows = [unit](const double v[], double c[], const auto&) {
            c[0] = v[0] / unit * v[0] + v[1] / unit * v[1];
            c[1] = unit - c[0];
        };
        p.options.obj_deriv = p.options.con_deriv = false;
        p.leaves_gradient = [](Integer) { return true; };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        for (const Integer j : {0, 1}) EXPECT_NEAR(p.x[j] / unit, std::sqrt(0.5), 1e-3);
    }
}

// Profits may be counted in any money, all in the objective's row or but for a small part.
TEST(SparseNonlinearUnits, LinearProfits)
{
    for (const double unit : {1e-12, 1e-9, 1.0, 1e5, 1e8, 1e12})
        for (const bool has_function : {false, true}) {
            SCOPED_TRACE(testing::Message() << unit << ' ' << has_function);
            NonlinearProblem p(2, 0, 3);
            p.iobj = 3;
            p.columns = {{{0, 1}, {1, 1}, {2, -3 * unit}}, {{0, 1}, {1, 3}, {2, -2 * unit}}};
            for (const Integer j : {0, 1}) p.bound(j, 1, none);
            p.bound_row(0, -none, 4);
            p.bound_row(1, -none, 6);
            if (has_function)
                p.objective = [unit](const double v[], double g[]) {
                    g[0] = 2e-4 * unit * (v[0] - 2);
                    return 1e-4 * unit * (v[0] - 2) * (v[0] - 2);
                };
            EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
            EXPECT_NEAR(p.x[0], 3, 1e-6);
            EXPECT_NEAR(p.x[1], 1, 1e-6);
        }
}

// No point of the unit disk has X + Y >= 3, however small the rows are.
TEST(SparseNonlinearUnits, NoSolution)
{
    for (const double row : {1.0, 1e-6, 1e-9, 1e-12}) {
        SCOPED_TRACE(row);
        NonlinearProblem p(2, 2, 1);
        p.iobj = 3;
        for (Integer j = 0; j < 2; ++j) {
            for (Integer i = 0; i < 2; ++i) p.add(i, j);
            p.add(2, j, 1);
            p.bound(j, -10, 10);
            p.x[j] = 1;
        }
        p.bound_row(0, -none, row);
        p.bound_row(1, 3 * row, none);
        p.rows = [row](const double v[], double c[], const auto& set) {
            c[0] = row * (v[0] * v[0] + v[1] * v[1]);
            c[1] = row * (v[0] + v[1]);
            for (Integer j = 0; j < 2; ++j) {
                set(0, j, 2 * row * v[j]);
                set(1, j, row);
            }
        };
        EXPECT_EQ(p.solve(), XE_NONLIN_NOT_FEASIBLE) << p.message;
    }
}

// At 0 the row's derivative doesn't tell how small the row is.
TEST(SparseNonlinearUnits, RowsThatShowTheirSizeLater)
{
    for (const double unit : {1e-8, 1e-9, 1e-12, 1e-20}) {
        SCOPED_TRACE(unit);
        NonlinearProblem p(1, 1, 1);
        p.add(0, 0);
        p.add(1, 0, -1);
        p.iobj = 2;
        p.bound(0, -10, 10);
        p.bound_row(0, -none, unit);
        p.rows = [unit](const double v[], double c[], const auto& set) {
            c[0] = unit * v[0] * v[0];
            set(0, 0, 2 * unit * v[0]);
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.x[0], 1, 1e-4);
    }
}

// The spread of 1,000 shares, of amounts that are counted in different units: all of them are free.
TEST(SparseNonlinearUnits, ManyFreeVariables)
{
    constexpr Integer n = 1000;
    for (const double whole : {1e-4, 1.0, 1e6}) {
        SCOPED_TRACE(whole);
        NonlinearProblem p(n, 0, 1);
        for (Integer j = 0; j < n; ++j) {
            p.add(0, j, 1);
            p.bound(j, 0, 0.1 * whole);
            p.x[j] = j < 20 ? 0.05 * whole : 0;
        }
        p.bound_row(0, whole, whole);
        p.objective = [](const double v[], double g[]) {
            double sum = 0;
            for (Integer j = 0; j < n; ++j) {
                const double risk = 1 + j % 4;
                g[j] = 2 * risk * v[j];
                sum += risk * v[j] * v[j];
            }
            return sum;
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        // Shares are inverse to the risks 1, 2, 3 and 4, of which the inverses add up to 25 / 12.
        for (const Integer j : {0, 1, 2, 3, n - 1}) EXPECT_NEAR(p.x[j] / whole, 12.0 / 25 / 250 / (1 + j % 4), 1e-6);
    }
}

// A mass with drag goes from rest to rest, over a distance of 1 with the least effort, in the same time by several
// clocks. All begins at 0, which tells no sizes.
TEST(SparseNonlinearUnits, StartsWithoutSizes)
{
    constexpr Integer steps = 20, speed = steps, place = 2 * steps + 1;
    double effort = 0;
    for (const double second : {1.0, 1e3, 1e6}) {
        SCOPED_TRACE(second);
        const double h = second / steps;
        NonlinearProblem p(3 * steps + 2, steps, steps);
        for (Integer i = 0; i < steps; ++i) {
            for (const Integer j : {i, speed + i, speed + i + 1}) p.add(i, j);
            p.add(steps + i, place + i, -1);
            p.add(steps + i, place + i + 1, 1);
            for (const Integer j : {speed + i, speed + i + 1}) p.add(steps + i, j, -h / 2);
            p.bound_row(i, 0, 0);
            p.bound_row(steps + i, 0, 0);
        }
        for (const Integer j : {speed, speed + steps, place}) p.bound(j, 0, 0);
        p.bound(place + steps, 1, 1);
        p.objective = [h](const double v[], double g[]) {
            double sum = 0;
            for (Integer j = 0; j < 3 * steps + 2; ++j) {
                g[j] = j < steps ? 2 * h * v[j] : 0;
                sum += j < steps ? h * v[j] * v[j] : 0;
            }
            return sum;
        };
        p.rows = [h](const double v[], double c[], const auto& set) {
            for (Integer i = 0; i < steps; ++i) {
                const double from = v[speed + i];
                c[i] = v[speed + i + 1] - from - h * (v[i] - 0.1 * from * from);
                set(i, i, -h);
                set(i, speed + i, -1 + h * 0.2 * from);
                set(i, speed + i + 1, 1);
            }
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        if (effort == 0) effort = p.f;
        EXPECT_NEAR(p.f * std::pow(second, 3) / effort, 1, 1e-5);
        EXPECT_NEAR(effort, 12, 0.1);  // 12 without drag
    }
}

// Power that goes from a generator through a line to a load, with the least losses, in parts of a voltage and of a
// power and in volts and watts. Nothing flows at the start: angles, reactive power and losses are 0, which tells no
// sizes.
TEST(SparseNonlinearUnits, PowerThroughALine)
{
    constexpr double g = 4, b = -10, load = 0.3;  // the line's conductance and susceptance
    double least = 0;
    for (const auto& [volt, watt] : {std::pair(1.0, 1.0), std::pair(2e4, 1e8), std::pair(1e5, 1e9)}) {
        SCOPED_TRACE(volt);
        // Both voltages, the angle of the second, active and reactive power of the generator, reactive power at the
        // load
        NonlinearProblem p(6, 4, 0);
        const double unit[] = {volt, volt, 1, watt, watt, watt}, upper[] = {1.1, 1.1, 1.5, 3, 2, 2};
        for (Integer j = 0; j < 6; ++j) {
            for (Integer i = 0; i < 4; ++i) p.add(i, j);
            p.bound(j, (j < 2 ? 0.9 : j == 3 ? 0 : -upper[j]) * unit[j], upper[j] * unit[j]);
            p.x[j] = j < 2 ? unit[j] : 0;
        }
        for (Integer i = 0; i < 4; ++i) p.bound_row(i, i == 2 ? -load * watt : 0, i == 2 ? -load * watt : 0);
        p.rows = [&](const double x[], double c[], const auto& set) {
            const double v = x[0] / volt, w = x[1] / volt, s = std::sin(x[2]), cs = std::cos(x[2]);
            // What leaves the first node, then the second: active and reactive, but for what comes in there
            const double e[] = {g * cs - b * s, -g * s - b * cs, g * cs + b * s, g * s - b * cs};
            const double d[] = {-g * s - b * cs, -g * cs + b * s, -g * s + b * cs, g * cs + b * s};
            const double own[] = {g, -b, g, -b}, in[] = {x[3], x[4], 0, x[5]};
            for (Integer i = 0; i < 4; ++i) {
                const double u = i < 2 ? v : w;
                c[i] = watt * (own[i] * u * u - v * w * e[i]) - in[i];
                set(i, 0, watt / volt * ((i < 2 ? 2 * own[i] * v : 0) - w * e[i]));
                set(i, 1, watt / volt * ((i < 2 ? 0 : 2 * own[i] * w) - v * e[i]));
                set(i, 2, -watt * v * w * d[i]);
                for (Integer j = 3; j < 6; ++j) set(i, j, i == (j < 5 ? j - 3 : 3) ? -1 : 0);
            }
        };
        p.objective = [&](const double x[], double slope[]) {
            const double v = x[0] / volt, w = x[1] / volt, s = std::sin(x[2]), cs = std::cos(x[2]);
            std::fill_n(slope, 6, 0.0);
            slope[0] = watt / volt * g * 2 * (v - w * cs);
            slope[1] = watt / volt * g * 2 * (w - v * cs);
            slope[2] = watt * g * 2 * v * w * s;
            return watt * g * (v * v + w * w - 2 * v * w * cs);
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        if (least == 0) least = p.f;
        EXPECT_NEAR(p.f / watt, least, 1e-6 * least);
        EXPECT_NEAR(p.x[3] / watt, load + least, 1e-6);  // what is generated is used or lost
    }
}

// A carriage comes to rest at 0 in seven steps, with the least effort from any distance. The linear rows lead the
// variables away from 0.
TEST(SparseNonlinearUnits, ShortWays)
{
    constexpr Integer steps = 7, speed = 0, place = steps, ahead = 2 * steps, back = 3 * steps;
    for (const double way : {1.0, 1e-3, 1e-5}) {
        SCOPED_TRACE(way);
        NonlinearProblem p(4 * steps, 0, 2 * steps);
        for (Integer i = 0; i < steps; ++i) {
            p.add(i, speed + i, 1);
            p.add(i, ahead + i, -1);
            p.add(i, back + i, 1);
            p.add(steps + i, place + i, 1);
            p.bound_row(i, 0, 0);
            p.bound_row(steps + i, i == 0 ? way : 0, i == 0 ? way : 0);
            for (const Integer j : {ahead + i, back + i}) p.bound(j, 0, none);
            if (i + 1 == steps) continue;
            p.add(i + 1, speed + i, -1);
            for (const Integer j : {speed + i, place + i}) p.add(steps + i + 1, j, -1);
        }
        for (const Integer j : {speed, place}) p.bound(j + steps - 1, 0, 0);
        p.objective = [way](const double v[], double g[]) {
            double sum = 0;
            for (Integer j = 0; j < 4 * steps; ++j) {
                g[j] = j < ahead ? 0 : 2 * v[j] / way / way;
                sum += g[j] * v[j] / 2;
            }
            return sum;
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.f, 1.0 / 28, 1e-7);
    }
}

// Only the ends of a string tell a size, and one of them is a rounding error: pi's sine.
TEST(SparseNonlinearUnits, StringBetweenFixedEnds)
{
    NonlinearProblem p(5, 0, 1);
    p.add(0, 0, 1);
    p.bound(0, 1, 1);
    p.bound(4, 1.2e-16, 1.2e-16);
    p.objective = [](const double v[], double g[]) {
        double sum = 0;
        std::fill_n(g, 5, 0.0);
        for (Integer j = 0; j < 4; ++j) {
            const double rise = v[j + 1] - v[j];
            sum += rise * rise / 2;
            g[j] -= rise;
            g[j + 1] += rise;
        }
        return sum;
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    for (Integer j = 0; j < 5; ++j) EXPECT_NEAR(p.x[j], 1 - j / 4.0, 1e-6);
}

// The lightest cantilevers for five loads: metres beside pascals, none of which is next to nothing.
TEST(SparseNonlinearUnits, MetresBesidePascals)
{
    constexpr Integer beams = 5;
    constexpr double modulus = 2.1e11, density = 7850, strength = 2e8;
    const auto length = [](Integer i) { return i % 2 == 0 ? 1 : 0.25; };
    const auto load = [](Integer i) { return 1000.0 * (i + 1); };
    Integer calls = 0;
    for (const double width : {0.02, 0.05, 0.1})
        for (const double height : {0.05, 0.1, 0.2})
            for (const double stress : {5e7, 1e8, 2e8}) {
                NonlinearProblem p(4 * beams, 2 * beams, beams);  // width, height, stress and sag of each
                for (Integer i = 0; i < beams; ++i) {
                    const double most[] = {0.3, 0.5, strength, length(i) / 300},
                                 start[] = {width, height, stress, 0.001};
                    for (Integer k = 0; k < 4; ++k) {
                        p.bound(4 * i + k, k < 2 ? 0.005 : 0, most[k]);
                        p.x[4 * i + k] = start[k];
                        if (k < 3) p.add(2 * i, 4 * i + k);
                        if (k != 2) p.add(2 * i + 1, 4 * i + k);
                    }
                    p.bound_row(2 * i, 6 * load(i) * length(i), 6 * load(i) * length(i));
                    p.bound_row(2 * i + 1, 0, 0);
                    p.add(2 * beams + i, 4 * i, -6);
                    p.add(2 * beams + i, 4 * i + 1, 1);
                    p.bound_row(2 * beams + i, -none, 0);
                }
                p.objective = [&](const double x[], double g[]) {
                    double mass = 0;
                    for (Integer i = 0; i < beams; ++i) {
                        g[4 * i] = density * length(i) * x[4 * i + 1];
                        g[4 * i + 1] = density * length(i) * x[4 * i];
                        g[4 * i + 2] = g[4 * i + 3] = 0;
                        mass += x[4 * i] * g[4 * i];
                    }
                    return mass;
                };
                p.rows = [&](const double x[], double c[], const auto& set) {
                    for (Integer i = 0; i < beams; ++i) {
                        const Integer j = 4 * i, row = 2 * i;
                        const double b = x[j], h = x[j + 1], s = x[j + 2];
                        const double sag = 4 * load(i) * std::pow(length(i), 3) / (modulus * b * h * h * h);
                        c[row] = b * h * h * s;
                        set(row, j, h * h * s);
                        set(row, j + 1, 2 * b * h * s);
                        set(row, j + 2, b * h * h);
                        c[row + 1] = x[j + 3] - sag;
                        set(row + 1, j, sag / b);
                        set(row + 1, j + 1, 3 * sag / h);
                        set(row + 1, j + 3, 1);
                    }
                };
                EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
                calls += p.options.nf_con;
            }
    EXPECT_LT(calls, 8500);
}

// Two pipes share a flow of 1. Each loses height with its square, beside the thousand metres that both have.
TEST(SparseNonlinearUnits, HeightsBesideFlows)
{
    for (const double metre : {1.0, 1e4, 1e6}) {
        SCOPED_TRACE(metre);
        NonlinearProblem p(4, 2, 2);
        p.iobj = 4;
        p.nonlinear_columns = 2;
        p.columns = {{{0, 0}, {2, 1}}, {{1, 0}, {2, 1}}, {{0, -1}, {1, -1}, {3, 1}}, {{0, 1}, {1, 1}}};
        for (const Integer j : {0, 1}) p.bound(j, 0, none), p.bound_row(j, 0, 0), p.x[j] = 0.5;
        for (const Integer j : {2, 3}) p.bound(j, 1000 * metre, none), p.x[j] = 1000 * metre;
        p.bound_row(2, 1, 1);
        p.rows = [metre](const double v[], double c[], const auto& set) {
            const double loss[] = {metre, 4 * metre};
            for (const Integer j : {0, 1}) c[j] = loss[j] * v[j] * v[j], set(j, j, 2 * loss[j] * v[j]);
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.f / metre, 1000 + 4.0 / 9, 1e-4);
    }
}

// The pressure in Pa behind a pipe for 2 l/s: the only point that there is.
TEST(SparseNonlinearUnits, PressureBehindAPipe)
{
    NonlinearProblem p(3, 1, 2);
    p.iobj = 3;
    p.nonlinear_columns = 1;
    p.columns = {{{0, 0}, {1, 1}}, {{0, -1}}, {{0, 1}, {2, 1}}};
    p.x = {0.001, 5e5, 5e5, 0, 0, 0};
    p.bound(1, 5e5, 5e5);
    p.bound_row(0, 0, 0);
    p.bound_row(1, 0.002, 0.002);
    p.rows = [](const double v[], double c[], const auto& set) {
        c[0] = 1e10 * v[0] * std::fabs(v[0]);
        set(0, 0, 2e10 * std::fabs(v[0]));
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.f, 460000, 1);
}

// The smallest circle round (0, 0), (6, 0) and (0, 8), begun with radius 4. At 0 no row tells how to get larger.
TEST(SparseNonlinearUnits, SmallestCircle)
{
    for (const double unit : {1.0, 1e3, 1e4}) {
        SCOPED_TRACE(unit);
        NonlinearProblem p(3, 3, 1);
        p.iobj = 4;
        p.x = {2 * unit, 2 * unit, 4 * unit, 0, 0, 0, 0};
        p.bound(2, 0, none);
        p.add(3, 2, 1);
        for (const Integer i : {0, 1, 2}) {
            for (const Integer j : {0, 1, 2}) p.add(i, j);
            p.bound_row(i, -none, 0);
        }
        p.rows = [unit](const double v[], double c[], const auto& set) {
            const double points[3][2] = {{0, 0}, {6, 0}, {0, 8}};
            for (const Integer i : {0, 1, 2}) {
                const double x = v[0] - unit * points[i][0], y = v[1] - unit * points[i][1];
                c[i] = x * x + y * y - v[2] * v[2];
                set(i, 0, 2 * x);
                set(i, 1, 2 * y);
                set(i, 2, -2 * v[2]);
            }
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.f / unit, 5, 1e-5);
    }
}

// Most return of an amount in two assets whose variance is limited: 0.6 of it in the one that gains and varies more.
TEST(SparseNonlinearUnits, LimitedVariance)
{
    for (const bool lacks_derivatives : {false, true})
        for (const double amount : {1.0, 1e4, 1e8}) {
            SCOPED_TRACE(testing::Message() << lacks_derivatives << ' ' << amount);
            NonlinearProblem p(2, 1, 2);
            p.iobj = 3;
            p.columns = {{{0, 0}, {1, 1}, {2, 0.1}}, {{0, 0}, {1, 1}, {2, 0.05}}};
            for (const Integer j : {0, 1}) p.bound(j, 0, none), p.x[j] = amount / 2;
            p.bound_row(0, -none, 0.016 * amount * amount);
            p.bound_row(1, amount, amount);
            p.rows = [](const double v[], double c[], const auto& set) {
                c[0] = 0.04 * v[0] * v[0] + 0.01 * v[1] * v[1];
                set(0, 0, 0.08 * v[0]);
                set(0, 1, 0.02 * v[1]);
            };
            p.options.direction = Xel_Maximize;
            p.options.con_deriv = !lacks_derivatives;
            p.leaves_jacobian = [&](Integer, Integer) { return lacks_derivatives; };
            EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
            EXPECT_NEAR(p.x[0] / amount, 0.6, 1e-4);
        }
}

// What a rounding error has left of a 0 tells no unit of a variable that otherwise only has a price, in a row or in the
// function: least y - x or -y - x where x <= 1.
TEST(SparseNonlinearUnits, RoundingErrors)
{
    for (const double price : {1, -1})
        for (const bool has_function : {false, true}) {
            NonlinearProblem p(2, 0, 2);
            p.iobj = 2;
            for (const Integer j : {0, 1}) p.bound(j, 0, 4), p.add(1, j, has_function ? 0 : j == 0 ? -1 : price);
            p.add(0, 0, 0.5);
            p.add(0, 1, 0.1 + 0.2 - 0.3);
            p.bound_row(0, -none, 0.5);
            if (has_function)
                p.objective = [price](const double v[], double g[]) {
                    g[0] = -1;
                    g[1] = price;
                    return price * v[1] - v[0];
                };
            EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
            EXPECT_NEAR(p.f, price > 0 ? -1 : -5, 1e-6) << has_function;
        }
}

// Two shares of an amount, at costs of x^2 and 3 y^2. A start of ones tells nothing of it.
TEST(SparseNonlinearUnits, SharesOfLargeAmounts)
{
    for (const double amount : {1.0, 1e6, 1e9, 1e12}) {
        SCOPED_TRACE(amount);
        NonlinearProblem p(2, 0, 1);
        for (const Integer j : {0, 1}) p.add(0, j, 1), p.bound(j, 0, none), p.x[j] = 1;
        p.bound_row(0, amount, amount);
        p.objective = [amount](const double v[], double g[]) {
            const double x = v[0] / amount, y = v[1] / amount;
            g[0] = 2 * x / amount;
            g[1] = 6 * y / amount;
            return x * x + 3 * y * y;
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.f, 0.75, 1e-6);
    }
}

// The point of y = x^2 that is nearest to (6, 3), in units of thousands and more. At 0 the row shows no size.
TEST(SparseNonlinearUnits, NearestPointOfAParabola)
{
    for (const double unit : {1.0, 1e3, 1e4, 1e5}) {
        SCOPED_TRACE(unit);
        NonlinearProblem p(2, 1, 0);
        for (const Integer j : {0, 1}) p.add(0, j);
        p.bound_row(0, 0, 0);
        p.objective = [unit](const double v[], double g[]) {
            g[0] = 2 * (v[0] - 6 * unit);
            g[1] = 2 * (v[1] - 3 * unit);
            return (g[0] * g[0] + g[1] * g[1]) / 4;
        };
        p.rows = [unit](const double v[], double c[], const auto& set) {
            c[0] = v[1] - v[0] * v[0] / unit;
            set(0, 0, -2 * v[0] / unit);
            set(0, 1, 1);
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_LT(p.options.major_iter, 100);
        EXPECT_NEAR(p.x[0] / unit, 2, 1e-6);
    }
}

// The first steps lead so far that the units by the sizes there are wrong again: least exp(x) + exp(-x), 0.01 x + y
// given.
TEST(SparseNonlinearUnits, WrongMoreThanOnce)
{
    for (const double total : {1, 2, 3, 6}) {
        NonlinearProblem p(2, 0, 1);
        p.add(0, 0, 0.01);
        p.add(0, 1, 1);
        p.bound_row(0, total, total);
        p.objective = [](const double v[], double g[]) {
            g[0] = std::exp(v[0]) - std::exp(-v[0]);
            g[1] = 0;
            return std::exp(v[0]) + std::exp(-v[0]);
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.f, 2, 1e-6) << total;
    }
}

// Near 0 a variable isn't taken for a small one where the functions don't notice it.
TEST(SparseNonlinearUnits, WrongSlopesNear0)
{
    for (const double start : {1e-3, 1e-9, 1e-12}) {
        SCOPED_TRACE(start);
        NonlinearProblem p(1, 0, 1);
        p.add(0, 0, 1);
        p.x[0] = start;
        p.options.verify_grad = Xel_NoCheck;
        p.objective = [](const double v[], double g[]) {
            g[0] = -2 * (v[0] - 1);
            return (v[0] - 1) * (v[0] - 1);
        };
        EXPECT_EQ(p.solve(), XE_NO_IMPROVE) << p.message;
    }
}

// The variance of daily returns follows the one before: its constant is about 1e-5 where returns are as they come.
// Without derivatives that takes other differences than for the parts near 1.
TEST(SparseNonlinearUnits, VarianceOfRawReturns)
{
    Vector returns;
    std::minstd_rand random(2);
    double variance = 1e-4, total = 0;
    for (Integer day = 0; day < 500; ++day) {
        double sum = -6;  // of twelve numbers: nearly normal
        for (Integer k = 0; k < 12; ++k) sum += random() / 2147483647.0;
        returns.push_back(std::sqrt(variance) * sum);
        variance = 5e-6 + (0.1 * sum * sum + 0.85) * variance;
        total += returns.back() * returns.back();
    }
    const double mean = total / returns.size();
    const auto unlikeliness = [&](const double v[]) {
        double h = mean, f = 0;
        for (const double r : returns) {
            f += std::log(h) + r * r / h;
            h = v[0] + v[1] * r * r + v[2] * h;
        }
        return f / 2;
    };
    for (const double constant : {1e-6, 1e-5, mean / 20, mean}) {
        SCOPED_TRACE(constant);
        NonlinearProblem p(3, 0, 1);
        for (const Integer j : {1, 2}) p.add(0, j, 1);
        for (Integer j = 0; j < 3; ++j) p.bound(j, 0, 1);
        p.bound_row(0, -none, 0.999);
        p.x = {constant, 0.1, 0.8, 0};
        p.options.obj_deriv = FALSE;
        p.leaves_gradient = [](Integer) { return true; };
        p.objective = [&](const double v[], double[]) { return unlikeliness(v); };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        for (Integer j = 0; j < 3; ++j)
            for (const double factor : {0.99, 1.01}) {
                Vector other = p.x;
                other[j] *= factor;
                EXPECT_GT(unlikeliness(other.data()), p.f) << j << ' ' << factor;
            }
    }
}

// A start next to 0 may be no size: in units of it, the way from there would be long.
TEST(SparseNonlinearUnits, ProfitFromNearlyNothing)
{
    for (const double start : {1e-6, 1e-4}) {
        NonlinearProblem p(1, 0, 1);
        p.iobj = -1;
        p.add(0, 0);
        p.bound(0, 0, none);
        p.x[0] = start;
        p.options.obj_deriv = FALSE;
        p.leaves_gradient = [](Integer) { return true; };
        p.objective = [](const double v[], double[]) { return v[0] * v[0] - 10 * v[0]; };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.x[0], 5, 1e-6);
        EXPECT_LE(p.options.major_iter, 10) << start;
    }
}

// Between points as near as a small start suggests, F has no slope in three decimals.
TEST(SparseNonlinearUnits, RoundedValuesFromNearlyNothing)
{
    for (const double start : {1e-6, 1e-4, 5e-4, 0.002, 0.005, 0.01, 0.03}) {
        NonlinearProblem p(2, 0, 1);
        p.add(0, 0);
        p.x = {start, start, 0};
        p.options.obj_deriv = FALSE;
        p.leaves_gradient = [](Integer) { return true; };
        p.objective = [](const double v[], double[]) {
            const double a = v[0] - 100, b = v[1] - 10;
            return std::round(1000 * (a * a + b * b)) / 1000;
        };
        p.solve();
        EXPECT_LE(p.f, 0.1) << start << ' ' << p.message;
    }
}

// A battery of 50 V is charged at a rate of 3e-6 / s. As long as its voltage is 0 the rate has no slope, and its size
// counts all the same.
TEST(SparseNonlinearUnits, RateBesideNothing)
{
    for (const double start : {0.8, 1.3, 2.0}) {
        constexpr double rate = 3e-6;
        NonlinearProblem p(2, 0, 1);
        p.add(0, 0);
        p.bound(1, 0, 1);
        p.x = {0, start * rate, 0};
        p.options.obj_deriv = FALSE;
        p.leaves_gradient = [](Integer) { return true; };
        p.objective = [](const double v[], double[]) {
            double sum = 0;
            for (double t = 0; t < 9e5; t += 1e5)
                sum += std::pow(v[0] * (1 - std::exp(-v[1] * t)) - 50 * (1 - std::exp(-rate * t)), 2);
            return sum;
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.x[1] / rate, 1, 1e-4) << start;
    }
}

// 500 exp(-rate t), rounded to a decimal, from 400 and half to twice the rate.
TEST(SparseNonlinearUnits, RatesOfAnySize)
{
    for (const double rate : {1e-4, 0.003, 0.03, 0.3})
        for (const double start : {0.5, 0.7, 1.0, 1.4, 2.0}) {
            NonlinearProblem p(2, 0, 1);
            p.add(0, 0);
            p.x = {400, start * rate, 0};
            p.options.obj_deriv = FALSE;
            p.leaves_gradient = [](Integer) { return true; };
            p.objective = [=](const double v[], double[]) {
                double sum = 0;
                for (int i = 0; i <= 10; ++i) {
                    const double t = 0.3 * i / rate, y = std::round(5000 * std::exp(-rate * t)) / 10;
                    sum += std::pow(v[0] * std::exp(-v[1] * t) - y, 2);
                }
                return sum;
            };
            p.solve();
            EXPECT_NEAR(p.x[0], 500, 0.1) << rate << ' ' << start << ' ' << p.message;
            EXPECT_NEAR(p.x[1] / rate, 1, 1e-3) << rate << ' ' << start;
        }
}

// A minimum between equal values takes no more of them near 0 than at 1/2, but for one at the start.
TEST(SparseNonlinearUnits, MinimumBetweenEqualValues)
{
    const auto count_values = [](double place) {
        NonlinearProblem p(1, 0, 1);
        p.add(0, 0);
        p.x = {place, 0};
        p.options.obj_deriv = FALSE;
        p.leaves_gradient = [](Integer) { return true; };
        p.objective = [=](const double v[], double[]) { return 1 + std::pow(v[0] / place - 1, 2); };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        return p.options.nf;
    };
    EXPECT_LE(count_values(0x1p-11), count_values(0.5) + 1);
}

// The variance of four returns. That a second variable has no slope is no reason to doubt it.
TEST(SparseNonlinearUnits, VarianceBesideUnusedVariable)
{
    for (const double start : {6.2e-6, 8.4e-6, 1.6e-5})
        for (const double unused : {1.5e-5, 3e-4, 0.2}) {
            NonlinearProblem p(2, 0, 1);
            p.add(0, 0);
            p.bound(0, 1e-12, none);
            p.x = {start, unused, 0};
            p.options.obj_deriv = FALSE;
            p.leaves_gradient = [](Integer) { return true; };
            p.objective = [](const double v[], double[]) { return 4 * std::log(v[0]) + 7.5e-5 / v[0]; };
            EXPECT_EQ(p.solve(), XE_NOERROR) << start << ' ' << unused << ' ' << p.message;
            EXPECT_NEAR(p.x[0] / 1.875e-5, 1, 1e-4);
        }
}

// Least exp(-x) + x / 3, which is 0.6995, in four decimals: next to 0 these hide the way, though not that there is one.
TEST(SparseNonlinearUnits, SlopeThatLeadsNowhere)
{
    for (const double start : {1e-6, 1e-5, 1e-4, 0.005}) {
        NonlinearProblem p(1, 0, 1);
        p.add(0, 0);
        p.bound(0, 0, none);
        p.x = {start, 0};
        p.options.obj_deriv = FALSE;
        p.leaves_gradient = [](Integer) { return true; };
        p.objective = [](const double v[], double[]) { return std::round(1e4 * (std::exp(-v[0]) + v[0] / 3)) / 1e4; };
        const bool succeeds = p.solve() == XE_NOERROR;
        EXPECT_EQ(succeeds, p.f < 0.71) << start << ' ' << p.f;
    }
}

// A budget of 1 is shared among channels that saturate. In cents the profit shows no slope over the intervals that
// shares suggest. The most is 563.304, where the slopes are equal.
TEST(SparseNonlinearUnits, ProfitInCents)
{
    constexpr double most[] = {260, 40, 290, 270}, half[] = {0.1, 0.4, 0.3, 0.1};
    for (const double start : {0.25, 0.2}) {
        NonlinearProblem p(4, 0, 1);
        for (Integer j = 0; j < 4; ++j) p.add(0, j, 1), p.bound(j, 0, none), p.x[j] = start;
        p.bound_row(0, -none, 1);
        p.options.direction = Xel_Maximize;
        p.options.obj_deriv = FALSE;
        p.leaves_gradient = [](Integer) { return true; };
        p.objective = [&](const double v[], double[]) {
            double sum = 0;
            for (Integer j = 0; j < 4; ++j) sum += most[j] * v[j] / (v[j] + half[j]);
            return std::round(100 * sum) / 100;
        };
        p.solve();
        EXPECT_NEAR(p.f, 563.30, 0.05) << start << ' ' << p.message;
    }
}

// A polynomial in x from 0 to 100 is fitted to points that leave alternating binomial coefficients: these are
// orthogonal to it. Slopes at the start are so steep that their unit hides what is left of them.
TEST(SparseNonlinearUnits, PolynomialInRawX)
{
    for (const Integer degree : {4, 5, 6}) {
        SCOPED_TRACE(degree);
        const Integer points = degree + 2;
        Vector at(points), y(points);
        double left = 1, least = 0;
        for (Integer i = 0; i < points; ++i) {
            at[i] = 100.0 * i / (points - 1);
            y[i] = 10 + at[i] / 10 + left;
            least += left * left;
            left *= -1.0 * (points - 1 - i) / (i + 1);
        }
        NonlinearProblem p(degree + 1, 0, 1);
        p.iobj = -1;
        for (Integer j = 0; j <= degree; ++j) p.add(0, j), p.x[j] = 1;
        p.objective = [&](const double v[], double g[]) {
            double sum = 0;
            std::fill_n(g, degree + 1, 0.0);
            for (Integer i = 0; i < points; ++i) {
                double error = -y[i], power = 1;
                for (Integer j = 0; j <= degree; ++j, power *= at[i]) error += v[j] * power;
                power = 1;
                for (Integer j = 0; j <= degree; ++j, power *= at[i]) g[j] += 2 * error * power;
                sum += error * error;
            }
            return sum;
        };
        const Integer code = p.solve();
        EXPECT_TRUE(code != XE_NOERROR || p.f < 1.01 * least) << p.f << " instead of " << least;
    }
}

// An exact fit is one in any unit: what is left of its slopes may look large there, but leads nowhere.
TEST(SparseNonlinearUnits, ExactFitInLargeUnits)
{
    for (const double unit : {1.0, 1e6, 1e9, 1e12})
        for (const double start : {-1.2, 0.1, 3.0}) {
            SCOPED_TRACE(testing::Message() << unit << ' ' << start);
            NonlinearProblem p(2, 0, 1);
            p.iobj = -1;
            for (const Integer j : {0, 1}) p.add(0, j);
            p.x = {start, 1, 0};
            p.objective = [unit](const double v[], double g[]) {
                const double a = v[1] - v[0] * v[0], b = 1 - v[0];
                g[0] = unit * (-400 * a * v[0] - 2 * b);
                g[1] = unit * 200 * a;
                return unit * (100 * a * a + b * b);
            };
            EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
            EXPECT_NEAR(p.x[0], 1, 1e-6);
        }
}

}  // namespace
