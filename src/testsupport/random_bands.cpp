/*
 * Fills band and envelope storage with random matrices. build_band draws a triangle element by
 * element, or puts prescribed values on the diagonal and spreads them by rotations, which keep
 * singular values and, applied from both sides, eigenvalues. In these chases split gives the part
 * of an edge element that falls outside of the band, and take_in makes from it the rotation that
 * removes it, so that each turn calls for the next. The envelope functions copy a finished
 * symmetric band and turn two of its rows, or draw every element. One seed runs through all draws,
 * so their order decides the matrix.
 */
#include "testsupport/random_bands.hpp"

#include <cmath>

#include "linalg/kernels/rotations.hpp"
#include "testsupport/random_choices.hpp"

namespace xel::testsupport {
namespace {

// Turns (a, b) into (r, 0), where r has the sign of the larger one.
Rotation<double> take_in(double& a, double b)
{
    // With a and b both zero, r would be zero and the quotients 0 / 0; the unit rotation leaves a
    // as it is.
    if (b == 0.0) return {1.0, 0.0};
    // For a = 3 and b = -4, r is -5 and the rotation (-0.6, 0.8), since -0.6 * 3 + 0.8 * -4 = -5.
    const double r = std::copysign(modulus(a, b), std::fabs(b) < std::fabs(a) ? a : b);
    const Rotation<double> rotation{a / r, b / r};
    a = r;
    return rotation;
}

// An element that a rotation has met with a zero beside it: what remains of it, and the part that goes to the zero.
double split(Rotation<double> rotation, double& x)
{
    const double outside = rotation.s * x;
    x = rotation.c * x;
    return outside;
}

void set_diagonal(std::ptrdiff_t n, const double d[], const MatrixView<double>& a)
{
    for (std::ptrdiff_t i = 0; i < n; ++i) a(i, i) = d[i];
}

}  // namespace

void spread_singular_values(const Band& band, const double d[], const MatrixView<double>& a, Integer seed[])
{
    const std::ptrdiff_t m = band.rows, n = band.columns, below = band.below;
    set_diagonal(std::min(m, n), d, a);

    // The matrix stays lower triangular here. Turning rows i - 1 and i puts an element at (i - 1,
    // i); the columns' turn that removes it puts another at (i + k, i - 1), which the rows k
    // further down take in.
    for (std::ptrdiff_t k = 1; k <= below; ++k) {
        const std::ptrdiff_t end = std::min(m, n + k);
        // From the end upwards, because the chase reads diagonal k further down, where it must
        // have been set to zero and filled already.
        for (std::ptrdiff_t start = end - 1; start >= k; --start) {
            Rotation<double> turning = random_rotation(seed);
            a(start, start - k) = 0.0;
            for (std::ptrdiff_t i = start; i < end; i += k) {
                if (i > start) turning = take_in(a(i - 1, i - k - 1), split(turning, a(i, i - k)));
                rotate(std::min(k, n - i + k), turning, row(a, i - 1, i - k), row(a, i, i - k));
                // Rows beyond the last column have no diagonal element, so nothing escapes and the
                // chase ends. With m = 6, n = 3 and k = 2 these are rows 3 and 4.
                if (i >= n) continue;
                turning = take_in(a(i - 1, i - 1), split(turning, a(i, i)));
                rotate(std::min(k, m - i), turning, column(a, i, i - 1), column(a, i, i));
            }
        }
    }
    for (std::ptrdiff_t k = 1; k <= band.above; ++k) {
        // The lower diagonals are full by now: the columns' turn spills into row j + below, and
        // the rows' turn that mends this spills into column j + below + k. So with below = 2 and k
        // = 1 each round moves 3 columns on.
        const std::ptrdiff_t end = std::min(n, m + k), width = k + below;
        for (std::ptrdiff_t start = end - 1; start >= k; --start) {
            Rotation<double> turning = random_rotation(seed);
            a(start - k, start) = 0.0;
            for (std::ptrdiff_t j = start; j < end; j += width) {
                if (j > start) turning = take_in(a(j - k - 1, j - 1), split(turning, a(j - k, j)));
                rotate(std::min(width, m - j + k), turning, column(a, j - k, j - 1), column(a, j - k, j));
                const std::ptrdiff_t i = j + below;
                if (i >= m) continue;
                turning = take_in(a(i - 1, j - 1), split(turning, a(i, j)));
                rotate(std::min(width, n - j), turning, row(a, i - 1, j), row(a, i, j));
            }
        }
    }
}

// One rotation turns both rows and columns i - 1 and i, which keeps the matrix symmetric; its only
// spill in the lower triangle is at (i + k, i - 1).
void spread_eigenvalues(std::ptrdiff_t n, std::ptrdiff_t width, const double d[], const MatrixView<double>& a,
                        Integer seed[])
{
    set_diagonal(n, d, a);
    for (std::ptrdiff_t k = 1; k <= width; ++k)
        for (std::ptrdiff_t start = n - 1; start >= k; --start) {
            Rotation<double> turning = random_rotation(seed);
            a(start, start - k) = 0.0;
            for (std::ptrdiff_t i = start; i < n; i += k) {
                if (i > start) turning = take_in(a(i - 1, i - k - 1), split(turning, a(i, i - k)));
                // The rows, then the columns; where they cross, only one of two equal elements is stored.
                const auto [c, s] = turning;
                // Kept because the rows' turn overwrites it. With c = 0.6, s = 0.8, diagonal
                // elements 1 and 2 and zero beside them, the diagonal ends as 1.64 and 1.36, with
                // the sum still 3.
                const double beside = a(i, i - 1);
                rotate(k, turning, row(a, i - 1, i - k), row(a, i, i - k));
                // The bracket is the element above the diagonal after the rows' turn, which has no
                // place of its own. It needs the old a(i, i), so this comes before the next
                // statement.
                a(i - 1, i - 1) = c * a(i - 1, i - 1) + s * (s * a(i, i) + c * beside);
                a(i, i) = c * a(i, i) - s * beside;
                rotate(std::min(k, n - i), turning, column(a, i, i - 1), column(a, i, i));
            }
        }
}

namespace {

ScaledProduct<double> draw_triangular_band(const BandRequest& request, const Band& band, const MatrixView<double>& a,
                                           Integer seed[])
{
    const Elements& elements = request.elements;
    const std::ptrdiff_t order = std::min(request.m, request.n);
    const bool lower = same_letter(request.kind, 'L');
    for (std::ptrdiff_t i = 0; i < order; ++i) a(i, i) = elements.draw_from(elements.diagonal_range, seed);
    // Elements beyond the last column of a lower triangle, or the last row of an upper one, are drawn all the same.
    const std::ptrdiff_t lines = lower ? request.m : request.n, others = lower ? request.n : request.m;
    for (std::ptrdiff_t k = 1; k < band.width(); ++k)
        for (std::ptrdiff_t i = 0; i + k < lines; ++i) {
            const double x = elements.draw_from(elements.other_range, seed);
            if (i < others) (lower ? a(i + k, i) : a(i, i + k)) = x;
        }
    // The sum of both steps of the view leads along the main diagonal.
    return scaled_product<double>(request.m == request.n, order, {a.first, a.down + a.across});
}

}  // namespace

ScaledProduct<double> build_band(const BandRequest& request, double storage[], Integer row_length, double d[],
                                 Integer seed[])
{
    const Band band = Band::of_kind(request.kind, request.m, request.n, request.kl, request.ku);
    const MatrixView<double> a = band_by_diagonals(storage, row_length, band.above);
    // Triangles use neither the spectrum nor d, which stays as it was.
    if (same_letter(request.kind, 'L') || same_letter(request.kind, 'U')) {
        for_each_element(band.width(), std::min(request.m, request.n), MatrixView<double>{storage, row_length},
                         [](double& x) { x = 0.0; });
        return draw_triangular_band(request, band, a, seed);
    }

    const Integer count = std::min(request.m, request.n);
    prescribe_values(request.spectrum, count, d, seed);
    if (!band.symmetric) spread_singular_values(band, d, a, seed);
    else if (band.above == 0) spread_eigenvalues(request.n, band.below, d, a, seed);
    else spread_eigenvalues(request.n, band.above, d, a.transposed(), seed);
    // Rotations have determinant 1, so the product of d is the determinant, sign included.
    return scaled_product<double>(request.m == request.n, count, d);
}

namespace {

// Sets the rows' places from their first columns, which stand in lengths.
void place_rows(Integer n, const EnvelopeResult& result)
{
    // Positions count from 1, and start[n] is one past the last element. First columns 0, 0, 1
    // give lengths 1, 2, 2 and starts 1, 2, 4, 6.
    result.start[0] = 1;
    for (Integer i = 0; i < n; ++i) {
        result.lengths[i] = i + 1 - result.lengths[i];
        result.start[i + 1] = result.start[i] + result.lengths[i];
    }
}

// a := G a G', where G turns rows low and high.
void rotate_symmetrically(const Envelope<double>& a, std::ptrdiff_t low, std::ptrdiff_t high, Rotation<double> turning)
{
    for (std::ptrdiff_t i = 0; i < a.order; ++i) {
        if (i == low || i == high) continue;
        // Where the envelope has no room the elements are zeros, and stay so.
        if (a.first(std::max(i, low)) > std::min(i, low) || a.first(std::max(i, high)) > std::min(i, high)) continue;
        turn(turning, a(std::max(i, low), std::min(i, low)), a(std::max(i, high), std::min(i, high)));
    }
    const auto [c, s] = turning;
    // All three old values enter the new ones, so they are copied first. This needs low < high and
    // room for (high, low) in the envelope.
    const double first = a(low, low), beside = a(high, low), last = a(high, high);
    a(low, low) = c * c * first + 2.0 * c * s * beside + s * s * last;
    a(high, high) = s * s * first - 2.0 * c * s * beside + c * c * last;
    a(high, low) = (c * c - s * s) * beside + c * s * (last - first);
}

}  // namespace

void spread_over_envelope(Integer n, Integer width, const MatrixView<const double>& band, const EnvelopeResult& result,
                          Integer seed[])
{
    Integer low = 0, high = 0;
    Rotation<double> turning{1.0, 0.0};
    // A single row has no partner, and draw_another would name a row that does not exist.
    if (n > 1) {
        // Rounds to the nearest index, so the first and last rows come up half as often as the
        // others.
        const auto any_row = [&] { return static_cast<Integer>(next_uniform(seed) * (n - 1) + 0.5); };
        const Integer one_row = any_row(), other_row = draw_another(one_row, any_row);
        low = std::min(one_row, other_row);
        high = std::max(one_row, other_row);
        const double angle = 2.0 * pi * next_uniform(seed) - pi;
        turning = {std::cos(angle), std::sin(angle)};
    }

    const auto in_band = [=](Integer i) { return std::max(0, i - width); };
    for (Integer i = 0; i < n; ++i) {
        // Row high takes over the reach of row low, and rows within width of high get room down to
        // column low. With n = 6, width = 1, low = 1 and high = 4 the first columns are 0, 0, 1,
        // 1, 0, 1.
        const bool reached = high - width <= i && i - width <= high;
        result.lengths[i] = i == high ? in_band(low) : reached ? std::min(in_band(i), low) : in_band(i);
    }
    place_rows(n, result);

    const Envelope<double> a{n, result.start, result.elements};
    // The band is read only within its width; the added room must hold zeros before the rows are
    // turned.
    for (std::ptrdiff_t i = 0; i < n; ++i)
        for (std::ptrdiff_t j = a.first(i); j <= i; ++j) a(i, j) = i - j <= width ? band(i, j) : 0.0;
    if (n > 1) rotate_symmetrically(a, low, high, turning);
}

void draw_envelope(Integer n, Integer width, const Elements& elements, const EnvelopeResult& result, Integer seed[])
{
    result.start[0] = 1;
    double* next = result.elements;
    for (Integer i = 0; i < n; ++i) {
        // Between 1 and width + 1, then cut to the i + 1 elements that row i can have: width = 2
        // and a draw of 0.5 give 2.
        const double length = std::floor(next_uniform(seed) * (width + 1.0) + 1.0);
        result.lengths[i] = static_cast<Integer>(std::min(length, i + 1.0));
        result.start[i + 1] = result.start[i] + result.lengths[i];
        // The diagonal element ends its row and has its own range, so this loop draws one element
        // fewer than the length.
        for (Integer j = 1; j < result.lengths[i]; ++j) *next++ = elements.draw_from(elements.other_range, seed);
        *next++ = elements.draw_from(elements.diagonal_range, seed);
    }
}

}  // namespace xel::testsupport
