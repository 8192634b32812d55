// y90rgf: prescribes real singular values or eigenvalues.
#include "testsupport/random_matrices.hpp"
#include "xel/internal/y90.h"

// Prescribes the values in d, then stores their scaled product.
void y90rgf(const char* detreq, Integer mode, Integer n, double d[], const double range[], double cond, double scale,
            double* det, Integer* dete, Integer dist, Integer seed[])
{
    using namespace xel::testsupport;
    prescribe_values<double>({mode, range, cond, scale, dist}, n, d, seed);
    // The letter test is passed on as a flag, so store runs whether or not the product was asked
    // for.
    scaled_product<double>(xel::same_letter(*detreq, 'D'), n, d).store(det, dete);
}
