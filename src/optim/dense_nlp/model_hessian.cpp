#include "optim/dense_nlp/model_hessian.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::optim {
namespace {

double condition_limit(std::ptrdiff_t n) { return std::sqrt(std::max(1e6, 0.01 / (precision * n))); }

// Leaves row k the column with the largest part below the rows before it.
void choose_column(WorkingSet& set, const HessianFactor& r, Integer k)
{
    Integer longest = k;
    double length = 0.0;
    for (Integer j = k; j < set.nz(); ++j) {
        const double candidate = norm(j - k + 1, column(r.r, k, j));
        if (candidate <= length) continue;
        length = candidate;
        longest = j;
    }
    set.exchange_null_columns(k, longest);
}

}  // namespace

FactorSize measure(const HessianFactor& r)
{
    const std::ptrdiff_t n = r.rows;
    const Extremes sizes = extremes(n, r.diagonal());
    double squares = 0.0;
    for (std::ptrdiff_t i = 0; i < n; ++i) squares += dot(n - i, &r.r(i, i), &r.r(i, i));
    return {std::sqrt(squares), sizes.largest,         sizes.smallest, bounded_quotient(sizes.largest, sizes.smallest),
            condition_limit(n), static_cast<double>(n)};
}

bool FactorSize::is_ill_conditioned() const
{
    return !(largest > 0.0 && largest <= limit * smallest && length <= 100.0 * std::sqrt(order) * largest);
}

void restart(HessianFactor& r, WorkingSet& set)
{
    const Integer n = set.n, nz = set.nz();
    for (Integer k = 0; k + 1 < nz; ++k) choose_column(set, r, k);
    const Integer rank = count_significant(nz, r.diagonal(), 1.0 / condition_limit(n));
    const double first = rank > 0 ? std::fabs(r.r(0, 0)) : 0.0;
    const double beyond = rank > 0 ? 0.5 * std::sqrt(first) * std::sqrt(std::fabs(r.r(rank - 1, rank - 1))) : 1.0;
    for (std::ptrdiff_t j = rank; j < n; ++j) {
        fill(j, 0.0, column(r.r, 0, j));
        r.r(j, j) = rank == 0 ? 1.0 : j < nz ? first / condition_limit(n) : beyond;
    }
}

double condition(const HessianFactor& r, std::ptrdiff_t order)
{
    if (order == 0) return 1.0;
    const Extremes sizes = extremes(order, r.diagonal());
    const double ratio = bounded_quotient(sizes.largest, sizes.smallest);
    return ratio < std::sqrt(out_of_range) ? ratio * ratio : out_of_range;
}

}  // namespace xel::optim
