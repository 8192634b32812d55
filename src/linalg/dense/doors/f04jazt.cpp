// f04jay, f04jaz: the shortest least-squares solution from a singular value decomposition.
#include "linalg/dense/least_squares.hpp"
#include "xel/internal/f04.h"

// Both doors apply a finished singular value decomposition to c; f04jaz also finds the standard
// error.
void f04jay(Integer n, Integer irank, const double sv[], const double c[], const double pt[], Integer tdpt, double x[],
            double work[])
{
    xel::solve_by_singular_values(n, irank, sv, c, pt, tdpt, x, work);
}

void f04jaz(Integer m, Integer n, Integer irank, const double sv[], const double c[], const double pt[], Integer tdpt,
            double x[], double* sigma, double work[])
{
    *sigma = xel::standard_error(m, irank, c);
    // Follows the standard error, which reads c: a caller may use one array for c and x, as f04jac
    // does with b.
    xel::solve_by_singular_values(n, irank, sv, c, pt, tdpt, x, work);
}
