// f11bbu: a norm of a vector, by its number.
#include "linalg/sparse/vector_norm.hpp"
#include "xel/internal/f11.h"

double f11bbu(Integer inorm, Integer n, const double x[], const double w[], Xel_Sparse_Comm*)
{
    return xel::sparse::VectorNorm{inorm, w}(n, x);
}
