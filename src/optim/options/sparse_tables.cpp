// The options of the sparse solvers.
#include <cstring>

#include "frame/output.hpp"
#include "optim/options/shared_tables.hpp"
#include "optim/options/solvers.hpp"

namespace xel::optim {

namespace {

using namespace option;

// ---- Both ----

double sure_pivot(const Settings&) { return eps_067; }

// A row of the options table can be a check like this one instead of an option; both tables here
// name it. It stops at the first name that is too long and reports that name's index, counted from
// 0.
bool short_names(const Settings& callers, const Report& report)
{
    // Without names there is nothing to check, and crnames must not be read.
    if (!has_names<Xel_Optim_Options>(callers)) return true;
    // The array must hold a pointer for each of the all_constraints(callers) elements, the same
    // count that gives state and lambda their lengths.
    char* const* const names = callers.as<Xel_Optim_Options>().crnames;
    // strnlen looks at 9 characters at most, which is enough to tell 8 from more. A name of 8
    // characters gives 8 and passes; one of 30 gives 9 and is refused, without being read to its
    // end.
    for (std::ptrdiff_t i = 0; i < all_constraints(callers); ++i)
        if (strnlen(names[i], 9) > 8) return report.refuse<XE_NAME_TOO_LONG>(i, 8);
    return true;
}

// Both solvers below name this table, so a change to a length or a condition here alters the
// arrays of both.
constexpr Array arrays[] = {{state, all_constraints, starts_warm, Array::starts_cold},
                            {lambda, all_constraints, starts_warm}};

// ---- Linear and convex quadratic programs ----

constexpr Choice problems[] = {{Xel_SparseFP, "FP"}, {Xel_SparseLP, "LP"}, {Xel_SparseQP, "QP"}};
constexpr auto levels = in_column(20, 10, Xel_NoPrint, Xel_Soln, Xel_Iter, Xel_Iter_Long, Xel_Soln_Iter,
                                  Xel_Soln_Iter_Long, Xel_Soln_Iter_Full);
constexpr auto scalings = in_column(16, 4, Xel_NoScale, Xel_RowColScale, Xel_ExtraScale);
constexpr auto crashes = in_column(16, 4, Xel_NoCrash, Xel_CrashOnce, Xel_CrashTwice);
// The texts have 13 characters each, padded by dots or a blank, so that what follows in the
// listing stays in its column.
constexpr Choice supplied[] = {{TRUE, "...  supplied"}, {FALSE, " not supplied"}};

// The default of prob follows from the sizes, and the Hessian is asked about first: ncolh = 3
// gives a QP even with iobj = 0. With ncolh = 0, iobj = 0 gives FP and iobj = 4 gives LP.
double kind(const Settings& o)
{
    return o.sizes.ncolh != 0 ? Xel_SparseQP : o.sizes.iobj == 0 ? Xel_SparseFP : Xel_SparseLP;
}
// Default of both ftol and optim_tol. With a precision near 1e-16 the root is about 1e-8, so that
// 1e-6 wins; the root would take over in an arithmetic with a precision coarser than 1e-12.
double tolerance(const Settings&) { return std::max(1e-6, std::sqrt(precision)); }
double superbasics(const Settings& o)
{
    // One more than the Hessian columns, but no more than there are variables: with n = 10, ncolh
    // = 3 gives 4 and ncolh = 10 gives 10. The 1.0 makes the sum a double, so that it can't
    // overflow an Integer. The 0 of a linear problem is below the row's own minimum of 1, but that
    // row applies to quadratic problems only.
    return o.sizes.ncolh == 0 ? 0 : std::min(o.sizes.ncolh + 1.0, 1.0 * o.sizes.n);
}

bool is_quadratic(const Settings& o) { return o.sizes.ncolh != 0; }
// The conditions that begin with caller_ look into the caller's record and not into the options in
// force, so they don't depend on how far the table has been worked through.
bool caller_starts_warm(const Settings& o) { return starts_warm(o.callers()); }
bool caller_starts_cold(const Settings& o) { return !starts_warm(o.callers()); }
// Asks for anything but Xel_NoScale, so a caller who leaves the scaling to its default still has
// scale_tol looked at.
bool caller_scales(const Settings& o) { return !o.callers().is(scale, Xel_NoScale); }
// Both must hold: a linear program or a cold start has no use for a number of superbasic variables
// from before.
bool has_superbasics(const Settings& o) { return is_quadratic(o) && caller_starts_warm(o); }

// The last run must have left the number of superbasic variables, or the caller gives it.
bool nsb_known(const Settings& callers, const Report& report)
{
    const auto count = static_cast<Integer>(callers[nsb]);
    // A cold start passes whatever nsb holds. A warm one passes with nsb = 0 and is refused with
    // nsb = -1.
    if (!starts_warm(callers) || count >= 0) return true;
    return report.refuse<XE_INT_OPT_ARG_LT>("options.nsb", count, "nsb", "0");
}

// The order of the rows is the order of the checks, and so decides which of several faults is
// reported. A check without braces belongs directly before the option that it guards: nsb_known
// before nsb, short_names before crnames.
constexpr Option nkc_options[] = {
    {prob, problems, kind, {.only_if = never, .only_in_calls = true}},
    {fcheck, (value >= 1).reports(XE_INT_OPT_ARG_LT), 60},
    {crash, crashes, Xel_CrashTwice, {.taken_if = caller_starts_cold}},
    {crash_tol, 0 <= value < 1, 0.1, {.taken_if = caller_starts_cold}},
    {reset_ftol, 0 < value < 10000000, 10000, {.in_files = (0 < value < 10000000).says("< reset_ftol < ")}},
    {factor_freq, (value >= 1).reports(XE_INT_OPT_ARG_LT), 100},
    {ftol, (value >= precision).reports(XE_INVALID_REAL_RANGE_F), tolerance},
    {inf_bound, value > 0, 1e20},
    {inf_step, value > 0, at_least_inf_bound},
    {max_iter, (value >= 0).reports(XE_INT_OPT_ARG_LT), five_per_constraint},
    {lu_factor_tol, value >= 1, 100},
    {lu_sing_tol, value > 0, sure_pivot},
    {lu_update_tol, value >= 1, 10},
    {optim_tol, (value >= precision).reports(XE_INVALID_REAL_RANGE_F), tolerance},
    {partial_price, (value >= 1).reports(XE_INT_OPT_ARG_LT), 10},
    {pivot_tol, value > 0, sure_pivot},
    {print_level, levels, Xel_Soln_Iter},
    {scale, scalings, Xel_ExtraScale},
    {scale_tol, 0 < value < 1, 0.9, {.only_if = caller_scales}},
    {max_sb, (value >= 1).reports(XE_INT_OPT_ARG_LT), superbasics, {.in_files = value > 0, .only_if = is_quadratic}},
    {start, cold_or_warm, Xel_Cold},
    nsb_known,
    {nsb, value >= 0, 0, {.only_if = has_superbasics}},
    short_names,
    {crnames, supplied, FALSE, {.only_if = caller_has_names<Xel_Optim_Options>}},
    {minimize, TRUE},
    {prob_name, "        "},
    {obj_name, "        "},
    {rhs_name, "        "},
    {range_name, "        "},
    {bnd_name, "        "},
    {sparse_lim1, value >= 0, 99999999, {.or_default = true}},  // restarts with more memory
    {sparse_lim2, value > 0, 0, {.or_default = true}},          // first length of the factors; 0: computed
    {sparse_lim3, value >= 0, 10, {.or_default = true}},        // compressions in one factorisation
    {sparse_lim4, value > 0, 15, {.or_default = true}},         // tries at a factorisation
};

// clang-format off
constexpr Line nkc_listing[] = {
    XM_PARAM_TITLE,
    XM_SPARSE_PROB_TYPE, XM_BIGNUM_VAR,
    XM_BIGNUM_LIN_CON, {XM_HESSIAN_COLUMNS, is_quadratic}, "\n\n",
    XM_PROB_NAME,
    XM_OBJ_NAME, XM_RHS_NAME,
    XM_RANGE_NAME, XM_BND_NAME,
    XM_NAMES,
    "\n",
    XM_MIN_OR_MAX, XM_START,
    XM_FTOL, XM_RESET_FTOL,
    XM_FCHECK, XM_FACTOR_FREQ,
    XM_SCALE, XM_SCALE_TOL,
    XM_OPTIM_TOL, XM_MAX_ITER,
    XM_CRASH, XM_CRASH_TOL,
    XM_PARTIAL_PRICE, XM_PIVOT_TOL,
    XM_SUPERBASICS_LIMIT, "\n",
    XM_INF_BOUND, XM_INF_STEP,
    XM_LU_FACTOR_TOL, XM_LU_UPDATE_TOL,
    XM_LU_SING_TOL, XM_MACH_PREC_L,
    XM_PRINT_LEVEL, "\n",
    {XM_OUTFILE, prints},
    XM_MEM_ALLOC,
    XM_STATE_L, XM_LAMBDA_L, "\n",
};
// clang-format on

// ---- Nonlinear programs ----

constexpr auto ugc_starts = in_column(0, 0, Xel_Cold, Xel_Warm);
// Shorter than the levels of the other solver: Xel_Iter_Long and Xel_Soln_Iter_Long are not among
// the choices here.
constexpr auto ugc_levels = in_column(19, 10, Xel_NoPrint, Xel_Soln, Xel_Iter, Xel_Soln_Iter, Xel_Soln_Iter_Full);
constexpr auto ugc_minor_levels = in_column(14, 5, Xel_NoPrint, Xel_Iter);
constexpr auto ugc_reports = in_column(19, 7, Xel_D_NoPrint, Xel_D_Print);
constexpr auto ugc_checks = in_column(16, 4, Xel_NoCheck, Xel_SimpleCheck, Xel_CheckObj, Xel_CheckCon, Xel_CheckObjCon);
// Xel_CrashThreeTimes exists for this solver alone and must stay in the list, because ugc_crash()
// gives it as a default.
constexpr auto ugc_crashes = in_column(20, 8, Xel_NoCrash, Xel_CrashOnce, Xel_CrashTwice, Xel_CrashThreeTimes);
constexpr auto storages = in_column(19, 3, Xel_HessianFull, Xel_HessianLimited);
constexpr auto directions = in_column(18, 5, Xel_Minimize, Xel_Maximize, Xel_FeasiblePoint);
// Both texts have 6 characters, as the %6.6s in ugc_listing expects. A longer text would be cut
// there, and a shorter one filled up with blanks on its left.
constexpr Choice truth[] = {{TRUE, "  TRUE"}, {FALSE, " FALSE"}};
// With 23 characters each, these fit the %23.23s of feas_exit in ugc_listing. The dots continue
// the leader that the format begins, so text and format must change together.
constexpr Choice dotted_truth[] = {{TRUE, "............       TRUE"}, {FALSE, "............      FALSE"}};
// These have 14 characters, one more than those of supplied, to fit the %14.14s behind "Names" in
// ugc_listing.
constexpr Choice ugc_supplied[] = {{TRUE, "....  supplied"}, {FALSE, "  not supplied"}};

bool is_nonlinear(const Settings& o) { return o.sizes.ncnlin > 0; }
// The exact opposite of is_nonlinear(), so that just one of the two "Nonlinear constraints" blocks
// in ugc_listing applies.
bool is_linear(const Settings& o) { return !is_nonlinear(o); }
template <int Nonlinear, int Linear>
double by_constraints(const Settings& o)
{
    // The first argument is for problems with nonlinear constraints, the second for those without:
    // by_constraints<50, 100> makes factor_freq 50 with ncnlin = 1 and 100 with ncnlin = 0. The
    // arguments are int, so a default with a fraction needs a function of its own.
    return is_nonlinear(o) ? Nonlinear : Linear;
}
// From slacks each equation takes an iteration, so that thousands would use up all that are allowed.
double ugc_crash(const Settings& o)
{
    constexpr double most_rows = 500;
    // The sum is taken as a double, so that two large counts can't overflow. With nclin = 300 and
    // ncnlin = 200 it is 500, which still starts from slacks; one more row gives
    // Xel_CrashThreeTimes. So does ncnlin = 0, however few the rows are.
    return is_nonlinear(o) && 1.0 * o.sizes.nclin + o.sizes.ncnlin <= most_rows ? Xel_NoCrash : Xel_CrashThreeTimes;
}
// The larger count and not the sum, because both are counted from the first column, as the
// defaults of the column checks show: nonln = 5 and njnln = 8 give 8.
double nonlinear_variables(const Settings& o) { return std::max(o.sizes.nonln, o.sizes.njnln); }
double of_objective(const Settings& o) { return o.sizes.nonln; }
double of_constraints(const Settings& o) { return o.sizes.njnln; }
// With 10 variables, 8 nonlinear ones give 9, and 10 give 10. Without any nonlinear variable the
// result is 1, which still satisfies the row's value > 0.
double some_superbasics(const Settings& o) { return std::min(nonlinear_variables(o) + 1, variables(o)); }
// The limit itself belongs to the full form: 74 nonlinear variables give Xel_HessianFull, 75 give
// Xel_HessianLimited.
double storage(const Settings& o) { return nonlinear_variables(o) <= 74 ? Xel_HessianFull : Xel_HessianLimited; }

// Takes f_prec from the caller's record, because the rows of f_diff_int and c_diff_int need it and
// stand before that of f_prec, when it isn't in force yet. The row of f_prec uses the same
// function for its default, so that all three agree.
double ugc_f_prec(const Settings& o)
{
    // has_callers() must come first: without a record there is nothing for callers() to look into.
    return o.has_callers() && o.callers().has(f_prec) ? o.callers()[f_prec] : eps_08;
}
// Balances the error of the function values, which grows as the interval shrinks, against that of
// the difference formula. An f_prec of 1e-12 gives 1e-6 here and 1e-4 for central differences,
// whose own error falls with the square of the interval. A root of a number between precision and
// 1 stays between them, and so within the row's range.
double forward_interval(const Settings& o) { return std::sqrt(ugc_f_prec(o)); }
double central_interval(const Settings& o) { return std::pow(ugc_f_prec(o), 1.0 / 3); }

// A check in the table, placed directly behind start: a file that can't be written is reported
// before a fault in any later option. Without an outfile there is nothing to try.
bool ugc_output(const Settings& callers, const Report& report)
{
    return !callers[outfile] || writable(callers.text(outfile), report);
}
bool shows_obj_check(const Settings& o)
{
    // Without nonlinear variables in the objective there are no columns to show, whatever
    // verify_grad says.
    return o.sizes.nonln > 0 && (o.is(verify_grad, Xel_SimpleCheck) || checks_objective(o));
}
bool shows_con_check(const Settings& o) { return o.is(verify_grad, Xel_SimpleCheck) || checks_constraints(o); }
// Checks start and stop together, as each limits the other, with nonln as the highest column. The
// rows of obj_check_start and obj_check_stop have no range of their own, so nothing else in the
// table judges them. When the objective isn't checked by columns, their values don't matter.
bool obj_range(const Settings& callers, const Report& report)
{
    return !checks_objective(callers) ||
           checked_range(callers, obj_check_start, obj_check_stop, callers.sizes.nonln, "nonln", report);
}
// The counterpart of obj_range() for the constraints, with njnln as the highest column.
bool con_range(const Settings& callers, const Report& report)
{
    return !checks_constraints(callers) ||
           checked_range(callers, con_check_start, con_check_stop, callers.sizes.njnln, "njnln", report);
}

// The messages of this solver have their own wording.
constexpr Range said(const Range& range, const char* relation)
{
    // The code depends on whether the range has an upper end: 0 <= value < 1 reports
    // XE_INVALID_REAL_RANGE_EE, value > 0 reports XE_INVALID_REAL_RANGE_E. The relation passed in
    // must repeat the range in words, since nothing derives one from the other.
    return range.says(relation).reports(range.has_high ? XE_INVALID_REAL_RANGE_EE : XE_INVALID_REAL_RANGE_E);
}

// Names are checked first here, while nkc_options checks them near its end, so the two solvers
// report a different fault first when a call has several. obj_range and con_range stand behind
// verify_grad, which decides whether they apply.
constexpr Option ugc_options[] = {
    short_names,
    {start, ugc_starts, Xel_Cold},
    ugc_output,
    {print_level, ugc_levels, Xel_Soln_Iter},
    {minor_print_level, ugc_minor_levels, Xel_NoPrint},
    {print_deriv, ugc_reports, Xel_D_Print},
    {verify_grad, ugc_checks, Xel_SimpleCheck},
    obj_range,
    con_range,
    {obj_check_start, 1},
    {obj_check_stop, of_objective},
    {con_check_start, 1},
    {con_check_stop, of_constraints},
    {f_diff_int, said(precision <= value < 1, "<= options.f_diff_int <"), forward_interval},
    {c_diff_int, said(precision <= value < 1, "<= options.c_diff_int <"), central_interval},
    {fcheck, (value >= 0).says("options.fcheck").reports(XE_INT_OPT_ARG_LT), 60},
    {crash, ugc_crashes, ugc_crash},
    {expand_freq, (value >= 0).says("options.expand_freq").reports(XE_INT_OPT_ARG_LT), 10000},
    {factor_freq, (value >= 0).says("options.factor_freq").reports(XE_INT_OPT_ARG_LT), by_constraints<50, 100>},
    {hess_freq, (value > 0).says("options.hess_freq >"), 99999999},
    {hess_update, (value >= 0).says("options.hess_update >="), 20},
    {iter_lim, (value > 0).says("options.iter_lim >"), 10000},
    {major_iter_lim, (value >= 0).says("options.major_iter_lim >="), 1000},
    {minor_iter_lim, (value >= 0).says("options.minor_iter_lim >="), 500},
    {part_price, (value > 0).says("options.part_price >"), by_constraints<1, 10>},
    {scale_opt, (0 <= value <= 2).says(" <= options.scale_opt <= "), by_constraints<1, 2>},
    {max_sb, (value > 0).says("options.max_sb >"), some_superbasics},
    {crash_tol, said(0 <= value < 1, " <= options.crash_tol < "), 0.1},
    {elastic_wt, said(value > 0, "options.elastic_wt >"), by_constraints<100, 1>},
    {f_prec, said(precision <= value < 1, " <= options.f_prec < "), ugc_f_prec},
    {inf_bound, said(value > 0, " options.inf_bound > "), 1e20},
    {linesearch_tol, said(0 <= value < 1, " <= options.linesearch_tol < "), 0.9},
    {lu_den_tol, said(value >= 0, " options.lu_den_tol >= "), 0.6},
    {lu_sing_tol, said(value > 0, " options.lu_sing_tol > "), sure_pivot},
    {lu_factor_tol, said(value >= 1, " options.lu_factor_tol >= "), by_constraints<5, 100>},
    {lu_update_tol, said(value >= 1, " options.lu_update_tol >= "), by_constraints<5, 10>},
    {major_feas_tol, said(value > precision, " options.major_feas_tol > "), root_precision},
    {major_opt_tol, said(value > 0, " options.major_opt_tol > "), root_precision},
    {major_step_lim, said(value > 0, " options.major_step_lim > "), 2},
    {minor_feas_tol, said(value > precision, " options.minor_feas_tol > "), root_precision},
    {minor_opt_tol, said(value > 0, " options.minor_opt_tol > "), root_precision},
    {pivot_tol, said(value > 0, " options.pivot_tol > "), sure_pivot},
    {scale_tol, said(0 < value < 1, " < options.scale_tol < "), 0.9},
    {nz_coef, said(value >= 1, " options.nz_coef >= "), 5},
    {unbounded_obj, said(value > 0, " options.unbounded_obj > "), 1e15},
    {inf_step, said(value > 0, " options.inf_step > "), at_least_inf_bound},
    {violation_limit, said(value > 0, " options.violation_limit > "), 10},
    {hess_storage, storages, storage},
    {direction, directions, Xel_Minimize},
    {nsb, 0, {.only_if = caller_starts_warm}},
    {crnames, ugc_supplied, FALSE, {.only_if = caller_has_names<Xel_Optim_Options>}},
    {obj_deriv, truth, TRUE},
    {con_deriv, truth, TRUE},
    {print_80ch, truth, TRUE},
    {deriv_linesearch, truth, TRUE},
    {feas_exit, dotted_truth, FALSE},
    {sparse_lim1, value >= 0, 99999999, {.or_default = true}},
    {sparse_lim2, value > 0, 0, {.or_default = true}},
    {sparse_lim3, value >= 0, 30, {.or_default = true}},
};

// Plain printf formats, where nkc_listing names messages. Literals without a comma between them
// form one format, so a comma put in or left out shifts the arguments of all that follow. The kind
// of each conversion is fixed too: %10ld takes a long and %10.2e a double. An entry in braces
// carries the condition under which it applies.
constexpr Line ugc_listing[] = {
    "\nParameters to %s\n--------------------\n",
    "\n Frequencies.\n"
    " fcheck.................. %10ld       expand_freq............ %10ld\n"
    " factor_freq............. %10ld",
    "\n\n QP subproblems.\n"
    " scale_tol............... %10.2e       minor_feas_tol......... %10.2e\n"
    " scale_opt............... %10ld       minor_opt_tol.......... %10.2e\n"
    " part_price.............. %10ld       crash_tol.............. %10.2e\n"
    " pivot_tol............... %10.2e       minor_print_level...%14.14s\n"
    " crash..........%s       elastic_wt............. %10.2e",
    "\n\n Derivatives.\n"
    " obj_deriv...............     %6.6s       con_deriv..............     %6.6s\n"
    " verify_grad........%16.16s       print_deriv....%19.19s",
    {"\n Start obj check at col.. %10ld       Stop obj check at col.. %10ld", shows_obj_check},
    {"\n Start con check at col.. %10ld       Stop con check at col.. %10ld", shows_con_check},
    "\n\n The SQP method.\n"
    " direction........%18.18s\n"
    " Nonlinear objective vars %10ld       major_opt_tol.......... %10.2e\n"
    " f_prec.................. %10.2e       inf_step............... %10.2e\n"
    " max_sb.................. %10ld       f_diff_int............. %10.2e\n"
    " unbounded_obj........... %10.2e       c_diff_int............. %10.2e\n"
    " major_step_lim.......... %10.2e       deriv_linesearch.......     %6.6s\n",
    " print_level.....%19.19s       major_iter_lim......... %10ld\n"
    " linesearch_tol.......... %10.2e       minor_iter_lim......... %10ld\n"
    " inf_bound............... %10.2e       iter_lim............... %10ld",
    "\n\n Hessian approximation.\n"
    " hess_storage....%19.19s       hess_update............ %10ld\n"
    " hess_freq............... %10ld",
    {"\n\n Nonlinear constraints.\n"
     " Nonlinear constraints... %10ld       major_feas_tol......... %10.2e\n"
     " Nonlinear Jacobian vars. %10ld       violation_limit........ %10.2e",
     is_nonlinear},
    {"\n Nonlinear constraints.\n"
     " Nonlinear constraints... %10ld",
     is_linear},
    "\n\n Miscellaneous.\n"
    " Variables............... %10ld       Linear constraints..... %10ld\n"
    " Nonlinear variables..... %10ld       Linear variables....... %10ld\n"
    " lu_factor_tol........... %10.2e       lu_sing_tol............ %10.2e\n"
    " lu_update_tol........... %10.2e       lu_den_tol............. %10.2e\n"
    " eps (machine precision). %10.2e                                  \n"
    " start...................  %9.9s       feas_exit..%23.23s",
    "\n Names................%14.14s       print_80ch.............     %6.6s",
    "\n outfile................. %10s",
    "\n\n Memory allocation.",
    "\n nz_coef................. %10.2e       Initial sizes of work arrays.",
    "\n state...................       %s       Integers............... %10ld",
    "\n lambda..................       %s       Reals.................. %10ld",
    "\n\n",
};

}  // namespace

// A constexpr object would be local to its file; the extern declaration in solvers.hpp, which must
// be included before this, makes it visible to the solver.
constexpr Solver sparse_quadratic_program{.name = "e04nkc",
                                          .long_name = "xel_opt_sparse_convex_qp",
                                          .options = nkc_options,
                                          .arrays = arrays,
                                          .listing = nkc_listing};
// Marked lists_itself because begin() isn't to print its listing: the formats in ugc_listing need
// arguments that the solver has to supply in their order.
constexpr Solver sparse_nonlinear_program{.name = "e04ugc",
                                          .long_name = "xel_opt_nlp_sparse",
                                          .options = ugc_options,
                                          .arrays = arrays,
                                          .listing = ugc_listing,
                                          .not_in_files = {},
                                          .lists_itself = true,
                                          .files_unchecked = true};

}  // namespace xel::optim
