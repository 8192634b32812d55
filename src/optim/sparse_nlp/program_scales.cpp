#include "optim/sparse_nlp/program_scales.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "optim/sparse_qp/scaling.hpp"

namespace xel::optim::sparse {
namespace {

// What the variables that have a value already, or are farthest from 0 at it, bring into the rows. row: m elements.
void add_fixed_values(const Program& p, double row[])
{
    std::fill_n(row, p.a.m, 0.0);
    for (Integer j = 0; j < p.a.variables(); ++j) {
        const double lower = p.lower[j], upper = p.upper[j];
        const double value = lower == upper || lower > 0.0 ? lower : std::min(upper, 0.0);
        if (value != 0.0) p.a.each(j, [&](Integer i, double element) { row[i] += element * value; });
    }
}

// Rows beyond this would have multipliers that are lost beside those of others.
constexpr double huge = 1e6;
// A size below this is the square of a rounding error: what should be 0.
constexpr double nothing = 1e-31;

bool is_small(double size) { return nothing < size && size < small_size; }
double power_of_2(double size) { return std::ldexp(1.0, std::ilogb(size)); }

// The units of the program, by the sizes at the start. A variable gets the first of these:
//     it begins beyond 2000                        where it begins near 1000
//     its bounds keep it below 0.001               the larger bound
//     it begins below 0.001, and counts already    its size, if any nonlinear row tells sizes, or all is scaled
// of which the last two are for nonlinear ones. Rows and the objective get their size where that is below 0.001. What is
// huge, which begins sooner beside smaller units, gets its size in a nonlinear row. Linear rows come near 1000, as
// variables do, and the objective beside them alone only ceases to be huge: in units of their size the slopes of small
// variables would vanish. Else the unit stays.
class NearUnits {
public:
    NearUnits(ProgramCopy& copy, const GivenNonlinearProgram& program, const FunctionValues& at,
              const StartingPoint& start, double scale[])
        : copy_(copy),
          p_(copy.program),
          program_(program),
          at_(at),
          start_(start),
          scale_(scale),
          n_(copy.program.a.n),
          m_(copy.program.a.m),
          memory_(array(largest_, std::ptrdiff_t{m_} + 1), array(total_, std::ptrdiff_t{m_} + 1), array(reach_, n_),
                  array(unit_, std::ptrdiff_t{n_} + m_ + 1))
    {
    }
    explicit operator bool() const { return static_cast<bool>(memory_); }

    void choose_for_variables();
    void choose_for_rows();

private:
    // visit(row, size of the slope), where the objective stands behind the rows
    template <class Visit>
    void each_slope(Integer j, Visit&& visit) const
    {
        p_.a.each(j, [&](Integer i, double element) { visit(i, std::fabs(element)); });
        if (j < program_.nonln) visit(m_, std::fabs(at_.g[j] * scale_[j]));
    }
    double size_of(Integer j) const;
    void measure();
    void add_values(double size[]) const;
    void add_bounds(double size[]) const;
    double expected(Integer j) const;
    double most(Integer j) const;
    bool are_sizes_told() const;
    bool counts_already(Integer j) const;
    void apply();

    ProgramCopy& copy_;
    const Program& p_;
    const GivenNonlinearProgram& program_;
    const FunctionValues& at_;
    const StartingPoint& start_;
    double* const scale_;
    const Integer n_, m_;
    bool has_smaller_units_ = false;
    double farthest_ = 0.0;  // of all variables from 0
    double smallest_ = 0.0;  // of the variables that aren't 0 and can move, if there are any
    double* largest_;        // what one variable brings into each row, and into the objective
    double* total_;          // the same, or their values and bounds if they are larger
    double* reach_;          // how large each variable is, or may be expected to become, in its unit
    double* unit_;
    const WorkArrays memory_;
};

// 0 for a number that tells no size beside the farthest variable. In a plan, with linear rows alone, that is a start of
// 1 beside tens of millions. Nonlinear rows may join metres and pascals: there it is a rounding error of the way to the
// linear rows.
double NearUnits::size_of(Integer j) const
{
    constexpr double rounding = 1e3 * precision, least_in_plans = 1e-7;
    const double size = std::fabs(start_.x[j] / scale_[j]);
    return size > (program_.ncnln > 0 ? rounding : least_in_plans) * farthest_ ? size : 0.0;
}

void NearUnits::measure()
{
    std::fill_n(largest_, m_ + 1, 0.0);
    for (Integer j = 0; j < n_; ++j) farthest_ = std::max(farthest_, std::fabs(start_.x[j] / scale_[j]));
    smallest_ = farthest_;
    for (Integer j = 0; j < n_; ++j) {
        const double size = size_of(j);
        if (size > 0.0 && program_.bl[j] < program_.bu[j]) smallest_ = std::min(smallest_, size);
        each_slope(j, [&](Integer i, double slope) { largest_[i] = std::max(largest_[i], slope * size); });
    }
    std::copy_n(largest_, m_ + 1, total_);
    add_values(total_);
}

void NearUnits::add_values(double size[]) const
{
    for (Integer i = 0; i < program_.ncnln; ++i) size[i] = std::max(size[i], std::fabs(at_.c[i] / scale_[n_ + i]));
    if (program_.nonln > 0) size[m_] = std::max(size[m_], std::fabs(at_.f));
    add_bounds(size);
}

void NearUnits::add_bounds(double size[]) const
{
    for (Integer i = 0; i < m_; ++i) {
        const std::ptrdiff_t j = std::ptrdiff_t{n_} + i;
        if (p_.has_lower(j)) size[i] = std::max(size[i], std::fabs(p_.lower[j]));
        if (p_.has_upper(j)) size[i] = std::max(size[i], std::fabs(p_.upper[j]));
    }
}

// What begins at 0 may become as large as its bounds allow, or else as the smallest of the others, unless that brought
// more into a row than they do. Where they bring nothing, bounds tell no size: they are often far only to say that
// there is none.
double NearUnits::expected(Integer j) const
{
    double size = HUGE_VAL;
    each_slope(j, [&](Integer i, double slope) {
        if (largest_[i] > 0.0 && slope > 0.0) size = std::min(size, largest_[i] / slope);
    });
    return size < HUGE_VAL ? std::min(size, most(j) < HUGE_VAL ? most(j) : smallest_) : 0.0;
}

// The largest size that its bounds allow.
double NearUnits::most(Integer j) const
{
    if (!p_.has_lower(j) || !p_.has_upper(j)) return HUGE_VAL;
    return std::max(std::fabs(p_.lower[j]), std::fabs(p_.upper[j]));
}

// Whether any variable near 0 counts in a row that has more than linear terms of small variables. These alone are the
// same in all units, as where a course over time begins next to 0: that is no size then, though rates near 1 may
// multiply them.
bool NearUnits::are_sizes_told() const
{
    // What brings less than a hundredth of a row may be chance. So near to small sizes, the others are small as well.
    constexpr double clearly = 100.0;
    double* const rest = unit_;  // of each row, beside its linear terms; the units come later
    std::fill_n(rest, m_ + 1, 0.0);
    std::copy_n(at_.c, program_.ncnln, rest);
    program_.each_derivative([&](Integer i, Integer j, Integer element) {
        if (size_of(j) < clearly * small_size) rest[i] -= at_.jacobian[element] * start_.x[j];
    });
    for (Integer i = 0; i < program_.ncnln; ++i) rest[i] = std::fabs(rest[i] / scale_[n_ + i]);
    add_bounds(rest);
    bool told = false;
    for (Integer j = 0; j < n_; ++j) {
        const double size = size_of(j);
        if (!is_small(size)) continue;
        each_slope(j, [&](Integer i, double slope) {
            told = told || (slope > 0.0 && clearly * size * slope >= total_[i] && rest[i] >= small_size * total_[i]);
        });
    }
    return told;
}

// Whether a variable near 0 has the size that it will have: it counts beside all else in each nonlinear function that
// it changes, and no bound is far from it. Where all is scaled, it is enough that it counts in any.
bool NearUnits::counts_already(Integer j) const
{
    const double most = large_size * size_of(j);
    bool in_each = true, in_any = false;
    each_slope(j, [&](Integer i, double slope) {
        const bool is_nonlinear = i < program_.ncnln || i == m_;
        if (!is_nonlinear || slope == 0.0) return;
        const bool counts = slope * most >= total_[i];
        in_each = in_each && counts;
        in_any = in_any || counts;
    });
    if (start_.scales_all) return in_any;
    return in_each && !(p_.has_lower(j) && p_.lower[j] < -most) && !(p_.has_upper(j) && p_.upper[j] > most);
}

void NearUnits::choose_for_variables()
{
    measure();
    // Without nonlinear rows, only differences need units as small as that.
    const bool has_small_sizes =
        program_.ncnln > 0 ? start_.scales_all || are_sizes_told() : start_.scales_all && start_.has_estimated_slopes;
    std::fill_n(unit_, n_ + m_ + 1, 1.0);
    for (Integer j = 0; j < n_; ++j) {
        const double size = size_of(j) > 0.0 ? size_of(j) : expected(j);
        if (size >= 2.0 * large_size) unit_[j] = power_of_2(size / large_size);
        else if (j < program_.nonlinear_variables()) {
            if (is_small(most(j))) unit_[j] = power_of_2(most(j));
            else if (has_small_sizes && is_small(size_of(j)) && counts_already(j)) unit_[j] = power_of_2(size);
        }
        reach_[j] = size > 0.0 ? size / unit_[j] : 1.0;
        has_smaller_units_ = has_smaller_units_ || unit_[j] < 1.0;
    }
    apply();
}

void NearUnits::choose_for_rows()
{
    double *const slope = largest_, *const value = total_;
    std::fill_n(unit_, n_ + m_ + 1, 1.0);
    std::fill_n(slope, m_ + 1, 0.0);
    std::fill_n(value, m_ + 1, 0.0);
    // Variables may become as large as 1, unless the others show that these units are too large for them.
    const double least = has_smaller_units_ ? 0.0 : 1.0;
    for (Integer j = 0; j < n_; ++j) {
        const double size = std::max(reach_[j], least);
        each_slope(j, [&](Integer i, double element) { slope[i] = std::max(slope[i], element * size); });
    }
    const std::ptrdiff_t objective_row = std::ptrdiff_t{n_} + program_.iobj - 1;
    if (program_.iobj > 0) slope[m_] = std::max(slope[m_], slope[program_.iobj - 1] * scale_[objective_row]);
    add_values(value);
    for (Integer i = 0; i <= m_; ++i) {
        if (i + 1 == program_.iobj) continue;
        // Where the value is 0, what differences tell may be curvature alone. A linear objective needs none.
        const bool is_estimated = start_.has_estimated_slopes && (i < m_ || program_.nonln > 0);
        const bool has_slope = slope[i] > nothing && (value[i] > 0.0 || !is_estimated);
        // An objective far below its slopes is near its end, not small; but one with a row is only a part.
        const bool is_ending = i == m_ && program_.iobj <= 0 && value[i] > 0.0 && value[i] <= small_size * slope[i];
        const double size = std::max(slope[i], value[i]);
        if (has_slope && !is_ending && is_small(size)) unit_[n_ + i] = power_of_2(size);
        else if (i < program_.ncnln && slope[i] > (has_smaller_units_ ? large_size : huge))
            unit_[n_ + i] = power_of_2(slope[i]);
        else if (program_.ncnln <= i && i < m_ && slope[i] > large_size)
            unit_[n_ + i] = power_of_2(slope[i] / large_size);
        else if (i == m_ && program_.ncnln == 0 && slope[i] > huge)  // beside nonlinear rows, it is the price of theirs
            unit_[n_ + i] = power_of_2(slope[i] / huge);
    }
    // The row comes in the objective's new unit, not in its own as well: its multiplier would hide all slopes.
    if (program_.iobj > 0 && unit_[n_ + m_] != 1.0) unit_[objective_row] = unit_[n_ + m_] / scale_[objective_row];
    apply();
}

void NearUnits::apply()
{
    for (Integer j = 0; j <= n_ + m_; ++j) scale_[j] *= unit_[j];
    copy_.scale_by(unit_);
}

}  // namespace

bool choose_scales(const ProgramCopy& copy, const GivenNonlinearProgram& program, const ScalingRules& rules,
                   std::span<const double> gradient, double scale[], SimplexMonitor& monitor)
{
    const Program& p = copy.program;
    const Integer n = p.a.n, m = p.a.m;
    double *smallest, *largest, *unit;
    const WorkArrays memory(array(smallest, std::ptrdiff_t{m} + 1), array(largest, std::ptrdiff_t{m} + 1),
                            array(unit, std::ptrdiff_t{n} + m + 1));
    if (!memory) return false;
    const ScalingRange linear{program.ncnln, program.nonlinear_variables()}, whole{0, 0, program.njnln, program.ncnln};
    find_scales({p.a, copy.kind, p.lower, p.upper, p.infinity, rules.tolerance, rules.all ? whole : linear, gradient},
                scale, {unit, smallest, largest}, monitor);
    if (!rules.all) return true;

    double* const row = smallest;
    add_fixed_values(p, row);
    double before = 0.0, after = 0.0, most = *std::max_element(scale, scale + n);
    for (Integer i = 0; i < m; ++i) {
        if (copy.kind[i] == RowKind::free) continue;
        before += std::fabs(row[i]);
        after += std::fabs(row[i] / scale[n + i]);
        most = std::max(most, scale[n + i]);
    }
    monitor.fixed_values_measured(before / std::sqrt(1.0 * m), after / std::sqrt(1.0 * m));
    // In larger units what is feasible could be farther than this beyond its bounds, in the caller's.
    constexpr double farthest = 0.1;
    const double factor = farthest / rules.feasibility / most;
    if (factor < 1.0) {
        std::for_each(scale, scale + n + m, [&](double& s) { s *= factor; });
        monitor.scales_reduced(factor);
    }
    return true;
}

bool bring_near(ProgramCopy& copy, const GivenNonlinearProgram& program, const FunctionValues& at,
                const StartingPoint& start, double scale[])
{
    NearUnits units(copy, program, at, start, scale);
    if (!units) return false;
    units.choose_for_variables();
    units.choose_for_rows();
    return true;
}

}  // namespace xel::optim::sparse
