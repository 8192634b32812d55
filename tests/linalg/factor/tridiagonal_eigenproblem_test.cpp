// Eigenvalues and eigenvectors of symmetric tridiagonal matrices: QL and QR iterations, bisection, inverse iteration.
#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <vector>

#include "support/matrices.hpp"
#include "support/refusal.hpp"
#include "support/symmetric_problems.hpp"
#include "xel/g05.h"
#include "xel/internal/f01.h"
#include "xel/internal/f04.h"
#include "xel/internal/f07.h"
#include "xel/internal/f08.h"

using namespace xel::test;

namespace {

// A symmetric matrix by its diagonal d and its off-diagonal e, which is one entry shorter; e[i]
// couples rows i and i + 1, counted from zero. times and full return new objects, so one case can
// be used at several sizes while the solvers overwrite their copies.
struct Tridiagonal {
    std::vector<double> d, e;

    Integer order() const { return static_cast<Integer>(d.size()); }
    Tridiagonal times(double size) const
    {
        Tridiagonal t = *this;
        for (double& x : t.d) x *= size;
        for (double& x : t.e) x *= size;
        return t;
    }
    Matrix<double> full() const
    {
        Matrix<double> a(order(), order());
        for (Integer i = 0; i < order(); ++i) {
            a(i, i) = d[i];
            if (i > 0) a(i, i - 1) = a(i - 1, i) = e[i - 1];
        }
        return a;
    }
};

// Builds n diagonal and n - 1 off-diagonal entries from their indices. The functions are plain
// pointers, so only lambdas without captures fit.
Tridiagonal from_functions(Integer n, double (*d)(Integer), double (*e)(Integer))
{
    Tridiagonal t;
    for (Integer i = 0; i < n; ++i) t.d.push_back(d(i));
    for (Integer i = 0; i + 1 < n; ++i) t.e.push_back(e(i));
    return t;
}

struct Case {
    const char* name;
    Tridiagonal t;
};

// Squares of entries near 1e-260 underflow and those near 1e290 overflow, so solvers have to
// scale. The largest entry in the cases is 2^59, about 5.8e17, which at 1e290 makes 5.8e307 and
// still fits.
constexpr double sizes[] = {1.0, 1e-260, 1e-160, 1e150, 1e290};

// The cases cover orders 1 to 200, graded matrices in both directions and matrices that fall
// apart. In "split" the off-diagonal is zero at 0, 7, and so on to 42, seven places, which leaves
// eight blocks. In "multiple but for 1e-30" rows 1 and 2 have the eigenvalues 0 and 2 and row 3
// nearly stands alone with another 0, so eigenvectors for the same value come from different
// parts.
std::vector<Case> cases()
{
    const auto one = [](Integer) { return 1.0; };
    return {
        {"single", {{-3.0}, {}}},
        {"pair", {{0.0, 0.0}, {1.0}}},
        {"diagonal", {{3.0, 1.0, 2.0, 1.0}, {0.0, 0.0, 0.0}}},
        {"second differences", from_functions(
                                   200, [](Integer) { return 2.0; }, one)},
        // Pairs of eigenvalues agree to many digits.
        {"Wilkinson", from_functions(
                          41, [](Integer i) { return std::fabs(20.0 - i); }, one)},
        {"falling", from_functions(
                        60, [](Integer i) { return std::pow(0.5, i); }, [](Integer i) { return std::pow(0.5, i); })},
        {"rising", from_functions(
                       60, [](Integer i) { return std::pow(2.0, i); }, [](Integer i) { return std::pow(2.0, i); })},
        {"split", from_functions(
                      50, [](Integer i) { return std::sin(i); }, [](Integer i) { return i % 7 == 0 ? 0.0 : 0.5; })},
        {"multiple but for 1e-30", {{1.0, 1.0, 0.0, 0.0, -0.4}, {1.0, 1e-30, 1e-30, 1.0}}},
        {"blocks of all sizes", {{0.0, 1e-30, 1.0, 1e-9, 0.0, 1.0}, {1e-30, 0.0, 0.0, 1e-9, 0.0}}},
        {"tiny beside a zero", {{0.0, 0.0, 1.0, 0.0}, {1e-160, 1e-160, 1e-160}}},
    };
}

// The argument is a copy because the solver replaces d by the eigenvalues, in rising order, and
// uses up e.
std::vector<double> eigenvalues_of(Tridiagonal t)
{
    Integer info = -1;
    f08jff(t.order(), t.d.data(), t.e.data(), &info);
    EXPECT_EQ(info, 0);
    return t.d;
}

}  // namespace

TEST(TridiagonalEigenproblem, IteratesToTheEigensystem)
{
    for (const auto& [name, t] : cases())
        for (const double size : sizes) {
            SCOPED_TRACE(testing::Message() << name << " times " << size);
            const Integer n = t.order();
            const Tridiagonal scaled = t.times(size);
            // The dense matrix is made from the scaled input before the iteration destroys its own
            // copy, so the residuals refer to the original problem.
            const auto a = scaled.full();
            Matrix<double> by_rows(n, n), by_columns = unit_matrix<double>(n);
            std::vector<double> work(2 * n);

            Tridiagonal values = scaled;
            Integer info = -1;
            // "I" lets the routine start from the unit matrix itself, so by_rows need not be set.
            // "V" below multiplies onto what is given, which is why by_columns starts as the unit
            // matrix.
            f08jef("I", n, values.d.data(), values.e.data(), by_rows.data(), n, work.data(), &info);
            ASSERT_EQ(info, 0);
            EXPECT_TRUE(std::is_sorted(values.d.begin(), values.d.end()));
            EXPECT_LE(eigenvector_error(a, by_rows, values.d), 10.0);
            EXPECT_LE(lack_of_orthogonality(by_rows), 10.0);
            // The variant without vectors takes its own path to the eigenvalues, so agreement here
            // is a check of both.
            EXPECT_LE(distance(eigenvalues_of(scaled), values.d), 10.0);

            values = scaled;
            f08jef_f("V", n, values.d.data(), values.e.data(), by_columns.data(), n, work.data(), &info, 1);
            ASSERT_EQ(info, 0);
            // The kernel stores by columns, hence the transpose. The bound is 10000 times tighter
            // than the 10 used above: both calls have to take the same steps, with the same order
            // and signs of the vectors.
            EXPECT_LE(difference(adjoint(by_columns), by_rows), 1e-3);
        }
}

TEST(TridiagonalEigenproblem, CountsWhatDoesNotConverge)
{
    // The zero in e cuts off the last row, whose eigenvalue 5 needs no iteration. The NaN spoils
    // the leading three rows, so their two off-diagonal entries do not vanish, and info counts
    // these.
    Tridiagonal t{{1.0, NAN, 1.0, 5.0}, {1.0, 1.0, 0.0}};
    Integer info = 0;
    f08jff(4, t.d.data(), t.e.data(), &info);
    EXPECT_EQ(info, 2);
}

TEST(TridiagonalEigenproblem, BisectsToTheSameEigenvalues)
{
    for (const auto& [name, t] : cases()) {
        SCOPED_TRACE(name);
        const Integer n = t.order();
        const auto all = eigenvalues_of(t);
        std::vector<double> w(n), work(4 * n);
        std::vector<Integer> iblock(n), isplit(n), iwork(2 * n);
        Integer m, nsplit, info;
        // Makes room for n eigenvalues before the call and cuts w to the m found after it, so find
        // can be used repeatedly. The last entry of isplit in use must be n, since the blocks
        // together cover the whole matrix.
        const auto find = [&](const char* range, double vl, double vu, Integer il, Integer iu) {
            w.resize(n);
            f08jjf(range, "E", n, vl, vu, il, iu, 0.0, t.d.data(), t.e.data(), &m, &nsplit, w.data(), iblock.data(),
                   isplit.data(), work.data(), iwork.data(), &info);
            EXPECT_EQ(info, 0);
            EXPECT_EQ(isplit[nsplit - 1], n);
            w.resize(m);
        };
        // Relative to the largest of all.
        const auto expect = [&](Integer first, Integer last) {
            ASSERT_EQ(m, last - first + 1);
            std::vector<double> found = all;
            std::copy(w.begin(), w.end(), found.begin() + first - 1);
            EXPECT_LE(distance(found, all), 10.0);
        };

        find("All", 0.0, 0.0, 0, 0);
        expect(1, n);
        // The ranges below need some values left out at both ends. The small cases have at most 6
        // rows; with 9, the range from 3 to n - 4 would still hold three values.
        if (n < 9) continue;
        find("Index", 0.0, 0.0, 3, n - 4);
        expect(3, n - 4);
        // Between neighbours that are far from each other.
        const double middle = 0.5 * (all[n - 1] + all[n - 3]);
        if (all[n - 1] - all[n - 3] < 1e-3 * all[n - 1]) continue;
        find("Values", middle, 2.0 * all[n - 1], 0, 0);
        // One or two values lie above the limit, depending on where the second largest is, so they
        // are counted rather than assumed.
        const Integer above =
            static_cast<Integer>(std::count_if(all.begin(), all.end(), [&](double x) { return x > middle; }));
        expect(n - above + 1, n);
    }
}

TEST(TridiagonalEigenproblem, FindsEigenvectorsByInverseIteration)
{
    for (const Case& c : cases())
        for (const double size : sizes) {
            SCOPED_TRACE(testing::Message() << c.name << " times " << size);
            const Tridiagonal t = c.t.times(size);
            const Integer n = t.order();
            std::vector<double> w(n), work(5 * n);
            std::vector<Integer> iblock(n), isplit(n), iwork(2 * n), ifail(n);
            Matrix<double> z(n, n);
            Integer m, nsplit, info;
            // "B" orders the eigenvalues block by block instead of over the whole matrix. Inverse
            // iteration needs this order, together with iblock and isplit, because it works within
            // one block at a time. w is thus not sorted as a whole, but w and the vectors in z
            // still correspond.
            f08jjf("A", "B", n, 0.0, 0.0, 0, 0, 0.0, t.d.data(), t.e.data(), &m, &nsplit, w.data(), iblock.data(),
                   isplit.data(), work.data(), iwork.data(), &info);
            ASSERT_EQ(info, 0);
            ASSERT_EQ(m, n);
            f08jkf(n, t.d.data(), t.e.data(), m, w.data(), iblock.data(), isplit.data(), z.data(), n, work.data(),
                   iwork.data(), ifail.data(), &info);
            EXPECT_EQ(info, 0);
            EXPECT_LE(eigenvector_error(t.full(), z, w), 30.0);
            EXPECT_LE(lack_of_orthogonality(z), 30.0);
        }
}

TEST(TridiagonalEigenproblem, TakesRandomNumbersForCoupledRowsOnly)
{
    // The zero in e separates row 1 from the block (2 1; 1 3), whose eigenvalues are (5 -+
    // sqrt(5)) / 2, that is 1.38... and 3.61...
    const double d[] = {1.0, 2.0, 3.0}, e[] = {0.0, 1.0}, w[] = {1.0, 1.3819660112501051, 3.6180339887498949};
    const Integer iblock[] = {1, 2, 2}, isplit[] = {1, 3};
    double z[9], work[15], expected[5];
    Integer iwork[3], ifail[3], info;
    g05cbc(7);
    // Draws five numbers and then resets the generator to the same seed, so the solver meets the
    // same sequence. It should use two for each of the two vectors of the 2 by 2 block, four in
    // all, and none for the single row.
    g05fac(-1.0, 1.0, 5, expected);
    g05cbc(7);
    f08jkf(3, d, e, 3, w, iblock, isplit, z, 3, work, iwork, ifail, &info);
    EXPECT_EQ(info, 0);
    // The next number must therefore be the fifth. It is mapped from 0..1 to -1..1, as the
    // interval given to g05fac does.
    EXPECT_EQ(2.0 * g05cac() - 1.0, expected[4]);
}

TEST(TridiagonalEigenproblem, SolvesShiftedEquations)
{
    constexpr Integer n = 12;
    constexpr double shift = 0.3;
    const auto random = random_matrix<double>(4, n);
    Matrix<double> t(n, n), x(n, 1);
    std::vector<double> a(n), b(n), c(n), d(n);
    // b and c are filled from index 1 on: b[i] stands above and c[i] below the diagonal, between
    // rows i - 1 and i. The shift is taken off t alone, since the factorisation gets a unshifted
    // and subtracts it itself.
    for (Integer i = 0; i < n; ++i) {
        a[i] = t(i, i) = random(0, i);
        if (i > 0) {
            b[i] = t(i - 1, i) = random(1, i);
            c[i] = t(i, i - 1) = random(2, i);
        }
        x(i, 0) = random(3, i);
        t(i, i) -= shift;
    }
    std::vector<Integer> in(n);
    Integer ifail = -1;
    f01lef(n, a.data(), shift, b.data(), c.data(), 0.0, d.data(), in.data(), &ifail);
    EXPECT_EQ(ifail, 0);
    // The last entry of in would name a pivot that is too small; 0 means there is none. The others
    // are 1 where rows were exchanged, and at least one must be, or the solver's exchange branch
    // would go untested.
    EXPECT_EQ(in[n - 1], 0);
    EXPECT_NE(std::count(in.begin(), in.end() - 1, 1), 0);

    // |job| chooses the system: 1 for the shifted matrix, 2 for its transpose, 3 for the factor u
    // alone. A negative job permits small pivots to be perturbed.
    for (const Integer job : {1, -1, 2, -2, 3, -3}) {
        SCOPED_TRACE(job);
        Matrix<double> u(n, n);
        for (Integer i = 0; i < n; ++i) {
            u(i, i) = a[i];
            if (i > 0) u(i - 1, i) = b[i];
            // Row exchanges push entries one place further right, so u has a second diagonal above
            // the main one, held in d.
            if (i > 1) u(i - 2, i) = d[i];
        }
        const auto& system = std::abs(job) == 1 ? t : std::abs(job) == 2 ? adjoint(t) : u;
        // The right side is made from a known x, which the solver should then find again in y.
        auto y = system * x;
        double tol = 0.0;
        f04lef(job, n, a.data(), b.data(), c.data(), d.data(), in.data(), y.data(), &tol, &ifail);
        EXPECT_EQ(ifail, 0);
        EXPECT_LE(difference(y, x), 50.0);
        // tol starts at 0 in each round. With a negative job the solver replaces it by a bound of
        // its own, with a positive job it leaves it alone.
        EXPECT_EQ(tol > 0.0, job < 0);
    }

    // A singular matrix: refused, or solved for a vector that is large along its null space.
    double zero[] = {1.0, 1.0}, off[] = {0.0, 1.0}, off2[] = {0.0, 1.0}, unused[2], y[] = {1.0, 0.0}, tol = 0.0;
    // The matrix is (1 1; 1 1). Eliminating the first column leaves (1 1; 0 0), so the second
    // pivot is zero and the last entry of in names it, counted from one.
    f01lef(2, zero, 0.0, off, off2, 0.0, unused, in.data(), &ifail);
    EXPECT_EQ(in[1], 2);
    f04lef(1, 2, zero, off, off2, unused, in.data(), y, &tol, &ifail);
    EXPECT_EQ(ifail, 3);
    y[0] = 1.0;
    y[1] = 0.0;
    f04lef(-1, 2, zero, off, off2, unused, in.data(), y, &tol, &ifail);
    EXPECT_EQ(ifail, 0);
    // The zero pivot is replaced by one near the rounding level, and dividing by it makes the
    // solution huge. What grows is the part along the null vector (1, -1), hence the ratio -1.
    EXPECT_GT(std::fabs(y[0]), 1e15);
    EXPECT_NEAR(y[0] / y[1], -1.0, 1e-15);
}

TEST(TridiagonalEigenproblem, TurnsAndSolvesPairs)
{
    const double root = std::sqrt(0.5);
    const struct {
        double f, g, cs, sn, r;
    } turns[] = {{0.0, 0.0, 1.0, 0.0, 0.0},
                 {-4.0, 3.0, 0.8, -0.6, -5.0},
                 {3.0, 4.0, 0.6, 0.8, 5.0},
                 {0.0, -2.0, 0.0, 1.0, -2.0},
                 {4.0, 4.0, root, root, 4.0 * std::sqrt(2.0)}};
    // A turn must satisfy cs * f + sn * g = r and cs * g = sn * f. For (-4, 3): 0.8 * -4 - 0.6 * 3
    // = -5 and 0.8 * 3 = -0.6 * -4. The second row also fixes the sign, as r = 5 with both factors
    // negated would be a turn too.
    for (const auto& [f, g, cs, sn, r] : turns) {
        double found[3];
        f08hew(f, g, found, found + 1, found + 2);
        EXPECT_NEAR(found[0], cs, 1e-15);
        EXPECT_NEAR(found[1], sn, 1e-15);
        EXPECT_NEAR(found[2], r, 1e-15 * 8);
    }

    for (const double a : {-2.0, 0.0, 1.0, 2.0})
        for (const double b : {-1e-9, 0.0, 1.0})
            for (const double c : {-1.0, 0.0, 2.0}) {
                SCOPED_TRACE(std::to_string(a) + " " + std::to_string(b) + " " + std::to_string(c));
                double larger, smaller, cs, sn, first, second;
                // Both routines solve (a b; b c), one with the eigenvector and one without, and
                // must agree to the last bit.
                f07mdx(a, b, c, &larger, &smaller, &cs, &sn);
                f08jex(a, b, c, &first, &second);
                EXPECT_EQ(first, larger);
                EXPECT_EQ(second, smaller);
                // Larger is meant by absolute value: for a = -2, b = 0, c = 0 the first result is
                // -2 and the second 0.
                EXPECT_GE(std::fabs(larger), std::fabs(smaller));
                EXPECT_NEAR(larger + smaller, a + c, 1e-15);
                EXPECT_NEAR(cs * cs + sn * sn, 1.0, 1e-15);
                // (cs, sn) is the unit eigenvector of the larger one, so the matrix times it is
                // compared with larger times it, row by row.
                EXPECT_NEAR(a * cs + b * sn, larger * cs, 2e-15);
                EXPECT_NEAR(b * cs + c * sn, larger * sn, 2e-15);
            }
    double nan_in, nan_out;
    f08jex(0.0, NAN, 0.0, &nan_in, &nan_out);
    EXPECT_TRUE(std::isnan(nan_in));
}

TEST(TridiagonalEigenproblem, RefusesIllegalArguments)
{
    double d[3] = {}, e[2] = {}, z[9], work[15];
    Integer info, ints[6], m, nsplit;
    const Integer blocks[] = {1, 2, 1}, same[] = {1, 1}, zero_block[] = {0, 1};
    const double falling[] = {2.0, 1.0};
    // A refusal is checked twice: by what is reported under the routine's name and by info, which
    // must be the negative position of the argument.
    const auto refuse = [&](const char* name, Integer position, auto call) {
        expect_refusal(name, position, false, call);
        EXPECT_EQ(info, -position);
    };
    refuse("F08JEF/DSTEQR", 1, [&] { f08jef("X", 3, d, e, z, 3, work, &info); });
    // The leading dimension has to be at least 1 even if no vectors are wanted; with vectors, as
    // in the next call, it has to reach the order 3.
    refuse("F08JEF/DSTEQR", 6, [&] { f08jef("N", 3, d, e, z, 0, work, &info); });
    refuse("F08JEF/DSTEQR", 6, [&] { f08jef("V", 3, d, e, z, 2, work, &info); });
    refuse("f08jff/dsterf", 1, [&] { f08jff(-1, d, e, &info); });

    const auto bisect = [&](const char* range, Integer n, double vl, double vu, Integer il, Integer iu) {
        f08jjf(range, "E", n, vl, vu, il, iu, 0.0, d, e, &m, &nsplit, z, ints, ints + 3, work, ints, &info);
    };
    // The interval from 1 to 1 is empty, the index 0 lies before the first eigenvalue, and a range
    // from 3 to 2 runs backwards.
    refuse("F08JJF/DSTEBZ", 5, [&] { bisect("V", 3, 1.0, 1.0, 0, 0); });
    refuse("F08JJF/DSTEBZ", 6, [&] { bisect("I", 3, 0.0, 0.0, 0, 1); });
    refuse("F08JJF/DSTEBZ", 7, [&] { bisect("I", 3, 0.0, 0.0, 3, 2); });
    d[1] = NAN;
    // A NaN among the entries is not an illegal argument: the routine runs and reports a positive
    // code instead.
    bisect("A", 3, 0.0, 0.0, 0, 0);
    EXPECT_EQ(info, 4);

    const auto iterate = [&](Integer count, const double* w, const Integer* block, Integer ldz) {
        f08jkf(3, d, e, count, w, block, blocks, z, ldz, work, ints, ints + 3, &info);
    };
    // The block numbers must start at 1 or more and must not fall, which 1, 2, 1 and 0, 1 break in
    // turn. Within one block the eigenvalues have to rise, so 2, 1 in the same block is refused as
    // well.
    refuse("F08JKF/DSTEIN", 6, [&] { iterate(3, d, blocks, 3); });
    refuse("F08JKF/DSTEIN", 6, [&] { iterate(2, d, zero_block, 3); });
    refuse("F08JKF/DSTEIN", 5, [&] { iterate(2, falling, same, 3); });
    refuse("F08JKF/DSTEIN", 9, [&] { iterate(1, falling, same, 2); });
}
