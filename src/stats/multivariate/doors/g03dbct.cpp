// g03dbc: Mahalanobis distances from the means of groups.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/multivariate/discriminant.hpp"
#include "stats/multivariate/worker_results.hpp"
#include "xel/internal/g03.h"

using namespace xel::stats;

namespace {

// Checks the arguments that matter only when distances are measured from sample points; with group
// means the caller skips this, and these arguments may hold anything. It relies on nvar having
// been checked already. The first failure is reported and ends the checks.
bool points_usable(const xel::Report& report, Integer nvar, Integer nobs, Integer m, const Integer isx[], Integer tdx)
{
    const char* const mode = "mode == Xel_SamplePoints";
    // Fills in the parts that the two dimension checks share. It hands back the result of the
    // refusal, so that a check can report and return in one statement.
    const auto refuse = [&](const char* name, Integer value, const char* other, Integer least, const char* constraint) {
        return report.refuse<XE_2_INT_ARG_ENUM_CONS>(name, value, other, least, "mode", "Xel_SamplePoints", constraint,
                                                     mode);
    };
    if (nobs < 1)
        return report.refuse<XE_INT_ARG_ENUM_CONS>("nobs", nobs, "mode", "Xel_SamplePoints", "nobs >= 1", mode);
    if (m < nvar) return refuse("m", m, "nvar", nvar, "m >= nvar");
    if (tdx < m) return refuse("tdx", tdx, "m", m, "tdx >= MAX(1,m)");
    // Only the number of chosen variables is wanted, so an empty view takes the place of x.
    const Integer selected = Observations{nobs, m, {}, nullptr, isx}.variables();
    if (selected != nvar) report.error<XE_VAR_INCL_COND>("nvar", nvar, "", "isx", selected, mode);
    return selected == nvar;
}

// The array r holds packed triangles one after another: the pooled one at index 0, then those of
// groups 1 to ng. All checks come before the first write to d, so a refused argument leaves the
// distances as they were.
void measure_from_means(const xel::Report& report, Integer equal, Integer mode, Integer nvar, Integer ng,
                        const double gmeans[], Integer tdg, const double r[], Integer nobs, Integer m,
                        const Integer isx[], const double x[], Integer tdx, double d[], Integer tdd)
{
    if (!report.at_least("nvar", nvar, 1) || !report.at_least("ng", ng, 2) || !report.spans("tdg", tdg, "nvar", nvar) ||
        !report.spans("tdd", tdd, "ng", ng) || !report.one_of("equal", equal, {Xel_EqualCovar, Xel_NotEqualCovar}) ||
        !report.one_of("mode", mode, {Xel_SamplePoints, Xel_GroupMeans}) ||
        (mode == Xel_SamplePoints && !points_usable(report, nvar, nobs, m, isx, tdx)))
        return;
    const bool pooled = equal == Xel_EqualCovar;
    // Searches the triangles from index 0 to 0, that is the pooled one alone; getting 0 back means
    // that it is singular and can't be solved with.
    if (pooled && first_singular(nvar, r, 0, 0) == 0)
        return report.error<XE_DIAG_0_COND>("r", "equal == Xel_EqualCovar");
    // Here triangles 1 to ng are searched, and a result above ng means that none is singular. The
    // pooled triangle isn't examined, as separate covariances don't use it.
    if (!pooled && first_singular(nvar, r, 1, ng) <= ng)
        return report.error<XE_DIAG_0_J_COND>("r", "equal == Xel_NotEqualCovar");
    const Observations data{nobs, m, {x, tdx}, nullptr, isx};
    // The means are passed as if they were ng observations of nvar variables, so one check serves
    // both arrays. The sample points are looked at only in their own mode.
    if (!data_usable(report, "gmeans", {ng, nvar, {gmeans, tdg}}) ||
        (mode == Xel_SamplePoints && !data_usable(report, "x", data)))
        return;

    const xel::MatrixView<const double> means{gmeans, tdg};
    const xel::MatrixView<double> distances{d, tdd};
    if (mode == Xel_SamplePoints) {
        // Gives one row per observation and one column per group; a false result is reported as
        // lack of memory.
        if (!distances_from_means(data, ng, means, r, pooled, distances)) return report.out_of_memory();
    } else {
        // Row i, column g receives the distance between means i and g. With pooled covariances
        // only g < i is filled: ng = 3 sets (1,0), (2,0) and (2,1), and the rest of d stays
        // untouched. With separate ones both directions are filled, using the triangle of group g,
        // which starts g + 1 packed lengths into r. The diagonal is left alone in both cases.
        const xel::Workspace<double> work(nvar);
        if (!work) return report.out_of_memory();
        // With pooled covariances the distance is the same in both directions.
        for (Integer i = 0; i < ng; ++i)
            for (Integer g = 0; g < (pooled ? i : ng); ++g)
                if (g != i)
                    distances(i, g) = mahalanobis(nvar, r + (pooled ? 0 : g + 1) * packed_length(nvar), &means(i, 0),
                                                  &means(g, 0), work);
    }
    report.success();
}

}  // namespace

void g03dbc(Integer equal, Integer mode, Integer nvar, Integer ng, const double gmeans[], Integer tdg, const double r[],
            Integer nobs, Integer m, const Integer isx[], const double x[], Integer tdx, double d[], Integer tdd,
            XelError* fail)
{
    measure_from_means(xel::Report("g03dbc", fail), equal, mode, nvar, ng, gmeans, tdg, r, nobs, m, isx, x, tdx, d,
                       tdd);
}

void g03dbf(const char* equal, const char* mode, Integer nvar, Integer ng, const double gmeans[], Integer ldg,
            const double r[], Integer nobs, Integer m, const Integer isx[], const double x[], Integer ldx, double d[],
            Integer ldd, double /*work*/[], Integer* ifail)
{
    const WorkerResult outcome("g03dbf");
    // Letters are turned into the same options that the other entry takes, so both share the
    // checks and the calculation. The caller's work array is ignored, because scratch space is
    // allocated where it is needed.
    measure_from_means(outcome.report(), option_of_letter(equal, "eu", Xel_EqualCovar),
                       option_of_letter(mode, "sm", Xel_SamplePoints), nvar, ng, gmeans, ldg, r, nobs, m, isx, x, ldx,
                       d, ldd);
    *ifail = outcome.number({{XE_VAR_INCL_COND, XE_DIAG_0_COND, XE_DIAG_0_J_COND}});
}
