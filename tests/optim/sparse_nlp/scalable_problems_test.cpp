// Problems that can have any size, most with a thousand variables and more, whose solutions their multipliers prove.
#include <complex>

#include "scalable_problems.hpp"

namespace {

using namespace xel::test;

enum Supplied { all, some, no_derivatives };

template <class Problem>
void solves(Problem& p, Supplied supplied)
{
    SCOPED_TRACE(testing::Message() << p.n << " variables, derivatives " << supplied);
    p.options.obj_deriv = p.options.con_deriv = supplied == all;
    if (supplied != all) {
        p.leaves_gradient = [=](Integer j) { return supplied == no_derivatives || j % 2 != 0; };
        p.leaves_jacobian = [=](Integer i, Integer j) { return supplied == no_derivatives || (i + j) % 2 == 0; };
    }
    const Integer code = p.solve();
    EXPECT_TRUE(code == XE_NOERROR || (supplied != all && code == XE_NOT_REQUIRED_ACC)) << p.message;
    EXPECT_LT(p.optimality_error(), supplied == all ? 1e-6 : 1e-4);
}

TEST(ScalableNonlinearPrograms, ChainOfEquations)
{
    for (const Supplied supplied : {all, some, no_derivatives}) {
        ChainedRosenbrock p(1000);
        solves(p, supplied);
    }
    ChainedRosenbrock large(16000);
    solves(large, all);
    EXPECT_LT(large.options.nf, 100);
}

TEST(ScalableNonlinearPrograms, OptimalControl)
{
    for (const Supplied supplied : {all, some, no_derivatives}) {
        Pendulum p(200);
        solves(p, supplied);
    }
    // The trapezoidal rule errs with the square of the step.
    double effort[3];
    for (const Integer k : {0, 1, 2}) {
        Pendulum p((200 << k) + 1);
        solves(p, all);
        effort[k] = p.f;
    }
    EXPECT_NEAR((effort[1] - effort[0]) / (effort[2] - effort[1]), 4.0, 0.5);
}

// The multipliers of quadratic programs that end too early tell nothing.
TEST(ScalableNonlinearPrograms, FewMinorIterations)
{
    Oscillator p(200);
    p.options.minor_iter_lim = 20;
    solves(p, all);
    EXPECT_NEAR(p.f, 4.3208, 1e-4);
    EXPECT_LE(p.options.major_iter, 30);
}

TEST(ScalableNonlinearPrograms, ObstacleUnderASurface)
{
    for (const Supplied supplied : {all, some}) {
        MinimalSurface p(supplied == all ? 40 : 16);
        p.options.max_sb = p.n;
        solves(p, supplied);
    }
}

TEST(ScalableNonlinearPrograms, InfeasibleControl)
{
    Pendulum p(200, 0.05);  // too weak a motor
    EXPECT_EQ(p.solve(), XE_NONLIN_NOT_FEASIBLE);
    EXPECT_GT(p.sinf, 1.0);
    EXPECT_GT(p.ninf, 0);
}

// As far as a hang glider gets through an upwind, in few steps. A metre per second at the start is worth so much way
// that violations pay unless their price rises.
TEST(ScalableNonlinearPrograms, GliderInFewSteps)
{
    using Number = std::complex<double>;
    for (const Integer steps : {10, 12, 16}) {
        SCOPED_TRACE(steps);
        const Integer time = 5 * (steps + 1);  // behind place, height, their speeds and the lift, moment by moment
        NonlinearProblem p(time + 1, 4 * steps, 0);
        for (Integer i = 0; i <= steps; ++i) {
            const double part = 1.0 * i / steps, start[] = {1323 * part, 1000 - 100 * part, 13.23, -1.288, 0.7};
            const bool is_end = i == 0 || i == steps;
            for (Integer k = 0; k < 5; ++k) {
                p.x[5 * i + k] = start[k];
                if (k == 4) p.bound(5 * i + k, 0, 1.4);
                else if (is_end && (k > 0 || i == 0)) p.bound(5 * i + k, start[k], start[k]);
                else if (k % 2 == 0) p.bound(5 * i + k, 0, none);
            }
        }
        p.x[time] = 100;
        p.bound(time, 0, none);
        const auto change = [](const Number v[], Integer k) -> Number {
            if (k < 2) return v[k + 2];
            const Number r = (v[0] / 100.0 - 2.5) * (v[0] / 100.0 - 2.5), sinking = v[3] - 2.5 * (1.0 - r) * exp(-r);
            const Number speed = sqrt(v[2] * v[2] + sinking * sinking), lift = 7.91 * v[4] * speed;
            const Number drag = 7.91 * (0.034 + 0.069662 * v[4] * v[4]) * speed;
            return k == 2 ? -(lift * sinking + drag * v[2]) / 100.0 : (lift * v[2] - drag * sinking) / 100.0 - 9.81;
        };
        for (Integer row = 0; row < 4 * steps; ++row) {
            for (Integer j = 0; j < 10; ++j) p.add(row, row / 4 * 5 + j);
            p.add(row, time);
            p.bound_row(row, 0, 0);
        }
        p.rows = [&](const double x[], double c[], const auto& set) {
            constexpr double tiny = 1e-30;  // an imaginary change gives derivatives without cancellation
            for (Integer row = 0; row < 4 * steps; ++row) {
                const Integer from = row / 4 * 5, k = row % 4;
                Number v[11];
                for (Integer j = 0; j < 11; ++j) v[j] = x[j < 10 ? from + j : time];
                for (Integer j = 0; j < 11; ++j) {
                    v[j] += Number(0, tiny);
                    const Number e = v[5 + k] - v[k] - 0.5 * v[10] / (1.0 * steps) * (change(v, k) + change(v + 5, k));
                    v[j] = v[j].real();
                    c[row] = e.real();
                    set(row, j < 10 ? from + j : time, e.imag() / tiny);
                }
            }
        };
        p.objective = [&](const double x[], double g[]) {
            std::fill_n(g, time + 1, 0.0);
            g[time - 5] = -1;
            return -x[time - 5];
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_LT(p.optimality_error(), 1e-6);
    }
}

// A beam on two supports sags by its weight. How neighbours are coupled is learnt step by step.
TEST(ScalableNonlinearPrograms, SaggingBeam)
{
    constexpr Integer n = 40;
    NonlinearProblem p(n + 1, 0, 1);
    p.add(0, 0, 1);
    for (const Integer j : {0, n}) p.bound(j, 0, 0);
    p.objective = [](const double y[], double g[]) {
        constexpr double stiffness = 1.0 * n * n * n, weight = 1.0 / n;
        double energy = 0;
        std::fill_n(g, n + 1, weight);
        for (Integer j = 0; j <= n; ++j) energy += weight * y[j];
        for (Integer j = 1; j < n; ++j) {
            const double bend = y[j - 1] - 2 * y[j] + y[j + 1];
            energy += stiffness * bend * bend / 2;
            g[j - 1] += stiffness * bend;
            g[j] -= 2 * stiffness * bend;
            g[j + 1] += stiffness * bend;
        }
        return energy;
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_LT(p.options.major_iter, 400);
    EXPECT_NEAR(240 * p.f, std::pow(n, -4.0) - 1, 1e-6);
}

// A smooth course through 3,000 points near 2 leaves all bounds, where it begins, however many steps it may take.
TEST(ScalableNonlinearPrograms, SmoothingFromBounds)
{
    constexpr Integer n = 3000;
    NonlinearProblem p(n, 0, 1);
    p.add(0, 0, 1);
    for (Integer j = 0; j < n; ++j) p.bound(j, 0, none);
    p.objective = [](const double x[], double g[]) {
        double sum = 0;
        for (Integer j = 0; j < n; ++j) {
            const double error = x[j] - 2 - std::sin(0.01 * j) - 0.1 * (j * 7 % 11 - 5);
            const double change = j > 0 ? x[j] - x[j - 1] : 0;
            sum += error * error + change * change;
            g[j] = 2 * error + 2 * change;
            if (j > 0) g[j - 1] -= 2 * change;
        }
        return sum;
    };
    p.options.major_iter_lim = 10000;
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_LT(p.optimality_error(), 1e-6);
    EXPECT_LT(p.options.nf, 500);
}

// Functions of some more variables than a full model of the Hessian serves, and a quadratic one of few whose curvatures
// differ by 1e8: what their steps tell isn't thrown away.
TEST(ScalableNonlinearPrograms, RemembersCurvature)
{
    NonlinearProblem valleys(80, 0, 1), quadratic(8, 0, 1);
    for (Integer j = 0; j < 80; ++j) valleys.x[j] = j % 2 == 0 ? -1.2 : 1;
    valleys.objective = [](const double x[], double g[]) {
        double sum = 0;
        for (Integer j = 0; j < 80; j += 2) {
            const double curve = x[j + 1] - x[j] * x[j];
            sum += 100 * curve * curve + (1 - x[j]) * (1 - x[j]);
            g[j] = -400 * curve * x[j] - 2 * (1 - x[j]);
            g[j + 1] = 200 * curve;
        }
        return sum;
    };
    quadratic.objective = [](const double x[], double g[]) {
        double sum = 0;
        std::fill_n(g, 8, 0.0);
        for (Integer j = 0; j < 8; ++j) {
            const double weight = std::pow(1e8, j / 7.0), error = x[j] + 0.5 * x[(j + 1) % 8] - 1;
            sum += weight * error * error;
            g[j] += 2 * weight * error;
            g[(j + 1) % 8] += weight * error;
        }
        return sum;
    };
    for (NonlinearProblem* const p : {&valleys, &quadratic}) {
        p->iobj = -1;
        p->add(0, 0, 0);
        EXPECT_EQ(p->solve(), XE_NOERROR) << p->message;
        EXPECT_NEAR(p->f, 0, 1e-10);
        EXPECT_LT(p->options.nf, 200);
    }
}

// The conductivities q of a rod are fitted to its temperatures u, where -(q u')' = 5. Steps across such rows tell a
// curvature that isn't there.
TEST(ScalableNonlinearPrograms, ConductivitiesOfARod)
{
    constexpr Integer points = 50;
    constexpr double h = 1.0 / (points + 1);
    const auto conductivity = [](Integer i) { return 1 + 0.5 * std::sin(6.0 * i / points); };
    Vector seen(points);
    double resistance = 1, fall = 0, now = 0;  // of the first piece, which is known
    for (Integer i = 0; i < points; ++i) {
        resistance += 1 / conductivity(i);
        fall += 5 * h * (i + 1) / conductivity(i);
    }
    for (Integer i = 0; i < points; ++i)
        seen[i] = now += h * (fall / resistance - 5 * h * i) / (i == 0 ? 1 : conductivity(i - 1));

    NonlinearProblem p(2 * points, points, 0);  // the conductivity behind each point, then the temperatures
    for (Integer i = 0; i < points; ++i) {
        p.bound(i, 0.1, 10);
        p.x[i] = 1;
        p.bound_row(i, -5, -5);
        for (const Integer beside : {i - 1, i, i + 1}) {
            if (beside < 0 || beside >= points) continue;
            if (beside <= i) p.add(i, beside);
            p.add(i, points + beside);
        }
    }
    p.objective = [&](const double x[], double g[]) {
        double sum = 0;
        for (Integer i = 0; i < points; ++i) {
            const double q = x[i] - conductivity(i), u = x[points + i] - seen[i];
            sum += h * (0.01 * q * q + u * u);
            g[i] = 0.02 * h * q;
            g[points + i] = 2 * h * u;
        }
        return sum;
    };
    p.rows = [&](const double x[], double c[], const auto& set) {
        const double* const u = x + points;
        for (Integer i = 0; i < points; ++i) {
            const double q = x[i], before = i > 0 ? x[i - 1] : 1;
            const double next = i + 1 < points ? u[i + 1] : 0, last = i > 0 ? u[i - 1] : 0;
            c[i] = (q * (next - u[i]) - before * (u[i] - last)) / h / h;
            set(i, i, (next - u[i]) / h / h);
            set(i, points + i, -(q + before) / h / h);
            if (i + 1 < points) set(i, points + i + 1, q / h / h);
            if (i == 0) continue;
            set(i, i - 1, -(u[i] - last) / h / h);
            set(i, points + i - 1, before / h / h);
        }
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.f, 0, 1e-8);
    EXPECT_LT(p.options.nf, 1000);
}

// A soap film in a square frame, held up by a disc. Programs that bring nodes to the disc and away again take few
// iterations, which are slow among so many free nodes, and leave enough for all steps.
TEST(ScalableNonlinearPrograms, SoapFilmOnADisc)
{
    constexpr Integer k = 31, n = k * k;
    constexpr double h = 1.0 / (k + 1);
    NonlinearProblem p(n, 0, 1);
    p.add(0, 0, 1);
    for (Integer j = 0; j < n; ++j) {
        const double x = (j / k + 1) * h - 0.5, y = (j % k + 1) * h - 0.5;
        p.bound(j, x * x + y * y < 0.04 ? 1 : -none, none);
    }
    p.objective = [](const double x[], double g[]) {
        const auto inside = [](Integer i, Integer j) { return i >= 0 && j >= 0 && i < k && j < k; };
        const auto height = [&](Integer i, Integer j) { return inside(i, j) ? x[i * k + j] : 0.0; };
        double area = 0;
        std::fill_n(g, n, 0.0);
        for (Integer i = -1; i <= k; ++i)
            for (Integer j = -1; j <= k; ++j)
                for (const Integer to : {-1, 1}) {  // half of the cells on both sides
                    const double u = height(i + to, j) - height(i, j), v = height(i, j + to) - height(i, j);
                    const double root = std::sqrt(h * h + u * u + v * v), part = 0.5 * h / root;
                    area += 0.5 * h * root;
                    if (inside(i + to, j)) g[(i + to) * k + j] += part * u;
                    if (inside(i, j + to)) g[i * k + j + to] += part * v;
                    if (inside(i, j)) g[i * k + j] -= part * (u + v);
                }
        return area;
    };
    for (const Integer most : {2500, 10000}) {
        std::fill(p.x.begin(), p.x.end(), 0.5);
        p.options.iter_lim = most;
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_LT(p.optimality_error(), 1e-6);
        EXPECT_LT(p.options.iter, 2500);
    }
}

// The cheapest of 190 shares fill the total, whether a function or a row holds the costs. Only the first one has a
// curve.
TEST(ScalableNonlinearPrograms, LinearCosts)
{
    constexpr Integer n = 190;
    const auto cost = [](Integer j) { return 1 + j * 5 % 7 / 7.0; };
    for (const Integer in_function : {101, 141, 161}) {
        NonlinearProblem p(n, 0, 2);
        p.objective_columns = in_function;
        p.iobj = 2;
        for (Integer j = 0; j < n; ++j) {
            p.add(0, j, 1);
            if (j >= in_function) p.add(1, j, cost(j));
            p.bound(j, 0, 10);
            p.x[j] = 2;
        }
        p.bound_row(0, 2 * n, 2 * n);
        p.objective = [&](const double x[], double g[]) {
            double sum = 0.5 * (x[0] - 3) * (x[0] - 3);
            for (Integer j = 0; j < in_function; ++j) {
                g[j] = cost(j) + (j == 0 ? x[0] - 3 : 0);
                sum += cost(j) * x[j];
            }
            return sum;
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_LT(p.optimality_error(), 1e-6);
    }
}

}  // namespace
