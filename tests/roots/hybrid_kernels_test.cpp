// The linear algebra under the solvers for systems, by what it must preserve.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <vector>

#include "xel/internal/c05.h"

namespace {

using Vector = std::vector<double>;

Vector random_vector(std::size_t size)
{
    // All tests share this generator, so the numbers a test gets depend on which calls came before
    // it.
    static std::mt19937_64 generator(7);
    std::normal_distribution<double> element;
    Vector v(size);
    std::generate(v.begin(), v.end(), [&] { return element(generator); });
    return v;
}

double distance(const Vector& a, const Vector& b)
{
    double largest = 0.0;
    for (std::size_t k = 0; k < a.size(); ++k) largest = std::max(largest, std::fabs(a[k] - b[k]));
    return largest;
}

// Position of R(i, j) in a triangle packed by rows; of S(j, i) in a trapezoid packed by columns.
std::ptrdiff_t packed(std::ptrdiff_t length, std::ptrdiff_t i, std::ptrdiff_t j)
{
    return i * length - i * (i - 1) / 2 + j - i;
}

}  // namespace

TEST(HybridKernels, FactorsMultiplyToTheJacobian)
{
    // The stride is larger than n, so code that confuses the two reads the wrong elements.
    constexpr Integer n = 20, stride = 23;
    Vector a = random_vector(n * stride);
    // A column of zeros makes the matrix singular; the factors must still multiply to it.
    for (Integer i = 0; i < n; ++i) a[i * stride + 5] = 0.0;
    Vector q = a, diagonal(n), norms(n), scratch(n);
    c05ncx(n, q.data(), stride, diagonal.data(), norms.data());
    // c05ncx leaves R above the diagonal of q and its diagonal apart. c05ncw then overwrites q
    // with the orthogonal factor, so R has to be copied in between.
    const Vector upper = q;
    c05ncw(n, q.data(), stride, scratch.data());

    EXPECT_EQ(norms[5], 0.0);
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j) {
            double product = 0.0, orthogonal = 0.0;
            for (Integer k = 0; k <= j; ++k)
                product += q[i * stride + k] * (k == j ? diagonal[j] : upper[k * stride + j]);
            for (Integer k = 0; k < n; ++k) orthogonal += q[i * stride + k] * q[j * stride + k];
            EXPECT_NEAR(product, a[i * stride + j], 1e-14 * n);
            EXPECT_NEAR(orthogonal, i == j, 1e-14 * n);
        }
}

TEST(HybridKernels, ARankOneUpdateStaysTriangular)
{
    for (const Integer n : {1, 2, 45})
        for (const Integer m : {n, n + 11}) {
            SCOPED_TRACE(testing::Message() << m << " by " << n);
            // The position just past the last column is also the number of elements: for 13 by 2
            // it is 26 - 1 = 25, columns of 13 and 12.
            const Vector s = random_vector(packed(m, n, n)), u = random_vector(m);
            Vector v = random_vector(n), updated = s, w(m), full(m * n, 0.0), expected(m * n, 0.0);
            // A zero in v needs no rotation, a case that random numbers would hardly produce.
            if (n > 2) v[1] = 0.0;
            // The full sum of S and the product of u and v has to be formed here, because c05ncz
            // replaces v by its rotations.
            for (Integer j = 0; j < n; ++j)
                for (Integer i = 0; i < m; ++i) full[i * n + j] = u[i] * v[j] + (i < j ? 0.0 : s[packed(m, j, i)]);

            Boolean singular = TRUE;
            c05ncz(m, n, updated.data(), u.data(), v.data(), w.data(), &singular);
            EXPECT_FALSE(singular);
            // Everything above the diagonal stays 0 in expected, so the comparison also checks
            // that the rotations clear it.
            for (Integer j = 0; j < n; ++j)
                for (Integer i = j; i < m; ++i) expected[i * n + j] = updated[packed(m, j, i)];
            // The same rotations make the whole matrix triangular.
            c05ncy(m, n, full.data(), n, v.data(), w.data());
            EXPECT_LT(distance(full, expected), 1e-13);
        }
}

TEST(HybridKernels, TheDoglegStepIsAsLongAsTheRegionAllows)
{
    constexpr Integer n = 8;
    Vector r = random_vector(n * (n + 1) / 2), scale = random_vector(n), qtf = random_vector(n), newton(n), p(n), w1(n),
           w2(n);
    for (double& d : scale) d = 0.5 + std::fabs(d);
    // Moves each diagonal element away from zero, to a magnitude of at least 2, so that the
    // triangular system can be solved accurately.
    for (Integer i = 0; i < n; ++i) r[packed(n, i, i)] += std::copysign(2.0, r[packed(n, i, i)]);
    const auto residual = [&](const Vector& x) {
        double sum = 0.0;
        for (Integer i = 0; i < n; ++i) {
            double element = -qtf[i];
            for (Integer j = i; j < n; ++j) element += r[packed(n, i, j)] * x[j];
            sum += element * element;
        }
        return std::sqrt(sum);
    };
    const auto length = [&](const Vector& x) {
        double sum = 0.0;
        for (Integer j = 0; j < n; ++j) sum += scale[j] * x[j] * scale[j] * x[j];
        return std::sqrt(sum);
    };

    // The region is so large that the full Newton step fits, which solves the system.
    c05ncu(n, r.data(), scale.data(), qtf.data(), 1e10, newton.data(), w1.data(), w2.data());
    EXPECT_LT(residual(newton), 1e-14);
    double last = residual(Vector(n, 0.0));
    // Each radius is shorter than the Newton step, so the step must end on the boundary. As the
    // region grows, the residual must fall, starting from that of no step at all.
    for (const double share : {0.01, 0.1, 0.3, 0.6, 0.9, 0.999}) {
        SCOPED_TRACE(share);
        const double radius = share * length(newton);
        c05ncu(n, r.data(), scale.data(), qtf.data(), radius, p.data(), w1.data(), w2.data());
        EXPECT_NEAR(length(p) / radius, 1.0, 1e-12);
        EXPECT_LT(residual(p), last);
        last = residual(p);
    }

    // With a zero on the diagonal there is no Newton step to divide out. The step must still have
    // the allowed length, and the matrix must come back with its zero.
    r[packed(n, 3, 3)] = 0.0;
    c05ncu(n, r.data(), scale.data(), qtf.data(), 1.0, p.data(), w1.data(), w2.data());
    EXPECT_NEAR(length(p), 1.0, 1e-12);
    EXPECT_EQ(r[packed(n, 3, 3)], 0.0);
}

TEST(HybridKernels, LengthsStayInRange)
{
    // The squares of the outermost units underflow or overflow, although the lengths themselves,
    // such as 5e300, can be represented.
    for (const double unit : {1e-300, 1e-20, 1.0, 1e19, 1e300}) {
        const double x[] = {3.0 * unit, 0.0, -4.0 * unit}, mixed[] = {3.0 * unit, 1e-30 * unit};
        EXPECT_NEAR(c05nct(3, x) / unit, 5.0, 1e-14);
        EXPECT_NEAR(c05nct(2, mixed) / unit, 3.0, 1e-14);
    }
    EXPECT_EQ(c05nct(0, nullptr), 0.0);
}
