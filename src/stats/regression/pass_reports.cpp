/*
 * Writes a pass of a reweighted fit, its deviance and then its coefficients, to an output file or
 * to a unit. Neither function checks whether the pass is due; is_due answers that.
 */
#include "stats/regression/pass_reports.hpp"

#include <cstring>

#include "frame/output.hpp"

namespace xel::stats {

void print_pass(Xel_OutFile& file, const ReweightedFit& fit, Integer parameters, const double b[])
{
    print<g02_formats, XM_G02_IT_DEV>(&file, nullptr, fit.passes, fit.deviance_in_full());
    if (fit.decomposed) print<g02_formats, XM_G02_WT_EQU_SING>(&file, nullptr);
    for (Integer j = 0; j < parameters; ++j) print<g02_formats, XM_G02_BETA_ARR>(&file, nullptr, j, b[j]);
}

void print_pass_on_unit(const ReweightedFit& fit, Integer parameters, const double b[])
{
    Integer unit;
    x04abf_f(0, &unit);
    const auto print_line = [unit](const char* line) { x04baf_f(unit, line, static_cast<Integer>(std::strlen(line))); };
    // The temporary Text lives until the call ends, so its characters remain valid while the line
    // is written.
    print_line(Text(" Iteration %16ld Deviance = %13.5e", fit.passes, fit.deviance_in_full()));
    if (fit.decomposed) print_line(" WLS equations are singular");
    for (Integer j = 0; j < parameters; ++j) print_line(Text(" B(%6ld) = %13.5e", j + 1, b[j]));
}

}  // namespace xel::stats
