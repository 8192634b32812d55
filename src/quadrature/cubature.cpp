#include "quadrature/cubature.hpp"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>
#include <utility>

#include "frame/machine.hpp"
#include "frame/workspace.hpp"

namespace xel::quadrature {
namespace {

constexpr Integer most_dimensions = 15;

struct Estimate {
    double integral, error;

    Estimate& operator+=(const Estimate& other)
    {
        integral += other.integral;
        error += other.error;
        return *this;
    }
    // The error relative to the integral; not a number where the integral isn't finite, so that it passes no test.
    double relative_error() const
    {
        if (!std::isfinite(integral)) return std::numeric_limits<double>::quiet_NaN();
        if (error == 0.0) return 0.0;
        return std::abs(integral) > smallest ? error / std::abs(integral) : 1.0;
    }
};

// A box is an array of these, one for each axis.
struct Side {
    double centre, half_width;
};

struct BoxResult {
    Estimate estimate;
    Integer split_axis;  // where to halve the box
};

// A. C. Genz and A. A. Malik, An adaptive algorithm for numerical integration over an N-dimensional rectangular region,
// 1980: a rule of degree 7, and one of degree 5 on some of its points, whose difference is the error.
class BoxRule {
public:
    BoxRule(PointIntegrand& f, Integer ndim, const Side whole[]) : f_(f), n_(ndim), whole_(whole) {}

    static Integer points(Integer n) { return (1 << n) + 2 * n * n + 2 * n + 1; }

    BoxResult operator()(const Side box[]) const;

    double share_of_volume(const Side box[]) const
    {
        double share = 1.0;
        for (Integer j = 0; j < n_; ++j) share *= box[j].half_width / whole_[j].half_width;
        return share;
    }

private:
    // The function at the centre; at the points on one axis, near to it and far from it; on two axes; at the corners.
    struct Sums {
        double centre, near = 0.0, far = 0.0, pairs = 0.0, corners = 0.0;
    };
    struct Axis {
        double far, fourth_difference;
        double together = 0.0;  // by how much it and the other axes do more than add up
    };
    Estimate weigh(double volume, const Sums& sum) const;
    Integer choose_axis(const Side box[], const Axis axes[], double mean_error) const;

    PointIntegrand& f_;
    Integer n_;
    const Side* whole_;
};

BoxResult BoxRule::operator()(const Side box[]) const
{
    // The points in units of the half-widths.
    const double near_point = std::sqrt(9.0 / 70.0), far_point = std::sqrt(0.9), corner_point = std::sqrt(9.0 / 19.0);

    double z[most_dimensions];
    const auto place = [&](Integer axis, double t) { z[axis] = box[axis].centre + t * box[axis].half_width; };
    double not_finite = 0.0;  // the sum of all such values
    const auto value = [&] {
        const double f = f_(n_, z);
        if (std::isfinite(f)) return f;
        not_finite += f;
        return 1e100;  // the differences can tell the axis from it
    };
    const auto values_on_both_sides = [&](Integer axis, double t) {
        place(axis, -t);
        const double lower = value();
        place(axis, t);
        return lower + value();
    };

    for (Integer j = 0; j < n_; ++j) place(j, 0.0);
    Sums sum{value()};

    // The ratio of the squared distances removes the second difference from the fourth.
    const double ratio = (near_point / far_point) * (near_point / far_point);
    Axis axes[most_dimensions];
    for (Integer j = 0; j < n_; ++j) {
        const double near = values_on_both_sides(j, near_point), far = values_on_both_sides(j, far_point);
        place(j, 0.0);
        sum.near += near;
        sum.far += far;
        axes[j] = {far, std::abs((near - 2.0 * sum.centre) - ratio * (far - 2.0 * sum.centre))};
    }

    for (Integer i = 0; i < n_ - 1; ++i) {
        double pairs[most_dimensions] = {};
        for (const double side : {-far_point, far_point}) {
            place(i, side);
            for (Integer k = i + 1; k < n_; ++k) {
                for (const double other_side : {-far_point, far_point}) {
                    place(k, other_side);
                    const double f = value();
                    sum.pairs += f;
                    pairs[k] += f;
                }
                place(k, 0.0);
            }
        }
        place(i, 0.0);
        for (Integer k = i + 1; k < n_; ++k) {
            const double difference = std::abs(pairs[k] - 2.0 * (axes[i].far + axes[k].far) + 4.0 * sum.centre);
            axes[i].together += difference;
            axes[k].together += difference;
        }
    }

    // The corners in the order of binary numbers: from one to the next, the lowest 0 becomes 1 and all below it 0.
    for (Integer j = 0; j < n_; ++j) place(j, -corner_point);
    sum.corners = value();
    for (std::uint32_t corner = 1; corner >> n_ == 0; ++corner) {
        const Integer raised = std::countr_zero(corner);
        for (Integer j = 0; j < raised; ++j) place(j, -corner_point);
        place(raised, corner_point);
        sum.corners += value();
    }

    double volume = 1 << n_;
    for (Integer j = 0; j < n_; ++j) volume *= box[j].half_width;
    Estimate estimate = weigh(volume, sum);
    const Integer split_axis = choose_axis(box, axes, estimate.error / std::abs(volume));
    // A box with an infinite or undefined value comes first, until none of its points is the culprit.
    estimate.integral += not_finite;
    if (!std::isfinite(estimate.integral + estimate.error)) estimate.error = std::numeric_limits<double>::infinity();
    return {estimate, split_axis};
}

// The axis with the largest sum of
// - its fourth difference, which counts less after many halvings: towards a singularity at the middle of one side, a
//   box would become ever thinner. After a few it hardly does, or the largest of five variables would take four times
//   the boxes;
// - what it does together with other axes, which counts by its length, so that each axis has its turn. It is at least a
//   part of the error, which no difference may show, and at most a multiple: terms like x² y² cause none.
// Of equal axes the longest: beside a narrow jump, all sums are 0.
Integer BoxRule::choose_axis(const Side box[], const Axis axes[], double mean_error) const
{
    Integer chosen = 0;
    std::pair most(0.0, 0.0);
    for (Integer j = 0; j < n_; ++j) {
        const auto& [centre, half_width] = box[j];
        // The outermost points of its halves would be within rounding errors of their ends, where the integrand may be
        // infinite; halved further, it would seem constant, however steep it is.
        if (centre + half_width / 200.0 == centre) continue;
        const double length = half_width / whole_[j].half_width, halvings = -std::logb(length);
        const double together = std::clamp(axes[j].together, 0.1 * mean_error, 30.0 * mean_error);
        const double score =
            100.0 / (100.0 + halvings * halvings) * axes[j].fourth_difference + 0.01 * length * together;
        if (!(std::pair(score, length) >= most)) continue;
        most = {score, length};
        chosen = j;
    }
    return chosen;
}

Estimate BoxRule::weigh(double volume, const Sums& sum) const
{
    const double n = n_, corners = 1 << n_;
    const double degree7 = volume * ((12824.0 - 9120.0 * n + 400.0 * n * n) / 19683.0 * sum.centre +
                                     980.0 / 6561.0 * sum.near + (1820.0 - 400.0 * n) / 19683.0 * sum.far +
                                     200.0 / 19683.0 * sum.pairs + 6859.0 / 19683.0 / corners * sum.corners);
    const double degree5 =
        volume * ((729.0 - 950.0 * n + 50.0 * n * n) / 729.0 * sum.centre + 245.0 / 486.0 * sum.near +
                  (265.0 - 100.0 * n) / 1458.0 * sum.far + 25.0 / 729.0 * sum.pairs);
    return {degree7, std::abs(degree7 - degree5)};
}

// The boxes by number, in the order in which they arose.
class Boxes {
public:
    Boxes(Integer ndim, Integer limit)
        : n_(ndim), sides_(limit, ndim), results_(limit), subtotals_(limit), by_error_(limit)
    {
    }
    explicit operator bool() const { return sides_ && results_ && subtotals_ && by_error_; }

    void add(const Side box[], const BoxResult& result)
    {
        std::copy_n(box, n_, sides(count_));
        by_error_[count_] = count_;
        store(count_++, result);
    }

    // Halves the box with the largest error. The lower half keeps its number.
    void split_worst(const BoxRule& rule)
    {
        const Integer worst = take_worst();
        const auto [whole, axis] = results_[worst];
        Side* const lower = sides(worst);
        Side& side = lower[axis];
        side.half_width /= 2.0;
        side.centre -= side.half_width;
        Side upper[most_dimensions];
        std::copy_n(lower, n_, upper);
        upper[axis].centre += 2.0 * side.half_width;

        BoxResult halves[] = {rule(lower), rule(upper)};
        judge_halves(rule.share_of_volume(upper), whole, halves[0].estimate, halves[1].estimate);
        store(worst, halves[0]);
        add(upper, halves[1]);
    }

    // The sum over all boxes in the order of their numbers.
    Estimate total() const
    {
        Estimate sum{0.0, 0.0};
        for (Integer i = 0; i < count_; ++i) sum += results_[i].estimate;
        return sum;
    }
    // The total up to rounding errors, without a sum over all boxes.
    const Estimate& quick_total() const { return subtotals_[0]; }

private:
    Side* sides(Integer number) const { return sides_ + std::ptrdiff_t{number} * n_; }
    double error(Integer number) const { return results_[number].estimate.error; }

    // Both rules may agree by chance. What halving the box has changed tells, except for a half where they agree to
    // nearly all digits: the integrand is constant there, or a wave that has their symmetry.
    //
    // Where the halves' errors are more than all errors before, others may have missed as much, mirror images surely:
    // these are halved first. But not where the box is far smaller than the others: towards a singularity, errors jump
    // again and again. And an infinite error is always the next one.
    void judge_halves(double share_of_volume, const Estimate& whole, Estimate& lower, Estimate& upper)
    {
        const double change = std::abs(whole.integral - lower.integral - upper.integral);
        if (!std::isfinite(change)) {
            halves_wait_ = false;
            return;
        }
        for (Estimate* const half : {&lower, &upper})
            half->error = std::max(half->error, std::min(change / count_, 1000.0 * half->error));
        constexpr double far_smaller = 0.01;  // than the average box
        if (share_of_volume > far_smaller / count_ && lower.error + upper.error > quick_total().error)
            halves_wait_ = true;
    }

    Integer take_worst()
    {
        const auto comes_later = [this](Integer a, Integer b) {
            return std::pair(error(a), b) < std::pair(error(b), a);
        };
        if (!halves_wait_ || ready_ == 0) {
            while (ready_ < count_) std::push_heap(by_error_.data(), by_error_ + ++ready_, comes_later);
            halves_wait_ = false;
        }
        std::pop_heap(by_error_.data(), by_error_ + ready_, comes_later);
        return by_error_[--ready_];
    }

    // Each subtotal is that of a box and of the subtotals 2i + 1 and 2i + 2, so that a change concerns few of them and
    // leaves no trace of the old value, however large it was.
    void store(Integer number, const BoxResult& result)
    {
        results_[number] = result;
        for (Integer i = number;; i = (i - 1) / 2) {
            Estimate sum = results_[i].estimate;
            for (Integer child = 2 * i + 1; child <= 2 * i + 2 && child < count_; ++child) sum += subtotals_[child];
            subtotals_[i] = sum;
            if (i == 0) return;
        }
    }

    Integer n_, count_ = 0;
    Integer ready_ = 0;  // by_error_ begins with a heap of so many boxes, the largest error first; the others wait
    bool halves_wait_ = false;  // until all other boxes are halved
    Workspace<Side> sides_;
    Workspace<BoxResult> results_;
    Workspace<Estimate> subtotals_;
    Workspace<Integer> by_error_;
};

bool accepts_arguments(const CubatureCall& call)
{
    const Report& report = call.report;
    if (!(call.ndim >= 2 && call.ndim <= most_dimensions))
        return report.refuse<XE_INVALID_INT_RANGE_2>(call.ndim, "ndim", 2, "<= ndim <= ", most_dimensions);
    if (!report.at_least("maxpts", call.maxpts, "minpts", *call.minpts) || !report.above("eps", call.eps, 0.0, "0.0"))
        return false;
    if (call.maxpts < BoxRule::points(call.ndim))
        return report.refuse<XE_QUAD_MAX_INTEGRAND_CONS>("maxpts < ", BoxRule::points(call.ndim),
                                                         "maxpts >= pow(2, ndim) + 2*ndim*ndim + 2*ndim + 1");
    return true;
}

}  // namespace

BoxIntegral integrate_over_box(const BoxProblem& problem, PointIntegrand& f)
{
    const auto& [ndim, a, b, least, most, accuracy] = problem;
    const Integer points = BoxRule::points(ndim);
    Boxes boxes(ndim, (most / points + 1) / 2);
    if (!boxes) return {.code = XE_ALLOC_FAIL};

    Side whole[most_dimensions];
    for (Integer j = 0; j < ndim; ++j) whole[j] = {(a[j] + b[j]) * 0.5, (b[j] - a[j]) * 0.5};
    const BoxRule rule(f, ndim, whole);
    boxes.add(whole, rule(whole));

    BoxIntegral result{.evaluations = points};
    const auto error_of = [&](const Estimate& total) {
        result.integral = total.integral;
        return result.error = total.relative_error();
    };
    const auto halve_worst = [&] {
        if (2 * points > most - result.evaluations) return false;
        boxes.split_worst(rule);
        result.evaluations += 2 * points;
        return true;
    };

    // The rule's two results for a single box may agree by chance, but not to nearly all digits: it is halved first.
    constexpr double beyond_chance = 1e-12;
    if (boxes.total().relative_error() > beyond_chance) halve_worst();

    // The sum in order decides, but takes too long to be done each time.
    constexpr double slack = 1.0 + 0x1p-20;
    for (;;) {
        const bool seems_accurate = error_of(boxes.quick_total()) <= accuracy * slack;
        if (seems_accurate && result.evaluations >= least && error_of(boxes.total()) <= accuracy) return result;
        if (!halve_worst()) {
            error_of(boxes.total());
            result.code = XE_QUAD_MAX_INTEGRAND_EVAL;
            return result;
        }
    }
}

void integrate_over_box(const CubatureCall& call, PointIntegrand f)
{
    if (!accepts_arguments(call)) {
        *call.minpts = 0;
        return;
    }
    const BoxIntegral result = integrate_over_box({call.ndim, call.a, call.b, *call.minpts, call.maxpts, call.eps}, f);
    if (result.code == XE_ALLOC_FAIL) return call.report.out_of_memory();
    *call.finval = result.integral;
    *call.acc = result.error;
    *call.minpts = result.evaluations;
    if (result.code == XE_NOERROR) call.report.success();
    else call.report.error<XE_QUAD_MAX_INTEGRAND_EVAL>("maxpts");
}

}  // namespace xel::quadrature
