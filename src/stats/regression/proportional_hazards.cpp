#include "stats/regression/proportional_hazards.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "frame/output.hpp"
#include "linalg/factor/packed_cholesky.hpp"
#include "stats/regression/packed_triangles.hpp"

namespace xel::stats {
namespace {

constexpr Integer most_halvings = 20;
constexpr double smallest_pivot = 1000.0 * precision;  // relative to what rounding errors of the information come from

// Whether the set of those at risk at a failure time is complete, walking back in time.
bool period_begins(const SurvivalData& data, std::ptrdiff_t i)
{
    return i == 0 || data.stratum[i - 1] != data.stratum[i] || data.period[i - 1] != data.period[i];
}
bool stratum_ends(const SurvivalData& data, std::ptrdiff_t i)
{
    return i == data.n - 1 || data.stratum[i + 1] != data.stratum[i];
}

// Sums over those at risk of the risks r, of r x and of r x x', and over those who fail at the time itself.
struct RiskSums {
    double total, *first, *second;
    double failures, failed_log, *failed_x;

    void clear_failures(Integer p)
    {
        failures = failed_log = 0.0;
        std::fill_n(failed_x, p, 0.0);
    }
    void clear(Integer p)
    {
        total = 0.0;
        std::fill_n(first, p, 0.0);
        std::fill_n(second, std::ptrdiff_t{p} * (p + 1) / 2, 0.0);
        clear_failures(p);
    }
    void add(Integer p, double risk, const double x[])
    {
        total += risk;
        double* product = second;
        for (std::ptrdiff_t j = 0; j < p; ++j) {
            const double weighted = risk * x[j];
            first[j] += weighted;
            for (std::ptrdiff_t i = 0; i <= j; ++i) *product++ += weighted * x[i];
        }
    }
};

class Likelihood {
public:
    Likelihood(const SurvivalData& data, double risk[], double work[]) : data_(data), risk_(risk), squares_(work)
    {
        const std::ptrdiff_t p = data.parameters;
        sums_.first = work + p;
        sums_.failed_x = work + 2 * p;
        sums_.second = work + 3 * p;
    }

    // The deviance and its derivatives at b; false: they are out of range. cov receives the information.
    bool evaluate(HazardsFit& fit)
    {
        const Integer p = data_.parameters;
        if (!find_risks(fit.b)) return false;
        std::fill_n(fit.score, p, 0.0);
        std::fill_n(fit.cov, std::ptrdiff_t{p} * (p + 1) / 2, 0.0);
        std::fill_n(squares_, p, 0.0);
        double log_likelihood = 0.0;
        for (std::ptrdiff_t i = data_.n - 1; i >= 0; --i) {
            if (stratum_ends(data_, i)) sums_.clear(p);
            if (data_.period[i] == 0) continue;
            const double* const x = data_.x + i * p;
            sums_.add(p, risk_[i], x);
            if (data_.failed[i]) {
                sums_.failures += 1.0;
                sums_.failed_log += log_risk(i, fit.b);
                for (Integer j = 0; j < p; ++j) sums_.failed_x[j] += x[j];
            }
            if (!period_begins(data_, i)) continue;
            // Risks that have all underflowed tell nothing.
            if (sums_.failures > 0.0 && sums_.total > 0.0) log_likelihood += add_failure_time(fit);
            sums_.clear_failures(p);
        }
        fit.deviance = -2.0 * log_likelihood;
        return is_finite(fit.deviance) && all_finite(std::ptrdiff_t{p} * (p + 1) / 2, fit.cov);
    }

    // The information becomes its factor; false: it is singular. What rounding errors leave of a singular one is told
    // at the start only: later on it is also small where an estimate is infinite.
    bool factorise(HazardsFit& fit) const
    {
        if (factorise_packed(UpperTriangle, data_.parameters, fit.cov) != 0) return false;
        for (std::ptrdiff_t j = 0; fit.steps == 0 && j < data_.parameters; ++j) {
            const double pivot = fit.cov[j * (j + 3) / 2];
            if (!(pivot * pivot > smallest_pivot * squares_[j])) return false;
        }
        return true;
    }

private:
    double effect(std::ptrdiff_t i, const double b[]) const
    {
        const double* const x = data_.x + i * data_.parameters;
        double sum = 0.0;
        for (Integer j = 0; j < data_.parameters; ++j) sum += x[j] * b[j];
        return sum;
    }
    double log_risk(std::ptrdiff_t i, const double b[]) const { return data_.offset[i] + effect(i, b); }
    bool find_risks(const double b[])
    {
        const double limit = -std::log(smallest);
        for (std::ptrdiff_t i = 0; i < data_.n; ++i) {
            const double power = log_risk(i, b);
            if (!(power <= limit)) return false;
            risk_[i] = power < -limit ? 0.0 : std::exp(power);
        }
        return true;
    }
    // Adds a failure time to the derivatives, and returns its part of the log likelihood.
    double add_failure_time(HazardsFit& fit) const
    {
        const double count = sums_.failures;
        std::ptrdiff_t k = 0;
        for (Integer j = 0; j < data_.parameters; ++j) {
            const double mean = sums_.first[j] / sums_.total;
            fit.score[j] += count * mean - sums_.failed_x[j];
            for (Integer i = 0; i <= j; ++i, ++k)
                fit.cov[k] += count * (sums_.second[k] / sums_.total - mean * (sums_.first[i] / sums_.total));
            squares_[j] += count * (sums_.second[k - 1] / sums_.total);
        }
        return sums_.failed_log - count * std::log(sums_.total);
    }

    const SurvivalData& data_;
    double* risk_;
    double* squares_;  // the first part of the information's diagonal
    RiskSums sums_{};
};

void print_step(const HazardsIteration& iteration, const HazardsFit& fit, Integer parameters)
{
    if (iteration.print_steps <= 0 || fit.steps % iteration.print_steps != 0) return;
    print<g12_formats, XM_G12BAZ_IT_DEV>(iteration.monitor, nullptr, fit.steps, fit.deviance);
    for (Integer j = 0; j < parameters; ++j)
        print<g12_formats, XM_G12BAZ_BETA>(iteration.monitor, nullptr, j + 1, fit.b[j]);
}

// The step of Newton's method, from the factor of the information.
void find_step(Integer p, const HazardsFit& fit, double step[])
{
    for (Integer j = 0; j < p; ++j) step[j] = -fit.score[j];
    solve_packed_triangle(UpperTriangle, Transpose, NotUnitTriangular, p, 1, fit.cov, step, p);
    solve_packed_triangle(UpperTriangle, NoTranspose, NotUnitTriangular, p, 1, fit.cov, step, p);
}

}  // namespace

Integer fit_hazards(const SurvivalData& data, const HazardsIteration& iteration, HazardsFit& fit, double risk[],
                    double work[])
{
    const Integer p = data.parameters;
    double *const step = work, *const start = work + p;
    Likelihood likelihood(data, risk, work + 2 * p);
    if (!likelihood.evaluate(fit)) return XE_G12BA_OVERFLOW;

    print_step(iteration, fit, p);
    if (!likelihood.factorise(fit)) return XE_G12BA_MAT_SING;

    Integer outcome = XE_NOERROR;
    bool finished = false;
    while (!finished) {
        if (++fit.steps >= iteration.most_steps) {
            outcome = XE_G12BA_CONV;
            break;
        }

        find_step(p, fit, step);
        std::copy_n(fit.b, p, start);
        // Close to the maximum the full step is right, and a rise by rounding no reason to shorten it. Towards an
        // infinite estimate it may go so far that nothing is left of the information.
        const double before = fit.deviance, noise = 100.0 * precision * (1.0 + std::fabs(before));
        double length = 1.0;
        bool went_too_far = false;
        for (Integer halvings = 0;; ++halvings, length /= 2.0) {
            if (halvings > most_halvings) {
                outcome = XE_G12BA_DEV;
                length = 0.0;
            }
            for (Integer j = 0; j < p; ++j) fit.b[j] = start[j] + length * step[j];
            if (likelihood.evaluate(fit) && fit.deviance <= before + noise) {
                if (likelihood.factorise(fit)) break;
                went_too_far = true;
            }
            if (length == 0.0) return XE_G12BA_OVERFLOW;
        }
        print_step(iteration, fit, p);
        // The small part of a step that had gone too far may gain little, wherever it leads.
        const bool gains_little = before - fit.deviance < iteration.tol * (1.0 + std::fabs(before));
        finished = length == 0.0 || (gains_little && !went_too_far);
    }
    invert_square_packed(p, fit.cov);
    fit.has_cov = true;
    return outcome;
}

void find_baseline(const SurvivalData& data, const double risk[], const double risk_of_stratum[],
                   const MatrixView<double>& survival, double accumulated[])
{
    // survival first holds each time's own hazard, then the sums of these.
    for_each_element(data.failure_times, data.strata, survival, [](double& hazard) { hazard = 0.0; });
    double at_risk = 0.0, failures = 0.0;
    for (std::ptrdiff_t i = data.n - 1; i >= 0; --i) {
        if (stratum_ends(data, i)) at_risk = failures = 0.0;
        if (data.period[i] == 0) continue;
        at_risk += risk[i];
        failures += data.failed[i];
        if (!period_begins(data, i)) continue;
        if (failures > 0.0 && at_risk > 0.0) survival(data.period[i] - 1, data.stratum[i]) = failures / at_risk;
        failures = 0.0;
    }
    for (std::ptrdiff_t k = 1; k < data.failure_times; ++k)
        for (std::ptrdiff_t s = 0; s < data.strata; ++s) survival(k, s) += survival(k - 1, s);
    for (std::ptrdiff_t i = 0; i < data.n; ++i)
        accumulated[i] = data.period[i] == 0 ? 0.0 : risk[i] * survival(data.period[i] - 1, data.stratum[i]);
    for (std::ptrdiff_t k = 0; k < data.failure_times; ++k)
        for (std::ptrdiff_t s = 0; s < data.strata; ++s) {
            const double hazard = survival(k, s);  // 0 times a risk that is infinite is 0 here
            survival(k, s) = hazard == 0.0 ? 1.0 : std::exp(-hazard * risk_of_stratum[s]);
        }
}

}  // namespace xel::stats
