// The analysis of variance of a complete factorial experiment: each combination of levels equally often in each block.
#pragma once

#include <cmath>
#include <cstddef>
#include <cstdint>

#include "stats/basic/units.hpp"
#include "xel/types.h"

namespace xel::stats {

struct FactorialDesign {
    Integer n;
    const double* y;  // blocks one after the other; in them the last factor varies fastest, and replicates lie together
    Integer factors;
    const Integer* levels;
    Integer blocks, combinations, highest_order;
    Gauge gauge = {};  // of y

    double value(std::ptrdiff_t i) const { return gauge(y[i]); }

    Integer plots() const { return n / blocks; }
    Integer replicates() const { return plots() / combinations; }
};

// A main effect or an interaction.
struct Term {
    std::ptrdiff_t cells, degrees_of_freedom;
    const Integer* chosen;  // its factors, in their order
    Integer order;
};

// Calls body(term) for each term, main effects first; an interaction comes after all of lower order, and those of an
// order are sorted. chosen has room for every factor.
template <class Body>
void for_each_term(const FactorialDesign& design, Integer chosen[], Body body)
{
    const Integer m = design.factors, highest = design.highest_order > 1 ? design.highest_order : 1;
    for (Integer order = 1; order <= highest; ++order) {
        for (Integer i = 0; i < order; ++i) chosen[i] = i;
        for (;;) {
            Term term{1, 1, chosen, order};
            for (Integer i = 0; i < order; ++i) {
                term.cells *= design.levels[chosen[i]];
                term.degrees_of_freedom *= design.levels[chosen[i]] - 1;
            }
            body(term);
            Integer last = order - 1;
            while (last >= 0 && chosen[last] == m - order + last) --last;
            if (last < 0) break;
            ++chosen[last];
            for (Integer i = last + 1; i < order; ++i) chosen[i] = chosen[i - 1] + 1;
        }
    }
}

struct TermCount {
    std::int64_t terms, cells;
};
inline TermCount count_terms(const FactorialDesign& design, Integer chosen[])
{
    TermCount count{0, 0};
    for_each_term(design, chosen, [&](const Term& term) {
        ++count.terms;
        count.cells += term.cells;
    });
    return count;
}

// The number of combinations of levels, or any larger number than most.
inline std::int64_t count_combinations(Integer factors, const Integer levels[], Integer most)
{
    std::int64_t count = 1;
    for (Integer i = 0; i < factors && count <= most; ++i) count *= levels[i];
    return count;
}

struct FactorialAnalysis {
    double* table;  // rows of five: blocks, the terms, residual, total
    std::ptrdiff_t terms;
    double *means, *effects;
    Integer* mean_end;
    double *standard_errors, *block_means, *residuals;
};

// Turns the sums over cells, of so many observations each, into effects and means. Returns the sum of squares of the
// effects.
double average_cells(std::ptrdiff_t observations, std::ptrdiff_t cells, double effects[], double means[]);
// The standard error of a difference between two means of so many observations, but for the residual's deviation.
inline double error_of_difference(std::ptrdiff_t observations)
{
    return std::sqrt(2.0 / static_cast<double>(observations));
}

enum class FactorialOutcome { complete, constant, no_residual };

// work: factors elements for the term, as many for a cell's levels, as many for their weights, and one for each
// combination.
FactorialOutcome analyse_factorial(const FactorialDesign& design, Integer lost, const FactorialAnalysis& analysis,
                                   Integer work[]);

}  // namespace xel::stats
