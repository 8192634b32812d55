// The step searches as functions that a caller calls again and again, with a record for each.
#include <cmath>

#include "optim/smooth/step_search.hpp"
#include "xel/internal/e04.h"

namespace {

using xel::optim::StepSearch;

// What the caller keeps besides the record.
struct Kept {
    // Pointers into the caller's variables: even through a const Kept the search writes its
    // results there.
    Boolean *first, *done, *imprvd;
    Integer *inform, *numf;
    double *xtry, *tolabs, *alfa, *alfbst, *fbest, *gbest;
};

// With what each caller sets.
StepSearch new_search(double slope0, double noise, double longest, double relative, double least, Boolean traces)
{
    // A search object lives for one call only. These settings aren't among the members that
    // each_member carries over, so the caller has to pass the same ones each time.
    return {.slope0 = slope0,
            .noise = noise,
            .longest = longest,
            .relative = relative,
            .least = least,
            .traces = traces != 0};
}

// Calls move(what the caller keeps, what it stands for) for all that a search remembers.
template <class Record, class Move>
void each_member(Record& record, const Kept& kept, StepSearch& search, Move move)
{
    // One list serves both directions, with the caller's side always first, so saving and
    // restoring can't get out of step. A member of the search that has to outlast a call belongs
    // here; otherwise it falls back to its initial value at the next one.
    move(*kept.numf, search.values);
    move(*kept.xtry, search.offset);
    move(*kept.tolabs, search.absolute);
    move(*kept.alfa, search.step);
    move(*kept.alfbst, search.best_step);
    move(*kept.fbest, search.best_f);
    move(*kept.gbest, search.best_slope);
    move(record.braktd, search.bracketed);
    move(record.crampd, search.cramped);
    move(record.extrap, search.extrapolates);
    move(record.moved, search.moved);
    move(record.wset, search.w.known);
    move(record.vset, search.v.known);
    move(record.nsamea, search.same_a);
    move(record.nsameb, search.same_b);
    move(record.a, search.a);
    move(record.b, search.b);
    move(record.factor, search.factor);
    move(record.xw, search.w.offset);
    move(record.fw, search.w.f);
    move(record.gw, search.w.slope);
    move(record.tolmax, search.margin);
    move(record.fa, search.f_at_a);
    move(record.xv, search.v.offset);
    move(record.fv, search.v.f);
    // Only some record types have this member; the test is made at compile time, so the same list
    // fits both.
    if constexpr (requires { record.alfuzz; }) move(record.alfuzz, search.unsure_below);
}

// One turn of the exchange: restore the search, feed it the values at the last trial step, save it
// again. The caller evaluates its function between calls and must leave the record and the kept
// variables alone meanwhile.
template <class Record>
void go_on(StepSearch& search, Record& record, const Kept& kept, double ftry, double gtry)
{
    // The first call has no values yet, so ftry and gtry are ignored, and the record isn't read:
    // it may be uninitialized. Only tolabs and the first trial step in alfa are taken from the
    // caller.
    if (*kept.first) {
        *kept.first = FALSE;
        search.absolute = *kept.tolabs;
        search.start(*kept.alfa);
    } else {
        // Overwrites all that the search remembers, including absolute and step, before take()
        // judges the new values.
        each_member(record, kept, search, [](const auto& member, auto& field) { field = member; });
        search.take(ftry, gtry);
    }
    // Saved in the final call too, since alfa, alfbst, fbest and gbest carry the results out.
    each_member(record, kept, search, [](auto& member, const auto& field) { member = field; });
    *kept.done = search.done;
    *kept.imprvd = search.improved;
    // Until the search is done inform keeps whatever the caller had in it.
    if (search.done) *kept.inform = static_cast<Integer>(search.ending);
}

// Shared by the two searches that are given the objective itself and a factor eta, in place of a
// ready target slope.
void go_on_with_objective(StepSearch& search, Xel_StepSearch_State& st, const Kept& kept, double eta, double ftry,
                          double gtry)
{
    search.judges_descent = true;
    // The target is relative to the slope at the start, whatever its sign: with eta = 0.5 and a
    // slope of -4 it is 2.
    search.target_slope = eta * std::fabs(search.slope0);
    go_on(search, st, kept, ftry, gtry);
    // Replaces the number that go_on() stored for this ending, so it has to come after that call.
    if (search.ending == xel::optim::StepEnding::refused) *kept.inform = 7;
}

}  // namespace

void e04ucj(Boolean* first, Boolean debug, Boolean* done, Boolean* imprvd, Integer* inform, Integer maxf, Integer* numf,
            double alfmax, double alfsml, double epsaf, double g0, double targtg, double ftry, double* tolabs,
            double tolrel, double toltny, double* alfa, double* alfbst, double* fbest, Xel_StepSearch_Work* work)
{
    StepSearch search = new_search(g0, epsaf, alfmax, tolrel, toltny, debug);
    search.target_slope = targtg;
    search.shortest = alfsml;
    search.most_values = maxf;
    // There is no gbest to give back in a search by values alone, but the list needs a place to
    // read and write: this one starts at 0 in each call.
    double slope = 0.0;
    // Here the trial offset is kept in the work record while numf belongs to the caller; in e04uc0
    // and e04uc1 it is the other way round.
    go_on(search, *work, {first, done, imprvd, inform, numf, &work->xtry, tolabs, alfa, alfbst, fbest, &slope}, ftry,
          0.0);
}

void e04uck(Boolean* first, Boolean debug, Boolean* done, Boolean* imprvd, Integer* inform, Integer maxf, Integer* numf,
            double alfmax, double epsaf, double g0, double targtg, double ftry, double gtry, double* tolabs,
            double tolrel, double toltny, double* alfa, double* alfbst, double* fbest, double* gbest,
            Xel_StepSearch_Work* work)
{
    StepSearch search = new_search(g0, epsaf, alfmax, tolrel, toltny, debug);
    // The only searches to set this are e04uck and e04uc1, whose callers supply gtry with each
    // ftry.
    search.uses_slopes = true;
    search.target_slope = targtg;
    search.most_values = maxf;
    go_on(search, *work, {first, done, imprvd, inform, numf, &work->xtry, tolabs, alfa, alfbst, fbest, gbest}, ftry,
          gtry);
}

void e04uc0(Boolean debug, Boolean* done, Boolean* first, Boolean* imprvd, Integer* inform, double alfmax,
            double alfsml, double epsaf, double eta, double* xtry, double ftry, double oldf, double oldg,
            double* tolabs, double tolrel, double toltny, double* alfa, double* alfbst, double* fbest,
            Xel_StepSearch_State* st)
{
    StepSearch search = new_search(oldg, epsaf, alfmax, tolrel, toltny, debug);
    // Not carried over by each_member, so oldf has to be the same value in every call of one
    // search.
    search.f0 = oldf;
    search.shortest = alfsml;
    double slope = 0.0;
    go_on_with_objective(search, *st,
                         {first, done, imprvd, inform, &st->numf, xtry, tolabs, alfa, alfbst, fbest, &slope}, eta, ftry,
                         0.0);
}

void e04uc1(Boolean debug, Boolean* done, Boolean* first, Boolean* imprvd, Integer* inform, double alfmax, double epsaf,
            double eta, double* xtry, double ftry, double gtry, double oldf, double oldg, double* tolabs, double tolrel,
            double toltny, double* alfa, double* alfbst, double* fbest, double* gbest, Xel_StepSearch_State* st)
{
    StepSearch search = new_search(oldg, epsaf, alfmax, tolrel, toltny, debug);
    search.uses_slopes = true;
    search.f0 = oldf;
    // Unlike in e04uc0, the best slope goes to the caller's own gbest, which must therefore
    // survive unchanged until the next call.
    go_on_with_objective(search, *st,
                         {first, done, imprvd, inform, &st->numf, xtry, tolabs, alfa, alfbst, fbest, gbest}, eta, ftry,
                         gtry);
}
