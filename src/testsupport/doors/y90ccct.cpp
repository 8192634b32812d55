// y90ccc: a random complex matrix with prescribed singular values or eigenvalues.
#include "testsupport/random_matrices.hpp"
#include "xel/y90.h"

// Prescribes the values d, stores their product in det and detexp, and then builds the matrix in a
// from d, with optional interchanges of rows and columns at the end. Type 0 stops after the values
// and leaves a alone. Both stages take the same seed, so their order affects the numbers drawn.
void y90ccc(Integer type, Integer mode, Integer m, Integer n, Complex a[], Integer tda, Complex d[],
            const Complex range[], double cond, Complex scale, Complex* det, Integer* detexp, Integer dist,
            Integer seed[], char rowpiv, char colpiv, const Integer ipivr[], const Integer ipivc[], Complex x[],
            Integer tdx, Complex y[], Integer tdy, Complex work[], Complex*, Complex dwork[])
{
    using namespace xel::testsupport;
    // With mode 0 the caller's d is used as it stands, and det and detexp are not written.
    if (type != 1 && mode != 0) {
        prescribe_values<Complex>({mode, range, cond, scale, dist}, n, d, seed);
        scaled_product<Complex>(m == n, n, d).store(det, detexp);
    }
    if (type == 0) return;
    const Construction construction = type == 1  ? Construction::orthonormal_columns
                                    : type == -1 ? Construction::orthonormal_rows
                                    : type == 2  ? Construction::singular_values
                                    : type == 3  ? Construction::eigenvalues
                                                 : Construction::none;
    const xel::MatrixView<Complex> matrix{a, tda};
    build_matrix<Complex>(construction, m, n, matrix, d, {{x, tdx}, {y, tdy}, work, dwork}, seed);
    if (xel::same_letter(rowpiv, 'P')) interchange_rows(m, n, matrix, ipivr, 0);
    // Columns are interchanged as rows of the transposed view, hence n before m.
    if (xel::same_letter(colpiv, 'P')) interchange_rows(n, m, matrix.transposed(), ipivc, 0);
}
