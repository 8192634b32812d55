/*
 * Copies and scales a block between two strided arrays. The entry point first transposes or
 * mirrors both grids alike, so every element keeps its partner, and then chooses a loop by the
 * strides that result. Contiguous rows are copied by vectors, backward rows by reversed vectors,
 * and transposed data in squares of four; other layouts go element by element.
 */
#include "fourier/grid.hpp"

#include <utility>

#include "fourier/vector_units.hpp"

namespace xel::fourier {
namespace {

using FourIndices = long long __attribute__((vector_size(32)));

// A single element has no order to turn; this overload lets sweep use width one in the reversed
// copy.
XEL_INLINE void reverse(double&) {}
XEL_INLINE void reverse(Vector<2>& v)
{
    using Order = long long __attribute__((vector_size(16)));
    v = __builtin_shuffle(v, Order{1, 0});
}
XEL_INLINE void reverse(Vector<4>& v) { v = __builtin_shuffle(v, FourIndices{3, 2, 1, 0}); }
XEL_INLINE void reverse(Vector<8>& v)
{
    using Order = long long __attribute__((vector_size(64)));
    v = __builtin_shuffle(v, Order{7, 6, 5, 4, 3, 2, 1, 0});
}

// Four columns of four neighbours each become four rows of neighbours.
XEL_INLINE void copy_square(Grid<const double> from, Grid<double> to, double scale)
{
    using Four = Vector<4>;
    Four a, b, c, d;
    // Each load takes four elements down one source column, so from.down must be 1; the stores
    // likewise need to.across to be 1.
    load(from(0, 0), a);
    load(from(0, 1), b);
    load(from(0, 2), c);
    load(from(0, 3), d);
    // Writing a0 to a3 for column a, ab_even is a0, b0, a2, b2 and ab_odd is a1, b1, a3, b3.
    const Four ab_even = __builtin_shuffle(a, b, FourIndices{0, 4, 2, 6}),
               ab_odd = __builtin_shuffle(a, b, FourIndices{1, 5, 3, 7});
    const Four cd_even = __builtin_shuffle(c, d, FourIndices{0, 4, 2, 6}),
               cd_odd = __builtin_shuffle(c, d, FourIndices{1, 5, 3, 7});
    // low joins the first halves and high the second: low on the even pair gives a0, b0, c0, d0,
    // which is row 0, and high gives row 2.
    const FourIndices low{0, 1, 4, 5}, high{2, 3, 6, 7};
    store(to(0, 0), Four(scale * __builtin_shuffle(ab_even, cd_even, low)));
    store(to(1, 0), Four(scale * __builtin_shuffle(ab_odd, cd_odd, low)));
    store(to(2, 0), Four(scale * __builtin_shuffle(ab_even, cd_even, high)));
    store(to(3, 0), Four(scale * __builtin_shuffle(ab_odd, cd_odd, high)));
}

// Needs across to be 1 in both grids; down may be anything.
template <int Width>
XEL_INLINE void copy_rows(std::ptrdiff_t rows, std::ptrdiff_t columns, Grid<const double> from, Grid<double> to,
                          double scale)
{
    for (std::ptrdiff_t i = 0; i < rows; ++i) {
        sweep<Width>(columns, [&]<class V>(std::ptrdiff_t j, Of<V>) XEL_INLINE_LAMBDA {
            V value;
            load(from(i, j), value);
            store(to(i, j), V(scale * value));
        });
    }
}

// Copies rows of the source that run backwards.
template <int Width>
XEL_INLINE void copy_rows_reversed(std::ptrdiff_t rows, std::ptrdiff_t columns, Grid<const double> from,
                                   Grid<double> to, double scale)
{
    for (std::ptrdiff_t i = 0; i < rows; ++i) {
        sweep<Width>(columns, [&]<class V>(std::ptrdiff_t j, Of<V>) XEL_INLINE_LAMBDA {
            constexpr std::ptrdiff_t length = sizeof(V) / sizeof(double);
            V value;
            // The source runs backwards, so the last element of the group has the lowest address.
            // For four elements at j = 0, the load at column 3 yields 3, 2, 1, 0, and reverse
            // restores 0, 1, 2, 3.
            load(from(i, j + length - 1), value);
            reverse(value);
            store(to(i, j), V(scale * value));
        });
    }
}

// Makes no demand on the strides, so it also serves for the edges that the squares leave over.
XEL_INLINE void copy_one_by_one(std::ptrdiff_t rows, std::ptrdiff_t columns, Grid<const double> from, Grid<double> to,
                                double scale)
{
    for (std::ptrdiff_t i = 0; i < rows; ++i)
        for (std::ptrdiff_t j = 0; j < columns; ++j) *to(i, j) = scale * *from(i, j);
}

XEL_INLINE void copy_transposed(std::ptrdiff_t rows, std::ptrdiff_t columns, Grid<const double> from, Grid<double> to,
                                double scale)
{
    // For 10 rows and 7 columns the squares cover 8 by 4.
    const std::ptrdiff_t full_rows = rows / 4 * 4, full_columns = columns / 4 * 4;
    for (std::ptrdiff_t i = 0; i < full_rows; i += 4) {
        for (std::ptrdiff_t j = 0; j < full_columns; j += 4)
            copy_square({from(i, j), from.down, from.across}, {to(i, j), to.down, to.across}, scale);
    }
    // The columns to the right of the squares, in the full rows only: 8 by 3 in that example.
    copy_one_by_one(full_rows, columns - full_columns, {from(0, full_columns), from.down, from.across},
                    {to(0, full_columns), to.down, to.across}, scale);
    // The rows below, over all columns, 2 by 7 here, so that no element is copied twice.
    copy_one_by_one(rows - full_rows, columns, {from(full_rows, 0), from.down, from.across},
                    {to(full_rows, 0), to.down, to.across}, scale);
}

}  // namespace

void copy(std::ptrdiff_t rows, std::ptrdiff_t columns, const Grid<const double>& source, const Grid<double>& target,
          double scale)
{
    // Let the target run forwards along its rows where it can, and the source at least not backwards down its columns.
    const bool turned = target.down == 1 || target.down == -1;
    // The counts must be exchanged along with both grids, or the loops would run past the ends.
    if (turned) std::swap(rows, columns);
    Grid<const double> from = turned ? source.transposed() : source;
    Grid<double> to = turned ? target.transposed() : target;
    if (to.across == -1) {
        // Both grids start from their last column and step the other way, so the pairs stay the
        // same. A source that also ran backwards now runs forwards; one that ran forwards becomes
        // the reversed case.
        from = {from(0, columns - 1), from.down, -from.across};
        to = {to(0, columns - 1), to.down, -to.across};
    }
    if (from.down == -1) {
        // The same for rows: a down stride of 1 lets the transposed copy load neighbours.
        from = {from(rows - 1, 0), -from.down, from.across};
        to = {to(rows - 1, 0), -to.down, to.across};
    }
    on_widest_unit([=]<int Width>() XEL_INLINE_LAMBDA {
        // The order matters where several tests hold: contiguous rows are preferred to squares.
        if (from.across == 1 && to.across == 1) copy_rows<Width>(rows, columns, from, to, scale);
        else if (from.across == -1 && to.across == 1) copy_rows_reversed<Width>(rows, columns, from, to, scale);
        else if (from.down == 1 && to.across == 1) copy_transposed(rows, columns, from, to, scale);
        else copy_one_by_one(rows, columns, from, to, scale);
    });
}

}  // namespace xel::fourier
