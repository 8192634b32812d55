// e04ugv, e04ukg, e04uks: products with a sparse matrix, directions within bounds, and systems with a packed triangle.
#include <cmath>

#include "frame/letters.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/sparse_nlp/derivative_verification.hpp"
#include "optim/sparse_qp/column_matrix.hpp"
#include "xel/internal/e04.h"

using namespace xel::optim::sparse;

// A transposed product gathers one sum for each y[j], while a plain one spreads each x[j] over y.
void e04ugv(const char* trans, double tolz, Integer /*ne*/, Integer nka, const double a[], const Integer ha[],
            const Integer ka[], double alpha, const double x[], Integer lenx, double beta, double y[], Integer leny)
{
    // This comes before the test of alpha, since y must become beta y even where the matrix adds
    // nothing.
    xel::scale(leny, beta, y);
    if (alpha == 0.0) return;
    const bool is_transposed = xel::is_letter(trans, 'T');
    const auto matrix = columns_in(is_transposed ? lenx : leny, nka - 1, a, ha, ka);
    if (is_transposed) {
        for (Integer j = 0; j < leny; ++j) {
            double sum = 0.0;
            matrix.each(j, [&](Integer i, double value) {
                // matrix.m is the length of the vector that rows index, so elements in rows past
                // its end are left out.
                if (i < matrix.m) sum += value * x[i];
            });
            y[j] += alpha * sum;
        }
    } else {
        for (Integer j = 0; j < lenx; ++j) {
            const double factor = alpha * x[j];
            // The tolerance applies to alpha x[j], not to x[j] alone: with alpha 0.5, x[j] 1e-3
            // and tolz 1e-3 the column is skipped.
            if (std::fabs(factor) <= tolz) continue;
            matrix.each(j, [&](Integer i, double value) {
                if (i < matrix.m) y[i] += value * factor;
            });
        }
    }
}

// turn_inwards takes x ahead of the bounds, and a swap would still compile.
void e04ukg(Integer n, const double bl[], const double bu[], const double x[], double h, double dx[], Integer* count)
{
    *count = turn_inwards(n, x, bl, bu, h, dx);
}

void e04uks(const char* kind, const double r[], Integer ns, double x[])
{
    // R followed by anything but T gives NoTranspose; RT and other first letters give Transpose.
    const TransposeOption trans = kind[0] == 'R' && !xel::is_letter(kind + 1, 'T') ? NoTranspose : Transpose;
    const auto columns = xel::packed_triangle(LowerTriangle, ns, r);
    xel::triangular_solve_by_columns<double>(trans, NotUnitTriangular, columns, x);
}
