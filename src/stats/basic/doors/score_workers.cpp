// g01day, g01daz, g01dbz, g01ddy, g01ddz, g01dht to g01dhz: steps of the normal scores, the W test and the rank scores.
#include <algorithm>
#include <cmath>

#include "frame/letters.hpp"
#include "frame/workspace.hpp"
#include "random/shuffle.hpp"
#include "stats/basic/normal_scores.hpp"
#include "stats/basic/polynomial.hpp"
#include "stats/basic/rank_scores.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// ---- Normal scores ----

double g01day(Integer i, Integer n, Integer* flag)
{
    *flag = 0;
    // Scores are symmetric about zero, so the lower of the two positions is computed and its sign
    // turned if needed. For n = 5 and i = 4, opposite is 2 and the result is minus the score of
    // position 2.
    const Integer opposite = n + 1 - i;
    // The middle of an odd sample, such as i = 3 of 5, has score zero and needs no grid.
    if (i == opposite) return 0.0;
    const xel::Workspace<double> grid(NormalScores::grid_size(n));
    if (!grid) return *flag = XE_INTERNAL_ERROR, std::nan("");
    const double lower = NormalScores(n, grid).smallest(std::min(i, opposite)).value;
    return i < opposite ? lower : -lower;
}

// Fills nscore and gives the estimated error. Status 3 means that the estimate exceeds etol, with
// nscore filled all the same; for 1, 2 and 4 nothing is computed. The unnamed arrays are not used,
// since the grid is allocated here.
void g01daz(Integer n, Integer, double[], double[], double[], double nscore[], double etol, double* errest,
            Integer* status)
{
    if (n < 1) return void(*status = 1);
    if (!(etol > 0.0)) return void(*status = 2);
    const xel::Workspace<double> grid(NormalScores::grid_size(n));
    if (!grid) return void(*status = 4);
    *errest = normal_scores(n, grid, nscore);
    *status = *errest > etol ? 3 : 0;
}

double g01dbz(Integer i, Integer n) { return small_sample_excess(i, n); }

// ---- The W test ----

void g01ddy(Integer n, double coef[], double* eps, Integer* flag)
{
    // The coefficients must be ready first, as the least value of the statistic is found from
    // them.
    normality_coefficients(n, coef);
    *eps = least_statistic(n, coef);
    *flag = 0;
}

double g01ddz(const double c[], Integer k, double t) { return polynomial(k, c, t); }

// ---- Rank scores ----

namespace {

// The callers of these functions number observations from 1, which for_each_tie must know to look
// up x through idx.
constexpr Integer counted_from_1 = 1;

// Gives Xel_NoOption for a letter that is not in the table; the callers turn that into an error.
Xel_Scores kind_of(const char* letter)
{
    constexpr struct {
        char letter;
        Xel_Scores kind;
    } kinds[] = {{'R', Xel_RankScores},  {'N', Xel_NormalScores},  {'B', Xel_BlomScores},
                 {'T', Xel_TukeyScores}, {'V', Xel_WaerdenScores}, {'S', Xel_SavageScores}};
    for (const auto& known : kinds)
        if (xel::is_letter(letter, known.letter)) return known.kind;
    return Xel_NoOption;
}
// The kind of scores for a letter, if one of them can be found alone: normal and Savage scores come with their
// neighbours only.
Xel_Scores lone_kind_of(const char* letter)
{
    const Xel_Scores kind = kind_of(letter);
    return kind == Xel_NormalScores || kind == Xel_SavageScores ? Xel_NoOption : kind;
}

// Gives tied observations a common score. r is in order of position, not of observation, and idx
// must sort x so that equal values are neighbours. Positions 1 and 2 of a tie arrive as first = 1
// and last = 3.
void share_ties(Xel_Ties ties, Integer n, const double x[], double r[], const Integer idx[])
{
    for_each_tie(n, x, idx, counted_from_1,
                 [&](Integer first, Integer last) { share_scores(ties, r + first, r + last); });
}
// A letter other than L means the highest score of the tie.
Xel_Ties end_of_tie(const char* letter) { return xel::is_letter(letter, 'L') ? Xel_LowestTies : Xel_HighestTies; }

}  // namespace

void g01dhz(const char* kind, Integer n, double r[], Integer* flag)
{
    const Xel_Scores scores = kind_of(kind);
    // Other kinds need no grid and ask for size 0; the next test relies on such an empty workspace
    // counting as allocated.
    const xel::Workspace<double> grid(scores == Xel_NormalScores ? NormalScores::grid_size(n) : 0);
    *flag = scores != Xel_NoOption && grid ? 0 : XE_INTERNAL_ERROR;
    if (*flag == 0) position_scores(scores, n, grid, r);
}

// Score of a single position, or NaN with the flag set for a kind that cannot be found alone.
double g01dht(const char* kind, Integer i, Integer n, Integer* flag)
{
    const Xel_Scores scores = lone_kind_of(kind);
    *flag = scores != Xel_NoOption ? 0 : XE_INTERNAL_ERROR;
    return *flag == 0 ? position_score(scores, i, n) : std::nan("");
}

void g01dhu(const char* tie, const char* kind, Integer n, const double x[], double r[], const Integer idx[],
            Integer* flag)
{
    const Xel_Scores scores = lone_kind_of(kind);
    *flag = scores != Xel_NoOption ? 0 : XE_INTERNAL_ERROR;
    // Leaves r untouched when the kind is refused.
    if (*flag != 0) return;
    // No grid is needed, because lone_kind_of has ruled out normal scores.
    position_scores(scores, n, nullptr, r);
    share_ties(end_of_tie(tie), n, x, r, idx);
}

void g01dhv(Integer n, const double x[], double r[], const Integer idx[])
{
    position_scores(Xel_RankScores, n, nullptr, r);
    share_ties(Xel_AverageTies, n, x, r, idx);
}

// Works on scores already in r, in contrast to g01dhu, which computes them first.
void g01dhw(const char* tie, Integer n, const double x[], double r[], const Integer idx[])
{
    share_ties(end_of_tie(tie), n, x, r, idx);
}

void g01dhy(Integer n, const double x[], double r[], const Integer idx[]) { share_ties(Xel_AverageTies, n, x, r, idx); }

// Puts the indices of tied observations in random order. The values of x seen through idx stay
// sorted, as indices move within a tie only. It draws from the generator of this thread, so later
// random numbers change as well.
void g01dhx(Integer n, const double x[], Integer idx[], Integer* flag)
{
    for_each_tie(n, x, idx, counted_from_1, [&](Integer first, Integer last) {
        xel::random::shuffle(xel::random::this_thread_generator(), idx + first, last - first);
    });
    *flag = 0;
}
