// What the public adaptive integrators have in common: from their arguments to the caller's record and the report.
#pragma once

#include <array>

#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "quadrature/bisection.hpp"
#include "quadrature/integrand.hpp"

namespace xel::quadrature {

// Reports success, or how the integrand behaves. The endings that name arguments are not for this.
void report_behaviour(const Report& report, const Outcome& outcome);

struct AdaptiveCall {
    Report report;
    double epsabs, epsrel;
    Integer max_num_subint;
    double *result, *abserr;
    Xel_Quad_Progress* qp;  // the caller's record, or NULL

    bool accepts_limit(Integer least = 1) const { return report.at_least("max_num_subint", max_num_subint, least); }
    bool accepts_ends(double a, double b) const
    {
        if (std::isfinite(a) && std::isfinite(b)) return true;
        return report.refuse<XE_BAD_PARAM>(std::isfinite(a) ? "b" : "a");
    }
    Tolerance tolerance() const { return {std::abs(epsabs), std::abs(epsrel)}; }
    void report_ending(const Outcome& outcome) const;
};

// Room for the subintervals of one integration, all zero.
struct SubintervalMemory {
    explicit SubintervalMemory(Integer most)
        : limit(most),
          begin(allocate_zeros<double>(most)),
          end(allocate_zeros<double>(most)),
          error(allocate_zeros<double>(most)),
          integral(allocate_zeros<double>(most)),
          numbers(most, 2)
    {
    }
    explicit operator bool() const { return begin && end && error && integral && numbers; }
    SubintervalArrays arrays() const
    {
        return {.begin = begin,
                .end = end,
                .error = error,
                .integral = integral,
                .order = numbers,
                .level = numbers + limit};
    }

    Integer limit;
    Workspace<double> begin, end, error, integral;
    Workspace<Integer> numbers;  // the order of the subintervals, and their levels
};

// The arrays of the caller's record, if there is one. They are in the record from the start, so that a C program which
// jumps out of its integrand can free them, and are the caller's once they are handed over. An exception frees them and
// clears the record.
class ProgressArrays {
public:
    ProgressArrays(Xel_Quad_Progress* qp, Integer limit);
    ~ProgressArrays();
    ProgressArrays(const ProgressArrays&) = delete;
    ProgressArrays& operator=(const ProgressArrays&) = delete;

    explicit operator bool() const { return static_cast<bool>(memory_); }
    SubintervalArrays subintervals() const { return memory_.arrays(); }
    // Sorts the subintervals by their starts.
    void hand_over(Integer count, Integer evaluations);

private:
    std::array<double*, 4> columns() const { return {memory_.begin, memory_.end, memory_.error, memory_.integral}; }
    void show(const std::array<double*, 4>& columns);

    Xel_Quad_Progress* qp_;
    SubintervalMemory memory_;
    bool shown_ = false;  // the record holds arrays that are still ours
};

// Runs drive(tolerance, subintervals), which gives the outcome, and hands everything to the caller.
template <class Drive>
void integrate_adaptively(const AdaptiveCall& call, const Integrand& f, Drive drive)
{
    ProgressArrays arrays(call.qp, call.max_num_subint);
    if (!arrays) return call.report.out_of_memory();

    Subintervals list(arrays.subintervals(), call.max_num_subint);
    const Outcome outcome = drive(call.tolerance(), list);
    arrays.hand_over(list.count(), f.evaluations());
    *call.result = outcome.integral;
    *call.abserr = outcome.error;
    call.report_ending(outcome);
}

}  // namespace xel::quadrature
