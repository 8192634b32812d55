// f08fff, f08fff_f: form the orthogonal factor of a reduction to tridiagonal form.
#include "linalg/factor/info.hpp"
#include "linalg/factor/tridiagonal_reduction.hpp"
#include "xel/internal/f08.h"

// Replaces the reflectors that a reduction left in a by the orthogonal matrix itself, so uplo must
// be the one given to the reduction.
void f08fff(const char* uplo, Integer n, double a[], Integer lda, const double tau[], double work[], Integer lwork,
            Integer* info)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    // A matrix of order n needs at most n - 1 reflectors, so work is measured by n - 1.
    const Integer bad = xel::Check().triangle(1, triangle).sizes(2, n).stride(4, lda, n).stride(7, lwork, n - 1);
    if (xel::refuses("F08FFF/DORGTR", bad, info)) return;

    xel::form_tridiagonal_factor(triangle, n, {a, lda}, tau);
    // The upper case goes with the factor formed from the last column and the lower case with the
    // one from the first, so the block size is looked up under that routine's name.
    const char* const former = triangle == UpperTriangle ? "F08CFY" : "F08AFF";
    work[0] = n <= 1 ? 1.0 : xel::block_size(former).room(n - 1, n - 1, n - 1);
}

void f08fff_f(const char* uplo, Integer n, double a[], Integer lda, const double tau[], double work[], Integer lwork,
              Integer* info, Integer)
{
    const TriangleOption triangle = xel::triangle_letter(uplo);
    const Integer bad = xel::Check().triangle(1, triangle).sizes(2, n).stride(4, lda, n).stride(7, lwork, n - 1);
    if (xel::worker_refuses("F08FFF/DORGTR", bad, info)) return;

    xel::form_tridiagonal_factor(triangle, n, {a, 1, lda}, tau);
    const char* const former = triangle == UpperTriangle ? "F08CFY" : "F08AFF";
    // For n = 4 the room is asked for order 3; for n of 0 or 1 nothing is formed and the size is
    // 1.
    work[0] = n <= 1 ? 1.0 : xel::worker_block_size(former).room(n - 1, n - 1, n - 1);
}
