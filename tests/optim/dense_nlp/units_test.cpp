// Designs, mixtures and fits in the units that people measure in.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <string>
#include <vector>

#include "optim/dense_nlp/found_minimum.hpp"
#include "support/dual.hpp"
#include "support/error_record.hpp"
#include "xel/e04.h"

namespace {

using namespace xel::test;
using Vector = std::vector<double>;

constexpr double none = 1e20;

// functions(x): F and the nonlinear constraints, or the residuals.
struct Program {
    Vector start, a, bl, bu;
    std::function<std::vector<Dual>(const std::vector<Dual>& x)> functions;
    Xel_Optim_Options options;
    ErrorRecord fail;
    Vector x = start;
    double f = NAN;
    int calls = 0;
    bool has_slopes = true;
    Vector g, reported;
    double limit = NAN;

    Program(Vector from, Vector row, Vector lower, Vector upper, decltype(functions) given)
        : start(std::move(from)),
          a(std::move(row)),
          bl(std::move(lower)),
          bu(std::move(upper)),
          functions(std::move(given))
    {
        e04xxc(&options);
        options.list = FALSE;
        options.print_level = Xel_NoPrint;
        options.print_deriv = Xel_D_NoPrint;
    }
    ~Program() { e04xzc(&options, "", nullptr); }

    static std::vector<Dual> at(const double point[], Xel_Comm* comm)
    {
        auto& program = *static_cast<Program*>(comm->user_data);
        ++program.calls;
        std::vector<Dual> x;
        for (std::size_t j = 0; j < program.x.size(); ++j) {
            x.emplace_back(point[j]);
            x[j].slope[j] = 1;
        }
        return program.functions(x);
    }
    static bool wants_slopes(const Xel_Comm* comm)
    {
        return comm->flag == 2 && static_cast<Program*>(comm->user_data)->has_slopes;
    }
    static void objective(Integer n, const double x[], double* f, double g[], Xel_Comm* comm)
    {
        const bool slopes = wants_slopes(comm);
        const Dual value = at(x, comm)[0];
        *f = value.value;
        for (Integer j = 0; j < n && slopes; ++j) g[j] = value.slope[j];
    }
    static void constraints(Integer n, Integer m, const Integer[], const double x[], double c[], double jacobian[],
                            Xel_Comm* comm)
    {
        const std::vector<Dual> values = at(x, comm);
        for (Integer i = 0; i < m; ++i) {
            c[i] = values[i + 1].value;
            for (Integer j = 0; j < n && wants_slopes(comm); ++j) jacobian[i * n + j] = values[i + 1].slope[j];
        }
    }
    static void residuals(Integer m, Integer n, const double x[], double f[], double jacobian[], Integer stride,
                          Xel_Comm* comm)
    {
        const std::vector<Dual> values = at(x, comm);
        for (Integer i = 0; i < m; ++i) {
            f[i] = values[i].value;
            for (Integer j = 0; j < n && wants_slopes(comm); ++j) jacobian[i * stride + j] = values[i].slope[j];
        }
    }

    Integer minimise()
    {
        const Integer n = x.size(), rows = a.size() / n;
        g.resize(n);
        Xel_Comm comm{};
        comm.user_data = this;
        calls = 0;
        options.obj_deriv = options.con_deriv = has_slopes;
        e04ucc(n, rows, static_cast<Integer>(bl.size()) - n - rows, a.data(), n, bl.data(), bu.data(), objective,
               constraints, x.data(), &f, g.data(), &options, &comm, &fail);
        return fail.code;
    }
    Integer fit(Integer m)
    {
        const Integer n = x.size(), rows = a.size() / n;
        Vector values(m), jacobian(m * n), y(m, 0.0);
        Xel_Comm comm{};
        comm.user_data = this;
        options.obj_deriv = has_slopes;
        e04unc(m, n, rows, 0, a.data(), n, bl.data(), bu.data(), y.data(), residuals, nullptr, x.data(), &f,
               values.data(), jacobian.data(), n, &options, &comm, &fail);
        return fail.code;
    }
};

// The lightest cantilever whose stress and slenderness stay within limits. The last digits of a length change the
// stress by more pascals than constraints may be violated by.
TEST(NonlinearSolver, TakesStressesInPascals)
{
    for (const double metre : {1.0, 1e3, 1e6})
        for (const double pascal : {1.0, 1e-6})
            for (const double load : {2e3, 4e3, 7e3, 9e3}) {
                SCOPED_TRACE(std::to_string(metre) + " " + std::to_string(pascal) + " " + std::to_string(load));
                const double limit = 1.2e8;
                Program beam({0.05 * metre, 0.1 * metre}, {}, {5e-3 * metre, 1e-2 * metre, -none, -none},
                             {0.2 * metre, 0.4 * metre, limit * pascal, 4}, [=](const std::vector<Dual>& x) {
                                 const Dual b = x[0] / metre, h = x[1] / metre;
                                 return std::vector<Dual>{7850 * b * h, 6 * load / (b * h * h) * pascal, h / b};
                             });
                EXPECT_EQ(beam.minimise(), XE_NOERROR) << beam.fail.message;
                // Both constraints hold with equality: h = 4 b, and b^3 = 6 load / (16 limit).
                const double b = std::cbrt(6 * load / (16 * limit));
                EXPECT_NEAR(beam.x[0] / metre, b, 1e-7 * b);
            }
}

// The lightest cantilever whose stress, deflection and slenderness stay within limits. The stress is 1e11 times as large
// a number as the deflection, which has to pull the design back all the same. With bounds of 0, penalties that just do
// would cut the steps.
TEST(NonlinearSolver, MindsDeflectionsBesideStresses)
{
    // The deflection is at its limit, and h = 4 b.
    const double modulus = 210e9, limit = 0.0025, b = std::pow(2e4 / (64 * modulus * limit), 0.25);
    for (const double least : {0.01, 0.0})
        for (int width = 1; width < 10; ++width)
            for (int height = 1; height < 8; ++height) {
                SCOPED_TRACE(testing::Message() << least << " " << width << " " << height);
                Program beam({0.04 * width, 0.1 * height}, {}, {least, least, -none, -none, -none},
                             {1, 1, 240e6, limit, 0}, [=](const std::vector<Dual>& x) {
                                 const Dual section = x[0] * square(x[1]);
                                 return std::vector<Dual>{x[0] * x[1], 3e4 / section, 2e4 / (modulus * section * x[1]),
                                                          x[1] - 4 * x[0]};
                             });
                beam.has_slopes = false;
                EXPECT_TRUE(found_minimum(beam.minimise())) << beam.fail.message;
                EXPECT_NEAR(beam.f, 4 * b * b, 1e-6);
            }
}

// The same in centimetres. A section next to nothing costs next to nothing, too, whatever the stress there.
TEST(NonlinearSolver, LeavesSomeOfASection)
{
    // The deflection is at its limit, and h = 4 b.
    const double load = 5000, length = 200, modulus = 2.1e7, limit = length / 300;
    const double b = std::pow(4 * load * std::pow(length, 3) / (64 * modulus * limit), 0.25);
    for (int width = 2; width <= 20; width += 2)
        for (int height = 10; height <= 50; height += 5) {
            Program beam({1.0 * width, 1.0 * height}, {}, {0, 0, -none, -none, -none}, {none, none, 16000, limit, 0},
                         [=](const std::vector<Dual>& x) {
                             const Dual section = x[0] * square(x[1]);
                             return std::vector<Dual>{x[0] * x[1], 6 * load * length / section,
                                                      4 * load * std::pow(length, 3) / (modulus * section * x[1]),
                                                      x[1] - 4 * x[0]};
                         });
            beam.has_slopes = false;
            EXPECT_TRUE(found_minimum(beam.minimise())) << width << ' ' << height << beam.fail.message;
            EXPECT_NEAR(beam.f, 4 * b * b, 1e-4) << width << ' ' << height;
        }
}

// The cheapest pipes in a row, in centimetres, whose losses of head add up to 10 m at most. The first step leads to
// narrow ones, which lose thousands of kilometres, and has to come back far enough.
TEST(NonlinearSolver, WidensPipesAgain)
{
    const auto loss = [](int i) { return 0.33e6 * i * i; };  // at 1 cm
    // With equal gains for each price x_i is proportional to i^(1/6).
    double losses = 0, price = 0;
    for (int i = 1; i <= 8; ++i) losses += loss(i) / std::pow(i, 5.0 / 6);
    for (int i = 1; i <= 8; ++i) price += 20 * i * std::pow(losses / 10, 0.2) * std::pow(i, 1.0 / 6);
    for (int width = 40; width <= 100; width += 10) {
        Vector lower(8, 1.0), upper(8, none);
        lower.push_back(-none);
        upper.push_back(0);
        Program pipes(Vector(8, width), {}, lower, upper, [&](const std::vector<Dual>& x) {
            Dual cost, excess = -10;
            for (int i = 1; i <= 8; ++i) {
                cost = cost + 20 * i * x[i - 1];
                excess = excess + loss(i) / (square(square(x[i - 1])) * x[i - 1]);
            }
            return std::vector<Dual>{cost, excess};
        });
        pipes.has_slopes = false;
        EXPECT_TRUE(found_minimum(pipes.minimise())) << width << ' ' << pipes.fail.message;
        EXPECT_NEAR(pipes.f, price, 1e-5 * price) << width;
    }
}

// How short a life, in hours, n parts still suggest by their Weibull distribution. At the best fit the likelihood has no
// slope, and a life next to nothing is less likely by any number.
TEST(NonlinearSolver, FindsTheShortestLikelyLife)
{
    int found = 0;
    for (int n = 10; n < 40; ++n) {
        const auto log_likelihood = [n](const std::vector<Dual>& x) {
            Dual sum;
            for (int i = 0; i < n; ++i) {
                const double hours = 1000 * std::pow(-std::log((i + 0.5) / n), 10.0 / n);
                const Dual age = std::log(hours) - log(x[1]);
                sum = sum + log(x[0] / x[1]) + (x[0] - 1) * age - exp(x[0] * age);
            }
            return sum;
        };
        Program fit({1, 1000}, {}, {0.01, 1}, {none, none},
                    [&](const std::vector<Dual>& x) { return std::vector<Dual>{-log_likelihood(x)}; });
        EXPECT_TRUE(found_minimum(fit.minimise())) << n;
        Program limit(fit.x, {}, {0.01, 0.001, -fit.f - 1.92}, {none, none, none}, [&](const std::vector<Dual>& x) {
            return std::vector<Dual>{x[1], log_likelihood(x)};
        });
        const bool has_found = found_minimum(limit.minimise());
        std::vector<Dual> x(limit.x.begin(), limit.x.end());
        x[0].slope[0] = 1;
        const Dual there = log_likelihood(x);  // the best shape for that life
        found += has_found && std::fabs(there.value + fit.f + 1.92) < 1e-5 && std::fabs(there.slope[0]) < 0.01;
    }
    EXPECT_GE(found, 20) << "of 30";
}

// A point in map coordinates, found by its distances from six others: without slopes, too, to the millimetre.
TEST(NonlinearSolver, LocatesPointsOnMaps)
{
    for (const bool has_slopes : {true, false})
        for (const double north : {0.0, 1.0, 6.0}) {
            SCOPED_TRACE(std::to_string(has_slopes) + " " + std::to_string(north));
            Program point({5800000, 520000 + north}, {}, {-none, -none}, {none, none}, [](const std::vector<Dual>& x) {
                std::vector<Dual> errors;
                for (const Vector& p : {Vector{10, 0}, {5, 9}, {-5, 9}, {-10, 0}, {-5, -9}, {5, -9}}) {
                    const Dual east = x[0] - 5800000 - p[0], up = x[1] - 520000 - p[1];
                    errors.push_back(sqrt(east * east + up * up) - std::hypot(3 - p[0], 4 - p[1]));
                }
                return errors;
            });
            point.has_slopes = has_slopes;
            point.fit(6);
            EXPECT_NEAR(point.x[0], 5800003, 1e-3);
            EXPECT_NEAR(point.x[1], 520004, 1e-3);
        }
}

// Of amounts near 0 none may vanish: their entropy has no slope there. In kilomoles all are near 0.
TEST(NonlinearSolver, KeepsItsStartInSmallUnits)
{
    for (const double mole : {1.0, 1e3, 1e-3, 1e-6}) {
        SCOPED_TRACE(mole);
        Program mixture({0.3 * mole, 0.3 * mole, 0.4 * mole}, {1, 1, 1}, {0, 0, 0, mole}, {none, none, none, mole},
                        [=](const std::vector<Dual>& x) {
                            const double energy[] = {-1, -2, 0.5};
                            Dual sum;
                            for (int i = 0; i < 3; ++i) sum = sum + x[i] / mole * (energy[i] + log(x[i] / mole));
                            return std::vector<Dual>{sum};
                        });
        EXPECT_EQ(mixture.minimise(), XE_NOERROR) << mixture.fail.message;
        // Amounts are proportional to exp(-energy).
        EXPECT_NEAR(mixture.x[0] / mole, std::exp(1.0) / (std::exp(1.0) + std::exp(2.0) + std::exp(-0.5)), 1e-5);
    }
}

// The rate of an enzyme at six concentrations. If the one that gives half of the highest rate started at its bound of
// 0, the rate would depend on none of them.
TEST(NonlinearLeastSquares, KeepTheirStartAboveZero)
{
    for (const double mole : {1.0, 1e-3, 1e-6})
        for (const double second : {1.0, 60.0}) {
            SCOPED_TRACE(std::to_string(mole) + " " + std::to_string(second));
            const double highest = 1.2 * mole / second, half = 0.3 * mole;
            Program enzyme({2 * mole / second, mole}, {}, {0, 0}, {none, none}, [=](const std::vector<Dual>& x) {
                std::vector<Dual> misfits;
                for (const double part : {0.1, 0.2, 0.5, 1.0, 2.0, 5.0}) {
                    const double s = part * mole;
                    misfits.push_back(x[0] * s / (x[1] + s) - highest * s / (half + s));
                }
                return misfits;
            });
            EXPECT_TRUE(found_minimum(enzyme.fit(6))) << enzyme.fail.message;
            EXPECT_NEAR(enzyme.x[0] / highest, 1, 0.01);
            EXPECT_NEAR(enzyme.x[1] / half, 1, 0.01);
        }
}

// A beam's waist of 0.3 mm, fitted to widths at places between 0 and 2 m: beside the others it is no number near 1.
TEST(NonlinearSolver, MovesASmallNumberBesideOrdinaryOnes)
{
    for (const double waist : {1e-4, 5e-4}) {
        SCOPED_TRACE(waist);
        Program beam({waist, 0.4, 0.6}, {}, {-none, -none, -none}, {none, none, none}, [](const std::vector<Dual>& x) {
            Dual sum;
            for (int i = 0; i <= 20; ++i) {
                const double z = 0.1 * i;
                const Dual width = x[0] * sqrt(1 + square((z - x[1]) / x[2]));
                sum = sum + square(width - 3e-4 * std::sqrt(1 + (z - 0.45) * (z - 0.45) / 0.25));
            }
            return std::vector<Dual>{sum};
        });
        EXPECT_TRUE(found_minimum(beam.minimise())) << beam.fail.message;
        EXPECT_NEAR(beam.x[0] / 3e-4, 1, 0.01);
        EXPECT_NEAR(beam.x[1], 0.45, 0.01);
    }
}

// The lightest spring of a given strength, in pounds and inches, from the ends and the middles of all bounds.
TEST(NonlinearSolver, FindsTheLightestSpring)
{
    const Vector lower{0.05, 0.25, 2}, upper{2, 1.3, 15};
    for (int from = 0; from < 27; ++from) {
        SCOPED_TRACE(from);
        const int parts[] = {from % 3, from / 3 % 3, from / 9};
        Vector start(3);
        for (int j = 0; j < 3; ++j) start[j] = lower[j] + 0.5 * parts[j] * (upper[j] - lower[j]);
        Program spring(start, {}, {0.05, 0.25, 2, -none, -none, -none, -none}, {2, 1.3, 15, 0, 0, 0, 0},
                       [](const std::vector<Dual>& x) {
                           const Dual wire = x[0], coil = x[1], coils = x[2], wire2 = wire * wire, coil2 = coil * coil;
                           return std::vector<Dual>{
                               (coils + 2) * coil * wire2, 1 - coil2 * coil * coils / (71785 * wire2 * wire2),
                               (4 * coil2 - wire * coil) / (12566 * (coil * wire2 * wire - wire2 * wire2)) +
                                   1 / (5108 * wire2) - 1,
                               1 - 140.45 * wire / (coil2 * coils), (wire + coil) / 1.5 - 1};
                       });
        EXPECT_TRUE(found_minimum(spring.minimise())) << spring.fail.message;
        EXPECT_NEAR(spring.f, 0.0126652, 1e-6);
    }
}

// The lightest truss of three bars that bears a load, in square metres: the first step leads to the lower bounds, where
// stresses are a hundred times their limit.
TEST(NonlinearSolver, FindsTheLightestTruss)
{
    const double load = 35e3, limit = 2e8;
    for (const double outer : {2e-4, 4e-4, 7e-4, 1e-3})
        for (const double inner : {1e-4, 3e-4, 9e-4}) {
            SCOPED_TRACE(std::to_string(1e4 * outer) + " " + std::to_string(1e4 * inner));
            Program truss({outer, inner}, {}, {1e-6, 1e-6, -none, -none}, {0.1, 0.1, 1, 1},
                          [=](const std::vector<Dual>& x) {
                              const double root = std::sqrt(2.0), area = load / limit;
                              const Dual sum = root * x[0] * x[0] + 2 * x[0] * x[1];
                              return std::vector<Dual>{7800 * (2 * root * x[0] + x[1]),
                                                       area * (root * x[0] + x[1]) / sum, area * x[1] / sum};
                          });
            EXPECT_TRUE(found_minimum(truss.minimise())) << truss.fail.message;
            EXPECT_NEAR(truss.f, 7800 * 2.6389584 * load / limit, 1e-5);
        }
}

// The least sheet for a tin of a given volume. A step to a radius of 0 would leave the volume no slope that leads back,
// and from a far too small tin the first multiplier is huge.
TEST(NonlinearSolver, MakesTins)
{
    for (const double metre : {1.0, 100.0})
        for (const double volume : {3.3e-4, 0.01, 1.0})
            for (const double start : {0.01, 0.1, 1.0}) {
                SCOPED_TRACE(testing::Message() << metre << " " << volume << " " << start);
                const double v = volume * metre * metre * metre, radius = std::cbrt(v / (2 * M_PI));
                Program tin({start, start}, {}, {0, 0, v}, {none, none, none}, [](const std::vector<Dual>& x) {
                    return std::vector<Dual>{2 * M_PI * x[0] * (x[0] + x[1]), M_PI * x[0] * x[0] * x[1]};
                });
                EXPECT_TRUE(found_minimum(tin.minimise())) << tin.fail.message;
                EXPECT_NEAR(tin.x[0] / radius, 1, 1e-3);
                EXPECT_NEAR(tin.x[1] / radius, 2, 1e-3);
            }
}

// Steps lead to a radius of 0, where neither a circle around points nor a cylinder in a ball or under a dome gains
// by a little more.
TEST(NonlinearSolver, KeepsARadiusThatIsNeeded)
{
    Program circle({1, 1, 1}, {}, {-none, -none, 0, 0, 0, 0}, Vector(6, none), [](const std::vector<Dual>& x) {
        const auto room = [&](double a, double b) { return x[2] * x[2] - square(x[0] - a) - square(x[1] - b); };
        return std::vector<Dual>{x[2], room(6, 2), room(5, 4), room(4, 2)};
    });
    EXPECT_TRUE(found_minimum(circle.minimise())) << circle.fail.message;
    EXPECT_NEAR(circle.f, 1.25, 1e-6);

    Program cylinder({5, 5}, {}, {0, 0, -none}, {none, none, 1}, [](const std::vector<Dual>& x) {
        return std::vector<Dual>{-M_PI * x[0] * x[0] * x[1], x[0] * x[0] + x[1] * x[1] / 4};
    });
    EXPECT_TRUE(found_minimum(cylinder.minimise())) << cylinder.fail.message;
    EXPECT_NEAR(cylinder.f, -4 * M_PI / (3 * std::sqrt(3)), 1e-6);

    Program dome({20, 20}, {}, {0, 0, -none}, {none, none, 5}, [](const std::vector<Dual>& x) {
        return std::vector<Dual>{-M_PI * x[0] * x[0] * x[1], x[1] + x[0] * x[0] / 5};
    });
    EXPECT_TRUE(found_minimum(dome.minimise())) << dome.fail.message;
    EXPECT_NEAR(dome.f, -31.25 * M_PI, 1e-6);
}

// The farthest point of an ellipse lies on an axis: what becomes 0 there isn't needed.
TEST(NonlinearSolver, DoesntCreepTowardsAnAxis)
{
    for (const double start : {1, 2, 5}) {
        SCOPED_TRACE(start);
        Program ellipse({start, start}, {}, {0, 0, -none}, {none, none, 4}, [](const std::vector<Dual>& x) {
            return std::vector<Dual>{-square(x[0]) - square(x[1]), square(x[0]) + 4 * square(x[1])};
        });
        EXPECT_TRUE(found_minimum(ellipse.minimise())) << ellipse.fail.message;
        EXPECT_NEAR(ellipse.f, -4, 1e-8);
        EXPECT_LT(ellipse.calls, 50);
    }
}

// The nearest one lies on the other axis. A step that ends there finds no slope that leads away.
TEST(NonlinearSolver, FindsTheFarthestPointFromOutside)
{
    struct Ellipse {
        double a, b, p, q;
        Vector start;
    };
    for (const auto& [a, b, p, q, start] :
         {Ellipse{1, 1, 1, 2, {20, 5}}, {2, 3, 2, 2, {2, 5}}, {1, 3, 2, 4, {3, 5}}, {3, 1, 4, 2, {5, 3}}}) {
        SCOPED_TRACE(testing::Message() << start[0] << " " << start[1]);
        Program ellipse(start, {}, {0, 0, -none}, {none, none, 1}, [=](const std::vector<Dual>& x) {
            return std::vector<Dual>{-a * square(x[0]) - b * square(x[1]), p * square(x[0]) + q * square(x[1])};
        });
        EXPECT_TRUE(found_minimum(ellipse.minimise())) << ellipse.fail.message;
        EXPECT_NEAR(ellipse.f, -std::max(a / p, b / q), 1e-8);
    }
}

// x y^3 falls to 0 on the way into the ellipse. There it has no slope.
TEST(NonlinearSolver, FindsTheLargestProductFromOutside)
{
    Program ellipse({3, 1}, {}, {0, 0, -none}, {none, none, 1}, [](const std::vector<Dual>& x) {
        return std::vector<Dual>{-x[0] * x[1] * square(x[1]), square(x[0]) + 2 * square(x[1])};
    });
    EXPECT_TRUE(found_minimum(ellipse.minimise())) << ellipse.fail.message;
    EXPECT_NEAR(ellipse.f, -0.5 * std::pow(0.375, 1.5), 1e-8);
}

// There is a bonus for a variable that has to be 0.
TEST(NonlinearSolver, LeavesABonusOutOfReach)
{
    for (const double start : {1, 20, 100}) {
        SCOPED_TRACE(start);
        Program order({start, start, start}, {}, {0, 30, 0, -none}, {none, none, none, 900},
                      [](const std::vector<Dual>& x) {
                          return std::vector<Dual>{square(x[2] - 30) - x[0] * x[0], x[1] * x[1] + 30 * x[0]};
                      });
        EXPECT_TRUE(found_minimum(order.minimise())) << order.fail.message;
        EXPECT_NEAR(order.x[0], 0, 1e-6);
    }
}

// The first step is cut to the longest that is allowed, and still ends within a limit that soon gets steep.
TEST(NonlinearSolver, StaysNearASteepLimit)
{
    Program steep({-2, -2}, {}, {-none, -none, -none}, {none, none, 50}, [](const std::vector<Dual>& x) {
        return std::vector<Dual>{-3.0 * x[0] - x[1], exp(x[0]) + exp(2 * x[1])};
    });
    EXPECT_TRUE(found_minimum(steep.minimise())) << steep.fail.message;
    EXPECT_NEAR(std::exp(2 * steep.x[1]), 50.0 / 7, 1e-4);
}

// A power law fitted to measurements that grow to some ten thousands. Their rounding errors end the search at the
// minimum, from where a step to the bounds of zero isn't to lead away.
TEST(NonlinearSolver, StaysAtAMinimumInLargeUnits)
{
    for (const double factor : {4.0, 5.0, 6.0, 9.0})
        for (const double power : {2.1, 2.3}) {
            SCOPED_TRACE(std::to_string(factor) + " " + std::to_string(power));
            const auto misfit = [=](const std::vector<Dual>& x) {
                Dual sum;
                int i = 0;
                for (const double t : {1, 2, 5, 10, 20, 50, 100}) {
                    const double measured = factor * std::pow(t, power) * (1 + 0.03 * (i++ % 3 - 1));
                    sum = sum + square(x[0] * exp(x[1] * std::log(t)) - measured) / 2;
                }
                return std::vector<Dual>{sum};
            };
            Program law({factor, 2}, {}, {0, 0}, {none, none}, misfit);
            law.has_slopes = false;
            law.minimise();
            EXPECT_LT(law.f, misfit({factor, power})[0].value);
        }
}

// Nor may the start go to a bound because both are far from the origin: the function has no value there.
TEST(NonlinearSolver, KeepsItsStartBetweenBoundsFarAway)
{
    for (const double origin : {0.0, 1e4, 1.7e9}) {
        Program moment({origin + 60}, {}, {origin}, {origin + 600}, [=](const std::vector<Dual>& x) {
            const Dual part = (x[0] - origin) / 600;
            return std::vector<Dual>{-log(part) - 2 * log(1 - part)};
        });
        EXPECT_EQ(moment.minimise(), XE_NOERROR) << origin << moment.fail.message;
        EXPECT_NEAR(moment.x[0] - origin, 200, 1e-3) << origin;
    }
}

// The distance of two atoms where their energy is least, in nanometres or in metres, and what the run leaves for the
// next.
TEST(NonlinearSolver, ReturnsTheHessianInSmallUnits)
{
    for (const double nanometre : {1.0, 1e-9})
        for (const bool has_slopes : {true, false}) {
            SCOPED_TRACE(nanometre);
            Program atoms({0.15 * nanometre}, {}, {0.08 * nanometre}, {0.3 * nanometre},
                          [=](const std::vector<Dual>& x) {
                              const Dual r = 0.1 * nanometre / x[0], r3 = r * r * r, r6 = r3 * r3;
                              return std::vector<Dual>{4 * (r6 * r6 - r6)};
                          });
            atoms.has_slopes = has_slopes;
            atoms.options.hessian = TRUE;
            EXPECT_EQ(atoms.minimise(), XE_NOERROR) << atoms.fail.message;
            const double right = 0.1 * std::pow(2.0, 1.0 / 6);
            EXPECT_NEAR(atoms.x[0] / nanometre, right, 1e-7);
            // F'' = 72 / r^2 at the minimum
            const double root = atoms.options.h[0] * nanometre;
            EXPECT_NEAR(root * root * right * right / 72, 1, 0.1);
        }
}

// Three heat exchangers with the least area altogether. Their balances are numbers near 1e5: next to those, errors of
// one unit don't count, and a search that minds them creeps.
TEST(NonlinearSolver, BalancesHeatExchangers)
{
    for (const double t : {1.0, 1e-6}) {
        SCOPED_TRACE(t);
        Vector rows(24);
        rows[3] = rows[5] = rows[12] = rows[14] = rows[23] = 1 / t;
        rows[11] = rows[20] = -1 / t;
        const double low = 10 * t, high = 1e3 * t, start = 500 * t;
        Program exchangers({1e3, 1e3, 1e3, start, start, start, start, start}, rows,
                           {100, 1e3, 1e3, low, low, low, low, low, -none, -none, -none, 0, 0, 0},
                           {1e4, 1e4, 1e4, high, high, high, high, high, 400, 400, 100, none, none, none},
                           [=](const std::vector<Dual>& x) {
                               const Dual a = x[3] / t, b = x[4] / t, c = x[5] / t, d = x[6] / t, e = x[7] / t;
                               return std::vector<Dual>{
                                   x[0] + x[1] + x[2], x[0] * c - 833.33252 * a - 100 * x[0] + 83333.333,
                                   x[1] * d - 1250 * b - x[1] * a + 1250 * a, x[2] * e - 1250000 - x[2] * b + 2500 * b};
                           });
        EXPECT_TRUE(found_minimum(exchangers.minimise())) << exchangers.fail.message;
        EXPECT_NEAR(exchangers.f, 7049.248, 1e-3);
        EXPECT_LE(exchangers.options.iter, 30);
    }
}

// Hock and Schittkowski, problem 44. Errors of a long step would lead across the rows that hold.
TEST(NonlinearSolver, KeepsLongStepsOnRowsInAnyUnits)
{
    for (const Vector& unit :
         {Vector{1, 1, 1, 1}, {1e3, 0.1, 1e-3, 1e-3}, {100, 1e-3, 1e-3, 0.01}, {1e3, 1e-3, 1e-3, 0.01}}) {
        SCOPED_TRACE(testing::PrintToString(unit));
        Vector rows{1, 2, 0, 0, 4, 1, 0, 0, 3, 4, 0, 0, 0, 0, 2, 1, 0, 0, 1, 2, 0, 0, 1, 1};
        for (std::size_t k = 0; k < rows.size(); ++k) rows[k] /= unit[k % 4];
        Program p(Vector(4), rows, {0, 0, 0, 0, -none, -none, -none, -none, -none, -none},
                  {none, none, none, none, 8, 12, 12, 8, 8, 5}, [&](const std::vector<Dual>& v) {
                      const Dual a = v[0] / unit[0], b = v[1] / unit[1], c = v[2] / unit[2], d = v[3] / unit[3];
                      return std::vector<Dual>{a - b - c - (a - b) * (c - d)};
                  });
        EXPECT_TRUE(found_minimum(p.minimise())) << p.fail.message;
        EXPECT_LE(4 * p.x[0] / unit[0] + p.x[1] / unit[1], 12 + 1e-6);
    }
}

// Hydrogen and oxygen react until only traces of them are left, next to their bounds. A long step would magnify what it
// takes from the balances of the elements. In the cold, where these leave nothing but water, such steps would go on for
// ever.
TEST(NonlinearSolver, BalancesReactions)
{
    const struct {
        double water, hydroxyl, trace;  // the potentials of H2O and OH; those of H2 and O2 are 0
    } mixtures[] = {{-20, -1, 1e-10}, {-92, 14, 1e-8}};
    for (const auto& [water, hydroxyl, trace] : mixtures)
        for (const bool has_slopes : {true, false})
            for (const double hydrogen : {0.5, 1.0, 2.0})
                for (const double oxygen : {0.5, 1.0, 1.5, 2.5}) {
                    SCOPED_TRACE(testing::Message() << water << " " << hydrogen << " " << oxygen << " " << has_slopes);
                    const Vector least{trace, trace, trace, trace, hydrogen, oxygen};
                    const Vector most{none, none, none, none, hydrogen, oxygen};
                    const double potential[] = {0, 0, water, hydroxyl};
                    Program p({1, 1, 1, 1}, {2, 0, 2, 1, 0, 2, 1, 1}, least, most, [&](const std::vector<Dual>& x) {
                        const Dual sum = x[0] + x[1] + x[2] + x[3];
                        Dual f;
                        for (int i = 0; i < 4; ++i) f = f + x[i] * (potential[i] + log(x[i] / sum));
                        return std::vector<Dual>{f};
                    });
                    p.has_slopes = has_slopes;
                    const Integer code = p.minimise();
                    EXPECT_TRUE(found_minimum(code) || !has_slopes) << p.fail.message;
                    EXPECT_NEAR(2 * p.x[0] + 2 * p.x[2] + p.x[3], hydrogen, 1e-6);
                    EXPECT_NEAR(2 * p.x[1] + p.x[2] + p.x[3], oxygen, 1e-6);
                }
}

// A capacitor is charged: some nanoamperes above a background that begins at 0.
TEST(NonlinearSolver, FitsCurrentsFromZero)
{
    constexpr double nano = 1e-9;
    const auto misfits = [](const std::vector<Dual>& b) {
        std::vector<Dual> r;
        for (int i = 0; i < 16; ++i) {
            const double t = 0.2 * i, seen = 4.4 * (1 - std::exp(-t / 0.7)) + 0.2 + 0.05 * std::sin(7.0 * i * i);
            r.push_back(b[0] * (1 - exp(-t / b[1])) + b[2] - nano * seen);
        }
        return r;
    };
    const Vector from{4 * nano, 1, 0}, least(3, -none), most(3, none);
    Program squares(from, {}, least, most, misfits);
    Program sum(from, {}, least, most, [&](const std::vector<Dual>& b) {
        Dual f;
        for (const Dual& r : misfits(b)) f = f + square(r);
        return std::vector<Dual>{f};
    });
    EXPECT_TRUE(found_minimum(squares.fit(16))) << squares.fail.message;
    EXPECT_TRUE(found_minimum(sum.minimise())) << sum.fail.message;
    for (const Program* const found : {&squares, &sum}) {
        EXPECT_NEAR(found->x[0] / nano, 4.4, 0.1);
        EXPECT_NEAR(found->x[2] / nano, 0.2, 0.1);
    }
}

// A light that fades within nanoseconds, and a distance as short. Beside 1 such numbers seem to be at their bounds.
TEST(NonlinearSolver, FindsNumbersNextToTheirBounds)
{
    Program light({0, 3e-9}, {}, {0, 1e-12}, {none, none}, [](const std::vector<Dual>& x) {
        std::vector<Dual> misfits;
        for (int i = 0; i < 12; ++i) misfits.push_back(x[0] * exp(-4e-10 * i / x[1]) - 2 * std::exp(-0.4 * i));
        return misfits;
    });
    light.has_slopes = false;
    EXPECT_TRUE(found_minimum(light.fit(12))) << light.fail.message;
    EXPECT_NEAR(light.x[1], 1e-9, 1e-13);

    Program distance({1e-4, 0}, {}, {0, 0}, {none, none}, [](const std::vector<Dual>& x) {
        return std::vector<Dual>{square(1e9 * x[0] - 2) + square(x[1] - 3)};
    });
    EXPECT_TRUE(found_minimum(distance.minimise())) << distance.fail.message;
    EXPECT_NEAR(distance.x[1], 3, 1e-6);
}

// How much oxygen waste water takes, in kilograms and seconds: an amount beside a rate that is far smaller.
TEST(NonlinearSolver, FitsRatesInSeconds)
{
    for (const bool has_slopes : {true, false})
        for (const Vector& from : {Vector{0.02, 5e-6}, Vector{0.2, 5e-6}}) {
            Program demand(from, {}, {-none, -none}, {none, none}, [](const std::vector<Dual>& x) {
                const double days[] = {1, 2, 3, 4, 5, 7}, seen[] = {8.3, 10.3, 19, 16, 15.6, 19.8};
                Dual sum;
                for (int i = 0; i < 6; ++i)
                    sum = sum + square(x[0] * (1 - exp(-x[1] * (86400 * days[i]))) - 1e-3 * seen[i]);
                return std::vector<Dual>{sum};
            });
            demand.has_slopes = has_slopes;
            EXPECT_TRUE(found_minimum(demand.minimise())) << demand.fail.message;
            EXPECT_NEAR(demand.x[0], 0.019143, 1e-5);
            EXPECT_NEAR(demand.x[1] * 86400, 0.5311, 1e-3);
        }
}

// A disk again, whose coordinates are an amount in moles and a pressure in pascals. All that the caller sees keeps
// them.
TEST(NonlinearSolver, ReturnsResultsInTheCallersUnits)
{
    const double units[] = {1e-7, 1e6};
    for (const bool has_slopes : {true, false}) {
        Program disk({0.5 * units[0], 0.5 * units[1]}, {1 / units[0], 1 / units[1]}, {-none, -none, -none, -none},
                     {none, units[1], 10, 4}, [=](const std::vector<Dual>& x) {
                         const Dual u = x[0] / units[0], v = x[1] / units[1];
                         return std::vector<Dual>{(u - 3) * (u - 3) + (v - 2) * (v - 2), u * u + v * v};
                     });
        disk.has_slopes = has_slopes;
        disk.options.hessian = TRUE;
        disk.options.print_level = Xel_Soln_Iter;
        disk.options.print_fun = [](const Xel_Search_Report* report, Xel_Comm* comm) {
            auto& program = *static_cast<Program*>(comm->user_data);
            if (comm->major_report && report->iter == 0) program.reported = {report->x[0], report->x[1]};
            if (comm->nlp_solution_report) program.limit = report->bu[1];
        };
        EXPECT_TRUE(found_minimum(disk.minimise())) << disk.fail.message;
        EXPECT_EQ(disk.reported, disk.start);
        EXPECT_EQ(disk.limit, disk.bu[1]);
        // The disk's edge and the bound meet there, and their multipliers make up the gradient.
        const double u = std::sqrt(3.0), of_disk = (u - 3) / u, of_bound = 2 * (1 - 2) - 2 * of_disk;
        EXPECT_NEAR(disk.x[0] / units[0], u, 1e-6);
        EXPECT_NEAR(disk.x[1] / units[1], 1, 1e-6);
        EXPECT_NEAR(disk.options.lambda[1] * units[1], of_bound, 1e-4);
        EXPECT_NEAR(disk.options.lambda[3], of_disk, 1e-4);
        EXPECT_NEAR(disk.g[0] * units[0], 2 * (u - 3), 1e-4);

        const Integer cold = disk.options.iter;
        disk.options.start = Xel_Warm;
        disk.bu[3] = 4.01;
        EXPECT_TRUE(found_minimum(disk.minimise())) << disk.fail.message;
        EXPECT_LT(disk.options.iter, cold);
        EXPECT_NEAR(disk.x[0] / units[0], std::sqrt(3.01), 1e-6);
    }
}

// What a town takes from two wells, in cubic metres, and what is left in store: only the row that balances them tells
// how large these numbers are.
TEST(NonlinearSolver, PlansLargeAmountsFromZero)
{
    const double unit = 1e6;
    Program wells(Vector(3), {-1, -2, 1}, {0, 0, 0, -unit}, {3 * unit, 3 * unit, none, -unit},
                  [=](const std::vector<Dual>& x) {
                      const Dual a = x[0] / unit, b = x[1] / unit;
                      return std::vector<Dual>{a - log(a + 0.1) + b * (b - 2)};
                  });
    EXPECT_TRUE(found_minimum(wells.minimise())) << wells.fail.message;
    EXPECT_NEAR(wells.x[0] / unit, 0.9, 1e-4);
    EXPECT_NEAR(wells.x[1] / unit, 1, 1e-4);
}

// What rounding errors leave of a start at 0 tells no size.
TEST(NonlinearSolver, StartsAtZeroButForRoundingErrors)
{
    const double rest = 0.1 + 0.2 - 0.3;
    for (const Vector& start : {Vector{rest, 0}, {0, rest}, {rest, -rest}, {3e-8, -1e-9}})
        for (const double most : {none, 1.25}) {
            SCOPED_TRACE(std::to_string(start[0] / rest) + " " + std::to_string(most));
            Program bowl(start, {}, {-none, -none, -none}, {none, none, most}, [](const std::vector<Dual>& x) {
                return std::vector<Dual>{x[0] * (x[0] - 2) + x[1] * (x[1] - 4), square(x[0]) + square(x[1])};
            });
            EXPECT_TRUE(found_minimum(bowl.minimise())) << bowl.fail.message;
            const double part = most < none ? 0.5 : 1;
            EXPECT_NEAR(bowl.x[0], part, 1e-5);
            EXPECT_NEAR(bowl.x[1], 2 * part, 1e-5);
        }
}

// Three shares, and what the mixture has to contain. The way to these rows leaves 1e-16 in place of 0, as loops do that
// count down from 1 by tenths.
TEST(NonlinearSolver, MixesFromZeros)
{
    const double rest = 0x1p-53;
    for (const Vector& start : {Vector{0, 0, 0}, {1, rest, 0}, {1, 0, rest}}) {
        Program mixture(start, {1, 1, 1, 0.5, 0.7, 0.3, 0.9, 0.8, 0}, {0, 0, 0, 1, 0.5, 0.5}, {1, 1, 1, 1, 0.5, none},
                        [](const std::vector<Dual>& x) { return std::vector<Dual>{-6 * x[1]}; });
        EXPECT_TRUE(found_minimum(mixture.minimise())) << mixture.fail.message;
        EXPECT_NEAR(mixture.x[0], 0.2, 1e-8);
        EXPECT_NEAR(mixture.x[1], 0.4, 1e-8);
    }
}

// Two resistors and two capacitors, each pair with a sum: picofarads beside kiloohms are no rounding errors, whether F
// turns on both or is the price of the capacitors.
TEST(NonlinearSolver, KeepsPicofaradsBesideKiloohms)
{
    const double ohms = 4.7e3, farads = 5e-12;
    for (const bool is_price : {true, false})
        for (const double start : {0.5 * farads, 0.01 * farads, 1.0}) {
            SCOPED_TRACE(std::to_string(is_price) + " " + std::to_string(start / farads));
            Program filter(
                {ohms, ohms, start, start}, {1, 1, 0, 0, 0, 0, 1, 1}, {0, 0, 0, 0, ohms, farads},
                {none, none, none, none, ohms, farads}, [=](const std::vector<Dual>& x) {
                    const Dual r = x[0] / ohms, c = x[2] / farads;
                    return std::vector<Dual>{is_price ? 3 * x[2] + 5 * x[3] : square(r - 0.3) + square(c - 0.9)};
                });
            EXPECT_TRUE(found_minimum(filter.minimise())) << filter.fail.message;
            EXPECT_NEAR(filter.x[2] / farads, is_price ? 1 : 0.9, 1e-3);
        }
}

// A photocurrent of electrons per second, and amps by which it misses the readings at most: bounds are small, x isn't.
TEST(NonlinearSolver, FitsAmpsByElectrons)
{
    const double electron = 1.602e-19, readings[] = {1.7e-11, 2.0e-11, 2.1e-11, 2.6e-11, 2.7e-11, 3.3e-11};
    Vector rows, lower{-none, -none, 0}, upper(15, none);
    for (int i = 0; i < 6; ++i)
        for (const int sign : {1, -1}) {
            rows.insert(rows.end(), {sign * electron, sign * electron * i / 5, 1});
            lower.push_back(sign * readings[i]);
        }
    Program fit({1e8, 1e8, 1e-12}, rows, lower, upper,
                [](const std::vector<Dual>& x) { return std::vector<Dual>{1e12 * x[2]}; });
    EXPECT_TRUE(found_minimum(fit.minimise())) << fit.fail.message;
    EXPECT_NEAR(fit.x[2], 1.4e-12, 1e-16);  // as a linear program has it
}

// Two capacitors with a sum, at prices per farad. A tolerance that the caller sets allows no more.
TEST(NonlinearSolver, BuysPicofarads)
{
    for (const bool sets_tolerance : {false, true}) {
        Program pair({1e-12, 1e-12}, {1, 1}, {0, 0, 1.8e-12}, {3e-12, none, 1.8e-12},
                     [](const std::vector<Dual>& x) { return std::vector<Dual>{5e12 * x[1] - 1e12 * x[0]}; });
        if (sets_tolerance) pair.options.lin_feas_tol = 1e-8;
        EXPECT_TRUE(found_minimum(pair.minimise())) << pair.fail.message;
        EXPECT_NEAR(pair.x[0], 1.8e-12, 1e-18) << sets_tolerance;
    }
}

// What advertising costs, less what it brings, from what rounding errors have left of 0. F has some, too.
TEST(NonlinearSolver, BeginsWithNextToNothing)
{
    for (const double money : {1.0, 1e5})
        for (const double start : {0.0, 1 - 0.9 - 0.1, 1e-15}) {
            Program effort({std::fabs(start)}, {}, {0}, {none}, [=](const std::vector<Dual>& x) {
                return std::vector<Dual>{money * (0.3 * x[0] - log(1 + x[0]))};
            });
            EXPECT_TRUE(found_minimum(effort.minimise())) << effort.fail.message;
            EXPECT_NEAR(effort.x[0], 7.0 / 3.0, 1e-4) << money << " from " << start;
        }
}

// Three accounts that want other sums than they have. What moves between them begins at 0, and a nonlinear row holds
// what that costs: at most so much, or at least.
TEST(NonlinearSolver, MovesMoneyBetweenAccounts)
{
    const double million = 1e6;
    const Vector has{0.5 * million, 1.2 * million, 0.3 * million}, wants{0.7, 0.6, 0.6};
    Vector start = has, rows(3 * 9), bounds(9);
    start.resize(9);
    bounds.insert(bounds.end(), has.begin(), has.end());
    for (int from = 0, move = 3; from < 3; ++from) {
        rows[9 * from + from] = 1;
        for (const int to : {(from + 1) % 3, (from + 2) % 3}) {
            rows[9 * from + move] = 1;
            rows[9 * to + move++] = -1;
        }
    }
    for (const double least : {-none, 500.0})
        for (const bool has_slopes : {true, false}) {
            SCOPED_TRACE(least);
            Vector lower = bounds, upper = bounds;
            std::fill_n(upper.begin(), 9, none);
            lower.push_back(least);
            upper.push_back(3000);
            Program accounts(start, rows, lower, upper, [&](const std::vector<Dual>& x) {
                Dual shortfalls, cost;
                for (int i = 0; i < 3; ++i) shortfalls = shortfalls + square(x[i] / million - wants[i]);
                for (int move = 3; move < 9; ++move) cost = cost + 0.002 * x[move] + 1e-9 * square(x[move]);
                return std::vector<Dual>{shortfalls, cost};
            });
            accounts.has_slopes = has_slopes;
            EXPECT_TRUE(found_minimum(accounts.minimise())) << accounts.fail.message;
            for (int i = 0; i < 3; ++i) EXPECT_NEAR(accounts.x[i] / million, wants[i] + 0.1 / 3, 1e-4);
        }
}

// A satellite, in metres from the earth's centre, rises by two burns that begin at 0: linear rows know these as changes
// of the radius, and a nonlinear one limits their fuel.
TEST(NonlinearSolver, MovesLittleFarAway)
{
    for (const double radius : {1e7, 2e7, 4e7})
        for (const double rise : {30.0, 300.0, 3000.0}) {
            SCOPED_TRACE(std::to_string(radius) + " " + std::to_string(rise));
            Program orbit({radius, radius, 0, 0}, {1, 0, -1, 0, -1, 1, 0, -1},
                          {-none, -none, -none, -none, radius, 0, -none}, {none, none, none, none, radius, 0, 1},
                          [=](const std::vector<Dual>& x) {
                              return std::vector<Dual>{-1 * x[1], exp(x[2] / rise) + exp(x[3] / rise) - 2};
                          });
            EXPECT_TRUE(found_minimum(orbit.minimise())) << orbit.fail.message;
            for (const int burn : {2, 3}) EXPECT_NEAR(orbit.x[burn] / rise, std::log(1.5), 1e-3);
        }
}

// Beside large amounts, rows tell sizes only where no number and no function does.
TEST(NonlinearSolver, KeepsSizesBesideLargeAmounts)
{
    const double many = 1e8;
    const auto share = [=](const Dual& x) { return x / many; };
    // Sales need at least a little of a site, which counts in single sites.
    Program sites({1.8 * many, 0}, {1, 0.05, 1, -200 * many}, {0, 0, -none, -none}, {none, none, 2 * many, 0},
                  [=](const std::vector<Dual>& x) {
                      return std::vector<Dual>{square(share(x[0]) - 4) + square((x[1] - 3) / 5)};
                  });
    EXPECT_TRUE(found_minimum(sites.minimise())) << sites.fail.message;
    EXPECT_NEAR(sites.x[0] / many, 2, 1e-4);
    EXPECT_NEAR(sites.x[1], 3, 1e-3);
    // A mass, and grams of what improves it.
    Program additive({many, 0}, {1, 1}, {0, 0, many, 0.5}, {none, none, many, none}, [=](const std::vector<Dual>& x) {
        return std::vector<Dual>{share(x[0]) + square(x[1]), 1 - exp(-x[1])};
    });
    EXPECT_TRUE(found_minimum(additive.minimise())) << additive.fail.message;
    EXPECT_NEAR(additive.x[1], std::log(2), 1e-4);
}

// Variables that come back to their bounds take no row along.
TEST(NonlinearSolver, KeepsLargeAmountsOnRows)
{
    const double unit = 1e7;
    Program p({unit, 2 * unit, unit}, {-1, 2, 3}, {0, 0, 0, 5 * unit}, {none, none, none, 5 * unit},
              [=](const std::vector<Dual>& x) {
                  return std::vector<Dual>{square(x[0] / unit - 1) + square(x[1] / unit + 1) + square(x[2] / unit + 2)};
              });
    EXPECT_TRUE(found_minimum(p.minimise())) << p.fail.message;
    EXPECT_NEAR(-p.x[0] + 2 * p.x[1] + 3 * p.x[2], 5 * unit, 1e-6);
}

// What three mills send to three towns, the first of which may also return some. All totals are given, though one
// follows from the others: rounding errors are no contradiction between them.
TEST(NonlinearSolver, BalancesLargeAmounts)
{
    for (const double unit : {1e8, 1e9})
        for (int first = 0; first < 9; ++first) {
            SCOPED_TRACE(std::to_string(unit) + " " + std::to_string(first));
            Vector usual{0.1, 0.17, 0.15, 0.27, 0.3, 0.11, 0.19, 0.23, 0.32}, rows(6 * 9), totals(6), lower(9);
            std::rotate(usual.begin(), usual.begin() + first, usual.end());
            for (int i = 0; i < 9; ++i)
                for (const int row : {i / 3, 3 + i % 3}) {
                    rows[9 * row + i] = 1;
                    totals[row] += std::round(usual[i] * unit);
                }
            lower[0] = -INFINITY;
            lower.insert(lower.end(), totals.begin(), totals.end());
            Vector upper(9, INFINITY);
            upper.insert(upper.end(), totals.begin(), totals.end());
            Program plan(Vector(9), rows, lower, upper, [&](const std::vector<Dual>& x) {
                Dual cost;
                for (int i = 0; i < 9; ++i) cost = cost + square(x[i] / unit - usual[i] + 0.05 * (i / 3 - i % 3));
                return std::vector<Dual>{cost};
            });
            EXPECT_TRUE(found_minimum(plan.minimise())) << plan.fail.message;
            // What a row or a column costs in common changes nothing.
            for (int i = 0; i < 9; ++i) EXPECT_NEAR(plan.x[i] / unit, usual[i], 1e-6);
        }
}

// Three months that produce as little as they can, and what they leave in store, on which no residual depends.
TEST(NonlinearLeastSquares, PlanLargeAmounts)
{
    const double unit = 1e7;
    Program plan(Vector(6), {-1, 0, 0, 1, 0, 0, 0, -1, 0, -1, 1, 0, 0, 0, -1, 0, -1, 1},
                 {0, 0, 0, 0, 0, 0, 0, -2 * unit, -3 * unit},
                 {2 * unit, 2 * unit, 2 * unit, none, none, none, 0, -2 * unit, -3 * unit},
                 [](const std::vector<Dual>& x) {
                     return std::vector<Dual>{x[0], x[1], x[2]};
                 });
    EXPECT_TRUE(found_minimum(plan.fit(3))) << plan.fail.message;
    for (int month = 0; month < 3; ++month) EXPECT_NEAR(plan.x[month] / unit, 5.0 / 3, 1e-6);

    // What two months make, of which only the first is to make much, and what they leave. From zeros that is a vertex.
    const double much = 1e8;
    Program stock(Vector(4), {1, 0, -1, 0, 0, 1, 1, -1}, Vector(6), {none, none, none, none, 0, 0},
                  [=](const std::vector<Dual>& x) {
                      return std::vector<Dual>{(x[0] - much) / much, x[1] / much};
                  });
    EXPECT_TRUE(found_minimum(stock.fit(2))) << stock.fail.message;
    EXPECT_NEAR(stock.x[0] / much, 1, 1e-6);
}

// The pressure of a gas, in pascals, as its volume grows. Rounding errors of the readings hide the last digits of F.
TEST(NonlinearLeastSquares, FitPressures)
{
    const struct {
        Vector start, readings;
    } cases[] = {{{5e5, 1}, {1000000, 833633, 713986, 625150, 555406}}, {{3e5, 1}, {300000, 250030, 214256, 187515}}};
    for (const auto& [start, readings] : cases) {
        Program gas(start, {}, {-none, -none}, {none, none}, [&readings = readings](const std::vector<Dual>& x) {
            std::vector<Dual> misfits;
            for (std::size_t i = 0; i < readings.size(); ++i) misfits.push_back(x[0] * x[1] / (x[1] + i) - readings[i]);
            return misfits;
        });
        EXPECT_TRUE(found_minimum(gas.fit(static_cast<Integer>(readings.size())))) << gas.fail.message;
        EXPECT_NEAR(gas.x[1], 5, 0.01);
    }
}

// Amounts that share a tiny room: what one of them tells holds for others that begin at 0.
TEST(NonlinearSolver, UsesTheRoomWithinTinyBounds)
{
    for (const double u : {1.0, 1e-6, 1e-9, 1e-12})
        for (const bool is_fit : {false, true})
            for (const Vector& from : {Vector{2, 0}, Vector{1e-3, 1e-3}}) {
                SCOPED_TRACE(u);
                Program shares({from[0] * u, from[1] * u}, {1, 1}, {0, 0, -none}, {2 * u, 3 * u, 4 * u},
                               [=](const std::vector<Dual>& x) {
                                   const Dual a = x[0] / u - 3, b = x[1] / u - 5;
                                   return is_fit ? std::vector<Dual>{a, b} : std::vector<Dual>{a * a + b * b};
                               });
                EXPECT_TRUE(found_minimum(is_fit ? shares.fit(2) : shares.minimise())) << shares.fail.message;
                EXPECT_NEAR(shares.x[0] / u, 1, 1e-6);
                EXPECT_NEAR(shares.x[1] / u, 3, 1e-6);
            }
    Program beside_1({1, 0}, {}, {0, 0}, {10, 2e-10}, [](const std::vector<Dual>& x) {
        const Dual a = x[0] - 3, b = x[1] / 1e-10 - 5;
        return std::vector<Dual>{a * a + b * b + 1};
    });
    EXPECT_TRUE(found_minimum(beside_1.minimise())) << beside_1.fail.message;
    EXPECT_NEAR(beside_1.x[1] / 1e-10, 2, 1e-6);
}

// A coil in series and a capacitor across 700 ohm, which make it look like 50 ohm at 3.9 MHz. Picofarads count, though
// they are less than 1e-8: 980 of them aren't as good as none.
TEST(NonlinearSolver, CountsPicofarads)
{
    Program match({51e-6, 980e-12}, {}, {0, 0}, {none, none}, [](const std::vector<Dual>& x) {
        const double load = 700, w = 2 * M_PI * 3.9e6;
        const Dual q = w * load * x[1], real = load / (1 + q * q), imaginary = w * x[0] - q * real;
        return std::vector<Dual>{(square(real - 50) + square(imaginary)) / (square(real + 50) + square(imaginary))};
    });
    match.has_slopes = false;
    EXPECT_TRUE(match.minimise() != XE_NOERROR || std::fabs(match.x[1] - 210.2e-12) < 1e-12) << match.x[1];
}

// Three readings of what flows round a circuit, whose balances are per minute, hour and second. Each follows from the
// others, and a small start doesn't tell how exactly they can hold.
TEST(NonlinearLeastSquares, FitFlowsFromNextToNothing)
{
    Program circuit(Vector(3, 1e-8), {60, -60, 0, 0, 3600, -3600, -1, 0, 1}, Vector(6), {none, none, none, 0, 0, 0},
                    [](const std::vector<Dual>& x) {
                        return std::vector<Dual>{x[0] - 700, x[1] - 710, x[2] - 720};
                    });
    circuit.fit(3);
    for (const double flow : circuit.x) EXPECT_NEAR(flow, 710, 1e-3) << circuit.fail.message;
}

// Difference intervals that the caller sets are meant in the caller's units.
TEST(NonlinearSolver, DisplacesVariablesAsItIsTold)
{
    const double start = 1e-7, interval = 1e-9;
    double shortest = none;
    Program bowl({start, 1e6}, {}, {-none, -none}, {none, none}, [&](const std::vector<Dual>& x) {
        const double displacement = std::fabs(x[0].value - start);
        if (displacement > 0) shortest = std::min(shortest, displacement);
        const Dual u = x[0] / start, v = x[1] / 1e6;
        return std::vector<Dual>{(u - 3) * (u - 3) + (v - 2) * (v - 2)};
    });
    bowl.has_slopes = false;
    bowl.options.f_diff_int = bowl.options.c_diff_int = interval;
    bowl.options.max_iter = 0;
    EXPECT_EQ(bowl.minimise(), XW_TOO_MANY_ITER);
    EXPECT_NEAR(shortest, interval, 1e-6 * interval);
}

// The beginning and the end of an event that takes three minutes at most, by any clock.
TEST(NonlinearSolver, DoesntDependOnTheOriginOfTime)
{
    int usual = 0;
    for (const double origin : {0.0, 1e4, 1e6, 1.7e9})
        for (const double latest : {none, 250.0}) {
            SCOPED_TRACE(std::to_string(origin) + " " + std::to_string(latest));
            Program event({origin + 20, origin + 150, 2}, {-1, 1, 0}, {-none, -none, -none, -none},
                          {none, latest < none ? origin + latest : none, none, 180}, [=](const std::vector<Dual>& x) {
                              const Dual a = (x[0] - origin) / 60 - 1, b = (x[1] - origin) / 60 - 5;
                              return std::vector<Dual>{exp(a) + exp(-a) + exp(b) + exp(-b) + square(x[2] - a)};
                          });
            event.options.print_level = Xel_Soln_Iter;
            event.options.print_fun = [](const Xel_Search_Report* report, Xel_Comm* comm) {
                if (comm->major_report) static_cast<Program*>(comm->user_data)->reported = {report->ax[0]};
            };
            EXPECT_TRUE(found_minimum(event.minimise())) << event.fail.message;
            // Both are as far from where they would be alone, or the bound keeps them.
            const double end = std::min(latest, 270.0);
            EXPECT_NEAR(event.x[1] - origin, end, 1e-3);
            EXPECT_NEAR(event.x[0] - origin, end - 180, 1e-3);
            EXPECT_NEAR(event.reported[0], 180, 1e-6);
            EXPECT_LE(event.x[1], event.bu[1]);
            if (origin == 0) usual = std::max(usual, event.calls);
            EXPECT_LE(event.calls, 1.5 * usual);
        }
}

// When a signal came, in seconds since 1970, with and without derivatives.
TEST(NonlinearLeastSquares, FitTimesSince1970)
{
    constexpr int count = 40;
    for (const double width : {14.0, 600.0, 86400.0})
        for (const bool has_slopes : {true, false}) {
            SCOPED_TRACE(width);
            const double epoch = 1.7e9;
            Program peak({10, epoch + 0.7 * width, width}, {}, {-none, -none, -none}, {none, none, none},
                         [=](const std::vector<Dual>& x) {
                             std::vector<Dual> misfits;
                             for (int i = 0; i < count; ++i) {
                                 const double t = epoch + (0.2 * i - 4) * width, u = (0.2 * i - 4 - 0.3) / 0.8;
                                 const Dual v = (Dual(t) - x[1]) / x[2];
                                 const double seen = 12 * std::exp(-0.5 * u * u) + 0.05 * std::sin(7.0 * i);
                                 misfits.push_back(x[0] * exp(-0.5 * v * v) - seen);
                             }
                             return misfits;
                         });
            peak.has_slopes = has_slopes;
            peak.options.hessian = TRUE;
            EXPECT_TRUE(found_minimum(peak.fit(count))) << peak.fail.message;
            EXPECT_NEAR((peak.x[1] - epoch) / width, 0.3, 1e-2);
            EXPECT_NEAR(peak.x[2] / width, 0.8, 1e-2);
            // What it leaves tells how well the time is known, even if its last search found nothing better.
            const double* const h = peak.options.h;
            const double a = 12 / (0.8 * width), right = a * a * 0.8 / 0.2 * std::sqrt(M_PI) / 2;
            EXPECT_NEAR((h[1] * h[1] + h[4] * h[4]) / right, 1, 0.2);
        }
}

// Two crops on a hundred hectares, each of them good in another year: the last variable is the worst year's yield. Both
// give more where there is more of them, so that the Lagrangian curves downwards.
TEST(NonlinearSolver, PlantsForTheWorstYear)
{
    for (const Vector& yields : {Vector{3, 7, 6, 4}, {2, 8, 6, 4}, {2, 9, 8, 3}, {1, 9, 7, 3}, {1, 9, 8, 2}})
        for (const double start : {0, 1}) {
            Program farm({start, start, 0}, {1, 1, 0}, {0, 0, -none, -none, 0, 0}, {none, none, none, 100, none, none},
                         [&](const std::vector<Dual>& x) {
                             const Dual more = 0.005 * (square(x[0]) + square(x[1]));
                             return std::vector<Dual>{-x[2], yields[0] * x[0] + yields[1] * x[1] + more - x[2],
                                                      yields[2] * x[0] + yields[3] * x[1] + more - x[2]};
                         });
            EXPECT_TRUE(found_minimum(farm.minimise())) << farm.fail.message;
            EXPECT_NEAR(farm.x[0], 50, 1e-3);
            EXPECT_NEAR(farm.x[1], 50, 1e-3);
        }
}

}  // namespace
