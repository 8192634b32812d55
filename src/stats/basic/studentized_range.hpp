// The distribution of the studentized range: the range of r independent standard normal variables over an independent
// estimate of their standard deviation with df degrees of freedom.
#pragma once

#include "xel/types.h"

namespace xel::stats {

class StudentizedRange {
public:
    // df >= 1, r >= 2. Above 2000 degrees of freedom the standard deviation counts as known.
    StudentizedRange(double df, Integer r);

    double probability(double q) const;  // P(Q <= q), accurate to 1e-9 and mostly far more

    // Two points between which the deviate for p lies, and the probabilities there; not found where p differs from 1 by
    // less than a probability's error.
    struct Bracket {
        double q[2], p[2];  // the points and their probabilities
        bool found;
    };
    Bracket bracket(double p) const;
    double deviate(double p) const;  // 0 < p < 1; a NaN without a bracket

private:
    double of_range(double w) const;

    // Where and with which weight the largest variable is taken, and the probability that another one is below it.
    struct Node {
        double z, weight, below;
    };
    static constexpr int most_nodes = 256;
    Node nodes_[most_nodes];
    int count_ = 0;
    double df_, others_, step_, log_density_;  // others_: r - 1 variables; step_: of the integral over the deviation
};

}  // namespace xel::stats
