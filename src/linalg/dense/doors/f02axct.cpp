// f02axc: all eigenvalues and eigenvectors of a Hermitian matrix.
#include <cmath>

#include "frame/real_or_complex.hpp"
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/symmetric_eigenproblem.hpp"
#include "linalg/dense/tridiagonal_form.hpp"
#include "xel/f02.h"

namespace {

// Divides each column by its length and by the phase of its largest element, the first of equal ones.
void normalise_columns(Integer n, Complex* v, Integer tdv, double* length, Complex* largest)
{
    std::fill_n(length, n, 0.0);
    std::fill_n(largest, n, Complex{0.0, 0.0});
    const auto for_each = [&](auto action) {
        for (Integer i = 0; i < n; ++i)
            for (Integer j = 0; j < n; ++j) action(v[std::ptrdiff_t{i} * tdv + j], j);
    };
    for_each([&](Complex z, Integer j) {
        length[j] += xel::squared_size(z);
        if (xel::squared_size(z) > xel::squared_size(largest[j])) largest[j] = z;
    });
    // The factor is conj(z) / (|z| * length), with z the largest element. For the column (3, 4i)
    // it is -4i / sqrt(16 * 25) = -0.2i, which gives (-0.6i, 0.8). A zero column keeps the factor
    // 0 and stays zero.
    for (Integer j = 0; j < n; ++j)
        if (length[j] != 0.0)
            largest[j] = xel::conjugate(largest[j]) * (1.0 / std::sqrt(xel::squared_size(largest[j]) * length[j]));
    for_each([&](Complex& z, Integer j) { z *= largest[j]; });
}

}  // namespace

// The solver works in v, on a copy of the lower triangle, so a stays as it was.
void f02axc(Integer n, const Complex a[], Integer tda, double r[], Complex v[], Integer tdv, XelError* fail)
{
    const xel::Report report("f02axc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n) || !report.spans("tdv", tdv, "n", n)) return;

    // The diagonal of a Hermitian matrix is real, so the first element with an imaginary part ends
    // the call before v is written.
    for (Integer i = 0; i < n; ++i) {
        if (a[std::ptrdiff_t{i} * tda + i].im == 0.0) continue;
        return report.error<XE_DIAG_IMAG_NON_ZERO>(xel::Text("a[%ld][%ld]", i, i));
    }
    const xel::Workspace<double> length(n);
    const xel::Workspace<Complex> largest(n);
    if (!length || !largest) return report.out_of_memory();

    xel::copy_lower_triangle(n, a, tda, v, tdv);
    const Integer outcome = xel::find_symmetric_eigensystem<Complex>(n, {v, tdv}, r);
    // Columns are normalised only after a full solution; the outcome is reported either way.
    if (outcome == XE_NOERROR) normalise_columns(n, v, tdv, length, largest);
    xel::report_eigenproblem(report, n, outcome);
}
