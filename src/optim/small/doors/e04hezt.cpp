// e04hez: the gradient of a sum of squares.
#include "optim/small/derivative_check.hpp"
#include "xel/internal/e04.h"

void e04hez(Integer m, Integer n, const double f[], const double fjac[], Integer tdfjac, double g[])
{
    xel::optim::gradient_of_squares(m, n, f, fjac, tdfjac, g);
}
