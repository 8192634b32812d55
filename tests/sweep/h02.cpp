/*
 * Offers the sweep sound calls of the integer programming functions: the solver, the reader of MPS
 * files, and the functions that set up, read and release options. Each options record starts
 * silent and gives back its arrays through free_arrays.
 */
#include "xel/h02.h"

#include "support/temporary_file.hpp"
#include "sweep/sweep.hpp"

namespace {

Xel_IP_Options no_options()
{
    Xel_IP_Options options;
    h02xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    options.output_level = Xel_NoOutput;
    return options;
}
void free_arrays(Xel_IP_Options& options) { h02xzc(&options, "", nullptr); }

}  // namespace

SWEEP("h02")
{
    CALL(h02xxc, record(Xel_IP_Options{}));
    CALL(h02xyc, "h02bbc", "/dev/null", record(no_options(), free_arrays), FALSE, "stderr");
    CALL(h02xzc, record(no_options(), free_arrays), "all");

    const Integer n = 4, m = 1;
    // A knapsack problem. The bounds have n + m = 5 entries, the last for the constraint: the
    // sizes add up to 14 but only 10 fit. Taking the items of sizes 5, 3 and 2 gives the least
    // objective, -10 - 5 - 3 = -18.
    const std::vector<double> lower{0, 0, 0, 0, -1e20}, upper{1, 1, 1, 1, 10}, values{-10, -7, -5, -3},
        sizes{5, 4, 3, 2};
    CALL(h02bbc, n, extent(m), sizes, extent(n), lower, upper, std::vector<Boolean>(n, TRUE), values, nullptr, 0,
         nullptr, numbers(n), out(), record(no_options(), free_arrays), nullptr);

    // MPS fields stand in fixed columns, so the spaces matter.
    const xel::test::TemporaryFile file(
        "NAME\nROWS\n N  C\n L  R\nCOLUMNS\n    X         C                    1   R                    "
        "2\nRHS\nENDATA\n");
    CALL(h02buc, file.name(), TRUE, out(), out(), returned<double>(), returned<double>(), returned<double>(),
         returned<Boolean>(), returned<double>(), returned<double>(), record(no_options(), free_arrays));
    CALL(h02bvc, returned<double>(), returned<double>(), returned<double>(), returned<Boolean>(), returned<double>(),
         returned<double>());
}
