/*
 * Applies a whole sequence of plane rotations to a row-major matrix, in place. For rows, each
 * rotation in turn sweeps along the two rows it combines. For columns, the sequence is first cut
 * into runs at the identities to be skipped; then blocks of rows are taken through a whole run,
 * with the element shared by successive rotations kept in a register. The pivot, the direction and
 * the number of rows choose the variant of that inner loop. Both entry points return at once for
 * an empty matrix or a sequence that doesn't fit it.
 */
#include "linalg/kernels/rotation_sequences.hpp"

#include <algorithm>
#include <cstring>
#include <type_traits>
#include <utility>

#include "frame/simd.hpp"
#include "linalg/kernels/four_rows.hpp"

namespace xel {
namespace {

template <class S>
Rotation<S> rotation(const RotationSequence<S>& sequence, std::ptrdiff_t k)
{
    return {sequence.c[k], sequence.s[k]};
}

// Calls action(k) for the rotations in their order, numbered from 0.
template <class S, class Action>
void in_order(const RotationSequence<S>& sequence, Action action)
{
    // From here on rotations and lines count from 0: k1 = 2, k2 = 5 gives k = 1, 2, 3, where
    // rotation k has c[k] and, with a variable pivot, acts on lines k and k + 1.
    const std::ptrdiff_t low = sequence.k1 - 1, end = sequence.k2 - 1;
    if (sequence.direction == ForwardSequence)
        for (std::ptrdiff_t k = low; k < end; ++k) action(k);
    else
        for (std::ptrdiff_t k = end - 1; k >= low; --k) action(k);
}

// Calls action(low, end) for the longest runs of rotations low, ..., end - 1 without one to skip, in their order.
template <class S, class Action>
void in_runs(const RotationSequence<S>& sequence, Action action)
{
    // low == end means that no run is open. A run grows upwards or downwards with the direction:
    // going backward, 7 and then 6 give (7, 8) and then (6, 8).
    std::ptrdiff_t low = 0, end = 0;
    const auto finish = [&] {
        if (low < end) action(low, end);
        // end has to go back to 0, or the maximum below would keep the old, higher end in a
        // backward sequence.
        low = end = 0;
    };
    in_order(sequence, [&](std::ptrdiff_t k) {
        if (sequence.skip_identities && is_identity(rotation(sequence, k))) return finish();
        low = low == end ? k : std::min(low, k);
        end = std::max(end, k + 1);
    });
    // No identity closes the last run.
    finish();
}

// A pack holds the elements of a few rows in one column, as in four_rows.hpp; turn() rotates them all at once.
struct One {
    using Pack = double;
    static constexpr int lanes = 1;
    static void read(const double* a, std::ptrdiff_t, Pack* x) { *x = *a; }
    static void write(const Pack* x, double* a, std::ptrdiff_t) { *a = *x; }
};

// Both parts of one complex element.
struct Parts {
    using Pack = double __attribute__((vector_size(16)));
    using InMemory = double __attribute__((vector_size(16), aligned(8), may_alias));
    static constexpr int lanes = 1;
    // InMemory lowers the alignment to that of a double, and may_alias lets a vector access read a
    // Complex.
    static void read(const Complex* a, std::ptrdiff_t, Pack* x) { *x = *reinterpret_cast<const InMemory*>(a); }
    static void write(const Pack* x, Complex* a, std::ptrdiff_t) { *reinterpret_cast<InMemory*>(a) = *x; }
};

template <class T>
using Single = std::conditional_t<std::is_same_v<T, Complex>, Parts, One>;

template <class Pack>
void turn(Rotation<double> rotation, Pack& a, Pack& b)
{
    const Pack old = a;
    a = rotation.c * a + rotation.s * b;
    b = rotation.c * b - rotation.s * old;
}
// The products with s.im need the parts exchanged and one sign turned. For s = i and b = 3 + 4i,
// conj(s) b is {1, -1} * {4, 3} = 4 - 3i.
void turn(Rotation<Complex> rotation, Parts::Pack& a, Parts::Pack& b)
{
    const Parts::Pack old = a, imaginary{rotation.s.im, -rotation.s.im};
    a = rotation.c * a + (rotation.s.re * b + imaginary * Parts::Pack{b[1], b[0]});
    b = rotation.c * b - (rotation.s.re * old - imaginary * Parts::Pack{old[1], old[0]});
}

// How a sequence of column rotations goes along a row. Each rotation has one element in common with the next one; that
// runs along in a register, as the first or the second of its pair. With a variable pivot the two change places.
template <bool variable, bool runs_first, bool forward>
struct Course {
    // Takes groups of rows, as many as a pack has lanes, through the rotations low, ..., end - 1, whose number is a
    // multiple of that.
    template <class Lanes, int groups, class T, class S>
    static void follow(const RotationSequence<S> sequence, std::ptrdiff_t low, std::ptrdiff_t end, T* a,
                       std::ptrdiff_t stride)
    {
        constexpr int lanes = Lanes::lanes;
        typename Lanes::Pack running[groups];
        const auto each_running = [&](std::ptrdiff_t start, auto move) {
            // With a fixed pivot the running element belongs to the pivot's column, wherever the
            // run begins or ends.
            const std::ptrdiff_t column = variable ? start : runs_first ? sequence.k1 - 1 : sequence.k2 - 1;
            for (int row = 0; row < groups * lanes; ++row)
                move(reinterpret_cast<char*>(running) + row * sizeof(T), a + row * stride + column);
        };

        // Going backward, the first rotation is end - 1, on columns end - 1 and end, so the
        // running element starts in column end.
        each_running(forward ? low : end, [](char* lane, const T* element) { std::memcpy(lane, element, sizeof(T)); });
        for (std::ptrdiff_t done = 0; done < end - low; done += lanes) {
            const std::ptrdiff_t first = forward ? low + done : end - done - lanes;
            Rotation<S> next[lanes];
            for (int k = 0; k < lanes; ++k) {
                next[k] = rotation(sequence, first + k);
                // Columns turn by the conjugate.
                if constexpr (std::is_same_v<S, Complex>) next[k].s = conjugate(next[k].s);
            }
#pragma GCC unroll 8
            for (int group = 0; group < groups; ++group) {
                T* const rows = a + group * lanes * stride + first;
                typename Lanes::Pack x[lanes];
                // Reads the partners of the running element: columns k + 1 when it is the first of
                // its pair, columns k when it is the second.
                Lanes::read(rows + runs_first, stride, x);
#pragma GCC unroll 4
                for (int step = 0; step < lanes; ++step) {
                    const int k = forward ? step : lanes - 1 - step;
                    if (runs_first) turn(next[k], running[group], x[k]);
                    else turn(next[k], x[k], running[group]);
                    // The running element has had its last rotation and its partner is needed by
                    // the next one, so they change places; x[k] then holds a finished element.
                    if (variable) std::swap(x[k], running[group]);
                }
                // After the exchange the finished columns lie one place beside those read. Going
                // forward with four lanes and first = 4, columns 5 to 8 are read and 4 to 7
                // written, while column 8 runs on.
                Lanes::write(x, rows + (variable ? !runs_first : runs_first), stride);
            }
        }
        // Until now the matrix lacks the last value of the running element.
        each_running(forward ? end : low, [](const char* lane, T* element) { std::memcpy(element, lane, sizeof(T)); });
    }

    // Follows any number of rotations: those that do not fill a pack go one by one.
    template <class Lanes, int groups, class T, class S>
    static void follow_all(const RotationSequence<S>& sequence, std::ptrdiff_t low, std::ptrdiff_t end, T* a,
                           std::ptrdiff_t stride)
    {
        // The leftover rotations must come last in the sequence's order. For low = 0, end = 10 and
        // four lanes, forward takes 0 to 7 and then 8, 9; backward takes 9 to 2 and then 1, 0. The
        // running element passes from one call to the next through the matrix.
        const std::ptrdiff_t odd = (end - low) % Lanes::lanes, middle = forward ? end - odd : low + odd;
        if (odd < end - low) follow<Lanes, groups>(sequence, forward ? low : middle, forward ? middle : end, a, stride);
        if (odd > 0)
            follow<Single<T>, groups * Lanes::lanes>(sequence, forward ? middle : low, forward ? end : middle, a,
                                                     stride);
    }
};

template <class Lanes, class T, class S>
void rotate_columns(const RotationSequence<S>& sequence, std::ptrdiff_t low, std::ptrdiff_t end, std::ptrdiff_t rows,
                    T* a, std::ptrdiff_t stride)
{
    // Several rows abreast, since each running element has to wait for its last rotation.
    constexpr int abreast = 8, groups = abreast / Lanes::lanes;
    // The course is passed for its type alone. Of 19 rows, 16 go in two blocks and three singly.
    const auto along = [&](auto course) {
        std::ptrdiff_t i = 0;
        for (; i + abreast <= rows; i += abreast)
            course.template follow_all<Lanes, groups>(sequence, low, end, a + i * stride, stride);
        for (; i < rows; ++i) course.template follow_all<Single<T>, 1>(sequence, low, end, a + i * stride, stride);
    };
    const bool forward = sequence.direction == ForwardSequence;
    // A variable pivot shares column k + 1 with the next rotation going forward, which is the
    // first of that pair, and column k going backward, which is the second. A top pivot is first
    // and a bottom pivot second in both directions.
    if (sequence.pivot == VariablePivot)
        forward ? along(Course<true, true, true>()) : along(Course<true, false, false>());
    else if (sequence.pivot == TopPivot)
        forward ? along(Course<false, true, true>()) : along(Course<false, true, false>());
    else forward ? along(Course<false, false, true>()) : along(Course<false, false, false>());
}

}  // namespace

template <class T, class S>
void rotate_rows(const RotationSequence<S>& sequence, std::ptrdiff_t rows, std::ptrdiff_t columns, T* a,
                 std::ptrdiff_t stride)
{
    // valid(rows) also keeps the row indices below within the matrix, as k + 1 is at most k2 - 1.
    if (columns < 1 || !sequence.valid(rows)) return;
    with_wide_vectors(columns >= 16, [&] {
        in_order(sequence, [&](std::ptrdiff_t k) {
            const Rotation<S> next = rotation(sequence, k);
            if (sequence.skip_identities && is_identity(next)) return;
            // The first row is always above the second, so they are distinct; the loop's ivdep
            // relies on this and on rows that don't overlap, that is, on a stride of at least
            // columns.
            T* const first = a + (sequence.pivot == TopPivot ? sequence.k1 - 1 : k) * stride;
            T* const second = a + (sequence.pivot == BottomPivot ? sequence.k2 - 1 : k + 1) * stride;
#pragma GCC ivdep
            for (std::ptrdiff_t j = 0; j < columns; ++j) turn(next, first[j], second[j]);
        });
    });
}

template <class T, class S>
void rotate_columns(const RotationSequence<S>& sequence, std::ptrdiff_t rows, std::ptrdiff_t columns, T* a,
                    std::ptrdiff_t stride)
{
    if (rows < 1 || !sequence.valid(columns)) return;
    in_runs(sequence, [&](std::ptrdiff_t low, std::ptrdiff_t end) {
        // Six arguments select the inner rotate_columns, not this function.
        const auto plain = [&] { rotate_columns<Single<T>>(sequence, low, end, rows, a, stride); };
        // Fewer than eight rows never fill a block, so packs of several rows would gain nothing
        // there.
        if constexpr (std::is_same_v<T, Complex>) plain();
        else
            with_wide_vectors(
                rows >= 8, [&] { rotate_columns<FourRows>(sequence, low, end, rows, a, stride); }, plain);
    });
}

// The header only declares these templates, so other sources can link to just these combinations.
// Real rotations of complex rows need none, as the header turns them into real rows of twice the
// length.
template void rotate_rows(const RotationSequence<double>&, std::ptrdiff_t, std::ptrdiff_t, double*, std::ptrdiff_t);
template void rotate_rows(const RotationSequence<Complex>&, std::ptrdiff_t, std::ptrdiff_t, Complex*, std::ptrdiff_t);
template void rotate_columns(const RotationSequence<double>&, std::ptrdiff_t, std::ptrdiff_t, double*, std::ptrdiff_t);
template void rotate_columns(const RotationSequence<double>&, std::ptrdiff_t, std::ptrdiff_t, Complex*, std::ptrdiff_t);
template void rotate_columns(const RotationSequence<Complex>&, std::ptrdiff_t, std::ptrdiff_t, Complex*,
                             std::ptrdiff_t);

}  // namespace xel
