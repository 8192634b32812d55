// Tolerances against cycling.
#pragma once

#include <algorithm>
#include <cstddef>

#include "xel/types.h"

namespace xel::optim {

// At a degenerate vertex the working set could change for ever without a step. So the tolerances grow a little with each
// step, which leaves it some way to go, and start again from time to time: x is then put back on its working set. (Gill,
// Murray, Saunders and Wright, "A practical anti-cycling procedure for linearly constrained optimization", 1989.)
class GrowingTolerances {
public:
    // The tolerances stay below ftol; the first cycle has that many steps, or no end at all.
    static constexpr Integer no_growth = 9999999;
    GrowingTolerances(double ftol, Integer cycle, std::ptrdiff_t count, double featol[])
        : ftol_(ftol), count_(count), featol_(featol), grows_(cycle < no_growth), end_(cycle)
    {
        start(cycle);
    }

    double increment() const { return increment_; }
    void grow()
    {
        if (!grows_) return;
        for (std::ptrdiff_t j = 0; j < count_; ++j) featol_[j] += increment_;
    }

    bool cycle_ends(Integer iteration) const { return iteration % end_ == 0; }
    void start_cycle(Integer iteration)
    {
        end_ += 10;
        start(end_);
        if (grows_) end_ += iteration;
    }

private:
    void start(std::ptrdiff_t steps)
    {
        increment_ = grows_ ? 0.49 * ftol_ / static_cast<double>(steps) : 0.0;
        std::fill_n(featol_, count_, 0.5 * ftol_);
    }

    const double ftol_;
    const std::ptrdiff_t count_;
    double* const featol_;
    const bool grows_;
    std::ptrdiff_t end_;  // the cycle ends when the iterations come to a multiple of it
    double increment_ = 0.0;
};

}  // namespace xel::optim
