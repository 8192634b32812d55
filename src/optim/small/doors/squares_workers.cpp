// The stages of a least-squares iteration, on arrays of the caller's.
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "optim/small/callers_derivatives.hpp"
#include "optim/small/squares_solver.hpp"
#include "xel/internal/e04.h"

// Plain entry points to the steps of a least-squares iteration. Each wraps the caller's arrays in
// views, without copying a matrix, and hands them to the routines of xel and xel::optim, so the
// results land in the caller's storage.
void e04gdr(Integer n, Integer q, const double a[], Integer tda, const double z[], double y[])
{
    const auto matrix = xel::full_matrix<const double>(n, q, a, tda);
    xel::general_product<double>(NoTranspose, matrix, 1.0, z, 1.0, y);
}

void e04gds(Integer q, Integer grade, double eps, const double b[], const double s[], double lower[], double diagonal[],
            double r[])
{
    // Skips the first grade elements of s and b; with grade = 2 the q elements from s[2] and b[2]
    // are used.
    xel::optim::complete_curvature(q, s + grade, b + grade, eps, {lower, diagonal}, r);
}

// grade is read as well as written: the new one is found from the old.
void e04gdu(const double s[], Integer* grade) { *grade = xel::optim::lower_grade(*grade, s); }

void e04gdv(Integer n, double a[], Integer tda) { xel::transpose<double>(n, {a, tda}); }

// Unlike e04gdu, this doesn't read the old grade.
void e04gdw(Integer k, const double s[], Integer* grade) { *grade = xel::optim::grade_by_gap(k, s); }

void e04gdx(Integer* ifail, Integer m, Integer n, const double a[], Integer tda, double v[], Integer tdv,
            const double f[], double s[], Boolean want_b, double b[], double w[])
{
    // f is const, so the decomposition gets a copy to work on; b needs room for m elements.
    // Without want_b, b isn't touched.
    if (want_b) std::copy_n(f, m, b);
    const auto outcome = xel::optim::decompose_jacobian(m, n, {a, tda}, s, {v, tdv}, want_b ? b : nullptr, w);
    *ifail = outcome.success() ? XE_NOERROR : outcome.out_of_memory ? XE_ALLOC_FAIL : XE_SVD_FAIL;
}

void e04hey(Integer n, Integer q, Integer grade, const double v[], Integer tdv, const double p[], double lower[],
            double diagonal[], double r[], const double h[], double w[])
{
    // v + grade with the same tdv is a view that begins at column grade, so the columns before it
    // take no part.
    const xel::optim::CurvatureRequest wanted{nullptr, nullptr, 0.0, q, {v + grade, tdv}, p, {lower, diagonal}, r};
    xel::optim::project_curvature(n, h, wanted, w);
}

void e04gbz(Integer m, Integer n, double h[], double alpha, const double p[], const double g[], const double g_old[],
            const double fjac[], Integer tdfjac, double w[])
{
    xel::optim::learn_curvature(m, n, h, {alpha, p, g, g_old, {fjac, tdfjac}}, w);
}

void e04hdz(Integer n, Integer /*nl*/, const double hesl[], const double hesd[], const double v[], double y[],
            double* vhv)
{
    *vhv = xel::optim::curvature_along(n, hesl, hesd, v, y);
}
