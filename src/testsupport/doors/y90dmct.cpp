// y90dmc: brings a number times a power of two between 2^-p and 1.
#include "testsupport/matrix_tools.hpp"
#include "xel/y90.h"

void y90dmc(Complex* z, Integer* e, Integer p)
{
    xel::testsupport::ScaledProduct<Complex> product{*z, *e};
    product.normalise(p);
    product.store(z, e);
}
