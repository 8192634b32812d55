// m01daf_f: ranks numbers.
#include "frame/number_sort.hpp"
#include "frame/permutation.hpp"
#include "frame/section.hpp"
#include "xel/internal/m01.h"

void m01daf_f(const double rv[], Integer m1, Integer m2, const char* order, Integer irank[], Integer* ifail)
{
    const xel::IfailReport report("M01DAF", ifail);
    if (!xel::accepts_section(report, m1, m2, "") || !xel::accepts_order(report, order, "")) return;

    const double* const x = rv + m1 - 1;
    Integer* const ranks = irank + m1 - 1;
    const Integer n = m2 - m1 + 1;
    // Descending turns the comparison round, not the result.
    const Integer sign = xel::descends(order) ? -1 : 1;
    xel::sort_indices(ranks, n, [=](Integer i, Integer j) { return sign * xel::compare_doubles(x[i], x[j]); });
    // Sorted indices become ranks by inversion: for 30, 10, 20 the indices 1, 2, 0 turn into the
    // ranks 2, 0, 1.
    xel::invert_permutation(ranks, n, 0);
    // Ranks count from m1, as the section's positions do.
    for (Integer k = 0; k < n; ++k) ranks[k] += m1;
    report.success();
}
