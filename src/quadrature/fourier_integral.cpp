#include "quadrature/fourier_integral.hpp"

#include "frame/ordinal_suffix.hpp"
#include "quadrature/epsilon_table.hpp"
#include "quadrature/extrapolation.hpp"
#include "quadrature/gauss_kronrod_tables.hpp"
#include "quadrature/infinite_range.hpp"

namespace xel::quadrature {
namespace {

void report_interval(const Report& report, Integer k, Ending ending, Integer limit, double begin, double end)
{
    const char* const suffix = ordinal_suffix(k) + 1;  // without its hyphen
    const auto flag = static_cast<Integer>(ending);
    switch (ending) {
        case Ending::too_few_subintervals:
            return report.error<XE_QUAD_MAX_SUBDIV_SPEC_INT>("maxsubints_per_interval", limit, k, suffix, k - 1, flag,
                                                             begin, end);
        case Ending::rounding_errors:
            return report.error<XE_QUAD_ROUNDOFF_TOL_SPEC_INT>(k, suffix, k - 1, flag, begin, end);
        case Ending::bad_point:
            return report.error<XE_QUAD_BAD_SPEC_INT>(k, suffix, k - 1, flag, begin, end);
        case Ending::extrapolation_stalls:
            return report.error<XE_QUAD_NO_CONV_SPEC_INT>(k, suffix, k - 1, flag, begin, end);
        default:
            return report.error<XE_QUAD_DIVERGENCE_SPEC_INT>(k, suffix, k - 1, flag, begin, end);
    }
}

void report_series(const Report& report, SeriesEnding ending)
{
    switch (ending) {
        case SeriesEnding::success:
            return report.success();
        case SeriesEnding::failed_intervals:
            return report.error<XE_QUAD_BAD_SUBDIV_INT>();
        case SeriesEnding::too_few_intervals:
            return report.error<XE_QUAD_MAX_INT>();
        case SeriesEnding::extrapolation_stalls:
            return report.error<XE_QUAD_EXTRAPL_INT>();
    }
}

// The integral without a trigonometric factor.
void report_plain(const FourierCall& call, const Outcome& outcome)
{
    if (outcome.ending == Ending::too_few_subintervals)
        return call.report.error<XE_QUAD_MAX_SUBDIV>("maxsubint_per_int", call.maxsubint_per_int);
    if (outcome.ending == Ending::rounding_errors) return call.report.error<XE_QUAD_ROUNDOFF_ABS_TOL>(call.epsabs);
    report_behaviour(call.report, outcome);
}

// A bump of the integrand is met up to this distance from the start, though there be nothing before it; and within so
// many first intervals, which is what waves of usual lengths have up to there, however long they are.
constexpr double horizon = 256.0;
constexpr Integer horizon_intervals = 40;

// The intervals one after the other, and the limit of their sums. After each interval the first of these applies:
//   rest_is_negligible    the plain sum, without the interval, is the result, unless a bump may be to come
//   failures_hide_rest    so it is where intervals failed and what is left is no more than their errors
//   may_be_before_a_bump  the interval counts, but isn't an element of the sequence
//   extrapolate           the limit is accurate, or no better one is to be hoped for: the better one of limit and sum
//                         is the result
class Series {
public:
    Series(const Report& report, double epsabs, FourierIntervals& intervals)
        : report_(report), epsabs_(epsabs), intervals_(intervals)
    {
    }

    // integrate(begin, end, tolerance) gives the outcome of an interval and the subintervals that it took.
    template <class Integrate>
    SeriesOutcome run(double start, double length, Integrate integrate)
    {
        double factor = 1.0;
        for (double begin = start, end = start + length;; begin = end, end += length) {
            const Outcome piece = integrate(begin, end, tolerance_ * factor);
            factor *= shrink;
            record(piece);
            const bool nothing_yet = may_be_before_a_bump(piece, end - start);
            if (rest_is_negligible() && !nothing_yet) return plain_sum();
            largest_error_ = std::max(largest_error_, piece.error);
            if (piece.ending != Ending::success) accept_failure(piece.ending, begin, end);
            if (failures_hide_rest()) return plain_sum();

            sum_ += piece.integral;
            if (nothing_yet) continue;
            sums_.push(sum_);
            if ((++elements_ >= EpsilonTable::fewest || intervals_.count == intervals_.limit) && extrapolate())
                return conclude();
        }
    }

private:
    // The tolerance shrinks from interval to interval, so that all of them together keep to epsabs.
    static constexpr double shrink = 0.9, share = 1.0 - shrink;
    // The sum of fewer intervals isn't taken for the integral.
    static constexpr Integer few = 6;

    // What the interval could add no longer matters: its integral is left out, and counts as an error.
    bool rest_is_negligible() const { return plain_error_ <= epsabs_ && intervals_.count >= few; }

    bool failures_hide_rest() const
    {
        return ending_ == SeriesEnding::failed_intervals && intervals_.count >= few &&
               plain_error_ <= inherited_error();
    }

    // Whether the integrand seems to be nothing yet, and a bump could still be met. The foot of a bump may reach a
    // hundred times the tolerance. But where it has grown and fallen again below a hundredth of its largest, the bump
    // is over.
    bool may_be_before_a_bump(const Outcome& last, double distance) const
    {
        const bool can_go_on = intervals_.limit >= few && intervals_.count < intervals_.limit;
        const bool is_near = distance < horizon || intervals_.count < horizon_intervals;
        const bool is_gone = last.magnitude < 0.01 * largest_magnitude_;
        return can_go_on && is_near && magnitude_ <= (is_gone ? 1.0 : 100.0) * epsabs_;
    }

    // What the errors of the intervals make of a limit's error: several of them add up.
    double inherited_error() const { return 10.0 * largest_error_; }

    void record(const Outcome& piece)
    {
        const Integer i = intervals_.count++;
        intervals_.integral[i] = piece.integral;
        intervals_.error[i] = piece.error;
        intervals_.ending[i] = static_cast<Integer>(piece.ending);

        errors_ += piece.error;
        magnitude_ += piece.magnitude;
        largest_magnitude_ = std::max(largest_magnitude_, piece.magnitude);
        constexpr double intervals_left = 50.0;  // as large as the last one
        remainder_ = intervals_left * std::abs(piece.integral);
        plain_error_ = errors_ + remainder_;
    }

    // Goes on after an interval that missed its tolerance: those to come needn't be much better than the worst so far.
    void accept_failure(Ending ending, double begin, double end)
    {
        tolerance_ = std::max(first_tolerance_, largest_error_ * share);
        report_interval(report_, intervals_.count, ending, intervals_.subinterval_limit, begin, end);
        ending_ = SeriesEnding::failed_intervals;
    }

    // Looks for a better limit of the sums. True when the integration is over.
    bool extrapolate()
    {
        if (intervals_.count == intervals_.limit) ending_ = SeriesEnding::too_few_intervals;
        Limit limit = sums_.extrapolate();
        // Sums that alternate between 0 and another value look irregular to the table, which then has no better limit
        // than the last of them.
        const double last_interval = intervals_.integral[intervals_.count - 1];
        if (limit.value == sum_) limit.error = std::max(limit.error, std::abs(last_interval));
        ++extrapolations_without_gain_;
        if (limit_stalls()) ending_ = SeriesEnding::extrapolation_stalls;
        if (limit.error <= best_.error) {
            best_ = limit;
            extrapolations_without_gain_ = 0;
            const double inherited = inherited_error();
            if (best_.error + inherited <= epsabs_ || (best_.error <= epsabs_ && inherited >= epsabs_)) return true;
        }
        return ending_ != SeriesEnding::success && ending_ != SeriesEnding::failed_intervals;
    }

    // The limit is much better than the plain sum, so that more intervals won't help, and doesn't get better.
    bool limit_stalls() const
    {
        constexpr Integer patience = 15;      // extrapolations
        constexpr double much_better = 1e-3;  // error beside error
        return extrapolations_without_gain_ >= patience && best_.error <= much_better * plain_error_;
    }

    // Chooses between the limit and the plain sum.
    SeriesOutcome conclude()
    {
        best_.error += inherited_error();
        if (ending_ != SeriesEnding::success) {
            const bool sum_is_better = sum_ == 0.0
                                         ? best_.error > errors_
                                         : best_.error / std::abs(best_.value) > plain_error_ / std::abs(sum_);
            if (sum_is_better) return plain_sum();
            if (ending_ != SeriesEnding::failed_intervals && sum_ != 0.0) best_.error += remainder_;
        }
        return {best_.value, best_.error, ending_};
    }

    SeriesOutcome plain_sum() const { return {sum_, plain_error_, ending_}; }

    const Report& report_;
    double epsabs_;
    FourierIntervals& intervals_;
    SeriesEnding ending_ = SeriesEnding::success;

    double first_tolerance_ = epsabs_ > smallest / share ? epsabs_* share : epsabs_;
    double tolerance_ = first_tolerance_;
    double sum_ = 0.0, errors_ = 0.0, largest_error_ = 0.0;
    double magnitude_ = 0.0;          // of all that the integrand did
    double largest_magnitude_ = 0.0;  // in one interval
    double remainder_ = 0.0;          // what may be left beyond the last interval
    double plain_error_ = 0.0;        // of the plain sum

    EpsilonTable sums_;
    Integer elements_ = 0;  // that the table has received
    Limit best_{0.0, no_estimate};
    Integer extrapolations_without_gain_ = 0;
};

// The first interval, and the half-periods of a long wave, may hold all that the integrand does in a small part that
// the few points of one rule miss, or where it cancels in the rule and in the estimate of its error. So they are
// integrated in pieces, which grow with the distance from the start.
double piece_length(double distance, double first)
{
    constexpr double widest = 32.0;
    return distance < horizon ? std::min(first + distance, widest) : distance;
}

template <class Integrate>
Outcome integrate_in_pieces(double start, double first, double begin, double end, double tolerance, Integrate integrate)
{
    Outcome whole{0.0, 0.0, Ending::success};
    for (bool is_last = false; !is_last;) {
        const double length = piece_length(begin - start, first), next = begin + length;
        is_last = !(end - begin > 1.5 * length && next > begin);  // half a piece isn't left over
        const double piece_end = is_last ? end : next;
        // Half of what the pieces so far have left of the tolerance. Where they have used it up, more errors of that
        // size don't matter.
        const double left = std::max(tolerance - whole.error, 0.1 * whole.error);
        const Outcome piece = integrate(begin, piece_end, is_last ? left : 0.5 * left);
        whole.integral += piece.integral;
        whole.error += piece.error;
        whole.magnitude += piece.magnitude;
        if (whole.ending == Ending::success) whole.ending = piece.ending;
        begin = piece_end;
    }
    // The pieces together may be good enough where one of them wasn't.
    if (whole.ending == Ending::rounding_errors && whole.error <= tolerance) whole.ending = Ending::success;
    return whole;
}

}  // namespace

SeriesOutcome integrate_series(const Report& report, Integrand& f, double a, double omega, Trig trig, double epsabs,
                               MomentTable& moments, const SubintervalArrays& arrays, FourierIntervals& intervals)
{
    // Each interval is an odd number of half-periods long, between half a period and two pi or so.
    const double half_periods = 2.0 * std::trunc(std::min(std::abs(omega), 1e9)) + 1.0;
    const double length = half_periods * pi / std::abs(omega);

    const auto integrate = [&](double begin, double end, double tolerance, MomentTable& table) {
        Subintervals list(arrays, intervals.subinterval_limit);
        const Outcome piece = integrate_trigonometric(f, begin, end, omega, trig, table, {tolerance, 0.0}, list);
        intervals.most_subintervals = std::max(intervals.most_subintervals, list.count());
        return piece;
    };
    // The moments depend on the length.
    const auto integrate_piece = [&](double begin, double end, double tolerance) {
        MomentTable::Storage storage;
        MomentTable own(storage);
        return integrate(begin, end, tolerance, own);
    };
    // Where x has a large unit, the first piece is a whole period.
    const double first_piece = std::min(1.0, 2.0 * pi / std::abs(omega));
    return Series(report, epsabs, intervals).run(a, length, [&](double begin, double end, double tolerance) {
        return half_periods == 1.0 || begin == a
                 ? integrate_in_pieces(a, first_piece, begin, end, tolerance, integrate_piece)
                 : integrate(begin, end, tolerance, moments);
    });
}

void integrate_fourier(const FourierCall& call, Integrand f)
{
    const Report& report = call.report;
    if (!report.at_least("maxsubint_per_int", call.maxsubint_per_int, 1) ||
        !report.at_least("maxintervals", call.maxintervals, 3) ||
        !report.one_of("wt_func", call.wt_func, {Xel_Cosine, Xel_Sine}))
        return;
    if (!std::isfinite(call.a)) return report.error<XE_BAD_PARAM>("a");
    if (!std::isfinite(call.omega)) return report.error<XE_BAD_PARAM>("omega");

    const Integer limit = call.maxintervals;
    const SubintervalMemory memory(call.maxsubint_per_int);
    Workspace<double> interval_error(allocate_zeros<double>(limit)), interval_result(allocate_zeros<double>(limit));
    Workspace<Integer> interval_flag(allocate_zeros<Integer>(limit));
    if (!memory || !interval_error || !interval_result || !interval_flag) return report.out_of_memory();

    FourierIntervals intervals{interval_result, interval_error, interval_flag, limit, memory.limit};
    const double epsabs = std::abs(call.epsabs);
    const auto finish = [&](double result, double abserr) {
        *call.result = result;
        *call.abserr = abserr;
        if (call.qp == nullptr) return;
        *call.qp = {.intervals = intervals.count,
                    .fun_count = f.evaluations(),
                    .subints_per_interval = intervals.most_subintervals,
                    .interval_error = interval_error.release(),
                    .interval_result = interval_result.release(),
                    .interval_flag = interval_flag.release()};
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

}  // namespace xel::quadrature
