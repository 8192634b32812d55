// A triangular matrix and many columns, or many rows, as one problem on rows.
#pragma once

#include <type_traits>

#include "linalg/kernels/matrix_triangular.hpp"
#include "linalg/kernels/product_sums.hpp"

namespace xel {

// Which element is the multiplier, and so where alpha goes and which zeros are skipped.
enum class Form {
    rows,      // whole rows of B are combined: skips the zeros of A
    elements,  // each element of B is spread over its row: skips the zeros of B
    dots       // inner products of rows of B and A: skips nothing, and alpha comes last
};

// Either side, as one problem on rows: row i of b is combined from those rows l of b for which t(i, l) is in the
// triangle. Their order is the ascending one.
template <class T>
struct RowProblem {
    MatrixView<const T> t;
    MatrixView<T> b;
    std::ptrdiff_t order, columns;
    bool lower;  // t(i, l) stands for l < i, else for l > i
    bool conjugated, unit;
    Form form;
    std::ptrdiff_t following = 0;  // rows of b below these, whose turn comes later

    T coefficient(std::ptrdiff_t i, std::ptrdiff_t l) const
    {
        if constexpr (std::is_same_v<T, Complex>)
            if (conjugated) return conjugate(t(i, l));
        return t(i, l);
    }
    T diagonal(std::ptrdiff_t i) const { return coefficient(i, i); }
};

// Some definitions run through A by columns, and so come to the rows l in the order of their distance from i: outwards
// in a product, inwards in a solution. Where that is the descending order, the problem is turned upside down.
template <class T>
RowProblem<T> as_rows(SideOption side, const TriangularMatrix<T>& a, Integer m, Integer n, const MatrixView<T>& b,
                      bool outwards)
{
    const bool left = side == LeftSide, plain = a.trans == NoTranspose, along_rows = left == plain;
    RowProblem<T> p{along_rows ? a.at : a.at.transposed(),
                    left ? b : b.transposed(),
                    left ? m : n,
                    left ? n : m,
                    (a.uplo == LowerTriangle) == along_rows,
                    std::is_same_v<T, Complex> && a.trans == ConjugateTranspose,
                    a.diag == UnitTriangular,
                    left    ? Form::rows
                    : plain ? Form::elements
                            : Form::dots};
    const bool by_columns = p.form == Form::elements || (std::is_same_v<T, double> && p.form == Form::rows && !plain);
    if (by_columns && p.lower == outwards) {
        p.t = p.t.reversed(p.order);
        p.b = p.b.upside_down(p.order);
        p.lower = !p.lower;
    }
    return p;
}

}  // namespace xel
