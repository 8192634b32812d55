#include "stats/timeseries/hessenberg_system.hpp"

#include "linalg/kernels/reflections.hpp"

namespace xel::stats {

void reduce_to_controller_form(Integer n, Integer m, const MatrixView<double>& a, const MatrixView<double>& b,
                               const MatrixView<double>& u)
{
    for (std::ptrdiff_t i = 0; i < n - 1; ++i) {
        // First B gives the columns that are to end at their pivot in row i, then A.
        const bool from_b = i < m;
        const MatrixView<double>& source = from_b ? b : a;
        const std::ptrdiff_t place = from_b ? i : i - m, rest = n - 1 - i;
        const Strided<double> z = column(source, i + 1, place);
        const double zeta = make_scaled_reflection(rest, source(i, place), z, 0.0);
        if (zeta == 0.0) continue;

        const auto turn_rows = [&](const MatrixView<double>& matrix, std::ptrdiff_t first, std::ptrdiff_t columns) {
            for (std::ptrdiff_t j = first; j < columns; ++j)
                reflect_scaled(rest, zeta, z, matrix(i, j), column(matrix, i + 1, j));
        };
        turn_rows(a, from_b ? 0 : place + 1, n);
        for (std::ptrdiff_t r = 0; r < n; ++r) reflect_scaled(rest, zeta, z, a(r, i), row(a, r, i + 1));
        if (u.first != nullptr) turn_rows(u, 0, n);
        if (from_b) turn_rows(b, i + 1, m);
        for (std::ptrdiff_t r = 0; r < rest; ++r) z[r] = 0.0;
    }
}

}  // namespace xel::stats
