// y90tgc: a norm of a real matrix, or of a part of it.
#include "frame/letters.hpp"
#include "frame/machine.hpp"
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/y90.h"

double y90tgc(char norm, char kind, Integer m, Integer n, const double a[], Integer tda)
{
    const NormOption which = xel::norm_letter(&norm);
    // An empty matrix has norm 0 whatever the letters say, so this test comes before the one of
    // the norm.
    if (m < 1 || n < 1) return 0.0;
    if (which == InfinityNorm || which == Xel_NoOption) return xel::largest_double;
    xel::Measured<double> matrix{{a, tda}, m, n, xel::nothing};
    switch (xel::upper_case(kind)) {
        case 'G':
            matrix.region = xel::whole_matrix;
            break;
        case 'U':
            matrix.region = xel::upper_triangle;
            break;
        case 'L':
            matrix.region = xel::lower_triangle;
            break;
        case 'S':
        case 'H':
            // The symmetric kinds take n for both dimensions, so m matters only to the test for
            // emptiness, and one triangle stands for the whole matrix.
            matrix = {{a, tda}, n, n, xel::upper_triangle, xel::Structure::symmetric};
            break;
        case 'Y':
        case 'E':
            matrix = {{a, tda}, n, n, xel::lower_triangle, xel::Structure::symmetric};
            break;
        default:
            // An unknown kind gives the same 0 as an empty matrix.
            return 0.0;
    }
    return xel::norm_of(which, matrix);
}
