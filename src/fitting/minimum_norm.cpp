// Solutions of least norm, from B c = g with more unknowns than equations: c = B' (B B')^-1 g. The triangle R with
// R R' = B B' takes the place of the product, which would lose half of the digits.
#include "fitting/minimum_norm.hpp"

#include <algorithm>

namespace xel::fitting {
namespace {

// Leaves only rows with a diagonal element above threshold: what else stands in the others goes into those below.
// place[i] is what row i is called among the kept ones, or -1. Returns their number.
std::ptrdiff_t drop_small_rows(const BandFactor& factor, double threshold, Integer* place)
{
    std::ptrdiff_t rank = 0;
    for (std::ptrdiff_t i = 0; i < factor.n; ++i) {
        double* const r = factor.r + i * factor.width;
        const bool kept = !(r[0] <= threshold);
        place[i] = kept ? static_cast<Integer>(rank++) : -1;
        if (kept) continue;
        const std::ptrdiff_t reach = std::min(factor.width, factor.n - i);
        std::copy_n(r + 1, reach - 1, factor.row + i + 1);
        std::fill_n(r, reach, 0.0);
        double right = factor.z[i];
        factor.add_row(i + 1, i + reach, &right);
    }
    return rank;
}

// Turns R into the triangle of R R' + column column'.
void absorb_column(const BandFactor& r, double* column)
{
    for (std::ptrdiff_t k = r.n - 1; k >= 0; --k) {
        if (column[k] == 0.0) continue;
        const auto element = [&](std::ptrdiff_t i) -> double& { return r.r[i * r.width + k - i]; };
        const BandFactor::Rotation rotation(element(k), column[k]);
        column[k] = 0.0;
        element(k) = rotation.length;
        for (std::ptrdiff_t i = k - 1; i >= std::max<std::ptrdiff_t>(0, k - r.width + 1); --i)
            rotation.apply(element(i), column[i]);
    }
}

void solve_transposed(const BandFactor& r)
{
    for (std::ptrdiff_t k = 0; k < r.n; ++k) {
        const double* const row = r.r + k * r.width;
        r.z[k] /= row[0];
        for (std::ptrdiff_t l = 1; l < std::min(r.width, r.n - k); ++l) r.z[k + l] -= row[l] * r.z[k];
    }
}

}  // namespace

std::ptrdiff_t solve_minimum_norm(const BandFactor& factor, double threshold, BandFactor reduced, Integer* place,
                                  double* c)
{
    const std::ptrdiff_t n = factor.n, width = factor.width, rank = drop_small_rows(factor, threshold, place);
    reduced.n = rank;
    reduced.width = width;
    reduced.sides = 1;
    reduced.clear();
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        if (place[i] < 0) continue;
        double* const row = reduced.r + place[i] * width;
        reduced.z[place[i]] = factor.z[i];
        for (std::ptrdiff_t j = i; j < std::min(i + width, n); ++j)
            if (place[j] >= 0) row[place[j] - place[i]] = factor.r[i * width + j - i];
    }
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        if (place[j] >= 0) continue;
        for (std::ptrdiff_t i = std::max<std::ptrdiff_t>(0, j - width + 1); i < j; ++i)
            if (place[i] >= 0) reduced.row[place[i]] = factor.r[i * width + j - i];
        absorb_column(reduced, reduced.row);
    }
    reduced.solve();
    solve_transposed(reduced);

    std::fill_n(c, n, 0.0);
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        if (place[i] < 0) continue;
        for (std::ptrdiff_t j = i; j < std::min(i + width, n); ++j)
            c[j] += factor.r[i * width + j - i] * reduced.z[place[i]];
    }
    return rank;
}

}  // namespace xel::fitting
