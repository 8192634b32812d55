// Sparse matrices for the tests, as the library's callers list them, and what they do to vectors.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <functional>
#include <vector>

#include "xel/f11.h"

namespace xel::test {

using Vector = std::vector<double>;

inline double largest(const Vector& x)
{
    double most = 0.0;
    for (const double value : x)
        if (!(std::fabs(value) <= most)) most = std::fabs(value);
    return most;
}

struct SparseMatrix {
    Integer n = 0;
    bool symmetric = false;  // only the lower triangle is listed
    std::vector<double> a;
    std::vector<Integer> row, column;

    Integer nnz() const { return static_cast<Integer>(a.size()); }
    void add(Integer i, Integer j, double value)
    {
        a.push_back(value);
        row.push_back(i);
        column.push_back(j);
    }
    // Calls body(i, j, value), from 0 on, for all elements that aren't zero.
    template <class Body>
    void for_each(Body body) const
    {
        for (std::size_t k = 0; k < a.size(); ++k) {
            body(row[k] - 1, column[k] - 1, a[k]);
            if (symmetric && row[k] != column[k]) body(column[k] - 1, row[k] - 1, a[k]);
        }
    }
    Vector times(const Vector& x, bool transposed = false) const
    {
        Vector y(n, 0.0);
        for_each([&](Integer i, Integer j, double value) {
            if (transposed) y[j] += value * x[i];
            else y[i] += value * x[j];
        });
        return y;
    }
    // In the maximum norm.
    double norm() const
    {
        Vector sums(n, 0.0);
        for_each([&](Integer i, Integer, double value) { sums[i] += std::fabs(value); });
        return largest(sums);
    }
    double residual(const Vector& x, const Vector& b) const
    {
        Vector r = times(x);
        for (Integer i = 0; i < n; ++i) r[i] = b[i] - r[i];
        return largest(r);
    }
    std::vector<Vector> dense() const
    {
        std::vector<Vector> full(n, Vector(n, 0.0));
        for_each([&](Integer i, Integer j, double value) { full[i][j] += value; });
        return full;
    }
};

// Differences on a grid for -(d_x u_xx + d_y u_yy + d_z u_zz) + wind (u_x + u_y + u_z) + shift u, with zeros around it.
// The step of the grid is 1.
struct Equation {
    std::array<Integer, 3> sides;
    std::array<double, 3> diffusion = {1.0, 1.0, 1.0};
    double wind = 0.0, shift = 0.0;
};

inline SparseMatrix discretise(const Equation& equation, bool symmetric = false)
{
    const auto [nx, ny, nz] = equation.sides;
    const std::array<Integer, 3> step = {1, nx, nx * ny};
    SparseMatrix matrix{nx * ny * nz, symmetric, {}, {}, {}};
    for (Integer i = 0; i < matrix.n; ++i) {
        const std::array<Integer, 3> at = {i % nx, i / nx % ny, i / (nx * ny)};
        double centre = equation.shift;
        for (int d = 2; d >= 0; --d) {
            if (equation.sides[d] > 1) centre += 2.0 * equation.diffusion[d];
            if (at[d] > 0) matrix.add(i + 1, i + 1 - step[d], -equation.diffusion[d] - 0.5 * equation.wind);
        }
        matrix.add(i + 1, i + 1, centre);
        for (int d = 0; d < 3 && !symmetric; ++d)
            if (at[d] + 1 < equation.sides[d])
                matrix.add(i + 1, i + 1 + step[d], -equation.diffusion[d] + 0.5 * equation.wind);
    }
    return matrix;
}

// Something without any pattern.
inline Vector smooth_vector(Integer n)
{
    Vector x(n);
    for (Integer i = 0; i < n; ++i) x[i] = 1.0 + 0.5 * std::sin(1.7 * i);
    return x;
}

}  // namespace xel::test
