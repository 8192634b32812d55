// Generated programs: their solutions are optimal, and the solvers find them.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "support/linear_constraints.hpp"
#include "support/temporary_file.hpp"
#include "testsupport/spectra.hpp"
#include "xel/y91.h"

namespace {

using namespace xel::test;

// Generates linear (type 2) and quadratic (type 3) programs with y91nfz and checks that the point
// and multipliers it returns solve them. A Shape gives the number of variables and of linear
// constraints, and how many of each are active at the solution. Generated calls the generator in
// its constructor and keeps the results, which the tests then check against the optimality
// conditions or against what e04nfc and e04mfc find from the same data. Bounds and multipliers
// list the n variables first and the nclin constraints after them.
struct Shape {
    Integer n, nclin, nfix, nactive;
};
// Among these are programs without constraints, without active ones and with every variable fixed.
// In four shapes, such as 3 + 5 = 8, the active set is as large as the number of variables, which
// makes the solution a vertex.
constexpr Shape shapes[] = {{6, 4, 2, 2},  {8, 5, 3, 5},  {10, 12, 4, 3}, {7, 3, 0, 0}, {5, 0, 2, 0},    {9, 6, 9, 0},
                            {12, 9, 3, 6}, {4, 20, 1, 2}, {20, 10, 5, 8}, {1, 1, 0, 1}, {30, 25, 10, 20}};

// The counts n and nclin must stay declared before the vectors, since members are initialised in
// the order of declaration and the vectors take their sizes from them.
struct Generated {
    Integer n, nclin;
    Integer type, inform = -1, print_level = 0;
    double conditions[7] = {5.0, 20.0, 10.0, 4.0, 3.0, 6.0, 2.0}, shortest = 0.5, longest = 50.0, spread = 0.25;
    Vector a, h, x, ax, bl, bu, c, lambda;

    Generated(Integer type, const Shape& s, Integer first_seed, Integer negative = 0, const char* file = nullptr,
              Integer print_level = 0)
        : n(s.n),
          nclin(s.nclin),
          type(type),
          print_level(print_level),
          a(n * nclin),
          h(n * n),
          x(n),
          ax(nclin),
          bl(n + nclin),
          bu(n + nclin),
          c(n),
          lambda(n + nclin)
    {
        // The zero and 30001 are there to be replaced: the generator must put its defaults, 1415
        // and 20033, in their place.
        Integer seeds[6] = {first_seed, 0, 30001};
        // Exactly the workspace needed and no more. For the shape {2, 1, 1, 1} this is 10 + 0 + 1
        // + 1 = 12, the number that the report test looks for.
        Vector w(5 * n + 4 * (nclin - s.nactive) + s.nactive + s.nfix);
        double* const k = conditions;
        // The type is passed by address because the generator may change it; this-> reaches the
        // member behind the parameter of the same name.
        y91nfz(file, &this->type, &inform, &this->print_level, n, n, n, nclin, s.nfix, s.nactive, negative, 0, seeds, k,
               k + 1, k + 2, k + 3, k + 4, k + 5, k + 6, &shortest, &longest, &spread, a.data(), ax.data(), bl.data(),
               bu.data(), c.data(), lambda.data(), h.data(), x.data(), w.data(), static_cast<Integer>(w.size()));
        // A refused program, with inform 1, is exempt from the check of the seeds.
        EXPECT_TRUE(inform == 1 || (seeds[1] == 1415 && seeds[2] == 20033)) << "defaults";
    }
    Vector gradient() const
    {
        Vector g = c;
        // For a linear program the loop is not entered and the gradient is c alone; otherwise row
        // i of h times x is added.
        for (Integer i = 0; type == 3 && i < n; ++i) g[i] += std::inner_product(x.begin(), x.end(), &h[i * n], 0.0);
        return g;
    }
    std::vector<double> hessian_eigenvalues() const
    {
        Matrix<double> matrix(n, n);
        matrix.elements = h;
        return eigenvalues(matrix);
    }
};

// Runs over the length of a, so b must be at least as long; two empty vectors differ by 0.
double largest_difference(const Vector& a, const Vector& b)
{
    double largest = 0.0;
    for (std::size_t i = 0; i < a.size(); ++i) largest = std::max(largest, std::fabs(a[i] - b[i]));
    return largest;
}

TEST(GeneratedPrograms, AreSolvedByTheirPoint)
{
    for (const Shape& s : shapes)
        for (const Integer type : {2, 3})
            for (const Integer negative : {0, s.nfix + s.nactive}) {
                // The Hessian gets either no negative eigenvalue or as many as there are active
                // constraints. That is the most it can have if the program is still to curve
                // upwards in the directions the active constraints leave free.
                SCOPED_TRACE(testing::Message() << s.n << ' ' << s.nclin << ' ' << type << ' ' << negative);
                const Generated p(type, s, 77, negative);
                ASSERT_EQ(p.inform, 0);
                EXPECT_LT(optimality_error(p, p.x, p.gradient(), p.lambda.data()), 1e-13);
                for (std::size_t i = 0; i < p.bl.size(); ++i) {
                    // The distance between two bounds scales with the value they enclose, but with
                    // no less than 1. A variable at 4 may have bounds between 1.96 and 204 apart;
                    // 0.49 and 51 leave a margin around the 0.5 and 50 asked for.
                    const double size = std::max(1.0, std::fabs(i < p.x.size() ? p.x[i] : p.ax[i - p.x.size()]));
                    EXPECT_GE(p.bu[i] - p.bl[i], 0.49 * size) << i;
                    EXPECT_LE(p.bu[i] - p.bl[i], 51.0 * size) << i;
                }
                if (type != 3) continue;
                const auto values = p.hessian_eigenvalues();
                EXPECT_EQ(std::count_if(values.begin(), values.end(), [](double v) { return v < 0.0; }), negative);
            }
}

TEST(GeneratedPrograms, AreSolvedByTheSolvers)
{
    for (const Shape& s : shapes)
        for (Integer seed = 1; seed < 10; ++seed) {
            SCOPED_TRACE(testing::Message() << s.n << ' ' << s.nclin << " seed " << seed);
            // Without negative eigenvalues, so that the solver has no other local minimum to end
            // in.
            const Generated quadratic(3, s, seed);
            SolverOptions options(Xel_QP2);
            Vector x(s.n);
            double f;
            ErrorRecord fail;
            e04nfc(s.n, s.nclin, quadratic.a.data(), s.n, quadratic.bl.data(), quadratic.bu.data(), quadratic.c.data(),
                   quadratic.h.data(), s.n, nullptr, x.data(), &f, &options, nullptr, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_LT(largest_difference(x, quadratic.x), 1e-6);

            // Only a vertex is the one solution of a linear program.
            if (s.nfix + s.nactive < s.n) continue;
            const Generated linear(2, s, seed);
            SolverOptions linear_options(Xel_LP);
            // Otherwise the linear solver would start from the solution of the quadratic program.
            std::fill(x.begin(), x.end(), 0.0);
            e04mfc(s.n, s.nclin, linear.a.data(), s.n, linear.bl.data(), linear.bu.data(), linear.c.data(), x.data(),
                   &f, &linear_options, nullptr, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_LT(largest_difference(x, linear.x), 1e-6);
            // The solver leaves its multipliers in the options, variables first, as the generator
            // does. They are copied to be compared.
            EXPECT_LT(
                largest_difference(Vector(linear_options.lambda, linear_options.lambda + s.n + s.nclin), linear.lambda),
                1e-6);
        }
}

TEST(GeneratedPrograms, AreAllBoundedWhenTheirSizeHasManyDivisors)
{
    const Generated p(2, {150, 60, 50, 20}, 5);  // 210 = 2 3 5 7
    for (std::size_t i = 0; i < p.bl.size(); ++i) ASSERT_GT(p.bu[i], p.bl[i]) << i;
}

// The constructor still checks the seeds, so the defaults must be set even when there is nothing
// to generate.
TEST(GeneratedPrograms, MayBeEmpty) { EXPECT_EQ(Generated(3, {0, 0, 0, 0}, 1).inform, 0); }

TEST(GeneratedPrograms, AreReported)
{
    const TemporaryFile file("");
    // The type 7 is unknown and is turned into 2; print level 1 asks for the report.
    const Generated p(7, {2, 1, 1, 1}, 3, 0, file.name(), 1);
    EXPECT_EQ(p.type, 2) << "for an unknown one";
    const std::string text = file.text();
    // Only fragments are compared, because the other numbers depend on the random draws. The
    // condition number 4 is the fourth entry of conditions.
    for (const char* part : {"Workspace provided is: w[12]\nTo generate problem need: w[12]\n\n",
                             "\n\nProblem specification\n\nProblem Type   LP\n", "Second seed 1415\n",
                             "Condition number of A1  4.00000e+00\n", "Optimal objective value =",
                             "\n   Solution value   Lower Bound  Upper Bound   Multiplier\n  1   0.000000e+00 ",
                             "\n   Constraint value  Lower Bound  Upper Bound   Multiplier\n  1 "})
        EXPECT_NE(text.find(part), std::string::npos) << part << "\nin\n" << text;
}

TEST(GeneratedPrograms, AreRefusedForAnImpossibleActiveSet)
{
    const TemporaryFile file("");
    // Two fixed variables and two active constraints make four conditions on three variables. The
    // message is written even at print level 0.
    EXPECT_EQ(Generated(2, {3, 2, 2, 2}, 1, 0, file.name()).inform, 1);
    EXPECT_EQ(file.text(),
              "\nXXX Specified active set cannot be generated.\nFixed variables = 2  Active Linear constraints = 2\n");
}

}  // namespace
