// The workers of the sparse nonlinear solver on a caller's own arrays.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "xel/internal/e04.h"

namespace {

using Vector = std::vector<double>;

// A = (1 0 2; 0 3 4; 5 0 0)
TEST(SparseNonlinearWorkers, ProductsTakeTheRowsThatTheVectorsHave)
{
    // The matrix is stored by columns with indices from 1: ka[0] = 1 and ka[1] = 3 give the first
    // column a[0] and a[1], in rows 1 and 3.
    const double a[] = {1, 5, 3, 2, 4}, x[] = {1, 10, 100};
    const Integer ha[] = {1, 3, 2, 1, 2}, ka[] = {1, 3, 4, 6};
    const struct {
        const char* trans;
        double tolz, alpha, beta;
        Integer lenx;
        // The lengths of x and y cut the matrix down. With two entries in each, the second case
        // ignores the 5 in row 3 and gets 1 - 1 = 0 and 1 - 30 = -29. With tolz 20 the entries 1
        // and 10 of x are dropped, so 2 * 100 * (2, 4) remains. The NaNs show that y isn't read
        // when beta is 0.
        Vector y, product;
    } cases[] = {
        {"No transpose", 0, 1, 0, 3, {NAN, NAN, NAN}, {201, 430, 5}},
        {"No transpose", 0, -1, 1, 2, {1, 1}, {0, -29}},
        {"No transpose", 20, 2, 1, 3, {0, 0, 0}, {400, 800, 0}},
        {"Transpose", 0, 2, 3, 3, {1, 1, 1}, {1005, 63, 87}},
        {"Transpose", 0, 1, 1, 2, {0, 0}, {1, 30}},
    };
    for (const auto& [trans, tolz, alpha, beta, lenx, start, product] : cases) {
        Vector y = start;
        e04ugv(trans, tolz, 5, 4, a, ha, ka, alpha, x, lenx, beta, y.data(), static_cast<Integer>(y.size()));
        EXPECT_EQ(y, product) << trans << ' ' << lenx;
    }
}

TEST(SparseNonlinearWorkers, DirectionsStayWithinBounds)
{
    // Free to go, equal bounds, at either bound, no room, and outside but on the way back.
    const double bl[] = {0, 1, 0, 0, 0, 0}, bu[] = {4, 1, 4, 4, 0.1, 4}, x[] = {2, 1, 4, 0, 0.05, -2};
    Vector dx = {1, 1, 1, -1, 1, 1};
    Integer count;
    e04ukg(6, bl, bu, x, 0.5, dx.data(), &count);
    // A component at a bound is turned round instead of stopped, and the one between 0 and 0.1
    // becomes 0. The count is that of the nonzero components left.
    EXPECT_EQ(dx, (Vector{1, 0, -1, 1, 0, 1}));
    EXPECT_EQ(count, 4);
}

TEST(SparseNonlinearWorkers, PackedTrianglesAreSolved)
{
    const double r[] = {2, 1, 4, -3, 5, 8};  // (2 1 -3; 0 4 5; 0 0 8)
    // Both right-hand sides come from the solution (1, 2, 3), x through the triangle and y through
    // its transpose. The solves overwrite them, and the small integers keep the arithmetic exact.
    Vector x = {2 + 2 - 9, 8 + 15, 24}, y = {2, 1 + 8, -3 + 10 + 24};
    e04uks("R ", r, 3, x.data());
    EXPECT_EQ(x, (Vector{1, 2, 3}));
    e04uks("Rt", r, 3, y.data());
    EXPECT_EQ(y, (Vector{1, 2, 3}));
}

}  // namespace
