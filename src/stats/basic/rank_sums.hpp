// Tests on sums of ranks: Wilcoxon's for one sample, Mann and Whitney's for two.
#pragma once

#include <cmath>
#include <cstddef>

#include "stats/basic/normal.hpp"

namespace xel::stats {

// A sum of ranks as a normal variable: twice its distance from the mean, and twice its standard deviation. Half a unit
// is taken off as a continuity correction.
struct NormalRankSum {
    double distance, deviation;

    double score() const { return distance == 0.0 ? 0.0 : (distance - std::copysign(1.0, distance)) / deviation; }
    double probability(Xel_TailProbability tail) const
    {
        if (tail == Xel_LowerTail) return normal_tail(-(distance + 1.0) / deviation);
        if (tail == Xel_UpperTail) return normal_tail((distance - 1.0) / deviation);
        return 2.0 * normal_tail(std::fabs(score()));
    }
};

// P(the sum of the scores that get a plus <= v), where each gets it with probability 1/2. The scores are positive and
// ascend. NaN without memory.
double signed_sum_probability(Integer count, const std::ptrdiff_t scores[], std::ptrdiff_t v);

// P(U <= u) for Mann and Whitney's U of samples of n1 and n2 without ties, 0 <= u <= n1 n2 / 2. NaN without
// memory.
double untied_rank_probability(Integer n1, Integer n2, std::ptrdiff_t u);

// P(2 U <= twice_u) with ties; twice_ranks has all n1 + n2 doubled ranks in ascending order. NaN without memory.
double tied_rank_probability(Integer n1, Integer n2, const Integer twice_ranks[], std::ptrdiff_t twice_u);

}  // namespace xel::stats
