// f01rkc: forms rows of the unitary factor that f01rjc has left.
#include "linalg/dense/reflection_doors.hpp"
#include "xel/f01.h"

void f01rkc(Xel_ReflectorScalars wheret, Integer m, Integer n, Integer nrowp, Complex a[], Integer tda,
            const Complex theta[], XelError* fail)
{
    xel::form_rows_of_factor(xel::Report("f01rkc", fail), "rowp", wheret, m, n, nrowp, a, tda, theta);
}
