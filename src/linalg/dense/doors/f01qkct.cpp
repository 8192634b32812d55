// f01qkc: forms rows of the orthogonal factor that f01qjc has left.
#include "linalg/dense/reflection_doors.hpp"
#include "xel/f01.h"

void f01qkc(Xel_ReflectorScalars wheret, Integer m, Integer n, Integer nrowp, double a[], Integer tda,
            const double zeta[], XelError* fail)
{
    xel::form_rows_of_factor(xel::Report("f01qkc", fail), "nrowp", wheret, m, n, nrowp, a, tda, zeta);
}
