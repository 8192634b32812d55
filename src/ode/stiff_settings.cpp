/*
 * Checks what the caller wants and stores it for the engine. set_method stores most values before
 * it judges them, so only its result tells whether they can be used; set_matrix changes nothing
 * unless its arguments pass.
 */
#include "ode/stiff_settings.hpp"

#include "ode/stiff_measures.hpp"
#include "ode/stiff_method.hpp"

namespace xel::ode {
namespace {

constexpr double default_constants[] = {2.0, 10.0, 1000.0, 1.2, 1.3, 1.4};

bool set_constants(StiffSettings& settings, double constants[6])
{
    bool valid = true;
    for (Integer i = 0; i < 6; ++i) {
        // The default also goes into the caller's array. A negative constant makes the result
        // false and leaves the stored one as it was.
        if (constants[i] == 0.0) constants[i] = default_constants[i];
        if (constants[i] >= 0.0) settings.constants[i] = constants[i];
        valid = valid && constants[i] >= (i == 0 ? 0.0 : 1.0);
    }
    // The growth limits must ascend: 0, 5, 0 becomes 2, 5, 1000 and passes, but 0, 1.5, 0 fails,
    // as 1.5 < 2.
    return valid && constants[1] >= constants[0] && constants[1] <= constants[2];
}

}  // namespace

char initial_of(const char* word)
{
    return *word >= 'a' && *word <= 'z' ? static_cast<char>(*word - 'a' + 'A') : *word;
}

bool set_method(StiffSettings& settings, const MethodSettings& wanted, Integer& solver)
{
    const bool is_mean = wanted.norm == 'M', is_known_norm = is_mean || wanted.norm == 'A' || wanted.norm == 'D';
    settings.tcrit = wanted.tcrit;
    settings.mxstep = wanted.mxstep;
    settings.mxhnil = wanted.mxhnil > 0 ? wanted.mxhnil : 10;
    settings.h0 = wanted.h0;
    settings.hmax = wanted.hmax;
    settings.hmin = wanted.hmin;
    settings.wish = StiffSettings::no_wish;
    settings.continues = false;
    settings.norm = static_cast<Integer>(is_mean ? WeightedNorm::mean_square : WeightedNorm::largest);
    settings.qmax = wanted.qmax;
    settings.has_method = true;

    const bool are_valid_constants = set_constants(settings, wanted.constants);
    if (!(wanted.neq >= 1 && is_known_norm && are_valid_constants)) return false;
    if (solver != 2 && solver != 10 && solver != 20) solver = 1;
    // So 20 gives method 2 with functional iteration, and 2 the same method with a matrix.
    settings.method = solver >= 10 ? solver / 10 : solver;
    settings.functional = solver >= 10;
    settings.alt_test = solver < 10 && wanted.alt_test;
    // The history has columns 0 to qmax, so that order 5 takes at least 6 of them.
    if (!(wanted.qmax >= 1 && wanted.qmax <= highest_orders[settings.method - 1] && wanted.ny2dim > wanted.qmax))
        return false;
    settings.ny2dim = wanted.ny2dim;
    return true;
}

bool set_matrix(StiffSettings& settings, Integer neq, Integer neqmax, char jacobian, std::ptrdiff_t nwkjac)
{
    const bool by_caller = jacobian == 'A', by_differences = jacobian == 'N' || jacobian == 'D';
    // The pivots follow the square matrix: neqmax = 3 takes 9 + 3 = 12 elements. Room is counted
    // by neqmax, even if neq is smaller, because pivots() starts behind neqmax * neqmax elements.
    const std::ptrdiff_t needed = std::ptrdiff_t{neqmax} * (std::ptrdiff_t{neqmax} + 1);
    if (!(by_caller || by_differences) || neq < 1 || neqmax < neq || nwkjac < needed) return false;
    settings.has_matrix = true;
    settings.is_callers_matrix = by_caller;
    settings.nwkjac = nwkjac;
    return true;
}

}  // namespace xel::ode
