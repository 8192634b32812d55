// y90rcc: a random real matrix with prescribed singular values or eigenvalues.
#include "testsupport/random_matrices.hpp"
#include "xel/y90.h"

// Prescribes the values in d, stores their scaled product in det and dete, builds a matrix from
// them, and interchanges rows and columns if asked.
void y90rcc(Integer type, Integer mode, Integer m, Integer n, double a[], Integer tda, double d[], const double range[],
            double cond, double scale, double* det, Integer* dete, Integer dist, Integer seed[], char pivrow,
            char pivcol, const Integer ipivr[], const Integer ipivc[], double b[], Integer tdb, double c[], Integer tdc,
            double v[], double*, double sgn[])
{
    using namespace xel::testsupport;
    // Type 1 or mode 0 skips this block, so det and dete are not written.
    if (type != 1 && mode != 0) {
        prescribe_values<double>({mode, range, cond, scale, dist}, n, d, seed);
        scaled_product<double>(m == n, n, d).store(det, dete);
    }
    // Type 0 wants just the values and their product, so a stays untouched.
    if (type == 0) return;
    // For type 1 a 5 by 3 matrix gets orthonormal columns, a 3 by 5 one orthonormal rows.
    const Construction construction = type == 1
                                        ? (m >= n ? Construction::orthonormal_columns : Construction::orthonormal_rows)
                                    : type == 2 ? Construction::singular_values
                                    : type == 3 ? Construction::eigenvalues
                                                : Construction::none;
    const xel::MatrixView<double> matrix{a, tda};
    build_matrix<double>(construction, m, n, matrix, d, {{b, tdb}, {c, tdc}, v, sgn}, seed);
    if (xel::same_letter(pivrow, 'P')) interchange_rows(m, n, matrix, ipivr, 1);
    // Columns are interchanged as rows of the transposed view, so n and m trade places.
    if (xel::same_letter(pivcol, 'P')) interchange_rows(n, m, matrix.transposed(), ipivc, 1);
}
