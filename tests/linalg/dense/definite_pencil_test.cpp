// The eigenproblem A x = lambda B x with a symmetric positive-definite B.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "support/symmetric_problems.hpp"
#include "xel/f02.h"
#include "xel/internal/f01.h"

using namespace xel::test;

namespace {

// Nothing beneath the diagonal may matter.
Matrix<double> upper_triangle_of(Matrix<double> a)
{
    // A NaN spreads through arithmetic and fails the comparisons below, so a read from beneath the
    // diagonal shows up in the results.
    for (Integer i = 0; i < a.rows; ++i)
        for (Integer j = 0; j < i; ++j) a(i, j) = NAN;
    return a;
}

// B = I + C'C / n, so x'Bx is at least x'x: apart from rounding no eigenvalue is below 1, whatever
// C holds.
Matrix<double> definite_matrix(Integer n)
{
    auto b = unit_matrix<double>(n);
    const auto c = random_matrix<double>(n, n, 3);
    const auto product = adjoint(c) * c;
    for (std::size_t k = 0; k < b.elements.size(); ++k) b.elements[k] += product.elements[k] / n;
    return b;
}

}  // namespace

TEST(DefinitePencil, IsSolved)
{
    for (const Integer n : {1, 2, 16, 17, 60, 200}) {
        SCOPED_TRACE(n);
        const auto a = symmetrised(random_matrix<double>(n, n)), b = definite_matrix(n);
        auto given_a = upper_triangle_of(a), given_b = upper_triangle_of(b);
        Matrix<double> v(n, n);
        std::vector<double> r(n), values_only(n);
        ErrorRecord fail;

        f02aec(n, given_a.data(), n, given_b.data(), n, r.data(), v.data(), n, &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_TRUE(std::is_sorted(r.begin(), r.end()));
        // The vectors are normalised against B, so V'BV and not V'V is the unit matrix.
        EXPECT_LE(difference(adjoint(v) * (b * v), unit_matrix<double>(n)), 30.0);
        EXPECT_LE(eigenvector_error(a, v, r, b * v), 30.0);
        // The upper triangles and the diagonal of b are kept.
        for (Integer i = 0; i < n; ++i)
            for (Integer j = i; j < n; ++j) {
                EXPECT_EQ(given_b(i, j), b(i, j));
                if (j > i) {
                    EXPECT_EQ(given_a(i, j), a(i, j));
                }
            }

        // The diagonal of a need not survive the first call, so a is built anew; given_b is used
        // again, as its upper triangle has just been checked.
        given_a = upper_triangle_of(a);
        f02adc(n, given_a.data(), n, given_b.data(), n, values_only.data(), &fail);
        ASSERT_EQ(fail.code, XE_NOERROR);
        EXPECT_LE(distance(values_only, r), 30.0);
    }
}

TEST(DefinitePencil, TransformsTheColumnsThatAreNamed)
{
    // L = (2 0; 1 3)
    double a[] = {4.0, 8.0, 0.0, 13.0}, b[] = {4.0, 2.0, 0.0, 10.0}, dl[2], z[] = {1.0, 2.0, 5.0, 1.0, 3.0, 7.0};
    ErrorRecord fail;
    // B = (4 2; 2 10) = L L'. The diagonal of L goes to dl and its 1 beneath the diagonal of b,
    // while the lower triangle of a receives L^-1 A L^-T = (1 1; 1 2/3).
    f01aec(2, a, 2, b, 2, dl, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_EQ(std::vector(dl, dl + 2), (std::vector{2.0, 3.0}));
    EXPECT_EQ(std::vector(b, b + 4), (std::vector{4.0, 2.0, 1.0, 10.0}));
    EXPECT_DOUBLE_EQ(a[0], 1.0);
    EXPECT_DOUBLE_EQ(a[2], 1.0);
    EXPECT_DOUBLE_EQ(a[3], 2.0 / 3.0);

    // Of the three columns of z the range 2 to 2 names the middle one, (2, 3). Solving L'x = z
    // from the end gives 3 / 3 = 1, then (2 - 1 * 1) / 2 = 0.5; its neighbours stay.
    f01afc(2, 2, 2, b, 2, dl, z, 3);
    EXPECT_EQ(std::vector(z, z + 6), (std::vector{1.0, 0.5, 5.0, 1.0, 1.0, 7.0}));
}

TEST(DefinitePencil, RefusesIllegalArguments)
{
    // The first row has three strides that are too short and expects tda to be named, so the order
    // of the checks counts as well.
    const struct {
        const char* what;
        Integer tda, tdb, tdv;
        double pivot;
        Integer code;
        const char* says;
    } cases[] = {
        {"short rows of a", 1, 1, 1, 1.0, XE_2_INT_ARG_LT, "tda"},
        {"short rows of b", 2, 1, 1, 1.0, XE_2_INT_ARG_LT, "tdb"},
        {"short rows of v", 2, 2, 1, 1.0, XE_2_INT_ARG_LT, "tdv"},
        {"b is singular", 2, 2, 2, 0.0, XE_NOT_POS_DEF, "not positive-definite"},
        {"b holds a NaN", 2, 2, 2, NAN, XE_NOT_POS_DEF, "not positive-definite"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        double a[] = {1.0, 0.0, 0.0, 1.0}, b[] = {2.0, 0.0, 0.0, c.pivot}, r[2], v[4];
        ErrorRecord fail;
        f02aec(2, a, c.tda, b, c.tdb, r, v, c.tdv, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
        EXPECT_EQ(b[0], 2.0);
        // f02adc takes no v, so a short tdv is no fault to it. The first two rows have tdb = 1 and
        // go on.
        if (c.tdb == 2 && c.tdv == 1) continue;
        f02adc(2, a, c.tda, b, c.tdb, r, &fail);
        EXPECT_EQ(fail.code, c.code);
    }
}
