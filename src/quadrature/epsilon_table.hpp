// Wynn's epsilon algorithm: the limit of a slowly converging sequence from its last elements.
#pragma once

#include "frame/machine.hpp"
#include "xel/types.h"

namespace xel::quadrature {

inline constexpr double no_estimate = 1.0 / smallest;  // the error of a limit that nothing is known of

struct Limit {
    double value;
    double error;
};

// The two lower diagonals of the epsilon table.
class EpsilonTable {
public:
    static constexpr Integer capacity = 50;
    static constexpr Integer fewest = 3;  // elements that can be extrapolated

    void push(double value) { element_[count_++] = value; }
    Integer count() const { return count_; }
    Limit extrapolate();

private:
    double element_[capacity + 2];
    Integer count_ = 0;
    double recent_[3] = {};
    Integer calls_ = 0;
};

// The algorithm, on arrays that keep its state. The newest of count elements of the sequence is the last in table,
// which has two further places for work; recent holds the last limits, oldest first, and calls the number of calls so
// far. Needs three elements, and four calls before it knows an error. count falls where older elements are of no use.
Limit extrapolate(double table[], Integer& count, double recent[3], Integer& calls);

inline Limit EpsilonTable::extrapolate() { return quadrature::extrapolate(element_, count_, recent_, calls_); }

}  // namespace xel::quadrature
