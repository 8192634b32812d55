// Random matrices, real and complex, whose singular values or eigenvalues are known.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <type_traits>

#include "linalg/kernels/vectors.hpp"
#include "testsupport/matrix_tools.hpp"
#include "testsupport/random_numbers.hpp"

namespace xel::testsupport {

// A random number between two, both parts on their own if it is complex.
inline double draw(const double range[], Integer distribution, Integer seed[])
{
    return Range{range[0], range[1]}.draw(distribution, seed);
}
inline Complex draw(const Complex range[], Integer distribution, Integer seed[])
{
    const double re = Range{range[0].re, range[1].re}.draw(distribution, seed);
    return {re, Range{range[0].im, range[1].im}.draw(distribution, seed)};
}

inline double nearest_integer(double x) { return std::floor(x + 0.5); }

// What random elements are drawn from.
struct Elements {
    const double *diagonal_range, *other_range;
    Integer distribution;
    bool integers;

    double draw_from(const double range[], Integer seed[]) const
    {
        const double x = draw(range, distribution, seed);
        return integers ? nearest_integer(x) : x;
    }
};

// ---- Values ----

// How d_1, ..., d_n come about: mode 1 draws them; 2 falls geometrically, 3 linearly from 1 to 1/condition; 4 and 5 do
// the same with random phases, if d is complex; any other takes them as they are. All but the drawn ones are then
// multiplied by scale, and a mode below -1 turns their order round.
template <class T>
struct Spectrum {
    Integer mode;
    const T* range;
    double condition;
    T scale;
    Integer distribution;
};

template <class T>
void prescribe_values(const Spectrum<T>& spectrum, Integer n, T d[], Integer seed[])
{
    constexpr bool is_complex = std::is_same_v<T, Complex>;
    const Integer mode = spectrum.mode;
    const auto is = [mode](Integer value) { return mode == value || mode == -value; };
    const bool turned = is_complex && (is(4) || is(5));
    const bool geometric = is(2) || (turned && is(4)), linear = is(3) || (turned && is(5));
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        const double t = i == 0 ? 0.0 : static_cast<double>(i) / (n - 1);
        if (is(1)) d[i] = draw(spectrum.range, spectrum.distribution, seed);
        else if (geometric) d[i] = from_real<T>(i == 0 ? 1.0 : std::pow(spectrum.condition, -t));
        else if (linear) d[i] = from_real<T>(i == 0 ? 1.0 : 1.0 - t + t / spectrum.condition);
        if constexpr (is_complex)
            if (turned) d[i] *= next_complex(5, seed);
        if (!is(1)) d[i] *= spectrum.scale;
    }
    if (mode < -1 && n > 1) std::reverse(d, d + n);
}

// ---- Orthogonal and unitary matrices ----

inline double random_normal(double, Integer seed[]) { return next_real(3, seed); }
inline Complex random_normal(Complex, Integer seed[]) { return next_complex(4, seed); }
inline double over(double x, double divisor) { return x / divisor; }
inline Complex over(Complex z, double divisor) { return {z.re / divisor, z.im / divisor}; }
inline double phase_of(double x) { return x > 0.0 ? 1.0 : -1.0; }
inline Complex phase_of(Complex z)
{
    const double size = modulus(z);
    return size != 0.0 ? over(z, size) : Complex{1.0, 0.0};
}

// Multiplies each column of a by reflections that take random normal vectors to the axes, and leaves the phases that
// make the product uniformly distributed (Stewart, 1980). v is working space.
template <class T>
void reflect_at_random(std::ptrdiff_t order, std::ptrdiff_t columns, const MatrixView<T>& a, T v[], T phases[],
                       Integer seed[])
{
    for (std::ptrdiff_t first = order - 2; first >= 0; --first) {
        const std::ptrdiff_t length = order - first;
        T* const w = v + first;
        for (std::ptrdiff_t i = 0; i < length; ++i) w[i] = random_normal(T{}, seed);
        const double size = norm(length, w);
        const T phase = phase_of(w[0]);
        const double divisor = size * (size + modulus(w[0]));
        phases[first] = -phase;
        w[0] += size * phase;
        if (divisor == 0.0) continue;
        for (std::ptrdiff_t j = 0; j < columns; ++j) {
            const Strided<T> x = column(a, first, j);
            T sum;
            if constexpr (std::is_same_v<T, Complex>) sum = conjugate_dot(length, w, x);
            else sum = dot(length, w, x);
            axpy(length, -over(sum, divisor), w, x);
        }
    }
    phases[order - 1] = phase_of(random_normal(T{}, seed));
}

// a := Q a (side 'L') or a Q with a random orthogonal or unitary Q; start 'I' makes a the unit matrix first. v and
// phases have room for the order of Q.
template <class T>
void multiply_by_random_unitary(char side, char start, Integer m, Integer n, const MatrixView<T>& a, T v[], T phases[],
                                Integer seed[])
{
    if (m < 1 || n < 1) return;
    if (same_letter(start, 'I')) {
        for_each_element(m, n, a, [](T& x) { x = T{}; });
        for (std::ptrdiff_t i = 0; i < std::min(m, n); ++i) a(i, i) = one<T>;
    }
    const bool left = same_letter(side, 'L');
    const std::ptrdiff_t order = left ? m : n, others = left ? n : m;
    if (order == 1) return;
    const MatrixView<T> turned = left ? a : a.transposed();
    reflect_at_random(order, others, turned, v, phases, seed);
    for (std::ptrdiff_t i = 0; i < order; ++i) {
        const T factor = left ? conjugate(phases[i]) : phases[i];
        walk(others, row(turned, i, 0), [=](T& x) { x *= factor; });
    }
}

// ---- General, orthogonal and symmetric matrices ----

enum class Construction {
    orthonormal_columns,
    orthonormal_rows,
    singular_values,
    eigenvalues,  // symmetric or Hermitian
    none          // zeros
};

// Working space: b and c of the size of the matrix (for eigenvalues only), v and phases of its larger side.
template <class T>
struct Scratch {
    MatrixView<T> b, c;
    T *v, *phases;
};

template <class T>
void build_matrix(Construction construction, Integer m, Integer n, const MatrixView<T>& a, const T d[],
                  const Scratch<T>& scratch, Integer seed[])
{
    const auto turn = [&](char side, char start, const MatrixView<T>& x) {
        multiply_by_random_unitary(side, start, m, n, x, scratch.v, scratch.phases, seed);
    };
    for_each_element(m, n, a, [](T& x) { x = T{}; });
    switch (construction) {
        case Construction::orthonormal_columns:
            return turn('L', 'I', a);
        case Construction::orthonormal_rows:
            return turn('R', 'I', a);
        case Construction::singular_values:
            for (std::ptrdiff_t i = 0; i < std::min(m, n); ++i) a(i, i) = d[i];
            turn('L', 'N', a);
            return turn('R', 'N', a);
        case Construction::eigenvalues:
            turn('L', 'I', scratch.b);
            copy_by_letter<T>('C', m, n, scratch.b, scratch.c);
            for (std::ptrdiff_t j = 0; j < m; ++j) walk(m, column(scratch.b, 0, j), [&](T& x) { x *= d[j]; });
            multiply<T>(NoTranspose, NoTranspose, m, m, m, one<T>, scratch.b, scratch.c, T{}, a);
            return symmetrise('U', m, a);
        case Construction::none:
            return;
    }
}

// Exchanges each row, from the last to the first, with the one that the list names, counted from base.
template <class T>
void interchange_rows(std::ptrdiff_t rows, std::ptrdiff_t columns, const MatrixView<T>& a, const Integer with[],
                      Integer base)
{
    for (std::ptrdiff_t i = rows - 1; i >= 0; --i)
        if (const std::ptrdiff_t other = with[i] - base; other != i) exchange(columns, row(a, i, 0), row(a, other, 0));
}

}  // namespace xel::testsupport
