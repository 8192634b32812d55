// The tools for full, band and envelope matrices against plain algebra on full ones.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "support/matrices.hpp"
#include "xel/internal/y90.h"

namespace {

using namespace xel::test;

// Binds each operation to its real or complex routine, so that one typed test can serve both
// element types.
template <class T>
struct Tools;
template <>
struct Tools<double> {
    static constexpr auto copy = y90shc, multiply = y90sjc, multiply_triangles = y90snc;
    static constexpr auto symmetrise = y90skc, round = y90sgc;
};
template <>
struct Tools<Complex> {
    static constexpr auto copy = y90dhc, multiply = y90djc, multiply_triangles = y90dnc;
    static constexpr auto symmetrise = y90dkc, round = y90dgc;
};

template <class T>
class FullMatrixTools : public testing::Test {
};
using Numbers = testing::Types<double, Complex>;
TYPED_TEST_SUITE(FullMatrixTools, Numbers);

// Applies the operation named by op. For 'T' the adjoint is conjugated again element by element,
// which leaves the plain transpose; 'C' keeps the adjoint.
template <class T>
Matrix<T> turned(char op, const Matrix<T>& a)
{
    Matrix<T> b = adjoint(a);
    if (op == 'T')
        for (T& x : b.elements) x = adjoint(x);
    return op == 'N' ? a : b;
}

TYPED_TEST(FullMatrixTools, CopyAndMultiplyWithEachTransposition)
{
    using T = TypeParam;
    // The sizes all differ, so a mixed-up dimension or stride changes the result, and the stride
    // exceeds each of them, so the rows have padding.
    const Integer m = 3, n = 4, k = 5, stride = 6;
    const T alpha = number<T>(1.5, 0.5), beta = number<T>(-0.5, 2.0);
    for (const char op_a : {'N', 'T', 'C'})
        for (const char op_b : {'N', 'T', 'C'}) {
            const Matrix<T> a = random_matrix<T>(m, k, 1), b = random_matrix<T>(k, n, 2), c = random_matrix<T>(m, n, 3);
            // Each operand is turned beforehand and the routine turns it back, since each
            // operation undoes itself. The product is therefore a * b in all nine combinations;
            // with 'T', for example, the 3 by 5 matrix a is handed over as 5 by 3.
            const Matrix<T> inverse_a = turned(op_a, a), inverse_b = turned(op_b, b);
            Matrix<T> result = block(c, stride, stride), given_a(stride, stride), given_b(stride, stride);
            Tools<T>::copy(op_a, m, k, a.elements.data(), k, given_a.data(), stride);
            Tools<T>::copy(op_b, k, n, b.elements.data(), n, given_b.data(), stride);
            // The copies are not compared for a real matrix when either letter is 'C'.
            if (std::is_same_v<T, Complex> || (op_a != 'C' && op_b != 'C')) {
                EXPECT_EQ(difference(block(given_a, inverse_a.rows, inverse_a.columns), inverse_a), 0.0);
                EXPECT_EQ(difference(block(given_b, inverse_b.rows, inverse_b.columns), inverse_b), 0.0);
            }
            // Refilled from the independently turned matrices, so the multiplication is tested
            // whatever the copy routine produced.
            given_a = block(inverse_a, stride, stride);
            given_b = block(inverse_b, stride, stride);
            Tools<T>::multiply(op_a, op_b, m, n, k, alpha, given_a.data(), stride, given_b.data(), stride, beta,
                               result.data(), stride);
            Matrix<T> expected = a * b;
            for (std::size_t i = 0; i < expected.elements.size(); ++i)
                expected.elements[i] = alpha * expected.elements[i] + beta * c.elements[i];
            EXPECT_LT(difference(block(result, m, n), expected), 10.0) << op_a << op_b;
        }
}

TYPED_TEST(FullMatrixTools, MultiplyTriangles)
{
    using T = TypeParam;
    const Integer n = 5;
    const Matrix<T> a = random_matrix<T>(n, n, 1), b = random_matrix<T>(n, n, 2);
    // The lower triangle is the adjoint of the upper triangle of the adjoint, so one helper serves
    // for both.
    const auto triangle = [](char uplo, const Matrix<T>& x) {
        return uplo == 'U' ? upper_part(x) : adjoint(upper_part(adjoint(x)));
    };
    for (const char kind_a : {'L', 'U'})
        for (const char kind_b : {'L', 'U'}) {
            Matrix<T> c(n, n);
            c.elements.assign(c.elements.size(), number<T>(NAN));  // a beta of zero clears it
            Tools<T>::multiply_triangles(kind_a, kind_b, n, n, n, number<T>(1.0), a.elements.data(), n,
                                         b.elements.data(), n, T{}, c.data(), n);
            EXPECT_LT(difference(c, triangle(kind_a, a) * triangle(kind_b, b)), 10.0) << kind_a << kind_b;
        }
}

TYPED_TEST(FullMatrixTools, CompleteASymmetricMatrixFromEitherTriangle)
{
    using T = TypeParam;
    const Integer n = 4;
    const Matrix<T> whole = symmetrised(random_matrix<T>(n, n));
    // For 'U' and 'L' the opposite triangle is spoiled with 99 and must be rebuilt. 'X' names no
    // triangle, so nothing is spoiled and the matrix has to come back as it was.
    for (const char uplo : {'U', 'L', 'X'}) {
        Matrix<T> a = whole;
        for (Integer i = 0; i < n; ++i)
            for (Integer j = 0; j < n; ++j)
                if (uplo != 'X' && (uplo == 'U' ? j < i : j > i)) a(i, j) = number<T>(99.0, 99.0);
        Tools<T>::symmetrise(uplo, a.data(), n, n);
        EXPECT_EQ(difference(a, whole), 0.0) << uplo;
    }
}

TYPED_TEST(FullMatrixTools, RoundByRowsColumnsOrTheWhole)
{
    using T = TypeParam;
    // With 50 digits dropped, the largest element of each group keeps three.
    const struct {
        char scope;
        double expected[4];
    } cases[] = {{'A', {8.0, 0.0, 2.0, -1.0}}, {'R', {8.0, 0.0, 1.5, -1.25}}, {'C', {8.0, 0.25, 2.0, -1.25}}};
    for (const auto& c : cases) {
        Matrix<T> a(2, 2);
        const double given[] = {7.9, 0.36, 1.6, -1.3};
        for (int i = 0; i < 4; ++i) a.elements[i] = number<T>(given[i]);
        Tools<T>::round(c.scope, 50, a.data(), 2, 2, 2);
        for (int i = 0; i < 4; ++i) EXPECT_EQ(real(a.elements[i]), c.expected[i]) << c.scope << i;
    }
}

TEST(ScaledProducts, StayInRange)
{
    // The value is split into x * 2^exponent with the exponent a multiple of 4 and the size of x
    // from 1/16 up to but not including 1: 100 = 0.390625 * 2^8 and 0.001 = 0.256 * 2^-8. Exactly
    // -1 moves down to -0.0625 with exponent 4, and zero keeps exponent 0.
    const struct {
        double x, expected;
        Integer exponent;
    } cases[] = {{100.0, 0.390625, 8}, {0.001, 0.256, -8}, {0.0, 0.0, 0}, {-1.0, -0.0625, 4}};
    for (const auto& c : cases) {
        double x = c.x;
        // The number sits in the imaginary part alone, so a scaling that looked only at the real
        // part would fail.
        Complex z{0.0, c.x};
        Integer e = 0, f = 0;
        y90smc(&x, &e, 4);
        y90dmc(&z, &f, 4);
        EXPECT_EQ(x, c.expected);
        EXPECT_EQ(e, c.exponent);
        EXPECT_EQ(z.im, c.expected);
        EXPECT_EQ(f, c.exponent);
    }
}

TEST(ProductsOfTests, EndTheProgramForAnIllegalArgument)
{
    const double a[9] = {};
    double c[9];
    // The eighth argument is the stride of the first factor, 1, which is less than its 2 columns.
    // Each call runs in a child process, so the exit does not end the test program.
    EXPECT_EXIT(y90sjc('N', 'N', 3, 3, 2, 1.0, a, 1, a, 3, 0.0, c, 3), testing::ExitedWithCode(1),
                "Y90SJC.*parameter number 8");
    // Arguments 1, 3 and 8 are all wrong here, and the first is the one reported. The blank after
    // the 1 keeps numbers such as 10 from matching.
    EXPECT_EXIT(y90sjc('X', 'N', -3, 3, 2, 1.0, a, 1, a, 3, 0.0, c, 3), testing::ExitedWithCode(1),
                "parameter number 1 ");
}

// ---- Bands ----

struct BandCase {
    // The tests use 'G' for a general band, 'L' and 'U' for triangles, and 'S' and 'Y' for
    // symmetric matrices stored by their lower or upper side.
    char kind;
    Integer m, n, kl, ku;
};

// The full matrix, and its stored part by diagonals.
struct BandMatrix {
    BandCase c;
    // The widths really stored: the side that a triangular or symmetric kind does not store counts
    // as 0, whatever the case says. Members are initialised in the order of declaration, and the
    // size of stored is computed from these three, so they must stay ahead of it.
    Integer kl, ku, stride;
    Matrix<double> full;
    // Element (i, j) is at row ku + i - j and column j. With ku = 1 and a stride of 8, element (2,
    // 0) is at 3 * 8 + 0 = 24. Places that belong to no element, including the extra last column,
    // keep the 77.
    std::vector<double> stored;

    explicit BandMatrix(const BandCase& c)
        : c(c),
          kl(c.kind == 'U' || c.kind == 'Y' ? 0 : c.kl),
          ku(c.kind == 'L' || c.kind == 'S' ? 0 : c.ku),
          stride(c.n + 1),
          full(random_matrix<double>(c.m, c.n)),
          stored(std::size_t(kl + ku + 1) * stride, 77.0)
    {
        const bool symmetric = c.kind == 'S' || c.kind == 'Y';
        for (Integer i = 0; i < c.m; ++i)
            for (Integer j = 0; j < c.n; ++j) {
                if (i - j <= kl && j - i <= ku) stored[(ku + i - j) * stride + j] = full(i, j);
                else if (!symmetric) full(i, j) = 0.0;
            }
        // Fills the side that is not stored from its mirror image and clears what lies outside the
        // band. With kl = 2 and ku = 0, element (0, 2) takes the value of (2, 0), while (0, 3)
        // becomes 0. The sources are stored elements, which this loop does not overwrite.
        if (symmetric)
            for (Integer i = 0; i < c.m; ++i)
                for (Integer j = 0; j < c.n; ++j)
                    if (!(i - j <= kl && j - i <= ku)) full(i, j) = j - i <= kl && i - j <= ku ? full(j, i) : 0.0;
    }
};

TEST(BandTools, AgreeWithTheFullMatrix)
{
    // A width of 9 marks the side that the kind ignores; it exceeds the order, so using it by
    // mistake would show. The general cases cover more columns than rows, more rows than columns,
    // and a single element.
    for (const BandCase& c : {BandCase{'G', 5, 7, 2, 1},
                              {'G', 7, 4, 1, 3},
                              {'L', 5, 5, 2, 9},
                              {'U', 5, 5, 9, 2},
                              {'S', 6, 6, 2, 9},
                              {'Y', 6, 6, 9, 3},
                              {'G', 1, 1, 0, 0}}) {
        SCOPED_TRACE(c.kind);
        BandMatrix a(c);
        const Integer width = a.kl + a.ku + 1, p = 3;
        std::vector<double> by_rows(std::size_t(c.m) * width), back(a.stored.size(), 77.0);
        // Converts from diagonals to rows and back again, so the second call has to undo the
        // first.
        y90sbc('D', c.kind, c.m, c.n, c.kl, c.ku, a.stored.data(), a.stride, by_rows.data(), width);
        y90sbc('R', c.kind, c.m, c.n, c.kl, c.ku, by_rows.data(), width, back.data(), a.stride);
        for (Integer r = 0; r < width; ++r)
            for (Integer j = 0; j < c.n; ++j) {
                // A 77 marks a place outside the matrix, which comes back as 0 from the round
                // trip. The padding column is not compared.
                const double x = a.stored[r * a.stride + j];
                EXPECT_EQ(back[r * a.stride + j], x == 77.0 ? 0.0 : x);
            }

        const Matrix<double> b = random_matrix<double>(c.n, p, 5);
        Matrix<double> product(c.m, p);
        y90scc(c.kind, c.m, c.n, p, c.kl, c.ku, by_rows.data(), width, b.elements.data(), p, product.data(), p);
        // The full matrix already has its zeros and mirrored elements, so the plain product is the
        // reference for each kind.
        EXPECT_LT(difference(product, a.full * b), 10.0);

        double largest = 0.0, largest_sum = 0.0;
        for (Integer j = 0; j < c.n; ++j) {
            double sum = 0.0;
            for (Integer i = 0; i < c.m; ++i) {
                sum += std::fabs(a.full(i, j));
                largest = std::max(largest, std::fabs(a.full(i, j)));
            }
            largest_sum = std::max(largest_sum, sum);
        }
        const auto norm = [&](char which) {
            return y90sdc(which, c.kind, c.m, c.n, c.kl, c.ku, by_rows.data(), width);
        };
        // The largest element is picked without arithmetic and must agree exactly. The sums may be
        // added in another order, so they get a relative tolerance.
        EXPECT_EQ(norm('M'), largest);
        EXPECT_NEAR(norm('1'), largest_sum, 1e-14 * largest_sum);
        EXPECT_NEAR(norm('F'), frobenius_norm(a.full), 1e-14 * norm('F'));
    }
}

TEST(BandTools, MultiplyTriangularFactors)
{
    // A lower factor with 2 subdiagonals times an upper one with 1 superdiagonal is a band with
    // both, so its rows hold 2 + 1 + 1 = 4 elements against 3 and 2 in the factors.
    const Integer n = 6, kl = 2, ku = 1;
    const BandMatrix lower({'L', n, n, kl, 0}), upper({'U', n, n, 0, ku});
    std::vector<double> lo(n * (kl + 1)), up(n * (ku + 1)), c(n * (kl + ku + 1)), columns(c.size());
    y90sbc('D', 'L', n, n, kl, 0, lower.stored.data(), lower.stride, lo.data(), kl + 1);
    y90sbc('D', 'U', n, n, 0, ku, upper.stored.data(), upper.stride, up.data(), ku + 1);
    y90sec(n, 0, n, kl, ku, lo.data(), kl + 1, up.data(), ku + 1, c.data(), kl + ku + 1);
    // Rearranges the product from rows to columns, so the comparison below covers both routines at
    // once.
    y90sfc(n, n, kl, ku, c.data(), kl + ku + 1, columns.data(), kl + ku + 1);
    const Matrix<double> expected = lower.full * upper.full;
    // Only places inside the band are compared. Column j starts at 4 * j with its diagonal element
    // ku places further on, so element (2, 1) is at 4 + 1 + 1 = 6.
    for (Integer i = 0; i < n; ++i)
        for (Integer j = std::max(0, i - kl); j <= std::min(n - 1, i + ku); ++j)
            EXPECT_NEAR(columns[j * (kl + ku + 1) + ku + i - j], expected(i, j), 1e-14);
}

// ---- Envelopes ----

TEST(EnvelopeTools, AgreeWithTheFullMatrix)
{
    // The starts count from one, and the final 11 is one past the tenth element, so the length of
    // each row is the difference of two neighbours.
    const Integer n = 5, columns = 2, start[] = {1, 2, 4, 5, 9, 11};  // rows of 1, 2, 1, 4 and 2 elements
    const std::vector<double> elements = random_matrix<double>(1, 10, 3).elements, d = {1, -2, 3, 0.5, 4};
    Matrix<double> lower(n, n), diagonal(n, n), whole(n, n);
    for (Integer i = 0; i < n; ++i) {
        diagonal(i, i) = d[i];
        for (Integer k = start[i]; k < start[i + 1]; ++k) {
            // Each row ends at its diagonal, so the column is counted back from there. Row 3 holds
            // elements 5 to 8: k = 5 gives 3 - (9 - 1 - 5) = 0 and k = 8 gives 3.
            const Integer j = i - (start[i + 1] - 1 - k);
            lower(i, j) = whole(i, j) = whole(j, i) = elements[k - 1];
        }
    }
    const Matrix<double> transposed = adjoint(lower), unit = unit_matrix<double>(n);
    const Matrix<double> b = random_matrix<double>(n, columns, 4);
    // Listed in the order of the job numbers, so job 1 is L D L^T and job 7 treats the elements as
    // the lower half of a symmetric matrix. From job 4 on, the expected result does not depend on
    // d.
    const Matrix<double> products[] = {lower * diagonal * transposed,
                                       lower * diagonal,
                                       diagonal * transposed,
                                       lower * transposed,
                                       lower * unit,
                                       transposed,
                                       whole};
    for (Integer job = 1; job <= 7; ++job) {
        Matrix<double> c(n, columns), w(n, columns);
        y90spc(job, n, columns, start, elements.data(), d.data(), b.elements.data(), columns, c.data(), columns,
               w.data(), columns);
        EXPECT_LT(difference(c, products[job - 1] * b), 10.0) << job;
    }

    std::vector<double> product(elements.size()), work(n);
    // The product L D L^T is returned in the same envelope as L, so it is compared only at the
    // stored places, through the same column rule as above.
    y90sqc(n, start, elements.data(), d.data(), product.data());
    for (Integer i = 0; i < n; ++i)
        for (Integer k = start[i]; k < start[i + 1]; ++k)
            EXPECT_NEAR(product[k - 1], products[0](i, i - (start[i + 1] - 1 - k)), 1e-13);

    // The matrix is symmetric, so the largest row sum is also the largest column sum and can stand
    // for the one-norm.
    double largest_sum = 0.0;
    for (Integer i = 0; i < n; ++i) {
        double sum = 0.0;
        for (Integer j = 0; j < n; ++j) sum += std::fabs(whole(i, j));
        largest_sum = std::max(largest_sum, sum);
    }
    EXPECT_NEAR(y90src('1', n, start, elements.data(), work.data()), largest_sum, 1e-14);
    EXPECT_NEAR(y90src('f', n, start, elements.data(), work.data()), frobenius_norm(whole), 1e-14);
}

}  // namespace
