#include "ode/block_equations.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/factor/reflectors.hpp"
#include "ode/system.hpp"

namespace xel::ode {

namespace {

// r := R^-1 r
void substitute_back(std::ptrdiff_t n, const MatrixView<double>& R, double r[])
{
    for (std::ptrdiff_t i = n - 1; i >= 0; --i) {
        for (std::ptrdiff_t j = i + 1; j < n; ++j) r[i] -= R(i, j) * r[j];
        r[i] /= R(i, i);
    }
}

// r := R^-T r
void substitute_transposed(std::ptrdiff_t n, const MatrixView<double>& R, double r[])
{
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        r[i] /= R(i, i);
        for (std::ptrdiff_t j = i + 1; j < n; ++j) r[j] -= R(i, j) * r[i];
    }
}

// Applies the reflection that stands below the diagonal in column j of a to a vector with as many rows.
void reflect(std::ptrdiff_t rows, const MatrixView<double>& a, std::ptrdiff_t j, double tau, double r[])
{
    double sum = r[j];
    for (std::ptrdiff_t i = j + 1; i < rows; ++i) sum += a(i, j) * r[i];
    sum *= tau;
    r[j] -= sum;
    for (std::ptrdiff_t i = j + 1; i < rows; ++i) r[i] -= sum * a(i, j);
}

// A column that lies in the span of those before it, but for rounding errors, leaves next to nothing on the diagonal.
bool is_regular(std::ptrdiff_t n, const MatrixView<double>& R)
{
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        const double size = largest_of(j + 1, [&](std::ptrdiff_t i) { return R(i, j); });
        if (!(std::fabs(R(j, j)) > 8.0 * static_cast<double>(n) * precision * size) || !std::isfinite(size))
            return false;
    }
    return true;
}

}  // namespace

void BlockEquations::clear(std::ptrdiff_t m)
{
    m_ = m;
    std::fill_n(matrix_, (m - 1) * 6 * n_ * n_, 0.0);
}

bool BlockEquations::factorise()
{
    // Conditions may come in any scale; what counts as nothing is then the same for all.
    double* scales = scalars_;
    for (std::ptrdiff_t i = 0; i < n_; ++i) {
        double* const condition = &at_end()(i, 0);
        const double size = largest_of(2 * n_, [=](std::ptrdiff_t j) { return condition[j]; });
        if (!(size > 0.0) || !std::isfinite(size)) return false;
        scales[i] = 1.0 / size;
        for (std::ptrdiff_t j = 0; j < 2 * n_; ++j) condition[j] /= size;
    }
    for (std::ptrdiff_t k = 1; k < m_; ++k) {
        const MatrixView<double> a = block(k);
        const std::ptrdiff_t columns = reduced_columns(k);
        for (std::ptrdiff_t j = 0; j < columns; ++j) {
            const std::ptrdiff_t rows = 2 * n_ - j;
            double& tau = scalars_[k * 2 * n_ + j];
            tau = make_reflector(rows, a(j, j), column(a, std::min(j + 1, 2 * n_ - 1), j));
            const UnitElement unit(a(j, j));
            apply_reflector<double>(LeftSide, rows, 3 * n_ - j - 1, column(a, j, j), tau, a.from(j, j + 1));
        }
        if (k == m_ - 1) return is_regular(columns, a);
        if (!is_regular(columns, a)) return false;
        // The rows that are left relate y(0) and y(k+1).
        const MatrixView<double> next = block(k + 1);
        for (std::ptrdiff_t i = 0; i < n_; ++i) {
            std::copy_n(&a(n_ + i, 2 * n_), n_, &next(i, 0));
            std::copy_n(&a(n_ + i, n_), n_, &next(i, n_));
        }
    }
    return true;
}

void BlockEquations::solve(double r[]) const
{
    const std::ptrdiff_t last = m_ - 1;
    for (std::ptrdiff_t i = 0; i < n_; ++i) r[last * n_ + i] *= scalars_[i];
    for (std::ptrdiff_t k = 1; k <= last; ++k) {
        const MatrixView<double> a = block(k);
        for (std::ptrdiff_t j = 0; j < reduced_columns(k); ++j)
            reflect(2 * n_, a, j, scalars_[k * 2 * n_ + j], r + (k - 1) * n_);
    }
    // y(k) arises in the place of r(k-1), and y(0) behind all others.
    substitute_back(2 * n_, block(last), r + (last - 1) * n_);
    const double* const y0 = r + last * n_;
    for (std::ptrdiff_t k = last - 1; k >= 1; --k) {
        const MatrixView<double> a = block(k);
        double *const y = r + (k - 1) * n_, *const y_next = r + k * n_;
        for (std::ptrdiff_t i = 0; i < n_; ++i)
            for (std::ptrdiff_t j = 0; j < n_; ++j) y[i] -= a(i, n_ + j) * y0[j] + a(i, 2 * n_ + j) * y_next[j];
        substitute_back(n_, a, y);
    }
    std::rotate(r, r + last * n_, r + m_ * n_);
}

// The steps of solve(), transposed, from the last to the first.
void BlockEquations::solve_transposed(double u[]) const
{
    const std::ptrdiff_t last = m_ - 1;
    std::rotate(u, u + n_, u + m_ * n_);
    double* const u0 = u + last * n_;
    for (std::ptrdiff_t k = 1; k < last; ++k) {
        const MatrixView<double> a = block(k);
        double *const part = u + (k - 1) * n_, *const next = u + k * n_;
        substitute_transposed(n_, a, part);
        for (std::ptrdiff_t i = 0; i < n_; ++i)
            for (std::ptrdiff_t j = 0; j < n_; ++j) {
                u0[j] -= a(i, n_ + j) * part[i];
                next[j] -= a(i, 2 * n_ + j) * part[i];
            }
    }
    substitute_transposed(2 * n_, block(last), u + (last - 1) * n_);
    for (std::ptrdiff_t k = last; k >= 1; --k) {
        const MatrixView<double> a = block(k);
        for (std::ptrdiff_t j = reduced_columns(k) - 1; j >= 0; --j)
            reflect(2 * n_, a, j, scalars_[k * 2 * n_ + j], u + (k - 1) * n_);
    }
    for (std::ptrdiff_t i = 0; i < n_; ++i) u[last * n_ + i] *= scalars_[i];
}

}  // namespace xel::ode
