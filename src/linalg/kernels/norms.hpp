// Norms of a matrix or of a part of it. Sums run down the columns and along the rows in ascending order; a NaN that is
// read comes out.
#pragma once

#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/region.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"

namespace xel {

// What the elements on and off the stored region stand for.
enum class Structure {
    general,        // what is not stored is zero
    unit_diagonal,  // the same, but for ones on the diagonal, which is not read
    symmetric,      // one triangle is stored and mirrored (Hermitian matrices: the same absolute values)
};

// What is measured; the rows or the columns of the view are contiguous.
template <class T>
struct Measured {
    MatrixView<const T> a;
    std::ptrdiff_t rows, columns;
    Region region = whole_matrix;
    Structure structure = Structure::general;

    Measured transposed() const { return {a.transposed(), columns, rows, region.transposed(), structure}; }
};

struct SymmetricKinds {
    MatrixKind upper, lower;
};

// A row-major matrix of the given kind: one of region.hpp, or the upper or the lower triangle of a symmetric one of
// order n.
template <class T>
Measured<T> part_of(MatrixKind kind, MatrixView<const T> a, Integer m, Integer n, SymmetricKinds symmetric)
{
    if (kind == symmetric.upper) return {a, n, n, upper_triangle, Structure::symmetric};
    if (kind == symmetric.lower) return {a, n, n, lower_triangle, Structure::symmetric};
    return {a, m, n, region_of(kind)};
}

// The squares of the absolute values, column by column; those of the other order are the transpose's.
template <class T>
ScaledSum sum_of_squares(const Measured<T>& matrix);

// Any of the four norms; the largest number for an unknown one, 0 for an empty matrix.
template <class T>
double norm_of(NormOption norm, const Measured<T>& matrix);

extern template ScaledSum sum_of_squares(const Measured<double>&);
extern template ScaledSum sum_of_squares(const Measured<Complex>&);
extern template double norm_of(NormOption, const Measured<double>&);
extern template double norm_of(NormOption, const Measured<Complex>&);

}  // namespace xel
