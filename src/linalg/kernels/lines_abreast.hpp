// Loops over several lines of a matrix at once. Each sum adds its products in order, so one line alone waits for every
// addition to end; several keep the processor busy, and the memory as well, without changing a bit. The comment above
// each template ends with the plain loop that it stands for.
#pragma once

#include <cstddef>
#include <type_traits>
#include <utility>

#include "frame/real_or_complex.hpp"
#include "frame/simd.hpp"
#include "linalg/kernels/stored_lines.hpp"
#include "linalg/kernels/strided.hpp"

namespace xel {

// ---- What lets one text serve real and complex matrices ----

inline bool equals(double x, double value) { return x == value; }
inline bool equals(Complex z, double value) { return z == Complex{value, 0.0}; }

// The definitions add two terms to an element one after the other when they are real, and their sum when complex.
inline double add_both(double a, double first, double second) { return a + first + second; }
inline Complex add_both(Complex a, Complex first, Complex second) { return a + (first + second); }

// Runs body with the function that a transposed matrix applies to its elements.
template <class T, class Body>
void with_conjugation(TransposeOption trans, Body body)
{
    if constexpr (std::is_same_v<T, Complex>) {
        if (trans == ConjugateTranspose) return body([](Complex z) { return conjugate(z); });
    }
    body([](T a) { return a; });
}

// ---- Memory ----

// Calls body(step, v...), where step is the distance of neighbours in a line. When lines and vectors all lie in one
// piece, it is compiled for that, with a constant step and plain pointers, and for wide vectors too. Functions that
// call this are marked flatten: for a few elements, passing the closures would cost more than the work.
//
//     body(step, v...);
template <class Body, class... V>
void on_memory(std::ptrdiff_t longest_line, std::ptrdiff_t step, Body body, Strided<V>... v)
{
    if (step == 1 && (v.contiguous() && ...))
        with_wide_vectors(longest_line >= 16, [&] { body(UnitStep{}, v.first()...); });
    else body(step, v...);
}

// ---- Groups of lines ----

// Calls body(size, g) for groups of lines g, ..., g + size - 1, where size is a constant: each of Sizes while that many
// lines are left, then 1; only 1 unless together. Groups come in ascending or in descending order.
//
//     for (g = 0; g < n; ++g) body(1, g);
template <int... Sizes, class Body>
void in_groups(std::ptrdiff_t n, bool ascending, bool together, Body body)
{
    std::ptrdiff_t done = 0;
    const auto run = [&](auto size) {
        for (; n - done >= size; done += size) body(size, ascending ? done : n - done - size);
    };
    if (together) (run(std::integral_constant<int, Sizes>{}), ...);
    run(std::integral_constant<int, 1>{});
}

// R lines that are gone through side by side, element by element.
template <int R, class T, class Step>
struct Lines {
    T* first[R];
    Step step;
};

// Calls work(a, v_k...) for k = 0, ..., n-1 in order, where a(r) is element k of line r, and returns what work became.
//
//     for (k = 0; k < n; ++k) work({lines[0][k], ..., lines[R - 1][k]}, v[k]...);
template <int R, class T, class Step, class Work, class... V>
Work walk(std::ptrdiff_t n, Lines<R, T, Step> lines, Work work, V... v)
{
    for (std::ptrdiff_t k = 0; k < n; ++k) work([&](int r) -> T& { return lines.first[r][k * lines.step]; }, v[k]...);
    return work;
}

// Work for walk(): the sum of each line's products with a vector.
//
//     for (r = 0; r < R; ++r) sum[r] = combine(sum[r], a[r][k] * x[k]);
template <int R, class T, class Combine>
struct Sums {
    T sum[R];
    Combine combine;

    template <class Elements>
    void operator()(Elements a, T x)
    {
        for (int r = 0; r < R; ++r) sum[r] = combine(sum[r], a(r) * x);
        if constexpr (R == 1 && std::is_same_v<T, double>) add_singly(sum[0]);
    }
};

// Adds multiples of lines to a vector, to each element in the order of the calls. If together, it waits for four lines
// with the same elements and takes them in one pass over the vector. A call of add() stands for:
//
//     for (k = 0; k < span.count; ++k) y[span.first + k] = term(y[span.first + k], line[k], multiplier);
template <class Vector, class Step, class Term>
class Multiples {
    using T = std::remove_reference_t<decltype(std::declval<Vector>()[0])>;

public:
    Multiples(Vector y, Step step, bool together, Term term) : y_(y), step_(step), term_(term), together_(together) {}

    // line points to its element span.first.
    void add(T multiplier, const T* line, Span span)
    {
        if (!together_) return pass<1>(span, {line}, {multiplier});
        if (held_ > 0 && (span.first != span_.first || span.count != span_.count)) finish();
        span_ = span;
        line_[held_] = line;
        multiplier_[held_] = multiplier;
        if (++held_ < 4) return;
        pass<4>(span, line_, multiplier_);
        held_ = 0;
    }
    void finish()
    {
        for (int r = 0; r < held_; ++r) pass<1>(span_, {line_[r]}, {multiplier_[r]});
        held_ = 0;
    }

private:
    template <int R>
    void pass(Span span, const T* const (&line)[R], const T (&multiplier)[R]) const
    {
        Lines<R, const T, Step> lines{{}, step_};
        // Copied one by one: reading pairs of what add() has just written would stall the processor.
        T factor[R];
        for (int r = 0; r < R; ++r) {
            lines.first[r] = line[r];
            factor[r] = multiplier[r];
        }
        const auto add = [factor, term = term_](auto a, T& y) {
            T sum = y;
            for (int r = 0; r < R; ++r) sum = term(sum, a(r), factor[r]);
            y = sum;
        };
        walk(span.count, lines, add, y_ + span.first);
    }

    Vector y_;
    Step step_;
    Term term_;
    bool together_;
    int held_ = 0;
    Span span_{};
    const T* line_[4];
    T multiplier_[4];
};

}  // namespace xel
