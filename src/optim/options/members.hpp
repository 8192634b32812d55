// The options records as data: each member that holds an option has a description, under its own name, so that one
// piece of code checks, takes over, lists and reads them all.
//
//     settings[option::max_iter]   the value, whatever its type
#pragma once

#include <cstddef>
#include <type_traits>

#include "xel/h02.h"

namespace xel::optim {

struct Member {
    // A pointer counts as TRUE when it is there.
    enum Kind : unsigned char { integer, real, truth, choice, text, pointer };

    const char* name;
    Integer number;
    Kind kind;
    std::size_t offset, size;
    double unset;             // what it holds while nobody set it
    Integer first, last;      // of the choices; the one before the first means "not set"
    unsigned hidden_choices;  // bit i: files don't know first + i
};

// The two marks of an initialised record.
inline constexpr Integer marks[] = {-11111, -23456};
inline constexpr double unset_number = -11111;
inline constexpr Boolean unset_truth = 145;  // of the one Boolean that can be not set

template <class T, class... Details>
constexpr Member describe(const char* name, Integer number, std::size_t offset, Details... details)
{
    Member m{name, number, Member::pointer, offset, sizeof(T), 0, 0, 0, 0};
    constexpr auto count = sizeof...(details);
    const double detail[] = {static_cast<double>(details)..., unset_number};
    if constexpr (std::is_same_v<T, Integer> && count == 0) {
        m.kind = Member::integer;
        m.unset = unset_number;
    } else if constexpr (std::is_same_v<T, Integer>) {
        m.kind = Member::choice;
        m.first = static_cast<Integer>(detail[0]);
        m.last = static_cast<Integer>(detail[1]);
        m.unset = m.first - 1;
        for (std::size_t i = 2; i < count; ++i) m.hidden_choices |= 1u << (static_cast<Integer>(detail[i]) - m.first);
    } else if constexpr (std::is_same_v<T, double>) {
        m.kind = Member::real;
        m.unset = detail[0];
    } else if constexpr (std::is_same_v<T, Boolean>) {
        m.kind = Member::truth;
        m.unset = detail[0];
    } else if constexpr (std::is_array_v<T>) {
        m.kind = Member::text;
    }
    return m;
}

#define XEL_MEMBER(member, number, ...) \
    inline constexpr Member member =    \
        describe<decltype(Record::member)>(#member, number, offsetof(Record, member) __VA_OPT__(, ) __VA_ARGS__);
namespace option {
using Record = Xel_Optim_Options;
#include "optim/options/optim_members.def"
}  // namespace option
namespace ip_option {
using Record = Xel_IP_Options;
#include "optim/options/ip_members.def"
}  // namespace ip_option
#undef XEL_MEMBER

// What a solver's options depend on: the sizes of its problem. Those that it doesn't have are 0.
struct Sizes {
    Integer n = 0;                    // variables
    Integer m = 0;                    // residuals, or rows of the objective's matrix
    Integer nclin = 0;                // linear constraints
    Integer ncnlin = 0;               // nonlinear constraints
    Integer nonln = 0;                // variables of the nonlinear objective,
    Integer njnln = 0;                // of the nonlinear constraints,
    Integer ncolh = 0;                // and of the Hessian
    Integer iobj = 0;                 // row of the linear objective, or 0
    Integer nint = 0;                 // integer variables
    Integer integers = 0, reals = 0;  // of workspace, for the listing
};

// The members of a record by their descriptions. Numbers come as doubles, which hold every Integer.
class Settings {
public:
    Settings(const Sizes& sizes, void* record, const void* callers = nullptr) noexcept
        : sizes(sizes), record_(record), callers_(callers)
    {
    }

    double operator[](const Member& m) const;
    bool is(const Member& m, Integer choice) const { return (*this)[m] == choice; }
    bool has(const Member& m) const;
    const char* text(const Member& m) const;

    void set(const Member& m, double value) const;
    void set(const Member& m, const char* text) const;  // cut to what the member holds
    void copy(const Member& m, const Settings& from) const;

    // The record that the caller filled, whose values this one is taking over.
    Settings callers() const { return {sizes, const_cast<void*>(callers_)}; }
    bool has_callers() const { return callers_ != nullptr; }

    // The record itself, for what its members don't tell.
    template <class Options>
    const Options& as() const
    {
        return *static_cast<const Options*>(record_);
    }

    const Sizes& sizes;

private:
    void* at(const Member& m) const { return static_cast<char*>(record_) + m.offset; }

    void* record_;
    const void* callers_;
};

// The member whose option has this number, or NULL.
template <class Options>
const Member* member_with(Integer number);

// Makes a record as e04xxc and h02xxc leave it.
void initialise(Xel_Optim_Options& options);
void initialise(Xel_IP_Options& options);

template <class Options>
bool initialised(const Options& options)
{
    return options.init1 == marks[0] && options.init2 == marks[1];
}

}  // namespace xel::optim
