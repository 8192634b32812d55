/*
 * Runs the iterative solvers for sparse systems and holds their solution, residual norm, iteration
 * count and error code against values computed here. A Way names the method and its
 * preconditioner, and solve() turns it into library calls: f11jec or f11dec directly, or an
 * incomplete factorisation by f11jac or f11dac followed by f11jcc or f11dcc. expect_solved() then
 * computes the residual anew from the matrix, so a solver can't vouch for itself. Besides
 * well-behaved systems there are singular, badly scaled and non-finite ones, where the rule is
 * that failure must be admitted. The last two tests call the solvers directly to pin down their
 * checks of arguments.
 */
#include <gtest/gtest.h>

#include <random>

#include "linalg/sparse/problems.hpp"
#include "support/error_record.hpp"
#include "xel/f11.h"

namespace xel::test {
namespace {

// Negative, so that neither collides with a level of fill-in, which starts at 0. no_factors is
// consumed by solve(), while by_size is handed on to the factorisation.
constexpr Integer no_factors = -1, by_size = -2;

// What solves a system: a method, and the preconditioner of its own or the fill-in of incomplete factors.
struct Way {
    const char* name;
    // The preconditioner and omega are used when fill is no_factors; otherwise solve() ignores
    // both, and the tables put 0 for the preconditioner.
    Integer method, preconditioner, m;
    Integer fill = no_factors;
    double omega = 1.0;
    double dtol = 0.0;  // of the fill-in by size
};

// Tests pick single ways from this table and the next by index, such as general_ways[6] or
// symmetric_ways[4], so new ones belong at the end.
const Way general_ways[] = {
    {"GMRES", Xel_SparseNsym_RGMRES, Xel_SparseNsym_NoPrec, 40},
    {"GMRES, diagonal", Xel_SparseNsym_RGMRES, Xel_SparseNsym_JacPrec, 40},
    {"GMRES, factors", Xel_SparseNsym_RGMRES, 0, 20, 0},
    {"CGS, relaxation", Xel_SparseNsym_CGS, Xel_SparseNsym_SSORPrec, 0},
    {"CGS, factors", Xel_SparseNsym_CGS, 0, 0, 1},
    {"Bi-CGSTAB(1), relaxation", Xel_SparseNsym_BiCGSTAB, Xel_SparseNsym_SSORPrec, 1},
    {"Bi-CGSTAB(1), factors", Xel_SparseNsym_BiCGSTAB, 0, 1, 0},
    {"Bi-CGSTAB(4)", Xel_SparseNsym_BiCGSTAB, Xel_SparseNsym_NoPrec, 4},
    {"Bi-CGSTAB(4), factors", Xel_SparseNsym_BiCGSTAB, 0, 4, 0},
};
const Way symmetric_ways[] = {
    {"conjugate gradients", Xel_SparseSym_CG, Xel_SparseSym_NoPrec, 0},
    {"conjugate gradients, diagonal", Xel_SparseSym_CG, Xel_SparseSym_JacPrec, 0},
    {"conjugate gradients, relaxation", Xel_SparseSym_CG, Xel_SparseSym_SSORPrec, 0},
    {"conjugate gradients, factors", Xel_SparseSym_CG, 0, 0, 1},
    {"Lanczos", Xel_SparseSym_Lanczos, Xel_SparseSym_NoPrec, 0},
    {"Lanczos, relaxation", Xel_SparseSym_Lanczos, Xel_SparseSym_SSORPrec, 0},
    {"Lanczos, factors", Xel_SparseSym_Lanczos, 0, 0, 1},
};

struct Solution {
    Vector x;
    // No norm or count is negative, so a result that was never written is noticed.
    double rnorm = -7.0;
    Integer itn = -7;
    ErrorRecord fail;
};

// Solves with the given way, starting from guess, or from zero if guess is empty. The outcome is
// returned in Solution::fail instead of being checked here, because many tests expect a failure.
Solution solve(SparseMatrix matrix, const Vector& b, const Way& way, double tol, Integer maxitn = 2000,
               const Vector& guess = {})
{
    const Integer n = matrix.n, nnz = matrix.nnz();
    Solution s;
    s.x = guess.empty() ? Vector(n, 0.0) : guess;
    Xel_Sparse_Comm comm;
    if (way.fill == no_factors) {
        if (matrix.symmetric)
            f11jec(way.method, way.preconditioner, n, nnz, matrix.a.data(), matrix.row.data(), matrix.column.data(),
                   way.omega, b.data(), tol, maxitn, s.x.data(), &s.rnorm, &s.itn, &comm, &s.fail);
        else
            f11dec(way.method, way.preconditioner, n, nnz, matrix.a.data(), matrix.row.data(), matrix.column.data(),
                   way.omega, b.data(), way.m, tol, maxitn, s.x.data(), &s.rnorm, &s.itn, &comm, &s.fail);
        return s;
    }
    // The arrays hold the matrix in their first nnz elements and its factors behind them. The
    // factorisation gets the addresses of the pointers and of la, so it can exchange the arrays
    // for larger ones; that is why they come from the library's own allocator and not from a
    // vector.
    Integer la = 2 * nnz, nnzc, npivm;
    const auto moved = [&](const auto& from) {
        // The reference has to be removed before the const: on a reference to const, remove_const
        // alone changes nothing.
        auto* const array =
            static_cast<std::remove_const_t<std::remove_reference_t<decltype(from[0])>>*>(x04bbc(la * sizeof from[0]));
        std::copy(from.begin(), from.end(), array);
        return array;
    };
    double* a = moved(matrix.a);
    Integer *row = moved(matrix.row), *column = moved(matrix.column);
    std::vector<Integer> p(n), q(n), start(n + 1), diagonal(n);
    if (matrix.symmetric) {
        f11jac(n, nnz, &a, &la, &row, &column, way.fill, 0.0, Xel_SparseSym_UnModFact, 0.0, Xel_SparseSym_MarkPiv,
               p.data(), start.data(), &nnzc, &npivm, &comm, &s.fail);
        f11jcc(way.method, n, nnz, a, la, row, column, p.data(), start.data(), b.data(), tol, maxitn, s.x.data(),
               &s.rnorm, &s.itn, &comm, &s.fail);
    } else {
        f11dac(n, nnz, &a, &la, &row, &column, way.fill, way.dtol, Xel_SparseNsym_NoPiv, Xel_SparseNsym_UnModFact,
               p.data(), q.data(), start.data(), diagonal.data(), &nnzc, &npivm, &s.fail);
        f11dcc(way.method, n, nnz, a, la, row, column, p.data(), q.data(), start.data(), diagonal.data(), b.data(),
               way.m, tol, maxitn, s.x.data(), &s.rnorm, &s.itn, &comm, &s.fail);
    }
    // Freed through the pointers as the factorisation left them, which needn't be those that
    // moved() returned.
    x04bdc(reinterpret_cast<void**>(&a));
    x04bdc(reinterpret_cast<void**>(&row));
    x04bdc(reinterpret_cast<void**>(&column));
    return s;
}

// The tolerance is met by the residual computed here, which is also the one that was told.
void expect_solved(const SparseMatrix& matrix, const Vector& b, const Solution& s, double tol)
{
    // Leaves just this function when it fails; the calling test goes on with its next way.
    ASSERT_EQ(s.fail.code, XE_NOERROR) << s.fail.message;
    // A residual counts as small relative to |b| + |A| |x|, so the bound grows with x. The factor
    // 1.0001 leaves room for the rounding of this second computation.
    const double residual = matrix.residual(s.x, b), size = largest(b) + matrix.norm() * largest(s.x);
    EXPECT_LE(residual, tol * size * 1.0001);
    EXPECT_NEAR(residual, s.rnorm, 1e-14 * size);
}

TEST(SparseSystems, OfDiscretisedEquationsAreSolved)
{
    const Equation equations[] = {
        {.sides = {30, 30, 1}},
        {.sides = {12, 11, 10}},
        {.sides = {30, 30, 1}, .diffusion = {1000.0, 1.0, 1.0}},
        {.sides = {30, 30, 1}, .wind = 1.0},
        {.sides = {10, 10, 10}, .diffusion = {1.0, 0.1, 1.0}, .wind = -0.5, .shift = 0.1},
    };
    const double tol = 1e-9;
    for (const Equation& equation : equations)
        for (const bool symmetric : {false, true}) {
            // Wind makes the matrix unsymmetric, so its lower triangle alone wouldn't describe it.
            if (symmetric && equation.wind != 0.0) continue;
            const SparseMatrix matrix = discretise(equation, symmetric);
            const Vector b = matrix.times(smooth_vector(matrix.n));
            // Generic, since the two tables are arrays of different lengths and so of different
            // types.
            const auto try_all = [&](const auto& ways) {
                for (const Way& way : ways) {
                    SCOPED_TRACE(way.name);
                    expect_solved(matrix, b, solve(matrix, b, way, tol), tol);
                    // Once more from a first guess that is far from zero.
                    expect_solved(matrix, b, solve(matrix, b, way, tol, 2000, Vector(matrix.n, 2.0)), tol);
                }
            };
            symmetric ? try_all(symmetric_ways) : try_all(general_ways);
        }
}

TEST(SparseSystems, WithManyUnknownsConvergeFastWithFactors)
{
    // 50 * 50 * 40 gives 100000 unknowns. Both matrices describe the same equation, so one
    // right-hand side serves for both.
    const Equation equation{.sides = {50, 50, 40}};
    const SparseMatrix general = discretise(equation), symmetric = discretise(equation, true);
    const Vector b = general.times(smooth_vector(general.n));
    const Solution lu = solve(general, b, general_ways[6], 1e-8),
                   cholesky = solve(symmetric, b, symmetric_ways[3], 1e-8);
    expect_solved(general, b, lu, 1e-8);
    expect_solved(symmetric, b, cholesky, 1e-8);
    EXPECT_LT(lu.itn, 60);
    EXPECT_LT(cholesky.itn, 60);
}

// Conjugate gradients relies on a positive definite matrix, whereas Lanczos needs no more than a
// symmetric one.
TEST(SparseSystems, ThatAreIndefiniteAreSolvedByLanczos)
{
    // Its eigenvalues lie on both sides of zero, some of them near it.
    const SparseMatrix matrix = discretise({.sides = {20, 21, 1}, .shift = -1.0}, true);
    const Vector b = matrix.times(smooth_vector(matrix.n));
    expect_solved(matrix, b, solve(matrix, b, symmetric_ways[4], 1e-10), 1e-10);
}

TEST(SparseSystems, WithRowsOfAllSizesAreSolvedByTheirDiagonal)
{
    SparseMatrix general = discretise({.sides = {20, 20, 1}, .wind = 0.3});
    SparseMatrix symmetric = discretise({.sides = {20, 20, 1}}, true);
    // Powers of two from 2^-20 to 2^19, so that scaling adds no rounding errors. The general
    // matrix has its rows scaled, which division by the diagonal undoes. The symmetric one is
    // scaled by row and column, as otherwise its two halves would no longer agree.
    const auto scale = [](Integer i) { return std::ldexp(1.0, i % 40 - 20); };
    for (Integer k = 0; k < general.nnz(); ++k) general.a[k] *= scale(general.row[k]);
    for (Integer k = 0; k < symmetric.nnz(); ++k)
        symmetric.a[k] *= scale(symmetric.row[k]) * scale(symmetric.column[k]);
    for (const SparseMatrix& matrix : {general, symmetric}) {
        const Vector b = matrix.times(smooth_vector(400));
        const Way way = matrix.symmetric ? symmetric_ways[1] : general_ways[1];
        expect_solved(matrix, b, solve(matrix, b, way, 1e-13), 1e-13);
    }
}

// Lists the non-zero elements row by row, which is the order the solvers ask for. With symmetric
// set, elements above the diagonal are not read.
SparseMatrix full_matrix(const std::vector<Vector>& elements, bool symmetric)
{
    SparseMatrix matrix{static_cast<Integer>(elements.size()), symmetric, {}, {}, {}};
    for (Integer i = 0; i < matrix.n; ++i)
        for (Integer j = 0; j < (symmetric ? i + 1 : matrix.n); ++j)
            if (elements[i][j] != 0.0) matrix.add(i + 1, j + 1, elements[i][j]);
    // An entirely zero matrix still gets one explicit entry, because a list without entries counts
    // as a fault.
    if (matrix.a.empty()) matrix.add(1, 1, 0.0);
    return matrix;
}

// Small systems on which a method can't go on, although it may have the solution.
TEST(SparseSystems, WhereMethodsBreakDownAreToldHonestly)
{
    const Way gmres{"GMRES", Xel_SparseNsym_RGMRES, Xel_SparseNsym_NoPrec, 2},
        cgs{"CGS", Xel_SparseNsym_CGS, Xel_SparseNsym_NoPrec, 0},
        bicgstab{"Bi-CGSTAB", Xel_SparseNsym_BiCGSTAB, Xel_SparseNsym_NoPrec, 1},
        cg{"conjugate gradients", Xel_SparseSym_CG, Xel_SparseSym_NoPrec, 0},
        lanczos{"Lanczos", Xel_SparseSym_Lanczos, Xel_SparseSym_NoPrec, 0};
    const auto with = [](Way way, Integer preconditioner, double omega = 1.0) {
        way.preconditioner = preconditioner;
        way.omega = omega;
        return way;
    };
    struct Case {
        std::vector<Vector> a;
        Vector b;
        Way way;
        Integer code;
        // Cases that don't set x expect the first guess of zero to be returned unchanged.
        Vector x = {0.0, 0.0};
    };
    // The last matrices but one are regular in part or whole, yet a method can get stuck on them.
    // For nilpotent and b = (1, 0), A b is 0, so GMRES finds no new direction, although (0, 1)
    // would solve the system. For skew and b = (1, 1), A b = (1, -1) is orthogonal to b, which
    // makes the usual divisor of the first step of CGS and Bi-CGSTAB zero.
    const std::vector<Vector> signs = {{1.0, 0.0}, {0.0, -1.0}}, exchange = {{0.0, 1.0}, {1.0, 0.0}},
                              ones = {{1.0, 1.0}, {1.0, 1.0}}, zeros = {{0.0, 0.0}, {0.0, 0.0}},
                              skew = {{0.0, 1.0}, {-1.0, 0.0}}, nilpotent = {{0.0, 1.0}, {0.0, 0.0}},
                              identity = {{1.0, 0.0}, {0.0, 1.0}};
    // With signs, the diagonal preconditioner turns r = (1, 1) into (1, -1), and their product is
    // 1 - 1 = 0. Relaxation carries a factor omega * (2 - omega), which is 0 for both 0 and 2. For
    // exchange, conjugate gradients starts with p = (1, 0) and A p = (0, 1), so p . A p = 0 and no
    // step length exists. For ones, x = (0.5, 0.5) meets the first equation but gives 1 instead of
    // 0 in the second.
    const Case cases[] = {
        // The preconditioner makes a residual vanish in its norm.
        {signs, {1.0, 1.0}, with(lanczos, Xel_SparseSym_JacPrec), XE_PRECOND_NOT_POS_DEF},
        {signs, {1.0, 1.0}, with(cg, Xel_SparseSym_JacPrec), XE_PRECOND_NOT_POS_DEF},
        {identity, {1.0, 1.0}, with(lanczos, Xel_SparseSym_SSORPrec, 0.0), XE_PRECOND_NOT_POS_DEF},
        {identity, {1.0, 1.0}, with(cg, Xel_SparseSym_SSORPrec, 2.0), XE_PRECOND_NOT_POS_DEF},
        {exchange, {1.0, 0.0}, cg, XE_COEFF_NOT_POS_DEF},
        // The solution is there when no direction is left.
        {signs, {1.0, 1.0}, lanczos, XE_NOERROR, {1.0, -1.0}},
        {exchange, {1.0, 0.0}, lanczos, XE_NOERROR, {0.0, 1.0}},
        {exchange, {1.0, 0.0}, gmres, XE_NOERROR, {0.0, 1.0}},
        // And here there is none.
        {ones, {1.0, 0.0}, lanczos, XE_NOT_REQ_ACC, {0.5, 0.5}},
        {zeros, {1.0, 0.0}, lanczos, XE_NOT_REQ_ACC},
        {zeros, {1.0, 0.0}, gmres, XE_NOT_REQ_ACC},
        {nilpotent, {1.0, 0.0}, gmres, XE_NOT_REQ_ACC},
        {skew, {1.0, 1.0}, cgs, XE_INTERNAL_ERROR},
        {skew, {1.0, 1.0}, bicgstab, XE_INTERNAL_ERROR},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.way.name);
        const bool symmetric = c.way.method == Xel_SparseSym_CG || c.way.method == Xel_SparseSym_Lanczos;
        const Solution s = solve(full_matrix(c.a, symmetric), c.b, c.way, 1e-8, 50);
        EXPECT_EQ(s.fail.code, c.code) << s.fail.message;
        for (int i = 0; i < 2; ++i) EXPECT_NEAR(s.x[i], c.x[i], 1e-15);
        // Even without success the reported norm must belong to the x that is returned.
        if (c.code == XE_NOT_REQ_ACC) {
            EXPECT_DOUBLE_EQ(s.rnorm, full_matrix(c.a, symmetric).residual(s.x, c.b));
        }
    }
}

// One cycle of Bi-CGSTAB(4) takes eight products with the matrix, more than the five unknowns
// need. The residual can therefore vanish in the middle of a cycle, and what follows works on
// rounding errors.
TEST(SparseSystems, SolvedWithinOneCycleAreTakenAsSolved)
{
    std::minstd_rand random;
    // Steps of 0.001 from -1 to 1. The generator and its default seed are fixed by the standard,
    // so the trials are the same everywhere.
    const auto next = [&] { return random() % 2001 / 1000.0 - 1.0; };
    const Way relaxed{"Bi-CGSTAB(4), relaxation", Xel_SparseNsym_BiCGSTAB, Xel_SparseNsym_SSORPrec, 4},
        nearly_exact{"Bi-CGSTAB(4), factors", Xel_SparseNsym_BiCGSTAB, 0, 4, by_size, 0.0, 1e-3};
    for (int trial = 0; trial < 100; ++trial) {
        std::vector<Vector> a(5, Vector(5, 0.0));
        Vector b(5);
        for (int i = 0; i < 5; ++i) {
            b[i] = next();
            a[i][i] = 1.0;
            for (int j = 0; j < 5; ++j) {
                if (j == i || next() < 0.2) continue;
                a[i][j] = next();
                // The diagonal exceeds the sum of the other magnitudes in its row by 1, so no
                // trial is singular.
                a[i][i] += std::fabs(a[i][j]);
            }
        }
        SparseMatrix matrix = full_matrix(a, false);
        expect_solved(matrix, b, solve(matrix, b, relaxed, 1e-10), 1e-10);
        Vector units(5);
        // Rows are scaled by factors between 1e-8 and 1 while b stays as it is, so the unknowns
        // can become very large.
        for (double& unit : units) unit = std::pow(10.0, -8.0 * std::fabs(next()));
        for (Integer k = 0; k < matrix.nnz(); ++k) matrix.a[k] *= units[matrix.row[k] - 1];
        expect_solved(matrix, b, solve(matrix, b, nearly_exact, 1e-12), 1e-12);
    }
}

// The flow of heat in a plate with insulated edges.
SparseMatrix insulated_plate(Integer width, Integer height, bool symmetric)
{
    SparseMatrix matrix = discretise({.sides = {width, height, 1}}, symmetric);
    Vector sums(matrix.n, 0.0);
    // for_each counts rows from 0, the list from 1. Subtracting its sum from the diagonal makes a
    // row add up to zero: 4, -1, -1 has the sum 2 and becomes 2, -1, -1. Any constant vector is
    // then mapped to zero, so the matrix is singular. This needs exactly one diagonal entry in
    // each row.
    matrix.for_each([&](Integer i, Integer, double value) { sums[i] += value; });
    for (Integer k = 0; k < matrix.nnz(); ++k)
        if (matrix.row[k] == matrix.column[k]) matrix.a[k] -= sums[matrix.row[k] - 1];
    return matrix;
}

TEST(SparseSystems, WithoutASolutionNeverSucceed)
{
    // The sum of all equations reads 0 = n for even heating, and 0 = 1 for a single source.
    Vector source(81, 0.0);
    source[30] = 1.0;
    for (const bool symmetric : {false, true}) {
        const auto try_all = [&](const SparseMatrix& matrix, const Vector& b, double tol, const auto& ways) {
            for (Way way : ways) {
                // With 40, GMRES could span the whole space of the first plate, which has 40
                // unknowns, in one cycle; with 20 it has to restart.
                way.m = std::min(way.m, 20);
                const Solution s = solve(matrix, b, way, tol, 500);
                EXPECT_NE(s.fail.code, XE_NOERROR) << way.name;
                EXPECT_NE(s.fail.code, XE_ACC_LIMIT) << way.name;
            }
        };
        const auto try_both = [&](const auto& ways) {
            try_all(insulated_plate(40, 1, symmetric), Vector(40, 1.0), 1e-8, ways);
            try_all(insulated_plate(9, 9, symmetric), source, 1e-12, ways);
        };
        symmetric ? try_both(symmetric_ways) : try_both(general_ways);
    }
}

// In the end x is so large that its rounding errors are a hundredth of the source.
TEST(SparseSystems, WithoutASolutionNeverSucceedByLettingXGrow)
{
    Vector source(18 * 18, 0.0);
    source[9 * 18 + 9] = 1.0;
    const Way way{"Bi-CGSTAB(1), diagonal", Xel_SparseNsym_BiCGSTAB, Xel_SparseNsym_JacPrec, 1};
    // As the bound is relative to |A| |x|, a product of 1e8 would be enough at this tolerance to
    // let a residual as large as the source pass. The growth of x must not be taken for
    // convergence.
    const Solution s = solve(insulated_plate(18, 18, false), source, way, 1e-8);
    EXPECT_EQ(s.fail.code, XE_NOT_REQ_ACC) << "|x| = " << largest(s.x);
}

// A beam held at its left end; each node has a deflection and a slope.
SparseMatrix cantilever(Integer elements, double length, double stiffness)
{
    const double h = length / elements, k = stiffness / (h * h * h);
    // Only the lower triangle is filled in; the loops below keep to j <= i and don't read the
    // zeros above it.
    const double element[4][4] = {
        {12.0}, {6.0 * h, 4.0 * h * h}, {-12.0, -6.0 * h, 12.0}, {6.0 * h, 2.0 * h * h, -6.0 * h, 4.0 * h * h}};
    SparseMatrix matrix{2 * elements, true, {}, {}, {}};
    // Element e joins two nodes, and its local unknown i has the number 2 * e - 1 + i, counted
    // from 1. For e = 0 the unknowns 0 and 1 belong to the held end and are left out, so that i =
    // 2 becomes the number 1.
    for (Integer e = 0; e < elements; ++e)
        for (Integer i = 0; i < 4; ++i)
            for (Integer j = e == 0 ? 2 : 0; j <= i; ++j) matrix.add(2 * e - 1 + i, 2 * e - 1 + j, k * element[i][j]);
    // Neighbouring elements both contribute to the node they share, and these contributions have
    // to be added. With 200 elements, 3 + 199 * 10 = 1993 entries shrink by 199 * 3 to 1396,
    // including the zeros where 6h and -6h cancel.
    Integer nnz = matrix.nnz();
    std::vector<Integer> start(matrix.n + 1);
    ErrorRecord fail;
    f11zbc(matrix.n, &nnz, matrix.a.data(), matrix.row.data(), matrix.column.data(), Xel_SparseSym_SumDups,
           Xel_SparseSym_KeepZeros, start.data(), &fail);
    // ASSERT_EQ can't be used here, as it returns without a value.
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    matrix.a.resize(nnz);
    matrix.row.resize(nnz);
    matrix.column.resize(nnz);
    return matrix;
}

// Its many elements make |A| |x| so large that most residuals are small beside it.
TEST(SparseSystems, OfALongBeamOnlySucceedWithTheRightDeflection)
{
    const double length = 5.0, stiffness = 4.08e6, force = 1e4;
    const SparseMatrix matrix = cantilever(200, length, stiffness);
    Vector b(400, 0.0);
    // Deflections have the even indices, so 398 is that of the free end and 399 its slope.
    b[398] = force;
    const double deflection = force * length * length * length / (3.0 * stiffness);
    for (const Way& way : symmetric_ways) {
        // A tolerance of 0 asks for as much as rounding permits. Ways with factors have to
        // succeed; the others may give up, but a success has to come with a deflection within one
        // percent of the beam formula, here about 0.102.
        const Solution s = solve(matrix, b, way, 0.0, 10000);
        const bool succeeds = s.fail.code == XE_NOERROR;
        EXPECT_TRUE(succeeds || way.fill == no_factors) << way.name;
        if (succeeds) {
            EXPECT_NEAR(s.x[398], deflection, 0.01 * deflection) << way.name;
        }
    }
}

// With even more elements, the rounding errors of a right solution exceed a thousandth of the load.
TEST(SparseSystems, OfAVeryLongBeamSucceedWhenSolvedDirectly)
{
    constexpr Integer elements = 1500;
    const double length = 5.0, stiffness = 4.08e6, load = 1e4;  // in all
    const SparseMatrix matrix = cantilever(elements, length, stiffness);
    Vector b(2 * elements, 0.0);
    for (Integer i = 0; i < elements; ++i) b[2 * i] = load / elements;
    // Fill-in by size with a drop tolerance of 0 keeps whatever arises, so the factors are
    // complete and the solver has little more to do than to refine.
    const Solution s = solve(matrix, b, {"", Xel_SparseSym_CG, 0, 0, by_size}, 0.0);
    EXPECT_EQ(s.fail.code, XE_NOERROR) << s.fail.message;
    const double deflection = load * length * length * length / (8.0 * stiffness);
    EXPECT_NEAR(s.x[2 * elements - 2], deflection, 0.01 * deflection);
}

// A penalty makes the norm of A so large that any residual is small beside |A| |x|.
TEST(SparseSystems, HeldByPenaltiesAreSolvedAsAccuratelyAsWanted)
{
    SparseMatrix matrix = insulated_plate(15, 15, true);
    Vector x = smooth_vector(225);
    // With x[0] = 0, the penalty of 1e20 added below contributes nothing to b, which can thus be
    // computed before it. The penalty also makes the singular plate solvable.
    x[0] = 0.0;
    const Vector b = matrix.times(x);
    for (Integer k = 0; k < matrix.nnz(); ++k)
        if (matrix.row[k] == 1 && matrix.column[k] == 1) matrix.a[k] += 1e20;
    // |A| |x| is around 1e20, and 1e-10 of it would accept nearly anything, so x itself is
    // compared. The diagonal preconditioner takes the penalty out of the scale.
    const Solution s = solve(matrix, b, symmetric_ways[1], 1e-10);
    EXPECT_EQ(s.fail.code, XE_NOERROR) << s.fail.message;
    for (Integer i = 0; i < 225; ++i) EXPECT_NEAR(s.x[i], x[i], 1e-6);
}

TEST(SparseSystems, WithoutAFiniteSolutionNeverSeemReasonable)
{
    // A zero would solve the first one, if it weren't for the NaN; the solution of the second one is out of range.
    const Vector no_right_side = {0.0, 0.0}, large = {1e20, 1e20};
    // The NaN differs from 0.0 and so gets into the list. In the second system 1e20 / 1e-300 =
    // 1e320 exceeds the largest double, about 1.8e308.
    const SparseMatrix invalid = full_matrix({{NAN, 0.0}, {0.0, 1.0}}, true),
                       tiny = full_matrix({{1e-300, 0.0}, {0.0, 1e-300}}, true);
    // A zero right-hand side otherwise ends at once with x = 0, and comparisons with NaN are
    // false, so neither that shortcut nor a test for a residual above its bound may turn this into
    // a success.
    for (const Way& way : {symmetric_ways[0], symmetric_ways[4]}) {
        EXPECT_EQ(solve(invalid, no_right_side, way, 1e-8, 50).fail.code, XE_NOT_REQ_ACC) << way.name;
        EXPECT_EQ(solve(tiny, large, way, 1e-8, 50).fail.code, XE_NOT_REQ_ACC) << way.name;
    }
}

TEST(SparseSystems, EndWithTheirTrueResidualAfterTheLastIteration)
{
    // What a far first guess leaves behind are rounding errors, of which the recurrences know nothing.
    const SparseMatrix matrix = discretise({.sides = {20, 20, 1}}, true);
    const Vector b(400, 1.0), far_away(400, 1e8);
    for (const Way& way : {symmetric_ways[0], symmetric_ways[4]})
        for (const Integer maxitn : {44, 45, 46}) {
            const Solution s = solve(matrix, b, way, 1e-15, maxitn, far_away);
            EXPECT_EQ(s.fail.code, XE_NOT_REQ_ACC);
            // The norm must be computed from x when the iterations run out, since the one carried
            // along by the recurrences has drifted away from it.
            EXPECT_NEAR(s.rnorm, matrix.residual(s.x, b), 1e-3 * s.rnorm) << way.name;
        }
}

TEST(SparseSystems, TellHowFarTheyGot)
{
    for (const bool symmetric : {false, true}) {
        const SparseMatrix matrix = discretise({.sides = {20, 20, 1}}, symmetric);
        const Vector b = matrix.times(smooth_vector(400)), zero(400, 0.0);
        const auto try_all = [&](const auto& ways) {
            for (const Way& way : ways) {
                SCOPED_TRACE(way.name);
                const Solution early = solve(matrix, b, way, 1e-14, 3);
                EXPECT_EQ(early.fail.code, XE_NOT_REQ_ACC);
                EXPECT_EQ(early.itn, 3);
                EXPECT_NEAR(early.rnorm, matrix.residual(early.x, b), 1e-12);

                // For b = 0 the answer is exactly zero, without an iteration, even though the
                // first guess isn't.
                const Solution nothing = solve(matrix, zero, way, 1e-8, 50, b);
                EXPECT_EQ(nothing.fail.code, XE_NOERROR);
                EXPECT_EQ(nothing.x, zero);
                EXPECT_EQ(nothing.itn, 0);
                EXPECT_EQ(nothing.rnorm, 0.0);

                // A first guess that already meets the tolerance must come back unchanged to the
                // last bit.
                const Solution known = solve(matrix, b, way, 1e-8, 50, smooth_vector(400));
                EXPECT_EQ(known.fail.code, XE_NOERROR);
                EXPECT_EQ(known.itn, 0);
                EXPECT_EQ(known.x, smooth_vector(400));
            }
        };
        symmetric ? try_all(symmetric_ways) : try_all(general_ways);
    }
}

TEST(SparseSystems, RefuseTheirFirstBadArgument)
{
    // The defaults are valid, so a case lists its fields just up to the one it spoils.
    struct Arguments {
        Integer method, precon, n = 2, nnz = 2, la = 4, m = 1, maxitn = 10;
        double omega = 1.0, tol = 0.0;
        bool in_order = true;
    };
    struct Case {
        Arguments arguments;
        Integer own, factors;  // the codes with the preconditioner of its own and with factors
    };
    const Integer gmres = Xel_SparseNsym_RGMRES, cgs = Xel_SparseNsym_CGS, none = Xel_SparseNsym_NoPrec;
    // Limits for n = 2: nnz may be at most 4, m at most 2 for GMRES, and la at least 2 * nnz = 4.
    // The two codes differ where a routine lacks the argument: la is unknown to f11dec, and the
    // preconditioner and omega to f11dcc. CGS doesn't look at m, so 0 passes.
    const Case general[] = {
        {{gmres, none, 0}, XE_INT_ARG_LT, XE_INT_ARG_LT},
        {{gmres, none, 2, 5}, XE_INT_2, XE_INT_2},
        {{gmres, none, 2, 2, 3}, XE_NOERROR, XE_2_INT_ARG_LT},
        {{gmres, none, 2, 2, 4, 3}, XE_INT_2, XE_INT_2},
        {{Xel_SparseNsym_BiCGSTAB, none, 2, 2, 4, 0}, XE_INT_2, XE_INT_2},
        {{cgs, none, 2, 2, 4, 0}, XE_NOERROR, XE_NOERROR},
        {{gmres, none, 2, 2, 4, 1, 0}, XE_INT_ARG_LT, XE_INT_ARG_LT},
        {{gmres, none, 2, 2, 4, 1, 10, 1.0, 1.0}, XE_REAL_ARG_GE, XE_REAL_ARG_GE},
        {{gmres, none, 2, 2, 4, 1, 10, 1.0, 0.0, false}, XE_NONSYMM_MATRIX_DUP, XE_INVALID_CS},
        {{0, none}, XE_BAD_PARAM, XE_BAD_PARAM},
        {{gmres, 0}, XE_BAD_PARAM, XE_NOERROR},
        {{gmres, Xel_SparseNsym_SSORPrec, 2, 2, 4, 1, 10, 2.0}, XE_REAL, XE_NOERROR},
    };
    const Integer cg = Xel_SparseSym_CG, alone = Xel_SparseSym_NoPrec;
    // The lower triangle has three places, so nnz = 4 is too many. With maxitn = 0 and tol = 2.0
    // both wrong, the codes show that f11jec looks at maxitn first and f11jcc at tol. An omega of
    // 2.5 matters with relaxation alone.
    const Case symmetric[] = {
        {{cg, alone, 0}, XE_INT_ARG_LT, XE_INT_ARG_LT},
        {{cg, alone, 2, 4}, XE_INT_2, XE_INT_2},
        {{cg, alone, 2, 2, 3}, XE_NOERROR, XE_2_INT_ARG_LT},
        {{cg, alone, 2, 2, 4, 1, 0, 1.0, 2.0}, XE_INT_ARG_LT, XE_REAL_ARG_GE},
        {{cg, alone, 2, 2, 4, 1, 10, 1.0, 0.0, false}, XE_SYMM_MATRIX_DUP, XE_INVALID_SCS},
        {{0, alone}, XE_BAD_PARAM, XE_BAD_PARAM},
        {{cg, 0}, XE_BAD_PARAM, XE_NOERROR},
        {{cg, Xel_SparseSym_SSORPrec, 2, 2, 4, 1, 10, 2.5}, XE_REAL, XE_NOERROR},
        {{cg, alone, 2, 2, 4, 1, 10, 2.5}, XE_NOERROR, XE_NOERROR},
    };
    // The unit matrix, and its factors.
    const double a[] = {1.0, 1.0, 1.0, 1.0}, b[] = {1.0, 2.0};
    // The first two elements are the matrix, the next two the factors, which is why start begins
    // at 3 and ends at 5. wrong spoils the rows of the matrix and leaves those of the factors
    // intact.
    const Integer index[] = {1, 2, 1, 2}, wrong[] = {2, 1, 1, 2}, order[] = {1, 2}, start[] = {3, 4, 5},
                  diagonal[] = {3, 4};
    Xel_Sparse_Comm comm;
    for (const bool is_symmetric : {false, true}) {
        const auto try_case = [&](const Case& c) {
            const Arguments& g = c.arguments;
            const Integer* const row = g.in_order ? index : wrong;
            for (const bool has_factors : {false, true}) {
                double x[] = {0.0, 0.0}, rnorm;
                Integer itn;
                ErrorRecord fail;
                if (is_symmetric && has_factors)
                    f11jcc(g.method, g.n, g.nnz, a, g.la, row, index, order, start, b, g.tol, g.maxitn, x, &rnorm, &itn,
                           &comm, &fail);
                else if (is_symmetric)
                    f11jec(g.method, g.precon, g.n, g.nnz, a, row, index, g.omega, b, g.tol, g.maxitn, x, &rnorm, &itn,
                           &comm, &fail);
                else if (has_factors)
                    f11dcc(g.method, g.n, g.nnz, a, g.la, row, index, order, order, start, diagonal, b, g.m, g.tol,
                           g.maxitn, x, &rnorm, &itn, &comm, &fail);
                else
                    f11dec(g.method, g.precon, g.n, g.nnz, a, row, index, g.omega, b, g.m, g.tol, g.maxitn, x, &rnorm,
                           &itn, &comm, &fail);
                EXPECT_EQ(fail.code, has_factors ? c.factors : c.own) << fail.message;
                if (fail.code == XE_NOERROR) {
                    // The matrix is the identity, so x must equal b.
                    EXPECT_EQ(x[1], 2.0);
                }
            }
        };
        if (is_symmetric) std::for_each(std::begin(symmetric), std::end(symmetric), try_case);
        else std::for_each(std::begin(general), std::end(general), try_case);
    }
}

TEST(SparseSystems, RefuseDamagedFactorsAndMissingDiagonals)
{
    const double a[] = {1.0, 1.0, 1.0, 1.0}, b[] = {1.0, 2.0};
    // twice is no permutation, as it names 1 two times. off lets rows 1 and 2 both start at 3,
    // which leaves row 1 of the factors without its diagonal.
    const Integer index[] = {1, 2, 1, 2}, order[] = {1, 2}, twice[] = {1, 1}, start[] = {3, 4, 5}, off[] = {3, 3, 5};
    double x[] = {0.0, 0.0}, rnorm;
    Integer itn;
    Xel_Sparse_Comm comm;
    ErrorRecord fail;
    f11dcc(Xel_SparseNsym_CGS, 2, 2, a, 4, index, index, order, twice, start, start, b, 0, 0.0, 9, x, &rnorm, &itn,
           &comm, &fail);
    EXPECT_EQ(fail.code, XE_INVALID_CS_PRECOND);
    f11jcc(Xel_SparseSym_CG, 2, 2, a, 4, index, index, order, off, b, 0.0, 9, x, &rnorm, &itn, &comm, &fail);
    EXPECT_EQ(fail.code, XE_INVALID_SCS_PRECOND);

    // The entries are (1, 1) and (2, 1), so row 2 has no diagonal element for the preconditioners
    // to divide by. The omega of 0 in the first call doesn't matter to the diagonal one.
    const Integer row[] = {1, 2}, column[] = {1, 1};
    f11dec(Xel_SparseNsym_CGS, Xel_SparseNsym_JacPrec, 2, 2, a, row, column, 0.0, b, 0, 0.0, 9, x, &rnorm, &itn, &comm,
           &fail);
    EXPECT_EQ(fail.code, XE_ZERO_DIAGONAL_ELEM);
    f11jec(Xel_SparseSym_CG, Xel_SparseSym_SSORPrec, 2, 2, a, row, column, 1.0, b, 0.0, 9, x, &rnorm, &itn, &comm,
           &fail);
    EXPECT_EQ(fail.code, XE_ZERO_DIAGONAL_ELEM);
}

}  // namespace
}  // namespace xel::test
