// The covariance matrix of least-squares estimates, from a QR factorisation and from singular values.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "xel/f01.h"
#include "xel/f02.h"
#include "xel/f04.h"
#include "xel/internal/f04.h"

using namespace xel::test;

namespace {

using Real = Matrix<double>;

// An empty sv tells find_covariance that a is R. The rank matters just with singular values, so 0
// will do for R, while f04yac refuses it for the other form.
struct Fit {
    Real a;                  // R, or the right singular vectors as rows
    std::vector<double> sv;  // none for R
    Integer rank = 0;
};

struct Covariance {
    Real c;
    ErrorRecord fail;
};

// All of C, put together from its triangle (job -1), or its diagonal or columns with the number job in column 0.
Covariance find_covariance(Integer job, double sigma, Fit fit)
{
    // With job -1 the result overwrites the matrix itself, so fit is taken by value and the
    // caller's copy can be used for further jobs.
    const Integer p = fit.a.rows;
    Covariance result{Real(p, job == -1 ? p : 1), {}};
    f04yac(job, p, sigma, fit.a.data(), p, !fit.sv.empty(), fit.rank, fit.sv.data(),
           job == -1 ? nullptr : result.c.data(), &result.fail);
    // f04yac leaves one triangle of C in a; the other half is filled in here by symmetry. This
    // also happens after a failure, so check fail before using c.
    if (job == -1) result.c = symmetrised(fit.a);
    return result;
}

// An upper triangle with a condition that does not grow with p, and something beneath it that must not be read.
Real triangle(Integer p)
{
    // Dividing by p keeps the sum of a row above the diagonal from growing with p, while the
    // diagonal runs 1, 2, 3, 1, 2 and so on.
    Real r = random_matrix<double>(p, p, p);
    for (Integer i = 0; i < p; ++i)
        for (Integer j = 0; j < p; ++j) r(i, j) = j > i ? r(i, j) / p : j == i ? 1.0 + i % 3 : std::nan("");
    return r;
}

// Compares the other jobs with a full matrix found before: job 0 must give its diagonal and job j
// + 1 its column j, as jobs count columns from 1.
void expect_consistent(const Fit& fit, double sigma, const Real& all)
{
    const Covariance diagonal = find_covariance(0, sigma, fit);
    EXPECT_EQ(diagonal.fail.code, XE_NOERROR);
    for (Integer j = 0; j < all.rows; ++j) {
        // Variances are positive, so a relative error makes sense. Elements off the diagonal may
        // vanish, so the columns are measured against the norm of the whole matrix.
        EXPECT_NEAR(diagonal.c(j, 0) / all(j, j), 1.0, 1e-13);
        const Covariance column = find_covariance(j + 1, sigma, fit);
        EXPECT_EQ(column.fail.code, XE_NOERROR);
        for (Integer i = 0; i < all.rows; ++i) EXPECT_NEAR(column.c(i, 0), all(i, j), 1e-13 * frobenius_norm(all));
    }
}

}  // namespace

TEST(EstimateCovariance, InvertsTheNormalEquations)
{
    const double sigma = 0.7;
    for (const Integer p : {1, 2, 5, 40}) {
        SCOPED_TRACE(p);
        const Fit qr{triangle(p), {}, 0};
        const Covariance all = find_covariance(-1, sigma, qr);
        ASSERT_EQ(all.fail.code, XE_NOERROR);
        // C = sigma^2 (R'R)^-1, so R'R C / sigma^2 has to be the unit matrix. upper_part drops the
        // NaNs, which would otherwise spoil the product.
        const Real r = upper_part(qr.a), normal = adjoint(r) * r;
        Real identity = normal * all.c;
        for (double& x : identity.elements) x /= sigma * sigma;
        EXPECT_LE(difference(identity, unit_matrix<double>(p)), 100.0);
        expect_consistent(qr, sigma, all.c);

        // The eigenvalues of the normal equations are the squares of the singular values.
        std::vector<double> squares(p), sv;
        Real vectors(p, p);
        ErrorRecord fail;
        f02abc(p, normal.elements.data(), p, squares.data(), vectors.data(), p, &fail);
        for (const double square : squares) sv.push_back(std::sqrt(square));
        // f02abc returns the vectors as columns, but a Fit holds them as rows. With R'R = V S^2 V'
        // the covariance is sigma^2 V S^-2 V', the same matrix as from R.
        const Fit svd{adjoint(vectors), sv, p};
        const Covariance same = find_covariance(-1, sigma, svd);
        EXPECT_EQ(same.fail.code, XE_NOERROR);
        EXPECT_LE(difference(same.c, all.c), 100.0);
        expect_consistent(svd, sigma, same.c);
        // Half of 1 is a rank of 0, which f04yac refuses with singular values.
        if (p == 1) continue;

        // Of a lower rank only some of the vectors take part.
        Fit low{svd.a, sv, p / 2};
        Real expected(p, p);
        // Sums sigma^2 / s_k^2 * v_k v_k' over the first rank vectors; for p = 5 these are two.
        for (Integer i = 0; i < p; ++i)
            for (Integer j = 0; j < p; ++j)
                for (Integer k = 0; k < low.rank; ++k)
                    expected(i, j) += sigma * sigma / squares[k] * vectors(i, k) * vectors(j, k);
        // The vectors and values behind the rank become NaN, so that using one of them would spoil
        // the result.
        for (Integer k = low.rank; k < p; ++k) low.a(k, 0) = low.sv[k] = std::nan("");
        EXPECT_LE(difference(find_covariance(-1, sigma, low).c, expected), 100.0);
        expect_consistent(low, sigma, expected);
    }

    // As f04jgc leaves them: the fit tells only the sum of two parameters, and the residuals are -2, -1 and 3.
    double ones[] = {1, 1, 1, 1, 1, 1}, b[] = {1, 2, 6}, sv[8], error, variances[2];
    Boolean svd;
    Integer rank;
    ErrorRecord fail;
    // The residual sum of squares is 4 + 1 + 9 = 14, and with 3 - 1 degrees of freedom sigma^2 =
    // 7. The one singular value is sqrt(6) and its vector (1, 1) / sqrt(2), so both variances are
    // 7 * (1/2) / 6 = 7/12.
    f04jgc(3, 2, ones, 2, b, 1e-13, &svd, &error, &rank, sv, 8, &fail);
    f04yac(0, 2, error, ones, 2, svd, rank, sv, variances, &fail);
    for (const double variance : variances) EXPECT_NEAR(variance, 7.0 / 12, 1e-14);
}

TEST(EstimateCovariance, GivesTheCertifiedErrorsOfLongleysRegression)
{
    // J. W. Longley (1967); the errors are those of the Statistical Reference Datasets.
    Real x(16, 7);
    x.elements = {1, 83.0,  234289, 2356, 1590, 107608, 1947, 1, 88.5,  259426, 2325, 1456, 108632, 1948,
                  1, 88.2,  258054, 3682, 1616, 109773, 1949, 1, 89.5,  284599, 3351, 1650, 110929, 1950,
                  1, 96.2,  328975, 2099, 3099, 112075, 1951, 1, 98.1,  346999, 1932, 3594, 113270, 1952,
                  1, 99.0,  365385, 1870, 3547, 115094, 1953, 1, 100.0, 363112, 3578, 3350, 116219, 1954,
                  1, 101.2, 397469, 2904, 3048, 117388, 1955, 1, 104.6, 419180, 2822, 2857, 118734, 1956,
                  1, 108.4, 442769, 2936, 2798, 120445, 1957, 1, 110.8, 444546, 4681, 2637, 121950, 1958,
                  1, 112.6, 482704, 3813, 2552, 123366, 1959, 1, 114.2, 502601, 3931, 2514, 125368, 1960,
                  1, 115.7, 518173, 4806, 2572, 127852, 1961, 1, 116.9, 554894, 4007, 2827, 130081, 1962};
    const double certified[] = {890420.383607373,  84.9149257747669,  0.334910077722432e-01, 0.488399681651699,
                                0.214274163161675, 0.226073200069370, 455.478499142212};
    std::vector<double> zeta(7);
    ErrorRecord fail;
    f01qcc(16, 7, x.data(), 7, zeta.data(), &fail);
    ASSERT_EQ(fail.code, XE_NOERROR);
    Real r(7, 7);
    // x has 7 columns, so its first 49 elements are the top 7 rows with R. What the factorisation
    // leaves beneath the diagonal comes along and must not be read.
    std::copy_n(x.data(), 49, r.data());

    // sigma is the residual standard deviation of the regression; the square roots of the diagonal
    // are then the standard errors.
    const Covariance diagonal = find_covariance(0, 304.854073561965, {r, {}, 0});
    ASSERT_EQ(diagonal.fail.code, XE_NOERROR);
    // The errors range from 0.03 to 890420, so they are compared by their ratio.
    for (Integer k = 0; k < 7; ++k) EXPECT_NEAR(std::sqrt(diagonal.c(k, 0)) / certified[k], 1.0, 1e-9) << k;
}

TEST(EstimateCovariance, StaysInRangeWhereTheResultIs)
{
    // sigma^2 and the squares of R would be 2^1200 or 2^-1200, both outside the range of a double,
    // yet the scale cancels in C. It has to be divided out before anything is squared.
    for (const double size : {0x1p-600, 0x1p600}) {
        SCOPED_TRACE(size);
        Fit fit{unit_matrix<double>(3), {}, 0};
        // One element off the diagonal makes C = (2 0 -1; 0 1 0; -1 0 1), so that it is not merely
        // diagonal.
        fit.a(0, 2) = 1.0;
        const Real expected = find_covariance(-1, 1.0, fit).c;
        for (double& x : fit.a.elements) x *= size;
        // Scaling by a power of two does not round, so the results must be equal and not just
        // close.
        EXPECT_EQ(find_covariance(-1, size, fit).c.elements, expected.elements);
        expect_consistent(fit, size, expected);
        const Fit svd{unit_matrix<double>(3), std::vector<double>(3, size), 3};
        expect_consistent(svd, size, unit_matrix<double>(3));
    }
}

TEST(EstimateCovariance, TellsWhatCannotBeInverted)
{
    Fit singular{unit_matrix<double>(3), {}, 0};
    singular.a(1, 1) = 0.0;
    for (const Integer job : {-1, 0, 2}) EXPECT_EQ(find_covariance(job, 1.0, singular).fail.code, XE_C_OVERFLOW) << job;
    // Of the three variances the one in front of the zero pivot is delivered; the others are set
    // to 0.
    EXPECT_EQ(find_covariance(0, 1.0, singular).c.elements, (std::vector<double>{1.0, 0.0, 0.0}));

    // The quotients are in range, but not their products; or they are no numbers.
    for (const double bad : {1e-200, std::nan("")}) {
        Fit qr{unit_matrix<double>(2), {}, 0};
        // 1 / 1e-200 = 1e200 is a double, but the variance needs its square, 1e400.
        qr.a(1, 1) = bad;
        const Fit svd{unit_matrix<double>(2), {1.0, bad}, 2};
        for (const Integer job : {-1, 0, 2}) {
            EXPECT_EQ(find_covariance(job, 1.0, qr).fail.code, XE_C_OVERFLOW) << bad << ", " << job;
            EXPECT_EQ(find_covariance(job, 1.0, svd).fail.code, XE_C_OVERFLOW) << bad << ", " << job;
        }
    }

    // Two values are zero, and the message names the last within the rank, element 2, rather than
    // the first.
    const Fit no_value{unit_matrix<double>(3), {2.0, 0.0, 0.0}, 3};
    for (const Integer job : {-1, 0, 2}) {
        const Covariance refused = find_covariance(job, 1.0, no_value);
        EXPECT_EQ(refused.fail.code, XE_SVD_ZERO);
        EXPECT_TRUE(refused.fail.says("element s[2], is zero")) << refused.fail.message;
        // An exact fit has no errors.
        const Covariance exact = find_covariance(job, 0.0, no_value);
        EXPECT_EQ(exact.fail.code, XE_NOERROR);
        EXPECT_EQ(frobenius_norm(exact.c), 0.0);
    }
}

// Only one column of the inverse is out of range, and it has nothing to do with the others.
TEST(EstimateCovariance, KeepsTheColumnsThatAreInRange)
{
    const Integer p = 70, bad = 40;
    Fit fit{triangle(p), {}, 0};
    // Clears row and column 40 within the upper triangle, min and max keeping the index above the
    // diagonal, and puts 1 on the diagonal. Parameter 40 is then tied to no other, so spoiling it
    // cannot change their variances.
    for (Integer k = 0; k < p; ++k) fit.a(std::min(k, bad), std::max(k, bad)) = k == bad ? 1.0 : 0.0;
    std::vector<double> expected = find_covariance(0, 1.0, fit).c.elements;
    expected[bad] = 0.0;
    // The reciprocal, 1e310, is beyond the range of a double.
    fit.a(bad, bad) = 1e-310;

    const Covariance variances = find_covariance(0, 1.0, fit);
    EXPECT_EQ(variances.fail.code, XE_C_OVERFLOW);
    for (Integer i = 0; i < p; ++i) EXPECT_NEAR(variances.c(i, 0), expected[i], 1e-14) << i;

    Real a = fit.a;
    ErrorRecord fail;
    // Called directly, because find_covariance would mirror the triangle, and here the
    // half-finished matrix itself is examined.
    f04yac(-1, p, 1.0, a.data(), p, FALSE, 0, nullptr, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_C_OVERFLOW);
    const Real inverted = upper_part(fit.a) * upper_part(a);
    for (Integer j = 0; j < p; ++j)
        for (Integer i = 0; i <= j; ++i) {
            // R times a column of its inverse is a column of the unit matrix. So the columns
            // behind 40 already hold the inverse, while column 40 and those before it still hold
            // R.
            if (j > bad) EXPECT_NEAR(inverted(i, j), i == j, 1e-14) << i << ", " << j;
            else EXPECT_EQ(a(i, j), fit.a(i, j)) << i << ", " << j;
        }
}

TEST(EstimateCovariance, SolvesTriangularSystemsOfAllForms)
{
    const Integer n = 6;
    Real r = random_matrix<double>(n, n);
    // A heavier diagonal keeps the triangles well away from singular.
    for (Integer i = 0; i < n; ++i) r(i, i) += 4.0;
    // Both triangles come from the same r, so a job that read the wrong half would give a wrong
    // solution.
    const Real upper = upper_part(r), lower = adjoint(upper_part(adjoint(r)));
    Real diagonal(n, n);
    for (Integer i = 0; i < n; ++i) diagonal(i, i) = r(i, i);
    const struct {
        Integer job;
        Real m;
    } systems[] = {{1, upper}, {-1, adjoint(upper)}, {2, lower}, {-2, adjoint(lower)}, {0, diagonal}};
    for (const auto& [job, m] : systems) {
        SCOPED_TRACE(job);
        const Real x = random_matrix<double>(n, 1, 9);
        Real b = m * x;
        Integer ifail = -7;
        f04yay(job, n, r.data(), n, b.data(), &ifail);
        EXPECT_EQ(ifail, 0);
        EXPECT_LE(difference(b, x), 30.0);

        // Zeros in front of the solution need no pivot; a row that needs it is told.
        const bool forward = job == 0 || job == -1 || job == 2;
        Real singular = r;
        // The zero pivot is the second one met: index 1 going forward, n - 2 = 4 going back.
        singular(forward ? 1 : n - 2, forward ? 1 : n - 2) = 0.0;
        std::vector<double> late(n), early(n, 1.0);
        // The sole 1 stands in the equation solved last, so the unknown at the zero pivot is zero
        // and needs no division.
        late[forward ? n - 1 : 0] = 1.0;
        f04yay(job, n, singular.data(), n, late.data(), &ifail);
        EXPECT_EQ(ifail, 0);
        f04yay(job, n, singular.data(), n, early.data(), &ifail);
        // ifail is the number of the row, counted from 1, plus 1, because 1 itself stands for a
        // bad argument. Index 1 gives 3, and index 4 gives 6 = n.
        EXPECT_EQ(ifail, forward ? 3 : n);
        f04yay(job, n, singular.data(), n - 1, early.data(), &ifail);
        EXPECT_EQ(ifail, 1);
    }
    double b[] = {1.0};
    Integer ifail = 0;
    f04yay(3, 1, r.data(), n, b, &ifail);
    EXPECT_EQ(ifail, 1);
}

TEST(EstimateCovariance, RefusesBadArguments)
{
    const double nan = std::nan("");
    // Apart from the fault named, a row is valid for the 2 by 2 arrays below. The text for a NaN
    // stops before the value, whose printed form may differ.
    const struct {
        Integer job, p, tda;
        double sigma;
        Integer rank, code;
        const char* says;
    } cases[] = {
        {0, 0, 2, 1.0, 1, XE_INT_ARG_LT, "p must not be less than 1: p = 0"},
        {0, 2, 1, 1.0, 1, XE_INT_ARG_LT, "tda must not be less than p: tda = 1"},
        {-2, 2, 2, 1.0, 1, XE_INT_ARG_LT, "job must not be less than -1: job = -2"},
        {3, 2, 2, 1.0, 1, XE_INT_ARG_GT, "job must not be greater than p: job = 3"},
        {0, 2, 2, -1.0, 1, XE_REAL_ARG_LT, "sigma must not be less than 0.0: sigma = -1"},
        {0, 2, 2, nan, 1, XE_REAL_ARG_LT, "sigma must not be less than 0.0"},
        {0, 2, 2, 1.0, 0, XE_INT_ARG_LT, "rank must not be less than 1: rank = 0"},
        {0, 2, 2, 1.0, 3, XE_INT_ARG_GT, "rank must not be greater than p: rank = 3"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        double a[] = {1, 0, 0, 1}, cj[] = {-7, -7};
        const double sv[] = {1, 1};
        ErrorRecord fail;
        // svd is TRUE throughout, since the rank counts just in that form.
        f04yac(c.job, c.p, c.sigma, a, c.tda, TRUE, c.rank, sv, cj, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
        // The -7 must still be there: a refused call writes no result.
        EXPECT_EQ(cj[0], -7);
    }
}
