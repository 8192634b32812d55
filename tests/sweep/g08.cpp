/*
 * Offers the sweep sound calls of the nonparametric tests: location, goodness of fit and
 * randomness. Samples of order() values serve the first two kinds, and a fixed sequence of 150
 * values between 0 and 1 serves most tests of randomness.
 */
#include "xel/g08.h"

#include <cmath>
#include <vector>

#include "sweep/sweep.hpp"

SWEEP("g08")
{
    const Integer n = order();
    CALL(g08acc, extent(n), numbers(n), 3, list(1.2, 1.4, 1.9), out(), out(), out());
    CALL(g08aec, extent(n), 3, general(n, 3), extent(3), out(), out());
    // The group sizes 2 and n - 2 have to add up to the length of the sample.
    CALL(g08afc, extent(2), list(2, n - 2), numbers(n), extent(n), out(), out());
    for (const Xel_IncSignZeros zeros : {Xel_IncSignZerosY, Xel_IncSignZerosN})
        CALL(g08agc, extent(n), numbers(n), 1.4, Xel_UpperTail, zeros, out(), out(), out(), out());
    for (const Xel_CompProb method : {Xel_CompProbExact, Xel_CompProbApprox})
        CALL(g08amc, extent(n), numbers(n), extent(3), list(1.2, 1.4, 1.4), Xel_TwoTail, method, out(), out(), out());

    const auto given = [](double a, double b) { return unjudged(list(a, b)); };  // they may as well be others
    // Exponential and Poisson have a single parameter; their 0 only fills the place of the second.
    const struct {
        Xel_Distributions distribution;
        double a, b;
    } distributions[] = {{Xel_Uniform, 1, 2},    {Xel_Normal, 1.5, 0.1},  {Xel_Gamma, 30, 0.05},
                         {Xel_Binomial, 3, 0.5}, {Xel_Exponential, 1, 0}, {Xel_Poisson, 1.5, 0}};
    for (const auto& [distribution, a, b] : distributions)
        for (const Xel_ParaEstimation source : {Xel_ParaSupplied, Xel_ParaEstimated})
            CALL(g08cbc, extent(n), numbers(n), distribution, given(a, b), source, Xel_TestStatisticsDAbs, out(), out(),
                 out());
    // Beta stands apart because its sample must lie between 0 and 1, whereas numbers() lie between
    // 1 and 2.
    CALL(g08cbc, 4, list(0.1, 0.3, 0.5, 1), Xel_Beta, given(1, 2), Xel_ParaSupplied, Xel_TestStatisticsDPos, out(),
         out(), out());
    CALL(g08cdc, extent(n), numbers(n), extent(3), list(1.2, 1.4, 1.9), Xel_TestStatisticsDAbs, out(), out(), out());
    // Three boundaries make four classes. The counts add up to 80, so the probabilities of 0.25
    // expect 20 in each class.
    for (const Xel_Distributions distribution :
         {Xel_Normal, Xel_Uniform, Xel_Exponential, Xel_ChiSquare, Xel_Gamma, Xel_UserProb})
        CALL(g08cgc, extent(4), list(10, 20, 30, 20), list(0.5, 1, 2), distribution, list(0.25, 3), 0,
             list(0.25, 0.25, 0.25, 0.25), out(), out(), out(), out(4), out(4));
    CALL(g08aac, extent(n), numbers(n), general(n, 1), out(), out(), out());

    CALL(g08eac, extent(9), list(1, 3, 2, 5, 7, 4, 6, 2, 3), 2, out(), out(), out(), out());
    const std::vector<double> sequence = [] {
        std::vector<double> x;
        // i / 7 is an integer division, so the sequence shifts by 0.31 after every seven values.
        // For i = 8 the sum is 4.944272 + 0.31, of which fmod keeps 0.254272.
        for (int i = 0; i < 150; ++i) x.push_back(std::fmod(i * 0.618034 + i / 7 * 0.31, 1.0));
        return x;
    }();
    CALL(g08ebc, extent(150), sequence, 2, 3, out(), out(), out());
    CALL(g08ecc, extent(150), sequence, 2, out(), out(), out());
    CALL(g08edc, extent(150), sequence, 20, 3, 0.2, 0.7, 1, out(), out(), out());
}
