// The checks of derivatives and the search for difference intervals, as functions with records of the caller's.
#include <cstring>

#include "frame/ordinal_suffix.hpp"
#include "optim/dense_nlp/check_report.hpp"
#include "optim/dense_nlp/derivative_check.hpp"
#include "optim/dense_nlp/difference_interval.hpp"
#include "xel/internal/e04.h"

// The objective counts as one function here, so its gradient is a Jacobian of one row.
Boolean e04xbp(Integer n, Integer ncnlin, Xel_Deriv_Check* chk) { return xel::optim::initialise(*chk, 1, n, ncnlin); }

Boolean e04xbq(Integer m, Integer n, Integer ncnlin, Xel_Deriv_Check* chk)
{
    return xel::optim::initialise(*chk, m, n, ncnlin);
}

void e04xcp(Xel_Deriv_Check* chk) { xel::optim::release_arrays(*chk); }

// The gradient goes in as a matrix of one row with n elements, and 0 stands where e04upg() passes
// its number of residuals.
void e04xap(Xel_CheckSpec spec, Integer n, const double x[], const double g[], Integer ncnlin, const double conjac[],
            Integer tdconjac, const Xel_Deriv_Check* chk, Xel_OutFile* outfile)
{
    xel::optim::report_check(spec, {n, x, 0, {g, n}, ncnlin, {conjac, tdconjac}}, *chk, *outfile);
}

void e04upg(Xel_CheckSpec spec, Integer m, Integer n, const double x[], const double fjac[], Integer tdfjac,
            Integer ncnlin, const double conjac[], Integer tdconjac, const Xel_Deriv_Check* chk, Xel_OutFile* outfile)
{
    xel::optim::report_check(spec, {n, x, m, {fjac, tdfjac}, ncnlin, {conjac, tdconjac}}, *chk, *outfile);
}

// One step of the search for a caller that keeps the state itself. The structure is rebuilt from
// the arguments and st, take() judges the two values, and everything goes back, with h as the next
// trial unless done is set.
void e04xaz(Boolean debug, Boolean* done, Boolean* first, double abs_err, double rel_prec, double fx, Integer* inform,
            Integer* iter, Integer iter_limit, double* cdest, double* fdest, double* sdest, double* errbnd, double f1,
            double f2, double* h, double* hopt, double* h_central, Xel_FD_State* st)
{
    using xel::optim::DifferenceInterval;
    using Change = DifferenceInterval::Change;
    // abs_err replaces the error that would follow from rel_prec, which then serves only for the
    // factor between trials.
    DifferenceInterval interval{fx, rel_prec, *hopt, *h, abs_err, debug != 0};
    interval.rounds = *iter;
    interval.most_rounds = iter_limit;
    // These are the estimates of the trial before, which take() puts back when a shorter interval
    // goes too far. The caller must hand them on unchanged.
    interval.central_slope = *cdest;
    interval.curvature = *sdest;
    // On the first call st isn't read, so it needs no values; the defaults of the structure hold.
    if (*first) {
        interval.rounds = 0;
    } else {
        // The flags are stored as doubles. Neither is set when the first trial asked for no
        // change.
        interval.change = st->ce2big != 0.0 ? Change::lengthens : st->te2big != 0.0 ? Change::shortens : Change::none;
        interval.is_noisy = st->ce1big != 0.0;
        interval.factor = st->h_factor;
        interval.previous_h = st->h_prev;
        interval.kept = {st->h_keep, st->fd_keep, st->cd_keep, st->sd_keep};
    }
    *first = FALSE;
    interval.take(f1, f2);

    *st = {interval.kept.central_slope,
           interval.kept.slope,
           interval.kept.h,
           interval.previous_h,
           interval.factor,
           interval.kept.curvature,
           static_cast<double>(interval.is_noisy),
           static_cast<double>(interval.change == Change::lengthens),
           static_cast<double>(interval.change == Change::shortens)};
    *iter = interval.rounds;
    *done = interval.done;
    *h = interval.h;
    *fdest = interval.slope;
    *cdest = interval.central_slope;
    *sdest = interval.curvature;
    // Until then hopt keeps the first guess, which the next call reads again as best, and inform,
    // h_central and errbnd stay untouched.
    if (!interval.done) return;
    *inform = static_cast<Integer>(interval.course);
    *hopt = interval.best;
    *h_central = interval.central;
    *errbnd = interval.error_bound;
}

void e04udn_f(Integer k, char suffix[4], Integer /*length*/)
{
    // Four characters are written whatever the length says; for k below 1 suffix stays as it was.
    if (k > 0) std::memcpy(suffix, xel::ordinal_suffix(k), 4);
}
