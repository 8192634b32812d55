/*
 * Compares the updates of a factored Hessian with the same formulas worked out on whole matrices.
 * A Factored owns the arrays in which its FreeHessian works, starts from the identity and
 * multiplies the factors out on demand. For each size, twelve updates follow one another and are
 * compared with the product before them; then one row and column is removed and the rest compared
 * with the last product.
 */
#include "optim/small/free_hessian.hpp"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

using V = std::vector<double>;

struct Factored {
    explicit Factored(Integer n) : l(n * (n - 1) / 2), d(n), hessian(n, l.data(), d.data())
    {
        hessian.order = n;
        hessian.become_identity();
    }
    // L D L', row by row
    V product() const
    {
        const Integer n = hessian.order;
        // The ones on the diagonal of L are not stored.
        const auto element = [&](Integer i, Integer k) { return i == k ? 1.0 : hessian.row(i)[k]; };
        V all(n * n);
        for (Integer i = 0; i < n; ++i)
            for (Integer j = 0; j < n; ++j)
                for (Integer k = 0; k <= std::min(i, j); ++k) all[i * n + j] += element(i, k) * d[k] * element(j, k);
        return all;
    }
    // Declared before hessian, which is given pointers into both when it is constructed.
    V l, d;
    xel::optim::FreeHessian hessian;
};

// Beside the formulas for whole matrices, on sizes with and without rows and columns left over.
TEST(FreeHessian, LearnsAndForgets)
{
    for (const Integer n : {1, 3, 7, 33, 42}) {
        SCOPED_TRACE(n);
        Factored factored(n);
        V work(3 * n), half(n), hs(n), s(n), y(n);
        for (int step = 0; step < 12; ++step) {
            const V old = factored.product();
            double gained = 0, lost = 0, largest = 0;
            for (Integer i = 0; i < n; ++i) {
                s[i] = std::sin(1.0 + i * (step + 1));
                // The factors are positive, from 1 up to 4001 for i = 4 and step = 3, so gained is
                // positive too.
                y[i] = (1 + i % 5 * std::pow(10, step % 4)) * s[i];  // some steps change much, some little
                gained += y[i] * s[i];
            }
            for (Integer i = 0; i < n; ++i) {
                hs[i] = 0;
                for (Integer j = 0; j < n; ++j) hs[i] += old[i * n + j] * s[j];
                lost += s[i] * hs[i];
            }
            // Needs the factors as they were before the update, so it comes before learn.
            factored.hessian.multiply_halfway(s.data(), half.data());
            ASSERT_TRUE(factored.hessian.learn(y.data(), gained, half.data(), work.data()));
            const V found = factored.product();
            for (const double h : found) largest = std::fmax(largest, std::fabs(h));
            if (step == 0) continue;  // the identity was scaled first
            for (Integer i = 0; i < n; ++i)
                for (Integer j = 0; j < n; ++j)
                    ASSERT_NEAR(found[i * n + j], old[i * n + j] + y[i] * y[j] / gained - hs[i] * hs[j] / lost,
                                1e-11 * largest)
                        << "step " << step << ", element " << i << ", " << j;
        }
        const V all = factored.product();
        const Integer gone = n / 3;
        // remove counts from 1: for n = 7 gone is 2, and the third row and column go. Below, index
        // 2 of the rest is then compared with index 3 of the whole; for n = 1 nothing is left to
        // compare.
        ASSERT_TRUE(factored.hessian.remove(gone + 1, work.data()));
        const V rest = factored.product();
        for (Integer i = 0; i < n - 1; ++i)
            for (Integer j = 0; j < n - 1; ++j)
                ASSERT_NEAR(rest[i * (n - 1) + j], all[(i + (i >= gone)) * n + j + (j >= gone)], 1e-9 * (1 + all[0]));
    }
}

}  // namespace
