// g13asf_f: checks the residuals of a seasonal model, with a printed report; and its parts.
#include <algorithm>
#include <cmath>
#include <cstring>

#include "frame/ifail.hpp"
#include "linalg/dense/nonsymmetric_eigenproblem.hpp"
#include "stats/timeseries/residual_checks.hpp"
#include "xel/internal/g13.h"

namespace {

using namespace xel;
using namespace xel::stats;

// Prints on the advisory unit, a record at a time.
class ResidualReport {
public:
    // The call fills unit_, which has no other initial value, so it has to come before any
    // printing.
    ResidualReport() { x04abf_f(0, &unit_); }

    // The length is counted here, so a record must end in a null character; line breaks inside it
    // are passed on as they are.
    void print(const char* record) const { x04baf_f(unit_, record, static_cast<Integer>(std::strlen(record))); }

    // Reads the results through the pointers in check, so check_residuals must have filled them.
    // The standard errors are taken from the diagonal of its matrix.
    void print_autocorrelations(Integer lags, const ResidualCheck& check) const
    {
        constexpr Integer group = 7;
        print("\n RESIDUAL AUTOCORRELATION FUNCTION\n ---------------------------------\n");
        // Ten lags make two blocks, lags 1 to 7 and 8 to 10; the lags are counted from 0 here and
        // shown from 1.
        for (Integer first = 0; first < lags; first += group) {
            const Integer end = std::min(lags, first + group);
            print_row(" LAG  K  ", first, end, [](Integer k) { return Text("%7ld", k + 1); });
            print_row(" R(K)    ", first, end, [&](Integer k) { return Text("%7.3f", check.r[k]); });
            print_row(" ST.ERROR", first, end, [&](Integer k) { return Text("%7.3f", check.errors(k, k)); });
            print(" ---------------------------------------------------------");
        }
        const Text statistic("\n BOX - LJUNG PORTMANTEAU STATISTIC = %10.3f\n", *check.chi);
        const Text level("                SIGNIFICANCE LEVEL = %10.3f\n", *check.siglev);
        const Text freedom(" (BASED ON %3ld DEGREES OF FREEDOM)", *check.df);
        // Sized by three whole Text objects; snprintf would cut a longer result short rather than
        // write past the end.
        char record[3 * sizeof(Text)];
        std::snprintf(record, sizeof record, "%s%s%s", static_cast<const char*>(statistic),
                      static_cast<const char*>(level), static_cast<const char*>(freedom));
        print(record);
    }

private:
    template <class Element>
    void print_row(const char* title, Integer first, Integer end, const Element& element) const
    {
        // A title of 9 characters and seven entries of 7 take 58 characters, well inside the line.
        // The title is copied without a bound, so a longer one must still fit.
        char line[128];
        std::strcpy(line, title);
        // The bound is the room left less one for the terminator, so wide numbers are cut off. The
        // Text made by element(k) lives until the end of the statement, long enough for strncat to
        // read it.
        for (Integer k = first; k < end; ++k) std::strncat(line, element(k), sizeof line - std::strlen(line) - 1);
        print(line);
    }

    Integer unit_;
};

// Indexed by the result of unstable_factor, so the order of the messages must match its numbering
// of the factors.
constexpr const char* unstable_messages[] = {
    "  ** ON ENTRY, THE NONSEASONAL AUTOREGRESSIVE OPERATOR IS NONSTATIONARY",
    "  ** ON ENTRY, THE NONSEASONAL MOVING AVERAGE OPERATOR IS NON-INVERTIBLE",
    "  ** ON ENTRY, THE SEASONAL AUTOREGRESSIVE OPERATOR IS NONSTATIONARY",
    "  ** ON ENTRY, THE SEASONAL MOVING AVERAGE OPERATOR IS NON-INVERTIBLE",
};

// Translates the outcome into the numbers that callers of this door know: 3, 5 or 6. Other
// outcomes end as success, so a new kind of failure needs its own case here.
void tell_outcome(const IfailReport& report, Integer outcome)
{
    switch (outcome) {
        case XE_G13AS_ZERO_VAR:
            return report.error(3, "  ** ON ENTRY, THE ELEMENTS OF V ARE NEARLY IDENTICAL GIVING NEAR-ZERO VARIANCE");
        case XE_G13AS_FACT:
            return report.error(5,
                                "  ** ON ENTRY, ONE OR MORE OF THE AR OPERATORS HAS A FACTOR IN COMMON WITH ONE\n"
                                "     OR MORE OF THE MA OPERATORS");
        case XE_G13AS_DIAG:
            return report.error(6,
                                "  ** THE MATRIX RCM COULD NOT BE COMPUTED BECAUSE\n"
                                "     ONE OF ITS DIAGONAL ELEMENTS WAS FOUND TO BE NON-POSITIVE");
        default:
            report.success();
    }
}

}  // namespace

// Takes the seven orders from mr, checks them and the sizes of the workspaces, then tests
// stability before the residuals are checked. With ishow above 0 it also prints the results.
void g13asf_f(Integer n, const double v[], const Integer mr[], Integer m, const double par[], Integer npar,
              Integer ishow, double r[], double rcm[], Integer ircm, double* chi, Integer* idf, double* siglev,
              Integer[], Integer liw, double work[], Integer lwork, Integer* ifail)
{
    const IfailReport report("G13ASF", ifail);
    const Xel_ArimaOrders o{mr[0], mr[1], mr[2], mr[3], mr[4], mr[5], mr[6]};
    const std::ptrdiff_t parameters = std::ptrdiff_t{o.p} + o.q + o.bigp + o.bigq;
    if (std::min({o.p, o.q, o.bigp, o.bigq, o.s}) < 0 || (o.s == 0 && (o.bigp > 0 || o.bigq > 0)) || npar == 0 ||
        npar != parameters || m <= npar || m >= n || ircm < m)
        return report.error(1,
                            "  ** ON ENTRY, ONE OR MORE OF THE FOLLOWING PARAMETER VALUES IS ILLEGAL\n"
                            "  N    = %16ld MR(1) = %16ld MR(3) = %16ld\n MR(4) = %16ld MR(6) = %16ld MR(7) = %16ld\n"
                            "  M    = %16ld  IRCM  = %16ld  NPAR = %16ld",
                            n, o.p, o.q, o.bigp, o.bigq, o.s, m, ircm, npar);
    const std::ptrdiff_t longest = std::max({o.p, o.q, o.bigp, o.bigq});
    // With p = q = 1, no seasonal part, s = 0 and m = 10, this is (2 + 10 + 1) * 2 + 1 * 1 + 10 =
    // 37. The period counts as at least 1, so a nonseasonal model still gets room for its longest
    // factor.
    const std::ptrdiff_t needed = (parameters + m + 1) * parameters + longest * std::max(o.s, 1) + m;
    if (liw < longest) return report.error(1, "  ** ON ENTRY, LIW ( %16ld ) MUST BE AT LEAST %16ld", liw, longest);
    if (lwork < needed) return report.error(1, "  ** ON ENTRY, LWORK ( %16ld ) MUST BE AT LEAST %16ld", lwork, needed);

    const SeasonalModel model(o, par);
    if (const int unstable = model.unstable_factor(work); unstable >= 0)
        return report.error(2, unstable_messages[unstable]);
    const ResidualCheck check{r, {rcm, ircm}, chi, idf, siglev};
    const Integer outcome = check_residuals(model, n, v, m, check, work);
    // Without printing the outcome is told at once; otherwise the table has to come between the
    // check and the outcome.
    if (ishow <= 0) return tell_outcome(report, outcome);
    const ResidualReport printed;
    // With a variance near zero there are no autocorrelations worth showing, so only the last line
    // is printed.
    if (outcome != XE_G13AS_ZERO_VAR) printed.print_autocorrelations(m, check);
    // Must come before the last line is printed, since that line reads *ifail.
    tell_outcome(report, outcome);
    printed.print(Text("\n VALUE OF IFAIL PARAMETER ON EXIT FROM G13ASF = %3ld", *ifail));
}

// Tests stability through the eigenvalues of a companion matrix of order nn, built from np blocks
// of k by k. For np = 2, k = 1 and par = {0.5, 0.06} these are 0.6 and -0.1, so *rmax is 0.6 and a
// bound of 1 is met.
void g05hdz_f(Integer np, Integer k, const double par[], double a[], double wr[], double wi[], Integer iw[], Integer nn,
              double bound, double* rmax, Boolean* ok, Integer* ifail)
{
    // The coefficients stand in the first columns, and ones beside the blocks of the diagonal.
    const MatrixView<double> companion{a, 1, nn};
    std::fill_n(a, std::ptrdiff_t{nn} * nn, 0.0);
    for (std::ptrdiff_t i = 0; i < nn; ++i) {
        for (std::ptrdiff_t j = 0; j < k; ++j) companion(i, j) = par[i * k + j];
        // The last k rows get no one, as column i + k would lie beyond the matrix.
        if (i < (np - std::ptrdiff_t{1}) * k) companion(i, i + k) = 1.0;
    }
    *ok = TRUE;
    *ifail = find_general_eigenvalues(nn, companion, Eigenvalues(wr, wi), iw, wr) ? 0 : 1;
    if (*ifail != 0) return;
    *rmax = 0.0;
    for (Integer i = 0; i < nn; ++i) {
        const double size = std::hypot(wr[i], wi[i]);
        // Negated so that a NaN fails too. On this exit *rmax covers only the eigenvalues before
        // this one.
        if (!(size < bound)) return void(*ok = FALSE);
        *rmax = std::max(*rmax, size);
    }
}

// Writes the derivatives for one factor of the model. The same offset picks its first parameter in
// par and its first column in x, where a column has m elements.
void g13asy_f(const double par[], Integer np, double x[], Integer stride, Integer offset, double c[], Integer m,
              Integer, double psi[], Integer lc)
{
    const LagOperator factor{par + offset, np, stride};
    std::fill_n(c, lc, 0.0);
    // c[j - 1] belongs to lag j. With np = 2 and stride = 12 only c[11] and c[23] are set, so lc
    // must be at least np * stride.
    for (std::ptrdiff_t i = 1; i <= np; ++i) c[i * stride - 1] = par[offset + i - 1];
    put_derivatives(factor, m, psi, x + std::ptrdiff_t{offset} * m);
}

// Rebuilds the model with both differencing orders at 0 and turns the success of the covariance
// step into *ierr, 0 or 1.
void g13asx_f(const double par[], Integer p, Integer q, Integer bigp, Integer bigq, double x[], double[], double rcm[],
              Integer, Integer m, Integer ircm, Integer ss, double c[], Integer n, Integer, Integer* ierr)
{
    const SeasonalModel model({p, 0, q, bigp, 0, bigq, ss}, par);
    *ierr = autocorrelation_covariances(model, n, m, {rcm, ircm}, c, x) ? 0 : 1;
}
