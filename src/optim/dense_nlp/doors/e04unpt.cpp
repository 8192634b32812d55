// e04unp: half the sum of squares of residuals, and its gradient.
#include "optim/dense_nlp/objective.hpp"
#include "xel/internal/e04.h"

void e04unp(Integer mode, Integer n, Integer m, const double y[], const double f[], const double fjac[], Integer tdfjac,
            double* objf, double g[], double r[])
{
    for (std::ptrdiff_t i = 0; i < m; ++i) r[i] = y[i] - f[i];
    if (mode != 1) *objf = xel::optim::half_squares(m, y, f);
    if (mode != 0) xel::optim::gradient_of_half_squares(m, n, y, f, {fjac, tdfjac}, g);
}
