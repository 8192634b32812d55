#include "stats/regression/design.hpp"

#include <algorithm>
#include <cmath>

#include "frame/workspace.hpp"
#include "linalg/factor/triangular_systems.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/basic/units.hpp"
#include "stats/regression/packed_triangles.hpp"

namespace xel::stats {

// Calls use(element) for each variable of row i as it is seen from its origin. Nearly always that is 0.
template <class Use>
void Design::for_each_element(std::ptrdiff_t i, Use use) const
{
    const Strided<const double> x = row(data.x, i, 0);
    if (origins == nullptr) {
        for (std::ptrdiff_t j = 0; j < data.m; ++j)
            if (data.has_variable(j)) use(x[j]);
        return;
    }
    const double* origin = origins + constant;
    for (std::ptrdiff_t j = 0; j < data.m; ++j)
        if (data.has_variable(j)) use(x[j] - *origin++);
}

void Design::copy_row(std::ptrdiff_t i, double factor, Strided<double> to) const
{
    if (factor == 0.0) return fill(parameters(), 0.0, to);
    std::ptrdiff_t k = 0;
    if (constant) to[k++] = factor;
    for_each_element(i, [&](double element) { to[k++] = factor * element; });
}

double Design::row_product(std::ptrdiff_t i, const double b[]) const
{
    double sum = constant ? *b++ : 0.0;
    for_each_element(i, [&](double element) { sum += *b++ * element; });
    return sum;
}

bool Design::find_origins(double from[], double work[]) const
{
    // A variable counts as far from 0 sooner than for sums, since the estimates of variables that depend on each other,
    // such as a start and an end, may be large and cancel.
    constexpr double far = 0x1p-4;
    if (!constant) return false;
    const std::ptrdiff_t p = parameters();
    double *const least = from, *const largest = work;
    std::fill_n(least, p, HUGE_VAL);
    std::fill_n(largest, p, -HUGE_VAL);
    bool any = p > 1;
    // The first observations nearly always show that no variable is far from 0.
    for (std::ptrdiff_t i = 0; i < data.n && any; ++i) {
        if (!data.takes_part(i)) continue;
        any = false;
        for (std::ptrdiff_t j = 0, k = 1; j < data.m; ++j) {
            if (!data.has_variable(j)) continue;
            Extent extent{least[k], largest[k]};
            extent.add(data.x(i, j));
            least[k] = extent.least;
            largest[k] = extent.largest;
            any = any || extent.origin(far) != 0.0;
            ++k;
        }
    }
    from[0] = 0.0;
    for (std::ptrdiff_t k = 1; k < p && any; ++k) from[k] = Extent{least[k], largest[k]}.origin(far);
    return any;
}

void Design::leave_origins(const MatrixView<double>& r) const
{
    if (origins != nullptr) axpy(parameters() - 1, r(0, 0), {origins + 1, 1}, row(r, 0, 1));
}

void DesignFactor::solve(Strided<const double> c, double b[]) const
{
    if (!decomposed) {
        copy(parameters, c, b);
        return solve_columns<double>({at, UpperTriangle, NoTranspose, NotUnitTriangular}, parameters, 1, {b, 1});
    }
    std::fill_n(b, parameters, 0.0);
    for (Integer k = 0; k < rank; ++k) axpy(parameters, c[k], row(at, k, 0), b);
}

void DesignFactor::find_covariances(double variance, double unit, double cov[], double se[]) const
{
    double* const units = se;  // of the parameters, in which squares stay within range
    for (Integer i = 0; i < parameters; ++i) {
        double* const to = cov + std::ptrdiff_t{i} * (i + 1) / 2;
        const double size = unit_for_squares(norm(decomposed ? rank : i + 1, column(at, 0, i)));
        if (decomposed) {
            units[i] = size;
            std::fill_n(to, i + 1, 0.0);
            for (Integer k = 0; k < rank; ++k) axpy(i + 1, at(k, i) / size, row(at, k, 0), to);
            divide_each(i + 1, units, to);
        } else {
            units[i] = 1.0 / size;
            copy(i + 1, column(at, 0, i), to);
            scale(i + 1, units[i], to);
        }
    }
    if (!decomposed) invert_square_packed(parameters, cov);
    scale_covariances(parameters, variance, unit, cov, se);
}

bool DesignFactor::find_leverages(const Design& design, const double factors[], double h[]) const
{
    // So many rows of X are read at a time, as columns, so that the loops run over the observations.
    constexpr Integer together = 64;
    double *columns, *products;
    const WorkArrays memory(array(columns, parameters, together), array(products, decomposed ? rank : 0, together));
    if (!memory) return false;
    const MatrixView<double> x{columns, together}, turned{products, together};
    const MatrixView<double>& result = decomposed ? turned : x;
    for (Integer first = 0; first < design.data.n; first += together) {
        const Integer count = std::min(together, design.data.n - first);
        for (Integer i = 0; i < count; ++i) design.copy_row(first + i, factors[first + i], column(x, 0, i));
        if (decomposed)
            general_matrix_product<double>(NoTranspose, NoTranspose, rank, count, parameters, 1.0, at, x, 0.0, turned);
        else
            triangular_matrix_solve<double>(LeftSide, {at, UpperTriangle, Transpose, NotUnitTriangular}, parameters,
                                            count, 1.0, x);
        std::fill_n(h + first, count, 0.0);
        for (Integer k = 0; k < rank; ++k)
            for (Integer i = 0; i < count; ++i) h[first + i] += result(k, i) * result(k, i);
    }
    return true;
}

void scale_covariances(Integer parameters, double variance, double unit, double cov[], double se[])
{
    // From the last row on, so that the units are there as long as they are needed.
    for (std::ptrdiff_t i = parameters - 1; i >= 0; --i) {
        double* const row = cov + i * (i + 1) / 2;
        const double own = row[i] * variance, own_unit = se[i] * unit;
        for (std::ptrdiff_t j = 0; j <= i; ++j) row[j] = row[j] * variance * own_unit * (se[j] * unit);
        se[i] = own <= 0.0 ? 0.0 : std::sqrt(own) * own_unit;
    }
}

}  // namespace xel::stats
