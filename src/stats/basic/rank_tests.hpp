// Tests of location that rank the observations. Arrays named order and ranks are for the ranking, see midranks.hpp; a
// statistic that a NaN has got into is one itself.
#pragma once

#include "linalg/kernels/matrix_view.hpp"
#include "stats/basic/rank_sums.hpp"

namespace xel::stats {

// The option for a worker's letter, upper or lower case: L, U or T; Xel_NoOption for others.
constexpr Xel_TailProbability rank_tail_of_letter(const char* letter)
{
    return *letter == 'T' || *letter == 't' ? Xel_TwoTail : one_tail_of_letter(letter);
}

// Compares the first n1 of n > n1 pooled values with the others.
struct MedianTest {
    Integer below1, below2;  // how many lie below the median of all
    double p;
};
MedianTest compare_medians(Integer n1, Integer n, const double pooled[], Integer order[], double ranks[]);

struct RankAnalysis {
    double statistic, p;
};
// Friedman's analysis of treatments (rows) in blocks (columns); block, ranks, sums and order have an element for each
// treatment.
RankAnalysis compare_treatments(Integer treatments, Integer blocks, const MatrixView<const double>& x, double block[],
                                Integer order[], double ranks[], double sums[]);
// The analysis of Kruskal and Wallis for samples whose sizes l add up to n; the values mustn't all be equal.
RankAnalysis compare_samples(Integer samples, const Integer l[], Integer n, const double x[], Integer order[],
                             double ranks[]);
// Returns XE_NOERROR, or what speaks against the analysis of these samples.
Integer fault_of_samples(Integer samples, const Integer l[], Integer n, const double x[]);

struct RankSumTest {
    double sum, score, p;
};

// Wilcoxon's test of n values; sizes, ranks and order have n elements. used receives how many aren't the median.
// Returns XE_NOERROR, XE_G08AG_SAMP_IDEN or XE_ALLOC_FAIL.
Integer test_signed_ranks(Integer n, const double x[], double median, Xel_TailProbability tail, bool rank_zeros,
                          double sizes[], Integer order[], double ranks[], RankSumTest& test, Integer& used);

// The test of Mann and Whitney, with the probability of the normal distribution. Returns XE_NOERROR or
// XE_G08AH_SAMP_IDEN, where only the sum is there.
Integer compare_locations(Integer n1, Integer n, const double pooled[], Xel_TailProbability tail, Integer order[],
                          double ranks[], RankSumTest& test, bool& ties);

// The exact probability of Mann and Whitney's statistic u >= 0; NaN without memory. twice_ranks has the doubled ranks
// of all n1 + n2 values in ascending order, or is null where there are no ties.
double exact_probability(Integer n1, Integer n2, Xel_TailProbability tail, double u, const Integer twice_ranks[]);

}  // namespace xel::stats
