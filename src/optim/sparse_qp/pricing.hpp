// Partial pricing: the nonbasic variables are looked at section by section, until one of them is worth moving.
#pragma once

#include "optim/sparse_qp/program.hpp"

namespace xel::optim::sparse {

struct Price {
    Integer variable = none;  // the best one seen
    double reduced_cost = 0.0;
    bool increases = false;  // else it decreases
    bool pays = false;       // its reduced cost exceeds the tolerance
};

class Pricing {
public:
    // Columns and slacks are cut into this many sections each.
    void begin(Integer sections)
    {
        sections_ = sections;
        section_ = 0;
        threshold_[0] = threshold_[1] = 100.0;
        aside = nullptr;
    }

    // duals: of the rows. gradient: of the quadratic part, for the leading variables. tolerance: what a reduced cost
    // must exceed. reduced_costs: n + m elements, of which those of the sections looked at are computed.
    Price choose(const Program& program, bool feasible, const double duals[], const double gradient[],
                 Integer gradient_length, double tolerance, double reduced_costs[]);
    // A nonbasic variable between its bounds, one of them finite; it can move though nothing is gained.
    Price choose_between(const Program& program, const double reduced_costs[]) const;

    Integer section() const { return section_; }  // from 1: the one looked at last

    const Integer* aside = nullptr;  // nonzero for variables to pass over; nullptr: there are none
    bool doubts = false;             // reduced costs that may be made of rounding errors don't count

private:
    bool is_candidate(const Program& program, Integer j) const
    {
        return can_enter(program.status[j]) && (aside == nullptr || aside[j] == 0);
    }

    Integer sections_ = 1, section_ = 0;
    double threshold_[2] = {100.0, 100.0};  // while infeasible, and when feasible
};

}  // namespace xel::optim::sparse
