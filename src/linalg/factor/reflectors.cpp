#include "linalg/factor/reflectors.hpp"

#include <algorithm>
#include <cmath>
#include <type_traits>

#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/packed_elements.hpp"
#include "linalg/kernels/product_sums.hpp"
#include "linalg/kernels/scratch.hpp"

namespace xel {
namespace {

// ---- Generation ----

double scalar_of(double alpha, double beta) { return (beta - alpha) / beta; }
Complex scalar_of(Complex alpha, double beta) { return {(beta - alpha.re) / beta, -alpha.im / beta}; }

// The sum of squares, in four sums, so that an addition needn't wait for the one before.
template <class T>
double sum_of_squares(std::ptrdiff_t n, Strided<const T> x)
{
    double sum[4] = {};
    x.visit([&](auto at) {
        std::ptrdiff_t k = 0;
        for (; k + 4 <= n; k += 4)
            for (int r = 0; r < 4; ++r) sum[r] += squared_size(at(k + r));
        for (; k < n; ++k) sum[0] += squared_size(at(k));
    });
    return (sum[0] + sum[1]) + (sum[2] + sum[3]);
}

template <class T>
T make(std::ptrdiff_t n, T& alpha, Strided<T> x)
{
    double squares = sum_of_squares<T>(n - 1, x);
    int exponent = 0;
    // Where squares are out of range, or nearly so, vectors that aren't zero are brought near 1 and taken back
    // afterwards.
    if (!(squares > 0x1p-900 && squares + squared_size(alpha) < 0x1p900)) {
        double largest = 0.0;
        walk(n - 1, x, [&](T a) {
            const double size = largest_part(a);
            if (size > largest || std::isnan(size)) largest = size;
        });
        if (largest == 0.0 && imaginary_part(alpha) == 0.0) return T{};

        largest = std::max(largest, largest_part(alpha));
        if (std::isfinite(largest)) {
            std::frexp(largest, &exponent);
            alpha = times_power_of_two(alpha, -exponent);
            walk(n - 1, x, [&](T& a) { a = times_power_of_two(a, -exponent); });
        }
        squares = sum_of_squares<T>(n - 1, x);
    }

    // The sign that adds, not cancels, in alpha - beta.
    const double norm = std::sqrt(squares + squared_size(alpha)), beta = real_part(alpha) > 0.0 ? -norm : norm;
    const T tau = scalar_of(alpha, beta), factor = one<T> / (alpha - from_real<T>(beta));
    walk(n - 1, x, [=](T& a) { a = a * factor; });
    alpha = from_real<T>(std::ldexp(beta, exponent));
    return tau;
}

// ---- Application to rows of columns ----

template <class T>
MatrixView<T> columns_reversed(const MatrixView<T>& c, std::ptrdiff_t columns)
{
    return c.transposed().upside_down(columns).transposed();
}

// Doubles that are taken from a row at once. A template would lose the attributes of a type that it is given directly.
struct OneDouble {
    using Type = double;
};
struct TwoDoubles {
    using Type = double __attribute__((vector_size(16), aligned(8), may_alias));
};
struct FourDoubles {
    using Type = double __attribute__((vector_size(32), aligned(8), may_alias));
};

// The sums of some columns side by side stay in registers; then the rows are still near. Complex rows are multiplied as
// doubles, by the real and by the imaginary part of v, which vectors can do without sorting anything.
template <class Doubles, int count, class T, class Vector>
void reflect_rows(std::ptrdiff_t rows, Vector v, T tau, T* c, std::ptrdiff_t down)
{
    using Part = typename Doubles::Type;
    constexpr bool complex = parts<T> == 2;
    Part by_real[count] = {}, by_imaginary[count] = {};
    for (std::ptrdiff_t i = 0; i < rows; ++i) {
        const Part* const row = reinterpret_cast<const Part*>(c + i * down);
        const double re = real_part(v(i)), im = imaginary_part(v(i));
        for (int j = 0; j < count; ++j) {
            by_real[j] += re * row[j];
            if constexpr (complex) by_imaginary[j] += im * row[j];
        }
    }

    double* const first = reinterpret_cast<double*>(by_real);
    double* const second = reinterpret_cast<double*>(by_imaginary);
    constexpr int length = count * sizeof(Part) / sizeof(double);
    for (int j = 0; j < length; j += parts<T>) {
        if constexpr (complex) {
            const Complex w = tau * Complex{first[j] + second[j + 1], first[j + 1] - second[j]};
            split(w, first + j, 1);
            split(Complex{-w.im, w.re}, second + j, 1);
        } else {
            first[j] *= tau;
        }
    }

    for (std::ptrdiff_t i = 0; i < rows; ++i) {
        Part* const row = reinterpret_cast<Part*>(c + i * down);
        const double re = real_part(v(i)), im = imaginary_part(v(i));
        for (int j = 0; j < count; ++j) {
            if constexpr (complex) row[j] -= re * by_real[j] + im * by_imaginary[j];
            else row[j] -= re * by_real[j];
        }
    }
}

// An element whose parts are loaded one by one. Into the rest of a wide vector, GCC 12 would otherwise load the next
// element, which may lie outside of the matrix.
double alone(double x)
{
    add_singly(x);
    return x;
}
Complex alone(Complex z) { return {alone(z.re), alone(z.im)}; }

// Applies a reflector to some columns that are contiguous themselves.
template <int width, class T, class Vector>
void reflect_columns(std::ptrdiff_t rows, Vector v, T tau, T* c, std::ptrdiff_t across)
{
    constexpr int lanes = 8 / parts<T>;
    const std::ptrdiff_t whole = rows - rows % lanes;
    T sum[width][lanes] = {};
    for (std::ptrdiff_t i = 0; i < whole; i += lanes)
        for (int j = 0; j < width; ++j)
            for (int k = 0; k < lanes; ++k) sum[j][k] += conjugate(v(i + k)) * c[j * across + i + k];
    for (std::ptrdiff_t i = whole; i < rows; ++i)
        for (int j = 0; j < width; ++j) sum[j][0] += conjugate(alone(v(i))) * alone(c[j * across + i]);
    for (int j = 0; j < width; ++j) {
        T total = sum[j][0];
        for (int k = 1; k < lanes; ++k) total += sum[j][k];
        const T multiplier = tau * total;
        T* const column = c + j * across;
        for (std::ptrdiff_t i = 0; i < rows; ++i) column[i] -= v(i) * multiplier;
    }
}

// C := (I - tau u u^H) C with u = v or its conjugate.
template <class T, class Vector>
void reflect(std::ptrdiff_t m, std::ptrdiff_t n, Vector v, T tau, const MatrixView<T>& c)
{
    std::ptrdiff_t j = 0;
    const auto some_columns = [&](auto doubles, auto count) {
        constexpr std::ptrdiff_t width = count * sizeof(typename decltype(doubles)::Type) / sizeof(T);
        for (; j + width <= n; j += width) reflect_rows<decltype(doubles), count>(m, v, tau, &c(0, j), c.down);
    };
    using One = std::integral_constant<int, 1>;
    using Four = std::integral_constant<int, 4>;
    if (c.across == 1) {
        some_columns(FourDoubles{}, Four{});
        some_columns(FourDoubles{}, One{});
        some_columns(TwoDoubles{}, One{});
    } else if (c.down == 1) {
        for (; j + 4 <= n; j += 4) reflect_columns<4>(m, v, tau, &c(0, j), c.across);
        for (; j < n; ++j) reflect_columns<1>(m, v, tau, &c(0, j), c.across);
    }
    some_columns(std::conditional_t<parts<T> == 1, OneDouble, TwoDoubles>{}, One{});
}

// ---- Blocks ----

// How many reflectors are applied together at most; T may be larger.
constexpr std::ptrdiff_t most_together = 64;

// op(T) as a triangular matrix.
template <class T>
struct BlockFactor {
    MatrixView<const T> at;
    bool conjugated, upper;
};

// C := (I - V op(T) V^H) C for columns that are few enough for W = V^H C to stay at hand. work has room for W twice.
template <class T>
void apply_to_columns(const ReflectorBlock<T>& block, const BlockFactor<T>& t, std::ptrdiff_t n, const MatrixView<T>& c,
                      T work[])
{
    const std::ptrdiff_t k = block.count, others = block.order - k;
    const auto as_c = [&](T* w) { return c.down == 1 ? MatrixView<T>{w, 1, k} : MatrixView<T>{w, n}; };
    const MatrixView<T> w = as_c(work), tw = as_c(work + k * n);

    // The rows beneath the triangle, in the order of the memory.
    MatrixView<T> c_below = c.from(k, 0);
    MatrixView<const T> v_below = block.v.from(k, 0);
    if (c_below.down < 0) {
        c_below = c_below.upside_down(others);
        v_below = v_below.upside_down(others);
    }

    for (std::ptrdiff_t l = 0; l < k; ++l)
        for (std::ptrdiff_t j = 0; j < n; ++j) {
            w(l, j) = c(l, j);
            tw(l, j) = T{};
        }
    add_products<T>({w, k, n, k, {block.v.transposed(), !block.conjugated}, {c}, whole_matrix, above_diagonal});
    add_products<T>({w, k, n, others, {v_below.transposed(), !block.conjugated}, {c_below}});
    add_products<T>({tw, k, n, k, {t.at, t.conjugated}, {w}, whole_matrix, t.upper ? upper_triangle : lower_triangle});
    subtract_products<T>({c_below, others, n, k, {v_below, block.conjugated}, {tw}});
    subtract_products<T>({c, k, n, k, {block.v, block.conjugated}, {tw}, whole_matrix, below_diagonal});
    for (std::ptrdiff_t l = 0; l < k; ++l)
        for (std::ptrdiff_t j = 0; j < n; ++j) c(l, j) -= tw(l, j);
}

}  // namespace

double make_reflector(std::ptrdiff_t n, double& alpha, Strided<double> x) { return n <= 1 ? 0.0 : make(n, alpha, x); }

Complex make_reflector(std::ptrdiff_t n, Complex& alpha, Strided<Complex> x)
{
    return n <= 0 ? Complex{} : make(n, alpha, x);
}

template <class T>
void apply_reflector(SideOption side, std::ptrdiff_t m, std::ptrdiff_t n, Strided<const T> v, T tau,
                     const MatrixView<T>& given)
{
    if (m <= 0 || n <= 0 || equals(tau, 0.0)) return;

    // C H is the transpose of (I - tau u u^H) C' with the conjugate u of v.
    const bool left = side == LeftSide;
    MatrixView<T> c = left ? given : given.transposed();
    if (!left) std::swap(m, n);
    // The columns are walked along the memory, whichever way the view goes.
    if (c.across < 0) c = columns_reversed(c, n);
    if (c.down < 0) {
        c = c.upside_down(m);
        v = v.reversed(m);
    }
    // Complex elements apart from each other don't go well into wide vectors.
    const bool suits = parts<T> == 1 || c.across == 1 || v.contiguous();
    with_wide_vectors(suits && m * n >= 64, [&] {
        v.visit([&](auto at) {
            if (left)
                reflect(
                    m, n, [at](std::ptrdiff_t i) { return at(i); }, tau, c);
            else
                reflect(
                    m, n, [at](std::ptrdiff_t i) { return conjugate(at(i)); }, tau, c);
        });
    });
}

template <class T>
void form_block_factor(const ReflectorBlock<T>& block, Strided<const T> tau, const MatrixView<T>& t)
{
    const std::ptrdiff_t k = block.count;
    const auto v = [&](std::ptrdiff_t i, std::ptrdiff_t j) {
        return block.conjugated ? conjugate(block.v(i, j)) : block.v(i, j);
    };

    // The inner products of the vectors, above the diagonal.
    for (std::ptrdiff_t i = 0; i < k; ++i)
        for (std::ptrdiff_t j = i + 1; j < k; ++j) {
            T sum = conjugate(v(j, i));
            for (std::ptrdiff_t l = j + 1; l < k; ++l) sum += conjugate(v(l, i)) * v(l, j);
            t(i, j) = sum;
        }
    const MatrixView<const T> below = block.v.from(k, 0);
    add_products<T>(
        {t, k, k, block.order - k, {below.transposed(), !block.conjugated}, {below, block.conjugated}, above_diagonal});

    // Column j is -tau_j times the finished part of T times those products.
    for (std::ptrdiff_t j = 0; j < k; ++j) {
        const T scalar = tau[j];
        for (std::ptrdiff_t i = 0; i < j; ++i) {
            T sum{};
            if (!equals(scalar, 0.0))
                for (std::ptrdiff_t l = i; l < j; ++l) sum += t(i, l) * t(l, j);
            t(i, j) = equals(scalar, 0.0) ? T{} : -(scalar * sum);
        }
        t(j, j) = scalar;
    }
}

template <class T>
void apply_reflector_block(SideOption side, TransposeOption trans, const ReflectorBlock<T>& block,
                           const MatrixView<const T>& t, std::ptrdiff_t m, std::ptrdiff_t n, const MatrixView<T>& given)
{
    if (m <= 0 || n <= 0 || block.count <= 0) return;

    // C H is the transpose of H^T C', where H^T has the conjugate vectors and the transpose of T.
    const bool left = side == LeftSide, plain = trans == NoTranspose;
    MatrixView<T> c = left ? given : given.transposed();
    if (!left) std::swap(m, n);
    if (c.across < 0) c = columns_reversed(c, n);
    ReflectorBlock<T> vectors = block;
    vectors.conjugated = block.conjugated != !left;
    const bool upper = left == plain;
    const BlockFactor<T> factor{upper ? t : t.transposed(), !plain, upper};

    // The diagonal blocks of T belong to the parts of a long product, whose last one acts first.
    const std::ptrdiff_t parts_of_block = (block.count + most_together - 1) / most_together;
    const std::ptrdiff_t highest = std::min(most_together, block.count);
    constexpr std::ptrdiff_t largest = 4096 / parts<T>, least = 512 / parts<T>;  // of W
    Scratch<T, 2 * least> work(2 * std::min(largest, highest * n));
    for (std::ptrdiff_t part = 0; part < parts_of_block; ++part) {
        const std::ptrdiff_t i = most_together * (upper ? parts_of_block - 1 - part : part);
        const std::ptrdiff_t count = std::min(most_together, block.count - i);
        const std::ptrdiff_t width = std::min(largest, work.size() / 2) / count;
        for (std::ptrdiff_t j = 0; j < n; j += width)
            apply_to_columns<T>(vectors.from(i, count), {factor.at.from(i, i), factor.conjugated, upper},
                                std::min(width, n - j), c.from(i, j), work.data());
    }
}

template void apply_reflector(SideOption, std::ptrdiff_t, std::ptrdiff_t, Strided<const double>, double,
                              const MatrixView<double>&);
template void apply_reflector(SideOption, std::ptrdiff_t, std::ptrdiff_t, Strided<const Complex>, Complex,
                              const MatrixView<Complex>&);
template void form_block_factor(const ReflectorBlock<double>&, Strided<const double>, const MatrixView<double>&);
template void form_block_factor(const ReflectorBlock<Complex>&, Strided<const Complex>, const MatrixView<Complex>&);
template void apply_reflector_block(SideOption, TransposeOption, const ReflectorBlock<double>&,
                                    const MatrixView<const double>&, std::ptrdiff_t, std::ptrdiff_t,
                                    const MatrixView<double>&);
template void apply_reflector_block(SideOption, TransposeOption, const ReflectorBlock<Complex>&,
                                    const MatrixView<const Complex>&, std::ptrdiff_t, std::ptrdiff_t,
                                    const MatrixView<Complex>&);

}  // namespace xel
