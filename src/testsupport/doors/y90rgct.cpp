// y90rgc: prescribes real singular values or eigenvalues.
#include "testsupport/random_matrices.hpp"
#include "xel/y90.h"

// Prescribes the values in d and, if asked, returns their product as a number and an exponent.
void y90rgc(char detreq, Integer mode, Integer n, double d[], const double range[], double cond, double scale,
            double* det, Integer* dete, Integer dist, Integer seed[])
{
    using namespace xel::testsupport;
    prescribe_values<double>({mode, range, cond, scale, dist}, n, d, seed);
    ScaledProduct<double> product{{}, 0};
    // With other letters the product stays 0 with exponent 0, and both outputs are still written.
    if (same_letter(detreq, 'D')) product = scaled_product<double>(n, d);
    *det = product.x;
    *dete = product.exponent;
}
