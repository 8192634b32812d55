/*
 * Fills the leading square triangle of a matrix with random elements after setting the whole
 * matrix to zero. The order of the draws is part of the result: the same seeds give the same
 * triangle only while this order is kept. The real version goes along rows or columns with the
 * diagonal element first, the complex one draws the whole diagonal and then the columns, rounding
 * as the kind asks.
 */
#include "testsupport/random_triangles.hpp"

namespace xel::testsupport {

void draw_triangle(bool lower, const Elements& elements, Integer m, Integer n, const MatrixView<double>& a,
                   Integer seed[])
{
    for_each_element(m, n, a, [](double& x) { x = 0.0; });
    for (std::ptrdiff_t i = 0; i < std::min(m, n); ++i) {
        a(i, i) = elements.draw_from(elements.diagonal_range, seed);
        // Swapping the indices lets one sequence of draws serve both triangles: the upper one is
        // the transpose of the lower one from the same seeds.
        for (std::ptrdiff_t j = 0; j < i; ++j)
            (lower ? a(i, j) : a(j, i)) = elements.draw_from(elements.other_range, seed);
    }
}

namespace {

// Uniform numbers of the second distribution spread over twice the range, about its middle.
double draw_wide(double from, double to, Integer distribution, Integer seed[])
{
    // For limits 0 and 4 the result lies in [-2, 6), where Range::draw would stay in [0, 4).
    if (distribution != 2) return Range{from, to}.draw(distribution, seed);
    return (from + to) * 0.5 + (to - from) * next_real(2, seed);
}
Complex draw_wide(const Complex range[], Integer distribution, Integer seed[])
{
    const double re = draw_wide(range[0].re, range[1].re, distribution, seed);
    return {re, draw_wide(range[0].im, range[1].im, distribution, seed)};
}
Complex nearest_integers(Complex z) { return {nearest_integer(z.re), nearest_integer(z.im)}; }

}  // namespace

void draw_triangle(bool lower, const ComplexTriangleKind& kind, Integer m, Integer n, const MatrixView<Complex>& a,
                   const Complex diagonal_range[], const Complex other_range[], Integer distribution, Integer seed[])
{
    for_each_element(m, n, a, [](Complex& x) { x = {0.0, 0.0}; });
    const std::ptrdiff_t order = std::min(m, n);
    for (std::ptrdiff_t i = 0; i < order; ++i) {
        Complex z = draw_wide(diagonal_range, distribution, seed);
        // The number is drawn before it is dropped, so the elements beside the diagonal don't
        // depend on whether the diagonal is zero.
        if (kind.zero_diagonal) continue;
        if (kind.integers_on_diagonal) z = nearest_integers(z);
        if (kind.real_diagonal) z.im = 0.0;
        a(i, i) = z;
    }
    for (std::ptrdiff_t j = 0; j < order; ++j) {
        const std::ptrdiff_t end = lower ? order : j;
        for (std::ptrdiff_t i = lower ? j + 1 : 0; i < end; ++i) {
            const Complex z = draw_wide(other_range, distribution, seed);
            a(i, j) = kind.integers_beside ? nearest_integers(z) : z;
        }
    }
}

}  // namespace xel::testsupport
