// Random matrices have the singular values, eigenvalues and determinants that were asked for.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "testsupport/spectra.hpp"
#include "xel/internal/y90.h"

namespace {

using namespace xel::test;

// Checks the generators for real and complex matrices with one set of tests. Generators maps a
// number type to its four routines, and the fixture's build calls the matrix routine and keeps the
// values, the determinant and the seed it leaves behind. The tests compare spectra, determinants
// and statistics of the results with what was requested. Since the seed moves on with every draw,
// a test that wants the same matrix twice has to reset it in between.
template <class T>
struct Generators;
template <>
struct Generators<double> {
    static constexpr auto values = y90rgc, matrix = y90rcc, triangle = y90rfc, turn = y90rdc;
    // Interchanges are numbered from 1 in the real routines and from 0 in the complex ones.
    static constexpr Integer first_index = 1;
};
template <>
struct Generators<Complex> {
    static constexpr auto values = y90cgc, matrix = y90ccc, triangle = y90cfc, turn = y90cdc;
    static constexpr Integer first_index = 0;
};

template <class T>
class RandomMatrices : public testing::Test {
protected:
    // Of a type of y90rcc or y90ccc, with values that fall from 2 to 2/cond.
    Matrix<T> build(Integer type, Integer m, Integer n, double cond, const std::vector<Integer>& swaps = {})
    {
        // The two square work arrays must have room for the longer side.
        const Integer side = std::max(m, n);
        Matrix<T> a(m, n), b(side, side), c(side, side);
        // Filled beforehand, so that an element the generator fails to set spoils the result.
        a.elements.assign(a.elements.size(), number<T>(55.0));
        d.resize(n);
        std::vector<T> v(side), phases(side);
        const T range[2] = {};
        // One letter serves rows and columns alike, and so does the list of interchanges. Without
        // a list the N tells the generator to leave the order alone.
        const char interchange = swaps.empty() ? 'N' : 'p';
        Generators<T>::matrix(type, 2, m, n, a.data(), n, d.data(), range, cond, number<T>(2.0), &det, &exponent, 1,
                              seed, interchange, interchange, swaps.data(), swaps.data(), b.data(), side, c.data(),
                              side, v.data(), nullptr, phases.data());
        return a;
    }

    // GoogleTest makes a new fixture for each test, so every test starts from these seeds.
    Integer seed[4] = {1, 2, 3, 5};
    std::vector<T> d;
    T det{};
    Integer exponent = 0;
};
using Numbers = testing::Types<double, Complex>;
TYPED_TEST_SUITE(RandomMatrices, Numbers);

TYPED_TEST(RandomMatrices, HaveTheirSingularValues)
{
    const Integer sizes[][2] = {{6, 6}, {7, 4}, {1, 1}, {1, 5}};
    for (const auto& [m, n] : sizes) {
        const auto a = this->build(2, m, n, 1000.0);
        auto expected = this->d;
        // There are n values but only min(m, n) singular values, so for 1 by 5 just the first
        // counts.
        expected.resize(std::min(m, n));
        expect_near(singular_values(a), sorted_sizes(expected), 1e-14);
    }
    const auto a = this->build(2, 3, 3, 100.0);
    // The values fall as 2, 0.2 and 0.02, with the product 0.008. Only the size is compared, as
    // the random factors may change the sign or phase.
    EXPECT_NEAR(size(this->det) * std::ldexp(1.0, this->exponent), 8e-3, 1e-16);
}

TYPED_TEST(RandomMatrices, AreSymmetricWithTheirEigenvalues)
{
    const auto a = this->build(3, 6, 6, 50.0);
    expect_near(eigenvalues(a), sorted_sizes(this->d), 1e-14);
    // Exactly equal, not just up to rounding.
    EXPECT_EQ(difference(a, adjoint(a)), 0.0);
}

TYPED_TEST(RandomMatrices, AreOrthogonalAndUniformlyDistributed)
{
    EXPECT_LT(lack_of_orthogonality(this->build(1, 7, 4, 1.0)), 10.0);
    // Each element of a uniformly distributed orthogonal matrix of order n has mean 0 and mean square 1/n.
    constexpr Integer n = 3, count = 4000;
    // The averages of 4000 draws scatter by about 0.009 for the elements and 0.005 for their
    // squares in the real case, so the limits 0.05 and 0.03 are wide.
    Matrix<double> means(n, n), squares(n, n);
    for (Integer k = 0; k < count; ++k) {
        const auto q = this->build(1, n, n, 1.0);
        for (std::size_t i = 0; i < q.elements.size(); ++i) {
            means.elements[i] += real(q.elements[i]) / count;
            squares.elements[i] += size(q.elements[i]) * size(q.elements[i]) / count;
        }
    }
    for (std::size_t i = 0; i < means.elements.size(); ++i) {
        EXPECT_NEAR(means.elements[i], 0.0, 0.05);
        EXPECT_NEAR(squares.elements[i], 1.0 / n, 0.03);
    }
}

TYPED_TEST(RandomMatrices, InterchangeRowsAndColumnsFromTheLast)
{
    using T = TypeParam;
    const Integer first = Generators<T>::first_index;
    const auto plain = this->build(2, 3, 3, 9.0);
    // Back to the first seeds, so that the next matrix differs from plain by its interchanges
    // only.
    this->seed[0] = 1, this->seed[1] = 2, this->seed[2] = 3, this->seed[3] = 5;
    // 3 with 1, then 2 with 1: the rows come in the order 2, 3, 1.
    const auto moved = this->build(2, 3, 3, 9.0, {first, first, first});
    // Counted from 0, the row now on top was row 1. The same order holds for the columns, because
    // build applies the list to both.
    const Integer order[] = {1, 2, 0};
    for (Integer i = 0; i < 3; ++i)
        for (Integer j = 0; j < 3; ++j) EXPECT_EQ(moved(i, j), plain(order[i], order[j]));
}

TYPED_TEST(RandomMatrices, PrescribeValuesByMode)
{
    using T = TypeParam;
    // With cond = 100, mode 2 falls by equal factors and mode 3 by equal steps, (2 + 0.02) / 2 =
    // 1.01 being the middle. A negative mode reverses the order, and mode 0 keeps the given 3, 4
    // and 5 and just scales them by 2.
    const struct {
        Integer mode;
        double cond, expected[3];
    } cases[] = {{2, 100.0, {2.0, 0.2, 0.02}},
                 {-2, 100.0, {0.02, 0.2, 2.0}},
                 {3, 100.0, {2.0, 1.01, 0.02}},
                 {0, 100.0, {6.0, 8.0, 10.0}}};
    for (const auto& c : cases) {
        T d[] = {number<T>(3.0), number<T>(4.0), number<T>(5.0)}, det;
        const T range[2] = {};
        Integer exponent;
        Generators<T>::values('D', c.mode, 3, d, range, c.cond, number<T>(2.0), &det, &exponent, 1, this->seed);
        for (int i = 0; i < 3; ++i) EXPECT_NEAR(real(d[i]), c.expected[i], 1e-15) << c.mode;
        const double product = c.expected[0] * c.expected[1] * c.expected[2];
        // The tolerance is relative because the products range from 0.008 to 480.
        EXPECT_NEAR(real(det) * std::ldexp(1.0, exponent), product, 1e-14 * product);
        EXPECT_EQ(this->seed[3], 5) << "draws nothing";
    }
}

TYPED_TEST(RandomMatrices, AreTriangularWithTheirRanges)
{
    using T = TypeParam;
    const Integer m = 5, n = 4;
    const T diagonal[] = {number<T>(2.0, 2.0), number<T>(4.0, 4.0)}, beside[] = {number<T>(-1.0), number<T>(1.0)};
    for (const char uplo : {'L', 'U'})
        for (const Integer type : {1, 2}) {
            Matrix<T> a(m, n);
            T det;
            Integer exponent;
            Generators<T>::triangle(type, uplo, m, n, a.data(), n, diagonal, beside, &det, &exponent, 1, this->seed);
            for (Integer i = 0; i < m; ++i)
                for (Integer j = 0; j < n; ++j) {
                    const double x = real(a(i, j));
                    // Zeros are expected in the rows below the square part and on the far side of
                    // the diagonal: above it for L, below it for U.
                    const bool empty = i >= n || (i != j && (uplo == 'L') == (j > i));
                    // The types are numbered differently: integers are type 1 for real matrices
                    // and type 2 for complex ones.
                    const bool integers = type == (std::is_same_v<T, Complex> ? 2 : 1);
                    EXPECT_TRUE(empty ? x == 0.0 : i == j ? x >= 2.0 && x <= 4.0 : std::fabs(x) <= 1.0);
                    EXPECT_TRUE(!integers || x == std::floor(x));
                }
            EXPECT_TRUE(size(det) == 0.0 && exponent == 0) << "not square";
        }
}

TEST(ComplexValues, GetRandomPhases)
{
    Integer seed[4] = {1, 2, 3, 5}, exponent;
    Complex d[3], det;
    const Complex range[2] = {};
    // With N instead of D the values get random phases, so only their sizes, 1, 0.1 and 0.01, are
    // known beforehand.
    y90cgc('N', 4, 3, d, range, 100.0, {1.0, 0.0}, &det, &exponent, 1, seed);
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(size(d[i]), std::pow(10.0, -i), 1e-15);
    EXPECT_NE(d[0].im, 0.0);
}

}  // namespace
