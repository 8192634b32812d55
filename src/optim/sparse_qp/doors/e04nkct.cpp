// e04nkc: sparse linear and convex quadratic programs, and feasible points.
#include <algorithm>
#include <cstdint>

#include "frame/machine.hpp"
#include "optim/options/bounds.hpp"
#include "optim/options/solver_call.hpp"
#include "optim/options/solvers.hpp"
#include "optim/sparse_qp/given_columns.hpp"
#include "optim/sparse_qp/program_report.hpp"
#include "xel/e04.h"

using namespace xel::optim::sparse;

namespace {

// H as the caller's function gives it.
class CallersQuadratic final : public Quadratic {
public:
    CallersQuadratic(Integer ncolh, Xel_SparseHessian qphx, Xel_Comm* comm) : ncolh_(ncolh), qphx_(qphx), comm_(comm) {}
    Integer columns() const override { return ncolh_; }
    void multiply(const double v[], double hv[]) override
    {
        // This has to be read before the count goes up: it is true for the first product after
        // e04nkc has set nfun to 0.
        comm_->first = comm_->nfun == 0;
        ++comm_->nfun;
        qphx_(ncolh_, v, hv, comm_);
    }

private:
    const Integer ncolh_;
    const Xel_SparseHessian qphx_;
    Xel_Comm* const comm_;
};

// The tests stop at the first that fails, so one error is reported. n and m are known to be
// positive before their product limits nnz, and that product is formed in the wider type: 100000
// columns and 100000 rows give 1e10, too much for 32 bits.
bool sizes_suit(const xel::Report& report, Integer n, Integer m, Integer nnz, Integer iobj, Integer ncolh)
{
    const auto within = [&](const char* name, Integer value, const char* relation, std::ptrdiff_t low,
                            std::ptrdiff_t high) {
        if (value >= low && value <= high) return true;
        return report.refuse<XE_INVALID_INT_RANGE_1>(value, name, relation, high);
    };
    return report.at_least("n", n, 1) && report.at_least("m", m, 1) &&
           within("nnz", nnz, "1 <= nnz <= ", 1, std::ptrdiff_t{n} * m) &&
           within("ncolh", ncolh, "0 <= ncolh <= ", 0, n) && within("iobj", iobj, "0 <= iobj <= ", 0, m);
}

// The objective's row is free.
bool all_bounds_suit(const xel::Report& report, const GivenProgram& given, double infinity)
{
    // For n = 5, m = 3 and iobj = 2 the objective is at 6 and end is 8, so the rows at 5 and at 7
    // are tested below. With iobj = 0 it equals end, which skips the two tests of a free row and
    // leaves the last range empty.
    const std::ptrdiff_t n = given.n, end = n + given.m, objective = given.iobj > 0 ? n + given.iobj - 1 : end;
    // The negated comparison also refuses a bound that is NaN.
    if (objective < end && !(given.bl[objective] <= -infinity))
        return report.refuse<XE_OBJ_BOUND>("lower", "<=", -infinity);
    if (objective < end && !(given.bu[objective] >= infinity))
        return report.refuse<XE_OBJ_BOUND>("upper", ">=", infinity);
    // The error codes are template arguments, so columns and rows can share the test and still
    // report different errors.
    const auto suit = [&]<Integer Crossed, Integer Equal>(std::ptrdiff_t from, std::ptrdiff_t to, std::ptrdiff_t base) {
        return xel::optim::bounds_suit<Crossed, Equal>(report, given.bl, given.bu, from, to, base, infinity);
    };
    return suit.template operator()<XE_BOUND, XE_BOUND_EQ>(0, n, 0) &&
           suit.template operator()<XE_BOUND_LCON, XE_BOUND_EQ_LCON>(n, objective, n) &&
           suit.template operator()<XE_BOUND_LCON, XE_BOUND_EQ_LCON>(objective + 1, end, n);
}

// Whether the caller has a say in how the iterations start. Within a very small max_iter the dual method would get
// nowhere.
bool chooses_start(const GivenProgram& given, Xel_Optim_Options* callers, const Xel_Optim_Options& o)
{
    // The sum is taken in 64 bits. With 300 columns and 200 rows, a max_iter of 499 counts as a
    // choice and 500 doesn't.
    if (o.max_iter < std::int64_t{given.n} + given.m) return true;
    if (callers == nullptr) return false;
    const xel::optim::Sizes none;
    const xel::optim::Settings set(none, callers);
    // A state array of the caller's own shows in a pointer that differs from state_shadow, without
    // any option being named.
    return set.has(xel::optim::option::crash) || set.has(xel::optim::option::crash_tol) ||
           callers->state != callers->state_shadow;
}

// Translates the options one by one. What isn't assigned here keeps its default in SolverRules;
// e04nkc itself sets dual_from and adapts_feasibility afterwards, because they depend on what the
// caller has chosen and not only on the values.
SolverRules rules_from(const Xel_Optim_Options& o)
{
    SolverRules rules;
    SimplexRules& iterations = rules.iterations;
    iterations.feasibility = o.ftol;
    iterations.optimality = o.optim_tol;
    iterations.smallest_pivot = o.pivot_tol;
    iterations.longest_step = o.inf_step;
    iterations.sections = o.partial_price;
    iterations.check_every = o.fcheck;
    iterations.factorise_every = o.factor_freq;
    iterations.reset_every = o.reset_ftol;
    iterations.most_iterations = o.max_iter;
    // The limit falls as max_sb grows but not below 1e6. The inner maximum keeps a max_sb of 0
    // from dividing by zero.
    iterations.worst_condition = std::max(1e6, 0.01 / (xel::precision * std::max(o.max_sb, 1)));
    rules.factors.factor_tolerance = o.lu_factor_tol;
    rules.factors.update_tolerance = o.lu_update_tol;
    // One option sets both the absolute and the relative limit for a pivot.
    rules.factors.smallest_pivot = rules.factors.smallest_share = o.lu_sing_tol;
    rules.factors.drop_tolerance = 1e-14;
    rules.memory = {o.sparse_lim2, o.sparse_lim1, o.sparse_lim3};
    rules.most_tries = o.sparse_lim4;
    rules.most_superbasics = o.max_sb;
    rules.infinity = o.inf_bound;
    rules.scales = o.scale != Xel_NoScale;
    rules.scale_tolerance = o.scale_tol;
    rules.warm = o.start == Xel_Warm;
    rules.crashes = o.crash != Xel_NoCrash;
    rules.crash_tolerance = o.crash_tol;
    rules.maximises = !o.minimize;
    rules.equalities_first = true;
    return rules;
}

void report_ending(const xel::Report& report, const SolverResult& result, const Xel_Optim_Options& options)
{
    // There is no default, so that compilers which check switches over enumerations can point out
    // an ending without a case.
    switch (result.ending) {
        case ProgramEnding::optimal:
            return;
        case ProgramEnding::weak:
            return report.warning<XW_SOLN_NOT_UNIQUE>();
        case ProgramEnding::unbounded:
            return report.error<XE_UNBOUNDED>();
        case ProgramEnding::infeasible:
            return report.warning<XW_NOT_FEASIBLE>();
        case ProgramEnding::iteration_limit:
            return report.warning<XW_TOO_MANY_ITER>(result.iterations);
        case ProgramEnding::superbasic_limit:
            return report.error<XE_HESS_TOO_BIG>("options.max_sb", options.max_sb);
        case ProgramEnding::indefinite:
            return report.error<XE_HESS_INDEF>();
        case ProgramEnding::inaccurate:
            return report.error<XE_BASIS_ILL_COND>();
        case ProgramEnding::no_room:
            return report.error<XE_OUT_OF_WORKSPACE>();
        case ProgramEnding::singular:
            return report.error<XE_BASIS_SINGULAR>(options.sparse_lim4);
        case ProgramEnding::no_memory:
            return report.out_of_memory();
        case ProgramEnding::no_factors:
            return report.error<XE_INTERNAL_ERROR>();
    }
}

}  // namespace

void e04nkc(Integer n, Integer m, Integer nnz, Integer iobj, Integer ncolh, Xel_SparseHessian qphx, const double a[],
            const Integer ha[], const Integer ka[], const double bl[], const double bu[], double xs[], Integer* ninf,
            double* sinf, double* obj, Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail)
{
    const xel::Report report("e04nkc", fail);
    if (!sizes_suit(report, n, m, nnz, iobj, ncolh)) return;
    // A program without quadratic columns needs no function; given.quadratic is null for it below.
    if (ncolh > 0 && qphx == nullptr) return report.error<XE_NULL_QPHX>();
    xel::optim::SolverCall call(xel::optim::sparse_quadratic_program,
                                {.n = n, .nclin = m, .ncolh = ncolh, .iobj = iobj}, options, comm, report);
    const Integer flag = comm != nullptr ? comm->flag : 0;
    if (!call.take_options() || !call.begin()) return;
    call.comm->flag = flag;  // the caller's own here
    CallersQuadratic quadratic(ncolh, qphx, call.comm);
    const GivenProgram given{n, m, a, ha, ka, bl, bu, iobj, ncolh > 0 ? &quadratic : nullptr};
    const bool warm = call.options.start == Xel_Warm;
    // On a warm start the states of columns and slacks are read, n + m of them from 0 to 3;
    // otherwise those of the n columns, from 0 to 5. elements_differ comes after places_suit
    // because it isn't told nnz and has to rely on ha and ka.
    if (!all_bounds_suit(report, given, call.options.inf_bound) || !places_suit(report, n, m, nnz, ha, ka) ||
        !call.states_within(0, warm ? 3 : 5, std::ptrdiff_t{n} + (warm ? m : 0)) ||
        !elements_differ(report, n, m, ha, ka))
        return;

    call.comm->first = TRUE;
    // CallersQuadratic counts on from this 0, and the count becomes options.nf after the solve.
    call.comm->nfun = call.comm->nrestart = 0;
    ProgramReport printed(given, call.options, call.output, call.comm);
    SolverRules rules = rules_from(call.options);
    if (chooses_start(given, options, call.options)) rules.dual_from = INT32_MAX;
    // A feasibility tolerance that the caller has set is left alone; only the default one may be
    // adapted, and only in a scaled problem.
    rules.adapts_feasibility = rules.scales && !call.sets(&Xel_Optim_Options::ftol);
    const SolverResult result = solve(given, rules, xs, call.options.state, call.options.lambda, printed);
    *ninf = result.infeasible;
    *sinf = result.infeasibility;
    *obj = result.objective;
    // The results are handed over and printed whatever the ending is, so a caller who gets an
    // error still finds the last point and its counts.
    call.options.iter = result.iterations;
    call.options.nf = call.comm->nfun;
    call.options.nsb = result.superbasics;
    printed.print_outcome(result);
    report_ending(report, result, call.options);
    call.finish();
}
