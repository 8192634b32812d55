// f06qff_f: copies a real matrix or a triangle of it, column-major.
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/internal/f06.h"

void f06qff_f(const char* matrix, Integer m, Integer n, const double a[], Integer lda, double b[], Integer ldb, Integer)
{
    xel::copy_region(xel::region_of(xel::matrix_letter(matrix)).transposed(), n, m, a, lda, b, ldb);
}
