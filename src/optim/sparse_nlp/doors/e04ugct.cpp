// e04ugc: smooth functions of many variables under sparse linear and nonlinear constraints.
#include <algorithm>
#include <cmath>
#include <cstdint>

#include "frame/machine.hpp"
#include "optim/options/bounds.hpp"
#include "optim/options/solver_call.hpp"
#include "optim/options/solvers.hpp"
#include "optim/sparse_nlp/nonlinear_report.hpp"
#include "optim/sparse_qp/basis.hpp"
#include "optim/sparse_qp/given_columns.hpp"
#include "xel/e04.h"

using namespace xel::optim::sparse;

namespace {

// Each test can lean on those before it: m and n are known to be positive when their product
// limits nnz, and ncnln is at most m when iobj is compared with it. The first refusal ends the
// test, before an array is read.
bool sizes_suit(const xel::Report& report, const GivenNonlinearProgram& p, Integer nnz)
{
    // The limits are wider than Integer because one of them is n * m: for n = m = 100000 that is
    // 1e10, more than 32 bits hold.
    const auto within = [&](const char* name, Integer value, const char* relation, std::ptrdiff_t low,
                            std::ptrdiff_t high) {
        if (value >= low && value <= high) return true;
        return report.refuse<XE_INVALID_INT_RANGE_1>(value, name, relation, high);
    };
    if (!report.at_least("m", p.m, 1) || !report.at_least("n", p.n, 1) ||
        !within("nnz", nnz, "1 to", 1, std::ptrdiff_t{p.n} * p.m) || !within("ncnln", p.ncnln, "0 to", 0, p.m) ||
        !within("nonln", p.nonln, "0 to", 0, p.n))
        return false;
    if (p.ncnln == 0 && p.njnln != 0)
        return report.refuse<XE_2_INT_ARG_CONS>("njnln", p.njnln, "ncnln", 0, "njnln = 0", "ncnln = 0");
    if (p.ncnln > 0 && !within("njnln", p.njnln, " (when ncnln > 0) 1 to", 1, p.n)) return false;
    if (!report.at_least("iobj", p.iobj, -1)) return false;
    // An objective row has to be linear. With ncnln = 2 and m = 5, iobj may be 3 to 5. The values
    // 0 and -1 pass here, too; e04ugc() replaces the latter.
    if (p.iobj > 0 && (p.iobj <= p.ncnln || p.iobj > p.m))
        return report.refuse<XE_3_INT_ARG_CONS>("ncnln", p.ncnln, "iobj", p.iobj, "m", p.m,
                                                "ncnln < iobj <= m when iobj > 0");
    return true;
}

// Otherwise the caller's derivatives would land on other elements.
bool nonlinear_rows_lead(const xel::Report& report, const GivenNonlinearProgram& p)
{
    // Comparing neighbours is enough: for ncnln = 2 the rows 2, 1, 5 pass, while 1, 5, 2 are
    // refused at the step from 5 to 2. The entries of ka are followed without a test, so
    // columns_suit() has to come first.
    for (Integer j = 0; j < p.njnln; ++j)
        for (Integer k = p.ka[j] + 1; k < p.ka[j + 1]; ++k)
            if (p.ha[k] <= p.ncnln && p.ha[k - 1] > p.ncnln)
                return report.refuse<XE_ARRAY_CONS>("ha",
                                                    "rows 1 to ncnln come first in each of the first njnln columns");
    return true;
}

// The infinity of the options has to be in place by now. With the 0 that the program starts with,
// an objective row would pass with any bounds that have 0 between them.
bool all_bounds_suit(const xel::Report& report, const GivenNonlinearProgram& p)
{
    if (p.iobj != 0) {
        // Bounds of rows follow those of the n variables. For n = 10, iobj = 3 gives 12, and -1
        // gives 10, the first row.
        const std::ptrdiff_t objective = std::ptrdiff_t{p.n} + std::abs(p.iobj) - 1;
        // Negated so that a bound that is no number is refused as well.
        if (!(p.bl[objective] <= -p.infinity)) return report.error<XE_OBJ_BOUND>("lower", "<=", -p.infinity), false;
        if (!(p.bu[objective] >= p.infinity)) return report.error<XE_OBJ_BOUND>("upper", ">=", p.infinity), false;
    }
    // For n = 4, m = 3 and ncnln = 1 the variables have 0 to 3, the nonlinear row has 4 and the
    // linear rows have 5 and 6. Each part reports with its own error codes, and the first refusal
    // ends the test.
    const std::ptrdiff_t n = p.n, linear = n + p.ncnln, end = n + p.m;
    const auto suit = [&]<Integer Crossed, Integer Equal>(std::ptrdiff_t from, std::ptrdiff_t to, std::ptrdiff_t base) {
        return xel::optim::bounds_suit<Crossed, Equal>(report, p.bl, p.bu, from, to, base, p.infinity);
    };
    return suit.template operator()<XE_BOUND, XE_BOUND_EQ>(0, n, 0) &&
           suit.template operator()<XE_BOUND_NLCON, XE_BOUND_EQ_NLCON>(n, linear, n) &&
           suit.template operator()<XE_BOUND_LCON, XE_BOUND_EQ_LCON>(linear, end, linear);
}

// The least scaling is that of linear variables.
Integer scaling_in_force(const GivenNonlinearProgram& p, const Xel_Optim_Options& o)
{
    // If every variable is nonlinear, 1 has nothing to scale and becomes 0, while 2 stays 2. The
    // printout and the solver both take the value from here, so they agree.
    return o.scale_opt == 1 && p.nonlinear_variables() == p.n ? 0 : o.scale_opt;
}

// The limit on iterations isn't set here: start_rules() sets it in its own copy, and
// sequential_rules() has those for the major iterations.
SolverRules subproblem_rules(const GivenNonlinearProgram& program, const Xel_Optim_Options& o, Integer scaling)
{
    SolverRules rules;
    SimplexRules& iterations = rules.iterations;
    iterations.feasibility = o.minor_feas_tol;
    iterations.optimality = o.minor_opt_tol;
    iterations.smallest_pivot = o.pivot_tol;
    iterations.longest_step = o.inf_step;
    iterations.sections = o.part_price;
    iterations.check_every = o.fcheck;
    iterations.factorise_every = o.factor_freq;
    iterations.reset_every = o.expand_freq;
    iterations.most_factored = 500;
    // For a precision of 1.1e-16 this is about 1.8e12.
    iterations.worst_condition = 1.0 / (5000.0 * xel::precision);
    rules.factors.factor_tolerance = o.lu_factor_tol;
    rules.factors.update_tolerance = o.lu_update_tol;
    // One option serves for both limits, so they can't be chosen apart.
    rules.factors.smallest_pivot = rules.factors.smallest_share = o.lu_sing_tol;
    rules.factors.sparse_until = o.lu_den_tol;
    rules.factors.drop_tolerance = 1e-14;
    rules.memory.first_length = o.sparse_lim2;
    rules.memory.most_restarts = o.sparse_lim1;
    rules.memory.most_compressions = o.sparse_lim3;
    rules.memory.elements_each = o.nz_coef;
    // The same minimum stands in work_lengths(); if one changes, the listed lengths fit only if
    // the other does, too.
    rules.most_superbasics = std::min(o.max_sb, program.n);
    // Bounds for changes of x may be larger than those for x.
    rules.infinity = 10.0 * std::max(o.inf_bound, 1e20);
    // Just a yes or no. Whether all variables are scaled goes separately, through scales_all.
    rules.scales = scaling > 0;
    rules.scale_tolerance = o.scale_tol;
    rules.crashes = o.crash != Xel_NoCrash;
    rules.crash_tolerance = o.crash_tol;
    return rules;
}

SearchRules search_rules(const Xel_Optim_Options& o)
{
    // The initialisers have to follow the order of the struct's members. The sign is -1 for a
    // maximum and 1 for the rest, a search for a feasible point included.
    return {.uses_slopes = o.deriv_linesearch != FALSE,
            .target_slope = o.linesearch_tol,
            .f_precision = o.f_prec,
            .forward_interval = o.f_diff_int,
            .step_limit = o.major_step_lim,
            .longest_step = o.inf_step,
            .smallest_pivot = o.pivot_tol,
            .unbounded = o.unbounded_obj,
            .feasibility = o.major_feas_tol,
            .sign = o.direction == Xel_Maximize ? -1.0 : 1.0};
}

MajorRules sequential_rules(const Xel_Optim_Options& o)
{
    return {.search = search_rules(o),
            .most_majors = o.major_iter_lim,
            .most_minors = o.minor_iter_lim,
            .most_iterations = o.iter_lim,
            .optimality = o.major_opt_tol,
            .elastic_weight = o.elastic_wt,
            .violation_limit = o.violation_limit,
            .central_interval = o.c_diff_int};
}

VerificationRules verification_rules(const Xel_Optim_Options& o)
{
    const Xel_GradCheck asked = o.verify_grad;
    // Each choice but Xel_NoCheck brings at least the cheap test for both parts. With
    // Xel_CheckCon, for example, the constraints are also compared element by element, while the
    // objective is tested along directions alone.
    return {.verifies = asked != Xel_NoCheck,
            .objective = {asked == Xel_CheckObj || asked == Xel_CheckObjCon, o.obj_check_start, o.obj_check_stop},
            .constraints = {asked == Xel_CheckCon || asked == Xel_CheckObjCon, o.con_check_start, o.con_check_stop},
            .interval = o.f_diff_int,
            .f_prec = o.f_prec,
            .claims_gradient = o.obj_deriv != FALSE,
            .claims_jacobian = o.con_deriv != FALSE};
}

StartRules start_rules(const SolverRules& subproblems, const Xel_Optim_Options& o, Integer scaling)
{
    // A copy, so that the iteration limit set next doesn't reach the rules for the later
    // subproblems.
    StartRules rules{subproblems};
    rules.simplex.iterations.most_iterations = o.iter_lim;
    // How many times to crash, where the subproblem rules have a yes or no: none, three if asked
    // for, else two.
    rules.crashes = o.crash == Xel_NoCrash ? 0 : o.crash == Xel_CrashThreeTimes ? 3 : 2;
    rules.warm = o.start == Xel_Warm;
    rules.scales_all = scaling == 2;
    return rules;
}

NonlinearRules solver_rules(const GivenNonlinearProgram& program, const Xel_Optim_Options& o)
{
    const Integer scaling = scaling_in_force(program, o);
    // Has to be complete before start_rules() copies it; a later change would miss the start.
    const SolverRules subproblems = subproblem_rules(program, o, scaling);
    return {.start = start_rules(subproblems, o, scaling),
            .subproblems = subproblems,
            .major = sequential_rules(o),
            .verification = verification_rules(o),
            .limited = o.hess_storage != Xel_HessianFull,
            .most_changes = o.hess_update,
            .flush_after = o.hess_freq,
            .only_feasible = o.direction == Xel_FeasiblePoint,
            .feasible_at_end = o.feas_exit != FALSE,
            .warm = o.start == Xel_Warm,
            .scales_all = scaling == 2};
}

// What the listing tells: the lengths of one array of integers and one of reals that hold all of a run, from the
// parameters in front to the factors of the basis. The solver has its memory in blocks that grow.
struct WorkLengths {
    std::int64_t integers, reals;
};
WorkLengths work_lengths(const GivenNonlinearProgram& p, const Xel_Optim_Options& o)
{
    // All sums are in 64 bits, because a product such as smooth * (smooth + 1) leaves 32 bits from
    // 46341 variables on.
    constexpr std::int64_t parameters = 501, fewest_factored = 500;
    const std::int64_t n = p.n, m = p.m, all = n + m, smooth = p.nonlinear_variables(), rows = p.ncnln;
    const std::int64_t jacobian = std::max(p.jacobian_elements(), 1), changes = o.hess_update;
    const std::int64_t superbasics = std::min(n, std::int64_t{o.max_sb}), free = m + superbasics;
    // With 100 superbasics this is 500 for n = 2000, but 300 for n = 300.
    const std::int64_t factored = std::min(n, std::max(fewest_factored, superbasics));
    // Full storage grows with the square of the smooth variables, limited storage in proportion to
    // them. For 1000 variables and 20 changes that is 500500 reals against 1000 + 40 * 1001 =
    // 41040.
    const std::int64_t hessian =
        o.hess_storage == Xel_HessianFull ? smooth * (smooth + 1) / 2 : smooth + 2 * changes * (smooth + 1);
    // The last entry of ka is the number of elements, so the quotient is their average in a
    // column, rounded down and raised to 5 if it is less. With 30 elements, n = 10 and m = 4 the
    // guess is 5 * 4 = 20 times nz_coef.
    const double typical = o.nz_coef * static_cast<double>(std::max(5, p.ka[p.n] / p.n) * std::min(n, m));
    // A length given by the caller wins. Otherwise the guess is kept between 500 and 1e15, and the
    // upper limit also keeps the conversion to an integer in range.
    const std::int64_t factors =
        o.sparse_lim2 > 0 ? o.sparse_lim2 : static_cast<std::int64_t>(std::min(std::max(500.0, typical), 1e15));
    return {parameters + 8 * free + 2 * all + 4 * m + p.njnln + 1 + 2 * factors,
            parameters + 11 * all + 4 * free + 8 * smooth + factored * (factored + 1) / 2 + superbasics + 9 * rows +
                3 * jacobian + m + hessian + factors};
}

// The table is read after the switch in conclude(), so an entry whose outcome has a returning case
// there would not be reached. An outcome may stand here just once, as the loop goes on after a
// match and would report it again.
constexpr struct {
    Outcome outcome;
    Integer code;
    const char* text;
} plain_failures[] = {
    // with nothing to add
    {Outcome::unbounded, XE_UNBOUNDED, "The problem is unbounded (or badly scaled)."},
    {Outcome::violation_limit, XE_MAYBE_UNBOUNDED, "Violation Limit exceeded. The problem may be unbounded."},
    {Outcome::wrong_gradient, XE_OBJ_DERIV_ERRORS, "Subroutine objfun appears to be giving incorrect gradients."},
    {Outcome::wrong_jacobian, XE_CON_DERIV_ERRORS, "Subroutine confun appears to be giving incorrect gradients."},
    {Outcome::no_progress, XE_NO_IMPROVE, "Current point cannot be improved upon."},
    {Outcome::inaccurate, XE_BASIS_ILL_COND, "Numerical error in trying to satisfy the linear constraints."},
    {Outcome::undefined, XE_CANNOT_CALCULATE, "Constraint and objective values could not be calculated."},
    {Outcome::internal, XE_INTERNAL_ERROR, "An unexpected error has occurred. Please contact XEL."},
};

// Says how the run ended, in the printout and to the caller.
void conclude(const xel::Report& report, const NonlinearResult& result, Integer stop_flag, const Xel_Optim_Options& o,
              NonlinearReport& printed)
{
    const auto say_exit = [&](const char* text) { printed.say("\n Exit e04ugc - %s", text); };
    const auto say_sum = [&] { printed.say("\n Sum of infeasibilities = %16.7g", result.infeasibility); };
    const auto say_objective = [&] { printed.say("\n Final objective value = %16.7g", result.objective); };
    // Set before the switch, because the errors below are reported through it. After a stop the
    // caller gets its own flag back, otherwise the number of the outcome.
    const xel::Report& out =
        report.errnum(result.outcome == Outcome::stopped ? stop_flag : static_cast<Integer>(result.outcome));
    switch (result.outcome) {
        case Outcome::optimal:
            say_exit(result.only_feasible ? "Feasible point found." : "Optimal solution found.");
            if (!result.only_feasible) say_objective();
            // Holds for a feasible point, too, and changes nothing but the printout: no error is
            // reported.
            if (result.optimality > 0.1)
                printed.say("\n XXX WARNING - Reduced gradient is large, solution is not really optimal.");
            return;
        case Outcome::infeasible:
            // Nonlinear infeasibilities count as minimized within 100 times the tolerance: for
            // 1e-6, an optimality of 5e-5 does and 2e-4 doesn't. This affects the text alone; the
            // error code depends on whether the linear constraints could be met.
            say_exit(!result.linear_feasible ? "No feasible point for the linear constraints."
                     : result.optimality <= 100 * o.major_opt_tol
                         ? "Infeasible problem, nonlinear infeasibilities minimized."
                         : "No feasible point for the nonlinear constraints.");
            say_sum();
            if (result.linear_feasible) return out.error<XE_NONLIN_NOT_FEASIBLE>(result.infeasibility);
            return out.error<XE_LIN_NOT_FEASIBLE>(result.infeasibility);
        case Outcome::too_many_iterations:
            // The major and minor limits are recognised by name, and whatever remains is reported
            // as the limit on all iterations.
            if (result.exceeded == ExceededLimit::major) {
                say_exit("Major Iteration Limit exceeded.");
                return out.error<XE_TOO_MANY_MAJOR_ITER>(o.major_iter_lim);
            }
            if (result.exceeded == ExceededLimit::minor) {
                say_exit("Minor Iteration Limit exceeded.");
                return out.error<XE_TOO_MANY_MINOR_ITER>(o.minor_iter_lim);
            }
            say_exit("Iteration Limit exceeded.");
            return out.error<XE_TOO_MANY_ITER>(o.iter_lim);
        case Outcome::inexact:
            say_exit("Feasible solution, but requested accuracy could not be achieved.");
            say_objective();
            return out.error<XE_NOT_REQUIRED_ACC>();
        case Outcome::superbasic_limit:
            say_exit("Superbasics Limit is too small.");
            return out.error<XE_SUPERBASICS_LIMIT>(o.max_sb);
        case Outcome::no_room:
            printed.say(
                "There is insufficient workspace for the basis factors, and\n"
                "the maximum allowed number of reallocation attempts, as\n"
                "specified by options.max_restart, has been reached.");
            return out.error<XE_OUT_OF_WORKSPACE>();
        case Outcome::singular:
            say_exit(xel::Text("The basis is singular after %ld factorization attempts.", Basis::usual_tries));
            return out.error<XE_BASIS_SINGULAR>(Basis::usual_tries);
        case Outcome::stopped:
            say_exit("User requested termination.");
            return out.error<XE_USER_STOP>(stop_flag);
        case Outcome::no_memory:
            return report.out_of_memory();
        default:
            break;
    }
    for (const auto& [outcome, code, text] : plain_failures) {
        if (result.outcome != outcome) continue;
        say_exit(text);
        out.error(code);
    }
}

}  // namespace

// Tests come in stages, and a refusal returns at once. The results behind ninf, sinf and objf are
// written after the solver has run, so an early return leaves them as they were.
void e04ugc(Xel_SparseConstraints confun, Xel_Objective objfun, Integer n, Integer m, Integer ncnln, Integer nonln,
            Integer njnln, Integer iobj, Integer nnz, const double a[], const Integer ha[], const Integer ka[],
            const double bl[], const double bu[], double xs[], Integer* ninf, double* sinf, double* objf,
            Xel_Comm* comm, Xel_Optim_Options* options, XelError* fail)
{
    const xel::Report report("e04ugc", fail);
    GivenNonlinearProgram program{n, m, ncnln, nonln, njnln, iobj, a, ha, ka, bl, bu, 0.0};
    if (!sizes_suit(report, program, nnz)) return;
    if (ncnln > 0 && confun == nullptr) return report.error<XE_NULL_ARGUMENT>("confun", "Xel_SparseConstraints");
    if (nonln > 0 && objfun == nullptr) return report.error<XE_NULL_ARGUMENT>("objfun", "Xel_Objective");
    xel::optim::Sizes sizes{.n = n, .nclin = m - ncnln, .ncnlin = ncnln, .nonln = nonln, .njnln = njnln, .iobj = iobj};
    xel::optim::SolverCall call(xel::optim::sparse_nonlinear_program, sizes, options, comm, report);
    // The order matters: columns_suit() looks at ka and ha before nonlinear_rows_lead() follows
    // them.
    if (!call.take_options() || !columns_suit(report, n, m, nnz, ha, ka) || !nonlinear_rows_lead(report, program) ||
        !call.begin())
        return;
    const Xel_Optim_Options& in_force = call.options;
    program.infinity = in_force.inf_bound;
    const bool warm = in_force.start == Xel_Warm;
    // Whether or not it has states to begin with.
    if (options != nullptr && options->start == Xel_Warm && options->nsb < 0)
        return report.error<XE_INVALID_INT_RANGE_1>(options->nsb, "options.nsb",
                                                    ": when options.start = Xel_Warm, options.nsb >= ", 0);
    // A warm start takes states from 0 to 3 for variables and rows, any other start those from 0
    // to 5 for the variables alone. For n = 4 and m = 3 that is 7 states or 4.
    if (!call.states_within(0, warm ? 3 : 5, std::ptrdiff_t{n} + (warm ? m : 0)) || !all_bounds_suit(report, program))
        return;
    // The first row stands in for an objective row, which a nonlinear one can't be.
    program.has_dummy_row = iobj == -1 && ncnln == 0;
    // Comes after the tests of the bounds, which read -1 as the first row. From here on iobj is
    // the number of a row, or 0.
    if (iobj == -1) program.iobj = program.has_dummy_row ? 1 : 0;
    double* gradient;
    const xel::WorkArrays memory(xel::array(gradient, n));
    if (!memory) return report.out_of_memory();
    const auto [integers, reals] = work_lengths(program, in_force);
    // Longer lengths are listed as 2147483647 instead of wrapping round.
    sizes.integers = static_cast<Integer>(std::min<std::int64_t>(integers, INT32_MAX));
    sizes.reals = static_cast<Integer>(std::min<std::int64_t>(reals, INT32_MAX));
    call.list(sizes);

    // The count of calls is handed back as options.nf below, so it has to start from 0 for each
    // run.
    call.comm->nfun = call.comm->nrestart = 0;
    NonlinearFunctions functions(program, objfun, confun,
                                 {in_force.f_diff_int, in_force.c_diff_int, in_force.con_deriv != FALSE}, call.comm);
    const NonlinearSolution arrays{xs, in_force.state, in_force.lambda, gradient};
    NonlinearReport printed(program, in_force, call.output, functions, call.comm);
    printed.begin(scaling_in_force(program, in_force), sizes.integers, sizes.reals);
    // The option print_deriv decides about the printer and verify_grad about the check itself, so
    // derivatives can be checked without being listed.
    const NonlinearResult result = solve(program, solver_rules(program, in_force), functions, arrays, printed,
                                         LinePrinter(in_force.print_deriv == Xel_D_Print ? &call.output : nullptr));
    // From here the solution is printed and the results are stored whatever the outcome, before
    // conclude() reports an error, so the caller has them after a failure as well.
    printed.solution(result, arrays);
    *ninf = result.infeasible;
    *sinf = result.infeasibility;
    *objf = result.objective;
    call.options.iter = result.iterations;
    call.options.major_iter = result.majors;
    call.options.nf = call.comm->nfun;
    call.options.nf_con = functions.constraint_calls.all;
    call.options.nsb = result.superbasics;
    conclude(report, result, functions.stop_flag, in_force, printed);
    call.finish();
}
