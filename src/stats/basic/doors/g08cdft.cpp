// g08cdf_f: the test of Kolmogorov and Smirnov for two samples; g08cdz_f: its probability.
#include "frame/ifail.hpp"
#include "stats/basic/empirical_distance.hpp"
#include "xel/internal/g08.h"

using namespace xel::stats;

// Runs the two-sample test with the caller's sx and sy as working arrays, one for each sample.
// g08cdz_f gives only the probability for a known distance.
void g08cdf_f(Integer n1, const double x[], Integer n2, const double y[], Integer ntype, double* d, double* z,
              double* p, double sx[], double sy[], Integer* ifail)
{
    const xel::IfailReport report("G08CDF", ifail);
    if (n1 < 1 || n2 < 1)
        return report.error(1, " ** On entry either N1.lt.1 or N2.lt.1\n    N1 = %16ld and N2 = %16ld", n1, n2);
    // Keeps ntype - 1 a valid index into distance_kinds.
    if (ntype < 1 || ntype > 3)
        return report.error(2, " ** On entry NTYPE is not equal to 1, 2 or 3 : NTYPE = %16ld", ntype);
    DistanceTest test;
    const Integer code = test_two_samples(n1, x, n2, y, distance_kinds[ntype - 1], sx, sy, test);
    *d = test.d;
    *z = test.z;
    *p = test.p;
    // Checked after the copies, so error 3 still comes with d, z and p filled in.
    if (code != XE_NOERROR) return report.error(3, " ** The Kolmogorov approximation failed to converge.");
    report.success();
}

double g08cdz_f(Integer n1, Integer n2, double d, Integer* ifail)
{
    // Lack of convergence sets 3, as in g08cdf_f, but the value is returned all the same.
    const SmirnovProbability p = two_sample_probability(n1, n2, d);
    *ifail = p.converged ? 0 : 3;
    return p.value;
}
