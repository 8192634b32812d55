// f08fey, f08fey_f: reduce some columns of a symmetric matrix to tridiagonal form.
#include "linalg/factor/reflectors.hpp"
#include "linalg/factor/tridiagonal_reduction.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f08.h"

namespace {

// Lets one lower-triangle kernel serve both triangles. For an upper one it reverses rows and
// columns, so element (i, j) is seen at (n-1-i, n-1-j) and the upper triangle looks like a lower
// one.
void reduce_panel(const char* uplo, Integer n, Integer nb, const xel::MatrixView<double>& a, double e[], double tau[],
                  const xel::MatrixView<double>& w)
{
    if (n <= 0) return;
    if (xel::triangle_letter(uplo) != UpperTriangle) return xel::reduce_tridiagonal_panel(n, nb, a, e, tau, w);
    // e and tau hold n - 1 values and must run backwards too: for n = 5 they start at index 3 and
    // end at 0.
    xel::reduce_tridiagonal_panel(n, nb, a.reversed(n, n), {e + n - 2, -1}, {tau + n - 2, -1}, w.reversed(n, nb));
}

}  // namespace

void f08fey(const char* uplo, Integer n, Integer nb, double a[], Integer lda, double e[], double tau[], double w[],
            Integer ldw)
{
    reduce_panel(uplo, n, nb, {a, lda}, e, tau, {w, ldw});
}

void f08fey_f(const char* uplo, Integer n, Integer nb, double a[], Integer lda, double e[], double tau[], double w[],
              Integer ldw, Integer)
{
    reduce_panel(uplo, n, nb, {a, 1, lda}, e, tau, {w, 1, ldw});
}
