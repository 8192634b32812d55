// Kernels with the arguments (uplo, n, a, lda, info): their checks, and the triangle as the lower one of a view. What
// they do with it is info = action(n, view).
#pragma once

#include "linalg/factor/cholesky.hpp"
#include "linalg/factor/info.hpp"

namespace xel {

template <class Action>
void on_lower_triangle(const char* name, TriangleOption uplo, Integer n, double a[], Integer lda, Integer* info,
                       Action action)
{
    if (refuses(name, Check().triangle(1, uplo).sizes(2, n).stride(4, lda, n), info)) return;
    *info = action(n, as_lower<double>(uplo, {a, lda}));
}
// Checks and calls for the column-major workers.
template <class Action>
void worker_on_lower_triangle(const char* name, const char* uplo, Integer n, double a[], Integer lda, Integer* info,
                              Action action)
{
    const TriangleOption triangle = triangle_letter(uplo);
    if (worker_refuses(name, Check().triangle(1, triangle).sizes(2, n).stride(4, lda, n), info)) return;
    *info = action(n, as_lower<double>(triangle, {a, 1, lda}));
}

}  // namespace xel
