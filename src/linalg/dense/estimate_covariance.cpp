#include "linalg/dense/estimate_covariance.hpp"

#include <algorithm>

#include "frame/finite.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/guarded_triangle.hpp"
#include "linalg/factor/cholesky.hpp"
#include "linalg/kernels/matrix_triangular.hpp"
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

    // w receives the columns first .. end - 1, side by side. False where one of them may be out of range.
    bool find_inverse_columns(Integer first, Integer end, double* w) const
    {
        const Integer count = end - first;
        const std::ptrdiff_t size = std::ptrdiff_t{end} * count;
        std::fill_n(w, size, 0.0);
        for (std::ptrdiff_t j = 0; j < count; ++j) w[(first + j) * count + j] = sigma;
        triangular_matrix_solve<double>(LeftSide, {r, UpperTriangle, NoTranspose, NotUnitTriangular}, end, count, 1.0,
                                        {w, count});
        return extremes(size, w).largest < out_of_range;
    }

    // Calls take(first, end, w) for all columns of W that are in range, from the last one on: for many at once where
    // they all are. Returns whether all were; unless it skips the others, it ends at the first of them.
    template <class Take>
    bool for_inverse(double* work, bool skips, const Take& take) const
    {
        constexpr Integer few = 16, together = 32;
        const Workspace<double> block(p < few ? 0 : p, together);
        const Integer width = p >= few && block ? together : 1;
        bool in_range = true;
        for (Integer end = p, first; end > 0; end = first) {
            first = (end - 1) / width * width;
            if (width > 1 && find_inverse_columns(first, end, block)) {
                take(first, end, block);
                continue;
            }
            for (Integer j = end - 1; j >= first; --j) {
                if (find_inverse_column(j, work)) take(j, j + 1, work);
                else if (skips) in_range = false;
                else return false;
            }
        }
        return in_range;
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

    bool find_diagonal(double* cj, double* work) const
    {
        std::fill_n(cj, p, 0.0);
        const bool in_range = for_inverse(work, true, [&](Integer first, Integer end, const double* w) {
            for (Integer i = 0; i < end; ++i)
                for (Integer j = first; j < end; ++j, ++w) cj[i] += *w * *w;
        });
        return in_range && all_finite(p, cj);
    }

    bool find_all(double* work) const
    {
        // The columns before those that are taken still hold R.
        const bool in_range = for_inverse(work, false, [&](Integer first, Integer end, const double* w) {
            for (Integer i = 0; i < end; ++i)
                for (Integer j = first; j < end; ++j, ++w)
                    if (i <= j) r(i, j) = *w;
        });
        if (!in_range) return false;
        multiply_by_own_transpose(p, r.transposed());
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
