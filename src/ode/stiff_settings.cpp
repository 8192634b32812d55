#include "ode/stiff_settings.hpp"

#include <algorithm>

#include "ode/stiff_method.hpp"

namespace xel::ode {
namespace {

constexpr double default_constants[] = {2.0, 10.0, 1000.0, 1.2, 1.3, 1.4};

bool set_constants(StiffWords& words, double constants[6])
{
    bool valid = true;
    for (Integer i = 0; i < 6; ++i) {
        if (constants[i] == 0.0) constants[i] = default_constants[i];
        if (constants[i] >= 0.0) words.constants[i] = constants[i];
        valid = valid && constants[i] >= (i == 0 ? 0.0 : 1.0);
    }
    return valid && constants[1] >= constants[0] && constants[1] <= constants[2];
}

}  // namespace

char initial_of(const char* word)
{
    return *word >= 'a' && *word <= 'z' ? static_cast<char>(*word - 'a' + 'A') : *word;
}

bool set_method(StiffWords& words, const MethodSettings& settings, Integer& solver)
{
    const bool is_mean = settings.norm == 'M', is_known_norm = is_mean || settings.norm == 'A' || settings.norm == 'D';
    if (settings.neq >= 1) {
        words.tcrit = settings.tcrit;
        words.mxstep = settings.mxstep;
        words.mxhnil = settings.mxhnil > 0 ? settings.mxhnil : 10.0;
        words.h0 = settings.h0;
        words.hmax = settings.hmax;
        words.hmin = settings.hmin;
        words.size_wish = 1.0;
        words.continues = 0.0;
    }
    words.norm = is_mean ? 2.0 : 1.0;
    words.integrator = words.constants_loaded = 1.0;

    bool valid = settings.neq >= 1 && is_known_norm;
    valid = set_constants(words, settings.constants) && valid;
    if (valid) {
        if (solver != 2 && solver != 10 && solver != 20) solver = 1;
        const Integer method = solver >= 10 ? solver / 10 : solver;
        words.method = method;
        words.functional = solver >= 10;
        words.alt_test = solver < 10 && settings.alt_test;
        valid = settings.qmax >= 1 && settings.qmax <= highest_orders[method - 1] && settings.ny2dim > settings.qmax;
    }
    words.qmax = settings.qmax;
    if (valid) words.ny2dim = settings.ny2dim;
    return valid;
}

bool set_matrix(StiffWords& words, Integer neq, Integer neqmax, char jacobian, std::ptrdiff_t nwkjac)
{
    const bool by_caller = jacobian == 'A', by_differences = jacobian == 'N' || jacobian == 'D';
    const std::ptrdiff_t needed = std::ptrdiff_t{neqmax} * (std::ptrdiff_t{neqmax} + 1);
    if (!(by_caller || by_differences) || neq < 1 || neqmax < neq || nwkjac < needed) return false;
    words.matrix_kind = words.matrix_state = 1.0;
    words.jacobian_kind = by_caller;
    words.nwkjac = static_cast<double>(nwkjac);
    words.njcpvt = 1.0;
    return true;
}

}  // namespace xel::ode
