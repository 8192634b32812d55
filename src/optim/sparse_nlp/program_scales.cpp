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

// The units of what is nonlinear, by the sizes at the start. A variable gets the first of these:
//     it begins beyond 2000                        where it begins near 1000
//     its bounds keep it below 0.001               the larger bound
//     it begins at 0, and a move of 1e-6           the move that does this
//         would lead far beyond a row's bound
//     it begins below 0.001, and counts already    its size
// A row gets its size where that is below 0.001, or huge; the objective where it is small, and where it is so huge that
// differences can't do without. Else the unit stays.
class NearUnits {
public:
    NearUnits(ProgramCopy& copy, const GivenNonlinearProgram& program, const FunctionValues& at,
              const StartingPoint& start, double scale[])
        : copy_(copy),
          p_(copy.program),
          program_(program),
          at_(at),
          x_(start.x),
          wanted_(start.wanted),
          is_estimated_(start.is_estimated),
          has_size_(start.has_size),
          scale_(scale),
          n_(copy.program.a.n),
          m_(copy.program.a.m),
          memory_(array(largest_, std::ptrdiff_t{m_} + 1), array(total_, std::ptrdiff_t{m_} + 1), array(reach_, n_),
                  array(unit_, std::ptrdiff_t{n_} + m_), array(is_finer_, m_), array(count_, std::ptrdiff_t{m_} + 1))
    {
    }
    explicit operator bool() const { return static_cast<bool>(memory_); }

    void choose_for_variables();
    double choose_for_rows();  // returns that of the objective

private:
    // visit(row, size of the slope), where the objective stands behind the rows
    template <class Visit>
    void each_slope(Integer j, Visit&& visit) const
    {
        p_.a.each(j, [&](Integer i, double element) { visit(i, std::fabs(element)); });
        if (j < program_.nonln) visit(m_, std::fabs(at_.g[j] * scale_[j]));
    }
    double size_of(Integer j) const { return std::fabs(x_[j] / scale_[j]); }
    bool is_rounding(Integer j) const;
    void measure();
    void add_values(double size[]) const;
    double expected(Integer j) const;
    double room_in_rows(Integer j) const;
    double bound_of_row(Integer i) const;
    double most(Integer j) const;
    bool counts_already(Integer j) const;
    void apply();

    ProgramCopy& copy_;
    const Program& p_;
    const GivenNonlinearProgram& program_;
    const FunctionValues& at_;
    const double *const x_, *const wanted_;
    const bool is_estimated_;  // the derivatives, by differences
    const signed char* const has_size_;
    double* const scale_;
    const Integer n_, m_;
    double objective_ = 1.0;      // its unit
    double farthest_ = 0.0;       // from 0 of all variables
    double smallest_ = HUGE_VAL;  // of the variables that aren't 0 and can move
    double* largest_;             // what one variable brings into each row, and into the objective
    double* total_;               // the same, or their values and bounds if they are larger
    double* reach_;               // how large a variable may become, in its unit; at least 1
    double* unit_;
    Integer* count_;         // of the variables in each row, and in the objective
    signed char* is_finer_;  // of the rows: whether a variable in them got a smaller unit
    const WorkArrays memory_;
};

void NearUnits::measure()
{
    std::fill_n(largest_, m_ + 1, 0.0);
    std::fill_n(count_, m_ + 1, 0);
    for (Integer j = 0; j < n_; ++j) farthest_ = std::max(farthest_, size_of(j));
    for (Integer j = 0; j < n_; ++j) {
        const double size = size_of(j);
        if (size > 0.0 && !is_rounding(j) && program_.bl[j] < program_.bu[j]) smallest_ = std::min(smallest_, size);
        each_slope(j, [&](Integer i, double slope) {
            largest_[i] = std::max(largest_[i], slope * size);
            ++count_[i];
        });
    }
    std::copy_n(largest_, m_ + 1, total_);
    add_values(total_);
}

void NearUnits::add_values(double size[]) const
{
    for (Integer i = 0; i < m_; ++i) {
        const std::ptrdiff_t j = std::ptrdiff_t{n_} + i;
        if (i < program_.ncnln) size[i] = std::max(size[i], std::fabs(at_.c[i] / scale_[j]));
        size[i] = std::max(size[i], bound_of_row(i));
    }
    if (program_.nonln > 0) size[m_] = std::max(size[m_], std::fabs(at_.f));
}

// What begins at 0 may become as large as the smallest of the others, unless that brought more into a row than they do.
double NearUnits::expected(Integer j) const
{
    double size = smallest_ < HUGE_VAL ? smallest_ : 0.0;
    each_slope(j, [&](Integer i, double slope) {
        if (largest_[i] > 0.0 && slope * size > largest_[i]) size = largest_[i] / slope;
    });
    return size;
}

// How far a variable can move from 0 until it changes each row by more than its bound, and the objective by more than
// its value.
double NearUnits::room_in_rows(Integer j) const
{
    double room = 0.0;
    each_slope(j, [&](Integer i, double slope) {
        const double limit = i < m_ ? bound_of_row(i) : std::fabs(at_.f);
        if (slope > 0.0) room = std::max(room, limit > 0.0 ? limit / slope : HUGE_VAL);
    });
    return room > 0.0 ? room : HUGE_VAL;
}

double NearUnits::bound_of_row(Integer i) const
{
    const std::ptrdiff_t j = std::ptrdiff_t{n_} + i;
    return std::max(p_.has_lower(j) ? std::fabs(p_.lower[j]) : 0.0, p_.has_upper(j) ? std::fabs(p_.upper[j]) : 0.0);
}

// The largest size that its bounds allow.
double NearUnits::most(Integer j) const
{
    if (!p_.has_lower(j) || !p_.has_upper(j)) return HUGE_VAL;
    return std::max(std::fabs(p_.lower[j]), std::fabs(p_.upper[j]));
}

// Whether a variable near 0 has the size that it will have: it counts beside all else in each row and in the objective,
// and no bound is far from it.
bool NearUnits::counts_already(Integer j) const
{
    const double most = large_size * size_of(j);
    if ((p_.has_lower(j) && p_.lower[j] < -most) || (p_.has_upper(j) && p_.upper[j] > most)) return false;
    bool counts = true;
    each_slope(j, [&](Integer i, double slope) { counts = counts && slope * most * count_[i] >= total_[i]; });
    return counts;
}

// Whether a variable was led to 0 by the linear rows, or left there, but for what others leave in it.
bool NearUnits::is_rounding(Integer j) const
{
    const double from = wanted_[j] != 0.0 ? std::fabs(wanted_[j] / scale_[j]) : farthest_;
    constexpr double rounding = 1e3 * precision;  // errors of many operations, beside where the variable came from
    return size_of(j) <= rounding * from;
}

void NearUnits::choose_for_variables()
{
    measure();
    std::fill_n(unit_, n_ + m_, 1.0);
    std::fill_n(is_finer_, m_, 0);
    for (Integer j = 0; j < n_; ++j) {
        double size = size_of(j);
        if (j < program_.nonlinear_variables()) {
            const bool is_told = size > 0.0 && !is_rounding(j);
            const double room = is_told ? HUGE_VAL : room_in_rows(j);
            if (size == 0.0) size = expected(j);
            if (size >= 2.0 * large_size) unit_[j] = power_of_2(size / large_size);
            else if (is_small(most(j))) unit_[j] = power_of_2(most(j));
            else if (nothing < room && room < 1.0 / huge) unit_[j] = power_of_2(room);
            else if (is_small(size) && (has_size_[j] != 0 || (is_told && counts_already(j))))
                unit_[j] = power_of_2(size);
        }
        reach_[j] = std::max(size / unit_[j], 1.0);
        if (unit_[j] < 1.0) p_.a.each(j, [&](Integer i, double) { is_finer_[i] = 1; });
    }
    apply();
}

double NearUnits::choose_for_rows()
{
    double *const slope = largest_, *const value = total_;
    std::fill_n(unit_, n_ + m_, 1.0);
    std::fill_n(slope, m_ + 1, 0.0);
    std::fill_n(value, m_ + 1, 0.0);
    for (Integer j = 0; j < n_; ++j)
        each_slope(j, [&](Integer i, double size) { slope[i] = std::max(slope[i], size * reach_[j]); });
    const std::ptrdiff_t objective_row = std::ptrdiff_t{n_} + program_.iobj - 1;
    if (program_.iobj > 0) slope[m_] = std::max(slope[m_], slope[program_.iobj - 1] * scale_[objective_row]);
    add_values(value);
    // Of a huge objective, differences tell less than the tolerance asks for. Beside nonlinear rows its price counts, too.
    const bool has_noise = is_estimated_ && program_.ncnln == 0;
    for (Integer i = 0; i <= m_; ++i) {
        if (i + 1 == program_.iobj) continue;
        // A value far below its slopes is near its end, not small. Where it is 0, what differences tell may be
        // curvature alone.
        const bool is_known =
            slope[i] > nothing && (value[i] > 0.0 ? value[i] > small_size * slope[i] : !is_estimated_);
        const double size = std::max(slope[i], value[i]);
        double& unit = i < m_ ? unit_[n_ + i] : objective_;
        // Linear rows had their chance, unless their variables have new units.
        const bool is_scaled = program_.ncnln <= i && i < m_ && is_finer_[i] == 0;
        if (is_known && (is_scaled ? nothing < size && size < 1.0 / huge : is_small(size))) unit = power_of_2(size);
        else if ((i < m_ ? !is_scaled : has_noise) && slope[i] > huge) unit = power_of_2(slope[i]);
    }
    if (program_.iobj > 0) unit_[objective_row] = objective_;
    apply();
    return objective_;
}

void NearUnits::apply()
{
    for (Integer j = 0; j < n_ + m_; ++j) scale_[j] *= unit_[j];
    copy_.scale_by(unit_);
}

}  // namespace

bool choose_scales(const ProgramCopy& copy, const GivenNonlinearProgram& program, const ScalingRules& rules,
                   double scale[], SimplexMonitor& monitor)
{
    const Program& p = copy.program;
    const Integer n = p.a.n, m = p.a.m;
    double *smallest, *largest;
    const WorkArrays memory(array(smallest, m), array(largest, m));
    if (!memory) return false;
    const ScalingRange linear{program.ncnln, program.nonlinear_variables()}, whole{0, 0, program.njnln, program.ncnln};
    find_scales(p.a, copy.kind, p.lower, p.upper, p.infinity, rules.tolerance, rules.all ? whole : linear, scale,
                smallest, largest, monitor);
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

double bring_near(ProgramCopy& copy, const GivenNonlinearProgram& program, const FunctionValues& at,
                  const StartingPoint& start, double scale[])
{
    NearUnits units(copy, program, at, start, scale);
    if (!units) return 0.0;
    units.choose_for_variables();
    return units.choose_for_rows();
}

}  // namespace xel::optim::sparse
