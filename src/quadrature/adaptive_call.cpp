/*
 * Turns the outcome of an integration into a report, and lends and finally gives the arrays of
 * subintervals to the caller's record. The record shows them from construction on; hand_over,
 * called once after the integration, sorts them and gives up ownership. Without it the destructor
 * clears the record, so that no pointers to freed memory remain.
 */
#include "quadrature/adaptive_call.hpp"

#include "frame/number_sort.hpp"
#include "frame/permutation.hpp"

namespace xel::quadrature {

void AdaptiveCall::report_ending(const Outcome& outcome) const
{
    if (outcome.ending == Ending::too_few_subintervals)
        return report.error<XE_QUAD_MAX_SUBDIV>("max_num_subint", max_num_subint);
    if (outcome.ending == Ending::rounding_errors) return report.error<XE_QUAD_ROUNDOFF_TOL>(epsabs, epsrel);
    report_behaviour(report, outcome);
}

void report_behaviour(const Report& report, const Outcome& outcome)
{
    const double begin = outcome.bad_begin, end = outcome.bad_end;
    switch (outcome.ending) {
        case Ending::success:
            return report.success();
        case Ending::bad_point:
            return report.error<XE_QUAD_BAD_SUBDIV>(begin, end);
        case Ending::extrapolation_stalls:
            return report.error<XE_QUAD_ROUNDOFF_EXTRAPL>();
        case Ending::break_point_outside:
            return report.error<XE_QUAD_BRKPTS_INVAL>(begin, end);
        case Ending::bad_point_or_mirror:
            // The trouble may lie in the mirror image as well: for 1 to 2 also -2 to -1.
            return report.error<XE_QUAD_BAD_SUBDIV_INTS>(begin, end, -end, -begin);
        default:
            return report.error<XE_QUAD_NO_CONV>();
    }
}

ProgressArrays::ProgressArrays(Xel_Quad_Progress* qp, Integer limit) : qp_(qp), memory_(limit)
{
    if (!memory_ || qp == nullptr) return;
    show(columns());
    shown_ = true;
}

ProgressArrays::~ProgressArrays()
{
    if (shown_) show({});
}

void ProgressArrays::hand_over(Integer count, Integer evaluations)
{
    // Without a record the arrays stay ours and are freed with this object.
    if (qp_ == nullptr) return;
    Integer* const order = memory_.numbers;
    sort_number_indices(order, count, memory_.begin);
    for (double* const column : columns()) {
        double spare = 0.0;
        // gather moves elements in place and sets one aside under a negative index, which leads to
        // spare.
        const auto at = [&](Integer i) -> double& { return i < 0 ? spare : column[i]; };
        gather(order, count, [&](Integer to, Integer from) { at(to) = at(from); });
    }
    qp_->num_subint = count;
    qp_->fun_count = evaluations;
    for (Workspace<double>* const column : {&memory_.begin, &memory_.end, &memory_.error, &memory_.integral})
        column->release();
    // Keeps the destructor from clearing pointers that now belong to the caller.
    shown_ = false;
}

void ProgressArrays::show(const std::array<double*, 4>& columns)
{
    qp_->sub_int_beg_pts = columns[0];
    qp_->sub_int_end_pts = columns[1];
    qp_->sub_int_error = columns[2];
    qp_->sub_int_result = columns[3];
}

}  // namespace xel::quadrature
