// g02gbs, g02gbt: covariances and leverages from the factorisation that a generalised linear model leaves.
#include <algorithm>
#include <cmath>

#include "frame/workspace.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/design.hpp"
#include "xel/internal/g02.h"

using namespace xel::stats;

namespace {

// Finds covariances and leverages from the factorisation a fit has left in q, without fitting
// again. The entries wrap q as a DesignFactor through left_factor, by rows or, for those ending in
// _f, by columns, and leave the work to two shared functions. There is no error argument, so a
// failure shows as NaNs in the results.
DesignFactor left_factor(Integer ip, Integer rank, bool svd, const xel::MatrixView<const double>& q)
{
    // The rank counts only with svd: ip = 4 and rank = 3 give 3 with it and 4 without.
    return {ip, svd ? rank : ip, svd, q};
}

// Covariances for errors of variance 1; NaNs without memory, as for the leverages.
void store_covariances(const DesignFactor& factor, double cov[])
{
    // find_covariances needs room for standard errors, too; they are dropped on return.
    const xel::Workspace<double> se(factor.parameters);
    // cov holds one packed triangle, 3 * 4 / 2 = 6 elements for ip = 3. The product is formed in
    // ptrdiff_t to keep a large ip from overflowing.
    if (!se) return std::fill_n(cov, std::ptrdiff_t{factor.parameters} * (factor.parameters + 1) / 2, NAN), void();
    factor.find_covariances(1.0, 1.0, cov, se);
}

void store_leverages(const DesignFactor& factor, const Design& design, const double dmu[], double h[])
{
    // All n elements are overwritten on failure, so no half-finished leverages remain.
    if (!factor.find_leverages(design, dmu, h)) std::fill_n(h, design.data.n, NAN);
}

}  // namespace

void g02gbs(Integer ip, Integer rank, Boolean svd, const double q[], Integer tdq, double cov[], double[])
{
    store_covariances(left_factor(ip, rank, svd, {q, tdq}), cov);
}
void g02gbs_f(Integer ip, Integer rank, Boolean svd, const double q[], Integer ldq, double cov[], double[])
{
    store_covariances(left_factor(ip, rank, svd, {q, 1, ldq}), cov);
}

void g02gbt(Xel_IncludeMean mean, Integer n, Integer m, const double x[], Integer tdx, const Integer sx[], Integer ip,
            const double q[], Integer tdq, Boolean svd, Integer rank, const double dmu[], double h[], double[])
{
    // The null pointer leaves the design without weights; what belongs to each observation comes
    // in through dmu.
    store_leverages(left_factor(ip, rank, svd, {q, tdq}), {{n, m, {x, tdx}, nullptr, sx}, mean == Xel_MeanInclude}, dmu,
                    h);
}
void g02gbt_f(const char* mean, Integer n, Integer m, const double x[], Integer ldx, const Integer isx[], Integer ip,
              const double q[], Integer ldq, Boolean svd, Integer rank, const double dmu[], double h[], double[])
{
    store_leverages(left_factor(ip, rank, svd, {q, 1, ldq}), {{n, m, {x, 1, ldx}, nullptr, isx}, is_letter(mean, "m")},
                    dmu, h);
}
