// Least-squares solutions and the decompositions under them.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <string>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "xel/f04.h"
#include "xel/internal/f01.h"
#include "xel/internal/f02.h"
#include "xel/internal/f04.h"

using namespace xel::test;

namespace {

// normal_equations_error counts in units of max(m, n) * xel::precision, so there this allows 30
// such roundings; the other error measures are held to the same figure.
constexpr double bound = 30.0;
using Vector = std::vector<double>;

Matrix<double> column(const Vector& x)
{
    Matrix<double> a(x.size(), 1);
    a.elements = x;
    return a;
}

}  // namespace

// ---- The stages ----

TEST(BidiagonalStage, RestoresTheMatrix)
{
    // The squares of 1e160 and 1e300 overflow and those of 1e-160 and 1e-300 leave the normal
    // range, so squaring elements without scaling them would spoil the results here.
    for (const Integer n : {1, 2, 9, 70})
        for (const double size : {1.0, 1e160, 1e-160, 1e300, 1e-300}) {
            SCOPED_TRACE(std::to_string(n) + ", " + std::to_string(std::log10(size)));
            Matrix<double> bidiagonal(n, n);
            const Matrix<double> random = random_matrix<double>(n, 2);
            // e[0] has no place in the matrix, since e[i] stands above d[i]. It stays NaN, so that
            // reading it would spoil the results.
            Vector d(n), e(n, NAN), b(n, 1.0), sv(n), work(n);
            for (Integer i = 0; i < n; ++i) {
                bidiagonal(i, i) = d[i] = random(i, 0) * size;
                if (i > 0) bidiagonal(i - 1, i) = e[i] = random(i, 1) * size;
            }
            // Starting from unit matrices, y and z gather the factors themselves: y becomes Q and
            // z becomes P', with Q S P' the bidiagonal matrix.
            Matrix<double> y = unit_matrix<double>(n), z = y;
            ErrorRecord fail;
            f02szc(n, d.data(), e.data(), sv.data(), TRUE, b.data(), TRUE, y.data(), n, n, TRUE, z.data(), n, n,
                   work.data(), &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_TRUE(std::is_sorted(sv.rbegin(), sv.rend()) && sv.back() >= 0.0);
            EXPECT_LE(lack_of_orthogonality(y), bound);
            EXPECT_LE(lack_of_orthogonality(z), bound);
            // b was turned into Q' b, so multiplying by Q has to bring back the ones.
            EXPECT_LE(difference(y * column(b), column(Vector(n, 1.0))), bound);
            Matrix<double> scaled = z;
            for (Integer i = 0; i < n; ++i)
                for (Integer j = 0; j < n; ++j) scaled(i, j) *= sv[i];
            EXPECT_LE(difference(y * scaled, bidiagonal), bound);
            // A single element has nothing off the diagonal to remove, so work[0] is positive just
            // for larger orders.
            EXPECT_EQ(work[0] > 0.0, n > 1);
        }
}

TEST(BidiagonalStage, FailsForWhatIsNotANumber)
{
    for (const double wrong : {double(NAN), double(INFINITY)}) {
        const double d[] = {1.0, 2.0, 3.0}, e[] = {0.0, 1.0, wrong};
        double sv[3], work[3];
        ErrorRecord fail;
        // With the three flags FALSE no vector or matrix is turned, so null pointers and zero
        // dimensions may take their places.
        f02szc(3, d, e, sv, FALSE, nullptr, FALSE, nullptr, 0, 0, FALSE, nullptr, 0, 0, work, &fail);
        EXPECT_EQ(fail.code, XE_QR_FAIL_CONV);
        EXPECT_EQ(fail.errnum, 3);
        EXPECT_TRUE(fail.says("in 150 iterations")) << fail.message;
    }
}

// What the rotations of a reduction say must be what the reduction has done to a unit matrix.
TEST(StoredRotations, GiveTheFactorsOfTheReductions)
{
    for (const Integer n : {1, 2, 3, 50}) {
        SCOPED_TRACE(n);
        const Matrix<double> a = upper_part(random_matrix<double>(n, n));
        Matrix<double> c = a, q = unit_matrix<double>(n), p = q, formed_q = q;
        Vector d(n), e(n), work(2 * n);
        ErrorRecord fail;
        // c is input and output: it ends up holding the rotations, while q and p, unit matrices
        // before, receive the same rotations at once. The calls below rebuild both factors from c
        // alone for comparison.
        f01lzc(n, c.data(), n, c.data(), n, FALSE, nullptr, TRUE, TRUE, q.data(), n, n, TRUE, p.data(), n, n, d.data(),
               e.data(), &fail);
        Integer ifail = -1;
        // This has to precede f02way, which writes its factor over the rotations in c.
        f02wcy(n, c.data(), n, formed_q.data(), n, work.data(), work.data(), &ifail);
        EXPECT_EQ(ifail, 0);
        f02way(n, c.data(), n, c.data(), n, &ifail);
        EXPECT_EQ(ifail, 0);
        EXPECT_LE(difference(formed_q, q), bound);
        EXPECT_LE(difference(c, p), bound);

        Vector product(n, 1.0);
        const Matrix<double> ones = column(product);
        f02wby(n, n, q.data(), n, product.data(), product.data(), work.data(), &ifail);
        EXPECT_EQ(ifail, 0);
        EXPECT_LE(difference(column(product), q * ones), bound);

        // The reduction of a wide matrix from the right gives A = R Q with orthonormal rows in Q;
        // more = 0 covers the square matrix.
        for (const Integer more : {0, 1, 20}) {
            const Matrix<double> wide = random_matrix<double>(n, n + more);
            Matrix<double> factor = wide, rows = wide;
            f01qbc(n, n + more, factor.data(), n + more, factor.data(), n + more, work.data(), &fail);
            f02wbz(n, n + more, factor.data(), n + more, rows.data(), n + more, work.data(), &ifail);
            EXPECT_EQ(ifail, 0);
            Matrix<double> r(n, n);
            // Only the upper triangle of the first n columns is R; the rest of factor stays out of
            // the product.
            for (Integer i = 0; i < n; ++i)
                for (Integer j = i; j < n; ++j) r(i, j) = factor(i, j);
            // A wide matrix can have orthonormal rows but not orthonormal columns, so it is passed
            // transposed.
            EXPECT_LE(lack_of_orthogonality(adjoint(rows)), bound);
            EXPECT_LE(difference(r * rows, wide), bound);
        }
    }
}

TEST(StoredReflections, TurnAVector)
{
    for (const auto& [m, n] : std::vector<std::pair<Integer, Integer>>{{1, 1}, {4, 4}, {90, 40}}) {
        Matrix<double> a = random_matrix<double>(m, n);
        Vector x(m), zeta(n);
        // x is the first column of a, saved before the factorisation overwrites it. The
        // reflections that reduce a must reduce x in the same way, to the first diagonal element
        // of R followed by zeros.
        for (Integer i = 0; i < m; ++i) x[i] = a(i, 0);
        ErrorRecord fail;
        f01qac(m, n, a.data(), n, a.data(), n, zeta.data(), &fail);
        Integer code = -1;
        f02waz(m, n, a.data(), n, zeta.data(), x.data(), x.data(), &code);
        EXPECT_EQ(code, -1);
        Vector r(m);
        r[0] = a(0, 0);
        EXPECT_LE(difference(column(x), column(r)), bound);
    }
}

TEST(StoredRotations, UndoEachOther)
{
    // The first cosine and sine belong to no rotation and are NaN, so that using them shows. The
    // other pairs each fulfil c * c + s * s = 1, as in 0.36 + 0.64.
    const Vector c = {NAN, 0.6, 0.0, 0.8}, s = {NAN, 0.8, 1.0, -0.6}, start = {1.0, 2.0, 3.0, 4.0};
    Vector back = s, x = start;
    for (double& sine : back) sine = -sine;
    f01lzx(4, c.data(), s.data(), x.data());
    // Shows that the vector was really turned; otherwise two functions that do nothing would pass
    // the last check.
    EXPECT_GT(difference(column(x), column(start)), 1e10);
    // Negated sines invert each rotation, and since rotations of overlapping planes do not
    // commute, f02szz has to take them in the opposite order to f01lzx.
    f02szz(4, c.data(), back.data(), x.data());
    EXPECT_LE(difference(column(x), column(start)), bound);
}

// A = Q S P' tells A' b = P S (Q' b), whatever becomes of Q.
TEST(SingularValueStage, TurnsTheRightHandSide)
{
    for (const auto& [m, n] : std::vector<std::pair<Integer, Integer>>{{1, 1}, {8, 8}, {40, 9}, {9, 40}}) {
        SCOPED_TRACE(std::to_string(m) + " x " + std::to_string(n));
        const auto decompose = m < n ? f02wbc : f02wax;
        const Integer values = std::min(m, n), room = values * (values + 3);
        const Matrix<double> original = random_matrix<double>(m, n);
        const Vector right = random_matrix<double>(m, 1, 3).elements;
        Matrix<double> a = original;
        Vector b = right, sv(values), work(room);
        Integer ifail = 0;
        decompose(m, n, a.data(), n, TRUE, b.data(), sv.data(), work.data(), room, &ifail);
        EXPECT_EQ(ifail, 0);
        // The rows of P' replace the leading rows of a. As tda is n, these values * n elements lie
        // together and one copy takes them.
        Matrix<double> vectors(values, n), turned(values, 1);
        std::copy_n(a.data(), vectors.elements.size(), vectors.data());
        EXPECT_LE(lack_of_orthogonality(adjoint(vectors)), bound);
        // The leading elements of b now hold Q' b, so this is S Q' b.
        for (Integer k = 0; k < values; ++k) turned(k, 0) = sv[k] * b[k];
        EXPECT_LE(difference(adjoint(vectors) * turned, adjoint(original) * column(right)), bound);

        a(0, n - 1) = NAN;
        decompose(m, n, a.data(), n, FALSE, nullptr, sv.data(), work.data(), room, &ifail);
        EXPECT_EQ(ifail, 2);
        decompose(m, n, a.data(), n, FALSE, nullptr, sv.data(), work.data(), 0, &ifail);
        EXPECT_EQ(ifail, m < n ? 1 : 2);  // f02wax leaves what it finds
    }
}

TEST(SolutionStage, TakesTheLeadingSingularValues)
{
    // With rank 1 only c[0] / sv[0] = 2 counts, times the first row of pt: x = (1.2, 1.6).
    // Dividing by the second singular value, zero, is thereby avoided.
    const double sv[] = {2.0, 0.0}, pt[] = {0.6, 0.8, -0.8, 0.6}, r[] = {2.0, 1.0, 0.0, 4.0}, c[] = {4.0, 3.0, 4.0};
    double x[2], work[2], sigma;
    f04jay(2, 1, sv, c, pt, 2, x, work);
    EXPECT_DOUBLE_EQ(x[0], 1.2);
    EXPECT_DOUBLE_EQ(x[1], 1.6);
    f04jaz(3, 2, 1, sv, c, pt, 2, x, &sigma, work);
    EXPECT_DOUBLE_EQ(x[0], 1.2);
    // c[1] and c[2] are beyond the rank and form the residual: sqrt(9 + 16) = 5, over the square
    // root of m - rank = 2.
    EXPECT_DOUBLE_EQ(sigma, 5.0 / std::sqrt(2.0));

    Integer ind = -1;
    f04jgz(3, 2, TRUE, 0, c, pt, 2, sv, x, &sigma, work, &ind);
    EXPECT_EQ(ind, 0);
    EXPECT_EQ(x[0], 0.0);
    // Without singular values r is solved backwards: x[1] = 3 / 4 = 0.75, x[0] = (4 - 0.75) / 2 =
    // 1.625. The residual is c[2] alone, with m - rank = 1. sv and work are not needed and may be
    // null.
    f04jgz(3, 2, FALSE, 2, c, r, 2, nullptr, x, &sigma, nullptr, &ind);
    EXPECT_EQ(ind, 0);
    EXPECT_DOUBLE_EQ(x[0], 1.625);
    EXPECT_DOUBLE_EQ(sigma, 4.0);
    f04jgz(3, 2, FALSE, 2, c, pt + 1, 1, nullptr, x, &sigma, nullptr, &ind);
    EXPECT_EQ(ind, 1);
    // The second diagonal element is zero, so the back substitution would divide by it; this gives
    // 2.
    const double singular[] = {2.0, 1.0, 0.0, 0.0};
    f04jgz(3, 2, FALSE, 2, c, singular, 2, nullptr, x, &sigma, nullptr, &ind);
    EXPECT_EQ(ind, 2);
}

// ---- Solutions ----

namespace {

struct Solution {
    Integer code = -1, rank = -1;
    double sigma = -1.0;
    Vector x = {};
    // Stays true for the methods that report no choice, f04jac and f04jdc; f04jgc overwrites it.
    bool svd = true;
};

enum class Method { tall, wide, by_need };

// Takes a and b by value because the functions write over both: b goes in as the right-hand side
// and comes out as the solution.
Solution solve(Method method, Matrix<double> a, Vector b, double tol = 0.0)
{
    const Integer m = a.rows, n = a.columns;
    // There are m elements in b on entry and n on return, so it needs the larger of both. Where n
    // exceeds m the added ones are NaN, which shows when they are read as input.
    b.resize(std::max(m, n), NAN);
    ErrorRecord fail;
    Solution solution;
    if (method != Method::by_need) {
        (method == Method::wide ? f04jdc : f04jac)(m, n, a.data(), n, b.data(), tol, &solution.sigma, &solution.rank,
                                                   &fail);
    } else {
        Vector work(4 * n);
        Boolean svd = 7;
        f04jgc(m, n, a.data(), n, b.data(), tol, &svd, &solution.sigma, &solution.rank, work.data(), 4 * n, &fail);
        solution.svd = svd;
    }
    solution.code = fail.code;
    b.resize(n);
    solution.x = b;
    return solution;
}

// Every function that takes an m by n matrix.
template <class Check>
void for_each_method(Integer m, Integer n, Check check)
{
    for (const Method method : {Method::tall, Method::wide, Method::by_need}) {
        // Skips what the function would refuse: 7 by 3 runs tall and by_need, 6 by 90 only wide,
        // and a square matrix runs through all three.
        if (method == Method::wide ? m > n : m < n) continue;
        SCOPED_TRACE(std::to_string(m) + " x " + std::to_string(n) + ", method " + std::to_string(int(method)));
        check(method);
    }
}

// How far x is from a solution of A' (b - A x) = 0, relative to what rounding A would do.
double normal_equations_error(const Matrix<double>& a, const Vector& x, const Vector& b)
{
    Matrix<double> r = a * column(x);
    for (Integer i = 0; i < a.rows; ++i) r(i, 0) = b[i] - r(i, 0);
    // The divisor is the size of what rounding can do to A' r. a must not be zero: 0 / 0 is NaN,
    // which passes no upper bound.
    const double size = frobenius_norm(a), scale = frobenius_norm(r) + size * frobenius_norm(column(x));
    return frobenius_norm(adjoint(a) * r) / (size * scale * std::max(a.rows, a.columns) * xel::precision);
}

}  // namespace

TEST(LeastSquares, FulfilsTheNormalEquations)
{
    // The normal equations hold for each least-squares solution, also when there are many, so this
    // says nothing about the length of x; the next test does.
    for (const auto& [m, n] :
         std::vector<std::pair<Integer, Integer>>{{1, 1}, {5, 5}, {7, 3}, {200, 150}, {2000, 6}, {6, 90}})
        for (const Kind kind : all_kinds) {
            SCOPED_TRACE("kind " + std::to_string(int(kind)));
            const Matrix<double> a = test_matrix<double>(kind, m, n);
            const Vector b = random_matrix<double>(m, 1, 5).elements;
            for_each_method(m, n, [&](Method method) {
                const Solution solution = solve(method, a, b);
                EXPECT_EQ(solution.code, XE_NOERROR);
                EXPECT_LE(normal_equations_error(a, solution.x, b), bound);
            });
        }
}

// A = (B, B K) has the null vectors (-K w, w), so the shortest x = (x1, x2) fulfils x2 = K' x1. Small integers make B K
// exact.
TEST(LeastSquares, FindsTheShortestSolution)
{
    // Each entry is m, the rank and the number of dependent columns: {30, 10, 10} makes a 30 by 20
    // matrix of rank 10, {12, 10, 30} a 12 by 40 one.
    for (const auto& [m, rank, more] : std::vector<std::array<Integer, 3>>{
             {1, 1, 1}, {3, 2, 1}, {30, 10, 10}, {12, 10, 30}, {10, 10, 1}, {100, 60, 60}, {90, 90, 400}}) {
        Matrix<double> b = random_matrix<double>(m, rank), k = random_matrix<double>(rank, more, 3);
        for (double& x : b.elements) x = std::round(4.0 * x);
        for (double& x : k.elements) x = std::round(x);
        const Matrix<double> repeated = b * k;
        Matrix<double> a(m, rank + more);
        for (Integer i = 0; i < m; ++i) {
            std::copy_n(&b(i, 0), rank, &a(i, 0));
            std::copy_n(&repeated(i, 0), more, &a(i, rank));
        }
        const Vector right = random_matrix<double>(m, 1, 7).elements;
        for_each_method(m, a.columns, [&](Method method) {
            // The singular values that should be zero come out as rounding errors; 1e-13 lies
            // above them, so they are not counted or divided by.
            const Solution solution = solve(method, a, right, 1e-13);
            EXPECT_EQ(solution.code, XE_NOERROR);
            EXPECT_EQ(solution.rank, rank);
            // more is at least 1, so the rank is below n and by_need has to turn to the singular
            // values.
            EXPECT_TRUE(solution.svd);
            EXPECT_LE(normal_equations_error(a, solution.x, right), bound);

            Matrix<double> x1(rank, 1), x2(more, 1);
            std::copy_n(solution.x.begin(), rank, x1.data());
            std::copy_n(solution.x.begin() + rank, more, x2.data());
            // x2 may be small through cancellation, so the error is measured against |K| |x| and
            // not against x2 alone.
            const double error = difference(adjoint(k) * x1, x2) * frobenius_norm(x2);
            EXPECT_LE(error / (frobenius_norm(k) * frobenius_norm(column(solution.x))), bound);
        });
    }
}

// ---- Certified results ----

namespace {

// The data sets of the Statistical Reference Datasets (NIST) with their certified coefficients and standard errors.
struct ReferenceProblem {
    const char* name;
    // AgreesWithCertifiedResults accepts relative errors up to 10^-digits: 8.5 gives about 3.2e-9.
    double digits;  // what the condition leaves of the sixteen
    double sigma;
    Vector x;
    Matrix<double> a = {0, 0};
    Vector y = {};
};

// Each column is the one before times x, so x = 3 gives 1, 3, 9, 27 for count = 4; count has to be
// at least 1.
Matrix<double> powers(const Vector& x, Integer count)
{
    Matrix<double> a(x.size(), count);
    for (Integer i = 0; i < a.rows; ++i) {
        a(i, 0) = 1.0;
        for (Integer j = 1; j < count; ++j) a(i, j) = a(i, j - 1) * x[i];
    }
    return a;
}

ReferenceProblem longley()
{
    constexpr double data[16][7] = {
        {60323, 83, 234289, 2356, 1590, 107608, 1947},    {61122, 88.5, 259426, 2325, 1456, 108632, 1948},
        {60171, 88.2, 258054, 3682, 1616, 109773, 1949},  {61187, 89.5, 284599, 3351, 1650, 110929, 1950},
        {63221, 96.2, 328975, 2099, 3099, 112075, 1951},  {63639, 98.1, 346999, 1932, 3594, 113270, 1952},
        {64989, 99.0, 365385, 1870, 3547, 115094, 1953},  {63761, 100.0, 363112, 3578, 3350, 116219, 1954},
        {66019, 101.2, 397469, 2904, 3048, 117388, 1955}, {67857, 104.6, 419180, 2822, 2857, 118734, 1956},
        {68169, 108.4, 442769, 2936, 2798, 120445, 1957}, {66513, 110.8, 444546, 4681, 2637, 121950, 1958},
        {68655, 112.6, 482704, 3813, 2552, 123366, 1959}, {69564, 114.2, 502601, 3931, 2514, 125368, 1960},
        {69331, 115.7, 518173, 4806, 2572, 127852, 1961}, {70551, 116.9, 554894, 4007, 2827, 130081, 1962}};
    ReferenceProblem problem{"Longley",
                             11.0,
                             304.854073561965,
                             {-3482258.63459582, 15.0618722713733, -0.0358191792925910, -2.02022980381683,
                              -1.03322686717359, -0.0511041056535807, 1829.15146461355},
                             {16, 7}};
    for (Integer i = 0; i < 16; ++i) {
        problem.y.push_back(data[i][0]);
        problem.a(i, 0) = 1.0;
        std::copy_n(data[i] + 1, 6, &problem.a(i, 1));
    }
    return problem;
}

// A polynomial of degree 10 that is nearly as ill-conditioned as it can be.
ReferenceProblem filip()
{
    constexpr double data[82][2] = {
        {0.8116, -6.860120914}, {0.9072, -4.324130045}, {0.9052, -4.358625055}, {0.9039, -4.358426747},
        {0.8053, -6.955852379}, {0.8377, -6.661145254}, {0.8667, -6.355462942}, {0.8809, -6.118102026},
        {0.7975, -7.115148017}, {0.8162, -6.815308569}, {0.8515, -6.519993057}, {0.8766, -6.204119983},
        {0.8885, -5.853871964}, {0.8859, -6.109523091}, {0.8959, -5.79832982},  {0.8913, -5.482672118},
        {0.8959, -5.171791386}, {0.8971, -4.851705903}, {0.9021, -4.517126416}, {0.909, -4.143573228},
        {0.9139, -3.709075441}, {0.9199, -3.499489089}, {0.8692, -6.300769497}, {0.8872, -5.953504836},
        {0.89, -5.642065153},   {0.891, -5.031376979},  {0.8977, -4.680685696}, {0.9035, -4.329846955},
        {0.9078, -3.928486195}, {0.7675, -8.56735134},  {0.7705, -8.363211311}, {0.7713, -8.107682739},
        {0.7736, -7.823908741}, {0.7775, -7.522878745}, {0.7841, -7.218819279}, {0.7971, -6.920818754},
        {0.8329, -6.628932138}, {0.8641, -6.323946875}, {0.8804, -5.991399828}, {0.7668, -8.781464495},
        {0.7633, -8.663140179}, {0.7678, -8.473531488}, {0.7697, -8.247337057}, {0.77, -7.971428747},
        {0.7749, -7.676129393}, {0.7796, -7.352812702}, {0.7897, -7.072065318}, {0.8131, -6.774174009},
        {0.8498, -6.478861916}, {0.8741, -6.159517513}, {0.8061, -6.835647144}, {0.846, -6.53165267},
        {0.8751, -6.224098421}, {0.8856, -5.910094889}, {0.8919, -5.598599459}, {0.8934, -5.290645224},
        {0.894, -4.974284616},  {0.8957, -4.64454848},  {0.9047, -4.290560426}, {0.9129, -3.885055584},
        {0.9209, -3.408378962}, {0.9219, -3.13200249},  {0.7739, -8.726767166}, {0.7681, -8.66695597},
        {0.7665, -8.511026475}, {0.7703, -8.165388579}, {0.7702, -7.886056648}, {0.7761, -7.588043762},
        {0.7809, -7.283412422}, {0.7961, -6.995678626}, {0.8253, -6.691862621}, {0.8602, -6.392544977},
        {0.8809, -6.067374056}, {0.8301, -6.684029655}, {0.8664, -6.378719832}, {0.8834, -6.065855188},
        {0.8898, -5.752272167}, {0.8964, -5.132414673}, {0.8963, -4.811352704}, {0.9074, -4.098269308},
        {0.9119, -3.66174277},  {0.9228, -3.2644011}};
    ReferenceProblem problem{"Filip",
                             7.0,
                             0.00334801051324544,
                             {-1467.48961422980, -2772.17959193342, -2316.37108160893, -1127.97394098372,
                              -354.478233703349, -75.1242017393757, -10.8753180355343, -1.06221498588947,
                              -0.0670191154593408, -0.00246781078275479, -0.0000402962525080404}};
    Vector places;
    // The pairs hold y first and x second; swapped, they would fit x as a polynomial in y.
    for (const auto& [y, x] : data) {
        problem.y.push_back(y);
        places.push_back(x);
    }
    problem.a = powers(places, 11);
    return problem;
}

// Polynomials of degree 5 with the coefficients 1 or 10^-j, and noise that is orthogonal to them.
ReferenceProblem wampler(const char* name, double digits, double ratio, double amplitude)
{
    constexpr double noise[21] = {759,   -2048, 2048,  -2048, 2523,  -2048, 2048,  -2048, 1838,  -2048, 2048,
                                  -2048, 1838,  -2048, 2048,  -2048, 2523,  -2048, 2048,  -2048, 759};
    // The expected deviation is that of the noise alone: its squares add up to 83554268, over 21 -
    // 6 = 15 degrees of freedom, and the root of the quotient is 2360.145.
    ReferenceProblem problem{name, digits, amplitude * 2360.14502379268, Vector(6)};
    Vector places(21);
    std::iota(places.begin(), places.end(), 0.0);
    problem.a = powers(places, 6);
    for (Integer j = 0; j < 6; ++j) problem.x[j] = std::pow(ratio, j);
    // The polynomial comes first, without noise. Noise orthogonal to the columns then changes
    // sigma but not the coefficients, so the same x is right for each amplitude.
    problem.y = (problem.a * column(problem.x)).elements;
    for (Integer i = 0; i < 21; ++i) problem.y[i] += amplitude * noise[i];
    return problem;
}

}  // namespace

TEST(LeastSquares, AgreesWithCertifiedResults)
{
    const ReferenceProblem problems[] = {longley(),
                                         filip(),
                                         wampler("Wampler 1", 8.5, 1.0, 0.0),
                                         wampler("Wampler 2", 12.0, 0.1, 0.0),
                                         wampler("Wampler 3", 8.5, 1.0, 1.0),
                                         wampler("Wampler 4", 7.5, 1.0, 100.0),
                                         wampler("Wampler 5", 5.5, 1.0, 10000.0)};
    for (const ReferenceProblem& problem : problems)
        for_each_method(problem.a.rows, problem.a.columns, [&](Method method) {
            SCOPED_TRACE(problem.name);
            const Solution solution = solve(method, problem.a, problem.y);
            EXPECT_EQ(solution.code, XE_NOERROR);
            ASSERT_EQ(solution.rank, problem.a.columns);
            const double error = std::pow(10.0, -problem.digits);
            // The quotient makes the error relative, which works as no certified coefficient is
            // zero. They differ by many powers of ten, so that one absolute limit would not do.
            for (std::size_t j = 0; j < problem.x.size(); ++j)
                EXPECT_NEAR(solution.x[j] / problem.x[j], 1.0, error) << j;
            const double largest = *std::max_element(problem.y.begin(), problem.y.end());
            // sigma is zero for the problems without noise, where a purely relative limit would
            // ask for an exact zero; the second term allows for the rounding of y.
            EXPECT_NEAR(solution.sigma, problem.sigma, error * problem.sigma + 1e-15 * largest);
        });
}

TEST(LeastSquares, AgreesWithClosedForms)
{
    // A mean and a line through y = 1, 3, 2, 6 at x = 0, 1, 2, 3.
    Matrix<double> ones(4, 1), line(4, 2), zero(4, 3), equal(4, 2);
    for (Integer i = 0; i < 4; ++i) {
        ones(i, 0) = line(i, 0) = 1.0;
        line(i, 1) = i;
        equal(i, 0) = equal(i, 1) = i + 1.0;
    }
    const Vector y = {1.0, 3.0, 2.0, 6.0};
    // The 3 only serves to select tall and by_need; the cases themselves have one to three
    // columns.
    for_each_method(4, 3, [&](Method method) {
        // The mean is 12 / 4 = 3 with deviations -2, 0, -1, 3, hence 14. The line has slope 7 / 5
        // and leaves 14 - 49 / 5 = 4.2. For the zero matrix the whole of y remains, 1 + 9 + 4 + 36
        // = 50. The equal columns share the coefficient 37 / 30 in halves, which is the shortest
        // choice.
        const struct {
            const Matrix<double>& a;
            Vector x;
            Integer rank;
            double sum_of_squares;
        } cases[] = {{ones, {3.0}, 1, 14.0},
                     {line, {0.9, 1.4}, 2, 4.2},
                     {zero, {0.0, 0.0, 0.0}, 0, 50.0},
                     {equal, {37.0 / 60.0, 37.0 / 60.0}, 1, 50.0 - 37.0 * 37.0 / 30.0}};
        for (const auto& c : cases) {
            const Solution solution = solve(method, c.a, y, 1e-12);
            EXPECT_EQ(solution.code, XE_NOERROR);
            EXPECT_EQ(solution.rank, c.rank);
            // tall keeps the default; by_need turns to singular values just for zero and equal,
            // whose ranks fall short of their columns.
            EXPECT_EQ(solution.svd, method == Method::tall || c.rank < c.a.columns);
            EXPECT_NEAR(solution.sigma, std::sqrt(c.sum_of_squares / (4 - c.rank)), 1e-14);
            for (std::size_t j = 0; j < c.x.size(); ++j) EXPECT_NEAR(solution.x[j], c.x[j], 1e-14);
        }
    });
    Matrix<double> single(1, 1);
    single(0, 0) = -4.0;
    for_each_method(1, 1, [&](Method method) {
        const Solution solution = solve(method, single, {2.0});
        EXPECT_EQ(solution.x[0], -0.5);
        EXPECT_EQ(solution.sigma, 0.0);
    });
}

TEST(LeastSquares, HoldsAtTheEdgesOfTheRange)
{
    for (const auto& [m, n] : std::vector<std::pair<Integer, Integer>>{{1, 1}, {9, 9}, {80, 50}, {7, 12}})
        for_each_method(m, n, [&, m = m, n = n](Method method) {
            Matrix<double> a = random_matrix<double>(m, n);
            for (Integer i = 0; i < std::min(m, n); ++i) a(i, i) += 20.0;
            const Vector b = random_matrix<double>(m, 1, 9).elements;
            const Solution expected = solve(method, a, b);
            // At 2^530 and 2^-530 the squares leave the normal range of double, at 2^1000 and
            // 2^-1000 the elements are themselves near its ends. A common factor of a and b
            // cancels in x and remains in sigma.
            for (const int exponent : {-1000, -530, 530, 1000}) {
                SCOPED_TRACE("2^" + std::to_string(exponent));
                Matrix<double> scaled = a;
                Vector right = b;
                for (double& x : scaled.elements) x = std::ldexp(x, exponent);
                for (double& x : right) x = std::ldexp(x, exponent);
                const Solution solution = solve(method, scaled, right);
                EXPECT_EQ(solution.code, XE_NOERROR);
                EXPECT_EQ(solution.rank, std::min(m, n));
                EXPECT_LE(difference(column(solution.x), column(expected.x)), bound);
                EXPECT_NEAR(std::ldexp(solution.sigma, -exponent), expected.sigma, 1e-14);
            }
            // x = A^-1 b is out of range.
            for (double& x : a.elements) x = std::ldexp(x, -600);
            // a shrinks by 2^600 and b grows by it, so x grows by 2^1200, while doubles end below
            // 2^1024.
            Vector right = b;
            for (double& x : right) x = std::ldexp(x, 600);
            EXPECT_EQ(solve(method, a, right).code, XE_OVERFLOW_LIKELY);
        });
}

// Singular values alone would lose twelve digits here.
TEST(LeastSquares, KeepsItsDigitsWhenUnitsDiffer)
{
    constexpr double unit = 0x1p-40;
    for (const auto& [m, n] : std::vector<std::pair<Integer, Integer>>{{7, 4}, {4, 9}})
        for_each_method(m, n, [&, m = m, n = n](Method method) {
            Matrix<double> a = random_matrix<double>(m, n);
            Vector b = random_matrix<double>(m, 1, 9).elements;
            Vector expected = solve(method, a, b).x;
            // Here an equation is multiplied as a whole, which leaves the solutions and so the
            // shortest one as they were. Scaling a column would change which is shortest.
            if (method == Method::wide) {
                for (Integer j = 0; j < n; ++j) a(1, j) *= unit;
                b[1] *= unit;
            } else {
                // With m > n a scaled row would weigh its residual differently and move the
                // solution. A scaled column only changes the unit of its unknown, which grows by
                // 2^40.
                for (Integer i = 0; i < m; ++i) a(i, 1) *= unit;
                expected[1] /= unit;
            }
            const Solution solution = solve(method, a, b);
            EXPECT_EQ(solution.rank, std::min(m, n));
            for (Integer j = 0; j < n; ++j)
                EXPECT_NEAR(solution.x[j], expected[j], 1e-13 * std::fabs(expected[j]) + 1e-14);
            // Elements with ten right digits have them in any unit.
            if (method == Method::by_need) {
                // The tolerance of 1e-10 is larger than unit, about 9e-13, so a rank counted from
                // the singular values of a as it stands would fall short of n.
                EXPECT_EQ(solve(method, a, b, 1e-10).rank, n);
            }
        });
}

TEST(LeastSquares, NeverSucceedsWithoutNumbers)
{
    for (const auto& [m, n] : std::vector<std::pair<Integer, Integer>>{{1, 1}, {3, 3}, {5, 2}, {2, 5}})
        for (const double wrong : {double(NAN), double(INFINITY), -double(INFINITY)})
            for_each_method(m, n, [&, m = m, n = n](Method method) {
                const Matrix<double> diagonal = test_matrix<double>(Kind::clustered, m, n);
                // The zero matrix belongs here because its shortest solution is zero for any
                // finite b, so a shortcut for rank 0 could miss wrong numbers.
                for (const Matrix<double>& good : {random_matrix<double>(m, n), diagonal, Matrix<double>(m, n)}) {
                    for (std::size_t k = 0; k < good.elements.size(); ++k) {
                        Matrix<double> a = good;
                        a.elements[k] = wrong;
                        EXPECT_EQ(solve(method, a, Vector(m, 1.0)).code, XE_QR_FAIL_CONV) << k;
                    }
                    for (Integer i = 0; i < m; ++i) {
                        Vector b(m, 1.0);
                        b[i] = wrong;
                        EXPECT_EQ(solve(method, good, b).code, XE_OVERFLOW_LIKELY) << i;
                    }
                }
            });
}

TEST(LeastSquares, RefusesWrongArguments)
{
    const struct {
        Integer m, n, tda;
        bool wide;
        Integer code;
        const char* text;
    } cases[] = {{1, 0, 1, false, XE_INT_ARG_LT, "n must not be less than 1: n = 0"},
                 {1, 2, 2, false, XE_2_INT_ARG_LT, "m =  1 while n =  2"},
                 {2, 2, 1, false, XE_2_INT_ARG_LT, "tda =  1 while n =  2"},
                 {0, 1, 1, true, XE_INT_ARG_LT, "m must not be less than 1: m = 0"},
                 {2, 1, 1, true, XE_2_INT_ARG_LT, "n =  1 while m =  2"},
                 {1, 2, 1, true, XE_2_INT_ARG_LT, "tda =  1 while n =  2"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        double a[4] = {7.0, 7.0, 7.0, 7.0}, b[2] = {7.0, 7.0}, work[8], sigma;
        Integer rank;
        Boolean svd;
        ErrorRecord fail;
        (c.wide ? f04jdc : f04jac)(c.m, c.n, a, c.tda, b, 0.0, &sigma, &rank, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.text)) << fail.message;
        if (!c.wide) {
            ErrorRecord other;
            f04jgc(c.m, c.n, a, c.tda, b, 0.0, &svd, &sigma, &rank, work, 8, &other);
            EXPECT_EQ(other.code, c.code);
            EXPECT_TRUE(other.says(c.text)) << other.message;
        }
        EXPECT_EQ(a[0] + b[0], 14.0);
    }
}

// ---- Ranks and decompositions ----

TEST(NumericalRank, CountsWhatExceedsTheThreshold)
{
    const double sv[] = {4.0, 1.0, 1.0, 1e-15, 1e-17, 0.0}, none[] = {0.0, 0.0};
    const struct {
        double tolerance;
        Integer rank;
    } cases[] = {{0.25, 1}, {0.2, 3}, {1e-16, 4}, {0.0, 4}, {1.0, 4}, {2.0, 4}, {-1.0, 4}, {NAN, 4}};
    // The threshold is the tolerance times the largest value and must be exceeded: 0.25 gives 1.0,
    // which the ones do not exceed, so 1 is counted; 0.2 gives 0.8 and 3. Tolerances of 0, of 1
    // and more, below 0 and NaN are replaced by one that counts 1e-15 but not 1e-17.
    for (const auto& c : cases) EXPECT_EQ(f02wdy(6, sv, c.tolerance), c.rank) << c.tolerance;
    EXPECT_EQ(f02wdy(2, none, 0.1), 0);
}

TEST(NumericalRank, EstimatesTheCondition)
{
    constexpr double big = 0x1p1022;
    // The condition is the product of the Frobenius norms of R and its inverse: 5 and 5 / 12 for
    // the diagonal 3, 4. What would be 1e400 or infinite is cut to big. The 7.0 lies below the
    // diagonal and must not matter.
    const struct {
        double r[4], condition;
    } cases[] = {{{1.0, 0.0, 7.0, 1.0}, 2.0},
                 {{3.0, 0.0, 7.0, 4.0}, 5.0 * 5.0 / 12.0},
                 {{1e-200, 0.0, 7.0, 1e200}, big},
                 {{1.0, 1.0, 7.0, 0.0}, big}};
    for (const auto& c : cases) {
        const double by_columns[] = {c.r[0], 7.0, c.r[1], c.r[3]};
        double work[2];
        Integer code = XE_NOERROR;
        EXPECT_DOUBLE_EQ(f02wdz(2, c.r, 2, work, &code), c.condition);
        EXPECT_EQ(code, c.r[3] == 0.0 ? XE_SVD_NOT_CONV : XE_NOERROR);
        EXPECT_DOUBLE_EQ(f02wdz_f(2, by_columns, 2, work), c.condition);
    }
}

// A = Q U S P' with the Q that the reflections keep.
TEST(FactorisationByNeed, RestoresTheMatrix)
{
    for (const auto& [m, n] : std::vector<std::pair<Integer, Integer>>{{1, 1}, {6, 6}, {90, 60}})
        for (const bool separate : {true, false}) {
            SCOPED_TRACE(std::to_string(m) + " x " + std::to_string(n));
            const Matrix<double> original = random_matrix<double>(m, n);
            Matrix<double> a = original, u(n, n), pt(n, n);
            const Vector right = random_matrix<double>(m, 1, 4).elements;
            Vector b = right, z(n), sv(n), work(3 * n);
            Boolean svd = FALSE;
            Integer rank = -1;
            ErrorRecord fail;
            // Captures by reference, so it works with the a, b and svd of the moment, and both
            // calls differ just in these and in where P' goes.
            const auto factorise = [&](double* store) {
                f02wdc(m, n, a.data(), n, TRUE, b.data(), 1e-10, &svd, &rank, z.data(), sv.data(), TRUE, u.data(), n,
                       TRUE, store, n, work.data(), 3 * n, &fail);
            };
            // svd goes in as FALSE, which leaves the choice to f02wdc: at full rank it stops at
            // the triangle, and u and pt remain zero.
            factorise(pt.data());
            EXPECT_EQ(fail.code, XE_NOERROR);
            EXPECT_FALSE(svd);
            EXPECT_EQ(rank, n);
            // The Frobenius norms of a matrix and of its inverse, multiplied, are at least n;
            // 0.999 leaves room for rounding.
            EXPECT_GE(work[0], n * 0.999);
            EXPECT_EQ(frobenius_norm(u) + frobenius_norm(pt), 0.0);

            // Saved now, as the second call may put P' in the place of the triangle.
            const Matrix<double> r = upper_part(a);
            a = original;
            b = right;
            svd = TRUE;
            factorise(separate ? pt.data() : a.data());
            EXPECT_EQ(fail.code, XE_NOERROR);
            EXPECT_TRUE(svd);
            EXPECT_EQ(rank, n);
            if (!separate) std::copy_n(a.data(), std::size_t(n) * n, pt.data());
            Matrix<double> scaled = pt, triangle(n, n);
            for (Integer i = 0; i < n; ++i)
                for (Integer j = 0; j < n; ++j) {
                    scaled(i, j) *= sv[i];
                    triangle(i, j) = r(i, j);
                }
            EXPECT_LE(lack_of_orthogonality(u), bound);
            EXPECT_LE(lack_of_orthogonality(pt), bound);
            EXPECT_LE(difference(u * scaled, triangle), bound);
            // A' b = P S (U' Q' b)
            Matrix<double> turned(n, 1);
            std::copy_n(b.begin(), n, turned.data());
            EXPECT_LE(difference(adjoint(scaled) * turned, adjoint(original) * column(right)), bound * 10);
        }
}
