// The points that a gamma or a beta variable doesn't exceed with a given probability.
#pragma once

#include "stats/basic/tails.hpp"

namespace xel::stats {

inline constexpr int most_evaluations = 100;  // of a tail, until a search is given up

struct Deviate {
    enum Outcome {
        found,
        out_of_range,  // the value is smaller or larger than any number: 0 or infinite
        not_converged
    };
    double value;
    Outcome outcome = found;

    // The deviate of a variable that is factor times as large.
    Deviate times(double factor) const
    {
        const double scaled = value * factor;
        return {scaled, scaled >= smallest && scaled <= largest_double ? outcome : out_of_range};
    }
};

// The x with the given tails for a gamma variable of shape a and scale 1; neither tail is 0.
Deviate gamma_deviate(double a, const Tails& at);

// The deviate with the given tails for a beta variable, as the odds x / (1 - x).
Deviate beta_deviate_odds(double a, double b, const Tails& at);

}  // namespace xel::stats
