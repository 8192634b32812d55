// What all solvers have in common: their options on entry, the listing, the arrays in the caller's record.
#include "optim/options/solver_call.hpp"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <string>

#include "optim/options/bounds.hpp"
#include "optim/options/solvers.hpp"
#include "support/error_record.hpp"
#include "support/temporary_file.hpp"

using namespace xel::optim;
using xel::Report;
using xel::test::ErrorRecord;
using xel::test::TemporaryFile;

namespace {

// The hexadecimal literal is 1.0009765625 times 2 to the power -53, about 1.11131e-16. The
// tolerances expected below are derived from it, and the refusal of a smaller optim_tol prints it
// as the bound.
constexpr double eps = 0x1.004p-53;

// A caller's record that is ready for use: initialised, with the listing turned off so that only
// the tests that want one produce output. The destructor releases what the library has put into
// it, so a test may leave at any point.
struct Record : Xel_Optim_Options {
    Record()
    {
        e04xxc(this);
        list = FALSE;
    }
    ~Record() { xel::optim::free_arrays<Xel_Optim_Options>(*this); }
};

// The options that a solver would work with, or the message of the refusal.
struct Outcome {
    Xel_Optim_Options in_force;
    ErrorRecord fail;
};
// Runs only the checking of the options, without begin, so no solver arrays are needed. After a
// refusal finish is skipped, fail holds the error, and in_force is whatever had been settled by
// then.
Outcome take(const Solver& solver, const Sizes& sizes, Xel_Optim_Options* callers)
{
    Outcome outcome;
    const Report report(solver.name, &outcome.fail);
    SolverCall<Xel_Optim_Options> call(solver, sizes, callers, nullptr, report);
    if (call.take_options()) call.finish();
    outcome.in_force = call.options;
    return outcome;
}

TEST(SolverOptions, DefaultsFollowTheProblem)
{
    const Xel_Optim_Options lp = take(linear_program, {.n = 10, .nclin = 5}, nullptr).in_force;
    EXPECT_EQ(lp.prob, Xel_LP);
    // This is 5 * (n + nclin) = 5 * (10 + 5). For small problems there is a floor of 50, as the
    // listing test below shows with n = 3, where the product is only 15. The default of debug_iter
    // is one more than this limit.
    EXPECT_EQ(lp.max_iter, 75);
    EXPECT_EQ(lp.debug_iter, 76);
    EXPECT_DOUBLE_EQ(lp.ftol, std::sqrt(eps));
    EXPECT_NEAR(lp.optim_tol, std::pow(eps, 0.8), 1e-26);  // 0.8 is no double
    EXPECT_STREQ(lp.outfile, "stdout");

    Record record;
    record.inf_bound = 1e30;
    record.hrows = 3;
    const Xel_Optim_Options qp = take(quadratic_program, {.n = 5}, &record).in_force;
    // An inf_step that was not given follows the caller's inf_bound instead of the usual 1e20.
    EXPECT_EQ(qp.inf_step, 1e30);
    EXPECT_EQ(qp.hrows, 3);
    EXPECT_EQ(qp.max_df, 4) << "the reduced Hessian of three rows and one flat direction";
    record.prob = Xel_LP;
    record.hrows = 0;
    // For a linear program the rule of hrows + 1 does not apply: the result is n = 5, not 0 + 1.
    EXPECT_EQ(take(quadratic_program, {.n = 5}, &record).in_force.max_df, 5);

    Record sparse;
    sparse.f_prec = 1e-10;
    sparse.inf_bound = 1e25;
    const Xel_Optim_Options ugc = take(sparse_nonlinear_program, {.n = 90, .nclin = 1, .nonln = 75}, &sparse).in_force;
    // The difference interval is the square root of f_prec, here that of 1e-10.
    EXPECT_DOUBLE_EQ(ugc.f_diff_int, 1e-5);
    EXPECT_EQ(ugc.inf_step, 1e25);
    EXPECT_EQ(ugc.hess_storage, Xel_HessianLimited);
    // One more than the 75 nonlinear variables, and not the full n = 90.
    EXPECT_EQ(ugc.max_sb, 76);
    sparse.nsb = 4;
    // A cold start discards the caller's nsb; only the warm start below takes over the 4.
    EXPECT_EQ(take(sparse_quadratic_program, {.n = 5, .nclin = 1, .ncolh = 5}, &sparse).in_force.nsb, 0);
    sparse.start = Xel_Warm;
    EXPECT_EQ(take(sparse_quadratic_program, {.n = 5, .nclin = 1, .ncolh = 5}, &sparse).in_force.nsb, 4);
    // The record still holds f_prec = 1e-10, and the tolerance is that to the power 0.8, so 1e-8.
    EXPECT_FLOAT_EQ(take(nonlinear_program, {.n = 5}, &sparse).in_force.optim_tol, 1e-8);

    record.prob = Xel_QP2;
    // The default depends on the kind of problem: with Xel_QP2 it is built on the square root of
    // eps, with the default kind on eps itself.
    EXPECT_DOUBLE_EQ(take(linear_least_squares, {.n = 5, .m = 5}, &record).in_force.rank_tol, 10 * std::sqrt(eps));
    EXPECT_DOUBLE_EQ(take(linear_least_squares, {.n = 5, .m = 5}, nullptr).in_force.rank_tol, 100 * eps);
}

TEST(SolverOptions, TheFirstFaultIsRefusedByName)
{
    struct Case {
        const Solver& solver;
        // The lambdas below capture nothing, so they convert to this plain function pointer, which
        // also fixes the type of their auto parameter.
        void (*spoil)(Xel_Optim_Options& o);
        Integer code;
        const char* message;
    };
    // Each case spoils an otherwise default record for a problem with n = 2, and message is an
    // excerpt of the expected text. Where two members are bad, as with prob and max_iter, the
    // order of the checks decides which is named. Several values sit on a limit that is itself
    // excluded, such as reset_ftol = 10000000, and obj_check_stop = 3 is just above n. The NaN in
    // ftol must fail its range test although it compares false with everything.
    const Case cases[] = {
        {linear_program, [](auto& o) { o.init2 = 0; }, XE_OPT_NOT_INIT, "Options structure not initialized."},
        {linear_program, [](auto& o) { o.prob = Xel_QP1, o.max_iter = -1; }, XE_BAD_PARAM, "options.prob "},
        {linear_program, [](auto& o) { o.max_iter = -1, o.ftol = 0; }, XE_INVALID_INT_RANGE_1,
         "Value -1 given to options.max_iter is not valid.\n  Correct range is max_iter >=  0."},
        {linear_program, [](auto& o) { o.reset_ftol = 10000000; }, XE_INVALID_INT_RANGE_2,
         "Value 10000000 given to options.reset_ftol is not valid.\n  Correct range is 0 < reset_ftol < 10000000."},
        {linear_program, [](auto& o) { o.crash_tol = 1.5; }, XE_INVALID_REAL_RANGE_FF,
         "Correct range is 0 <= crash_tol <= 1."},
        {linear_program, [](auto& o) { o.ftol = std::nan(""); }, XE_INVALID_REAL_RANGE_F, "Correct range is ftol > 0."},
        {linear_program, [](auto& o) { o.optim_tol = 1e-17; }, XE_INVALID_REAL_RANGE_F, "optim_tol >= 1.11131e-16."},
        {quadratic_program, [](auto& o) { o.max_df = 0; }, XE_INVALID_INT_RANGE_1, "range is n >= max_df >=  1."},
        {linear_least_squares, [](auto& o) { o.rank_tol = 0; }, XE_INVALID_REAL_RANGE_FF, "0 < rank_tol < 1."},
        {simplex, [](auto& o) { o.max_iter = 0; }, XE_INVALID_INT_RANGE_1, "range is max_iter >  0."},
        {simplex, [](auto& o) { o.print_level = Xel_Iter_Long; }, XE_BAD_PARAM, "options.print_level "},
        {conjugate_gradients, [](auto& o) { o.f_prec = 1e-6, o.optim_tol = 1e-7; }, XE_INVALID_REAL_RANGE_EF,
         "1e-06 <= optim_tol < 1."},
        {sum_of_squares, [](auto& o) { o.step_max = 1e-9; }, XE_2_REAL_ARG_LT,
         "options.step_max = 1e-09 while options.optim_tol = 1.05419e-08.\n  These parameters must satisfy step_max >= "
         "optim_tol."},
        {bound_constrained, [](auto& o) { o.init_state = Xel_Init_H_S; }, XE_NO_MEM,
         "init_state = Xel_Init_H_S but at least one of the pointers\n  delta, hesd, hesl and state"},
        {bound_constrained_with_derivatives, [](auto& o) { o.init_state = Xel_Init_F_G_H; }, XE_INIT_MEM,
         "Xel_Init_F_G_H but the pointer hesd"},
        {nonlinear_program, [](auto& o) { o.verify_grad = Xel_CheckObj, o.obj_check_stop = 3; }, XE_INT_OPT_ARG_GT,
         "options.obj_check_stop = 3.\n  Constraint: options.obj_check_stop <= n."},
        {nonlinear_program, [](auto& o) { o.verify_grad = Xel_XCheckCon, o.con_check_start = 2, o.con_check_stop = 1; },
         XE_2_INT_OPT_ARG_CONS, "Constraint: options.con_check_start <= options.con_check_stop."},
        {nonlinear_least_squares, [](auto& o) { o.h_reset_freq = 0; }, XE_INVALID_INT_RANGE_1, "h_reset_freq >  0."},
        {sparse_quadratic_program, [](auto& o) { o.fcheck = 0; }, XE_INT_OPT_ARG_LT,
         "options.fcheck = 0.\n  Constraint: fcheck >= 1."},
        {sparse_quadratic_program, [](auto& o) { o.start = Xel_Warm; }, XE_INT_OPT_ARG_LT, "options.nsb = -11111."},
        {sparse_nonlinear_program, [](auto& o) { o.lu_den_tol = -1; }, XE_INVALID_REAL_RANGE_E,
         "range is  options.lu_den_tol >=  0."},
        {sparse_nonlinear_program, [](auto& o) { o.scale_opt = 3; }, XE_INVALID_INT_RANGE_2,
         "range is 0  <= options.scale_opt <=  2."},
        {mps_reader, [](auto& o) { o.rhs_name[0] = '*'; }, XE_BAD_PARAM, "options.rhs_name "},
        {mps_reader, [](auto& o) { o.col_lo_default = 2, o.col_up_default = 1; }, XE_2_REAL_EE_OPT_ARG_CONS,
         "options.col_lo_default <= options->col_up_default"},
    };
    for (const Case& c : cases) {
        Record record;
        c.spoil(record);
        const Outcome outcome = take(c.solver, {.n = 2}, &record);
        EXPECT_EQ(outcome.fail.code, c.code);
        EXPECT_TRUE(outcome.fail.says(c.message)) << outcome.fail.message;
        // An accepted call writes the solver's name into the record, so a null name shows that the
        // refusal came before any writing back.
        EXPECT_EQ(record.name, nullptr) << "nothing is written into a refused record";
        // The first case overwrote this marker. It is restored so that the destructor gets a
        // record that counts as initialised.
        record.init2 = -23456;
    }
}

TEST(SolverOptions, TheListingShowsWhatIsInForce)
{
    const TemporaryFile file;
    ErrorRecord fail;
    Record record;
    record.list = TRUE;
    record.ftol = 0.25;
    record.min_infeas = TRUE;
    record.debug = TRUE;
    record.debug_iter = 12;
    // One multiplier for each variable and linear constraint, 3 + 0; being the caller's array, it
    // is listed as User.
    double multipliers[3];
    record.lambda = multipliers;
    std::strcpy(record.outfile, file.name());
    {
        const Report report("e04mfc", &fail);
        // The cast makes the template argument Xel_Optim_Options; from a plain &record it would be
        // deduced as Record. The inner block ends the call before the file is read back.
        SolverCall call(linear_program, {.n = 3}, static_cast<Xel_Optim_Options*>(&record), nullptr, report);
        ASSERT_TRUE(call.take_options() && call.begin());
        call.finish();
    }
    EXPECT_EQ(fail.code, XE_NOERROR);
    // In the last two lines state is Xel because the call allocated it, and ax is Null because
    // there are no linear constraints. The debug_iter entry is the 12 from the record.
    EXPECT_EQ(file.text(),
              "\n"
              "Parameters to e04mfc\n"
              "--------------------\n"
              "\n"
              "Linear constraints............   0    Number of variables...........   3\n"
              "\n"
              "prob....................    Xel_LP    start...................  Xel_Cold\n"
              "ftol....................  2.50e-01    reset_ftol..............         5\n"
              "fcheck..................        50    crash_tol...............  1.00e-02\n"
              "inf_bound...............  1.00e+20    inf_step................  1.00e+20\n"
              "max_iter................        50    machine precision.......  1.11e-16\n"
              "optim_tol...............  1.72e-13    min_infeas..............      TRUE\n"
              "print_level......... Xel_Soln_Iter\n"
              "outfile................. " +
                  std::string(file.name()) +
                  "\n"
                  "debug...................      TRUE    debug_iter..............         12\n"
                  "\n"
                  "Memory allocation:\n"
                  "state...................       Xel\n"
                  "ax......................      Null    lambda..................      User\n");
}

template <class Options>
std::string listing(const Solver& solver)
{
    // No size is zero, so that the arrays which depend on one of them are needed and the listing
    // has no reason to show Null.
    const Sizes sizes{.n = 6, .m = 7, .nclin = 3, .ncnlin = 2, .nonln = 4, .njnln = 3, .ncolh = 2, .nint = 5};
    ErrorRecord fail;
    const Report report(solver.name, &fail);
    testing::internal::CaptureStdout();
    SolverCall<Options> call(solver, sizes, nullptr, nullptr, report);
    // A solver with lists_itself set gets no listing from begin, so the test asks for it. With no
    // caller's record the options are the defaults, which list to stdout, where the capture picks
    // it up.
    if (call.take_options() && call.begin() && solver.lists_itself) call.list(sizes);
    std::fflush(stdout);
    return testing::internal::GetCapturedStdout();
}

TEST(SolverOptions, EachListingFindsItsValues)
{
    std::string all;
    for (const Solver* solver :
         {&linear_program, &quadratic_program, &linear_least_squares, &nonlinear_program, &nonlinear_least_squares,
          &derivative_estimates, &sparse_quadratic_program, &sparse_nonlinear_program, &simplex, &conjugate_gradients,
          &sum_of_squares, &sum_of_squares_with_derivatives, &bound_constrained, &bound_constrained_with_derivatives,
          &bound_constrained_with_hessian, &mps_reader})
        all += listing<Xel_Optim_Options>(*solver);
    for (const Solver* solver : {&branch_and_bound, &integer_mps_reader}) all += listing<Xel_IP_Options>(*solver);
    // These are the traces of a value that was never filled in: a missing array, the integer
    // marker -11111, the same marker as a real in the format of the listing, and a null string
    // given to printf.
    for (const char* nothing : {"Null", "11111", "1.11e+04", "(null)"}) EXPECT_EQ(all.find(nothing), all.npos) << all;
}

// What a solver does with its arrays: it counts the elements that it was given, and fills them.
struct Fit {
    ErrorRecord fail;
    bool began;
    // This and first_state are set only if began is true; after a refusal they are indeterminate
    // and only fail may be read.
    Xel_StartKind start;
    Integer first_state;
};
// Plays one whole run with one linear constraint, so state and lambda have n + 1 elements each. It
// notes state[0] before overwriting it, which tells the tests whether the array came in cleared,
// with the caller's values, or with the 7 of an earlier run.
Fit fit(Xel_Optim_Options& record, Integer n, const Solver& solver = linear_program)
{
    Fit fit;
    const Report report(solver.name, &fit.fail);
    SolverCall call(solver, {.n = n, .nclin = 1}, &record, nullptr, report);
    fit.began = call.take_options() && call.begin();
    if (!fit.began) return fit;
    fit.start = call.options.start;
    fit.first_state = call.options.state[0];
    std::fill_n(call.options.state, n + 1, 7);
    std::fill_n(call.options.lambda, n + 1, 7.0);
    // Set in the call's own options, so the record shows it only if finish copies results back.
    call.options.iter = n;
    call.finish();
    return fit;
}

TEST(ArraysOfTheRecord, FitTheProblemAtEachCall)
{
    Record record;
    EXPECT_EQ(fit(record, 2).fail.code, XE_NOERROR);
    EXPECT_EQ(record.iter, 2);
    EXPECT_STREQ(record.name, "e04mfc");
    // The library's arrays from the run with n = 2 are too short and have to be replaced; 0
    // instead of 7 shows that a cold start begins with a cleared state.
    EXPECT_EQ(fit(record, 200).first_state, 0) << "of a larger problem, with start left unset";
    EXPECT_EQ(record.state[200], 7);
    record.start = Xel_Warm;
    EXPECT_EQ(fit(record, 200).first_state, 7) << "what the last run left";

    // A warm start needs the old contents, so arrays fitted for n = 200 are refused here and not
    // replaced by larger ones.
    const Fit larger = fit(record, 300);
    EXPECT_EQ(larger.fail.code, XE_ARRAY_CONS);
    EXPECT_TRUE(larger.fail.says("options.state")) << larger.fail.message;
    e04xzc(&record, "state", nullptr);
    // With state gone this solver reports an error, unlike nonlinear_program in the next test,
    // which falls back to a cold start.
    EXPECT_EQ(fit(record, 300).fail.code, XE_WARM_START);
    record.start = Xel_Cold;
    EXPECT_EQ(fit(record, 3).first_state, 0);
}

TEST(ArraysOfTheRecord, AWarmStartWithoutItsDataIsACold)
{
    Record record;
    record.start = Xel_Warm;
    EXPECT_EQ(fit(record, 3, nonlinear_program).start, Xel_Cold);
    // The run before has left its arrays in the record, and the fallback to cold did not change
    // the caller's own start, so the same request now succeeds.
    EXPECT_EQ(fit(record, 3, nonlinear_program).start, Xel_Warm);
    e04xzc(&record, "lambda", nullptr);
    EXPECT_EQ(fit(record, 3, nonlinear_program).start, Xel_Warm) << "multipliers are a help only";
    e04xzc(&record, "h", nullptr);
    const Fit cold = fit(record, 3, nonlinear_program);
    EXPECT_EQ(cold.start, Xel_Cold);
    // The state of the earlier runs was still there with its 7, but the fallback clears it as any
    // cold start would.
    EXPECT_EQ(cold.first_state, 0);
}

TEST(ArraysOfTheRecord, TheCallersOwnAreUsedAndKept)
{
    Record record;
    Integer states[4] = {3, 3, 3, 3};
    record.state = states;
    // The caller's array is taken as it is, without clearing, even though start is unset. Its 4
    // elements are just the n + 1 that the run fills.
    EXPECT_EQ(fit(record, 3).first_state, 3);
    EXPECT_EQ(states[3], 7);
    EXPECT_EQ(fit(record, 3).first_state, 7);
    EXPECT_EQ(record.state, states);
}

TEST(SolverCall, AUserStopCarriesItsFlag)
{
    ErrorRecord fail;
    const Report report("e04ccc", &fail);
    Xel_Comm comm{};
    // The flags set here stand for leftovers of an earlier run; begin must reset them, or the old
    // negative flag would stop the new run at once.
    comm.flag = -3;
    comm.iter_report = comm.last = TRUE;
    comm.resid_index = 2;  // of a run of e04unc that was stopped in its check
    Record record;
    SolverCall<Xel_Optim_Options> call(simplex, {.n = 1}, &record, &comm, report);
    ASSERT_TRUE(call.take_options() && call.begin());
    EXPECT_EQ(comm.flag, 0);
    EXPECT_EQ(comm.resid_index, 0);
    EXPECT_TRUE(comm.first && !comm.last && !comm.iter_report);
    EXPECT_FALSE(call.stopped_by_user());
    // A negative flag is the user's request to stop, and errnum hands the same number back to the
    // caller.
    comm.flag = -5;
    EXPECT_TRUE(call.stopped_by_user());
    EXPECT_EQ(fail.code, XE_USER_STOP);
    EXPECT_EQ(fail.errnum, -5);
}

TEST(Bounds, TheFirstCrossedPairIsNamed)
{
    ErrorRecord fail;
    const Report report("e04ucc", &fail);
    const double infinite = 1e20;
    // The second pair is equal but finite, which is allowed; the third is equal at the infinite
    // bound, which is not. The range end is exclusive, so a check up to 2 never reaches the third
    // pair, nor the end of the shorter crossed.
    const double bl[] = {0, 1, 1e20}, bu[] = {1, 1, 1e20}, crossed[] = {0, std::nan("")};
    const auto suit = [&](const double* upper, Integer to) {
        return bounds_suit<XE_BOUND, XE_BOUND_EQ>(report, bl, upper, 0, to, 0, infinite);
    };
    EXPECT_TRUE(suit(bu, 2));
    EXPECT_FALSE(suit(bu, 3));
    EXPECT_TRUE(fail.says("variable 3 (array\n  elements bl[2] and bu[2]) are equal")) << fail.message;
    EXPECT_FALSE(suit(crossed, 2));
    EXPECT_TRUE(fail.says("variable 2 (array element bl[1])")) << fail.message;
    // The range starts at index 1 and the next argument, also 1, is taken off for the message:
    // index 1 becomes linear constraint 1, while the array element keeps its true index. This form
    // has no code for equal infinite bounds.
    EXPECT_FALSE(bounds_suit<XE_BOUND_LCON>(report, bl, crossed, 1, 2, 1));
    EXPECT_TRUE(fail.says("linear constraint 1 (array element bl[1])")) << fail.message;
}

}  // namespace
