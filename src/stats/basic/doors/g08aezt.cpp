// g08aez_f, g08agy_f: ranks; g08agz_f: sums of scores with signs.
#include <algorithm>
#include <cmath>

#include "frame/workspace.hpp"
#include "stats/basic/midranks.hpp"
#include "stats/basic/rank_sums.hpp"
#include "xel/internal/g08.h"

using namespace xel::stats;

namespace {

// Ranks values while adding up a correction for ties, and separately finds the probability of a
// sum of signed scores. rank_values hands each t to a callback, which adds the term of the chosen
// kind to a running total.
double tie_term(Integer kind, double t)
{
    // For t = 3, kinds 2, 3 and 4 give 3, 66 and 6; for t = 1 they give 0.
    switch (kind) {
        case 1:
            return squares_lost(t);
        case 2:
            return 0.5 * t * (t - 1.0);
        case 3:
            return (t - 1.0) * t * (2.0 * t + 5.0);
        case 4:
            return (t - 1.0) * t * (t - 2.0);
        default:
            return 0.0;
    }
}

void rank_of_kind(Integer n, const double x[], Integer kind, double ranks[], double& term)
{
    term = 0.0;
    const xel::Workspace<Integer> order(n);
    if (order) return rank_values(n, x, order, ranks, [&](double t) { term += tie_term(kind, t); });
    // With no error argument, a failed allocation shows as NaN in the term and all ranks.
    term = std::nan("");
    std::fill_n(ranks, n, term);
}

}  // namespace

void g08aez_f(const double x[], double w[], Integer n, Integer kind, double* t)
{
    // Kinds above 2 count as 2 here, unlike in g08agy_f.
    rank_of_kind(n, x, std::min(kind, 2), w, *t);
}

void g08agy_f(const double x[], double rank[], Integer n, Integer kind, double* t)
{
    rank_of_kind(n, x, kind, rank, *t);
}

void g08agz_f(Integer m, const Integer s[], Integer v, double* p)
{
    const xel::Workspace<std::ptrdiff_t> scores(m);
    if (scores) std::copy_n(s, m, scores.data());
    *p = scores ? signed_sum_probability(m, scores, v) : std::nan("");
}
