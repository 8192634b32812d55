/*
 * Checks the routines that sort, verify and multiply sparse matrices stored as lists of row,
 * column and value, with indices counted from 1. Random lists go through f11zac or f11zbc and are
 * compared with sorted_by_definition(), a plain reference that sorts positions instead of moving
 * entries. Tables of faulty lists pin down which error code comes out. The products of f11xaf and
 * f11xec are compared with SparseMatrix::times() or with values worked out by hand.
 */
#include <gtest/gtest.h>

#include <numeric>
#include <random>

#include "linalg/sparse/problems.hpp"
#include "support/error_record.hpp"
#include "xel/internal/f11.h"

namespace xel::test {
namespace {

// Entries in any order, with many duplicates and zeros.
SparseMatrix scattered_entries(Integer n, Integer count, bool symmetric)
{
    std::mt19937 random(7);
    // Small whole numbers add up without rounding, so sums can be compared exactly. Zeros come
    // directly, or from duplicates such as 2 and -2.
    std::uniform_int_distribution<Integer> index(1, n), value(-2, 2);
    SparseMatrix matrix{n, symmetric, {}, {}, {}};
    for (Integer k = 0; k < count; ++k) {
        const Integer i = index(random), j = index(random);
        // A symmetric matrix is stored by its lower triangle, so the larger index becomes the row:
        // (3, 7) is stored as (7, 3).
        matrix.add(symmetric ? std::max(i, j) : i, symmetric ? std::min(i, j) : j, value(random));
    }
    return matrix;
}

enum class Duplicates { add_up, remove };

// Sorts, then treats duplicates, then drops zeros. The last step has to wait for complete sums: 1
// and -1 at one place are a zero only together.
SparseMatrix sorted_by_definition(const SparseMatrix& matrix, Duplicates duplicates, bool keeps_zeros)
{
    std::vector<std::size_t> order(matrix.a.size());
    std::iota(order.begin(), order.end(), 0);
    const auto place = [&](std::size_t k) { return std::pair(matrix.row[k], matrix.column[k]); };
    // Stable, so that of several entries at one place the first in the list stays first; it is the
    // one that Duplicates::remove keeps.
    std::stable_sort(order.begin(), order.end(), [&](auto k, auto l) { return place(k) < place(l); });

    SparseMatrix distinct{matrix.n, matrix.symmetric, {}, {}, {}}, sorted = distinct;
    for (std::size_t k = 0; k < order.size(); ++k) {
        const double value = matrix.a[order[k]];
        if (k == 0 || place(order[k]) != place(order[k - 1]))
            distinct.add(matrix.row[order[k]], matrix.column[order[k]], value);
        else if (duplicates == Duplicates::add_up) distinct.a.back() += value;
    }
    for (std::size_t k = 0; k < distinct.a.size(); ++k)
        if (keeps_zeros || distinct.a[k] != 0.0) sorted.add(distinct.row[k], distinct.column[k], distinct.a[k]);
    return sorted;
}

TEST(SparseLists, AreSortedWithDuplicatesAndZerosTreated)
{
    for (const bool symmetric : {false, true})
        for (const Duplicates duplicates : {Duplicates::add_up, Duplicates::remove})
            for (const bool keeps_zeros : {false, true})
                for (const Integer count : {0, 1, 2, 400}) {
                    SparseMatrix matrix = scattered_entries(20, count, symmetric);
                    const SparseMatrix want = sorted_by_definition(matrix, duplicates, keeps_zeros);
                    const bool adds = duplicates == Duplicates::add_up;
                    Integer nnz = count;
                    // One start for each row and one for the end. No right value is -1, so an
                    // element left unwritten shows up.
                    std::vector<Integer> start(21, -1);
                    ErrorRecord fail;
                    if (symmetric)
                        f11zbc(20, &nnz, matrix.a.data(), matrix.row.data(), matrix.column.data(),
                               adds ? Xel_SparseSym_SumDups : Xel_SparseSym_RemoveDups,
                               keeps_zeros ? Xel_SparseSym_KeepZeros : Xel_SparseSym_RemoveZeros, start.data(), &fail);
                    else
                        f11zac(20, &nnz, matrix.a.data(), matrix.row.data(), matrix.column.data(),
                               adds ? Xel_SparseNsym_SumDups : Xel_SparseNsym_RemoveDups,
                               keeps_zeros ? Xel_SparseNsym_KeepZeros : Xel_SparseNsym_RemoveZeros, start.data(),
                               &fail);
                    ASSERT_EQ(fail.code, XE_NOERROR);
                    ASSERT_EQ(nnz, want.nnz());
                    // The sorter works in place and returns the remaining count in nnz; what lies
                    // behind it is cut off before whole vectors are compared.
                    matrix.a.resize(nnz);
                    matrix.row.resize(nnz);
                    matrix.column.resize(nnz);
                    EXPECT_EQ(matrix.a, want.a);
                    EXPECT_EQ(matrix.row, want.row);
                    EXPECT_EQ(matrix.column, want.column);
                    // start[i] is the position, from 1, of the first entry in row i + 1 or later.
                    // With n = 3, rows {1, 1, 3} give 1, 3, 3, 4: the empty row 2 starts where row
                    // 3 does, and the last element is nnz + 1.
                    for (Integer i = 0; i <= 20; ++i)
                        EXPECT_EQ(start[i],
                                  std::lower_bound(want.row.begin(), want.row.end(), i + 1) - want.row.begin() + 1);
                }
}

TEST(SparseLists, SortersRefuseWhatTheyAreToldTo)
{
    struct Case {
        Integer n, nnz;
        std::vector<Integer> row, column;
        Vector a;
        Integer dup, zero, code;
    };
    // Where an index is out of range, both options are 0 as well, and the index is what must be
    // reported. In the last case 1 and -1 add up to the zero that is refused.
    const Case cases[] = {
        {0, 1, {1}, {1}, {1.0}, Xel_SparseNsym_SumDups, Xel_SparseNsym_KeepZeros, XE_INT_ARG_LT},
        {1, -1, {1}, {1}, {1.0}, Xel_SparseNsym_SumDups, Xel_SparseNsym_KeepZeros, XE_INT_ARG_LT},
        {2, 2, {1, 0}, {1, 1}, {1.0, 1.0}, 0, 0, XE_NONSYMM_MATRIX},
        {2, 2, {1, 2}, {3, 1}, {1.0, 1.0}, 0, 0, XE_NONSYMM_MATRIX},
        {2, 1, {1}, {1}, {1.0}, Xel_SparseSym_SumDups, 0, XE_BAD_PARAM},
        {2, 1, {1}, {1}, {1.0}, Xel_SparseNsym_SumDups, 0, XE_BAD_PARAM},
        {2,
         3,
         {2, 1, 2},
         {1, 1, 1},
         {1.0, 2.0, 3.0},
         Xel_SparseNsym_FailDups,
         Xel_SparseNsym_KeepZeros,
         XE_NON_ZERO_DUP},
        {2, 2, {1, 1}, {2, 2}, {1.0, -1.0}, Xel_SparseNsym_SumDups, Xel_SparseNsym_FailZeros, XE_ZERO_COEFF},
    };
    // A copy, since the sorter writes to the arrays and to nnz.
    for (Case c : cases) {
        std::vector<Integer> start(3);
        ErrorRecord fail;
        f11zac(c.n, &c.nnz, c.a.data(), c.row.data(), c.column.data(), c.dup, c.zero, start.data(), &fail);
        EXPECT_EQ(fail.code, c.code) << fail.message;
        // Sorted, with nothing removed.
        if (c.code == XE_NON_ZERO_DUP) {
            // The entry of row 1 moves to the front, and the duplicates in row 2 keep their order,
            // 1 before 3.
            EXPECT_EQ(c.a, (Vector{2.0, 1.0, 3.0}));
        }
    }
    // The entry (2, 3) lies above the diagonal, where a symmetric list may have none.
    Integer nnz = 1, row = 2, column = 3, start[4];
    double a = 1.0;
    ErrorRecord fail;
    f11zbc(3, &nnz, &a, &row, &column, Xel_SparseSym_SumDups, Xel_SparseSym_KeepZeros, start, &fail);
    EXPECT_EQ(fail.code, XE_SYMM_MATRIX);
}

TEST(SparseLists, TheFirstFaultOfAListIsFound)
{
    struct Case {
        Integer n;
        std::vector<Integer> row, column;
        Boolean symmetric;
        Integer code, position;
    };
    // Code 3 stands for more entries than places, and wins over the duplicates in the same lists:
    // a symmetric matrix of order 2 has three places, not four. The position counts from 1 and is
    // 0 when no single entry is at fault. For n = 50000, n * n is 2.5e9, beyond a signed 32-bit
    // integer, yet one entry must pass.
    const Case cases[] = {
        {2, {1, 1, 2}, {1, 2, 2}, FALSE, 0, 0},
        {0, {1}, {1}, FALSE, 1, 0},
        {2, {}, {}, FALSE, 2, 0},
        {1, {1, 1}, {1, 1}, FALSE, 3, 0},
        {2, {1, 2, 2, 2}, {1, 1, 2, 2}, TRUE, 3, 0},
        {2, {1, 3}, {1, 1}, FALSE, 4, 2},
        {2, {0}, {1}, FALSE, 4, 1},
        {2, {1}, {3}, FALSE, 5, 1},
        {2, {1}, {2}, TRUE, 5, 1},
        {2, {2, 1}, {1, 1}, FALSE, 6, 2},
        {2, {1, 1}, {2, 1}, FALSE, 6, 2},
        {2, {1, 1}, {1, 1}, FALSE, 7, 2},
        {50000, {1}, {1}, FALSE, 0, 0},
    };
    for (const Case& c : cases) {
        Integer position = -1, code = -1;
        f11jaz(c.n, static_cast<Integer>(c.row.size()), c.row.data(), c.column.data(), c.symmetric, &position, &code);
        EXPECT_EQ(code, c.code);
        EXPECT_EQ(position, c.position);
    }
}

TEST(SparseProducts, SumUpInTheOrderOfTheList)
{
    // In any other order something of the 1 would remain.
    const Vector a = {1e16, 1.0, -1e16, 5.0};
    // Doubles near 1e16 are 2 apart, so 1e16 + 1 rounds to 1e16, and adding -1e16 leaves 0 in row
    // 2. The list is out of order with a duplicate, which passes because the check option is "N".
    const std::vector<Integer> row = {2, 2, 2, 3}, column = {1, 2, 1, 3};
    const Vector x = {1.0, 1.0, 1.0};
    Vector y(3, 99.0);
    Integer error = -1;
    f11xaf("N", 3, 4, a.data(), row.data(), column.data(), "N", x.data(), y.data(), &error);
    EXPECT_EQ(error, 0);
    EXPECT_EQ(y, (Vector{0.0, 0.0, 5.0}));
    // Swapped index arrays and the transposition cancel out, so the product is the same.
    f11xaf("t", 3, 4, a.data(), column.data(), row.data(), "n", x.data(), y.data(), &error);
    EXPECT_EQ(y, (Vector{0.0, 0.0, 5.0}));
}

TEST(SparseProducts, AgreeWithTheirDefinition)
{
    const SparseMatrix general = discretise({.sides = {4, 3, 2}, .wind = 0.5});
    const SparseMatrix symmetric = discretise({.sides = {4, 3, 2}}, true);
    const Vector x = smooth_vector(24);
    Vector y(24);
    Integer error;
    for (const bool transposed : {false, true}) {
        f11xaf(transposed ? "T" : "N", 24, general.nnz(), general.a.data(), general.row.data(), general.column.data(),
               "C", x.data(), y.data(), &error);
        EXPECT_EQ(error, 0);
        const Vector want = general.times(x, transposed);
        for (Integer i = 0; i < 24; ++i) EXPECT_DOUBLE_EQ(y[i], want[i]);
    }
    f11xec(24, symmetric.nnz(), symmetric.a.data(), symmetric.row.data(), symmetric.column.data(), Xel_SparseSym_Check,
           x.data(), y.data(), &error);
    EXPECT_EQ(error, 0);
    const Vector want = symmetric.times(x);
    for (Integer i = 0; i < 24; ++i) EXPECT_DOUBLE_EQ(y[i], want[i]);
}

TEST(SparseProducts, LookAtOptionsAndListsFirst)
{
    const double a[] = {1.0, 1.0}, x[] = {1.0, 1.0};
    double y[] = {7.0, 7.0};
    const Integer good_row[] = {1, 2}, bad_row[] = {2, 1}, column[] = {1, 1};
    struct Case {
        const char *trans, *check;
        Integer n;
        const Integer* row;
        Integer error;
    };
    // An unknown trans gives 1 with a good list but 3 with a bad one that is to be checked, so the
    // list comes before trans. Two entries don't fit n = 1, which gives 2. A refused call must
    // leave y at 7.
    for (const Case& c : {Case{"N", "X", 2, good_row, 1}, Case{"X", "N", 2, good_row, 1}, Case{"X", "C", 2, bad_row, 3},
                          Case{"N", "C", 1, good_row, 2}}) {
        Integer error = -1;
        f11xaf(c.trans, c.n, 2, a, c.row, column, c.check, x, y, &error);
        EXPECT_EQ(error, c.error);
        EXPECT_EQ(y[0], 7.0);
    }
    Integer error = -1;
    f11xec(2, 2, a, bad_row, column, Xel_SparseSym_Check, x, y, &error);
    EXPECT_EQ(error, 3);
    f11xec(2, 2, a, good_row, column, 0, x, y, &error);
    EXPECT_EQ(error, 1);
}

}  // namespace
}  // namespace xel::test
