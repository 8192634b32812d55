// f02axc: all eigenvalues and eigenvectors of a Hermitian matrix.
#include <cmath>
#include <cstdio>

#include "frame/complex.hpp"
#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/ql_iterations.hpp"
#include "linalg/dense/tridiagonal_form.hpp"
#include "xel/f02.h"

namespace {

// Divides each column by its length and by the phase of its largest element, the first of equal ones.
void normalise_columns(Integer n, Complex* v, Integer tdv, double* length, Complex* largest)
{
    const auto square = [](Complex z) { return z.re * z.re + z.im * z.im; };
    std::fill_n(length, n, 0.0);
    std::fill_n(largest, n, Complex{0.0, 0.0});
    const auto for_each = [&](auto action) {
        for (Integer i = 0; i < n; ++i)
            for (Integer j = 0; j < n; ++j) action(v[std::ptrdiff_t{i} * tdv + j], j);
    };
    for_each([&](Complex z, Integer j) {
        length[j] += square(z);
        if (square(z) > square(largest[j])) largest[j] = z;
    });
    for (Integer j = 0; j < n; ++j)
        if (length[j] != 0.0)
            largest[j] = xel::conjugate(largest[j]) * (1.0 / std::sqrt(square(largest[j]) * length[j]));
    for_each([&](Complex& z, Integer j) { z *= largest[j]; });
}

}  // namespace

void f02axc(Integer n, const Complex a[], Integer tda, double r[], Complex v[], Integer tdv, XelError* fail)
{
    const xel::Report report("f02axc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n) || !report.spans("tdv", tdv, "n", n)) return;

    const xel::Workspace<double> e(n);
    const xel::Workspace<Complex> work(n, 2);
    if (!e || !work) return report.out_of_memory();

    for (Integer i = 0; i < n; ++i) {
        if (a[std::ptrdiff_t{i} * tda + i].im == 0.0) continue;
        return report.error<XE_DIAG_IMAG_NON_ZERO>(xel::Text("a[%ld][%ld]", i, i));
    }
    xel::copy_lower_triangle(n, a, tda, v, tdv);
    xel::reduce_to_tridiagonal_form<Complex>(n, v, tdv, r, e, work, work + n);
    if (!xel::find_eigensystem<Complex>(n, xel::precision, r, e, {v, tdv}))
        return report.error<XE_TOO_MANY_ITERATIONS>(xel::most_iterations(n));
    normalise_columns(n, v, tdv, e, work);
    report.success();
}
