// What is done with a real Schur form: its blocks change places, its eigenvectors and their condition are found.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "support/matrices.hpp"
#include "support/refusal.hpp"
#include "support/schur_problems.hpp"
#include "xel/internal/f04.h"
#include "xel/internal/f08.h"

using namespace xel::test;

namespace {

// Column-major kernels read the transpose of these matrices.
double* by_columns(Matrix<double>& a)
{
    // For real entries adjoint is the plain transpose, so the caller's matrix is itself turned
    // over and the pointer leads into it. Callers apply adjoint once more after a kernel has
    // written to the matrix, to get back to the usual layout.
    a = adjoint(a);
    return a.data();
}

// The matrix with these eigenvalues, each pair with its positive part alone; all else above the diagonal is random.
Matrix<double> schur_form(const std::vector<Complex>& w)
{
    // The order is found first: a real eigenvalue takes one row, a pair takes two. The entries of
    // sample() thus give 1 + 2 + 1 + 2 + 2 + 1 = 9 rows.
    Integer n = 0;
    for (const Complex z : w) n += z.im == 0.0 ? 1 : 2;
    Matrix<double> t = upper_part(random_matrix<double>(n, n, n), 1);
    Integer k = 0;
    for (const Complex z : w) {
        t(k, k) = z.re;
        if (z.im != 0.0) {
            t(k + 1, k + 1) = z.re;
            // Equal diagonal entries and off-diagonal entries of opposite sign make a standard
            // block, and their product is -im * im. For 2 + 3i the block is (2 6; -1.5 2), and 6 *
            // -1.5 = -9 gives the eigenvalues 2 +- 3i. The two entries differ in size, so the
            // blocks are not normal.
            t(k, k + 1) = 2.0 * z.im;
            t(k + 1, k) = -0.5 * z.im;
            // The second row of a pair is passed over here, the first one by the increment below.
            ++k;
        }
        ++k;
    }
    return t;
}

// Reads the eigenvalue of the block that starts at row k, counted from zero, with the positive
// imaginary part of a pair: (2 6; -1.5 2) gives sqrt(9) = 3. The block must be in standard form
// with equal diagonal entries, and k must be its first row, for in the second row of a pair no
// entry below is found and the value looks real.
Complex eigenvalue_at(const Matrix<double>& t, Integer k)
{
    const bool pair = k + 1 < t.rows && t(k + 1, k) != 0.0;
    return {t(k, k), pair ? std::sqrt(-t(k, k + 1) * t(k + 1, k)) : 0.0};
}

// Counted from one, the pairs take rows 2-3, 5-6 and 7-8, the real eigenvalues rows 1, 4 and 9.
// The matrix is built once and shared by several tests, so they copy it before handing it to a
// kernel that writes.
const Matrix<double>& sample()
{
    static const Matrix<double> t = schur_form({{1, 0}, {2, 3}, {4, 0}, {-5, 1}, {-1, 2}, {7, 0}});
    return t;
}

}  // namespace

// ---- Reordering ----

namespace {

// Tries all pairs of source and target rows, whether they are the first or the second row of a
// block. The factor is applied before the call and taken out after it, so the same bounds serve
// for matrices near both ends of the number range.
void check_moves(const Matrix<double>& given, double factor)
{
    const Integer n = given.rows;
    for (Integer from = 1; from <= n; ++from)
        for (Integer to = 1; to <= n; ++to) {
            SCOPED_TRACE(testing::Message() << from << " to " << to << ", times " << factor);
            // Each move starts from a fresh copy, since the kernel overwrites the form. As q
            // starts as the unit matrix, it ends as the accumulated transformation alone.
            Matrix<double> t = given, q = unit_matrix<double>(n);
            for (double& x : t.elements) x *= factor;
            // A source that names the second row of a pair is expected to be set back to its first
            // row. For from = 3 in the sample, t(2, 1) is not zero, so first is 2. This must be
            // read before by_columns turns t over.
            const Integer first = from > 1 && t(from - 1, from - 2) != 0.0 ? from - 1 : from;
            const Complex moved = eigenvalue_at(given, first - 1);
            Integer ifst = from, ilst = to, info = 7;
            std::vector<double> work(n);
            // The last argument is the length of the text argument, as Fortran calling conventions
            // pass it: 7 letters in "Vectors".
            f08qff_f("Vectors", n, by_columns(t), n, q.data(), n, &ifst, &ilst, work.data(), &info, 7);
            t = adjoint(t);
            q = adjoint(q);
            for (double& x : t.elements) x /= factor;
            ASSERT_EQ(info, 0);
            EXPECT_EQ(ifst, first);
            // The target may fall inside a block, or a pair may not fit there, so the block can
            // end one row away from the row that was asked for. The check below therefore looks at
            // the place reported in ilst, not at to.
            EXPECT_LE(std::abs(ilst - to), 1);
            EXPECT_LE(size(eigenvalue_at(t, ilst - 1) - moved), 1e-13);
            EXPECT_LE(lack_of_orthogonality(q), 30.0);
            // The reordered form and q must give back the matrix from before the move: q * t * q^T
            // = given.
            EXPECT_LE(difference(q * t * adjoint(q), given), 30.0);
            // The result has to be a Schur form again: entries below the diagonal occur only
            // directly beneath it, and the diagonal entries of a pair are equal to the last bit.
            // eigenvalue_at relies on the latter.
            for (Integer j = 0; j < n; ++j)
                for (Integer i = j + 1; i < n; ++i)
                    if (t(i, j) != 0.0) {
                        EXPECT_EQ(i, j + 1);
                        EXPECT_EQ(t(i, i), t(j, j));
                    }
        }
}

}  // namespace

// With entries near 1e-295 or 1e295 the product of two of them leaves the range of a double, so a
// kernel that multiplies entries without scaling would fail here.
TEST(SchurForm, MovesBlocksToAnyPlace)
{
    for (const double factor : {1.0, 1e-295, 1e295}) check_moves(sample(), factor);
}

TEST(SchurForm, StopsWhereBlocksAreTooClose)
{
    // Two pairs 1 +- i, of which the first one is very sensitive.
    Matrix<double> t(4, 4);
    // By rows, the diagonal blocks are (1 1e-6; -1e6 1) and (1 4; -0.25 1). Both have off-diagonal
    // products of -1, hence the same eigenvalues 1 +- i, and no exchange of them is well
    // determined.
    t.elements = {1, 1e-6, 0.25, 0.0625, -1e6, 1, 0.03125, 0.0625, 0, 0, 1, 4, 0, 0, -0.25, 1};
    const Matrix<double> before = t;
    Matrix<double> q = unit_matrix<double>(4);
    Integer ifst = 1, ilst = 3, info = 7;
    double work[4];
    f08qff_f("V", 4, by_columns(t), 4, q.data(), 4, &ifst, &ilst, work, &info, 1);
    // A positive info reports a numerical outcome, not a bad argument. The block is still at row
    // 1, which ilst tells.
    EXPECT_EQ(info, 1);
    EXPECT_EQ(ilst, 1);
    // Compared bit for bit: an exchange that is given up must leave neither the form nor q partly
    // changed. The unit matrix is its own transpose, so q needs no turning back.
    EXPECT_EQ(adjoint(t).elements, before.elements);
    EXPECT_EQ(q.elements, unit_matrix<double>(4).elements);
}

TEST(SchurForm, SolvesSylvesterEquationsBetweenBlocks)
{
    // Twelve random numbers serve as three 2 by 2 blocks of four, stored by columns. Smaller
    // equations use the leading entries of the same blocks, with the leading dimension still 2.
    const Matrix<double> blocks = random_matrix<double>(6, 2);
    const double *a = &blocks.elements[0], *b = &blocks.elements[4], *c = &blocks.elements[8];
    // Entry (i, j) of a block or of its transpose, for column-major storage with two rows.
    const auto at = [](const double* m, bool transposed, int i, int j) {
        return transposed ? m[i * 2 + j] : m[i + j * 2];
    };
    for (const Integer rows : {1, 2})
        for (const Integer columns : {1, 2})
            for (const int form : {0, 1, 2, 3, 4, 5, 6, 7}) {
                // The three bits of form choose the variant: bit 0 transposes a, bit 1 transposes
                // b, bit 2 makes the sign positive. Form 5, for example, is a transposed, b as it
                // is, and a plus sign.
                const Boolean left = form & 1, right = (form >> 1) & 1;
                const Integer sign = form & 4 ? 1 : -1;
                double x[4], scale, xnorm;
                Integer info = 7;
                f08qhy_f(left, right, sign, rows, columns, a, 2, b, 2, c, 2, &scale, x, 2, &xnorm, &info);
                EXPECT_EQ(info, 0);
                EXPECT_EQ(scale, 1.0);
                for (Integer i = 0; i < rows; ++i)
                    for (Integer j = 0; j < columns; ++j) {
                        // Adds up the residual op(a) * x + sign * x * op(b) - c entry by entry.
                        // The right side needs no factor, because scale was just checked to be 1.
                        double sum = -c[i + 2 * j];
                        for (Integer k = 0; k < rows; ++k) sum += at(a, left, i, k) * x[k + 2 * j];
                        for (Integer k = 0; k < columns; ++k) sum += sign * x[i + 2 * k] * at(b, right, k, j);
                        // The bound grows with the norm of the solution, since a nearly singular
                        // equation gives a large x and with it larger rounding errors.
                        EXPECT_NEAR(sum, 0.0, 1e-13 * (1.0 + xnorm));
                    }
            }
    // Singular equations are perturbed, and the solution stays finite.
    const double one = 1.0, huge = 1e300;
    double x, scale, xnorm;
    Integer info;
    // The equation is 1 * x - x * 1 = 1e300, whose coefficient is 0. The small value put in its
    // place would carry the quotient beyond the range, so the right side has to be scaled down,
    // which shows as a scale below 1.
    f08qhy_f(FALSE, FALSE, -1, 1, 1, &one, 1, &one, 1, &huge, 1, &scale, &x, 1, &xnorm, &info);
    EXPECT_EQ(info, 1);
    EXPECT_LT(scale, 1.0);
    EXPECT_TRUE(std::isfinite(x));
}

// ---- Eigenvectors ----

namespace {

// Checks the columns of v from j on as an eigenvector of a with the eigenvalue w.
void expect_eigenvector(const Matrix<double>& a, const Matrix<double>& v, Integer j, Complex w)
{
    // Forms a * v - w * v in complex arithmetic. For a complex w the real parts stand in column j
    // and the imaginary parts in column j + 1; for a real one column j is all there is. Left
    // eigenvectors go through the same check: u^H * a = w * u^H means a^T * u = conj(w) * u, so
    // callers pass the transpose and the conjugate.
    double worst = 0.0, largest = 0.0;
    const auto at = [&](Integer i) { return Complex{v(i, j), w.im != 0.0 ? v(i, j + 1) : 0.0}; };
    for (Integer i = 0; i < a.rows; ++i) {
        Complex sum = -w * at(i);
        for (Integer k = 0; k < a.rows; ++k) sum += a(i, k) * at(k);
        worst = std::max(worst, size(sum));
        largest = std::max(largest, std::fabs(at(i).re) + std::fabs(at(i).im));
    }
    // Measured against the norm of a, so that matrices scaled by 1e-295 or 1e295 meet the same
    // bound as unscaled ones.
    EXPECT_LE(worst, 30.0 * a.rows * xel::precision * frobenius_norm(a)) << "column " << j;
    // Vectors are normalised so that the largest |re| + |im| of an entry is one. This also rules
    // out a zero vector, which would pass the residual check.
    EXPECT_NEAR(largest, 1.0, 1e-15) << "column " << j;
}

// The starting value 7 matches no count or info that the tests expect, so an output the kernel
// leaves unwritten is noticed.
struct Eigenvectors {
    Matrix<double> left, right;
    Integer columns = 7, info = 7;
};
// Both sides start as copies of start. For howmny "O" it holds the Schur vectors, by which the
// kernel multiplies its results; for "A" and "S" it only provides the room. The form is taken by
// value because by_columns turns it over, and select is read for "S" alone.
Eigenvectors eigenvectors(Matrix<double> t, const char* howmny, Matrix<double> start, std::vector<Boolean> select = {})
{
    const Integer n = t.rows;
    Eigenvectors v{start, start};
    std::vector<double> work(3 * n);
    f08qkf_f("Both", howmny, select.data(), n, by_columns(t), n, by_columns(v.left), n, by_columns(v.right), n, n,
             &v.columns, work.data(), &v.info, 4, 1);
    v.left = adjoint(v.left);
    v.right = adjoint(v.right);
    return v;
}

}  // namespace

TEST(SchurForm, HasEigenvectorsFromBothSides)
{
    for (const auto& [n, size] :
         {std::pair{1, 1.0}, {2, 1.0}, {3, 1.0}, {4, 1.0}, {100, 1.0}, {20, 1e-295}, {20, 1e295}})
        for (const Kind kind : all_kinds) {
            if (kind == Kind::badly_scaled && size != 1.0) continue;
            SCOPED_TRACE(testing::Message() << "kind " << int(kind) << ", order " << n << ", times " << size);
            // Keeping one diagonal below the main one makes the matrix upper Hessenberg, as
            // solve_hessenberg needs it.
            Matrix<double> h = upper_part(test_matrix<double>(kind, n, n), -1);
            for (double& x : h.elements) x *= size;
            const Schur<double> schur = solve_hessenberg("S", "I", Order::by_columns, h);
            const Eigenvectors own = eigenvectors(schur.t, "A", Matrix<double>(n, n));
            // With h = z * t * z^T, an eigenvector x of t becomes the eigenvector z * x of h. That
            // is why own is checked against the Schur form and turned against h.
            const Eigenvectors turned = eigenvectors(schur.t, "O", schur.z);
            ASSERT_EQ(own.info, 0);
            ASSERT_EQ(own.columns, n);
            for (Integer j = 0; j < n; ++j) {
                const Complex w = schur.w[j];
                expect_eigenvector(schur.t, own.right, j, w);
                expect_eigenvector(adjoint(schur.t), own.left, j, xel::conjugate(w));
                expect_eigenvector(h, turned.right, j, w);
                expect_eigenvector(adjoint(h), turned.left, j, xel::conjugate(w));
                // A pair fills two columns and was checked as one vector, so its second column is
                // skipped.
                j += w.im != 0.0;
            }
        }
}

TEST(SchurForm, SelectsPairsByEitherFlag)
{
    const Matrix<double>& t = sample();
    // Only the second flag of the pair 2 +- 3i is set, then the one of the real 4, then only the
    // first flag of -5 +- i. Either flag takes the whole pair, so 2 + 1 + 2 = 5 columns are filled
    // without gaps: 0 and 1, 2, 3 and 4.
    const Eigenvectors v = eigenvectors(t, "S", Matrix<double>(t.rows, t.rows), {0, 0, 1, 1, 1, 0, 0, 0, 0});
    ASSERT_EQ(v.columns, 5);
    expect_eigenvector(t, v.right, 0, {2, 3});
    expect_eigenvector(t, v.right, 2, {4, 0});
    expect_eigenvector(t, v.right, 3, {-5, 1});
    expect_eigenvector(adjoint(t), v.left, 3, {-5, -1});
}

TEST(SchurForm, KeepsEigenvectorsInRangeForClusters)
{
    // Back substitution divides by differences of the eigenvalues, which are multiples of 1e-8.
    // For the last column the entries would grow by 1e8 / 1, 1e8 / 2 and so on to 1e8 / 49,
    // together about 1e329. That is beyond a double, so the vector has to be scaled down on the
    // way.
    const Integer n = 50;
    Matrix<double> t(n, n);
    for (Integer i = 0; i < n; ++i) {
        t(i, i) = 1.0 + 1e-8 * i;
        if (i > 0) t(i - 1, i) = 1.0;
    }
    const Eigenvectors v = eigenvectors(t, "A", Matrix<double>(n, n));
    for (Integer j = 0; j < n; ++j) expect_eigenvector(t, v.right, j, {t(j, j), 0.0});
}

TEST(SchurForm, KeepsEigenvectorsInRangeForRepeatedZeros)
{
    Matrix<double> t(4, 4);
    // Strictly upper triangular, so all four eigenvalues are 0 and each pivot of the substitution
    // vanishes. The true right eigenvectors are multiples of the first unit vector alone, hence
    // all columns must come close to it, although the entries are so small that their squares
    // underflow.
    t.elements = {0, 1e-200, 2e-200, 3e-200, 0, 0, 1e-200, 4e-200, 0, 0, 0, 1e-200, 0, 0, 0, 0};
    const Eigenvectors v = eigenvectors(t, "A", Matrix<double>(4, 4));
    for (Integer j = 0; j < 4; ++j) {
        expect_eigenvector(t, v.right, j, {});
        expect_eigenvector(adjoint(t), v.left, j, {});
    }
}

TEST(SchurForm, PassesNaNsOnToItsEigenvectors)
{
    Matrix<double> t(2, 2);
    // The NaN stands above the diagonal, so the eigenvalues 1 and 3 are still plain numbers. It
    // enters the vectors through the substitution, and scaling or comparisons must not swallow it.
    t.elements = {1.0, NAN, 0.0, 3.0};
    const Eigenvectors v = eigenvectors(t, "A", Matrix<double>(2, 2));
    EXPECT_TRUE(std::isnan(v.right(0, 1)));
    EXPECT_TRUE(std::isnan(v.left(1, 0)));
}

TEST(SchurForm, SolvesShiftedSystems)
{
    // Column-major: A = (3 1; 2 4).
    const double a[] = {3, 2, 1, 4}, b[] = {1, 2, 3, 4};
    for (const bool transposed : {false, true}) {
        double x[4], scale, xnorm;
        Integer info;
        // Solves (2 * A - w * D) * x = b with D = diag(1, 3) and w = 0.5 + 1.5i, or the same with
        // A transposed. 1e-300 is the smallest pivot allowed, far below what occurs here, so
        // nothing is perturbed and info stays 0.
        f08qhx_f(transposed, 2, 2, 1e-300, 2.0, a, 2, 1.0, 3.0, b, 2, 0.5, 1.5, x, 2, &scale, &xnorm, &info);
        EXPECT_EQ(info, 0);
        EXPECT_EQ(scale, 1.0);
        // Real parts fill the first column of x and imaginary parts the second, so the first
        // unknown is x[0] + i x[2]. The right side is laid out alike: 1 + 3i and 2 + 4i.
        const Complex w{0.5, 1.5}, x0{x[0], x[2]}, x1{x[1], x[3]};
        // The off-diagonal entries of A are 1 and 2, and transposing swaps them. They add up to 3,
        // which gives the other one.
        const double upper = transposed ? 2.0 : 1.0, lower = 3.0 - upper;
        EXPECT_LE(size(Complex{6, 0} * x0 - w * x0 + 2.0 * upper * x1 - Complex{1, 3}), 1e-14);
        EXPECT_LE(size(2.0 * lower * x0 + Complex{8, 0} * x1 - 3.0 * w * x1 - Complex{2, 4}), 1e-14);
    }
    const double zero[] = {0, 0, 0, 0};
    double x[2], scale, xnorm;
    Integer info;
    // With a zero matrix and a zero shift there is no pivot at all, so the bound 1e-10 takes its
    // place. The second unknown becomes 2 / 1e-10 = 2e10, and info 1 tells of the change.
    f08qhx_f(FALSE, 2, 1, 1e-10, 1.0, zero, 2, 1.0, 1.0, b, 2, 0.0, 0.0, x, 2, &scale, &xnorm, &info);
    EXPECT_EQ(info, 1);
    EXPECT_NEAR(x[1] / 2e10, 1.0, 1e-14);
}

// ---- Condition numbers ----

namespace {

struct Conditions {
    std::vector<double> s, sep;
    Integer count = 7, info = 7;
};
// The kernel needs the eigenvectors to find s, so they are computed first, with the same howmny
// and select; otherwise their columns would not belong to the eigenvalues measured. eigenvectors
// gets its own copy of t, which is therefore still unturned when by_columns is applied below.
Conditions conditions(Matrix<double> t, const char* howmny = "A", std::vector<Boolean> select = {})
{
    const Integer n = t.rows;
    Eigenvectors v = eigenvectors(t, howmny, Matrix<double>(n, n), select);
    Conditions c{std::vector<double>(n), std::vector<double>(n)};
    std::vector<double> work(n * (n + 6));
    std::vector<Integer> iwork(2 * n);
    f08qlf_c("Both", howmny, select.data(), n, by_columns(t), n, by_columns(v.left), n, by_columns(v.right), n,
             c.s.data(), c.sep.data(), n, &c.count, work.data(), n, iwork.data(), &c.info, 4, 1);
    return c;
}

}  // namespace

TEST(SchurForm, MeasuresHowSensitiveEigenvaluesAre)
{
    Matrix<double> diagonal(4, 4);
    // Each distance is that to the nearest other value: 1 to 3 is 2, 3 and 3.5 are 0.5 apart, and
    // -6 is 7 away from 1.
    const double values[] = {1.0, 3.0, 3.5, -6.0}, distances[] = {2.0, 0.5, 0.5, 7.0};
    for (const double factor : {1.0, 1e-295, 1e295}) {
        for (Integer i = 0; i < 4; ++i) diagonal(i, i) = values[i] * factor;
        const Conditions c = conditions(diagonal);
        ASSERT_EQ(c.info, 0);
        for (Integer i = 0; i < 4; ++i) {
            EXPECT_NEAR(c.s[i], 1.0, 1e-15);
            // The separation grows with the matrix, so the factor is divided out. s compares
            // directions only and stays 1 for a diagonal matrix of whatever size.
            EXPECT_NEAR(c.sep[i] / factor, distances[i], 1e-14);
        }
    }

    // For (1 x; 0 2) both numbers have closed forms.
    Matrix<double> t(2, 2);
    t.elements = {1.0, 100.0, 0.0, 2.0};
    // The right eigenvector for 2 is (100, 1) and the left one for 1 is (1, -100), both of length
    // hypot(1, 100). So s is 1 / hypot(1, 100), about 0.01, for both eigenvalues, while sep is
    // their plain distance, 2 - 1 = 1.
    const Conditions sheared = conditions(t);
    EXPECT_NEAR(sheared.s[0] * std::hypot(1.0, 100.0), 1.0, 1e-13);
    EXPECT_NEAR(sheared.s[1] * std::hypot(1.0, 100.0), 1.0, 1e-13);
    EXPECT_NEAR(sheared.sep[0], 1.0, 1e-13);

    // A double eigenvalue has no separation.
    t(1, 1) = 1.0;
    for (const double sep : conditions(t).sep) EXPECT_LE(sep, 1e-290);
    // The only one has no others.
    Matrix<double> single(1, 1);
    single(0, 0) = -3.0;
    // With nothing to be separated from, the size of the entry itself is reported: |-3| = 3.
    EXPECT_EQ(conditions(single).sep[0], 3.0);
}

TEST(SchurForm, MeasuresPairsAsThePerturbationsTheyAllow)
{
    // A normal matrix: the distance of the pairs is that of their eigenvalues.
    Matrix<double> t(4, 4);
    t.elements = {1, 2, 0, 0, -2, 1, 0, 0, 0, 0, 4, 6, 0, 0, -6, 4};
    // One flag, here the second of the pair, again selects both rows. The results then take two
    // places with the same numbers.
    const Conditions c = conditions(t, "S", {0, 1, 0, 0});
    ASSERT_EQ(c.count, 2);
    EXPECT_NEAR(c.s[0], 1.0, 1e-14);
    EXPECT_EQ(c.s[1], c.s[0]);
    EXPECT_EQ(c.sep[1], c.sep[0]);
    // The estimate of a 1-norm is up to sqrt(2 (n - 1)) times the 2-norm.
    EXPECT_LE(c.sep[0], 4.0 * 1.0001);
    EXPECT_GE(c.sep[0], 4.0 / std::sqrt(6.0));
}

TEST(SchurForm, SolvesRealAndBorderedSystems)
{
    const Matrix<double>& t = sample();
    const Integer n = t.rows;
    const Matrix<double> random = random_matrix<double>(n, 3);
    const double w = 1.5;
    Matrix<double> stored = t;
    // The pointer leads into stored, which has to outlive all calls and stay unchanged between
    // them.
    const double* const columns = by_columns(stored);
    for (const bool transposed : {false, true})
        for (const bool real : {false, true}) {
            // The complex system keeps the real parts of x in the first n places and the imaginary
            // parts in the next n. The real one uses the first half alone.
            std::vector<double> x(2 * n), b(n), work(n);
            for (Integer k = 0; k < n; ++k) {
                x[k] = random(k, 0);
                x[n + k] = random(k, 1);
                b[k] = random(k, 2);
            }
            // The kernel solves in place, so the right side is kept for the residual.
            const std::vector<double> right = x;
            double scale;
            Integer info = 7;
            f08qlz_f(transposed, real, n, columns, n, b.data(), w, &scale, x.data(), work.data(), &info);
            EXPECT_EQ(info, 0);
            EXPECT_EQ(scale, 1.0);
            // The matrix that the kernel works with implicitly: t plus i times a matrix whose
            // first row is b and whose diagonal from the second row on is w. For the transposed
            // system the conjugate transpose is taken, so the imaginary part changes its sign too.
            const auto matrix = [&](Integer i, Integer j) {
                return Complex{t(i, j), real ? 0.0 : i == 0 ? b[j] : i == j ? w : 0.0};
            };
            for (Integer i = 0; i < n; ++i) {
                Complex sum{-right[i], real ? 0.0 : -right[n + i]};
                for (Integer j = 0; j < n; ++j)
                    sum += (transposed ? xel::conjugate(matrix(j, i)) : matrix(i, j)) *
                           Complex{x[j], real ? 0.0 : x[n + j]};
                EXPECT_LE(size(sum), 1e-13) << i;
            }
        }

    // A zero pivot is perturbed, and the solution comes with a scale that keeps it in range.
    const double singular[] = {0.0, 0.0, 1.0, 1.0};
    double x[] = {1e300, 1e300}, work[2], scale;
    Integer info;
    // Stored by columns, this is (0 1; 0 1). A real system has no border, so b may be null here.
    f08qlz_f(FALSE, TRUE, 2, singular, 2, nullptr, 0.0, &scale, x, work, &info);
    EXPECT_EQ(info, 1);
    EXPECT_TRUE(std::isfinite(x[0]) && std::isfinite(x[1]) && scale <= 1.0);
}

// ---- The norm estimator ----

namespace {

// products records which product was asked for at each step: 1 for a * x, 2 for a^T * x.
struct Estimate {
    double norm;
    std::vector<double> v;
    std::vector<Integer> products;
};
// The estimator does not see the matrix. It returns with a request in kase, the loop replaces x by
// the product asked for and calls again, until kase is 0. sign, state and v carry its progress
// from call to call and must not be touched in between.
Estimate estimate_norm(const Matrix<double>& a)
{
    const Integer n = a.rows;
    std::vector<double> x(n), v(n);
    std::vector<Integer> sign(n);
    // kase = 0 starts a new estimate, whatever is in state then.
    Integer state[3] = {-5, -5, -5}, kase = 0, ifail = 1;
    Estimate e{0.0, {}, {}};
    for (;;) {
        f04ycf_c(&kase, n, x.data(), &e.norm, v.data(), sign.data(), state, &ifail);
        // The limit ends the loop even if the estimator keeps asking. It then leaves 21 products,
        // which the count in the test below rejects.
        if (kase == 0 || e.products.size() > 20) break;
        e.products.push_back(kase);
        // A separate vector is needed, since each sum reads all entries of the old x.
        std::vector<double> y(n);
        for (Integer i = 0; i < n; ++i)
            for (Integer j = 0; j < n; ++j) y[i] += (kase == 1 ? a(i, j) : a(j, i)) * x[j];
        x = y;
    }
    EXPECT_EQ(ifail, 0);
    e.v = v;
    return e;
}

}  // namespace

TEST(NormEstimator, FindsTheNormWithFewProducts)
{
    const Estimate unit = estimate_norm(unit_matrix<double>(3));
    EXPECT_EQ(unit.norm, 1.0);
    // The even start vector gives 1 for the unit matrix, the transposed product then points to a
    // single column, and that column gives 1 again. With no gain the search ends, and the last
    // product tries one more vector as a check. v is the product that reached the estimate, here
    // the first column.
    EXPECT_EQ(unit.products, (std::vector<Integer>{1, 2, 1, 1}));
    EXPECT_EQ(unit.v, (std::vector<double>{1, 0, 0}));

    Matrix<double> single(1, 1);
    single(0, 0) = -4.0;
    EXPECT_EQ(estimate_norm(single).norm, 4.0);

    for (const Integer n : {2, 5, 30}) {
        const Matrix<double> a = random_matrix<double>(n, n);
        // The 1-norm is the largest sum of absolute values in a column.
        double norm = 0.0;
        for (Integer j = 0; j < n; ++j) {
            double sum = 0.0;
            for (Integer i = 0; i < n; ++i) sum += std::fabs(a(i, j));
            norm = std::max(norm, sum);
        }
        const Estimate e = estimate_norm(a);
        // The estimate comes from products with actual vectors, so it is a lower bound but for
        // rounding. It may miss the largest column, which the factor 3 allows for.
        EXPECT_LE(e.norm, norm * (1.0 + 1e-14));
        EXPECT_GE(e.norm, norm / 3.0);
        EXPECT_LE(e.products.size(), 11u);
    }
}

TEST(SchurForm, RefusesBadArguments)
{
    double t[9] = {}, q[9], work[27], s[3], sep[3];
    Boolean select[3] = {1, 1, 1};
    Integer m, iwork[4];
    // Each row spoils one argument and names its position. In the row for 7 the order is 0, so
    // even ifst = 1 is beyond the last row.
    const struct {
        int position;
        const char* compq;
        Integer n, ldt, ldq, ifst, ilst;
    } moves[] = {{1, "X", 3, 3, 3, 1, 1}, {2, "N", -1, 3, 3, 1, 1}, {4, "N", 3, 2, 3, 1, 1},
                 {6, "V", 3, 3, 2, 1, 1}, {7, "N", 0, 1, 1, 1, 1},  {8, "N", 3, 3, 3, 1, 4}};
    for (const auto& c : moves)
        expect_info("F08QFF/DTREXC", c.position, [&](Integer* info) {
            // Fresh copies, since the kernel takes both by address and may change them.
            Integer ifst = c.ifst, ilst = c.ilst;
            f08qff_f(c.compq, c.n, t, c.ldt, q, c.ldq, &ifst, &ilst, work, info, 1);
        });
    // One table serves both kernels, as their arguments agree up to the tenth. In the last row
    // three eigenvalues are selected but only two columns offered; that argument is the 11th of
    // one kernel and, behind s and sep, the 13th of the other.
    const struct {
        int vectors, conditions;
        const char *side, *job, *howmny;
        Integer n, ldt, ldl, ldr, mm;
    } cases[] = {
        {1, 1, "X", "X", "A", 3, 3, 3, 3, 3},   {2, 2, "B", "B", "X", 3, 3, 3, 3, 3},
        {4, 4, "B", "B", "A", -1, 3, 3, 3, 3},  {6, 6, "B", "B", "A", 3, 2, 3, 3, 3},
        {8, 8, "B", "B", "A", 3, 3, 2, 3, 3},   {10, 10, "B", "B", "A", 3, 3, 3, 2, 3},
        {11, 13, "B", "B", "S", 3, 3, 3, 3, 2},
    };
    for (const auto& c : cases) {
        expect_info("F08QKF/DTREVC", c.vectors, [&](Integer* info) {
            f08qkf_f(c.side, c.howmny, select, c.n, t, c.ldt, q, c.ldl, q, c.ldr, c.mm, &m, work, info, 1, 1);
        });
        expect_info("F08QLF/DTRSNA", c.conditions, [&](Integer* info) {
            f08qlf_f(c.job, c.howmny, select, c.n, t, c.ldt, q, c.ldl, q, c.ldr, s, sep, c.mm, &m, work, 3, iwork, info,
                     1, 1);
        });
    }
}
