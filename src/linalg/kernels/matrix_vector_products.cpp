// Products of a general or a symmetric matrix with a vector.
#include <cstring>
#include <functional>
#include <type_traits>

#include "linalg/kernels/four_rows.hpp"
#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {

namespace {

// y := beta y; false when nothing is to be added to that.
template <class T>
bool prepare(std::ptrdiff_t n, T alpha, T beta, Strided<T> y)
{
    if (!equals(beta, 1.0)) scale(n, beta, y);
    return !equals(alpha, 0.0);
}

// y_i := y_i + alpha (the sum over line i of a_ij x_j)
template <class T, class X, class Y>
void add_sums_of_lines(const Rectangle<const T>& a, T alpha, X x, Y y)
{
    in_groups<8, 4>(a.lines, true, a.is_full(), [&](auto size, std::ptrdiff_t g) {
        const auto [first, count] = a.line(g);
        Lines<size, const T, UnitStep> lines;
        for (int r = 0; r < size; ++r) lines.first[r] = a.at(g + r, first);
        const auto total = walk(count, lines, Sums<size, T, std::plus<T>>{}, x + first);
        for (int r = 0; r < size; ++r) y[g + r] += alpha * total.sum[r];
    });
}

// The sums of lines abreast for contiguous doubles, with the sums of four lines in each vector.
void add_sums_of_lines_abreast(const Rectangle<const double>& a, double alpha, const double* x, Strided<double> y)
{
    const std::ptrdiff_t whole = a.length / 4 * 4;
    in_groups<8, 4>(a.lines, true, true, [&](auto size, std::ptrdiff_t g) {
        constexpr int packs = size / 4;
        double sums[size] = {};
        if constexpr (packs > 0) {
            FourRows::Pack sum[packs] = {};
            for (std::ptrdiff_t j = 0; j < whole; j += 4)
                for (int p = 0; p < packs; ++p) {
                    FourRows::Pack column[4];
                    FourRows::read(a.at(g + 4 * p, j), a.pitch, column);
                    for (int c = 0; c < 4; ++c) sum[p] += column[c] * x[j + c];
                }
            std::memcpy(sums, sum, sizeof sums);
        }
        for (int r = 0; r < size; ++r) {
            for (std::ptrdiff_t j = packs > 0 ? whole : 0; j < a.length; ++j) sums[r] += *a.at(g + r, j) * x[j];
            y[g + r] += alpha * sums[r];
        }
    });
}

// y_j := y_j + alpha x_i op(a_ij) along every line i
template <class T, class X, class Y, class Op>
void add_multiples_of_lines(const Rectangle<const T>& a, T alpha, X x, Y y, Op op)
{
    const auto term = [op](T y, T a, T multiplier) { return y + multiplier * op(a); };
    Multiples multiples(y, UnitStep{}, a.length >= 16, term);
    for (std::ptrdiff_t i = 0; i < a.lines; ++i) {
        if (equals(x[i], 0.0)) continue;
        const Span span = a.line(i);
        multiples.add(alpha * x[i], a.at(i, span.first), span);
    }
    multiples.finish();
}

// Each stored element a_ij serves its own row, in a sum, and as conj(a_ij) the row of its mirror image.
template <int R, class T>
struct BothTriangles {
    T multiplier[R], sum[R];

    template <class Elements>
    void operator()(Elements a, T x, T& y)
    {
        T mirrored = y;
        for (int r = 0; r < R; ++r) {
            mirrored += multiplier[r] * conjugate(a(r));
            sum[r] += a(r) * x;
        }
        y = mirrored;
    }
};

template <class T, class Step, class X, class Y>
void add_symmetric_product(const Triangle<const T>& a, Step step, T alpha, X x, Y y)
{
    in_groups<4>(a.n, true, a.n >= 16 && a.is_full(), [&](auto size, std::ptrdiff_t g) {
        const Span beyond = a.beyond(g, size);
        Lines<size, const T, Step> lines{{}, step};
        BothTriangles<size, T> work{};
        for (int r = 0; r < size; ++r) {
            lines.first[r] = a.at(g + r, beyond.first, step);
            work.multiplier[r] = alpha * x[g + r];
        }

        // The group's own columns from, ..., end - 1: an upper line begins with them, a lower one ends with them.
        const auto add_inside = [&](int r, int from, int end) {
            for (int c = from; c < end; ++c) {
                const T element = *a.at(g + r, g + c, step);
                y[g + c] += work.multiplier[r] * conjugate(element);
                work.sum[r] += element * x[g + c];
            }
        };
        const auto add_diagonal = [&](int r) {
            const T diagonal = *a.diagonal(g + r);
            T term = work.multiplier[r] * real_part(diagonal);
            // The packed form multiplies by a complex number, which differs when the product overflows.
            if constexpr (std::is_same_v<T, Complex>) {
                if (a.is_packed()) term = work.multiplier[r] * Complex{diagonal.re, 0.0};
            }
            y[g + r] = add_both(y[g + r], term, alpha * work.sum[r]);
        };

        if (a.upper) {
            for (int r = 0; r < size; ++r) add_inside(r, r + 1, size);
        }
        work = walk(beyond.count, lines, work, x + beyond.first, y + beyond.first);
        for (int r = 0; r < size; ++r) {
            if (!a.upper) add_inside(r, 0, r);
            add_diagonal(r);
        }
    });
}

}  // namespace

template <class T>
[[gnu::flatten]] void general_product(TransposeOption trans, const Rectangle<const T>& a, T alpha, Strided<const T> x,
                                      T beta, Strided<T> y)
{
    if (a.lines == 0 || a.length == 0) return;
    if (!prepare(trans == NoTranspose ? a.lines : a.length, alpha, beta, y)) return;

    const auto add = [&](auto, auto x, auto y) {
        if (trans == NoTranspose) add_sums_of_lines(a, alpha, x, y);
        else with_conjugation<T>(trans, [&](auto op) { add_multiples_of_lines(a, alpha, x, y, op); });
    };
    // By value, so that the vectors stay in registers: that is a third of the time of a small product.
    const auto add_anywhere = [&, x, y] { on_memory(a.length, 1, add, x, y); };
    if constexpr (std::is_same_v<T, double>) {
        const bool abreast = trans == NoTranspose && a.is_full() && x.contiguous() && a.lines >= 8 && a.length >= 16;
        return with_wide_vectors(
            abreast, [&] { add_sums_of_lines_abreast(a, alpha, x.first(), y); }, add_anywhere);
    }
    add_anywhere();
}

template <class T>
[[gnu::flatten]] void symmetric_product(const Triangle<const T>& a, T alpha, Strided<const T> x, T beta, Strided<T> y)
{
    if (a.n == 0 || !prepare(a.n, alpha, beta, y)) return;

    const auto add = [&](auto step, auto x, auto y) { add_symmetric_product(a, step, alpha, x, y); };
    on_memory(a.n, a.step, add, x, y);
}

template void general_product(TransposeOption, const Rectangle<const double>&, double, Strided<const double>, double,
                              Strided<double>);
template void general_product(TransposeOption, const Rectangle<const Complex>&, Complex, Strided<const Complex>,
                              Complex, Strided<Complex>);
template void symmetric_product(const Triangle<const double>&, double, Strided<const double>, double, Strided<double>);
template void symmetric_product(const Triangle<const Complex>&, Complex, Strided<const Complex>, Complex,
                                Strided<Complex>);

}  // namespace xel
