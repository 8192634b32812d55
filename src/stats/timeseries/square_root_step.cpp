/*
 * Reduces the array of a filter step to a lower triangle by reflections on its columns, and solves
 * with such triangles. put and add_product fill blocks of the array. annihilate then clears one
 * line and carries its reflection on to the lines below, so reduce must go from the top down.
 * Apart from the array, triangle_condition gets the columns of an inverse from solve_lower.
 */
#include "stats/timeseries/square_root_step.hpp"

#include <cmath>

#include "frame/finite.hpp"
#include "linalg/kernels/reflections.hpp"

namespace xel::stats {
namespace {

// Reflects the elements from (line, first) on, count of them, onto the one in the pivot's column, and the lines below
// alike.
void annihilate(const StepArray& array, std::ptrdiff_t line, std::ptrdiff_t first, std::ptrdiff_t count,
                double tolerance)
{
    const MatrixView<double>& w = array.at;
    const Strided<double> z = row(w, line, first);
    const double zeta = make_scaled_reflection(count, w(line, line), z, tolerance);
    for (std::ptrdiff_t i = line + 1; i < array.lines; ++i)
        reflect_scaled(count, zeta, z, w(i, line), row(w, i, first));
}

}  // namespace

void put(const BandMatrix& a, const MatrixView<double>& place)
{
    for (std::ptrdiff_t i = 0; i < a.rows; ++i)
        for (std::ptrdiff_t j = a.begin(i); j < a.end(i); ++j) place(i, j) = a.row(i)[j];
}

void add_product(const BandMatrix& a, const BandMatrix& b, const MatrixView<double>& place)
{
    // Elements outside either band are never read. place mustn't overlap A or B, which are still
    // read while the sums grow.
    for (std::ptrdiff_t i = 0; i < a.rows; ++i)
        for (std::ptrdiff_t k = a.begin(i); k < a.end(i); ++k) {
            const double factor = a.row(i)[k];
            const double* const row = b.row(k);
            double* const sums = &place(i, 0);
            for (std::ptrdiff_t j = b.begin(k); j < b.end(k); ++j) sums[j * place.across] += factor * row[j];
        }
}

void StepArray::reduce(double tolerance) const
{
    // Without the Hessenberg form the extra columns are passed over here, so they must be zero in
    // these lines.
    for (std::ptrdiff_t i = 0; i < lead; ++i) {
        if (hessenberg)
            annihilate(*this, i, std::ptrdiff_t{lead} + extra, std::min<std::ptrdiff_t>(i + 1, order), tolerance);
        else annihilate(*this, i, lead, order, tolerance);
    }
    for (std::ptrdiff_t i = 0; i < order; ++i) {
        // With lead 2, order 4 and extra 1, rest is 4, 3, 2, 1, which the Hessenberg form cuts to
        // 3, 3, 2, 1.
        const std::ptrdiff_t rest = std::ptrdiff_t{order} + extra - 1 - i, filled = std::ptrdiff_t{lead} + extra;
        annihilate(*this, lead + i, lead + i + 1, hessenberg ? std::min(rest, filled) : rest, tolerance);
    }
}

double triangle_condition(std::ptrdiff_t n, const MatrixView<const double>& t, double column[])
{
    double norm = 0.0, inverse_norm = 0.0;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        double sum = 0.0, inverse_sum = 0.0;
        // Column j of the inverse is zero above j, so the trailing triangle is enough.
        std::fill(column + j, column + n, 0.0);
        column[j] = 1.0;
        solve_lower(n - j, t.from(j, j), column + j);
        for (std::ptrdiff_t i = j; i < n; ++i) {
            sum += std::fabs(t(i, j));
            inverse_sum += std::fabs(column[i]);
        }
        norm = larger(norm, sum);
        inverse_norm = larger(inverse_norm, inverse_sum);
    }
    // Two divisions, as the product of the norms might overflow.
    return 1.0 / inverse_norm / norm;
}

void solve_lower(std::ptrdiff_t n, const MatrixView<const double>& t, Strided<double> x)
{
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        double rest = x[i];
        for (std::ptrdiff_t j = 0; j < i; ++j) rest -= t(i, j) * x[j];
        x[i] = rest / t(i, i);
    }
}

}  // namespace xel::stats
