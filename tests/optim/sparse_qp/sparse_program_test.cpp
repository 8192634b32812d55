// Sparse linear and quadratic programs, whose solutions are proved by their multipliers.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <functional>
#include <numeric>
#include <random>
#include <string>
#include <vector>

#include "optim/sparse_qp/program_solver.hpp"
#include "support/error_record.hpp"
#include "xel/e04.h"

namespace {

using Vector = std::vector<double>;
constexpr double none = 1e20;

class SparseProgram : public testing::Test {
protected:
    struct Program {
        Integer n, m;  // the last row is the objective, if there is one
        bool has_objective = true;
        Vector a, bl, bu;
        std::vector<Integer> ha, ka{0};
        Vector h;  // the Hessian's lower triangle by rows, for the first ncolh variables
        Integer ncolh = 0;

        void end_column() { ka.push_back(static_cast<Integer>(a.size())); }
        void add(Integer row, double value)
        {
            ha.push_back(row + 1);
            a.push_back(value);
        }
        // The last row sums up what the others miss.
        void add_deviations()
        {
            for (Integer i = 0; i < m - 1; ++i)
                for (const double sign : {1, -1}) {
                    add(i, sign);
                    add(m - 1, 1);
                    end_column();
                }
        }
        double hessian(Integer i, Integer j) const { return i < j ? hessian(j, i) : h[i * (i + 1) / 2 + j]; }
        void multiply(const double x[], double hx[]) const
        {
            for (Integer i = 0; i < ncolh; ++i) {
                hx[i] = 0.0;
                for (Integer j = 0; j < ncolh; ++j) hx[i] += hessian(i, j) * x[j];
            }
        }
    };

    // Without elements and bounds yet; all variables have a part in the Hessian.
    static Program quadratic_program(Integer n, Integer m)
    {
        return {.n = n,
                .m = m,
                .a = {},
                .bl = Vector(n + m, -none),
                .bu = Vector(n + m, none),
                .ha = {},
                .h = {},
                .ncolh = n};
    }

    void SetUp() override
    {
        e04xxc(&options);
        options.list = FALSE;
        options.print_level = Xel_NoPrint;
    }
    void TearDown() override { e04xzc(&options, "all", nullptr); }

    Integer solve(const Program& p)
    {
        x.resize(p.n + p.m);
        Xel_Comm comm{};
        comm.flag = -3;
        comm.user_data = const_cast<Program*>(&p);
        const auto multiply = [](Integer, const double v[], double hv[], Xel_Comm* c) {
            static_cast<const Program*>(c->user_data)->multiply(v, hv);
        };
        const Integer iobj = p.has_objective ? p.m : 0;
        e04nkc(p.n, p.m, static_cast<Integer>(p.a.size()), iobj, p.ncolh, p.ncolh > 0 ? +multiply : nullptr, p.a.data(),
               p.ha.data(), p.ka.data(), p.bl.data(), p.bu.data(), x.data(), &ninf, &sinf, &obj, &options, &comm,
               &fail);
        EXPECT_EQ(comm.flag, -3);  // the caller's own
        return fail.code;
    }

    // The point is feasible, the multipliers are the gradient of the Lagrangian, and have the signs of an optimum.
    void expect_optimum(const Program& p, double tolerance = 1e-7)
    {
        const double* const lambda = options.lambda;
        const double sign = options.minimize == FALSE ? -1.0 : 1.0;
        Vector activity(p.m), slope(p.n);
        if (p.ncolh > 0) p.multiply(x.data(), slope.data());
        double value = 0.0;
        for (Integer j = 0; j < p.n; ++j) {
            value += 0.5 * x[j] * slope[j];
            for (Integer k = p.ka[j]; k < p.ka[j + 1]; ++k) {
                const Integer i = p.ha[k] - 1;
                activity[i] += p.a[k] * x[j];
                slope[j] += p.has_objective && i == p.m - 1 ? p.a[k] : -p.a[k] * lambda[p.n + i];
            }
            EXPECT_NEAR(slope[j], lambda[j], tolerance) << j;
        }
        if (p.has_objective) value += activity[p.m - 1];
        EXPECT_NEAR(obj, value, tolerance * (1.0 + std::fabs(value)));
        for (Integer j = 0; j < p.n + p.m - p.has_objective; ++j) {
            const double at = j < p.n ? x[j] : activity[j - p.n];
            EXPECT_GE(at, p.bl[j] - tolerance) << j;
            EXPECT_LE(at, p.bu[j] + tolerance) << j;
            if (std::fabs(lambda[j]) > tolerance) {
                EXPECT_NEAR(at, sign * lambda[j] > 0.0 ? p.bl[j] : p.bu[j], tolerance) << j;
            }
        }
    }

    double element() { return std::uniform_real_distribution<double>(-1.0, 1.0)(generator); }
    bool chance(double share) { return std::uniform_real_distribution<double>()(generator) < share; }

    // A program made around its solution: each multiplier decides which bound holds. Its last row is the objective.
    Program program_with_solution(Integer n, Integer m, double density, Integer ncolh, double& optimum)
    {
        Program p;
        p.n = n;
        p.m = m + 1;
        p.ncolh = ncolh;
        Vector root(ncolh * ncolh), at(n), multiplier(n + m), activity(m);
        for (double& r : root) r = chance(0.3) ? element() : 0.0;
        for (Integer i = 0; i < ncolh; ++i)
            for (Integer j = 0; j <= i; ++j) {
                p.h.push_back(0.0);
                for (Integer k = 0; k < ncolh / 2 + 1; ++k) p.h.back() += root[i * ncolh + k] * root[j * ncolh + k];
            }
        for (double& value : at) value = std::round(3.0 * element());
        for (double& y : multiplier) y = chance(0.5) ? element() : 0.0;
        Vector slope(n);
        p.multiply(at.data(), slope.data());
        optimum = 0.0;
        for (Integer j = 0; j < n; ++j) {
            double cost = multiplier[j] - slope[j];
            for (Integer i = 0; i < m; ++i) {
                if (!chance(density)) continue;
                p.add(i, std::round(4.0 * element()) + 0.5);
                activity[i] += p.a.back() * at[j];
                cost += p.a.back() * multiplier[n + i];
            }
            p.add(m, cost);
            p.end_column();
            optimum += (cost + 0.5 * slope[j]) * at[j];
        }
        at.insert(at.end(), activity.begin(), activity.end());
        for (Integer j = 0; j < n + m; ++j) {
            const bool equal = chance(j < n ? 0.05 : 0.3);
            const double room = chance(0.3) ? none : 1.0 + std::round(4.0 * std::fabs(element()));
            p.bl.push_back(equal || multiplier[j] > 0.0 ? at[j] : std::max(-none, at[j] - room));
            p.bu.push_back(equal || multiplier[j] < 0.0 ? at[j] : std::min(none, at[j] + room));
        }
        p.bl.push_back(-none);
        p.bu.push_back(none);
        return p;
    }

    std::mt19937_64 generator{5};
    Xel_Optim_Options options;
    XelError fail = XEL_ERROR_INIT;
    Vector x;
    Integer ninf = -1;
    double sinf = -1.0, obj = 0.0;
};

}  // namespace

TEST_F(SparseProgram, MultipliersProveOptima)
{
    for (const auto& [n, m, ncolh] : {std::array{1, 1, 0},
                                      {8, 5, 0},
                                      {8, 5, 8},
                                      {40, 25, 0},
                                      {40, 25, 15},
                                      {40, 25, 40},
                                      {300, 150, 0},
                                      {300, 150, 60},
                                      {120, 400, 0},
                                      {600, 60, 0}})
        for (const bool minimise : {true, false})
            for (const Xel_ScaleMode scale : {Xel_ExtraScale, Xel_NoScale}) {
                SCOPED_TRACE(testing::Message() << n << " x " << m << ", " << ncolh << (minimise ? "" : " maximised"));
                double optimum;
                Program p = program_with_solution(n, m, std::min(1.0, 4.0 / m), ncolh, optimum);
                if (!minimise) {
                    optimum = -optimum;
                    for (double& h : p.h) h = -h;
                    for (std::size_t k = 0; k < p.a.size(); ++k)
                        if (p.ha[k] == p.m) p.a[k] = -p.a[k];
                }
                options.minimize = minimise;
                options.scale = scale;
                x.assign(p.n + p.m, 0.0);
                const Integer code = solve(p);
                ASSERT_TRUE(code == 0 || code == XW_SOLN_NOT_UNIQUE) << fail.message;
                EXPECT_EQ(ninf, 0);
                EXPECT_NEAR(obj, optimum, 1e-6 * (1.0 + std::fabs(optimum)));
                expect_optimum(p, 1e-4);
                if (HasFailure()) return;
            }
}

// Small whole numbers and few distinct bounds make many vertices coincide, and half of the Hessians are singular. What
// was bounded by a wide box is solved once more from there with a wider one.
TEST_F(SparseProgram, DegenerateProgramsAndNewBounds)
{
    for (int k = 0; k < 300; ++k) {
        SCOPED_TRACE(k);
        const Integer n = 5 + k % 70, m = 1 + k % 31, ncolh = k % 3 == 0 ? 0 : k % n;
        double optimum;
        Program p = program_with_solution(n, m, 0.4, ncolh, optimum);
        for (double& element : p.a) element = std::round(2.0 * element);
        for (Integer j = 0; j < n; ++j) {
            p.bl[j] = chance(0.4) ? -1e4 : 0.0;
            p.bu[j] = chance(0.4) ? 1e4 : 1.0;
        }
        for (Integer i = 0; i < m; ++i) {
            p.bl[n + i] = chance(0.5) ? 0.0 : -none;
            p.bu[n + i] = chance(0.5) ? 0.0 : none;
        }
        options.start = Xel_Cold;
        x.assign(p.n + p.m, 0.0);
        for (const Xel_StartKind start : {Xel_Cold, Xel_Warm, Xel_Cold}) {
            options.start = start;
            const Integer code = solve(p);
            ASSERT_TRUE(code == 0 || code == XW_SOLN_NOT_UNIQUE) << fail.message;
            expect_optimum(p, 1e-4);
            if (HasFailure()) return;
            for (Integer j = 0; j < n; ++j) {
                if (p.bl[j] < -1.0) p.bl[j] *= 10.0;
                if (p.bu[j] > 1.0) p.bu[j] *= 10.0;
            }
        }
    }
}

TEST_F(SparseProgram, WarmStartAtTheSolutionTakesNoIteration)
{
    for (const Integer ncolh : {0, 20, 40}) {
        double optimum;
        const Program p = program_with_solution(40, 25, 0.2, ncolh, optimum);
        options.start = Xel_Cold;
        x.assign(p.n + p.m, 0.0);
        ASSERT_EQ(solve(p), 0) << fail.message;
        EXPECT_GT(options.iter, 5);
        options.start = Xel_Warm;
        ASSERT_EQ(solve(p), 0) << fail.message;
        EXPECT_LE(options.iter, 1);
        EXPECT_NEAR(obj, optimum, 1e-6 * (1.0 + std::fabs(optimum)));
    }
}

// All slopes are rounding errors there: (x - y)^2 for x + y = 1, in any unit.
TEST_F(SparseProgram, AVanishingGradientIsNoReasonToMove)
{
    for (const double unit : {1.0, 1e-3, 1e3}) {
        Program p{2, 2, true, {}, {0, 0, unit, -none}, {none, none, unit, none}, {}, {0}, {2, -2, 2}, 2};
        for (int j = 0; j < 2; ++j) {
            p.add(0, 1);
            p.add(1, 0);
            p.end_column();
        }
        x = {std::nextafter(0.5 * unit, 0.0), 0.5 * unit};
        EXPECT_EQ(solve(p), 0) << fail.message;
        EXPECT_LE(options.iter, 2);
    }
}

TEST_F(SparseProgram, SaysWhyThereIsNoSolution)
{
    const double nan = std::nan("");
    struct Case {
        const char* name;
        Integer code;
        bool quadratic;  // only
        std::function<void(Program&)> spoil;
    };
    const Case cases[] = {
        {"a free column that pays", XE_UNBOUNDED, false,
         [](Program& p) {
             for (Integer j = 0; j < p.n + p.m; ++j) p.bl[j] = -none, p.bu[j] = none;
             p.a.back() += 5.0;  // in the objective
         }},
        {"a row of fixed variables", XW_NOT_FEASIBLE, false,
         [](Program& p) {
             std::fill_n(p.bl.begin(), p.n, 0.0);
             std::fill_n(p.bu.begin(), p.n, 0.0);
             p.bl[p.n] = 1.0;
             p.bu[p.n] = none;
         }},
        {"a free column that pays little", XE_UNBOUNDED, false,
         [](Program& p) {
             for (Integer j = 0; j < p.n + p.m; ++j) p.bl[j] = -none, p.bu[j] = none;
             p.a.back() += 5.0;
             for (std::size_t k = 0; k < p.a.size(); ++k)
                 if (p.ha[k] == p.m) p.a[k] *= 1e-9;
             for (double& h : p.h) h *= 1e-9;
         }},
        {"negative curvature", XE_HESS_INDEF, true,
         [](Program& p) {
             for (Integer j = 0; j < p.n + p.m; ++j) p.bl[j] = -none, p.bu[j] = none;
             for (double& h : p.h) h = -h;
         }},
        {"a NaN in the matrix", XE_BASIS_ILL_COND, false, [&](Program& p) { p.a[1] = nan; }},
        {"a NaN in the Hessian", XE_BASIS_ILL_COND, true, [&](Program& p) { p.h[0] = nan; }},
    };
    for (const Integer n : {20, 300})  // the start differs for small and large ones
        for (const bool quadratic : {false, true})
            for (const Case& c : cases) {
                if (c.quadratic && !quadratic) continue;
                SCOPED_TRACE(testing::Message() << c.name << ", " << n << (quadratic ? " quadratic" : " linear"));
                double optimum;
                Program p = program_with_solution(n, n / 4, 0.2, quadratic ? n / 2 : 0, optimum);
                c.spoil(p);
                x.assign(p.n + p.m, 0.0);
                EXPECT_EQ(solve(p), c.code) << fail.message;
            }

    double optimum;
    const Program p = program_with_solution(30, 2, 0.2, 30, optimum);
    options.max_sb = 1;
    x.assign(p.n + p.m, 0.0);
    EXPECT_EQ(solve(p), XE_HESS_TOO_BIG);
}

// Rows and variables in units up to a million times apart, which scaling would hide.
TEST_F(SparseProgram, UnitsDontHideTheOptimum)
{
    for (int k = 0; k < 200; ++k) {
        SCOPED_TRACE(k);
        const Integer n = 5 + k % 50, m = 1 + k % 29;
        double optimum;
        Program p = program_with_solution(n, m, 0.3, k % 2 == 0 ? 0 : k % n, optimum);
        Vector unit(p.n + p.m, 1.0);
        for (Integer j = 0; j < n + m; ++j) unit[j] = std::pow(10.0, 3.0 * element());
        for (Integer j = 0; j < n; ++j)
            for (Integer e = p.ka[j]; e < p.ka[j + 1]; ++e) p.a[e] *= unit[n + p.ha[e] - 1] / unit[j];
        for (Integer i = 0; i < p.ncolh; ++i)
            for (Integer j = 0; j <= i; ++j) p.h[i * (i + 1) / 2 + j] /= unit[i] * unit[j];
        for (Integer j = 0; j < n + m; ++j)
            for (Vector* const bounds : {&p.bl, &p.bu})
                if (std::fabs((*bounds)[j]) < none) (*bounds)[j] *= unit[j];
        options.scale = k % 3 == 0 ? Xel_ExtraScale : Xel_NoScale;
        x.assign(p.n + p.m, k % 5 == 0 ? 1.0 : 0.0);
        const Integer code = solve(p);
        ASSERT_TRUE(code == 0 || code == XW_SOLN_NOT_UNIQUE) << fail.message;
        ASSERT_NEAR(obj, optimum, 1e-6 * (10.0 + std::fabs(optimum)));

        // Nor does the end of the iterations.
        const Integer needed = options.iter, most = options.max_iter;
        for (options.max_iter = std::max(needed - 8, 0); options.max_iter < needed; ++options.max_iter) {
            x.assign(p.n + p.m, k % 5 == 0 ? 1.0 : 0.0);
            if (solve(p) == XW_TOO_MANY_ITER) continue;
            EXPECT_NEAR(obj, optimum, 1e-6 * (10.0 + std::fabs(optimum)));
        }
        options.max_iter = most;
    }
}

// The same in pence or in millions, in nanometres or in light years: x grows with its bounds, and a Hessian of other
// elements decides as before.
TEST_F(SparseProgram, AmountsAndCostsMayHaveAnySize)
{
    for (int k = 0; k < 60; ++k)
        for (const auto& [unit, money] : {std::array{1e4, 1.0}, {1e7, 1e-8}, {1e12, 1.0}, {1e-6, 1e8}, {1e-9, 1.0}}) {
            SCOPED_TRACE(testing::Message() << k << " in " << unit << " and " << money);
            const Integer n = 5 + k, m = 1 + k % 29;
            double optimum;
            Program p = program_with_solution(n, m, 0.3, k % 2 == 0 ? 0 : k % n, optimum);
            for (double& h : p.h) h *= money / unit;
            for (std::size_t e = 0; e < p.a.size(); ++e)
                if (p.ha[e] == p.m) p.a[e] *= money;
            for (Vector* const bounds : {&p.bl, &p.bu})
                for (double& bound : *bounds)
                    if (std::fabs(bound) < none) bound *= unit;
            x.assign(p.n + p.m, 0.0);
            const Integer code = solve(p);
            ASSERT_TRUE(code == 0 || code == XW_SOLN_NOT_UNIQUE) << fail.message;
            ASSERT_NEAR(obj / unit / money, optimum, 1e-5 * (10.0 + std::fabs(optimum)));
        }
}

// What a rounding error has left of a 0 tells no unit of a variable that only the objective concerns: its linear part,
// or the squared steps from 1 over two values to 4. A variable in small units has small elements, too, and joules are
// photons times next to nothing.
TEST_F(SparseProgram, RoundingErrorsHaveNoUnit)
{
    const double error = 0.3 - 0.2 - 0.1, small = 1e-13;
    const auto expect = [&](const Program& p, double optimum) {
        x.assign(p.n + p.m, 0.0);
        EXPECT_EQ(solve(p), 0) << fail.message;
        EXPECT_NEAR(obj, optimum, 1e-6);
    };
    Vector lower{0, 0, 0, -none, -none}, upper{4, 4, 4, 0.4, none};
    expect({3, 2, true, {-0.5, 0.2, -0.7, error, 1}, lower, upper, {2, 1, 2, 1, 2}, {0, 1, 3, 5}, {}}, -3.4);
    lower = {-9, -9, -9, -9, 1, 4};
    upper = {9, 9, 9, 9, 1, 4};
    const Vector steps{2, -2, 4, 0, -2, 4, 0, 0, -2, 2};
    expect({4, 2, false, {1, error, 1}, lower, upper, {1, 1, 2}, {0, 1, 2, 2, 3}, steps, 4}, 3);
    lower = {0, 0, -none, -none};
    upper = {4, 2 / small, 4, none};
    expect({2, 2, true, {1, -2, small, -3 * small}, lower, upper, {1, 2, 1, 2}, {0, 2, 4}, {}}, -10);
    lower = {0, 0, 0, -none, -none};
    upper = {none, none, 0, 1e18, none};
    expect({2, 3, true, {-4e-19, 1, 1, -1}, lower, upper, {1, 2, 1, 3}, {0, 2, 4}, {}}, -0.4);
    // The first is counted in moles and the second in molecules, beside one that only has a price and beside an error.
    const double molecule = 1 / 6.022e23;
    lower = {0, 0, 0, 1, -none};
    upper = Vector(5, none);
    expect({3, 2, true, {1, 3, molecule, molecule, molecule}, lower, upper, {1, 2, 1, 2, 2}, {0, 2, 4, 5}, {}}, 1);
    lower = {0, 0, 0, 1, 1, -none};
    upper = Vector(6, none);
    const Vector moles{1, error, 3, molecule, molecule, 1, 1};
    expect({3, 3, true, moles, lower, upper, {1, 2, 3, 1, 3, 2, 3}, {0, 3, 5, 7}, {}}, 2);
    // Two errors in the row of x >= 6 draw no units apart.
    lower = {0, 0, 0, 6, 50, -none};
    upper = Vector(6, none);
    const Vector errors{1, 3, 3, error, 2, 1, 1.1 + 2.2 - 3.3, 0.07};
    expect({3, 3, true, errors, lower, upper, {1, 2, 3, 1, 2, 3, 1, 3}, {0, 3, 6, 8}, {}}, 34);
}

// A line through the origin of dollars or a constant, whichever has the smaller sum of deviations. Beside the dollars
// in its row a deviation is small, but no rounding error.
TEST_F(SparseProgram, LargeElementsLeaveSmallOnesTheirUnit)
{
    constexpr double price = 0.01;
    const Vector dollars{1.3e10, 1e10, 1e10}, y{0.8, 3.1, 1};
    Program p{.n = 8, .m = 4, .a = {}, .bl = Vector(8), .bu = Vector(8, none), .ha = {}, .h = {}};
    for (const Vector& column : {Vector(3, 1), dollars}) {
        for (Integer i = 0; i < 3; ++i) p.add(i, column[i]);
        p.add(3, price);
        p.end_column();
    }
    p.add_deviations();
    for (Vector* const bounds : {&p.bl, &p.bu}) bounds->insert(bounds->end(), y.begin(), y.end());
    p.bl.push_back(-none);
    p.bu.push_back(none);
    EXPECT_EQ(solve(p), XE_NOERROR) << fail.message;
    EXPECT_NEAR(obj, 0.2 + 2.1 + price, 1e-6);
}

// The least deviations from y = 1 + b x, where the constant is a fixed variable and x is 3e8 and 4e8; and from
// y = a + b x + 1.5e-6 z, where the last coefficient is fixed, and does much in the rows. But fixed shares of seven
// digits make up a whole.
TEST_F(SparseProgram, FixedVariablesHaveNoScale)
{
    Program line{6, 3, true, {1, 1, 3e8, 4e8}, Vector(6), Vector(6, none), {1, 2, 1, 2}, {0, 2, 4}, {}};
    line.add_deviations();
    line.bl[0] = line.bu[0] = 1;
    line.bl[1] = -none;
    line.bl.insert(line.bl.end(), {4, 3, -none});
    line.bu.insert(line.bu.end(), {4, 3, none});
    EXPECT_EQ(solve(line), XE_NOERROR) << fail.message;
    EXPECT_NEAR(obj, 1.5, 1e-6);

    Program plane{9, 4, true, {}, Vector(9), Vector(9, none), {}, {0}, {}};
    for (const Vector& column : {Vector{1, 1, 1}, {2.009e9, 2.008e9, 2.004e9}, {2e10, 2e10, 2.008e10}}) {
        for (const Integer i : {0, 1, 2}) plane.add(i, column[i]);
        plane.end_column();
    }
    plane.add_deviations();
    plane.bl[0] = plane.bl[1] = -none;
    plane.bl[2] = plane.bu[2] = 1.5e-6;
    plane.bl.insert(plane.bl.end(), {30025, 30010.5, 30071, -none});
    plane.bu.insert(plane.bu.end(), {30025, 30010.5, 30071, none});
    x.assign(13, 0.0);
    EXPECT_EQ(solve(plane), XE_NOERROR) << fail.message;
    EXPECT_GE(*std::min_element(&x[3], &x[9]), -1e-4);

    const Vector shares{0.3333333, 0.3333333, 0.3333333, 1};
    EXPECT_EQ(solve({3, 1, false, {1, 1, 1}, shares, shares, {1, 1, 1}, {0, 1, 2, 3}, {}}), XE_NOERROR) << fail.message;
}

// Where the objective is flat, as along streams between two tanks that aren't measured, rounding errors of its slope
// lead nowhere.
TEST_F(SparseProgram, FlatWaysLeadNowhere)
{
    Program tanks{
        .n = 10, .m = 3, .a = {}, .bl = Vector(13, 0.0), .bu = Vector(13, none), .ha = {}, .h = {}, .ncolh = 10};
    tanks.bu[10] = tanks.bu[11] = 0;
    tanks.bl[12] = -none;
    const double first[] = {0, -1, -1, 0, -1, -1, 1, 0, 0, 1}, second[] = {-1, 1, 0, 1, 1, 1, 0, -1, -1, 0};
    const double measured[] = {0, 0, 0, 821, 0, 506, 924, 0, 910, 0}, weight[] = {0, 0, 0, 0.1, 0, 1, 0.01, 0, 0.1, 0};
    double optimum = 0;
    for (Integer j = 0; j < 10; ++j) {
        if (first[j] != 0) tanks.add(0, first[j]);
        if (second[j] != 0) tanks.add(1, second[j]);
        if (measured[j] != 0) tanks.add(2, -weight[j] * measured[j]);
        tanks.end_column();
        tanks.h.insert(tanks.h.end(), j, 0.0);
        tanks.h.push_back(weight[j]);
        optimum -= weight[j] * measured[j] * measured[j] / 2;
    }
    EXPECT_EQ(solve(tanks), XE_NOERROR) << fail.message;
    EXPECT_NEAR(obj / optimum, 1, 1e-12);
    for (Integer j = 0; j < 10; ++j) EXPECT_LT(x[j], 1e5) << j;

    // Neither do they in a fit of three unknowns to two equations, whose residuals are the first variables.
    Vector lower(7, -none), upper(7, none);
    lower[5] = upper[5] = 160300;
    lower[6] = upper[6] = 24750;
    const std::vector<Integer> rows{1, 2, 1, 2, 1, 2, 1, 2}, starts{0, 1, 2, 4, 6, 8};
    x.assign(7, 0.0);
    EXPECT_EQ(solve({5, 2, false, {1, 1, 7, 8, 4, 9, 9, 2}, lower, upper, rows, starts, {1, 0, 1}, 2}), XE_NOERROR);
    EXPECT_NEAR(obj, 0, 1e-6);
}

// A parabola through four points, where a step of one coefficient is nothing beside those of the others.
TEST_F(SparseProgram, CoefficientsHaveTheirOwnUnits)
{
    Program p = quadratic_program(3, 1);
    const Vector at{1e8, 2e8, 3e8, 4e8}, y{3, 7, 13, 21};
    for (Integer j = 0; j < 3; ++j) {
        double cost = 0;
        for (int k = 0; k < 4; ++k) cost -= std::pow(at[k], j) * y[k];
        p.add(0, cost);
        p.end_column();
        for (Integer i = 0; i <= j; ++i) {
            p.h.push_back(0);
            for (const double t : at) p.h.back() += std::pow(t, i + j);
        }
    }
    EXPECT_EQ(solve(p), XE_NOERROR) << fail.message;
    EXPECT_NEAR(obj, -334, 1e-6);
}

// Least (w / unit - x - 5)^2 / 2 - price x, w in a small unit: the price leads to x = 1000.
TEST_F(SparseProgram, SmallPricesLeadFar)
{
    for (const auto& [unit, price] : {std::pair{1e9, 1e-6}, {1e6, 1e-8}}) {
        Program p = quadratic_program(2, 1);
        p.bl = {0, 0, -none};
        p.bu = {1000, 2000 * unit, none};
        p.add(0, 5 - price);
        p.end_column();
        p.add(0, -5 / unit);
        p.end_column();
        p.h = {1, -1 / unit, 1 / unit / unit};
        x.assign(3, 0.0);
        EXPECT_EQ(solve(p), XE_NOERROR) << fail.message;
        EXPECT_NEAR((obj + 12.5) / price, -1000, 1) << unit;
    }
}

// Two shares that can't quite make up 0.1. Only a tolerance that nobody chose becomes finer beside such amounts.
TEST_F(SparseProgram, TheCallersToleranceCounts)
{
    Program p{2, 1, false, {1.0, 1.0}, {0.0, 0.0, 0.1}, {0.04, 0.0, 0.1}, {1, 1}, {0, 1, 2}, {}};
    const auto code_for = [&](double missing) {
        p.bu[1] = 0.06 - missing;
        x.assign(3, 0.0);
        return solve(p);
    };
    EXPECT_EQ(code_for(6e-5), XW_NOT_FEASIBLE);
    options.ftol = 1e-4;
    EXPECT_EQ(code_for(6e-5), 0) << fail.message;
    EXPECT_EQ(code_for(2e-4), XW_NOT_FEASIBLE);
    // Amounts of a thousandth, where so much would be a tenth.
    p = {2, 1, false, {1.0, 1.0}, {0.0, 0.0, 1e-3}, {4e-4, 0.0, 1e-3}, {1, 1}, {0, 1, 2}, {}};
    p.bu[1] = 5.2e-4;
    x.assign(3, 0.0);
    EXPECT_EQ(solve(p), 0) << fail.message;
}

// Rounding errors of the large one don't excuse what the others miss.
TEST_F(SparseProgram, LargeAmountsLeaveSmallOnesAlone)
{
    x.assign(5, 0.0);
    EXPECT_EQ(solve({3,
                     2,
                     false,
                     {1.0, 1.0, 1.0},
                     {0, 0, 0, 1.0, 1e13},
                     {0.3, 0.3, none, 1.0, 1e13},
                     {1, 1, 2},
                     {0, 1, 2, 3},
                     {}}),
              XW_NOT_FEASIBLE);
}

// The sum of fixed amounts misses what it should be by its last digit. Others might follow without end.
TEST_F(SparseProgram, RoundingErrorsCountAsIterations)
{
    const Vector amounts{0.1e12, 0.7e12, 0.3e12, std::nextafter(0.1e12 + 0.7e12 + 0.3e12, none)};
    const Program p{3, 1, false, {1.0, 1.0, 1.0}, amounts, amounts, {1, 1, 1}, {0, 1, 2, 3}, {}};
    x.assign(4, 0.0);
    EXPECT_EQ(solve(p), 0) << fail.message;
    options.max_iter = 0;
    EXPECT_EQ(solve(p), XW_TOO_MANY_ITER);
}

// Three sources give all that three places take, so that one equation follows from the others but for rounding errors.
// The last row has yet to get what it needs.
TEST_F(SparseProgram, EquationsMayFollowFromEachOther)
{
    for (const double unit : {1e8, 1e10, 1e12})
        for (int k = 0; k < 30; ++k) {
            Program p{10, 7, false, {}, Vector(17), Vector(10, none), {}, {0}, {}};
            for (Integer j = 0; j < 9; ++j) {
                const double amount = unit * (2.0 + element());
                for (const Integer row : {j / 3, 3 + j % 3}) {
                    p.add(row, 1.0);
                    p.bl[10 + row] += amount;
                }
                p.end_column();
            }
            p.add(6, 1.0);
            p.end_column();
            p.bl[16] = unit;
            p.bu.insert(p.bu.end(), p.bl.begin() + 10, p.bl.end() - 1);
            p.bu.push_back(none);
            x.assign(17, 0.0);
            EXPECT_EQ(solve(p), 0) << unit << ' ' << k;
        }
}

// However the rows are scaled, and though equations that contradict each other end the run before others are looked at.
TEST_F(SparseProgram, ViolationsAreThoseOfTheSolution)
{
    const Program cases[] = {
        {2, 3, false, {1, 10, 1, 100}, {0, 0, 0, 50, 300}, {9, 9, 4, none, none}, {1, 2, 1, 3}, {0, 2, 4}, {}},
        {2, 3, false, {1, 1, 1, 1}, {0, 0, 3, 4, -none}, {none, none, 3, 4, 1}, {1, 2, 3, 3}, {0, 3, 4}, {}},
    };
    for (const Program& p : cases)
        for (const Xel_ScaleMode scale : {Xel_NoScale, Xel_RowColScale}) {
            options.scale = scale;
            x.assign(p.n + p.m, 0.0);
            EXPECT_EQ(solve(p), XW_NOT_FEASIBLE);
            Vector rows(p.m);
            for (Integer j = 0; j < p.n; ++j)
                for (Integer k = p.ka[j]; k < p.ka[j + 1]; ++k) rows[p.ha[k] - 1] += p.a[k] * x[j];
            Integer count = 0;
            double sum = 0.0;
            for (Integer i = 0; i < p.m; ++i) EXPECT_NEAR(x[p.n + i], rows[i], 1e-9);
            for (Integer j = 0; j < p.n + p.m; ++j) {
                const double beyond = std::max(p.bl[j] - x[j], x[j] - p.bu[j]);
                if (beyond > 1e-6) ++count, sum += beyond;
            }
            EXPECT_EQ(ninf, count);
            EXPECT_NEAR(sinf, sum, 1e-6);
        }
}

// One row is the sum of the others, but for its right side. The variables begin between their bounds, where moving them
// gains nothing.
TEST_F(SparseProgram, ContradictionsAreToldFromAnyStart)
{
    for (Integer m = 3; m < 30; ++m) {
        double optimum;
        Program p = program_with_solution(2 * m, m, 1.0, 0, optimum);
        for (Integer j = 0; j < p.n; ++j) {
            double* const column = &p.a[p.ka[j]];
            for (Integer i = 0; i < m; ++i) column[i] = element();
            column[m - 1] = std::accumulate(column, column + m - 1, 0.0);
            p.bl[j] = 0.0;
            p.bu[j] = none;
        }
        for (Integer i = 0; i < m; ++i) p.bl[p.n + i] = p.bu[p.n + i] = i < m - 1 ? 1.0 : m;
        x.assign(p.n + p.m, 1.0);
        EXPECT_EQ(solve(p), XW_NOT_FEASIBLE) << m << " rows, " << options.iter << " iterations";
    }
}

// The first two variables are free, and only the first of two rows that are nearly the same sets the price. What the
// other one seems to cost is made of rounding errors, which promise a gain without end to the third variable.
TEST_F(SparseProgram, RoundedPricesPromiseNothing)
{
    for (const double apart : {1e-3, 1e-4, 1e-5})
        for (int k = 1; k <= 100; ++k) {
            const double u = 0.7 + 0.013 * k, v = 1.1 - 0.003 * k, price = 0.3 + 0.01 * k;
            x.assign(6, 0.0);
            ASSERT_EQ(solve({.n = 3,
                             .m = 3,
                             .a = {u, u, price * u, v, v * (1.0 + apart), price * v, -1.0},
                             .bl = {-none, -none, 0.0, 1.0, 2.0, -none},
                             .bu = {none, none, none, 1.0, 2.0, none},
                             .ha = {1, 2, 3, 1, 2, 3, 2},
                             .ka = {0, 3, 6, 7},
                             .h = {}}),
                      0)
                << apart << ' ' << k;
            ASSERT_NEAR(obj, price, 1e-9);
        }
}

// 2 x1 + x2 >= 3.1 for x up to 1. Without that row the program would have no end.
TEST_F(SparseProgram, TinyAmountsContradictEachOther)
{
    for (const double unit : {1.0, 1e-6, 1e-10}) {
        Program p{3,
                  2,
                  true,
                  {2.0, 1.0, -1.0},
                  {0.0, 0.0, 0.0, 3.1, -none},
                  {1.0, 1.0, none, none, none},
                  {1, 1, 2},
                  {0, 1, 2, 3},
                  {}};
        for (Vector* const bounds : {&p.bl, &p.bu})
            for (double& bound : *bounds)
                if (std::fabs(bound) < none) bound *= unit;
        x.assign(5, 0.0);
        EXPECT_EQ(solve(p), XW_NOT_FEASIBLE) << unit;
    }
}

// (u2 - u1)^2 + (u2 - 1)^2 + (u1 - 4)^2 is least where u2 meets its bound 1.5, though u1 moves 1e12 times as fast.
TEST_F(SparseProgram, SlowParametersStopAtTheirBounds)
{
    const double unit[] = {1e6, 1e-6};
    const Program p{2,
                    1,
                    true,
                    {-8.0 / unit[0], -2.0 / unit[1]},
                    {0.0, 0.0, -none},
                    {none, 1.5 * unit[1], none},
                    {1, 1},
                    {0, 1, 2},
                    {4.0 / unit[0] / unit[0], -2.0, 4.0 / unit[1] / unit[1]},
                    2};
    x.assign(3, 0.0);
    ASSERT_EQ(solve(p), 0) << fail.message;
    EXPECT_NEAR(x[0] / unit[0], 2.75, 1e-6);
    EXPECT_DOUBLE_EQ(x[1] / unit[1], 1.5);
}

// The row's value is far beyond what counts as infinite for a bound.
TEST_F(SparseProgram, FreeRowsMayHaveAnyValue)
{
    constexpr double infinite = 1e4;
    const Program p{1, 2, true, {1e5, -1.0}, {0.0, -infinite, -none}, {900.0, infinite, none}, {1, 2}, {0, 2}, {}};
    options.inf_bound = infinite;
    options.scale = Xel_NoScale;
    x.assign(3, 0.0);
    EXPECT_EQ(solve(p), 0) << fail.message;
    EXPECT_EQ(x[0], 900.0);
}

// They need not fit the program, nor each other.
TEST_F(SparseProgram, AnyStatesMayBeginAWarmStart)
{
    for (int k = 0; k < 400; ++k) {
        SCOPED_TRACE(k);
        const Integer n = 5 + k % 50, m = 1 + k % 29;
        double optimum;
        const Program p = program_with_solution(n, m, 0.2, k % 2 == 0 ? 0 : k % n, optimum);
        std::vector<Integer> state(p.n + p.m);
        Vector lambda(p.n + p.m);
        x.assign(p.n + p.m, 0.0);
        for (Integer& code : state) code = static_cast<Integer>(2.0 + 2.0 * element());
        for (double& start : x) start = element() * (chance(0.1) ? 1e6 : 9.0);
        options.start = Xel_Warm;
        options.nsb = 0;
        options.state = state.data();
        options.lambda = lambda.data();
        const Integer code = solve(p);
        ASSERT_TRUE(code == 0 || code == XW_SOLN_NOT_UNIQUE) << fail.message;
        ASSERT_NEAR(obj, optimum, 1e-5 * (10.0 + std::fabs(optimum)));
    }
}

// Least |C x - y|^2 for fewer equations than unknowns, each in its own unit: the minimum is 0, in a whole space of
// points. Far from it, what the slopes along that space should not have are rounding errors.
TEST_F(SparseProgram, FewEquationsLeaveUnknownsWhereTheyAre)
{
    for (const double spread : {0.0, 4.0})
        for (int k = 0; k < 300; ++k) {
            SCOPED_TRACE(testing::Message() << k << " spread " << spread);
            const Integer n = 2 + k % 19, equations = 1 + k % (n - 1);
            Vector c(n * equations), y(equations), unit(n);
            for (double& element_of_c : c) element_of_c = element();
            for (double& value : y) value = 10.0 * element();
            for (double& u : unit) u = std::pow(10.0, spread * element());
            Program p = quadratic_program(n, 1);
            double least = 0.0;
            for (const double value : y) least -= 0.5 * value * value;
            x.assign(n + 1, 0.0);
            for (Integer j = 0; j < n; ++j) {
                double cost = 0.0;
                for (Integer e = 0; e < equations; ++e) cost -= c[e * n + j] * y[e] * unit[j];
                p.add(0, cost);
                p.end_column();
                for (Integer i = 0; i <= j; ++i) {
                    p.h.push_back(0.0);
                    for (Integer e = 0; e < equations; ++e)
                        p.h.back() += c[e * n + i] * c[e * n + j] * unit[i] * unit[j];
                }
                x[j] = 1000.0 / unit[j];
            }
            ASSERT_EQ(solve(p), 0) << fail.message;
            ASSERT_NEAR(obj, least, 1e-5 * (1.0 - least));
        }
}

// Least (x1^2 + x2^2) / 2 + c'x where one row holds: x3 and x4 can grow along it without end, and cost the same. The
// start is far away, so that rounding errors promise a gain there, which those of x1 and x2 seem to limit.
TEST_F(SparseProgram, FlatDirectionsLeadNowhere)
{
    for (const double unit : {1.0, 1e-5, 1e-6})
        for (int k = 0; k < 1000; ++k) {
            SCOPED_TRACE(testing::Message() << k << " in units of " << unit);
            const double a = 2.0 * element(), price = 1.0 + element(), c[] = {2.0 * element(), 2.0 * element()};
            const double row[] = {-1.0, a, 1.0 + element(), 1.0 + element()};
            const double cost[] = {c[0], c[1], -price * row[2], -price * row[3]};
            Program p{4, 2, true, {}, Vector(6, -none), Vector(6, none), {}, {0}, {}, 2};
            for (Integer j = 0; j < 4; ++j) {
                p.add(0, row[j] / unit);
                p.add(1, cost[j] / unit);
                p.end_column();
            }
            p.bu[4] = 0.0;
            p.h = {1.0 / unit / unit, 0.0, 1.0 / unit / unit};
            x.assign(6, 1.0);
            ASSERT_EQ(solve(p), 0) << fail.message;
            const double x1 = price - c[0], x2 = -price * a - c[1];
            ASSERT_NEAR(obj, -0.5 * (x1 * x1 + x2 * x2), 1e-6);
        }
}

// Variables without bounds begin so far away that the rows lose their last digits. Those that stay there excuse it.
TEST_F(SparseProgram, FarStartsLeaveNoErrors)
{
    for (int k = 0; k < 20; ++k) {
        double optimum;
        Program p = program_with_solution(40, 30, 0.1, 0, optimum);
        x.assign(p.n + p.m, 0.0);
        solve(p);
        for (Integer j = 0; j < p.n; ++j)
            if (std::fabs(options.lambda[j]) < 1e-9) p.bl[j] = -none, p.bu[j] = none;
        x.assign(p.n + p.m, -1e12);
        const Integer code = solve(p);
        ASSERT_TRUE(code == 0 || code == XW_SOLN_NOT_UNIQUE) << fail.message;
        double farthest = 0.0;
        for (Integer j = 0; j < p.n; ++j) farthest = std::max(farthest, std::fabs(x[j]));
        expect_optimum(p, 1e-7 + 1e-14 * farthest);
    }
}

// The columns that the rows suggest for the first basis are triangular, but their inverse has elements up to 4^60. All
// rows hold at the solution x = A' (1, ..., 1).
TEST_F(SparseProgram, ABadFirstBasisIsLeft)
{
    constexpr Integer m = 60, n = m + 1;
    Program p = quadratic_program(n, m);
    p.has_objective = false;
    Vector solution(n);
    for (Integer j = 0; j < n; ++j) {
        if (j > 0) p.add(j - 1, 4.0);
        if (j < m) p.add(j, 1.0);
        p.end_column();
        solution[j] = (j > 0 ? 4.0 : 0.0) + (j < m ? 1.0 : 0.0);
        for (Integer i = 0; i <= j; ++i) p.h.push_back(i == j);
    }
    options.scale = Xel_NoScale;
    for (const bool are_equations : {false, true}) {
        for (Integer i = 0; i < m; ++i) {
            p.bl[n + i] = solution[i] + 4.0 * solution[i + 1];
            if (are_equations) p.bu[n + i] = p.bl[n + i];
        }
        x = solution;
        for (double& value : x) value += 0.001;
        ASSERT_EQ(solve(p), 0) << fail.message;
        for (Integer j = 0; j < n; ++j) EXPECT_NEAR(x[j], solution[j], 1e-6);
    }
}

// Half as many stiff sums as variables, and next to nothing that holds the rest: each exchange with the basis wears the
// factor of the reduced Hessian, which is 1e14 times as stiff in some directions as in others.
TEST_F(SparseProgram, AWornFactorIsFormedAnew)
{
    constexpr Integer n = 200, m = n / 2;
    Program p = quadratic_program(n, m + 1);
    std::vector<Vector> sums(m, Vector(n));
    for (Vector& sum : sums)
        for (double& share : sum) share = chance(0.1) ? 1e3 * element() : 0.0;
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j <= i; ++j) {
            p.h.push_back(i == j ? 1e-8 : 0.0);
            for (const Vector& sum : sums) p.h.back() += sum[i] * sum[j];
        }
    for (Integer j = 0; j < n; ++j) {
        for (Integer i = 0; i < m; ++i)
            if (chance(4.0 / m)) p.add(i, std::round(4.0 * element()) + 0.5);
        p.add(m, 10.0 * element());
        p.end_column();
        if (chance(0.5)) p.bl[j] = -1.0;
        if (chance(0.5)) p.bu[j] = 1.0;
    }
    for (Integer i = 0; i < m; ++i) p.bu[n + i] = 1.0 + element();
    ASSERT_EQ(solve(p), 0) << fail.message;
    expect_optimum(p, 5e-3);
}

TEST_F(SparseProgram, LargeMultipliersDontHideSmallOnes)
{
    // min 1e6 x - y with a row x = 1, and y <= 1000
    const Program p{.n = 2,
                    .m = 2,
                    .a = {1, 1e6, -1},
                    .bl = {0, 0, 1, -none},
                    .bu = {none, 1000, 1, none},
                    .ha = {1, 2, 2},
                    .ka = {0, 2, 3},
                    .h = {}};
    for (const Xel_ScaleMode scale : {Xel_ExtraScale, Xel_NoScale}) {
        options.scale = scale;
        x.assign(4, 0.0);
        EXPECT_EQ(solve(p), 0) << fail.message;
        EXPECT_NEAR(obj, 999000.0, 1e-6);
    }
}

// In a box, whose corners are the minima.
TEST_F(SparseProgram, TellsTheSlightestNegativeCurvature)
{
    Program p{.n = 3,
              .m = 1,
              .has_objective = false,
              .a = {1.0},
              .bl = {-10, -10, -10, -none},
              .bu = {10, 10, 10, none},
              .ha = {1},
              .ka = {0, 1, 1, 1},
              .h = {1, 0, -1e-9, 0, 0, 1},
              .ncolh = 3};
    EXPECT_EQ(solve(p), XE_HESS_INDEF);
    p.h[2] = 1e-9;
    EXPECT_EQ(solve(p), 0) << fail.message;
}

// (u x - y)^2 / 2 + c y with y - u x >= 3. The elements of H are rounded, so that it is hardly ever singular.
TEST_F(SparseProgram, ARoundedHessianIsSemidefinite)
{
    for (int k = 1; k <= 100; ++k)
        for (const double c : {0.0, 1.0, 2.0}) {
            SCOPED_TRACE(testing::Message() << k << ' ' << c);
            const double u = k / 100.0;
            x.assign(4, 0.0);
            const Integer code = solve({.n = 2,
                                        .m = 2,
                                        .a = {-u, 1, c},
                                        .bl = {-none, -none, 3, -none},
                                        .bu = {none, none, none, none},
                                        .ha = {1, 1, 2},
                                        .ka = {0, 1, 3},
                                        .h = {u * u, -u, 1},
                                        .ncolh = 2});
            EXPECT_EQ(code, c > 0.0 ? XE_UNBOUNDED : XE_NOERROR);
            if (c == 0.0) {
                EXPECT_NEAR(obj, 4.5, 1e-9);
            }
        }
}

// (x6 - x4)^2 / 2 - 4 x6 + 9 x5 falls without end where both grow. What rounding errors leave of the curvature there is
// none.
TEST_F(SparseProgram, RoundingErrorsDontCurve)
{
    Program p = quadratic_program(7, 20);
    const std::vector<std::pair<Integer, double>> columns[] = {{{10, 1}},
                                                               {{16, 1}},
                                                               {{10, -1}, {12, 2}},
                                                               {{16, 2}},
                                                               {{16, 1}},
                                                               {{12, 1}, {16, -1}, {19, 9}},
                                                               {{10, 1}, {16, -1}, {19, -4}}};
    for (const auto& column : columns) {
        for (const auto& [row, value] : column) p.add(row, value);
        p.end_column();
    }
    const Vector lower{0, -none, 0, 7, 0, -4, 0};
    std::copy(lower.begin(), lower.end(), p.bl.begin());
    p.bu[1] = -7;
    for (const Integer row : {1, 2, 3, 4, 8, 9, 10, 11, 15}) p.bl[7 + row] = p.bu[7 + row] = 0;
    p.bl[7 + 12] = 1;
    p.bl[7 + 16] = p.bu[7 + 16] = 10;
    p.h.assign(28, 0.0);
    p.h[14] = p.h[27] = 1;
    p.h[25] = -1;
    EXPECT_EQ(solve(p), XE_UNBOUNDED) << fail.message;
}

// Of large programs, too: only where there is none to speak of may the solver choose its own.
TEST_F(SparseProgram, TheCallersStartCounts)
{
    double optimum;
    const Program p = program_with_solution(300, 100, 0.03, 200, optimum);
    x.assign(p.n + p.m, 0.0);
    ASSERT_EQ(solve(p), 0) << fail.message;
    EXPECT_GT(options.iter, 100);
    const Vector solution = x;
    options.start = Xel_Cold;
    ASSERT_EQ(solve(p), 0) << fail.message;
    EXPECT_LT(options.iter, 40);

    x = solution;
    options.max_iter = 0;
    const Integer code = solve(p);
    EXPECT_TRUE(code == 0 || code == XW_TOO_MANY_ITER);
    EXPECT_EQ(ninf, 0);
    for (Integer j = 0; j < p.n; ++j) EXPECT_NEAR(x[j], solution[j], 0.02);
}

// The least polynomial above the tangent function, at many points: it is close to most of them and touches few.
TEST_F(SparseProgram, AStartAtTheSolutionIsKept)
{
    constexpr Integer n = 20, m = 1001;
    Program p = quadratic_program(n, m + 1);
    for (Integer j = 0; j < n; ++j) {
        for (Integer i = 0; i < m; ++i) p.add(i, std::pow(i / (m - 1.0), j));
        p.add(m, 1.0 / (j + 1.0));
        p.end_column();
        for (Integer i = 0; i <= j; ++i) p.h.push_back(i == j ? 1.0 / (j + 1.0) : 0.0);
    }
    for (Integer i = 0; i < m; ++i) p.bl[n + i] = std::tan(i / (m - 1.0));
    x.assign(n + m + 1, 0.0);
    ASSERT_EQ(solve(p), 0) << fail.message;
    EXPECT_GT(options.iter, 10);
    ASSERT_EQ(solve(p), 0) << fail.message;
    EXPECT_LE(options.iter, 2);
}

TEST_F(SparseProgram, AStartThatLeadsNowhereIsLeft)
{
    for (int k = 0; k < 3; ++k) {
        double optimum;
        const Program p = program_with_solution(900, 300, 0.02, 0, optimum);
        options.max_iter = 2 * (p.n + p.m);
        x.assign(p.n + p.m, 1.0);
        const Integer code = solve(p);
        ASSERT_TRUE(code == 0 || code == XW_SOLN_NOT_UNIQUE) << fail.message;
        EXPECT_NEAR(obj, optimum, 1e-6 * (1.0 + std::fabs(optimum)));
    }
}

// The largest sum of all variables. Equal costs make the dual method slow, so that the limit on the iterations comes
// near.
TEST_F(SparseProgram, TheDualMethodMayTakeAllIterations)
{
    Program p{.n = 150, .m = 101, .a = {}, .bl = Vector(251), .bu = Vector(251, none), .ha = {}, .h = {}};
    for (Integer j = 0; j < p.n; ++j) {
        for (Integer i = 0; i < p.m - 1; ++i)
            if (chance(0.1)) p.add(i, std::fabs(element()));
        p.add(p.m - 1, 1.0);
        p.end_column();
    }
    std::fill(p.bl.begin() + p.n, p.bl.end(), -none);
    std::fill(p.bu.begin() + p.n, p.bu.end() - 1, 80.0);
    options.minimize = FALSE;
    ASSERT_EQ(solve(p), 0) << fail.message;
    options.max_iter = options.iter;
    EXPECT_GT(options.iter, p.n + p.m);  // else the dual method isn't tried
    x.clear();
    EXPECT_EQ(solve(p), 0) << fail.message;
}

// One line for each iteration, whichever method takes it.
TEST_F(SparseProgram, EveryIterationIsTold)
{
    static std::vector<Integer> told;
    double optimum;
    const Program p = program_with_solution(300, 100, 0.03, 0, optimum);
    options.print_level = Xel_Iter;
    options.print_fun = [](const Xel_Search_Report* report, Xel_Comm* comm) {
        if (!comm->iter_report) return;
        EXPECT_EQ(report->s_plus != 0, report->iter != 0 && (told.empty() || told.back() < report->iter));
        told.push_back(report->iter);
    };
    for (const double from : {0.0, 1.0}) {
        told.clear();
        x.assign(p.n + p.m, from);
        ASSERT_EQ(solve(p), 0) << fail.message;
        ASSERT_FALSE(told.empty());
        EXPECT_EQ(told.front(), 0);
        EXPECT_EQ(told.back(), options.iter);
        for (std::size_t k = 1; k < told.size(); ++k) EXPECT_LE(told[k] - told[k - 1], 1);
    }
}

TEST_F(SparseProgram, AnyNumberOfSuperbasicVariablesMayBeAllowed)
{
    double optimum;
    const Program p = program_with_solution(10, 5, 0.5, 10, optimum);
    options.max_sb = INT32_MAX;
    x.assign(p.n + p.m, 0.0);
    EXPECT_EQ(solve(p), 0) << fail.message;
    EXPECT_NEAR(obj, optimum, 1e-6 * (1.0 + std::fabs(optimum)));
}

TEST_F(SparseProgram, StatesAreCheckedBeforeRepeatedElements)
{
    Program p{
        .n = 1, .m = 2, .a = {1.0, 1.0}, .bl = {0, 0, -none}, .bu = {1, 1, none}, .ha = {1, 1}, .ka = {0, 2}, .h = {}};
    Integer state[] = {6, 0, 0};
    options.state = state;
    EXPECT_EQ(solve(p), XE_STATE_VAL);
    state[0] = 0;
    EXPECT_EQ(solve(p), XE_DUPLICATE_ELEMENT);
    options.state = nullptr;
}

// The factors grow where they must, and the method goes on.
TEST_F(SparseProgram, RoomForTheFactorsChangesNothing)
{
    namespace sparse = xel::optim::sparse;
    double optimum;
    const Program p = program_with_solution(300, 150, 0.1, 0, optimum);
    struct : sparse::SimplexMonitor {
    } monitor;
    Integer iterations[2];
    for (const bool is_tight : {false, true}) {
        sparse::SolverRules rules;
        rules.iterations.most_iterations = 10000;
        rules.memory.first_length = is_tight ? 1 : 1000000;
        Vector at(p.n + p.m), multipliers(p.n + p.m);
        std::vector<Integer> state(p.n + p.m);
        const sparse::SolverResult result =
            sparse::solve({p.n, p.m, p.a.data(), p.ha.data(), p.ka.data(), p.bl.data(), p.bu.data(), p.m, nullptr},
                          rules, at.data(), state.data(), multipliers.data(), monitor);
        EXPECT_NEAR(result.objective, optimum, 1e-6 * (1.0 + std::fabs(optimum)));
        iterations[is_tight] = result.iterations;
    }
    EXPECT_NEAR(iterations[1], iterations[0], 0.2 * iterations[0]);  // fresh factors come at other times
}

TEST(SparseProgramRules, ZeroMeansNever)
{
    using namespace xel::optim::sparse;
    const double a[] = {1.0, 1.0, 1.0, -1.0}, bl[] = {0, 0, 1, -1e20}, bu[] = {3, 3, 5, 1e20};
    const Integer ha[] = {1, 2, 1, 2}, ka[] = {0, 2, 4};
    SolverRules rules;
    rules.iterations.most_iterations = 100;
    rules.iterations.check_every = rules.iterations.factorise_every = rules.iterations.reset_every = 0;
    double x[4] = {}, multipliers[4];
    Integer state[4] = {};
    struct : SimplexMonitor {
    } monitor;
    const SolverResult result = solve({2, 2, a, ha, ka, bl, bu, 2, nullptr}, rules, x, state, multipliers, monitor);
    EXPECT_EQ(result.ending, ProgramEnding::optimal);
    EXPECT_EQ(result.objective, -3.0);
}
