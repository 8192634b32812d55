// The options record of the transfer-function models: its arrays, its checks and what is printed.
#pragma once

#include <cstddef>

#include "frame/report.hpp"
#include "xel/g13.h"

namespace xel::stats {

void initialise(Xel_G13_Opt& options);
inline constexpr Integer orders_mark = -23456;
bool is_initialised(const Xel_G13_Opt& options);
// All of the library's arrays in it, or those alone that forecasts use as well.
void release_results(Xel_G13_Opt& options, bool all = true);

// For a call without a record: what it leaves there goes with it.
struct OwnOptions : Xel_G13_Opt {
    OwnOptions() : Xel_G13_Opt{} { initialise(*this); }
    ~OwnOptions() { release_results(*this); }
    OwnOptions(const OwnOptions&) = delete;
};

// Gives a result a place, unless the caller has: false without memory.
bool provide(double*& place, double*& twin, std::ptrdiff_t length);

// The options of an estimation in force, with the defaults for what isn't set. The record may be null.
struct FitOptions {
    static bool accepts(const Report& report, const Xel_G13_Opt* callers);
    void take(Xel_G13_Opt* callers);  // puts the defaults into the caller's record as well

    Xel_PrintLevel print_level = Xel_Soln;
    bool list = true, fixes_constant = false;
    Xel_LikelihoodCriterion criterion = Xel_Exact;
    Integer max_iter = 50;
    double alpha = 0.01, beta = 10.0, delta = 1000.0, gamma = 1e-7;
    const char* outfile = "stdout";
    decltype(Xel_G13_Opt::print_fun) print_fun = nullptr;
};

using FitPrintFunction = decltype(Xel_G13_Opt::print_fun);
// Gives a report to the caller's function, if there is one, or prints of it what the level asks for. comm tells a final
// report by its flag.
void report_fit(const Xel_G13_Report& report, Integer iterations, Xel_PrintLevel level, FitPrintFunction function,
                Xel_Comm& comm, Xel_OutFile& output);

// Prints the options, the iterations and the result, or gives them to the caller's function.
class FitPrinter {
public:
    explicit FitPrinter(const FitOptions& options);
    void list_options(Integer nseries);
    void list_forecast_options(Integer nseries);
    void print_iteration(const Xel_G13_Report& report);
    void print_result(const Xel_G13_Report& report, Integer iterations);

    Xel_OutFile output{};

private:
    const FitOptions& options_;
    Xel_Comm comm_{};
};

}  // namespace xel::stats
