// f06rjc: a norm of a real triangular or trapezoidal matrix.
#include "linalg/kernels/norms.hpp"
#include "linalg/kernels/options.hpp"
#include "xel/f06.h"

// Converts the three letters and measures the m by n matrix as one triangle of row-major storage.
// A uplo that does not convert to UpperTriangle counts as lower, and a diag other than
// UnitTriangular means that the stored diagonal is used.
double f06rjc(const char* norm, const char* uplo, const char* diag, Integer m, Integer n, const double a[], Integer tda,
              double*)
{
    const bool upper = xel::triangle_letter(uplo) == UpperTriangle;
    const bool unit = xel::diagonal_letter(diag) == UnitTriangular;
    return xel::norm_of<double>(xel::norm_letter(norm),
                                {{a, tda},
                                 m,
                                 n,
                                 upper ? xel::upper_triangle : xel::lower_triangle,
                                 unit ? xel::Structure::unit_diagonal : xel::Structure::general});
}
