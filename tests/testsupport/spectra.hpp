// Singular values and eigenvalues of test matrices, in ascending order.
#pragma once

#include <algorithm>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "xel/f02.h"

namespace xel::test {

// The matrix is taken by value because the decomposition works in the array it is given; the
// caller's stays as it was.
template <class T>
std::vector<double> singular_values(Matrix<T> a)
{
    std::vector<double> values(std::min(a.rows, a.columns)), e(values.size());
    Integer iterations, info;
    ErrorRecord fail;
    // The real and the complex routine take the same list of arguments, so one generic call serves
    // both.
    const auto find = [&](auto decompose) {
        decompose(a.rows, a.columns, a.data(), a.columns, 0, nullptr, 1, FALSE, nullptr, 1, values.data(), FALSE,
                  nullptr, 1, &iterations, e.data(), &info, &fail);
    };
    if constexpr (std::is_same_v<T, Complex>) find(f02xec);
    else find(f02wec);
    // An ASSERT would not compile here, since it returns without a value.
    EXPECT_EQ(fail.code, XE_NOERROR);
    // The routines deliver the largest value first.
    std::reverse(values.begin(), values.end());
    return values;
}

// Of a symmetric or Hermitian matrix.
template <class T>
std::vector<double> eigenvalues(Matrix<T> a)
{
    std::vector<double> values(a.rows);
    ErrorRecord fail;
    if constexpr (std::is_same_v<T, Complex>) f02awc(a.rows, a.data(), a.columns, values.data(), &fail);
    else f02aac(a.rows, a.data(), a.columns, values.data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    return values;
}

// Sorted after size is applied, so front and back are the extremes by size, whatever the signs in
// d.
template <class T>
std::vector<double> sorted_sizes(const std::vector<T>& d)
{
    std::vector<double> sizes;
    for (const T& x : d) sizes.push_back(size(x));
    std::sort(sizes.begin(), sizes.end());
    return sizes;
}

inline void expect_near(const std::vector<double>& found, const std::vector<double>& expected, double tolerance)
{
    // Stops before the loop could read past the shorter list. Values are compared by position, so
    // both lists must be in the same order.
    ASSERT_EQ(found.size(), expected.size());
    for (std::size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], expected[i], tolerance) << "number " << i;
}

}  // namespace xel::test
