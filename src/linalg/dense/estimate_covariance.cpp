#include "linalg/dense/estimate_covariance.hpp"

#include <algorithm>

#include "frame/finite.hpp"
#include "linalg/dense/guarded_triangle.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

using View = MatrixView<double>;

bool upper_triangle_finite(Integer p, const View& a)
{
    for (Integer i = 0; i < p; ++i)
        if (!all_finite(p - i, &a(i, i))) return false;
    return true;
}

// ---- C = W W' with W = sigma R^-1 ----

struct TriangularFactor {
    Integer p;
    double sigma;
    View r;

    // w receives column j of W down to its diagonal element; what is beneath it is zero.
    bool find_inverse_column(Integer j, double* w) const
    {
        std::fill_n(w, j, 0.0);
        w[j] = sigma;
        return solve_guarded(TriangularSystem::upper, j + 1, r, w) == 0;
    }

    bool find_column(Integer j, double* cj) const
    {
        std::fill_n(cj, p, 0.0);
        cj[j] = sigma;
        if (solve_guarded(TriangularSystem::upper_transposed, p, r, cj) != 0) return false;
        // The second factor sigma comes late, since its square alone may be out of range.
        scale(p, sigma, cj);
        return solve_guarded(TriangularSystem::upper, p, r, cj) == 0 && all_finite(p, cj);
    }

    bool find_diagonal(double* cj, double* w) const
    {
        std::fill_n(cj, p, 0.0);
        bool in_range = true;
        for (Integer j = 0; j < p; ++j) {
            if (find_inverse_column(j, w))
                for (Integer i = 0; i <= j; ++i) cj[i] += w[i] * w[i];
            else in_range = false;
        }
        return in_range && all_finite(p, cj);
    }

    bool find_all(double* w) const
    {
        // From the last column on, so that the ones before still hold R.
        for (Integer j = p - 1; j >= 0; --j) {
            if (!find_inverse_column(j, w)) return false;
            for (Integer i = 0; i <= j; ++i) r(i, j) = w[i];
        }
        // Row i and the ones beneath it still hold W.
        for (Integer i = 0; i < p; ++i)
            for (Integer j = i; j < p; ++j) r(i, j) = dot(p - j, &r(i, j), &r(j, j));
        return upper_triangle_finite(p, r);
    }
};

// ---- C = G' G, where row k of G is sigma / sv[k] times the right singular vector k ----

struct SingularVectors {
    Integer p, rank;
    double sigma;
    const double* sv;  // the singular values
    View vectors;

    double factor(Integer k) const { return sigma / sv[k]; }

    bool find_column(Integer j, double* cj) const
    {
        std::fill_n(cj, p, 0.0);
        for (Integer k = 0; k < rank; ++k) axpy(p, factor(k) * (factor(k) * vectors(k, j)), &vectors(k, 0), cj);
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

    // C takes the place of G, from the last column on, so that the columns of G that are still needed are there.
    bool find_all(double* column) const
    {
        for (Integer k = 0; k < rank; ++k) scale(p, factor(k), &vectors(k, 0));
        for (Integer i = p - 1; i >= 0; --i) {
            std::fill_n(column, i + 1, 0.0);
            for (Integer k = 0; k < rank; ++k) axpy(i + 1, vectors(k, i), &vectors(k, 0), column);
            for (Integer j = 0; j <= i; ++j) vectors(j, i) = column[j];
        }
        return upper_triangle_finite(p, vectors);
    }
};

TriangularFactor triangle_of(const FittedEstimates& fit) { return {fit.count, fit.sigma, fit.factor}; }
SingularVectors vectors_of(const FittedEstimates& fit)
{
    return {fit.count, fit.rank, fit.sigma, fit.singular_values, fit.factor};
}

}  // namespace

// An exact fit leaves no variance, whatever its factor.

bool find_covariances(const FittedEstimates& fit, double work[])
{
    if (fit.sigma == 0.0) {
        for (Integer i = 0; i < fit.count; ++i) std::fill_n(&fit.factor(i, i), fit.count - i, 0.0);
        return true;
    }
    return fit.singular_values == nullptr ? triangle_of(fit).find_all(work) : vectors_of(fit).find_all(work);
}

bool find_variances(const FittedEstimates& fit, double variances[], double work[])
{
    if (fit.sigma == 0.0) return std::fill_n(variances, fit.count, 0.0), true;
    return fit.singular_values == nullptr ? triangle_of(fit).find_diagonal(variances, work)
                                          : vectors_of(fit).find_diagonal(variances);
}

bool find_covariance_column(const FittedEstimates& fit, Integer j, double column[])
{
    if (fit.sigma == 0.0) return std::fill_n(column, fit.count, 0.0), true;
    return fit.singular_values == nullptr ? triangle_of(fit).find_column(j, column)
                                          : vectors_of(fit).find_column(j, column);
}

}  // namespace xel
