// Eigenvalues and eigenvectors of real general matrices, and the steps that lead there.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "support/schur_problems.hpp"
#include "xel/f02.h"
#include "xel/internal/f01.h"
#include "xel/internal/f02.h"

using namespace xel::test;
using xel::conjugate;
using xel::precision;

namespace {

// Column k of v belongs to r[k], and iter[k] is the count reported for it.
struct Eigensystem {
    std::vector<Complex> r;
    Matrix<Complex> v;
    std::vector<Integer> iter;
    ErrorRecord fail;

    // The 77 marks counts that were not stored, so that a 0 found later must come from the
    // function.
    explicit Eigensystem(Integer n) : r(n), v(n, n), iter(n, 77) {}
};

// Works on a copy, so the caller can measure the result against the matrix it passed.
Eigensystem solve(Matrix<double> a)
{
    const Integer n = a.rows;
    Eigensystem s(n);
    f02agc(n, a.data(), n, s.r.data(), s.v.data(), n, s.iter.data(), &s.fail);
    return s;
}

// The largest || A v - lambda v || / (|| A || || v ||), in units of n times the machine precision.
double worst_residual(const Matrix<double>& a, const Eigensystem& s)
{
    const Integer n = a.rows;
    // The matrix must not be zero, since everything below is divided by this norm.
    const double norm = frobenius_norm(a);
    double worst = 0.0;
    for (Integer k = 0; k < n; ++k) {
        Matrix<Complex> v(n, 1), r(n, 1);
        for (Integer i = 0; i < n; ++i) v(i, 0) = s.v(i, k);
        for (Integer i = 0; i < n; ++i) {
            // Dividing a(i, j) by the norm before multiplying keeps the sums in range for elements
            // such as 1e308. The eigenvalue is scaled likewise.
            for (Integer j = 0; j < n; ++j) r(i, 0) += v(j, 0) * (a(i, j) / norm);
            r(i, 0) -= Complex{s.r[k].re / norm, s.r[k].im / norm} * v(i, 0);
        }
        const double error = frobenius_norm(r) / frobenius_norm(v) / (n * precision);
        if (!(error <= worst)) worst = error;
    }
    return worst;
}

// Conjugate pairs stand side by side, and each column has unit length and a real positive element of largest modulus.
void expect_normal_form(const Eigensystem& s)
{
    const Integer n = s.v.rows;
    for (Integer k = 0; k < n; ++k) {
        double squares = 0.0, largest = 0.0;
        for (Integer i = 0; i < n; ++i) {
            squares += std::pow(size(s.v(i, k)), 2);
            largest = std::max(largest, size(s.v(i, k)));
        }
        EXPECT_NEAR(squares, 1.0, 1e-13);
        bool positive = false;
        // Several elements can share the largest modulus up to rounding, as in the eigenvectors of
        // a cyclic matrix. Any one of them may be the real positive one, hence the search and the
        // small allowance.
        for (Integer i = 0; i < n; ++i)
            positive = positive || (s.v(i, k).im == 0.0 && s.v(i, k).re >= largest * (1.0 - 1e-14));
        EXPECT_TRUE(positive) << k;

        if (s.r[k].im == 0.0) {
            for (Integer i = 0; i < n; ++i) EXPECT_EQ(s.v(i, k).im, 0.0);
        } else if (s.r[k].im > 0.0) {
            // The eigenvalue with positive imaginary part comes first. The check protects the
            // access to k + 1 in case the last one has no partner. Columns with a negative
            // imaginary part are compared from their partner's side.
            ASSERT_LT(k + 1, n);
            EXPECT_EQ(s.r[k + 1], conjugate(s.r[k]));
            for (Integer i = 0; i < n; ++i) EXPECT_EQ(s.v(i, k + 1), conjugate(s.v(i, k)));
        }
    }
}

// Lines that lie a power of 2 apart are spread out, which must not show.
TEST(NonsymmetricEigenproblem, DoesntDependOnTheDistanceOfTheRows)
{
    // With 8 bytes to an element, the rows of a lie 2048 bytes apart, a power of 2, and those of
    // apart 2072.
    constexpr Integer n = 256;
    Matrix<double> a(n, n), apart(n, n + 3);
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j) a(i, j) = apart(i, j) = std::sin(i * i + 3.0 * j);
    Eigensystem s(n), t(n);
    f02agc(n, a.data(), n, s.r.data(), s.v.data(), n, s.iter.data(), &s.fail);
    EXPECT_LT(worst_residual(apart, s), 10.0);
    // The same a has already been through f02agc. Since the results must equal those from apart
    // bit by bit, it must still hold its original elements.
    f02afc(n, a.data(), n, s.r.data(), s.iter.data(), &s.fail);
    f02afc(n, apart.data(), n + 3, t.r.data(), t.iter.data(), &t.fail);
    EXPECT_EQ(s.r, t.r);
    EXPECT_EQ(s.iter, t.iter);
    // What f02afc leaves behind in the two matrices must agree as well.
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j) ASSERT_EQ(a(i, j), apart(i, j));
}

struct KnownMatrix {
    const char* name;
    Matrix<double> a;
    std::vector<Complex> eigenvalues;
};

// Element and eigenvalue are called with indices from 1, as the formulas below are written,
// although the matrix counts from 0.
template <class Element, class Eigenvalue>
KnownMatrix known_matrix(const char* name, Integer n, Element element, Eigenvalue eigenvalue)
{
    KnownMatrix problem{name, Matrix<double>(n, n), {}};
    for (Integer i = 0; i < n; ++i) {
        for (Integer j = 0; j < n; ++j) problem.a(i, j) = element(i + 1, j + 1);
        problem.eigenvalues.push_back(eigenvalue(i + 1));
    }
    return problem;
}

std::vector<KnownMatrix> known_matrices()
{
    constexpr Integer n = 40;
    // The cyclic matrix sends column j to row j + 1 and the last to row 1. Its n-th power is the
    // unit matrix, so its eigenvalues are the n-th roots of 1: k = 10 of 40 gives i.
    const auto turn = [](double k) { return Complex{std::cos(2 * M_PI * k / n), std::sin(2 * M_PI * k / n)}; };
    const auto wave = [](Integer k) { return 2 * std::cos(M_PI * k / (n + 1)); };
    return {
        known_matrix(
            "cyclic", n, [](Integer i, Integer j) { return j % n + 1 == i ? 1.0 : 0.0; }, turn),
        known_matrix(
            "Kac", n, [](Integer i, Integer j) { return j == i + 1 ? i
                                                      : i == j + 1 ? n - j
                                                                   : 0.0; },
            [](Integer k) {
                // For n = 40 these run from -39 to 39 in steps of 2.
                return Complex{2.0 * k - n - 1, 0.0};
            }),
        // Only balancing shows how well-conditioned it is.
        known_matrix(
            "minima", n, [](Integer i, Integer j) { return std::ldexp(std::min(i, j), 15 * (7 * i % 5 - 7 * j % 5)); },
            [](Integer k) {
                // The power of 2 is one for row i divided by one for column j, a similarity that
                // leaves the eigenvalues of min(i, j) as they are. For i = 1 and j = 2 the
                // remainders are 2 and 4, and the factor is 2^-30.
                return Complex{0.25 / std::pow(std::sin(M_PI * (2 * k - 1) / (4 * n + 2)), 2), 0.0};
            }),
        known_matrix(
            "skew", n, [](Integer i, Integer j) { return j == i + 1 ? 1.0
                                                       : i == j + 1 ? -1.0
                                                                    : 0.0; },
            [=](Integer k) {
                // Values for k and n + 1 - k differ only in sign, so they form conjugate pairs on
                // the imaginary axis.
                return Complex{0.0, wave(k)};
            }),
    };
}

}  // namespace

TEST(NonsymmetricEigenproblem, FindsEigenpairsOfAllKindsOfMatrices)
{
    for (const Kind kind : all_kinds)
        for (const Integer n : {1, 2, 3, 4, 17, 70, 200}) {
            SCOPED_TRACE("kind " + std::to_string(int(kind)) + ", n = " + std::to_string(n));
            const auto a = test_matrix<double>(kind, n, n);
            const Eigensystem s = solve(a);
            ASSERT_EQ(s.fail.code, XE_NOERROR);
            EXPECT_LE(worst_residual(a, s), 30.0);
            expect_normal_form(s);
        }
}

TEST(NonsymmetricEigenproblem, BalancesOnlyWhereEigenvectorsStandIt)
{
    constexpr Integer n = 60;
    const auto random = random_matrix<double>(n, n);
    Matrix<double> rising(n, n), frank(n, n);
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j) {
            // The rows grow from 1 to about 10^15.7, which scaling can even out.
            rising(i, j) = random(i, j) * std::pow(10.0, 16.0 * i / n);
            // This one has zeros below the first subdiagonal and whole numbers from 1 to n
            // elsewhere.
            frank(i, j) = j < i - 1 ? 0.0 : n - std::max(i, j);
        }
    // Both residuals are taken with the matrix as given, so a scaling that spoils the eigenvectors
    // would show here.
    EXPECT_LE(worst_residual(rising, solve(rising)), 30.0);
    EXPECT_LE(worst_residual(frank, solve(frank)), 30.0);
}

TEST(NonsymmetricEigenproblem, FindsKnownEigenvaluesInEveryForm)
{
    for (const KnownMatrix& problem : known_matrices()) {
        SCOPED_TRACE(problem.name);
        const Integer n = problem.a.rows;
        double radius = 0.0;
        for (const Complex w : problem.eigenvalues) radius = std::max(radius, size(w));
        // The error allowed is relative to the largest eigenvalue, not to each one: small
        // eigenvalues may be less accurate.
        const double tolerance = 50.0 * n * precision * radius;
        EXPECT_LE(eigenvalue_distance(solve(problem.a).r, problem.eigenvalues), tolerance);

        std::vector<Complex> r(n);
        std::vector<Integer> iter(n);
        ErrorRecord fail;
        auto by_rows = stored(Order::by_rows, problem.a), by_columns = stored(Order::by_columns, problem.a);
        f02afc(n, by_rows.data(), by_rows.stride(), r.data(), iter.data(), &fail);
        EXPECT_EQ(fail.code, XE_NOERROR);
        EXPECT_LE(eigenvalue_distance(r, problem.eigenvalues), tolerance);

        std::vector<double> re(n), im(n);
        // Starting from 1 shows that the 0 expected below was stored by the call.
        Integer ifail = 1;
        f02aff_f(by_columns.data(), by_columns.stride(), n, re.data(), im.data(), iter.data(), &ifail);
        EXPECT_EQ(ifail, 0);
        for (Integer k = 0; k < n; ++k) r[k] = {re[k], im[k]};
        EXPECT_LE(eigenvalue_distance(r, problem.eigenvalues), tolerance);
    }
}

TEST(NonsymmetricEigenproblem, KeepsTheOrderInWhichEigenvaluesAreFound)
{
    // Of order 2 both come at once: the first one is on the side of the first diagonal element.
    for (const bool transposed : {false, true}) {
        Matrix<double> a(2, 2);
        a.elements = transposed ? std::vector<double>{4, 3, 2, 1} : std::vector<double>{1, 2, 3, 4};
        const Eigensystem s = solve(a);
        // The trace is 5 and the determinant -2, so the eigenvalues are (5 - 5.745) / 2 = -0.372
        // and 5.372. With 1 as first diagonal element the smaller one must come first, with 4 the
        // larger.
        const double root = std::sqrt(33.0) * (transposed ? 1 : -1);
        EXPECT_NEAR(s.r[0].re, 0.5 * (5 + root), 1e-14);
        EXPECT_NEAR(s.r[1].re, 0.5 * (5 - root), 1e-14);
        EXPECT_LE(worst_residual(a, s), 30.0);
        EXPECT_EQ(s.iter, (std::vector<Integer>{0, 0}));
    }

    // A triangular matrix needs no iterations. Its eigenvectors grow beyond the range unless they are scaled.
    constexpr Integer n = 50;
    Matrix<double> a(n, n);
    for (Integer i = 0; i < n; ++i) {
        // Going up from its diagonal element, an eigenvector is divided by a difference of
        // eigenvalues at each row. For the last one this makes 1e392 / 49!, or about 1e329, more
        // than a double can hold.
        a(i, i) = 1.0 + i * 1e-8;
        if (i > 0) a(i - 1, i) = 1.0;
    }
    const Eigensystem s = solve(a);
    // Exact equality, in the order of the diagonal: neither rounding nor sorting may touch these
    // values.
    for (Integer k = 0; k < n; ++k) EXPECT_EQ(s.r[k], (Complex{a(k, k), 0.0}));
    EXPECT_EQ(s.iter, std::vector<Integer>(n, 0));
    EXPECT_LE(worst_residual(a, s), 30.0);
    expect_normal_form(s);

    const Eigensystem pairs = solve(test_matrix<double>(Kind::random, 30, 30));
    // The second count of a pair is the first with its sign changed. The index k + 1 is used only
    // where a partner with negative imaginary part should follow.
    for (Integer k = 0; k < 30; ++k) EXPECT_TRUE(pairs.r[k].im <= 0.0 || pairs.iter[k + 1] == -pairs.iter[k]) << k;
}

TEST(NonsymmetricEigenproblem, FindsAFullSetForARepeatedEigenvalue)
{
    for (const Integer n : {3, 5, 33}) {
        SCOPED_TRACE(n);
        // With 3 everywhere the eigenvalues are 3 * n once and 0 for the other n - 1. The matrix
        // is symmetric, so n independent vectors exist.
        Matrix<double> a(n, n);
        std::fill(a.elements.begin(), a.elements.end(), 3.0);
        const Eigensystem s = solve(a);
        EXPECT_LE(worst_residual(a, s), 30.0);
        // Small residuals alone would also allow the same vector several times over for the
        // eigenvalue 0.
        EXPECT_GE(independence(s.v), 1e-3);
    }
}

TEST(NonsymmetricEigenproblem, TellsSlowRatesFromRoundingErrors)
{
    // The first one turns into the second, which decays as slowly: there is one vector for both. Beside them stands a
    // fast decay, or a fast exchange.
    constexpr double fast = 1e10, slow = 1e-7;
    for (const Integer n : {3, 4}) {
        SCOPED_TRACE(n);
        Matrix<double> a(n, n);
        a(0, 0) = a(1, 1) = -slow;
        a(1, 0) = slow;
        // For n = 3 this is a single decay at rate fast; for n = 4 the block has the eigenvalues 0
        // and -2 * fast. The slow rate is 1e-17 of the fast one, below the rounding errors of the
        // whole matrix, so a bound taken from its norm would treat it as zero.
        for (Integer i = 2; i < n; ++i)
            for (Integer j = 2; j < n; ++j) a(i, j) = i == j ? -fast : fast;
        const Eigensystem s = solve(a);
        // The first two rows allow only an eigenvector without a first component. If slow were
        // dropped as negligible, that component could take any value.
        for (Integer k = 0; k < n; ++k) EXPECT_TRUE(s.r[k].re != -slow || size(s.v(0, k)) <= 1e-15) << k;
        EXPECT_EQ(std::count(s.r.begin(), s.r.end(), Complex{-slow, 0.0}), 2);
    }
}

TEST(NonsymmetricEigenproblem, EndsAndStaysInRange)
{
    const auto matrix = [](Integer n, std::vector<double> elements) {
        Matrix<double> a(n, n);
        a.elements = std::move(elements);
        return a;
    };
    // Sums and products of these elements can leave the range of a double at either end, so the
    // iteration needs scaling to finish with finite results.
    const Matrix<double> cases[] = {
        matrix(3, {0, 1e308, 1e308, 1, 0, 1, 1, 1, 0}),
        matrix(2, {1, 1e300, 1e-320, 1}),
        matrix(2, {1e308, -1e308, 1e308, 1e308}),
        matrix(3, {1e-305, 2e-305, 0, 3e-305, 0, 1e-305, 1e-305, 1e-305, 5e-305}),
        matrix(4, {1e200, 1, 1e-200, 3, 1, 1e-200, 1e100, 1, 1e-300, 1, 1, 1e300, 1, 1e-100, 1, 1}),
        matrix(4, {-1, -1e-100, 1e100, 0, 1e-50, 0, 0, 0, 0, 0, 0, 0, -1e100, 0, 0, 0}),
    };
    for (const auto& a : cases) {
        SCOPED_TRACE(a.elements[1]);
        const Eigensystem s = solve(a);
        EXPECT_EQ(s.fail.code, XE_NOERROR);
        EXPECT_LE(worst_residual(a, s), 30.0);
        expect_normal_form(s);
    }
    // Balancing keeps the tiny element.
    EXPECT_NEAR(solve(cases[1]).r[0].re - 1.0, 1e-10, 1e-13);

    // Even here the vectors must have unit length. The residual is left out because it divides by
    // the norm of the matrix.
    const Eigensystem zero = solve(Matrix<double>(3, 3));
    EXPECT_EQ(zero.r, std::vector<Complex>(3));
    expect_normal_form(zero);
}

TEST(NonsymmetricEigenproblem, ReportsWhatItCannotSolve)
{
    for (const double bad : {double(NAN), double(INFINITY)})
        for (const Integer n : {1, 2, 9}) {
            auto a = test_matrix<double>(Kind::random, n, n);
            // For n = 1 and 2 this is the last diagonal element, for n = 9 one above the diagonal.
            a(n / 2, n - 1) = bad;
            const Eigensystem s = solve(a);
            EXPECT_EQ(s.fail.code, XE_TOO_MANY_ITERATIONS);
            EXPECT_TRUE(s.fail.says(("More than " + std::to_string(30 * n) + " iterations").c_str()));
            // NAN in the results keeps them from being taken for eigenvalues by a caller who
            // ignores the code.
            EXPECT_TRUE(std::isnan(s.r[0].re));

            std::vector<Integer> iter(n);
            std::vector<double> re(n), im(n);
            Integer ifail = 1;
            f02aff_f(a.data(), n, n, re.data(), im.data(), iter.data(), &ifail);
            EXPECT_EQ(ifail, 1);
        }

    struct Case {
        Integer n, tda, tdv, code;
        const char* name;
    };
    double a[4] = {1, 2, 3, 4};
    Complex r[2], v[4];
    Integer iter[2];
    for (const Case& c : {Case{0, 2, 2, XE_INT_ARG_LT, "n"}, Case{2, 1, 2, XE_2_INT_ARG_LT, "tda"},
                          Case{2, 2, 1, XE_2_INT_ARG_LT, "tdv"}}) {
        ErrorRecord fail;
        f02agc(c.n, a, c.tda, r, v, c.tdv, iter, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.name));
        // There are no vectors in f02afc and so no tdv: for it the third case has no fault.
        if (c.tdv == 1) continue;
        f02afc(c.n, a, c.tda, r, iter, &fail);
        EXPECT_EQ(fail.code, c.code);
    }
}

// ---- The steps ----

namespace {

// A matrix of order 9 with two isolated eigenvalues at either end once its rows and columns are in order.
Matrix<double> partly_triangular_matrix()
{
    constexpr Integer n = 9, order[n] = {3, 7, 0, 5, 8, 1, 6, 2, 4};
    const auto random = random_matrix<double>(n, n);
    Matrix<double> a(n, n);
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j)
            if (i <= j || (i >= 2 && j >= 2 && i < n - 2 && j < n - 2))
                a(order[i], order[j]) = random(i, j) * std::pow(10.0, (i - j) % 4);
    return a;
}

}  // namespace

TEST(HessenbergByElimination, LeadsToTheEigenvectorsStepByStep)
{
    const auto a = partly_triangular_matrix();
    const Integer n = a.rows;
    auto balanced = a;
    std::vector<double> d(n);
    Integer low = 0, high = 0;
    f01atc(n, 2, balanced.data(), n, &low, &high, d.data());
    EXPECT_EQ(low, 3);
    EXPECT_EQ(high, n - 2);
    // The balanced matrix is D^-1 A D with a scaled permutation D.
    auto transformation = unit_matrix<double>(n);
    // Applied to the unit matrix, the back-transformation yields D itself.
    f01auc(n, low, high, n, d.data(), transformation.data(), n);
    // Comparing A D with D B avoids an inverse, and the two sides are equal bit by bit because the
    // scaling uses powers of 2.
    EXPECT_EQ((a * transformation).elements, (transformation * balanced).elements);

    auto h = balanced;
    std::vector<Integer> partner(n), iter(n);
    f01akc(n, low, high, h.data(), n, partner.data());
    Matrix<double> v(n, n);
    // The elimination leaves what it needs for v below the first subdiagonal of h, so f01apc must
    // come before anything overwrites h. For the same reason the check below takes only the upper
    // part of h.
    f01apc(n, low, high, partner.data(), h.data(), n, v.data(), n);
    EXPECT_LE(difference(balanced * v, v * upper_part(h, -1)), 30.0);

    // The column-major forms do the same, up to rounding.
    auto columns = stored(Order::by_columns, a);
    std::vector<double> d_columns(n);
    std::vector<Integer> partner_columns(n);
    Integer low_columns = 0, high_columns = 0;
    f01aty_f(n, 2, columns.data(), columns.stride(), &low_columns, &high_columns, d_columns.data());
    EXPECT_EQ(plain(columns, n, n).elements, balanced.elements);
    EXPECT_EQ(d_columns, d);
    f01akz_f(n, low_columns, high_columns, columns.data(), columns.stride(), partner_columns.data());
    EXPECT_LE(difference(plain(columns, n, n), h), 30.0);
    EXPECT_EQ(partner_columns, partner);

    // The three forms of the iteration.
    Eigensystem s(n);
    // The iteration gets a copy, because f02apc starts from h once more further down.
    auto schur = h;
    f02aqc(n, low, high, precision, schur.data(), n, v.data(), n, s.r.data(), s.iter.data(), &s.fail);
    ASSERT_EQ(s.fail.code, XE_NOERROR);
    // The vectors so far belong to the balanced matrix. This step must come before the residual is
    // taken with a.
    f01auc(n, low, high, n, d.data(), v.data(), n);
    // A pair shares two real columns, the first for the real parts and the second for the
    // imaginary ones. With a pair at 3 and 4, vector 3 is v(i, 3) + i v(i, 4) and vector 4 its
    // conjugate, read from the same columns.
    for (Integer i = 0; i < n; ++i)
        for (Integer k = 0; k < n; ++k)
            s.v(i, k) = s.r[k].im == 0.0 ? Complex{v(i, k), 0.0}
                      : s.r[k].im > 0.0  ? Complex{v(i, k), v(i, k + 1)}
                                         : Complex{v(i, k - 1), -v(i, k)};
    EXPECT_LE(worst_residual(a, s), 30.0);

    std::vector<Complex> r(n);
    ErrorRecord fail;
    f02apc(n, precision, h.data(), n, r.data(), iter.data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    // The three forms may round differently, so they are compared within a bound relative to the
    // norm and not for equal bits.
    EXPECT_LE(eigenvalue_distance(r, s.r), 1e-11 * frobenius_norm(balanced));
    std::vector<double> re(n), im(n);
    Integer ifail = 1;
    f02apz_f(n, precision, columns.data(), columns.stride(), re.data(), im.data(), iter.data(), &ifail);
    EXPECT_EQ(ifail, 0);
    for (Integer k = 0; k < n; ++k) r[k] = {re[k], im[k]};
    EXPECT_LE(eigenvalue_distance(r, s.r), 1e-11 * frobenius_norm(balanced));
}

TEST(HessenbergByElimination, ExchangesLinesOfPartOfAMatrix)
{
    for (const Order order : {Order::by_rows, Order::by_columns}) {
        auto a = random_matrix<double>(4, 4);
        auto b = stored(order, a);
        double d[4] = {};
        (order == Order::by_rows ? f01atz : f01atz_f)(3, b.data(), b.stride(), d, 3, 2, 4, 2);
        EXPECT_EQ(d[2], 2.0);
        // Columns 1 and 2 change places only in rows 0 to 2, and the rows only from column 1 on.
        // So a(3, 1), a(3, 2), a(1, 0) and a(2, 0) must stay where they are.
        for (Integer i = 0; i < 3; ++i) std::swap(a(i, 1), a(i, 2));
        for (Integer j = 1; j < 4; ++j) std::swap(a(1, j), a(2, j));
        EXPECT_EQ(plain(b, 4, 4).elements, a.elements);
    }
}
