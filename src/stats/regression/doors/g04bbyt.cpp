// g04bby, g04bbz, g04cav: steps of analyses of variance.
#include <algorithm>
#include <cstdlib>

#include "stats/regression/designed_experiment.hpp"
#include "xel/internal/g04.h"

using namespace xel::stats;

namespace {

double squares_of(Integer n, const double r[])
{
    double sum = 0.0;
    for (Integer i = 0; i < n; ++i) sum += r[i] * r[i];
    return sum;
}

void take_out_blocks(Integer n, Integer iblock, Integer k, double r[], double means[], double* rss, double* bss)
{
    *bss = remove_block_means({1, std::abs(std::ptrdiff_t{iblock}), k, iblock < 0, 1.0, nullptr}, r, means);
    *rss = squares_of(n, r);
}
void take_out_treatments(Integer n, double r[], const Integer it[], const double means[], double* rss)
{
    for (Integer i = 0; i < n; ++i) r[i] -= means[it[i] - 1];
    *rss = squares_of(n, r);
}

}  // namespace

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
