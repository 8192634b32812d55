// Random band and envelope matrices with known singular values or eigenvalues. A diagonal matrix gets one diagonal
// more at a time: random rotations of neighbouring rows and columns fill it in, and what they put outside of the band
// is chased down and out of the matrix.
#pragma once

#include "testsupport/band_tools.hpp"
#include "testsupport/random_matrices.hpp"

namespace xel::testsupport {

// A matrix with singular values |d_i|, in any storage form. Only the band is written.
void spread_singular_values(const Band& band, const double d[], const MatrixView<double>& a, Integer seed[]);

// A symmetric matrix with eigenvalues d and so many diagonals on either side, of which the lower triangle is written.
// For an upper one a is the view of its transpose.
void spread_eigenvalues(std::ptrdiff_t n, std::ptrdiff_t width, const double d[], const MatrixView<double>& a,
                        Integer seed[]);

// All that the four kinds of band matrix take. storage holds diagonals, the highest one first, row_length apart.
struct BandRequest {
    char kind;  // as in Band::of_kind
    Integer m, n, kl, ku;
    Spectrum<double> spectrum;
    Elements elements;  // of triangles
};
// d receives the values; returns their product, or that of a triangle's diagonal, if the matrix is square.
ScaledProduct<double> build_band(const BandRequest& request, double storage[], Integer row_length, double d[],
                                 Integer seed[]);

// Envelope matrices of order n, whose rows reach at most so many elements beyond the diagonal, but for those that a
// rotation of two rows far apart lengthens. start and lengths receive the first positions and the lengths of the rows.
struct EnvelopeResult {
    Integer *start, *lengths;
    double* elements;
};
void spread_over_envelope(Integer n, Integer width, const MatrixView<const double>& band, const EnvelopeResult& result,
                          Integer seed[]);
void draw_envelope(Integer n, Integer width, const Elements& elements, const EnvelopeResult& result, Integer seed[]);

}  // namespace xel::testsupport
