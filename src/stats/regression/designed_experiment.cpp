/*
 * Splits the variation of the plots' values among blocks, treatments and residual: analyse_design
 * runs an Analyser that takes the mean, the block means and then the treatments' effects out of
 * the residuals, and writes rows of the table as it goes. Where blocks hold all treatments equally
 * often, plain means give the effects; otherwise find_adjusted_effects gets them from the
 * eigensystem of a matrix of replications and concurrences. The treatments' totals are summed from
 * what the blocks left, so that order has to stay. The sums run in the unit of a gauge, and
 * results are converted back to that of y.
 */
#include "stats/regression/designed_experiment.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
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

// What the differences within blocks tell about n treatments, by its eigensystem. The eigenvalues before first count as
// 0.
struct Information {
    std::ptrdiff_t n, first;
    MatrixView<double> vectors;  // the columns
    const double* values;
    double* work;  // n elements

    // q := G q, for the totals q and a generalised inverse G
    void find_effects(double q[]) const
    {
        // Projects q on each eigenvector, divides by its eigenvalue and adds the pieces up again.
        // All projections go to work first, since each of them reads the whole of q. Starting at
        // first keeps the eigenvalues that count as 0 out of the division.
        for (std::ptrdiff_t k = first; k < n; ++k) {
            work[k] = 0.0;
            for (std::ptrdiff_t i = 0; i < n; ++i) work[k] += vectors(i, k) * q[i];
            work[k] /= values[k];
        }
        for (std::ptrdiff_t i = 0; i < n; ++i) {
            q[i] = 0.0;
            for (std::ptrdiff_t k = first; k < n; ++k) q[i] += vectors(i, k) * work[k];
        }
    }

    // G takes the place of the eigenvectors, with the standard errors of differences beneath its diagonal. False: there
    // is a difference without a standard error.
    bool invert() const
    {
        // From the last row on, so that the eigenvectors are there as long as they are needed.
        const MatrixView<double>& c = vectors;
        for (std::ptrdiff_t i = n - 1; i >= 0; --i) {
            for (std::ptrdiff_t j = 0; j <= i; ++j) {
                // Row i of G reads only rows up to i of the eigenvectors. It is gathered in work
                // because c(i, k) is still needed for the next j.
                work[j] = 0.0;
                for (std::ptrdiff_t k = first; k < n; ++k) work[j] += c(i, k) * c(j, k) / values[k];
            }
            for (std::ptrdiff_t j = 0; j <= i; ++j) c(i, j) = work[j];
        }
        bool all = true;
        for (std::ptrdiff_t i = 0; i < n; ++i)
            for (std::ptrdiff_t j = 0; j < i; ++j) {
                // The covariance moves above the diagonal before the standard error overwrites it
                // beneath. With variances of 0.25 and a covariance of -0.25 the difference has the
                // variance 0.25 + 0.25 + 0.5 = 1, which is 1/2 + 1/2 for two plots of each
                // treatment.
                c(j, i) = c(i, j);
                const double variance = c(i, i) + c(j, j) - 2.0 * c(i, j);
                c(i, j) = variance > 0.0 ? std::sqrt(variance) : 0.0;
                all = all && variance > 0.0;
            }
        return all;
    }
};

// Keeps references to the experiment and the analysis, so both must outlive it. Results go out
// through the pointers in a_, which is why methods that change residuals or table can be const.
class Analyser {
public:
    Analyser(const DesignedExperiment& experiment, const DesignAnalysis& analysis, Integer counts[])
        : e_(experiment),
          a_(analysis),
          nt_(experiment.treatments),
          gauge_(gauge_for(e_.n, e_.y)),
          unit_(gauge_.unit),
          counts_(counts)
    {
    }

    DesignOutcome run()
    {
        // Cleared first, so that rows which an early return or a blocking without degrees of
        // freedom leaves out read 0.
        for_each_element(a_.treatment_row + 3, columns, a_.table, [](double& element) { element = 0.0; });
        if (nt_ > 1 && !count_replications()) return DesignOutcome::treatment_absent;
        const DesignOutcome outcome = analyse();
        scale(e_.n, unit_, a_.residuals);
        // Only columns 1 and 2 carry the square of the unit. It is multiplied in one factor at a
        // time, since unit_ * unit_ alone could leave the range of a double where the result
        // doesn't.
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

        // The treatments' sum of squares is the drop from here to the final residual, so it is
        // adjusted for the blocks. Rounding could make that drop slightly negative, hence the max
        // below.
        const double before = sum_of_squares(e_.n, a_.residuals);
        std::fill_n(a_.treatment_means, nt_, 0.0);
        for (std::ptrdiff_t i = 0; i < e_.n; ++i) a_.treatment_means[e_.treatment[i] - 1] += a_.residuals[i];
        DesignOutcome outcome = DesignOutcome::complete;
        std::ptrdiff_t rank = nt_ - 1;
        if (balanced()) estimate_balanced();
        else {
            outcome = estimate_adjusted(rank);
            // Disconnected treatments still give a valid fit, only with a smaller rank, so the
            // table is completed for them too.
            if (outcome != DesignOutcome::complete && outcome != DesignOutcome::disconnected) return outcome;
        }
        double largest = 0.0;
        for (std::ptrdiff_t i = 0; i < e_.n; ++i) largest = std::max(largest, std::fabs(y(i)));
        const double after = residual_squares(e_.n, a_.residuals, largest);
        set_row(a_.treatment_row, static_cast<double>(rank), std::max(before - after, 0.0));
        set_row(a_.treatment_row + 1, degrees_left_ - static_cast<double>(rank), after);
        if (!complete_table(a_.table, a_.treatment_row + 1)) return DesignOutcome::no_residual;
        scale_covariances(a_.table(a_.treatment_row + 1, 2));
        return outcome;
    }

    double y(std::ptrdiff_t i) const { return gauge_(e_.y[i]); }

    void set_row(std::ptrdiff_t row, double degrees, double squares) const
    {
        a_.table(row, 0) = degrees;
        a_.table(row, 1) = squares;
        // The total, two rows after the treatments, gets no mean square.
        if (degrees > 0.0 && row < a_.treatment_row + 2) a_.table(row, 2) = squares / degrees;
    }

    bool count_replications() const
    {
        std::fill_n(a_.replications, nt_, 0);
        for (std::ptrdiff_t i = 0; i < e_.n; ++i) ++a_.replications[e_.treatment[i] - 1];
        return *std::min_element(a_.replications, a_.replications + nt_) > 0;
    }

    // Whether every block has every treatment equally often, so that the means of treatments need no adjustment. A
    // block of fewer plots than treatments ends the search, which is why it takes no more than a look at each plot.
    bool balanced() const
    {
        // The counts run on from block to block: if they are equal after each block, each block
        // added equally many. For three treatments 1, 1, 1 becomes 2, 2, 2, but a block with 1, 2,
        // 0 makes 2, 3, 1 and ends it. Blockings of negative sign enclose the blocks of others and
        // are balanced when those are.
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

    // Takes the mean out of the observations. False: they are all the same, or they are no numbers.
    bool remove_mean()
    {
        for (std::ptrdiff_t i = 0; i < e_.n; ++i) a_.residuals[i] = y(i);
        mean_ = mean_of(e_.n, a_.residuals);
        *a_.mean = gauge_.back(mean_);
        for (std::ptrdiff_t i = 0; i < e_.n; ++i) a_.residuals[i] -= mean_;
        const double total = sum_of_squares(e_.n, a_.residuals);
        // The mean costs at least one degree of freedom: 12 plots leave 11 for lost = 0 or 1, and
        // 9 for lost = 3.
        degrees_left_ = static_cast<double>(e_.n) - std::max<Integer>(e_.lost, 1);
        set_row(a_.treatment_row + 2, degrees_left_, total);
        // A total that is not a number fails the first test. The second looks at y itself, because
        // a rounded mean can leave a tiny total even when all values are equal.
        return total > 0.0 && !std::all_of(e_.y, e_.y + e_.n, [&](double y) { return y == e_.y[0]; });
    }

    void remove_blocks()
    {
        for (std::size_t k = 0; k < e_.blockings.size(); ++k) {
            const Blocking& blocking = e_.blockings[k];
            // A single block in each group has nothing left to take out, and its means aren't
            // written. For 2 replicates of 3 rows and 4 columns the blockings take 1, 6 and 4 of
            // the 23 degrees, which leaves 12.
            if (blocking.degrees_of_freedom() == 0) continue;
            const double squares = remove_block_means(blocking, a_.residuals, blocking.means);
            const auto degrees = static_cast<double>(blocking.degrees_of_freedom());
            set_row(e_.rows[k], degrees, squares);
            degrees_left_ -= degrees;
            // Only the overall mean is added back, not what earlier blockings took out.
            for (std::ptrdiff_t b = 0; b < blocking.groups * blocking.blocks && blocking.means != nullptr; ++b)
                blocking.means[b] = gauge_.back(blocking.means[b] + mean_);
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
            // Variances and covariances of a treatment mean less the overall mean, for an
            // observation's variance of 1. With 3 treatments on 4 plots each they are 1/4 - 1/12 =
            // 1/6 and -1/12, and a difference has the standard error sqrt(1/2).
            a_.c(i, i) = 1.0 / r - 1.0 / n;
            for (std::ptrdiff_t j = 0; j < i; ++j) {
                a_.c(j, i) = -1.0 / n;
                a_.c(i, j) = std::sqrt(1.0 / r + 1.0 / a_.replications[j]);
            }
        }
        // Must come before the means are converted, as it needs deviations in the gauge's unit.
        remove_treatments();
        for (std::ptrdiff_t i = 0; i < nt_; ++i) a_.treatment_means[i] = gauge_.back(a_.treatment_means[i] + mean_);
    }

    DesignOutcome estimate_adjusted(std::ptrdiff_t& rank) const
    {
        const DesignOutcome outcome =
            find_adjusted_effects(e_, a_.replications, a_.treatment_means, a_.c, a_.efficiency, rank);
        if (outcome != DesignOutcome::complete && outcome != DesignOutcome::disconnected) return outcome;

        // Starts again from y, because effects spread unevenly over the blocks change the block
        // means. These are taken out anew, with nullptr so that the means stored by remove_blocks
        // stay.
        for (std::ptrdiff_t i = 0; i < e_.n; ++i) a_.residuals[i] = y(i) - a_.treatment_means[e_.treatment[i] - 1];
        const double mean = mean_of(e_.n, a_.residuals);
        for (std::ptrdiff_t i = 0; i < e_.n; ++i) a_.residuals[i] -= mean;
        for (const Blocking& blocking : e_.blockings)
            if (blocking.degrees_of_freedom() > 0) remove_block_means(blocking, a_.residuals, nullptr);
        for (std::ptrdiff_t i = 0; i < nt_; ++i) a_.treatment_means[i] = gauge_.back(a_.treatment_means[i] + mean);
        return outcome;
    }

    void scale_covariances(double variance) const
    {
        // Standard errors, beneath the diagonal, grow with the root of the variance; the rest
        // grows with the variance itself.
        const double deviation = std::sqrt(variance);
        for (std::ptrdiff_t i = 0; i < nt_; ++i)
            for (std::ptrdiff_t j = 0; j < nt_; ++j)
                a_.c(i, j) = j < i ? a_.c(i, j) * deviation * unit_ : a_.c(i, j) * variance * unit_ * unit_;
    }

    const DesignedExperiment& e_;  // the observations and their design
    const DesignAnalysis& a_;      // the results
    std::ptrdiff_t nt_;            // treatments
    const Gauge gauge_;            // of y
    // Initialised from gauge_, so it has to be declared after it.
    const double unit_;
    double mean_ = 0.0;
    Integer* counts_;
    // What the mean and the blockings have not used up; the residual gets it less the rank of the
    // treatments.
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
        // This is plots * mean * mean, by which the sum of squares drops: 1, 2, 3 have the sum 6
        // and the mean 2, and 14 falls by 12 to 2.
        squares += sum * mean;
    });
    return squares;
}

void subtract_concurrences(const Blocking& blocking, std::ptrdiff_t treatments, const Integer treatment[],
                           const MatrixView<double>& c, Integer counts[])
{
    // Lists the treatments met in the current block, so that only their counts are visited and
    // cleared. All counts must be 0 again when the next block starts.
    Integer* const present = counts + treatments;
    std::fill_n(counts, treatments, 0);
    const auto plots = static_cast<double>(blocking.plots);
    blocking.for_each_block([&](std::ptrdiff_t, std::ptrdiff_t first, std::ptrdiff_t step) {
        Integer different = 0;
        for (std::ptrdiff_t i = 0; i < blocking.plots; ++i) {
            const Integer t = treatment[first + i * step] - 1;
            if (counts[t]++ == 0) present[different++] = t;
        }
        for (Integer i = 0; i < different; ++i)
            for (Integer j = 0; j <= i; ++j) {
                // Each pair is taken once and put in the lower triangle. In a block of 4 plots
                // with treatments 1, 1, 2, 3, c(0, 0) loses 2 * 2 / 4 = 1, and c(1, 0) and c(2, 0)
                // lose 0.5 each.
                const Integer t = std::max(present[i], present[j]), u = std::min(present[i], present[j]);
                // The division comes last, so that nothing at all is left of a treatment that has its blocks to itself.
                c(t, u) -= blocking.sign * (static_cast<double>(counts[t]) * counts[u] / plots);
            }
        for (Integer i = 0; i < different; ++i) counts[present[i]] = 0;
    });
}

DesignOutcome find_adjusted_effects(const DesignedExperiment& e, const Integer replications[], double effects[],
                                    const MatrixView<double>& c, double efficiency[], std::ptrdiff_t& rank)
{
    const std::ptrdiff_t nt = e.treatments;
    Integer* counts;
    double* work;
    const WorkArrays memory(array(counts, nt, 2), array(work, nt));
    if (!memory) return DesignOutcome::out_of_memory;

    for (std::ptrdiff_t i = 0; i < nt; ++i) {
        for (std::ptrdiff_t j = 0; j < nt; ++j) c(i, j) = 0.0;
        c(i, i) = replications[i];
    }
    for (const Blocking& blocking : e.blockings) subtract_concurrences(blocking, nt, e.treatment, c, counts);
    // The eigenvectors replace the matrix in c, and efficiency holds the eigenvalues for now. The
    // search below relies on their ascending order.
    const Integer code = find_symmetric_eigensystem(static_cast<Integer>(nt), c, efficiency);
    if (code == XE_ALLOC_FAIL) return DesignOutcome::out_of_memory;
    if (code != XE_NOERROR) return DesignOutcome::no_eigenvalues;

    const double threshold = e.relative ? e.tol * efficiency[nt - 1] : e.tol;
    const std::ptrdiff_t first =
        std::find_if(efficiency, efficiency + nt, [&](double value) { return value > threshold; }) - efficiency;
    std::fill_n(efficiency, first, 0.0);
    // Adding a constant to all effects changes no difference within blocks, so one eigenvalue is 0
    // up to rounding and the full rank is nt - 1. If treatments 1 and 2 never share a block with 3
    // and 4, a second one is 0, and the rank is 2 instead of 3.
    rank = nt - first;
    if (rank == 0) return DesignOutcome::confounded;
    const Information information{nt, first, c, efficiency, work};
    // The effects come first, since invert overwrites the eigenvectors. Both divide by the
    // eigenvalues in efficiency, so these are rescaled only afterwards.
    information.find_effects(effects);
    const bool has_errors = information.invert();
    // Relative to the mean replication. Three treatments in 3 blocks of 2 different ones have the
    // eigenvalue 1.5 and 2 plots each, so the efficiency is 0.75; complete blocks give 1.
    for (std::ptrdiff_t i = first; i < nt; ++i) efficiency[i] /= static_cast<double>(e.n) / static_cast<double>(nt);
    return rank < nt - 1 ? DesignOutcome::disconnected
         : has_errors    ? DesignOutcome::complete
                         : DesignOutcome::no_standard_error;
}

DesignOutcome analyse_design(const DesignedExperiment& experiment, const DesignAnalysis& analysis)
{
    const Workspace<Integer> counts(experiment.treatments);
    if (!counts) return DesignOutcome::out_of_memory;
    return Analyser(experiment, analysis, counts).run();
}

double residual_squares(std::ptrdiff_t n, const double residuals[], double largest)
{
    constexpr double rounding = 8.0 * precision;  // of an observation less several means
    const double squares = sum_of_squares(n, residuals), error = rounding * largest;
    // The bound grows with n and the square of the largest value. A sum that is not a number
    // passes through unchanged.
    return squares <= static_cast<double>(n) * error * error ? 0.0 : squares;
}

bool complete_table(const MatrixView<double>& table, std::ptrdiff_t rows)
{
    for (std::ptrdiff_t i = 0; i <= rows; ++i)
        if (table(i, 0) > 0.0) table(i, 2) = table(i, 1) / table(i, 0);
    const double degrees = table(rows, 0), variance = table(rows, 2);
    // Written as a negation so that a variance that is not a number also returns false. The mean
    // squares are filled in by then, but F is not.
    if (!(degrees > 0.0 && variance > 0.0)) return false;
    for (std::ptrdiff_t i = 0; i < rows; ++i) {
        if (table(i, 0) <= 0.0) continue;
        // Mean squares of 12 and 3 for the residual give F = 4.
        table(i, 3) = table(i, 2) / variance;
        table(i, 4) = f_tails(table(i, 3), table(i, 0), degrees).upper;
    }
    return true;
}

}  // namespace xel::stats
