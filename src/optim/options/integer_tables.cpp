// The options of integer programming, and of the readers of problems from files.
#include <array>
#include <string_view>

#include "optim/options/shared_tables.hpp"
#include "optim/options/solvers.hpp"

namespace xel::optim {

namespace {

// ---- Both readers of problems ----

// An empty name stands for the first one in the file.
bool is_name(const char* text)
{
    // Blanks are in the set, so they may stand inside a name, though not at its start.
    constexpr std::string_view allowed = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789+- :$.&,/";
    // Reads the first character at once, so the text must not be null. An empty text passes both
    // tests, "ROW 1" passes, and " ROW" and "A_B" fail.
    return *text != ' ' && std::string_view(text).find_first_not_of(allowed) == std::string_view::npos;
}

// The names that a reader chose in a file stay in the record, whatever they consist of, and must do for its next call.
// While they are there, so are those of the columns and rows.
template <class Record>
bool names_suit(const Settings& callers, const Report& report)
{
    // The record itself is needed, because the test below compares crnames with its shadow
    // pointer.
    const Record& o = callers.as<Record>();
    // Equal, non-null pointers mean that the library owns the names, so the texts came from an
    // earlier reading and skip the check. Names that the caller supplied have no matching shadow
    // and do not skip it.
    if (o.crnames != nullptr && o.crnames == o.crnames_shadow) return true;
    const struct {
        const char *text, *member;
    } names[] = {{o.prob_name, "options.prob_name"},
                 {o.obj_name, "options.obj_name"},
                 {o.rhs_name, "options.rhs_name"},
                 {o.range_name, "options.range_name"},
                 {o.bnd_name, "options.bnd_name"}};
    // Stops at the first unsuitable name, so a single fault is reported even if several names are
    // bad.
    for (const auto& name : names)
        if (!is_name(name.text)) return report.refuse<XE_BAD_PARAM>(name.member);
    return true;
}

// The bounds of columns for which the file has none. The caller's pair counts where it leaves room between them, else
// what is given of it together with the usual other one.
constexpr double no_bound = 1e20;

// Takes the two members as template arguments, so that the same rules serve both record types and
// each function can be put into a table as a plain pointer.
template <const Member& Low, const Member& Up>
struct ColumnBounds {
    // Needs both bounds and a real gap: 2 and 5 are ordered, 4 and 4 are not.
    static bool ordered(const Settings& callers)
    {
        return callers.has(Low) && callers.has(Up) && callers[Low] < callers[Up];
    }
    // A lower bound on its own counts if it is below 1e20: 5 is taken, 2e20 gives way to the usual
    // 0.
    static bool takes_low(const Settings& o) { return ordered(o.callers()) || o.callers()[Low] < no_bound; }
    // Without an ordered pair, the upper bound counts only if no usable lower bound was given and
    // it lies above the usual lower bound of 0. So 10 alone is taken, -5 alone is not, and a pair
    // of 4 and 4 keeps 4 below and gets 1e20 above.
    static bool takes_up(const Settings& o)
    {
        // Both tests must see the caller's own values, as the lower bound may have been settled
        // already when the upper one is decided.
        const Settings callers = o.callers();
        const bool low_alone = callers.has(Low) && callers[Low] < no_bound;
        return ordered(callers) || (!low_alone && callers[Up] > 0);
    }
    // Equal bounds are not crossed. The negated comparison also catches a NaN, for which a plain >
    // would be false.
    static bool crossed(const Settings& o) { return o.has(Low) && o.has(Up) && !(o[Low] <= o[Up]); }
    // Has its own row ahead of both bounds in the table, so that a crossed pair is refused as a
    // pair before either value is replaced by a usual one.
    static bool checked(const Settings& callers, const Report& report)
    {
        if (!crossed(callers)) return true;
        return report.refuse<XE_2_REAL_EE_OPT_ARG_CONS>("options.col_lo_default", callers[Low],
                                                        "options.col_up_default", callers[Up], "options.col_lo_default",
                                                        "<=", "options->col_up_default");
    }
    // A file may give the bounds in either order. As long as one is missing nothing is crossed, so
    // it is the second one read that gets refused, under its own name.
    static bool low_from_file(const Settings& read, const Report& report)
    {
        return !crossed(read) || refuse(read[Low], "col_lo_default", "col_lo_default <= col_up_default", report);
    }
    static bool up_from_file(const Settings& read, const Report& report)
    {
        return !crossed(read) || refuse(read[Up], "col_up_default", "col_up_default >= col_lo_default", report);
    }
    static bool refuse(double value, const char* name, const char* rule, const Report& report)
    {
        return report.refuse<XE_INVALID_REAL_RANGE_CONS>(value, name, name, rule);
    }
};

// The expected size of a problem counts where it is no small one.
template <const Member& Size, Integer Small>
bool is_larger(const Settings& o)
{
    // The limit itself does not count: with a small size of 100 and a usual size of 500, a given
    // 100 becomes 500 and 101 stays 101.
    return o.callers()[Size] > Small;
}

// Of: the members of a reader's record, its usual sizes and the texts of its listing. others: options that it alone
// has.
template <class Of, class... Others>
constexpr auto options_of(const Others&... others)
{
    using Bounds = ColumnBounds<Of::col_lo_default, Of::col_up_default>;
    // Shared by all five names, so that an empty one is shown by the reader's text for the first
    // in the file and a given one must pass is_name.
    constexpr Special name{.named = Of::first_in_file, .valid_text = is_name};
    constexpr Range size = (value >= 1).reports(XE_INT_OPT_ARG_LT);
    // The element count is deduced, which requires every row, including those in others, to be an
    // Option: 13 rows, plus one for each extra. The two checks of the caller's values stand before
    // the options they concern and must stay there.
    return std::array{
        Option(names_suit<typename Of::Record>),
        Option(Of::prob_name, "", name),
        Option(Of::obj_name, "", name),
        Option(Of::rhs_name, "", name),
        Option(Of::range_name, "", name),
        Option(Of::bnd_name, "", name),
        Option(Bounds::checked),
        Option(Of::col_lo_default, any_number, 0,
               {.taken_if = Bounds::takes_low, .checked_by = Bounds::low_from_file, .stays = true}),
        Option(Of::col_up_default, any_number, no_bound,
               {.taken_if = Bounds::takes_up, .checked_by = Bounds::up_from_file, .stays = true}),
        Option(Of::ncol_approx, size, Of::usual_size,
               {.in_files = value > 0, .taken_if = is_larger<Of::ncol_approx, Of::small_size>}),
        Option(Of::nrow_approx, size, Of::usual_size,
               {.in_files = value > 0, .taken_if = is_larger<Of::nrow_approx, Of::small_size>}),
        others...,
        Option(Of::output_level, Of::outputs, Xel_MPS_Summary),
        Option(Of::infinity, any_number, no_bound),
    };
}

// ---- Sparse problems from a file ----

namespace sparse {

using namespace option;

// Gathers what options_of needs to know about one reader. A type can carry the member references
// as constants, so they remain usable as template arguments there.
struct Reader {
    using Record = Xel_Optim_Options;
// Turns each entry of the list into a static reference of the same name, so that Of::prob_name
// finds the member of the right record. Only the first argument is used, the rest are dropped.
#define XEL_MEMBER(member, ...) static constexpr const Member& member = option::member;
#include "optim/options/optim_members.def"
#undef XEL_MEMBER
    static constexpr Integer small_size = 100, usual_size = 500;
    static constexpr Choice first_in_file[] = {{FALSE, "  (first)"}};
    static constexpr auto outputs = in_column(16, 3, Xel_NoOutput, Xel_MPS_Summary, Xel_MPS_List);
};

// The density gets one wording for a value in the record and another for a value from a file,
// though both must be above 0.
constexpr auto options = options_of<Reader>(Option(
    est_density, (value > 0).says(">"), 0.05, {.in_files = (value > 0).says("est_density > ", "options.est_density")}));

// clang-format off
constexpr Line listing[] = {
    XM_PARAM_TITLE,
    XM_PROB_NAME,
    XM_OBJ_NAME, XM_RHS_NAME,
    XM_RANGE_NAME, XM_BND_NAME,
    XM_COL_LO_DEFAULT, XM_COL_UP_DEFAULT,
    XM_NCOL_APPROX, XM_NROW_APPROX,
    XM_MPS_EST_DENSITY,
    XM_MPS_OUTLEVEL, "\n",
    XM_OUTFILE,
};
// clang-format on

constexpr const Member* fixed[] = {&crnames};

}  // namespace sparse

// ---- Integer problems ----

namespace integer {

using namespace ip_option;

// The counterpart for the integer record. Its thresholds are lower: an expected size of 30 is
// replaced by 100, while 31 is kept.
struct Reader {
    using Record = Xel_IP_Options;
#define XEL_MEMBER(member, ...) static constexpr const Member& member = ip_option::member;
#include "optim/options/ip_members.def"
#undef XEL_MEMBER
    static constexpr Integer small_size = 30, usual_size = 100;
    static constexpr Choice first_in_file[] = {{FALSE, " (first)"}};
    static constexpr auto outputs = in_column<0>(15, 3, Xel_NoOutput, Xel_MPS_Summary, Xel_MPS_List);
};

// No extra options here, so the table has just the 13 common rows.
constexpr auto reader_options = options_of<Reader>();

// clang-format off
constexpr Line reader_listing[] = {
    XM_H02_PARAM_TITLE,
    XM_H02_PROB_NAME,
    XM_H02_OBJ_NAME, XM_H02_RHS_NAME,
    XM_H02_RANGE_NAME, XM_H02_BND_NAME,
    XM_H02_COL_LO_DEFAULT, XM_H02_COL_UP_DEFAULT,
    XM_H02_NCOL_APPROX, XM_H02_NROW_APPROX,
    XM_H02_MPS_OUTLEVEL, "\n",
    XM_H02_OUTFILE,
};
// clang-format on

constexpr const Member* reader_fixed[] = {&crnames};

// ---- Branch and bound ----

constexpr auto kinds = in_column<0>(9, 0, Xel_MILP, Xel_MIQP1, Xel_MIQP2, Xel_MIQP3, Xel_MIQP4);
constexpr auto levels =
    in_column<0>(19, 8, Xel_NoPrint, Xel_Soln_Root, Xel_Soln, Xel_Iter, Xel_Soln_Root_Iter, Xel_Soln_Iter);
constexpr auto node_selections = in_column<0>(21, 6, Xel_Deep_Search, Xel_Broad_Search, Xel_MinObj_Search,
                                              Xel_DeepBroad_Search, Xel_DeepMinObj_Search);
constexpr auto variable_selections = in_column<0>(16, 3, Xel_First_Int, Xel_Nearest_Half, Xel_Use_Priority);
constexpr auto branches = in_column<0>(16, 1, Xel_Branch_Left, Xel_Branch_Right, Xel_Branch_InitX);
// The option is a pointer to names, so it is listed by whether it is there and not by its value.
constexpr Choice supplied[] = {{TRUE, "....supplied"}, {FALSE, "not supplied"}};
// Lets ALL_NODES through by name next to the range of max_nodes, which starts at 1.
constexpr Choice no_limit[] = {{ALL_NODES, "ALL_NODES"}};

// Half as much again as the number of variables, rounded down, but at least 10: n = 4 gives 10 and
// n = 9 gives 13.
double depth(const Settings& o) { return std::max(10.0, std::floor(1.5 * o.sizes.n)); }
double hessian_rows(const Settings& o) { return o.is(prob, Xel_MILP) ? 0 : o.sizes.n; }
// Reads the settled hrows, so that row must come before max_df. With n = 10, an hrows of 4 gives
// 5, one of 10 gives 10, and 0 gives 10.
double reduced_size(const Settings& o) { return o[hrows] == 0 ? o.sizes.n : std::min<double>(o.sizes.n, o[hrows] + 1); }

bool is_quadratic(const Settings& o) { return !o.is(prob, Xel_MILP); }
// With n = 10, the caller's 4 is kept, but 0 and 10 are not, and the usual number of rows applies.
bool fewer_rows(const Settings& o) { return 0 < o.callers()[hrows] && o.callers()[hrows] < o.sizes.n; }
bool uses_priority(const Settings& o) { return o.is(varsel, Xel_Use_Priority); }
bool forced(const Settings& o) { return o.callers()[force_end]; }
bool prints_any(const Settings& o) { return !o.is(print_level, Xel_NoPrint); }
bool limits_nodes(const Settings& o) { return !o.is(max_nodes, ALL_NODES); }
// A listing line takes a plain function as its condition, so the opposite needs one of its own.
// Exactly one of the two lines on max_nodes is therefore printed.
bool has_no_limit(const Settings& o) { return !limits_nodes(o); }

// Refuses the choice of Xel_Use_Priority without a priority array; under any other choice the
// array may be missing.
bool has_priorities(const Settings& callers, const Report& report)
{
    if (!callers.is(varsel, Xel_Use_Priority) || callers[priority]) return true;
    return report.refuse<XE_PRIORITY_NULL>();
}

// Rows that others depend on come first: prob before the quadratic options, hrows before max_df,
// varsel before priority and force_end before the other forced options. The upper limits of hrows
// and max_df involve the number of variables, so their ranges for files keep only the lower limit.
constexpr Option options[] = {
    {prob, kinds, Xel_MILP},
    {print_level, levels, Xel_Soln_Iter},
    {max_iter, value >= 0, five_per_constraint},
    {max_nodes, (value >= 1).says("max_nodes == ALL_NODES or max_nodes >="), ALL_NODES, {.named = no_limit}},
    {max_depth, value >= 2, depth},
    {hrows,
     (0 <= value <= variables).says("n >= hrows >=").reports(XE_INVALID_INT_RANGE_1),
     hessian_rows,
     {.in_files = (value >= 0).says("n >= hrows >="), .only_if = is_quadratic, .taken_if = fewer_rows}},
    {max_df,
     (1 <= value <= variables).says("n >= max_df >=").reports(XE_INVALID_INT_RANGE_1),
     reduced_size,
     {.in_files = (value >= 1).says("n >= max_df >="), .only_if = is_quadratic}},
    {rank_tol, 0 <= value < 1, 100 * precision, {.only_if = is_quadratic}},
    {int_tol, 0 < value < 1, 1e-5},
    {soln_tol, value >= 0, root_precision},
    {nodsel, node_selections, Xel_MinObj_Search},
    {varsel, variable_selections, Xel_First_Int},
    {branch_dir, branches, Xel_Branch_Left},
    has_priorities,
    {feas_tol, value > 0, root_precision},
    {inf_bound, value > 0, 1e20},
    {first_soln, FALSE},
    {int_obj_bound, any_number, 1e20},
    {priority, FALSE, {.only_if = uses_priority}},
    {crnames, supplied, FALSE, {.only_if = caller_has_names<Xel_IP_Options>}},
    {force_end, FALSE},
    {force_root, FALSE, {.only_if = forced}},
    {force_delayed, FALSE, {.only_if = forced}},
    {forced_end_state, Xel_EndStateNotSet, {.only_if = forced}},
};

// All four have one element for each variable and constraint together, and none carries a
// condition for a warm start.
constexpr Array arrays[] = {
    {lower, all_constraints}, {upper, all_constraints}, {state, all_constraints}, {lambda, all_constraints}};

// clang-format off
constexpr Line listing[] = {
    XM_H02_PARAM_TITLE,
    XM_H02_NUM_LIN_CON, XM_H02_NUMVAR,
    XM_NUM_INTVAR,
    XM_H02_PROB, "\n",
    XM_FEAS_TOL, XM_H02_MACH_PREC,
    XM_H02_INF_BOUND, XM_H02_MAX_ITER_1, "\n",
    {XM_H02_RANK_TOL, is_quadratic}, {XM_H02_MAX_DF, is_quadratic},
    {XM_H02_HROWS, is_quadratic}, {"\n", is_quadratic},
    XM_FIRST_SOLN, XM_MAX_DEPTH,
    {XM_MAX_NODES, limits_nodes}, {XM_MAX_NODES_ALL, has_no_limit}, XM_INT_TOL,
    XM_INT_OBJ_BOUND, XM_SOLN_TOL,
    XM_NODSEL, XM_VARSEL,
    XM_BRANCH_DIR, XM_H02_CRNAMES,
    XM_H02_PRINT_LEVEL, "\n",
    {XM_H02_OUTFILE, prints_any},
    XM_H02_MEM_ALLOC,
    XM_LOWER_MA,
    XM_UPPER_MA,
    XM_H02_STATE,
    XM_H02_LAMBDA,
};
// clang-format on

constexpr const Member* fixed[] = {&print_fun};

}  // namespace integer

}  // namespace

// Has no arrays of its own to declare. Files cannot set crnames, which is a pointer to the
// caller's or the library's texts.
constexpr Solver mps_reader{.name = "e04mzc",
                            .long_name = "xel_opt_sparse_mps_read",
                            .options = sparse::options,
                            .listing = sparse::listing,
                            .not_in_files = sparse::fixed,
                            .lists_itself = true};
constexpr Solver integer_mps_reader{.name = "h02buc",
                                    .long_name = "xel_ip_mps_read",
                                    .options = integer::reader_options,
                                    .listing = integer::reader_listing,
                                    .not_in_files = integer::reader_fixed,
                                    .lists_itself = true};
// Unlike the two readers, this solver declares arrays and does not set lists_itself.
constexpr Solver branch_and_bound{.name = "h02bbc",
                                  .long_name = "xel_ip_bb",
                                  .options = integer::options,
                                  .arrays = integer::arrays,
                                  .listing = integer::listing,
                                  .not_in_files = integer::fixed};

}  // namespace xel::optim
