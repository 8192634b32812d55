/*
 * Turns residuals and their derivatives into what a least-squares run minimises: half the sum of
 * squares, its gradient J'(f - y) and a factor of J'J. The factor replaces the one built by
 * updates and reads the derivatives last kept, so these must be current at x.
 */
#include "optim/dense_nlp/objective.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/dense/stored_reflections.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/row_folding.hpp"

namespace xel::optim {

double half_squares(std::ptrdiff_t m, const double y[], const double f[])
{
    double sum = 0.0;
    for (std::ptrdiff_t i = 0; i < m; ++i) sum += (y[i] - f[i]) * (y[i] - f[i]);
    return 0.5 * sum;
}

void gradient_of_half_squares(std::ptrdiff_t m, std::ptrdiff_t n, const double y[], const double f[],
                              const MatrixView<const double>& derivatives, double g[])
{
    std::fill_n(g, n, 0.0);
    // By rows: with y = 1, f = 3 and the row (2, 0), this adds (4, 0).
    for (std::ptrdiff_t i = 0; i < m; ++i) axpy(n, f[i] - y[i], &derivatives(i, 0), g);
}

SumOfSquares::SumOfSquares(Xel_Residuals function, Integer m, Integer n, const double y[], double fjac[],
                           Integer tdfjac, Integer period, Xel_Comm* comm)
    : Objective(m, n, {fjac, tdfjac}, comm),
      function_(function),
      y_(y),
      period_(period),
      memory_(array(triangle_, m, n), array(beside_, std::max(m, n + 1)), array(scalars_, n))
{
    come_one_by_one = true;
    if (*this) fill_region(whole_matrix, m, n, 0.0, 0.0, fjac, tdfjac);
}

double SumOfSquares::rounding() const
{
    double sum = 0.0;
    // A relative error e in f changes half its square by about e * |(y - f) * f|.
    for (std::ptrdiff_t i = 0; i < rows; ++i) sum += std::fabs((y_[i] - values[i]) * values[i]);
    return precision * sum;
}

// J'J, the part that first derivatives tell.
bool SumOfSquares::model_hessian(const WorkingSet& set, HessianFactor& r)
{
    copy_region(whole_matrix, rows, n, jacobian.first, n, triangle_, n);
    std::fill_n(beside_, rows, 0.0);
    // Folding leaves at most n rows with the same J'J, in the copy, so the Jacobian itself
    // survives.
    if (rows > n && !fold_rows(rows, n, {triangle_, n}, beside_)) return false;

    const Integer count = std::min(rows, n);
    for (std::ptrdiff_t i = 0; i < count; ++i) {
        double* const row = triangle_ + i * n;
        // Turning the rows into the frame destroys the triangle, hence the second factorisation
        // below.
        set.enter_frame(Columns::all, row);
        std::copy_n(row, n, &r.r(i, 0));
    }
    factorise_by_reflections<double>(count, count, r.r, scalars_);
    if (count < n &&
        !multiply_by_reflections<double>(Transpose, {count, count, r.r, scalars_}, n - count, r.r.from(0, count)))
        return false;
    // The reflections stored here were still needed for the columns to the right.
    fill_region(below_diagonal, count, n, 0.0, 0.0, r.r.first, r.r.down);
    // With 2 residuals and 3 variables the last row is zero and the factor singular; renew_hessian
    // measures it afterwards.
    if (count < n) fill_region(whole_matrix, n - count, n, 0.0, 0.0, &r.r(count, 0), r.r.down);
    return true;
}

}  // namespace xel::optim
