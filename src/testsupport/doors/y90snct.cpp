// y90snc: adds the product of two real triangles to a matrix.
#include "testsupport/matrix_tools.hpp"
#include "xel/y90.h"

void y90snc(char uploa, char uplob, Integer m, Integer n, Integer k, double alpha, const double a[], Integer tda,
            const double b[], Integer tdb, double beta, double c[], Integer tdc)
{
    xel::testsupport::multiply_triangles<double>(xel::same_letter(uploa, 'L'), xel::same_letter(uplob, 'U'), m, n, k,
                                                 alpha, {a, tda}, {b, tdb}, beta, {c, tdc});
}
