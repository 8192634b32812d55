#include "linalg/kernels/product_sums.hpp"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>

#include "frame/vector_unit.hpp"
#include "linalg/kernels/packed_elements.hpp"
#include "linalg/kernels/scratch.hpp"

namespace xel {
namespace {

enum class Update { add, subtract, add_pair };

// A step is one l, or one of the two products for an l.
struct Steps {
    std::ptrdiff_t first, end;

    bool empty() const { return first >= end; }
};

// The smallest range that holds both.
Steps hull(Steps a, Steps b)
{
    if (a.empty()) return b;
    if (b.empty()) return a;
    return {std::min(a.first, b.first), std::max(a.end, b.end)};
}

// The part of b inside a; an empty one lies inside as well.
Steps within(Steps a, Steps b)
{
    if (b.empty()) return {a.end, a.end};
    return {std::clamp(b.first, a.first, a.end), std::clamp(b.end, a.first, a.end)};
}

// Some rows of p, or columns of q, in the order in which a tile reads them. live has a bit for each row that takes part
// in a step; it matters in the careful steps only. What doesn't take part is packed as a zero.
struct Strip {
    double* values;
    std::uint32_t* live;
    Steps steps;    // where any row takes part
    Steps careful;  // where some row doesn't
    enum { unknown, yes, no } finite;
};

using UpdateTile = void(const Strip& p, const Strip& q, Steps careful, double* sums, std::ptrdiff_t stride);

#define VECTOR_CODE "linalg/kernels/product_tiles.inc"
#include "frame/each_vector_unit.inc"

// ---- Packing ----

// Some l of the sum, with one product each or two in turn; every product is a step.
struct Depth {
    std::ptrdiff_t origin, count;
    int products;

    Steps steps(std::ptrdiff_t first, std::ptrdiff_t end) const
    {
        return {std::clamp<std::ptrdiff_t>(first - origin, 0, count) * products,
                std::clamp<std::ptrdiff_t>(end - origin, 0, count) * products};
    }
};

constexpr bool holds(const Region& region, std::ptrdiff_t i, std::ptrdiff_t j)
{
    return j - i >= region.lowest && j - i <= region.highest;
}

// Copies whole rows whose elements are contiguous: two by two, which vectors turn.
template <int width>
void copy_turned(const double* from, std::ptrdiff_t down, std::ptrdiff_t steps, double* to)
{
    using Pair = narrow::LooseVector;
    std::ptrdiff_t s = 0;
    for (; s + 2 <= steps; s += 2, to += 2 * width)
        for (int r = 0; r < width; r += 2) {
            const Pair a = *reinterpret_cast<const Pair*>(from + r * down + s);
            const Pair b = *reinterpret_cast<const Pair*>(from + (r + 1) * down + s);
            *reinterpret_cast<Pair*>(to + r) = Pair{a[0], b[0]};
            *reinterpret_cast<Pair*>(to + width + r) = Pair{a[1], b[1]};
        }
    if (s < steps)
        for (int r = 0; r < width; ++r) to[r] = from[r * down + s];
}

// Strips are packed side by side, a few steps of each at a time: their elements may be neighbours, and the next ones
// pages away.
constexpr std::ptrdiff_t window_size = 16;

// Copies the rows i, ..., i + count - 1 of a factor to those steps of the window that are its own. What is missing
// becomes zero.
template <class T, int width>
void copy_rows(const MatrixView<const T>& from, const Region& region, std::ptrdiff_t i, int count, const Depth& depth,
               int which, Steps window, Strip& strip)
{
    const Steps steps = within(strip.steps, window);
    const Steps whole = within(steps, depth.steps(i + count - 1 + region.lowest, i + 1 + region.highest));
    for (std::ptrdiff_t s = steps.first + which; s < steps.end; s += depth.products) {
        const std::ptrdiff_t l = depth.origin + s / depth.products;
        const T* const first = &from(i, l);
        double* const to = strip.values + s * width * parts<T>;
        const bool is_whole = s >= whole.first && s < whole.end;
        if (count == width && is_whole) {
            if constexpr (parts<T> == 1)
                if (from.across == 1 && depth.products == 1) {
                    copy_turned<width>(first, from.down, whole.end - s, to);
                    s = whole.end - 1;
                    continue;
                }
            if (from.down == 1) {
                for (int r = 0; r < width; ++r) split(first[r], to + r, width);
                // Fetches the beginning of the next window, which the processor doesn't foresee.
                __builtin_prefetch(first + window_size * from.across);
            } else {
                for (int r = 0; r < width; ++r) split(first[r * from.down], to + r, width);
            }
            continue;
        }
        for (int r = 0; r < width; ++r) {
            const bool live = r < count && (is_whole || holds(region, i + r, l));
            split(live ? first[r * from.down] : T{}, to + r, width);
            if (live || r >= count) continue;
            strip.live[s] &= ~(1u << r);
            strip.careful = hull(strip.careful, {s, s + 1});
        }
    }
}

// Takes the zeros out of the steps in which they stand; of two products in turn, where both have one.
template <class T, int width>
void leave_out_zeros(int count, int products, Strip& strip)
{
    constexpr int step_size = width * parts<T>;
    const auto zeros = [&](std::ptrdiff_t s) {
        unsigned bits = 0;
        const double* const at = strip.values + s * step_size;
        for (int r = 0; r < count; ++r) bits |= unsigned{at[r] == 0.0 && at[r + step_size - width] == 0.0} << r;
        return bits;
    };
    // Most strips have no zeros, and need no closer look.
    narrow::Mask nonzero = ~narrow::Mask{};
    for (std::ptrdiff_t k = strip.steps.first * step_size; k < strip.steps.end * step_size; k += narrow::lanes)
        nonzero &= narrow::RealLanes::load(strip.values + k, 0).nonzero();
    if (count == width && (nonzero[0] & nonzero[1]) != 0) return;

    for (std::ptrdiff_t s = strip.steps.first; s < strip.steps.end; s += products) {
        const unsigned out = products == 1 ? zeros(s) : zeros(s) & zeros(s + 1);
        if (out == 0) continue;
        for (int k = 0; k < products; ++k) strip.live[s + k] &= ~out;
        strip.careful = hull(strip.careful, {s, s + products});
    }
}

// Conjugates and scales the steps that belong to the factor.
template <class T, int width>
void prepare(const Factor<T> factor, int which, int products, const Strip& strip)
{
    if (factor.scaling == Factor<T>::unscaled && (parts<T> == 1 || !factor.conjugated)) return;
    for (std::ptrdiff_t s = strip.steps.first + which; s < strip.steps.end; s += products) {
        double* const at = strip.values + s * width * parts<T>;
        for (int r = 0; r < width; ++r) {
            if constexpr (parts<T> == 1) {
                at[r] = factor.scale * at[r];
            } else {
                T x;
                join(x, at + r, width);
                split(factor.prepared(x), at + r, width);
            }
        }
    }
}

// Some rows of p, or columns of q, in strips of the width of a tile.
template <class T, int width>
class PackedRows {
public:
    // The bytes for so many rows, in whole strips, and so many steps at most.
    static constexpr std::ptrdiff_t size(std::ptrdiff_t rows, std::ptrdiff_t steps)
    {
        return steps * rows * sizeof(T) + rows / width * (sizeof(Strip) + steps * sizeof(std::uint32_t));
    }
    PackedRows(std::byte* memory, std::ptrdiff_t rows, std::ptrdiff_t steps)
        : values_(reinterpret_cast<double*>(memory)),
          strips_(reinterpret_cast<Strip*>(values_ + steps * rows * parts<T>)),
          live_(reinterpret_cast<std::uint32_t*>(strips_ + rows / width)),
          steps_(steps)
    {
    }

    void pack(const Factor<T>* factors, const Region& region, std::ptrdiff_t i, std::ptrdiff_t count,
              const Depth& depth)
    {
        const int strips = (count + width - 1) / width;
        const auto for_each_strip = [&](auto body) {
            for (int k = 0; k < strips; ++k)
                body(strips_[k], i + k * width, static_cast<int>(std::min<std::ptrdiff_t>(width, count - k * width)));
        };
        for (int k = 0; k < strips; ++k) {
            const std::ptrdiff_t first = i + k * width, end = std::min(i + count, first + width);
            strips_[k] = {values_ + k * width * steps_ * parts<T>,
                          live_ + k * steps_,
                          depth.steps(first + region.lowest, end + region.highest),
                          {0, 0},
                          Strip::unknown};
        }
        std::memset(live_, 0xff, sizeof *live_ * strips * steps_);

        for (std::ptrdiff_t s = 0; s < depth.count * depth.products; s += window_size)
            for_each_strip([&](Strip& strip, std::ptrdiff_t first, int height) {
                for (int f = 0; f < depth.products; ++f)
                    copy_rows<T, width>(factors[f].at, region, first, height, depth, f, {s, s + window_size}, strip);
            });
        for_each_strip([&](Strip& strip, std::ptrdiff_t, int height) {
            if (factors[0].skips_zeros) leave_out_zeros<T, width>(height, depth.products, strip);
            for (int f = 0; f < depth.products; ++f) prepare<T, width>(factors[f], f, depth.products, strip);
        });
    }

    const Strip& operator[](std::ptrdiff_t k) const { return strips_[k]; }

    // Looked at only where it matters, and once.
    bool all_finite(std::ptrdiff_t k)
    {
        Strip& strip = strips_[k];
        if (strip.finite == Strip::unknown) {
            double zero = 0.0;  // or NaN
            for (std::ptrdiff_t v = strip.steps.first * width * parts<T>; v < strip.steps.end * width * parts<T>; ++v)
                zero += strip.values[v] * 0.0;
            strip.finite = zero == 0.0 ? Strip::yes : Strip::no;
        }
        return strip.finite == Strip::yes;
    }

private:
    double* values_;
    Strip* strips_;
    std::uint32_t* live_;
    std::ptrdiff_t steps_;
};

// ---- The sums ----

// One tile's place in the matrix, which may reach beyond its edge or out of the region.
template <class T, class Tile>
struct Place {
    MatrixView<T> c;
    int rows, columns;
    std::ptrdiff_t diagonal;  // of its first element
    Region region;

    Place(const ProductSums<T>& sums, std::ptrdiff_t i, std::ptrdiff_t j)
        : c(sums.c.from(i, j)),
          rows(std::min<std::ptrdiff_t>(Tile::rows, sums.rows - i)),
          columns(std::min<std::ptrdiff_t>(Tile::columns, sums.columns - j)),
          diagonal(j - i),
          region(sums.c_region)
    {
    }

    bool touched() const { return diagonal + columns > region.lowest && diagonal - rows < region.highest; }

    // Runs body on the sums, with the distance between their rows.
    template <class Body>
    void update(Body body) const
    {
        if constexpr (parts<T> == 1) {
            if (c.across == 1 && rows == Tile::rows && columns == Tile::columns &&
                diagonal - rows >= region.lowest - 1 && diagonal + columns <= region.highest + 1)
                return body(c.first, c.down);
        }
        constexpr int stride = parts<T> * Tile::columns;
        alignas(64) double sums[Tile::rows * stride] = {};
        for_each([&](T& x, int r, int j) { split(x, sums + r * stride + j, Tile::columns); });
        body(sums, stride);
        for_each([&](T& x, int r, int j) { join(x, sums + r * stride + j, Tile::columns); });
    }

    template <class Body>
    void for_each(Body body) const
    {
        for (int r = 0; r < rows; ++r) {
            const int first = std::max<std::ptrdiff_t>(0, region.lowest - diagonal + r);
            const int end = std::min<std::ptrdiff_t>(columns, region.highest - diagonal + r + 1);
            for (int j = first; j < end; ++j) body(c(r, j), r, j);
        }
    }
};

template <class T, class Tile>
bool any_negative_zero(const double* sums, std::ptrdiff_t stride)
{
    bool any = false;
    for (int r = 0; r < Tile::rows; ++r)
        for (int j = 0; j < Tile::columns * parts<T>; ++j)
            any |= std::bit_cast<std::uint64_t>(sums[r * stride + j]) == std::uint64_t{1} << 63;
    return any;
}

// How much of both factors is packed at a time, in whole tiles.
struct BlockSize {
    std::ptrdiff_t rows, columns, steps;
};

template <class T, class Tile, UpdateTile* update_tile>
[[gnu::noinline]] void accumulate(const ProductSums<T>& sums, const Factor<T>* p, const Factor<T>* q, int products)
{
    // The largest blocks fill a good part of a second-level cache, the least ones little of the stack.
    constexpr BlockSize largest = {144, 64 / parts<T>, 192 / parts<T>}, least = {Tile::rows, Tile::columns, 32};
    using PackedP = PackedRows<T, Tile::rows>;
    using PackedQ = PackedRows<T, Tile::columns>;
    constexpr auto p_size = [](const BlockSize& block) { return (PackedP::size(block.rows, block.steps) + 63) & -64; };
    constexpr auto q_size = [](const BlockSize& block) { return PackedQ::size(block.columns, block.steps); };
    constexpr std::ptrdiff_t on_stack = 16384;
    static_assert(p_size(least) + q_size(least) <= on_stack);

    const auto whole_tiles = [](std::ptrdiff_t count, int tile) { return (count + tile - 1) / tile * tile; };
    BlockSize block = {std::min(largest.rows, whole_tiles(sums.rows, Tile::rows)),
                       std::min(largest.columns, whole_tiles(sums.columns, Tile::columns)),
                       std::min(largest.steps, sums.depth * products)};
    Scratch<std::byte, on_stack> memory(p_size(block) + q_size(block));
    if (memory.size() < p_size(block) + q_size(block)) block = least;
    PackedP p_strips(memory.data(), block.rows, block.steps);
    PackedQ q_strips(memory.data() + p_size(block), block.columns, block.steps);
    Factor<T> q_columns[2];
    for (int f = 0; f < products; ++f) {
        q_columns[f] = q[f];
        q_columns[f].at = q[f].at.transposed();
    }

    const auto update = [&](std::ptrdiff_t i, std::ptrdiff_t ki, std::ptrdiff_t j, std::ptrdiff_t kj) {
        const Place<T, Tile> place(sums, i, j);
        const Strip &p_strip = p_strips[ki], &q_strip = q_strips[kj];
        if (p_strip.steps.empty() || !place.touched()) return;
        place.update([&](double* tile, std::ptrdiff_t stride) {
            Steps careful = hull(p_strip.careful, q_strip.careful);
            // A product that is left out is a zero, and only a sum of -0 can tell it from none.
            if (!careful.empty() && p_strips.all_finite(ki) && q_strips.all_finite(kj) &&
                !any_negative_zero<T, Tile>(tile, stride))
                careful = {0, 0};
            update_tile(p_strip, q_strip, within(p_strip.steps, careful), tile, stride);
        });
    };
    for (std::ptrdiff_t i0 = 0; i0 < sums.rows; i0 += block.rows) {
        const std::ptrdiff_t i_count = std::min(block.rows, sums.rows - i0);
        for (std::ptrdiff_t l0 = 0; l0 < sums.depth; l0 += block.steps / products) {
            const Depth depth{l0, std::min(block.steps / products, sums.depth - l0), products};
            if (depth.steps(i0 + sums.p_region.lowest, i0 + i_count + sums.p_region.highest).empty()) continue;
            p_strips.pack(p, sums.p_region, i0, i_count, depth);
            for (std::ptrdiff_t j0 = 0; j0 < sums.columns; j0 += block.columns) {
                const std::ptrdiff_t j_count = std::min(block.columns, sums.columns - j0);
                if (sums.c_region.first(i0, sums.columns) >= j0 + j_count ||
                    sums.c_region.end(i0 + i_count - 1, sums.columns) <= j0)
                    continue;
                q_strips.pack(q_columns, whole_matrix, j0, j_count, depth);
                for (std::ptrdiff_t j = 0; j < j_count; j += Tile::columns)
                    for (std::ptrdiff_t i = 0; i < i_count; i += Tile::rows)
                        update(i0 + i, i / Tile::rows, j0 + j, j / Tile::columns);
            }
        }
    }
}

// ---- Small matrices, which aren't worth packing ----

template <class T, Update update, int width, class QAt>
void update_elements(const ProductSums<T>& sums, std::ptrdiff_t i, std::ptrdiff_t j, QAt q_at)
{
    const Factor<T>& p = sums.p;
    T sum[width];
    for (int v = 0; v < width; ++v) sum[v] = sums.c(i, j + v);
    const std::ptrdiff_t end = sums.p_region.end(i, sums.depth);
    for (std::ptrdiff_t l = sums.p_region.first(i, sums.depth); l < end; ++l) {
        const T element = p.at(i, l);
        if (p.skips_zeros && element == T{}) continue;
        const T factor = p.prepared(element);
        for (int v = 0; v < width; ++v) {
            if constexpr (update == Update::subtract) sum[v] -= factor * q_at(l, j + v);
            else sum[v] += factor * q_at(l, j + v);
        }
    }
    for (int v = 0; v < width; ++v) sums.c(i, j + v) = sum[v];
}

template <class T, Update update, class QAt>
void accumulate_directly(const ProductSums<T>& sums, QAt q_at)
{
    for (std::ptrdiff_t i = 0; i < sums.rows; ++i) {
        const std::ptrdiff_t end = sums.c_region.end(i, sums.columns);
        std::ptrdiff_t j = sums.c_region.first(i, sums.columns);
        for (; j + 8 <= end; j += 8) update_elements<T, update, 8>(sums, i, j, q_at);
        if (j + 4 <= end) update_elements<T, update, 4>(sums, i, j, q_at), j += 4;
        for (; j < end; ++j) update_elements<T, update, 1>(sums, i, j, q_at);
    }
}

template <class T, Update update>
void accumulate_directly(const ProductSums<T>& sums)
{
    const Factor<T>& q = sums.q;
    if (q.at.across == 1 && !q.conjugated && q.scaling == q.unscaled)
        accumulate_directly<T, update>(sums, [at = q.at](auto l, auto j) { return at.first[l * at.down + j]; });
    else accumulate_directly<T, update>(sums, [&q](auto l, auto j) { return q.prepared(q.at(l, j)); });
}

// ---- The choice of the vector unit ----

template <class T, Update update>
void dispatch(const ProductSums<T>& sums, const Factor<T>* p, const Factor<T>* q, int products)
{
    if (sums.rows <= 0 || sums.columns <= 0 || sums.depth <= 0) return;
    if (products == 1 && !sums.q.skips_zeros && sums.rows * sums.columns * sums.depth <= small_product)
        return accumulate_directly<T, update>(sums);
    const int width = vector_width();
    // The widest tiles would be mostly empty in a narrow matrix.
    if (width == 8 && sums.columns >= 48)
        return accumulate<T, widest::Tile<T>, widest::update_tile<T, update>>(sums, p, q, products);
    if (width >= 4) return accumulate<T, wide::Tile<T>, wide::update_tile<T, update>>(sums, p, q, products);
    accumulate<T, narrow::Tile<T>, narrow::update_tile<T, update>>(sums, p, q, products);
}

// The same sums for the transpose of c, where that has the contiguous rows.
template <class T>
ProductSums<T> along_rows(const ProductSums<T>& sums)
{
    const bool p_is_whole =
        sums.p_region.end(0, sums.depth) == sums.depth && sums.p_region.first(sums.rows - 1, sums.depth) == 0;
    if (sums.c.across == 1 || sums.c.down != 1 || !p_is_whole) return sums;
    ProductSums<T> result{sums.c.transposed(),       sums.columns, sums.rows, sums.depth, sums.q, sums.p,
                          sums.c_region.transposed()};
    result.p.at = sums.q.at.transposed();
    result.q.at = sums.p.at.transposed();
    return result;
}

}  // namespace

template <class T>
void add_products(const ProductSums<T>& given)
{
    const ProductSums<T> sums = along_rows(given);
    dispatch<T, Update::add>(sums, &sums.p, &sums.q, 1);
}

template <class T>
void subtract_products(const ProductSums<T>& given)
{
    const ProductSums<T> sums = along_rows(given);
    dispatch<T, Update::subtract>(sums, &sums.p, &sums.q, 1);
}

template <class T>
void add_two_products(const ProductSums<T>& sums, const Factor<T>& p2, const Factor<T>& q2)
{
    const Factor<T> p[] = {sums.p, p2}, q[] = {sums.q, q2};
    dispatch<T, parts<T> == 1 ? Update::add : Update::add_pair>(sums, p, q, 2);
}

template void add_products(const ProductSums<double>&);
template void add_products(const ProductSums<Complex>&);
template void subtract_products(const ProductSums<double>&);
template void subtract_products(const ProductSums<Complex>&);
template void add_two_products(const ProductSums<double>&, const Factor<double>&, const Factor<double>&);
template void add_two_products(const ProductSums<Complex>&, const Factor<Complex>&, const Factor<Complex>&);

}  // namespace xel
