// g12baf_c: Cox's proportional hazards regression for column-major covariates.
#include "frame/ifail.hpp"
#include "frame/machine.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/life_records.hpp"
#include "xel/internal/g12.h"

using namespace xel::stats;

namespace {

// Checks covariates first, then goes over the observations once, so the fault reported is that of
// the earliest bad observation. Totals can be judged only after that loop. g12bac makes the same
// checks in separate passes and may name a different fault for the same data.
bool accepts_records(const xel::IfailReport& report, const LifeRecords& lives)
{
    const auto refuse = [&](const char* format, auto... values) { return report.refuse(2, format, values...); };
    if (const Integer j = first_negative(lives.m, lives.selected); j < lives.m)
        return refuse(" ** On entry the %16ld th value of ISZ .lt. 0.", j + 1);
    Integer chosen = 0, count = 0, failures = 0;
    for (Integer j = 0; j < lives.m; ++j) chosen += lives.selected[j] > 0;
    // Counts the covariates in the model: ISZ of 1, 0, 3 gives 2, which must equal IP.
    if (chosen != lives.parameters) return refuse(" ** On entry there are not IP values of ISZ .gt. 0.");
    for (Integer i = 0; i < lives.n; ++i) {
        // Comes before the test for taking part, so even an excluded observation needs a stratum
        // from 0 to strata.
        if (lives.strata > 0 && (lives.stratum[i] < 0 || lives.stratum[i] > lives.strata))
            return refuse(" ** On entry, ISI(%16ld) = %16ld.lt. 0\n            or .gt. NS: NS = %16ld", i + 1,
                          lives.stratum[i], lives.strata);
        // From here on an excluded observation is neither checked nor counted.
        if (!lives.takes_part(i)) continue;
        const Integer code = lives.censored[i];
        if (code != 0 && code != 1) return refuse(" ** On entry, IC must be 0 or 1: IC(%16ld) = %16ld", i + 1, code);
        // Only a NaN is unequal to itself.
        if (lives.t[i] != lives.t[i]) return refuse(" ** On entry, T(%16ld) is not a number.", i + 1);
        ++count;
        failures += code == 0;
    }
    // Equality is refused as well: 3 parameters need at least 4 observations that take part.
    if (count <= lives.parameters) return refuse(" ** On entry too few observations included in model.");
    if (failures == 0) return refuse(" ** All observations are censored.");
    return true;
}

}  // namespace

// Fits the same model as g12bac, for covariates stored by column and with the caller's iwk as
// scratch. Each outcome of the fit is turned into an error number with its own message. The
// unnamed double array is not used.
void g12baf_c(const char* offset, Integer n, Integer m, Integer ns, const double z[], Integer ldz, const Integer isz[],
              Integer ip, const double t[], const Integer ic[], const double omega[], const Integer isi[], double* dev,
              double b[], double se[], double sc[], double cov[], double res[], Integer* nd, double tp[], double sur[],
              Integer ndmax, double tol, Integer maxit, Integer iprint, const char* outfile, double[], Integer iwk[],
              Integer* ifail, Integer)
{
    const xel::IfailReport report("G12BAF", ifail);
    if (m < 1) return report.error(1, " ** On entry, M .lt. 1: M = %16ld", m);
    if (n < 2) return report.error(1, " ** On entry, N .lt. 2: N = %16ld", n);
    // ns = 0 is valid and means no strata; isi is then not read by the checks.
    if (ns < 0) return report.error(1, " ** On entry, NS .lt. 0: NS = %16ld", ns);
    if (ldz < n) return report.error(1, " ** On entry, LDZ .lt. N: LDZ = %16ld", ldz);
    if (maxit < 0) return report.error(1, " ** On entry, MAXIT .lt. 0: MAXIT = %6ld", maxit);
    // As a negation this also refuses a NaN.
    if (!(tol >= 10.0 * xel::precision))
        return report.error(1, " ** On entry, TOL .lt. 10*machine precision: TOL = %13.5e", tol);
    if (!is_letter(offset, "yn")) return report.error(1, " ** On entry, OFFSET not valid: OFFSET = %1.1s", offset);
    // The covariates lie 1 apart between observations and ldz apart between columns: with ldz =
    // 50, observation 3 of covariate 2, counted from 0, is z[103]. A null offset stands for none,
    // so omega is ignored with the letter n.
    const LifeRecords lives{n, m, ns, {z, 1, ldz}, isz, ip, t, ic, is_letter(offset, "y") ? omega : nullptr, isi};
    if (!accepts_records(report, lives)) return;

    // Zeroed first, and the copy below is limited to one character less than the array holds, so a
    // long name is cut short and still ends in a null. A null or empty outfile means stdout.
    Xel_OutFile monitor{};
    x04caz(monitor.name, outfile == nullptr || *outfile == '\0' ? "stdout" : outfile, sizeof monitor.name - 1);
    monitor.chapter = "G12";
    // sur is handed over by column, ndmax apart for each stratum, so its layout depends on ndmax
    // as well as its size.
    switch (fit_life_records(lives, {tol, maxit, iprint, &monitor}, ndmax,
                             {dev, b, se, sc, cov, res, nd, tp, {sur, 1, ndmax}, iwk})) {
        case XE_NOERROR:
            return report.success();
        case XE_G12BA_NDMAX:
            // The fit has put the size it needs in nd, which the message gives as the minimum.
            return report.error(2,
                                " ** On entry, NDMAX too small, NDMAX = %16ld\n"
                                "                        minimum value = %16ld",
                                ndmax, *nd);
        case XE_G12BA_MAT_SING:
            return report.error(3, " ** The matrix of second partial derivative is singular; computation abandoned.");
        case XE_G12BA_OVERFLOW:
            return report.error(4, " ** Overflow in calculations");
        case XE_G12BA_CONV:
            return report.error(5, " ** Convergence not achieved in %16ld iterations.", maxit);
        case XE_G12BA_DEV:
            return report.error(6, " ** Too many step halvings required. Convergence assumed.");
        default:
            // Catches outcomes without a message of their own.
            return report.error(7);
    }
}
