/*
 * Brings A and B to Hessenberg form with one reflection for each row but the last. Each reflection
 * is made from a column of B or A, applied to the rows of A, B and U, and applied to the columns
 * of A too, so that A stays similar to what it was. Small blocks are reflected column by column,
 * larger ones in groups of columns and tiles of rows.
 */
#include "stats/timeseries/hessenberg_system.hpp"

#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/reflections.hpp"

namespace xel::stats {
namespace {

// Does what reflect_scaled does with each column (delta, y). Neighbours in memory come together, so that all of a cache
// line is used at once: where the distance of two rows is a power of 2, each line drives others out.
template <int size, int length, class Across>
void reflect_tile_by_tile(std::ptrdiff_t n, double zeta, Strided<const double> z, const MatrixView<double>& columns,
                          Across across)
{
    // Full tiles pass their length as a constant, so the loops inside have a fixed size. With
    // length 16 and n = 37 the tiles have 16, 16 and 5 rows.
    const auto for_each_tile = [&](const auto& take) {
        std::ptrdiff_t i = 0;
        for (; i + length <= n; i += length) take(i, std::integral_constant<std::ptrdiff_t, length>{});
        if (i < n) take(i, n - i);
    };
    double w[size] = {}, part[length];
    double* const y = &columns(1, 0);
    const std::ptrdiff_t down = columns.down;
    for_each_tile([&](std::ptrdiff_t start, auto rows) {
        for (std::ptrdiff_t i = 0; i < rows; ++i) part[i] = z[start + i];
        for (std::ptrdiff_t j = 0; j < size; ++j)
            for (std::ptrdiff_t i = 0; i < rows; ++i) w[j] += part[i] * y[(start + i) * down + j * across];
    });
    // The sums must be complete over all tiles before delta or y changes. With zeta = 1, z = (1)
    // and the column (3, 4), w is 7 and the column becomes (-4, -3), as long as before. zeta must
    // not be 0, as it divides.
    for (std::ptrdiff_t j = 0; j < size; ++j) {
        double& delta = columns.first[j * across];
        w[j] += zeta * delta;
        delta -= w[j];
        w[j] = -w[j] / zeta;
    }
    for_each_tile([&](std::ptrdiff_t start, auto rows) {
        for (std::ptrdiff_t i = 0; i < rows; ++i) part[i] = z[start + i];
        for (std::ptrdiff_t j = 0; j < size; ++j)
            for (std::ptrdiff_t i = 0; i < rows; ++i) y[(start + i) * down + j * across] += w[j] * part[i];
    });
}

void reflect_many_columns(std::ptrdiff_t n, double zeta, Strided<const double> z, std::ptrdiff_t count,
                          const MatrixView<double>& columns)
{
    with_wide_vectors(true, [&] {
        if (columns.across == 1)
            in_groups<64, 8>(count, true, true, [&](auto size, std::ptrdiff_t first) {
                reflect_tile_by_tile<size, 1>(n, zeta, z, columns.from(0, first), UnitStep{});
            });
        else
            in_groups<16, 4>(count, true, true, [&](auto size, std::ptrdiff_t first) {
                reflect_tile_by_tile<size, 16>(n, zeta, z, columns.from(0, first), columns.across);
            });
    });
}

inline void reflect_columns(std::ptrdiff_t n, double zeta, Strided<const double> z, std::ptrdiff_t count,
                            const MatrixView<double>& columns)
{
    constexpr std::ptrdiff_t few = 16;
    if (std::min(n, count) < few)
        for (std::ptrdiff_t j = 0; j < count; ++j) reflect_scaled(n, zeta, z, columns(0, j), column(columns, 1, j));
    else if (columns.across != -1) reflect_many_columns(n, zeta, z, count, columns);
    else reflect_many_columns(n, zeta, z, count, {&columns(0, count - 1), columns.down, 1});
}

}  // namespace

void reduce_to_controller_form(Integer n, Integer m, const MatrixView<double>& a, const MatrixView<double>& b,
                               const MatrixView<double>& u)
{
    for (std::ptrdiff_t i = 0; i < n - 1; ++i) {
        // First B gives the columns that are to end at their pivot in row i, then A.
        const bool from_b = i < m;
        const MatrixView<double>& source = from_b ? b : a;
        // With n = 4 and m = 1, row 0 takes column 0 of B, then rows 1 and 2 take columns 0 and 1
        // of A.
        const std::ptrdiff_t place = from_b ? i : i - m, rest = n - 1 - i;
        const Strided<double> z = column(source, i + 1, place);
        const double zeta = make_scaled_reflection(rest, source(i, place), z, 0.0);
        if (zeta == 0.0) continue;

        const auto turn_rows = [&](const MatrixView<double>& matrix, std::ptrdiff_t first, std::ptrdiff_t columns) {
            reflect_columns(rest, zeta, z, columns - first, matrix.from(i, first));
        };
        // z lies inside the source matrix and still holds the reflection, so its own column is
        // left out here; columns further left are already 0 in these rows.
        turn_rows(a, from_b ? 0 : place + 1, n);
        // Turns columns i and later of A. As m is at least 1, place is less than i, and z isn't
        // touched.
        reflect_columns(rest, zeta, z, n, a.from(0, i).transposed());
        if (u.first != nullptr) turn_rows(u, 0, n);
        if (from_b) turn_rows(b, i + 1, m);
        // Only now is z no longer needed, and the zeros can take its place.
        for (std::ptrdiff_t r = 0; r < rest; ++r) z[r] = 0.0;
    }
}

}  // namespace xel::stats
