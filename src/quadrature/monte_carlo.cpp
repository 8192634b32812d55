#include "quadrature/monte_carlo.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <limits>
#include <numeric>

#include "frame/machine.hpp"
#include "frame/workspace.hpp"
#include "random/generator.hpp"

namespace xel::quadrature {
namespace {

constexpr Integer axis_blocks = 7;

// How far some numbers reach.
class Extent {
public:
    void add(double value)
    {
        lowest_ = std::min(lowest_, value);
        highest_ = std::max(highest_, value);
    }
    void add(const Extent& other)
    {
        add(other.lowest_);
        add(other.highest_);
    }
    double size() const { return highest_ - lowest_; }
    double largest() const { return std::max(std::abs(lowest_), std::abs(highest_)); }

private:
    double lowest_ = std::numeric_limits<double>::infinity(), highest_ = -lowest_;
};

// The values of some pairs, measured from the first one, so that a small variance isn't lost in rounding errors.
class Sample {
public:
    void add(double value, double opposite)
    {
        const double mean = 0.5 * (value + opposite);
        if (count_ == 0.0) origin_ = mean;
        count_ += 1.0;
        const double distance = mean - origin_;
        sum_ += distance;
        squares_ += distance * distance;
        values_.add(value);
        values_.add(opposite);
        means_.add(mean);
    }
    double mean() const { return origin_ + sum_ / count_; }
    // The variance of the mean, times count - 1.
    double spread() const { return (count_ * squares_ - sum_ * sum_) / (count_ * count_); }
    const Extent& values() const { return values_; }
    const Extent& means() const { return means_; }

private:
    double count_ = 0.0, origin_ = 0.0, sum_ = 0.0, squares_ = 0.0;
    Extent values_, means_;
};

// What the cells of the last sweep, and the values so far, tell about the worth of its variance.
class SweepEvidence {
public:
    void begin_sweep() { total_ = largest_ = 0.0; }
    // A mean value that is known already.
    void add_mean(double value) { means_.add(value); }
    void add(const Sample& sample)
    {
        values_.add(sample.values());
        means_.add(sample.means());
    }
    void add(const Sample& sample, double variance)
    {
        add(sample);
        total_ += variance;
        largest_ = std::max(largest_, variance);
    }
    // Few cells have all the variance, or there is none: an integrand with edges may well show less than it has.
    bool is_thin(Integer pairs) const { return !(total_ * (pairs - 1) > 5.0 * largest_); }
    // The integrand may be a constant, or one with edges that no point lies beyond yet.
    bool is_constant() const { return values_.size() == 0.0 && !(means_.size() > 0.0); }
    double largest_value() const { return values_.largest(); }
    // How much the mean of another pair may differ.
    double possible_change() const { return means_.size() > 0.0 ? means_.size() : values_.size(); }

private:
    double total_ = 0.0, largest_ = 0.0;  // of the cells' variances
    Extent values_, means_;
};

// The integral over [from, to] of a function that has the value steps[i] from i to i + 1.
double integrate_steps(const double steps[], double from, double to)
{
    const auto first = static_cast<Integer>(from), last = static_cast<Integer>(std::ceil(to)) - 1;
    return std::accumulate(steps + first, steps + last + 1, -(from - first) * steps[first]) -
           (last + 1 - to) * steps[last];
}

class MonteCarlo {
public:
    MonteCarlo(const MonteCarloProblem& problem, PointIntegrand& f, const MonteCarloMemory& memory,
               MonteCarloProgress& progress);

    // mincls as integrate_by_sampling has it.
    MonteCarloOutcome integrate(Integer mincls);

private:
    Integer count(Integer axis) const { return static_cast<Integer>(m_.count[axis]); }
    // The three tables: the widths of the subintervals, as parts of the range; the integral over each, and its
    // variance.
    double* widths(Integer axis) const { return m_.table + static_cast<Integer>(m_.first[axis]); }
    double* integrals(Integer axis) const { return widths(axis) + subintervals_; }
    double* variances(Integer axis) const { return integrals(axis) + subintervals_; }

    bool continue_division();
    void divide_afresh(Integer mincls);
    void lay_out();

    bool sweep_until_accurate(Integer mincls);
    Integer least_evaluations() const;
    void sweep();
    void start_axis(Integer axis);
    bool next_cell();
    void sample_cell();
    Sample sample_pairs(Integer first_axis, Integer end_axis);

    bool finite() const;
    // A smaller variance isn't known any better.
    double least_variance() const { return std::max(precision * unit_ * unit_, smallest); }
    void combine();
    double adapt_widths();
    bool choose_next_cells(double mean_importance);
    void divide_anew();

    const MonteCarloProblem& p_;  // what the caller asks for
    PointIntegrand& f_;
    const MonteCarloMemory& m_;  // the caller's work array
    MonteCarloProgress& now_;    // of the call before, then of this one
    // Between the sweeps there is no cell, and its blocks serve to choose the next ones.
    double* const next_count_ = m_.place;
    double* const importance_ = m_.width;  // of the axes
    random::Generator& random_ = random::this_thread_generator();
    const Integer n_;
    const bool many_cells_;
    const Integer pairs_;  // in each cell
    double volume_ = 1.0;

    Integer subintervals_ = 0;       // of all axes
    std::int64_t sweep_cost_ = 0;    // evaluations
    std::int64_t wanted_cells_ = 0;  // not all numbers of cells are possible
    std::int64_t evaluations_ = 0;

    SweepEvidence evidence_;
    double integral_ = 0.0;  // by the last sweep alone
    double variance_ = 0.0;
    double unit_ = 0.0;  // what the integral would be if the largest value so far were everywhere
};

MonteCarlo::MonteCarlo(const MonteCarloProblem& problem, PointIntegrand& f, const MonteCarloMemory& memory,
                       MonteCarloProgress& progress)
    : p_(problem),
      f_(f),
      m_(memory),
      now_(progress),
      n_(problem.ndim),
      many_cells_(memory.table_size > 3 * std::int64_t{problem.ndim}),
      pairs_(many_cells_ ? 2 : problem.maxcls / 2)
{
    for (Integer j = 0; j < n_; ++j) {
        m_.range[j] = p_.b[j] - p_.a[j];
        volume_ *= m_.range[j];
    }
}

MonteCarloOutcome MonteCarlo::integrate(Integer mincls)
{
    if (mincls >= 0 || !continue_division()) divide_afresh(mincls);
    const bool accurate = sweep_until_accurate(mincls);
    return {accurate, static_cast<Integer>(std::min<std::int64_t>(evaluations_, INT32_MAX))};
}

// Continues with the cells in memory, unless they can't be those of an earlier call like this one, or a sweep over them
// is more than the budget allows.
bool MonteCarlo::continue_division()
{
    if (now_.least_count != 1.0 && now_.least_count != 2.0) return false;

    double subintervals = 0.0, cost = 2.0 * pairs_;
    for (Integer j = 0; j < n_; ++j) {
        if (!(m_.count[j] >= now_.least_count && m_.count[j] == std::floor(m_.count[j]))) return false;
        subintervals += m_.count[j];
        cost *= m_.count[j];
    }
    if (!(3.0 * subintervals <= m_.table_size && cost <= p_.maxcls)) return false;

    lay_out();
    wanted_cells_ = sweep_cost_ / (2 * pairs_);
    if (now_.weight > 0.0) evidence_.add_mean(*p_.finest / volume_);
    return true;
}

// Cells of equal size, for about half of mincls evaluations.
void MonteCarlo::divide_afresh(Integer mincls)
{
    std::fill_n(m_.count, n_, 1.0);
    std::int64_t subintervals = n_, cells = 1;
    for (Integer j = 0; 3 * (subintervals + 1) <= m_.table_size; j = (j + 1) % n_) {
        subintervals += 1;
        cells += cells / count(j);
        m_.count[j] += 1.0;
        if (2 * pairs_ * cells > mincls / 2) break;
    }
    lay_out();
    for (Integer j = 0; j < n_; ++j) std::fill_n(widths(j), count(j), 1.0 / m_.count[j]);
    now_ = {.least_count = std::min(m_.count[n_ - 1], 2.0)};  // the last axis is the last one to be divided
    wanted_cells_ = cells;
    *p_.finest = *p_.acc = 0.0;
}

// Places the tables for the counts.
void MonteCarlo::lay_out()
{
    subintervals_ = 0;
    sweep_cost_ = 2 * pairs_;
    for (Integer j = 0; j < n_; ++j) {
        m_.first[j] = subintervals_;
        subintervals_ += count(j);
        sweep_cost_ *= count(j);
    }
}

bool MonteCarlo::sweep_until_accurate(Integer mincls)
{
    if (volume_ == 0.0) {
        *p_.finest = *p_.acc = 0.0;
        return true;
    }
    for (;;) {
        sweep();
        combine();
        if (!finite()) {
            *p_.acc = 1.0;
            now_.weight = 0.0;
            return false;
        }
        if (p_.eps > *p_.acc && evaluations_ > std::max(mincls, least_evaluations())) return true;
        if (!choose_next_cells(adapt_widths())) return false;
        divide_anew();
    }
}

// Nothing is proved by a few points that all have the same value. Should that value be 0, a region that they miss is
// not just a part of the integral.
Integer MonteCarlo::least_evaluations() const
{
    if (!evidence_.is_constant()) return 0;
    return std::min(p_.maxcls / 4, evidence_.largest_value() > 0.0 ? 500 : 1000);
}

void MonteCarlo::sweep()
{
    evaluations_ += sweep_cost_;
    evidence_.begin_sweep();
    const auto centre = [&](Integer j) { return (p_.a[j] + p_.b[j]) / 2.0; };
    for (Integer j = 0; j < n_; ++j) {
        start_axis(j);
        m_.point[j] = centre(j);
    }
    for (Integer j = 0; j < n_; ++j) {
        double variance = 0.0;
        // The cells don't tell how much the integrand varies along an axis that isn't divided; some pairs on the line
        // through the centre do.
        if (many_cells_ && count(j) == 1) {
            const Sample sample = sample_pairs(j, j + 1);
            evidence_.add(sample);
            variance = volume_ * (volume_ * sample.spread());
            m_.point[j] = centre(j);
            evaluations_ += 2 * pairs_;
        }
        std::fill_n(integrals(j), count(j), 0.0);
        std::fill_n(variances(j), count(j), variance);
    }
    do sample_cell();
    while (next_cell());
}

void MonteCarlo::start_axis(Integer axis)
{
    m_.place[axis] = 1.0;
    m_.edge[axis] = 0.0;
    m_.width[axis] = *widths(axis);
}

// The first axis moves fastest.
bool MonteCarlo::next_cell()
{
    for (Integer j = 0; j < n_; ++j) {
        if (m_.place[j] < m_.count[j]) {
            m_.edge[j] += m_.width[j];
            m_.width[j] = widths(j)[static_cast<Integer>(m_.place[j])];
            m_.place[j] += 1.0;
            return true;
        }
        start_axis(j);
    }
    return false;
}

void MonteCarlo::sample_cell()
{
    const double volume = std::accumulate(m_.width, m_.width + n_, volume_, std::multiplies());
    const Sample sample = sample_pairs(0, n_);
    const double integral = volume * sample.mean(), variance = volume * (volume * sample.spread());
    evidence_.add(sample, variance);
    for (Integer j = 0; j < n_; ++j) {
        const Integer i = static_cast<Integer>(m_.place[j]) - 1;
        integrals(j)[i] += integral;
        variances(j)[i] += variance;
    }
}

// Pairs of points in the current cell that differ only on some of the axes.
Sample MonteCarlo::sample_pairs(Integer first_axis, Integer end_axis)
{
    const auto coordinate = [&](Integer j, double t) { return (t * m_.width[j] + m_.edge[j]) * m_.range[j] + p_.a[j]; };
    Sample sample;
    for (Integer i = 0; i < pairs_; ++i) {
        for (Integer j = first_axis; j < end_axis; ++j) m_.point[j] = coordinate(j, random_.next());
        const double value = f_(n_, m_.point);
        for (Integer j = first_axis; j < end_axis; ++j) m_.point[j] = 2.0 * coordinate(j, 0.5) - m_.point[j];
        sample.add(value, f_(n_, m_.point));
    }
    return sample;
}

// Joins the last sweep to the estimate so far, with weights inverse to their variances.
void MonteCarlo::combine()
{
    integral_ = std::accumulate(integrals(0), integrals(0) + count(0), 0.0);
    variance_ = std::accumulate(variances(0), variances(0) + count(0), 0.0) / (pairs_ - 1);
    unit_ = std::abs(volume_) * evidence_.largest_value();
    if (variance_ <= 0.0) variance_ = 0.0;

    const double cost = static_cast<double>(sweep_cost_), old_cost = now_.weight > 0.0 ? now_.estimate_cost : 0.0;
    // A small variance from few cells, or none, is raised to what one more pair could have changed. Nor may the sweep
    // make the others be forgotten: it counts for at most four times as much as they do, or as its evaluations would.
    const double least = std::pow(volume_ * evidence_.possible_change() / cost, 2);
    if (evidence_.is_thin(pairs_) && variance_ <= least && least > 0.0) {
        variance_ = least;
        if (old_cost > 0.0) variance_ = std::max(variance_, std::min(old_cost / cost, 1.0) / (4.0 * now_.weight));
    }
    // The sweeps before this one were no better adapted, and don't count for more than their evaluations.
    const double old_share = old_cost > 0.0 ? std::min(now_.weight * variance_, old_cost / cost) : 0.0;
    const double shares = old_share + 1.0;
    // Without a weight, what finest holds may be anything.
    *p_.finest = old_share > 0.0 ? (integral_ + *p_.finest * old_share) / shares : integral_;
    const double deviation = 2.0 * std::sqrt(variance_ / shares);
    // Values that differ have a variance, though it be too small a number.
    const double without_deviation = evidence_.possible_change() == 0.0 ? 0.0 : 1.0;
    *p_.acc = deviation > 0.0 ? std::min(1.0, deviation / std::max(std::abs(*p_.finest), precision * unit_))
                              : without_deviation;
    variance_ = std::max(variance_, least_variance());
    now_.weight = shares / variance_;
    now_.estimate_cost = old_cost + cost;
}

// Whether the integrand was finite everywhere in the last sweep.
bool MonteCarlo::finite() const
{
    return std::isfinite(std::accumulate(variances(0), variances(0) + subintervals_, 0.0));
}

// Makes subintervals with a large variance narrower. Gives the geometric mean of the importance of the axes.
double MonteCarlo::adapt_widths()
{
    double mean_importance = 1.0;
    for (Integer j = 0; j < n_; ++j) {
        double* const width = widths(j);
        double* const integral = integrals(j);
        double squares = 0.0, variances_sum = 0.0, total_width = 0.0;
        for (Integer i = 0; i < count(j); ++i) {
            const double variance = std::max(variances(j)[i], least_variance() / m_.count[j]);
            squares += integral[i] * integral[i] / width[i];
            variances_sum += variance / width[i];
            width[i] *= std::clamp(std::sqrt((pairs_ - 1) * variance_ / (m_.count[j] * variance)), 0.5, 2.0);
            total_width += width[i];
        }
        const double variation = std::max(squares + variances_sum - integral_ * integral_, least_variance());
        importance_[j] = std::sqrt(variation) / m_.count[j];
        mean_importance *= std::pow(importance_[j], 1.0 / n_);
        for (Integer i = 0; i < count(j); ++i) integral[i] = width[i] /= total_width;
    }
    return mean_importance;
}

// Divides the budget of the next sweep among the axes by their importance; false if it isn't enough for one.
bool MonteCarlo::choose_next_cells(double mean_importance)
{
    const Integer cell_cost = 2 * pairs_;
    const std::int64_t left = p_.maxcls - evaluations_;
    const double growth = std::min(static_cast<double>(left) / sweep_cost_, 2.0);
    auto cells = static_cast<std::int64_t>(growth * wanted_cells_);
    if (cell_cost * cells > left) cells = static_cast<std::int64_t>(growth * (sweep_cost_ / cell_cost));
    if (cell_cost * cells < sweep_cost_ || !std::isfinite(mean_importance)) return false;
    wanted_cells_ = cells;

    double scale = growth / mean_importance;
    for (;;) {
        double product = 1.0, sum = 0.0;
        for (Integer j = 0; j < n_; ++j) {
            // A factor of 2 less a rounding error would leave one subinterval alone for ever.
            const double factor = std::clamp(scale * importance_[j] * (1.0 + 0x1p-40), 0.5, 2.0);
            const double count = std::floor(factor * m_.count[j]);
            next_count_[j] = std::max(count, now_.least_count);
            product *= next_count_[j];
            sum += next_count_[j];
        }
        const double excess = product > cells ? product / cells : 3.0 * sum / m_.table_size;
        if (excess <= 1.0) return true;
        // Never by so little that the loop stands still.
        scale *= std::min(std::pow(excess, -1.0 / n_), 1.0 - 0x1p-20);
    }
}

// Divides each axis into its new count of subintervals: each takes up an equal number of the old ones, or parts of
// them.
void MonteCarlo::divide_anew()
{
    double* new_width = m_.table;  // no count more than doubles, so this stays behind the old widths still to be read
    for (Integer j = 0; j < n_; ++j) {
        const double* const old_widths = integrals(j);
        double from = 0.0;
        for (double i = 1.0; i <= next_count_[j]; i += 1.0) {
            const double to = m_.count[j] * i / next_count_[j];
            *new_width++ = integrate_steps(old_widths, from, to);
            from = to;
        }
        m_.count[j] = next_count_[j];
    }
    lay_out();
}

bool accepts_arguments(const Report& report, const MonteCarloProblem& p, Integer mincls, Xel_MCMethod method,
                       Xel_StartKind start)
{
    if (!report.at_least("ndim", p.ndim, 1) || !report.at_least("eps", p.eps, 0.0, "0.0")) return false;
    if (start == Xel_Cold && mincls >= p.maxcls)
        return report.refuse<XE_2_INT_ARG_GE>("mincls", mincls, "maxcls", p.maxcls, "mincls", "maxcls");
    if (p.maxcls < 4 * (std::int64_t{p.ndim} + 1))
        return report.refuse<XE_2_INT_ARG_LT>("maxcls", p.maxcls, "ndim", p.ndim, "maxcls", "4*(ndim+1)");
    return report.one_of("method", method, {Xel_OneIteration, Xel_ManyIterations}) &&
           report.one_of("cont", start, {Xel_Cold, Xel_Warm, Xel_Hot});
}

// The tables have room for one subinterval on each axis, or for as many as the budget could fill with cells.
double work_length(const MonteCarloProblem& p, Xel_MCMethod method)
{
    const double most = method == Xel_OneIteration ? 1.0 : std::ceil(std::pow(p.maxcls / 4, 1.0 / p.ndim));
    return (axis_blocks + 3.0 * most) * p.ndim;
}

MonteCarloMemory memory_in(double work[], Integer length, std::ptrdiff_t n)
{
    const auto table_size = static_cast<Integer>(length - axis_blocks * n);
    return {.count = work,
            .place = work + n,
            .edge = work + 2 * n,
            .first = work + 3 * n,
            .range = work + 4 * n,
            .width = work + 5 * n,
            .point = work + 6 * n,
            .table_size = table_size,
            .table = work + axis_blocks * n};
}

// Between calls there is no point to be held: its first coordinate is the length of the array, since a later call may
// have another budget.
double& length_entry(double work[], std::ptrdiff_t n) { return work[6 * n]; }

bool is_length(double value, Integer ndim)
{
    return value >= (axis_blocks + 3.0) * ndim && value <= INT32_MAX && value == std::floor(value);
}

}  // namespace

MonteCarloOutcome integrate_by_sampling(const MonteCarloProblem& problem, Integer mincls, PointIntegrand f,
                                        const MonteCarloMemory& memory, MonteCarloProgress& progress)
{
    return MonteCarlo(problem, f, memory, progress).integrate(mincls);
}

void integrate_by_sampling(const Report& report, const MonteCarloProblem& problem, Integer* mincls, PointIntegrand f,
                           Xel_MCMethod method, Xel_StartKind start, Xel_MC_Work* work)
{
    *problem.acc = 1.0;
    if (!accepts_arguments(report, problem, *mincls, method, start)) return;

    const Integer n = problem.ndim;
    const bool continues = start != Xel_Cold && *work != nullptr;
    const double length = continues ? length_entry(*work, n) : work_length(problem, method);
    if (!is_length(length, n)) return continues ? report.error<XE_BAD_PARAM>("work") : report.out_of_memory();

    Workspace<double> fresh(continues ? nullptr : allocate<double>(static_cast<Integer>(length)));
    if (!continues && !fresh) return report.out_of_memory();
    const MonteCarloMemory memory = memory_in(continues ? *work : fresh.data(), static_cast<Integer>(length), n);
    MonteCarloProgress progress;
    if (continues) {
        progress = memory.progress();
        if (start == Xel_Warm) progress.weight = 0.0;
        memory.keep(progress);  // the old estimate doesn't come back if the integrand throws
    }

    const Integer least = continues ? -1 : start == Xel_Cold ? std::max(*mincls, 0) : 0;
    const MonteCarloOutcome outcome = integrate_by_sampling(problem, least, f, memory, progress);
    memory.keep(progress);
    if (!continues) *work = fresh.release();
    length_entry(*work, n) = length;
    *mincls = outcome.evaluations;
    if (!outcome.accurate) return report.error<XE_QUAD_MAX_INTEGRAND_EVAL>("maxcls");
    report.success();
}

}  // namespace xel::quadrature
