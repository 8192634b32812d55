// The options of each solver as option files see them, as functions of their own.
#include <cstdio>

#include "frame/messages.hpp"
#include "optim/options/option_file.hpp"
#include "optim/options/solvers.hpp"
#include "xel/internal/e04.h"
#include "xel/internal/h02.h"

namespace {

using namespace xel::optim;

template <class Options>
Boolean match(const Solver& solver, std::string_view word, Integer* option)
{
    const Keyword keyword = find_keyword<Options>(solver, word);
    *option = keyword.member != nullptr ? keyword.member->number : 0;
    return keyword.option != nullptr;
}

template <class Options>
void assign(const Solver& solver, const char* reader, Integer number, Options& options, const Echo& echo,
            XelError* fail)
{
    const Member* const member = member_with<Options>(number);
    if (member == nullptr || solver.files_unchecked) return;
    const Option* const option = find_keyword<Options>(solver, member->name).option;
    if (option == nullptr) return;
    const Integer earlier = fail != nullptr ? fail->code : XE_NOERROR;
    const xel::Report report(reader, fail);
    if (fail != nullptr) fail->code = earlier;  // stays unless there is a new fault
    const Sizes unknown;
    settle_value(*option, Settings(unknown, &options), echo, report);
}

template <class Options>
void refuse_choice(Integer number, Options& options, char* message)
{
    const Member* const member = member_with<Options>(number);
    if (member == nullptr || member->kind != Member::choice) return;
    const Sizes unknown;
    const Settings read(unknown, &options);
    std::snprintf(message, sizeof XelError::message, xel::messages[XE_INVALID_ENUM_RANGE],
                  name_of(static_cast<Integer>(read[*member])), member->name);
    read.set(*member, member->unset);
}

}  // namespace

void e04xya(Integer option, Xel_Optim_Options* options, char* message) { refuse_choice(option, *options, message); }
void h02xya(Integer option, Xel_IP_Options* options, char* message) { refuse_choice(option, *options, message); }

#define XEL_OPTION_FILE_WORKERS(match_name, assign_name, reader, Options, solver)                             \
    Boolean match_name(const char* token, Integer length, Integer* option)                                    \
    {                                                                                                         \
        return match<Options>(solver, {token, static_cast<std::size_t>(length)}, option);                     \
    }                                                                                                         \
    void assign_name(Integer option, Options* options, Xel_OutFile* outrec, const Xel_PrintControl* printctl, \
                     XelError* fail)                                                                          \
    {                                                                                                         \
        assign(solver, reader, option, *options, {outrec, printctl}, fail);                                   \
    }
#define XEL_E04(match_name, assign_name, solver) \
    XEL_OPTION_FILE_WORKERS(match_name, assign_name, "e04xyc", Xel_Optim_Options, solver)
#define XEL_H02(match_name, assign_name, solver) \
    XEL_OPTION_FILE_WORKERS(match_name, assign_name, "h02xyc", Xel_IP_Options, solver)
XEL_E04(e04xxp, e04xyp, simplex)
XEL_E04(e04xxs, e04xys, conjugate_gradients)
XEL_E04(e04xxt, e04xyt, sum_of_squares)
XEL_E04(e04xxu, e04xyu, sum_of_squares_with_derivatives)
XEL_E04(e04xxv, e04xyv, bound_constrained)
XEL_E04(e04xxw, e04xyw, bound_constrained_with_derivatives)
XEL_E04(e04xxm, e04xym, bound_constrained_with_hessian)
XEL_E04(e04xxx, e04xyx, linear_program)
XEL_E04(e04xxj, e04xyj, mps_reader)
XEL_E04(e04xxq, e04xyq, linear_least_squares)
XEL_E04(e04xxy, e04xyy, quadratic_program)
XEL_E04(e04xxk, e04xyk, sparse_quadratic_program)
XEL_E04(e04xxr, e04xyr, nonlinear_program)
XEL_E04(e04xxn, e04xyn, nonlinear_least_squares)
XEL_E04(e04xxo, e04xyo, sparse_nonlinear_program)
XEL_E04(e04xxl, e04xyl, derivative_estimates)
XEL_H02(h02xxx, h02xyx, branch_and_bound)
XEL_H02(h02xxy, h02xyy, integer_mps_reader)
#undef XEL_E04
#undef XEL_H02
#undef XEL_OPTION_FILE_WORKERS
