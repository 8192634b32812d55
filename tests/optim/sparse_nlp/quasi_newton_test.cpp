// The remembered changes of a gradient, as a matrix and as its inverse.
#include "optim/sparse_nlp/quasi_newton.hpp"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

namespace {

using Vector = std::vector<double>;

// Each round feeds in one pair s, y and then checks that multiplying s gives y, and that divide
// takes back what multiply did.
TEST(QuasiNewton, MatchesTheNewestChangeAndItsOwnInverse)
{
    constexpr Integer n = 30, most = 5;
    xel::optim::sparse::QuasiNewton hessian(n, most);
    ASSERT_TRUE(hessian);
    Vector s(n), y(n), product(n), back(n), before(n);
    const Vector free(n, 1.0);
    for (int change = 0; change < 3 * most; ++change) {  // so that old ones are forgotten
        for (Integer j = 0; j < n; ++j) {
            s[j] = std::sin(1.0 + j * (change + 1));
            // The factors run from 1 to 7 (j = 8 gives 2), so the product of s and y is a positive
            // sum of squares: curvature stays positive.
            y[j] = (1.0 + j % 7) * s[j];
        }
        ASSERT_TRUE(hessian.update(s.data(), y.data(), change % 2 == 0));
        hessian.multiply(s.data(), product.data());
        for (Integer j = 0; j < n; ++j) EXPECT_NEAR(product[j], y[j], 1e-12);

        // This vector isn't one of the changes, so the inverse is tested beyond the newest
        // direction.
        for (Integer j = 0; j < n; ++j) before[j] = std::cos(3.0 * j);
        hessian.multiply(before.data(), product.data());
        hessian.divide(product.data(), free.data(), back.data());
        for (Integer j = 0; j < n; ++j) EXPECT_NEAR(back[j], before[j], 1e-12);
    }
}

}  // namespace
