// f02wax, f02wbc: singular values, right singular vectors and the turned right-hand side of a least-squares problem.
#include "linalg/dense/singular_values.hpp"
#include "xel/internal/f02.h"

namespace {

// Both doors end here after their checks. a is input and also receives the right singular vectors,
// and b counts as one column or none.
void decompose(Integer m, Integer n, double a[], Integer tda, Boolean wantb, double b[], double sv[], double work[],
               Integer* ifail)
{
    const xel::BidiagonalOutcome outcome =
        xel::general_svd<double>(m, n, a, tda, {wantb != 0, {b, 1}}, {}, sv, {true, a, tda}, work);
    work[0] = outcome.iterations - 1;
    *ifail = outcome.out_of_memory ? 3 : outcome.left > 0 ? 2 : 0;
}

}  // namespace

// For m >= n.
void f02wax(Integer m, Integer n, double a[], Integer tda, Boolean wantb, double b[], double sv[], double work[],
            Integer lwork, Integer* ifail)
{
    // A refused call keeps a nonzero ifail from entry; otherwise decompose overwrites it.
    if (*ifail == 0) *ifail = 1;
    if (tda < n || m < n || lwork < std::ptrdiff_t{3} * n || n < 1) return;
    decompose(m, n, a, tda, wantb, b, sv, work, ifail);
}

// For n >= m, with more work: m = 4 needs (4 + 3) * 4 = 28 elements.
void f02wbc(Integer m, Integer n, double a[], Integer tda, Boolean wantb, double b[], double sv[], double work[],
            Integer lwork, Integer* ifail)
{
    *ifail = 1;
    if (tda < n || n < m || lwork < (m + std::ptrdiff_t{3}) * m || m < 1) return;
    decompose(m, n, a, tda, wantb, b, sv, work, ifail);
}
