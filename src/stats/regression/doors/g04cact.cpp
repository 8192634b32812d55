// g04cac, g04czc: the analysis of variance of a complete factorial experiment, and the arrays it leaves.
#include <algorithm>
#include <cstdint>

#include "frame/workspace.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/factorial_design.hpp"
#include "xel/g04.h"

using namespace xel::stats;

// Checks the shape of the experiment, counts the terms and cells it will produce, allocates the
// result arrays to fit and passes them to analyse_factorial. The counting has to come first
// because the lengths depend on the number of factors, their levels and inter. The arrays belong
// to the caller afterwards and are given back through g04czc, while resid is the caller's own from
// the start.
void g04cac(Integer n, const double y[], Integer nfac, const Integer lfac[], Integer nblock, Integer inter,
            Integer irdf, Integer* tabrows, double** anova, double** means, Integer* nmeans, double** effects,
            Integer** meanend, double** sediff, double** blockmean, double resid[], XelError* fail)
{
    const xel::Report report("g04cac", fail);
    // Done before any check, so that an early return leaves null pointers and not whatever the
    // caller's variables held.
    for (double** const array : {anova, means, effects, sediff, blockmean}) *array = nullptr;
    *meanend = nullptr;
    if (!report.at_least("n", n, 4) || !report.at_least("nfac", nfac, 1) || !report.at_least("nblock", nblock, 0) ||
        !report.at_least("inter", inter, 0))
        return;
    if (inter > nfac) return report.error<XE_2_INT_ARG_GT>("inter", inter, "nfac", nfac, "inter", "nfac");
    if (!report.at_least("irdf", irdf, 0)) return;
    for (Integer i = 0; i < nfac; ++i)
        if (lfac[i] < 2) return report.error<XE_INTARR>("lfac", i, lfac[i], "lfac[i-1] >= 2 for i = 1,2,...,nfac");
    // Zero blocks and one block mean the same from here on, and the divisions by blocks cannot be
    // by zero. The caller's nblock still sets the length of blockmean.
    const Integer blocks = std::max<Integer>(nblock, 1);
    if (n % blocks != 0)
        return report.error<XE_INT_2>("nblock", nblock, "n", n, "n must be a multiple of nblock when nblock > 1.");
    const std::int64_t combinations = count_combinations(nfac, lfac, n);
    // Each block must hold a whole number of replicates of the full set of combinations. With n =
    // 24 and factors of 2 and 3 levels there are 6 combinations: 2 blocks of 12 plots pass, 3
    // blocks of 8 do not. The first test also keeps the later cast to Integer in range.
    if (combinations > n || n / blocks % combinations != 0) return report.error<XE_PLOT_TREAT>();
    if (!data_usable(report, "y", n, y)) return;

    // The checks have left no more than 30 factors.
    const FactorialDesign design{n, y, nfac, lfac, blocks, static_cast<Integer>(combinations), inter};
    // One workspace serves both count_terms and analyse_factorial.
    const xel::Workspace<Integer> work(3 * nfac + static_cast<std::ptrdiff_t>(combinations));
    if (!work) return report.out_of_memory();
    const auto [terms, cells] = count_terms(design, work);
    // The table has three rows beyond those of the terms; two terms give 5 rows and 25 numbers in
    // anova.
    const std::int64_t rows = terms + 3;
    // The counts are held in 64 bits until here, because the casts that follow would otherwise cut
    // off a large value.
    if (cells > INT32_MAX || rows > INT32_MAX) return report.out_of_memory();
    *tabrows = static_cast<Integer>(rows);
    *nmeans = static_cast<Integer>(cells);
    *anova = xel::allocate_zeros<double>(5 * static_cast<std::ptrdiff_t>(rows));
    *means = xel::allocate_zeros<double>(*nmeans);
    *effects = xel::allocate_zeros<double>(*nmeans);
    *meanend = xel::allocate_zeros<Integer>(*tabrows);
    *sediff = xel::allocate_zeros<double>(*tabrows);
    *blockmean = xel::allocate_zeros<double>(std::ptrdiff_t{nblock} + 1);
    // Arrays obtained before a failure stay in the caller's pointers.
    for (const double* const array : {*anova, *means, *effects, *sediff, *blockmean})
        if (array == nullptr) return report.out_of_memory();
    if (*meanend == nullptr) return report.out_of_memory();

    switch (analyse_factorial(
        design, irdf,
        {*anova, static_cast<std::ptrdiff_t>(terms), *means, *effects, *meanend, *sediff, *blockmean, resid}, work)) {
        case FactorialOutcome::complete:
            return report.success();
        case FactorialOutcome::constant:
            return report.error<XE_ARRAY_CONSTANT>("y");
        case FactorialOutcome::no_residual:
            return report.error<XE_G04CA_RES_DF>();
    }
}

// Releases the six arrays that g04cac allocates. The arguments are the addresses of the caller's
// pointers, as they were for g04cac, and must not themselves be null.
void g04czc(double** anova, double** means, double** effects, Integer** meanend, double** sediff, double** blockmean)
{
    for (double** const array : {anova, means, effects, sediff, blockmean}) xel::release(*array);
    xel::release(*meanend);
}
