// Factor analysis by maximum likelihood: correlations are L L' + Psi, where L has few columns and Psi is diagonal. The
// best L for a Psi comes from an eigensystem, so that only the uniquenesses, psi, are left to search for: M. R. B.
// Clarke, A rapidly convergent method for maximum-likelihood factor analysis, British J. Math. Statist. Psych. 23
// (1970), 43-52.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "stats/regression/observations.hpp"
#include "xel/internal/g03.h"
#include "xel/types.h"

namespace xel::stats {

// A model whose arrays are those of an Xel_FactorSearch and its Xel_Comm, which the functions of a search and its
// printing share.
class FactorModel {
public:
    FactorModel(Integer variables, const Xel_Comm& comm);

    // The correlations of the data, or those that belong to the selected rows and columns of an upper triangle. scales
    // receives the standard deviations, or the roots of the diagonal. Return XE_NOERROR, XE_ALLOC_FAIL or XE_MAT_RANK;
    // data are short of rank when their condition exceeds 1 / tolerance.
    Integer take_data(const Observations& data, double sum_of_weights, double tolerance, double scales[]);
    Integer take_matrix(const Observations& matrix, double scales[]);

    // Finds the eigenvalues at these uniquenesses; the misfit and its derivatives are those at this point then. Returns
    // XE_NOERROR, XE_ALLOC_FAIL or XE_SVD_NOT_CONV.
    Integer move_to(const double psi[]);
    // Uniquenesses to begin a search with, none below `least`. Returns as move_to does.
    Integer estimate_uniquenesses(double least, double psi[]);

    double misfit() const;
    void find_gradient(double g[]) const;
    // The Hessian's strict lower triangle row by row, and the diagonal. Returns XE_NOERROR, XE_ALLOC_FAIL, or
    // XE_MAT_RANK where eigenvalues of a factor and of the rest are equal: there is no derivative.
    Integer find_hessian(double lower[], double diagonal[]) const;

    const double* eigenvalues() const { return theta_; }
    double loading(std::ptrdiff_t i, std::ptrdiff_t factor) const;
    double correlation(std::ptrdiff_t i, std::ptrdiff_t j) const;

private:
    void begin();

    const std::ptrdiff_t n_, factors_;
    const MatrixView<double> root_, vectors_;              // R'R are the correlations; a row for each variable
    double *const theta_, *const variances_, *const psi_;  // eigenvalues; diagonal of the correlations; uniquenesses
};

}  // namespace xel::stats
