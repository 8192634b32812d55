// The options of the dense solvers of linear and quadratic programs and of constrained linear least squares.
#include <algorithm>

#include "optim/options/precision_powers.hpp"
#include "optim/options/shared_tables.hpp"
#include "optim/options/solvers.hpp"

namespace xel::optim {

namespace {

using namespace option;

// ---- Linear programs ----

constexpr auto lp_kinds = in_column(10, 0, Xel_FP, Xel_LP);

// Each row gives a member, the values it accepts, its usual value and, in braces, exceptions to
// these. The comparisons are overloaded and build a range object, which is why a chain such as 0 <
// value < 10000000 works here; on plain numbers it would compare a truth value with the upper
// limit. Strict and weak signs matter: reset_ftol runs from 1 to 9999999, and a crash_tol of 0 or
// 1 fits the general range but not the narrower one for option files.
constexpr Option lp_options[] = {
    {prob, lp_kinds, Xel_LP},
    {start, cold_or_warm, Xel_Cold},
    {print_level, dense_levels, Xel_Soln_Iter},
    {max_iter, value >= 0, five_per_constraint},
    {fcheck, value >= 1, 50},
    {reset_ftol, 0 < value < 10000000, 5},
    {crash_tol, 0 <= value <= 1, 0.01, {.in_files = 0 < value < 1}},
    {ftol, value > 0, root_precision, {.in_files = 0 < value < 1}},
    {optim_tol, (value >= precision).reports(XE_INVALID_REAL_RANGE_F), eps_08},
    {inf_bound, value > 0, 1e20},
    {inf_step, value > 0, at_least_inf_bound},
    {min_infeas, FALSE},
    {debug, narrow_truth, FALSE},
    first_traced,
};

// clang-format off
constexpr Line lp_listing[] = {
    XM_PARAM_TITLE,
    XM_NUM_LIN_CON, XM_NUM_VAR,
    XM_PROB, XM_START,
    XM_FTOL, XM_RESET_FTOL,
    XM_FCHECK, XM_CRASH_TOL,
    XM_INF_BOUND, XM_INF_STEP,
    XM_MAX_ITER_1, XM_MACH_PREC,
    XM_OPTIM_TOL, "    ", XM_MIN_INFEAS,
    XM_PRINT_LEVEL, "\n",
    {XM_OUTFILE, prints},
    {XM_DEBUG, debugs},
    XM_MEM_ALLOC,
    XM_STATE,
    XM_AX, XM_LAMBDA,
};
// clang-format on

// ---- Quadratic programs ----

constexpr Choice qp_kinds[] = {{Xel_FP, "   Xel_FP"},   {Xel_LP, "   Xel_LP"},   {Xel_QP1, "  Xel_QP1"},
                               {Xel_QP2, "   Xel_QP2"}, {Xel_QP3, "   Xel_QP3"}, {Xel_QP4, "   Xel_QP4"}};

// Defined by exclusion, so every kind but Xel_FP and Xel_LP counts, including Xel_LS1 to Xel_LS4.
// The listing of the least squares solver relies on that for its line on matrix rows.
bool has_hessian(const Settings& o) { return !o.is(prob, Xel_FP) && !o.is(prob, Xel_LP); }
// With n = 8 this gives 8 for Xel_QP1 to Xel_QP4 and 0 for Xel_FP and Xel_LP.
double rows_of_hessian(const Settings& o) { return has_hessian(o) ? o.sizes.n : 0; }
// Looks at what the caller gave, not at the settled value. With n = 8, an hrows of 3 counts, while
// 0, 8 and 12 do not and leave the usual value in force.
bool fewer_rows(const Settings& o) { return 0 < o.callers()[hrows] && o.callers()[hrows] < o.sizes.n; }
// Unlike hrows, max_df may equal n. The lower limit is not tested here, since the range in the
// table has it.
bool at_most_variables(const Settings& o) { return o.callers()[max_df] <= o.sizes.n; }
// A Hessian of r rows leaves the rest of the space flat: the method meets at most one direction of that.
double reduced_size(const Settings& o) { return o[hrows] == 0 ? o.sizes.n : std::min<double>(o.sizes.n, o[hrows] + 1); }

// The order of rows carries meaning: the usual hrows is worked out from prob, and the usual max_df
// from hrows, so prob, hrows and max_df must keep this sequence. With n = 8, an hrows of 3 gives a
// max_df of min(8, 4) = 4, an hrows of 8 gives min(8, 9) = 8, and an hrows of 0 gives 8.
constexpr Option qp_options[] = {
    {prob, qp_kinds, Xel_QP2},
    {start, cold_or_warm, Xel_Cold},
    {print_level, dense_levels, Xel_Soln_Iter},
    {hrows, (value >= 0).says("n >= hrows >="), rows_of_hessian, {.taken_if = fewer_rows}},
    {max_df, (value >= 1).says("n >= max_df >="), reduced_size, {.taken_if = at_most_variables}},
    {fmax_iter, value >= 0, five_per_constraint},
    {max_iter, value >= 0, five_per_constraint},
    {fcheck, value >= 1, 50},
    {reset_ftol, 0 < value < 10000000, 5},
    {crash_tol, 0 <= value <= 1, 0.01, {.in_files = 0 < value < 1}},
    {rank_tol, 0 <= value < 1, 100 * precision},
    {ftol, value > 0, root_precision, {.in_files = 0 < value < 1}},
    {optim_tol, (value >= precision).reports(XE_INVALID_REAL_RANGE_F), eps_08},
    {inf_bound, value > 0, 1e20},
    {inf_step, value > 0, at_least_inf_bound},
    {min_infeas, FALSE},
    {debug, FALSE},
    first_traced,
};

// clang-format off
constexpr Line qp_listing[] = {
    XM_PARAM_TITLE,
    XM_NUM_LIN_CON, XM_NUM_VAR,
    XM_PROB, XM_START,
    XM_FTOL, XM_RESET_FTOL,
    XM_RANK_TOL, XM_CRASH_TOL,
    XM_FCHECK, XM_MAX_DF,
    XM_INF_BOUND, XM_INF_STEP,
    XM_FMAX_ITER, XM_MAX_ITER,
    XM_HROWS, XM_MACH_PREC,
    XM_OPTIM_TOL, "    ", XM_MIN_INFEAS,
    XM_PRINT_LEVEL, "\n",
    {XM_OUTFILE, prints},
    {XM_DEBUG, debugs},
    XM_MEM_ALLOC,
    XM_STATE,
    XM_AX, XM_LAMBDA,
};
// clang-format on

// ---- Constrained linear least squares ----

constexpr auto ls_kinds =
    in_column(10, 0, Xel_FP, Xel_LP, Xel_QP1, Xel_QP2, Xel_QP3, Xel_QP4, Xel_LS1, Xel_LS2, Xel_LS3, Xel_LS4);

// The usual rank_tol depends on the kind of problem, so prob has to be settled before it.
double ls_rank_tolerance(const Settings& o)
{
    const bool squares_only = o.is(prob, Xel_QP3) || o.is(prob, Xel_LS1) || o.is(prob, Xel_LS3);
    // The second tolerance is far coarser, because the root is taken before scaling: were
    // precision 1e-16, the results would be 1e-14 and 1e-7.
    return squares_only ? 100 * precision : 10 * std::sqrt(precision);
}

// The range of rank_tol excludes 0 here, though the quadratic solver accepts it. Its usual value
// is a function because it varies with prob, which stands first for that reason.
constexpr Option ls_options[] = {
    {prob, ls_kinds, Xel_LS1},
    {start, cold_or_warm, Xel_Cold},
    {print_level, dense_levels, Xel_Soln_Iter},
    {fmax_iter, value >= 0, five_per_constraint},
    {max_iter, value >= 0, five_per_constraint},
    {crash_tol, 0 <= value <= 1, 0.01, {.in_files = 0 < value < 1}},
    {rank_tol, 0 < value < 1, ls_rank_tolerance},
    {ftol, value > 0, root_precision, {.in_files = 0 < value < 1}},
    {inf_bound, value > 0, 1e20},
    {inf_step, value > 0, at_least_inf_bound},
    {hessian, FALSE},
};

// clang-format off
constexpr Line ls_listing[] = {
    XM_PARAM_TITLE,
    XM_NUM_LIN_CON, XM_NUM_VAR_NONEWL,
    {XM_NUM_MAT_ROWS, has_hessian}, {"\n", has_hessian},
    "\n",
    XM_PROB, XM_START,
    XM_FTOL, XM_RANK_TOL_R,
    XM_CRASH_TOL_L, XM_HESSIAN_R,
    XM_INF_BOUND, XM_INF_STEP,
    XM_FMAX_ITER, XM_MAX_ITER,
    XM_MACH_PREC_L,
    XM_PRINT_LEVEL, "\n",
    {XM_OUTFILE, prints},
    XM_MEM_ALLOC,
    XM_STATE,
    XM_AX, XM_LAMBDA,
};
// clang-format on

// ---- All three ----

constexpr Array arrays[] = {
    {state, all_constraints, starts_warm, Array::refused}, {ax, linear_constraints}, {lambda, all_constraints}};

// None of these members has a row in the least squares table. They are listed by address, so an
// entry means this very member and not one with an equal name in another record.
constexpr const Member* ls_fixed[] = {&print_fun, &hrows,      &debug,      &fcheck,
                                      &max_df,    &debug_iter, &min_infeas, &reset_ftol};

}  // namespace

// A constexpr object at namespace scope is local to its file unless an earlier declaration made it
// extern, so such a declaration must be seen before these definitions.
constexpr Solver linear_program{
    .name = "e04mfc", .long_name = "xel_opt_lp", .options = lp_options, .arrays = arrays, .listing = lp_listing};
constexpr Solver quadratic_program{
    .name = "e04nfc", .long_name = "xel_opt_qp", .options = qp_options, .arrays = arrays, .listing = qp_listing};
// Shares its arrays with the two solvers above, so a change to that table reaches all three. Only
// this one names members that option files may not set.
constexpr Solver linear_least_squares{.name = "e04ncc",
                                      .long_name = "xel_opt_lin_lsq",
                                      .options = ls_options,
                                      .arrays = arrays,
                                      .listing = ls_listing,
                                      .not_in_files = ls_fixed};

}  // namespace xel::optim
