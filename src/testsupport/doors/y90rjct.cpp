// y90rjc: a random real matrix with given eigenvalues, single or in pairs.
#include "testsupport/random_matrices.hpp"
#include "xel/y90.h"

// Builds a as X D Y, where Y is the inverse of X and D holds eig on its diagonal and e beside it
// for pairs. X and Y start as identities, and their block lo to hi is replaced by products of two
// random orthogonal matrices and the singular values sv. The arrays p and w are reused on the way,
// so the order of the steps matters.
void y90rjc(Integer n, Integer lo, Integer hi, Integer mode, double cond, const double range[], const double eig[],
            const double e[], Integer npairs, const Integer ipair[], double a[], Integer tda, double x[], Integer tdx,
            double y[], Integer tdy, Integer seed[], double sv[], double p[], Integer tdp, double q[], Integer tdq,
            double w[], Integer tdw)
{
    using namespace xel::testsupport;
    const xel::MatrixView<double> matrix{a, tda}, vectors{x, tdx}, inverse{y, tdy}, left{p, tdp}, right{q, tdq},
        scaled{w, tdw};
    for (const auto& unit : {vectors, inverse}) {
        for_each_element(n, n, unit, [](double& element) { element = 0.0; });
        for (std::ptrdiff_t i = 0; i < n; ++i) unit(i, i) = 1.0;
    }
    // With hi below lo the block is empty, X and Y stay identities and a becomes D itself.
    if (const Integer order = hi - lo + 1; order > 0) {
        prescribe_values<double>({mode, range, cond, 1.0, 1}, order, sv, seed);
        // a and w are scratch space in these two calls; both are overwritten later.
        multiply_by_random_unitary('L', 'I', order, order, left, a, w, seed);
        multiply_by_random_unitary('R', 'I', order, order, right, a, w, seed);
        xel::copy_matrix<double>(order, order, right, scaled);
        for (std::ptrdiff_t i = 0; i < order; ++i) xel::scale(order, sv[i], row(scaled, i, 0));
        // The block of X is P' S Q, with S holding sv.
        multiply<double>(Transpose, NoTranspose, order, order, order, 1.0, left, scaled, 0.0,
                         vectors.from(lo - 1, lo - 1));
        // P is no longer needed unscaled, so its rows are divided in place; this needs nonzero sv.
        for (std::ptrdiff_t i = 0; i < order; ++i) xel::scale(order, 1.0 / sv[i], row(left, i, 0));
        // The block of Y is Q' inv(S) P, which cancels against P' S Q.
        multiply<double>(Transpose, NoTranspose, order, order, order, 1.0, right, left, 0.0,
                         inverse.from(lo - 1, lo - 1));
    }
    xel::copy_matrix<double>(n, n, vectors, left);
    for (std::ptrdiff_t i = 0; i < n; ++i) xel::scale(n, eig[i], column(left, 0, i));
    // ipair gives the one-based first index of a pair. The two updates add the off-diagonal part
    // of D, whose block is eig[i], e[i] above -e[i], eig[i + 1].
    for (Integer k = 0; k < npairs; ++k) {
        const std::ptrdiff_t i = ipair[k] - 1;
        xel::axpy(n, -e[i], column(vectors, 0, i + 1), column(left, 0, i));
        xel::axpy(n, e[i], column(vectors, 0, i), column(left, 0, i + 1));
    }
    multiply<double>(NoTranspose, NoTranspose, n, n, n, 1.0, left, inverse, 0.0, matrix);
}
