// The tests of Kolmogorov and Smirnov: how far the distribution function of a sample is from another one.
#pragma once

#include "stats/basic/null_distribution.hpp"

namespace xel::stats {

// The options that workers know by the numbers 1, 2 and 3.
inline constexpr Xel_TestStatistics distance_kinds[] = {Xel_TestStatisticsDAbs, Xel_TestStatisticsDPos,
                                                        Xel_TestStatisticsDNeg};

// The largest amounts by which the sample's function lies above and below the other one; NaN if a value of it is.
struct EmpiricalDistances {
    double above, below;

    double of(Xel_TestStatistics wanted) const;
};
EmpiricalDistances distances_from(const NullDistribution& distribution, Integer n, const double sorted[]);
EmpiricalDistances distances_between(Integer n1, const double sorted1[], Integer n2, const double sorted2[]);

// The probability that a sample of n from a continuous distribution lies above it by at least d somewhere.
double one_sided_probability(Integer n, double d);
// The probability that the functions of two samples differ by d in either direction. value is 1 if a series doesn't
// converge.
struct SmirnovProbability {
    double value;
    bool converged;
};
SmirnovProbability two_sample_probability(Integer n1, Integer n2, double d);

// The whole test of one sample. Returns XE_NOERROR or what speaks against it; the parameters may be estimated then.
struct DistanceTest {
    double d, z, p;
};
Integer test_distribution(Integer n, const double x[], Xel_Distributions kind, double par[2], bool estimate,
                          Xel_TestStatistics wanted, double sorted[], DistanceTest& test);
// The whole test of two samples. Returns XE_NOERROR, or XE_G08CD_CONV where the probability is only a bound.
Integer test_two_samples(Integer n1, const double x[], Integer n2, const double y[], Xel_TestStatistics wanted,
                         double sorted1[], double sorted2[], DistanceTest& test);

}  // namespace xel::stats
