// Hessenberg matrices, their Schur forms, and how far eigenvalues are from those expected.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <type_traits>
#include <vector>

#include "support/matrices.hpp"
#include "xel/internal/f08.h"

namespace xel::test {

template <class T>
struct Schur {
    Matrix<T> t, z;
    std::vector<Complex> w;
    Integer info = 7;
};

// Calls the kernel of the type and the storage form; z is what the Schur vectors multiply for "V".
template <class T>
Schur<T> solve_hessenberg(const char* job, const char* compz, Order order, const Matrix<T>& h, Integer ilo, Integer ihi,
                          const Matrix<T>& z)
{
    const Integer n = h.rows;
    StoredMatrix<T> t = stored(order, h), q = stored(order, z);
    Schur<T> result{h, z, std::vector<Complex>(n), 7};
    std::vector<T> work(n);
    if constexpr (std::is_same_v<T, Complex>) {
        f08psf(job, compz, n, ilo, ihi, t.data(), t.stride(), result.w.data(), q.data(), q.stride(), work.data(), n,
               &result.info);
    } else {
        std::vector<double> re(n), im(n);
        if (order == Order::by_rows)
            f08pef(job, compz, n, ilo, ihi, t.data(), t.stride(), re.data(), im.data(), q.data(), q.stride(),
                   work.data(), n, &result.info);
        else
            f08pef_f(job, compz, n, ilo, ihi, t.data(), t.stride(), re.data(), im.data(), q.data(), q.stride(),
                     work.data(), n, &result.info, 1, 1);
        for (Integer k = 0; k < n; ++k) result.w[k] = {re[k], im[k]};
    }
    result.t = plain(t, n, n);
    result.z = plain(q, n, n);
    return result;
}
template <class T>
Schur<T> solve_hessenberg(const char* job, const char* compz, Order order, const Matrix<T>& h)
{
    return solve_hessenberg(job, compz, order, h, 1, h.rows, Matrix<T>(h.rows, h.rows));
}

// The largest distance when each expected value takes the nearest one that is left.
inline double eigenvalue_distance(std::vector<Complex> found, const std::vector<Complex>& expected)
{
    if (found.size() != expected.size()) return std::numeric_limits<double>::infinity();
    double worst = 0.0;
    for (const Complex w : expected) {
        const auto nearest = std::min_element(found.begin(), found.end(),
                                              [=](Complex a, Complex b) { return size(a - w) < size(b - w); });
        const double distance = size(*nearest - w);
        if (!(distance <= worst)) worst = distance;
        found.erase(nearest);
    }
    return worst;
}

// How independent the columns of v are, whose lengths are 1: the smallest distance of one from the span of those
// before.
template <class T>
double independence(Matrix<T> v)
{
    double least = std::numeric_limits<double>::infinity();
    for (Integer k = 0; k < v.columns; ++k) {
        for (Integer j = 0; j < k; ++j) {
            T product{};
            for (Integer i = 0; i < v.rows; ++i) product += adjoint(v(i, j)) * v(i, k);
            for (Integer i = 0; i < v.rows; ++i) v(i, k) -= product * v(i, j);
        }
        double distance = 0.0;
        for (Integer i = 0; i < v.rows; ++i) distance = std::hypot(distance, size(v(i, k)));
        for (Integer i = 0; i < v.rows; ++i) v(i, k) = v(i, k) * (1.0 / distance);
        if (!(distance >= least)) least = distance;
    }
    return least;
}

}  // namespace xel::test
