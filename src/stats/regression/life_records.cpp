/*
 * Carries out a proportional hazards regression on the caller's records. Those that take part are
 * listed in order, sorted by stratum and period, and copied with centred covariates into arrays
 * that follow that list. fit_hazards works on these copies, and its results give the standard
 * errors, the survival and the residuals. The list is also the way back, as it tells which of the
 * caller's observations each residual belongs to.
 */
#include "stats/regression/life_records.hpp"

#include <algorithm>
#include <cmath>

#include "frame/number_sort.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/units.hpp"

namespace xel::stats {
namespace {

// Sorts the lives by time, then by strata; period as SurvivalData has it, for each observation of the caller's.
Integer order_lives(const LifeRecords& lives, Integer order[], Integer count, Integer period[], double failure_times[],
                    Integer room)
{
    // True where i has the smaller time, so the sort is ascending.
    const auto later = [&](Integer i, Integer j) { return lives.t[i] < lives.t[j]; };
    sort_numbers(order, order + count, later);
    const double blur = blur_of(lives.n, lives.t, blur_of_waits);
    Integer found = 0;
    for (Integer p = 0; p < count;) {
        // The limit is set by the first time of a group and doesn't move with later members, so a
        // chain of close times can't grow into one long tie.
        const double last = lives.t[order[p]] + blur;
        Integer end = p;
        bool fails = false;
        for (; end < count && lives.t[order[end]] <= last; ++end) {
            if (lives.censored[order[end]] != 0) continue;
            // Failure times beyond room are counted but not stored, so the caller can learn how
            // many there are.
            if (!fails && found < room) failure_times[found] = lives.t[order[end]];
            fails = true;
        }
        found += fails;
        // Each life gets the number of failure times up to its own, ties included. Failures at 5
        // and 8 with a censored life at 7 give periods 1, 2 and 1; a life censored before the
        // first failure gets 0.
        for (; p < end; ++p) period[order[p]] = found;
    }
    // Within a stratum the periods are ascending, and the caller's order decides between equals, so that sums have one
    // order whatever the sort does.
    sort_numbers(order, order + count, [&](Integer i, Integer j) {
        const Integer a = lives.stratum_of(i), b = lives.stratum_of(j);
        return a != b ? a < b : period[i] != period[j] ? period[i] < period[j] : i < j;
    });
    return found;
}

// The selected covariates about the means of each stratum, which keeps the risks in range and the digits of their
// differences. average receives where the mean of all lies from there, a row for each stratum.
void centre_covariates(const LifeRecords& lives, const Integer order[], Integer count, double x[],
                       const MatrixView<double>& average)
{
    const std::ptrdiff_t strata = std::max<Integer>(lives.strata, 1);
    std::ptrdiff_t k = 0;
    for (std::ptrdiff_t j = 0; j < lives.m; ++j) {
        // k runs over the selected covariates only. Their number must equal lives.parameters,
        // which is the row length of x.
        if (lives.selected[j] == 0) continue;
        for (std::ptrdiff_t s = 0; s < strata; ++s) average(s, k) = 0.0;
        Extent extent;
        for (std::ptrdiff_t p = 0; p < count; ++p) extent.add(lives.z(order[p], j));
        const double origin = extent.origin();
        double total = 0.0;
        for (std::ptrdiff_t p = 0; p < count;) {
            const std::ptrdiff_t first = p;
            const Integer stratum = lives.stratum_of(order[p]);
            double sum = 0.0;
            // This relies on the order left by order_lives, where the lives of a stratum stand
            // together. The origin is taken off before summing, so that a large common level costs
            // no digits.
            for (; p < count && lives.stratum_of(order[p]) == stratum; ++p) sum += lives.z(order[p], j) - origin;
            const double mean = average(stratum, k) = sum / static_cast<double>(p - first);
            for (std::ptrdiff_t i = first; i < p; ++i)
                x[i * lives.parameters + k] = lives.z(order[i], j) - origin - mean;
            total += sum;
        }
        // With the values 1 and 3 in one stratum and 5 and 7 in another, the means are 2 and 6 and
        // that of all is 4, so average holds 2 and -2. The origin cancels in the difference.
        for (std::ptrdiff_t s = 0; s < strata; ++s) average(s, k) = total / count - average(s, k);
        ++k;
    }
}

}  // namespace

Integer fit_life_records(const LifeRecords& lives, const HazardsIteration& iteration, Integer room,
                         const HazardsResults& results)
{
    const Integer n = lives.n, ip = lives.parameters, ns = std::max<Integer>(lives.strata, 1);
    Integer count = 0;
    for (Integer i = 0; i < n; ++i) count += lives.takes_part(i);
    double *x, *average, *average_risk, *offsets, *risk, *accumulated, *work;
    Integer *order, *period, *periods, *strata;
    Boolean* failed;
    const WorkArrays memory(array(x, count, ip), array(average, ns, ip), array(average_risk, ns), array(offsets, count),
                            array(risk, count), array(accumulated, count), array(work, ip + std::ptrdiff_t{7}, ip),
                            array(order, count), array(period, n), array(periods, count), array(strata, count),
                            array(failed, count));
    if (!memory) return XE_ALLOC_FAIL;
    Integer next = 0;
    for (Integer i = 0; i < n; ++i)
        if (lives.takes_part(i)) order[next++] = i;
    // The number of failure times reaches the caller even when it exceeds room and nothing is
    // fitted.
    const Integer times = *results.failure_times = order_lives(lives, order, count, period, results.times, room);
    if (times > room) return XE_G12BA_NDMAX;
    centre_covariates(lives, order, count, x, {average, ip});
    for (Integer p = 0; p < count; ++p) {
        const Integer i = order[p];
        offsets[p] = lives.offset == nullptr ? 0.0 : lives.offset[i];
        periods[p] = period[i];
        strata[p] = lives.stratum_of(i);
        failed[p] = lives.censored[i] == 0;
    }

    const SurvivalData data{count, ip, ns, times, x, offsets, periods, strata, failed};
    HazardsFit fit{0.0, results.b, results.score, results.cov};
    const Integer outcome = fit_hazards(data, iteration, fit, risk, work);
    *results.deviance = fit.deviance;
    if (results.steps != nullptr) *results.steps = fit.steps;
    std::fill_n(results.errors, ip, 0.0);
    // Without covariances the errors stay 0, and survival and residuals aren't written.
    if (!fit.has_cov) return outcome;
    // The covariances are a packed triangle whose diagonal elements lie at 0, 2, 5 and so on,
    // which is j * (j + 3) / 2.
    for (std::ptrdiff_t j = 0; j < ip; ++j) results.errors[j] = std::sqrt(results.cov[j * (j + 3) / 2]);
    for (std::ptrdiff_t s = 0; s < ns; ++s) {
        double effect = 0.0;
        for (Integer j = 0; j < ip; ++j) effect += average[s * ip + j] * fit.b[j];
        // The fit saw covariates centred within each stratum, so this factor takes the risk from
        // the stratum's mean to the mean of all.
        average_risk[s] = std::exp(effect);
    }
    find_baseline(data, risk, average_risk, results.survival, accumulated);
    // Observations that take no part keep a residual of 0; the others are put back in the caller's
    // order.
    std::fill_n(results.residuals, n, 0.0);
    for (Integer p = 0; p < count; ++p) results.residuals[order[p]] = accumulated[p];
    return outcome;
}

}  // namespace xel::stats
