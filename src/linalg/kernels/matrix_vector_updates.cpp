// Updates of a matrix by products of two vectors.
#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/matrix_vector.hpp"

namespace xel {

namespace {

// The diagonal of a Hermitian matrix is real, whatever its imaginary parts hold.
inline void clear_imaginary_part(double&) {}
inline void clear_imaginary_part(Complex& z) { z.im = 0.0; }

}  // namespace

template <class T>
[[gnu::flatten]] void rank_one_update(const Rectangle<T>& a, T alpha, Strided<const T> x, Strided<const T> y,
                                      TransposeOption trans)
{
    if (equals(alpha, 0.0)) return;
    const auto update = [&](auto step, auto x, auto y) {
        with_conjugation<T>(trans, [&](auto op) {
            for (std::ptrdiff_t i = 0; i < a.lines; ++i) {
                if (equals(x[i], 0.0)) continue;
                const auto add = [op, multiplier = alpha * x[i]](auto a, T y) { a(0) += multiplier * op(y); };
                walk(a.length, Lines{{a.at(i, 0)}, step}, add, y);
            }
        });
    };
    on_memory(a.length, 1, update, x, y);
}

template <class T>
[[gnu::flatten]] void symmetric_rank_one_update(const Triangle<T>& a, double alpha, Strided<const T> x)
{
    if (alpha == 0.0) return;
    const auto update = [&](auto step, auto x) {
        for (std::ptrdiff_t i = 0; i < a.n; ++i) {
            // This comes before the zero test, so that a skipped line still gets a real diagonal
            // element. After the early return for alpha = 0 the imaginary parts stay as they were.
            clear_imaginary_part(*a.diagonal(i));
            if (equals(x[i], 0.0)) continue;
            const auto add = [multiplier = x[i] * alpha](auto a, T x) { a(0) += conjugate(x) * multiplier; };
            const auto [first, count] = a.line(i);
            // x is advanced by first too, so that element j of the line meets x_j whichever
            // triangle is stored.
            walk(count, Lines{{a.at(i, first, step)}, step}, add, x + first);
        }
    };
    on_memory(a.n, a.step, update, x);
}

template <class T>
[[gnu::flatten]] void symmetric_rank_two_update(const Triangle<T>& a, T alpha, Strided<const T> x, Strided<const T> y)
{
    if (equals(alpha, 0.0)) return;
    const auto update = [&](auto step, auto x, auto y) {
        for (std::ptrdiff_t i = 0; i < a.n; ++i) {
            clear_imaginary_part(*a.diagonal(i));
            // One zero is not enough to skip the line, since the other product still counts. The
            // zero multiplier is then applied as well, so an infinity or a NaN in the vector it
            // meets reaches the matrix.
            if (equals(x[i], 0.0) && equals(y[i], 0.0)) continue;
            const auto add = [from_y = conjugate(alpha) * y[i], from_x = alpha * x[i]](auto a, T x, T y) {
                a(0) = add_both(a(0), conjugate(x) * from_y, conjugate(y) * from_x);
            };
            const auto [first, count] = a.line(i);
            walk(count, Lines{{a.at(i, first, step)}, step}, add, x + first, y + first);
        }
    };
    on_memory(a.n, a.step, update, x, y);
}

// The bodies are not in the header, so callers elsewhere link against these instantiations;
// another element type needs its own.
template void rank_one_update(const Rectangle<double>&, double, Strided<const double>, Strided<const double>,
                              TransposeOption);
template void rank_one_update(const Rectangle<Complex>&, Complex, Strided<const Complex>, Strided<const Complex>,
                              TransposeOption);
template void symmetric_rank_one_update(const Triangle<double>&, double, Strided<const double>);
template void symmetric_rank_one_update(const Triangle<Complex>&, double, Strided<const Complex>);
template void symmetric_rank_two_update(const Triangle<double>&, double, Strided<const double>, Strided<const double>);
template void symmetric_rank_two_update(const Triangle<Complex>&, Complex, Strided<const Complex>,
                                        Strided<const Complex>);

}  // namespace xel
