// The options of each solver as option files see them, as functions of their own.
#include <cstdio>

#include "frame/messages.hpp"
#include "optim/options/option_file.hpp"
#include "optim/options/shared_tables.hpp"
#include "optim/options/solvers.hpp"
#include "xel/internal/e04.h"
#include "xel/internal/h02.h"

namespace {

using namespace xel::optim;

// Looks up a word for one solver. The number and the result answer different questions: the number
// tells whether the record has such a member, the result whether this solver takes it as an
// option.
template <class Options>
Boolean match(const Solver& solver, std::string_view word, Integer* option)
{
    const Keyword keyword = find_keyword<Options>(solver, word);
    *option = keyword.member != nullptr ? keyword.member->number : 0;
    // May be false although a number was stored, when the member is known but has no option here.
    return keyword.option != nullptr;
}

// Settles one option just read, found by its member's number. An unknown number, a solver whose
// files go unchecked, or a member that is no option of this solver leaves the record as it is.
template <class Options>
void assign(const Solver& solver, const char* reader, Integer number, Options& options, const Echo& echo,
            XelError* fail)
{
    const Member* const member = member_with<Options>(number);
    if (member == nullptr || solver.files_unchecked) return;
    const Option* const option = find_keyword<Options>(solver, member->name).option;
    if (option == nullptr) return;
    // Must be read before the report is made on the same fail, so that a fault from an earlier
    // option can be put back.
    const Integer earlier = fail != nullptr ? fail->code : XE_NOERROR;
    const xel::Report report(reader, fail);
    if (fail != nullptr) fail->code = earlier;  // stays unless there is a new fault
    // While a file is read there is no problem yet, so only default sizes can be passed on.
    const Sizes unknown;
    settle_value(*option, Settings(unknown, &options), echo, report);
}

// Writes the message for a choice out of range, then unsets the member. The buffer must hold as
// many characters as XelError::message.
template <class Options>
void refuse_choice(Integer number, Options& options, char* message)
{
    const Member* const member = member_with<Options>(number);
    if (member == nullptr || member->kind != Member::choice) return;
    const Sizes unknown;
    const Settings read(unknown, &options);
    std::snprintf(message, sizeof XelError::message, xel::messages[XE_INVALID_ENUM_RANGE],
                  name_of(static_cast<Integer>(read[*member])), member->name);
    // Comes after the message, which still needs the refused value.
    read.set(*member, member->unset);
}

}  // namespace

void e04xya(Integer option, Xel_Optim_Options* options, char* message) { refuse_choice(option, *options, message); }
void h02xya(Integer option, Xel_IP_Options* options, char* message) { refuse_choice(option, *options, message); }

// Defines a pair of functions for one solver. The token is passed with its length, so it needs no
// terminating zero, but the length must not be negative.
#define XEL_WORKERS(solver, match_name, assign_name, reader, Options)                                         \
    Boolean match_name(const char* token, Integer length, Integer* option)                                    \
    {                                                                                                         \
        return match<Options>(solver, {token, static_cast<std::size_t>(length)}, option);                     \
    }                                                                                                         \
    void assign_name(Integer option, Options* options, Xel_OutFile* outrec, const Xel_PrintControl* printctl, \
                     XelError* fail)                                                                          \
    {                                                                                                         \
        assign(solver, reader, option, *options, {outrec, printctl}, fail);                                   \
    }
// The entries of solvers.def supply the solver and both function names; the reader's name and the
// record type are added here.
#define XEL_E04_SOLVER(...) XEL_WORKERS(__VA_ARGS__, "e04xyc", Xel_Optim_Options)
#define XEL_H02_SOLVER(...) XEL_WORKERS(__VA_ARGS__, "h02xyc", Xel_IP_Options)
#include "optim/options/solvers.def"
#undef XEL_E04_SOLVER
#undef XEL_H02_SOLVER
#undef XEL_WORKERS
