// f08qhy_f: solves a Sylvester equation between two blocks of a Schur form.
#include <algorithm>
#include <cmath>

#include "linalg/factor/schur_equations.hpp"
#include "xel/internal/f08.h"

// Passes two blocks and a right-hand side to xel::solve_sylvester, then copies the solution and
// its scale to the caller and works out the norm. Arrays are stored by columns, so neighbours in a
// row lie one leading dimension apart. Info receives the solver's perturbed flag; no argument is
// checked here.
void f08qhy_f(Boolean ltranl, Boolean ltranr, Integer isgn, Integer nb1, Integer nb2, const double tl[], Integer ldtl,
              const double tr[], Integer ldtr, const double b[], Integer ldb, double* scale, double x[], Integer ldx,
              double* xnorm, Integer* info)
{
    *info = 0;
    // With an empty block only info is set; scale, xnorm and x keep what they held.
    if (nb1 == 0 || nb2 == 0) return;
    const auto matrix = [](const double* a, Integer lda, bool transposed) {
        const xel::MatrixView<const double> stored{a, 1, lda};
        return transposed ? stored.transposed() : stored;
    };
    const xel::SylvesterSolution solution = xel::solve_sylvester({nb1,
                                                                  nb2,
                                                                  matrix(tl, ldtl, ltranl != 0),
                                                                  matrix(tr, ldtr, ltranr != 0),
                                                                  {b, 1, ldb},
                                                                  static_cast<double>(isgn)});
    *scale = solution.scale;
    *info = solution.perturbed;
    *xnorm = 0.0;
    const xel::MatrixView<double> result{x, 1, ldx};
    for (Integer i = 0; i < nb1; ++i) {
        // The norm is the largest row sum: rows (1, -2) and (3, 0.5) give 3 and 3.5, so xnorm ends
        // as 3.5.
        double sum = 0.0;
        for (Integer j = 0; j < nb2; ++j) {
            result(i, j) = solution.x[i][j];
            sum += std::fabs(result(i, j));
        }
        *xnorm = std::max(*xnorm, sum);
    }
}
