// The options of the dense nonlinear solvers and of the estimator of derivatives.
#include <array>

#include "optim/options/shared_tables.hpp"
#include "optim/options/solvers.hpp"

namespace xel::optim {

namespace {

using namespace option;

// ---- Choices ----

constexpr auto minor_levels = in_column(14, 4, Xel_NoPrint, Xel_Soln, Xel_Iter, Xel_Iter_Long, Xel_Soln_Iter,
                                        Xel_Soln_Iter_Long, Xel_Soln_Iter_Const, Xel_Soln_Iter_Full);
constexpr auto reports = in_column(14, 4, Xel_D_NoPrint, Xel_D_Sum, Xel_D_Full);
constexpr auto unc_checks = in_column(17, 3, Xel_NoCheck, Xel_SimpleCheck, Xel_CheckObj, Xel_CheckCon, Xel_CheckObjCon,
                                      Xel_XSimpleCheck, Xel_XCheckObj, Xel_XCheckCon, Xel_XCheckObjCon);
// The values are those of unc_checks; what differs is the text for Xel_NoCheck.
constexpr auto ucc_checks = with(unc_checks, {Xel_NoCheck, "...  Xel_NoCheck"});

// ---- Defaults and conditions ----

double major_iterations(const Settings& o)
{
    // The cast makes the whole sum a double, so it cannot overflow an Integer. n = 20, nclin = 5
    // and ncnlin = 3 give 75 + 30 = 105; n = 10, nclin = 2 and ncnlin = 1 give 46, which is raised
    // to 50.
    return std::max(50.0, 3.0 * (static_cast<double>(o.sizes.n) + o.sizes.nclin) + 10.0 * o.sizes.ncnlin);
}
double minor_iterations(const Settings& o) { return std::max(50.0, 3 * all_constraints(o)); }
// Without debug this is one more than the limit on minor iterations. With debug it is 0, which the
// option's range, value > 0, does not hold; the option is marked or_default.
double no_minor_trace(const Settings& o) { return debugs(o) ? 0 : o[minor_max_iter] + 1; }

double nonlinear_constraints(const Settings& o) { return o.sizes.ncnlin; }
// The cast comes before the product, which may be large: 50000 by 50000 is 2.5e9, beyond 32 bits.
double jacobian_elements(const Settings& o) { return static_cast<double>(o.sizes.ncnlin) * o.sizes.n; }

bool objective_range(const Settings& callers, const Report& report)
{
    // While the objective's derivatives are not checked, start and stop are not looked at,
    // whatever they hold. Otherwise n is their upper limit, and "n" the name that goes with it.
    return !checks_objective(callers) ||
           checked_range(callers, obj_check_start, obj_check_stop, callers.sizes.n, "n", report);
}
bool constraint_range(const Settings& callers, const Report& report)
{
    // The limit is n here too, not ncnlin: the range runs over variables, not over constraints.
    return !checks_constraints(callers) ||
           checked_range(callers, con_check_start, con_check_stop, callers.sizes.n, "n", report);
}

// ---- Nonlinear programs, and least squares with nonlinear constraints ----

// The two solvers list a few values differently. own: the options that only one of them has.
template <class... Own>
constexpr auto options_of(Choices listed_checks, Choices listed_truth, const Own&... own)
{
    // to_array takes the length from the list, so a solver's own options can follow the common
    // ones. in_files gives files another range than calls: crash_tol may be 0 or 1 on a call but
    // not in a file, while c_diff_int may be any positive number in a file, but on a call must lie
    // from precision to below 1. The sizes and nprob are for files alone, fmax_iter for calls
    // alone.
    return std::to_array<Option>({
        {start, cold_or_warm, Xel_Cold},
        {print_level, dense_levels, Xel_Soln_Iter},
        {minor_print_level, minor_levels, Xel_NoPrint},
        {verify_grad, listed_checks, Xel_SimpleCheck},
        objective_range,
        constraint_range,
        {print_deriv, reports, Xel_D_Full},
        {max_iter, value >= 0, major_iterations},
        {minor_max_iter, value >= 0, minor_iterations},
        {inf_bound, value > 0, 1e20},
        {inf_step, value > 0, at_least_inf_bound},
        {step_limit, value > 0, 2},
        {crash_tol, 0 <= value <= 1, 0.01, {.in_files = 0 < value < 1}},
        {linesearch_tol, 0 <= value < 1, 0.9, {.in_files = 0 < value < 1}},
        precision_of_f,
        {lin_feas_tol, precision <= value < 1, root_precision},
        {nonlin_feas_tol, precision <= value < 1, root_precision},
        optimality_within_precision,
        {c_diff_int, precision <= value < 1, unset_number, {.in_files = value > 0}},
        {f_diff_int, precision <= value < 1, unset_number, {.in_files = value > 0}},
        {fmax_iter, value_of<minor_max_iter>, {.only_if = never, .only_in_calls = true}},
        {obj_deriv, TRUE},
        {con_deriv, TRUE},
        first_checked<obj_check_start, obj_check_stop>,
        last_checked<obj_check_start, obj_check_stop>,
        first_checked<con_check_start, con_check_stop>,
        last_checked<con_check_start, con_check_stop>,
        {hessian, FALSE},
        {debug, listed_truth, FALSE},
        first_traced,
        {minor_debug_iter, value > 0, no_minor_trace, {.only_if = debugs, .or_default = true}},
        {nprob, value > 0, unset_number, {.only_in_files = true}},
        {n, value > 0, unset_number, {.only_in_files = true}},
        {nclin, value >= 0, unset_number, {.only_in_files = true}},
        {ncnlin, value >= 0, unset_number, {.only_in_files = true}},
        own...,
    });
}
// An empty list of texts goes to debug here, and no options are added to the common ones.
constexpr auto ucc_options = options_of(ucc_checks, {});
// h_unit_init and h_reset_freq belong to this solver alone and come last in its table.
constexpr auto unc_options =
    options_of(unc_checks, narrow_truth, Option{h_unit_init, FALSE}, Option{h_reset_freq, value > 0, 2});

// An entry names the member and the function that gives its number of elements: with n = 4 and
// ncnlin = 2, conf has 2 and conjac has 8. The first three also carry starts_warm as a condition.
constexpr Array arrays[] = {{state, all_constraints, starts_warm, Array::starts_cold},
                            {lambda, all_constraints, starts_warm},
                            {h, square_of_variables, starts_warm, Array::starts_cold},
                            {conf, nonlinear_constraints},
                            {conjac, jacobian_elements}};

// Either kind of printing is enough for the listing to name the output file.
bool prints_any(const Settings& o) { return prints(o) || !o.is(print_deriv, Xel_D_NoPrint); }
bool has_f_diff(const Settings& o) { return o[f_diff_int] > 0; }
// As the exact negation of has_f_diff, this makes a listing show either the interval or its AUTO
// line, never both or neither. The pair for c_diff_int works alike.
bool has_no_f_diff(const Settings& o) { return !has_f_diff(o); }
bool has_c_diff(const Settings& o) { return o[c_diff_int] > 0; }
bool has_no_c_diff(const Settings& o) { return !has_c_diff(o); }

// clang-format off
constexpr Line ucc_listing[] = {
    XM_PARAM_TITLE,
    XM_NUM_VAR,
    XM_NUM_LIN_CON, XM_NUM_NONLIN_CON,
    XM_START,
    XM_STEP_LIMIT, XM_MACH_PREC,
    XM_LIN_FEAS_TOL, XM_NONLIN_FEAS_TOL,
    XM_OPTIM_TOL, XM_LINESEARCH_TOL,
    XM_CRASH_TOL_L, XM_F_PREC,
    XM_INF_BOUND, XM_INF_STEP,
    XM_MAX_ITER_1, XM_MINOR_MAX_ITER,
    XM_HESSIAN, "\n",
    {XM_F_DIFF_INT, has_f_diff}, {XM_F_DIFF_INT_AUTO, has_no_f_diff}, {XM_C_DIFF_INT, has_c_diff},
    {XM_C_DIFF_INT_AUTO, has_no_c_diff},
    XM_OBJ_DERIV, XM_CON_DERIV,
    XM_VERIFY_GRAD, XM_PRINT_DERIV,
    XM_PRINT_LEVEL, XM_MINOR_PRINT_LEVEL,
    {XM_OUTFILE, prints_any},
    {XM_DEBUG, debugs},
};
// Differs from ucc_listing in where the line breaks around the sizes stand, and in the lines for
// h_reset_freq and h_unit_init.
constexpr Line unc_listing[] = {
    XM_PARAM_TITLE,
    XM_NUM_VAR_NONEWL,
    XM_NUM_LIN_CON, XM_NUM_NONLIN_CON,
    "\n",
    XM_START,
    XM_STEP_LIMIT, XM_MACH_PREC,
    XM_LIN_FEAS_TOL, XM_NONLIN_FEAS_TOL,
    XM_OPTIM_TOL, XM_LINESEARCH_TOL,
    XM_CRASH_TOL_L, XM_F_PREC,
    XM_INF_BOUND, XM_INF_STEP,
    XM_MAX_ITER_1, XM_MINOR_MAX_ITER,
    XM_HESSIAN, XM_H_RESET_FREQ,
    XM_H_UNIT_INIT,
    {XM_F_DIFF_INT, has_f_diff}, {XM_F_DIFF_INT_AUTO, has_no_f_diff}, {XM_C_DIFF_INT, has_c_diff},
    {XM_C_DIFF_INT_AUTO, has_no_c_diff},
    XM_OBJ_DERIV, XM_CON_DERIV,
    XM_VERIFY_GRAD, XM_PRINT_DERIV,
    XM_PRINT_LEVEL, XM_MINOR_PRINT_LEVEL,
    {XM_OUTFILE, prints_any},
    {XM_DEBUG, debugs},
};
// clang-format on

constexpr Member r = describe<double>("r", 63, 0);  // a keyword without a member
// Goes to nonlinear_program as not_in_files; the least-squares solver gives no such list.
constexpr const Member* ucc_fixed[] = {&print_fun, &r};

// ---- The estimator of derivatives ----

constexpr auto wanted = in_column(18, 5, Xel_Grad_HessDiag, Xel_HessFull, Xel_Grad_HessFull);
// print_deriv has other levels here than in the tables above; just Xel_D_NoPrint is common to
// both.
constexpr auto estimator_reports = in_column(14, 4, Xel_D_NoPrint, Xel_D_Print, Xel_D_Dbg);

// f_prec has its own entry here, with any positive value allowed, instead of the shared
// precision_of_f.
constexpr Option xac_options[] = {
    {print_deriv, estimator_reports, Xel_D_Print},
    {deriv_want, wanted, Xel_Grad_HessFull},
    {f_prec, value > 0, usual_f_prec},
    {use_hfwd_init, FALSE},
};

// These options include no print_level, so print_deriv alone decides whether the output file is
// listed.
bool prints_derivatives(const Settings& o) { return !o.is(print_deriv, Xel_D_NoPrint); }

// clang-format off
constexpr Line xac_listing[] = {
    XM_PARAM_TITLE,
    XM_DERIV_WANT, XM_USE_HFWD_INIT, "\n",
    XM_F_PREC_L, XM_MACH_PREC,
    XM_PRINT_DERIV_L, "\n",
    {XM_OUTFILE, prints_derivatives},
};
// clang-format on

constexpr const Member* xac_fixed[] = {&f_prec_used};

}  // namespace

constexpr Solver nonlinear_program{.name = "e04ucc",
                                   .long_name = "xel_opt_nlp",
                                   .options = ucc_options,
                                   .arrays = arrays,
                                   .listing = ucc_listing,
                                   .not_in_files = ucc_fixed};
// Shares arrays with nonlinear_program, so a change to that table reaches both solvers.
constexpr Solver nonlinear_least_squares{.name = "e04unc",
                                         .long_name = "xel_opt_nlin_lsq",
                                         .options = unc_options,
                                         .arrays = arrays,
                                         .listing = unc_listing};
constexpr Solver derivative_estimates{.name = "e04xac",
                                      .long_name = "xel_opt_estimate_deriv",
                                      .options = xac_options,
                                      .listing = xac_listing,
                                      .not_in_files = xac_fixed};

}  // namespace xel::optim
