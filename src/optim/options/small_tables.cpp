// The options of the solvers of unconstrained and bound-constrained problems.
#include "optim/options/shared_tables.hpp"
#include "optim/options/solvers.hpp"

namespace xel::optim {

namespace {

using namespace option;

// ---- Shared by most of them ----

constexpr auto levels = in_column(20, 6, Xel_NoPrint, Xel_Soln, Xel_Iter, Xel_Soln_Iter, Xel_Soln_Iter_Full);
// The width includes the blanks and dots in front. Xel_Lin_Deriv has 13 letters, so 3 places are
// left and get two dots and a blank; Xel_Lin_NoDeriv has 15 and gets one blank.
constexpr auto searches = in_column(16, 2, Xel_Lin_Deriv, Xel_Lin_NoDeriv);

// The floor of 50 holds up to 10 variables; 20 variables give 100.
double five_for_each(const Settings& o) { return std::max(50.0, 5.0 * o.sizes.n); }
double fifty_for_each(const Settings& o) { return std::max(50.0, 50.0 * o.sizes.n); }
// For a precision of 1e-16 this would be 1e-7.
double ten_root_precision(const Settings&) { return 10 * std::sqrt(precision); }

// A search along a line can be coarse, unless there is only that line.
double search_with_derivatives(const Settings& o) { return o.sizes.n == 1 ? 0 : 0.9; }
// With one variable the tolerance is 0, which asks for as exact a search as can be had. Otherwise
// 0.5 asks for a closer search than the 0.9 used with derivatives.
double search_on_values(const Settings& o) { return o.sizes.n == 1 ? 0 : 0.5; }
double search_by_minlin(const Settings& o)
{
    // This reads minlin as it is in force, so a table with this default needs its minlin row above
    // the one of linesearch_tol.
    return o.is(minlin, Xel_Lin_NoDeriv) ? search_on_values(o) : search_with_derivatives(o);
}

// No step may be shorter than the accuracy of the solution.
double accuracy_or_0(const Settings& o) { return o.has(optim_tol) ? o[optim_tol] : 0; }
// Where optim_tol isn't set, this takes the default that squares_accuracy would give it, so a
// step_max from a file is still held against a real bound.
double accuracy_or_root(const Settings& o) { return o.has(optim_tol) ? o[optim_tol] : std::sqrt(precision); }
// Special wants a function for the new value of the raised option. Here step_max goes to optim_tol
// itself: with step_max at 0.001, an optim_tol of 0.01 from a file takes it to 0.01.
double same(double value) { return value; }

constexpr Special lengthens_steps{.raises = &step_max, .raised_to = same, .raised_range = "optim_tol <= step_max"};
// The bound is looked up when the range is tested, from the options in force. The optim_tol row
// must therefore come before step_max, or the comparison would use a value not yet settled.
constexpr Range longer_than_accuracy = (value >= value_of<optim_tol>).says("optim_tol").reports(XE_2_REAL_ARG_LT);

// The strict lower triangle of a symmetric matrix: n = 4 gives 6. One variable has none, and the
// floor of 1 keeps the array from having no elements. The product is formed in double, so it can't
// overflow an Integer.
double off_diagonals(const Settings& o) { return std::max(1.0, 0.5 * o.sizes.n * (o.sizes.n - 1.0)); }

// ---- The simplex method ----

constexpr auto simplex_levels = with(levels, {Xel_Soln_Iter_Full, ".Xel_Soln_Iter_Full"});

// The floor applies up to 15 variables; 20 variables give 2000.
double simplex_evaluations(const Settings& o) { return std::max(1500.0, 100.0 * o.sizes.n); }

// optim_tol has no upper bound here, unlike in the other tables. For max_iter the range for files
// admits 0, while that for a call starts above it.
constexpr Option simplex_options[] = {
    {print_level, simplex_levels, Xel_Soln_Iter},
    {max_iter, value > 0, simplex_evaluations, {.in_files = value >= 0}},
    {optim_tol,
     (value >= precision).says("optim_tol >= "),
     root_precision,
     {.in_files = (value >= precision).says("optim_tol >= ", "options.optim_tol")}},
};

// clang-format off
constexpr Line simplex_listing[] = {
    XM_PARAM_TITLE,
    XM_NUM_VAR,
    XM_OPTIM_TOL, XM_MAX_ITER,
    XM_PRINT_LEVEL, XM_MACH_PREC,
    {XM_OUTFILE, prints},
};
// clang-format on

// ---- Conjugate gradients ----

constexpr auto cg_checks = in_column(17, 3, Xel_NoCheck, Xel_SimpleCheck, Xel_CheckObj);

// Several defaults and ranges look at rows above them, so the order matters. The default of
// optim_tol is f_prec to the power 0.8 (1e-10 gives 1e-8); the range of obj_check_stop starts at
// obj_check_start; both of these look at verify_grad; and debug_iter needs debug and max_iter.
// With 20 variables, max_iter is 100 by default, and without debugging debug_iter becomes 101. The
// first four levels leave out Xel_Soln_Iter_Full.
constexpr Option cg_options[] = {
    {print_level, Choices(levels).first(4), Xel_Soln_Iter},
    {verify_grad, cg_checks, Xel_SimpleCheck},
    {max_iter, value >= 0, five_for_each},
    {max_line_step, value > 0, 1e10},
    precision_of_f,
    {linesearch_tol, 0 <= value < 1, 0.9},
    optimality_within_precision,
    {f_est, any_number, unset_number},
    first_checked<obj_check_start, obj_check_stop>,
    last_checked<obj_check_start, obj_check_stop>,
    {print_gcheck, TRUE},
    {debug, narrow_truth, FALSE},
    first_traced,
};

// The preset of f_est is unset_number, so without a value from the caller there is nothing to
// show.
bool estimated(const Settings& o) { return o.has(f_est); }
// The counterpart of estimated: exactly one of the two holds, so cg_listing shows either f_est or
// blanks in its place, and f_prec keeps its column.
bool not_estimated(const Settings& o) { return !o.has(f_est); }
// The results of the derivative check may be printed even at Xel_NoPrint, so the output file is
// then listed too.
bool cg_prints(const Settings& o) { return prints(o) || o[print_gcheck]; }

// clang-format off
constexpr Line cg_listing[] = {
    XM_PARAM_TITLE,
    XM_NUM_VAR,
    XM_MAX_LINE_STEP, XM_MACH_PREC,
    XM_OPTIM_TOL, XM_LINESEARCH_TOL,
    {XM_F_EST, estimated}, {"                                  ", not_estimated}, XM_F_PREC,
    XM_VERIFY_GRAD, XM_MAX_ITER,
    XM_PRINT_LEVEL, XM_PRINT_GCHECK,
    {XM_OUTFILE, cg_prints},
    {XM_DEBUG, debugs},
};
// clang-format on

// ---- Sums of squares ----

// The caller's own v comes with its trailing dimension; for one of the library that is n.
double width(const Settings& o)
{
    // Without a caller's record there is no v of the caller's either.
    if (!o.has_callers()) return o.sizes.n;
    const auto& record = o.callers().as<Xel_Optim_Options>();
    // A v that differs from v_shadow is the caller's own. With n = 3 and such a v of tdv 5, the
    // width is 5; with a null v or the library's it is 3, in line with the n * n elements in
    // squares_arrays.
    return record.v != nullptr && record.v != record.v_shadow ? record.tdv : o.sizes.n;
}

constexpr Option level{print_level, levels, Xel_Soln_Iter};
constexpr Option squares_iterations{max_iter, value >= 0, five_for_each};
// The lower bound is ten times that of bounds_accuracy. An optim_tol from a file can also push up
// step_max, through lengthens_steps.
constexpr Option squares_accuracy{optim_tol, 10 * precision <= value < 1, root_precision, lengthens_steps};
// As never is false, judge passes over the caller's tdv and the result of width comes into force.
// It goes back to the caller's record when the call ends.
constexpr Option width_of_v{tdv, width, {.only_if = never, .only_in_calls = true}};

// There is no minlin here, so the default of linesearch_tol depends on the number of variables
// alone: 0 for one, else 0.5.
constexpr Option fcc_options[] = {
    level,
    squares_iterations,
    squares_accuracy,
    {linesearch_tol, 0 <= value < 1, search_on_values},
    {step_max, longer_than_accuracy, 1e5, {.in_files = value >= accuracy_or_root}},
    width_of_v,
};
// minlin stands before linesearch_tol because search_by_minlin reads it: for several variables the
// default is 0.9 with Xel_Lin_Deriv and 0.5 with Xel_Lin_NoDeriv.
constexpr Option gbc_options[] = {
    level,
    {minlin, searches, Xel_Lin_Deriv},
    squares_iterations,
    squares_accuracy,
    {linesearch_tol, 0 <= value < 1, search_by_minlin},
    {step_max, longer_than_accuracy, 1e5, {.in_files = value >= accuracy_or_0}},
    {deriv_check, TRUE},
    width_of_v,
};

// Neither array has a condition for reading, so nothing is carried over from an earlier run: the
// library's arrays are renewed at each call, and those of the caller's own are used as they are.
constexpr Array squares_arrays[] = {{s, variables}, {v, square_of_variables}};

// clang-format off
constexpr Line fcc_listing[] = {
    XM_PARAM_TITLE,
    XM_NUM_RESIDUALS, XM_NUM_VAR,
    XM_OPTIM_TOL, XM_LINESEARCH_TOL,
    XM_STEP_MAX, XM_MAX_ITER,
    XM_PRINT_LEVEL, XM_MACH_PREC,
    {XM_OUTFILE, prints},
    XM_MEM_ALLOC,
    XM_S,
    XM_V,
};
constexpr Line gbc_listing[] = {
    XM_PARAM_TITLE,
    XM_NUM_RESIDUALS, XM_NUM_VAR,
    XM_MINLIN, XM_MACH_PREC,
    XM_OPTIM_TOL, XM_LINESEARCH_TOL,
    XM_STEP_MAX, XM_MAX_ITER,
    XM_PRINT_LEVEL, XM_DERIV_CHECK,
    {XM_OUTFILE, prints},
    XM_MEM_ALLOC,
    XM_S,
    XM_V,
};
// clang-format on

constexpr const Member* squares_fixed[] = {&tdv, &print_fun};

// ---- Simple bounds ----

constexpr Choice initial_states[] = {{Xel_Init_None, "...... Xel_Init_None"},
                                     {Xel_Init_F_G_H, "....  Xel_Init_F_G_H"},
                                     {Xel_Init_All, "......  Xel_Init_All"},
                                     {Xel_Init_H_S, ".....  Xel_Init_H_S"}};
// Without Xel_Init_F_G_H, which is picked out by its place: reordering initial_states would change
// what this solver accepts.
constexpr Choice jbc_states[] = {initial_states[0], initial_states[2], initial_states[3]};

// What a run takes over from an earlier one: all, or only the Hessian's diagonal.
bool continues(const Settings& o) { return o.is(init_state, Xel_Init_All) || o.is(init_state, Xel_Init_H_S); }
// True for each state but Xel_Init_None. Xel_Init_F_G_H brings the diagonal alone, without hesl
// and state.
bool has_diagonal(const Settings& o) { return continues(o) || o.is(init_state, Xel_Init_F_G_H); }

// Tells two states apart and calls everything else Xel_Init_H_S, so it may be used only after
// continues has held.
const char* named(const Settings& callers)
{
    return callers.is(init_state, Xel_Init_All) ? "Xel_Init_All" : "Xel_Init_H_S";
}
// A row of its own in jbc_options, behind init_state: by then a state outside jbc_states has been
// refused. It gets the caller's record, not the options in force, and isn't run when there is no
// such record.
bool jbc_has_arrays(const Settings& callers, const Report& report)
{
    if (!continues(callers) || (callers[delta] && callers[hesd] && callers[hesl] && callers[state])) return true;
    return report.refuse<XE_NO_MEM>(named(callers), "delta, hesd, hesl and state");
}
bool kbc_has_arrays(const Settings& callers, const Report& report)
{
    // Xel_Init_F_G_H needs hesd alone; the two continuing states need hesl and state besides. So
    // hesd without hesl passes for the first and fails for Xel_Init_H_S.
    if (!has_diagonal(callers) || (callers[hesd] && (!continues(callers) || (callers[hesl] && callers[state]))))
        return true;
    // When the state doesn't continue, it can only be Xel_Init_F_G_H here, since Xel_Init_None has
    // returned above. That is why its name is written out.
    if (continues(callers)) report.error<XE_NO_MEM>(named(callers), "hesd, hesl and state");
    else report.error<XE_INIT_MEM>("Xel_Init_F_G_H", "hesd");
    return false;
}
// The comparison becomes 1 or 0, the default of deriv_check. Xel_Init_F_G_H also gives 0, though
// it continues nothing. It reads init_state, whose row must come first.
double unless_continued(const Settings& o) { return o.is(init_state, Xel_Init_None); }

constexpr Option bounds_accuracy{optim_tol, precision <= value < 1, ten_root_precision, lengthens_steps};
// A call compares with the optim_tol in force; a file compares with one that has been set, and
// else merely refuses negative steps.
constexpr Option longest_step{step_max, longer_than_accuracy, 1e5, {.in_files = value >= accuracy_or_0}};

// Files may name any of the four initial states, but a call takes only those in jbc_states.
constexpr Option jbc_options[] = {
    {init_state, jbc_states, Xel_Init_None, {.choices_in_files = initial_states}},
    jbc_has_arrays,
    level,
    {max_iter, value >= 0, fifty_for_each},
    bounds_accuracy,
    {linesearch_tol, 0 <= value < 1, search_on_values},
    longest_step,
    {f_est, any_number, unset_number},
    {local_search, TRUE},
};
// init_state leads because the array check and the default of deriv_check depend on it.
constexpr Option kbc_options[] = {
    {init_state, initial_states, Xel_Init_None},
    kbc_has_arrays,
    level,
    {minlin, searches, Xel_Lin_Deriv},
    {max_iter, value >= 0, fifty_for_each},
    bounds_accuracy,
    {linesearch_tol, 0 <= value < 1, search_by_minlin},
    longest_step,
    {f_est, any_number, unset_number},
    {local_search, TRUE},
    {deriv_check, unless_continued},
};
// With neither init_state nor minlin, each run starts afresh, and the line search default is 0.9,
// or 0 for one variable.
constexpr Option lbc_options[] = {
    level,           {max_iter, value >= 0, fifty_for_each},
    bounds_accuracy, {linesearch_tol, 0 <= value < 1, search_with_derivatives},
    longest_step,    {deriv_check, TRUE},
};

// For n = 4 these hold 4, 4, 6 and 4 elements. When the run continues, the contents are kept, and
// the library's arrays must have exactly these lengths.
constexpr Array jbc_arrays[] = {{delta, variables, continues},
                                {hesd, variables, continues},
                                {hesl, off_diagonals, continues},
                                {state, variables, continues}};
// hesd has the wider condition: with Xel_Init_F_G_H it is kept as input, while the library's hesl
// and state are renewed.
constexpr Array kbc_arrays[] = {
    {hesd, variables, has_diagonal}, {hesl, off_diagonals, continues}, {state, variables, continues}};
constexpr Array lbc_arrays[] = {{hesd, variables}, {hesl, off_diagonals}, {state, variables}};

// clang-format off
constexpr Line jbc_listing[] = {
    XM_PARAM_TITLE,
    XM_NUM_VAR,
    XM_OPTIM_TOL, XM_LINESEARCH_TOL,
    {XM_F_EST, estimated}, {"\n", estimated},
    XM_STEP_MAX, XM_MAX_ITER,
    XM_INIT_STATE, XM_LOCAL_SEARCH,
    XM_PRINT_LEVEL, XM_MACH_PREC,
    {XM_OUTFILE, prints},
    XM_MEM_ALLOC,
    XM_DELTA,
    XM_STATE,
    XM_HESL, XM_HESD,
};
// The line break shares the condition of f_est, so without an estimate both vanish and no empty
// line is left.
constexpr Line kbc_listing[] = {
    XM_PARAM_TITLE,
    XM_NUM_VAR,
    XM_OPTIM_TOL, XM_LINESEARCH_TOL,
    {XM_F_EST, estimated}, {"\n", estimated},
    XM_STEP_MAX, XM_MAX_ITER,
    XM_INIT_STATE, XM_LOCAL_SEARCH,
    XM_MINLIN, XM_DERIV_CHECK,
    XM_PRINT_LEVEL, XM_MACH_PREC,
    {XM_OUTFILE, prints},
    XM_MEM_ALLOC,
    XM_STATE,
    XM_HESL, XM_HESD,
};
constexpr Line lbc_listing[] = {
    XM_PARAM_TITLE,
    XM_NUM_VAR,
    XM_OPTIM_TOL, XM_LINESEARCH_TOL,
    XM_STEP_MAX, XM_MAX_ITER,
    XM_PRINT_LEVEL, XM_MACH_PREC,
    XM_DERIV_CHECK_2,
    {XM_OUTFILE, prints},
    XM_MEM_ALLOC,
    XM_STATE,
    XM_HESL, XM_HESD,
};
// clang-format on

}  // namespace

// A Solver holds spans, which point to the tables and don't copy them. The tables must therefore
// live as long as the program, as they do at namespace scope.
constexpr Solver simplex{
    .name = "e04ccc", .long_name = "xel_opt_simplex", .options = simplex_options, .listing = simplex_listing};
constexpr Solver conjugate_gradients{
    .name = "e04dgc", .long_name = "xel_opt_conj_grad", .options = cg_options, .listing = cg_listing};
// With lists_itself, begin prints no listing; the solver has to call SolverCall::list when its
// further checks are done. tdv is in squares_fixed because it follows from v and can't be chosen
// in a file.
constexpr Solver sum_of_squares{.name = "e04fcc",
                                .long_name = "xel_opt_lsq_noderiv",
                                .options = fcc_options,
                                .arrays = squares_arrays,
                                .listing = fcc_listing,
                                .not_in_files = squares_fixed,
                                .lists_itself = true};
constexpr Solver sum_of_squares_with_derivatives{.name = "e04gbc",
                                                 .long_name = "xel_opt_lsq_deriv",
                                                 .options = gbc_options,
                                                 .arrays = squares_arrays,
                                                 .listing = gbc_listing,
                                                 .not_in_files = squares_fixed,
                                                 .lists_itself = true};
// not_in_files keeps its default, so print_fun and the arrays are what files can't set.
constexpr Solver bound_constrained{.name = "e04jbc",
                                   .long_name = "xel_opt_bounds_noderiv",
                                   .options = jbc_options,
                                   .arrays = jbc_arrays,
                                   .listing = jbc_listing};
constexpr Solver bound_constrained_with_derivatives{.name = "e04kbc",
                                                    .long_name = "xel_opt_bounds_deriv",
                                                    .options = kbc_options,
                                                    .arrays = kbc_arrays,
                                                    .listing = kbc_listing};
constexpr Solver bound_constrained_with_hessian{.name = "e04lbc",
                                                .long_name = "xel_opt_bounds_2_deriv",
                                                .options = lbc_options,
                                                .arrays = lbc_arrays,
                                                .listing = lbc_listing};

}  // namespace xel::optim
