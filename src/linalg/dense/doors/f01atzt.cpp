// f01atz, f01atz_f: one exchange of the balancing.
#include "linalg/factor/reflectors.hpp"
#include "linalg/kernels/vectors.hpp"
#include "xel/internal/f01.h"

namespace xel {

// Swaps columns j and m in their first l rows, then rows j and m from column k on, and notes the
// partner in d. The two entry points differ only in the view they lay over a, by rows or by
// columns.
static void exchange_lines(Integer m, const MatrixView<double>& a, double d[], Integer l, Integer k, Integer n,
                           Integer j)
{
    // Stored before the early return, so that d names a partner for m even when nothing moves.
    d[m - 1] = j;
    if (j == m) return;
    exchange(l, column(a, 0, j - 1), column(a, 0, m - 1));
    // A row of a is a column of the transposed view; k = 2 and n = 5 swap the four elements of
    // columns 2 to 5.
    exchange(n - k + 1, column(a.transposed(), k - 1, j - 1), column(a.transposed(), k - 1, m - 1));
}

}  // namespace xel

void f01atz(Integer m, double a[], Integer tda, double d[], Integer l, Integer k, Integer n, Integer j)
{
    xel::exchange_lines(m, {a, tda}, d, l, k, n, j);
}
void f01atz_f(Integer m, double a[], Integer lda, double d[], Integer l, Integer k, Integer n, Integer j)
{
    xel::exchange_lines(m, {a, 1, lda}, d, l, k, n, j);
}
