/*
 * Tests routines that compute incomplete LU and Cholesky factors of sparse matrices and that solve
 * with them. Most tests put a matrix into Factors, which owns the arrays the routines work on,
 * factorise it once and then look at npivm, the order of pivots or the stored entries. Only after
 * that does product() make sense: it multiplies the factors back into a dense matrix in the
 * original order, which is compared with the matrix, with the other factorisation or by its row
 * sums. Slow eliminations on dense rows supply the fill-in and the pivot order to expect. Row and
 * column numbers and positions in the sparse arrays count from 1, hence the many subtractions of 1
 * where C++ arrays are indexed. The last test solves with the triangles of a matrix itself and
 * needs no Factors.
 */
#include <gtest/gtest.h>

#include <ctime>
#include <numeric>
#include <random>
#include <tuple>

#include "linalg/sparse/problems.hpp"
#include "support/error_record.hpp"
#include "xel/internal/f11.h"

namespace xel::test {
namespace {

// Both factorisations with all their arrays, as a caller would hold them.
struct Factors {
    // Members are initialised in the order of declaration, and the sizes and arrays below are
    // computed from this one, so it has to stay first. It also remains as an untouched copy with
    // which check_storage() compares the arrays after the call.
    SparseMatrix matrix;
    // The arrays get room for twice the entries of the matrix: the first nnz places hold the
    // matrix itself and the factors follow from place nnz on.
    Integer n = matrix.n, nnz = matrix.nnz(), la = 2 * nnz, nnzc = -1, npivm = -7;
    // Raw pointers from x04bbc instead of vectors, because the factorisations take the address of
    // each pointer along with la and so can put a longer array in its place.
    double* a = copy(matrix.a, la);
    Integer *row = copy(matrix.row, la), *column = copy(matrix.column, la);
    // All are filled with zeros. A test that prescribes the order of pivots sets p, and for LU
    // also q, before it factorises.
    std::vector<Integer> p = std::vector<Integer>(n), q = p, start = std::vector<Integer>(n + 1), diagonal = p;
    ErrorRecord fail = {};

    explicit Factors(const SparseMatrix& m) : matrix(m) {}
    ~Factors()
    {
        // The pointers are read only now, so an array that was replaced during the factorisation
        // is the one released.
        x04bdc(reinterpret_cast<void**>(&a));
        x04bdc(reinterpret_cast<void**>(&row));
        x04bdc(reinterpret_cast<void**>(&column));
    }
    // A copy would hold the same three pointers, and both destructors would release them.
    Factors(const Factors&) = delete;

    // Returns the object itself, so that a test can read a result such as npivm straight from the
    // call.
    Factors& factorise_lu(Integer lfill, double dtol, Xel_SparseNsym_Piv pivoting, Xel_SparseNsym_Fact modified)
    {
        f11dac(n, nnz, &a, &la, &row, &column, lfill, dtol, pivoting, modified, p.data(), q.data(), start.data(),
               diagonal.data(), &nnzc, &npivm, &fail);
        return check_storage();
    }
    Factors& factorise_cholesky(Integer lfill, double dtol, Xel_SparseSym_Piv pivoting, Xel_SparseSym_Fact modified,
                                double dscale = 0.0)
    {
        Xel_Sparse_Comm comm;
        f11jac(n, nnz, &a, &la, &row, &column, lfill, dtol, modified, dscale, pivoting, p.data(), start.data(), &nnzc,
               &npivm, &comm, &fail);
        // This routine returns no positions of the diagonal, but the diagonal element is the last
        // one in each row of the lower factor. If start is 5, 6, 8, the diagonal elements are at 5
        // and 7. With these and q equal to p, product() can treat both kinds of factors alike.
        for (Integer i = 0; i < n; ++i) diagonal[i] = start[i + 1] - 1;
        q = p;
        return check_storage();
    }

    // The matrix that the factors are those of, in its own order.
    std::vector<Vector> product() const
    {
        // Builds L with ones on its diagonal and U with the pivots on its diagonal, both in the
        // order of elimination, and multiplies them.
        std::vector<Vector> l(n, Vector(n, 0.0)), u = l, m = l;
        for (Integer i = 0; i < n; ++i) {
            // The arrays hold the reciprocal of each pivot, not the pivot.
            const double pivot = 1.0 / a[diagonal[i] - 1];
            l[i][i] = 1.0;
            u[i][i] += pivot;
            for (Integer k = start[i] - 1; k < start[i + 1] - 1; ++k) {
                const Integer j = column[k] - 1;
                if (j < i) l[i][j] = a[k];
                // Only L is stored for a symmetric matrix, so U is made from it as D times L
                // transposed: dividing by the stored reciprocal multiplies by pivot j. For the
                // matrix with rows 4, 2 and 2, 5 the stored numbers are 0.25, 0.5 and 0.25. Then
                // u[0][1] = 0.5 / 0.25 = 2, and the last element of the product is 0.5 * 2 + 4 =
                // 5.
                if (j < i && matrix.symmetric) u[j][i] = a[k] / a[diagonal[j] - 1];
                // Elements right of the diagonal are stored divided by the pivot of their row,
                // which is undone here.
                if (j > i) u[i][j] = a[k] * pivot;
            }
        }
        // Row i of the factors belongs to row p[i] of the matrix and column j to column q[j], so
        // the result is put back at these places.
        for (Integer i = 0; i < n; ++i)
            for (Integer j = 0; j < n; ++j)
                for (Integer k = 0; k < n; ++k) m[p[i] - 1][q[j] - 1] += l[i][k] * u[k][j];
        return m;
    }

private:
    // Length may be larger than the vector, and only the part that the vector covers is filled
    // here. It must not be smaller, or std::copy would write past the end.
    template <class T>
    static T* copy(const std::vector<T>& from, Integer length)
    {
        T* const array = static_cast<T*>(x04bbc(length * sizeof(T)));
        std::copy(from.begin(), from.end(), array);
        return array;
    }
    // What has to hold after any successful factorisation, whatever its options; both factorise
    // methods end here. A test whose input breaks one of these rules has to call the routine
    // directly.
    Factors& check_storage()
    {
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        // The matrix in the first nnz places must survive, since the factors are stored behind it.
        // The comparison is exact, so a NaN in the matrix would fail it.
        EXPECT_TRUE(std::equal(matrix.a.begin(), matrix.a.end(), a));
        EXPECT_TRUE(std::equal(matrix.row.begin(), matrix.row.end(), row));
        EXPECT_TRUE(std::equal(matrix.column.begin(), matrix.column.end(), column));
        // The arrays may grow only if matrix and factors don't fit into the first 2 * nnz places,
        // and then just to the length needed. With nnz = 10, nnzc = 8 leaves la at 20 and nnzc =
        // 15 makes it 25.
        EXPECT_EQ(la, std::max(2 * nnz, nnz + nnzc));
        Integer position, code;
        // The entries of the factors have to pass as a sparse matrix of their own, with row and
        // column numbers from 1 to n.
        f11jaz(n, nnzc, row + nnz, column + nnz, matrix.symmetric, &position, &code);
        EXPECT_EQ(code, 0);
        // Positions count from the beginning of the whole array, not from the first entry of the
        // factors. The last element of start is one past the end, so that row i ends before
        // start[i + 1] for the last row too.
        EXPECT_EQ(start[0], nnz + 1);
        EXPECT_EQ(start[n], nnz + nnzc + 1);
        return *this;
    }
};

// The tolerance is absolute, and 0 asks for equal numbers. A NaN in either matrix fails.
void expect_equal(const std::vector<Vector>& got, const std::vector<Vector>& want, double tolerance)
{
    for (std::size_t i = 0; i < want.size(); ++i)
        for (std::size_t j = 0; j < want.size(); ++j) EXPECT_NEAR(got[i][j], want[i][j], tolerance) << i << ", " << j;
}

// About five entries in a row, with zeros on the diagonal here and there.
SparseMatrix random_matrix(Integer n, bool symmetric)
{
    // The seed is fixed, so each call with the same arguments gives the same matrix, and tests may
    // build it again instead of passing it around. The numbers are drawn while the loops run, so
    // another order of the loops or of the conditions changes all matrices.
    std::mt19937 random(11);
    std::uniform_real_distribution<double> value(-1.0, 1.0);
    SparseMatrix matrix{n, symmetric, {}, {}, {}};
    for (Integer i = 1; i <= n; ++i)
        for (Integer j = 1; j <= (symmetric ? i : n); ++j)
            if (i == j && (symmetric || i % 7 != 3)) matrix.add(i, j, symmetric ? 4.0 : 1.0 + value(random));
            else if (i != j && random() % n < 4) matrix.add(i, j, value(random));
    return matrix;
}

// Three unknowns that all others depend on, among neighbours that only know each other.
SparseMatrix with_long_rows(Integer n, bool symmetric)
{
    SparseMatrix matrix{n, symmetric, {}, {}, {}};
    // Counts from 1 like i and j, so for n = 60 the long rows are 1, 30 and 60.
    const auto is_long = [n](Integer i) { return i == 1 || i == n / 2 || i == n; };
    for (Integer i = 1; i <= n; ++i)
        for (Integer j = 1; j <= (symmetric ? i : n); ++j) {
            if (i == j) matrix.add(i, j, is_long(i) ? 40.0 : 20.0 + 0.01 * i);
            else if (is_long(i) || is_long(j)) matrix.add(i, j, (i + j) % 10 == 1 ? 8.0 : 0.5 + 0.002 * (i + j));
            else if (i == j + 1 || j == i + 1) matrix.add(i, j, -1.0);
        }
    return matrix;
}

// Neighbours, and before them a condition on all of them.
SparseMatrix with_condition(Integer n, bool symmetric)
{
    SparseMatrix matrix{n, symmetric, {}, {}, {}};
    for (Integer i = 1; i <= n; ++i)
        for (Integer j = 1; j <= (symmetric ? i : n); ++j) {
            if (i == j) matrix.add(i, j, 4.0);
            else if (i == 1 || j == 1) matrix.add(i, j, 0.01);
            else if (i == j + 1 || j == i + 1) matrix.add(i, j, -1.0);
        }
    return matrix;
}

// A permutation of 1 to n, the same at each call with the same seed.
std::vector<Integer> shuffled(Integer n, unsigned seed)
{
    std::vector<Integer> order(n);
    std::iota(order.begin(), order.end(), 1);
    std::shuffle(order.begin(), order.end(), std::mt19937(seed));
    return order;
}

// Nothing is dropped with a tolerance of 0 and no limit by level (-1), nor with a limit of n = 40,
// since each level takes another pivot and can't get that high. The product must then be the
// matrix up to rounding.
TEST(IncompleteFactors, WithAllFillInAreThoseOfTheMatrix)
{
    const SparseMatrix general = random_matrix(40, false), symmetric = random_matrix(40, true);
    // Elimination without pivoting is left out, as random_matrix leaves some diagonal elements of
    // a general matrix empty.
    for (const auto pivoting : {Xel_SparseNsym_PartialPiv, Xel_SparseNsym_CompletePiv})
        for (const Integer lfill : {-1, 40}) {
            Factors factors(general);
            factors.factorise_lu(lfill, 0.0, pivoting, Xel_SparseNsym_UnModFact);
            EXPECT_EQ(factors.npivm, 0);
            expect_equal(factors.product(), general.dense(), 1e-11);
        }
    for (const auto pivoting : {Xel_SparseSym_NoPiv, Xel_SparseSym_MarkPiv, Xel_SparseSym_UserPiv})
        for (const Integer lfill : {-1, 40}) {
            Factors factors(symmetric);
            // The order is set for all three strategies, but only Xel_SparseSym_UserPiv may follow
            // it. The other two have to overwrite it with their own.
            const std::vector<Integer> order = factors.p = shuffled(40, 5);
            // Modified factors add to the diagonal what they drop. Nothing is dropped here, so
            // they must be the plain ones.
            factors.factorise_cholesky(lfill, 0.0, pivoting, Xel_SparseSym_ModFact);
            EXPECT_EQ(factors.npivm, 0);
            EXPECT_EQ(factors.p == order, pivoting == Xel_SparseSym_UserPiv);
            expect_equal(factors.product(), symmetric.dense(), 1e-13);
        }

    // 5 * 8 * 1 = 40 unknowns. Rows and columns get the same order below, which keeps the diagonal
    // elements of the matrix on the diagonal, where they serve as pivots.
    const SparseMatrix stable = discretise({.sides = {5, 8, 1}, .wind = 0.5});
    Factors factors(stable);
    const std::vector<Integer> rows = factors.p = shuffled(40, 1);
    factors.q = rows;
    factors.factorise_lu(-1, 0.0, Xel_SparseNsym_UserPiv, Xel_SparseNsym_UnModFact);
    EXPECT_EQ(factors.p, rows);
    expect_equal(factors.product(), stable.dense(), 1e-13);
}

// Without a limit, long rows are subtracted many at a time. A limit by level, however high, does it one by one.
TEST(IncompleteFactors, OfLongRowsAreTheSameWithoutALimit)
{
    // Long rows bring the short ones below them elements of the same size, the first of which becomes the pivot.
    SparseMatrix ties{40, false, {}, {}, {}};
    // Row 1 is 4, 1, 1 and so on, and row 16 has 4 in column 1. Subtracting row 1 from it once
    // leaves -1 in all columns from 2 to 40 but its own, where 0.1 - 1 = -0.9 remains. Which of
    // the equal elements is taken then depends on the order in which they are compared, and both
    // ways of elimination must agree on it.
    for (Integer i = 1; i <= 40; ++i) {
        if (i > 15) ties.add(i, 1, 4.0);
        ties.add(i, i, i > 15 ? 0.1 : 4.0);
        for (Integer j = i + 1; i <= 15 && j <= 40; ++j) ties.add(i, j, 1.0);
    }
    const SparseMatrix grid = discretise({.sides = {28, 6, 1}, .wind = 0.5});
    for (const SparseMatrix& matrix : {grid, random_matrix(150, false), ties})
        for (const auto pivoting : {Xel_SparseNsym_NoPiv, Xel_SparseNsym_PartialPiv, Xel_SparseNsym_CompletePiv}) {
            SCOPED_TRACE(testing::Message() << matrix.n << ", " << pivoting);
            Factors factors(matrix), by_level(matrix);
            factors.factorise_lu(-1, 0.0, pivoting, Xel_SparseNsym_UnModFact);
            // No level reaches n, so this keeps all fill-in just as -1 does, but on the other path
            // through the elimination.
            by_level.factorise_lu(matrix.n, 0.0, pivoting, Xel_SparseNsym_UnModFact);
            EXPECT_EQ(factors.npivm, by_level.npivm);
            EXPECT_EQ(factors.q, by_level.q);
            EXPECT_EQ(factors.start, by_level.start);
            // Compares without a tolerance: both paths must do the same operations in the same
            // order, down to the rounding. The range covers the matrix and all factor entries, and
            // the test of start above has shown that both have the same number of them.
            EXPECT_TRUE(std::equal(factors.a, factors.a + factors.start.back() - 1, by_level.a));
            // A replaced pivot changes the matrix that the factors belong to. That can happen
            // without pivoting where a diagonal element is missing; then only the agreement of
            // both paths counts.
            if (factors.npivm == 0) expect_equal(factors.product(), matrix.dense(), 1e-11);
        }
}

// An element of a row: its value and its level of fill-in, absent below 0.
struct Element {
    double value = 0.0;
    Integer level = -1;
};

// Elimination without pivoting, on full rows: the pivots on the diagonal, multipliers to their left and what is left of
// the rows to their right, divided by the pivot.
std::vector<std::vector<Element>> eliminate_by_definition(const SparseMatrix& matrix, Integer lfill, double least,
                                                          bool modified)
{
    std::vector<std::vector<Element>> rows(matrix.n, std::vector<Element>(matrix.n));
    matrix.for_each([&](Integer i, Integer j, double value) { rows[i][j] = {value, 0}; });
    for (Integer i = 0; i < matrix.n; ++i) {
        double dropped = 0.0;
        // Pivot rows are taken from left to right, because fill-in left of the diagonal needs
        // eliminating in its turn. Row k is already divided by its pivot while row i is not, so
        // the product of the two elements is the whole change.
        for (Integer k = 0; k < i; ++k) {
            if (rows[i][k].level < 0) continue;
            for (Integer j = k + 1; j < matrix.n; ++j) {
                if (rows[k][j].level < 0) continue;
                const double change = -rows[i][k].value * rows[k][j].value;
                // Two elements of the matrix, both of level 0, make fill-in of level 1; one of
                // level 1 with one of level 0 makes level 2, which lfill = 1 drops. An element
                // that is there keeps the level it first got, even if a later change has a lower
                // one.
                const Integer level = std::max(rows[i][k].level, rows[k][j].level) + 1;
                if (rows[i][j].level >= 0) rows[i][j].value += change;
                else if (lfill >= 0 ? level <= lfill : std::fabs(change) >= least) rows[i][j] = {change, level};
                else dropped += change;
            }
        }
        // This has to come before the division, as the rows below use the final pivot. It keeps
        // the sum of the row: what is dropped in one column is added in another.
        if (modified) rows[i][i].value += dropped;
        for (Integer j = i + 1; j < matrix.n; ++j) rows[i][j].value /= rows[i][i].value;
    }
    // The multipliers stay undivided until now because the elimination above needs them so.
    // Dividing earlier would divide each change by the pivot twice.
    for (Integer i = 0; i < matrix.n; ++i)
        for (Integer k = 0; k < i; ++k) rows[i][k].value /= rows[k][k].value;
    return rows;
}

void expect_fill_in(const SparseMatrix& matrix, Integer lfill, bool modified)
{
    // The tolerance given to the routine is relative to the largest element of the matrix. The
    // reference takes an absolute one, so it gets the product of both.
    const double dtol = 0.01, largest_element = largest(matrix.a);
    Factors factors(matrix);
    factors.factorise_lu(lfill, dtol, Xel_SparseNsym_NoPiv,
                         modified ? Xel_SparseNsym_ModFact : Xel_SparseNsym_UnModFact);
    const auto want = eliminate_by_definition(matrix, lfill, dtol * largest_element, modified);
    Integer entries = 0;
    for (Integer i = 0; i < matrix.n; ++i)
        for (const Element& element : want[i]) entries += element.level >= 0;
    // Equal numbers of entries, together with the loop below, which finds each entry of the
    // factors in the reference, mean that both keep the same places.
    EXPECT_EQ(factors.nnzc, entries);
    for (Integer k = factors.nnz; k < factors.nnz + factors.nnzc; ++k) {
        // Without pivoting the order of elimination is that of the matrix, so these numbers index
        // the reference directly.
        const Integer i = factors.row[k] - 1, j = factors.column[k] - 1;
        EXPECT_GE(want[i][j].level, 0);
        EXPECT_NEAR(i == j ? 1.0 / factors.a[k] : factors.a[k], want[i][j].value, 1e-14);
    }
}

TEST(IncompleteFactors, KeepTheFillInThatWasAskedFor)
{
    // 6 * 5 * 2 = 60 unknowns with a different coupling in each direction, so that elements of the
    // same level differ in size.
    const SparseMatrix grid = discretise({.sides = {6, 5, 2}, .diffusion = {1.0, 0.3, 0.1}, .wind = 0.15});
    const SparseMatrix long_rows = with_long_rows(60, false), condition = with_condition(150, false);
    for (const bool modified : {false, true})
        for (const Integer lfill : {0, 1, 2, 4, -1}) {
            // A limit of -1 selects the drop tolerance of expect_fill_in; the others limit by
            // level.
            SCOPED_TRACE(lfill);
            expect_fill_in(grid, lfill, modified);
            expect_fill_in(long_rows, lfill, modified);
            expect_fill_in(condition, lfill, modified);
        }
}

TEST(IncompleteFactors, OfASymmetricMatrixAreItsLowerHalf)
{
    // Dropping by level knows no order, so both ways of elimination must come to the same.
    const Equation equation{.sides = {5, 5, 2}, .diffusion = {1.0, 0.3, 0.1}};
    for (const Integer lfill : {0, 1, 3}) {
        Factors symmetric(discretise(equation, true)), general(discretise(equation));
        symmetric.factorise_cholesky(lfill, 0.0, Xel_SparseSym_NoPiv, Xel_SparseSym_UnModFact);
        general.factorise_lu(lfill, 0.0, Xel_SparseNsym_NoPiv, Xel_SparseNsym_UnModFact);
        expect_equal(symmetric.product(), general.product(), 1e-14);
    }
    for (const auto pivoting : {Xel_SparseSym_NoPiv, Xel_SparseSym_UserPiv}) {
        Factors symmetric(with_long_rows(60, true)), general(with_long_rows(60, false));
        // General factors need the same order for rows and columns, or their pivots would not be
        // those of the symmetric ones. Without pivoting the given order must have no effect on
        // either.
        symmetric.p = general.p = general.q = shuffled(60, 3);
        symmetric.factorise_cholesky(0, 0.0, pivoting, Xel_SparseSym_UnModFact);
        general.factorise_lu(0, 0.0, pivoting == Xel_SparseSym_NoPiv ? Xel_SparseNsym_NoPiv : Xel_SparseNsym_UserPiv,
                             Xel_SparseNsym_UnModFact);
        expect_equal(symmetric.product(), general.product(), 1e-13);
    }
}

TEST(IncompleteFactors, ModifiedOnesKeepTheSumsOfRows)
{
    const Equation equation{.sides = {5, 5, 2}, .diffusion = {1.0, 0.3, 0.1}};
    // Each pair is the same matrix twice, whole for LU and as its lower half for Cholesky.
    const std::pair<SparseMatrix, SparseMatrix> matrices[] = {{discretise(equation), discretise(equation, true)},
                                                              {with_condition(150, false), with_condition(150, true)}};
    for (const auto& [whole, lower] : matrices)
        for (const auto& [lfill, dtol] : {std::pair(0, 0.0), {1, 0.0}, {-1, 0.05}, {-1, 0.5}}) {
            // A matrix times a vector of ones gives the sums of its rows. They have to be
            // positive, as the tolerance below is a fraction of them.
            const Vector sums = whole.times(Vector(whole.n, 1.0));
            Factors general(whole), symmetric(lower);
            general.factorise_lu(lfill, dtol, Xel_SparseNsym_NoPiv, Xel_SparseNsym_ModFact);
            symmetric.factorise_cholesky(lfill, dtol, Xel_SparseSym_NoPiv, Xel_SparseSym_ModFact);
            for (const Factors* factors : {&general, &symmetric}) {
                const auto product = factors->product();
                // An element dropped from a lower half stands for two of the whole matrix, in row
                // i and in row j, so both diagonal elements have to take their share for these
                // sums to hold.
                for (Integer i = 0; i < whole.n; ++i)
                    EXPECT_NEAR(std::accumulate(product[i].begin(), product[i].end(), 0.0), sums[i], 1e-12 * sums[i]);
            }
        }
}

SparseMatrix small_matrix(Integer n, bool symmetric, std::vector<Integer> row, std::vector<Integer> column, Vector a)
{
    // SparseMatrix lists the values before the row and column numbers, unlike the parameters here.
    return {n, symmetric, std::move(a), std::move(row), std::move(column)};
}

// The same equations with other units: unknown i and its equation are multiplied by a power of two.
template <class Unit>
SparseMatrix in_units(SparseMatrix matrix, Unit unit)
{
    // Rows and columns get the same factors, so a symmetric matrix stays symmetric. Powers of two
    // change only the exponents, so results can be compared without a tolerance.
    for (std::size_t k = 0; k < matrix.a.size(); ++k) matrix.a[k] *= unit(matrix.row[k]) * unit(matrix.column[k]);
    return matrix;
}

TEST(IncompleteFactors, HaveTheSamePivotsInAnyUnit)
{
    // Displacements and rotations, or conductances from nano to mega.
    const auto mixed = [](Integer i) { return std::ldexp(1.0, i % 3 * 20); };
    const Equation equation{.sides = {8, 8, 1}};
    Factors general(in_units(discretise(equation), mixed)), symmetric(in_units(discretise(equation, true), mixed));
    EXPECT_EQ(general.factorise_lu(-1, 0.0, Xel_SparseNsym_NoPiv, Xel_SparseNsym_UnModFact).npivm, 0);
    EXPECT_EQ(symmetric.factorise_cholesky(-1, 0.0, Xel_SparseSym_MarkPiv, Xel_SparseSym_UnModFact).npivm, 0);

    // A pivot that is missing.
    SparseMatrix matrix = discretise(equation);
    matrix.a[0] = 0.0;
    // Both factors of each element are 2^20, so the whole matrix is multiplied by 2^40.
    Factors plain(matrix), large(in_units(matrix, [](Integer) { return 0x1p20; }));
    for (Factors* factors : {&plain, &large})
        EXPECT_EQ(factors->factorise_lu(0, 0.0, Xel_SparseNsym_NoPiv, Xel_SparseNsym_UnModFact).npivm, 1);
    // The multipliers and the rows divided by their pivots are ratios and stay the same, while the
    // reciprocals of the pivots shrink by 2^40. This includes the pivot put in for the missing
    // one, which therefore has to grow with the matrix.
    for (Integer k = plain.nnz; k < plain.nnz + plain.nnzc; ++k)
        EXPECT_EQ(large.a[k], plain.row[k] == plain.column[k] ? plain.a[k] * 0x1p-40 : plain.a[k]);
}

TEST(IncompleteFactors, ReplaceUselessPivotsAndCountThem)
{
    // With nnz = 2 the factors start at a[2]. The pivot 0 has no neighbours and is replaced by 1;
    // the other gives 1 / 2.
    Factors zero(small_matrix(2, false, {1, 2}, {1, 2}, {0.0, 2.0}));
    zero.factorise_lu(0, 0.0, Xel_SparseNsym_NoPiv, Xel_SparseNsym_UnModFact);
    EXPECT_EQ(zero.npivm, 1);
    EXPECT_EQ(zero.a[2], 1.0);
    EXPECT_EQ(zero.a[3], 0.5);

    // The second row has nothing but a zero left, unless it may keep its fill-in.
    Factors helped(small_matrix(3, false, {1, 1, 2, 2, 3, 3}, {1, 3, 1, 2, 2, 3}, {1.0, 1.0, 1.0, 0.0, 1.0, 1.0}));
    helped.factorise_lu(0, 0.0, Xel_SparseNsym_CompletePiv, Xel_SparseNsym_UnModFact);
    // A negative count tells that pivots were saved by extra fill-in and none was replaced. The
    // product is then the matrix exactly.
    EXPECT_EQ(helped.npivm, -1);
    expect_equal(helped.product(), helped.matrix.dense(), 0.0);

    // A diagonal element that is missing becomes the sum of its neighbours, or 1 without any.
    Factors missing(small_matrix(3, true, {2, 3}, {1, 3}, {-5.0, -1.0}));
    missing.factorise_cholesky(0, 0.0, Xel_SparseSym_NoPiv, Xel_SparseSym_UnModFact);
    EXPECT_EQ(missing.npivm, 3);
    EXPECT_EQ(missing.a[missing.start[1] - 2], 1.0 / 5.0);
    EXPECT_EQ(missing.a[missing.start[3] - 2], 1.0);

    Factors raised(small_matrix(1, true, {1}, {1}, {2.0}));
    // The last argument raises the diagonal by that fraction: 2 * (1 + 0.25) = 2.5.
    raised.factorise_cholesky(0, 0.0, Xel_SparseSym_NoPiv, Xel_SparseSym_UnModFact, 0.25);
    EXPECT_EQ(raised.a[1], 1.0 / 2.5);
}

TEST(IncompleteFactors, DontDependOnTheUnitsOfTheMatrix)
{
    SparseMatrix matrix = discretise({.sides = {10, 10, 1}, .wind = 0.3});
    // All elements are far below rounding errors of numbers around 1, so a pivot held against a
    // fixed limit would be counted as useless. With no replaced pivots and no fill-in, the factors
    // have as many entries as the matrix.
    for (double& element : matrix.a) element *= 1e-20;
    Factors factors(matrix);
    factors.factorise_lu(0, 0.0, Xel_SparseNsym_NoPiv, Xel_SparseNsym_UnModFact);
    EXPECT_EQ(factors.npivm, 0);
    EXPECT_EQ(factors.nnzc, matrix.nnz());
}

TEST(IncompleteFactors, FindAPivotBesideANan)
{
    // The second row has no column left.
    Factors f({2, false, {NAN, 1.0}, {1, 2}, {1, 1}});
    // Called directly, because check_storage() compares the arrays with the matrix, and a NaN is
    // not equal to itself.
    f11dac(2, 2, &f.a, &f.la, &f.row, &f.column, 0, 0.0, Xel_SparseNsym_PartialPiv, Xel_SparseNsym_UnModFact,
           f.p.data(), f.q.data(), f.start.data(), f.diagonal.data(), &f.nnzc, &f.npivm, &f.fail);
    EXPECT_EQ(f.fail.code, XE_NOERROR);
    // Both rows have their only element in column 1. The first takes it in spite of the NaN, and
    // the second must still get column 2, or q would be no permutation.
    EXPECT_EQ(f.q, (std::vector<Integer>{1, 2}));
}

TEST(IncompleteFactors, ChooseShortRowsFirst)
{
    // Row 3 has a single element and goes first. That takes column 3 away from row 2, which then
    // has one element left against two in row 1.
    Factors general(small_matrix(3, false, {1, 1, 2, 2, 3}, {1, 2, 2, 3, 3}, {3.0, 1.0, 3.0, 1.0, 3.0}));
    general.factorise_lu(0, 0.0, Xel_SparseNsym_CompletePiv, Xel_SparseNsym_UnModFact);
    EXPECT_EQ(general.p, (std::vector<Integer>{3, 2, 1}));

    // A chain of five unknowns, whose two ends have the fewest elements. Both ends are alike, and
    // the smaller number wins.
    const SparseMatrix line = discretise({.sides = {5, 1, 1}}, true);
    Factors symmetric(line);
    symmetric.factorise_cholesky(0, 0.0, Xel_SparseSym_MarkPiv, Xel_SparseSym_UnModFact);
    EXPECT_EQ(symmetric.p[0], 1);
    EXPECT_EQ(symmetric.nnzc, line.nnz());  // in this order there is no fill-in to drop
    expect_equal(symmetric.product(), line.dense(), 1e-15);
}

// The rows of a symmetric matrix in the order of elimination: of those with the fewest elements left, the one with the
// largest pivot.
std::vector<Integer> order_by_definition(const SparseMatrix& matrix)
{
    const Integer n = matrix.n;
    // All of the matrix, not only its lower half, since rows are counted across all columns.
    std::vector<Vector> left = matrix.dense();
    std::vector<Integer> order, remaining(n);
    std::iota(remaining.begin(), remaining.end(), 0);
    while (!remaining.empty()) {
        const auto rank = [&](Integer i) {
            const auto is_there = [&](Integer j) { return left[i][j] != 0.0; };
            // Tuples compare from the left: the number of elements in the remaining columns, then
            // the pivot, negated so that the largest comes first, then the number of the row,
            // which settles all ties. An element that cancels to exactly 0 is not counted.
            return std::tuple(std::count_if(remaining.begin(), remaining.end(), is_there), -std::fabs(left[i][i]), i);
        };
        const Integer p = *std::min_element(remaining.begin(), remaining.end(),
                                            [&](Integer i, Integer j) { return rank(i) < rank(j); });
        order.push_back(p + 1);
        // The pivot must leave the list before the update: row p and column p are read for all
        // others and would be overwritten if p were still among them.
        std::erase(remaining, p);
        for (const Integer i : remaining)
            for (const Integer j : remaining) left[i][j] -= left[i][p] / left[p][p] * left[p][j];
    }
    return order;
}

TEST(IncompleteFactors, ChooseTheShortestRowAmongManyThatChange)
{
    // All diagonal elements start as 4, so among rows of the same length the first choices fall to
    // the lowest number. Small and larger matrices alike must follow the definition exactly.
    for (Integer n = 5; n <= 60; ++n) {
        const SparseMatrix matrix = random_matrix(n, true);
        Factors factors(matrix);
        factors.factorise_cholesky(-1, 0.0, Xel_SparseSym_MarkPiv, Xel_SparseSym_UnModFact);
        EXPECT_EQ(factors.p, order_by_definition(matrix));
    }
}

// Joints with several unknowns each, all of which are tied to the same large body: first the unknowns of each joint have
// entries in the same columns, in the end all that remain.
SparseMatrix joints_on_a_body(Integer joints, Integer unknowns, Integer body)
{
    std::mt19937 random(7);
    std::uniform_real_distribution<double> value(0.1, 1.0);
    SparseMatrix matrix{joints * unknowns + body, true, {}, {}, {}};
    for (Integer i = 0; i < matrix.n; ++i)
        for (Integer j = 0; j <= i; ++j) {
            // Tied means that exactly one of the two unknowns is in the body. Two unknowns of the
            // body have no element in common to begin with. For 9 joints of 5 and a body of 150,
            // an unknown of a joint has 5 + 150 = 155 elements and one of the body 1 + 45 = 46, so
            // elimination starts in the body, and its first pivot connects all joints.
            const bool is_in_body = i >= joints * unknowns, is_tied = is_in_body != (j >= joints * unknowns);
            // At least 1.1 * n, more than the sum of all others in a row, as these are at most 1
            // each. The pivots therefore stay positive and none has to be replaced.
            if (i == j) matrix.add(i + 1, j + 1, matrix.n * (1.0 + value(random)));
            else if (is_tied || (!is_in_body && i / unknowns == j / unknowns)) matrix.add(i + 1, j + 1, value(random));
        }
    return matrix;
}

TEST(IncompleteFactors, AreThoseOfTheMatrixWhereManyRowsAreAlike)
{
    const SparseMatrix matrix = joints_on_a_body(9, 5, 150);
    Factors factors(matrix);
    factors.factorise_cholesky(-1, 0.0, Xel_SparseSym_MarkPiv, Xel_SparseSym_UnModFact);
    EXPECT_EQ(factors.npivm, 0);
    EXPECT_EQ(factors.p, order_by_definition(matrix));
    expect_equal(factors.product(), matrix.dense(), 1e-11);

    // The second pivot and the third one have turned negative.
    Factors replaced(small_matrix(3, true, {1, 2, 3, 3}, {1, 1, 1, 2}, {4.0, 2.0, 2.0, 2.0}));
    replaced.factorise_cholesky(-1, 0.0, Xel_SparseSym_MarkPiv, Xel_SparseSym_UnModFact);
    EXPECT_EQ(replaced.npivm, 2);
    EXPECT_EQ(Vector(replaced.a + replaced.nnz, replaced.a + replaced.nnz + replaced.nnzc),
              (Vector{0.25, 0.5, 1.0, 0.5, 1.0, 1.0}));
}

// Ten conditions on all unknowns may stand anywhere, also where each is long both as a row and as a column.
TEST(IncompleteFactors, SeveralLongRowsMayStandAnywhere)
{
    constexpr Integer n = 30000, conditions = 10;
    const auto time_with = [](Integer first, Integer distance) {
        SparseMatrix matrix{n, true, {}, {}, {}};
        // A condition in row i has i - 1 elements to its left and about n - i below it, so about n
        // wherever it stands. Matrices with the long rows in different places are therefore of
        // similar size, and their times can be compared.
        const auto is_long = [&](Integer i) { return i >= first && (i - first) % distance == 0; };
        std::vector<Integer> before;  // the long rows
        for (Integer i = 1; i <= n; ++i) {
            if (is_long(i)) {
                for (Integer j = 1; j < i; ++j) matrix.add(i, j, 0.1);
                before.push_back(i);
            } else {
                for (const Integer j : before)
                    if (j < i - 1) matrix.add(i, j, 0.1);
                if (i > 1) matrix.add(i, i - 1, -1.0);
            }
            matrix.add(i, i, is_long(i) ? n : 4.0);
        }
        Factors factors(matrix);
        // Processor time of the factorisation and of check_storage(); building the matrix and
        // copying it into Factors are over by now.
        const std::clock_t begin = std::clock();
        factors.factorise_cholesky(0, 0.0, Xel_SparseSym_NoPiv, Xel_SparseSym_UnModFact);
        EXPECT_EQ(factors.fail.code, XE_NOERROR);
        return static_cast<double>(std::clock() - begin) / CLOCKS_PER_SEC;
    };
    const double at_the_end = time_with(n - conditions + 1, 1), all_over = time_with(n / 2, n / 2 / conditions);
    // The limit is relative to the other arrangement, so the speed of the machine matters little.
    // The 0.2 seconds allow for disturbances when both times are short.
    EXPECT_LT(all_over, 8.0 * at_the_end + 0.2);
}

TEST(IncompleteFactors, SolveWithTheMatrixThatTheyStandFor)
{
    const SparseMatrix general = random_matrix(30, false), symmetric = random_matrix(30, true);
    const Vector y = smooth_vector(30);
    Vector x(30);
    Integer error = -1;
    Factors lu(general), cholesky(symmetric);
    // Level 1 may drop fill-in, so x is checked against the product of the factors and not against
    // the matrix.
    lu.factorise_lu(1, 0.0, Xel_SparseNsym_CompletePiv, Xel_SparseNsym_UnModFact);
    const std::vector<Vector> m = lu.product();
    for (const bool transposed : {false, true}) {
        f11dbf(transposed ? "T" : "N", 30, lu.a, lu.la, lu.row, lu.column, lu.p.data(), lu.q.data(), lu.start.data(),
               lu.diagonal.data(), "C", y.data(), x.data(), &error);
        ASSERT_EQ(error, 0);
        for (Integer i = 0; i < 30; ++i) {
            double sum = 0.0;
            for (Integer j = 0; j < 30; ++j) sum += (transposed ? m[j][i] : m[i][j]) * x[j];
            // Pivots of a random matrix may be small and x large, so the tolerance grows with x.
            EXPECT_NEAR(sum, y[i], 1e-11 * largest(x));
        }
    }
    cholesky.factorise_cholesky(1, 0.0, Xel_SparseSym_MarkPiv, Xel_SparseSym_UnModFact);
    f11jbc(30, cholesky.a, cholesky.la, cholesky.row, cholesky.column, cholesky.p.data(), cholesky.start.data(),
           Xel_SparseSym_Check, y.data(), x.data(), &error);
    ASSERT_EQ(error, 0);
    const std::vector<Vector> s = cholesky.product();
    for (Integer i = 0; i < 30; ++i)
        EXPECT_NEAR(std::inner_product(x.begin(), x.end(), s[i].begin(), 0.0), y[i], 1e-13);
}

// Whatever single number of the factors changes, the check finds it or solving stays inside of all arrays, which the
// sanitizers watch.
TEST(IncompleteFactors, AreNeverFollowedOutOfTheirArrays)
{
    Factors lu(discretise({.sides = {3, 2, 1}, .wind = 0.5})), cholesky(discretise({.sides = {3, 2, 1}}, true));
    lu.factorise_lu(1, 0.0, Xel_SparseNsym_NoPiv, Xel_SparseNsym_UnModFact);
    cholesky.factorise_cholesky(1, 0.0, Xel_SparseSym_NoPiv, Xel_SparseSym_UnModFact);
    const Vector y = smooth_vector(6);
    Vector x(6);
    for (Factors* factors : {&lu, &cholesky}) {
        const auto solve = [&] {
            Integer error = -1;
            if (factors->matrix.symmetric)
                f11jbc(6, factors->a, factors->la, factors->row, factors->column, factors->p.data(),
                       factors->start.data(), Xel_SparseSym_Check, y.data(), x.data(), &error);
            else
                f11dbf("N", 6, factors->a, factors->la, factors->row, factors->column, factors->p.data(),
                       factors->q.data(), factors->start.data(), factors->diagonal.data(), "C", y.data(), x.data(),
                       &error);
            // It starts as -1, which the test below does not accept, so a routine that leaves it
            // unset is noticed.
            return error;
        };
        struct Numbers {
            Integer *first, count;
        };
        // Every index that solving reads: the order, the start of the rows and the row and column
        // numbers of the factors. The values themselves can't lead out of an array.
        std::vector<Numbers> all = {{factors->p.data(), 6},
                                    {factors->start.data(), 7},
                                    {factors->row + factors->nnz, factors->nnzc},
                                    {factors->column + factors->nnz, factors->nnzc}};
        if (!factors->matrix.symmetric) {
            all.push_back({factors->q.data(), 6});
            all.push_back({factors->diagonal.data(), 6});
        }
        for (const auto& [first, count] : all)
            for (Integer k = 0; k < count; ++k)
                for (const Integer wrong :
                     {INT32_MIN, -1, 0, first[k] - 1, first[k] + 1, 7, factors->la + 2, INT32_MAX}) {
                    const Integer right = std::exchange(first[k], wrong);
                    const Integer error = solve();
                    // Error 3 is the refusal of the check. Success is accepted only if the number
                    // was not changed or is a column number, since another column can still make a
                    // valid row. A wrong number anywhere else has to be found.
                    EXPECT_TRUE(error == 3 ||
                                (error == 0 && (wrong == right || first == factors->column + factors->nnz)))
                        << error << " " << k << " " << wrong;
                    first[k] = right;
                }
        // All numbers are back in place, so solving must work again. Otherwise a later change
        // might be refused because of an earlier one.
        EXPECT_EQ(solve(), 0);
    }
}

TEST(IncompleteFactors, RefuseImpossibleArguments)
{
    struct Case {
        Integer n, nnz, la, lfill;
        double dtol;
        Integer pivoting, modified, code;
    };
    const double nan = std::nan("");
    for (const auto& [n, nnz, la, lfill, dtol, pivoting, modified, code] :
         {Case{0, 1, 4, 0, 0.0, Xel_SparseNsym_NoPiv, Xel_SparseNsym_ModFact, XE_INT_ARG_LT},
          Case{2, 0, 4, 0, 0.0, Xel_SparseNsym_NoPiv, Xel_SparseNsym_ModFact, XE_INT_2},
          Case{1, 2, 4, 0, 0.0, Xel_SparseNsym_NoPiv, Xel_SparseNsym_ModFact, XE_INT_2},
          Case{2, 2, 3, 0, 0.0, Xel_SparseNsym_NoPiv, Xel_SparseNsym_ModFact, XE_2_INT_ARG_LT},
          Case{2, 2, 4, -1, -1.0, Xel_SparseNsym_NoPiv, Xel_SparseNsym_ModFact, XE_REAL_INT_ARG_CONS},
          Case{2, 2, 4, -1, nan, Xel_SparseNsym_NoPiv, Xel_SparseNsym_ModFact, XE_REAL_INT_ARG_CONS},
          Case{2, 2, 4, 0, 0.0, 0, Xel_SparseNsym_ModFact, XE_BAD_PARAM},
          Case{2, 2, 4, 0, 0.0, Xel_SparseNsym_NoPiv, 0, XE_BAD_PARAM},
          Case{2, 2, 4, 0, 0.0, Xel_SparseNsym_NoPiv, Xel_SparseNsym_ModFact, XE_NONSYMM_MATRIX_DUP},
          Case{2, 1, 4, 0, 0.0, Xel_SparseNsym_UserPiv, Xel_SparseNsym_ModFact, XE_INVALID_ROWCOL_PIVOT}}) {
        // The arrays are on the stack and hold two elements, although la says 4. The routines must
        // refuse before they store a factor or replace an array.
        double values[] = {1.0, 1.0}, *a = values;
        // The entries are (2, 1) and (1, 1), whose rows are not in ascending order. The last case
        // passes only the first of them, so that the order of the entries is fine and p = {1, 1},
        // which is no permutation, is what gets refused.
        Integer rows[] = {2, 1}, columns[] = {1, 1}, *row = rows, *column = columns, length = la, nnzc = -1, npivm;
        Integer p[] = {1, 1}, q[] = {1, 2}, start[3], diagonal[2];
        ErrorRecord fail;
        f11dac(n, nnz, &a, &length, &row, &column, lfill, dtol, pivoting, modified, p, q, start, diagonal, &nnzc,
               &npivm, &fail);
        EXPECT_EQ(fail.code, code) << fail.message;
        // A refused call reports no entries of factors.
        EXPECT_EQ(nnzc, 0);

        const bool is_option = code == XE_BAD_PARAM;
        Xel_Sparse_Comm comm;
        // The options of both routines are different enumerations, so they are translated one by
        // one. An invalid 0 has to stay 0, or the symmetric routine would get valid options and
        // have nothing to refuse.
        f11jac(n, nnz, &a, &length, &row, &column, lfill, dtol, is_option && modified == 0 ? 0 : Xel_SparseSym_ModFact,
               0.0,
               is_option && pivoting == 0           ? 0
               : pivoting == Xel_SparseNsym_UserPiv ? Xel_SparseSym_UserPiv
                                                    : Xel_SparseSym_NoPiv,
               p, start, &nnzc, &npivm, &comm, &fail);
        // Two errors have a code of their own for symmetric matrices; the others are shared.
        EXPECT_EQ(fail.code, code == XE_NONSYMM_MATRIX_DUP     ? XE_SYMM_MATRIX_DUP
                             : code == XE_INVALID_ROWCOL_PIVOT ? XE_INVALID_ROW_PIVOT
                                                               : code)
            << fail.message;
    }
}

TEST(Relaxation, SolvesWithItsTriangles)
{
    // M = (D + w L) D^-1 (D + w U) / (w (2 - w))
    const double omega = 1.3;
    const SparseMatrix general = discretise({.sides = {4, 3, 1}, .wind = 0.5});
    const SparseMatrix symmetric = discretise({.sides = {4, 3, 1}}, true);
    for (const SparseMatrix* matrix : {&general, &symmetric}) {
        std::vector<Integer> start(13), diagonal(12);
        Vector reciprocal(12);
        for (Integer k = 0; k < matrix->nnz(); ++k) {
            // Each entry overwrites this, so the last one of a row leaves the position where the
            // next row starts. If the first row has entries 0 to 2, start[1] ends as 4. This needs
            // entries sorted by row and none of the rows empty.
            start[matrix->row[k]] = k + 2;
            if (matrix->row[k] == matrix->column[k]) {
                diagonal[matrix->row[k] - 1] = k + 1;
                reciprocal[matrix->row[k] - 1] = 1.0 / matrix->a[k];
            }
        }
        start[0] = 1;
        const Vector y = smooth_vector(12);
        for (const Integer transposed : {0, 1}) {
            // M is its own transpose if the matrix is symmetric, and f11jdz takes no such option.
            if (transposed && matrix->symmetric) continue;
            Vector x(12), half(12, 0.0), product(12, 0.0);
            if (matrix->symmetric)
                f11jdz(12, matrix->nnz(), matrix->a.data(), matrix->column.data(), start.data(), reciprocal.data(),
                       omega, y.data(), x.data());
            else
                f11ddz(transposed, 12, matrix->nnz(), matrix->a.data(), matrix->row.data(), matrix->column.data(),
                       start.data(), diagonal.data(), reciprocal.data(), omega, y.data(), x.data());
            // Adds (D + w U) or (D + w L) times a vector to the result, which therefore has to
            // start at 0. Exchanging i and j for the transposed matrix turns each triangle into
            // the other, so the formula above keeps its form.
            const auto multiply = [&](bool upper, const Vector& from, Vector& to) {
                matrix->for_each([&](Integer i, Integer j, double value) {
                    if (transposed) std::swap(i, j);
                    if (i == j) to[i] += value * from[i];
                    else if ((j > i) == upper) to[i] += omega * value * from[j];
                });
            };
            // The factors of M are applied from right to left: the upper triangle, the reciprocal
            // diagonal, the lower triangle and at last the division by 1.3 * 0.7 = 0.91. As x
            // solves M x = y, this has to give y again.
            multiply(true, x, half);
            for (Integer i = 0; i < 12; ++i) half[i] *= reciprocal[i];
            multiply(false, half, product);
            for (Integer i = 0; i < 12; ++i) EXPECT_NEAR(product[i] / (omega * (2.0 - omega)), y[i], 1e-14);
        }
    }
}

}  // namespace
}  // namespace xel::test
