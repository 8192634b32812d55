// The triangle of a symmetric matrix, followed through changes of that matrix.
#include "optim/sparse_qp/triangular_factor.hpp"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

namespace {

using Vector = std::vector<double>;

constexpr Integer n = 7;

struct Triangle : xel::optim::sparse::TriangularFactor {
    Triangle()
    {
        EXPECT_TRUE(reserve(n));
        resize(n);
        for (Integer j = 0; j < n; ++j)
            for (Integer i = 0; i <= j; ++i) column(j)[i] = i == j ? 2.0 + i : std::sin(3.0 * i + j);
    }
    // Entry (i, j) lands at r[j * n + i]; the part below the diagonal stays zero, so that product
    // can sum over whole columns.
    Vector columns() const
    {
        Vector r(n * n, 0.0);
        for (Integer j = 0; j < order(); ++j)
            for (Integer i = 0; i <= j; ++i) r[j * n + i] = column(j)[i];
        return r;
    }
};

// The dot product of columns i and j, which is entry (i, j) of the transpose of r times r.
double product(const Vector& r, Integer i, Integer j)
{
    double sum = 0.0;
    for (Integer k = 0; k < n; ++k) sum += r[i * n + k] * r[j * n + k];
    return sum;
}

TEST(TriangularFactor, FollowsChangesOfRankOne)
{
    Vector u(n), v(n);
    for (Integer j = 0; j < n; ++j) {
        u[j] = std::cos(2.0 * j);
        v[j] = 1.0 - 0.3 * j;
    }
    // Here -1 selects add. With k = 0, v[0] = 1 turns column 0 into zeros, a singular case; with k
    // = 3, column 3 is scaled by 1 - 0.1 = 0.9.
    for (const Integer k : {-1, 0, 3, n - 1}) {
        SCOPED_TRACE(k);
        Triangle r;
        Vector wanted = r.columns();
        // Column k is read from r, still unchanged, because wanted's own column k is overwritten
        // at j == k.
        for (Integer j = 0; j < n; ++j)
            for (Integer i = 0; i < n; ++i) wanted[j * n + i] += k < 0 ? u[i] * v[j] : -r.columns()[k * n + i] * v[j];
        if (k < 0) r.add(u.data(), v.data());
        else r.subtract(k, v.data());
        // wanted is no longer triangular, so only the products can be compared, not the entries.
        for (Integer j = 0; j < n; ++j)
            for (Integer i = 0; i < n; ++i) EXPECT_NEAR(product(r.columns(), i, j), product(wanted, i, j), 1e-12);
    }
}

}  // namespace
