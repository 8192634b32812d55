// y90smc: brings a number times a power of two between 2^-k and 1.
#include "testsupport/matrix_tools.hpp"
#include "xel/y90.h"

void y90smc(double* x, Integer* e, Integer k)
{
    xel::testsupport::ScaledProduct<double> product{*x, *e};
    product.normalise(k);
    product.store(x, e);
}
