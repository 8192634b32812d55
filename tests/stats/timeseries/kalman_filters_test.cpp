// Square-root filters beside the covariances that they stand for, and systems in Hessenberg form.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "xel/internal/g13.h"

using namespace xel::test;

namespace {

using Real = Matrix<double>;

// Checks square-root filters by multiplying their roots out and comparing with the covariance or
// information equations, and checks the reductions to Hessenberg form that two of the filters
// build on. The helpers make triangular roots with known diagonals and put NaN where a routine has
// no business reading. Roots are fixed only up to signs, so the tests compare products such as
// root * root' rather than roots, except where one filter is run twice on the same problem.
Real sum(Real a, double factor, const Real& b)
{
    for (std::size_t i = 0; i < a.elements.size(); ++i) a.elements[i] += factor * b.elements[i];
    return a;
}
Real squared(const Real& root) { return root * adjoint(root); }

// The assertions leave this function alone, not the test that calls it, so later comparisons still
// run after a failure.
void expect_near(const Real& a, const Real& b, double tolerance, const char* what)
{
    ASSERT_EQ(a.elements.size(), b.elements.size());
    for (std::size_t i = 0; i < a.elements.size(); ++i)
        ASSERT_NEAR(a.elements[i], b.elements[i], tolerance) << what << i;
}

// Triangles with a diagonal away from 0; what stands beside them must not be read.
Real upper_root(Integer n, unsigned seed)
{
    Real a = upper_part(random_matrix<double>(n, n, seed));
    // The diagonal runs 1.5, 1.75, 2 and so on, so that no root is singular and the inverses stay
    // of moderate size.
    for (Integer i = 0; i < n; ++i) a(i, i) = 1.5 + 0.25 * i;
    return a;
}
Real lower_root(Integer n, unsigned seed) { return adjoint(upper_root(n, seed)); }
// A NaN that is read spreads through the arithmetic into the results, where the comparisons catch
// it. What counts is the exact zeros of the pattern, so with a triangle as its own pattern it is
// the other half that is spoilt.
Real with_rubbish(Real a, const Real& pattern)
{
    for (std::size_t i = 0; i < a.elements.size(); ++i)
        if (pattern.elements[i] == 0.0) a.elements[i] = std::nan("");
    return a;
}
// The inverse of an upper triangle.
Real inverse(const Real& t)
{
    Real x(t.rows, t.rows);
    // Column j solves t * x = e_j from the diagonal upwards: row i needs x(k, j) for k > i, which
    // are known by then. Rows below j aren't written.
    for (Integer j = 0; j < t.rows; ++j)
        for (Integer i = j; i >= 0; --i) {
            // The right side is 1 on the diagonal and 0 above it.
            double rest = i == j;
            for (Integer k = i + 1; k <= j; ++k) rest -= t(i, k) * x(k, j);
            x(i, j) = rest / t(i, i);
        }
    return x;
}

// There are n states, m inputs that bring noise and p observed values.
struct Sizes {
    Integer n, m, p;
};
// Besides a scalar system there are ones with more inputs and observations than states (4, 6, 5)
// and with as many observations as states (3, 2, 3).
const Sizes systems[] = {{1, 1, 1}, {5, 2, 3}, {6, 3, 1}, {4, 6, 5}, {7, 1, 2}, {3, 2, 3}};

TEST(KalmanFilters, CarryTheCovarianceOn)
{
    for (const auto [n, m, p] : systems) {
        SCOPED_TRACE(testing::Message() << n << ' ' << m << ' ' << p);
        Real a = random_matrix<double>(n, n, 1), c = random_matrix<double>(p, n, 3);
        const Real b = random_matrix<double>(n, m, 2), q = lower_root(m, 4), r = lower_root(p, 5), s = lower_root(n, 6);
        ErrorRecord fail;
        // A and C are turned into observer form before anything is derived from them, so the same
        // pair suits both filters and the turn needn't be undone. No U is asked for.
        g13ewc(n, p, Xel_LH_Observer, a.data(), n, c.data(), n, nullptr, 0, &fail);

        // P' = A P A' + B Q B' - K H K', where H = C P C' + R and K H = A P C'.
        const Real covariance = squared(s), across = a * covariance * adjoint(c);
        const Real innovation = sum(c * covariance * adjoint(c), 1.0, squared(r));
        // A null pointer for the root of Q stands for the identity, and B is then the root of the
        // noise by itself.
        for (const bool identity : {false, true})
            for (const auto filter : {g13eac, g13ebc}) {
                Real next = with_rubbish(s, s), gain(n, p), h(p, p), noise = with_rubbish(q, q);
                // g13ebc relies on the zeros of the observer form and mustn't read them. g13eac
                // takes a full C, so its zeros stay numbers.
                Real observed = filter == g13ebc ? with_rubbish(c, c) : c;
                // The spoilt copy of r is a temporary that lives until the call is over, which is
                // long enough.
                filter(n, m, p, next.data(), n, a.data(), n, b.elements.data(), m, identity ? nullptr : noise.data(), m,
                       observed.data(), n, with_rubbish(r, r).data(), p, gain.data(), p, h.data(), p, 0.0, &fail);
                ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
                // Keeps the lower triangle and clears the rest, where the NaNs may still stand;
                // without this the product below would be NaN.
                next = adjoint(upper_part(adjoint(next)));
                const Real right = sum(a * covariance * adjoint(a), 1.0, squared(identity ? b : b * q));
                // The gain is checked through K H = A P C', and the new root through P' + K H K',
                // so H needn't be inverted.
                expect_near(squared(h), innovation, 1e-11, "innovation ");
                expect_near(gain * innovation, across, 1e-10, "gain ");
                expect_near(sum(squared(next), 1.0, gain * innovation * adjoint(gain)), right, 1e-10, "covariance ");

                // Without room for the gain and H the root must come out the same. One filter
                // solves one problem twice, so signs agree and the roots themselves can be
                // compared.
                Real alone = s;
                filter(n, m, p, alone.data(), n, a.data(), n, b.elements.data(), m,
                       identity ? nullptr : q.elements.data(), m, c.data(), n, r.elements.data(), p, nullptr, 0,
                       nullptr, 0, 2.0, &fail);
                EXPECT_EQ(fail.code, XE_NOERROR);
                expect_near(alone, next, 1e-12, "without gain ");
            }
    }
}

// Two sensors of one constant, with the noise 1e-9: the covariance of what they show, in double precision, is singular.
// Together they leave the variance 1 / (1 + 2e18).
TEST(KalmanFilters, KeepWhatCovariancesLose)
{
    // Beside 1 the noise variance 1e-18 vanishes, and H rounds to a matrix of ones. The root
    // itself still holds 1e-9.
    double s = 1.0, gain[2], h[4];
    const double one = 1.0, zero = 0.0, c[] = {1.0, 1.0}, r[] = {1e-9, 0.0, 0.0, 1e-9};
    ErrorRecord fail;
    g13eac(1, 1, 2, &s, 1, &one, 1, &zero, 1, nullptr, 0, c, 1, r, 2, gain, 2, h, 2, 0.0, &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    // The root may have either sign. Its size is 1 / sqrt(1 + 2e18), near 7.07e-10, and equal
    // sensors share the gain equally.
    EXPECT_NEAR(std::fabs(s) / (1e-9 / std::sqrt(2.0)), 1.0, 1e-6);
    EXPECT_NEAR(gain[0], 0.5, 1e-6);
    EXPECT_NEAR(gain[1], 0.5, 1e-6);

    // With C = 0 and R = 0 the matrix H is 0, so no gain exists, and the message has to name the
    // root that is singular.
    const double nothing[4] = {};
    g13eac(1, 1, 2, &s, 1, &one, 1, &one, 1, nullptr, 0, nothing, 1, nothing, 2, gain, 2, h, 2, 0.0, &fail);
    EXPECT_EQ(fail.code, XE_MAT_SINGULAR);
    EXPECT_TRUE(fail.says("sqrt(H)"));
}

// Predict x - = A x - B z with P - = A P A' + B Q B', then observe y = C x + v.
TEST(KalmanFilters, CarryTheInformationOn)
{
    for (const auto [n, m, p] : systems) {
        SCOPED_TRACE(testing::Message() << n << ' ' << m << ' ' << p);
        // A is known through its inverse, an orthogonal similarity of a triangle, and stays so in controller form.
        const Real f = upper_root(n, 11), d = random_matrix<double>(n, m, 12);
        // g13exc turns a_inv into U F U' and the product A^-1 B into U D. As U is orthogonal, the
        // inverse of the turned matrix is U F^-1 U', which the code below builds, and B follows as
        // A times the product.
        Real a = inverse(f), a_inv = f, product = d, u = unit_matrix<double>(n);
        ErrorRecord fail;
        g13exc(n, m, Xel_UH_Controller, a_inv.data(), n, product.data(), m, u.data(), n, &fail);
        a = u * a * adjoint(u);
        const Real b = a * product, c = random_matrix<double>(p, n, 13), x = random_matrix<double>(n, 1, 14);
        const Real t = upper_root(n, 15), q_inv = upper_root(m, 16), r_inv = upper_root(p, 17);
        const Real y = random_matrix<double>(p, 1, 18), z = random_matrix<double>(m, 1, 19);

        // t and q_inv are roots of inverses: T' T is the information about x, so P = T^-1 T^-T,
        // and Q comes from q_inv likewise.
        const Real before = sum(a * squared(inverse(t)) * adjoint(a), 1.0, squared(b * inverse(q_inv)));
        const Real predicted = sum(a * x, -1.0, b * z);
        for (const bool plain : {false, true}) {
            // The filters take y already multiplied by the root of R^-1 but C as it is, together
            // with that root. A null root means that R is the identity.
            const Real weighted = plain ? c : r_inv * c, weighted_y = plain ? y : r_inv * y;
            const Real gained = adjoint(weighted) * weighted;
            const Real surprise = adjoint(weighted) * sum(weighted_y, -1.0, weighted * predicted);
            // Form 0 passes A^-1 and B, form 1 passes A^-1 and A^-1 B, and form 2 gives the latter
            // pair to g13edc, with NaN for the zeros of the controller form. All three must end at
            // the same state and information.
            for (int form = 0; form < 3; ++form) {
                Real root = with_rubbish(t, t), state = x, weights = with_rubbish(r_inv, r_inv);
                const double* const noise = plain ? nullptr : weights.data();
                if (form == 2) {
                    Real banded = with_rubbish(a_inv, a_inv), inputs = with_rubbish(product, product);
                    g13edc(n, m, p, root.data(), n, banded.data(), n, inputs.data(), m, noise, p, c.elements.data(), n,
                           with_rubbish(q_inv, q_inv).data(), m, state.data(), weighted_y.elements.data(),
                           z.elements.data(), 0.0, &fail);
                } else {
                    const Real& inputs = form == 0 ? b : product;
                    g13ecc(n, m, p, form == 0 ? Xel_ab_sep : Xel_ab_prod, root.data(), n, a_inv.data(), n,
                           inputs.elements.data(), m, noise, p, c.elements.data(), n, q_inv.elements.data(), m,
                           state.data(), weighted_y.elements.data(), z.elements.data(), 0.0, &fail);
                }
                ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
                const Real information = squared(adjoint(upper_part(root)));
                // The new information is the inverse of P - plus C' R^-1 C; multiplied by P - it
                // needs no inverse. With P - = 2 and a gain of 0.5 it is 1, and 1 * 2 = 1 + 0.5 *
                // 2.
                expect_near(information * before, sum(unit_matrix<double>(n), 1.0, gained * before), 1e-8,
                            "information ");
                // The state moves by x - x - = P C' R^-1 (y - C x -), tested here after
                // multiplying by the information.
                expect_near(information * sum(state, -1.0, predicted), surprise, 1e-8, "state ");
            }
        }
    }

    // A^-1 = 0 carries no information over and C = 0 adds none, so the state can't be determined.
    // The old state must then be left alone.
    double t = 1.0, x = 3.0;
    const double one = 1.0, nothing = 0.0;
    ErrorRecord fail;
    g13ecc(1, 1, 1, Xel_ab_sep, &t, 1, &nothing, 1, &one, 1, nullptr, 0, &nothing, 1, &one, 1, &x, &one, &one, 0.0,
           &fail);
    EXPECT_EQ(fail.code, XE_MAT_SINGULAR);
    EXPECT_EQ(x, 3.0);
}

// The zeros stand where they should, exactly, and U explains all that has changed.
TEST(HessenbergForms, TurnTheStates)
{
    std::vector<Sizes> sizes(std::begin(systems), std::end(systems));
    sizes.push_back({85, 3, 3});  // where reflections work on many rows and columns at once
    for (const auto [n, m, p] : sizes) {
        SCOPED_TRACE(testing::Message() << n << ' ' << m);
        // C is the transpose of B, so that one m serves for observers and controllers alike.
        const Real a = random_matrix<double>(n, n, 21), b = random_matrix<double>(n, m, 22), c = adjoint(b);
        for (const Integer form : {Xel_LH_Observer, Xel_UH_Observer, Xel_UH_Controller, Xel_LH_Controller}) {
            const bool observer = form == Xel_LH_Observer || form == Xel_UH_Observer;
            Real turned = a, other = observer ? c : b, u = unit_matrix<double>(n);
            ErrorRecord fail;
            if (observer) g13ewc(n, m, form, turned.data(), n, other.data(), n, u.data(), n, &fail);
            else g13exc(n, m, form, turned.data(), n, other.data(), m, u.data(), n, &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;

            expect_near(squared(u), unit_matrix<double>(n), 1e-13, "orthogonal ");
            expect_near(turned, u * a * adjoint(u), 1e-12, "A ");
            expect_near(other, observer ? c * adjoint(u) : u * b, 1e-12, "C or B ");
            for (Integer i = 0; i < n; ++i)
                for (Integer j = 0; j < n; ++j) {
                    const bool above = form == Xel_LH_Observer || form == Xel_LH_Controller;
                    // A keeps m diagonals beyond the main one. For n = 5 and m = 2 the lower forms
                    // have zeros in columns 3 and 4 of row 0; for m >= n there are none.
                    const bool zero = above ? j > i + m : i > j + m;
                    EXPECT_TRUE(!zero || turned(i, j) == 0.0) << form << ", A " << i << ' ' << j;
                }
            for (Integer i = 0; i < other.rows; ++i)
                for (Integer j = 0; j < other.columns; ++j) {
                    // The triangle in C or B lies at the start of the states or against their end.
                    // For n = 5 and m = 2 the upper observer form has zeros in columns 0 to 2 of
                    // row 0 and 0 to 3 of row 1.
                    const bool zero = form == Xel_LH_Observer   ? j > i
                                    : form == Xel_UH_Observer   ? j < n - m + i
                                    : form == Xel_UH_Controller ? i > j
                                                                : i < n - m + j;
                    EXPECT_TRUE(!zero || other(i, j) == 0.0) << form << ", C or B " << i << ' ' << j;
                }
        }
    }
}

TEST(TriangleCondition, IsThatOfTheInverse)
{
    const Real t = upper_root(5, 31), x = inverse(t);
    // The 1-norm, the largest sum of absolute values in a column.
    const auto norm = [](const Real& a) {
        double largest = 0;
        for (Integer j = 0; j < a.columns; ++j) {
            double sum = 0;
            for (Integer i = 0; i < a.rows; ++i) sum += std::fabs(a(i, j));
            largest = std::max(largest, sum);
        }
        return largest;
    };
    double rcond = 0;
    Integer code = -1;
    // The result is compared with the true inverse to rounding, so a mere estimate of its norm
    // wouldn't do. The NaNs show that the half not named isn't read.
    g13exy(UpperTriangular, 5, with_rubbish(t, t).data(), 5, &rcond, &code);
    EXPECT_EQ(code, 0);
    EXPECT_NEAR(rcond, 1 / (norm(t) * norm(x)), 1e-15);
    // The inverse of the transpose is the transpose of the inverse, so x serves again, though the
    // norms are now those of rows of t.
    g13exy(LowerTriangular, 5, adjoint(t).data(), 5, &rcond, &code);
    EXPECT_NEAR(rcond, 1 / (norm(adjoint(t)) * norm(adjoint(x))), 1e-15);
    // A triangle of zeros has no inverse, which gives code 1 and a reciprocal condition of 0.
    g13exy(LowerTriangular, 5, Real(5, 5).data(), 5, &rcond, &code);
    EXPECT_EQ(code, 1);
    EXPECT_EQ(rcond, 0.0);
}

}  // namespace
