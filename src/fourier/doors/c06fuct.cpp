// c06fuc: the two-dimensional transform of a complex array.
#include <algorithm>

#include "fourier/grid.hpp"
#include "fourier/many_sequences.hpp"
#include "xel/c06.h"

using namespace xel::fourier;

// Transforms all rows in place, then the columns in groups of up to 16, each copied to a workspace
// and back.
void c06fuc(Integer m, Integer n, double x[], double y[], const double trigm[], const double trign[], XelError* fail)
{
    const xel::Report report("c06fuc", fail);
    if (!has_shape(report, m, n)) return;
    // Both checks run before the return, so a bad trigm does not keep trign from being checked.
    const bool m_table = has_table(report, "m", m, "trigm", trigm), n_table = has_table(report, "n", n, "trign", trign);
    if (!m_table || !n_table) return;

    constexpr std::ptrdiff_t columns_together = 16;  // two cache lines of each row
    Transform along_rows(Values::complex, n, m, trign), down_columns(Values::complex, m, columns_together, trigm);
    const xel::Workspace<double> columns(m, 2 * columns_together);
    if (!along_rows || !down_columns || !columns) return report.out_of_memory();

    along_rows.complex_to_complex(m, {x, y}, unitary_scale(n));
    // The first half of the workspace holds real parts, the second half imaginary parts.
    const Parts turned{columns, columns + m * columns_together};
    for (std::ptrdiff_t first = 0; first < n; first += columns_together) {
        // With n = 40 the groups have 16, 16 and 8 columns.
        const std::ptrdiff_t count = std::min<std::ptrdiff_t>(columns_together, n - first);
        // Element (i, j) goes to i + j * m, which makes each column contiguous, as the transform
        // expects its sequences.
        copy(m, count, {x + first, n, 1}, {turned.re, 1, m});
        copy(m, count, {y + first, n, 1}, {turned.im, 1, m});
        down_columns.complex_to_complex(count, turned, unitary_scale(m));
        copy(m, count, {turned.re, 1, m}, {x + first, n, 1});
        copy(m, count, {turned.im, 1, m}, {y + first, n, 1});
    }
    report.success();
}
