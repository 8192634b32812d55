// g04bbx to g04bbz, g04bcx_f, g04bcy_f, g04cav to g04cax: steps of analyses of variance.
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numeric>

#include "frame/workspace.hpp"
#include "linalg/kernels/copies.hpp"
#include "stats/regression/designed_experiment.hpp"
#include "stats/regression/factorial_design.hpp"
#include "xel/internal/g04.h"

using namespace xel::stats;

namespace {

// Offers single steps of analyses of variance to callers that put an analysis together themselves.
// The steps share r, the residuals: block, treatment or cell means are taken out of it in place,
// and the sums of squares tell what was removed or what is left. Others adjust treatment effects
// for blocks, or move a mask on to the next subset. Several entries come in two forms that share
// one helper.
double squares_of(Integer n, const double r[])
{
    double sum = 0.0;
    for (Integer i = 0; i < n; ++i) sum += r[i] * r[i];
    return sum;
}

// A negative number stands for interleaved blocks.
Blocking blocks_of(Integer iblock, Integer k, double sign)
{
    // With iblock = -3 and k = 4 this describes three interleaved blocks of four. No place for
    // means is given, so functions that want them pass it separately.
    return {1, std::abs(std::ptrdiff_t{iblock}), k, iblock < 0, sign, nullptr};
}
// The means must go first: bss is what they take out of r, and rss is summed over what remains.
void take_out_blocks(Integer n, Integer iblock, Integer k, double r[], double means[], double* rss, double* bss)
{
    *bss = remove_block_means(blocks_of(iblock, k, 1.0), r, means);
    *rss = squares_of(n, r);
}
void remove_means(Integer n, double r[], const Integer group[], const double means[])
{
    // Groups are numbered from 1, so group 2 takes means[1].
    for (Integer i = 0; i < n; ++i) r[i] -= means[group[i] - 1];
}
void take_out_treatments(Integer n, double r[], const Integer it[], const double means[], double* rss)
{
    remove_means(n, r, it, means);
    *rss = squares_of(n, r);
}

Integer status_of(DesignOutcome outcome)
{
    // Failures become negative numbers, and outcomes without a case of their own share -5.
    switch (outcome) {
        case DesignOutcome::complete:
            return 0;
        case DesignOutcome::no_standard_error:
            return -1;
        case DesignOutcome::disconnected:
            return -2;
        case DesignOutcome::confounded:
            return -3;
        case DesignOutcome::no_eigenvalues:
            return -4;
        default:
            return -5;
    }
}

Integer adjust_effects(const DesignedExperiment& experiment, const Integer reps[], double effects[],
                       const xel::MatrixView<double>& c, double efficiency[], Integer* rank)
{
    std::ptrdiff_t found = 0;
    // The rank is handed back whatever the outcome, so the caller can read it after a failure too.
    const DesignOutcome outcome = find_adjusted_effects(experiment, reps, effects, c, efficiency, found);
    *rank = static_cast<Integer>(found);
    return status_of(outcome);
}

}  // namespace

void g04bbx(Integer n, Integer iblock, Integer k, Integer nt, const Integer it[], double c[], Integer tdc,
            const Integer reps[], double effic[], Integer* rank, double tmean[], double tol, double[], Integer* status)
{
    const Blocking blocking = blocks_of(iblock, k, 1.0);
    *status =
        adjust_effects({n, nullptr, nt, it, {&blocking, 1}, nullptr, tol, true, 0}, reps, tmean, {c, tdc}, effic, rank);
}

void g04bcx_f(Integer n, Integer nrep, Integer nrow, Integer ncol, Integer nt, const Integer it[], double c[],
              Integer ldc, const Integer irep[], double ef[], Integer* rank, double tmean[], double tol, double[],
              Integer* status)
{
    const auto blockings = rows_and_columns(nrep, nrow, ncol, nullptr, nullptr, nullptr);
    *status = adjust_effects({n, nullptr, nt, it, blockings, nullptr, tol, false, 0}, irep, tmean, {c, ldc}, ef, rank);
    // This caller keeps c by columns, so rows and columns change places at the end, also after a
    // failure.
    xel::transpose<double>(nt, {c, ldc});
}

void g04bcy_f(Integer iblock, Integer k, Integer nt, const Integer it[], double c[], Integer ldc, double weight)
{
    // Steps of 1 along a column and ldc along a row let the result go straight into storage by
    // columns, without the transposition that g04bcx_f needs.
    const xel::MatrixView<double> by_columns{c, 1, ldc};
    const xel::Workspace<Integer> counts(nt, 2);
    // There is no status argument, so a lack of memory shows as a NaN in the first element of c.
    if (counts) subtract_concurrences(blocks_of(iblock, k, weight), nt, it, by_columns, counts);
    else by_columns(0, 0) = std::nan("");
}

void g04bby(Integer n, Integer iblock, Integer k, double r[], double bmean[], double* rss, double* bss)
{
    take_out_blocks(n, iblock, k, r, bmean, rss, bss);
}
void g04bby_f(Integer n, Integer iblock, Integer k, double r[], double bmean[], double* rss, double* bss)
{
    take_out_blocks(n, iblock, k, r, bmean, rss, bss);
}
void g04bbz(Integer n, double r[], const Integer it[], Integer, const double tmean[], double* rss)
{
    take_out_treatments(n, r, it, tmean, rss);
}
void g04bbz_f(Integer n, double r[], const Integer it[], Integer, const double tmean[], double* rss)
{
    take_out_treatments(n, r, it, tmean, rss);
}

// Moves mask, whose m marks contain k ones, on to the next subset of the same size. For m = 3 and
// k = 2 the masks run 110, 101, 011 and then 110 again. ierr stays 0 on that return to the start,
// so the caller must count the steps.
void g04cav(Integer m, Integer k, Integer mask[], Integer* ierr)
{
    *ierr = 1;
    if (m < 2 || k >= m) return;
    *ierr = 2;
    if (std::any_of(mask, mask + m, [](Integer mark) { return mark != 0 && mark != 1; })) return;
    *ierr = 3;
    if (std::count(mask, mask + m, 1) != k) return;
    *ierr = 0;
    // Subsets in their order are masks in falling order, and after the smallest comes the largest.
    std::prev_permutation(mask, mask + m);
}

// n / c is the number of observations in a cell, 3 for n = 12 and c = 4, so n must be a multiple
// of c.
void g04caw(Integer n, Integer c, double sums[], double ysums[], double* sed, double* ss, double r[],
            const Integer cell[])
{
    *sed = error_of_difference(n / c);
    *ss = average_cells(n / c, c, sums, ysums);
    // sums must hold the cells' means by now, so average_cells has to run first.
    remove_means(n, r, cell, sums);
}

void g04cax(Integer, Integer b, Integer k, double r[], const double y[], double bmean[], double* bss)
{
    // The sum of squares comes from r but bmean from y, so remove_block_means gets no place for
    // its means.
    const Blocking blocking = blocks_of(b, k, 1.0);
    *bss = remove_block_means(blocking, r, nullptr);
    // A block's mean is taken over k neighbouring elements of y, so blocks must lie one after
    // another: 1, 2, 6 with k = 3 gives 3.
    blocking.for_each_block([&](std::ptrdiff_t block, std::ptrdiff_t first, std::ptrdiff_t) {
        bmean[block] = std::accumulate(y + first, y + first + k, 0.0) / k;
    });
}
