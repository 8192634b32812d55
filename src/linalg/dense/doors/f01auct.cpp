// f01auc: turns eigenvectors of a balanced matrix into those of the matrix that was balanced.
#include "linalg/factor/balancing.hpp"
#include "xel/internal/f01.h"

void f01auc(Integer n, Integer low, Integer high, Integer m, const double d[], double z[], Integer tdz)
{
    if (m < 1) return;
    xel::undo_balancing<double>({true, true}, RightSide, n, {low - 1, high}, d, m, {z, tdz});
}
