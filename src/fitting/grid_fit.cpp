// Bicubic splines for values on a grid.
#include "fitting/grid_fit.hpp"

#include <algorithm>

namespace xel::fitting {
namespace {

// Reduces the equations along one variable. take_right(i) puts the right-hand sides that belong to abscissa i into
// right.
template <class TakeRight>
void reduce(const KnotLine& knots, double p, BandFactor& factor, double* right, TakeRight take_right)
{
    factor.width = p > 0.0 ? 5 : 4;
    factor.clear();
    std::ptrdiff_t passed = 0;  // knots whose jumps are in the factor, so that all rows come in order
    for (std::ptrdiff_t i = 0; i < knots.m; ++i) {
        const std::ptrdiff_t k = knots.pieces[i];
        // A row of jumps starts at coefficient passed, so those before k go in ahead of the data
        // row that starts at k. With p = 0 there are none, and nothing is divided by p.
        for (; p > 0.0 && passed < k; ++passed) {
            const auto jumps = derivative_jumps(knots.t, knots.n, passed + 4);
            for (int q = 0; q < 5; ++q) factor.row[passed + q] = jumps[q] / p;
            // add_row changes right, so the zeros that the jumps should equal are set anew for
            // each row.
            std::fill_n(right, factor.sides, 0.0);
            factor.add_row(passed, passed + 5, right);
        }
        std::copy_n(knots.basis[i].begin(), 4, factor.row + k);
        take_right(i);
        factor.add_row(k, k + 4, right);
    }
}

}  // namespace

// Arrays are sized by the most knots allowed, not by the 8 that each line starts with, so knots
// can be added without new memory.
GridFit::GridFit(std::ptrdiff_t mx, const double* x, double* lamda, std::ptrdiff_t most_x, std::ptrdiff_t my,
                 const double* y, double* mu, std::ptrdiff_t most_y, const double* f, double* c)
    : x{mx, x, lamda, 8, nullptr, nullptr, nullptr, nullptr},
      y{my, y, mu, 8, nullptr, nullptr, nullptr, nullptr},
      f_(f),
      c_(c),
      along_x_{},
      along_y_{},
      memory_(array(this->x.pieces, mx), array(this->x.basis, mx), array(this->x.squares, most_x),
              array(this->x.inner, most_x), array(this->y.pieces, my), array(this->y.basis, my),
              array(this->y.squares, most_y), array(this->y.inner, most_y), array(along_x_.r, most_x, 5),
              array(along_x_.z, most_x, my), array(along_y_.r, most_y, 5), array(along_y_.z, most_y, most_x),
              array(right_, std::max(my, most_x)), array(row_, std::max(most_x, most_y)), array(sums_, most_y))
{
    // One row serves both directions, since the reduction along x ends before that along y begins.
    along_x_.row = along_y_.row = row_;
}

bool GridFit::fit(double p)
{
    const std::ptrdiff_t nx = x.coefficients(), ny = y.coefficients();
    x.evaluate_basis();
    y.evaluate_basis();
    along_x_.n = nx;
    along_x_.sides = y.m;
    reduce(x, p, along_x_, right_, [&](std::ptrdiff_t i) { std::copy_n(f_ + i * y.m, y.m, right_); });
    along_y_.n = ny;
    along_y_.sides = nx;
    // The reduced right-hand sides along x become the data along y: for y.m = 5, i = 2 and j = 3,
    // the entry is z[13].
    reduce(y, p, along_y_, right_, [&](std::ptrdiff_t j) {
        for (std::ptrdiff_t i = 0; i < nx; ++i) right_[i] = along_x_.z[i * y.m + j];
    });
    // A failure here leaves c_ as it was; by the last solve it has been overwritten.
    if (!along_y_.solve()) return false;

    for (std::ptrdiff_t i = 0; i < nx; ++i)
        for (std::ptrdiff_t j = 0; j < ny; ++j) c_[i * ny + j] = along_y_.z[j * nx + i];
    // The copy shares the factor along x but has its right-hand sides in c_, so that the solution
    // replaces them there.
    BandFactor last = along_x_;
    last.sides = ny;
    last.z = c_;
    return last.solve();
}

// Needs the coefficients, pieces and basis values that fit stored for the present knots.
double GridFit::residuals()
{
    double sum = 0.0;
    x.clear_squares();
    y.clear_squares();
    const std::ptrdiff_t ny = y.coefficients();
    for (std::ptrdiff_t i = 0; i < x.m; ++i) {
        const double* const c = c_ + x.pieces[i] * ny;
        const auto& along_x = x.basis[i];
        // Summing along x first leaves a spline in y alone, so a grid point then costs 4 products,
        // not 16.
        for (std::ptrdiff_t j = 0; j < ny; ++j)
            sums_[j] =
                along_x[0] * c[j] + along_x[1] * c[ny + j] + along_x[2] * c[2 * ny + j] + along_x[3] * c[3 * ny + j];
        double row_sum = 0.0;
        for (std::ptrdiff_t j = 0; j < y.m; ++j) {
            const double* const piece = sums_ + y.pieces[j];
            const auto& along_y = y.basis[j];
            const double value =
                along_y[0] * piece[0] + along_y[1] * piece[1] + along_y[2] * piece[2] + along_y[3] * piece[3];
            const double residual = f_[i * y.m + j] - value;
            row_sum += residual * residual;
            y.add_squares(j, residual * residual);
        }
        // Each squared residual is handed on once to y and once, within its row's sum, to x.
        x.add_squares(i, row_sum);
        sum += row_sum;
    }
    return sum;
}

}  // namespace xel::fitting
