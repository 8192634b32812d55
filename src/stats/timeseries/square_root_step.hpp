// What the steps of the square-root filters share: products with zeros left out, the reduction of the array that holds
// the old roots to the new ones, and triangular solutions. The matrices are small and the steps many.
#pragma once

#include <algorithm>
#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel::stats {

// A row-major matrix whose elements (i, j) are read for i - below <= j <= i + above alone.
struct BandMatrix {
    static constexpr std::ptrdiff_t all = std::ptrdiff_t{1} << 30;

    const double* first;
    std::ptrdiff_t stride, rows, columns, below = all, above = all;

    const double* row(std::ptrdiff_t i) const { return first + i * stride; }
    std::ptrdiff_t begin(std::ptrdiff_t i) const { return std::max<std::ptrdiff_t>(0, i - below); }
    std::ptrdiff_t end(std::ptrdiff_t i) const { return std::min(columns, i + above + 1); }
};
inline BandMatrix lower(const double* first, std::ptrdiff_t stride, std::ptrdiff_t n)
{
    return {first, stride, n, n, BandMatrix::all, 0};
}
inline BandMatrix upper(const double* first, std::ptrdiff_t stride, std::ptrdiff_t n)
{
    return {first, stride, n, n, 0, BandMatrix::all};
}

// Puts A, or adds A B, into a place that holds zeros.
void put(const BandMatrix& a, const MatrixView<double>& place);
void add_product(const BandMatrix& a, const BandMatrix& b, const MatrixView<double>& place);

// The array of a step: its columns are lead, order and extra ones, which become a lower triangle of the order lead +
// order. It has `lines` rows, of which those beyond the triangle just take part. In Hessenberg form the extra columns
// stand before the others, and the reflections leave out what is zero.
struct StepArray {
    MatrixView<double> at;
    Integer lead, order, extra, lines;
    bool hessenberg;

    void reduce(double tolerance) const;
};

// The reciprocal condition number of a lower triangle in the 1-norm, 0 or a NaN for a singular one. column has n
// elements. Reversed views make it an upper triangle, here as below.
double triangle_condition(std::ptrdiff_t n, const MatrixView<const double>& t, double column[]);

// Solves T x = b for a lower triangle.
void solve_lower(std::ptrdiff_t n, const MatrixView<const double>& t, Strided<double> x);

}  // namespace xel::stats
