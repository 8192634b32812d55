// The aids that take their arguments in another way than the public ones, and the steps under the sparse matrices.
#include <gtest/gtest.h>

#include <array>
#include <string>
#include <vector>

#include "support/temporary_file.hpp"
#include "support/twins.hpp"
#include "xel/internal/y90.h"

using namespace xel::test;

namespace {

// Gives the printing function the name of a temporary file and returns what it wrote there. The
// file object has to live until the text is read.
template <class Print, class... Arguments>
std::string text_of(Print print, Arguments... arguments)
{
    const TemporaryFile file;
    print(file.name(), arguments...);
    return file.text();
}

using Line = std::array<double, 3>;

// A matrix of order 3 in chains, and the lines on the way to and from it.
struct ChainedMatrix {
    // A 0 in the first_in arrays means an empty chain, so the next_in arrays and a need no
    // starting values. Nine places are enough for a full matrix, including entries that turning
    // adds.
    Integer count = 0, next_in_row[9], next_in_column[9], first_in_row[3] = {}, first_in_column[3] = {};
    double a[9];
    Line w1 = {}, w2 = {};

    // Carries one line between w1 and the chains; the worker decides in which direction.
    template <class Worker, class... Arguments>
    void move(Worker worker, Arguments... arguments)
    {
        worker(3, arguments..., a, next_in_row, next_in_column, 9, first_in_row, first_in_column, w1.data());
    }
    // Combines two lines within the chains, for which the worker needs both w1 and w2 as space.
    template <class Worker, class... Arguments>
    void turn(Worker worker, Arguments... arguments)
    {
        worker(3, arguments..., a, next_in_row, next_in_column, 9, first_in_row, first_in_column, w1.data(), w2.data());
    }
};

}  // namespace

TEST(TestAids, TakeOptionsByAddress)
{
    const std::vector<double> a = {1, 2, 3, 4, 5, 6, 7, 8}, range = {2, 7};
    const Out b(a), four(4), one(1);
    const Out<Integer> seed(std::vector<Integer>{1, 2, 3, 5}), exponent(1);
    // The options differ in case as well as in the way they are passed, and the results must still
    // agree.
    EXPECT_EQ(left_by(y90shf, "t", 2, 3, a, 4, Out(9), 3), left_by(y90shc, 'T', 2, 3, a, 4, Out(9), 3));
    EXPECT_EQ(left_by(y90shf, "n", 2, 3, a, 4, Out(9), 3), left_by(y90shc, 'N', 2, 3, a, 4, Out(9), 3));
    for (const Integer mode : {1, 2})
        EXPECT_EQ(left_by(y90rgf, "d", mode, 4, four, range, 10.0, 3.0, one, exponent, 2, seed),
                  left_by(y90rgc, 'D', mode, 4, four, range, 10.0, 3.0, one, exponent, 2, seed));
    EXPECT_EQ(left_by(y90rdf, "r", "i", 2, 3, b, 4, Out(6), Out(3), seed),
              left_by(y90rdc, 'R', 'I', 2, 3, b, 4, Out(6), Out(3), seed));
}

TEST(TestAids, PrintWithArgumentsInAnotherOrder)
{
    const double x[] = {1, 2, 3, 4, 5, 6, 7, 8}, y[] = {-1, -2, -3, -4, -5, -6};
    const Integer k[] = {1, 2, 3}, l[] = {-1, -2, -3};
    EXPECT_EQ(text_of(y90prf, "x", 3, x), text_of(y90prc, "x", x, 3));
    EXPECT_EQ(text_of(y90pnf, "k", 3, k), text_of(y90pnc, "k", k, 3));
    // The 7 has no counterpart in the other call; equal texts show that it doesn't affect what is
    // printed.
    EXPECT_EQ(text_of(y90psf, "xy", "x", "y", 3, x, 7, y), text_of(y90psc, "xy", "x", "y", x, y, 3));
    EXPECT_EQ(text_of(y90ppf, "kl", "k", "l", 3, k, 7, l), text_of(y90ppc, "kl", "k", "l", k, l, 3));
    EXPECT_EQ(text_of(y90pdf, "U", "x", 2, 3, x, 4), text_of(y90pdc, 'U', "x", x, 4, 2, 3));
    EXPECT_EQ(text_of(y90pef, "U", "xy", "x", "y", 2, 3, x, 4, y, 3),
              text_of(y90pec, 'U', "xy", "x", "y", x, 4, y, 3, 2, 3));
}

// With c = 2 and s = 3, which is no rotation, all numbers are exact.
TEST(ChainedMatrices, TurnTwoLines)
{
    // The first matrix is given by columns, so its rows are 1 2 0, 0 3 4 and 5 0 6. The second is
    // symmetric, and its rows are its columns.
    const Line columns[] = {{1, 0, 5}, {2, 3, 0}, {0, 4, 6}}, rows[] = {{1, 2, 0}, {2, 3, 4}, {0, 4, 5}};
    ChainedMatrix general, symmetric;
    for (Integer k = 1; k <= 3; ++k) {
        general.w1 = columns[k - 1];
        general.move(y90rvz, k, "C", &general.count);
        symmetric.w1 = rows[k - 1];
        symmetric.move(y90ruw, k, &symmetric.count);
    }
    // Zeros are not stored: the general matrix keeps its 6 other elements, the symmetric one the 5
    // of one triangle.
    EXPECT_EQ(general.count, 6);
    EXPECT_EQ(symmetric.count, 5);

    // Turning columns 1 and 3 makes elements out of zeros, so the count goes in by address.
    // Reading row 3 afterwards, not a column, shows that the row chains were kept up too: 5 0 6
    // becomes 28 0 -3.
    general.turn(y90rvx, &general.count, 1, 3, 2.0, 3.0, "C");
    general.move(y90rvy, 3, "R");
    EXPECT_EQ(general.w1, (Line{2 * 5 + 3 * 6, 0, 2 * 6 - 3 * 5}));

    symmetric.turn(y90ruy, &symmetric.count, 1, 3, 2.0, 3.0);
    // Gathers the whole of row 1, although only one triangle is stored.
    symmetric.move(y90rux, 1);
    EXPECT_EQ(symmetric.w1, (Line{4 * 1 + 9 * 5, 2 * 2 + 3 * 4, 6 * 5 - 6 * 1}));
}
