// g12bac: Cox's proportional hazards regression.
#include <algorithm>

#include "frame/machine.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/life_records.hpp"
#include "stats/regression/monitoring.hpp"
#include "xel/g12.h"

using namespace xel::stats;

namespace {

// A value above 0 in selected puts that covariate in the model. The number of them must equal ip:
// with sz = 1, 0, 2 it is 2, because the size of the value does not matter.
bool accepts_covariates(const xel::Report& report, const LifeRecords& lives)
{
    if (const Integer j = first_negative(lives.m, lives.selected); j < lives.m)
        return report.refuse<XE_INT_ARRAY_CONS>("sz", j, lives.selected[j], "", "sz", j, " > = 0");
    const auto chosen = std::count_if(lives.selected, lives.selected + lives.m, [](Integer s) { return s > 0; });
    if (chosen == lives.parameters) return true;
    return report.refuse<XE_G12BA_SZ_IP>(lives.parameters, chosen, "ip = the number of non-zero values of sz");
}

// Checks in separate passes, so codes are reported before strata and strata before times.
// Observations that take no part are skipped for codes and times, but their stratum must still be
// in range.
bool accepts_lives(const xel::Report& report, const LifeRecords& lives)
{
    const Integer n = lives.n;
    Integer count = 0, failures = 0;
    for (Integer i = 0; i < n; ++i) {
        if (!lives.takes_part(i)) continue;
        const Integer code = lives.censored[i];
        ++count;
        // Code 0 is a failure and code 1 a censored time.
        failures += code == 0;
        if (code == 0 || code == 1) continue;
        return report.refuse<XE_INT_ARRAY_CONS>("ic", i, code, "", "ic", i, " = 0 or 1 for i=0,1,..n-1");
    }
    // error returns nothing here, so the comma supplies the false.
    if (failures == 0) return report.error<XE_ARRAY_CONS>("ic", "not all values of ic can be 1"), false;
    // With no strata the loop does not run and the stratum array is not read. Stratum 0 is allowed
    // next to 1 up to strata.
    for (Integer i = 0; i < n && lives.strata > 0; ++i) {
        const Integer stratum = lives.stratum[i];
        if (stratum >= 0 && stratum <= lives.strata) continue;
        return report.refuse<XE_INT_ARRAY_CONS>("isi", i, stratum, "0 <= ", "isi", i, " <= ns, for i=0,1,..n-1");
    }
    for (Integer i = 0; i < n; ++i)
        if (lives.takes_part(i) && lives.t[i] != lives.t[i])
            return report.error<XE_REAL_ARRAY_CONS>("t", i, lives.t[i], "a number"), false;
    // There must be more observations taking part than parameters, so 3 parameters need at least
    // 4. The last argument is the number left out.
    if (lives.parameters >= count) return report.error<XE_G12BA_SZ_ISI>(lives.parameters, n, n - count), false;
    return true;
}

}  // namespace

// Checks the arguments, opens the monitoring output, gathers the input in a LifeRecords and has
// fit_life_records fill the outputs. The checks on covariates and lives read the arrays through
// that record, so the sizes and strides must have passed before it is built.
void g12bac(Integer n, Integer m, Integer ns, const double z[], Integer tdz, const Integer sz[], Integer ip,
            const double t[], const Integer ic[], const double offset[], const Integer isi[], double* dev, double b[],
            double se[], double sc[], double cov[], double res[], Integer* nd, double tp[], double sur[], Integer tdsur,
            Integer ndmax, double tol, Integer max_iter, Integer iprint, const char* outfile, XelError* fail)
{
    const xel::Report report("g12bac", fail);
    if (!report.at_least("m", m, 1) || !report.at_least("n", n, 2) || !report.at_least("ns", ns, 0)) return;
    // Without strata the survivor table still needs one column; with them it needs ns.
    if (ns == 0 ? !report.at_least("tdsur", tdsur, 1) : !report.spans("tdsur", tdsur, "ns", ns)) return;
    if (!report.spans("tdz", tdz, "m", m)) return;
    // The negation refuses a NaN tolerance too.
    if (!(tol >= 10.0 * xel::precision))
        return report.error<XE_REAL_MACH_PREC>("tol", tol, xel::precision, "tol >= 10.0 * machine precision");
    Xel_OutFile monitor;
    if (!report.at_least("max_iter", max_iter, 0) || !open_monitoring(report, outfile, monitor)) return;
    monitor.chapter = "G12";
    const LifeRecords lives{n, m, ns, {z, tdz}, sz, ip, t, ic, offset, isi};
    if (!accepts_covariates(report, lives) || !accepts_lives(report, lives)) return;

    const Integer outcome = fit_life_records(lives, {tol, max_iter, iprint, &monitor}, ndmax,
                                             {dev, b, se, sc, cov, res, nd, tp, {sur, tdsur}});
    // nd then holds the size needed, not a count of stored times, so the caller can enlarge the
    // arrays and call again.
    if (outcome == XE_G12BA_NDMAX) return report.error<XE_G12BA_NDMAX>(ndmax, *nd);
    // Handles the remaining outcomes, success among them.
    report.conclude(outcome);
}
