// f06qxf and f06qxf_f: apply a sequence of plane rotations to a column-major matrix.
#include "linalg/kernels/options.hpp"
#include "linalg/kernels/rotation_sequences.hpp"
#include "xel/internal/f06.h"

// Both entries hand their arguments to one shared column-major routine and check nothing
// themselves. They differ only in how the options arrive, as enumeration values here and as
// letters in f06qxf_f.
void f06qxf(SideOption side, PivotOption pivot, SequenceOption direct, Integer m, Integer n, Integer k1, Integer k2,
            const double c[], const double s[], double a[], Integer lda)
{
    xel::rotate_matrix_column_major(side, pivot, direct, m, n, k1, k2, c, s, a, lda);
}

// Turns the three letters into the options that f06qxf takes directly; the three unnamed integers
// at the end are not read.
void f06qxf_f(const char* side, const char* pivot, const char* direct, Integer m, Integer n, Integer k1, Integer k2,
              const double c[], const double s[], double a[], Integer lda, Integer, Integer, Integer)
{
    xel::rotate_matrix_column_major(xel::side_letter(side), xel::pivot_letter(pivot), xel::sequence_letter(direct), m,
                                    n, k1, k2, c, s, a, lda);
}
