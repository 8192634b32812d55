// Tolerances against cycling.
#pragma once

#include <cstddef>

#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/linear_constraints.hpp"

namespace xel::optim {

// At a degenerate vertex the working set could change for ever without a step. So the tolerances grow a little with
// each step, which leaves it some way to go, and start again from time to time: x is then put back on its working set.
// (Gill, Murray, Saunders and Wright, "A practical anti-cycling procedure for linearly constrained optimization",
// 1989.)
class GrowingTolerances {
public:
    // Parts of ftol, which the tolerances stay below: at the start of a cycle, and what they grow by until its end.
    static constexpr double at_start = 0.5, until_end = 0.49;
    static constexpr Integer no_growth = 9999999;

    // ftol: of the tolerances, featol, in the measure of their constraint. The first cycle has that many steps, or no
    // end at all.
    GrowingTolerances(double ftol, Integer cycle, const LinearConstraints& constraints, double featol[])
        : ftol_(ftol), constraints_(constraints), featol_(featol), grows_(cycle < no_growth), end_(cycle)
    {
        start(cycle);
    }

    // In the measure of each constraint.
    double increment() const { return increment_; }
    void grow()
    {
        if (!grows_) return;
        scale(constraints_.count(), 1.0 + increment_ / level_, featol_);
        level_ += increment_;
    }

    // Grows the tolerances to all that the caller allows, until the next cycle: that is what a verdict goes by.
    void grow_fully()
    {
        increment_ = 0.0;
        level_ = ftol_;
        constraints_.set_tolerances(level_, featol_);
    }

    bool cycle_ends(Integer iteration) const { return iteration % end_ == 0; }
    void start_cycle(Integer iteration)
    {
        constexpr Integer longer = 10;  // so that restarts get rare
        end_ += longer;
        start(end_);
        if (grows_) end_ += iteration;
    }

private:
    void start(std::ptrdiff_t steps)
    {
        increment_ = grows_ ? until_end * ftol_ / static_cast<double>(steps) : 0.0;
        level_ = at_start * ftol_;
        constraints_.set_tolerances(level_, featol_);
    }

    const double ftol_;
    const LinearConstraints& constraints_;
    double* const featol_;
    const bool grows_;
    std::ptrdiff_t end_;                    // the cycle ends when the iterations come to a multiple of it
    double level_ = 0.0, increment_ = 0.0;  // of the tolerances, in the measure of each constraint
};

}  // namespace xel::optim
