// g08eac: randomness by runs up.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/basic/class_frequencies.hpp"
#include "stats/basic/randomness.hpp"
#include "xel/g08.h"

using namespace xel::stats;

// Takes the sample in one go: counts runs by length class, gets the expected counts and
// covariances for the total found, and refers the quadratic form of the differences to chi-square
// with max_run degrees of freedom. chi, df and prob are written on success alone; nruns is set
// earlier and so survives a later error.
void g08eac(Integer n, const double x[], Integer max_run, Integer* nruns, double* chi, double* df, double* prob,
            XelError* fail)
{
    const xel::Report report("g08eac", fail);
    if (!report.at_least("max_run", max_run, 1) || !report.at_least("n", n, 3)) return;
    if (max_run >= n) return report.error<XE_2_INT_ARG_GE>("max_run", max_run, "n", n, "max_run", "n");
    const std::ptrdiff_t classes = max_run;
    const xel::Workspace<Integer> counts(xel::allocate_zeros<Integer>(classes));
    if (!counts) return report.out_of_memory();
    *nruns = 0;
    RunCounter counter;
    if (!counter.count(n, x, 0, max_run, *nruns, counts)) return report.error<XE_G08EA_TIE>();
    if (counter.total < classes) return report.error<XE_G08EA_RUNS_LENGTH>();
    // Refused before the classes by classes matrix is allocated, with the same error as a form
    // that cannot be computed.
    if (max_run > most_run_classes) return report.error<XE_G08EA_COVAR>();
    double *covariance, *excess, *work;
    const xel::WorkArrays memory(xel::array(covariance, classes, classes), xel::array(excess, classes),
                                 xel::array(work, 3 * classes + 1));
    if (!memory) return report.out_of_memory();
    expect_runs(static_cast<double>(counter.total), max_run, excess, {covariance, classes}, work);
    // excess held the expected counts until here; from now on it holds observed minus expected.
    for (Integer k = 0; k < max_run; ++k) excess[k] = counts[k] - excess[k];
    const double statistic = quadratic_form_of_inverse(max_run, {covariance, classes}, excess);
    // Written as a negation so that a NaN is refused along with a negative value.
    if (!(statistic >= 0.0)) return report.error<XE_G08EA_COVAR>();
    *chi = statistic;
    *df = max_run;
    *prob = chi_square_probability(*chi, *df);
    report.success();
}
