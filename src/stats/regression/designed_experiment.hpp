// The analysis of variance of treatments on plots that lie in blocks, or in rows and columns.
#pragma once

#include <array>
#include <cstddef>
#include <span>

#include "linalg/kernels/matrix_view.hpp"
#include "xel/types.h"

namespace xel::stats {

// One way in which the plots are divided: into groups one after the other, each of them into blocks of as many plots.
// The plots of a block lie together, or are interleaved with those of the group's other blocks.
struct Blocking {
    std::ptrdiff_t groups, blocks, plots;
    bool interleaved;
    double sign;    // -1 where others, each within these blocks, have taken the means of these out twice
    double* means;  // receives the means of the blocks, unless it is null

    std::ptrdiff_t degrees_of_freedom() const { return groups * (blocks - 1); }
    // Calls body(number of the block, its first plot, distance to the next one).
    template <class Body>
    void for_each_block(Body body) const
    {
        for (std::ptrdiff_t g = 0; g < groups; ++g)
            for (std::ptrdiff_t b = 0; b < blocks; ++b)
                body(g * blocks + b, g * blocks * plots + (interleaved ? b : b * plots), interleaved ? blocks : 1);
    }
};

// Replicates of rows and columns of plots, row by row. The row means come last, so that theirs is the final residual.
inline std::array<Blocking, 3> rows_and_columns(Integer replicates, Integer rows, Integer columns,
                                                double replicate_means[], double row_means[], double column_means[])
{
    return {{{1, replicates, std::ptrdiff_t{rows} * columns, false, -1.0, replicate_means},
             {replicates, columns, rows, true, 1.0, column_means},
             {replicates, rows, columns, false, 1.0, row_means}}};
}

// Takes the means of the blocks out of r, and returns the sum of squares that goes with them. means may be null.
double remove_block_means(const Blocking& blocking, double r[], double means[]);

struct DesignedExperiment {
    std::ptrdiff_t n;
    const double* y;
    Integer treatments;
    const Integer* treatment;             // of each plot, from 1 on; not read for one treatment
    std::span<const Blocking> blockings;  // in the order in which their means are taken out
    const Integer* rows;                  // for each blocking, its row of the table
    double tol;                           // eigenvalues up to it count as 0,
    bool relative;                        // as a share of the largest one
    Integer lost;                         // degrees of freedom that the total lacks, 0 for 1
};

struct DesignAnalysis {
    double *mean, *treatment_means;
    MatrixView<double> table;  // rows of degrees of freedom, sum of squares, mean square, F, its probability
    Integer treatment_row;     // treatments, residual and total are the last rows
    MatrixView<double> c;      // by rows: variances, covariances above them, standard errors of differences beneath
    Integer* replications;
    double *residuals, *efficiency;
};

enum class DesignOutcome {
    complete,
    disconnected,  // some treatments can't be compared; all the same complete
    treatment_absent,
    constant,
    no_standard_error,
    no_eigenvalues,
    confounded,
    no_residual,  // no degrees of freedom left, or a perfect fit
    out_of_memory
};

// The treatments' effects where the blocks don't hold all of them equally often. Of the experiment, y, rows and lost
// aren't read. effects holds the treatments' totals first; c as above, but for the residual's variance. rank: how many
// of the differences can be told.
DesignOutcome find_adjusted_effects(const DesignedExperiment& experiment, const Integer replications[],
                                    double effects[], const MatrixView<double>& c, double efficiency[],
                                    std::ptrdiff_t& rank);

// c(t, u), u <= t, loses sign / plots times the number of pairs of plots that these treatments have in common blocks.
// counts: room for each treatment twice.
void subtract_concurrences(const Blocking& blocking, std::ptrdiff_t treatments, const Integer treatment[],
                           const MatrixView<double>& c, Integer counts[]);

DesignOutcome analyse_design(const DesignedExperiment& experiment, const DesignAnalysis& analysis);

// What is left of n observations up to that size, or 0 if it is no more than the rounding errors of a perfect fit,
// which would make differences out of nothing.
double residual_squares(std::ptrdiff_t n, const double residuals[], double largest);

// Fills in the mean squares, F and its probability of the first rows of a table; the residual is the row after them.
// False: it has no degrees of freedom or no mean square, and there is no F.
bool complete_table(const MatrixView<double>& table, std::ptrdiff_t rows);

}  // namespace xel::stats
