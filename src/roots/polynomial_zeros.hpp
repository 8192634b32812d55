// All zeros of a polynomial.
#pragma once

#include "frame/complex.hpp"
#include "frame/report.hpp"

namespace xel::roots {

// The value that stands in the caller's array where a zero is missing.
inline constexpr Complex missing_zero{-3.1779025153841154e+307, -3.1779025153841154e+307};

// Finds the n zeros of a_0 z^n + ... + a_n, for double and Complex coefficients with a_0 != 0. Returns XE_NOERROR or
// what went wrong: XE_ALLOC_FAIL, XE_POLY_NOT_CONV or XE_POLY_OVFLOW. Small zeros are stored at the end, as a rule;
// those of real polynomials in conjugate pairs. Without scaling, coefficients whose products leave the range end in
// XE_POLY_OVFLOW.
template <class T>
Integer find_zeros(Integer n, const T a[], bool scaling, Complex zeros[]);

template <class T>
void report_zeros(const Report& report, Integer n, const T a[], bool scaling, Complex zeros[])
{
    const Integer failure = find_zeros(n, a, scaling, zeros);
    if (failure != XE_NOERROR) return report.error(failure);
    report.success();
}

}  // namespace xel::roots
