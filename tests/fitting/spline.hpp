// Splines whose records free their arrays, and their values.
#pragma once

#include <algorithm>
#include <initializer_list>

#include "support/error_record.hpp"
#include "xel/e02.h"
#include "xel/frame.h"

namespace xel::test {

// Give the plain records of curves, surfaces and warm starts an owner, so that a test can return
// early without leaking their arrays. The records start zeroed, the library fills them, and the
// destructors free the arrays. Copying is deleted, as two owners would free the same ones.
struct Spline : Xel_Spline {
    Spline() : Xel_Spline{} {}
    Spline(const Spline&) = delete;
    ~Spline()
    {
        for (void* array : {lamda, c}) x04bdc(&array);
    }
    double operator()(double x) const
    {
        double s = 0.0;
        ErrorRecord fail;
        e02bbc(x, &s, this, &fail);
        // A failed evaluation gives a value so far off that comparisons with it fail.
        return fail.code == XE_NOERROR ? s : -1e300;
    }
    void set_knots(std::initializer_list<double> interior)
    {
        n = static_cast<Integer>(interior.size()) + 8;
        lamda = static_cast<double*>(x04bbc(n * sizeof(double)));
        // Only the interior is filled in; the four knots at each end remain unset.
        std::copy(interior.begin(), interior.end(), lamda + 4);
    }
};

struct Surface : Xel_2dSpline {
    Surface() : Xel_2dSpline{} {}
    Surface(const Surface&) = delete;
    ~Surface()
    {
        for (void* array : {lamda, mu, c}) x04bdc(&array);
    }
    double operator()(double x, double y) const
    {
        double s = 0.0;
        ErrorRecord fail;
        e02dec(1, &x, &y, &s, this, &fail);
        return fail.code == XE_NOERROR ? s : -1e300;
    }
};

// What a smoothing fit leaves for the next one.
struct Warm : Xel_Comm {
    Warm() : Xel_Comm{} {}
    Warm(const Warm&) = delete;
    ~Warm()
    {
        for (void* array : std::initializer_list<void*>{work_real, work_int}) x04bdc(&array);
    }
};

}  // namespace xel::test
