// Kendall's and Spearman's rank correlations, both corrected for ties.
#pragma once

#include <cstdint>

#include "xel/types.h"

namespace xel::stats {

// One variable's values in order. Twice the average rank makes all ranks whole numbers.
struct RankedVariable {
    const std::uint32_t* twice_rank;  // of each observation, from 0 on
    const Integer* order;             // the observations by ascending values
    double pairs, cubes;  // of observations that are not tied, as the two coefficients count them; NaN for NaNs
};

// Ranks n > 1 values.
RankedVariable rank_variable(Integer n, const double values[], std::uint32_t twice_rank[], Integer order[]);

// The correlations are 0 for a variable whose values are all the same. work has 2 n elements.
struct RankCorrelations {
    double kendall, spearman;
};
RankCorrelations correlate_ranks(Integer n, const RankedVariable& a, const RankedVariable& b, std::uint32_t work[]);

}  // namespace xel::stats
