// g03eac: distances between the observations of a data matrix.
#include <algorithm>

#include "frame/report.hpp"
#include "stats/multivariate/packed_distances.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "xel/internal/g03.h"

using namespace xel::stats;

namespace {

// With Xel_MatUp the new distances are added to those already in d, so a caller can build them up
// over several sets of variables or scales; otherwise d starts from zero. The lower triangle is
// packed, giving 6 values for n = 4.
void measure_distances(const xel::Report& report, Integer update, Integer dist, Integer scale, Integer n, Integer m,
                       const double x[], Integer tdx, const Integer isx[], double s[], double d[])
{
    if (!report.at_least("n", n, 2) || !report.spans("tdx", tdx, "m", m) || !report.above("m", m, 0) ||
        !report.one_of("update", update, {Xel_MatUp, Xel_NoMatUp}) ||
        !report.one_of("dist", dist, {Xel_DistAbs, Xel_DistEuclid, Xel_DistSquared}) ||
        !report.one_of("scale", scale, {Xel_VarScaleStd, Xel_VarScaleRange, Xel_VarScaleUser, Xel_NoVarScale}))
        return;
    const Observations data{n, m, {x, tdx}, nullptr, isx};
    // Since m is above 0 by now, isx[0] exists and can be quoted in the report.
    if (data.variables() == 0)
        return report.error<XE_INTARR>("isx", 0, isx[0], "isx[i-1] > 0, for at least one i, i=1,2,...,m");
    const std::ptrdiff_t pairs = pairs_of(n);
    // Without an update i is set to pairs, which skips both the search and the error; d may then
    // be uninitialised on entry.
    if (const std::ptrdiff_t i = update == Xel_MatUp ? first_bad_distance(n, d) : pairs; i < pairs)
        return report.error<XE_REALARR>("d", i, d[i], "d[i-1] >= 0, i=1,2,...,n*(n-1)/2 when update = Xel_MatUp.");
    if (!data_usable(report, "x", data)) return;
    // Comes after the check of x, so a refusal up to this point leaves d unchanged.
    if (update == Xel_NoMatUp) std::fill_n(d, pairs, 0.0);
    // Computed scales are stored in s, while the user's own are only checked. For computed ones a
    // failure has its own error code.
    if (!find_scales(scale, data, s)) {
        if (scale != Xel_VarScaleUser) return report.error<XE_IDEN_ELEM_COND>();
        // This walk has no upper bound. It relies on find_scales having refused the user's scales
        // because some chosen variable has one that isn't above 0.
        Integer j = 0;
        while (isx[j] <= 0 || s[j] > 0.0) ++j;
        return report.error<XE_REALARR>("s", j, s[j],
                                        "s[j-1] > 0, j=1,2,...,m when scale = Xel_VarScaleUser and isx[j-1] > 0.");
    }
    if (!add_distances(dist, data, s, d)) return report.out_of_memory();
    report.success();
}

}  // namespace

void g03eac(Integer update, Integer dist, Integer scale, Integer n, Integer m, const double x[], Integer tdx,
            const Integer isx[], double s[], double d[], XelError* fail)
{
    measure_distances(xel::Report("g03eac", fail), update, dist, scale, n, m, x, tdx, isx, s, d);
}

void g03eaf(const char* update, const char* dist, const char* scale, Integer n, Integer m, const double x[],
            Integer ldx, const Integer isx[], double s[], double d[], Integer* ifail)
{
    const WorkerResult outcome("g03eaf");
    // The letters select the same options as the other entry, so an update through this door also
    // adds to d.
    measure_distances(outcome.report(), option_of_letter(update, "ui", Xel_MatUp),
                      option_of_letter(dist, "aes", Xel_DistAbs), option_of_letter(scale, "srgu", Xel_VarScaleStd), n,
                      m, x, ldx, isx, s, d);
    *ifail = outcome.number({{XE_INTARR, XE_REALARR, XE_IDEN_ELEM_COND}});
}
