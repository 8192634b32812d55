// f01qfc: factorises a real matrix as A P = Q R by reflections, where P interchanges columns.
#include <algorithm>

#include "linalg/dense/column_interchanges.hpp"
#include "xel/internal/f01.h"

void f01qfc(const char* pivot, Integer m, Integer n, double a[], Integer tda, double zeta[], Integer perm[],
            double work[], Integer* ifail)
{
    const int choice = *pivot | 0x20;
    const bool legal = (choice == 'c' || choice == 's') && m >= 0 && n >= 0 && tda >= n;
    *ifail = legal ? 0 : -1;
    if (!legal || m == 0 || n == 0) return;

    xel::factorise_with_interchanges(choice == 's' ? xel::NextColumn::relatively_largest : xel::NextColumn::largest, m,
                                     n, {a, tda}, zeta, perm, work);
    for (Integer k = 0; k < std::min(m, n); ++k) ++perm[k];
}
