// The kernels of the dense active-set methods on a caller's own arrays.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <vector>

#include "support/twins.hpp"
#include "xel/internal/e04.h"

namespace {

using Vector = std::vector<double>;

// Of the 6 variables 4 are free, and the first of the 4 columns of Q forms Z, the other three Y.
// Rows are 7 apart, one more than the longest needs, so that a mix-up of length and distance
// shows.
constexpr Integer n = 6, nfree = 4, nz = 1, ld = 7;
// Position i of the frame belongs to variable kx[i], counted from 1. The free variables 5, 2, 6
// and 1 come first, then the fixed 3 and 4.
const Integer kx[] = {5, 2, 6, 1, 3, 4};

// The generator starts from its default seed, so each test sees the same numbers in every run.
class Numbers {
public:
    double next() { return std::uniform_real_distribution<>(-1, 1)(generator_); }
    Vector next(Integer count)
    {
        Vector v(count);
        for (double& element : v) element = next();
        return v;
    }
    // An upper trapezoidal matrix, clearly of full rank.
    Vector factor(Integer rows)
    {
        // The 7.0 stays wherever no element of the factor is, in the rows beyond its rank and at
        // the end of each row. A routine that writes there can be caught.
        Vector r(n * ld, 7.0);
        // Diagonal elements lie between 1 and 3, the others between -1 and 1, so no diagonal
        // element comes near 0.
        for (Integer i = 0; i < rows; ++i)
            for (Integer j = 0; j < n; ++j) r[i * ld + j] = i <= j ? next() + 2 * (i == j) : 0.0;
        return r;
    }

private:
    std::mt19937 generator_;
};

// A reflection.
Vector orthogonal_matrix()
{
    // The squares add up to 0.01 + 0.49 + 0.25 + 0.25 = 1, without which I - 2vv' would not be
    // orthogonal.
    const double v[nfree] = {0.1, 0.7, -0.5, 0.5};
    Vector q(nfree * ld);
    for (Integer i = 0; i < nfree; ++i)
        for (Integer j = 0; j < nfree; ++j) q[i * ld + j] = (i == j) - 2.0 * v[i] * v[j];
    return q;
}

// R x for the first rows.
Vector times(const Vector& r, Integer rows, const Vector& x)
{
    Vector product(rows);
    for (Integer i = 0; i < rows; ++i)
        for (Integer j = 0; j < n; ++j) product[i] += r[i * ld + j] * x[j];
    return product;
}
double dot(const Vector& x, const Vector& y)
{
    double sum = 0.0;
    for (std::size_t i = 0; i < x.size(); ++i) sum += x[i] * y[i];
    return sum;
}

void expect_near(const Vector& found, const Vector& expected, double bound = 1e-14)
{
    ASSERT_EQ(found.size(), expected.size());
    for (std::size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], expected[i], bound) << i;
}

TEST(SetWorkers, MultiplyByPartsOfQ)
{
    Numbers numbers;
    for (const Boolean unitq : {FALSE, TRUE}) {
        Vector q = orthogonal_matrix(), w(n);
        if (unitq)
            for (Integer i = 0; i < nfree; ++i)
                for (Integer j = 0; j < nfree; ++j) q[i * ld + j] = i == j;
        for (Integer mode = 1; mode <= 8; ++mode) {
            SCOPED_TRACE(testing::Message() << "mode " << mode << ", unitq " << int{unitq});
            // Modes 1 to 3 lead from the frame to the natural order, 4 to 8 the other way. Modes 1
            // and 4 use the columns of Z, modes 2, 5 and 7 those of Y, and 3, 6 and 8 all of them.
            const bool is_z = mode == 1 || mode == 4, is_y = mode == 2 || mode == 5 || mode == 7;
            const Integer first = is_y ? nz : 0, end = is_z ? nz : nfree;
            const Vector v = numbers.next(n);
            // The first three modes build their result from zeros. The others replace only the
            // elements of their own columns, and the rest must keep what v held: mode 4 changes
            // the first element alone.
            Vector expected = mode <= 3 ? Vector(n) : v;
            for (Integer j = first; j < end; ++j) {
                if (mode > 3) expected[j] = 0.0;
                for (Integer i = 0; i < nfree; ++i)
                    if (mode <= 3) expected[kx[i] - 1] += q[i * ld + j] * v[j];
                    else expected[j] += q[i * ld + j] * v[kx[i] - 1];
            }
            // Fixed variables are only moved, here between positions 5 and 6 of the frame and the
            // variables 3 and 4. Modes 1 and 4 have nothing to do with them, and 7 and 8 leave
            // them as they are.
            for (Integer i = nfree; i < n; ++i) {
                if (mode == 2 || mode == 3) expected[kx[i] - 1] = v[i];
                if (mode == 5 || mode == 6) expected[i] = v[kx[i] - 1];
            }
            Vector found = v;
            // Where Q is the identity it is not even passed, so the routine must go by unitq and
            // not touch the matrix.
            e04nbw(mode, n, nz, nfree, ld, unitq, kx, found.data(), unitq ? nullptr : q.data(), w.data());
            expect_near(found, expected);
        }
    }
}

TEST(SetWorkers, SolveWithReverseTriangles)
{
    // The rows are (0, 0, 2), (0, 3, 4) and (5, 6, 7), and each 9 lies outside the matrix.
    const Vector t = {0, 0, 2, 9, 0, 3, 4, 9, 5, 6, 7, 9};  // 3 by 3, 4 apart
    const Vector z = {1, -2, 3};
    for (const Integer mode : {1, 2}) {
        Vector x(3);
        // Mode 1 solves with T and mode 2 with its transpose. For mode 1 the right-hand side is
        // (6, 6, 14), from which (1, -2, 3) must come back in the same array.
        for (int i = 0; i < 3; ++i)
            for (int j = 0; j < 3; ++j) x[i] += (mode == 1 ? t[4 * i + j] : t[4 * j + i]) * z[j];
        e04nbt(mode, 4, 3, t.data(), x.data());
        expect_near(x, z);
    }
}

// R'R changes as told, R'U follows, and R stays triangular.
TEST(SetWorkers, UpdateFactors)
{
    Numbers numbers;
    constexpr Integer nu = 3;
    for (const Integer rank : {2, 4, 6})
        for (const bool exchange : {true, false}) {
            SCOPED_TRACE(testing::Message() << rank << exchange);
            Vector r = numbers.factor(rank), u = numbers.next(n * nu), c(n), s(n);
            // Both vectors are shorter than the factor, which has rank rows and 6 columns, so the
            // lengths passed must be respected.
            const Integer lenv = rank - 1, lenw = 5;
            const Vector x = numbers.next(n), v = numbers.next(lenv), w = numbers.next(lenw);
            const auto column = [&](Integer k) { return Vector(&u[k * n], &u[k * n] + rank); };

            // Exchanging columns 2 and 5 of R together with the same elements of x leaves the
            // product R x as it was. With v w' added, the product grows by v times w'x instead.
            Vector expected = times(r, rank, x), turned = x;
            if (exchange) std::swap(turned[1], turned[4]);
            else
                for (Integer i = 0; i < lenv; ++i) expected[i] += v[i] * dot(w, Vector(x.begin(), x.begin() + lenw));
            Vector with_u(nu);
            for (Integer k = 0; k < nu; ++k) with_u[k] = dot(expected, column(k));

            if (exchange) {
                e04nbu(n, nu, rank, ld, 2, 5, r.data(), u.data(), c.data(), s.data());
            } else {
                // A copy, so that v itself stays whole whatever the routine leaves in its
                // argument.
                Vector used = v;
                e04nbv(n, nu, rank, ld, lenv, lenw, r.data(), u.data(), used.data(), w.data(), c.data(), s.data());
            }
            // Rotations that restore the triangle turn R and U alike from the left. Single
            // elements therefore cannot be compared, but the length of R x and its products with
            // the columns of U stay the same.
            const Vector found = times(r, rank, turned);
            EXPECT_NEAR(dot(found, found), dot(expected, expected), 1e-13);
            for (Integer k = 0; k < nu; ++k) EXPECT_NEAR(dot(found, column(k)), with_u[k], 1e-13);
            for (Integer i = 0; i < rank; ++i)
                for (Integer j = 0; j < i; ++j) EXPECT_EQ(r[i * ld + j], 0.0);
            // The spare element at the end of the first row has not been written.
            EXPECT_EQ(r[n], 7.0);
        }
}

TEST(SetWorkers, TakeAFactorOutOfItsFrame)
{
    Numbers numbers;
    const Vector q = orthogonal_matrix(), x = numbers.next(n);
    Vector work(n), in_kx_order(n);
    for (Integer i = 0; i < n; ++i) in_kx_order[i] = x[kx[i] - 1];
    // The factor taken out of the frame multiplies x in natural order in the first mode, and x in
    // the order of kx in the second.
    for (const auto& [mode, argument] : {std::pair{"Hessian", x}, {"Permuted Hessian", in_kx_order}}) {
        Vector r = numbers.factor(n), coordinates = x;
        e04nbw(6, n, nz, nfree, ld, FALSE, kx, coordinates.data(), q.data(), work.data());
        const Vector expected = times(r, n, coordinates);
        xel::test::ErrorRecord fail;
        e04ncg(mode, FALSE, nfree, n, n, ld, ld, kx, r.data(), q.data(), work.data(), nullptr, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR);
        const Vector found = times(r, n, argument);
        // The new R may differ from the product of the old one with Q' by an orthogonal factor, so
        // only the lengths must agree.
        EXPECT_NEAR(dot(found, found), dot(expected, expected), 1e-13) << mode;
        for (Integer i = 0; i < n; ++i)
            for (Integer j = 0; j < i; ++j) EXPECT_EQ(r[i * ld + j], 0.0);
    }
}

TEST(SetWorkers, SumUpViolations)
{
    // The first variable lies 1 below its bound. The second exceeds its own by 0.25, just the
    // tolerance, and counts as satisfied. The first constraint is 0.25, which is 4.75 short of 5.
    // The second is -2.25, not 0, but its state 3 keeps it out of the sum.
    const double none = 1e20, a[] = {1, 1, 9, 1, -1, 9};
    const double bl[] = {0, -none, 5, 0}, bu[] = {none, 1, none, 0}, tolerance[] = {0.25, 0.25, 0.25, 0.25};
    const double weight[] = {2, 1, 1, 3}, x[] = {-1, 1.25};
    Integer state[] = {0, -2, 0, 3}, count;
    double sum, gradient[2];
    e04mfh(2, 2, 3, state, none, &count, &sum, bl, bu, a, tolerance, gradient, x, weight);
    EXPECT_EQ(std::vector<Integer>(state, state + 4), (std::vector<Integer>{-2, 0, -2, 3}));
    EXPECT_EQ(count, 2);
    EXPECT_EQ(sum, 2 * 1 + 4.75);
    // Each lower bound that is missed takes its weight times its row away: -(2, 0) - (1, 1) = (-3,
    // -1).
    EXPECT_EQ(gradient[0], -3.0);
    EXPECT_EQ(gradient[1], -1.0);
}

TEST(HessianWorker, MultipliesLikeTheSolverItself)
{
    using namespace xel::test;
    const Vector h = {4, 1, 2, 9, 1, 5, 3, 9, 2, 3, 6, 9}, c = {-1, 2, -3}, bl = {-9, -9, 0.5}, bu = {9, 9, 9};
    for (const Integer prob : {Xel_QP2, Xel_QP4}) {
        Xel_Optim_Options options;
        e04xxc(&options);
        options.list = FALSE;
        options.print_level = Xel_NoPrint;
        options.prob = prob;
        // Fewer rows than the three variables, so the two products must also agree on how hrows
        // limits the Hessian.
        options.hrows = 2;
        const auto solution = [&](Xel_HessianProduct product) {
            return left_by(e04nfc, 3, 0, nullptr, 3, bl, bu, c, h, 4, product, Out(Vector{1, 1, 1}), Out(1), &options,
                           nullptr, ErrorRecord());
        };
        EXPECT_EQ(solution(e04nfu), solution(nullptr));
        e04xzc(&options, "all", nullptr);
    }
}

}  // namespace
