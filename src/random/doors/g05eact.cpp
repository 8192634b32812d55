// g05eac: the reference vector of a multivariate normal distribution.
#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "random/reference_vector.hpp"
#include "xel/g05.h"

using namespace xel::random;

namespace {

// The upper triangle U with U'U = C + shift I, packed by rows. False if C is not positive semi-definite.
bool factorise(const double c[], std::ptrdiff_t tdc, Integer n, double shift, double u[])
{
    double* row = u;
    for (Integer i = 0; i < n; row += n - i, ++i) {
        const Integer length = n - i;
        // Row i of the part of U'U that the rows above make.
        std::fill_n(row, length, 0.0);
        const double* above = u + i;
        for (Integer k = 0; k < i; above += n - k - 1, ++k) {
            const double factor = above[0];
            for (Integer j = 0; j < length; ++j) row[j] += factor * above[j];
        }

        const double* const c_row = c + i * tdc + i;
        for (Integer j = 0; j < length; ++j) row[j] = c_row[j] - row[j];
        if (!(row[0] + shift > 0.0)) return false;
        row[0] = std::sqrt(row[0] + shift);
        for (Integer j = 1; j < length; ++j) row[j] /= row[0];
    }
    return true;
}

}  // namespace

void g05eac(const double a[], Integer n, const double c[], Integer tdc, double eps, double** r, XelError* fail)
{
    const xel::Report report("g05eac", fail);
    *r = nullptr;
    if (!report.at_least("n", n, 1) || !report.spans("tdc", tdc, "n", n)) return;
    if (eps < 0.0) return report.error<XE_REAL_ARG_LT>("eps", "0.0", "eps", eps);
    if (!(eps <= 1.0 / (10.0 * n))) return report.error<XE_2_REAL_ARG_GT>("eps", eps, "0.1/n", 0.1 / n, "eps", "0.1/n");

    // The reference vector holds n, the mean, then the factor.
    xel::Workspace<double> vector = reference_vector((n + std::int64_t{1}) * (n + std::int64_t{2}) / 2);
    if (!vector) return report.out_of_memory();
    *r = vector.release();
    double* const mean = *r + 1;
    (*r)[0] = n + 0.5;
    std::copy_n(a, n, mean);

    // Enough on the diagonal for a singular matrix to stay positive through the rounding errors.
    double largest = 0.0;
    for (std::ptrdiff_t i = 0; i < n; ++i) largest = std::max(largest, c[i * tdc + i]);
    const double shift = largest * (n * std::max(eps, xel::precision) + (n + 3.0) * xel::precision / 2.0);

    if (!factorise(c, tdc, n, shift, mean + n)) return report.error<XE_NOT_POS_SEM_DEF>("C");
    report.success();
}
