// How a solver tells its options: tables. From them come the checks on entry, the taking over of the caller's values,
// the listing and the reading of option files.
//
//     constexpr Option options[] = {
//         {prob, kinds, Xel_LP},                      one of the choices in kinds; Xel_LP where the caller sets nothing
//         {max_iter, value >= 0, five_per_row},       five_per_row(settings) computes the default
//         {crash_tol, 0 <= value <= 1, 0.01},
//         {min_infeas, FALSE},                        any value
//     };
//
// The rows are gone through in order: that of the checks, and a default sees the options before it as they are in
// force. The options list, outfile and print_fun, which every solver has, need no row.
#pragma once

#include <span>
#include <type_traits>

#include "frame/report.hpp"
#include "optim/options/members.hpp"
#include "xel/internal/frame.h"

namespace xel::optim {

using Condition = bool (*)(const Settings& in_force);
// A check returns false when it reported a fault.
using Check = bool (*)(const Settings& settings, const Report& report);

// A number, or the function that computes it from the sizes and the options in force so far.
class Value {
public:
    using Function = double (*)(const Settings&);

    template <class T>
    requires std::is_arithmetic_v<T> || std::is_enum_v<T>
    constexpr Value(T number) noexcept : number_(number) {}
    constexpr Value(Function function) noexcept : function_(function) {}
    double in(const Settings& settings) const { return function_ != nullptr ? function_(settings) : number_; }

    // 0 and 1 are; the machine precision isn't.
    constexpr bool is_whole_number() const
    {
        return function_ == nullptr && number_ > -1e9 && number_ < 1e9 && number_ == static_cast<Integer>(number_);
    }

private:
    double number_ = 0;
    Function function_ = nullptr;
};

// The values that an option may have: value > 0, or 0 <= value < 1.
struct Range {
    Value low = 0, high = 0;
    bool has_low = false, has_high = false;
    bool above_low = false, below_high = false;  // the bound itself is out

    // The message of a fault is made up from the bounds and the option's name. Where a solver says it differently:
    const char* relation = nullptr;  // in place of "ftol >"
    const char* subject = nullptr;   // in place of "options.ftol"
    Integer code = 0;

    constexpr Range says(const char* new_relation, const char* new_subject = nullptr) const
    {
        Range range = *this;
        range.relation = new_relation;
        range.subject = new_subject;
        return range;
    }
    // Sets the code that a call reports for a value out of range; option files have the usual codes.
    constexpr Range reports(Integer new_code) const
    {
        Range range = *this;
        range.code = new_code;
        return range;
    }

    bool holds(double x, const Settings& settings) const;
};

inline constexpr struct TheValue {
} value;
constexpr Range operator>=(TheValue, Value low) { return {.low = low, .has_low = true}; }
constexpr Range operator>(TheValue, Value low) { return {.low = low, .has_low = true, .above_low = true}; }
constexpr Range operator<=(Value low, TheValue) { return value >= low; }
constexpr Range operator<(Value low, TheValue) { return value > low; }
constexpr Range operator<=(Range range, Value high)
{
    range.high = high;
    range.has_high = true;
    return range;
}
constexpr Range operator<(Range range, Value high)
{
    range.below_high = true;
    return range <= high;
}

// A choice of a named option, and what the listing shows for it.
struct Choice {
    Integer value;
    char listed[24];
};
using Choices = std::span<const Choice>;

// What few options need.
struct Special {
    Choices named = {};   // numbers that have a name and are allowed besides the range
    Range in_files = {};  // the range of values from option files, where it is another one
    Choices choices_in_files = {};
    Condition only_if = nullptr;   // else the caller's value is neither checked nor taken
    Condition taken_if = nullptr;  // else it is checked but not taken
    bool or_default = false;       // a value that isn't allowed leaves the default in force, without a report
    bool only_in_calls = false, only_in_files = false;
    bool (*valid_text)(const char* text) = nullptr;  // for a text from a file

    Check checked_by = nullptr;  // a value from a file, in place of the range
    bool stays = false;          // in the record, even when it is refused

    // The option that a value from a file moves along when that was set below it: to where, and the range it has.
    const Member* raises = nullptr;
    double (*raised_to)(double value) = nullptr;
    const char* raised_range = nullptr;
};

// One option of a solver.
struct Option {
    const Member* member = nullptr;  // none: the row is a check of several members, at this place in the order
    Check check = nullptr;
    Range range;
    Choices choices;
    Value preset = 0;
    const char* preset_text = "";
    Special special;

    // Any value; one in a range; one of the choices (for a Boolean they only tell how it is listed).
    constexpr Option(const Member& m, Value preset, const Special& special = {})
        : member(&m), preset(preset), special(special)
    {
    }
    constexpr Option(const Member& m, const Range& range, Value preset, const Special& special = {})
        : member(&m), range(range), preset(preset), special(special)
    {
    }
    constexpr Option(const Member& m, Choices choices, Value preset, const Special& special = {})
        : member(&m), choices(choices), preset(preset), special(special)
    {
    }
    template <std::size_t N>
    constexpr Option(const Member& m, const char (&preset)[N], const Special& special = {})
        : member(&m), preset_text(preset), special(special)
    {
    }
    constexpr Option(Check check) : check(check) {}
};

// A line of the listing, or a piece of one: a print format, which says itself what it shows, for the words before each
// placeholder name an option, an array or a size. when: the line is left out unless this holds.
struct Line {
    Integer format = 0;
    const char* text = nullptr;
    Condition when = nullptr;

    constexpr Line(Integer format, Condition when = nullptr) : format(format), when(when) {}
    constexpr Line(const char* text, Condition when = nullptr) : text(text), when(when) {}
};

// An array that the solver keeps in the caller's record. It is cleared at each call, unless it is the caller's own or
// holds what the solver is to start from.
struct Array {
    enum Missing : unsigned char { starts_cleared, starts_cold, refused };

    const Member& member;
    Value elements;
    Condition read_if = nullptr;       // it holds data to start from
    Missing missing = starts_cleared;  // what becomes of such a start without it
};

inline constexpr const Member* print_fun_only[] = {&option::print_fun};

// All that the frame knows of a solver.
struct Solver {
    const char* name;
    const char* long_name;
    std::span<const Option> options;
    std::span<const Array> arrays = {};
    std::span<const Line> listing = {};
    std::span<const Member* const> not_in_files = print_fun_only;  // besides the arrays: what files know but can't set
    bool lists_itself = false;     // when more has been checked, through SolverCall::list
    bool files_unchecked = false;  // its files may hold any values; the call checks them
};

}  // namespace xel::optim
