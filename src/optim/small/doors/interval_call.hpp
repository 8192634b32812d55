// What the public functions for one variable share.
#pragma once

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "optim/small/interval_minimum.hpp"

namespace xel::optim {

class IntervalCall {
public:
    IntervalCall(const char* name, XelError* fail, Xel_Comm* comm)
        : comm(comm != nullptr ? comm : &own_comm_), report_(name, fail)
    {
    }
    IntervalCall(const IntervalCall&) = delete;

    bool accepts(const IntervalProblem& given, Integer fewest_values)
    {
        problem = given;
        const double length = problem.high - problem.low;
        const double farthest = std::max(std::fabs(problem.low), std::fabs(problem.high));
        if (!(problem.relative >= precision)) problem.relative = std::max(default_accuracy(length, farthest), closest);
        if (!(problem.absolute >= precision)) problem.absolute = default_accuracy(length, 1.0);
        const double least_end = problem.low + problem.absolute;
        if (!(problem.high > least_end))
            return report_.refuse<XE_2_REAL_ARG_GE>("a + e2", least_end, "b", problem.high, "a + e2", "b");
        if (!std::isfinite(length)) return report_.refuse<XE_BAD_PARAM>(std::isfinite(problem.low) ? "b" : "a");
        comm->nfun = 0;
        return report_.at_least("max_fun", problem.most_values, fewest_values);
    }

    // The caller's record for the next evaluation.
    Xel_Comm* next()
    {
        comm->first = comm->nfun == 0;
        ++comm->nfun;
        return comm;
    }

    void finish(const IntervalMinimum& found, double* a, double* b) const
    {
        *a = found.low;
        *b = found.high;
        comm->first = FALSE;
        if (!found.found()) report_.warning<XW_COND_MIN>();
        else if (found.exhausted) report_.warning<XW_MAX_FUN>(comm->nfun);
        report_.success();
    }

    Xel_Comm* const comm;
    IntervalProblem problem{};

private:
    static constexpr double closest = 4.0 * precision;  // relatively: nearer numbers can hardly be told apart

    // The default accuracy of x, relative to size. Where the interval is shorter than that, its length counts: an hour
    // is a tiny part of the seconds since 1970.
    static double default_accuracy(double length, double size)
    {
        return std::sqrt(precision) * (length < size ? std::max(length, 0.0) / size : 1.0);
    }

    const Report report_;
    Xel_Comm own_comm_{};
};

}  // namespace xel::optim
