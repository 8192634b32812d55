#include "quadrature/fourier_integral.hpp"

#include "quadrature/epsilon_table.hpp"
#include "quadrature/infinite_range.hpp"

namespace {

const char* ordinal_suffix(Integer n)
{
    constexpr const char* suffixes[] = {"th", "st", "nd", "rd"};
    return n % 10 <= 3 && n / 10 % 10 != 1 ? suffixes[n % 10] : "th";
}

void report_interval(const xel::Report& report, Integer k, xel::Ending ending, Integer limit, double begin, double end)
{
    const char* const suffix = ordinal_suffix(k);
    const auto flag = static_cast<Integer>(ending);
    switch (ending) {
        case xel::Ending::too_few_subintervals:
            return report.error<XE_QUAD_MAX_SUBDIV_SPEC_INT>("maxsubints_per_interval", limit, k, suffix, k - 1, flag,
                                                             begin, end);
        case xel::Ending::rounding_errors:
            return report.error<XE_QUAD_ROUNDOFF_TOL_SPEC_INT>(k, suffix, k - 1, flag, begin, end);
        case xel::Ending::bad_point:
            return report.error<XE_QUAD_BAD_SPEC_INT>(k, suffix, k - 1, flag, begin, end);
        case xel::Ending::extrapolation_stalls:
            return report.error<XE_QUAD_NO_CONV_SPEC_INT>(k, suffix, k - 1, flag, begin, end);
        default:
            return report.error<XE_QUAD_DIVERGENCE_SPEC_INT>(k, suffix, k - 1, flag, begin, end);
    }
}

void report_series(const xel::Report& report, xel::SeriesEnding ending)
{
    switch (ending) {
        case xel::SeriesEnding::success:
            return report.success();
        case xel::SeriesEnding::failed_intervals:
            return report.error<XE_QUAD_BAD_SUBDIV_INT>();
        case xel::SeriesEnding::too_few_intervals:
            return report.error<XE_QUAD_MAX_INT>();
        case xel::SeriesEnding::extrapolation_stalls:
            return report.error<XE_QUAD_EXTRAPL_INT>();
    }
}

// The integral without a trigonometric factor.
void report_plain(const xel::FourierCall& call, const xel::Outcome& outcome)
{
    if (outcome.ending == xel::Ending::too_few_subintervals)
        return call.report.error<XE_QUAD_MAX_SUBDIV>("maxsubint_per_int", call.maxsubint_per_int);
    if (outcome.ending == xel::Ending::rounding_errors) return call.report.error<XE_QUAD_ROUNDOFF_ABS_TOL>(call.epsabs);
    xel::report_behaviour(call.report, outcome);
}

// The intervals one after the other, and the limit of their sums.
class Series {
public:
    Series(const xel::Report& report, double epsabs, xel::FourierIntervals& intervals)
        : report_(report), epsabs_(epsabs), intervals_(intervals)
    {
    }

    // integrate(begin, end, tolerance) gives the outcome of an interval and the subintervals that it took.
    template <class Integrate>
    xel::SeriesOutcome run(double begin, double length, Integrate integrate)
    {
        double factor = 1.0;
        for (double end = begin + length;; begin = end, end += length) {
            const xel::Outcome piece = integrate(begin, end, tolerance_ * factor);
            factor *= shrink;
            record(piece);

            // The interval no longer matters; it counts as an error.
            if (plain_error_ <= epsabs_ && intervals_.count >= 6) return plain_sum();
            largest_error_ = std::max(largest_error_, piece.error);
            if (piece.ending != xel::Ending::success) accept_failure(piece.ending, begin, end);
            if (ending_ == xel::SeriesEnding::failed_intervals && intervals_.count > 5 &&
                plain_error_ <= 10.0 * largest_error_)
                return plain_sum();

            sum_ += piece.integral;
            sums_.push(sum_);
            if (intervals_.count >= 3 && extrapolate()) return conclude();
        }
    }

private:
    // The tolerance shrinks from interval to interval, so that all of them together keep to epsabs.
    static constexpr double shrink = 0.9, share = 1.0 - shrink;

    void record(const xel::Outcome& piece)
    {
        const Integer i = intervals_.count++;
        intervals_.integral[i] = piece.integral;
        intervals_.error[i] = piece.error;
        intervals_.ending[i] = static_cast<Integer>(piece.ending);

        errors_ += piece.error;
        remainder_ = 50.0 * std::abs(piece.integral);
        plain_error_ = errors_ + remainder_;
    }

    // No interval needs to be much better than the worst.
    void accept_failure(xel::Ending ending, double begin, double end)
    {
        tolerance_ = std::max(first_tolerance_, largest_error_ * share);
        report_interval(report_, intervals_.count, ending, intervals_.subinterval_limit, begin, end);
        ending_ = xel::SeriesEnding::failed_intervals;
    }

    // True when the integration is over.
    bool extrapolate()
    {
        if (intervals_.count == intervals_.limit) ending_ = xel::SeriesEnding::too_few_intervals;
        xel::Limit limit = sums_.extrapolate();
        // Sums that alternate between 0 and another value look irregular to the table, which then has no better limit
        // than the last of them.
        const double last_interval = intervals_.integral[intervals_.count - 1];
        if (limit.value == sum_) limit.error = std::max(limit.error, std::abs(last_interval));
        ++extrapolations_without_gain_;
        if (extrapolations_without_gain_ >= 15 && best_.error <= 1e-3 * plain_error_)
            ending_ = xel::SeriesEnding::extrapolation_stalls;
        if (limit.error <= best_.error) {
            best_ = limit;
            extrapolations_without_gain_ = 0;
            const double inherited = 10.0 * largest_error_;
            if (best_.error + inherited <= epsabs_ || (best_.error <= epsabs_ && inherited >= epsabs_)) return true;
        }
        return ending_ != xel::SeriesEnding::success && ending_ != xel::SeriesEnding::failed_intervals;
    }

    // Chooses between the limit and the plain sum.
    xel::SeriesOutcome conclude()
    {
        best_.error += 10.0 * largest_error_;
        if (ending_ != xel::SeriesEnding::success) {
            const bool sum_is_better = sum_ == 0.0
                                         ? best_.error > errors_
                                         : best_.error / std::abs(best_.value) > plain_error_ / std::abs(sum_);
            if (sum_is_better) return plain_sum();
            if (ending_ != xel::SeriesEnding::failed_intervals && sum_ != 0.0) best_.error += remainder_;
        }
        return {best_.value, best_.error, ending_};
    }

    xel::SeriesOutcome plain_sum() const { return {sum_, plain_error_, ending_}; }

    const xel::Report& report_;
    double epsabs_;
    xel::FourierIntervals& intervals_;
    xel::SeriesEnding ending_ = xel::SeriesEnding::success;

    double first_tolerance_ = epsabs_ > xel::smallest / share ? epsabs_* share : epsabs_;
    double tolerance_ = first_tolerance_;
    double sum_ = 0.0, errors_ = 0.0, largest_error_ = 0.0;
    double remainder_ = 0.0;    // what may be left beyond the last interval
    double plain_error_ = 0.0;  // of the plain sum

    xel::EpsilonTable sums_;
    xel::Limit best_{0.0, xel::no_estimate};
    Integer extrapolations_without_gain_ = 0;
};

}  // namespace

xel::SeriesOutcome xel::integrate_series(const Report& report, Integrand& f, double a, double omega, Trig trig,
                                         double epsabs, MomentTable& moments, const SubintervalArrays& arrays,
                                         FourierIntervals& intervals)
{
    // Each interval is an odd number of half-periods long, between half a period and two pi or so.
    const double half_periods = 2.0 * std::trunc(std::min(std::abs(omega), 1e9)) + 1.0;
    const double length = half_periods * pi / std::abs(omega);

    return Series(report, epsabs, intervals).run(a, length, [&](double begin, double end, double tolerance) {
        Subintervals list(arrays, intervals.subinterval_limit);
        const Outcome piece = integrate_trigonometric(f, begin, end, omega, trig, moments, {tolerance, 0.0}, list);
        intervals.most_subintervals = std::max(intervals.most_subintervals, list.count());
        return piece;
    });
}

void xel::integrate_fourier(const FourierCall& call, Integrand f)
{
    const Report& report = call.report;
    if (!report.at_least("maxsubint_per_int", call.maxsubint_per_int, 1) ||
        !report.at_least("maxintervals", call.maxintervals, 3) ||
        !report.one_of("wt_func", call.wt_func, {Xel_Cosine, Xel_Sine}))
        return;

    const Integer limit = call.maxintervals;
    const SubintervalMemory memory(call.maxsubint_per_int);
    Workspace<double> interval_error(limit), interval_result(limit);
    Workspace<Integer> interval_flag(limit);
    if (!memory || !interval_error || !interval_result || !interval_flag) return report.out_of_memory();
    std::fill_n(+interval_error, limit, 0.0);
    std::fill_n(+interval_result, limit, 0.0);
    std::fill_n(+interval_flag, limit, 0);

    FourierIntervals intervals{interval_result, interval_error, interval_flag, limit, memory.limit};
    const double epsabs = std::abs(call.epsabs);
    const auto finish = [&](double result, double abserr) {
        *call.result = result;
        *call.abserr = abserr;
        *call.qp = {intervals.count,          f.evaluations(),           intervals.most_subintervals,
                    interval_error.release(), interval_result.release(), interval_flag.release()};
    };

    if (call.omega != 0.0) {
        MomentTable::Storage storage;
        MomentTable moments(storage);
        const SeriesOutcome outcome = integrate_series(report, f, call.a, call.omega, trig_of(call.wt_func), epsabs,
                                                       moments, memory.arrays(), intervals);
        finish(outcome.integral, outcome.error);
        report_series(report, outcome.ending);
    } else {
        Subintervals list(memory.arrays(), memory.limit);
        const Outcome outcome = call.wt_func == Xel_Cosine
                                  ? integrate_infinite(f, Range::upwards, call.a, {epsabs, 0.0}, list)
                                  : Outcome{0.0, 0.0, Ending::success};
        intervals.count = 1;
        intervals.most_subintervals = list.count();
        finish(outcome.integral, outcome.error);
        report_plain(call, outcome);
    }
}
