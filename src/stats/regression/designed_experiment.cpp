#include "stats/regression/designed_experiment.hpp"

#include <algorithm>
#include <cmath>

#include "frame/workspace.hpp"
#include "linalg/dense/symmetric_eigenproblem.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/basic/distributions.hpp"
#include "stats/basic/units.hpp"

namespace xel::stats {
namespace {

constexpr int columns = 5;

double sum_of_squares(std::ptrdiff_t n, const double r[])
{
    double sum = 0.0;
    for (std::ptrdiff_t i = 0; i < n; ++i) sum += r[i] * r[i];
    return sum;
}
double mean_of(std::ptrdiff_t n, const double r[])
{
    double sum = 0.0;
    for (std::ptrdiff_t i = 0; i < n; ++i) sum += r[i];
    return sum / static_cast<double>(n);
}

class Analyser {
public:
    Analyser(const DesignedExperiment& experiment, const DesignAnalysis& analysis, Integer counts[], double work[])
        : e_(experiment),
          a_(analysis),
          nt_(experiment.treatments),
          unit_(unit_for_squares(largest_size(e_.n, e_.y))),
          counts_(counts),
          work_(work)
    {
    }

    DesignOutcome run()
    {
        for_each_element(a_.treatment_row + 3, columns, a_.table, [](double& element) { element = 0.0; });
        if (nt_ > 1 && !count_replications()) return DesignOutcome::treatment_absent;
        const DesignOutcome outcome = analyse();
        scale(e_.n, unit_, a_.residuals);
        for (std::ptrdiff_t row = 0; row < a_.treatment_row + 3; ++row)
            for (const int squares : {1, 2}) a_.table(row, squares) = a_.table(row, squares) * unit_ * unit_;
        return outcome;
    }

private:
    DesignOutcome analyse()
    {
        if (!remove_mean()) return DesignOutcome::constant;
        remove_blocks();
        if (nt_ == 1) return DesignOutcome::complete;

        const double before = sum_of_squares(e_.n, a_.residuals);
        std::fill_n(a_.treatment_means, nt_, 0.0);
        for (std::ptrdiff_t i = 0; i < e_.n; ++i) a_.treatment_means[e_.treatment[i] - 1] += a_.residuals[i];
        DesignOutcome outcome = DesignOutcome::complete;
        std::ptrdiff_t rank = nt_ - 1;
        if (balanced()) estimate_balanced();
        else {
            outcome = estimate_adjusted(rank);
            if (outcome != DesignOutcome::complete && outcome != DesignOutcome::disconnected) return outcome;
        }
        const double after = sum_of_squares(e_.n, a_.residuals);
        set_row(a_.treatment_row, static_cast<double>(rank), std::max(before - after, 0.0));
        set_row(a_.treatment_row + 1, degrees_left_ - static_cast<double>(rank), after);
        if (!complete_table(a_.table, a_.treatment_row + 1)) return DesignOutcome::no_residual;
        scale_covariances(a_.table(a_.treatment_row + 1, 2));
        return outcome;
    }

    double y(std::ptrdiff_t i) const { return e_.y[i] / unit_; }

    void set_row(std::ptrdiff_t row, double degrees, double squares) const
    {
        a_.table(row, 0) = degrees;
        a_.table(row, 1) = squares;
        if (degrees > 0.0 && row < a_.treatment_row + 2) a_.table(row, 2) = squares / degrees;
    }

    bool count_replications() const
    {
        std::fill_n(a_.replications, nt_, 0);
        for (std::ptrdiff_t i = 0; i < e_.n; ++i) ++a_.replications[e_.treatment[i] - 1];
        return *std::min_element(a_.replications, a_.replications + nt_) > 0;
    }

    // Whether every block has every treatment equally often, so that the means of treatments need no adjustment. A block
    // of fewer plots than treatments ends the search, which is why it takes no more than a look at each plot.
    bool balanced() const
    {
        bool all = true;
        for (const Blocking& blocking : e_.blockings) {
            if (blocking.sign < 0.0) continue;
            std::fill_n(counts_, nt_, 0);
            blocking.for_each_block([&](std::ptrdiff_t, std::ptrdiff_t first, std::ptrdiff_t step) {
                if (!all) return;
                for (std::ptrdiff_t i = 0; i < blocking.plots; ++i) ++counts_[e_.treatment[first + i * step] - 1];
                all = std::all_of(counts_, counts_ + nt_, [&](Integer count) { return count == counts_[0]; });
            });
        }
        return all;
    }

    // False: all observations are the same, or they are no numbers.
    bool remove_mean()
    {
        for (std::ptrdiff_t i = 0; i < e_.n; ++i) a_.residuals[i] = y(i);
        mean_ = mean_of(e_.n, a_.residuals);
        *a_.mean = mean_ * unit_;
        for (std::ptrdiff_t i = 0; i < e_.n; ++i) a_.residuals[i] -= mean_;
        const double total = sum_of_squares(e_.n, a_.residuals);
        degrees_left_ = static_cast<double>(e_.n) - std::max<Integer>(e_.lost, 1);
        set_row(a_.treatment_row + 2, degrees_left_, total);
        return total > 0.0 && !std::all_of(e_.y, e_.y + e_.n, [&](double y) { return y == e_.y[0]; });
    }

    void remove_blocks()
    {
        for (std::size_t k = 0; k < e_.blockings.size(); ++k) {
            const Blocking& blocking = e_.blockings[k];
            if (blocking.degrees_of_freedom() == 0) continue;
            const double squares = remove_block_means(blocking, a_.residuals, blocking.means);
            const auto degrees = static_cast<double>(blocking.degrees_of_freedom());
            set_row(e_.rows[k], degrees, squares);
            degrees_left_ -= degrees;
            for (std::ptrdiff_t b = 0; b < blocking.groups * blocking.blocks && blocking.means != nullptr; ++b)
                blocking.means[b] = (blocking.means[b] + mean_) * unit_;
        }
    }

    void remove_treatments() const
    {
        for (std::ptrdiff_t i = 0; i < e_.n; ++i) a_.residuals[i] -= a_.treatment_means[e_.treatment[i] - 1];
    }

    void estimate_balanced() const
    {
        const double n = static_cast<double>(e_.n);
        for (std::ptrdiff_t i = 0; i < nt_; ++i) {
            const double r = a_.replications[i];
            a_.treatment_means[i] /= r;
            a_.efficiency[i] = 1.0;
            a_.c(i, i) = 1.0 / r - 1.0 / n;
            for (std::ptrdiff_t j = 0; j < i; ++j) {
                a_.c(j, i) = -1.0 / n;
                a_.c(i, j) = std::sqrt(1.0 / r + 1.0 / a_.replications[j]);
            }
        }
        remove_treatments();
        for (std::ptrdiff_t i = 0; i < nt_; ++i) a_.treatment_means[i] = (a_.treatment_means[i] + mean_) * unit_;
    }

    // What the differences within blocks tell about the treatments, into the lower triangle of c.
    void find_information() const
    {
        for (std::ptrdiff_t i = 0; i < nt_; ++i) {
            for (std::ptrdiff_t j = 0; j < nt_; ++j) a_.c(i, j) = 0.0;
            a_.c(i, i) = a_.replications[i];
        }
        Integer* const present = counts_ + nt_;
        std::fill_n(counts_, nt_, 0);
        for (const Blocking& blocking : e_.blockings) {
            const auto plots = static_cast<double>(blocking.plots);
            blocking.for_each_block([&](std::ptrdiff_t, std::ptrdiff_t first, std::ptrdiff_t step) {
                Integer different = 0;
                for (std::ptrdiff_t i = 0; i < blocking.plots; ++i) {
                    const Integer t = e_.treatment[first + i * step] - 1;
                    if (counts_[t]++ == 0) present[different++] = t;
                }
                for (Integer i = 0; i < different; ++i)
                    for (Integer j = 0; j <= i; ++j) {
                        const Integer t = std::max(present[i], present[j]), u = std::min(present[i], present[j]);
                        // The division comes last, so that nothing at all is left of a treatment that has its blocks
                        // to itself.
                        a_.c(t, u) -= blocking.sign * (static_cast<double>(counts_[t]) * counts_[u] / plots);
                    }
                for (Integer i = 0; i < different; ++i) counts_[present[i]] = 0;
            });
        }
    }

    // The effects are G q for the totals q and a generalised inverse G of the information.
    DesignOutcome estimate_adjusted(std::ptrdiff_t& rank) const
    {
        find_information();
        const Integer code = find_symmetric_eigensystem(static_cast<Integer>(nt_), a_.c, a_.efficiency);
        if (code == XE_ALLOC_FAIL) return DesignOutcome::out_of_memory;
        if (code != XE_NOERROR) return DesignOutcome::no_eigenvalues;
        const double threshold = e_.relative ? e_.tol * a_.efficiency[nt_ - 1] : e_.tol;
        const auto* const kept =
            std::find_if(a_.efficiency, a_.efficiency + nt_, [&](double value) { return value > threshold; });
        const std::ptrdiff_t first = kept - a_.efficiency;
        std::fill_n(a_.efficiency, first, 0.0);
        rank = nt_ - first;
        if (rank == 0) return DesignOutcome::confounded;

        find_effects(first);
        const bool has_errors = invert_information(first);
        for (std::ptrdiff_t i = first; i < nt_; ++i)
            a_.efficiency[i] /= static_cast<double>(e_.n) / static_cast<double>(nt_);
        if (rank == nt_ - 1 && !has_errors) return DesignOutcome::no_standard_error;

        for (std::ptrdiff_t i = 0; i < e_.n; ++i) a_.residuals[i] = y(i) - a_.treatment_means[e_.treatment[i] - 1];
        const double mean = mean_of(e_.n, a_.residuals);
        for (std::ptrdiff_t i = 0; i < e_.n; ++i) a_.residuals[i] -= mean;
        for (const Blocking& blocking : e_.blockings)
            if (blocking.degrees_of_freedom() > 0) remove_block_means(blocking, a_.residuals, nullptr);
        for (std::ptrdiff_t i = 0; i < nt_; ++i) a_.treatment_means[i] = (a_.treatment_means[i] + mean) * unit_;
        return rank == nt_ - 1 ? DesignOutcome::complete : DesignOutcome::disconnected;
    }

    void find_effects(std::ptrdiff_t first) const
    {
        for (std::ptrdiff_t k = first; k < nt_; ++k) {
            work_[k] = 0.0;
            for (std::ptrdiff_t i = 0; i < nt_; ++i) work_[k] += a_.c(i, k) * a_.treatment_means[i];
            work_[k] /= a_.efficiency[k];
        }
        for (std::ptrdiff_t i = 0; i < nt_; ++i) {
            a_.treatment_means[i] = 0.0;
            for (std::ptrdiff_t k = first; k < nt_; ++k) a_.treatment_means[i] += a_.c(i, k) * work_[k];
        }
    }

    // From the last row on, so that the eigenvectors are there as long as they are needed. False: a difference has no
    // standard error.
    bool invert_information(std::ptrdiff_t first) const
    {
        for (std::ptrdiff_t i = nt_ - 1; i >= 0; --i) {
            for (std::ptrdiff_t j = 0; j <= i; ++j) {
                work_[j] = 0.0;
                for (std::ptrdiff_t k = first; k < nt_; ++k) work_[j] += a_.c(i, k) * a_.c(j, k) / a_.efficiency[k];
            }
            for (std::ptrdiff_t j = 0; j <= i; ++j) a_.c(i, j) = work_[j];
        }
        bool all = true;
        for (std::ptrdiff_t i = 0; i < nt_; ++i)
            for (std::ptrdiff_t j = 0; j < i; ++j) {
                a_.c(j, i) = a_.c(i, j);
                const double variance = a_.c(i, i) + a_.c(j, j) - 2.0 * a_.c(i, j);
                a_.c(i, j) = variance > 0.0 ? std::sqrt(variance) : 0.0;
                all = all && variance > 0.0;
            }
        return all;
    }

    void scale_covariances(double variance) const
    {
        const double deviation = std::sqrt(variance);
        for (std::ptrdiff_t i = 0; i < nt_; ++i)
            for (std::ptrdiff_t j = 0; j < nt_; ++j)
                a_.c(i, j) = j < i ? a_.c(i, j) * deviation * unit_ : a_.c(i, j) * variance * unit_ * unit_;
    }

    const DesignedExperiment& e_;
    const DesignAnalysis& a_;
    std::ptrdiff_t nt_;
    const double unit_;  // in which y is seen
    double mean_ = 0.0;
    Integer* counts_;
    double* work_;
    double degrees_left_ = 0.0;
};

}  // namespace

double remove_block_means(const Blocking& blocking, double r[], double means[])
{
    double squares = 0.0;
    blocking.for_each_block([&](std::ptrdiff_t block, std::ptrdiff_t first, std::ptrdiff_t step) {
        double sum = 0.0;
        for (std::ptrdiff_t i = 0; i < blocking.plots; ++i) sum += r[first + i * step];
        const double mean = sum / static_cast<double>(blocking.plots);
        for (std::ptrdiff_t i = 0; i < blocking.plots; ++i) r[first + i * step] -= mean;
        if (means != nullptr) means[block] = mean;
        squares += sum * mean;
    });
    return squares;
}

DesignOutcome analyse_design(const DesignedExperiment& experiment, const DesignAnalysis& analysis)
{
    Integer* counts;
    double* work;
    const WorkArrays memory(array(counts, experiment.treatments, 2), array(work, experiment.treatments));
    if (!memory) return DesignOutcome::out_of_memory;
    return Analyser(experiment, analysis, counts, work).run();
}

bool complete_table(const MatrixView<double>& table, std::ptrdiff_t rows)
{
    for (std::ptrdiff_t i = 0; i <= rows; ++i)
        if (table(i, 0) > 0.0) table(i, 2) = table(i, 1) / table(i, 0);
    const double degrees = table(rows, 0), variance = table(rows, 2);
    if (!(degrees > 0.0 && variance > 0.0)) return false;
    for (std::ptrdiff_t i = 0; i < rows; ++i) {
        if (table(i, 0) <= 0.0) continue;
        table(i, 3) = table(i, 2) / variance;
        table(i, 4) = f_tails(table(i, 3), table(i, 0), degrees).upper;
    }
    return true;
}

}  // namespace xel::stats
