// e04abz, e04bbz: minimisation along a line, one call after the other, with the state in variables of the caller's.
#include "optim/small/line_minimiser.hpp"
#include "xel/internal/e04.h"

namespace {

using xel::optim::LineMinimiser;
using xel::optim::LineStatus;
using Phase = LineMinimiser::Phase;

// What both searches keep. After the search, d and bracket hold what became of it.
struct KeptLine {
    // KeptLine is initialised by position in e04abz and e04bbz, so a change of order here must be
    // made in both lists as well.
    double *u, *xmin, *fmin, *xw, *fw, *a, *b, *f0, *b_prev, *step_cap, *e_prev, *d, *bracket, *shrink, *decrease_coef,
        *slope_bound, *tol;

    // One list of pairs serves both directions: move decides whether the caller's variable or the
    // field is written. A field added here is therefore both loaded and stored.
    template <class Move>
    void each(LineMinimiser& search, Move move) const
    {
        move(*u, search.offset);
        move(*xmin, search.best);
        move(*fmin, search.f_best);
        move(*xw, search.w.offset);
        move(*fw, search.w.f);
        move(*a, search.a);
        move(*b, search.b);
        move(*f0, search.f0);
        move(*b_prev, search.fit_end);
        move(*step_cap, search.room);
        move(*e_prev, search.before_last);
        move(*shrink, search.reduction);
        move(*decrease_coef, search.least_fall);
        move(*slope_bound, search.slope_bound);
        move(*tol, search.tolerance);
    }

    // The phase must be set before this, since it decides which of d and bracket is the flag.
    void load(LineMinimiser& search) const
    {
        each(search, [](const double& kept, auto& field) { field = kept; });
        const bool searching = search.phase == Phase::search;
        search.step = *d;
        search.end = *bracket;
        // The flag is kept as a sign. During the search d is the step and bracket the flag;
        // afterwards d is the flag and bracket the end.
        search.bracketed = (searching ? *bracket : *d) > 0.0;
        // Callers who begin with an interval of theirs clear it.
        search.on_interval = *shrink == 0.0;
    }
    void store(LineMinimiser& search, bool searching) const
    {
        each(search, [](double& kept, const auto& field) { kept = field; });
        // A bracketed search with a step of 0.5 stores d = 0.5 and bracket = 1; once it is over,
        // with end 0.7, it stores d = 1 and bracket = 0.7.
        const double bracketed = search.bracketed ? 1.0 : -1.0;
        *d = searching ? search.step : bracketed;
        *bracket = searching ? bracketed : search.end;
    }
};

}  // namespace

// Each call rebuilds a ValueMinimiser from the caller's variables, takes one value fu, and writes
// the state back. Between calls the caller must leave these variables alone, apart from supplying
// the new fu.
void e04abz(double rel_tol, double abs_tol, double eta, double step_floor, double stepmax, double* u, double* fu,
            double g0, double* xmin, double* fmin, double* xw, double* fw, double* xv, double* fv, double* a,
            double* fa, double* b, double* f0, double* b_prev, double* step_cap, double* e_prev, double* d,
            double* bracket, double* shrink, double* decrease_coef, double* slope_bound, double* tol, Integer* ind,
            Integer* iflag)
{
    const KeptLine kept{u,       xmin,   fmin,          xw,          fw, a, b, f0, b_prev, step_cap, e_prev, d,
                        bracket, shrink, decrease_coef, slope_bound, tol};
    xel::optim::ValueMinimiser search;
    search.limits = {rel_tol, abs_tol, eta, stepmax, step_floor};
    LineStatus status;
    // ind carries the phase from call to call: 2 and 3 are the search, 3 with has_three set, 4 is
    // at_limit and 5 reduced. Any other value starts a new search.
    if (*ind >= 2 && *ind <= 5) {
        search.phase = *ind <= 3 ? Phase::search : *ind == 4 ? Phase::at_limit : Phase::reduced;
        kept.load(search);
        search.slope0 = g0;
        search.has_three = *ind == 3;
        search.v = {*xv, *fv};
        search.f_a = *fa;
        status = search.take(*fu);
    } else status = search.start(*u, *fu, g0);
    *iflag = static_cast<Integer>(status);
    // After a refusal only iflag and tol are written; the rest of the caller's variables keep
    // their values.
    if (status == LineStatus::refused) {
        *tol = abs_tol;
        return;
    }
    // The phase alone isn't enough: it may still be search when the status is final, and d and
    // bracket must then be stored in their other form.
    const bool searching = search.phase == Phase::search && status == LineStatus::wants_value;
    kept.store(search, searching);
    *xv = search.v.offset;
    *fv = search.v.f;
    *fa = search.f_a;
    // The last value taken needn't be the best one, so fu is replaced by the best.
    if (status == LineStatus::found) *fu = search.f_best;
    *ind = searching ? (search.has_three ? 3 : 2) : search.phase == Phase::reduced ? 5 : 4;
}

// A second name for the same code. An alias needs its target defined in the same translation unit,
// under exactly the symbol given in the string.
void e04abz_f(double rel_tol, double abs_tol, double eta, double step_floor, double stepmax, double* u, double* fu,
              double g0, double* xmin, double* fmin, double* xw, double* fw, double* xv, double* fv, double* a,
              double* fa, double* b, double* f0, double* b_prev, double* step_cap, double* e_prev, double* d,
              double* bracket, double* shrink, double* decrease_coef, double* slope_bound, double* tol, Integer* ind,
              Integer* iflag) __attribute__((alias("e04abz")));

// Works as e04abz does, but with SlopeMinimiser, which takes the slope gu along with each value.
// The slopes at the best point and at w are kept in gmin and gw, in place of the third point v.
void e04bbz(double rel_tol, double abs_tol, double eta, double stepmax, double* u, double* fu, double* gu, double* xmin,
            double* fmin, double* gmin, double* xw, double* fw, double* gw, double* a, double* b, double* f0,
            double* b_prev, double* step_cap, double* e_prev, double* d, double* bracket, double* shrink,
            double* decrease_coef, double* slope_bound, double* tol, Integer* ind, Integer* iflag)
{
    const KeptLine kept{u,       xmin,   fmin,          xw,          fw, a, b, f0, b_prev, step_cap, e_prev, d,
                        bracket, shrink, decrease_coef, slope_bound, tol};
    xel::optim::SlopeMinimiser search;
    search.limits = {.relative = rel_tol, .absolute = abs_tol, .eta = eta, .longest = stepmax};
    LineStatus status;
    // Without has_three to record, the search needs one number only, so at_limit is 3 and reduced
    // is 4 here, one less than in e04abz.
    if (*ind >= 2 && *ind <= 4) {
        search.phase = *ind == 2 ? Phase::search : *ind == 3 ? Phase::at_limit : Phase::reduced;
        kept.load(search);
        search.slope_best = *gmin;
        search.w.slope = *gw;
        status = search.take(*fu, *gu);
    } else status = search.start(*u, *fu, *gu);
    *iflag = static_cast<Integer>(status);
    if (status == LineStatus::refused) {
        *tol = abs_tol;
        return;
    }
    const bool searching = search.phase == Phase::search && status == LineStatus::wants_value;
    kept.store(search, searching);
    *gmin = search.slope_best;
    *gw = search.w.slope;
    // Value and slope are replaced together, so that both belong to the best point.
    if (status == LineStatus::found) {
        *fu = search.f_best;
        *gu = search.slope_best;
    }
    *ind = searching ? 2 : search.phase == Phase::reduced ? 4 : 3;
}
