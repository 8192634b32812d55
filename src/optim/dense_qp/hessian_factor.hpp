// The triangular factor R of a Hessian, R'R = Q'H Q, in the frame of a working set: each column of R belongs to one of
// Q (working_set.hpp) and follows it. Whatever happens to the columns, R gets its form back by rotations of its rows.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/stored_lines.hpp"
#include "linalg/kernels/strided.hpp"

namespace xel::optim {

// Plane rotations of neighbours: number k takes the lines (k, k + 1) = (x, y) to (c[k] x + s[k] y, c[k] y - s[k] x).
struct RotationSweep {
    double *c, *s;
    std::ptrdiff_t first, end;  // from rotation first to rotation end - 1, or the other way round
    bool ascending;
};

struct HessianFactor {
    MatrixView<double> r{};                // upper trapezoidal
    std::ptrdiff_t rows = 0, columns = 0;  // rows <= columns; further columns of Q are none of its concern
    double* residuals[2] = {};             // vectors of rows elements that turn with the rows; NULL where there is none
    double *spike = nullptr, *below = nullptr;  // working space, columns elements each
    MatrixView<double> more_residuals{};        // further ones, as columns
    std::ptrdiff_t more_count = 0;              // so many

    Strided<const double> diagonal() const { return {r.first, r.down + 1}; }
    // The first rows, whole; and their square part.
    Rectangle<const double> leading_rows(std::ptrdiff_t count) const
    {
        return {r.first, r.down, count, columns, 0, columns};
    }
    Triangle<const double> leading_triangle(std::ptrdiff_t order) const
    {
        return {r.first, r.down + 1, 0, 1, order, order, true};
    }

    // The length of R as a whole.
    double size() const;
    // How many of the first columns lead one that depends on those before it: beside its own length or that of the
    // largest diagonal element so far, whichever is less, they leave no more of it than the tolerance; or rounding
    // errors of R where these are a part of this size, 0 if every column has errors of its own length alone.
    Integer count_independent(Integer count, double tolerance, double size) const;

    // The columns follow those of Q. The sweep is used up.
    void turn_columns(const RotationSweep& sweep);
    void exchange_columns(std::ptrdiff_t i, std::ptrdiff_t j);
    // Column i goes to place j > i, and those between move up.
    void move_column(std::ptrdiff_t i, std::ptrdiff_t j);
    void negate_column(std::ptrdiff_t j);

    // R := the factor of (R + v w')'(R + v w'), for v of rows elements, which is used up, and w of columns elements.
    void add_product(double v[], const double w[]);

private:
    void reduce(double v[], std::ptrdiff_t first, std::ptrdiff_t last);
    void restore(double below_diagonal[], std::ptrdiff_t first, std::ptrdiff_t last);
    void turn_residuals(std::ptrdiff_t k, double c, double s) const;
};

}  // namespace xel::optim
