// f04yay: solves a triangular system unless a quotient is out of range.
#include "linalg/dense/guarded_triangle.hpp"
#include "xel/internal/f04.h"

void f04yay(Integer job, Integer n, const double r[], Integer tdr, double b[], Integer* ifail)
{
    *ifail = 1;
    if (n < 1 || n > tdr || job < -2 || job > 2) return;
    const std::ptrdiff_t unsolved = xel::solve_guarded(xel::TriangularSystem{job}, n, {r, tdr}, b);
    *ifail = unsolved == 0 ? 0 : static_cast<Integer>(unsolved + 1);
}
