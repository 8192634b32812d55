// All zeros of a polynomial by Laguerre's method, one after the other, the smallest first as a rule: B. T. Smith,
// ZERPOL, a zero finding algorithm for polynomials using Laguerre's method, 1967.
#pragma once

#include <algorithm>

#include "frame/report.hpp"

namespace xel {

// Finds the n zeros of a_0 z^n + ... + a_n, for double and Complex coefficients with a_0 != 0. Returns XE_NOERROR or
// what went wrong: XE_ALLOC_FAIL, XE_POLY_NOT_CONV or XE_POLY_OVFLOW. Zeros are stored from the end; those of real
// polynomials in conjugate pairs. Without scaling, coefficients whose products leave the range end in XE_POLY_OVFLOW.
template <class T>
Integer find_zeros(Integer n, const T a[], bool scaling, Complex zeros[]);

// The same for a caller, who finds this mark where a zero is missing.
template <class T>
void report_zeros(const Report& report, Integer n, const T a[], bool scaling, Complex zeros[])
{
    constexpr double missing = -3.1779025153841154e+307;
    std::fill_n(zeros, n, Complex{missing, missing});
    const Integer failure = find_zeros(n, a, scaling, zeros);
    if (failure != XE_NOERROR) return report.error(failure);
    report.success();
}

}  // namespace xel
