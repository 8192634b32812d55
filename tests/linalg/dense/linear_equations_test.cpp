// Drivers for A X = B: the solutions, how right refined ones are, and what each refuses.
#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <thread>
#include <vector>

#include "frame/inner_product.hpp"
#include "frame/vector_unit.hpp"
#include "linalg/dense/residuals.hpp"
#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "xel/f03.h"
#include "xel/f04.h"

using namespace xel::test;

namespace {

// A refined solution and what the functions need besides.
struct Refined {
    Matrix<double> x, r;
    ErrorRecord fail;

    // Both x and r start as copies of b only to get its shape. The function reads a and b through
    // const references, so the caller can go on measuring against them afterwards.
    Refined(const Matrix<double>& a, const Matrix<double>& b) : x(b), r(b)
    {
        Matrix<double> lu = a;
        f04aec(a.rows, b.columns, a.elements.data(), a.rows, b.elements.data(), b.columns, x.data(), b.columns,
               lu.data(), a.rows, r.data(), b.columns, &fail);
    }
};
// The same for symmetric positive definite matrices. No count of columns is passed to f04asc, so b
// must have a single column with as many rows as a.
struct RefinedDefinite {
    Matrix<double> x, r;
    ErrorRecord fail;

    // Only the upper triangle of a counts.
    RefinedDefinite(Matrix<double> a, const Matrix<double>& b) : x(b), r(b)
    {
        // An element read from below the diagonal would bring NAN into the result and spoil the
        // comparisons. Because a is taken by value, the caller's matrix keeps its lower triangle.
        for (Integer i = 0; i < a.rows; ++i)
            for (Integer j = 0; j < i; ++j) a(i, j) = NAN;
        std::vector<double> diag_inv(a.rows);
        f04asc(a.data(), a.rows, b.elements.data(), a.rows, x.data(), diag_inv.data(), r.data(), &fail);
    }
};

// Copies element by element in storage order and sets the imaginary parts to zero, so the complex
// driver meets the same system, singular or not, as the real ones.
Matrix<Complex> as_complex(const Matrix<double>& a)
{
    Matrix<Complex> z(a.rows, a.columns);
    for (std::size_t k = 0; k < a.elements.size(); ++k) z.elements[k] = {a.elements[k], 0.0};
    return z;
}

// What the drivers without refinement say to a matrix, for a system that has a solution.
void expect_direct_solvers(const Matrix<double>& a, Integer code)
{
    const Integer n = a.rows;
    // Being a product with a, b lies in the range of a even when a is singular. A driver therefore
    // can't tell a singular matrix by a contradiction in the system, but only by a itself.
    const Matrix<double> b = a * random_matrix<double>(n, 1);
    Matrix<double> lu = a, x = b, c(n, 1);
    ErrorRecord fail;
    f04arc(n, lu.data(), n, b.elements.data(), x.data(), &fail);
    EXPECT_EQ(fail.code, code);
    // Each driver gets a fresh copy, since the call before works in the storage of lu.
    lu = a;
    f04aac(lu.data(), n, b.elements.data(), 1, n, 1, c.data(), 1, &fail);
    EXPECT_EQ(fail.code, code);
    const Matrix<Complex> z = as_complex(a), zb = as_complex(b);
    Matrix<Complex> z_lu = z, zc(n, 1);
    f04adc(n, 1, z_lu.data(), n, zb.elements.data(), 1, zc.data(), 1, &fail);
    EXPECT_EQ(fail.code, code);
    // This depends on the expected code, not on the reported one: where a failure is expected
    // there is no solution to measure.
    if (code != XE_NOERROR) return;
    EXPECT_LE(residual(a, c, b), 30.0);
    EXPECT_LE(residual(z, zc, zb), 30.0);
}

// Small whole numbers, so that products with them are exact.
Matrix<double> whole_numbers(Integer rows, Integer columns, unsigned seed)
{
    Matrix<double> a = random_matrix<double>(rows, columns, seed);
    // An element of 0.3 becomes 1.2 and then 1. Halves are rounded away from zero.
    for (double& x : a.elements) x = std::round(4.0 * x);
    return a;
}

// Row 0 is the sum of others, but for what is added to its first element.
Matrix<double> nearly_singular(Integer n, double difference, unsigned seed)
{
    // Row 0 becomes the sum of rows 1 to 3, or of as many as there are: for n = 2 it equals row 1.
    // The sums of small whole numbers are exact, so a difference of 0 gives a truly singular
    // matrix. Otherwise the determinant is the difference times the cofactor of the first element,
    // so it shrinks in step with the difference.
    Matrix<double> a = whole_numbers(n, n, seed);
    for (Integer j = 0; j < n; ++j) {
        a(0, j) = 0.0;
        for (Integer i = 1; i < std::min<Integer>(n, 4); ++i) a(0, j) += a(i, j);
    }
    a(0, 0) += difference;
    return a;
}

// The inverse of the Hilbert matrix of order n.
Matrix<double> inverse_hilbert(Integer n)
{
    Matrix<double> a(n, n);
    double factor = n;
    for (Integer i = 0; i < n; ++i) {
        // Multiplying before each division keeps every step whole, because the factors are
        // binomial coefficients times n. For n = 3 the factor goes 3, 24, 30: 24 * 1 / 2 = 12, and
        // 12 * 5 / 2 = 30.
        if (i > 0) factor = factor * (n - i) / i * (n + i) / i;
        double element = factor * n;
        for (Integer j = 0; j < n; ++j) {
            if (j > 0) element = -element * (n - j) / j * (n + j) / j;
            // The sign alternates with j through element and with i here. For n = 3 the first row
            // is 9, -72 / 2 = -36 and 90 / 3 = 30.
            a(i, j) = (i % 2 == 0 ? 1.0 : -1.0) * element / (i + j + 1);
        }
    }
    return a;
}

}  // namespace

TEST(LinearEquations, SolvesInPlaceWithSmallResidual)
{
    // Each driver gets the same array as right-hand side and as solution, so it must not read an
    // element of b after storing x over it. The untouched copies column, b and zb serve to measure
    // the residuals.
    for (const Kind kind : all_kinds)
        for (const Integer n : {1, 2, 5, 60, 200}) {
            SCOPED_TRACE("kind " + std::to_string(int(kind)) + ", n " + std::to_string(n));
            const Matrix<double> a = test_matrix<double>(kind, n, n), b = random_matrix<double>(n, 3);
            const Matrix<double> column = random_matrix<double>(n, 1);
            ErrorRecord fail;

            Matrix<double> lu = a, x = column;
            f04arc(n, lu.data(), n, x.data(), x.data(), &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_LE(residual(a, x, column), 30.0);

            lu = a;
            x = b;
            f04aac(lu.data(), n, x.data(), 3, n, 3, x.data(), 3, &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_LE(residual(a, x, b), 30.0);

            const Matrix<Complex> z = test_matrix<Complex>(kind, n, n), zb = random_matrix<Complex>(n, 2);
            Matrix<Complex> z_lu = z, zx = zb;
            f04adc(n, 2, z_lu.data(), n, zx.data(), 2, zx.data(), 2, &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_LE(residual(z, zx, zb), 30.0);
        }

    // Ill-conditioned, and still a small residual.
    for (const Integer n : {5, 12}) {
        // With such a matrix the solution itself may be far off, so only the residual is held to
        // the usual bound, not the distance from a known solution.
        const Matrix<double> a = hilbert_matrix<double>(n, n), b = random_matrix<double>(n, 1);
        Matrix<double> lu = a, x(n, 1);
        ErrorRecord fail;
        f04arc(n, lu.data(), n, b.elements.data(), x.data(), &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_LE(residual(a, x, b), 30.0);
    }
}

// The solutions are whole numbers, and the conditions up to 1e13.
TEST(LinearEquations, RefinesSolutionsToTheLastDigits)
{
    for (const Integer n : {2, 10, 60, 150})
        for (const double difference : {1.0, 0x1p-20, 0x1p-36}) {
            // Six decimals are printed, so 0x1p-20 shows as 0.000001 and 0x1p-36 as 0.000000.
            SCOPED_TRACE("n " + std::to_string(n) + ", difference " + std::to_string(difference));
            const Matrix<double> a = nearly_singular(n, difference, n), solution = whole_numbers(n, 2, 3);
            // The product a * solution is exact, which makes solution the true answer to the very
            // system that is passed, not to one rounded nearby.
            const Refined f(a, a * solution);
            ASSERT_EQ(f.fail.code, XE_NOERROR) << f.fail.message;
            // The drivers without refinement must accept these matrices too: nearly singular is
            // not yet singular.
            expect_direct_solvers(a, XE_NOERROR);
            // The bound is absolute. Next to 1 it allows for about four neighbouring numbers,
            // which lie 2.2e-16 apart, and just above 4 for one, at 8.9e-16.
            for (std::size_t k = 0; k < solution.elements.size(); ++k)
                EXPECT_NEAR(f.x.elements[k], solution.elements[k], 1e-15);
        }
    for (const Integer n : {1, 3, 7, 9}) {
        SCOPED_TRACE(n);
        // The inverse of a Hilbert matrix is symmetric and positive definite as well as
        // ill-conditioned, so both refining functions can be tried on it. A single column is
        // needed for f04asc.
        const Matrix<double> a = inverse_hilbert(n), solution = whole_numbers(n, 1, 3), b = a * solution;
        const Refined f(a, b);
        const RefinedDefinite g(a, b);
        ASSERT_EQ(f.fail.code, XE_NOERROR) << f.fail.message;
        ASSERT_EQ(g.fail.code, XE_NOERROR) << g.fail.message;
        for (Integer i = 0; i < n; ++i) {
            EXPECT_NEAR(f.x(i, 0), solution(i, 0), 1e-15);
            EXPECT_NEAR(g.x(i, 0), solution(i, 0), 1e-15);
        }
    }
}

// Right-hand sides for which there are solutions, so that every correction vanishes.
TEST(LinearEquations, NeverSolvesASingularSystem)
{
    for (const Integer n : {2, 3, 10, 40, 100})
        for (unsigned seed = 0; seed < 10; ++seed) {
            SCOPED_TRACE("n " + std::to_string(n) + ", seed " + std::to_string(seed));
            const Matrix<double> a = nearly_singular(n, 0.0, seed), x = whole_numbers(n, 1, seed + 1);
            // Where a * y vanishes, so does adjoint(a) * a * y: this matrix is singular along with
            // a. It is symmetric and made of whole numbers, so it is not moved away from
            // singularity by rounding.
            const Matrix<double> definite = adjoint(a) * a;
            // Any failure will do here, because rounding can decide at which step the singularity
            // comes to light. Only success would be wrong.
            EXPECT_NE(Refined(a, a * x).fail.code, XE_NOERROR);
            EXPECT_NE(RefinedDefinite(definite, definite * x).fail.code, XE_NOERROR);
        }
    // In binary they are regular, by less than their own rounding errors.
    for (const std::vector<double>& elements :
         {std::vector<double>{1.8, 2.4, 2.4, 3.2}, {1, 0.7, -0.1, 0.7, 0.5, -0.2, -0.1, -0.2, 1.7}}) {
        // In decimals both are singular: 1.8 * 3.2 = 2.4 * 2.4 = 5.76, and the determinant of the
        // second is 0.81 - 0.819 + 0.009 = 0.
        const Integer n = elements.size() == 4 ? 2 : 3;
        Matrix<double> a(n, n), ones(n, 1);
        a.elements = elements;
        ones.elements.assign(n, 1.0);
        EXPECT_NE(Refined(a, a * ones).fail.code, XE_NOERROR);
        EXPECT_NE(RefinedDefinite(a, a * ones).fail.code, XE_NOERROR);
    }
    // Their last pivots are rounding errors of earlier ones, which can have grown in between.
    for (const Integer n : {3, 4, 7, 20, 60})
        for (unsigned seed = 0; seed < 100; ++seed) {
            SCOPED_TRACE("n " + std::to_string(n) + ", seed " + std::to_string(seed));
            // A product through n - 1 columns has rank n - 1 at most, and with small whole numbers
            // it is exact. The dependence is spread over all rows instead of lying in a few.
            const Matrix<double> a = whole_numbers(n, n - 1, seed) * whole_numbers(n - 1, n, seed + 1);
            expect_direct_solvers(a, XE_SINGULAR);
        }

    // In the first matrix, row 0 plus row 2 is twice row 1. The third has the same rows in scales
    // from 1e-200 to 1e200, so a pivot can't be judged by one bound for the whole matrix. Elements
    // that are not finite must be reported as XE_SINGULAR too.
    const double nan = NAN, infinity = INFINITY;
    for (const std::vector<double>& elements : {std::vector<double>{1, 2, 3, 4, 5, 6, 7, 8, 9},
                                                {1, 2, 3, 0, 0, 0, 7, 8, 9},
                                                {1e-200, 2e-200, 3e-200, 4, 5, 6, 7e200, 8e200, 9e200},
                                                {nan, 0, 0, 0, 1, 0, 0, 0, 1},
                                                {infinity, 0, 0, 0, 1, 0, 0, 0, 1},
                                                {1, 0, 0, 0, 1, infinity, 0, 0, 1}}) {
        SCOPED_TRACE(elements[0]);
        Matrix<double> a(3, 3);
        a.elements = elements;
        expect_direct_solvers(a, XE_SINGULAR);
        // With NAN or INFINITY in a, the right-hand side is not finite either, yet the code must
        // name the matrix and not the iteration.
        EXPECT_EQ(Refined(a, a * random_matrix<double>(3, 1)).fail.code, XE_SINGULAR);
    }
}

TEST(LinearEquations, RefinementNamesWhatStopsIt)
{
    Matrix<double> a(2, 2), b(2, 1);
    a.elements = {1, 1, 1, 1 + 0x1p-49};  // its factors are exact, and so are the corrections
    // The solution is {2, 0}. The second pivot is 0x1p-49, small but exact.
    b.elements = {2, 2};
    EXPECT_EQ(Refined(a, b).fail.code, XE_NOERROR);
    // Multiplying row and column 0 by 1e100, and the others by 1e-100, gives {2, 1, 1, 2}.
    a.elements = {2e-200, 1, 1, 2e200};  // well-conditioned in other units
    EXPECT_EQ(Refined(a, b).fail.code, XE_NOERROR);
    EXPECT_EQ(RefinedDefinite(a, b).fail.code, XE_NOERROR);
    Matrix<double> hilbert = hilbert_matrix<double>(12, 12);
    for (double& x : hilbert.elements) x *= 360360.0;
    // The matrix is its own right-hand side, so the solution is the unit matrix.
    EXPECT_EQ(Refined(hilbert, hilbert).fail.code, XE_NOERROR);
    // The matrix is still a good one, so it's the corrections that can't settle.
    b.elements = {2, NAN};
    EXPECT_EQ(Refined(a, b).fail.code, XE_ITER_FAIL_CONV);

    // The second pivot would be 1 - 2 * 2 = -3. This is reported although b still holds NAN, so
    // the matrix is judged before the iteration starts.
    a.elements = {1, 2, 2, 1};
    EXPECT_EQ(RefinedDefinite(a, b).fail.code, XE_NOT_POS_DEF);
    // Now the pivots are 4 and 4 - 2 * 2 / 4 = 3, and only the NAN in b is left to stop the
    // function.
    a.elements = {4, 2, 2, 4};
    EXPECT_EQ(RefinedDefinite(a, b).fail.code, XE_ITER_FAIL_CONV);
    EXPECT_EQ(RefinedDefinite(Matrix<double>(0, 0), Matrix<double>(0, 1)).fail.code, XE_NOT_POS_DEF);

    // Nothing to solve: one pass, and no correction.
    b.elements = {0, 0};
    // These are the factors of a = {4, 2, 2, 4}, with a unit diagonal in the upper one: 4 * 0.5 =
    // 2 and 2 * 0.5 + 3 = 4. The pivots name each row itself, counted from 1, so nothing is
    // exchanged. The sevens in x show whether the zeros are really stored.
    double lu[] = {4, 0.5, 2, 3}, x[2] = {7, 7}, r[2];
    const Integer pivot[] = {1, 2};
    Integer passes = 0;
    for (const Integer n : {0, 2}) {
        ErrorRecord fail;
        f04ahc(n, 1, a.data(), 2, lu, 2, pivot, b.data(), 1, x, 1, r, 1, &passes, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR);
        EXPECT_EQ(passes, 1);
    }
    EXPECT_EQ(x[1], 0.0);
}

// The sums of PairSum, whatever the vector unit, and whether or not their numbers can be split.
TEST(Residuals, HaveTheBitsOfPlainPairSums)
{
    for (const int width : {2, 4, 8})
        for (const double factor : {1.0, 0x1p1000})
            for (const Integer n : {1, 17, 150}) {
                SCOPED_TRACE("width " + std::to_string(width) + ", n " + std::to_string(n));
                xel::chosen_vector_width = width;
                // Nine columns leave one over at each of the widths 2, 4 and 8, so both full
                // vectors and a remainder are met.
                Matrix<double> a = test_matrix<double>(Kind::graded, n, n), r(n, 9);
                const Matrix<double> x = random_matrix<double>(n, 9), b = a * x;
                // The factor comes after b was computed, which does no harm: only equal bits are
                // asked for, not small residuals. The element lies on or above the diagonal, so
                // the symmetric case reads it too. Splitting by a multiplication with 2^27 + 1 can
                // overflow for numbers this large.
                a(n / 2, n - 1) *= factor;
                for (const bool symmetric : {false, true}) {
                    xel::find_residuals({{a.data(), n}, symmetric}, n, 9, {b.elements.data(), 9},
                                        {x.elements.data(), 9}, {r.data(), 9});
                    for (Integer i = 0; i < n; ++i)
                        for (Integer j = 0; j < 9; ++j) {
                            // The reference starts from -b, adds the products in the order of k
                            // and changes the sign at the end, which gives b - a * x. In the
                            // symmetric case elements left of the diagonal are taken from their
                            // mirror images above it.
                            xel::PairSum sum(-b(i, j));
                            for (Integer k = 0; k < n; ++k)
                                sum.add_product(symmetric && k < i ? a(k, i) : a(i, k), x(k, j));
                            ASSERT_EQ(r(i, j), -sum.value()) << i << ", " << j;
                        }
                }
            }
    // The width is a global variable, so the last one tried would otherwise stay in force for
    // later tests.
    xel::chosen_vector_width = 0;
}

TEST(LinearEquations, SeveralThreadsSolveWithOneFactor)
{
    const Integer n = 80;
    Matrix<double> a = definite_matrix<double>(Kind::random, n);
    std::vector<double> diag_inv(n);
    double mantissa;
    Integer exponent;
    ErrorRecord fail;
    f03aec(n, a.data(), n, diag_inv.data(), &mantissa, &exponent, &fail);
    ASSERT_EQ(fail.code, XE_NOERROR);

    const Matrix<double> b = random_matrix<double>(n, 1);
    // The factor, held by a and diag_inv, and the right-hand side are shared by all threads, while
    // x and the error record belong to each call. Equal results thus require that f04agc doesn't
    // disturb the factor, not even for a moment.
    const auto solve = [&] {
        std::vector<double> x(n);
        ErrorRecord own;
        f04agc(n, 1, a.data(), n, diag_inv.data(), b.elements.data(), 1, x.data(), 1, &own);
        return x;
    };
    const std::vector<double> alone = solve();
    std::vector<int> equal(4);
    std::vector<std::thread> threads;
    // Each thread counts in an element of its own, so no lock is needed. The vector must not
    // change its size while they run, since they hold references into it.
    for (int& count : equal)
        threads.emplace_back([&] {
            for (int k = 0; k < 300; ++k) count += solve() == alone;
        });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(equal, std::vector<int>(4, 300));
}

TEST(LinearEquations, ReportTheFirstFaultAndLeaveTheResultAlone)
{
    // Several rows hold more than one fault, and the message shows which comes first. With n = 2
    // and row lengths 1, 0, 0, f04aac must name tda; with both counts negative it must name m,
    // which is columns here.
    const struct {
        const char* driver;
        Integer n, columns, tda, tdb, tdx, code;
        const char* says;
    } cases[] = {
        {"f04arc", 0, 1, 0, 1, 1, XE_INT_ARG_LT, "n must not be less than 1: n = 0."},
        {"f04arc", 3, 1, 2, 1, 1, XE_2_INT_ARG_LT, "tda =  2 while n =  3."},
        {"f04aac", -1, -1, 0, 0, 0, XE_INT_ARG_LT, "m must not be less than 0"},
        {"f04aac", -1, 0, 0, 0, 0, XE_INT_ARG_LT, "n must not be less than 0"},
        {"f04aac", 2, 2, 1, 0, 0, XE_2_INT_ARG_LT, "tda =  1 while n =  2."},
        {"f04aac", 2, 2, 2, 1, 0, XE_2_INT_ARG_LT, "tdb =  1 while m =  2."},
        {"f04aac", 2, 2, 2, 2, 1, XE_2_INT_ARG_LT, "tdc =  1 while m =  2."},
        {"f04aac", 0, 0, 0, 0, 0, XE_NOERROR, ""},
        {"f04aac", 0, 2, 0, 2, 2, XE_NOERROR, ""},
        {"f04adc", 0, 0, 0, 0, 0, XE_INT_ARG_LT, "n must not be less than 1"},
        {"f04adc", 2, 0, 1, 0, 0, XE_2_INT_ARG_LT, "tda =  1 while n =  2."},
        {"f04adc", 2, 0, 2, 0, 0, XE_INT_ARG_LT, "nrhs must not be less than 1"},
        {"f04adc", 2, 2, 2, 1, 0, XE_2_INT_ARG_LT, "tdb =  1 while nrhs =  2."},
        {"f04adc", 2, 2, 2, 2, 1, XE_2_INT_ARG_LT, "tdx =  1 while nrhs =  2."},
        {"f04aec", 0, 1, 0, 1, 1, XE_SINGULAR, ""},
        {"f04aec", 3, 1, 2, 1, 1, XE_SINGULAR, ""},
        {"f04aec", 2, 2, 2, 1, 1, XE_2_INT_ARG_LT, "tdb =  1 while nrhs =  2."},
        {"f04aec", 2, 2, 2, 2, 1, XE_2_INT_ARG_LT, "tdc =  1 while nrhs =  2."},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.driver) + ": " + c.says);
        // Nine elements are enough for the largest order, 3. The value -7 marks results that
        // nobody has written.
        std::vector<double> a(9, 1.0), b(9, 1.0), x(9, -7.0), r(9);
        std::vector<Complex> z(9, {1.0, 0.0}), zx(9, {-7.0, 0.0});
        const std::string driver = c.driver;
        ErrorRecord fail;

        if (driver == "f04arc") f04arc(c.n, a.data(), c.tda, b.data(), x.data(), &fail);
        if (driver == "f04aac") f04aac(a.data(), c.tda, b.data(), c.tdb, c.n, c.columns, x.data(), c.tdx, &fail);
        if (driver == "f04adc") f04adc(c.n, c.columns, z.data(), c.tda, z.data(), c.tdb, zx.data(), c.tdx, &fail);
        // Here tda is the row length of the factors, while a itself keeps a valid 3.
        if (driver == "f04aec")
            f04aec(c.n, c.columns, a.data(), 3, b.data(), c.tdb, x.data(), c.tdx, x.data(), c.tda, r.data(), c.tdx,
                   &fail);

        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
        // This holds for the calls that succeed as well: with n = 0 there is no row to store.
        EXPECT_EQ(x, std::vector<double>(9, -7.0));
        EXPECT_EQ(zx[0].re, -7.0);
    }
}
