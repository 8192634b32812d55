// Sparse LU factors, their solves and replacements of columns, against the matrix itself.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <utility>
#include <vector>

#include "linalg/sparse/element_lists.hpp"
#include "linalg/sparse/lu_factorisation.hpp"
#include "linalg/sparse/lu_solve.hpp"
#include "xel/internal/f01.h"

namespace {

using Vector = std::vector<double>;

// The reference that the factors are checked against: dense, indexed from 0, with element (i, j)
// at j * m + i. In a matrix of 3 rows, (1, 2) is a[7].
struct Matrix {
    Integer m, n;
    Vector a;  // by columns
    double& operator()(Integer i, Integer j) { return a[static_cast<std::size_t>(j) * m + i]; }
    double operator()(Integer i, Integer j) const { return a[static_cast<std::size_t>(j) * m + i]; }
    Vector times(const Vector& x) const
    {
        Vector y(m);
        for (Integer j = 0; j < n; ++j)
            for (Integer i = 0; i < m; ++i) y[i] += (*this)(i, j) * x[j];
        return y;
    }
    Vector transposed_times(const Vector& x) const
    {
        Vector y(n);
        for (Integer j = 0; j < n; ++j)
            for (Integer i = 0; i < m; ++i) y[j] += (*this)(i, j) * x[i];
        return y;
    }
    // By elimination with complete pivoting.
    Integer rank(double smallest_pivot = 1e-9) const
    {
        // Elimination destroys its operand, so it works on a copy and the matrix stays usable as
        // the reference.
        Matrix b = *this;
        for (Integer r = 0; r < std::min(m, n); ++r) {
            Integer p = r, q = r;
            for (Integer j = r; j < n; ++j)
                for (Integer i = r; i < m; ++i)
                    if (std::fabs(b(i, j)) > std::fabs(b(p, q))) p = i, q = j;
            // The pivot is the largest element left, so once it is below the limit the whole
            // remainder is too, and r pivots were found. The limit is absolute, not scaled by the
            // size of the elements.
            if (std::fabs(b(p, q)) < smallest_pivot) return r;
            for (Integer j = 0; j < n; ++j) std::swap(b(p, j), b(r, j));
            for (Integer i = 0; i < m; ++i) std::swap(b(i, q), b(i, r));
            // Both loops start at r + 1, so column r and row r are only read here and every
            // multiplier stays valid until the step is done.
            for (Integer j = r + 1; j < n; ++j)
                for (Integer i = r + 1; i < m; ++i) b(i, j) -= b(i, r) * b(r, j) / b(r, r);
        }
        return std::min(m, n);
    }
};

double distance(const Vector& a, const Vector& b)
{
    double largest = 0.0;
    for (std::size_t k = 0; k < a.size(); ++k) largest = std::max(largest, std::fabs(a[k] - b[k]));
    return largest;
}

// Owns the arrays that the f01 routines share. The constructor lists the elements, factorise()
// turns them into factors in the same arrays, and solve() and replace() then work on those. Row
// and column numbers count from 1 here, but from 0 in Matrix. Each call overwrites info, so it has
// to be looked at before the next one.
class Factors {
public:
    Integer m, n, nnz = 0, la, info = 0;
    // The filler -7 is no valid row, column or count, so a setting or result that was never
    // written doesn't pass for a plausible zero.
    std::vector<Integer> iparm = std::vector<Integer>(30, -7);
    Vector rparm = Vector(20, -7.0);
    Vector val, colmax;
    std::vector<Integer> rowidx, colidx, rowperm, colperm, colcount, rowcount, colstart, rowstart;

    // With keep false the object serves only for info and the rank; the tests never solve with it.
    Factors(const Matrix& a, Integer spare, bool keep = true) : m(a.m), n(a.n)
    {
        iparm[2] = 5;
        iparm[7] = keep;
        const double first[] = {10.0, 10.0, 3e-13, 3e-11, 3e-11, 3.0, 0.3, 0.6};
        std::copy(std::begin(first), std::end(first), rparm.begin());
        for (Integer j = 0; j < n; ++j)
            for (Integer i = 0; i < m; ++i)
                if (a(i, j) != 0.0) add(i + 1, j + 1, a(i, j));
        // The shortest length that is accepted, plus spare. For the identity of order 2 that is 2
        // + 2 * 4 = 10, and RefuseBadInput shows that 9 is too little.
        resize(nnz + 2 * (m + n) + spare);
    }
    // Only for use before resize(): afterwards the arrays already have la elements, and a new one
    // would land behind them instead of after the last element listed.
    void add(Integer row, Integer column, double value)
    {
        val.push_back(value);
        rowidx.push_back(row);
        colidx.push_back(column);
        ++nnz;
    }
    void resize(Integer length)
    {
        la = length;
        val.resize(la);
        rowidx.resize(la);
        colidx.resize(la);
    }
    void factorise()
    {
        // The lengths go by what an array is indexed with, not by its name: collist_ has one
        // element per row and rowlist_ one per column.
        for (auto* of_rows : {&rowperm, &rowcount, &rowstart, &collist_, &rowpos_}) of_rows->assign(m, -7);
        for (auto* of_columns : {&colperm, &colcount, &colstart, &rowlist_, &colpos_}) of_columns->assign(n, -7);
        colmax.assign(n, 0.0);
        // The list of elements goes in and the factors come out in the same three arrays, and nnz
        // is passed by address. To factorise again, the tests therefore build a new object from
        // the matrix.
        f01say(m, n, &nnz, la, iparm.data(), rparm.data(), val.data(), rowidx.data(), colidx.data(), rowperm.data(),
               colperm.data(), colcount.data(), rowcount.data(), colstart.data(), rowstart.data(), rowlist_.data(),
               collist_.data(), rowpos_.data(), colpos_.data(), colmax.data(), &info);
        EXPECT_EQ(info, iparm[9]);
    }
    // v has m elements and w has n. Mode 5 takes b in v and gives w with A w = b; mode 6 takes c
    // in w and gives v with A' v = c; mode 1 works on v alone, so w may be empty. Callers keep
    // their own copy of a right-hand side they still need.
    void solve(Integer mode, Vector& v, Vector& w)
    {
        f01sag(mode, m, n, v.data(), w.data(), la, iparm.data(), rparm.data(), val.data(), rowidx.data(), colidx.data(),
               rowperm.data(), colperm.data(), colcount.data(), rowcount.data(), colstart.data(), rowstart.data(),
               &info);
    }
    // column counts from 1. mode2 tells what v holds: 0 for a column of zeros, 1 for the plain
    // column, 2 for a column that has been through solve() with mode 1. v is a copy, so the
    // caller's vector survives.
    void replace(Integer mode1, Integer mode2, Integer column, Vector v)
    {
        double diag, vnorm;
        f01sbt(mode1, mode2, m, n, column, v.data(), nullptr, la, iparm.data(), rparm.data(), val.data(), rowidx.data(),
               colidx.data(), rowperm.data(), colperm.data(), colcount.data(), rowcount.data(), colstart.data(),
               rowstart.data(), &info, &diag, &vnorm);
    }
    Integer rank() const { return iparm[15]; }

private:
    std::vector<Integer> rowlist_, collist_, rowpos_, colpos_;
};

// GoogleTest builds a new fixture for each test, so every test starts from the same seed whatever
// ran before it. Within a test, one more or one fewer draw changes all the matrices that follow.
class SparseFactors : public testing::Test {
protected:
    std::mt19937_64 generator{11};
    // A new distribution for each draw leaves no value stored between calls; the whole state is in
    // the generator.
    double element() { return std::normal_distribution<double>()(generator); }
    bool chance(double share) { return std::uniform_real_distribution<double>()(generator) < share; }
    Vector vector(Integer size)
    {
        Vector v(size);
        for (double& x : v) x = element();
        return v;
    }
    // grade: the power of ten by which rows and columns differ in size.
    Matrix matrix(Integer m, Integer n, double density, double grade = 0.0)
    {
        Matrix a{m, n, Vector(static_cast<std::size_t>(m) * n)};
        Vector size(m);
        // Each row gets size 1 or 10^-grade with equal chance: with grade 8, 1 or 1e-8. A draw is
        // made even for grade 0, where both sizes are 1.
        for (double& s : size) s = std::pow(10.0, grade * (chance(0.5) ? 0.0 : -1.0));
        for (Integer j = 0; j < n; ++j)
            for (Integer i = 0; i < m; ++i)
                if (i == j || chance(density)) a(i, j) = size[i] * element();
        return a;
    }
    // A w = b and A' v = c, for right-hand sides that have solutions.
    void expect_solutions(Factors& factors, const Matrix& a, double tolerance)
    {
        // Products with A and A' lie in their ranges, so both systems can be solved even if A is
        // rectangular or short of rank. Solutions needn't be unique then, which is why residuals
        // are compared and not the vectors drawn.
        const Vector b = a.times(vector(a.n)), c = a.transposed_times(vector(a.m));
        Vector v = b, w(a.n);
        factors.solve(5, v, w);
        EXPECT_LT(distance(a.times(w), b), tolerance);
        w = c;
        factors.solve(6, v, w);
        EXPECT_LT(distance(a.transposed_times(v), c), tolerance);
    }
};

}  // namespace

TEST_F(SparseFactors, SolveBothSystems)
{
    struct Case {
        Integer n;
        double density, grade;
        Integer spare;
    };
    // The first two need no spare room, being diagonal. The dense pair with 3500 and 20000 runs
    // the same kind of matrix with little and with ample room.
    for (const Case& c : {Case{1, 1.0, 0.0, 0}, Case{30, 0.0, 0.0, 0}, Case{60, 0.05, 0.0, 4000},
                          Case{60, 0.05, 8.0, 4000}, Case{150, 0.02, 0.0, 9000}, Case{150, 0.03, 0.0, 40000},
                          Case{80, 0.5, 0.0, 3500}, Case{80, 0.5, 0.0, 20000}, Case{120, 0.04, 4.0, 8000}}) {
        SCOPED_TRACE(testing::Message() << c.n << ", " << c.density << ", " << c.grade << ", " << c.spare);
        const Matrix a = matrix(c.n, c.n, c.density, c.grade);
        Factors factors(a, c.spare);
        factors.factorise();
        for (Integer tries = 0; factors.info == 7 && tries < 3; ++tries) {  // once more, with as much as it needs
            // iparm[12] is a whole length, while the constructor adds 2 * (m + n) itself, so that
            // part is taken off. The new length is iparm[12] + nnz. The elements come from a, as
            // the failed call has worked on its arrays.
            factors = Factors(a, factors.iparm[12] - 2 * (a.m + a.n));
            factors.factorise();
        }
        ASSERT_EQ(factors.info, 0);
        EXPECT_EQ(factors.rank(), c.n);
        EXPECT_LE(factors.rparm[10], 10.0);
        expect_solutions(factors, a, 1e-9);
    }
}

TEST_F(SparseFactors, DependentColumnsAreFlagged)
{
    for (const auto& [m, n, dependent] : {std::array{40, 40, 3}, {60, 40, 5}, {40, 60, 0}, {50, 50, 1}})
        for (const Integer spare : {3000, 30000}) {
            SCOPED_TRACE(testing::Message() << m << " x " << n << ", " << dependent);
            Matrix a = matrix(m, n, 0.08);
            // Column 0 becomes zero, and column 3k a combination of columns 3k + 1 and 20 + k: for
            // k = 4, column 12 from 13 and 24. No source is itself a target, so each k costs one
            // column of rank. A new count must keep the two sets apart.
            for (Integer k = 0; k < dependent; ++k)
                for (Integer i = 0; i < m; ++i) a(i, 3 * k) = k == 0 ? 0.0 : a(i, 3 * k + 1) - 2.0 * a(i, 20 + k);
            const Integer rank = a.rank();
            Factors factors(a, spare), order_only(a, spare, false);
            factors.factorise();
            // Being short of columns counts as well: the 40 x 60 matrix has no column made
            // dependent, yet its rank can't exceed 40, so info is 1.
            EXPECT_EQ(factors.info, rank < n);
            EXPECT_EQ(factors.rank(), rank);
            EXPECT_EQ(factors.iparm[10], n - rank);
            // colperm lists the columns that gave pivots first. Those behind the rank must all be
            // marked by a colmax that isn't positive.
            EXPECT_EQ(std::count_if(factors.colperm.begin() + rank, factors.colperm.end(),
                                    [&](Integer j) { return factors.colmax[j - 1] <= 0.0; }),
                      n - rank);
            expect_solutions(factors, a, 1e-9);
            order_only.factorise();
            EXPECT_EQ(order_only.info, 0);
            EXPECT_EQ(order_only.rank(), rank);

            // With rank m every vector is in the range of A, and there is no unsolvable system to
            // try.
            if (rank == m) continue;
            Vector v = vector(m), w(n);  // outside the range of A
            factors.solve(5, v, w);
            EXPECT_EQ(factors.info, 1);
            EXPECT_GT(factors.rparm[19], 0.0);
        }
}

// The core beneath the exported workers, whose arrays count from 0.
TEST_F(SparseFactors, OfTheCoreSolveBothSystems)
{
    using namespace xel::sparse;
    constexpr Integer n = 50, la = 3000;
    const Matrix a = matrix(n, n, 0.1);
    // Two arrays of la, six of n in the factors and five of n in the scratch space: 2 * 3000 + 11
    // * 50 = 6550 numbers.
    std::vector<Integer> numbers(2 * la + 11 * n);
    Vector val(la), colmax(n);
    std::vector<LuRowNote> row_note(n);
    Integer* next = numbers.data();
    // Hands out the next piece and moves on, so pieces never overlap. The count in numbers must
    // cover all calls, as nothing is checked here.
    const auto take = [&](Integer count) { return std::exchange(next, next + count); };
    LuFactors f;
    f.m = f.n = n;
    f.la = la;
    f.val = val.data();
    f.rowidx = take(la);
    f.colidx = take(la);
    for (Integer** array : {&f.rowperm, &f.colperm, &f.colcount, &f.rowcount, &f.rowstart, &f.colstart})
        *array = take(n);
    const LuScratch scratch{take(n), take(n), take(n), take(n), row_note.data(), take(n)};
    Integer nnz = 0;
    for (Integer j = 0; j < n; ++j)
        for (Integer i = 0; i < n; ++i) {
            if (a(i, j) == 0.0) continue;
            f.val[nnz] = a(i, j);
            f.rowidx[nnz] = i;
            f.colidx[nnz++] = j;
        }
    LuStatistics statistics;
    ASSERT_EQ(factorise(f, {}, true, nnz, scratch, colmax.data(), statistics), LuInfo::done);

    const Vector x = vector(n);
    Vector v = a.times(x), w(n);
    // A = L U, so L comes first and works in place, then U carries v over to w. The transposed
    // system runs the other way round, U' before L'. The matrix is square and of full rank, so x
    // itself can be compared.
    solve_l(f, 0.0, v.data());
    EXPECT_EQ(solve_u(f, 0.0, v.data(), w.data()), 0.0);
    EXPECT_LT(distance(w, x), 1e-9);
    w = a.transposed_times(x);
    EXPECT_EQ(solve_u_transposed(f, 0.0, v.data(), w.data()), 0.0);
    solve_l_transposed(f, 0.0, v.data());
    EXPECT_LT(distance(v, x), 1e-9);
}

TEST_F(SparseFactors, FollowReplacedColumns)
{
    Integer full = 0;
    for (const auto& [m, n, grade] : {std::array{40, 40, 0}, {40, 40, 2}, {50, 35, 0}, {30, 45, 0}}) {
        SCOPED_TRACE(testing::Message() << m << " x " << n);
        Matrix a = matrix(m, n, 0.08);
        Factors factors(a, 400);
        factors.factorise();
        for (Integer step = 0; step < 400; ++step) {
            const Integer j = static_cast<Integer>(generator() % n), other = static_cast<Integer>(generator() % n);
            const Integer rank = factors.rank();
            Vector column(m);
            const bool dependent = chance(0.05), zero = chance(0.05);
            for (Integer i = 0; i < m && !zero; ++i) {
                if (dependent) column[i] = a(i, other) * 2.0;
                else if (chance(0.1)) column[i] = element() * (chance(0.5) ? 1.0 : std::pow(10.0, -grade));
            }
            // The reference has to take the column before solve() overwrites it with mode 1.
            std::copy(column.begin(), column.end(), &a(0, j));
            Vector none;
            if (step % 2 == 0) factors.solve(1, column, none);
            factors.replace(1, zero ? 0 : step % 2 == 0 ? 2 : 1, j + 1, column);
            // Factors are built anew from the reference when the room runs out, and in any case at
            // steps 49, 99 and so on. Only the first kind is counted, and the end of the test
            // insists that it occurred.
            if (factors.info == 7 || step % 50 == 49) {
                full += factors.info == 7;
                factors = Factors(a, 400);
                factors.factorise();
            } else {
                // After a replacement info is the change of the rank, so it is compared with the
                // rank read before the step. That doesn't hold for new factors, hence the branch.
                ASSERT_EQ(factors.info, factors.rank() - rank);
            }
            // A pivot between 1e-15 and 1e-5 may be counted or not, so the rank only has to lie
            // between the two answers of the reference.
            ASSERT_GE(factors.rank(), a.rank(1e-5)) << "step " << step;
            ASSERT_LE(factors.rank(), a.rank(1e-15)) << "step " << step;
            ASSERT_TRUE(
                std::all_of(factors.colstart.begin(), factors.colstart.end(), [](Integer k) { return k == 0; }));
            expect_solutions(factors, a, 1e-7);
            // expect_solutions() doesn't leave the test when it fails, and later steps build on
            // the same factors.
            if (HasFailure()) return;
        }
    }
    EXPECT_GT(full, 0);
}

TEST_F(SparseFactors, TriangularMatricesNeedNoElimination)
{
    Matrix a = matrix(50, 50, 0.1);
    for (Integer j = 0; j < 50; ++j)
        for (Integer i = j + 1; i < 50; ++i) a(i, j) = 0.0;
    // An upper triangular matrix is its own U, with the identity for L. No element is added, so no
    // spare room is needed.
    Factors factors(a, 0);
    factors.factorise();
    EXPECT_EQ(factors.info, 0);
    EXPECT_EQ(factors.iparm[27], 50);
    EXPECT_EQ(factors.iparm[20], 0);
    EXPECT_EQ(factors.iparm[21], factors.nnz);
}

TEST_F(SparseFactors, RefuseBadInput)
{
    // Starts from a valid identity, spoils one thing and returns the info. Element 0 is (1, 1) and
    // element 1 is (2, 2), by the order in which the constructor lists them.
    const auto outcome = [&](auto&& change) {
        Factors factors(Matrix{2, 2, {1.0, 0.0, 0.0, 1.0}}, 0);
        change(factors);
        factors.factorise();
        return factors.info;
    };
    EXPECT_EQ(outcome([](Factors&) {}), 0);
    EXPECT_EQ(outcome([](Factors& f) { f.resize(f.la - 1); }), 7);
    EXPECT_EQ(outcome([](Factors& f) { f.rowidx[0] = 3; }), 3);
    EXPECT_EQ(outcome([](Factors& f) { f.colidx[1] = 0; }), 3);
    // Row 3 doesn't exist, but the element is dropped for its size before its row counts. Column 1
    // is left empty, so the answer is 1 and not 3.
    EXPECT_EQ(outcome([](Factors& f) { f.rowidx[0] = 3, f.val[0] = 1e-14; }), 1);  // dropped unseen
    EXPECT_EQ(outcome([](Factors& f) { f.rowidx[1] = f.colidx[1] = 1; }), 4);
    EXPECT_EQ(outcome([](Factors& f) { f.val[0] = f.val[1] = 0.0; }), 1);
    EXPECT_EQ(outcome([](Factors& f) { f.val[0] = NAN; }), 1);

    Factors factors(Matrix{2, 2, {1.0, 0.0, 0.0, 1.0}}, 0);
    factors.factorise();
    factors.replace(1, 1, 3, {1.0, 1.0});
    EXPECT_EQ(factors.info, 8);
    EXPECT_EQ(factors.iparm[14], 1);
}

TEST_F(SparseFactors, RepeatedRowsAreFound)
{
    // Column 1 holds rows 1 and 3, column 2 nothing, column 3 rows 2, 3, 1, 3. The second 3 of the
    // last column is at place 6, counted from 1.
    const Integer rowidx[] = {1, 3, 2, 3, 1, 3}, colcount[] = {2, 0, 4}, colstart[] = {1, 3, 3};
    Integer lastcol[3], place = 0, info = 0;
    f01saq(3, 3, 6, rowidx, colcount, colstart, lastcol, &place, &info);
    EXPECT_EQ(info, 1);
    EXPECT_EQ(place, 6);
    EXPECT_EQ(lastcol[0], 3);
    // With two columns only places 1 and 2 are looked at, and the repeated row isn't among them.
    f01saq(3, 2, 6, rowidx, colcount, colstart, lastcol, &place, &info);
    EXPECT_EQ(info, 0);
}

// A list that is filled again must not return to where it once stood, beyond the others: what lies between isn't clear.
TEST(SparseElementLists, EmptiedListsComeBackBehindTheOthers)
{
    using xel::sparse::none;
    // List 0 holds places 0 and 1, with place 2 free. List 1 is empty but still has its old start,
    // 7; the place there reads none, and yet it must not count as room.
    Integer start[] = {0, 7}, count[] = {2, 0}, index[] = {0, 1, none, 4, 6, 8, none, none, none, none};
    xel::sparse::ElementLists lists{start, count, index, nullptr, 2, 3, 2};
    EXPECT_TRUE(lists.has_room_after(0, 1));
    EXPECT_FALSE(lists.has_room_after(1, 1));
    lists.move_to_end(1);
    // The element, the count and the end are set by hand before compress() relies on them. List 1
    // then closes up behind list 0, at place 2, and the end is 3.
    index[start[1]] = 2;
    count[1] = 1;
    lists.end = start[1] + 1;
    lists.compress();
    EXPECT_EQ(lists.end, 3);
    EXPECT_EQ(start[1], 2);
    EXPECT_EQ(index[2], 2);
}
