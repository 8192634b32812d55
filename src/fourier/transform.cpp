#include "fourier/transform.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

#include "fourier/butterflies.hpp"
#include "fourier/grid.hpp"
#include "frame/thread_object.hpp"

namespace xel::fourier {
namespace {

constexpr Integer longest_whole = 32;            // lengths up to this are not worth a grid
constexpr Integer longest_whole_together = 512;  // unless there are enough sequences to fill the vectors
constexpr std::ptrdiff_t enough_together = 8;
constexpr std::ptrdiff_t largest_group = 16;

Integer grid_height(Integer n, std::ptrdiff_t sequences)
{
    if (n <= longest_whole || (n <= longest_whole_together && sequences >= enough_together)) return n;
    Integer width = static_cast<Integer>(std::sqrt(static_cast<double>(n)));
    while (n % width != 0) --width;
    return width < 4 ? n : n / width;
}

// The length of the convolution that a whole sequence of length n becomes, or 0 where it is none or not worth a grid.
Integer padded_length(Integer n, std::ptrdiff_t sequences)
{
    constexpr Integer longest_together = 1024;
    constexpr std::ptrdiff_t few = 3;  // too few to fill the vectors
    if (n <= longest_whole || (n <= longest_together && sequences > few)) return 0;
    return needs_convolution(factorise(n, {2, 3, 5})) ? std::max(convolution_length(n), 0) : 0;
}

// Calls body(first, size) for groups of neighbours that make up 0 .. count - 1. A single neighbour left over may join
// the last group: the rows up to the middle of a grid are often one more than a round number.
template <class Body>
void in_groups(std::ptrdiff_t count, std::ptrdiff_t largest, const Body& body, std::ptrdiff_t room_for_more = 0)
{
    for (std::ptrdiff_t first = 0, size; first < count; first += size) {
        size = count - first <= largest + room_for_more ? count - first : largest;
        body(first, size);
    }
}

// e^(-2ix) - 1 for 0 <= x <= pi / 4, without the cancellation.
Root double_turn_less_1(double x)
{
    const Root turn = short_turn(x);
    return {-2.0 * turn.im * turn.im, -2.0 * turn.im * turn.re};
}

// Two real sequences x and y of length n, transformed together as x + iy, are told apart by the symmetry of their
// transforms. element(k).put(t, x_k, y_k) takes element k of both, k = 0 .. n / 2, at twice its value, for the lanes
// from t on.
template <class Elements>
void separate(Integer n, std::ptrdiff_t lanes, ConstParts both, const Elements& element)
{
    on_widest_unit([&]<int Width>() XEL_INLINE_LAMBDA {
        for (std::ptrdiff_t k = 0; k <= n / 2; ++k) {
            const ConstParts here = both + k * lanes, mirrored = both + (k == 0 ? 0 : n - k) * lanes;
            const auto target = element(k);
            sweep<Width>(lanes, [&]<class V>(std::ptrdiff_t t, Of<V>) XEL_INLINE_LAMBDA {
                const Pair<V> a = load_pair<V>(here + t), b = load_pair<V>(mirrored + t);
                target.put(t, Pair<V>{a.re + b.re, a.im - b.im}, Pair<V>{a.im + b.im, b.re - a.re});
            });
        }
    });
}

// The reverse of taking them apart: x + iy of length n from the elements 0 .. n / 2 of two Hermitian sequences, which
// element(k).get(t, x_k, y_k) stores.
template <class Elements>
void combine(Integer n, std::ptrdiff_t lanes, const Elements& element, Parts both)
{
    on_widest_unit([&]<int Width>() XEL_INLINE_LAMBDA {
        for (std::ptrdiff_t k = 0; k <= n / 2; ++k) {
            const Parts here = both + k * lanes, mirrored = both + (k == 0 ? 0 : n - k) * lanes;
            const auto source = element(k);
            sweep<Width>(lanes, [&]<class V>(std::ptrdiff_t t, Of<V>) XEL_INLINE_LAMBDA {
                Pair<V> x, y;
                source.get(t, x, y);
                store_pair(mirrored + t, Pair<V>{x.re + y.im, y.re - x.im});
                store_pair(here + t, Pair<V>{x.re - y.im, y.re + x.im});
            });
        }
    });
}

// One row of two groups of columns, and the twiddle factors by which its elements are multiplied on the way to the grid
// and back.
struct TwiddledColumns {
    Parts first, second;
    ConstParts steps;
    Root first_start, second_start;

    template <class V>
    XEL_INLINE void put(std::ptrdiff_t t, const Pair<V>& x, const Pair<V>& y) const
    {
        const Pair<V> step = load_pair<V>(steps + t);
        store_pair(first + t, x * (step * first_start));
        store_pair(second + t, y * (step * second_start));
    }
    template <class V>
    XEL_INLINE void get(std::ptrdiff_t t, Pair<V>& x, Pair<V>& y) const
    {
        const Pair<V> step = load_pair<V>(steps + t);
        x = load_pair<V>(first + t) * (step * first_start);
        y = load_pair<V>(second + t) * (step * second_start);
    }
};

// Element k of the transforms of the even and of the odd elements of a sequence of length n: together they make up the
// elements k and n / 2 + k of its own transform, of which the second is stored as its conjugate.
struct EvenAndOdd {
    Parts lower, upper;
    Root turn;

    // rows: n rows of half-complex storage and one for the imaginary parts of real elements, which are 0.
    XEL_INLINE EvenAndOdd(Integer n, std::ptrdiff_t k, std::ptrdiff_t lanes, double* rows, const Root& turn)
        : lower{rows + k * lanes, rows + (n - k) * lanes},
          upper{rows + (n / 2 - k) * lanes, rows + (k == 0 ? n : n / 2 + k) * lanes},
          turn(turn)
    {
    }
    template <class V>
    XEL_INLINE void put(std::ptrdiff_t t, const Pair<V>& even, const Pair<V>& odd) const
    {
        store_pair(lower + t, even + odd * turn);
        store_pair(upper + t, conjugate(even - odd * turn));
    }
    template <class V>
    XEL_INLINE void get(std::ptrdiff_t t, Pair<V>& even, Pair<V>& odd) const
    {
        const Pair<V> a = load_pair<V>(lower + t), b = conjugate(load_pair<V>(upper + t));
        even = a + b;
        odd = (a - b) * turn;
    }
};

// Neighbouring rows of the grid behind a sequence in half-complex storage. Lane t, element j is the element
// row + t + height j of the sequence; beyond the middle its storage is that of the conjugate.
struct HalfComplexRows {
    Integer n, height, width;
    std::ptrdiff_t row, lanes;

    std::ptrdiff_t lower() const { return (width + 1) / 2; }  // elements of each lane up to the middle
    std::ptrdiff_t upper() const { return width - lower(); }
    // Where elements from j on are found, in the order of the sequence and in the reverse order.
    template <class T>
    Grid<T> forwards(T* sequence, std::ptrdiff_t j) const
    {
        return {sequence + (row + height * j), height, 1};
    }
    template <class T>
    Grid<T> backwards(T* sequence, std::ptrdiff_t j) const
    {
        return {sequence + (n - row - height * j), -height, -1};
    }
    Grid<double> group(double* part, std::ptrdiff_t j) const { return {part + j * lanes, lanes, 1}; }

    // The elements 0 and n / 2 are real. Where their imaginary parts would be stored there is a real part or the end
    // of the sequence: so real parts are put last, and element 0 is left out.
    void put(Parts data, double* sequence, double scale) const
    {
        const std::ptrdiff_t zero = row == 0;
        copy(1, lanes - zero, {data.im + zero, lanes, 1}, {sequence + (n - row - zero), 0, -1}, scale);
        copy(lower() - 1, lanes, group(data.im, 1), backwards(sequence, 1), scale);
        copy(upper(), lanes, group(data.im, lower()), forwards(sequence, lower()), -scale);
        copy(lower(), lanes, group(data.re, 0), forwards(sequence, 0), scale);
        copy(upper(), lanes, group(data.re, lower()), backwards(sequence, lower()), scale);
    }
    void take(const double* sequence, Parts data) const
    {
        const std::ptrdiff_t zero = row == 0;
        copy(1, lanes - zero, {sequence + (n - row - zero), 0, -1}, {data.im + zero, lanes, 1});
        copy(lower() - 1, lanes, backwards(sequence, 1), group(data.im, 1));
        copy(upper(), lanes, forwards(sequence, lower()), group(data.im, lower()), -1.0);
        copy(lower(), lanes, forwards(sequence, 0), group(data.re, 0));
        copy(upper(), lanes, backwards(sequence, lower()), group(data.re, lower()));
        if (zero) data.im[0] = 0.0;
        const std::ptrdiff_t middle_lane = n / 2 % height - row;
        if (n % 2 == 0 && middle_lane >= 0 && middle_lane < lanes) data.im[n / 2 / height * lanes + middle_lane] = 0.0;
    }
};

}  // namespace

Transform::Transform(Values values, Integer n, std::ptrdiff_t sequences, const double* table)
    : n_(n),
      sequences_(sequences),
      whole_(grid_height(n, sequences) == n),
      halved_(values == Values::real && whole_ && n % 2 == 0),
      length_(halved_ ? n / 2 : n),
      padded_(whole_ ? padded_length(length_, sequences) : 0),
      height_(padded_ > 0 ? grid_height(padded_, 1) : grid_height(n, sequences)),
      width_((padded_ > 0 ? padded_ : n) / height_),
      rows_(values == Values::complex || padded_ > 0 ? height_ : height_ / 2 + 1),
      together_(padded_ > 0 ? 1 : std::min(largest_group, sequences)),
      group_(width_ > 1 ? largest_group : together_),
      down_(width_ > 1 ? height_ : length_, halved_ || width_ > 1 ? nullptr : table),
      along_(width_),
      memory_(lay_out(nullptr))
{
    if (!memory_) return;
    lay_out(memory_);
    make_tables();
}

// Places all arrays in memory and returns how long it must be, or -1 if that or the sequences can't be addressed.
std::ptrdiff_t Transform::lay_out(double* memory)
{
    std::ptrdiff_t bytes;
    if (__builtin_mul_overflow(sequences_, n_, &bytes) ||
        __builtin_mul_overflow(bytes, std::ptrdiff_t{sizeof(double)}, &bytes) || down_.buffer_rows() < 0)
        return -1;
    Arena arena(memory);
    const std::int64_t rows = std::max({down_.buffer_rows(), along_.buffer_rows(), std::int64_t{height_} + 1});
    sequence_ = data_ = arena.take_parts(rows * (group_ + 1));
    beside_ = spare_ = arena.take_parts(rows * (group_ + 1));
    down_.lay_out(arena);
    if (halved_) turns_ = arena.take_roots(n_ / 4 + 1);
    if (width_ > 1) {
        along_.lay_out(arena);
        roots_.coarse = arena.take_roots(height_);
        roots_.fine = arena.take_roots(width_);
        steps_ = arena.take_parts(std::int64_t{rows_} * group_);
        work_ = arena.take_parts(std::int64_t{rows_} * (width_ + 1));
    }
    if (padded_ > 0) {
        sequence_ = arena.take_parts(padded_);
        // A real sequence of even length needs n_ + 1 numbers there: padded_ >= n_ - 1, and the grid has a column more.
        beside_ = work_;
        chirp_ = arena.take_roots(length_);
        response_ = arena.take_roots(padded_);
    }
    return arena.needed() <= std::numeric_limits<std::ptrdiff_t>::max() ? static_cast<std::ptrdiff_t>(arena.needed())
                                                                        : -1;
}

void Transform::make_tables()
{
    for (Integer k = 0; halved_ && k <= n_ / 4; ++k) turns_[k] = root_of_unity(k, n_);
    if (width_ == 1) return down_.make_tables([&](std::int64_t e) { return root_of_unity(e, length_); }, data_, spare_);

    roots_.step = width_;
    for (Integer e = 0; e <= height_ / 2; ++e) {
        roots_.coarse[e] = root_of_unity(e, height_);
        if (e > 0) roots_.coarse[height_ - e] = conjugate(roots_.coarse[e]);
    }
    for (Integer e = 0; e < width_; ++e) roots_.fine[e] = double_turn_less_1(pi * e / (height_ * width_));
    down_.make_tables([&](std::int64_t e) { return roots_.coarse[e]; }, data_, spare_);
    along_.make_tables([&](std::int64_t e) { return roots_.power(e * height_); }, data_, spare_);

    // Most rows of the steps are products of two others.
    const std::ptrdiff_t columns = std::min<std::ptrdiff_t>(group_, width_);
    const std::ptrdiff_t stretch = static_cast<std::ptrdiff_t>(std::sqrt(static_cast<double>(rows_)));
    on_widest_unit([&]<int Width>() XEL_INLINE_LAMBDA {
        for (std::ptrdiff_t i = 0; i < rows_; ++i) {
            const Parts row = steps_ + i * group_;
            if (i < stretch || i % stretch == 0) {
                for (std::ptrdiff_t k = 0; k < columns; ++k) store_pair(row + k, roots_.power(i * k));
                continue;
            }
            const ConstParts a = steps_ + i % stretch * group_, b = steps_ + (i - i % stretch) * group_;
            sweep<Width>(columns, [&]<class V>(std::ptrdiff_t k, Of<V>) XEL_INLINE_LAMBDA {
                store_pair(row + k, load_pair<V>(a + k) * load_pair<V>(b + k));
            });
        }
    });

    if (padded_ == 0) return;
    make_chirp(length_, padded_, chirp_, sequence_);
    complex_grid(sequence_, 1.0);
    store_response(padded_, sequence_, response_);
}

void Transform::complex_to_complex(std::ptrdiff_t count, Parts data, double scale)
{
    if (!whole_) {
        for (std::ptrdiff_t i = 0; i < count; ++i) complex_grid(data + i * n_, scale);
    } else {
        in_groups(count, together_,
                  [&](std::ptrdiff_t first, std::ptrdiff_t lanes) { complex_group(lanes, data + first * n_, scale); });
    }
}

void Transform::real_to_hermitian(std::ptrdiff_t count, double* data, double scale)
{
    if (!whole_) {
        for (std::ptrdiff_t i = 0; i < count; ++i) real_grid(data + i * n_, scale);
    } else {
        in_groups(count, together_,
                  [&](std::ptrdiff_t first, std::ptrdiff_t lanes) { real_group(lanes, data + first * n_, scale); });
    }
}

void Transform::hermitian_to_real(std::ptrdiff_t count, double* data, double scale)
{
    if (!whole_) {
        for (std::ptrdiff_t i = 0; i < count; ++i) hermitian_grid(data + i * n_, scale);
    } else {
        in_groups(count, together_, [&](std::ptrdiff_t first, std::ptrdiff_t lanes) {
            hermitian_group(lanes, data + first * n_, scale);
        });
    }
}

// ---- Whole sequences, a group at a time ----

void Transform::run_whole(Parts& data, Parts& spare, std::ptrdiff_t lanes)
{
    if (padded_ == 0) return down_.run(data, spare, lanes);
    const auto multiply = [&](std::ptrdiff_t count, const Root* roots) {
        for (std::ptrdiff_t j = 0; j < count; ++j) store_pair(data + j, load_pair<double>(data + j) * roots[j]);
    };
    multiply(length_, chirp_);
    std::fill(data.re + length_, data.re + padded_, 0.0);
    std::fill(data.im + length_, data.im + padded_, 0.0);
    complex_grid(data, 1.0);
    multiply(padded_, response_);
    complex_grid({data.im, data.re}, 1.0);  // the inverse transform
    multiply(length_, chirp_);
}

void Transform::complex_group(std::ptrdiff_t lanes, Parts sequences, double scale)
{
    Parts data = sequence_, spare = beside_;
    copy(n_, lanes, {sequences.re, 1, n_}, {data.re, lanes, 1});
    copy(n_, lanes, {sequences.im, 1, n_}, {data.im, lanes, 1});
    run_whole(data, spare, lanes);
    copy(n_, lanes, {data.re, lanes, 1}, {sequences.re, 1, n_}, scale);
    copy(n_, lanes, {data.im, lanes, 1}, {sequences.im, 1, n_}, scale);
}

// A real sequence of even length is transformed as a complex one of half the length, its even elements the real parts.
// One of odd length has no imaginary parts. To pair it with another sequence would cost half as much, but a NaN or a
// much larger number in one would then spoil the other.
void Transform::real_group(std::ptrdiff_t lanes, double* sequences, double scale)
{
    Parts data = sequence_, spare = beside_;
    if (!halved_) {
        copy(n_, lanes, {sequences, 1, n_}, {data.re, lanes, 1});
        std::fill_n(data.im, n_ * lanes, 0.0);
        run_whole(data, spare, lanes);
        copy(n_ / 2 + 1, lanes, {data.re, lanes, 1}, {sequences, 1, n_}, scale);
        copy(n_ / 2, lanes, {data.im + lanes, lanes, 1}, {sequences + n_ - 1, -1, n_}, scale);
        return;
    }
    copy(n_, lanes, {sequences, 1, n_}, {spare.re, lanes, 1});
    copy(n_ / 2, lanes, {spare.re, 2 * lanes, 1}, {data.re, lanes, 1});
    copy(n_ / 2, lanes, {spare.re + lanes, 2 * lanes, 1}, {data.im, lanes, 1});
    run_whole(data, spare, lanes);
    separate(n_ / 2, lanes, data,
             [&](std::ptrdiff_t k) XEL_INLINE_LAMBDA { return EvenAndOdd(n_, k, lanes, spare.re, turns_[k]); });
    copy(n_, lanes, {spare.re, lanes, 1}, {sequences, 1, n_}, 0.5 * scale);
}

void Transform::hermitian_group(std::ptrdiff_t lanes, double* sequences, double scale)
{
    Parts data = sequence_, spare = beside_;
    if (!halved_) {
        const std::ptrdiff_t half = n_ / 2;
        copy(half + 1, lanes, {sequences, 1, n_}, {data.re, lanes, 1});
        copy(half, lanes, {sequences + 1, 1, n_}, {data.re + (n_ - 1) * lanes, -lanes, 1});
        std::fill_n(data.im, lanes, 0.0);
        copy(half, lanes, {sequences + n_ - 1, -1, n_}, {data.im + lanes, lanes, 1});
        copy(half, lanes, {sequences + half + 1, 1, n_}, {data.im + (half + 1) * lanes, lanes, 1}, -1.0);
        run_whole(data, spare, lanes);
        copy(n_, lanes, {data.re, lanes, 1}, {sequences, 1, n_}, scale);
        return;
    }
    copy(n_, lanes, {sequences, 1, n_}, {spare.re, lanes, 1});
    std::fill_n(spare.re + n_ * lanes, lanes, 0.0);
    combine(
        n_ / 2, lanes,
        [&](std::ptrdiff_t k) XEL_INLINE_LAMBDA { return EvenAndOdd(n_, k, lanes, spare.re, turns_[k]); }, data);
    run_whole(data, spare, lanes);
    copy(n_ / 2, lanes, {data.re, lanes, 1}, {spare.re, 2 * lanes, 1});
    copy(n_ / 2, lanes, {data.im, lanes, 1}, {spare.re + lanes, 2 * lanes, 1});
    copy(n_, lanes, {spare.re, lanes, 1}, {sequences, 1, n_}, scale);
}

// ---- One long sequence as a grid ----

void Transform::complex_grid(Parts sequence, double scale)
{
    in_groups(width_, group_, [&](std::ptrdiff_t column, std::ptrdiff_t lanes) {
        Parts data = data_, spare = spare_;
        copy(height_, lanes, {sequence.re + column, width_, 1}, {data.re, lanes, 1});
        copy(height_, lanes, {sequence.im + column, width_, 1}, {data.im, lanes, 1});
        down_.run(data, spare, lanes);
        on_widest_unit([&]<int Width>() XEL_INLINE_LAMBDA {
            for (std::ptrdiff_t i = 0; i < height_; ++i) {
                const Root start = roots_.power(i * column);
                sweep<Width>(lanes, [&]<class V>(std::ptrdiff_t t, Of<V>) XEL_INLINE_LAMBDA {
                    const Pair<V> twiddle = load_pair<V>(steps_ + (i * group_ + t)) * start;
                    store_pair(work_ + (i * width_ + column + t), load_pair<V>(data + (i * lanes + t)) * twiddle);
                });
            }
        });
    });
    in_groups(height_, group_, [&](std::ptrdiff_t row, std::ptrdiff_t lanes) {
        Parts data = data_, spare = spare_;
        copy(width_, lanes, {work_.re + row * width_, 1, width_}, {data.re, lanes, 1});
        copy(width_, lanes, {work_.im + row * width_, 1, width_}, {data.im, lanes, 1});
        along_.run(data, spare, lanes);
        copy(width_, lanes, {data.re, lanes, 1}, {sequence.re + row, height_, 1}, scale);
        copy(width_, lanes, {data.im, lanes, 1}, {sequence.im + row, height_, 1}, scale);
    });
}

// The rows of the grid at the columns from `column` on and at their partners, half a row away.
auto Transform::paired_columns(std::ptrdiff_t column) const
{
    return [this, column](std::ptrdiff_t i) XEL_INLINE_LAMBDA {
        const std::ptrdiff_t half = (width_ + 1) / 2;
        const Parts first = work_ + (i * 2 * half + column);
        return TwiddledColumns{first, first + half, steps_ + i * group_, roots_.power(i * column),
                               roots_.power(i * (half + column))};
    };
}

// Column i is paired with column i + half; an odd width leaves the last one of the first half without a partner.
void Transform::real_grid(double* sequence, double scale)
{
    const std::ptrdiff_t half = (width_ + 1) / 2;
    in_groups(half, group_, [&](std::ptrdiff_t column, std::ptrdiff_t lanes) {
        Parts data = data_, spare = spare_;
        const std::ptrdiff_t pairs = std::min(lanes, width_ - half - column);
        if (pairs < lanes) std::fill_n(data.im, height_ * lanes, 0.0);
        copy(height_, lanes, {sequence + column, width_, 1}, {data.re, lanes, 1});
        copy(height_, pairs, {sequence + half + column, width_, 1}, {data.im, lanes, 1});
        down_.run(data, spare, lanes);

        separate(height_, lanes, data, paired_columns(column));
    });
    in_groups(
        rows_, group_,
        [&](std::ptrdiff_t row, std::ptrdiff_t lanes) {
            Parts data = data_, spare = spare_;
            copy(width_, lanes, {work_.re + row * 2 * half, 1, 2 * half}, {data.re, lanes, 1});
            copy(width_, lanes, {work_.im + row * 2 * half, 1, 2 * half}, {data.im, lanes, 1});
            along_.run(data, spare, lanes);
            HalfComplexRows{n_, height_, width_, row, lanes}.put(data, sequence, 0.5 * scale);
        },
        1);
}

void Transform::hermitian_grid(double* sequence, double scale)
{
    const std::ptrdiff_t half = (width_ + 1) / 2;
    in_groups(
        rows_, group_,
        [&](std::ptrdiff_t row, std::ptrdiff_t lanes) {
            Parts data = data_, spare = spare_;
            HalfComplexRows{n_, height_, width_, row, lanes}.take(sequence, data);
            along_.run(data, spare, lanes);
            copy(width_, lanes, {data.re, lanes, 1}, {work_.re + row * 2 * half, 1, 2 * half});
            copy(width_, lanes, {data.im, lanes, 1}, {work_.im + row * 2 * half, 1, 2 * half});
        },
        1);
    if (2 * half > width_) {
        for (std::ptrdiff_t row = 0; row < rows_; ++row) store_pair(work_ + (row * 2 * half + width_), Root{0.0, 0.0});
    }
    in_groups(half, group_, [&](std::ptrdiff_t column, std::ptrdiff_t lanes) {
        Parts data = data_, spare = spare_;
        combine(height_, lanes, paired_columns(column), data);
        down_.run(data, spare, lanes);
        const std::ptrdiff_t pairs = std::min(lanes, width_ - half - column);
        copy(height_, lanes, {data.re, lanes, 1}, {sequence + column, width_, 1}, scale);
        copy(height_, pairs, {data.im, lanes, 1}, {sequence + half + column, width_, 1}, scale);
    });
}

// ---- Transforms that are kept ----

namespace {

constexpr Integer longest_kept = 4096;
struct KeptTransforms {
    std::optional<Transform> of[2];
};

}  // namespace

CallTransform::CallTransform(Values values, Integer n, std::ptrdiff_t sequences, const double* table)
{
    const bool worth_keeping = sequences == 1 && n > longest_whole && n <= longest_kept;
    KeptTransforms* const thread = worth_keeping ? ThreadObject<KeptTransforms>::get() : nullptr;
    if (thread == nullptr) {
        transform_ = &own_.emplace(values, n, sequences, table);
        return;
    }
    // Made without the caller's table, so that no result depends on an earlier call.
    std::optional<Transform>& kept = thread->of[values == Values::real];
    if (!kept || !*kept || kept->length() != n) kept.emplace(values, n, 1);
    transform_ = &*kept;
}

}  // namespace xel::fourier
