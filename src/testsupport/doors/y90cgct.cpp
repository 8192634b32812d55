// y90cgc: prescribes complex singular values or eigenvalues.
#include "testsupport/random_matrices.hpp"
#include "xel/y90.h"

// Fills d from the mode, range and cond given, then passes it to scaled_product, so the order
// matters; job 'D' is the switch handed to that product.
void y90cgc(char job, Integer mode, Integer n, Complex d[], const Complex range[], double cond, Complex scale,
            Complex* det, Integer* detexp, Integer dist, Integer seed[])
{
    using namespace xel::testsupport;
    prescribe_values<Complex>({mode, range, cond, scale, dist}, n, d, seed);
    scaled_product<Complex>(xel::same_letter(job, 'D'), n, d).store(det, detexp);
}
