/*
 * Readies the options record of the g13 routines, checks it, takes its values and prints from it.
 * A new record holds marks and values that mean "not set"; the checks pass over these, and taking
 * the options then swaps them for defaults while the caller's own choices go the other way. Taking
 * doesn't test anything, so the checks have to come first. Result arrays are kept as a pointer and
 * its twin, which tells the library's memory from the caller's. Iterations and the result both go
 * through one function, which hands the report to the caller's function or prints what the level
 * asks for.
 */
#include "stats/timeseries/transfer_options.hpp"

#include <algorithm>
#include <cstring>

#include "frame/output.hpp"

namespace xel::stats {
namespace {

// Both the mark of an initialised record and the value of an option that isn't set. As a double it
// is exact, so comparing with == is enough.
constexpr Integer unset = -11111;
constexpr double unset_real = unset;

// One line for a parameter; the formats stand in the order of the kinds.
template <std::size_t... Kind>
void print_parameter(Xel_OutFile* output, Integer kind, Integer series, double value, std::index_sequence<Kind...>)
{
    // A format has to be known at compile time, so the kind is compared with each k in turn. Kinds
    // count from 1 and k from 0: kind 3 matches k = 2 and takes the format XM_PHI + 2. A kind
    // outside the sequence prints nothing.
    const auto line = [&](auto k) {
        if (kind != static_cast<Integer>(k.value) + 1) return;
        if (series == 0) print<g13_formats, XM_PHI + k.value>(output, nullptr, value);
        else print<g13_formats, XM_PHI_SER + k.value>(output, nullptr, series, value);
    };
    (line(std::integral_constant<std::size_t, Kind>{}), ...);
}

void print_progress(const Xel_G13_Report& report, Xel_PrintLevel level, Xel_OutFile* to)
{
    print<g13_formats, XM_ITC_S_D>(to, nullptr, report.iter, report.rss, report.objf);
    if (level != Xel_Soln_Iter_Full) return;
    for (Integer i = 0; i < report.npara; ++i) {
        // kind and series are read below nfree alone; the parameters behind are printed as kind 8
        // without a series. With nfree = 5 and npara = 6, para[5] takes the format XM_PHI + 7.
        const bool estimated = i < report.nfree;
        print_parameter(to, estimated ? report.kind[i] : 8, estimated ? report.series[i] : 0, report.para[i],
                        std::make_index_sequence<8>());
    }
}

void print_solution(const Xel_G13_Report& report, Integer iterations, Xel_OutFile* to)
{
    print<g13_formats, XM_G13BEC_ITER>(to, nullptr, iterations);
    print<g13_formats, XM_G13BEC_SOLN_TITLE>(to, nullptr);
    for (Integer i = 0; i < report.npara; ++i)
        print<g13_formats, XM_G13BEC_SOLN>(to, nullptr, i + 1, report.para[i], report.sd[i]);
    print<g13_formats, XM_G13BEC_RESD>(to, nullptr, report.rss);
    print<g13_formats, XM_G13BEC_FUNCT_VAL>(to, nullptr, report.objf);
    print<g13_formats, XM_G13BEC_DF>(to, nullptr, report.df);
}

// The dots fill each text up to 20 characters, so that the values end in one column. A new text
// needs the same width.
const char* text_of(Xel_PrintLevel level)
{
    switch (level) {
        case Xel_NoPrint:
            return "........ Xel_NoPrint";
        case Xel_Soln:
            return "........... Xel_Soln";
        case Xel_Iter:
            return "........... Xel_Iter";
        case Xel_Soln_Iter:
            return "...... Xel_Soln_Iter";
        default:
            return ". Xel_Soln_Iter_Full";
    }
}

}  // namespace

void initialise(Xel_G13_Opt& options)
{
    char* const routine = options.routine;  // stays as it is
    // The pointers to results are lost here, so arrays that the library gave to the record have to
    // be released before it is initialised again.
    options = Xel_G13_Opt{};
    options.routine = routine;
    options.marker1 = options.max_iter = options.tdcm = options.tdzt = options.lensttf = unset;
    options.marker2 = orders_mark;
    options.criteria = Xel_CriteriaNotSet;
    options.alpha = options.beta = options.delta = options.gamma = unset_real;
    options.print_level = Xel_PrintNotSet;
    options.list = TRUE;
}

bool is_initialised(const Xel_G13_Opt& options) { return options.marker1 == unset && options.marker2 == orders_mark; }

void release_results(Xel_G13_Opt& options, bool all)
{
    // An array is the library's while its twin points to the same place. Where the caller supplied
    // the array the twin is null, and where the caller has since put another pointer there the two
    // differ; both are left alone. Clearing the twin makes a second release do nothing.
    const auto free_own = [](double*& place, double*& twin) {
        if (twin == nullptr || twin != place) return;
        release(place);
        twin = nullptr;
    };
    if (all) {
        free_own(options.cm, options.cm_twin);
        free_own(options.res, options.res_twin);
    }
    free_own(options.zt, options.zt_twin);
    free_own(options.noise, options.noise_twin);
    free_own(options.sttf, options.sttf_twin);
}

bool provide(double*& place, double*& twin, std::ptrdiff_t length)
{
    // A length of 0 counts as success and leaves the pointer null.
    if (place != nullptr || length == 0) return true;
    // Setting both pointers is what lets release_results recognise the array later.
    place = twin = allocate<double>(length);
    if (place != nullptr) std::fill_n(place, length, 0.0);  // what there is when the call fails
    return place != nullptr;
}

bool FitOptions::accepts(const Report& report, const Xel_G13_Opt* callers)
{
    if (callers == nullptr) return true;
    const Xel_G13_Opt& o = *callers;
    // The marks come first, as the other members of an unmarked record mean nothing.
    if (!is_initialised(o)) return report.refuse<XE_G13_OPTIONS_NOT_INIT>();
    if (!report.one_of("options.print_level", o.print_level,
                       {Xel_PrintNotSet, Xel_NoPrint, Xel_Soln, Xel_Iter, Xel_Soln_Iter, Xel_Soln_Iter_Full}) ||
        (o.outfile[0] != '\0' && !writable(o.outfile, report)) ||
        !report.one_of("options.cfixed", o.cfixed, {FALSE, TRUE}) ||
        !report.one_of("options.criteria", o.criteria, {Xel_CriteriaNotSet, Xel_LeastSquares, Xel_Exact, Xel_Marginal}))
        return false;
    const auto is_set = [](double value) { return value != unset_real; };
    // The first option out of range ends the chain, so one error is reported. max_iter may be 0,
    // alpha is above 0, beta above 1, delta at least 1, and gamma from 0 to below 1.
    return (o.max_iter == unset || report.at_least("options.max_iter", o.max_iter, 0)) &&
           (!is_set(o.alpha) || report.above("options.alpha", o.alpha, 0.0, "0.0")) &&
           (!is_set(o.beta) || report.above("options.beta", o.beta, 1.0, "1.0")) &&
           (!is_set(o.delta) || report.at_least("options.delta", o.delta, 1.0, "1.0")) &&
           (!is_set(o.gamma) || (report.below("options.gamma", o.gamma, 1.0, "1.0") &&
                                 report.at_least("options.gamma", o.gamma, 0.0, "0.0")));
}

void FitOptions::take(Xel_G13_Opt* callers)
{
    if (callers == nullptr) return;
    Xel_G13_Opt& o = *callers;
    // Works in both directions: a beta that isn't set becomes 10.0 in the record, while a beta of
    // 5.0 there replaces the default here. The marks stay, so the record can serve another call,
    // in which these values count as set.
    const auto agree = [](auto& callers_value, auto& own, auto not_set) {
        if (callers_value == not_set) callers_value = own;
        else own = callers_value;
    };
    agree(o.criteria, criterion, Xel_CriteriaNotSet);
    agree(o.max_iter, max_iter, unset);
    agree(o.alpha, alpha, unset_real);
    agree(o.beta, beta, unset_real);
    agree(o.delta, delta, unset_real);
    agree(o.gamma, gamma, unset_real);
    if (o.print_level != Xel_PrintNotSet) print_level = o.print_level;
    // The pointer is kept and not the characters, so the name must stay in place as long as these
    // options are used.
    if (o.outfile[0] != '\0') outfile = o.outfile;
    list = o.list != FALSE;
    fixes_constant = o.cfixed != FALSE;
    print_fun = o.print_fun;
}

void report_fit(const Xel_G13_Report& report, Integer iterations, Xel_PrintLevel level, FitPrintFunction function,
                Xel_Comm& comm, Xel_OutFile& output)
{
    // The caller's function gets each report whatever the level. Otherwise Xel_Soln drops the
    // iterations and Xel_Iter the solution. Xel_NoPrint isn't tested here; FitPrinter returns
    // before it calls.
    if (function != nullptr) function(&report, &comm);
    else if (!comm.solution_report && level != Xel_Soln) print_progress(report, level, &output);
    else if (comm.solution_report && level != Xel_Iter) print_solution(report, iterations, &output);
}

FitPrinter::FitPrinter(const FitOptions& options) : options_(options)
{
    // One byte less than the size is copied into a zeroed array, so a name that is too long is cut
    // but still ends in a zero.
    std::strncpy(output.name, options.outfile, sizeof output.name - 1);
    output.chapter = "G13";
}

void FitPrinter::list_options(Integer nseries)
{
    const FitOptions& o = options_;
    Xel_OutFile* const to = &output;
    print<g13_formats, XM_FUNCT_TITLE>(to, nullptr, "g13bec");
    print<g13_formats, XM_NUM_NSERIES>(to, nullptr, nseries);
    print<g13_formats, XM_LIKELIHOOD>(to, nullptr,
                                      o.criterion == Xel_LeastSquares ? "... Xel_LeastSquares"
                                      : o.criterion == Xel_Exact      ? ".......... Xel_Exact"
                                                                      : "....... Xel_Marginal");
    print<g13_formats, XM_CFIXED_G13BEC_VAL>(to, nullptr, o.fixes_constant ? ". TRUE" : " FALSE");
    print<g13_formats, XM_G13BEC_ALPHA>(to, nullptr, o.alpha);
    print<g13_formats, XM_G13BEC_BETA>(to, nullptr, o.beta);
    print<g13_formats, XM_G13BEC_DELTA>(to, nullptr, o.delta);
    print<g13_formats, XM_G13BEC_GAMMA>(to, nullptr, o.gamma);
    print<g13_formats, XM_G13BEC_PRINT_LEVEL>(to, nullptr, text_of(o.print_level));
    if (o.print_level != Xel_NoPrint) print<g13_formats, XM_G13BEC_OUTFILE>(to, nullptr, o.outfile);
}

void FitPrinter::list_forecast_options(Integer nseries)
{
    print<g13_formats, XM_FUNCT_TITLE>(&output, nullptr, "g13bjc");
    print<g13_formats, XM_NUM_NSERIES>(&output, nullptr, nseries);
    print<g13_formats, XM_CFIXED_G13BJC_VAL>(&output, nullptr, options_.fixes_constant ? ". TRUE" : " FALSE");
    print<g13_formats, XM_G13BEC_OUTFILE>(&output, nullptr, options_.outfile);
}

void FitPrinter::print_iteration(const Xel_G13_Report& report)
{
    // Xel_NoPrint silences the caller's function as well.
    if (options_.print_level == Xel_NoPrint) return;
    comm_.iter_report = TRUE;
    report_fit(report, report.iter, options_.print_level, options_.print_fun, comm_, output);
}

void FitPrinter::print_result(const Xel_G13_Report& report, Integer iterations)
{
    if (options_.print_level == Xel_NoPrint) return;
    // The flag stays set in comm_, and report_fit takes later reports for final ones. Iterations
    // therefore have to be printed before the result.
    comm_.solution_report = TRUE;
    report_fit(report, iterations, options_.print_level, options_.print_fun, comm_, output);
}

}  // namespace xel::stats
