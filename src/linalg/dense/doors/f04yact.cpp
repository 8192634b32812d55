// f04yac: the covariance matrix of least-squares estimates, its diagonal or one of its columns.
#include <algorithm>
#include <cmath>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/guarded_triangle.hpp"
#include "linalg/kernels/vectors.hpp"
#include "xel/f04.h"

namespace {

using View = xel::MatrixView<double>;
using xel::TriangularSystem;

bool accepts(const xel::Report& report, Integer job, Integer p, double sigma, Integer tda, bool svd, Integer rank)
{
    if (!report.at_least("p", p, 1)) return false;
    if (tda < p) return report.error<XE_INT_ARG_LT>("tda", "p", "tda", tda), false;
    if (!report.at_least("job", job, -1)) return false;
    if (job > p) return report.error<XE_INT_ARG_GT>("job", "p", "job", job), false;
    if (!report.at_least("sigma", sigma, 0.0, "0.0")) return false;
    if (svd && !report.at_least("rank", rank, 1)) return false;
    if (svd && rank > p) return report.error<XE_INT_ARG_GT>("rank", "p", "rank", rank), false;
    return true;
}

bool all_finite(Integer n, const double* x)
{
    return std::all_of(x, x + n, [](double value) { return std::isfinite(value); });
}
bool upper_triangle_finite(Integer p, const View& a)
{
    for (Integer i = 0; i < p; ++i)
        if (!all_finite(p - i, &a(i, i))) return false;
    return true;
}

// ---- C = W W' with W = sigma R^-1. These return whether all of it is in range ----

// w receives column j of W down to its diagonal element; what is beneath it is zero.
bool find_inverse_column(double sigma, const View& r, Integer j, double* w)
{
    std::fill_n(w, j, 0.0);
    w[j] = sigma;
    return xel::solve_guarded(TriangularSystem::upper, j + 1, r, w) == 0;
}

bool find_column(Integer p, double sigma, const View& r, Integer j, double* cj)
{
    std::fill_n(cj, p, 0.0);
    cj[j] = sigma;
    if (xel::solve_guarded(TriangularSystem::upper_transposed, p, r, cj) != 0) return false;
    // The second factor sigma comes late, since its square alone may be out of range.
    xel::scale(p, sigma, cj);
    return xel::solve_guarded(TriangularSystem::upper, p, r, cj) == 0 && all_finite(p, cj);
}

bool find_diagonal(Integer p, double sigma, const View& r, double* cj, double* w)
{
    std::fill_n(cj, p, 0.0);
    bool in_range = true;
    for (Integer j = 0; j < p; ++j) {
        if (find_inverse_column(sigma, r, j, w))
            for (Integer i = 0; i <= j; ++i) cj[i] += w[i] * w[i];
        else in_range = false;
    }
    return in_range && all_finite(p, cj);
}

bool find_all(Integer p, double sigma, const View& a, double* w)
{
    // From the last column on, so that the ones before still hold R.
    for (Integer j = p - 1; j >= 0; --j) {
        if (!find_inverse_column(sigma, a, j, w)) return false;
        for (Integer i = 0; i <= j; ++i) a(i, j) = w[i];
    }
    // Row i and the ones beneath it still hold W.
    for (Integer i = 0; i < p; ++i)
        for (Integer j = i; j < p; ++j) a(i, j) = xel::dot(p - j, &a(i, j), &a(j, j));
    return upper_triangle_finite(p, a);
}

// ---- C = G' G, where row k of G is sigma / sv[k] times the right singular vector k ----

struct SingularVectors {
    Integer p, rank;
    double sigma;
    const double* sv;
    View vectors;

    double factor(Integer k) const { return sigma / sv[k]; }

    bool find_column(Integer j, double* cj) const
    {
        std::fill_n(cj, p, 0.0);
        for (Integer k = 0; k < rank; ++k) xel::axpy(p, factor(k) * (factor(k) * vectors(k, j)), &vectors(k, 0), cj);
        return all_finite(p, cj);
    }

    bool find_diagonal(double* cj) const
    {
        std::fill_n(cj, p, 0.0);
        for (Integer k = 0; k < rank; ++k)
            for (Integer i = 0; i < p; ++i) {
                const double g = factor(k) * vectors(k, i);
                cj[i] += g * g;
            }
        return all_finite(p, cj);
    }

    // C takes the place of G, from the last column on, so that the ones before are still there.
    bool find_all(double* column) const
    {
        for (Integer k = 0; k < rank; ++k) xel::scale(p, factor(k), &vectors(k, 0));
        for (Integer i = p - 1; i >= 0; --i) {
            std::fill_n(column, i + 1, 0.0);
            for (Integer k = 0; k < rank; ++k) xel::axpy(i + 1, vectors(k, i), &vectors(k, 0), column);
            for (Integer j = 0; j <= i; ++j) vectors(j, i) = column[j];
        }
        return upper_triangle_finite(p, vectors);
    }
};

}  // namespace

void f04yac(Integer job, Integer p, double sigma, double a[], Integer tda, Boolean svd, Integer rank, const double sv[],
            double cj[], XelError* fail)
{
    const xel::Report report("f04yac", fail);
    if (!accepts(report, job, p, sigma, tda, svd, rank)) return;

    const xel::Workspace<double> work(p);
    if (!work) return report.out_of_memory();

    const View matrix{a, tda};
    bool in_range = true;
    if (sigma == 0.0) {
        if (job != -1) std::fill_n(cj, p, 0.0);
        for (Integer i = 0; job == -1 && i < p; ++i) std::fill_n(&matrix(i, i), p - i, 0.0);
    } else if (svd) {
        for (Integer k = 0; k < rank; ++k)
            if (sv[k] == 0.0) return report.error<XE_SVD_ZERO>(k + 1, k + 1);
        const SingularVectors fit{p, rank, sigma, sv, matrix};
        in_range = job == -1 ? fit.find_all(work) : job == 0 ? fit.find_diagonal(cj) : fit.find_column(job - 1, cj);
    } else {
        in_range = job == -1 ? find_all(p, sigma, matrix, work)
                 : job == 0  ? find_diagonal(p, sigma, matrix, cj, work)
                             : find_column(p, sigma, matrix, job - 1, cj);
    }
    if (!in_range) return report.error<XE_C_OVERFLOW>();
    report.success();
}
