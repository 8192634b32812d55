// What the tables of several solvers share.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <string_view>

#include "frame/machine.hpp"
#include "optim/options/precision_powers.hpp"
#include "optim/options/solver.hpp"

namespace xel::optim {

// ---- Choices ----

inline constexpr struct NamedChoice {
    const char* name;
    Integer value;
} named_choices[] = {
#define XEL_OPTION_TYPE(type)
#define XEL_OPTION(name, value) {#name, value},
#include "xel/options.def"
#undef XEL_OPTION_TYPE
#undef XEL_OPTION
};

// "Xel_Soln_Iter" for its value.
constexpr const char* name_of(Integer choice)
{
    for (const NamedChoice& entry : named_choices)
        if (entry.value == choice) return entry.name;
    return "";
}

// Choices that are listed by their names, at the right of a column of that width. In front stand up to so many dots,
// and behind these at least so many blanks.
template <std::size_t Blanks = 1, class... Values>
constexpr auto in_column(std::size_t width, std::size_t dots, Values... values)
{
    std::array<Choice, sizeof...(Values)> choices{Choice{values, ""}...};
    for (Choice& choice : choices) {
        const std::string_view name = name_of(choice.value);
        const std::size_t before = std::max(width, name.size() + Blanks) - name.size();
        std::fill_n(choice.listed, before, ' ');
        std::fill_n(choice.listed, std::min(dots, before - Blanks), '.');
        name.copy(choice.listed + before, name.size());
    }
    return choices;
}

// The same choices, one of which is listed otherwise.
template <std::size_t Count>
constexpr auto with(std::array<Choice, Count> choices, const Choice& other)
{
    std::replace_if(
        choices.begin(), choices.end(), [&](const Choice& choice) { return choice.value == other.value; }, other);
    return choices;
}

inline constexpr auto cold_or_warm = in_column(10, 0, Xel_Cold, Xel_Warm);

inline constexpr auto dense_levels = in_column(20, 6, Xel_NoPrint, Xel_Soln, Xel_Iter, Xel_Iter_Long, Xel_Soln_Iter,
                                               Xel_Soln_Iter_Long, Xel_Soln_Iter_Const, Xel_Soln_Iter_Full);

// Some listings leave out the blank before TRUE.
inline constexpr Choice narrow_truth[] = {{TRUE, "TRUE"}};

// ---- Ranges ----

// Refuses only what is no number.
inline constexpr Range any_number = (value >= -std::numeric_limits<double>::infinity()).reports(XE_BAD_PARAM);

// ---- Defaults, sizes and conditions ----

inline double root_precision(const Settings&) { return std::sqrt(precision); }
inline double variables(const Settings& o) { return o.sizes.n; }
inline double square_of_variables(const Settings& o) { return static_cast<double>(o.sizes.n) * o.sizes.n; }
inline double linear_constraints(const Settings& o) { return o.sizes.nclin; }
inline double all_constraints(const Settings& o)
{
    return static_cast<double>(o.sizes.n) + o.sizes.nclin + o.sizes.ncnlin;
}
template <const Member& Other>
double value_of(const Settings& o)
{
    return o[Other];
}
inline double five_per_constraint(const Settings& o) { return std::max(50.0, 5 * all_constraints(o)); }
inline double at_least_inf_bound(const Settings& o) { return std::max(1e20, o[option::inf_bound]); }

inline bool never(const Settings&) { return false; }
inline bool starts_warm(const Settings& o) { return o.is(option::start, Xel_Warm); }
inline bool prints(const Settings& o) { return !o.is(option::print_level, Xel_NoPrint); }
inline bool debugs(const Settings& o) { return o[option::debug] != 0; }

// Whether each variable and row has a name. Those of a reader may be from a smaller problem.
template <class Record>
bool has_names(const Settings& callers)
{
    const Record& o = callers.as<Record>();
    return o.crnames != nullptr && (o.crnames != o.crnames_shadow || o.crnames_length >= all_constraints(callers));
}
template <class Record>
bool caller_has_names(const Settings& o)
{
    return has_names<Record>(o.callers());
}

// ---- Options that depend on each other ----

// The iteration with which the traces begin: without debugging one that never comes.
inline double no_trace(const Settings& o) { return debugs(o) ? 0 : o[option::max_iter] + 1; }
inline constexpr Option first_traced{
    option::debug_iter, value > 0, no_trace, {.in_files = value >= 1, .only_if = debugs, .or_default = true}};

// How exactly a function is known limits how exactly its minimum can be found. Where nothing else is said, difference
// intervals come from this power of the precision: eps_09 differs in the 15th digit, and would change them all.
inline double usual_f_prec(const Settings&) { return eps_09; }
inline double reachable(const Settings& o) { return o.has(option::f_prec) ? o[option::f_prec] : usual_f_prec(o); }
inline double optimality_for(double f_prec) { return std::min(1.0, std::pow(f_prec, 0.8)); }
inline double usual_optimality(const Settings& o) { return optimality_for(o[option::f_prec]); }

inline constexpr Option precision_of_f{
    option::f_prec,
    precision <= value < 1,
    usual_f_prec,
    {.raises = &option::optim_tol, .raised_to = optimality_for, .raised_range = "f_prec <= optim_tol < 1.0"}};
inline constexpr Option optimality_within_precision{option::optim_tol, reachable <= value < 1, usual_optimality};

// The variables whose derivatives are checked one by one.
inline bool checks_derivatives(const Settings& o) { return !o.is(option::verify_grad, Xel_NoCheck); }

inline bool checks_objective(const Settings& o)
{
    return o.is(option::verify_grad, Xel_CheckObj) || o.is(option::verify_grad, Xel_CheckObjCon) ||
           o.is(option::verify_grad, Xel_XCheckObj) || o.is(option::verify_grad, Xel_XCheckObjCon);
}
inline bool checks_constraints(const Settings& o)
{
    return o.is(option::verify_grad, Xel_CheckCon) || o.is(option::verify_grad, Xel_CheckObjCon) ||
           o.is(option::verify_grad, Xel_XCheckCon) || o.is(option::verify_grad, Xel_XCheckObjCon);
}

// Start and stop on a call: between 1 and the count, which goes by its name in the message.
bool checked_range(const Settings& callers, const Member& start, const Member& stop, Integer count,
                   const char* count_name, const Report& report);

// Start and stop as an option file gives them: 1 <= start <= stop, as far as both are set. ReadNow: the one just read.
template <const Member& Start, const Member& Stop, const Member& ReadNow>
bool in_order(const Settings& read, const Report& report)
{
    const auto first = static_cast<Integer>(read[Start]), last = static_cast<Integer>(read[Stop]);
    if (read[ReadNow] < 1) report.error<XE_CHECK_LT_ONE>(static_cast<Integer>(read[ReadNow]), ReadNow.name);
    else if (read.has(Stop) && first > last) report.error<XE_STOP_LT_START>(last, first);
    else return true;
    return false;
}

template <const Member& Start, const Member& Stop>
inline constexpr Option first_checked{
    Start,
    1 <= value <= variables,
    1,
    {.only_if = checks_derivatives, .or_default = true, .checked_by = in_order<Start, Stop, Start>}};
template <const Member& Start, const Member& Stop>
inline constexpr Option last_checked{
    Stop,
    value_of<Start> <= value <= variables,
    variables,
    {.only_if = checks_derivatives, .or_default = true, .checked_by = in_order<Start, Stop, Stop>}};

}  // namespace xel::optim
