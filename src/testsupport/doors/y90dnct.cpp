// y90dnc: adds the product of two complex triangles to a matrix.
#include "testsupport/matrix_tools.hpp"
#include "xel/y90.h"

void y90dnc(char uploa, char uplob, Integer m, Integer n, Integer k, Complex alpha, const Complex a[], Integer tda,
            const Complex b[], Integer tdb, Complex beta, Complex c[], Integer tdc)
{
    xel::testsupport::multiply_triangles<Complex>(xel::same_letter(uploa, 'L'), xel::same_letter(uplob, 'U'), m, n, k,
                                                  alpha, {a, tda}, {b, tdb}, beta, {c, tdc});
}
