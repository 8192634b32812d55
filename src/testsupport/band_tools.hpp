// Band matrices and symmetric matrices in envelope storage, as the test programs build and check them.
#pragma once

#include <algorithm>
#include <cstddef>

#include "linalg/kernels/matrix_view.hpp"

namespace xel::testsupport {

// ---- Bands ----

// How a band is stored: each form is a view with steps of its own, in which (i, j) is the element as in a full matrix.
// By rows: row i of the array is row i of the band. By diagonals: row r is a diagonal, the highest one first. By
// columns: the same, column-major.
template <class T>
MatrixView<T> band_by_rows(T* a, std::ptrdiff_t stride, std::ptrdiff_t below)
{
    return {a + below, stride - 1, 1};
}
template <class T>
MatrixView<T> band_by_diagonals(T* a, std::ptrdiff_t stride, std::ptrdiff_t above)
{
    return {a + above * stride, stride, 1 - stride};
}
template <class T>
MatrixView<T> band_by_columns(T* a, std::ptrdiff_t stride, std::ptrdiff_t above)
{
    return {a + above, 1, stride - 1};
}

struct Band {
    std::ptrdiff_t rows, columns, below, above;  // above and below: the diagonals beside the main one
    bool symmetric = false;                      // then one triangle stands for both

    // 'L' and 'U' are triangles, 'S' and 'Y' symmetric matrices of which the lower or the upper one is stored.
    static Band of_kind(char kind, Integer m, Integer n, Integer kl, Integer ku);

    std::ptrdiff_t first_row(std::ptrdiff_t j) const { return std::max<std::ptrdiff_t>(0, j - above); }
    std::ptrdiff_t end_row(std::ptrdiff_t j) const { return std::min(rows, j + below + 1); }
    std::ptrdiff_t width() const { return below + above + 1; }
};

template <class Body>
void for_each_in_band(const Band& band, Body body)
{
    for (std::ptrdiff_t j = 0; j < band.columns; ++j)
        for (std::ptrdiff_t i = band.first_row(j); i < band.end_row(j); ++i) body(i, j);
}

// c := a b, where b has p columns.
void multiply_band(const Band& band, const MatrixView<const double>& a, Integer p, const MatrixView<const double>& b,
                   const MatrixView<double>& c);

// c := lower upper, whose bands are the parts of c's; c is cleared by the caller.
void multiply_band_factors(const Band& band, const MatrixView<const double>& lower,
                           const MatrixView<const double>& upper, const MatrixView<double>& c);

// The largest column sum ('1'), the Frobenius norm ('F') or the largest element.
double band_norm(char norm, const Band& band, const MatrixView<const double>& a);

// ---- Envelopes ----

// The lower triangle of a symmetric matrix: row after row, each from its first nonzero element to the diagonal. Row i
// begins at start[i], counted from 1.
template <class T>
struct Envelope {
    Integer order;
    const Integer* start;
    T* elements;

    std::ptrdiff_t first(std::ptrdiff_t i) const { return i + 1 - (std::ptrdiff_t{start[i + 1]} - start[i]); }
    T& operator()(std::ptrdiff_t i, std::ptrdiff_t j) const { return elements[start[i + 1] - 2 - (i - j)]; }
    std::ptrdiff_t size() const { return order > 0 ? std::ptrdiff_t{start[order]} - 1 : 0; }
};

// product := L diag(d) L', in the envelope of L.
void multiply_envelope(const Envelope<const double>& lower, const double d[], const Envelope<double>& product);

// Which factors of L diag(d) L' b are there, or that the envelope is the symmetric matrix itself.
struct EnvelopeFactors {
    bool lower, diagonal, transposed, whole = false;
};
// c := the factors times b, which has n columns; w is working space of its size.
void multiply_by_envelope(const EnvelopeFactors& factors, const Envelope<const double>& a, const double d[], Integer n,
                          const MatrixView<const double>& b, const MatrixView<double>& c, const MatrixView<double>& w);

// Norms as of a band; sums is working space for a row of the matrix.
double envelope_norm(char norm, const Envelope<const double>& a, double sums[]);

}  // namespace xel::testsupport
