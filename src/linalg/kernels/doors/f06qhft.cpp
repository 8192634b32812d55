// f06qhf_f: fills a real matrix or a triangle of it and its diagonal, column-major.
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06qhf_f(const char* matrix, Integer m, Integer n, double fill, double diag, double a[], Integer lda, Integer)
{
    xel::fill_region(xel::region_of(xel::matrix_letter(matrix)).transposed(), n, m, fill, diag, a, lda);
}
